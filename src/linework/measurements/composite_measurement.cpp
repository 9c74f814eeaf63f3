/*
 * Stores an angle or parallel measurement in the fields of one row and links it to two simple
 * measurements by relations. Segments go through GetRelated and SetRelated, told apart by role.
 * Angle and distance are pairs of neighbouring fields, a type and then its value, which GetTyped
 * and SetTyped handle for both. FinalConstruct has to run first, since it fetches the relations_
 * that the segment methods use.
 */
#include "linework/measurements/composite_measurement.h"

#include "com/variant.h"
#include "common/values/values.h"
#include "linework/measurements/simple_measurement.h"
#include "linework/relations.h"
#include "linework/resource_ids.h"

namespace linework {

HRESULT CompositeMeasurement::FinalConstruct() {
  RETURN_IF_FAILED(PackageExtra::FinalConstruct());
  return part_.Query(&relations_);
}

HRESULT CompositeMeasurement::get_SubType(voskSurveyCOGOMeasurementType* SubType) {
  if (!SubType) return E_POINTER;
  // Set before the read because ReadType leaves its output alone on failure. A row without a
  // subtype thus gives Unknown together with a failure code.
  int32_t type = voskSurveyCOGOMeasurementUnknown;
  const HRESULT result = ReadType(row_.get(), voskSurveyCOGOCompositeMeasSubType, &type);
  *SubType = static_cast<voskSurveyCOGOMeasurementType>(type);
  return result;
}

HRESULT CompositeMeasurement::put_SubType(voskSurveyCOGOMeasurementType SubType) {
  // Narrower than the range a simple measurement accepts: these two are the subtypes that
  // get_ObjectName has names for.
  if (SubType != voskSurveyCOGOMeasurementAngle && SubType != voskSurveyCOGOMeasurementParallel) {
    return E_INVALIDARG;
  }
  return row_->put_Value(voskSurveyCOGOCompositeMeasSubType, com::Variant(static_cast<int16_t>(SubType)));
}

HRESULT CompositeMeasurement::get_ObjectName(BSTR* ObjectName) {
  voskSurveyCOGOMeasurementType type = voskSurveyCOGOMeasurementUnknown;
  // The result is ignored on purpose of naming: a missing subtype leaves Unknown, which gets the
  // general measurement name instead of an error.
  get_SubType(&type);
  return NameWithID(type == voskSurveyCOGOMeasurementAngle      ? IDS_SUBTYPE_ANGLE
                    : type == voskSurveyCOGOMeasurementParallel ? IDS_PARALLEL
                                                                : IDS_NAME_MEASUREMENT,
                    row_.get(), ObjectName);
}

// ---- segments

HRESULT CompositeMeasurement::PutSegment(int32_t role, ICOGOSimpleMeas* segment) {
  com::Ref<ICOGOSimpleMeas> present;
  // A null segment means removal, and that fails when the role holds no segment to remove. A
  // segment that isn't null skips this check and goes straight to SetRelated.
  if (!segment && FAILED(GetRelated(relations_, voskSurveySOSimpleMeasurement, role, present.Out())))
    return E_FAIL;
  return SetRelated(relations_, voskSurveySOSimpleMeasurement, role, com::Query<ISurveyObject>(segment));
}

HRESULT CompositeMeasurement::get_FirstSegment(ICOGOSimpleMeas** FirstSegment) {
  return GetRelated(relations_, voskSurveySOSimpleMeasurement, voskSurveyCOGOCompositeMeasRoleSegment1,
                    FirstSegment);
}
HRESULT CompositeMeasurement::putref_FirstSegment(ICOGOSimpleMeas* FirstSegment) {
  return PutSegment(voskSurveyCOGOCompositeMeasRoleSegment1, FirstSegment);
}
HRESULT CompositeMeasurement::get_SecondSegment(ICOGOSimpleMeas** SecondSegment) {
  return GetRelated(relations_, voskSurveySOSimpleMeasurement, voskSurveyCOGOCompositeMeasRoleSegment2,
                    SecondSegment);
}
HRESULT CompositeMeasurement::putref_SecondSegment(ICOGOSimpleMeas* SecondSegment) {
  return PutSegment(voskSurveyCOGOCompositeMeasRoleSegment2, SecondSegment);
}

// ---- values: a type, and the number in the field behind it

HRESULT CompositeMeasurement::GetTyped(int32_t typeField, int32_t* type, VARIANT* value) {
  com::Variant stored;
  RETURN_IF_FAILED(row_->get_Value(typeField, &stored));
  // A missing type isn't an error: the caller's preset stays in place, such as planar in GetAngle,
  // and the value is still read.
  if (!common::IsMissing(stored)) {
    if (FAILED(stored.ChangeType(VT_I2))) return E_FAIL;
    *type = stored.iVal;
  }
  // The value's field must directly follow its type's field in the class. Inserting a field
  // between them would make both GetTyped and SetTyped use the wrong one.
  return row_->get_Value(typeField + 1, value);
}

HRESULT CompositeMeasurement::SetTyped(int32_t typeField, int32_t type, const VARIANT& value) {
  if (type != 1 && type != 2) return E_INVALIDARG;
  // The type goes in first. If the value is then refused, the row already carries the new type
  // beside the old value.
  RETURN_IF_FAILED(row_->put_Value(typeField, com::Variant(static_cast<int16_t>(type))));
  return row_->put_Value(typeField + 1, value);
}

HRESULT CompositeMeasurement::GetAngle(voskSurveyCOGOAngleType* Type, VARIANT* Angle) {
  if (!Type || !Angle) return E_POINTER;
  int32_t type = voskSurveyCOGOAnglePlanar;
  const HRESULT result = GetTyped(voskSurveyCOGOCompositeMeasAngleType, &type, Angle);
  *Type = static_cast<voskSurveyCOGOAngleType>(type);
  return result;
}
HRESULT CompositeMeasurement::SetAngle(voskSurveyCOGOAngleType Type, VARIANT Angle) {
  return SetTyped(voskSurveyCOGOCompositeMeasAngleType, Type, Angle);
}
HRESULT CompositeMeasurement::GetDistance(voskSurveyCOGODistType* Type, VARIANT* Distance) {
  if (!Type || !Distance) return E_POINTER;
  int32_t type = voskSurveyCOGODistPlanar;
  const HRESULT result = GetTyped(voskSurveyCOGOCompositeMeasDistType, &type, Distance);
  *Type = static_cast<voskSurveyCOGODistType>(type);
  return result;
}
HRESULT CompositeMeasurement::SetDistance(voskSurveyCOGODistType Type, VARIANT Distance) {
  return SetTyped(voskSurveyCOGOCompositeMeasDistType, Type, Distance);
}

}  // namespace linework
