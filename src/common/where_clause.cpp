/*
 * Keeps the where clause of a survey class, tests it by a search and lists the values of a field.
 * A new clause is stored only after Verify has accepted it. GetUniqueValues answers with the
 * field's domain if it has one, otherwise with an enumerator that searches only when Next is
 * called and goes through its sources one after the other.
 */
#include "common/where_clause.h"

#include "com/module.h"
#include "com/variant.h"
#include "common/values.h"

namespace common {

HRESULT SchemaWhereClauseDef::FinalConstruct(std::u16string_view objectName, ISurveyClass* surveyClass,
                                             std::u16string_view clause, bool includeReferenced) {
  objectName_ = objectName;
  class_ = surveyClass;
  clause_ = clause;
  includeReferenced_ = includeReferenced;
  return S_OK;
}

HRESULT SchemaWhereClauseDef::get_ObjectName(BSTR* ObjectName) { return objectName_.CopyTo(ObjectName); }

HRESULT SchemaWhereClauseDef::get_Schema(ISchema** Schema) {
  if (!Schema) return E_POINTER;
  const auto schema = class_.As<ISchema>();
  schema.CopyTo(Schema);
  return schema ? S_OK : E_NOINTERFACE;
}

HRESULT SchemaWhereClauseDef::get_Workspace(IHostWorkspace** Workspace) {
  if (!Workspace) return E_POINTER;
  *Workspace = nullptr;
  // Without a class this succeeds with a null workspace, while get_Schema fails with
  // E_NOINTERFACE.
  return class_ ? class_->GetWorkspace(Workspace) : S_OK;
}

HRESULT SchemaWhereClauseDef::get_WhereClause(BSTR* WhereClause) { return clause_.CopyTo(WhereClause); }

HRESULT SchemaWhereClauseDef::put_WhereClause(BSTR WhereClause) {
  const com::String clause(com::View(WhereClause));
  // An empty clause stands for no condition and is stored without a search.
  if (!clause.empty()) {
    VARIANT_BOOL ok = VARIANT_FALSE;
    RETURN_IF_FAILED(Verify(WhereClause, &ok));
    if (!ok) return E_INVALIDARG;
  }
  clause_ = clause;
  return S_OK;
}

// The clause is the user's own query; running it is the test.
HRESULT SchemaWhereClauseDef::Verify(BSTR WhereClause, VARIANT_BOOL* OK) {
  if (!OK) return E_POINTER;
  *OK = VARIANT_FALSE;
  if (!class_) return E_UNEXPECTED;
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> objects;
  com::Ref<ISurveyObject> first;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_WhereClause(WhereClause));
  RETURN_IF_FAILED(class_->Search(filter, VARIANT_TRUE, objects.Out()));
  // S_FALSE is a success too, so a clause that finds no object still passes. A search that fails
  // doesn't get here: its error goes to the caller, and OK stays false.
  if (objects && SUCCEEDED(objects->Next(first.Out()))) *OK = VARIANT_TRUE;
  return S_OK;
}

HRESULT SchemaWhereClauseDef::GetUniqueValues(IHostField* Field, IUnknown** DomainOrStrings) {
  if (!DomainOrStrings) return E_POINTER;
  *DomainOrStrings = nullptr;
  if (!Field) return E_INVALIDARG;
  const auto schema = class_.As<ISchema>();
  if (!schema) return E_FAIL;
  com::String name;
  com::Ref<IHostFields> fields;
  com::Ref<IHostDomainKind> kind;
  int32_t index = -1;
  RETURN_IF_FAILED(Field->get_Name(name.Out()));
  RETURN_IF_FAILED(schema->get_Fields(fields.Out()));
  if (!fields) return E_INVALIDARG;
  // The position in the class's own fields is needed, since get_Value takes a position and not a
  // name. A field that the class doesn't have is refused.
  RETURN_IF_FAILED(fields->FindField(name.get(), &index));
  if (index < 0) return E_INVALIDARG;
  RETURN_IF_FAILED(Field->get_Domain(kind.Out()));
  // Callers tell the two kinds of result apart by asking for IHostDomain.
  if (const auto domain = kind.As<IHostDomain>()) return domain.CopyTo(DomainOrStrings);

  com::Ref<ISurveyObjectFilter> filter;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_SubFields(name.get()));
  RETURN_IF_FAILED(filter->put_IncludeReferenced(includeReferenced_ ? VARIANT_TRUE : VARIANT_FALSE));
  com::Ref<FieldValueEnumerator> values;
  RETURN_IF_FAILED(com::Create(&values));
  values->AddSource(class_, filter, index);
  return com::Ref<IHostEnumStrings>(values).CopyTo(DomainOrStrings);
}

void FieldValueEnumerator::AddSource(ISurveyClass* surveyClass, ISurveyObjectFilter* filter, int32_t field) {
  sources_.push_back({surveyClass, filter, field});
}

HRESULT FieldValueEnumerator::Next(BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  // current_ and objects_ outlive the call, so that the next one goes on behind the last text.
  // After a failed search current_ still points to the same source.
  for (; current_ < sources_.size(); ++current_, objects_.Reset()) {
    const Source& source = sources_[current_];
    if (!objects_) RETURN_IF_FAILED(source.surveyClass->Search(source.filter, VARIANT_TRUE, objects_.Out()));
    com::Ref<ISurveyObject> object;
    while (objects_ && objects_->Next(object.Out()) == S_OK && object) {
      com::Variant value;
      RETURN_IF_FAILED(object->get_Value(source.field, &value));
      // Empty texts must be skipped: WhereClausePage takes one for the end of the values.
      if (IsMissing(value) || FAILED(value.ChangeType(VT_BSTR)) || value.Text().empty()) continue;
      return com::CopyText(value.Text(), Text);
    }
  }
  return S_FALSE;
}

// The sources stay, and the next call of Next searches the first one again.
HRESULT FieldValueEnumerator::Reset() {
  objects_.Reset();
  current_ = 0;
  return S_OK;
}

}  // namespace common
