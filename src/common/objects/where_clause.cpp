/*
 * Holds a condition on one or several survey classes, tests a new condition by searching with it,
 * and offers the values that a field can be compared with. For several classes the schema is the
 * set of fields they share, worked out once at construction; for one class it is the class's own.
 * Values come from the coded domains of the field, or, where a class has none, from an enumerator
 * that searches one class after another as texts are asked for. That enumerator keeps its place
 * between calls, so its readers share one position.
 */
#include "common/objects/where_clause.h"

#include <algorithm>

#include "com/answer.h"
#include "com/module.h"
#include "com/variant.h"
#include "common/objects/survey_fields.h"
#include "common/values/values.h"
#include "os/locale.h"
#include "os/numbers.h"
#include "os/text.h"

namespace common {

namespace {

// Success means that there is a field list: a null one is turned into E_INVALIDARG, so callers use
// the result without testing it.
HRESULT GetFields(ISurveyClass* surveyClass, com::Ref<IHostFields>* fields) {
  const auto schema = com::Query<ISchema>(surveyClass);
  if (!schema) return E_FAIL;
  RETURN_IF_FAILED(schema->get_Fields(fields->Out()));
  return *fields ? S_OK : E_INVALIDARG;
}

// The fields that all classes have with the same type, as the first one describes them.
class SharedSchema final : public com::Object<SharedSchema, ISchema> {
 public:
  // Needs at least one class, as classes[0] is read without a test. The fields keep the order of
  // the first class. If it has Name as text and X as double, and the second has X as double and
  // Name as integer, only X is left.
  HRESULT FinalConstruct(const SurveyClasses& classes) {
    com::Ref<IHostFields> first;
    int32_t count = 0;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &fields_));
    RETURN_IF_FAILED(GetFields(classes[0], &first));
    RETURN_IF_FAILED(first->get_FieldCount(&count));
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostField> field;
      RETURN_IF_FAILED(first->get_Field(i, field.Out()));
      // Starts at the second class, because the field came from the first. A class that cannot be
      // asked counts as not having the field, so the field is dropped and construction goes on.
      if (std::all_of(classes.begin() + 1, classes.end(), [&](auto& other) { return Has(other, field); }))
        RETURN_IF_FAILED(fields_.As<IHostFieldsEdit>()->AddField(field));
    }
    return S_OK;
  }
  HRESULT get_Fields(IHostFields** Fields) override { return fields_.CopyTo(Fields); }
  HRESULT get_Indexes(IHostIndexes** Indexes) override { return com::Answer(nullptr, Indexes); }
  HRESULT get_SystemFields(IHostFields** SystemFields) override { return com::Answer(nullptr, SystemFields); }
  HRESULT GetUnitbase(int32_t, IUnitbase** Unitbase, IHostIdentifier**) override {
    return com::Answer(nullptr, Unitbase);
  }
  HRESULT SetUnitbase(int32_t, IUnitbase*, IHostIdentifier*) override { return E_NOTIMPL; }
  HRESULT FindField(BSTR Name, int32_t* Index) override { return fields_->FindField(Name, Index); }
  HRESULT FindFieldByAliasName(BSTR AliasName, int32_t* Index) override {
    return fields_->FindFieldByAliasName(AliasName, Index);
  }
  // -1 stands for not found, in line with the test for a negative index after FindField in this
  // file.
  HRESULT FindSystemField(int32_t, int32_t* Index) override { return com::Answer(-1, Index); }
  HRESULT AddField(IHostField*, int32_t*) override { return E_NOTIMPL; }
  HRESULT AddIndex(IHostIndex*) override { return E_NOTIMPL; }
  HRESULT DeleteIndex(IHostIndex*) override { return E_NOTIMPL; }

 private:
  // Compares name and type only; fields that differ in length, precision or domain still count as
  // shared. The order of the chain matters: the index is tested before get_Field uses it, and any
  // failed call ends it with false.
  static bool Has(ISurveyClass* surveyClass, IHostField* field) {
    com::Ref<IHostFields> fields;
    com::Ref<IHostField> own;
    com::String name;
    HostFieldType type{}, ownType{};
    int32_t index = -1;
    return SUCCEEDED(GetFields(surveyClass, &fields)) && SUCCEEDED(field->get_Name(name.Out())) &&
           SUCCEEDED(fields->FindField(name.get(), &index)) && index >= 0 &&
           SUCCEEDED(fields->get_Field(index, own.Out())) && SUCCEEDED(field->get_Type(&type)) &&
           SUCCEEDED(own->get_Type(&ownType)) && type == ownType;
  }

  com::Ref<IHostFields> fields_;
};

