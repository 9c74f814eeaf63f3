// The metadata document of a dataset.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"
#include "idl/host_metadata.h"

namespace fieldstore {

class SurveyDataset;

// Keeps no document between calls, only the way to the dataset that stores it.
class DatasetMetadata final : public com::Face<IHostMetadata> {
 public:
  explicit DatasetMetadata(SurveyDataset& dataset);

  // IHostMetadata
  HRESULT get_Metadata(IHostMetadataDocument** Document) override;
  HRESULT put_Metadata(IHostMetadataDocument* Document) override;
  HRESULT Synchronize(int32_t Action, int32_t Interval) override;

 private:
  // A plain reference that keeps nothing alive, so the dataset must outlive this face.
  SurveyDataset& dataset_;
};

}  // namespace fieldstore
