/*
 * Keeps a dataset's metadata document as one value in the dataset's row, in the field DataValue.
 * Reading and writing both go through the dataset's row helpers and hold nothing here, so a
 * document that was changed must be put back to be stored.
 */
#include "fieldstore/dataset/dataset_metadata.h"

#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/metadata.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

DatasetMetadata::DatasetMetadata(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

HRESULT DatasetMetadata::get_Metadata(IHostMetadataDocument** Document) {
  if (dataset_.id() < 0) return E_SDB_OBJECTDELETED;
  if (!Document) return E_POINTER;
  *Document = nullptr;
  com::Variant blob;
  RETURN_IF_FAILED(dataset_.ReadDatasetValue(SurveyDatasetsField::DataValue, &blob));
  return LoadMetadata(blob, Document);
}

HRESULT DatasetMetadata::put_Metadata(IHostMetadataDocument* Document) {
  if (dataset_.id() < 0) return E_SDB_OBJECTDELETED;
  com::Variant blob;
  // Turned into a value before the row is touched, so a document that can't be saved leaves the
  // stored one as it was.
  RETURN_IF_FAILED(SaveMetadata(Document, &blob));
  return dataset_.WriteDatasetValue(SurveyDatasetsField::DataValue, blob);
}

HRESULT DatasetMetadata::Synchronize(int32_t Action, int32_t Interval) {
  return SynchronizeMetadata(dataset_.Unknown(), Action, Interval);
}

}  // namespace fieldstore