// Adds the codes for whose value `to` has no name yet, so the domain added first decides. If `to`
// has 1 = Open and `from` has 1 = Shut and 2 = Lost, `to` ends with 1 = Open and 2 = Lost.
HRESULT AddCodes(IHostDomain* from, IHostDomain* to) {
  int32_t count = 0;
  RETURN_IF_FAILED(from->get_CodeCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Variant value;
    com::String name, known;
    RETURN_IF_FAILED(from->get_Value(i, value.Out()));
    RETURN_IF_FAILED(from->get_Name(i, name.Out()));
    RETURN_IF_FAILED(GetCodedValueName(to, value, &known));
    if (known.empty()) RETURN_IF_FAILED(to->AddCode(value, name.get()));
  }
  return S_OK;
}

}  // namespace

HRESULT SchemaWhereClauseDef::FinalConstruct(std::u16string_view objectName, SurveyClasses classes,
                                             std::u16string_view clause, bool includeReferenced) {
  objectName_ = objectName;
  classes_ = std::move(classes);
  // Must come before the size tests: a single null class becomes an empty list, and the other
  // methods use classes_[0] and each element without a null test.
  std::erase(classes_, nullptr);
  clause_ = clause;
  includeReferenced_ = includeReferenced;
  // With no class left, schema_ stays null and get_Schema answers E_NOINTERFACE.
  if (classes_.size() == 1) schema_ = classes_[0].As<ISchema>();
  if (classes_.size() < 2) return S_OK;
  com::Ref<SharedSchema> shared;
  RETURN_IF_FAILED(com::Create(&shared, classes_));
  schema_ = shared;
  return S_OK;
}

HRESULT SchemaWhereClauseDef::get_ObjectName(BSTR* ObjectName) { return objectName_.CopyTo(ObjectName); }

HRESULT SchemaWhereClauseDef::get_Schema(ISchema** Schema) {
  if (!Schema) return E_POINTER;
  schema_.CopyTo(Schema);
  return schema_ ? S_OK : E_NOINTERFACE;
}

// The first class speaks for all of them. Without classes the answer is null with S_OK, so callers
// have to test the pointer too.
HRESULT SchemaWhereClauseDef::get_Workspace(IHostWorkspace** Workspace) {
  if (!Workspace) return E_POINTER;
  *Workspace = nullptr;
  return classes_.empty() ? S_OK : classes_[0]->GetWorkspace(Workspace);
}

HRESULT SchemaWhereClauseDef::get_WhereClause(BSTR* WhereClause) { return clause_.CopyTo(WhereClause); }

// The old clause stays in place until the new one has passed. Blank text skips the test, so a
// condition can be cleared even when there are no classes, where Verify fails.
HRESULT SchemaWhereClauseDef::put_WhereClause(BSTR WhereClause) {
  com::String clause(com::View(WhereClause));
  if (os::Trim(clause).empty()) clause = {};  // what stays behind when somebody deletes his condition
  if (!clause.empty()) {
    VARIANT_BOOL ok = VARIANT_FALSE;
    // A search that cannot be started passes on its own error code; one that fails at its first
    // object only leaves ok false and becomes E_INVALIDARG.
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
  if (classes_.empty()) return E_UNEXPECTED;
  com::Ref<ISurveyObjectFilter> filter;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_WhereClause(WhereClause));
  for (const auto& surveyClass : classes_) {
    com::Ref<IEnumSurveyObject> objects;
    com::Ref<ISurveyObject> first;
    RETURN_IF_FAILED(surveyClass->Search(filter, VARIANT_TRUE, objects.Out()));
    // Fetches one object, as an error in the clause may show only then. S_FALSE is no failure, so
    // a clause that matches nothing can pass.
    if (!objects || FAILED(objects->Next(first.Out()))) return S_OK;
  }
  *OK = VARIANT_TRUE;
  return S_OK;
}

