/*
 * Turns the fields of a survey class into list columns and an object's values into the texts below
 * them. AddFieldColumns picks the fields and leaves each to AddFieldColumn, which hands the field
 * index on as the column's ID; GetFieldText takes such an index to fetch one cell. The first
 * failure ends the adding, and the columns added before it stay.
 */
#include "common/objects/list_rows.h"

#include <algorithm>

#include "com/object.h"
#include "com/variant.h"
#include "common/objects/survey_fields.h"
#include "common/values/values.h"
#include "idl/host_fields.h"
#include "idl/host_identifier.h"
#include "idl/unitbase.h"
#include "os/locale.h"

namespace common {

HRESULT AddFieldColumn(ISurveyClass* surveyClass, int32_t field, std::u16string_view title,
                       ISurveyExplorerListColumns* columns) {
  com::Ref<IUnitbase> unit;
  com::Ref<IHostIdentifier> category;
  com::String name(title);
  const auto schema = com::Query<ISchema>(surveyClass);
  if (!schema) return E_FAIL;
  // The alias is preferred, so an empty title gives the field's alias, or its plain name where it
  // has none.
  if (name.empty()) RETURN_IF_FAILED(GetFieldNameByIndex(surveyClass, field, true, &name));
  RETURN_IF_FAILED(schema->GetUnitbase(field, unit.Out(), category.Out()));
  return columns->Add(name.get(), unit, category, field);
}

HRESULT AddFieldColumns(ISurveyClass* surveyClass, std::initializer_list<int32_t> except,
                        ISurveyExplorerListColumns* columns) {
  const auto schema = com::Query<ISchema>(surveyClass);
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  if (!schema) return E_FAIL;
  RETURN_IF_FAILED(schema->get_Fields(fields.Out()));
  if (fields) RETURN_IF_FAILED(fields->get_FieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostField> field;
    HostFieldType type{};
    RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
    RETURN_IF_FAILED(field->get_Type(&type));
    if (type == hostFieldOID || type == hostFieldGeometry || type == hostFieldBlob) continue;
    if (std::find(except.begin(), except.end(), i) != except.end()) continue;
    RETURN_IF_FAILED(AddFieldColumn(surveyClass, i, {}, columns));
  }
  return S_OK;
}

HRESULT GetFieldText(ISurveyObject* object, int32_t field, BSTR* text) {
  if (!text) return E_POINTER;
  *text = nullptr;
  if (!object) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Variant value;
    com::Ref<IHostDomain> domain;
    com::String name;
    RETURN_IF_FAILED(object->get_Value(field, &value));
    if (IsMissing(value)) return S_OK;
    RETURN_IF_FAILED(GetFieldDomain(object, field, &domain));
    if (domain) RETURN_IF_FAILED(GetCodedValueName(domain, value, &name));
    // A coded value shows its name: code 3 named "Iron rod" gives that text. A value that the
    // domain hasn't got leaves the name empty and goes on as a plain value.
    if (!name.empty()) return name.CopyTo(text);
    constexpr int kDigits = 10;  // more would hide the columns beside it
    if (value.vt == VT_R8) return com::CopyText(os::UserLocale().FormatNumber(value.dblVal, kDigits), text);
    // A value that can't be turned into text isn't a failure: S_OK goes back with the null set at
    // the top.
    return SUCCEEDED(value.ChangeType(VT_BSTR)) ? com::CopyText(value.Text(), text) : S_OK;
  });
}

}  // namespace common
