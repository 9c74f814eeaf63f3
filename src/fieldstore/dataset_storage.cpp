#include "fieldstore/survey_dataset.h"

HRESULT SurveyDataset::RemoveDatasetStorage(int32_t datasetID, HRESULT result) { return E_NOTIMPL; }
