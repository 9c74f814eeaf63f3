/*
 * Replaces numbers by texts with the user's units, for fields that have one. The constructor makes
 * a cell for each field of the class, in field order, so Word can look them up by index.
 */
#include "common/renderers/unit_texts.h"

#include "common/editing/running_editor.h"

namespace common {

UnitTexts::UnitTexts(ISurveyClass* surveyClass) {
  const auto schema = com::Query<ISchema>(surveyClass);
  const com::Ref<IUnknown> editor = RunningSurveyEditor();
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  formats_ = editor.As<IUOMSupport>();
  units_.SetSurveyEditor(editor);
  if (schema && SUCCEEDED(schema->get_Fields(fields.Out())) && fields) fields->get_FieldCount(&count);
  for (int32_t field = 0; field < count; ++field) cells_.emplace_back(schema, field);
}

void UnitTexts::Word(int32_t field, VARIANT* value) {
  // Without an editor that supports units, numbers stay as stored.
  if (!formats_ || field < 0 || field >= std::ssize(cells_)) return;
  if (value->vt != VT_R8 && value->vt != VT_R4) return;
  const FieldCell& cell = cells_[field];
  if (cell.HasUnit()) *value = com::Variant(cell.Text(*value, &units_, formats_)).Detach();
}

}  // namespace common
