// The links of one survey dataset on the map. The survey database keeps them in a cache; this keeps the cache
// in the map's reference and its links as visible as their points.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "com/ref.h"
#include "common/layers/shown_content.h"
#include "idl/layerhost.h"

namespace layerhost {

class DatasetLinks {
 public:
  explicit DatasetLinks(ISurveyDataset* dataset);

  ISurveyDataset* dataset() const { return dataset_; }
  IFeatureSurveyLinkCache* cache() const { return cache_; }  // null: it has none

  bool built() const { return built_; }
  // Before links of the class are drawn. All features are read the first time. When others have stored since,
  // those are read again that the filter finds: the drawn ones.
  HRESULT Prepare(IHostFeatureClass* featureClass, IHostSpatialReference* mapReference,
                  const common::ShownContent& content, IHostSpatialFilter* drawn);
  // Then for those that are drawn: their links are as visible as the points. Each point is asked about once.
  HRESULT UpdateVisibility(IHostFeatureCursor* features);
  void Forget(IHostFeatureClass* featureClass);  // it isn't related any more
  void SetReference(IHostSpatialReference* mapReference);
  void CacheChanged() { checked_.clear(); }  // whatever is new there counts as visible
  void Disconnect();

 private:
  struct Area {
    int64_t othersMark = 0;
    double left = 0, bottom = 0, right = 0, top = 0;
    bool Covers(const Area& other) const {
      return othersMark == other.othersMark && left <= other.left && bottom <= other.bottom &&
             right >= other.right && top >= other.top;
    }
  };
  int64_t OthersMark() const;
  HRESULT Build(IHostSpatialReference* mapReference);
  HRESULT FollowOthers(IHostFeatureClass* featureClass, IHostSpatialFilter* drawn);
  HRESULT FindVisible(const common::ShownPointClass& points, const std::vector<int32_t>& linked,
                      std::vector<int32_t>* visible) const;

  com::Ref<ISurveyDataset> dataset_;
  com::Ref<IFeatureSurveyLinkCache> cache_;
  common::ShownContent content_;
  std::set<int32_t> classes_;  // whose features were read
  std::set<int32_t> checked_;  // points whose links are as visible as they are
  bool built_ = false;
  int64_t builtMark_ = 0;          // of others' changes, when it was built
  std::map<int32_t, Area> areas_;  // by class: what was read again last
};

}  // namespace layerhost
