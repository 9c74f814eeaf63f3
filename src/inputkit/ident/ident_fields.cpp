/*
 * Holds the classes a line can identify, the definitions of their fields and the values entered
 * for the chosen class, and finds the object that these values name. AddClass reserves the fields,
 * DefineField describes them, and a choice makes values_ run parallel to the chosen definitions.
 * Values come from typing, from a code or from an existing object. Each keeps its text beside its
 * code, so that the text can be read anew when class or domain changes. FindObject searches only
 * if no value is wrong or missing.
 */
#include "inputkit/ident/ident_fields.h"

#include <algorithm>

#include "com/module.h"
#include "common/packages/point_prefix.h"
#include "common/sql.h"
#include "common/values/values.h"
#include "inputkit/domains/value_domains.h"
#include "os/text.h"

namespace inputkit {

// customIndex counts only for ftCustom; for the ID and the survey, the schema's own index replaces
// it.
HRESULT FindClassField(ISurveyClass* surveyClass, FieldTypeSettings type, int32_t customIndex,
                       com::Ref<IHostField>* field) {
  const auto schema = com::Query<ISchema>(surveyClass);
  if (!schema) return E_UNEXPECTED;
  com::Ref<IHostFields> fields;
  int32_t index = customIndex;
  if (type == ftCustom) {
    RETURN_IF_FAILED(schema->get_Fields(fields.Out()));
  } else {
    RETURN_IF_FAILED(schema->get_SystemFields(fields.Out()));
    RETURN_IF_FAILED(
        schema->FindSystemField(type == ftID ? voskSurveyObjectSFID : voskSurveyObjectSFSurveyID, &index));
  }
  if (!fields || index < 0) return E_FAIL;
  RETURN_IF_FAILED(fields->get_Field(index, field->Out()));
  // Success promises a field: a call that succeeds but yields none becomes a failure, so callers
  // needn't check for null.
  return *field ? S_OK : E_FAIL;
}

HRESULT ReadFieldValue(ISurveyObject* object, const IdentFields::Definition& field, com::Variant* value) {
  if (field.type == ftCustom) return object->get_Value(field.customIndex, value->Out());
  int32_t id = -1;
  RETURN_IF_FAILED(field.type == ftID ? object->get_ID(&id) : object->get_SurveyID(&id));
  *value = com::Variant(id);
  return S_OK;
}

namespace {

// Types left out, such as dates, booleans and 64-bit integers, make DefineField refuse the field.
bool CanBeTyped(int32_t type) {
  switch (type) {
    case VT_I2:
    case VT_I4:
    case VT_R4:
    case VT_R8:
    case VT_BSTR:
    case VT_I1:
    case VT_UI1:
    case VT_UI2:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
      return true;
    default:
      return false;
  }
}

}  // namespace

// ---- classes and their fields

int32_t IdentFields::IndexOf(ISurveyClass* surveyClass) const {
  const auto found = std::find_if(classes_.begin(), classes_.end(), [&](const Class& known) {
    return com::SameObject(known.surveyClass, surveyClass);
  });
  return found == classes_.end() ? -1 : static_cast<int32_t>(found - classes_.begin());
}

HRESULT IdentFields::AddClass(ISurveyClass* surveyClass, int32_t fieldCount, bool alias,
                              FieldStyleSettings style) {
  // A class can be added only once, as IndexOf must lead to a single entry.
  if (!surveyClass || fieldCount < 0 || IndexOf(surveyClass) >= 0) return E_INVALIDARG;
  com::String name;
  RETURN_IF_FAILED(alias ? surveyClass->get_AliasName(name.Out()) : surveyClass->GetName(name.Out()));
  // The code of the name is the index that the class gets on the next line, so the name has to be
  // added first.
  names_.Add(com::Variant(static_cast<int32_t>(classes_.size())), name);
  // The fields exist from here on but have no domain until DefineField; the methods that use a
  // domain check for that.
  classes_.push_back({surveyClass, style, std::vector<Definition>(fieldCount)});
  return S_OK;
}

HRESULT IdentFields::DefineField(ISurveyClass* surveyClass, int32_t field, FieldTypeSettings type,
                                 int32_t customIndex, IValueDomain* domain, FieldStyleSettings style) {
  const int32_t index = surveyClass ? IndexOf(surveyClass) : -1;
  if (index < 0 || field < 0 || field >= std::ssize(classes_[index].fields)) return E_INVALIDARG;
  // Everything is gathered in a local definition, so a failure on the way leaves the former one in
  // place.
  Definition defined{.type = type,
                     .customIndex = customIndex,
                     .style = style,
                     .domain = domain,
                     .domainGiven = domain != nullptr};
  com::Ref<IHostField> source;
  com::String name, alias;
  VARIANT_BOOL nullable = VARIANT_TRUE;
  RETURN_IF_FAILED(FindClassField(surveyClass, type, customIndex, &source));
  RETURN_IF_FAILED(source->get_VarType(&defined.varType));
  RETURN_IF_FAILED(source->get_Name(name.Out()));
  RETURN_IF_FAILED(source->get_AliasName(alias.Out()));
  RETURN_IF_FAILED(source->get_IsNullable(&nullable));
  defined.name = name.str();
  defined.alias = alias.empty() ? name.str() : alias.str();
  defined.nullable = nullable != VARIANT_FALSE;
  // ID and survey must be VT_I4, because ReadFieldValue delivers them as 32-bit integers.
  if (!CanBeTyped(defined.varType) || (type != ftCustom && defined.varType != VT_I4)) return E_INVALIDARG;
  if (domain) {
    int32_t own = 0;
    RETURN_IF_FAILED(domain->get_VarType(&own));
    // PutValue and Type accept only codes of exactly the field's type, so a domain of another type
    // could never supply one.
    if (own != defined.varType) return E_INVALIDARG;
  } else if (type == ftSurveyID) {
    defined.domain = SurveysOf(surveyClass, false);
    if (!defined.domain) return E_UNEXPECTED;
  } else {
    // Without a domain of its own, the field gets a simple one that is told only the type.
    com::Ref<SimpleValueDomain> all;
    RETURN_IF_FAILED(com::Create(&all));
    RETURN_IF_FAILED(all->put_VarType(defined.varType));
    defined.domain = all;
  }
  classes_[index].fields[field] = defined;
  // If the class is in use already, what stands in the field has to be judged by the new domain.
  if (index == chosen_) Reread(&values_[field], defined);
  return S_OK;
}

void IdentFields::Clear() {
  classes_.clear();
  names_.Clear();
  surveys_.clear();
  // Until this line, chosen_ may still point into the emptied classes; nothing may ask for
  // definitions before it.
  Choose(-1);
  values_.clear();
}

int32_t IdentFields::MostShown() const {
  std::ptrdiff_t most = 0;
  for (const Class& one : classes_) {
    // The name of the class takes a place, too: a class with two shown fields and a shown name
    // counts 3.
    const auto shown =
        std::ranges::count_if(one.fields, [](const Definition& field) { return field.style != fsHidden; });
    most = std::max(most, shown + (one.nameStyle != fsHidden ? 1 : 0));
  }
  return static_cast<int32_t>(most);
}

// Surveys are named by the text that their points have in front.
com::Ref<SurveyListDomain> IdentFields::SurveysOf(ISurveyClass* surveyClass, bool refresh) {
  com::Ref<ISurveyDataset> dataset;
  if (FAILED(surveyClass->get_SurveyDataset(dataset.Out())) || !dataset) return nullptr;
  // Classes of one dataset share one list of surveys, so reloading it for one serves the others as
  // well.
  auto known = std::find_if(surveys_.begin(), surveys_.end(),
                            [&](const Surveys& one) { return com::SameObject(one.dataset, dataset); });
  if (known == surveys_.end()) {
    com::Ref<SurveyListDomain> made;
    if (FAILED(com::Create(&made))) return nullptr;
    known = surveys_.insert(known, {dataset, std::move(made)});
    // A list just made is empty and has to be loaded, whatever the caller asked for.
    refresh = true;
  }
  if (refresh) {
    com::Ref<ISchema> schema;
    // The index stays -1 if the schema has no such field, and is passed on like that.
    int32_t prefix = -1;
    const auto surveys = dataset.As<ISurveyContainer>();
    if (surveys && SUCCEEDED(surveys->get_SurveySchema(schema.Out())) && schema)
      schema->FindField(com::String(common::kPointPrefixField).get(), &prefix);
    if (FAILED(known->domain->SetSearchParm(dataset, nullptr, prefix, -1))) return nullptr;
  }
  return known->domain;
}

// ---- the chosen class

const std::vector<IdentFields::Definition>& IdentFields::definitions() const {
  // Gives callers something to refer to while no class is chosen.
  static const std::vector<Definition> none;
  return chosen_ < 0 ? none : classes_[chosen_].fields;
}

FieldStyleSettings IdentFields::StyleOf(int field) const {
  // Fields count from 1 here, as 0 is the name of the class: with two values, 0, 1 and 2 are
  // valid, hence ">" and not ">=".
  if (chosen_ < 0 || field < 0 || field > std::ssize(values_)) return fsHidden;
  const Class& own = classes_[chosen_];
  return field == 0 ? own.nameStyle : own.fields[field - 1].style;
}

void IdentFields::Choose(int32_t index) {
  chosen_ = index;
  const auto* name = index < 0 ? nullptr : names_.Find(com::Variant(index));
  className_ = name ? name->second : std::u16string();
  // Values keep their positions when the class changes: what was typed in the first field stays in
  // the first field of the next class, if it has one. Reread then fits each value to its new
  // definition.
  values_.resize(definitions().size());
  for (std::size_t i = 0; i < values_.size(); ++i) Reread(&values_[i], definitions()[i]);
}

HRESULT IdentFields::ChooseClass(ISurveyClass* surveyClass) {
  const int32_t index = surveyClass ? IndexOf(surveyClass) : -1;
  if (index < 0) return E_INVALIDARG;
  SurveysOf(surveyClass, true);
  // Unlike a class typed by the user, one chosen by a call starts with empty fields.
  values_.clear();
  Choose(index);
  return S_OK;
}

HRESULT IdentFields::ChooseObject(ISurveyObject* object) {
  if (!object) return E_INVALIDARG;
  com::Ref<ISurveyClass> surveyClass;
  RETURN_IF_FAILED(object->get_SurveyClass(surveyClass.Out()));
  RETURN_IF_FAILED(ChooseClass(surveyClass));
  // If a field fails, the class stays chosen and the fields before it stay filled.
  for (int32_t i = 0; i < std::ssize(values_); ++i) {
    com::Variant value;
    RETURN_IF_FAILED(ReadFieldValue(object, definitions()[i], &value));
    RETURN_IF_FAILED(PutValue(i, value));
  }
  return S_OK;
}

// The value of a text in a field that it wasn't typed for.
void IdentFields::Reread(Value* value, const Definition& definition) const {
  if (!definition.domain) return;
  VARIANT_BOOL valid = VARIANT_FALSE;
  // The code survives if it can be converted and the new domain accepts it: the text "7" becomes
  // the number 7 for a VT_I4 field. Otherwise the text is looked up as if typed.
  if (!value->code.IsNull() && SUCCEEDED(value->code.ChangeType(static_cast<VARTYPE>(definition.varType))))
    definition.domain->CodeValid(value->code, &valid);
  if (valid) return;
  value->code = com::Variant::Null();
  value->wrong = false;
  if (value->text.empty()) return;
  com::String ignored;
  const HRESULT found = definition.domain->GetFirstCode(com::Variant::Null(), com::String(value->text).get(),
                                                        nullptr, VARIANT_FALSE, &value->code, ignored.Out());
  if (FAILED(found)) value->code = com::Variant::Null();
  // A text without a code remains visible and is marked as wrong.
  value->wrong = value->code.IsNull();
}

// The index isn't checked: a class must be chosen and the field must be one of its own.
HRESULT IdentFields::PutValue(int32_t field, const VARIANT& code) {
  const Definition& definition = definitions()[field];
  if (!definition.domain) return E_UNEXPECTED;
  if (code.vt != VT_NULL && code.vt != definition.varType) return E_INVALIDARG;
  Value value{.code = com::Variant(code)};
  if (code.vt != VT_NULL) {
    VARIANT_BOOL valid = VARIANT_FALSE;
    com::String text;
    RETURN_IF_FAILED(definition.domain->CodeValid(code, &valid));
    RETURN_IF_FAILED(definition.domain->GetText(code, text.Out()));
    value.text = text.str();
    // A code that the domain rejects is stored all the same, but marked, so the line can show it
    // while FindObject refuses it.
    value.wrong = !valid;
  }
  values_[field] = std::move(value);
  return S_OK;
}

// Whether the value is among those that its text stands for.
bool IdentFields::Denotes(const Value& value, const Definition& definition) {
  com::Variant found;
  com::String ignored;
  // The search is given the value's own code to begin with; the text stands for the value if the
  // same code comes back.
  return !value.code.IsNull() &&
         definition.domain->GetFirstCode(value.code, com::String(value.text).get(), nullptr, VARIANT_FALSE,
                                         &found, ignored.Out()) == S_OK &&
         common::SameValue(found, value.code);
}

// S_FALSE means that the input isn't accepted: the stored value, text and changed are left as they
// were. S_OK may still store a wrong value, namely a text for which no code was found.
HRESULT IdentFields::Type(int32_t field, const FieldEdit& edit, bool complete, std::u16string* text,
                          bool* changed) {
  const Definition& definition = definitions()[field];
  const Value& former = values_[field];
  if (!definition.domain) return S_FALSE;
  // Completion takes both the caller's wish and an edit that allows it.
  complete = complete && edit.completes;
  Value value;
  com::String expanded;
  const auto find = [&](bool completes) {
    return definition.domain->GetFirstCode(
        com::Variant::Null(), com::String(edit.before).get(), com::String(edit.after).get(),
        completes ? VARIANT_TRUE : VARIANT_FALSE, &value.code, expanded.Out());
  };
  // The prefix "T" is itself where it exists, not the beginning of "T2".
  const bool isSurvey = definition.type == ftSurveyID;
  const auto findBest = [&] { return complete && isSurvey && find(false) == S_OK ? S_OK : find(complete); };
  HRESULT found = findBest();
  // It may have been made, or have got its prefix, after the line was filled.
  if (found == S_FALSE && isSurvey && !definition.domainGiven && SurveysOf(chosen(), true))
    found = findBest();
  if (FAILED(found)) return S_FALSE;
  if (!value.code.IsNull() && value.code.vt != definition.varType) return S_FALSE;
  value.text = edit.before + edit.after;
  // The code counts only if its full text continues what was typed. Otherwise it belongs to
  // another text and is dropped, while the typed text stays.
  if (Continues(expanded, edit, complete)) {
    if (!value.code.IsNull()) value.text = expanded.str();
  } else {
    value.code = com::Variant::Null();
  }
  // Several surveys may have the same prefix: who types it again means the one that stood there.
  if (value.text == former.text && Denotes(former, definition)) value.code = former.code;
  // An empty text isn't wrong in itself; whether the field may be empty is left to HasError.
  value.wrong = value.code.IsNull() && !value.text.empty();
  *text = value.text;
  *changed = value.text != former.text || !common::SameValue(value.code, former.code);
  // former refers to this very slot, so the comparisons above have to be finished before it is
  // overwritten.
  values_[field] = std::move(value);
  return S_OK;
}

// Only names of classes can be typed.
HRESULT IdentFields::TypeClass(const FieldEdit& edit, std::u16string* text, bool* changed) {
  const auto* found = names_.FindFirst(com::Variant::Null(), {edit.before, edit.after, true});
  if (!found) return S_FALSE;
  *text = found->second;
  *changed = found->first.lVal != chosen_;
  // Choosing the same class again would only reread the values, so it is skipped.
  if (*changed) Choose(found->first.lVal);
  return S_OK;
}

// ---- the object

bool IdentFields::HasError() const {
  for (std::size_t i = 0; i < values_.size(); ++i) {
    // An empty field is an error only where the database allows no Null.
    if (values_[i].wrong || (values_[i].code.IsNull() && !definitions()[i].nullable)) return true;
  }
  return false;
}

HRESULT IdentFields::Equals(const Definition& field, com::Variant value, std::u16string* where) {
  const std::u16string name = sql::Name(field.name);
  if (value.IsNull()) {
    *where = sql::IsNull(name);
  } else if (value.vt == VT_BSTR) {
    *where = sql::Equals(name, value.Text());
  } else {
    // The invariant form keeps the decimal point: 1.5 written as "1,5" would break the SQL. The
    // value is a copy, so the stored code keeps its type.
    RETURN_IF_FAILED(value.ChangeType(VT_BSTR, 0, com::Wording::kInvariant));
    *where = name + u" = ";
    *where += value.Text();
  }
  return S_OK;
}

// The comparisons are joined by AND. The codes 12 and "A1 " give one for 12 and one for "A1 ", or
// for "A1" if trims is set; a Null asks for Null.
HRESULT IdentFields::Condition(bool trims, std::u16string* where) const {
  for (std::size_t i = 0; i < values_.size(); ++i) {
    const com::Variant& code = values_[i].code;
    std::u16string equals;
    if (!definitions()[i].domain) return E_UNEXPECTED;
    RETURN_IF_FAILED(Equals(
        definitions()[i], trims && code.vt == VT_BSTR ? com::Variant(os::Trim(code.Text())) : code, &equals));
    if (!where->empty()) *where += u" AND ";
    *where += equals;
  }
  return S_OK;
}

int32_t IdentFields::FindObject() const {
  if (chosen_ < 0 || HasError()) return -1;
  // Stored names may contain blanks at their ends, so the text is searched first as typed. Only if
  // "A1 " finds nothing is "A1" tried.
  const int32_t found = Search(false);
  const bool hasBlanks = std::ranges::any_of(values_, [](const Value& value) {
    return value.code.vt == VT_BSTR && os::Trim(value.code.Text()).size() < value.code.Text().size();
  });
  return found < 0 && hasBlanks ? Search(true) : found;
}

bool IdentFields::IsAsTyped(ISurveyObject* object) const {
  for (std::size_t i = 0; i < values_.size(); ++i) {
    com::Variant own;
    const com::Variant& typed = values_[i].code;
    // Only texts are compared, as numbers already match exactly in the query. Blanks at the ends
    // are ignored so that the same check serves both searches. A value that can't be read doesn't
    // count against the object.
    if (typed.vt == VT_BSTR && SUCCEEDED(ReadFieldValue(object, definitions()[i], &own)) &&
        os::Trim(own.Text()) != os::Trim(typed.Text()))
      return false;
  }
  return true;
}

int32_t IdentFields::Search(bool trims) const {
  std::u16string where;
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> objects;
  int32_t found = -1;
  if (FAILED(Condition(trims, &where)) || FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter)) ||
      FAILED(filter->put_WhereClause(com::String(where).get())) ||
      FAILED(chosen()->Search(filter, VARIANT_FALSE, objects.Out())) || !objects)
    return -1;
  // Databases find "a1" for "A1", too: who has exactly the typed name goes first.
  for (com::Ref<ISurveyObject> object; objects->Next(object.Out()) == S_OK && object;) {
    int32_t id = -1;
    if (FAILED(object->get_ID(&id))) continue;
    if (IsAsTyped(object)) return id;
    // The first object found is the fallback. For "A1", with "a1" as object 5 and "A1" as object
    // 9, the result is 9; if only "a1" exists, it is 5.
    if (found < 0) found = id;
  }
  return found;
}

}  // namespace inputkit
