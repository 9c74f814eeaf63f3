/*
 * Offers the surveys of a dataset as pairs of ID and text, to be listed, searched by typed text
 * and looked up. SetSearchParm has to come first: it reads field names and comparison rules, then
 * loads a short list into cache_ or leaves cache_ unset for a long one. Listing and searching use
 * the cache if there is one and query the dataset otherwise, with next_ and found_ as separate
 * cursors. Lookups try the cache, then the dataset. GetNextCode continues the search that
 * GetFirstCode began.
 */
#include "inputkit/domains/survey_list_domain.h"

#include "com/answer.h"
#include "common/packages/point_prefix.h"
#include "common/sql.h"
#include "common/values/values.h"
#include "os/text.h"

namespace inputkit {

namespace {

// Stands in for a negative CacheSize: 50 surveys are cached, 51 are read on demand.
constexpr int32_t kUsualCache = 50;

// A call that succeeds but yields no field still counts as a failure here. Pass no `type` if just
// the name matters.
HRESULT FieldNamed(IHostFields* fields, int32_t index, std::u16string* name, int32_t* type = nullptr) {
  com::Ref<IHostField> field;
  com::String text;
  RETURN_IF_FAILED(fields->get_Field(index, field.Out()));
  if (!field) return E_UNEXPECTED;
  RETURN_IF_FAILED(field->get_Name(text.Out()));
  *name = text.str();
  return type ? field->get_VarType(type) : S_OK;
}

// Leaves `text` untouched if the survey has no text, so callers must have set it to null before.
HRESULT Answer(int32_t id, std::u16string_view survey, VARIANT* code, BSTR* text) {
  *code = com::Variant(id).Detach();
  return survey.empty() ? S_OK : com::CopyText(survey, text);
}

}  // namespace

HRESULT SurveyListDomain::SetSearchParm(ISurveyDataset* SurveyDataset, BSTR Where, int32_t TextFldIdx,
                                        int32_t CacheSize) {
  // ReadFields uses the ISurveyContainer interface without a further check, so a dataset lacking
  // it is refused before any state changes.
  if (TextFldIdx < -1 || !com::Query<ISurveyContainer>(SurveyDataset)) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    dataset_ = SurveyDataset;
    where_ = com::View(Where);
    // Cursors and list of the former dataset go first; until the next GetFirstCode, GetNextCode
    // then answers E_FAIL.
    next_.Reset();
    found_.Reset();
    cache_.reset();
    // Must run before FillCache, which counts by listed_ and gets its texts by fieldIndex_ and
    // isPrefix_.
    RETURN_IF_FAILED(ReadFields(TextFldIdx));
    return FillCache(CacheSize < 0 ? kUsualCache : CacheSize);
  });
}

