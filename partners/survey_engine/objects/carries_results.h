#pragma once

#include "com/object.h"
#include "idl/survey_engine.h"

namespace survey_engine {

// The object that the last computation hung on a measurement, a setup or a coordinate.
class CarriesResults : public ISurveyResults {
 public:
  HRESULT putref_Results(IUnknown* results) final {
    results_ = results;
    return S_OK;
  }
  HRESULT get_Results(IUnknown** results) final { return results_.CopyTo(results); }

 private:
  com::Ref<IUnknown> results_;
};

}  // namespace survey_engine
