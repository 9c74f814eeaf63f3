// A network of total stations that sight their neighbours; its corners are known.
#pragma once

#include <cmath>
#include <vector>

#include "bench/workplace.h"
#include "com/variant.h"
#include "idl/survey_engine.h"
#include "survey_engine/core/network.h"

namespace bench {

// Describes a rectangular network and works out its measurements from the places, so that
// different benches can run the same network. Points are numbered row by row, and this index links
// a place, a station and its list of sights. ForEachSight names the pairs, ReadingBetween gives
// the reading for a pair, and ObjectsOf turns both into the engine's objects.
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
    // Rows down and columns right. Inner points sight four neighbours and one diagonal; 50 rows of
    // 100 make 24,551 sights.
    const int steps[][2] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}, {1, 1}};
    for (int i = 0; i < Count(); ++i) {
      for (const auto& [down, right] : steps) {
        const int row = i / columns + down, column = i % columns + right;
        // The column needs its own test: right of point 99 in rows of 100, the index alone would
        // give 100, the start of the next row.
        if (row >= 0 && row < rows && column >= 0 && column < columns) visit(i, row * columns + column);
      }
    }
  }
};

inline survey_engine::Reading ReadingBetween(const survey_engine::Place& a, const survey_engine::Place& b) {
  const double distance = survey_engine::Distance(a, b);
  // How far the earth curves away below the sight, less what refraction takes back: about 3 mm at
  // 200 m before refraction.
  const double curved = distance * distance * (1 - survey_engine::kRefraction) / (2 * geodesy::kEarthRadius);
  const double rise = *b.height - *a.height - curved;
  // Angles are in radians, the vertical one from the zenith, so a rise of 0 gives pi/2. Rod and
  // instrument are both 1.5 high and cancel out of the rise.
  return {.hz = survey_engine::FullCircle(survey_engine::Azimuth(a, b)),
          .vertical = std::atan2(distance, rise),
          .slope = std::hypot(distance, rise),
          .rodHeight = 1.5};
}

// For the survey engine, in its own units.
inline com::Ref<IPointSetupContainer> ObjectsOf(const Grid& grid) {
  const auto setups = New<IPointSetupContainer>(CLSID_PointSetupContainer);
  std::vector<com::Ref<ISurveyCoordinate>> points;
  std::vector<com::Ref<IMeasurementContainer>> measurements;
  const auto role = [&](int i) {
    return grid.IsCorner(i) ? voskSurveyAdjustmentRolePointFixed : voskSurveyAdjustmentRolePointNew;
  };
  for (int i = 0; i < grid.Count(); ++i) {
    const auto point = points.emplace_back(New<ISurveyCoordinate>(CLSID_SurveyCoordinate));
    // New points get no coordinates; finding them is left to the adjustment.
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
  // A second pass, since a sight may go to a point with a higher index, which has to exist by
  // then.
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

}  // namespace bench
