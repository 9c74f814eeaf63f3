#include "fieldpages/definitions/survey_dataset_def.h"

namespace fieldpages {

HRESULT SurveyDatasetDef::FinalConstruct() {
  return com::CreateObject(CLSID_HostUnknownCoordinateSystem, &reference_);
}

}  // namespace fieldpages
