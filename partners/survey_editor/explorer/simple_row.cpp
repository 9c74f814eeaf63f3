/*
 * Shows any class with a schema as a list, one row for each object. GetColumns describes the
 * columns for a class, and each column carries in its ID either the index of a field or kName.
 * GetText and GetValue later read that ID back from the column and choose by it between the
 * object's field and its own name. The row itself therefore keeps nothing but the object that Init
 * gave it.
 */
#include "survey_editor/explorer/simple_row.h"

#include "common/objects/list_rows.h"
#include "os/resources.h"
#include "survey_editor/list_columns.h"
#include "survey_editor/resource_ids.h"

namespace survey_editor {

namespace {

constexpr int32_t kName = -1;  // the ID of a column that shows no field

// True only for computations without a "Name" field. A failed call gives false, so the list then
// simply has no extra column.
bool AreNamedByTree(ISurveyClass* surveyClass) {
  voskSurveyObjectType type{};
  int32_t name = -1;
  return SUCCEEDED(surveyClass->get_SurveyObjectType(&type)) && type == voskSurveySOComputation &&
         SUCCEEDED(com::Query<ISchema>(surveyClass)->FindField(com::String(u"Name").get(), &name)) &&
         name < 0;
}

}  // namespace

HRESULT SimpleRow::GetColumns(ISurveyClass* Class, IEnumSurveyExplorerListColumn** Columns,
                              VARIANT_BOOL* CanHandle) {
  if (!Columns || !CanHandle) return E_POINTER;
  *Columns = nullptr;
  *CanHandle = VARIANT_FALSE;
  com::Ref<ListColumns> columns;
  // A class without a schema is no error: the caller gets S_OK, no columns and CanHandle false.
  if (!com::Query<ISchema>(Class)) return S_OK;
  RETURN_IF_FAILED(com::Create(&columns));
  // Added before the fields, so that the name is the first column.
  if (AreNamedByTree(Class)) {
    const com::String title(os::Text(IDS_NAME));
    RETURN_IF_FAILED(columns->Add(title.get(), nullptr, nullptr, kName));
  }
  RETURN_IF_FAILED(common::AddFieldColumns(Class, {}, columns));
  *CanHandle = VARIANT_TRUE;
  return columns.CopyTo(Columns);
}

HRESULT SimpleRow::Init(BSTR /*ObjectName*/, ISurveyObject* Object) {
  object_ = Object;
  return S_OK;
}

// Leaves *name untouched when the object has no name to give, so callers must have emptied it
// before.
HRESULT SimpleRow::GetName(BSTR* name) const {
  const auto named = object_.As<ISurveyObjectName>();
  return named ? named->get_ObjectName(name) : S_OK;
}

HRESULT SimpleRow::GetText(ISurveyExplorerListColumn* Column, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  int32_t field = -1;
  if (!Column) return E_INVALIDARG;
  RETURN_IF_FAILED(Column->get_ID(&field));
  return field == kName ? GetName(Text) : common::GetFieldText(object_, field, Text);
}

HRESULT SimpleRow::GetValue(ISurveyExplorerListColumn* Column, VARIANT* Value) {
  if (!Value) return E_POINTER;
  *Value = VARIANT();
  int32_t field = -1;
  if (!Column) return E_INVALIDARG;
  // A row without an object shows an empty value instead of failing.
  if (!object_) return S_OK;
  RETURN_IF_FAILED(Column->get_ID(&field));
  if (field != kName) return object_->get_Value(field, Value);
  com::String name;
  RETURN_IF_FAILED(GetName(name.Out()));
  *Value = com::Variant(name.view()).Detach();
  return S_OK;
}

}  // namespace survey_editor
