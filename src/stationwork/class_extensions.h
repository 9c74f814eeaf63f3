// What the survey classes of the package add to their tables.
#pragma once

#include "common/packages/class_extension.h"
#include "stationwork/station_model.h"

namespace stationwork {

class MeasurementClass final
    : public common::ClassExtensionOf<MeasurementClass, kMeasurementClass, ITacmoMeasurementClass> {
 public:
  HRESULT SearchOrphanMeasurements(ISurveyObjectFilter* Filter, IEnumSurveyObject** Measurements) override;
};

// Computations check and compute themselves.
template <const common::ClassSpec& spec>
class ComputationClass final
    : public common::ClassExtensionOf<ComputationClass<spec>, spec, IComputationClassExtension> {
 public:
  HRESULT CheckState(IComputation*, int32_t, int32_t*) override { return E_NOTIMPL; }
  HRESULT Compute(IComputation*, ISurveyObjectSet*, voskSurveyComputationStateFlag*) override {
    return E_NOTIMPL;
  }
};

}  // namespace stationwork