HRESULT SurveyListDomain::ReadFields(int32_t textField) {
  com::Ref<ISchema> schema;
  com::Ref<IHostFields> systemFields, fields;
  com::Ref<IHostWorkspace> workspace;
  int32_t index = -1, type = 0;
  RETURN_IF_FAILED(dataset_.As<ISurveyContainer>()->get_SurveySchema(schema.Out()));
  if (!schema) return E_UNEXPECTED;
  RETURN_IF_FAILED(schema->get_SystemFields(systemFields.Out()));
  RETURN_IF_FAILED(schema->FindSystemField(voskSurveySFID, &index));
  RETURN_IF_FAILED(FieldNamed(systemFields, index, &idField_, &type));
  // The domain reports VT_I4 as its type and Find reads lVal, so IDs of another type cannot be
  // served.
  if (type != VT_I4) return E_UNEXPECTED;
  listed_ = where_;
  // A caller's condition is used as it stands. The filter for deleted surveys goes into listed_
  // alone; where_ stays empty, which lets Find reach them.
  if (listed_.empty()) {
    std::u16string deleted;
    RETURN_IF_FAILED(schema->FindSystemField(voskSurveySFIsDeleted, &index));
    RETURN_IF_FAILED(FieldNamed(systemFields, index, &deleted));
    listed_ = sql::Equals(deleted, 0);
  }

  RETURN_IF_FAILED(dataset_->GetWorkspace(workspace.Out()));
  const auto syntax = workspace.As<IHostSqlSyntax>();
  if (!syntax) return E_UNEXPECTED;
  com::String many, one;
  RETURN_IF_FAILED(syntax->GetSpecialCharacter(hostSqlManyCharacters, many.Out()));
  RETURN_IF_FAILED(syntax->GetSpecialCharacter(hostSqlOneCharacter, one.Out()));
  manyCharacters_ = many.str();
  oneCharacter_ = one.str();

  fieldIndex_ = textField;
  VARIANT_BOOL compareCase = VARIANT_FALSE;
  // Names follow the database's case rule for identifiers, other fields its rule for comparing
  // strings.
  if (textField < 0) {
    RETURN_IF_FAILED(schema->FindSystemField(voskSurveySFName, &index));
    RETURN_IF_FAILED(FieldNamed(systemFields, index, &textField_, &type));
    RETURN_IF_FAILED(syntax->get_IdentifierCase(&compareCase));
  } else {
    RETURN_IF_FAILED(schema->get_Fields(fields.Out()));
    RETURN_IF_FAILED(FieldNamed(fields, textField, &textField_, &type));
    RETURN_IF_FAILED(syntax->get_StringComparisonCase(&compareCase));
  }
  isText_ = type == VT_BSTR;
  isPrefix_ = textField >= 0 && os::EqualNoCase(textField_, common::kPointPrefixField);
  compareCase_ = compareCase != VARIANT_FALSE;
  return S_OK;
}

HRESULT SurveyListDomain::FillCache(int32_t size) {
  int32_t count = 0;
  RETURN_IF_FAILED(dataset_->SurveyCount(com::String(listed_).get(), &count));
  // Leaves cache_ unset, which is how the other methods know that they must query. A size of 0
  // caches just an empty list.
  if (count > size) return S_OK;
  common::CodeList list;
  com::Ref<IEnumSurvey> surveys;
  RETURN_IF_FAILED(Search(listed_, &surveys));
  for (com::Ref<ISurvey> survey; surveys && surveys->Next(survey.Out()) == S_OK && survey;) {
    int32_t id = -1;
    std::u16string text;
    RETURN_IF_FAILED(survey->get_ID(&id));
    RETURN_IF_FAILED(TextOf(survey, &text));
    list.Add(com::Variant(id), text);
  }
  // Stored after the loop, so an error midway leaves no partial list that would pass for a
  // complete one.
  cache_ = std::move(list);
  return S_OK;
}

HRESULT SurveyListDomain::TextOf(ISurvey* survey, std::u16string* text) const {
  com::String name;
  if (isPrefix_) {
    RETURN_IF_FAILED(common::GetPointPrefix(survey, &name));
  } else if (fieldIndex_ < 0) {
    RETURN_IF_FAILED(survey->GetName(name.Out()));
  } else {
    com::Variant value;
    RETURN_IF_FAILED(survey->get_Value(fieldIndex_, value.Out()));
    // VT_NULL cannot be converted to a string; without this check one missing value would fail the
    // whole list.
    if (!common::IsMissing(value)) RETURN_IF_FAILED(value.ChangeType(VT_BSTR));
    name = com::String(value.Text());
  }
  *text = name.str();
  return S_OK;
}

// ---- looking into the dataset

HRESULT SurveyListDomain::Search(std::u16string_view where, com::Ref<IEnumSurvey>* surveys) const {
  return dataset_->SearchSurveys(com::String(where).get(), surveys->Out());
}

