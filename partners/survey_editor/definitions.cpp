#include "survey_editor/definitions.h"

namespace survey_editor {

HRESULT SingleObjectDefinition::get_Type(voskSurveyResultSetType* Type) {
  if (!Type) return E_POINTER;
  *Type = voskSurveyRSSingleObject;
  return S_OK;
}

HRESULT SingleObjectDefinition::SetObject(BSTR ObjectName, ISurveyObject* Object) {
  return com::Guard([&] {
    name_ = com::View(ObjectName);
    object_ = Object;
  });
}

HRESULT MultiObjectDefinition::get_Type(voskSurveyResultSetType* Type) {
  if (!Type) return E_POINTER;
  *Type = voskSurveyRSMultiObject;
  return S_OK;
}

HRESULT MultiObjectDefinition::put_CombinedResult(VARIANT_BOOL CombinedResult) {
  combined_ = CombinedResult != VARIANT_FALSE;
  return S_OK;
}

HRESULT MultiObjectDefinition::get_CombinedResult(VARIANT_BOOL* CombinedResult) {
  if (!CombinedResult) return E_POINTER;
  *CombinedResult = combined_ ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT MultiObjectDefinition::get_DefCount(int32_t* DefCount) {
  if (!DefCount) return E_POINTER;
  *DefCount = static_cast<int32_t>(entries_.size());
  return S_OK;
}

HRESULT MultiObjectDefinition::AddDef(BSTR ObjectName, ISurveyClass* Class, ISurveyObjectFilter* Filter,
                                      IIDSet* IDSet, VARIANT_BOOL Exclude) {
  if (!Class) return E_INVALIDARG;
  return com::Guard([&] {
    entries_.push_back({com::String(com::View(ObjectName)), Class, Filter, IDSet, Exclude != VARIANT_FALSE});
  });
}

HRESULT MultiObjectDefinition::GetDef(int32_t Index, BSTR* ObjectName, ISurveyClass** Class,
                                      ISurveyObjectFilter** Filter, IIDSet** IDSet, VARIANT_BOOL* Exclude) {
  if (!IsEntry(Index)) return E_INVALIDARG;
  const Entry& entry = entries_[Index];
  if (ObjectName) RETURN_IF_FAILED(entry.name.CopyTo(ObjectName));
  if (Class) entry.surveyClass.CopyTo(Class);
  if (Filter) entry.filter.CopyTo(Filter);
  if (IDSet) entry.ids.CopyTo(IDSet);
  if (Exclude) *Exclude = entry.exclude ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT MultiObjectDefinition::RemoveDef(int32_t Index) {
  if (!IsEntry(Index)) return E_INVALIDARG;
  entries_.erase(entries_.begin() + Index);
  return S_OK;
}

}  // namespace survey_editor
