#include "survey_editor/explorer/simple_row.h"

#include "common/survey_fields.h"
#include "common/values.h"
#include "idl/host_fields.h"
#include "survey_editor/list_columns.h"

namespace survey_editor {

HRESULT SimpleRow::GetColumns(ISurveyClass* Class, IEnumSurveyExplorerListColumn** Columns,
                              VARIANT_BOOL* CanHandle) {
  if (!Columns || !CanHandle) return E_POINTER;
  *Columns = nullptr;
  *CanHandle = VARIANT_FALSE;
  const auto schema = com::Query<ISchema>(Class);
  com::Ref<IHostFields> fields;
  com::Ref<ListColumns> columns;
  int32_t count = 0;
  if (!schema) return S_OK;
  RETURN_IF_FAILED(schema->get_Fields(fields.Out()));
  if (fields) RETURN_IF_FAILED(fields->get_FieldCount(&count));
  RETURN_IF_FAILED(com::Create(&columns));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    com::Ref<IUnitbase> unit;
    com::Ref<IHostIdentifier> category;
    com::String title;
    HostFieldType type{};
    RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
    RETURN_IF_FAILED(field->get_Type(&type));
    if (type == hostFieldOID || type == hostFieldGeometry || type == hostFieldBlob) continue;
    RETURN_IF_FAILED(common::GetFieldNameByIndex(Class, i, true, &title));
    RETURN_IF_FAILED(schema->GetUnitbase(i, unit.Out(), category.Out()));
    RETURN_IF_FAILED(columns->Add(title.get(), unit, category, i));
  }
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
  return com::Guard([&]() -> HRESULT {
    com::Variant value;
    com::Ref<IHostDomain> domain;
    com::String name;
    int32_t field = -1;
    RETURN_IF_FAILED(GetValue(Column, &value));
    if (common::IsMissing(value)) return S_OK;
    RETURN_IF_FAILED(Column->get_ID(&field));
    RETURN_IF_FAILED(common::GetFieldDomain(object_, field, &domain));
    if (domain) RETURN_IF_FAILED(common::GetCodedValueName(domain, value, &name));
    if (!name.empty()) return name.CopyTo(Text);
    // A value that is no text, such as an object, has none.
    return SUCCEEDED(value.ChangeType(VT_BSTR)) ? com::CopyText(value.Text(), Text) : S_OK;
  });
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
