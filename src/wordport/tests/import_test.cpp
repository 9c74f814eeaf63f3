/*
 * Feeds short survey files, written out as text, to the converter and checks what arrives in the
 * survey: points, coordinates, setups with their sights, and the messages in the log. A fixture
 * picks the converter and the reference it works with; a test then calls Import and compares
 * Setups(), Place() and Count() with values that follow from the digits in the file. The survey
 * outlives a call of Import, so tests that import twice see what a second file adds to the first.
 * S_FALSE stands for an import that went through but had to give up a place or a measurement,
 * while a damaged file fails and leaves no points.
 */
#include "common/field_files/survey_sets.h"
#include "common/field_files/testing/converter_test.h"
#include "idl/wordport.h"

namespace {

using namespace package_testing;
using Lines = std::vector<std::string>;

// The fixtures further down pass another reference, since it decides the unit in which Place()
// answers: metres in the tests with this default, feet with 2263.
struct JexImport : StationConverterTest {
  explicit JexImport(int32_t reference = 26943) : StationConverterTest(CLSID_JEXFormatConverter, reference) {}
};

// The station has a word that isn't read. It was taken for a sight, and no target had a station.
constexpr char kStationAndTargets[] =
    "110001+00000ST1 25...2+00000000 84...0+02000000 85...0+01000000 86...0+00100000 88...0+00001550\r\n"
    "110002+0000000A 21...4+09030000 22...4+09000000 32...0+00050000 87...0+00001300\r\n"
    "110003+0000000B 21...2+40000000 32...0+00100000 33...0+00010000\r\n"
    "110004+0000000C 21...2+10000000 22...2+09876540 31...1+00010000 81...0+02003000 82...0+01000000 "
    "83...0+00101000 84...0+02000000 88...0+00001550\r\n";

// With 16 characters in a value.
std::string Widened(std::string_view file) {
  // Turns "110001+00000ST1" into "*110001+0000000000000ST1": a star opens each line, and eight
  // more zeros fill up the value from the left.
  std::string wide;
  bool first = true;
  for (std::size_t i = 0; i < file.size(); ++i) {
    // The star waits for the next character, so the line break at the end of the file isn't
    // followed by a lone star.
    if (first) wide += '*';
    first = file[i] == '\n';
    wide += file[i];
    // A sign counts as the start of a value wherever it stands, so the file passed in must have
    // none inside a name or a text.
    if (file[i] == '+' || file[i] == '-') wide += "00000000";
  }
  return wide;
}

TEST_F(JexImport, RecordsBecomePointsAndMeasurements) {
  // After the station and its instrument height come target, direction, zenith angle and slope
  // distance, with "-" for what is unknown. Angles are in gon: 90°30' is 90.5 / 0.9 = 100.555556.
  // B has only distances, 100 across and 10 up, which give the slope 100.498756 and the zenith
  // angle 93.654897. The 10 feet to C are US survey feet, 3.048006 m.
  const Lines setups = {
      "ST1 1.55: A 100.555556 100 50 rod 1.3; B 0 93.654897 100.498756 rod -; C 100 98.7654 3.048006 rod -;"};
  EXPECT_EQ(Import(kStationAndTargets), S_OK) << log;
  EXPECT_EQ(Setups(), setups);
  EXPECT_EQ(Place(u"ST1"), (std::array{2000.0, 1000.0, 100.0}));
  EXPECT_EQ(Place(u"C"), (std::array{2003.0, 1000.0, 101.0}));
  // ST1 and C bring coordinates; A and B were only measured, and no place is computed for them.
  EXPECT_EQ(Count(u"Coordinate"), 2);
}

// Also that of a station: others ask for it by this role.
TEST_F(JexImport, ACoordinateBelongsToItsPointInEveryRole) {
  common::SurveySets sets;
  Ref<IDXDataObject> point, coordinate;
  Ref<IEnumDXDataObject> found;
  ASSERT_EQ(sets.Open(survey, New<IDataObjectContainer>(CLSID_DataObjectContainer), {}), S_OK);
  ASSERT_EQ(sets.AddPoint(u"ST1", 0, &point), S_OK);
  ASSERT_EQ(sets.AddCoordinate(point, {2000, 1000, 100}, true), S_OK);
  // Asked through the point as parent, because a coordinate that merely exists in the survey would
  // not show that it hangs on its point.
  ASSERT_EQ(sets.coordinates()->GetChildrenByRole(point, -1, found.Out()), S_OK);
  EXPECT_EQ(found->Next(coordinate.Out()), S_OK);
}

TEST_F(JexImport, AStationThatWasGivenNoPlaceKeepsItsOwn) {
  // The point is there before the file is, so the zeros in the file have something they could
  // overwrite.
  NewPoint(u"ST1", 2000, 1000);
  const std::string station = "110001+00000ST1 84...0+00000000 85...0+00000000 86...0+00000000";
  // The first file ends without a line break and has no sight; the second repeats the station with
  // its height and a target. Neither may add a coordinate beside the one from NewPoint.
  EXPECT_EQ(Import(station), S_OK) << log;
  EXPECT_EQ(Import(station + " 88...0+00001550\r\n110002+0000000A 21...2+10000000 31...0+00020000\r\n"), S_OK)
      << log;
  EXPECT_EQ(Count(u"Coordinate"), 1);
  EXPECT_EQ(Setups(), (Lines{"ST1 1.55: A 100 - 20 rod -;"}));
  EXPECT_NE(log.find("Point \"ST1\": Easting and northing are 0"), log.npos) << log;
}

// As text files have it, too.
TEST_F(JexImport, ZerosAreNoPlaceOfAnyPoint) {
  const std::string file =
      "110001+0000000A 81...0+00000000 82...0+00000000 83...0+00012500\r\n"
      "110002+0000000B 81...0+00000000 82...0+00000000 83...0+00000000\r\n";
  // A loses only its zeros and keeps the height 12.5, while B is left with nothing, so one
  // coordinate remains.
  EXPECT_EQ(Import(file), S_FALSE) << log;
  // An unknown easting is NaN, which equals nothing, itself included; EXPECT_EQ could not check
  // it.
  EXPECT_TRUE(std::isnan(Place(u"A")[0]));
  EXPECT_EQ(Place(u"A")[2], 12.5);
  EXPECT_EQ(Count(u"Coordinate"), 1);
  EXPECT_NE(log.find("WARNING: Point \"B\": Easting and northing are 0"), log.npos) << log;
}

// Directions alone to a known point: the instrument has no coordinates for it.
constexpr char kWithoutDistance[] =
    "110001+0000000K 81...0+02000000 82...0+01000000 83...0+00100000\r\n"
    "110002+00000ST1 84...0+02100000 85...0+01100000 86...0+00100000 88...0+00001550\r\n"
    "110003+0000000K 21...2+09030000 22...2+09000000 31...0+00000000 81...0+00000000 82...0+00000000 "
    "83...0+00000000\r\n";

TEST_F(JexImport, TargetsWithoutADistanceKeepTheirPlace) {
  // The sight to K has distance 0 and zeros for all three coordinates. Taken at their word, they
  // would move K away from 2000, 1000, 100, which the first line gave it.
  EXPECT_EQ(Import(kWithoutDistance), S_OK) << log;
  EXPECT_EQ(Place(u"K"), (std::array{2000.0, 1000.0, 100.0}));
}

TEST_F(JexImport, TheyDoInASitesOwnGrid) {
  const auto unknown = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  // Replaces the reference that the fixture has set, and has to come before Import, which works
  // with the settings it finds.
  converter.As<ISurveyImportSettings>()->putref_SpatialReference(unknown);
  EXPECT_EQ(Import(kWithoutDistance), S_OK) << log;
  EXPECT_EQ(Place(u"K"), (std::array{2000.0, 1000.0, 100.0}));
}

// As their distances are.
struct JexSiteGrid : JexImport {
  JexSiteGrid() : JexImport(0) {}
};

TEST_F(JexSiteGrid, FeetAreConvertedThere) {
  // The digit 1 before the sign means feet with three decimals: 3937.000 US survey feet are 3937 *
  // 1200 / 3937 = 1200 m. With reference 0 the result is in metres.
  EXPECT_EQ(Import("110001+0000000K 81...1+03937000 82...1+07874000 83...1+00039370\r\n"), S_OK) << log;
  EXPECT_NEAR(Place(u"K")[0], 1200, 0.01);
  EXPECT_NEAR(Place(u"K")[1], 2400, 0.01);
  EXPECT_NEAR(Place(u"K")[2], 12, 0.01);
}

// Until a free station is solved, the instrument computes from 0, 0.
TEST_F(JexImport, FreeStationsLeaveKnownPointsAlone) {
  // The computed places are relative to the instrument: 50 m at 50 gon give 35.355 both ways, and
  // 1.55 is just the instrument height. A is sighted in the second face, 250 and 300 gon, which is
  // the same line as 50 and 100.
  EXPECT_EQ(Import("110001+0000000K 81...0+02000000 82...0+01000000 83...0+00100000\r\n"
                   "110002+00000ST1 84...0+00000000 85...0+00000000 86...0+00000000 88...0+00001550\r\n"
                   "110003+0000000K 21...2+05000000 22...2+10000000 31...0+00050000 81...0+00035355 "
                   "82...0+00035355 83...0+00001550\r\n"
                   "110004+0000000A 21...2+25000000 22...2+30000000 31...0+00050000 81...0+00035355 "
                   "82...0+00035355 83...0+00001550\r\n"),
            S_OK)
      << log;
  EXPECT_EQ(Place(u"K"), (std::array{2000.0, 1000.0, 100.0}));
  EXPECT_EQ(Count(u"Coordinate"), 1) << "A has none: its mean with the computed one would lie half-way";
}

TEST_F(JexImport, TheLastEntryOfAStationCounts) {
  EXPECT_EQ(Import("110001+00000ST1 88...0+00001550\r\n110002+00000ST1 88...0+00001650\r\n"
                   "110003+0000000A 21...2+10000000 31...0+00020000\r\n"),
            S_OK)
      << log;
  // One setup, not two: the second entry comes before any sight and replaces the height 1.55.
  EXPECT_EQ(Setups(), (Lines{"ST1 1.65: A 100 - 20 rod -;"}));
}

TEST_F(JexImport, AStationAtTheEndGoesOnInTheNextFile) {
  const std::string station = "110001+00000ST1 88...0+00001550\r\n";
  EXPECT_EQ(Import(station), S_OK) << log;
  // The second round imports the same file again and expects the same single setup with a single
  // sight, so repeating a file must not double anything.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Import(station + "110002+0000000A 21...2+10000000 31...0+00020000\r\n"), S_OK) << log;
    EXPECT_EQ(Setups(), (Lines{"ST1 1.55: A 100 - 20 rod -;"}));
  }
}

