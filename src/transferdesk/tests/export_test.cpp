/*
 * Goes through the export wizard as a person would and compares its messages and the written file
 * with what was stored. The pages follow each other: the project, the file and its converter, the
 * coordinate system, what is exported with its unit and rounding, and the summary with the button
 * that starts the export. The loops over kNext and kBack count on this order, so a new page
 * changes their numbers. Points are stored before Open, and a dialog that a click will bring up
 * has its answer queued before that click.
 */
#include "transferdesk/tests/exchange_map.h"

#include "idl/survey_editor.h"
#include "os/registry.h"

namespace transferdesk::testing {
namespace {

struct Export : ExchangeMap {
  // Works with the keyboard alone once the list is open: Home goes to the first row whatever was
  // selected, then Down is pressed once for each row above the wanted one. Row 2 takes Home, Down,
  // Down, Return.
  void Choose(int list, std::u16string_view text) {
    ui::Choices choices(driver.Control(list));
    const int row = choices.Find(text);
    // An unknown text gives a negative row. The ASSERT then leaves Choose, while the test goes on
    // with the old selection.
    ASSERT_GE(row, 0) << os::ToUtf8(text);
    driver.Click(driver.Control(list));
    driver.Key(ui::VK_HOME);
    for (int i = 0; i < row; ++i) driver.Key(ui::VK_DOWN);
    driver.Key(ui::VK_RETURN);
  }
};

// The project page is left as it is, which exports Roads. Its two points with coordinates are
// written, 1003 is counted in the message, and 2001 stays out because it belongs to Station.
TEST_F(Export, FromTheMapToTheFile) {
  NewPoint(u"1001", 400000.1234, 5500000.5);
  NewPoint(u"1002", 400010, 5500001);
  NewPoint(u"1003");  // its station hasn't been computed
  // Points made from here on belong to this survey.
  survey = NewSurvey(u"Station", ProjectedReference(kZone33));
  NewPoint(u"2001", 400000, 5500000);
  Open();
  EXPECT_EQ(Click(CLSID_CorvaneExportCommand,
                  [&] {
                    driver.Click(kNext);
                    TypeFile(PathTo(u"points.txt").text());
                    Picture("export_2");
                    driver.Click(kNext);
                    Picture("export_3");
                    driver.Click(kNext);
                    Picture("export_4");
                    driver.Click(kNext);
                    Picture("export_5");
                    Finish(
                        u"The data have been exported successfully.\n"
                        u"Points without a coordinate: 1, such as 1003.");
                  }),
            S_OK);
  const std::string lines = Read(u"points.txt");
  // The line break in front makes sure that 1001 begins a line. The easting 400000.1234 is written
  // with three decimals, 400000.123.
  EXPECT_NE(lines.find("\r\n1001\t400000.123\t5500000.500\t"), lines.npos) << lines;
  EXPECT_NE(lines.find("\r\n1002\t"), lines.npos) << lines;
  EXPECT_EQ(lines.find("2001"), lines.npos) << "of another survey";
}

// Six decimals of a degree would be eleven centimetres.
TEST_F(Export, LongitudesKeepTheirDigits) {
  // With nine decimals the last digit is about a tenth of a millimetre on the ground, so
  // 7.614812345 must come out unchanged.
  const Ref<IHostSpatialReference> degrees = GeographicReference(4326);
  survey = NewSurvey(u"World", degrees);
  NewPoint(u"1001", 7.614812345, 49.5);
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    // The list of projects has the keyboard when the wizard opens, so Down alone moves from Roads
    // to World.
    driver.Key(ui::VK_DOWN);
    driver.Click(kNext);
    TypeFile(PathTo(u"points.txt").text());
    for (int page = 0; page < 2; ++page) driver.Click(kNext);
    Picture("export_degrees");
    driver.Click(kNext);
    Finish(u"The data have been exported successfully.");
  });
  const std::string lines = Read(u"points.txt");
  EXPECT_NE(lines.find("1001\t7.614812345\t49.500000000\t"), lines.npos) << lines;
}

