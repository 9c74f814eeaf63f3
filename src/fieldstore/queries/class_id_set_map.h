// Object IDs sorted into an ID set for each class.
#pragma once

#include <map>

#include "fieldstore/queries/id_set.h"

namespace fieldstore {

class ClassIDSetMap {
 public:
  // `cacheSize` below 0: the sets' own.
  void SetSource(ISurveyDataset* dataset, int32_t cacheSize);
  HRESULT AddID(int32_t objectID, int32_t classID);
  HRESULT RemoveID(int32_t objectID, int32_t classID);
  void Clear();
  // Null: no ID of the class was added.
  IDSet* Find(int32_t classID) const {
    const auto found = sets_.find(classID);
    return found == sets_.end() ? nullptr : found->second.get();
  }

  // By class ID.
  auto begin() const { return sets_.begin(); }
  auto end() const { return sets_.end(); }

 private:
  HRESULT NewSet(com::Ref<IDSet>* set) const;

  com::Ref<ISurveyDataset> dataset_;
  int32_t cacheSize_ = -1;
  std::map<int32_t, com::Ref<IDSet>> sets_;
};

}  // namespace fieldstore
