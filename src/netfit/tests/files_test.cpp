// Covariance files, messages in other languages, the progress window.
#include <gtest/gtest.h>

#include <functional>

#include "netfit/format.h"
#include "netfit/progress.h"
#include "netfit/testing/network.h"
#include "os/locale.h"
#include "ui/windows/driver.h"
#include "ui/windows/window.h"

namespace {

// Four stations that all point at each other, 12 records in all. A and B are known; P and Q are
// numbers 3 and 4 in the records but stations[2] and stations[3], as that list starts at 0.
struct SmallNetwork : Network {
  SmallNetwork() : Network(3, 3) {
    Add("A", 0.9, 0.1, 40, 12);
    Add("B", 0.90001, 0.10011, 48, 12);
    Add("P", 0.90005, 0.10005, 56);
    Add("Q", 0.89997, 0.10007, 36);
    for (uint32_t from = 1; from <= 4; ++from)
      for (uint32_t to = 1; to <= 4; ++to)
        if (to != from) Simulate(from, to, {1.5e-5, 0, 0.003, 2e-6, 1.5e-5, 0});
    std::strcpy(settings.szTitle, "Quay");
  }
};

// The numbers behind the last text that stands before them.
std::vector<double> Numbers(const std::string& file, const std::string& after) {
  // Reading stops at the first word that is no number, such as a station name or a dollar sign.
  // The text looked for must occur in the file.
  std::istringstream text(file.substr(file.rfind(after) + after.size()));
  std::vector<double> numbers;
  for (double value; text >> value;) numbers.push_back(value);
  return numbers;
}

TEST(CovarianceFile, HoldsThePrecisionOfTheStations) {
  SmallNetwork net;
  net.settings.nOutputFormat = 2;
  ASSERT_EQ(net.Adjust(), 1) << net.Messages();
  const std::string blocks = net.File("net.var");
  EXPECT_EQ(
      blocks.find("Adjora V3.1.5 VAR file\r\n$\r\nQuay\r\n$\r\nPROJECTION  None\r\nELLIPSOID   WGS'84\r\n"
                  "COORDINATES ELL\r\nPHASE       3\r\nDIMENSION   3\r\nCOVMATRIX   REDUCED\r\n$\r\n"
                  "A                  51 33 58.32562 N    5 43 46.48062 E    40.0000\r\n"),
      0u)
      << blocks;
  const std::vector<double> p = Numbers(blocks.substr(0, blocks.rfind('Q')), "P               \r\n");
  const Adjora::_STATION& station = net.stations[2];
  // The file goes row by row through the lower triangle and dCov through the upper one, so entries
  // 2 and 3 change places.
  const double expected[] = {station.dCov[0], station.dCov[1], station.dCov[3],
                             station.dCov[2], station.dCov[4], station.dCov[5]};
  ASSERT_EQ(p.size(), 6u);
  for (int i = 0; i < 6; ++i) EXPECT_NEAR(p[i], expected[i], 1e-11);
  EXPECT_EQ(netfit::LongitudeText(-2.2), "126 03 02.57374 W");

  // The full matrix has the same block; its last row is the height of Q.
  SmallNetwork again;
  again.settings.nOutputFormat = 1;
  // Lengths are now in feet, so variances are in square feet and need the factor twice to get back
  // to metres.
  again.settings.dLinearUnitFactor = 0.3048;
  ASSERT_EQ(again.Adjust(), 1);
  const std::string full = again.File("net.var");
  EXPECT_NE(full.find("LINEARUNIT  0.30480       \r\n$"), std::string::npos) << full;
  // Cutting at the last dollar sign makes the one before it the last, and the matrix stands right
  // behind that.
  const std::vector<double> matrix = Numbers(full.substr(0, full.rfind('$')), "$\r\n");
  // Four stations with three coordinates give 12 rows, and the lower triangle with its diagonal
  // has 12 * 13 / 2 = 78 entries.
  ASSERT_EQ(matrix.size(), 78u);
  EXPECT_EQ(matrix[0], 0) << "a fixed station has no error in feet either";
  EXPECT_NEAR(matrix[77] * 0.3048 * 0.3048, net.stations[3].dCov[5], 1e-10);
  // P's first coordinate is row 6 counted from 0, so its variance stands at 6 * 7 / 2 + 6 = 27.
  EXPECT_NEAR(matrix[27] * 0.3048 * 0.3048, expected[0], 1e-10);
}

TEST(CovarianceFile, HoldsHeightsAboveTenThousandFeet) {
  LevellingNetwork net;
  // 4010 / 0.3048 = 13156.168, a height with five digits before the point, which has to fit its
  // column.
  net.stations[0].dH = 4010;
  net.settings.dLinearUnitFactor = 0.3048;
  net.settings.nOutputFormat = 2;
  ASSERT_EQ(net.Adjust(), 1) << net.Messages();
  const std::string file = net.File("net.var");
  EXPECT_NE(file.find("  13156.1680\r\nB "), std::string::npos) << file;
}

TEST(CovarianceFile, EarthCentredCoordinatesKeepTheTrace) {
  // Turning the axes changes the entries of a covariance matrix but not the sum of its diagonal,
  // so the trace can be checked against the station without repeating the rotation.
  for (unsigned format : {2u, 3u}) {
    SmallNetwork net;
    net.settings.nOutputFormat = format;
    net.settings.nGpsCoordType = 1;
    ASSERT_EQ(net.Adjust(), 1) << net.Messages();
    const std::string file = net.File("net.var");
    const std::vector<double> q =
        format == 2 ? Numbers(file, "Q               \r\n") : Numbers(file, "\r\n\r\n");
    const size_t size = q.size();
    ASSERT_EQ(size, format == 2 ? 6u : 78u) << file;
    // In a lower triangle the diagonal entry of row i is at i * (i + 3) / 2. A block has rows 0 to
    // 2, giving 0, 2 and 5; in the full matrix Q has rows 9 to 11, giving 54, 65 and 77.
    const double trace = format == 2 ? q[0] + q[2] + q[5] : q[54] + q[65] + q[77];
    const Adjora::_STATION& s = net.stations[3];
    EXPECT_NEAR(trace, s.dCov[0] + s.dCov[3] + s.dCov[5], 1e-10);
  }
}

TEST(Runs, FailWithAMessageAndWithoutResults) {
  // Each case spoils a good network in one way, starts a run and expects part of a message.
  // Records count from 1 with a placeholder in observations[0], while stations[1] is Station 2.
  // The link to /dev/full lets the report be opened and then refuses what is written to it.
  struct {
    const char* name;
    std::function<void(Network&)> spoil;
    std::function<int(Network&)> run;
    const char* message;
  } cases[] = {
      {"covariance file",
       [](Network& n) {
         n.settings.nOutputFormat = 1;
         // There is no directory of this name, so the file can't be created.
         std::strcpy(n.settings.szCovarianceFile, "no/file");
       },
       [](Network& n) { return n.Adjust(); }, "ERROR (ADJORA_fullvarmatrix): Open of "},
      {"report", [](Network& n) { std::strcpy(n.settings.szProjectFile, "no/file"); },
       [](Network& n) { return n.PreRun(); }, "ERROR (Vetscan_main): Open of "},
      {"full disk", [](Network& n) { std::filesystem::create_symlink("/dev/full", n.directory / "net.di3"); },
       [](Network& n) { return n.PreRun(); }, "net.di3"},
      {"report of approximations", [](Network& n) { std::strcpy(n.settings.szProjectFile, "no/file"); },
       [](Network& n) { return n.Approximate(); }, "ERROR (Seedpos_main): Open of "},
      {"record", [](Network& n) { n.observations[4].nTo = 9; }, [](Network& n) { return n.Approximate(); },
       "Invalid station number in Record 4"},
      {"known station", [](Network& n) { n.stations[1].dH = NAN; },
       [](Network& n) { return n.Approximate(); }, "Station 2 B"},
      {"value", [](Network& n) { n.observations[4].dValue3 = INFINITY; },
       [](Network& n) { return n.Loops(); }, "Record 4"},
      {"approximations of a plan",
       [](Network& n) {
         n.settings.bDesign = 1;
         // With bDesign set, a distance of zero in Record 4 must stop the approximations; the next
         // case asks the same of the loops.
         n.observations[4].dValue2 = 0;
       },
       [](Network& n) { return n.Approximate(); }, "Record 4"},
      {"loops of a plan",
       [](Network& n) {
         n.settings.bDesign = 1;
         n.observations[4].dValue2 = 0;
       },
       [](Network& n) { return n.Loops(); }, "Record 4"},
      {"kind of network", [](Network& n) { n.settings.bGpsCoords = 0; }, [](Network& n) { return n.Loops(); },
       "ERROR (Ringtal_main): Illegal adjustment mode."},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    SmallNetwork net;
    net.loops.resize(1);
    c.spoil(net);
    // Taken after the spoiling, so that only changes made by the run itself show up.
    const auto stations = net.stations;
    EXPECT_EQ(c.run(net), 0);
    EXPECT_NE(net.Messages().find(c.message), std::string::npos) << net.Messages();
    // Compares bytes because one case puts a NAN into a height, and a NAN isn't equal to itself.
    EXPECT_EQ(std::memcmp(stations.data(), net.stations.data(), stations.size() * sizeof stations[0]), 0);
  }
}

TEST(Texts, FollowTheUsersLanguage) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a process of its own for each: texts are loaded once
  for (const auto& [language, error] :
       {std::pair("de-DE", "FEHLER (ADJORA_main): Ung\xFCltige Einstellung nPhase."),
        {"nl-NL", "FOUT (ADJORA_main): Ongeldige instelling nPhase."}}) {
    // The child process does the whole run and reports through its exit code, 0 if the message is
    // exactly the translated one. The parent's locale stays as it was.
    EXPECT_EXIT(
        {
          os::SetUserLocale(os::Locale::Of(language));
          SmallNetwork net;
          net.settings.nPhase = 7;
          net.Adjust();
          std::exit(net.Messages() == std::string(error) + "\r\n" ? 0 : 1);
        },
        testing::ExitedWithCode(0), "");
  }
}

