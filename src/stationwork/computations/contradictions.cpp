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
#include "common/values/spatial_units.h"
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
  bool isKnown = false;  // coordinates tell its length, too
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
        line.isKnown = true;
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

// Over a kilometre, vertical angles and refraction explain 10 cm of height, the map's scale a metre of
// distance, and an instrument that wasn't adjusted lately 20 cm between the directions of its faces.
constexpr double kHeightPerMetre = 1e-4, kDistancePerMetre = 1e-3, kTurnPerMetre = 2e-4;

// The greatest contradiction.
class Finding {
 public:
  // In metres.
  template <class... Points>
  void Compare(double by, double explained, int remark, const Points&... points) {
    if (by - explained <= most_) return;
    most_ = by - explained;
    text_ = common::FilledText(remark, {NameOf(points)..., common::LengthText(by)});
  }
  const std::u16string& text() const { return text_; }

 private:
  double most_ = 0.05;  // two digits of an instrument height are exchanged by 9 cm, as 1.45 for 1.54
  std::u16string text_;
};

// Of a height, in metres; 0 where nobody has said how exact it is.
double HeightDeviationOf(const Place& place, IHostSpatialReference* reference) {
  com::Variant deviation;
  if (place.coordinate) place.coordinate->get_StdDevHeight(deviation.Out());
  return deviation.vt == VT_R8 ? deviation.dblVal * common::HeightUnitFactor(reference) : 0;
}

void CompareLines(const Stations& stations, bool withHeights, IHostSpatialReference* reference,
                  Finding* finding) {
  const bool isFree = stations.PlaceOf(stations.stations.front()).isComputed;
  const auto lines = MeasuredLines(stations, isFree);
  const auto isGiven = [&](const Place& place) {
    return stations.given.contains(common::GetSurveyObjectIDs(place.point).id);
  };
  for (const auto& [ends, line] : lines) {
    std::vector<double> distances = line.distances;
    const Place &a = stations.places[ends.first], &b = stations.places[ends.second];
    // The map's scale is the same there and back; steep distances change with the vertical angle.
    finding->Compare(SpreadOf(distances), kHeightPerMetre * line.length, IDS_DISTANCES_CONTRADICT, a, b);
    if (line.isKnown) distances.push_back(0);
    // Any of its known points may have misplaced a station.
    finding->Compare(SpreadOf(distances), kDistancePerMetre * line.length,
                     isFree ? IDS_DISTANCE_IS_OFF : IDS_DISTANCES_CONTRADICT, a, b);
    if (!withHeights) continue;
    // Between heights that people have given as exact, exchanged millimetres count, too. New points are less
    // exact than their adjustment says.
    const double known = HeightDeviationOf(a, reference), other = HeightDeviationOf(b, reference);
    double explained = kHeightPerMetre * line.length;
    if (isGiven(a) && isGiven(b) && known > 0 && other > 0)
      explained = std::min(explained, 3 * std::hypot(known, other, explained / 2) - 0.04);
    finding->Compare(SpreadOf(line.rises), explained, IDS_HEIGHTS_CONTRADICT, a, b);
    if (!isFree || line.rises.empty()) continue;
    // The station has the mean height that its known points give it, so a wrong one makes all look wrong. It
    // is one of the two that are furthest apart.
    for (const auto& [others, other] : lines) {
      const Place& c = stations.places[others.second];
      if (!other.rises.empty())
        finding->Compare(line.rises[0] - other.rises[0],
                         kHeightPerMetre * (line.length + other.length) + HeightDeviationOf(b, reference) +
                             HeightDeviationOf(c, reference),
                         IDS_HEIGHTS_CONTRADICT, b, c);
    }
  }
}

// A sight that was given another target's name pulls that aside. Trees are sighted left and right of the
// trunk, for its middle.
void CompareEnds(const Stations& stations, IHostSpatialReference* reference, Finding* finding) {
  constexpr double kAimedAside = 1;                                      // metres
  std::map<int32_t, std::pair<common::CoordinateValues, double>> first;  // to each point: its end and length
  for (const Station& station : stations.stations) {
    for (const Sight& sight : station.sights) {
      const Place& place = stations.PlaceOf(sight);
      const auto end = EndOf(place);
      if (!end) continue;
      const double length = LengthOf(sight).value_or(0);
      const auto& [its, itsLength] =
          first.try_emplace(common::GetSurveyObjectIDs(place.point).id, *end, length).first->second;
      finding->Compare(common::DistanceBetween(*end, its, reference),
                       kAimedAside + kDistancePerMetre * (length + itsLength), IDS_AIMS_APART, place);
    }
  }
}

