// Keeps alive what a dataset had open when somebody first asked for the cache.
#pragma once

#include <vector>

#include "com/object.h"
#include "fieldstore/survey_dataset.h"

namespace fieldstore {

class DatasetCache final : public com::Object<DatasetCache, IDatasetCache> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(SurveyDataset* dataset) {
    dataset_ = com::Ref(dataset);
    open_ = dataset->registries().OpenObjects();
    return S_OK;
  }
  void FinalRelease() { dataset_->datasetCache().Clear(); }

  HRESULT ReleaseCachedDatasets() override {
    std::exchange(open_, {});
    return S_OK;
  }

 private:
  com::Ref<SurveyDataset> dataset_;
  std::vector<com::Ref<IUnknown>> open_;
};

}  // namespace fieldstore
