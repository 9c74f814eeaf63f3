// One station: what was measured from it, and what that gave.
#include <cmath>

#include "stationsheets/station_parts.h"

namespace stationsheets {
namespace {

// `sights` counts measurements and `points` distinct targets: three sights to two points give 3
// and 2.
struct SightCounts {
  int32_t sights = 0;
  int32_t points = 0;
};

// What differs between the two lists of sights, so that WriteSights can serve both. An item's id
// is its list's id plus 1: 3001 for an orientation measurement, 5001 for its point.
struct SightNames {
  int32_t role;  // voskSurveyMeasurementRoleType
  const char16_t *measurements, *measurement, *points, *point;
  int32_t measurementId, pointId;
};
constexpr SightNames kOrientation = {voskSurveyMeasurementRoleOrientation,
                                     u"OrientationMeasurements",
                                     u"OrntMeas",
                                     u"OrientationPoints",
                                     u"OrntPt",
                                     3000,
                                     5000};
constexpr SightNames kSideshots = {voskSurveyMeasurementRoleSideshot,
                                   u"SideshotMeasurements",
                                   u"SSMeas",
                                   u"SideshotPoints",
                                   u"SSPt",
                                   4000,
                                   6000};

// Sights, then their targets: one for each sight.
SightCounts WriteSights(Writing& report, IUnknown* parent, const Station& station, const SightNames& names) {
  SightCounts counts;
  const auto results = report.source.As<ITacmoComputationResults>();
  // Without a setup or results neither list is written and both counts stay zero, which the
  // statistics then show.
  if (!station.setup || !results) return counts;
  const auto measurements = report.document.Add(parent, names.measurementId, names.measurements);
  // Both lists are filled in one pass. This one stays detached meanwhile and is appended at the
  // end, so that it follows the whole list of measurements.
  const auto points = report.document.CreateElement(names.points);
  const reports::Columns columns = MeasurementColumns(report);
  const reports::Columns coordinateColumns = reports::CoordinateColumns(report.survey);
  // The sights share their station, so its name is looked up once.
  const com::Variant origin = report.NameOf(station.point);
  PointSet targets;
  for (const Sight& sight : SightsFrom(results, station.setup, names.role)) {
    Group measurement(report.document, measurements, names.measurementId + 1, names.measurement);
    WriteSight(report, measurement, origin, sight, columns, true, Write::kIfPresent);
    Group point(report.document, points, names.pointId + 1, names.point);
    point.Add(u"Name", report.NameOf(sight.target));
    reports::WriteCoordinate(report, point, sight.coordinate, coordinateColumns);
    // A sight without a target keeps its entries and counts as a sight, but adds no point.
    if (sight.target) targets.Add(sight.target);
    ++counts.sights;
  }
  counts.points = targets.size();
  // Without sights the list of points is dropped, while the list of measurements has already been
  // added to the parent and stays there, empty.
  if (counts.sights > 0) com::Query<IXmlNode>(parent)->AppendChild(points);
  return counts;
}

// In metres and radians.
struct Limits {
  // A computation that doesn't offer the limits interface leaves `exist` false and the limits
  // empty.
  explicit Limits(ISurveyObject* computation) {
    const auto limits = com::Query<ITacmoComputationLimits>(computation);
    if (!limits) return;
    limits->get_StdDevOrientatn(orientation.Out());
    limits->get_StdDevPosition(position.Out());
    limits->get_StdDevElevation(elevation.Out());
    exist = true;
  }
  bool exist = false;
  com::Variant orientation, position, elevation;
};

void WriteLimits(Writing& report, IUnknown* parent, bool computesPosition) {
  // The group is opened before the limits are looked up, so a computation that has none gets the
  // group without fields.
  Group group(report.document, parent, 8000, u"ToleranceLimit");
  const Limits limits(report.source);
  if (!limits.exist) return;
  group.Add(u"StdDevOrient", report.values.Angle(limits.orientation));
  // Where only the orientation is computed, limits for position and height have nothing to apply
  // to.
  if (!computesPosition) return;
  group.Add(u"StdDevPosition", report.values.Deviation(limits.position, voskSurveyUOMPCSCoordinate));
  group.Add(u"StdDevElevation", report.values.Deviation(limits.elevation, voskSurveyUOMHeight));
}

// In radians. A traverse has one for each of its setups.
struct Orientation {
  // `setup` selects the orientation within a traverse and plays no part for a single station. If
  // the computation offers neither interface, both values stay empty.
  Orientation(ISurveyObject* computation, ICompositeMeasurement* setup) {
    if (const auto single = com::Query<ITacmoOrientation>(computation)) {
      single->get_Orientation(value.Out());
      single->get_StdDevOrientation(deviation.Out());
    } else if (const auto traverse = com::Query<ITraverseResults>(computation)) {
      traverse->get_Orientation(setup, value.Out());
      traverse->get_StdDevOrientation(setup, deviation.Out());
    }
  }
  com::Variant value, deviation;
};

// M0 times the root of a cofactor.
com::Variant Deviation(ISurveyCoordinate* coordinate,
                       HRESULT (IStdDevSurveyCoordinate::*cofactor)(VARIANT*)) {
  com::Variant m0, q;
  coordinate->get_M0(m0.Out());
  (coordinate->*cofactor)(q.Out());
  // The result is empty unless both values are doubles. With M0 = 2 and a cofactor of 0.0009 it is
  // 2 * 0.03 = 0.06, in the unit of the coordinate.
  return m0.vt == VT_R8 && q.vt == VT_R8 ? com::Variant(m0.dblVal * std::sqrt(q.dblVal)) : com::Variant();
}

void WriteResult(Writing& report, IUnknown* parent, const Station& station, bool computesPosition) {
  using Deviations = IStdDevSurveyCoordinate;
  const Orientation orientation(report.source, station.setup);
  const auto results = report.source.As<ITacmoComputationResults>();
  // Stays null when only the orientation is computed. From here on a null position means just
  // that, because the case of a wanted but missing position returns before the group is opened.
  com::Ref<ISurveyCoordinate> position;
  if (computesPosition && results && station.point)
    results->get_SetupPointCoordinate(station.point, position.Out());
  if (computesPosition && !position) return;

  const Limits limits(report.source);
  Group group(report.document, parent, 9000, u"Result");
  // Declared outside the branch because the deviations further down need the same units as the
  // coordinates.
  reports::CoordinateUnits units;
  if (position) {
    com::Ref<IHostSpatialReference> reference;
    com::Variant easting, northing, height;
    position->get_SpatialReference(reference.Out());
    position->get_Easting(easting.Out());
    position->get_Northing(northing.Out());
    position->get_Height(height.Out());
    units = reports::UnitsOf(reference);
    group.Add(u"Easting", report.values.Planar(units, easting));
    group.Add(u"Northing", report.values.Planar(units, northing));
    group.Add(u"Elevation", report.values.Height(units, height));
  } else {
    // Stands for the three fields of the other branch, so the number must change with them.
    group.Skip(3);
  }
  group.Add(u"Orientation", report.values.Direction(orientation.value));
  if (position) {
    const com::Variant east = Deviation(position, &Deviations::get_Qxx),
                       north = Deviation(position, &Deviations::get_Qyy),
                       elevation = Deviation(position, &Deviations::get_Qzz);
    // The deviations are in the units of the coordinate but the limits are in metres, so a value
    // is converted before it is compared. A deviation of 0.01 ft is about 0.003 m and keeps a
    // limit of 0.005 m, although 0.01 is the larger number.
    const auto isOver = [&](const com::Variant& value, IUnitbase* unit, int32_t kind,
                            const com::Variant& limit) {
      return reports::Exceeds(reports::ToVariant(report.values.InSI(unit, kind, value)), limit);
    };
    // East and north are held against the same position limit, so one strict limit can mark two
    // fields.
    group.Add(u"StdDevEast", report.values.PlanarDeviation(units, east), Write::kAlways,
              isOver(east, units.planar, units.kind, limits.position));
    group.Add(u"StdDevNorth", report.values.PlanarDeviation(units, north), Write::kAlways,
              isOver(north, units.planar, units.kind, limits.position));
    group.Add(u"StdDevElev", report.values.HeightDeviation(units, elevation), Write::kAlways,
              isOver(elevation, units.height, voskSurveyUOMHeight, limits.elevation));
  } else {
    group.Skip(3);
  }
  // Deviation and limit are both in radians, so they are compared as they are.
  group.Add(u"StdDevOrient", report.values.Angle(orientation.deviation), Write::kAlways,
            reports::Exceeds(orientation.deviation, limits.orientation));
}

// What each sight alone would give as orientation, and how far that is from the result.
void WriteResultDetails(Writing& report, IUnknown* parent, const Station& station, Found found) {
  // Fields that may be missing are written with kUnlessNull, so the entries of two sights can
  // differ in the fields they have.
  const auto details = report.document.Add(parent, 10000, u"ResultDetails");
  const Orientation orientation(report.source, station.setup);
  const auto results = report.source.As<ITacmoComputationResults>();
  for (const Sight& sight : SightsFrom(results, station.setup, voskSurveyMeasurementRoleOrientation)) {
    const Residuals residuals(sight.measurement);
    // Brought to the clockwise sense, so that the subtraction below also holds for a circle that
    // counts the other way. The residual printed as ResOrient keeps its own sense and unit.
    const std::optional<double> residual = residuals.ClockwiseHz(&report.values);
    // Null and not empty: kUnlessNull then leaves the field out for a sight that has no residual,
    // such as one to a point without a coordinate.
    com::Variant ownOrientation = com::Variant::Null();
    // The result less the residual is what this sight alone gives: 44°59'56.76'' less -3.24'' is
    // 45°00'00.00''. FullCircle is needed because the difference can leave the circle: 1'' less
    // 3'' is -2''.
    if (residual && orientation.value.vt == VT_R8)
      ownOrientation = com::Variant(reports::FullCircle(orientation.value.dblVal - *residual));

    Group group(report.document, details, 10001, u"ResDetail");
    group.Add(u"DestPt", report.NameOf(sight.target));
    group.Add(u"PtOrient", report.values.Direction(ownOrientation), Write::kUnlessNull);
    group.Add(u"ResOrient", report.values.Text(residuals.hzUnit, voskSurveyUOMAngle, residuals.hz),
              Write::kUnlessNull);
    // A height is of interest only where a position is computed; otherwise the one field is
    // skipped.
    if (found != Found::kOrientation && sight.coordinate) {
      com::Ref<IHostSpatialReference> reference;
      com::Variant height;
      sight.coordinate->get_SpatialReference(reference.Out());
      sight.coordinate->get_Height(height.Out());
      group.Add(u"Elevation", report.values.Height(reports::UnitsOf(reference), height), Write::kUnlessNull);
    } else {
      group.Skip(1);
    }
    group.Add(u"ResHeight", report.values.Text(residuals.rodUnit, voskSurveyUOMLength, residuals.height),
              Write::kUnlessNull);
    // Only a free station uses the distances. ResDist is the last field, so nothing has to be
    // skipped for it.
    if (found != Found::kPositionByDistances) continue;
    group.Add(u"ResDist", report.values.Text(residuals.distanceUnit, voskSurveyUOMLength, residuals.distance),
              Write::kUnlessNull);
  }
}

// The first object of a list, or null if the list can't be had or is empty. The list is chosen by
// a pointer to its getter, so one function serves points and setups; later entries are ignored.
template <class I>
com::Ref<I> First(ITacmoComputation* computation, HRESULT (ITacmoComputation::*list)(IEnumSurveyObject**)) {
  com::Ref<IEnumSurveyObject> objects;
  com::Ref<ISurveyObject> first;
  if (SUCCEEDED((computation->*list)(objects.Out())) && objects) objects->Next(first.Out());
  return first.As<I>();
}

HRESULT WriteStation(Writing& report, Found found) {
  WriteGeneral(report);
  const auto computation = report.source.As<ITacmoComputation>();
  // The general part has been written by now and stays in the document when this fails.
  if (!computation) return E_UNEXPECTED;
  // Point and setup come from two separate lists, whose first entries are taken as belonging
  // together.
  const Station station = {First<ISurveyPoint>(computation, &ITacmoComputation::get_SetupPoints),
                           First<ICompositeMeasurement>(computation, &ITacmoComputation::get_Setups)};
  WriteSingleSetup(report, report.document.root(), station, found);
  return S_OK;
}

}  // namespace

// Also used for the single stations of a traverse, hence the parent instead of the document's
// root. The sights must be written before the statistics, which take their counts from them.
void WriteSingleSetup(Writing& report, IUnknown* parent, const Station& station, Found found) {
  const bool computesPosition = found != Found::kOrientation;
  WriteSetup(report, parent, 2000, station);
  const SightCounts orientation = WriteSights(report, parent, station, kOrientation);
  const SightCounts sideshots = WriteSights(report, parent, station, kSideshots);
  Group statistics(report.document, parent, 7000, u"Statistics");
  statistics.Add(u"OrientMeasCount", com::Variant(orientation.sights));
  statistics.Add(u"SideshotMeasCount", com::Variant(sideshots.sights));
  statistics.Add(u"OrientPointCount", com::Variant(orientation.points));
  statistics.Add(u"SideshotPointCount", com::Variant(sideshots.points));
  WriteLimits(report, parent, computesPosition);
  WriteResult(report, parent, station, computesPosition);
  WriteResultDetails(report, parent, station, found);
}

// The three reports differ only in what is computed; WriteStation does the rest.
HRESULT WriteTacheometry(Writing& report) { return WriteStation(report, Found::kOrientation); }
HRESULT WriteResection(Writing& report) { return WriteStation(report, Found::kPosition); }
HRESULT WriteFreeStation(Writing& report) { return WriteStation(report, Found::kPositionByDistances); }

}  // namespace stationsheets
