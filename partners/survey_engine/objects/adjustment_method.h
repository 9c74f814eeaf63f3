/*
 * Holds the settings and the statistics of the adjustment behind its interfaces. The put methods
 * store settings that stay from one computation to the next; the getters of the statistics just
 * read `statistics_`. `Compute` of the base class calls `Forget` and then `ComputeFrom`, so
 * nothing of an earlier run outlives the start of a new one. The statistics stand in one struct so
 * that a single assignment empties them.
 */
#pragma once

#include "com/answer.h"
#include "survey_engine/objects/computation_method.h"
#include "survey_engine/resource_ids.h"
#include "survey_engine/values.h"

namespace survey_engine {

// What the tests say about the last adjustment. Everything is empty until one has succeeded.
struct AdjustmentStatistics {
  Value modelTest, redundancy, alpha1D, alpha2D, alpha3D;
  // The last enumerator plus one gives the length, so an enumerator is its own index. One added
  // behind the last needs a new bound here, or `Pick` refuses it.
  Value critical[voskSurveyAdjustmentWTest + 1];  // by voskSurveyAdjustmentTestMethod
  Value unknowns[voskSurveyAdjUnknownOrientations + 1];
  Value observations[voskSurveyAdjObsDistance + 1];
  std::vector<com::Ref<IRejectedCoordinate>> coordinates;  // the most suspicious first, at most ten
  std::vector<com::Ref<IRejectedPolarMeasurement>> measurements;
};

class AdjustmentMethod final
    : public ComputationMethod<AdjustmentMethod, IAdjustmentMethod, IAdjustmentStatistics> {
 public:
  static constexpr CLSID kClass = CLSID_AdjustmentMethod;
  static constexpr int kDescription = IDS_ADJUSTMENT;

  HRESULT put_Method(voskSurveyAdjustmentComputationMethod method) override {
    method_ = method;
    return S_OK;
  }
  HRESULT get_Method(voskSurveyAdjustmentComputationMethod* method) override {
    return com::Answer(method_, method);
  }
  HRESULT put_ReliabilityAlpha(VARIANT value) override { return alpha_.Put(value); }
  HRESULT get_ReliabilityAlpha(VARIANT* value) override { return alpha_.Get(value); }
  HRESULT put_QualityBeta(VARIANT value) override { return beta_.Put(value); }
  HRESULT get_QualityBeta(VARIANT* value) override { return beta_.Get(value); }

  HRESULT get_ModelTestValue(VARIANT* value) override { return statistics_.modelTest.Get(value); }
  HRESULT get_CriticalValue(voskSurveyAdjustmentTestMethod method, VARIANT* value) override {
    return Pick(statistics_.critical, method, value);
  }
  HRESULT get_NumUnknowns(voskSurveyAdjustmentUnknownType type, VARIANT* count) override {
    return Pick(statistics_.unknowns, type, count);
  }
  HRESULT get_NumObservations(voskSurveyAdjustmentObservationType type, VARIANT* count) override {
    return Pick(statistics_.observations, type, count);
  }
  HRESULT get_Redundancy(VARIANT* value) override { return statistics_.redundancy.Get(value); }
  HRESULT get_Alpha1D(VARIANT* value) override { return statistics_.alpha1D.Get(value); }
  HRESULT get_Alpha2D(VARIANT* value) override { return statistics_.alpha2D.Get(value); }
  HRESULT get_Alpha3D(VARIANT* value) override { return statistics_.alpha3D.Get(value); }
  HRESULT get_NumRejectedCoordinates(int32_t* count) override;
  HRESULT get_RejectedCoordinate(int32_t index, IRejectedCoordinate** coordinate) override;
  HRESULT get_NumRejectedMeasurements(int32_t* count) override;
  HRESULT get_RejectedMeasurement(int32_t index, IUnknown** measurement) override;

  // Only the statistics go. The method, alpha and beta are the caller's settings and have to stand
  // when `ComputeFrom` runs next.
  void Forget() { statistics_ = {}; }
  HRESULT ComputeFrom(Input* input);

 private:
  // The length comes from the array's type, so the test can't drift from the declaration. An index
  // outside 0 to kCount - 1 gives E_INVALIDARG and leaves the caller's VARIANT as it was.
  template <std::size_t kCount>
  static HRESULT Pick(const Value (&values)[kCount], int index, VARIANT* value) {
    return index >= 0 && index < static_cast<int>(kCount) ? values[index].Get(value) : E_INVALIDARG;
  }

  voskSurveyAdjustmentComputationMethod method_ = voskSurveyAdjCompAbsolutlyConstraint;
  Value alpha_, beta_;
  AdjustmentStatistics statistics_;
};

}  // namespace survey_engine