// The units of both systems are known by then; the last page tells the one that counts.
TEST_F(Export, WhatWasChosenStaysOnTheWayBackAndForth) {
  const Ref<IHostSpatialReference> degrees = GeographicReference(4326);
  NewSurvey(u"World", degrees);
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    driver.Click(kNext);
    TypeFile(u"points.txt");
    for (int page = 0; page < 2; ++page) driver.Click(kNext);
    Choose(IDC_COORDINATE_ROUNDING, u"0.0001");
    // Two pages back is the converter, two forward the rounding again. A change of format must not
    // reset 0.0001.
    for (const auto* format : {u"JEX Converter", u"AsciiConverter"}) {
      for (int page = 0; page < 2; ++page) driver.Click(kBack);
      Choose(IDC_CONVERTER, format);
      for (int page = 0; page < 2; ++page) driver.Click(kNext);
      EXPECT_EQ(driver.Text(IDC_COORDINATE_ROUNDING), u"0.0001") << os::ToUtf8(format);
    }
    Choose(IDC_COORDINATE_ROUNDING, u"0.01");
    driver.Click(kBack);
    for (int page = 0; page < 2; ++page) driver.Click(kNext);
    EXPECT_TRUE(driver.Text(IDC_SUMMARY).ends_with(u"Meter, rounded to 0.01.")) << "of the project Roads";
    // Back to the project. World is in degrees, so the 0.01 that was chosen for metres must not be
    // used there; the summary shows nine decimals instead.
    for (int page = 0; page < 4; ++page) driver.Click(kBack);
    Choose(IDC_SURVEY, u"World");
    for (int page = 0; page < 4; ++page) driver.Click(kNext);
    EXPECT_TRUE(driver.Text(IDC_SUMMARY).ends_with(u"Degree, rounded to 0.000000001."));
    // The name was typed without a folder; the summary tells where the file will really be.
    EXPECT_TRUE(
        driver.Text(IDC_SUMMARY)
            .starts_with(u"The project World is exported to " + os::Path(u"points.txt").Absolute().text()));
    driver.Click(kCancel);
  });
}

// Down moves the highlight to Station, and Escape has to drop it. The description two pages later
// proves that the wizard itself kept Roads: it shows zone 32N, not Station's zone 33N.
TEST_F(Export, AListThatIsClosedWithoutAChoiceChoosesNothing) {
  NewSurvey(u"Station", ProjectedReference(kZone33));
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    driver.Click(IDC_SURVEY);
    driver.Key(ui::VK_DOWN);
    driver.Key(ui::VK_ESCAPE);
    EXPECT_EQ(driver.Text(IDC_SURVEY), u"Roads");
    driver.Click(kNext);
    TypeFile(u"points.txt");
    driver.Click(kNext);
    EXPECT_EQ(driver.Text(IDC_DESCRIPTION), u"Name: WGS 84 / UTM zone 32N");
    driver.Click(kCancel);
  });
}

