// Keeps survey objects alive for quick access. The dataset knows it uncounted. When it is full, the objects
// with the lowest IDs go first.
#pragma once

#include <map>
#include <vector>

#include "com/object.h"
#include "fieldstore/relations/internal_enumerators.h"

namespace fieldstore {

class SurveyDataset;

class ObjectCache final : public com::Object<ObjectCache, IObjectCache> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT Init(SurveyDataset* dataset, int32_t cacheSize, int32_t releaseThreshold);
  void Detach();
  void FinalRelease();

  HRESULT AddObject(ISurveyObject* object, int32_t lists);
  void Remove(int32_t objectID, int32_t classID);
  com::Ref<ISurveyObject> Find(int32_t objectID, int32_t classID);

  // IObjectCache
  HRESULT get_CacheSize(int32_t* CacheSize) override;
  HRESULT get_ReleaseThreshold(int32_t* ReleaseThreshold) override;
  HRESULT CacheObject(ISurveyObject* Object) override;
  HRESULT CacheObjects(IEnumSurveyObject* Objects) override;
  HRESULT ReleaseCachedObjects() override;
  HRESULT SetCacheParms(int32_t CacheSize, int32_t ReleaseThreshold) override;
  HRESULT SaveSettings() override;
  HRESULT RestoreSettings() override;

 private:
  struct Limits {
    int32_t size = 1800;
    int32_t threshold = 1200;
  };
  HRESULT Insert(ISurveyObject* object);

  com::Ref<SurveyDataset> dataset_;
  std::map<IDPair, com::Ref<ISurveyObject>> objects_;
  Limits limits_;
  std::vector<Limits> saved_;
};

}  // namespace fieldstore
