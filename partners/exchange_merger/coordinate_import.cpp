/*
 * Carries coordinates from a data-exchange set into a survey. Open comes first and must succeed:
 * it sets up the projection from the file's reference to the survey's, the ratios that bring field
 * values into the file's units, and the accuracies for objects that bring none. Create then takes
 * one object at a time through scaling, projection, accuracy and date, and stores the result last.
 * Read only fetches the raw numbers and needs no Open.
 */
#include "exchange_merger/coordinate_import.h"

#include "common/values/spatial_units.h"
#include "common/values/values.h"
#include "exchange_merger/sets/set_fields.h"
#include "idl/host_geometry.h"
#include "idl/host_spatial_reference.h"
#include "idl/markwork.h"

namespace exchange {
namespace {

// The order is shared by the fields from kCoordinateM0 on, the values from
// voskSurveyKVCoordinateM0 on and the getters listed in Open; change them together.
enum { kM0, kQxx, kQxy, kQxz, kQyy, kQyz, kQzz, kAccuracies };

std::optional<double> ReadNumber(IDXDataObject* object, int32_t field) {
  com::Variant value;
  if (FAILED(object->get_Value(field, value.Out())) || value.vt != VT_R8) return {};
  return value.dblVal;
}

}  // namespace

HRESULT CoordinateImport::Open(const MergeRun& run, ISurvey* survey, ICoordinateClass* coordinates,
                               IDXDataObjectSet* set) {
  survey_ = survey;
  class_ = coordinates;
  com::Ref<IHostSpatialReference> file, own;
  com::Ref<IHostGeoTransformation> transformation;
  const auto place = com::Query<IHostSpatialDataset>(survey);
  if (!place) return E_FAIL;
  RETURN_IF_FAILED(place->get_SpatialReference(own.Out()));
  run.settings->get_SpatialReference(file.Out());
  run.settings->get_GeoTransformation(transformation.Out());
  projection_.emplace(file, own, transformation);

  const auto [planar, vertical] = common::UnitsInFile(file, own);
  com::Ref<IUnitbase> attached;
  const auto schema = com::Query<ISchema>(set);
  if (!schema) return E_UNEXPECTED;
  schema->GetUnitbase(kEasting, attached.Out(), nullptr);
  planarRatio_ = common::UnitRatio(attached, planar).value_or(1);
  // Heights without a unit of their own are taken to be in the planar unit: with planar feet and
  // vertical metres the ratio is 0.3048.
  schema->GetUnitbase(kHeight, attached.Out(), nullptr);
  // Lengths and degrees have no ratio: then heights are in the height's unit already.
  heightRatio_ = common::UnitRatio(attached ? attached : planar, vertical).value_or(1);

  com::Ref<IStdDevSurveyCoordinate> quality;
  if (FAILED(run.settings->get_PointQuality(quality.Out())) || !quality) return S_OK;
  using From = IStdDevSurveyCoordinate;
  com::Variant* value = quality_;
  for (const auto get : {&From::get_M0, &From::get_Qxx, &From::get_Qxy, &From::get_Qxz, &From::get_Qyy,
                         &From::get_Qyz, &From::get_Qzz}) {
    (quality.get()->*get)((value++)->Out());
  }
  double metres = 0;
  if (FAILED(common::ToDouble(quality_[0], &metres))) return S_OK;
  const bool isPlanar = static_cast<bool>(own.As<IHostProjectedCoordinateSystem>());
  // The default M0 comes in metres and is kept in the survey's planar unit: 0.03 m becomes about
  // 0.098 feet. Cofactors are relative and stay as they are.
  quality_[0] = com::Variant(isPlanar ? metres / common::PlanarUnitFactor(own) : metres);
  return S_OK;
}

HRESULT CoordinateImport::PutAccuracy(IDXDataObject* object, ICoordinate* coordinate) const {
  com::Variant values[kAccuracies];
  int count = 0;
  for (int32_t i = 0; i < kAccuracies; ++i) {
    RETURN_IF_FAILED(object->get_Value(kCoordinateM0 + i, values[i].Out()));
    count += !common::IsMissing(values[i]);
  }
  // One value of its own is enough to shut out all the defaults, so an object's cofactors never
  // mix with the M0 of the settings.
  const bool any = count > 0;
  double m0 = 0;
  if (any && SUCCEEDED(common::ToDouble(values[kM0], &m0)))
    values[kM0] = com::Variant(m0 * projection_->accuracyRatio());
  // Lists of control have one figure for each point: its standard deviation. Without cofactors it would count
  // for nothing. No control is worse than this: a metre or a foot belong to cofactors that the list has left
  // out, and others count millimeters.
  constexpr double kWorstControl = 0.3;
  // The figure is compared as the file gives it, before accuracyRatio. The cofactors reproduce it:
  // 0.02 gives 0.02 * sqrt(0.5 + 0.5) = 0.02 in plan and 0.02 * sqrt(1) in height.
  if (count == 1 && m0 > 0 && m0 < kWorstControl) {
    values[kQxx] = values[kQyy] = com::Variant(0.5);
    values[kQzz] = com::Variant(1.0);
  }
  for (int32_t i = 0; i < kAccuracies; ++i) {
    const com::Variant& value = any ? values[i] : quality_[i];
    if (!common::IsMissing(value))
      RETURN_IF_FAILED(coordinate->put_Value(voskSurveyKVCoordinateM0 + i, value));
  }
  return S_OK;
}

CoordinateImport::Values CoordinateImport::Read(IDXDataObject* object) {
  Values values;
  for (std::size_t i = 0; i < values.size(); ++i) values[i] = ReadNumber(object, static_cast<int32_t>(i));
  return values;
}

HRESULT CoordinateImport::Create(IDXDataObject* object, IStoreSurveyObjects* store,
                                 com::Ref<ICoordinate>* coordinate) {
  coordinate->Reset();
  common::Position position = {ReadNumber(object, kEasting), ReadNumber(object, kNorthing),
                               ReadNumber(object, kHeight)};
  // Half a position counts as none, but a height survives alone: easting and height 12 without
  // northing make a coordinate with only the height.
  if (!position.x || !position.y) {
    position.x.reset();
    position.y.reset();
  }
  // S_FALSE passes SUCCEEDED, so callers must also check for null.
  if (!position.x && !position.z) return S_FALSE;
  if (position.x) {
    *position.x *= planarRatio_;
    *position.y *= planarRatio_;
  }
  if (position.z) *position.z *= heightRatio_;
  if (!projection_->Project(&position)) return HOST_E_COORDINATES_OUT_OF_BOUNDS;

  com::Ref<ICoordinate> made;
  RETURN_IF_FAILED(class_->NewCoordinate(survey_, made.Out()));
  RETURN_IF_FAILED(made->SetPosition(common::NumberOrNull(position.x), common::NumberOrNull(position.y),
                                     common::NumberOrNull(position.z)));
  RETURN_IF_FAILED(PutAccuracy(object, made));
  if (const com::Variant date = ReadDate(object, kCoordinateDate); !date.IsNull()) {
    RETURN_IF_FAILED(made->put_Value(voskSurveyKVCoordinateDate, date));
  }
  // Storing comes last, so a failure in any step above leaves nothing stored and the caller's
  // reference null.
  RETURN_IF_FAILED(store->Store(made));
  *coordinate = std::move(made);
  return S_OK;
}

}  // namespace exchange
