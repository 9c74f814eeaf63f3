/*
 * Presents one survey object as a feature by passing calls on to it. `put_SurveyObject` has to
 * come first: until then, values, fields, ID, class and shape all end in E_FAIL. Values and
 * storage go straight to the object, fields and class go by way of its survey class, and shapes go
 * through its `IGraphicsObject` interface.
 */
#include "kitbench/feature_emulator.h"

#include "com/answer.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "kitbench/feature_class_emulator.h"

namespace kitbench {

// Null is refused and the previous object stays, so this can't be used to let go of an object.
HRESULT FeatureEmulator::put_SurveyObject(ISurveyObject* SurveyObject) {
  if (!SurveyObject) return E_INVALIDARG;
  object_ = com::Ref(SurveyObject);
  return S_OK;
}

HRESULT FeatureEmulator::get_SurveyObject(ISurveyObject** SurveyObject) {
  if (!SurveyObject) return E_POINTER;
  object_.CopyTo(SurveyObject);
  return object_ ? S_OK : E_FAIL;
}

HRESULT FeatureEmulator::get_Value(int32_t Index, VARIANT* Value) {
  return object_ ? object_->get_Value(Index, Value) : E_FAIL;
}
HRESULT FeatureEmulator::put_Value(int32_t Index, VARIANT Value) {
  return object_ ? object_->put_Value(Index, Value) : E_FAIL;
}
HRESULT FeatureEmulator::Store() { return object_ ? object_->Store() : E_FAIL; }
HRESULT FeatureEmulator::Delete() { return object_ ? object_->Delete() : E_FAIL; }

// Goes from the object to its survey class and on to that class's schema. A step that yields
// nothing leaves `schema` empty, which ends in E_FAIL, so the steps between aren't tested one by
// one.
HRESULT FeatureEmulator::get_Fields(IHostFields** Fields) {
  if (!Fields) return E_POINTER;
  *Fields = nullptr;
  com::Ref<ISurveyClass> surveyClass;
  if (object_) object_->get_SurveyClass(surveyClass.Out());
  const auto schema = surveyClass.As<ISchema>();
  return schema ? schema->get_Fields(Fields) : E_FAIL;
}

HRESULT FeatureEmulator::get_HasOID(VARIANT_BOOL* HasOID) { return com::Answer(VARIANT_TRUE, HasOID); }

HRESULT FeatureEmulator::get_OID(int32_t* OID) {
  if (!OID) return E_POINTER;
  *OID = 0;
  return object_ ? object_->get_ID(OID) : E_FAIL;
}

HRESULT FeatureEmulator::get_Class(IHostObjectClass** Class) {
  if (!Class) return E_POINTER;
  *Class = nullptr;
  if (!object_) return E_FAIL;
  // The class is made at the first request and then kept, so repeated calls give the same one.
  // `class_` is set only after creation has succeeded; after a failure the next call tries again.
  if (!class_) {
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<FeatureClassEmulator> made;
    RETURN_IF_FAILED(object_->get_SurveyClass(surveyClass.Out()));
    RETURN_IF_FAILED(com::Create(&made, surveyClass.get()));
    class_ = made;
  }
  return class_.CopyTo(Class);
}

// ---- the shape

HRESULT FeatureEmulator::get_ShapeCopy(IHostGeometry** Shape) {
  if (!Shape) return E_POINTER;
  *Shape = nullptr;
  // An object without `IGraphicsObject` has no shape to give and ends in E_FAIL, just like an
  // emulator without an object.
  const auto graphics = object_.As<IGraphicsObject>();
  return graphics ? graphics->get_GeometryCopy(Shape) : E_FAIL;
}

HRESULT FeatureEmulator::get_Shape(IHostGeometry** Shape) {
  if (!Shape) return E_POINTER;
  *Shape = nullptr;
  const auto graphics = object_.As<IGraphicsObject>();
  return graphics ? graphics->get_Geometry(Shape) : E_FAIL;
}

HRESULT FeatureEmulator::putref_Shape(IHostGeometry* Shape) {
  if (!Shape) return E_POINTER;
  const auto graphics = object_.As<IGraphicsObject>();
  return graphics ? graphics->putref_Geometry(Shape) : E_FAIL;
}

HRESULT FeatureEmulator::get_Extent(IHostEnvelope** Extent) {
  if (!Extent) return E_POINTER;
  *Extent = nullptr;
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(get_Shape(shape.Out()));
  // The call can succeed without giving a geometry, so the pointer is tested as well as the
  // result.
  return shape ? shape->get_Envelope(Extent) : E_FAIL;
}

HRESULT FeatureEmulator::get_FeatureType(int32_t* Type) { return com::Answer(1, Type); }

}  // namespace kitbench
