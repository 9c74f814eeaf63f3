/*
 * Looks up other objects by name, opens an object in the survey explorer, and reads how long a
 * field's text may be. The functions keep no state, and failures show only as null, 0 or nothing
 * opened.
 */
#include "common/tool_forms/names.h"

#include "com/module.h"
#include "common/editing/show_in_explorer.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "idl/host_fields.h"

namespace common {

com::Ref<ISurveyObject> FindNamesake(ISurveyObject* object, int32_t nameField, std::u16string_view name) {
  com::Ref<ISurveyClass> its;
  com::Ref<ISurvey> own;
  com::Ref<ISurveyObject> found;
  com::String field;
  if (name.empty() || FAILED(object->get_SurveyClass(its.Out())) ||
      FAILED(GetFieldNameByIndex(its, nameField, false, &field)))
    return nullptr;
  // The object's own project comes first, and the search without a project runs only if that found
  // nothing, so a namesake close by wins.
  if (SUCCEEDED(object->get_Survey(own.Out()))) FindSurveyObjectByFieldValue(its, field, name, &found, own);
  if (!found) FindSurveyObjectByFieldValue(its, field, name, &found);
  // The search can come upon the object itself, which isn't its own namesake.
  return IsSameSurveyObject(found, object) ? nullptr : found;
}

void OpenObject(ISurveyEditor* editor, std::u16string_view title, ISurveyObject* object) {
  com::Ref<ISingleObjectResultSetDef> definition;
  const com::String name(title);
  if (FAILED(com::CreateObject(CLSID_SingleObjectResultSetDef, &definition))) return;
  definition->SetObject(name.get(), object);
  ShowInExplorer(editor, title, definition, voskSurveyRSViewDetail);
}

// A caller must take 0 as unknown, not as a limit.
int TextLengthOf(ISurveyObject* object, int32_t field) {
  com::Ref<ISurveyClass> its;
  com::Ref<IHostFields> fields;
  com::Ref<IHostField> found;
  int length = 0;
  if (FAILED(object->get_SurveyClass(its.Out()))) return 0;
  const auto schema = its.As<ISchema>();
  if (schema && SUCCEEDED(schema->get_Fields(fields.Out())) &&
      SUCCEEDED(fields->get_Field(field, found.Out())))
    found->get_Length(&length);
  return length;
}

}  // namespace common
