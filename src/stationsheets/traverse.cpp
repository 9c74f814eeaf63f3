// A traverse: its stations, what was measured between them, and how well it closes.
#include "stationsheets/station_parts.h"

namespace stationsheets {
namespace {

// `fixedMeasurements` counts sights, so two sights to one point count twice; the other two count
// distinct points.
struct TraverseCounts {
  int32_t fixedMeasurements = 0, fixedPoints = 0, newPoints = 0;
};

void WriteSetups(Writing& report) {
  const auto setups = report.document.Add(report.document.root(), 31000, u"Setups");
  // A point that the sequence visits twice gets two entries here, unlike in the lists of points.
  for (const Station& station : StationsOf(report.source)) WriteSetup(report, setups, 31001, station);
}

// Each point stands once in one of two lists.
class PointList {
 public:
  // The element is created detached; the caller appends it once the list is complete.
  PointList(Writing& report, const char16_t* name, const char16_t* item, int32_t id)
      : report_(report),
        columns_(reports::CoordinateColumns(report.survey)),
        element_(report.document.CreateElement(name)),
        item_(item),
        id_(id) {}
  void Add(ISurveyObject* point, ISurveyCoordinate* coordinate) {
    // The first call for a point wins and a later one is ignored, even with another coordinate. A
    // fixed point that is sighted first and is a station later keeps the entry from the sight.
    if (!point || !points_.Add(point)) return;
    Group group(report_.document, element_, id_, item_);
    group.Add(u"Name", report_.NameOf(point));
    reports::WriteCoordinate(report_, group, coordinate, columns_);
  }
  int32_t size() const { return points_.size(); }
  IXmlNode* element() const { return element_.get(); }

