/*
 * Finds, for each entry of a merge, the stored object with the same key, and puts it in the
 * entry's place. The key fields are collected first from the unique indexes; then each entry's key
 * is built and put in a map, where a second entry with an equal key is marked as repeated. The
 * store is searched by the first key field only, in lists of values, and each object found is
 * compared by its full key through the map. A hit takes over relations and, if wanted, values from
 * the new object.
 */
#include "transfercore/key_matching.h"

#include <bit>

#include "com/module.h"
#include "common/objects/survey_search.h"
#include "common/sql.h"
#include "common/values/values.h"
#include "os/numbers.h"
#include "os/text.h"

namespace transfercore {
namespace {

// Keeps a where clause from growing with the number of entries: 1200 values make three searches,
// of 500, 500 and 200.
constexpr int kValuesPerSearch = 500;

// Adds four units, the lowest 16 bits first: 3 becomes 3, 0, 0, 0. The width is fixed, so no
// separator is needed.
void Append(uint64_t bits, std::u16string* key) {
  for (int shift = 0; shift < 64; shift += 16) *key += static_cast<char16_t>(bits >> shift);
}

// Each value starts with a tag for its kind. With `anyNumber` all numbers share the tag `n`, so an
// integer 5 and a double 5.0 give the same key; else the variant type is the tag and they differ.
void AppendValue(const VARIANT& value, bool anyNumber, std::u16string* key) {
  double number = 0;
  if (value.vt == VT_BSTR) {
    const std::u16string_view text = com::View(value.bstrVal);
    *key += u't';
    // The length goes before the text; without it the fields "ab", "c" and "a", "bc" could run
    // together into equal keys.
    Append(text.size(), key);
    *key += text;
  } else if (!common::IsMissing(value) && SUCCEEDED(common::ToDouble(value, &number))) {
    *key += anyNumber ? u'n' : static_cast<char16_t>(value.vt);
    Append(std::bit_cast<uint64_t>(number == 0 ? 0.0 : number), key);  // -0 is 0
  } else {
    *key += static_cast<char16_t>(value.vt);
  }
}

std::u16string Literal(const VARIANT& value) {
  double number = 0;
  if (value.vt == VT_BSTR) return sql::Literal(com::View(value.bstrVal));
  return SUCCEEDED(common::ToDouble(value, &number)) ? os::FromUtf8(os::NumberText(number)) : u"NULL";
}

// A value that is missing in `from` is passed over, so `to` keeps its own. A single field that
// can't be read or put doesn't stop the others.
HRESULT CopyValues(ISurveyObject* from, ISurveyObject* to) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  RETURN_IF_FAILED(from->get_SurveyClass(surveyClass.Out()));
  const auto schema = surveyClass.As<ISchema>();
  if (!schema) return E_UNEXPECTED;
  if (FAILED(schema->get_Fields(fields.Out())) || !fields) return S_OK;
  RETURN_IF_FAILED(fields->get_FieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Variant value;
    if (SUCCEEDED(from->get_Value(i, value.Out())) && !common::IsMissing(value)) to->put_Value(i, value);
  }
  return S_OK;
}

// Relations to coordinates are asked for only if the object is a survey point. A type whose
// relations can't be read is skipped, but a failure to add them ends the copy.
HRESULT CopyRelations(ISurveyObject* from, ISurveyObject* to) {
  const auto source = com::Query<IRelsEdit>(from);
  const auto target = com::Query<IRelsEdit>(to);
  if (!source || !target) return E_FAIL;
  for (const voskSurveyObjectType type : {voskSurveySOCompositeMeasurement, voskSurveySOSimpleMeasurement,
                                          voskSurveySOSurveyPoint, voskSurveySOCoordinate}) {
    if (type == voskSurveySOCoordinate && !com::Query<ISurveyPoint>(from)) continue;
    com::Ref<IEnumRel> relations;
    if (SUCCEEDED(source->get_ModRels(type, voskSurveyAllRoles, relations.Out())) && relations &&
        FAILED(target->AddRels(relations))) {
      return E_FAIL;
    }
  }
  return S_OK;
}

}  // namespace