// Finds all that may fit, and some more: databases compare letters other than A to Z in their own ways, and
// take some characters for wildcards.
std::u16string SurveyListDomain::Preselection(const common::TypedText& typed) const {
  // An empty result means no narrowing: LIKE does not suit numbers or dates, so FindFrom then
  // compares the texts of all listed surveys.
  if (!isText_ || (typed.start.empty() && typed.end.empty())) return {};
  // With % and _ as the database's wildcards, the start "Bö", the end "7" and a wildcard between
  // them give B_%7.
  std::u16string pattern;
  const auto add = [&](std::u16string_view text) {
    for (std::size_t i = 0; i < text.size(); ++i) {
      if (text[i] < 0x80) {
        pattern += text[i];
      } else if (text[i] < 0xDC00 || text[i] > 0xDFFF) {  // a pair of surrogates is one character
        pattern += oneCharacter_;
      }
    }
  };
  add(typed.start);
  if (typed.wildcard) pattern += manyCharacters_;
  add(typed.end);
  const std::u16string field = sql::Name(textField_);
  const std::u16string fits = field + u" LIKE " + sql::Literal(pattern);
  // TextOf gets a prefix from GetPointPrefix even where the field is null. LIKE does not match
  // null, so those rows are asked for as well and left to Fits.
  return isPrefix_ ? sql::Or(fits, sql::IsNull(field)) : fits;
}

// Searches by where_, not listed_. Reads lVal unchecked, so callers must test for VT_I4 first. An
// unknown ID gives S_OK and an empty `survey`.
HRESULT SurveyListDomain::Find(const VARIANT& code, com::Ref<ISurvey>* survey) const {
  com::Ref<IEnumSurvey> surveys;
  RETURN_IF_FAILED(Search(sql::And(where_, sql::Equals(idField_, code.lVal)), &surveys));
  if (surveys) surveys->Next(survey->Out());
  return S_OK;
}

// Goes on from where found_ stands, so repeated calls yield one match after another.
HRESULT SurveyListDomain::FindFrom(VARIANT* code, BSTR* text) {
  for (com::Ref<ISurvey> survey; found_ && found_->Next(survey.Out()) == S_OK && survey;) {
    std::u16string own;
    RETURN_IF_FAILED(TextOf(survey, &own));
    // The query may return too much; this comparison with the real text decides.
    if (!typed_.Fits(own)) continue;
    int32_t id = -1;
    RETURN_IF_FAILED(survey->get_ID(&id));
    return Answer(id, own, code, text);
  }
  return S_FALSE;
}

// ---- the domain

HRESULT SurveyListDomain::FormatTip(BSTR* Tip) { return com::Answer(nullptr, Tip); }

HRESULT SurveyListDomain::get_VarType(int32_t* VarType) { return com::Answer(VT_I4, VarType); }

HRESULT SurveyListDomain::get_DomainFixed(VARIANT_BOOL* DomainFixed) {
  return com::Answer(VARIANT_TRUE, DomainFixed);
}

HRESULT SurveyListDomain::get_Count(int32_t* Count) {
  if (!Count) return E_POINTER;
  if (!dataset_) return E_UNEXPECTED;
  // Counted afresh at each call, whereas a cached list keeps its size.
  if (!cache_) return dataset_->SurveyCount(com::String(listed_).get(), Count);
  *Count = static_cast<int32_t>(cache_->size());
  return S_OK;
}

// Without a cache the next call to Next searches again and so sees changes in the dataset; a
// cached list just starts over.
HRESULT SurveyListDomain::Reset() {
  next_.Reset();
  if (cache_) cache_->Rewind();
  return S_OK;
}

HRESULT SurveyListDomain::Next(VARIANT* Code, BSTR* Text) {
  if (!Code || !Text) return E_POINTER;
  if (!dataset_) return E_UNEXPECTED;
  if (cache_) return common::HandOutCode(cache_->Next(), Code, Text);
  *Text = nullptr;
  common::ClearVariantToNull(Code);
  return com::Guard([&]() -> HRESULT {
    // The search starts with the first call after SetSearchParm or Reset, so clients that don't
    // list pay nothing for it.
    if (!next_) RETURN_IF_FAILED(Search(listed_, &next_));
    com::Ref<ISurvey> survey;
    int32_t id = -1;
    std::u16string text;
    if (!next_ || next_->Next(survey.Out()) != S_OK || !survey) return S_FALSE;
    RETURN_IF_FAILED(survey->get_ID(&id));
    RETURN_IF_FAILED(TextOf(survey, &text));
    return Answer(id, text, Code, Text);
  });
}

