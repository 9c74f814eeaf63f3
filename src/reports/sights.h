// The sights of total-station computations, with what came out for them.
#pragma once

#include <vector>

#include "com/variant.h"
#include "idl/stationwork.h"
#include "idl/unitbase.h"
#include "reports/values.h"

namespace reports {

// A sight as a computation used it. Target and coordinate may be missing.
struct Sight {
  com::Ref<IPolarMeasurement> measurement;
  com::Ref<ISurveyObject> target;
  com::Ref<ISurveyCoordinate> coordinate;
  int32_t pointRole = -1;
};
// `role` is a voskSurveyMeasurementRoleType.
std::vector<Sight> SightsFrom(ITacmoComputationResults* results, ICompositeMeasurement* setup, int32_t role);

// The results that a sight got, in its own units; all missing when it has none.
struct Residuals {
  explicit Residuals(IPolarMeasurement* measurement);
  // Of the horizontal angle: in radians and clockwise, whichever way the instrument's circle runs.
  std::optional<double> ClockwiseHz(Values* values) const;
  com::Ref<IUnitbase> hzUnit, vUnit, distanceUnit, rodUnit;
  com::Variant hz = com::Variant::Null(), v = com::Variant::Null(), distance = com::Variant::Null(),
               height = com::Variant::Null();

 private:
  voskSurveyHzAngleType hzType_ = voskSurveyHzAngleClockwise;
};

}  // namespace reports