// In the plane nobody needs their height. What was read from them belonged to the station before.
TEST_F(JexImport, StationsMayLackTheirHeight) {
  const std::string place = " 84...0+02000000 85...0+01000000 86...0+00100000",
                    sight = " 21...2+10000000 31...0+00020000\r\n";
  EXPECT_EQ(Import("110001+00000ST1" + place + "\r\n110002+0000000A" + sight + "110003+00000ST2" + place +
                   " 88...0+00001550\r\n110004+0000000B" + sight + "110005+00000ST2" + place +
                   "\r\n110006+0000000C" + sight + "110007+00000ST3" + place + "\r\n110008+00000ST4" + place +
                   "\r\n110009+0000000D" + sight),
            S_OK)
      << log;
  // ST2 comes twice, the second time without a height: C joins the setup of B and 1.55 stays. ST3
  // has no sights and makes no setup. ST1 and ST4 show "-", so neither takes over a height from
  // another station.
  EXPECT_EQ(Setups(), (Lines{"ST1 -: A 100 - 20 rod -;", "ST2 1.55: B 100 - 20 rod -; C 100 - 20 rod -;",
                             "ST4 -: D 100 - 20 rod -;"}));

  // A code has told it.
  EXPECT_EQ(Import("410001+00000001 42....+00000ST5 43....+00001500\r\n110002+00000ST5" + place +
                   "\r\n110003+0000000E" + sight),
            S_OK)
      << log;
  // The height 1500 comes in millimetres from the code and outlasts the station line after it,
  // which has none. That code gives no rod height, which reads as 0 here and not as "-".
  EXPECT_EQ(Setups().back(), "ST5 1.5: E 100 - 20 rod 0;");
  EXPECT_EQ(Count(u"TacmoSetup"), 4);
}

