// The classes that hold what was measured, in datasets that have the COGO package.
#pragma once

#include "common/packages/find_class.h"
#include "idl/linework.h"

namespace linecraft {

// Null: the dataset hasn't got it.
inline com::Ref<ISurveyClass> FindMeasurements(IUnknown* dataset) {
  return common::FindPackageClass<voskSurveySOSimpleMeasurement, CLSID_COGOSimpleMeasClass>(dataset);
}
// Angles and parallels between two measurements; they have no shape of their own.
inline com::Ref<ISurveyClass> FindComposites(IUnknown* dataset) {
  return common::FindPackageClass<voskSurveySOCompositeMeasurement, CLSID_COGOCompositeMeasClass>(dataset);
}

}  // namespace linecraft
