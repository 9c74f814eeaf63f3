// A network of 5,000 stations, adjusted through the survey engine's objects and by the kernel alone: what the
// way from objects to the kernel and back costs.
#include <sys/resource.h>

#include <chrono>
#include <cmath>
#include <cstdio>
#include <vector>

#include "com/module.h"
#include "com/variant.h"
#include "idl/survey_engine.h"
#include "survey_engine/core/network.h"

namespace {

using survey_engine::NetworkPoint;

double Seconds(auto action) {
  const auto start = std::chrono::steady_clock::now();
  action();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

template <class I>
com::Ref<I> New(const CLSID& clsid) {
  com::Ref<I> object;
  com::ThrowIfFailed(com::CreateObject(clsid, &object));
  return object;
}

struct Grid {
  int rows, columns;
  int Count() const { return rows * columns; }
  survey_engine::Place At(int i) const {
    return {200.0 * (i % columns), 150.0 * (i / columns), 100.0 + i % 17};
  }
  bool IsCorner(int i) const {
    return (i / columns == 0 || i / columns == rows - 1) && (i % columns == 0 || i % columns == columns - 1);
  }
  template <class Visit>
  void ForEachSight(Visit visit) const {
    const int steps[][2] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}, {1, 1}};
    for (int i = 0; i < Count(); ++i) {
      for (const auto& [down, right] : steps) {
        const int row = i / columns + down, column = i % columns + right;
        if (row >= 0 && row < rows && column >= 0 && column < columns) visit(i, row * columns + column);
      }
    }
  }
};

survey_engine::Reading ReadingBetween(const survey_engine::Place& a, const survey_engine::Place& b) {
  const double distance = survey_engine::Distance(a, b);
  const double curved = distance * distance * (1 - survey_engine::kRefraction) / (2 * geodesy::kEarthRadius);
  const double rise = *b.height - *a.height - curved;
  return {.hz = survey_engine::FullCircle(survey_engine::Azimuth(a, b)),
          .vertical = std::atan2(distance, rise),
          .slope = std::hypot(distance, rise),
          .rodHeight = 1.5};
}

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

com::Ref<IPointSetupContainer> ObjectsOf(const Grid& grid) {
  const auto setups = New<IPointSetupContainer>(CLSID_PointSetupContainer);
  std::vector<com::Ref<ISurveyCoordinate>> points;
  std::vector<com::Ref<IMeasurementContainer>> measurements;
  const auto role = [&](int i) {
    return grid.IsCorner(i) ? voskSurveyAdjustmentRolePointFixed : voskSurveyAdjustmentRolePointNew;
  };
  for (int i = 0; i < grid.Count(); ++i) {
    const auto point = points.emplace_back(New<ISurveyCoordinate>(CLSID_SurveyCoordinate));
    if (grid.IsCorner(i)) {
      point->put_Easting(com::Variant(grid.At(i).east));
      point->put_Northing(com::Variant(grid.At(i).north));
      point->put_Height(com::Variant(*grid.At(i).height));
    }
    const auto setup = New<IPointSetup>(CLSID_PointSetup);
    const auto instrument = New<IInstrumentSetup>(CLSID_InstrumentSetup);
    instrument->put_InstrumentHeight(com::Variant(1.5));
    setup->SetSetup(instrument, 0);
    setup->SetCoordinate(point, role(i));
    setup->put_Measurements(
        measurements.emplace_back(New<IMeasurementContainer>(CLSID_MeasurementContainer)));
    setups->Insert(-1, setup);
  }
  grid.ForEachSight([&](int from, int to) {
    const survey_engine::Reading reading = ReadingBetween(grid.At(from), grid.At(to));
    const auto sight = New<IPolarMeasurement>(CLSID_PolarMeasurement);
    sight->put_HzAngle(com::Variant(*reading.hz));
    sight->put_VAngle(com::Variant(*reading.vertical));
    sight->put_SlopeDistance(com::Variant(*reading.slope));
    sight->put_RodHeight(com::Variant(*reading.rodHeight));
    measurements[from]->Insert(-1, sight, voskSurveyMeasurementRoleNetwork, points[to], role(to));
  });
  return setups;
}

}  // namespace

int main() {
  for (const Grid grid : {Grid{25, 50}, Grid{50, 100}}) {
    const survey_engine::Network network = NetworkOf(grid);
    const auto setups = ObjectsOf(grid);
    const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
    method->put_PointSetupContainer(setups);
    HRESULT result = E_FAIL;
    const double kernel = Seconds([&] { Adjust(network); });
    const double engine = Seconds([&] { result = method->Compute(); });
    std::printf("%d stations, %zu sights: kernel %.2f s, engine %.2f times that%s\n", grid.Count(),
                network.sights.size(), kernel, engine / kernel, result == S_OK ? "" : " (failed)");
  }
}