// Some instruments record it there only. The station had none, and its targets no heights.
TEST_F(JexImport, TheHeightOfAStationMayStandBesideSights) {
  const std::string sight = " 21...2+10000000 22...2+09500000 31...0+00020000 88...0+00001620\r\n";
  // The station line has a place but no word 88; the 1.62 from the sights has to reach the setup,
  // and both sights stay in one.
  EXPECT_EQ(Import("110001+00000ST1 84...0+02000000 85...0+01000000 86...0+00100000\r\n110002+0000000A" +
                   sight + "110003+0000000B" + sight),
            S_OK)
      << log;
  EXPECT_EQ(Setups(), (Lines{"ST1 1.62: A 100 95 20 rod -; B 100 95 20 rod -;"}));
}

// Nobody recorded the station, or under a code of his own.
TEST_F(JexImport, SightsFromNowhereAreTold) {
  EXPECT_EQ(Import("110001+0000000A 21...2+10000000 31...0+00020000\r\n"
                   "110001+0000000A 21...2+30000000 31...0+00020000\r\n"
                   "110002+00000ST1 88...0+00001550\r\n110003+0000000B 21...2+10000000 31...0+00020000\r\n"),
            S_FALSE);
  EXPECT_NE(log.find("The file names no station for measurements to \"A\"."), log.npos) << log;
  // The sights before ST1 are dropped, not handed to the station that follows them.
  EXPECT_EQ(Setups(), (Lines{"ST1 1.55: B 100 - 20 rod -;"}));
}

