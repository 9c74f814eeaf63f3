#pragma once

#include "com/object.h"
#include "idl/linework.h"
#include "linework/records.h"

namespace linework {

// What the last computation made of the legs: their measurements with residuals, and where they lead.
class TraverseResults final : public com::Object<TraverseResults, IEnumCOGOMeasurementResult> {
 public:
  HRESULT Read(IComputation* traverse, const std::vector<ResultRecord>& records);

  HRESULT Reset() override {
    next_ = 0;
    return S_OK;
  }
  HRESULT NextMeasResult(IPolarMeasurement** Measurement, ISurveyPoint** TargetPoint,
                         ISurveyCoordinate** TargetCoordinate) override;

 private:
  struct Entry {
    com::Ref<IPolarMeasurement> measurement;
    com::Ref<ISurveyPoint> point;
    com::Ref<ISurveyCoordinate> coordinate;
  };
  std::vector<Entry> entries_;
  std::size_t next_ = 0;
};

}  // namespace linework
