/*
 * Types whole survey computations into the running editor, almost wholly by keyboard, and checks
 * the numbers that come out. A test describes each setup as a Page with its Lines, and the fixture
 * turns these into keystrokes: OneStation for a form with a single setup, Stations for a traverse
 * or a network, both down through Sights, Sight, Angle and Number. The keyboard focus is the state
 * they share, so each helper must leave it where the next one begins. Setups are typed before
 * sights, because every sight is entered under a setup.
 */
#include <cmath>
#include <cstdio>

#include "os/numbers.h"
#include "stationcraft/testing/station_tool_test.h"
#include "stationcraft/tool/station_session.h"

namespace stationcraft {
namespace {

struct ControlPoints : StationDataset {
  // S, T1, T2 and NP are not among these, so their places can only come from a computation. K1, A
  // and NA share one position and differ in height.
  const Ref<IKVPoint> k1 = Known(u"K1", 1000, 1000, 101), k2 = Known(u"K2", 1100, 1000, 99),
                      k3 = Known(u"K3", 1050, 1120, 104), a = Known(u"A", 1000, 1000, 100),
                      b = Known(u"B", 1330, 1130, 100), back = Known(u"Back", 900, 1200, 100),
                      fore = Known(u"Fore", 1400, 1300, 100), na = Known(u"NA", 1000, 1000, 500),
                      nb = Known(u"NB", 1600, 1100, 520), nc = Known(u"NC", 1300, 1700, 545);
};

struct Line {
  // Not owned: a name that is built at run time must outlive its Line.
  const char16_t* target;
  bool known;
  // Written as direction, slope distance, zenith angle and rod height, which is not the order of
  // typing. {0} is a direction alone.
  Reading reading;
};
struct Page {
  const char16_t *point, *setup, *height;
  std::vector<Line> lines;
};

// Everything is typed; the mouse stays where it is.
struct FieldBook : StationToolTest<ControlPoints> {
  // Four decimals are as many as the longest distances here have, such as 608.6026.
  void Number(double value) {
    char text[20];
    std::snprintf(text, sizeof text, "%.4f", value);
    driver.Type(os::FromUtf8(text));
    Tab();
  }
  void Angle(double gon) {
    // One gon is 3240 arc seconds. 235.7731 gon become 76390484 hundredths, typed as 212 degrees,
    // 11 minutes and 44.8400 seconds. Rounding once, before the split, keeps the seconds from ever
    // reaching 60.
    const int64_t seconds = std::llround(gon * 324'000);  // in hundredths
    driver.Type(os::Digits(seconds / 360'000));
    Tab();
    driver.Type(os::Digits(seconds / 6'000 % 60));
    Tab();
    Number(static_cast<double>(seconds % 6'000) / 100);
  }
  // The first column of a table is the point, the second tells whether it is known.
  void Sight(const Line& line, bool asksForUse) {
    driver.Type(line.target);
    Tab();
    if (line.known) driver.Key(ui::VK_SPACE);
    if (asksForUse && line.known) Tab();  // else the first digit leads on
    Angle(line.reading.hz);
    // The zenith angle is typed before the distance. A missing value isn't even tabbed over, so
    // only the last values of a reading may be left out; otherwise the later ones would land in
    // the wrong column.
    if (line.reading.zenith) Angle(*line.reading.zenith);
    if (line.reading.slope) Number(*line.reading.slope);
    if (line.reading.rod) Number(*line.reading.rod);
  }
  void Sights(const std::vector<Line>& lines, bool asksForUse = true) {
    for (std::size_t i = 0; i < lines.size(); ++i) {
      // No Down follows the last sight, so the focus stays in its row. Tests that go on with Home
      // rely on that.
      if (i) driver.Key(ui::VK_DOWN);
      Sight(lines[i], asksForUse);
    }
  }
  Ref<ISurveyObject> OneStation(const CLSID& kind, const char16_t* name, const Page& page) {
    NewInForm(kind);
    driver.Type(name);
    Turn('S');
    for (const char16_t* text : {page.point, page.setup, page.height}) {
      driver.Type(text);
      Tab();
    }
    Turn('M');
    Sights(page.lines);
    EXPECT_EQ(Compute(), voskSurveyComputationStateValid) << os::ToUtf8(name);
    return Active();
  }
  // The traverse passes true for asksForUse, the network false. It changes the keys in both
  // tables, so a wrong value shifts everything typed after it.
  void Stations(const std::vector<Page>& pages, bool asksForUse) {
    Turn('S');
    for (std::size_t i = 0; i < pages.size(); ++i) {
      if (i) driver.Key(ui::VK_DOWN);
      driver.Type(pages[i].point);
      Tab();
      driver.Type(pages[i].setup);
      Tab();
      if (asksForUse && i + 1 == pages.size()) driver.Key(ui::VK_SPACE);  // the end of a traverse
      if (!asksForUse) Turn('D');                                         // else the first digit leads there
      driver.Type(pages[i].height);
      Turn('A');
    }
    Turn('M');
    for (std::size_t i = 0; i < pages.size(); ++i) {
      Turn('E');
      // One Down per page is enough, as the list still stands on the setup before: the third page
      // is reached by the second Down.
      if (i) driver.Key(ui::VK_DOWN);
      Tab();
      Sights(pages[i].lines, asksForUse);
    }
  }
};

TEST_F(FieldBook, AnglesOfTheNextSightAreNoInclinations) {
  NewInForm(CLSID_FreeStationClass);
  Turn('S');
  for (const char16_t* text : {u"S", u"S1", u"1.6"}) {
    driver.Type(text);
    Tab();
  }
  Turn('M');
  Sight({u"K1", true, {235.7731, 78.110, 99.2678, 1.5}}, true);
  // Queued before the sight is typed, because the message comes up in the middle of that typing.
  driver.Next([&] {
    EXPECT_NE(driver.Text().find(u"begins with the Down key"), std::u16string::npos);
    driver.Key(ui::VK_RETURN);
  });
  Sight({u"K2", false, {137.0437, 64.038, 101.0923, 1.5}}, false);  // by Tab, in the same row
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // The three empty cells after Zenit would hold numbers if the angles of K2 had run on into the
  // row of K1.
  EXPECT_NE(Rows(IDC_SIGHTS).find("|1.500 m|Clockwise|Zenit||||no"), std::string::npos) << Rows(IDC_SIGHTS);
}

TEST_F(FieldBook, ADayIsTypedWithoutTheMouse) {
  std::vector<Ref<ISurveyObject>> day;
  day.push_back(OneStation(CLSID_FreeStationClass, u"Free",
                           {u"S",
                            u"S1",
                            u"1.6",
                            {{u"K1", true, {235.7731, 78.110, 99.2678, 1.5}},
                             {u"K2", true, {137.0437, 64.038, 101.0923, 1.5}},
                             {u"K3", true, {370.9686, 70.819, 96.4931, 1.5}}}}));
  EXPECT_EQ(Shown(IDC_POSITION_X) + u" " + Shown(IDC_POSITION_Y), u"1060.000 m 1049.999 m");

  Page details{
      u"S",
      u"S2",
      u"1.6",
      {{u"K1", true, {235.7731, 78.110, 99.2678, 1.5}}, {u"K2", true, {137.0437, 64.038, 101.0923, 1.5}}}};
  std::vector<std::u16string> names;
  // All names are made before the first c_str() is taken. A growing vector moves its strings, and
  // the pointers to short ones would then dangle.
  for (int i = 0; i < 30; ++i) names.push_back(u"D" + os::Digits(i));
  for (int i = 0; i < 30; ++i)
    details.lines.push_back({names[i].c_str(), false, {10. * i, 20. + i, 100, 1.5}});
  day.push_back(OneStation(CLSID_TacheometryClass, u"Details", details));
  Turn('P');
  // 37 characters are just the first row. D0 is 20 m from S at 1060, 1050 in a level sight, so its
  // height is 100 + 1.6 - 1.5 = 100.1.
  EXPECT_EQ(Rows(IDC_POINTS, 4).substr(0, 37), "P1.D0|1066.180 m|1069.020 m|100.100 m");

  NewInForm(CLSID_TraverseClass);
  driver.Type(u"Traverse");
  // The limit of 20 ends the search if the box can't be reached by Tab.
  for (int i = 0; i < 20 && ui::GetDlgCtrlID(ui::GetFocus()) != IDC_IGNORE_LIMITS; ++i) Tab();
  driver.Key(ui::VK_SPACE);
  Stations({{u"A", u"SA", u"1.5", {{u"Back", true, {0}}, {u"T1", false, {92.086, 144.234, 100, 1.5}}}},
            {u"T1", u"ST1", u"1.5", {{u"A", false, {0}}, {u"T2", false, {254.382, 114.012, 100, 1.5}}}},
            {u"T2", u"ST2", u"1.5", {{u"T1", false, {0}}, {u"B", false, {140.099, 128.071, 100, 1.5}}}},
            {u"B", u"SB", u"1.5", {{u"T2", false, {0}}, {u"Fore", true, {167.825}}}}},
           true);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(Shown(IDC_MISCLOSURE_LINEAR), u"0.021 m") << "nobody has chosen an adjustment";
  day.push_back(Active());

  NewInForm(CLSID_AdjustmentClass);
  driver.Type(u"Network");
  Stations({{u"NA",
             u"SNA",
             u"1.6",
             {{u"NB", false, {59.4863, 608.6026, 97.9207, 1.5}},
              {u"NP", false, {9.4863, 430.2813, 98.2410, 1.5}}}},
            {u"NB",
             u"SNB",
             u"1.55",
             {{u"NA", false, {119.4863, 608.6056, 102.1003, 1.5}},
              {u"NP", false, {169.4863, 430.1913, 101.1932, 1.5}}}},
            {u"NP",
             u"SNP",
             u"1.58",
             {{u"NA", false, {162.4863, 430.2855, 101.7894, 1.5}},
              {u"NB", false, {62.4863, 430.1894, 98.8298, 1.5}},
              {u"NC", false, {332.0334, 355.0836, 94.0909, 1.5}}}}},
           false);
  Turn('P');
  driver.Key(ui::VK_TAB, {ui::VK_SHIFT});
  driver.Key(ui::VK_DOWN);  // absolutely constrained
  Tab();
  for (const char16_t* reference : {u"NA", u"NB", u"NC"}) {
    driver.Type(reference);
    Tab();
    driver.Key(ui::VK_DOWN);
  }
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  day.push_back(Active());

  // Everything is stored and the result sets are cleared before the computations are opened again,
  // so the loop looks at finished work and not at a form being filled in.
  ASSERT_EQ(application->editor().SaveEdits(), S_OK);
  ASSERT_EQ(editor->ClearResultSets(), S_OK);
  for (const auto& computation : day) {
    Open(computation);
    EXPECT_EQ(State(), voskSurveyObjectDataValid)
        << os::ToUtf8(TextIn(computation, voskSurveyTacheometryName));
    Turn('M');
    Save(os::ToUtf8(TextIn(computation, voskSurveyTacheometryName)).c_str());
  }
  // The network was opened last, so these are its points. NP lies 250 m east and 350 m north of
  // NA.
  Turn('L');
  EXPECT_EQ(Rows(IDC_POINTS, 4), "P1.NP|1250.000 m|1350.000 m|512.000 m\n");
  EXPECT_EQ(Steps(), u"|") << "looking changes nothing";
}

// That point goes back to its place, and what was known to the station still is.
TEST_F(FieldBook, AStationIsMovedFromTheWrongPoint) {
  const Ref<IKVPoint> wrong = Known(u"X", 1200, 1200, 100);
  OneStation(CLSID_FreeStationClass, u"Free",
             {u"X",
              u"S1",
              u"1.6",
              {{u"K1", true, {235.7731, 78.110, 99.2678, 1.5}},
               {u"K2", true, {137.0437, 64.038, 101.0923, 1.5}},
               {u"K3", true, {370.9686, 70.819, 96.4931, 1.5}}}});
  Turn('S');
  driver.Click(Box(IDC_POINT), {90, 8});
  // Marks the old name, so that S replaces X and isn't added to it.
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"S");
  driver.Answer(ui::IDYES);
  Type(IDC_SETUP, u"S1");
  // No sight is typed again: the computation can only be valid if the three known points came
  // along to S.
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  ExpectAt(wrong, 1200, 1200);
}

// Else it would confirm itself, and look more accurate than it is.
TEST_F(FieldBook, AStationIsNotOrientedOnWhatItHasMeasured) {
  constexpr int kCopies[] = {1622, 1618};  // of "Current Coordinate Management"
  OneStation(CLSID_TacheometryClass, u"Details",
             {u"A", u"SA", u"1.5", {{u"Back", true, {0}}, {u"T1", false, {10, 20, 100, 1.5}}}});
  // The focus is still in the row of T1, whose only coordinates come from this very station. Home
  // and Tab lead to the column that makes a point known.
  driver.Key(ui::VK_HOME);
  Tab();
  driver.Next([&] {
    for (const int copy : kCopies) EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(copy))) << copy;
    driver.Key(ui::VK_ESCAPE);
  });
  driver.Key(ui::VK_SPACE);
  // Without this the test would also pass if Space opened no window, since the checks above would
  // never run.
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

// The number of a point was misread in the field book.
TEST_F(FieldBook, ASightIsPutRight) {
  OneStation(
      CLSID_TacheometryClass, u"Details",
      {u"A",
       u"SA",
       u"1.5",
       {{u"Back", true, {0}}, {u"T1", false, {10, 20, 100, 1.5}}, {u"T2", false, {50, 30, 100, 1.5}}}});
  Turn('P');
  std::string places = Rows(IDC_POINTS, 4);
  // Must stop the test here: without T2, find would return npos and the replace at the end would
  // throw.
  ASSERT_NE(places.find("P1.T2|"), std::string::npos);
  Turn('M');
  driver.Key(ui::VK_HOME);
  driver.Type(u"T9");
  Tab();
  // Leaves the row, which hands in the new name. The reading stays, so T9 must get exactly the
  // coordinates T2 had.
  driver.Key(ui::VK_UP);
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.Back\nP1.T1\nP1.T9\n");
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Turn('P');
  EXPECT_EQ(Rows(IDC_POINTS, 4), places.replace(places.find("T2"), 2, "T9")) << "T2 has no place any more";
}

}  // namespace
}  // namespace stationcraft
