// What callers want to see in the explorer: one object, or the objects of some classes by filter and IDs.
#pragma once

#include <vector>

#include "com/object.h"
#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace survey_editor {

// A definition of a single object. Name and object are set together by SetObject and stay until
// its next call; the name is kept as given and isn't compared with the object.
class SingleObjectDefinition final : public com::Object<SingleObjectDefinition, ISingleObjectResultSetDef> {
 public:
  HRESULT get_Type(voskSurveyResultSetType* Type) override;
  HRESULT SetObject(BSTR ObjectName, ISurveyObject* Object) override;
  HRESULT get_Object(ISurveyObject** Object) override { return object_.CopyTo(Object); }
  HRESULT get_ObjectName(BSTR* ObjectName) override { return name_.CopyTo(ObjectName); }

 private:
  com::String name_;
  com::Ref<ISurveyObject> object_;
};

// A definition made of entries, which keep the order in which they were added. An entry's index is
// its place in that order and changes when an earlier one is removed.
class MultiObjectDefinition final : public com::Object<MultiObjectDefinition, IMultiObjectResultSetDef> {
 public:
  HRESULT get_Type(voskSurveyResultSetType* Type) override;
  HRESULT put_CombinedResult(VARIANT_BOOL CombinedResult) override;
  HRESULT get_CombinedResult(VARIANT_BOOL* CombinedResult) override;
  HRESULT get_DefCount(int32_t* DefCount) override;
  HRESULT AddDef(BSTR ObjectName, ISurveyClass* Class, ISurveyObjectFilter* Filter, IIDSet* IDSet,
                 VARIANT_BOOL Exclude) override;
  // Places that the caller has no use for may be null.
  HRESULT GetDef(int32_t Index, BSTR* ObjectName, ISurveyClass** Class, ISurveyObjectFilter** Filter,
                 IIDSet** IDSet, VARIANT_BOOL* Exclude) override;
  HRESULT RemoveDef(int32_t Index) override;

 private:
  // One call of AddDef. The references keep class, filter and ID set alive as long as the entry
  // lives.
  struct Entry {
    com::String name;
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<ISurveyObjectFilter> filter;
    com::Ref<IIDSet> ids;
    bool exclude;
  };
  // Guards access by an index from outside: with two entries 0 and 1 pass, with none nothing does.
  bool IsEntry(int32_t index) const {
    return index >= 0 && static_cast<std::size_t>(index) < entries_.size();
  }

  std::vector<Entry> entries_;
  // Just kept for whoever reads the definition; the entries are the same either way.
  bool combined_ = false;
};

}  // namespace survey_editor
