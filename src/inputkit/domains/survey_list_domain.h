#pragma once

#include <optional>

#include "com/object.h"
#include "common/controls/code_list.h"
#include "idl/fieldstore.h"
#include "idl/inputkit.h"

namespace inputkit {

// The surveys of a dataset by their IDs, with their names or the texts of one of their fields. Few surveys
// are read once; the list then stays as it is until the next SetSearchParm. Without a condition of the
// caller's it leaves out deleted surveys, but still names them: points of theirs may be in use.
class SurveyListDomain final : public com::Object<SurveyListDomain, ISurveyListValueDomain> {
 public:
  HRESULT SetSearchParm(ISurveyDataset* SurveyDataset, BSTR Where, int32_t TextFldIdx,
                        int32_t CacheSize) override;
  HRESULT FormatTip(BSTR* Tip) override;
  HRESULT get_VarType(int32_t* VarType) override;
  HRESULT GetFirstCode(VARIANT StartCode, BSTR StartText, BSTR EndText, VARIANT_BOOL UseWildcard,
                       VARIANT* Code, BSTR* ExpandedText) override;
  HRESULT GetNextCode(VARIANT* Code, BSTR* ExpandedText) override;
  HRESULT GetText(VARIANT Code, BSTR* Text) override;
  HRESULT CodeValid(VARIANT Code, VARIANT_BOOL* CodeValid) override;
  HRESULT Next(VARIANT* Code, BSTR* Text) override;
  HRESULT Reset() override;
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_DomainFixed(VARIANT_BOOL* DomainFixed) override;

 private:
  HRESULT ReadFields(int32_t textField);
  HRESULT FillCache(int32_t size);
  HRESULT Search(std::u16string_view where, com::Ref<IEnumSurvey>* surveys) const;
  std::u16string Preselection(const common::TypedText& typed) const;
  HRESULT TextOf(ISurvey* survey, std::u16string* text) const;
  HRESULT FindFrom(VARIANT* code, BSTR* text);
  HRESULT Find(const VARIANT& code, com::Ref<ISurvey>* survey) const;  // deleted ones, too

  com::Ref<ISurveyDataset> dataset_;
  std::u16string where_;   // the caller's condition
  std::u16string listed_;  // what lists and searches ask for
  std::u16string idField_, textField_, manyCharacters_, oneCharacter_;
  int32_t fieldIndex_ = -1;  // -1: the survey's name
  bool isText_ = true;
  bool isPrefix_ = false;  // surveys without one still have a text
  bool compareCase_ = false;
  std::optional<common::CodeList> cache_;
  com::Ref<IEnumSurvey> next_, found_;
  common::TypedText typed_;
};

}  // namespace inputkit
