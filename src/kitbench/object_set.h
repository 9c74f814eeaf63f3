#pragma once

#include <map>
#include <vector>

#include "com/object.h"
#include "idl/fieldstore.h"

namespace kitbench {

// Survey objects by class, in the order in which they were added; the same object may be there twice. Lists
// that were handed out don't follow later changes.
class ObjectSet final : public com::Object<ObjectSet, ISurveyObjectSet> {
 public:
  HRESULT get_Objects(IEnumSurveyObject** Objects) override;
  HRESULT get_ObjectsByType(voskSurveyObjectType Type, IEnumSurveyObject** ObjectsByType) override;
  HRESULT get_ObjectsByClass(ISurveyClass* Class, IEnumSurveyObject** ObjectsByClass) override;
  HRESULT AddObject(ISurveyObject* Object) override;
  HRESULT RemoveObject(ISurveyObject* Object) override;
  HRESULT Clear() override {
    classes_.clear();
    return S_OK;
  }

 private:
  using Objects = std::vector<com::Ref<ISurveyObject>>;
  std::map<int32_t, Objects> classes_;  // one stays without objects until `Clear`
};

}  // namespace kitbench
