// A computation: relates to the measurements and points that go into it and to the points that come out of
// it. It owns the coordinates it computes. This one can't compute; packages aggregate it and do.
//
// Whether it is out of date is told by time tags: a computation's last change is its last compute, and
// nothing that goes into it has changed since.
#pragma once

#include <optional>

#include "fieldstore/objects/survey_object.h"

namespace fieldstore {

class Computation final
    : public SurveyObjectOf<Computation, IComputation, IComputationInit, IComputationSettings> {
 public:
  HRESULT Init(ISurveyDataset* Dataset, ISurveyClass* Class, ISurvey* Survey,
               IHostTable* ClassTable) override {
    return InitInSurvey(Dataset, Class, Survey, ClassTable);
  }

  HRESULT Store() override;

  // IComputation
  HRESULT get_LatestComputed(int32_t* LatestComputed) override;
  HRESULT get_ParentComputations(IEnumSurveyObject** ParentComputations) override;
  HRESULT get_ChildComputations(IEnumSurveyObject** ChildComputations) override;
  HRESULT CheckState(int32_t StateMask, int32_t* State) override;
  HRESULT Compute(ISurveyObjectSet* ModifiedObjects, voskSurveyComputationStateFlag* State) override;
  HRESULT SetComputed() override;
  HRESULT IsOutOfDate(VARIANT_BOOL* IsOutOfDate) override;

  HRESULT SettingsChanged(double) override {
    RETURN_IF_FAILED(BeginEdit());
    computed_.reset();
    valuesChanged_ = true;
    return S_OK;
  }

 private:
  voskSurveyObjectType ObjectType() const override { return voskSurveySOComputation; }
  HRESULT BeforeWrite(IHostRowBuffer* values) override;
  void AfterStore() override { computed_.reset(); }
  bool RelationsAreValues() const override { return true; }
  HRESULT DeleteRows() override;
  HRESULT DeleteCoordinates();

  HRESULT NeighbourComputations(int32_t ownRole, int32_t theirRole, IEnumSurveyObject** computations);

  std::optional<int32_t> computed_;  // since the last store, with what had been taken back until then
};

}  // namespace fieldstore