TEST(ProgressWindow, StandsOverTheCallersAndFillsItsBar) {
  ui::Driver driver;
  ui::Window caller;
  caller.Create(
      {.text = u"Survey", .style = ui::WS_OVERLAPPEDWINDOW | ui::WS_VISIBLE, .rect = {100, 100, 700, 500}});
  {
    // The inner block ends the life of the progress object, which must take its window along; the
    // check behind the block relies on that.
    const auto progress = netfit::OpenProgress(caller.hwnd());
    ASSERT_TRUE(progress);
    progress->SetTitle("Adjustment");
    // Twelve texts are enough to bring the bar to 100, even if they are all the same.
    for (int i = 0; i < 12; ++i) progress->SetText("Compute sparse inverse");
    const ui::HWND window = driver.Find(u"Adjustment");
    const ui::Rect place = ui::GetWindowRect(window);
    // The caller spans 100 to 700 across and 100 to 500 down, so its centre is (400, 300); one
    // pixel is left for rounding.
    EXPECT_NEAR((place.left + place.right) / 2, 400, 1);
    EXPECT_NEAR((place.top + place.bottom) / 2, 300, 1);
    EXPECT_EQ(ui::GetDlgItemText(window, 1000), u"Compute sparse inverse");
    EXPECT_EQ(ui::SendMessage(ui::GetDlgItem(window, 1001), 0x0408 /* PBM_GETPOS */), 100);
  }
  EXPECT_EQ(driver.Find(u"Adjustment"), 0u);
  // No window has this handle, so there is nothing to stand over and no progress object comes
  // back.
  EXPECT_FALSE(netfit::OpenProgress(4711));
}

}  // namespace
