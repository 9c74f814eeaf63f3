#include "stationwork/computations/contradictions.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "common/editing/running_editor.h"
#include "common/values/filled_text.h"
#include "common/values/units.h"
#include "stationwork/resource_ids.h"

namespace stationwork {

namespace {

using Units = IPolarMeasurementUnitDef;

// A length of the sight, or of its residuals.
std::optional<double> InMetres(const Sight& sight, const com::Variant& length,
                               HRESULT (Units::*unitOf)(IUnitbase**)) {
  com::Ref<IUnitbase> unit;
  double metres = 0;
  const auto units = sight.measurement.As<Units>();
  if (length.vt != VT_R8 || !units || FAILED((units.get()->*unitOf)(unit.Out())) ||
      FAILED(common::ConvertUnits(unit, nullptr, length.dblVal, &metres)))
    return std::nullopt;
  return metres;
}

// What was measured between two points, there and back: differences from their coordinates, in metres.
struct Line {
  double length = 0;
  std::vector<double> distances, rises;
};

// By the numbers of the places.
std::map<std::pair<int, int>, Line> MeasuredLines(const Stations& stations) {
  std::map<std::pair<int, int>, Line> lines;
  for (const Station& station : stations.stations) {
    for (const Sight& sight : station.sights) {
      com::Variant slope, distance, rise;
      if (sight.role == voskSurveyMeasurementRoleSideshot) continue;
      sight.measurement->get_Value(voskSurveyTacmoMeasurementSlopeDistance, slope.Out());
      const auto length = InMetres(sight, slope, &Units::get_SlopeDistanceUnit);
      const auto residuals = sight.results.As<IResidualPolarMeasurement>();
      if (!length || !residuals) continue;  // without a distance it is meant for its direction, as to a spire
      residuals->get_ResidualHorizontalDist(distance.Out());
      residuals->get_ResidualHeightDiff(rise.Out());
      Line& line = lines[std::minmax(station.place, sight.place)];
      line.length = *length;
      if (sight.role == voskSurveyMeasurementRoleOrientation) {  // known coordinates count as well
        line.distances.push_back(0);
        line.rises.push_back(0);
      }
      if (const auto by = InMetres(sight, distance, &Units::get_SlopeDistanceUnit))
        line.distances.push_back(*by);
      if (const auto by = InMetres(sight, rise, &Units::get_RodHeightUnit))
        line.rises.push_back(station.place < sight.place ? *by : -*by);
    }
  }
  return lines;
}

double SpreadOf(const std::vector<double>& values) {
  if (values.empty()) return 0;
  const auto [least, most] = std::ranges::minmax(values);
  return most - least;
}

}  // namespace

std::u16string WhatContradicts(const Stations& stations, ComputationKind kind, bool positionOnly) {
  // Over a kilometre, vertical angles and refraction explain 10 cm of height, and the map's scale a metre of
  // distance.
  constexpr double kHeightPerMetre = 1e-4, kDistancePerMetre = 1e-3;
  if (kind == ComputationKind::kAdjustment) return {};  // has tests of its own
  double most = 0.05;  // metres; two digits of an instrument height are exchanged by 9 cm, as 1.45 for 1.54
  std::u16string text;
  const auto compare = [&](double by, double explained, int remark, const auto&... points) {
    if (by - explained <= most) return;
    most = by - explained;
    text = common::FilledText(remark, {NameOf(points)..., common::LengthText(by)});
  };
  for (const auto& [ends, line] : MeasuredLines(stations)) {
    const Place &a = stations.places[ends.first], &b = stations.places[ends.second];
    compare(SpreadOf(line.distances), kDistancePerMetre * line.length, IDS_DISTANCES_CONTRADICT, a, b);
    if (!positionOnly)
      compare(SpreadOf(line.rises), kHeightPerMetre * line.length, IDS_HEIGHTS_CONTRADICT, a, b);
  }
  double height = 0, length = 0;
  const auto traverse = stations.method.As<ITraverseMethod>();
  if (!positionOnly && traverse && traverse->get_MisclosureHeight(&height) == S_OK &&
      traverse->get_TotalSideLength(&length) == S_OK) {
    const double legs = static_cast<double>(stations.stations.size() - 1);
    compare(std::abs(height), kHeightPerMetre * length / std::sqrt(legs), IDS_HEIGHT_MISCLOSURE,
            stations.PlaceOf(stations.stations.back()));
  }
  return text;
}

}  // namespace stationwork