 private:
  Writing& report_;
  reports::Columns columns_;
  com::Ref<IXmlNode> element_;
  const char16_t* item_;
  int32_t id_;
  PointSet points_;
};

// The position of a station and what the adjustment changed about it.
void WriteResultDetail(Writing& report, IUnknown* parent, ISurveyPoint* point,
                       ISurveyCoordinate* coordinate) {
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IUnknown> results;
  // What isn't found below stays empty, so a station without a coordinate still gets its entry
  // with its name.
  com::Variant easting, northing, height, east, north, elevation;
  if (coordinate) {
    coordinate->get_SpatialReference(reference.Out());
    coordinate->get_Easting(easting.Out());
    coordinate->get_Northing(northing.Out());
    coordinate->get_Height(height.Out());
  }
  // The residuals belong to the results attached to the coordinate; if there are none, the three
  // Res fields have no value.
  if (const auto holder = com::Query<ISurveyResults>(coordinate)) holder->get_Results(results.Out());
  if (const auto residuals = results.As<IResidualSurveyCoordinate>()) {
    residuals->get_ResidualEasting(east.Out());
    residuals->get_ResidualNorthing(north.Out());
    residuals->get_ResidualHeight(elevation.Out());
  }
  // The residuals are shown in the units of the coordinate they belong to.
  const reports::CoordinateUnits units = reports::UnitsOf(reference);
  Group group(report.document, parent, 38001, u"ResultDetail");
  group.Add(u"PointName", report.NameOf(point));
  group.Add(u"Easting", report.values.Planar(units, easting));
  group.Add(u"Northing", report.values.Planar(units, northing));
  group.Add(u"Elevation", report.values.Height(units, height));
  group.Add(u"ResEast", report.values.Planar(units, east));
  group.Add(u"ResNorth", report.values.Planar(units, north));
  group.Add(u"ResElev", report.values.Height(units, elevation));
}

// One pass over the stations fills four lists. The measurements go straight into the document, the
// other three are built aside and appended after the pass, so that each list stands in one piece.
TraverseCounts WriteMeasurementsAndPoints(Writing& report) {
  TraverseCounts counts;
  PointList fixedPoints(report, u"FixedPoints", u"FixedPoint", 33001);
  PointList newPoints(report, u"NewPoints", u"NewPoint", 34001);
  const auto details = report.document.CreateElement(u"ResultDetails");
  const auto measurements = report.document.Add(report.document.root(), 32000, u"TravAndFixedMeas");
  const auto results = report.source.As<ITacmoComputationResults>();
  const reports::Columns columns = MeasurementColumns(report);
  for (const Station& station : StationsOf(report.source)) {
    const com::Variant origin = report.NameOf(station.point);
    // Orientation sights get their codes as words, sights between stations as numbers, which the
    // sheet has to translate.
    const auto write = [&](const Sight& sight, bool codesByName) {
      Group group(report.document, measurements, 32001, u"Meas");
      WriteSight(report, group, origin, sight, columns, codesByName, Write::kUnlessNull);
    };
    for (const Sight& sight : SightsFrom(results, station.setup, voskSurveyMeasurementRoleOrientation)) {
      write(sight, true);
      // The target of an orientation sight counts as fixed without a look at its role, unlike that
      // of a network sight below.
      fixedPoints.Add(sight.target, sight.coordinate);
      ++counts.fixedMeasurements;
    }
    for (const Sight& sight : SightsFrom(results, station.setup, voskSurveyMeasurementRoleNetwork)) {
      write(sight, false);
      // Comes after the writing, so a sight to a new point is reported but not counted as fixed.
      if (sight.pointRole != voskSurveyComputationRoleFixedPoint) continue;
      fixedPoints.Add(sight.target, sight.coordinate);
      ++counts.fixedMeasurements;
    }
    com::Ref<ISurveyCoordinate> position;
    // -1 is no role of a new point, so a station whose role can't be read is listed with the fixed
    // points.
    int32_t role = -1;
    if (results) results->get_SetupPointRole(station.point, &role);
    if (results) results->get_SetupPointCoordinate(station.point, position.Out());
    (role == voskSurveyComputationRoleNewPoint ? newPoints : fixedPoints).Add(station.point, position);
    WriteResultDetail(report, details, station.point, position);
  }
  // The sizes are final only after the last station, since a point may turn up again from another
  // one.
  counts.fixedPoints = fixedPoints.size();
  counts.newPoints = newPoints.size();
  for (IXmlNode* list : {fixedPoints.element(), newPoints.element(), details.get()})
    report.document.root()->AppendChild(list);
  return counts;
}

// Filled by WriteLimits and handed on to WriteMisclosures, which marks the values that exceed
// them.
struct TraverseLimits {
  com::Variant latitude, departure, angle;
};

HRESULT WriteLimits(Writing& report, TraverseLimits* found) {
  Group group(report.document, report.document.root(), 36000, u"TravToleranceLimit");
  const auto limits = report.source.As<ITacmoComputationLimits>();
  // Unlike for a single station, missing limits are an error here and end the report.
  if (!limits) return E_UNEXPECTED;
  limits->get_LatitudeMisc(found->latitude.Out());
  limits->get_DepartureMisc(found->departure.Out());
  limits->get_AngleMisc(found->angle.Out());
  group.Add(u"LatitudeMisc", report.values.Length(found->latitude));
  group.Add(u"DepartureMisc", report.values.Length(found->departure));
  group.Add(u"AngleMisc", report.values.Angle(found->angle));
  return S_OK;
}

HRESULT WriteMisclosures(Writing& report, const TraverseLimits& limits) {
  Group group(report.document, report.document.root(), 37000, u"TravResults");
  const auto results = report.source.As<ITraverseResults>();
  if (!results) return E_UNEXPECTED;
  // A misclosure belongs to no single coordinate, so the report's units are used and not those of
  // a point.
  const reports::CoordinateUnits units = report.Units();
  com::Variant east, north, height, angle, linear, along, across;
  results->get_MisclosureEast(east.Out());
  results->get_MisclosureNorth(north.Out());
  results->get_MisclosureHeight(height.Out());
  results->get_MisclosureDirection(angle.Out());
  results->get_MisclosureDistance(linear.Out());
  results->get_MisclosureAlong(along.Out());
  results->get_MisclosureTransverse(across.Out());
  group.Add(u"EastMisc", report.values.PlanarDistance(units, east));
  group.Add(u"NorthMisc", report.values.PlanarDistance(units, north));
  group.Add(u"ElevationMisc", report.values.HeightDifference(height));
  // Both angles are compared as they were read; the conversion is for the text only.
  group.Add(u"AngleMisc", report.values.Angle(angle), Write::kAlways, reports::Exceeds(angle, limits.angle));
  group.Add(u"LinearMisc", report.values.Length(linear));
  // What the interface calls along and transverse is reported as latitude and departure, and each
  // is held against the limit of that name. The other misclosures, apart from the angle, have no
  // limit.
  group.Add(u"LatitudeMisc", report.values.Length(along), Write::kAlways,
            reports::Exceeds(along, limits.latitude));
  group.Add(u"DepartureMisc", report.values.Length(across), Write::kAlways,
            reports::Exceeds(across, limits.departure));
  return S_OK;
}

}  // namespace

// The order of the calls is the order of the document's parts. Counts come from the pass over the
// measurements and limits must be read before the misclosures. If one of these two steps fails,
// the parts already written remain in the document.
HRESULT WriteTraverse(Writing& report) {
  WriteGeneral(report);
  WriteSetups(report);
  const TraverseCounts counts = WriteMeasurementsAndPoints(report);
  Group statistics(report.document, report.document.root(), 35000, u"TravStatistics");
  statistics.Add(u"FixedMeasCount", com::Variant(counts.fixedMeasurements));
  statistics.Add(u"FixedPointsCount", com::Variant(counts.fixedPoints));
  statistics.Add(u"NewPointsCount", com::Variant(counts.newPoints));
  TraverseLimits limits;
  RETURN_IF_FAILED(WriteLimits(report, &limits));
  RETURN_IF_FAILED(WriteMisclosures(report, limits));

  const com::Variant eachStation = reports::ValueOf(report.source, voskSurveyTraverseComputeTach);
  // The option is a 16-bit integer; a value of another type, such as an empty one, counts as
  // switched off.
  if (eachStation.vt != VT_I2 || eachStation.iVal == 0) return S_OK;
  const auto tacheometries = report.document.Add(report.document.root(), 39000, u"Tacheometries");
  // Each station gets a full single-station report under its own element. Only the orientation is
  // asked for, so positions are left to the traverse's own results, and the station's setup
  // selects its orientation among them.
  for (const Station& station : StationsOf(report.source))
    WriteSingleSetup(report, report.document.Add(tacheometries, 39001, u"Tacheometry"), station,
                     Found::kOrientation);
  return S_OK;
}

}  // namespace stationsheets
