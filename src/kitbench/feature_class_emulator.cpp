/*
 * Presents a survey class as a feature class: fields and indexes come from its ISchema interface,
 * the shape type from its geometry definition, and features are wrappers around its survey
 * objects. FinalConstruct must have succeeded before the other methods are called, since they use
 * class_ and schema_ without checking them.
 */
#include "kitbench/feature_class_emulator.h"

#include "common/objects/survey_fields.h"
#include "idl/host_geometry.h"
#include "kitbench/feature_emulator.h"

namespace kitbench {

HRESULT FeatureClassEmulator::FinalConstruct(ISurveyClass* surveyClass) {
  class_ = com::Ref(surveyClass);
  schema_ = class_.As<ISchema>();
  return schema_ ? S_OK : E_FAIL;
}

HRESULT FeatureClassEmulator::FindField(BSTR Name, int32_t* Index) {
  if (!Index) return E_POINTER;
  *Index = -1;
  return schema_->FindField(Name, Index);
}

HRESULT FeatureClassEmulator::get_Fields(IHostFields** Fields) {
  return Fields ? schema_->get_Fields(Fields) : E_POINTER;
}
HRESULT FeatureClassEmulator::get_Indexes(IHostIndexes** Indexes) {
  return Indexes ? schema_->get_Indexes(Indexes) : E_POINTER;
}

HRESULT FeatureClassEmulator::get_OIDFieldName(BSTR* Name) {
  if (!Name) return E_POINTER;
  com::String name;
  // The field is found by its id, not by a fixed name.
  RETURN_IF_FAILED(common::GetSurveyFieldName(schema_, voskSurveyObjectSFID, &name));
  return name.CopyTo(Name);
}

HRESULT FeatureClassEmulator::get_ShapeType(int32_t* Type) {
  if (!Type) return E_POINTER;
  com::Ref<IHostGeometryDef> shapes;
  RETURN_IF_FAILED(class_->get_GeometryDef(shapes.Out()));
  return shapes ? shapes->get_GeometryType(Type) : E_FAIL;
}

// Lines only have one.
HRESULT FeatureClassEmulator::get_LengthField(IHostField** Field) {
  if (!Field) return E_POINTER;
  *Field = nullptr;
  int32_t type = 0, count = 0;
  com::Ref<IHostFields> fields;
  RETURN_IF_FAILED(get_ShapeType(&type));
  // Other shape types get E_FAIL and a null field.
  if (type != hostGeometryPolyline || FAILED(schema_->get_SystemFields(fields.Out())) || !fields)
    return E_FAIL;
  RETURN_IF_FAILED(fields->get_FieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::String name;
    if (FAILED(fields->get_Field(i, field.Out())) || !field || FAILED(field->get_Name(name.Out())))
      return E_FAIL;
    // The length is sought among the system fields by its exact name.
    if (name == u"SDB_SHAPE_Length") return field.CopyTo(Field);
  }
  return E_FAIL;
}

// Each call makes a new wrapper, so asking twice for an ID gives two feature objects. The survey
// object is put in before the wrapper is handed out, so a failure there leaves Feature null.
HRESULT FeatureClassEmulator::GetFeature(int32_t ID, IHostFeature** Feature) {
  if (!Feature) return E_POINTER;
  *Feature = nullptr;
  com::Ref<ISurveyObject> object;
  com::Ref<FeatureEmulator> feature;
  RETURN_IF_FAILED(class_->GetSurveyObject(ID, object.Out()));
  RETURN_IF_FAILED(com::Create(&feature));
  RETURN_IF_FAILED(feature->put_SurveyObject(object));
  return feature.CopyTo(Feature);
}

}  // namespace kitbench
