#include "survey_editor/explorer/simple_row.h"

#include "common/list_rows.h"
#include "survey_editor/list_columns.h"

namespace survey_editor {

HRESULT SimpleRow::GetColumns(ISurveyClass* Class, IEnumSurveyExplorerListColumn** Columns,
                              VARIANT_BOOL* CanHandle) {
  if (!Columns || !CanHandle) return E_POINTER;
  *Columns = nullptr;
  *CanHandle = VARIANT_FALSE;
  com::Ref<ListColumns> columns;
  if (!com::Query<ISchema>(Class)) return S_OK;
  RETURN_IF_FAILED(com::Create(&columns));
  RETURN_IF_FAILED(common::AddFieldColumns(Class, {}, columns));
  *CanHandle = VARIANT_TRUE;
  return columns.CopyTo(Columns);
}

HRESULT SimpleRow::Init(BSTR /*ObjectName*/, ISurveyObject* Object) {
  object_ = Object;
  return S_OK;
}

HRESULT SimpleRow::GetText(ISurveyExplorerListColumn* Column, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  int32_t field = -1;
  if (!Column) return E_INVALIDARG;
  RETURN_IF_FAILED(Column->get_ID(&field));
  return common::GetFieldText(object_, field, Text);
}

HRESULT SimpleRow::GetValue(ISurveyExplorerListColumn* Column, VARIANT* Value) {
  if (!Value) return E_POINTER;
  *Value = VARIANT();
  int32_t field = -1;
  if (!Column) return E_INVALIDARG;
  if (!object_) return S_OK;
  RETURN_IF_FAILED(Column->get_ID(&field));
  return object_->get_Value(field, Value);
}

}  // namespace survey_editor
