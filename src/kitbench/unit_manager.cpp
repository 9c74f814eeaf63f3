/*
 * Converts values between the units that a field is stored in, those on the screen and those that
 * computations use. Three lookups find the unit for each side. ConvertField serves both
 * conversions of stored fields and is told by a member pointer which lookup gives the other side,
 * while ConvertUI2SI works without a field. Both end in Convert, which uses one converter per
 * manager and sets its two units at each call. If an editor is put in, it decides the units of the
 * screen; otherwise the default formats do.
 */
#include "kitbench/unit_manager.h"

#include "com/module.h"
#include "com/variant.h"
#include "common/controls/unit_field.h"
#include "common/values/values.h"
#include "idl/fieldstore.h"

namespace kitbench {

namespace {

// What computations count in; -1 for types that there aren't.
int32_t ComputingUnit(voskSurveyUOMType type) {
  // There is no default case: a number outside the enumeration falls through to the -1 below.
  // Types that share a result here also share one unit object in GetUnitFromSI.
  switch (type) {
    case voskSurveyUOMLength:
    case voskSurveyUOMPCSCoordinate:
    case voskSurveyUOMHeight:
      return voskSurveySRLengthMeter;
    case voskSurveyUOMAngle:
    case voskSurveyUOMDirection:
    case voskSurveyUOMGCSCoordinate:
      return voskSurveySRSurveyAngleRadians;
    case voskSurveyUOMTemperature:
      return voskSurveySRTemperatureCentigrade;
    case voskSurveyUOMPressure:
      return voskSurveySRPressureHectopascal;
  }
  return -1;
}

}  // namespace

HRESULT UnitManager::putref_SurveyEditor(ISurveyEditor* SurveyEditor) {
  // Null is refused, so an editor can be replaced but not taken away again.
  if (!SurveyEditor) return E_INVALIDARG;
  editor_ = com::Ref(SurveyEditor);
  return S_OK;
}

HRESULT UnitManager::get_SurveyEditor(ISurveyEditor** SurveyEditor) {
  if (!SurveyEditor) return E_POINTER;
  editor_.CopyTo(SurveyEditor);
  return editor_ ? S_OK : E_FAIL;
}

// ---- units

HRESULT UnitManager::GetUnitFromDB(ISurveyObject* SurveyObject, int32_t FieldID, IUnitbase** Unit) {
  if (!SurveyObject || !Unit) return E_INVALIDARG;
  *Unit = nullptr;
  com::Ref<ISurveyClass> surveyClass;
  SurveyObject->get_SurveyClass(surveyClass.Out());
  const auto schema = surveyClass.As<ISchema>();
  return schema ? schema->GetUnitbase(FieldID, Unit, nullptr) : E_UNEXPECTED;
}

HRESULT UnitManager::GetUnitFromUI(voskSurveyUOMType Type, IUnitbase** Unit) {
  if (!Unit) return E_POINTER;
  *Unit = nullptr;
  com::Ref<IUOMFormat> format;
  // An editor that can't tell formats is an error. The defaults are not used in its place, since
  // they could differ from what the user sees.
  if (editor_) {
    const auto formats = editor_.As<IUOMSupport>();
    if (!formats) return E_FAIL;
    RETURN_IF_FAILED(formats->GetFormat(Type, format.Out()));
  } else if (FAILED(common::GetDefaultUnitFormat(Type, &format))) {
    return E_FAIL;
  }
  return format ? format->get_Unitbase(Unit) : E_FAIL;
}

HRESULT UnitManager::GetUnitFromSI(voskSurveyUOMType Type, IUnitbase** Unit) {
  if (!Unit) return E_POINTER;
  *Unit = nullptr;
  const int32_t code = ComputingUnit(Type);
  if (code < 0) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    // The reference is to the entry in the map, which is made empty at the first request and
    // filled below. If the environment can't be created, the entry stays empty and the next call
    // tries again.
    com::Ref<IUnitbase>& unit = units_[code];
    if (!unit) {
      com::Ref<IUnitbaseEnvironment> environment;
      if (FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &environment))) return E_FAIL;
      RETURN_IF_FAILED(environment->CreatePredefinedUnitbase(code, unit.Out()));
    }
    return unit.CopyTo(Unit);
  });
}

