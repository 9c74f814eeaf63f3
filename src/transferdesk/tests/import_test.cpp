/*
 * Works the import of survey data as a user would, from the menu of the map through the pages of
 * the wizard, and then runs ImportFile alone on definitions built in code. Handlers are lined up
 * with the driver before the step that opens a dialog, because they act while that dialog is up;
 * nested ones serve dialogs opened from the wizard. What came of an import is read back from the
 * stored points, the log file and the message shown to the user. Imports through the map need an
 * edit session first, whereas the runs on bare definitions go without one.
 */
#include "transferdesk/tests/exchange_map.h"

#include "common/commands/survey_extensions.h"
#include "common/layers/survey_layers.h"
#include "common/registry_values.h"
#include "fieldpages/testing/survey_database.h"
#include "fieldstore/internal.h"
#include "geodb/core/sqlite.h"
#include "geodb/testing/busy_database.h"
#include "idl/host_display.h"
#include "idl/survey_editor.h"
#include "idl/wordport.h"
#include "transferdesk/runs/import_run.h"

namespace transferdesk::testing {
namespace {

// Adds the project Station in zone 33 to Roads, which the map fixture brings along, and an import
// template, all before the map is opened. Tests that import call Edit(); those that look at a
// command may do with Open() or start the session themselves.
struct Import : ExchangeMap {
  Import() {
    AddImportTemplate();
    NewSurvey(u"Station", ProjectedReference(kZone33));
  }
  // An ASSERT leaves just the function it stands in, so after a failed start the test still runs
  // on, without a session.
  void Edit() {
    Open();
    ASSERT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
  }
  // Tests that stopped their session or never had one come through here as well, so the result
  // isn't looked at.
  ~Import() override { editor.application().editor().StopEditing(VARIANT_FALSE); }
};

TEST_F(Import, FromTheMenuToTheMap) {
  Edit();
  const std::u16string file = Write(u"points.txt", "1001 400000 5500000 10\n1002 400010 5500000 11\n");
  auto* const contents = host::testing::FindIn<ui::TreeView>(editor.hwnd());
  // The two handlers are used in the order they are given: this one for the context menu, the next
  // for the wizard that its last click opens. Nothing happens until the right click after them.
  driver.Next([&] {
    driver.ClickMenuItem(u"Data");
    Picture("map_menu");
    driver.ClickMenuItem(u"Import Survey Data...");
  });
  driver.Next([&] {
    Picture("import_1");
    // One step down leads from Roads, where the wizard starts, to Station. The zone 33 in the
    // description and the project in PlaceOf below depend on it.
    driver.Key(ui::VK_DOWN);
    driver.Click(kNext);
    TypeFile(file);
    Picture("import_2");
    driver.Click(kNext);
    Picture("import_3");
    EXPECT_EQ(driver.Text(IDC_DESCRIPTION), u"Name: WGS 84 / UTM zone 33N");
    driver.Click(kNext);
    Picture("import_4");
    driver.Click(driver.Control(IDC_POSITION_DEVIATION));
    // The x makes this no number, so Next brings a message and the page stays. The answer has to
    // be lined up before the click that brings the message.
    driver.Type(u"0.02x");
    driver.Answer(ui::IDOK);  // no number
    driver.Click(kNext);
    driver.Click(IDC_ADVANCED);
    // One is no number, the other is negative. Both have to be refused on the advanced form too,
    // with the same page still open afterwards.
    for (const char16_t* const refused : {u"1x5", u"-1"}) {
      driver.Click(IDC_QYY);
      driver.Type(refused);
      driver.Answer(ui::IDOK);
      driver.Click(kNext);
    }
    driver.Click(IDC_BASIC);
    driver.Click(driver.Control(IDC_POSITION_DEVIATION));
    // END puts the caret behind the last character, so BACKSPACE takes the x off and 0.02 is left,
    // with which Next goes on.
    driver.Key(ui::VK_END);
    driver.Key(ui::VK_BACK);
    driver.Click(kNext);
    Picture("import_5");
    // The four columns are those of a line in the file: 1001, 400000, 5500000 and 10 are read as
    // id, easting, northing and height.
    EXPECT_EQ(os::ToUtf8(driver.Text(IDC_SUMMARY)),
              "points.txt (AsciiConverter, New Template) is imported into the project Station.\n\n"
              "Coordinate system: WGS 84 / UTM zone 33N.\n"
              "Columns: Point Id, Easting, Northing, Height.\n"
              "Lengths: Meter.");
    Finish(u"The data have been imported successfully.");
  });
  // This click sets the handlers above going. It hits the first entry under the first root in
  // Contents, whose menu has the import command.
  driver.RightClick(contents->hwnd(), contents->ItemRect(contents->Children(0)[0], true).Center());
  driver.Idle();
  Picture("map_after");
  EXPECT_EQ(PlaceOf(u"1001"), "400000.000 5500000.000 10.000 Station");
  // One undo has to take back both points, so the whole import must be a single operation.
  EXPECT_EQ(editor.application().document().operations().Undo(), S_OK);
  EXPECT_EQ(PlaceOf(u"1001"), "none");
  EXPECT_EQ(PlaceOf(u"1002"), "none");
  // The session, the document and the test's own references are given up one after the other,
  // since whatever still held the dataset would show in the count at the end.
  EXPECT_EQ(editor.application().editor().StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(editor.application().document().New(), S_OK);
  driver.Idle();
  survey.Reset();
  harbour.Reset();
  // Release returns the count that is left, so adding a reference and dropping it again reads the
  // count without changing it. 1 means that the variable dataset is the last holder.
  dataset->AddRef();
  EXPECT_EQ(dataset->Release(), 1u) << "closing the map frees it for others";
}

// As after a class of features has been added to the map, which lies above the surveys.
TEST_F(Import, SaysWhichLayerToSelect) {
  Open();
  auto& application = editor.application();
  // Makes a new command for each question, so nothing that an earlier one has kept can get into
  // the answer.
  const auto message = [&](const CLSID& clsid) {
    String text;
    const auto command = New<IHostCommand>(clsid);
    EXPECT_EQ(command->OnCreate(application.Unknown()), S_OK);
    EXPECT_EQ(command->get_Message(text.Out()), S_OK);
    return text.str();
  };
  EXPECT_EQ(message(CLSID_CorvaneImportCommand), u"Import survey data into selected survey");
  EXPECT_EQ(application.document().putref_SelectedLayer(nullptr), S_OK);
  EXPECT_EQ(message(CLSID_CorvaneImportCommand), u"Select the survey layer in Contents first");
  // No layer is selected any more, yet the export command keeps its usual text; asking for a layer
  // is left to the import command here.
  EXPECT_EQ(message(CLSID_CorvaneExportCommand), u"Export survey data in the selected survey")
      << "as in the menu";
}

// A colleague's layer of the same name lies on top. What came into his file couldn't be undone.
TEST_F(Import, IsThereForTheEditedWorkspaceOnly) {
  Ref<IHostWorkspace> own;
  ASSERT_EQ(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                ->Create(FilePath(u"own.gdb").get(), nullptr, own.Out()),
            S_OK);
  Open();
  const auto command = New<IHostCommand>(CLSID_CorvaneImportCommand);
  ASSERT_EQ(command->OnCreate(editor.application().Unknown()), S_OK);
  // The same command object is asked in both rounds, so it has to look at the session anew. With
  // own.gdb edited it is disabled and tells why, with the map's workspace edited it is enabled.
  for (const auto& [edited, told] :
       {std::pair{own, u"Another workspace is edited: select its survey layer in Contents"},
        {workspace, u"Import survey data into selected survey"}}) {
    String text;
    VARIANT_BOOL enabled = VARIANT_FALSE;
    ASSERT_EQ(editor.application().editor().StartEditing(edited), S_OK);
    EXPECT_EQ(command->get_Enabled(&enabled), S_OK);
    EXPECT_EQ(enabled != VARIANT_FALSE, edited == workspace);
    EXPECT_EQ(command->get_Message(text.Out()), S_OK);
    EXPECT_EQ(text, std::u16string_view(told));
    ASSERT_EQ(editor.application().editor().StopEditing(VARIANT_FALSE), S_OK);
  }
}

// The first project is a colleague's, and of the survey layer a part is selected.
TEST(SharedImport, IsThereForOnesOwnProject) {
  // TestBody is pure in ::testing::Test, so an empty one lets the fixture be made as a plain
  // object, here with a server workspace for its constructor. The framework doesn't call SetUp or
  // TearDown for such an object.
  struct Shared : ExchangeMap {
    Shared() : ExchangeMap({CLSID_PointModel}, fieldpages::testing::NewServerWorkspace()) {}
    void TestBody() override {}
  } site;
  Ref<IHostLayer> layer, part;
  String text;
  VARIANT_BOOL enabled = VARIANT_FALSE;
  // Station gets a genuine lock of the current user, while bob's is written straight into the
  // other project, as nobody else is there to take it.
  EXPECT_EQ(site.NewSurvey(u"Station").As<ISurveyLock>()->Lock(), S_OK);
  EXPECT_EQ(site.harbour.As<ISurveyInternal>()->WriteValue(voskSurveySFLockedBy, Variant(u"bob")), S_OK);
  EXPECT_EQ(site.dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  site.Open();
  auto& application = site.editor.application();
  const auto command = New<IHostCommand>(CLSID_CorvaneImportCommand);
  EXPECT_EQ(command->OnCreate(application.Unknown()), S_OK);
  // Station is locked already, but no session has begun, so the text still asks for both steps.
  EXPECT_EQ(command->get_Message(text.Out()), S_OK);
  EXPECT_EQ(text, u"In a shared workspace, lock a project in the catalog and start editing first");
  EXPECT_EQ(application.editor().StartEditing(site.workspace), S_OK);
  EXPECT_EQ(application.document().get_SelectedLayer(layer.Out()), S_OK);
  // A sublayer is selected in place of the survey layer. The command must stay enabled for it, and
  // also although one of the two projects belongs to bob.
  EXPECT_EQ(layer.As<IHostCompositeLayer>()->get_Layer(0, part.Out()), S_OK);
  EXPECT_EQ(application.document().putref_SelectedLayer(part), S_OK);
  EXPECT_EQ(command->get_Enabled(&enabled), S_OK);
  EXPECT_TRUE(enabled);
  EXPECT_EQ(application.editor().StopEditing(VARIANT_FALSE), S_OK);
}

// The layer doesn't show projects that were made later, and a part of it is selected.
TEST_F(Import, WhatHasComeInIsShown) {
  Ref<IHostLayer> layer, part;
  Edit();
  // Made after Edit() has opened the map, so the layer knows nothing of this project yet.
  NewSurvey(u"Bridge");
  auto& document = editor.application().document();
  ASSERT_EQ(document.get_SelectedLayer(layer.Out()), S_OK);
  ASSERT_EQ(layer.As<IHostCompositeLayer>()->get_Layer(0, part.Out()), S_OK);
  document.putref_SelectedLayer(part);
  const std::u16string file = Write(u"points.txt", "1001 400000 5500000 10\n");
  // Counts the projects that the layer shows at the moment of the call: Roads and Station before
  // the import, Bridge as well after it.
  const auto shown = [&] {
    return common::ShownSurveys({.layer = layer.As<ISurveyLayer>(), .dataset = dataset}).size();
  };
  EXPECT_EQ(shown(), 2u);
  Click(CLSID_CorvaneImportCommand, [&] {
    // HOME goes to the first project in the list. The check on the text makes sure that the import
    // really goes into the one that isn't shown.
    driver.Key(ui::VK_HOME);
    EXPECT_EQ(driver.Text(IDC_SURVEY), u"Bridge");
    driver.Click(kNext);
    TypeFile(file);
    // Three clicks lead from the file over the coordinate system and the quality to the summary,
    // where the import can be started.
    for (int page = 0; page < 3; ++page) driver.Click(kNext);
    Finish(u"The data have been imported successfully.");
  });
  EXPECT_EQ(shown(), 3u);
}

// Whoever clicks "Next" without an edit session can't take the import back.
TEST_F(Import, ProposesAProjectThatTheLayerShows) {
  Ref<IHostLayer> layer;
  Open();
  ASSERT_EQ(editor.application().document().get_SelectedLayer(layer.Out()), S_OK);
  // The project leaves the layer, not the dataset, so a wizard that looked at the dataset alone
  // could still propose it.
  ASSERT_EQ(layer.As<ISurveyLayer>()->RemoveSurvey(harbour), S_OK);
  for (const CLSID& command : {CLSID_CorvaneImportCommand, CLSID_CorvaneExportCommand}) {
    Click(command, [&] {
      EXPECT_EQ(driver.Text(IDC_SURVEY), u"Station");
      driver.Click(kCancel);
    });
  }
}

// Bases are constructed in the order of this list and destroyed in reverse, so BusyDatabase is
// there before Import makes its project and until after Import is gone.
struct BusyImport : geodb::testing::BusyDatabase, Import {};

// Whoever clicks "Next" would import into another project.
TEST_F(BusyImport, ProposesTheEditedProjectOrDoesNotBegin) {
  Ref<ISurveyEditor> surveys;
  const auto edited = NewSurvey(u"Tunnel");
  Edit();
  const auto application = editor.application().Unknown();
  ASSERT_EQ(common::FindSurveyExtension(application, CLSID_SurveyEditor, &surveys), S_OK);
  // Tunnel is what the editor works on, so it is the one to be proposed. If that can't be found
  // out, falling back on another project would be wrong.
  ASSERT_EQ(surveys->putref_TargetSurvey(edited), S_OK);
  const auto command = New<IHostCommand>(CLSID_CorvaneImportCommand);
  ASSERT_EQ(command->OnCreate(application), S_OK);
  // Lets the database fail at three different places of OnClick. The command has to report a
  // failure at all of them, and no handler is lined up for a wizard, since none may open.
  for (const int instruction : {10, 60, 120}) {
    failAfter = instruction;
    EXPECT_TRUE(FAILED(command->OnClick())) << instruction;
  }
}

// Degrees that are read as gons look like any others.
TEST_F(Import, UnitsThatAFileMayLackAreTold) {
  const os::RegistryKey last(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Kelvar\\DataExchange\\Importer");
  const os::RegistryKey units(HKEY_LOCAL_MACHINE,
                              u"Software\\Vosk\\Kelvar\\DataExchange\\Geodimeter\\ImportSettings");
  // The wizard starts with the importer and the angle unit used last, so both are written before
  // it opens. That is why no converter is chosen on its pages.
  EXPECT_TRUE(last.SetText(u"Previous Importer", u"Geodimeter Converter").ok());
  common::RegWriteObject(units, u"Previous Angle Unit",
                         textport_testing::Unit(voskSurveySRSurveyAngleDegree));
  Edit();
  Click(CLSID_CorvaneImportCommand, [&] {
    driver.Click(kNext);
    TypeFile(PathTo(u"day.job").text());
    for (int page = 0; page < 3; ++page) driver.Click(kNext);
    Picture("import_job");
    EXPECT_TRUE(driver.Text(IDC_SUMMARY)
                    .ends_with(u"\nFiles that don't tell their units are read in Meter and Degree."));
    driver.Click(kCancel);
  });
}

// Who is told to look there opens the wizard again, to see what was in the file.
TEST_F(Import, TheLogOutlivesAWizardThatImportsNothing) {
  ::setenv("TMPDIR", com::testing::CaseFolder().Native().c_str(), 1);  // other cases write such a log, too
  // Asked for after TMPDIR has been set, so that the path lies in the folder of this case.
  const os::Path log = os::TemporaryFolder() / u"Transfercore.log";
  std::string kept;
  EXPECT_TRUE(os::WriteFile(log, "WARNING: 401 was measured twice.").ok());
  Edit();
  // Cancelled on its first page, the wizard has had no reason to write a log, so the text from
  // before must still be there, letter for letter.
  Click(CLSID_CorvaneImportCommand, [&] { driver.Click(kCancel); });
  EXPECT_TRUE(os::ReadFile(log, &kept).ok());
  EXPECT_EQ(kept, "WARNING: 401 was measured twice.");
}

TEST_F(Import, TemplatesAreMadeAndDeletedOnTheWay) {
  Edit();
  const std::u16string file = Write(u"points.txt", "1001 400000 5500000 10\n");
  Click(CLSID_CorvaneImportCommand, [&] {
    driver.Click(kNext);
    // Serves the first click on Properties, when no file has been named: there is a hint in place
    // of a description. The handler further down serves the second click, when the file is known
    // and its template can be deleted.
    driver.Next([&] {
      EXPECT_TRUE(driver.Text(IDC_TEMPLATE_DESCRIPTION).starts_with(u"Choose the file first"));
      driver.Click(kFinish);
    });
    driver.Click(IDC_PROPERTIES);
    TypeFile(file);
    driver.Next([&] {
      EXPECT_EQ(driver.Text(IDC_TEMPLATE), u"New Template");
      EXPECT_EQ(driver.Text(IDC_TEMPLATE_DESCRIPTION), u"");
      driver.Click(IDC_DELETE_TEMPLATE);
      Picture("format");
      driver.Click(kFinish);
    });
    driver.Click(IDC_PROPERTIES);

    // Without a template nothing can be read, so the next page waits for one.
    driver.Answer(ui::IDYES);
    // Comes up after the question has been answered with Yes. Cancelling here leaves the wizard
    // without a template once more.
    driver.Next([&] {
      Picture("new_template");
      driver.Click(kCancel);
    });
    driver.Click(kNext);
    // The wizard must still be on the page with the file, and the name typed there must not be
    // lost. The text alone could also be read from a hidden page, hence the look at visibility.
    EXPECT_EQ(driver.Text(IDC_FILE), file);
    EXPECT_TRUE(ui::IsWindowVisible(driver.Control(IDC_FILE)));
    driver.Click(kCancel);
  });
}

// The converter lives as long as the wizard: nothing of an attempt may go into the next one.
TEST_F(Import, ATransformationIsTakenBack) {
  InstallCoordinateSystem();
  Edit();
  const std::u16string file = Write(u"points.txt", "1001 500000 5500000 100\n");
  Click(CLSID_CorvaneImportCommand, [&] {
    driver.Click(kNext);
    // A missing file doesn't hold up the pages but makes the import fail at the end, when the
    // transformation has already been chosen.
    TypeFile(PathTo(u"missing.txt").text());
    driver.Click(kNext);
    SelectInstalledSystem();
    EXPECT_EQ(driver.Text(IDC_DESCRIPTION), u"Name: ED50 / UTM zone 32N");
    driver.Answer(ui::IDOK);  // it needs a transformation
    driver.Click(kNext);
    // Next goes on once the message has been answered, so it takes one step back to reach the
    // button for the transformation.
    driver.Click(kBack);
    driver.Next([&] {
      driver.Key(ui::VK_DOWN);
      Picture("transformation");
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_TRANSFORM);
    driver.Click(kNext);
    driver.Click(kNext);
    Picture("import_shifted");
    // The name of the log is read from the page before the import starts, and the message has to
    // end with it.
    Finish(u"The import failed. Please check the log file.\n" + driver.Text(IDC_LOG_FILE));
    // Two steps back from the summary is the coordinate system, where the choice of the same
    // system has to drop the transformation.
    for (int page = 0; page < 2; ++page) driver.Click(kBack);
    driver.Click(IDC_SAME_SYSTEM);
    driver.Click(kBack);
    TypeFile(file);
    for (int page = 0; page < 3; ++page) driver.Click(kNext);
    Finish(u"The data have been imported successfully.");
  });
  // These are the numbers of the file. Had the transformation of the failed attempt stayed in the
  // converter, the point would have been moved.
  EXPECT_EQ(PlaceOf(u"1001"), "500000.000 5500000.000 100.000 Roads");
}

// Whoever goes back and takes a survey on a third datum needs another one.
TEST_F(Import, ATransformationIsForOneSurveyOnly) {
  constexpr int32_t kGaussZone3 = 31467;
  InstallCoordinateSystem();
  NewSurvey(u"Tunnel", ProjectedReference(kGaussZone3));
  Edit();
  const std::u16string file = Write(u"points.txt", "1001 500000 5500000 100\n");
  Click(CLSID_CorvaneImportCommand, [&] {
    driver.Click(kNext);
    TypeFile(file);
    driver.Click(kNext);
    SelectInstalledSystem();
    driver.Next([&] {
      driver.Key(ui::VK_DOWN);
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_TRANSFORM);
    for (int page = 0; page < 2; ++page) driver.Click(kBack);
    // Two steps back from the coordinate system is the project; END takes the last one in the
    // list, Tunnel.
    driver.Key(ui::VK_END);
    for (int page = 0; page < 2; ++page) driver.Click(kNext);
    // This message is what the test is about: if the transformation made for the first survey
    // still counted, Next would go on without it.
    driver.Answer(ui::IDOK);  // it needs a transformation
    driver.Click(kNext);
    driver.Click(kCancel);
  });
}

// ---- the run by itself

struct ImportRun : Files {
  ImportRun() { AddImportTemplate(); }
  // Takes the coordinate system that the numbers in the file are meant in. Each call writes
  // points.txt anew and names the same run.log, so a test that needs other data, another converter
  // or another log sets them afterwards.
  Ref<IDataExchangeDef> Definition(const Ref<IHostSpatialReference>& file) {
    const auto definition = New<IDataExchangeDef>(CLSID_DataExchangeDef);
    definition->putref_Survey(survey);
    definition->putref_SpatialReference(file);
    definition->putref_SurveyConverter(New<ISurveyConverter>(CLSID_AsciiConverter));
    definition->put_Filename(String(Write(u"points.txt", "1 500000 5500000 1\n")).get());
    definition->SetLogFile(String(PathTo(u"run.log").text()).get(), VARIANT_TRUE);
    return definition;
  }
  // What the user is told.
  std::u16string Run(IDataExchangeDef* definition) {
    std::u16string text;
    // The handler has to be there before ImportFile, which shows its message in a dialog, and it
    // reads the text before OK closes that dialog. Without a message the text stays empty.
    driver.Next([&] {
      text = driver.Text();
      driver.Click(ui::IDOK);
    });
    ImportFile(definition);
    return text;
  }
  ui::Driver driver;
};

constexpr char16_t kDone[] = u"The data have been imported successfully.";

// Throws a C++ exception out of Import, where callers expect an HRESULT. It accepts a log file, so
// that a run with a log isn't turned away for want of one.
struct ThrowingConverter final : com::Object<ThrowingConverter, ISurveyConverter, ISurveyImport> {
  HRESULT get_SurveyFormat(ISurveyFormat**) override { return E_NOTIMPL; }
  HRESULT get_LogFile(ILogFile**) override { return E_NOTIMPL; }
  HRESULT putref_LogFile(ILogFile*) override { return S_OK; }
  HRESULT CheckFormat(BSTR, IHostCancelTracker*, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Import(BSTR, ISurvey*, IHostCancelTracker*, VARIANT_BOOL) override {
    throw std::runtime_error("a bad line");
  }
};

TEST_F(ImportRun, FailsWhenAConverterOfOthersThrows) {
  const auto definition = Definition(ProjectedReference(kZone32));
  definition->putref_SurveyConverter(com::Make<ThrowingConverter>());
  EXPECT_TRUE(Run(definition).starts_with(u"The import failed."));
  // With no log there is nothing to point to, so the message has to be the bare sentence; hence
  // the exact comparison here and the looser one above.
  definition->SetLogFile(nullptr, VARIANT_FALSE);
  EXPECT_EQ(Run(definition), u"The import failed.");
}

// A job that was sent before anything had been measured.
TEST_F(ImportRun, AFileWithoutPointsIsNoSuccess) {
  const auto definition = Definition(ProjectedReference(kZone32));
  definition->putref_SurveyConverter(New<ISurveyConverter>(CLSID_JEXFormatConverter));
  definition->put_Filename(String(Write(u"empty.jex", "410001+00000002 42....+00001550\r\n")).get());
  // The run itself goes through, so the message begins like a success. That no point came in has
  // to be told after it and in the log.
  EXPECT_TRUE(Run(definition).starts_with(kDone + std::u16string(u"\nSome processing errors occured.")));
  EXPECT_NE(Read(u"run.log").find("Nothing of the file has come into the survey."), std::string::npos);
  definition->SetLogFile(nullptr, VARIANT_FALSE);
  EXPECT_TRUE(Run(definition).ends_with(u"written, since \"Create Log File\" wasn't ticked."));
}

TEST_F(ImportRun, OtherDatumsNeedATransformation) {
  const auto shift = New<IHostGeocentricTranslation>(CLSID_HostGeocentricTranslation);
  const auto old = Definition(ProjectedReference(kOldZone32));
  EXPECT_TRUE(Run(old).starts_with(u"A geographic transformation must be applied"));
  // Has to be asked before the next run, which names the same log. The refusal comes so early that
  // no log has been begun.
  EXPECT_FALSE(os::FileExists(PathTo(u"run.log")));
  // Another zone on the same datum needs a new projection but no transformation, so this one goes
  // through without a remark.
  EXPECT_EQ(Run(Definition(ProjectedReference(kZone33))), kDone);
  old->putref_GeoTransformation(shift);
  EXPECT_TRUE(Run(old).starts_with(kDone));  // the log tells that the point lies elsewhere
}

TEST_F(ImportRun, TheLogIsNeverTheFileWithTheData) {
  const auto definition = Definition(ProjectedReference(kZone32));
  // Reaches the data file by way of its folder, so the two names needn't look alike. Comparing
  // them as texts wouldn't be enough.
  definition->SetLogFile(String(PathTo(u".").text() + u"/points.txt").get(), VARIANT_TRUE);
  EXPECT_EQ(Run(definition), u"Please choose a valid File!");
  // Opening the file as a log would have emptied it, so the data must still be there in full.
  EXPECT_EQ(Read(u"points.txt"), "1 500000 5500000 1\n");
}

TEST_F(ImportRun, UsersAreSentToALogThatIsThere) {
  ::setenv("TMPDIR", com::testing::CaseFolder().Native().c_str(), 1);  // other cases write such a log, too
  const auto definition = Definition(ProjectedReference(kZone32));
  definition->put_Filename(String(PathTo(u"missing.txt").text()).get());
  // The folder of this log doesn't exist, and the missing data file makes the import fail, so the
  // message must name a log in some other place.
  definition->SetLogFile(String(PathTo(u"no folder").text() + u"/run.log").get(), VARIANT_TRUE);
  const std::u16string told = Run(definition);
  // The path is the last line of the message. If there were no line break, rfind would give npos,
  // adding 1 would make it 0, and the whole message would be looked up as a file.
  EXPECT_TRUE(os::FileExists(told.substr(told.rfind(u'\n') + 1))) << os::ToUtf8(told);
}

// An empty log would be all that a full disk leaves to read.
TEST_F(ImportRun, ALogThatCantBeWrittenIsTold) {
  const auto definition = Definition(ProjectedReference(kZone32));
  definition->put_Filename(String(PathTo(u"missing.txt").text()).get());
  // On Linux this device can be opened, but writing to it fails as on a full disk, so the trouble
  // shows only once text is written.
  definition->SetLogFile(String(u"/dev/full").get(), VARIANT_TRUE);
  EXPECT_EQ(Run(definition),
            u"The import failed. Please check the log file.\n/dev/full\n"
            u"It can't be written there. The disk may be full.");
  ::setenv("TMPDIR", "/proc", 1);  // where nobody can write, either
  // Neither the log that was asked for nor the one in the temporary folder can be made now. The
  // message names the latter, the last place that was tried.
  definition->SetLogFile(String(u"/proc/run.log").get(), VARIANT_TRUE);
  EXPECT_TRUE(
      Run(definition).ends_with(u"/proc/Transfercore.log\nIt can't be written there. The disk may be full."));
}

// Points without positions would be worse than none.
TEST_F(ImportRun, WhileAnotherProgramWritesNothingComesIn) {
  const auto definition = Definition(ProjectedReference(kZone32));
  {
    geodb::Connection other(os::ToUtf8(FilePath().str()), SQLITE_OPEN_READWRITE);
    // Takes SQLite's write lock at once and keeps it until the connection goes at the end of the
    // block, so the import meets a database that it can read but not write.
    other.Run("BEGIN IMMEDIATE");
    EXPECT_EQ(Run(definition),
              u"The import failed. Please check the log file.\n" + PathTo(u"run.log").text());
  }
  EXPECT_NE(Read(u"run.log").find("The database is in use by somebody else."), std::string::npos);
  EXPECT_EQ(PlaceOf(u"1"), "none");
  // The same definition works as soon as the lock is gone, so the failed run has left nothing in
  // it that stands in the way.
  EXPECT_EQ(Run(definition), kDone);
  EXPECT_EQ(PlaceOf(u"1"), "500000.000 5500000.000 1.000 Roads");
}

// Whichever way it is named: what is written into it is gone, surveys and all.
TEST_F(ImportRun, AGeodatabaseIsNoFieldFile) {
  const String database = FilePath();
  // One definition names the database as the file to read, the other as the log to write. Both
  // runs must be refused with the same words.
  const auto read = Definition(ProjectedReference(kZone32)), logged = Definition(ProjectedReference(kZone32));
  read->put_Filename(database.get());
  logged->SetLogFile(database.get(), VARIANT_TRUE);
  for (const auto& definition : {read, logged})
    EXPECT_EQ(Run(definition), u"survey.gdb is a geodatabase. Please choose another file.");
  // A SQLite database begins with these letters, so a log written over it would show here.
  EXPECT_TRUE(Read(u"survey.gdb").starts_with("SQLite"));
}

TEST_F(Import, CancelledItLeavesNothingBehind) {
  constexpr int kPoints = 1000;
  Edit();
  std::string lines;
  // Makes lines from "1 400001 5500000 1" to "1000 401000 5500000 1", so no two points share an id
  // or a place.
  for (int i = 1; i <= kPoints; ++i)
    lines += std::to_string(i) + " " + std::to_string(400000 + i) + " 5500000 1\n";
  const std::u16string file = Write(u"points.txt", lines);
  const auto count = [&] {
    int32_t points = 0;
    Class<ISurveyClass>(u"Point")->ObjectCount(nullptr, &points);
    return points;
  };
  // The cancelling is tied to the stage in which points are stored, when there may already be
  // something to take back.
  Impatient person(u"Storing points");
  Click(CLSID_CorvaneImportCommand, [&] {
    driver.Click(kNext);
    TypeFile(file);
    for (int page = 0; page < 3; ++page) driver.Click(kNext);
    // The view from before is kept and put back at the end, because person is gone when the test
    // ends.
    map::ProgressView* const before = map::SetProgressView(&person);
    const std::function<void()> ways[] = {
        [] { ui::InjectInput({.kind = ui::Input::kKeyDown, .key = ui::VK_ESCAPE}); },
        [&] {
          const ui::Point button = ui::GetWindowRect(driver.Control(kCancel)).Center();
          for (const auto kind : {ui::Input::kPress, ui::Input::kRelease})
            ui::InjectInput({.kind = kind, .point = button, .key = ui::VK_LBUTTON});
        }};
    // Both ways are tried in the same wizard. That cancel is empty afterwards shows that it was
    // carried out; then neither points nor a step to undo may be left.
    for (const auto& way : ways) {
      person.cancel = way;
      Finish(u"The import failed. Please check the log file.\n" + driver.Text(IDC_LOG_FILE));
      EXPECT_FALSE(person.cancel);
      EXPECT_EQ(count(), 0);
      Ref<IHostOperation> undo;
      editor.application().document().operations().get_UndoOperation(undo.Out());
      EXPECT_FALSE(undo);
    }
    // Nobody cancels this time, so the wizard that was stopped twice must still bring in all 1000
    // points.
    Finish(u"The data have been imported successfully.");
    map::SetProgressView(before);
  });
  EXPECT_EQ(count(), kPoints);
}

}  // namespace
}  // namespace transferdesk::testing
