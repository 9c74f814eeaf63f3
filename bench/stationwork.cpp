// An adjustment of 5,000 points and 25,000 measurements, from stored rows to stored coordinates: compared
// with the survey engine's run and plainly storing as many coordinates.
#include <cstdio>

#include "bench/measure.h"
#include "bench/station_grid.h"
#include "os/numbers.h"
#include "stationwork/testing/station_dataset.h"

namespace {

using namespace station_testing;

// Measures what an adjustment costs beyond the engine's own run and the storing of its results.
// The test first stores a grid network and its adjustment in an edit session and keeps the
// adjustment's ID. It then times the engine on objects of the same grid, the storing of one
// coordinate per point, and last the adjustment, fetched by its ID and computed. The printed
// factor divides this last time by the sum of the other two.
struct Network : StationDataset {
  // Stores the network and the adjustment; nothing of it stays in memory.
  void Store(const bench::Grid& grid) {
    // Both lists follow the grid's index, so a sight finds its setup and its target by number.
    std::vector<Ref<IKVPoint>> points;
    std::vector<Ref<ITacmoSetup>> setups;
    const auto sequence = New<IMultiSetupContainer>(CLSID_MultiSetupContainer);
    for (int i = 0; i < grid.Count(); ++i) {
      const std::u16string name = os::Digits(i);
      const survey_engine::Place place = grid.At(i);
      points.push_back(grid.IsCorner(i) ? Known(name.c_str(), place.east, place.north, place.height)
                                        : NewPoint(name.c_str()));
      setups.push_back(NewSetup(points.back(), 1.5));
      CHECK_OK(
          sequence->Insert(-1, points.back().As<ISurveyPoint>(), setups.back().As<ICompositeMeasurement>()));
    }
    // From radians to gon: pi/2 becomes 100.
    constexpr double kGon = 200 / 3.14159265358979323846;
    grid.ForEachSight([&](int from, int to) {
      const survey_engine::Reading reading = bench::ReadingBetween(grid.At(from), grid.At(to));
      // The order is direction, slope distance, vertical angle, rod height; in Reading the
      // vertical angle comes before the distance.
      Measure(setups[from], points[to],
              {*reading.hz * kGon, reading.slope, *reading.vertical * kGon, reading.rodHeight});
    });
    const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Adjustment", {});
    for (const auto& setup : setups) CHECK_OK(parts->AddSetup(setup.As<ISurveyObject>()));
    for (int i = 0; i < grid.Count(); ++i) {
      if (grid.IsCorner(i)) UseAsKnown(parts, {points[i]});
    }
    CHECK_OK(parts.As<IMultiSetupTacmoComputation>()->put_SetupSequence(sequence));
    // The test sets the same method for the engine, so that the two runs can be compared.
    CHECK_OK(parts.As<ISurveyObject>()->put_Value(voskSurveyAdjustmentComputMethod,
                                                  Variant(int16_t{voskSurveyAdjCompAbsolutlyConstraint})));
    CHECK_OK(parts.As<ISurveyObject>()->Store());
    // Taken after storing; the test fetches the adjustment anew by this ID.
    adjustment = IdOf(parts);
  }
  void StoreCoordinates(int count) {
    const auto coordinates = Class<ICoordinateClass>(u"Coordinate");
    Ref<IStoreSurveyObjects> store;
    CHECK_OK(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
    for (int i = 0; i < count; ++i) {
      Ref<ICoordinate> coordinate;
      CHECK_OK(coordinates->NewCoordinate(survey, coordinate.Out()));
      CHECK_OK(coordinate->SetPosition(Variant(1000. + i), Variant(1000.), Variant(100.)));
      CHECK_OK(store->Store(coordinate));
    }
    // The flush is inside the caller's timing, so that writing held back by the store would count
    // too.
    CHECK_OK(store->Flush());
  }
  int32_t adjustment = -1;
};

TEST_F(Network, Adjustment) {
  const bench::Grid grid{50, 100};
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  CHECK_OK(edit->StartEditing(VARIANT_FALSE));
  CHECK_OK(edit->StartEditOperation());
  // Making the network is timed for information and stays out of the factor.
  const double stored = Seconds([&] { Store(grid); });
  CHECK_OK(edit->StopEditOperation());
  CHECK_OK(edit->StopEditing(VARIANT_TRUE));

  const auto method = bench::New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
  CHECK_OK(method->put_Method(voskSurveyAdjCompAbsolutlyConstraint));
  // The engine's objects are built here, outside its timing.
  CHECK_OK(method->put_PointSetupContainer(bench::ObjectsOf(grid)));
  const double engine = Seconds([&] { CHECK_OK(method->Compute()); });
  const double storing = Seconds([&] { StoreCoordinates(grid.Count()); });

  Ref<ISurveyObject> row;
  voskSurveyComputationStateFlag state{};
  // Fetching the row is timed as well, since the way from stored rows is part of what is measured.
  const double computed = Seconds([&] {
    CHECK_OK(Class<ISurveyClass>(u"Tacmo_Adjustment")->GetSurveyObject(adjustment, row.Out()));
    EXPECT_EQ(row.As<IComputation>()->Compute(nullptr, &state), S_OK);
  });
  EXPECT_EQ(state, voskSurveyComputationStateValid);
  std::printf(
      "%d points: adjusted in %.2f s, %.2f times the engine's run (%.2f s) and plain storing (%.2f s); "
      "made in %.0f s\n",
      grid.Count(), computed, computed / (engine + storing), engine, storing, stored);
}

}  // namespace
