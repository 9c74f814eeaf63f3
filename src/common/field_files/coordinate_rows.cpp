/*
 * Turns the stored coordinates of points into rows for a file. Open has to succeed first: it fixes
 * the unit and keeps, for each coordinate set, the field indexes, the projection and the ratios,
 * so that later work needs no lookup by name. ForEachPoint walks the point sets and passes each
 * point to ForEach, which gets the point's children from each source, projects and scales them and
 * calls `write`. A failure from `write` ends the walk, while a position that can't be projected
 * goes to `refused` and the walk goes on. Open appends to the sources, so an object is for one
 * Open.
 */
#include "common/field_files/coordinate_rows.h"

#include "common/progress.h"
#include "common/values/spatial_units.h"
#include "common/values/values.h"
#include "idl/exchange_merger.h"
#include "idl/fieldstore.h"
#include "idl/markwork.h"

namespace common {
namespace {

// A negative field, a failed read and a value that is no number all give an empty result, so sets
// without Height or M0 need no case of their own.
std::optional<double> ReadNumber(IDXDataObject* object, int32_t field) {
  com::Variant value;
  double number = 0;
  if (field < 0 || FAILED(object->get_Value(field, value.Out())) || FAILED(ToDouble(value, &number)))
    return {};
  return number;
}

int32_t FindField(IDXDataObjectSet* set, std::u16string_view name) {
  const auto schema = com::Query<ISchema>(set);
  int32_t index = -1;
  return schema && SUCCEEDED(schema->FindField(com::String(name).get(), &index)) ? index : -1;
}

}  // namespace

HRESULT GetCoordinateUnit(ISurveyExportSettings* settings, CoordinateUnit* unit) {
  com::Ref<IHostSpatialReference> target;
  settings->get_SpatialReference(target.Out());
  const bool geographic = static_cast<bool>(target.As<IHostGeographicCoordinateSystem>());
  const auto first = geographic ? voskSurveyUOMGCSCoordinate : voskSurveyUOMPCSCoordinate;
  const auto second = geographic ? voskSurveyUOMPCSCoordinate : voskSurveyUOMGCSCoordinate;
  if (SUCCEEDED(settings->GetUnit(first, unit->unit.Out(), &unit->precision))) return S_OK;
  // Reached when the preferred type has no unit; the result of this second try is the caller's.
  return settings->GetUnit(second, unit->unit.Out(), &unit->precision);
}

HRESULT CoordinateRows::Open(IDataObjectContainer* container, ISurveyExportSettings* settings) {
  com::Ref<IHostSpatialReference> target;
  com::Ref<IHostGeoTransformation> transformation;
  com::Ref<IEnumDXDataObjectSet> sets;
  container_ = container;
  // Has to come before the loop, as both ratios of each source are relative to this unit.
  RETURN_IF_FAILED(GetCoordinateUnit(settings, &unit_));
  settings->get_SpatialReference(target.Out());
  settings->get_GeoTransformation(transformation.Out());
  RETURN_IF_FAILED(container->get_ObjectSetsByType(voskSurveyCoordinateObject, sets.Out()));
  return com::Guard([&]() -> HRESULT {
    for (com::Ref<IDXDataObjectSet> set; sets->Next(set.Out()) == S_OK && set;) {
      const auto placed = set.As<ICoordinateDataSet>();
      com::Ref<IHostSpatialReference> own;
      if (!placed) continue;
      RETURN_IF_FAILED(placed->get_SpatialReference(own.Out()));
      const auto [planar, vertical] = UnitsInFile(target, own);
      const std::optional<double> planarRatio = UnitRatio(planar, unit_.unit);
      if (!planarRatio) return E_INVALIDARG;  // degrees for a projected system, or the other way round
      // A field that the set lacks is kept as -1. Heights whose unit has no ratio to the chosen
      // one, as with lengths and degrees, keep their value through the 1; for the plane a missing
      // ratio has already ended Open.
      sources_.push_back({.set = set,
                          .easting = FindField(set, u"Easting"),
                          .northing = FindField(set, u"Northing"),
                          .height = FindField(set, u"Height"),
                          .m0 = FindField(set, u"M0"),
                          .projection = PositionProjection(own, target, transformation),
                          .planarRatio = *planarRatio,
                          .heightRatio = UnitRatio(vertical, unit_.unit).value_or(1)});
    }
    return S_OK;
  });
}

HRESULT CoordinateRows::ForEach(IDXDataObject* point,
                                const std::function<HRESULT(const CoordinateRow&)>& write,
                                const std::function<void()>& refused) {
  for (Source& source : sources_) {
    com::Ref<IEnumDXDataObject> coordinates;
    // A set that has nothing for this point is passed over and doesn't count as a failure.
    if (FAILED(source.set->GetChildren(point, coordinates.Out())) || !coordinates) continue;
    for (com::Ref<IDXDataObject> coordinate; coordinates->Next(coordinate.Out()) == S_OK && coordinate;) {
      Position position = {ReadNumber(coordinate, source.easting), ReadNumber(coordinate, source.northing),
                           ReadNumber(coordinate, source.height)};
      // Half a place is none: one missing part takes the other with it, while the height stays.
      if (!position.x || !position.y) {
        position.x.reset();
        position.y.reset();
      }
      if (!source.projection.Project(&position)) {
        refused();
        continue;
      }
      // Projecting comes first, since the ratios start from the units of the file's reference.
      // With metres there and kilometres chosen, planarRatio is 0.001 and 2500 becomes 2.5.
      // Testing x is enough, as y is there whenever x is.
      if (position.x) {
        *position.x *= source.planarRatio;
        *position.y *= source.planarRatio;
      }
      if (position.z) *position.z *= source.heightRatio;
      std::optional<double> m0 = ReadNumber(coordinate, source.m0);
      // Takes the projection's ratio but not planarRatio, so it stays in the reference's unit
      // while the position moves to the chosen one.
      if (m0) *m0 *= source.projection.accuracyRatio();
      // The row borrows its coordinate from the loop variable, so `write` must not keep the row
      // after it returns.
      RETURN_IF_FAILED(write({source.set.get(), coordinate.get(), position, m0}));
    }
  }
  return S_OK;
}

HRESULT CoordinateRows::ForEachPoint(IHostCancelTracker* tracker,
                                     const std::function<HRESULT(IKVPoint*, const CoordinateRow&)>& write,
                                     const std::function<void()>& refused) {
  com::Ref<IEnumDXDataObjectSet> sets;
  Progress progress(tracker);
  RETURN_IF_FAILED(container_->get_ObjectSetsByType(voskSurveyPointObject, sets.Out()));
  for (com::Ref<IDXDataObjectSet> set; sets->Next(set.Out()) == S_OK && set;) {
    int32_t count = 0;
    RETURN_IF_FAILED(set->get_Count(&count));
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IDXDataObject> object;
      // Asked before each point, so a cancel takes effect between points and leaves no point half
      // written by this loop.
      RETURN_IF_FAILED(progress.GoOn());
      // Computed in 64 bits, because 100 * i leaves the range of int32_t from i = 21474837 on. The
      // percentage counts within one set: i = 50 of 200 shows 25, and the next set starts again at
      // 0.
      progress.Show(static_cast<int>(int64_t{100} * i / count));
      RETURN_IF_FAILED(set->get_Object(i, object.Out()));
      const auto point = object.As<IKVPoint>();
      if (!point) continue;
      RETURN_IF_FAILED(ForEach(
          object, [&](const CoordinateRow& row) { return write(point, row); }, refused));
    }
  }
  return S_OK;
}

}  // namespace common