// ---- values. A missing unit is the base unit.

HRESULT UnitManager::Convert(IUnitbase* from, IUnitbase* to, double value, VARIANT* result) {
  if (!converter_ && FAILED(com::CreateObject(CLSID_ScalarValueConverter, &converter_))) return E_FAIL;
  // Needed at each call, because the converter still holds the units of the conversion before.
  RETURN_IF_FAILED(converter_->SetRefs(from, to));
  double converted = 0;
  RETURN_IF_FAILED(converter_->Convert(VARIANT(), value, &converted));
  return com::Variant(converted).CopyTo(result);
}

// Reads a field into Value, or with `reverse` writes Value into the field. Both units are looked
// up before anything is stored, so an unknown type or field leaves the object as it was.
HRESULT UnitManager::ConvertField(ISurveyObject* object, int32_t field, UnitOfType unitOfType,
                                  voskSurveyUOMType type, VARIANT* value, bool reverse) {
  if (!object || !value) return E_INVALIDARG;
  // When reading, the value is output alone and is emptied first, so a failure or a missing field
  // leaves nothing old in it. In reverse it is the input and must stay.
  if (!reverse) com::ClearVariant(value);
  com::Ref<IUnitbase> stored, other;
  com::Variant given;
  double number = 0;
  RETURN_IF_FAILED(GetUnitFromDB(object, field, stored.Out()));
  RETURN_IF_FAILED((this->*unitOfType)(type, other.Out()));
  if (!reverse) {
    RETURN_IF_FAILED(object->get_Value(field, &given));
    if (common::IsMissing(given)) return S_OK;
    RETURN_IF_FAILED(common::ToDouble(given, &number));
    return Convert(stored, other, number, value);
  }
  // A missing value empties the field.
  if (common::IsMissing(*value)) return object->put_Value(field, com::Variant());
  RETURN_IF_FAILED(common::ToDouble(*value, &number));
  // The caller gets back the number that was understood, still in its own unit: the text "12.5"
  // becomes the double 12.5. This happens even if the conversion below then fails.
  com::ClearVariant(value);
  value->vt = VT_R8;
  value->dblVal = number;
  // The result goes to `given` and not to the caller's value, and the field is written only if
  // this succeeds.
  RETURN_IF_FAILED(Convert(other, stored, number, &given));
  return object->put_Value(field, given);
}

HRESULT UnitManager::ConvertDB2UI(ISurveyObject* SurveyObject, int32_t FieldID, voskSurveyUOMType Type,
                                  VARIANT* Value, VARIANT_BOOL Reverse) {
  return ConvertField(SurveyObject, FieldID, &UnitManager::GetUnitFromUI, Type, Value,
                      Reverse != VARIANT_FALSE);
}

HRESULT UnitManager::ConvertDB2SI(ISurveyObject* SurveyObject, int32_t FieldID, voskSurveyUOMType Type,
                                  VARIANT* Value, VARIANT_BOOL Reverse) {
  return ConvertField(SurveyObject, FieldID, &UnitManager::GetUnitFromSI, Type, Value,
                      Reverse != VARIANT_FALSE);
}

HRESULT UnitManager::ConvertUI2SI(VARIANT SrcValue, voskSurveyUOMType Type, VARIANT* ResultValue,
                                  VARIANT_BOOL Reverse) {
  if (!ResultValue) return E_POINTER;
  com::ClearVariant(ResultValue);
  if (common::IsMissing(SrcValue)) return S_OK;
  com::Ref<IUnitbase> shown, engine;
  double number = 0;
  RETURN_IF_FAILED(common::ToDouble(SrcValue, &number));
  RETURN_IF_FAILED(GetUnitFromUI(Type, shown.Out()));
  RETURN_IF_FAILED(GetUnitFromSI(Type, engine.Out()));
  // With degrees on the screen, 90 becomes about 1.5708 radians; Reverse swaps the two units and
  // leads back to 90.
  return Reverse ? Convert(engine, shown, number, ResultValue) : Convert(shown, engine, number, ResultValue);
}

}  // namespace kitbench
