#include "fieldstore/dataset_metadata.h"
#include "fieldstore/survey_dataset.h"

DatasetMetadata::DatasetMetadata(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

HRESULT DatasetMetadata::get_Metadata(IHostMetadataDocument** Document) { return E_NOTIMPL; }

HRESULT DatasetMetadata::put_Metadata(IHostMetadataDocument* Document) { return E_NOTIMPL; }

HRESULT DatasetMetadata::Synchronize(int32_t Action, int32_t Interval) { return E_NOTIMPL; }