// Both systems have their meridian at 9 degrees. The point is 53287.378 m east of it in UTM, which
// without the scale of 0.9996 is 53308.70 m. The expected 53384.118 m differs by some 75 m more,
// which is the change of datum.
TEST_F(Export, ToAnotherDatumGoesByTheKnownShift) {
  InstallCoordinateSystem(
      R"(PROJCS["DHDN / 3-degree Gauss-Kruger zone 3",GEOGCS["DHDN",DATUM["Deutsches_Hauptdreiecksnetz",)"
      R"(SPHEROID["Bessel 1841",6377397.155,299.1528128]],PRIMEM["Greenwich",0],)"
      R"(UNIT["degree",0.0174532925199433],AUTHORITY["EPSG","4314"]],PROJECTION["Transverse_Mercator"],)"
      R"(PARAMETER["latitude_of_origin",0],PARAMETER["central_meridian",9],)"
      R"(PARAMETER["scale_factor",1],PARAMETER["false_easting",3500000],)"
      R"(PARAMETER["false_northing",0],UNIT["metre",1]])");
  NewPoint(u"1001", 553287.378, 5371586.190);
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    driver.Click(kNext);
    TypeFile(PathTo(u"points.txt").text());
    driver.Click(kNext);
    // InstallCoordinateSystem has written the only system there is to select.
    SelectInstalledSystem();
    for (int page = 0; page < 2; ++page) driver.Click(kNext);
    Finish(u"The data have been exported successfully.");
  });
  // Computed from the published grid; by seven parameters it is 0.6 m off.
  EXPECT_NE(Read(u"points.txt").find("1001\t3553384.118\t5373296.084\t"), std::string::npos)
      << Read(u"points.txt");
}

// The page before has warned; the positions go out as they are.
TEST_F(Export, IntoAnUnknownSystemNothingIsConverted) {
  NewPoint(u"1001", 400000, 5500000);
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    driver.Click(kNext);
    // The blank after the name must not become part of it: the file is read below as points.txt.
    TypeFile(PathTo(u"points.txt").text() + u" ");
    driver.Click(kNext);
    // Another system is asked for but none is selected, so the wizard doesn't know the target.
    driver.Click(IDC_OTHER_SYSTEM);
    // Answers the warning that the first kNext below brings up.
    driver.Next([&] {
      EXPECT_NE(driver.Text().find(u"the exported positions may be wrong"), std::u16string::npos)
          << os::ToUtf8(driver.Text());
      driver.Click(ui::IDOK);
    });
    for (int page = 0; page < 2; ++page) driver.Click(kNext);
    EXPECT_NE(driver.Text(IDC_SUMMARY)
                  .find(u"UTM zone 32N.\nA transformation from one to the other is still missing."),
              std::u16string::npos)
        << os::ToUtf8(driver.Text(IDC_SUMMARY));
    Finish(u"The data have been exported successfully.");
  });
  EXPECT_NE(Read(u"points.txt").find("1001\t400000.000\t5500000.000\t"), std::string::npos);
}

// A typed name isn't asked about, as one that was chosen in the file dialog.
TEST_F(Export, TheLastPageTellsThatAFileIsReplaced) {
  const os::Path file = PathTo(u"points.txt");
  NewPoint(u"1001", 400000, 5500000);
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    // Reads the summary anew on each call, as the page is filled again when it is entered.
    const auto told = [&] { return driver.Text(IDC_SUMMARY).find(u"is replaced") != std::u16string::npos; };
    driver.Click(kNext);
    TypeFile(file.text());
    for (int page = 0; page < 3; ++page) driver.Click(kNext);
    EXPECT_FALSE(told());
    // The file appears while the last page is already open. Going back and forth must look for it
    // again.
    ASSERT_TRUE(os::WriteFile(file, "of last year").ok());
    driver.Click(kBack);
    driver.Click(kNext);
    EXPECT_TRUE(told());
    Picture("export_replaces");
    driver.Click(kCancel);
  });
}

// Nothing is remembered yet, neither a unit nor its digits.
TEST_F(Export, TheFirstJobFileHasMillimetres) {
  // The name of the second point has 19 characters, which is why the message speaks of warnings
  // and ends with the path of the log file.
  NewPoint(u"1001", 500000.123, 5500000.456);
  NewPoint(u"Boundary stone 1234", 500000, 5500000);  // too long for other programs
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    driver.Click(kNext);
    Choose(IDC_CONVERTER, u"Geodimeter Converter");
    TypeFile(PathTo(u"points.job").text());
    for (int page = 0; page < 2; ++page) driver.Click(kNext);
    Picture("export_geodimeter");
    driver.Click(kNext);
    Finish(
        u"The data have been exported successfully.\nThere are warnings.\n"
        u"Please check the log file for more information.\n" +
        driver.Text(IDC_LOG_FILE));
  });
  const std::string lines = Read(u"points.job");
  // This format has the northing (37) before the easting (38), the other way round than NewPoint
  // takes them.
  EXPECT_NE(lines.find("5=1001\r\n37=5500000.456\r\n38=500000.123\r\n"), lines.npos) << lines;
}

