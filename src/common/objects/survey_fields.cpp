/*
 * Finds names, domains and titles for survey classes, their objects and their fields. SchemaOf
 * lets the lookups take a class or an object, and FieldAt builds on it to fetch a field by index
 * for GetFieldNameByIndex and GetFieldDomain. Display names come from the registered renderers,
 * which GetSurveyClassDisplayName asks in turn through NameByRenderer before it settles for the
 * class's own name. TitleOf uses that display name for objects that have no name themselves.
 */
#include "common/objects/survey_fields.h"

#include "common/categories.h"
#include "common/values/values.h"
#include "idl/survey_renderer.h"
#include "os/locale.h"

namespace common {

namespace {

HRESULT SchemaOf(IUnknown* classOrObject, com::Ref<ISchema>* schema) {
  *schema = com::Query<ISchema>(classOrObject);
  // A class answers the query itself; an object is asked for its class, whose schema then serves.
  // What is neither ends in E_FAIL.
  if (const auto object = com::Query<ISurveyObject>(classOrObject); !*schema && object) {
    com::Ref<ISurveyClass> surveyClass;
    RETURN_IF_FAILED(object->get_SurveyClass(surveyClass.Out()));
    *schema = surveyClass.As<ISchema>();
  }
  return *schema ? S_OK : E_FAIL;
}

HRESULT FieldAt(IUnknown* classOrObject, int32_t index, com::Ref<IHostField>* field) {
  if (!classOrObject || index < 0) return E_INVALIDARG;
  com::Ref<ISchema> schema;
  com::Ref<IHostFields> fields;
  RETURN_IF_FAILED(SchemaOf(classOrObject, &schema));
  RETURN_IF_FAILED(schema->get_Fields(fields.Out()));
  if (!fields) return E_UNEXPECTED;
  RETURN_IF_FAILED(fields->get_Field(index, field->Out()));
  return *field ? S_OK : E_UNEXPECTED;
}

// The name that a renderer has for the objects of the class with this ID.
bool NameByRenderer(ISurveyRenderer* renderer, ISurveyDataset* dataset, int32_t classId, com::String* name) {
  int32_t count = 0;
  // A renderer that can't take the dataset counts as one that doesn't know the class, so the
  // caller goes on to the next.
  if (FAILED(renderer->Init(dataset, VARIANT_TRUE, nullptr)) || FAILED(renderer->get_ClassCount(&count))) {
    return false;
  }
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyClass> rendered;
    int32_t id = -1;
    if (FAILED(renderer->get_Class(i, rendered.Out())) || !rendered || FAILED(rendered->get_ID(&id)))
      continue;
    if (id == classId) return SUCCEEDED(renderer->get_ObjectName(name->Out()));
  }
  return false;
}

}  // namespace

HRESULT GetFieldNameByIndex(IUnknown* classOrObject, int32_t field, bool preferAlias, com::String* name) {
  com::Ref<IHostField> found;
  RETURN_IF_FAILED(FieldAt(classOrObject, field, &found));
  if (preferAlias) RETURN_IF_FAILED(found->get_AliasName(name->Out()));
  // An empty alias falls through to the field's own name; a failure to read the alias has already
  // returned.
  return preferAlias && !name->empty() ? S_OK : found->get_Name(name->Out());
}

HRESULT GetSurveyFieldName(IUnknown* classOrObject, int32_t systemField, com::String* name) {
  if (!classOrObject || systemField < 0) return E_INVALIDARG;
  com::Ref<ISchema> schema;
  com::Ref<IHostFields> fields;
  com::Ref<IHostField> field;
  int32_t index = -1;
  RETURN_IF_FAILED(SchemaOf(classOrObject, &schema));
  // The index found here is a position among the system fields, so the field has to be taken from
  // get_SystemFields and not from get_Fields.
  RETURN_IF_FAILED(schema->FindSystemField(systemField, &index));
  if (index < 0) return E_FAIL;
  RETURN_IF_FAILED(schema->get_SystemFields(fields.Out()));
  if (!fields) return E_UNEXPECTED;
  RETURN_IF_FAILED(fields->get_Field(index, field.Out()));
  return field ? field->get_Name(name->Out()) : E_UNEXPECTED;
}

HRESULT GetFieldDomain(IUnknown* classOrObject, int32_t field, com::Ref<IHostDomain>* domain) {
  domain->Reset();
  com::Ref<IHostField> found;
  com::Ref<IHostDomainKind> kind;
  RETURN_IF_FAILED(FieldAt(classOrObject, field, &found));
  // A domain that isn't an IHostDomain comes out as null with S_OK, just like no domain at all.
  RETURN_IF_FAILED(found->get_Domain(kind.Out()));
  *domain = kind.As<IHostDomain>();
  return S_OK;
}

HRESULT GetCodedValueName(IHostDomain* domain, const VARIANT& value, com::String* name) {
  *name = com::String();
  if (!domain) return E_UNEXPECTED;
  int32_t count = 0;
  RETURN_IF_FAILED(domain->get_CodeCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Variant code;
    RETURN_IF_FAILED(domain->get_Value(i, &code));
    // The first code that matches gives the name; without a match the loop ends in S_OK with the
    // name emptied above.
    if (SameValue(code, value)) return domain->get_Name(i, name->Out());
  }
  return S_OK;
}

HRESULT GetSurveyClassDisplayName(ISurveyClass* surveyClass, com::String* name) {
  if (!surveyClass) return E_INVALIDARG;
  int32_t id = -1;
  com::Ref<ISurveyDataset> dataset;
  RETURN_IF_FAILED(surveyClass->get_ID(&id));
  RETURN_IF_FAILED(surveyClass->get_SurveyDataset(dataset.Out()));
  CategoryEnumerator renderers(CATID_SurveyRenderers);
  com::Ref<ISurveyRenderer> renderer;
  while (renderers.Next(&renderer)) {
    if (NameByRenderer(renderer, dataset, id, name)) return S_OK;
  }
  return surveyClass->GetName(name->Out());
}

std::u16string TitleOf(ISurveyObject* object) {
  com::String name;
  com::Ref<ISurveyClass> surveyClass;
  int32_t id = -1;
  if (const auto named = com::Query<ISurveyObjectName>(object)) named->get_ObjectName(name.Out());
  // The order matters: a name of the object's own ends it here, and a null object is caught before
  // it is used. A failure on the way returns what the name holds by then, which may be nothing.
  if (!name.empty() || !object || FAILED(object->get_SurveyClass(surveyClass.Out())) ||
      FAILED(object->get_ID(&id)) || FAILED(GetSurveyClassDisplayName(surveyClass, &name)))
    return name.str();
  return name.str() + u" " + os::UserLocale().FormatNumber(id);
}

}  // namespace common