// Fields of all unique indexes go into one list, so objects are equal only if they agree in every
// one of them. A field of two indexes is listed twice, which doesn't change which keys are equal.
HRESULT KeyMatching::FindKeyFields(IHostIndexes* indexes) {
  const auto schema = com::Query<ISchema>(class_.get());
  int32_t indexCount = 0;
  RETURN_IF_FAILED(indexes->get_IndexCount(&indexCount));
  for (int32_t i = 0; i < indexCount; ++i) {
    com::Ref<IHostIndex> index;
    com::Ref<IHostFields> fields;
    VARIANT_BOOL unique = VARIANT_FALSE;
    int32_t fieldCount = 0;
    if (FAILED(indexes->get_Index(i, index.Out())) || !index) continue;
    if (FAILED(index->get_IsUnique(&unique)) || !unique) continue;
    if (FAILED(index->get_Fields(fields.Out())) || !fields) return E_UNEXPECTED;
    RETURN_IF_FAILED(fields->get_FieldCount(&fieldCount));
    for (int32_t k = 0; k < fieldCount; ++k) {
      com::Ref<IHostField> field;
      com::String name;
      int32_t position = -1;
      if (FAILED(fields->get_Field(k, field.Out())) || !field || FAILED(field->get_Name(name.Out())))
        continue;
      // The survey's ID is part of most keys, too, but no field of the schema: the search is for one survey.
      if (schema->FindField(name.get(), &position) != S_OK || position < 0) continue;
      // This must stay the name of `fields_[0]`: Match searches by the name, and ReadKey hands out
      // the value of that field.
      if (fields_.empty()) firstName_ = name;
      fields_.push_back(position);
    }
  }
  return S_OK;
}

HRESULT KeyMatching::ReadKey(ISurveyObject* object, Key* key, com::Variant* first) const {
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    com::Variant value;
    if (FAILED(object->get_Value(fields_[i], value.Out()))) return E_FAIL;
    AppendValue(value, i == 0, key);
    if (i == 0) *first = std::move(value);
  }
  return S_OK;
}

HRESULT KeyMatching::Run(common::Progress* progress) {
  const auto schema = com::Query<ISchema>(class_.get());
  com::Ref<IHostIndexes> indexes;
  if (!schema) return E_UNEXPECTED;
  RETURN_IF_FAILED(schema->get_Indexes(indexes.Out()));
  if (!indexes) return S_OK;
  RETURN_IF_FAILED(FindKeyFields(indexes));
  if (fields_.empty()) return S_OK;

  std::vector<std::u16string> literals;
  for (std::size_t i = 0; i < entries_.size(); ++i) {
    RETURN_IF_FAILED(progress->GoOn());
    Key key;
    com::Variant first;
    if (!entries_[i].object) continue;
    RETURN_IF_FAILED(ReadKey(entries_[i].object, &key, &first));
    // Without a first value there is nothing to search for; the entry stays neither matched nor
    // repeated.
    if (common::IsMissing(first)) continue;
    // `emplace` keeps the entry that came first. Matched entries are put in the map, too, so that
    // a later entry with their key counts as repeated.
    entries_[i].repeated = !entryOf_.emplace(std::move(key), i).second;
    if (!entries_[i].repeated && !entries_[i].matched) literals.push_back(Literal(first));
  }
  std::u16string values;
  for (std::size_t i = 0; i < literals.size(); ++i) {
    values += literals[i];
    // A search starts at each 500th value and at the last; for 1200 that is after i = 499, 999 and
    // 1199, with progress at 6, 12 and 15 per cent.
    if ((i + 1) % kValuesPerSearch != 0 && i + 1 < literals.size()) {
      values += u',';
      continue;
    }
    RETURN_IF_FAILED(Match(values, progress));
    progress->Show(static_cast<int>(15 * (i + 1) / literals.size()));
    values.clear();
  }
  return S_OK;
}

HRESULT KeyMatching::Match(const std::u16string& values, common::Progress* progress) {
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> found;
  if (FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter))) return E_UNEXPECTED;
  RETURN_IF_FAILED(filter->put_WhereClause(com::String(sql::InList(sql::Name(firstName_), values)).get()));
  RETURN_IF_FAILED(filter->AddSurvey(survey_));
  if (FAILED(class_->Search(filter, VARIANT_FALSE, found.Out()))) return E_FAIL;
  return common::ForEachFound(found, [&](ISurveyObject* stored) -> HRESULT {
    RETURN_IF_FAILED(progress->GoOn());
    Key key;
    com::Variant first;
    RETURN_IF_FAILED(ReadKey(stored, &key, &first));
    const auto place = entryOf_.find(key);
    // Objects that agree in the first field alone end here, as does a further stored object with a
    // key that is bound already.
    if (place == entryOf_.end() || entries_[place->second].matched) return S_OK;
    return Bind(&entries_[place->second], stored);
  });
}

// Values and relations are copied before the entry's reference is replaced, as the new object is
// their source.
HRESULT KeyMatching::Bind(MergeEntry* entry, ISurveyObject* stored) const {
  if (!com::SameObject(entry->object, stored)) {  // else an earlier merge has stored it
    if (update_) RETURN_IF_FAILED(CopyValues(entry->object, stored));
    RETURN_IF_FAILED(CopyRelations(entry->object, stored));
    entry->object = com::Ref(stored);
  }
  entry->matched = true;
  return S_OK;
}

}  // namespace transfercore
