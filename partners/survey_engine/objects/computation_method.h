// What the five methods share: the caller's containers, and one way from a computation to its result code.
#pragma once

#include "com/answer.h"
#include "com/errors.h"
#include "common/values/deviations.h"
#include "os/resources.h"
#include "survey_engine/objects/input.h"

namespace survey_engine {

// Reads the input and runs `body`, which computes first and writes into the caller's objects last. Every
// failure leaves a sentence on the thread that names the point.
HRESULT RunComputation(const CLSID& method, IPointSetupContainer* setups, IStdDevPolarMeasurement* sights,
                       IStdDevInstrumentSetup* instruments, const std::function<HRESULT(Input*)>& body);

// A failure with a sentence of its own.
HRESULT ReportProblem(const CLSID& method, HRESULT result, std::u16string_view text);

template <class Self, class Interface, class... More>
class ComputationMethod
    : public com::Object<Self, Interface, common::MeasurementDeviations, common::SetupDeviations,
                         com::ReportsErrors<IComputationMethod>, More...> {
 public:
  HRESULT get_Description(BSTR* description) final {
    return com::CopyText(os::Text(Self::kDescription), description);
  }
  HRESULT put_CorrectionContainer(ICorrectionContainer* corrections) final {
    corrections_ = corrections;
    return S_OK;
  }
  HRESULT get_CorrectionContainer(ICorrectionContainer** corrections) final {
    return corrections_.CopyTo(corrections);
  }
  HRESULT put_PointSetupContainer(IPointSetupContainer* setups) final {
    setups_ = setups;
    return S_OK;
  }
  HRESULT get_PointSetupContainer(IPointSetupContainer** setups) final { return setups_.CopyTo(setups); }
  HRESULT get_IsValid(VARIANT_BOOL* isValid) final { return com::Answer(isValid_, isValid); }
  HRESULT Compute() final {
    self()->Forget();
    isValid_ = false;
    const HRESULT result = RunComputation(Self::kClass, setups_, this, this,
                                          [&](Input* input) { return self()->ComputeFrom(input); });
    isValid_ = result == S_OK;
    return result;
  }

 protected:
  com::Ref<ICorrectionContainer> corrections_;
  com::Ref<IPointSetupContainer> setups_;

 private:
  Self* self() { return static_cast<Self*>(this); }
  bool isValid_ = false;  // the last computation gave results
};

}  // namespace survey_engine
