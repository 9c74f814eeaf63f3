#include "stationwork/computations/contradictions.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <numeric>

#include "common/editing/running_editor.h"
#include "common/map/ground_measure.h"
#include "common/objects/survey_objects.h"
#include "common/values/filled_text.h"
#include "common/values/units.h"
#include "idl/markwork.h"
#include "stationwork/resource_ids.h"

namespace stationwork {

namespace {

using Units = IPolarMeasurementUnitDef;

// A value of the sight, or of its residuals, in metres or radians.
std::optional<double> Converted(const Sight& sight, const com::Variant& value,
                                HRESULT (Units::*unitOf)(IUnitbase**)) {
  com::Ref<IUnitbase> unit;
  double converted = 0;
  const auto units = sight.measurement.As<Units>();
  if (value.vt != VT_R8 || !units || FAILED((units.get()->*unitOf)(unit.Out())) ||
      FAILED(common::ConvertUnits(unit, nullptr, value.dblVal, &converted)))
    return std::nullopt;
  return converted;
}

std::optional<double> LengthOf(const Sight& sight) {
  com::Variant slope;
  sight.measurement->get_Value(voskSurveyTacmoMeasurementSlopeDistance, slope.Out());
  return Converted(sight, slope, &Units::get_SlopeDistanceUnit);
}

// What was measured between two points, there and back: differences from their coordinates, in metres.
struct Line {
  double length = 0;
  std::vector<double> distances, rises;
};

// Many files have that for a height that nobody knows.
bool LiesAtZero(const Place& place) {
  common::CoordinateValues values;
  return place.coordinate && SUCCEEDED(common::ReadCoordinate(place.coordinate, &values)) &&
         values.height == 0;
}

// By the numbers of the places.
std::map<std::pair<int, int>, Line> MeasuredLines(const Stations& stations, bool isFree) {
  std::map<std::pair<int, int>, Line> lines;
  for (const Station& station : stations.stations) {
    std::map<int, std::vector<double>> rises;
    for (const Sight& sight : station.sights) {
      com::Variant distance, rise;
      if (sight.role == voskSurveyMeasurementRoleSideshot) continue;
      const auto length = LengthOf(sight);
      const auto residuals = sight.results.As<IResidualPolarMeasurement>();
      if (!length || !residuals) continue;  // without a distance it is meant for its direction, as to a spire
      residuals->get_ResidualHorizontalDist(distance.Out());
      residuals->get_ResidualHeightDiff(rise.Out());
      Line& line = lines[std::minmax(station.place, sight.place)];
      line.length = *length;
      if (sight.role == voskSurveyMeasurementRoleOrientation) {  // known coordinates count as well
        line.distances.push_back(0);
        if (!isFree && !LiesAtZero(stations.PlaceOf(sight))) line.rises.push_back(0);
      }
      if (const auto by = Converted(sight, distance, &Units::get_SlopeDistanceUnit))
        line.distances.push_back(*by);
      if (const auto by = Converted(sight, rise, &Units::get_RodHeightUnit))
        rises[sight.place].push_back(*by);
    }
    // The mean of both faces is free of the instrument's errors.
    for (const auto& [place, all] : rises) {
      const double mean = std::reduce(all.begin(), all.end()) / static_cast<double>(all.size());
      lines[std::minmax(station.place, place)].rises.push_back(station.place < place ? mean : -mean);
    }
  }
  return lines;
}

// Where a sight leads, without the height, as far as it counts in the mean where its point lies.
std::optional<common::CoordinateValues> EndOf(const Place& place) {
  common::CoordinateValues end;
  com::Variant counts;
  const com::Ref<ISurveyObject> stored = place.isComputed ? place.Stored() : nullptr;
  if (!stored || FAILED(stored->get_Value(voskSurveyKVCoordinateIncludeInMean, counts.Out())) ||
      counts.vt != VT_I2 || !counts.iVal || FAILED(common::ReadCoordinate(place.coordinate, &end)))
    return std::nullopt;
  end.height.reset();
  return end;
}

// From a known point to others.
struct Direction {
  const Place* target;
  double length, turned;  // metres; radians from where that point lies
};
std::vector<Direction> KnownDirections(const Stations& stations, const Station& station,
                                       IHostSpatialReference* reference) {
  const Place& from = stations.PlaceOf(station);
  std::vector<Direction> directions;
  common::CoordinateValues here, there;
  if (from.isComputed || !from.coordinate || FAILED(common::ReadCoordinate(from.coordinate, &here)))
    return {};
  here.height.reset();
  for (const Sight& sight : station.sights) {
    com::Variant residual;
    const Place& target = stations.PlaceOf(sight);
    const auto residuals = sight.results.As<IResidualPolarMeasurement>();
    if (sight.role != voskSurveyMeasurementRoleOrientation || !residuals || !target.coordinate ||
        FAILED(common::ReadCoordinate(target.coordinate, &there)))
      continue;
    residuals->get_ResidualHzAngle(residual.Out());
    if (const auto turned = Converted(sight, residual, &Units::get_HzAngleUnit))
      directions.push_back({&target, common::DistanceBetween(here, there, reference), *turned});
  }
  return directions;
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
  constexpr double kTurnPerMetre = 2e-4;  // between the faces of an instrument that wasn't adjusted lately
  if (kind == ComputationKind::kAdjustment) return {};  // has tests of its own
  double most = 0.05;  // metres; two digits of an instrument height are exchanged by 9 cm, as 1.45 for 1.54
  std::u16string text;
  const auto compare = [&](double by, double explained, int remark, const auto&... points) {
    if (by - explained <= most) return;
    most = by - explained;
    text = common::FilledText(remark, {NameOf(points)..., common::LengthText(by)});
  };
  const bool withHeights = !positionOnly && KnowHeights(stations);
  const bool isFree = stations.PlaceOf(stations.stations.front()).isComputed;
  const auto lines = MeasuredLines(stations, isFree);
  for (const auto& [ends, line] : lines) {
    const Place &a = stations.places[ends.first], &b = stations.places[ends.second];
    compare(SpreadOf(line.distances), kDistancePerMetre * line.length, IDS_DISTANCES_CONTRADICT, a, b);
    if (!withHeights) continue;
    compare(SpreadOf(line.rises), kHeightPerMetre * line.length, IDS_HEIGHTS_CONTRADICT, a, b);
    if (!isFree || line.rises.empty()) continue;
    // The station has the mean height that its known points give it, so a wrong one makes all look wrong. It
    // is one of the two that are furthest apart.
    for (const auto& [others, other] : lines) {
      if (!other.rises.empty())
        compare(line.rises[0] - other.rises[0], kHeightPerMetre * (line.length + other.length),
                IDS_HEIGHTS_CONTRADICT, b, stations.places[others.second]);
    }
  }
  // A sight that was given another target's name pulls that aside. Trees are sighted left and right of the
  // trunk, for its middle.
  constexpr double kAimedAside = 1;  // metres
  const auto reference = ReferenceOf(stations.stations.front().setup);
  std::map<int32_t, std::pair<common::CoordinateValues, double>> first;  // to each point: its end and length
  for (const Station& station : stations.stations) {
    for (const Sight& sight : station.sights) {
      const Place& place = stations.PlaceOf(sight);
      const auto end = EndOf(place);
      if (!end) continue;
      const double length = LengthOf(sight).value_or(0);
      const auto& [its, itsLength] =
          first.try_emplace(common::GetSurveyObjectIDs(place.point).id, *end, length).first->second;
      compare(common::DistanceBetween(*end, its, reference),
              kAimedAside + kDistancePerMetre * (length + itsLength), IDS_AIMS_APART, place);
    }
  }
  for (const Station& station : stations.stations) {
    const std::vector<Direction> directions = KnownDirections(stations, station, reference);
    for (auto a = directions.begin(); a != directions.end(); ++a) {
      for (auto b = directions.begin(); b != a; ++b) {
        const double length = std::min(a->length, b->length), explained = kTurnPerMetre * length,
                     apart = std::abs(std::remainder(a->turned - b->turned, 2 * std::numbers::pi)) * length;
        if (a->target == b->target)
          compare(apart, explained, IDS_FACES_CONTRADICT, stations.PlaceOf(station), *a->target);
        else
          compare(apart, explained, IDS_DIRECTIONS_CONTRADICT, stations.PlaceOf(station), *a->target,
                  *b->target);
      }
    }
  }
  const auto traverse = stations.method.As<ITraverseMethod>();
  double length = 0, by = 0;
  if (!traverse || traverse->get_TotalSideLength(&length) != S_OK) return text;
  const Place& end = stations.PlaceOf(stations.stations.back());
  const double legs = static_cast<double>(stations.stations.size() - 1);
  if (withHeights && traverse->get_MisclosureHeight(&by) == S_OK)
    compare(std::abs(by), kHeightPerMetre * length / std::sqrt(legs), IDS_HEIGHT_MISCLOSURE, end);
  if (traverse->get_MisclosureDistance(&by) == S_OK)
    compare(by, kDistancePerMetre * length, IDS_POSITION_MISCLOSURE, end);
  if (traverse->get_MisclosureDirection(&by) == S_OK)
    compare(std::abs(by) * length / legs, kTurnPerMetre * length / legs, IDS_DIRECTION_MISCLOSURE, end);
  return text;
}

}  // namespace stationwork
