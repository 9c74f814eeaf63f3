// Ordinary surveys are computed without a word, and one gross error in them is told by the names of those
// that it is about. Truth is plain geometry: where points lie, and what an ordinary instrument reads there.
#include <cmath>
#include <map>
#include <numbers>
#include <random>
#include <set>

#include "os/text.h"
#include "stationwork/testing/station_dataset.h"

namespace {

using namespace station_testing;

// Multiplying by it turns gons into radians and dividing turns radians into gons, so a right
// angle, pi / 2, becomes 100.
constexpr double kGon = std::numbers::pi / 200;

struct Place {
  double east, north, height;
};
// Those of K1 to K5 and the spire are known.
const std::map<std::string, Place> kPlaces = {
    {"K1", {0, 0, 100}},     {"K2", {130, 10, 131}},  {"K3", {120, 125, 144}}, {"K4", {-5, 115, 113}},
    {"K5", {70, 190, 140}},  {"tree", {60, 50, 121}}, {"F", {55, 35, 118}},    {"spire", {-90, 260, 170}},
    {"next", {30, 70, 110}}, {"T1", {-20, 50, 108}},  {"T2", {50, 140, 120}},  {"N1", {80, 70, 125}},
    {"N2", {20, 60, 112}}};

struct Job {
  const char16_t* kind;
  std::vector<std::pair<std::string, std::vector<std::string>>> setups;  // with their targets
  int16_t method = 0;
};
const Job kOriented = {u"Tacmo_Tacheometry", {{"K1", {"K2", "spire", "tree", "next"}}}},
          kFree = {u"Tacmo_FreeStation", {{"F", {"K1", "K2", "K3", "K4", "spire", "tree"}}}},
          kFewPoints = {u"Tacmo_FreeStation", {{"F", {"K1", "K2", "K3"}}}},
          kAll = {u"Tacmo_FreeStation", {{"F", {"K1", "K2", "K3", "K4", "K5"}}}},
          kFromThere = {u"Tacmo_Tacheometry", {{"next", {"K1", "F", "tree"}}}},
          kTraverse =
              {u"Tacmo_Traverse",
               {{"K1", {"K2", "T1"}}, {"T1", {"K1", "T2"}}, {"T2", {"T1", "K3"}}, {"K3", {"T2", "K2"}}},
               voskSurveyTraverseLeastSquaresAdjustement},
          kNetwork = {u"Tacmo_Adjustment",
                      {{"K1", {"K2", "K3", "N1", "N2", "spire"}},
                       {"N1", {"K1", "K2", "K3", "N2", "spire"}},
                       {"N2", {"K1", "K2", "K3", "K4", "N1"}}},
                      voskSurveyAdjCompFreeNetwork};

// One gross error, in the sight from one place to another. The job is held by reference and has to
// outlive the slip, as the constants above do. A lone {kFree} leaves from empty, so it matches no
// sight of whatever job is computed.
struct Slip {
  const Job& job;
  std::string from, to;
  double hz, slope, rod;  // gons and metres
  std::string as;         // the name that it was given, and the other way round
  std::u16string told;
};

// Each test calls Begin for a fresh survey, may change its known points, and then runs jobs with
// Compute. Marks stay between the jobs of one survey, so a later job meets the points of earlier
// ones.
struct GoodSurveys : StationDataset {
  // What is told of one of its jobs, when the fields' book has this slip.
  std::u16string Compute(const Job& job, const Slip& slip = {kFree}) {
    std::vector<Ref<ITacmoSetup>> setups;
    std::set<std::string> known;
    // Makes a point when its name first comes up. This happens before the computation exists, so
    // known gets just the points that had a coordinate beforehand, not those that this job will
    // place.
    const auto mark = [&](const std::string& name) {
      if (!marks[name]) marks[name] = NewPoint(os::FromUtf8(name).c_str());
      if (CurrentOf(marks[name])) known.insert(name);
      return marks[name];
    };
    for (const auto& [from, targets] : job.setups) {
      // The circle's zero lies anywhere but is the same for all sights of a setup, in both faces,
      // so directions tell only the angles between targets until the setup is oriented.
      const double circle = error(chance) * 100, instrument = 1.6;
      setups.push_back(NewSetup(mark(from), instrument));
      for (const std::string& to : targets) {
        const Place &a = kPlaces.at(from), &b = kPlaces.at(to);
        // The line of sight goes from 1.6 m above the station to 1.5 m above the target, or to the
        // spire itself. From K1 to K2, rise is 131 + 1.5 - 100 - 1.6 = 30.9, flat is 130.38 and
        // the zenith angle about 85.19 gons.
        const bool isTree = to == "tree", isSpire = to == "spire",
                   isWrong = from == slip.from && to == slip.to;
        // The rod is that of the sight before, where nobody holds one.
        const double rod = 1.5, rise = b.height + (isSpire ? 0 : rod) - a.height - instrument,
                     flat = std::hypot(b.east - a.east, b.north - a.north),
                     zenith = std::atan2(flat, rise) / kGon;
        // Matches both names, so that two targets of one setup swap. Where the setup has no sight
        // to the other name, as to K3 in kOriented, the one sight is just booked under the wrong
        // name.
        const bool isExchanged = from == slip.from && !slip.as.empty() && (to == slip.to || to == slip.as);
        for (const int face : {1, -1}) {
          // The instrument's own errors change sign with the face, so they drop out of the mean of
          // both faces and the random part is left. The tree's two sides do the same: from K1,
          // 78.1 m away, 0.3 m is about 0.245 gons.
          const double aside = isTree ? face * 0.3 / flat / kGon : 0,  // past the trunk
              turned = face * 0.003 / std::sin(zenith * kGon) + 0.002 * error(chance),
                       tilted = face * 0.005 + 0.002 * error(chance),
                       hz = std::atan2(b.east - a.east, b.north - a.north) / kGon + aside + circle + turned +
                            (isWrong ? slip.hz : 0);
          // The second face reads 200 gons more, hence 1000 for 800. Both lift negative sums, as
          // fmod keeps the sign: -30 gives 370 and 170. A slip of the rod changes the book alone,
          // since the zenith angle was made with the true rod.
          Reading reading = {.hz = std::fmod(hz + (face < 0 ? 1000 : 800), 400),
                             .zenith = face < 0 ? 400 - zenith - tilted : zenith + tilted,
                             .rod = rod + (isWrong ? slip.rod : 0)};
          if (!isSpire)
            reading.slope = std::hypot(flat, rise) + 0.005 * error(chance) + (isWrong ? slip.slope : 0);
          Measure(setups.back(), mark(!isExchanged ? to : to == slip.to ? slip.as : slip.to), reading);
        }
      }
    }
    const auto parts = NewComputation(job.kind, setups);
    if (job.method) {
      parts.As<ISurveyObject>()->put_Value(voskSurveyTraverseComputMethod, Variant(job.method));
      PutSequence(parts, setups);
    }
    // Null for kinds without these settings. The angle is put in radians, and both values are
    // wider than the random errors above: 0.003 gons against 0.002, and 10 mm against 5.
    if (const auto accuracy = parts.As<IAdjustmentSettings>()) {
      accuracy->put_StdDevDistance(Variant(0.01));
      accuracy->put_StdDevHzAngle(Variant(0.003 * kGon));
      accuracy->put_SignifAlpha(Variant(0.1));
    }
    for (const std::string& name : known) {
      if (name != "tree" && !checked.contains(name)) UseAsKnown(parts, {marks[name]});
    }
    std::u16string told;
    // Every error ends with a line break, so an empty result means that nothing was told, and a
    // test of its end has to include the break.
    for (const std::u16string& text : StationDataset::Compute(parts).errors) told += text + u'\n';
    return told;
  }
  // The distribution may keep a value from its last draw. Without the reset, the first error would
  // depend on what ran before, and a seed would no longer stand for one survey. Heights are given
  // exactly, positions with random errors of 5 mm.
  void Begin(uint32_t seed, bool withHeights) {
    chance.seed(seed);
    error.reset();
    survey = NewSurvey((u"Survey " + os::FromUtf8(std::to_string(++surveys))).c_str());
    marks.clear();
    for (const char* name : {"K1", "K2", "K3", "K4", "K5", "spire"}) {
      const Place& at = kPlaces.at(name);
      marks[name] = Known(os::FromUtf8(name).c_str(), 1000 + at.east + 0.005 * error(chance),
                          1000 + at.north + 0.005 * error(chance), withHeights ? at.height : 0);
    }
  }
  void SayItIsExact(const std::string& name) {
    const Ref<IKVCoordinate> given = CurrentOf(marks[name]);
    EXPECT_EQ(given->put_StdDevPosition(Variant(0.002)), S_OK);
    EXPECT_EQ(given->put_StdDevHeight(Variant(0.002)), S_OK);
    EXPECT_EQ(given.As<ISurveyObject>()->Store(), S_OK);
  }
  std::mt19937 chance;
  std::normal_distribution<double> error;
  std::map<std::string, Ref<IKVPoint>> marks;
  std::set<std::string> checked;  // known ones that a computation doesn't use as such
  int surveys = 0;
};

TEST_F(GoodSurveys, AreComputedWithoutAWord) {
  for (uint32_t seed = 0; seed < 4; ++seed) {
    Begin(seed, seed % 2);  // lists without heights have 0 there
    // The order counts: kFromThere stands on "next" and sights F, which come from kOriented and
    // kFree.
    for (const Job* job : {&kOriented, &kFree, &kFromThere, &kTraverse, &kNetwork})
      EXPECT_EQ(os::ToUtf8(Compute(*job)), "") << seed << ", " << os::ToUtf8(job->kind);
  }
}

TEST_F(GoodSurveys, MayCheckGoodControl) {
  checked = {"K4", "K5"};
  for (uint32_t seed = 0; seed < 4; ++seed) {
    Begin(seed, true);
    for (const std::string& name : checked) SayItIsExact(name);
    EXPECT_EQ(os::ToUtf8(Compute(kAll)), "") << seed;
  }
}

// A lorry has run into one. Where it was is as exact as where it is.
TEST_F(GoodSurveys, FindExactControlThatHasMoved) {
  checked = {"K4"};
  Begin(1, true);
  SayItIsExact("K4");
  const auto known = CurrentOf(marks["K4"]).As<ISurveyCoordinate>();
  known->put_Easting(Variant(Number(known, &ISurveyCoordinate::get_Easting) + 0.035));
  EXPECT_EQ(known.As<ISurveyObject>()->Store(), S_OK);
  const std::string told = os::ToUtf8(Compute(kAll));
  EXPECT_TRUE(told.starts_with("K4 has another coordinate, too, 0.04")) << told;
}

// As 1.545 for 1.590.
TEST_F(GoodSurveys, FindExchangedMillimetersBetweenExactHeights) {
  Begin(1, true);
  // At this time marks holds just the control from Begin. After a Compute it also holds other
  // points, which may have no coordinate to change.
  for (const auto& [name, mark] : marks) SayItIsExact(name);
  EXPECT_EQ(os::ToUtf8(Compute(kOriented)), "");
  EXPECT_EQ(os::ToUtf8(Compute(kTraverse, {kTraverse, "T1", "T2", 0, 0, 0.055})), "")
      << "new points aren't as exact";
  const std::string told = os::ToUtf8(Compute(kOriented, {kOriented, "K1", "K2", 0, 0, 0.045}));
  EXPECT_TRUE(told.starts_with("Heights between K1 and K2 contradict each other by 0.04")) << told;
}

// Known to 2 cm, as most is. Who says so gets a station, and who doesn't is told how.
TEST_F(GoodSurveys, MayRestOnOrdinaryControl) {
  using C = ISurveyCoordinate;
  for (const bool isTyped : {false, true}) {
    for (uint32_t seed = 0; seed < 8; ++seed) {
      Begin(seed, true);
      for (const auto& [name, mark] : marks) {
        const Ref<IKVCoordinate> given = CurrentOf(mark);
        const auto move = [&](auto get, auto put) {
          (given.get()->*put)(Variant(Number(given, get) + 0.02 * error(chance)));
        };
        move(&C::get_Easting, &C::put_Easting);
        move(&C::get_Northing, &C::put_Northing);
        move(&C::get_Height, &C::put_Height);
        if (isTyped) {
          EXPECT_EQ(given->put_StdDevPosition(Variant(0.02)), S_OK);
          EXPECT_EQ(given->put_StdDevHeight(Variant(0.02)), S_OK);
        }
        EXPECT_EQ(given.As<ISurveyObject>()->Store(), S_OK);
      }
      const std::string told = os::ToUtf8(Compute(kFree));
      const bool isAdvised = told.ends_with("enter their \"Std. Dev. Position\".\n");
      // With the accuracy typed, nothing may be told. Without it only the end is compared, as the
      // errors before it may differ from seed to seed.
      EXPECT_TRUE(isTyped ? told.empty() : isAdvised) << seed << ", " << told;
    }
  }
}

TEST_F(GoodSurveys, TellWhatIsWrong) {
  // The texts stop where random errors would reach the digits. Ten metres too many along the slope
  // from K1 to K2 are 10 * sin(85.19 gons) = 9.73 m on the level, hence the 9.7.
  const Slip slips[] = {
      {kOriented, "K1", "K2", 1, 0, 0, "", u"Directions from K1 to spire and K2 contradict each other by "},
      {kOriented, "K1", "K2", 0, 10, 0, "", u"Distances between K1 and K2 contradict each other by 9.7"},
      {kOriented, "K1", "K2", 0, 0, 0.5, "", u"Heights between K1 and K2 contradict each other by 0."},
      {kOriented, "K1", "K2", 0, 0, 0, "K3", u"Directions from K1 to spire and K3 contradict each other by "},
      {kFree, "F", "K2", 0, 0.1, 0, "", u"Measurements to these points don't fit the others: K2."},
      {kFree, "F", "K2", 0, 0, 0, "K4",
       u"Measurements contradict each other, and which are wrong can't be told."},
      {kFewPoints, "F", "K3", 0.15, 0, 0, "",
       u"Measurements contradict each other, and which are wrong can't be told."},
      {kTraverse, "T1", "T2", 0, 0.1, 0, "", u"Distances between T1 and T2 contradict each other by "},
      {kTraverse, "T1", "T2", 1, 0, 0, "", u"The traverse misses K3 by "},
      {kTraverse, "K3", "K2", 1, 0, 0, "", u"The directions of the traverse miss the known one at K3: "},
      {kNetwork, "N1", "K2", 0, 0.2, 0, "", u"The measurement from N1 to K2 fits worst."},
      {kNetwork, "K1", "K2", 0, 0, 0, "K5", u"Distances between K"},
      {kNetwork, "N1", "K2", 0, 0, 0, "K4", u"The measurement from N1 to K4 doesn't fit the others: "}};
  for (const Slip& slip : slips) {
    Begin(1, true);
    const std::u16string told = Compute(slip.job, slip);
    EXPECT_TRUE(told.starts_with(slip.told)) << os::ToUtf8(slip.told) << "\n" << os::ToUtf8(told);
  }
}

// Its heights would come from there.
TEST_F(GoodSurveys, TellWhichHeightANetworkContradicts) {
  Begin(1, true);
  const Ref<IKVCoordinate> wrong = CurrentOf(marks["K1"]);
  // Ten metres above its true place. The readings have no slip, so the contradiction comes from
  // the given height alone.
  wrong.As<ISurveyCoordinate>()->put_Height(Variant(110.0));
  wrong.As<ISurveyObject>()->Store();
  EXPECT_TRUE(Compute(kNetwork).starts_with(u"Heights between K"));
}

}  // namespace