TEST_F(Export, EachFormatOffersWhatItCanWrite) {
  NewPoint(u"1001", 400000, 5500000);
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    // Begins and ends on the page with the converter, so it can be called for one format after
    // another. The pair tells whether there are more than two units to choose from and whether
    // measurements are offered.
    const auto offered = [&](const char16_t* converter, const char* picture) {
      Choose(IDC_CONVERTER, converter);
      for (int page = 0; page < 2; ++page) driver.Click(kNext);
      Picture(picture);
      const bool measurements = ui::IsWindowVisible(driver.Control(IDC_EXPORT_MEASUREMENTS));
      const std::pair counts(ui::Choices(driver.Control(IDC_COORDINATE_UNIT)).Count() > 2, measurements);
      for (int page = 0; page < 2; ++page) driver.Click(kBack);
      return counts;
    };
    driver.Click(kNext);
    TypeFile(PathTo(u"points.jex").text());
    EXPECT_EQ(offered(u"JEX Converter", "export_jex"), std::pair(false, true));
    // The dialog of the format's properties; kFinish closes it here and leaves the wizard open.
    driver.Next([&] {
      Picture("format_jex");
      EXPECT_EQ(driver.Text(IDC_TEMPLATE_DESCRIPTION).find(u"file first"), std::u16string::npos);
      driver.Click(kFinish);
    });
    driver.Click(IDC_PROPERTIES);
    for (int page = 0; page < 2; ++page) driver.Click(kNext);
    // Measurements are switched on and points off. With neither, the wizard would refuse to go on.
    driver.Click(IDC_EXPORT_MEASUREMENTS);
    driver.Click(IDC_EXPORT_POINTS);
    driver.Click(kNext);
    EXPECT_EQ(driver.Text(IDC_SUMMARY).find(u"rounded"), std::u16string::npos) << "there are no positions";
    // From the summary back to the converter, where offered has to begin.
    for (int page = 0; page < 3; ++page) driver.Click(kBack);
    EXPECT_EQ(offered(u"AsciiConverter", "export_ascii"), std::pair(true, false));
    driver.Click(kCancel);
  });
}

// After the only template is deleted, the converter must still write name, easting and northing on
// its own.
TEST_F(Export, TextFilesDontNeedATemplateOfTheUsers) {
  NewPoint(u"1001", 400000, 5500000);
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    driver.Click(kNext);
    driver.Next([&] {
      driver.Click(IDC_DELETE_TEMPLATE);  // the only one
      driver.Click(kFinish);
    });
    driver.Click(IDC_PROPERTIES);
    TypeFile(PathTo(u"points.txt").text());
    for (int page = 0; page < 3; ++page) driver.Click(kNext);
    Finish(u"The data have been exported successfully.");
  });
  EXPECT_NE(Read(u"points.txt").find("1001\t400000.000\t5500000.000"), std::string::npos);
}