// The answer is one of two kinds, a coded domain or an enumerator of strings, and the caller has
// to query which one it got. Texts from the enumerator may repeat.
HRESULT SchemaWhereClauseDef::GetUniqueValues(IHostField* Field, IUnknown** DomainOrStrings) {
  if (!DomainOrStrings) return E_POINTER;
  *DomainOrStrings = nullptr;
  if (!Field) return E_INVALIDARG;
  if (classes_.empty()) return E_FAIL;
  com::String name;
  std::vector<int32_t> places;
  std::vector<com::Ref<IHostDomain>> domains;
  RETURN_IF_FAILED(Field->get_Name(name.Out()));
  // The field is looked up by name in each class because its position may differ, say 3 in one and
  // 5 in another. `places` stays parallel to classes_, since a class without the field ends the
  // method.
  for (const auto& surveyClass : classes_) {
    com::Ref<IHostFields> fields;
    com::Ref<IHostField> field;
    com::Ref<IHostDomainKind> kind;
    int32_t index = -1;
    RETURN_IF_FAILED(GetFields(surveyClass, &fields));
    RETURN_IF_FAILED(fields->FindField(name.get(), &index));
    if (index < 0) return E_INVALIDARG;
    RETURN_IF_FAILED(fields->get_Field(index, field.Out()));
    RETURN_IF_FAILED(field->get_Domain(kind.Out()));
    places.push_back(index);
    if (auto domain = kind.As<IHostDomain>()) domains.push_back(std::move(domain));
  }
  // The codes are used only if every class has them. With three classes and two domains, the
  // values of the third would be missing, so the objects are searched instead.
  if (domains.size() == classes_.size()) {
    if (domains.size() == 1) return domains[0].CopyTo(DomainOrStrings);
    com::Ref<IHostDomain> all;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostCodedValueDomain, &all));
    // Runs from the last class to the first. As AddCodes keeps a name that is already there, the
    // last class wins where two name the same value differently.
    for (auto domain = domains.rbegin(); domain != domains.rend(); ++domain)
      RETURN_IF_FAILED(AddCodes(*domain, all));
    return all.CopyTo(DomainOrStrings);
  }

  com::Ref<ISurveyObjectFilter> filter;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_SubFields(name.get()));
  RETURN_IF_FAILED(filter->put_IncludeReferenced(includeReferenced_ ? VARIANT_TRUE : VARIANT_FALSE));
  com::Ref<FieldValueEnumerator> values;
  RETURN_IF_FAILED(com::Create(&values, true));
  // Nothing is searched yet. The enumerator holds its own references to the classes and the
  // filter, so it can outlive this object.
  for (std::size_t i = 0; i < classes_.size(); ++i) values->AddSource(classes_[i], filter, places[i]);
  return com::Ref<IHostEnumStrings>(values).CopyTo(DomainOrStrings);
}

void FieldValueEnumerator::AddSource(ISurveyClass* surveyClass, ISurveyObjectFilter* filter, int32_t field) {
  sources_.push_back({surveyClass, filter, field});
}

std::u16string FieldValueEnumerator::TextOf(com::Variant value) const {
  if (IsMissing(value)) return {};
  if (exact_ && (value.vt == VT_R4 || value.vt == VT_R8)) {
    const double number = value.vt == VT_R4 ? value.fltVal : value.dblVal;
    // Takes the fewest digits, from 15 to 17, that read back as the same number. 0.5 does so at
    // 15; 0.1 + 0.2 gives 0.3 at 15, which is another number, and needs 17. Seventeen are enough
    // for any finite double, and the limit also ends the loop for a NaN, which never equals
    // itself.
    int digits = 15;
    while (digits < 17 && os::ParseNumber(os::NumberText(number, digits)) != number) ++digits;
    return os::UserLocale().FormatNumber(number, digits);
  }
  return SUCCEEDED(value.ChangeType(VT_BSTR)) ? std::u16string(value.Text()) : std::u16string();
}

// Goes on where the last call stopped: current_ is the source, objects_ its open search. Moving to
// the next source drops the search, so that the next one opens its own. S_FALSE with a null text
// says that the sources are used up.
HRESULT FieldValueEnumerator::Next(BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  for (; current_ < sources_.size(); ++current_, objects_.Reset()) {
    const Source& source = sources_[current_];
    // A failed search leaves current_ where it is, so another call tries the same source again.
    if (!objects_) RETURN_IF_FAILED(source.surveyClass->Search(source.filter, VARIANT_TRUE, objects_.Out()));
    com::Ref<ISurveyObject> object;
    while (objects_ && objects_->Next(object.Out()) == S_OK && object) {
      com::Variant value;
      RETURN_IF_FAILED(object->get_Value(source.field, &value));
      const std::u16string text = TextOf(std::move(value));
      // Empty covers missing values, values that do not convert and empty strings alike; all are
      // passed over.
      if (!text.empty()) return com::CopyText(text, Text);
    }
  }
  return S_FALSE;
}

// Keeps the sources; the next call searches the first one anew.
HRESULT FieldValueEnumerator::Reset() {
  objects_.Reset();
  current_ = 0;
  return S_OK;
}

}  // namespace common