void CompareDirections(const Stations& stations, IHostSpatialReference* reference, Finding* finding) {
  for (const Station& station : stations.stations) {
    const Place& from = stations.PlaceOf(station);
    const std::vector<Direction> directions = KnownDirections(stations, station, reference);
    for (auto a = directions.begin(); a != directions.end(); ++a) {
      for (auto b = directions.begin(); b != a; ++b) {
        const double length = std::min(a->length, b->length), explained = kTurnPerMetre * length,
                     apart = std::abs(std::remainder(a->turned - b->turned, 2 * std::numbers::pi)) * length;
        if (a->target == b->target)
          finding->Compare(apart, explained, IDS_FACES_CONTRADICT, from, *a->target);
        else
          finding->Compare(apart, explained, IDS_DIRECTIONS_CONTRADICT, from, *a->target, *b->target);
      }
    }
  }
}

void CompareEnd(const Stations& stations, ITraverseMethod* traverse, bool withHeights,
                IHostSpatialReference* reference, Finding* finding) {
  double length = 0, by = 0, along = 0, across = 0;
  common::CoordinateValues first, last;
  if (traverse->get_TotalSideLength(&length) != S_OK) return;
  const Place& end = stations.PlaceOf(stations.stations.back());
  const double legs = static_cast<double>(stations.stations.size() - 1), leg = length / legs;
  if (withHeights && traverse->get_MisclosureHeight(&by) == S_OK)
    finding->Compare(std::abs(by), kHeightPerMetre * length / std::sqrt(legs), IDS_HEIGHT_MISCLOSURE, end);
  if (traverse->get_MisclosureAlong(&along) == S_OK && traverse->get_MisclosureTransverse(&across) == S_OK &&
      SUCCEEDED(common::ReadCoordinate(stations.PlaceOf(stations.stations.front()).coordinate, &first)) &&
      SUCCEEDED(common::ReadCoordinate(end.coordinate, &last))) {
    // The map's scale moves the end along the line between both, and not at all where that is the start.
    const double scale = std::min(along, kDistancePerMetre * common::DistanceBetween(first, last, reference));
    by = std::hypot(along, across);
    finding->Compare(by, by - std::hypot(along - scale, across) + kTurnPerMetre * length,
                     IDS_POSITION_MISCLOSURE, end);
  }
  if (traverse->get_MisclosureDirection(&by) == S_OK)
    finding->Compare(std::abs(by) * leg, kTurnPerMetre * leg, IDS_DIRECTION_MISCLOSURE, end);
}

// Free networks have their shape from the measurements alone, and lie where some of their known points are.
// No test asks where that leaves the others.
void CompareKnownPoints(const Stations& stations, bool withHeights, IHostSpatialReference* reference,
                        Finding* finding) {
  struct Known {
    const Place* place;
    double x, y, east, north;  // and how far the network moves it
    common::CoordinateValues up;
  };
  std::vector<Known> points;
  common::GroundMeasure ground;
  common::GetGroundMeasure(reference, &ground);
  for (const Place& place : stations.places) {
    common::CoordinateValues at;
    com::Variant east, north, up;
    const auto residuals = place.results.As<IResidualSurveyCoordinate>();
    if (place.isComputed || !residuals || FAILED(common::ReadCoordinate(place.coordinate, &at))) continue;
    residuals->get_ResidualEasting(east.Out());
    residuals->get_ResidualNorthing(north.Out());
    residuals->get_ResidualHeight(up.Out());
    if (east.vt != VT_R8 || north.vt != VT_R8 || !at.easting || !at.northing) continue;
    points.push_back({&place, *at.easting, *at.northing, east.dblVal, north.dblVal});
    // Nobody minds a missing height, unless the network rests on it.
    if (withHeights && up.vt == VT_R8 && (!LiesAtZero(place) || std::abs(up.dblVal) < 0.01))
      points.back().up.height = up.dblVal;
  }
  for (auto a = points.begin(); a != points.end(); ++a) {
    for (auto b = points.begin(); b != a; ++b) {
      const double given = ground.Distance(a->x, a->y, b->x, b->y),
                   measured =
                       ground.Distance(a->x + a->east, a->y + a->north, b->x + b->east, b->y + b->north);
      finding->Compare(std::abs(given - measured), kDistancePerMetre * given, IDS_DISTANCES_CONTRADICT,
                       *a->place, *b->place);
      finding->Compare(common::DistanceBetween(a->up, b->up, reference), kHeightPerMetre * given,
                       IDS_HEIGHTS_CONTRADICT, *a->place, *b->place);
    }
  }
}

}  // namespace

std::u16string WhatContradicts(const Stations& stations, ComputationKind kind, bool positionOnly) {
  Finding finding;
  const bool withHeights = !positionOnly && KnowHeights(stations);
  const auto reference = ReferenceOf(stations.stations.front().setup);
  if (kind == ComputationKind::kAdjustment) {  // has tests of its own for the measurements
    CompareKnownPoints(stations, withHeights, reference, &finding);
    return finding.text();
  }
  CompareLines(stations, withHeights, reference, &finding);
  CompareEnds(stations, reference, &finding);
  CompareDirections(stations, reference, &finding);
  if (const auto traverse = stations.method.As<ITraverseMethod>())
    CompareEnd(stations, traverse, withHeights, reference, &finding);
  return finding.text();
}

}  // namespace stationwork
