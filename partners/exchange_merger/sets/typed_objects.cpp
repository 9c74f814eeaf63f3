/*
 * Copies coordinates, polar measurements and instrument setups into the fields of typed data
 * objects. Each value is brought into the form that the receiving set prescribes: lengths and
 * angles into the unit that the set's schema has for the field, positions into the set's spatial
 * reference. The objects must therefore belong to a set that has its fields, and positions need
 * the set's reference before they are assigned. The `Assign` methods write field by field, so a
 * failure leaves what was written before it.
 */
#include "exchange_merger/sets/typed_objects.h"

#include "common/packages/polar_fields.h"
#include "common/values/coordinate_mean.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "idl/host_spatial_reference.h"

namespace exchange {
namespace {
using Units = IPolarMeasurementUnitDef;
}

// The unit belongs to the field and not to the object, so the way leads over the object's set to
// its schema. A set without a schema gives `E_UNEXPECTED`.
HRESULT GetFieldUnit(IDXDataObject* object, int32_t field, IUnitbase** unit) {
  com::Ref<IDXDataObjectSet> set;
  RETURN_IF_FAILED(object->get_ObjectSet(set.Out()));
  const auto schema = set.As<ISchema>();
  return schema ? schema->GetUnitbase(field, unit, nullptr) : E_UNEXPECTED;
}

// For a metre field, 1500 with a unit of millimetres is stored as 1.5.
HRESULT PutInFieldUnit(IDXDataObject* object, int32_t field, IUnitbase* unit, const VARIANT& value) {
  com::Ref<IUnitbase> own;
  double number = 0;
  // A missing value is passed on as it is, so that it doesn't become a number. Without a unit on
  // either side there is nothing to convert by, and the number is stored unchanged rather than
  // refused.
  if (common::IsMissing(value) || !unit || FAILED(GetFieldUnit(object, field, own.Out()))) {
    return object->put_Value(field, value);
  }
  // A value that can't be read as a number ends here, before the field is touched.
  RETURN_IF_FAILED(common::ToDouble(value, &number));
  RETURN_IF_FAILED(common::ConvertUnits(unit, own, number, &number));
  return object->put_Value(field, com::Variant(number));
}

// ---- points and coordinates

template <class Self, class Position, class... Own>
HRESULT PlacedObject<Self, Position, Own...>::get_SpatialReference(IHostSpatialReference** SpatialReference) {
  if (!SpatialReference) return E_POINTER;
  *SpatialReference = nullptr;
  com::Ref<IDXDataObjectSet> set;
  RETURN_IF_FAILED(this->row_->get_ObjectSet(set.Out()));
  // This template serves points and coordinates, whose sets have different interfaces, so one is
  // tried after the other. A set with neither gives `E_FAIL`.
  if (const auto points = set.template As<IKVPointDataSet>())
    return points->get_SpatialReference(SpatialReference);
  const auto coordinates = set.template As<ICoordinateDataSet>();
  return coordinates ? coordinates->get_SpatialReference(SpatialReference) : E_FAIL;
}

template <class Self, class Position, class... Own>
HRESULT PlacedObject<Self, Position, Own...>::Assign(IStdDevSurveyCoordinate* StdDevSurveyCoordinate) {
  if (!StdDevSurveyCoordinate) return E_INVALIDARG;
  using From = IStdDevSurveyCoordinate;
  // Runs along with the getters below: from 4 to 10 for a point, from 3 to 9 for a coordinate.
  int32_t field = Self::kM0;
  // The order must be that of the fields, as only the count connects a getter with its field.
  for (const auto get : {&From::get_M0, &From::get_Qxx, &From::get_Qxy, &From::get_Qxz, &From::get_Qyy,
                         &From::get_Qyz, &From::get_Qzz}) {
    com::Variant value;
    RETURN_IF_FAILED((StdDevSurveyCoordinate->*get)(value.Out()));
    RETURN_IF_FAILED(this->Put(field++, value));
  }
  return S_OK;
}

template <class Self, class Position, class... Own>
HRESULT PlacedObject<Self, Position, Own...>::Assign(ISurveyCoordinate* Coordinate) {
  if (!Coordinate) return E_INVALIDARG;
  com::Ref<IHostSpatialReference> from, to;
  common::CoordinateValues values;
  com::Variant date;
  // The results of these two calls are not checked: a reference that can't be had stays null, and
  // the position is then taken over without projection.
  Coordinate->get_SpatialReference(from.Out());
  get_SpatialReference(to.Out());
  RETURN_IF_FAILED(common::ReadCoordinate(Coordinate, &values));
  // An unknown coordinate system is an object too, but nothing can be projected from or to it, so
  // it counts like null.
  const auto known = [](const com::Ref<IHostSpatialReference>& reference) {
    return reference && !reference.template As<IHostUnknownCoordinateSystem>();
  };
  // An easting without a northing is no place, but a height alone is enough.
  const bool hasPlace = (values.easting && values.northing) || values.height;
  // Changes `values` in place, so it has to come before they are written.
  if (hasPlace && known(from) && known(to)) RETURN_IF_FAILED(common::ProjectCoordinate(from, to, &values));
  RETURN_IF_FAILED(common::WriteCoordinate(values, com::Variant::Null(), this));
  RETURN_IF_FAILED(Coordinate->get_Date(date.Out()));
  return put_Date(date);
}

// The two `Assign` methods and `get_SpatialReference` are defined in this file and not in the
// header. These lines generate them for the classes that use them; another class derived from
// `PlacedObject` needs its own line, or it won't link.
template class PlacedObject<PointData, IKVPoint, IKVPointData, IPointData>;
template class PlacedObject<CoordinateData, IKVCoordinate, IKVCoordinateData, ICoordinateData>;

// ---- measurements and setups

template <class Source>
HRESULT MeasurementData::Take(int32_t field, Source* source, HRESULT (Source::*get)(VARIANT*),
                              HRESULT (Units::*unit)(IUnitbase**)) {
  com::Variant value;
  com::Ref<IUnitbase> from;
  RETURN_IF_FAILED((source->*get)(value.Out()));
  // A source that doesn't tell its units leaves `from` null, and `PutInFieldUnit` then stores the
  // number as it is.
  if (const auto units = com::Query<Units>(source)) (units.get()->*unit)(from.Out());
  return PutInFieldUnit(row_, field, from, value);
}

// The readings are required: the first that fails ends the call. Angle types and date are
// optional, and a source that can't give them leaves those fields as they were.
HRESULT MeasurementData::Assign(IPolarMeasurement* Measurement) {
  if (!Measurement) return E_INVALIDARG;
  for (const auto& [field, get, unit] : common::kPolarReadings)
    RETURN_IF_FAILED(Take(field, Measurement, get, unit));
  voskSurveyHzAngleType hzType = voskSurveyHzAngleUnknown;
  voskSurveyVAngleType verticalType = voskSurveyVAngleUnknown;
  com::Variant date;
  if (SUCCEEDED(Measurement->get_HzAngleType(&hzType))) put_HzAngleType(hzType);
  if (SUCCEEDED(Measurement->get_VAngleType(&verticalType))) put_VAngleType(verticalType);
  return SUCCEEDED(Measurement->get_Date(date.Out())) ? put_Date(date) : S_OK;
}

// Writes the offset fields only, so it can complement the `Assign` of a polar measurement on the
// same object in either order.
HRESULT MeasurementData::Assign(ITacmoMeasurementOffset* Source) {
  if (!Source) return E_INVALIDARG;
  for (const auto& [field, get, unit] : common::kPolarOffsets<ITacmoMeasurementOffset>)
    RETURN_IF_FAILED(Take(field, Source, get, unit));
  return S_OK;
}

HRESULT SetupData::Assign(IInstrumentSetup* InstrumentSetup) {
  if (!InstrumentSetup) return E_INVALIDARG;
  com::Variant height, date;
  com::Ref<IUnitbase> unit;
  RETURN_IF_FAILED(InstrumentSetup->get_InstrumentHeight(height.Out()));
  // Setups tell their unit by another interface than measurements, so `Take` can't be used here.
  // If there is none, the height is stored unconverted.
  if (const auto units = com::Query<IInstrumentSetupUnitDef>(InstrumentSetup)) {
    units->get_InstrumentHeightUnit(unit.Out());
  }
  RETURN_IF_FAILED(PutInFieldUnit(row_, voskSurveyTacmoSetupInstrumentHeight, unit, height));
  // A source that fails to give its date is no error; the height is kept and the date's field
  // stays untouched.
  return SUCCEEDED(InstrumentSetup->get_Date(date.Out())) ? put_Date(date) : S_OK;
}

}  // namespace exchange
