#pragma once

#include "com/answer.h"
#include "survey_engine/core/traverse.h"
#include "survey_engine/objects/station_methods.h"

namespace survey_engine {

class TraverseMethod final : public ComputationMethod<TraverseMethod, ITraverseMethod> {
 public:
  static constexpr CLSID kClass = CLSID_TraverseMethod;
  static constexpr int kDescription = IDS_TRAVERSE;

  HRESULT put_Method(voskSurveyTraverseComputationMethod method) override {
    method_ = method;
    return S_OK;
  }
  HRESULT get_Method(voskSurveyTraverseComputationMethod* method) override {
    return com::Answer(method_, method);
  }
  HRESULT put_ComputeSideshots(VARIANT_BOOL compute) override {
    sideshots_ = compute != 0;
    return S_OK;
  }
  HRESULT get_ComputeSideshots(VARIANT_BOOL* compute) override { return com::Answer(sideshots_, compute); }

  // Metres and radians. S_FALSE and 0: not determined by this traverse. Callers compare the last misclosures
  // with limits, so those of direction, along and across have no sign.
  HRESULT get_AbsoluteSumEasting(double* value) override;
  HRESULT get_AbsoluteSumNorthing(double* value) override;
  HRESULT get_TotalSideLength(double* value) override;
  HRESULT get_MisclosureEast(double* value) override;
  HRESULT get_MisclosureNorth(double* value) override;
  HRESULT get_MisclosureHeight(double* value) override;
  HRESULT get_MisclosureDistance(double* value) override;
  HRESULT get_MisclosureDirection(double* value) override;  // how far the closing orientation is off
  HRESULT get_MisclosureAlong(double* value) override;
  HRESULT get_MisclosureTransverse(double* value) override;
  HRESULT get_MisclosureRatio(double* value) override;
  HRESULT get_AdjustedArea(double* value) override;
  // One for each setup, in their order.
  HRESULT get_SetupResults(IEnumTacheometryMethod** results) override;

  void Forget() {
    result_.reset();
    setupResults_.clear();
  }
  HRESULT ComputeFrom(Input* input);

 private:
  template <class Read>
  HRESULT Get(double* value, Read read) const;
  template <class Read>
  HRESULT GetMisclosure(double* value, Read read) const;

  voskSurveyTraverseComputationMethod method_ = voskSurveyTraverseNoAdjustment;
  bool sideshots_ = true;
  std::optional<TraverseResult> result_;
  std::vector<com::Ref<ITacheometryMethod>> setupResults_;
};

}  // namespace survey_engine
