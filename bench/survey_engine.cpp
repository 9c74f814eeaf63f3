// A network of 5,000 stations, adjusted through the survey engine's objects and by the kernel alone: what the
// way from objects to the kernel and back costs.
#include <gtest/gtest.h>

#include <cstdio>

#include "bench/measure.h"
#include "bench/station_grid.h"

namespace {

using namespace bench;

using survey_engine::NetworkPoint;

// Runs one network through two entrances, the kernel's plain structures and the engine's COM
// objects, and prints the second time as a multiple of the first. NetworkOf and ObjectsOf build
// from the same grid and add the points in its order, so that the from and to of a sight are
// indexes into the points. Corners are fixed at their places; the others start empty.
survey_engine::Network NetworkOf(const Grid& grid) {
  survey_engine::Network network;
  for (int i = 0; i < grid.Count(); ++i) {
    network.points.push_back(grid.IsCorner(i)
                                 ? NetworkPoint{.role = NetworkPoint::Role::kFixed, .place = grid.At(i)}
                                 : NetworkPoint{});
  }
  grid.ForEachSight([&](int from, int to) {
    network.sights.push_back({.from = from,
                              .to = to,
                              .sight = ToSight(ReadingBetween(grid.At(from), grid.At(to)), {}),
                              .instrumentHeight = 1.5});
  });
  return network;
}

TEST(SurveyEngine, Networks) {
  for (const Grid grid : {Grid{25, 50}, Grid{50, 100}}) {
    const survey_engine::Network network = NetworkOf(grid);
    // Both inputs are built before the timers start, so neither building counts.
    const auto setups = ObjectsOf(grid);
    const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
    method->put_PointSetupContainer(setups);
    // Starts as a failure and is printed with the times, because the time of a failed run says
    // little about the cost.
    HRESULT result = E_FAIL;
    const double kernel = Seconds([&] { Adjust(network); });
    const double engine = Seconds([&] { result = method->Compute(); });
    std::printf("%d stations, %zu sights: kernel %.2f s, engine %.2f times that%s\n", grid.Count(),
                network.sights.size(), kernel, engine / kernel, result == S_OK ? "" : " (failed)");
  }
}

}  // namespace
