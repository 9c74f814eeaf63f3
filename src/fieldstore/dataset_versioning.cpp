#include "fieldstore/dataset_versioning.h"
#include "fieldstore/survey_dataset.h"

DatasetVersioning::DatasetVersioning(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

HRESULT DatasetVersioning::get_RegistrationID(int32_t* ID) { return E_NOTIMPL; }

HRESULT DatasetVersioning::get_IsRegisteredAsVersioned(VARIANT_BOOL* IsRegistered) { return E_NOTIMPL; }

HRESULT DatasetVersioning::RegisterAsVersioned(VARIANT_BOOL Register) { return E_NOTIMPL; }

HRESULT DatasetVersioning::get_HasVersionedEdits(VARIANT_BOOL* HasEdits) { return E_NOTIMPL; }