// Nothing tells how steep they are.
TEST_F(JexImport, HorizontalDistancesAloneAreTold) {
  EXPECT_EQ(Import("110001+00000ST1 88...0+00001550\r\n"
                   "110002+0000000A 21...2+10000000 32...0+00020000\r\n"),
            S_FALSE);
  EXPECT_NE(log.find("WARNING: Horizontal distances without a vertical angle"), log.npos) << log;
  // The direction is still worth keeping; only the distance is lost, because a slope distance
  // can't be computed from a horizontal one without an angle or a height difference.
  EXPECT_EQ(Setups(), (Lines{"ST1 1.55: A 100 - - rod -;"}));
}

TEST_F(JexImport, RemarksOfPointsAreTold) {
  // S_OK in spite of the message: a lost remark doesn't count as a lost measurement.
  EXPECT_EQ(Import("110001+0000000A 81...0+02000000 82...0+01000000 71....+0000TREE\r\n"), S_OK);
  EXPECT_NE(log.find("Survey points have no remarks. Those of \"A\" are left out."), log.npos) << log;
}

TEST_F(JexImport, WideValuesSayTheSame) {
  // The empty line in front checks that the width of the values isn't judged by a first line
  // without any.
  EXPECT_EQ(Import("\r\n" + Widened(kStationAndTargets)), S_OK) << log;
  EXPECT_EQ(Place(u"C"), (std::array{2003.0, 1000.0, 101.0}));
  EXPECT_EQ(Setups().size(), 1);
}

