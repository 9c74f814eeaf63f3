/*
 * Keeps what a caller describes and hands it back on request, without looking anything up. One
 * definition holds a name and an object; the other a list of entries that AddDef appends and that
 * GetDef and RemoveDef reach by position.
 */
#include "survey_editor/definitions.h"

#include "com/answer.h"

namespace survey_editor {

HRESULT SingleObjectDefinition::get_Type(voskSurveyResultSetType* Type) {
  return com::Answer(voskSurveyRSSingleObject, Type);
}

HRESULT SingleObjectDefinition::SetObject(BSTR ObjectName, ISurveyObject* Object) {
  return com::Guard([&] {
    name_ = com::View(ObjectName);
    object_ = Object;
  });
}

HRESULT MultiObjectDefinition::get_Type(voskSurveyResultSetType* Type) {
  return com::Answer(voskSurveyRSMultiObject, Type);
}

HRESULT MultiObjectDefinition::put_CombinedResult(VARIANT_BOOL CombinedResult) {
  combined_ = CombinedResult != VARIANT_FALSE;
  return S_OK;
}

HRESULT MultiObjectDefinition::get_CombinedResult(VARIANT_BOOL* CombinedResult) {
  return com::Answer(combined_, CombinedResult);
}

HRESULT MultiObjectDefinition::get_DefCount(int32_t* DefCount) {
  return com::Answer(entries_.size(), DefCount);
}

HRESULT MultiObjectDefinition::AddDef(BSTR ObjectName, ISurveyClass* Class, ISurveyObjectFilter* Filter,
                                      IIDSet* IDSet, VARIANT_BOOL Exclude) {
  // The class is the one part an entry can't do without; filter and ID set are stored as given.
  if (!Class) return E_INVALIDARG;
  return com::Guard([&] {
    entries_.push_back({com::String(com::View(ObjectName)), Class, Filter, IDSet, Exclude != VARIANT_FALSE});
  });
}

HRESULT MultiObjectDefinition::GetDef(int32_t Index, BSTR* ObjectName, ISurveyClass** Class,
                                      ISurveyObjectFilter** Filter, IIDSet** IDSet, VARIANT_BOOL* Exclude) {
  if (!IsEntry(Index)) return E_INVALIDARG;
  const Entry& entry = entries_[Index];
  // The name goes first because its copy may fail and end the call, before any reference has been
  // handed out.
  if (ObjectName) RETURN_IF_FAILED(entry.name.CopyTo(ObjectName));
  if (Class) entry.surveyClass.CopyTo(Class);
  if (Filter) entry.filter.CopyTo(Filter);
  if (IDSet) entry.ids.CopyTo(IDSet);
  if (Exclude) *Exclude = entry.exclude ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT MultiObjectDefinition::RemoveDef(int32_t Index) {
  if (!IsEntry(Index)) return E_INVALIDARG;
  // Later entries move down by one: after removing 1 of 0 to 3, the former 2 is at 1. Callers that
  // remove several should go from the last to the first.
  entries_.erase(entries_.begin() + Index);
  return S_OK;
}

}  // namespace survey_editor