HRESULT SurveyListDomain::GetFirstCode(VARIANT StartCode, BSTR StartText, BSTR EndText,
                                       VARIANT_BOOL UseWildcard, VARIANT* Code, BSTR* ExpandedText) {
  if (!Code || !ExpandedText) return E_POINTER;
  if (StartCode.vt != VT_NULL && StartCode.vt != VT_I4) return E_INVALIDARG;
  if (!dataset_) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    // Kept in a member because GetNextCode gets no text and must go on with the same one.
    typed_ = {std::u16string(com::View(StartText)), std::u16string(com::View(EndText)),
              UseWildcard != VARIANT_FALSE, compareCase_};
    if (cache_) return common::HandOutCode(cache_->FindFirst(StartCode, typed_), Code, ExpandedText);
    *ExpandedText = nullptr;
    common::ClearVariantToNull(Code);
    RETURN_IF_FAILED(Search(sql::And(listed_, Preselection(typed_)), &found_));
    if (StartCode.vt == VT_NULL) return FindFrom(Code, ExpandedText);
    // The start counts, too; those before it are read and left.
    HRESULT result;
    // If 3, 8 and 5 match in this order and StartCode is 8, then 3 is dropped, 8 is returned and
    // GetNextCode gives 5. If StartCode is not among the matches, the result is S_FALSE.
    while ((result = FindFrom(Code, ExpandedText)) == S_OK && Code->lVal != StartCode.lVal) {
      // The passed text belongs to this call and would leak. The pointer must also become null
      // again, since Answer does not touch it for an empty text.
      com::FreeText(std::exchange(*ExpandedText, nullptr));
      common::ClearVariantToNull(Code);
    }
    return result;
  });
}

HRESULT SurveyListDomain::GetNextCode(VARIANT* Code, BSTR* ExpandedText) {
  if (!Code || !ExpandedText) return E_POINTER;
  if (!dataset_) return E_UNEXPECTED;
  if (cache_)
    return cache_->Searching() ? common::HandOutCode(cache_->FindNext(), Code, ExpandedText) : E_FAIL;
  if (!found_) return E_FAIL;
  *ExpandedText = nullptr;
  common::ClearVariantToNull(Code);
  return com::Guard([&] { return FindFrom(Code, ExpandedText); });
}

HRESULT SurveyListDomain::GetText(VARIANT Code, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  if (Code.vt != VT_I4) return E_INVALIDARG;
  if (!dataset_) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    std::u16string text;
    // A miss in the cache proves nothing, as deleted surveys are not in the default list, so the
    // dataset is asked next. S_FALSE means an unknown ID; S_OK with a null text means a survey
    // without text.
    if (const auto* entry = cache_ ? cache_->Find(Code) : nullptr) {
      text = entry->second;
    } else {
      com::Ref<ISurvey> survey;
      RETURN_IF_FAILED(Find(Code, &survey));
      if (!survey) return S_FALSE;
      RETURN_IF_FAILED(TextOf(survey, &text));
    }
    return text.empty() ? S_OK : com::CopyText(text, Text);
  });
}

HRESULT SurveyListDomain::CodeValid(VARIANT Code, VARIANT_BOOL* CodeValid) {
  if (!CodeValid) return E_POINTER;
  *CodeValid = VARIANT_FALSE;
  if (Code.vt != VT_I4) return E_INVALIDARG;
  if (!dataset_) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurvey> survey;
    const bool known = cache_ && cache_->Find(Code);
    // A cached ID saves the query. One that is merely absent from the list can still be valid.
    if (!known) RETURN_IF_FAILED(Find(Code, &survey));
    *CodeValid = known || survey ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  });
}

}  // namespace inputkit