TEST_F(JexImport, CodesTellSetupsHeightsAndOffsets) {
  // Whole numbers in codes are millimetres, 1550 for 1.55 m, but with a decimal mark they are
  // metres, "0000,350" for 0.35 m. A rod height from a code holds for the sights after it, unless
  // a sight has its own in word 87, as the 1.7 does. An offset belongs to the sight before it.
  EXPECT_EQ(Import("410001+00000001 42....+00000ST1 43....+00001550 44....+00001300\r\n"
                   "110002+00000011 21...2+10000000 31...0+00020000\r\n"
                   "410003+00000006 42....+00000000 43....-00000100\r\n"
                   "410004+00000002 42....+00001500\r\n"
                   "110005+00000012 21...2+11000000 31...0+00030000\r\n"
                   "410006+00000001 42....+00000ST2 43....+00001600\r\n"
                   "110007+00000011 21...2+12000000 31...0+00040000 87...0+00001700\r\n"
                   "410008+00000002 42....+0000,350\r\n"
                   "110009+00000012 21...2+13000000 31...0+00050000\r\n"
                   "410010+00000006 42....+00000000 43....-0000,100\r\n"),
            S_OK)
      << log;
  EXPECT_EQ(Setups(), (Lines{"ST1 1.55: 11 100 - 20 rod 1.3 right -0.1; 12 110 - 30 rod 1.5;",
                             "ST2 1.6: 11 120 - 40 rod 1.7; 12 130 - 50 rod 0.35 right -0.1;"}));
}

// A factor in ten-millionths. What somebody else writes there, such as a plain 1, is none.
TEST_F(JexImport, DistancesAreScaled) {
  // 09996000 is 0.9996 and makes 19.992 of 20 m. The 1 after it ends that scale: 30 m stay 30,
  // neither 29.988 nor next to nothing.
  EXPECT_EQ(Import("410001+00000001 42....+00000ST1 43....+00001550\r\n"
                   "410002+00000024 42....+09996000\r\n"
                   "110003+00000011 21...2+10000000 31...0+00020000\r\n"
                   "410004+00000024 42....+00000001\r\n"
                   "110005+00000012 21...2+11000000 31...0+00030000\r\n"),
            S_OK)
      << log;
  EXPECT_EQ(Setups(), (Lines{"ST1 1.55: 11 100 - 19.992 rod 0; 12 110 - 30 rod 0;"}));
}

TEST_F(JexImport, ADamagedLineRefusesTheFile) {
  std::string file = kStationAndTargets;
  // Six characters in is the sign of B's distance, on the third line of the file. A has another
  // distance, so the search doesn't stop at the second line.
  file[file.find("32...0+00100000") + 6] = ' ';
  EXPECT_EQ(Import(file), E_FAIL);
  EXPECT_EQ(log,
            "ERROR: Data is corrupted. Error: 0x80004005\r\n"
            "WARNING: Line No: 3. Failed to parse line data. Error: 0x8000ffff\r\n");
  // The two lines before the damaged one were sound, yet nothing of them may stay in the survey.
  EXPECT_EQ(Count(u"Point"), 0);
  EXPECT_EQ(Import(""), E_FAIL) << "of an empty file";
  tracker->Cancel();
  EXPECT_EQ(Import(kStationAndTargets), E_ABORT);
  EXPECT_EQ(Count(u"Point"), 0);
}

// Coordinates are in the unit of the file's reference for codes, too.
struct JexFeet : JexImport {
  JexFeet() : JexImport(2263) {}
};

TEST_F(JexFeet, ShiftsAreInMillimetres) {
  // 304.8 m are 304.8 * 3937 / 1200 = 999.998 US survey feet. The shift of 304801 mm is 1000.0013
  // feet and applies only to points after it, so A stays and B becomes twice 1000.0013. The lines
  // end in a bare line feed, the last in nothing.
  EXPECT_EQ(Import("110001+0000000A 81...0+00304800 82...1+00001000\n"
                   "410002+00000025 42....+00304801 43....+00000000 44....+00000000\n"
                   "110003+0000000B 81...0+00304801 82...1+00001000"),
            S_OK)
      << log;
  EXPECT_NEAR(Place(u"A")[0], 999.998, 1e-3);
  EXPECT_NEAR(Place(u"A")[1], 1, 1e-6);
  EXPECT_NEAR(Place(u"B")[0], 2000.0026, 1e-3);
}

}  // namespace