// Each page tells what is missing on the way forward only: the cause may lie on a page before.
TEST_F(Export, NobodyIsKeptFromGoingBack) {
  const Ref<IHostSpatialReference> degrees = GeographicReference(4326);
  survey = NewSurvey(u"World", degrees);
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    // Queues the answer to a message and then tries to go forward. The wizard must stay on its
    // page, as the steps after each call go on from there.
    const auto refused = [&](std::u16string_view told) {
      driver.Next([=, this] {
        EXPECT_TRUE(driver.Text().starts_with(told)) << os::ToUtf8(driver.Text());
        driver.Click(ui::IDOK);
      });
      driver.Click(kNext);
    };
    driver.Key(ui::VK_DOWN);
    driver.Click(kNext);
    refused(u"Please enter a valid file name");
    driver.Click(kBack);
    driver.Click(kNext);
    Choose(IDC_CONVERTER, u"Geodimeter Converter");
    // The path of the dataset's own database. The wizard takes it as a name here and refuses it
    // when the export begins.
    TypeFile(FilePath().str());
    driver.Click(kNext);
    refused(u"Geographic Coordinate Systems are not supported");
    // Alt+B, the keyboard's way to the button that leads back.
    driver.Key('B', {ui::VK_MENU});
    Choose(IDC_CONVERTER, u"JEX Converter");
    driver.Click(kBack);
    driver.Key(ui::VK_UP);
    for (int page = 0; page < 3; ++page) driver.Click(kNext);
    // Clears the box, so nothing is left to export; the second click below sets it again.
    driver.Click(IDC_EXPORT_POINTS);
    refused(u"Check points or measurements");
    driver.Click(IDC_EXPORT_POINTS);
    driver.Click(kNext);
    Finish(u"survey.gdb is a geodatabase. Please choose another file.");
    // A refused export leaves the wizard open, so the test has to close it.
    driver.Click(kCancel);
  });
  // SQLite databases begin with this word, so the database wasn't overwritten.
  EXPECT_TRUE(Read(u"survey.gdb").starts_with("SQLite"));
}

// The old content must survive, so the file can't be opened for writing before it is known that
// there are points to write.
TEST_F(Export, WithoutDataTheFileStaysAsItIs) {
  NewPoint(u"1003");  // its station hasn't been computed
  const std::u16string file = Write(u"points.txt", "older");
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    driver.Click(kNext);
    TypeFile(file);
    for (int page = 0; page < 3; ++page) driver.Click(kNext);
    Finish(
        u"There is nothing to export. Points need a coordinate, setups count as measurements.\n"
        u"Points without a coordinate: 1, such as 1003.");
    driver.Click(kCancel);
  });
  EXPECT_EQ(Read(u"points.txt"), "older");
}

// The Escape key is pressed as soon as the progress display says that points are being collected.
// At that time the old file must not have been touched.
TEST_F(Export, CanBeCancelledWhileItsPointsAreGathered) {
  NewPoint(u"1001", 400000, 5500000);
  const std::u16string file = Write(u"points.txt", "older");
  Impatient person(u"Collecting points");
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    driver.Click(kNext);
    TypeFile(file);
    for (int page = 0; page < 3; ++page) driver.Click(kNext);
    // The view that was there before is put back after the export, because person is a local
    // variable of this test and mustn't be called once it is gone.
    map::ProgressView* const before = map::SetProgressView(&person);
    person.cancel = [] { ui::InjectInput({.kind = ui::Input::kKeyDown, .key = ui::VK_ESCAPE}); };
    Finish(u"Export aborted");
    map::SetProgressView(before);
    driver.Click(kCancel);
  });
  EXPECT_EQ(Read(u"points.txt"), "older");
}

// Its name is listed, though nobody has installed it.
TEST_F(Export, AMissingConverterWritesNothing) {
  NewPoint(u"1001", 400000, 5500000);
  Open();
  Click(CLSID_CorvaneExportCommand, [&] {
    driver.Click(kNext);
    Choose(IDC_CONVERTER, u"TDS Coordinate Converter");
    TypeFile(PathTo(u"points.cr5").text());
    // Leaving the page is refused with this message, so the wizard is still there to be cancelled.
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"Please choose a valid Survey Converter!");
      driver.Click(ui::IDOK);
    });
    driver.Click(kNext);
    driver.Click(kCancel);
  });
  // Not even an empty file may be left behind.
  EXPECT_FALSE(os::FileExists(PathTo(u"points.cr5")));
}

}  // namespace
}  // namespace transferdesk::testing
