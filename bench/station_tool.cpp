// The form of an adjustment with many measurements: opening it and looking through them, against one with a
// tenth of them.
#include <cstdio>

#include "bench/measure.h"
#include "os/numbers.h"
#include "stationcraft/testing/station_tool_test.h"

namespace stationcraft {
namespace {

// Two networks of a station each.
struct Sights : StationDataset {
  Sights() { Fill(); }
  // Both networks are made in one edit operation, before the test body runs.
  void Fill() {
    const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
    CHECK_OK(edit->StartEditing(VARIANT_FALSE));
    CHECK_OK(edit->StartEditOperation());
    few = NewNetwork(1'000);
    many = NewNetwork(10'000);
    CHECK_OK(edit->StopEditOperation());
    CHECK_OK(edit->StopEditing(VARIANT_TRUE));
  }
  // A station that sights one point again and again.
  Ref<ITacmoComputation> NewNetwork(int count) {
    const auto sights = Class<ISimpleMeasurementClass>(u"TacmoMeasurement");
    // The count goes into the names, which keeps S1000 and T1000 apart from S10000 and T10000.
    const std::u16string number = os::Digits(count);
    const Ref<IKVPoint> station = Known((u"S" + number).c_str(), 1000, 1000, 100),
                        target = NewPoint((u"T" + number).c_str());
    const Ref<ITacmoSetup> setup = NewSetup(station, 1.6);
    for (int i = 0; i < count; ++i) {
      Ref<ISimpleMeasurement> sight;
      EXPECT_EQ(sights->NewSimpleMeasurement(survey, sight.Out()), S_OK);
      const auto ends = sight.As<ITacmoMeasurement>();
      ends->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, station.As<ISurveyPoint>());
      ends->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.As<ISurveyPoint>());
      // The sights share both ends and differ in direction: 1,000 of them lie 0.4 gon apart,
      // 10,000 lie 0.04 apart.
      sight.As<IPolarMeasurement>()->put_HzAngle(Variant(i * 400. / count));
      // Stored from the inside out: the sight before it joins the setup, the setup before the
      // computation is made from it.
      EXPECT_EQ(sight->Store(), S_OK);
      EXPECT_EQ(setup->AddMeasurement(sight), S_OK);
    }
    EXPECT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
    const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Adjustment", {setup});
    PutSequence(parts, {setup});
    EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
    return parts;
  }
  Ref<ITacmoComputation> few, many;
};
using Bench = StationToolTest<Sights>;

TEST_F(Bench, Measurements) {
  double opened[2] = {}, scrolled[2] = {};
  int i = 0;
  // The small network comes first, so index 0 holds its times and index 1 those of the large one.
  for (const auto& parts : {few, many}) {
    opened[i] = Seconds([&] {
      Open(parts.As<ISurveyObject>());
      Turn('M');
      // Waiting for idle counts in work that the form puts off while opening.
      driver.Idle();
    });
    // The click stands between the two timings and counts in neither.
    driver.Click(Box(IDC_SIGHTS), {80, 26});
    // i moves on here, once the opening time has been put in its place.
    scrolled[i++] = Seconds([&] {
      for (int page = 0; page < 20; ++page) driver.Key(ui::VK_NEXT);
    });
  }
  // A ratio near 10 means that the time grows with the count, one near 1 that it hardly depends on
  // it.
  std::printf(
      "10,000 measurements: %.2f s to open, %.1f times as long as 1,000; %.1f times to scroll 20 pages\n",
      opened[1], opened[1] / opened[0], scrolled[1] / scrolled[0]);
}

}  // namespace
}  // namespace stationcraft
