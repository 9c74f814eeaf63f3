#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "com/ref.h"
#include "com/result.h"
#include "common/editing/feature_vertices.h"
#include "idl/fieldstore.h"
#include "idl/markwork.h"

namespace common {

// Where the survey points of one dataset lie. Each is read once, and brought into another reference once.
class SurveyPointPlaces {
 public:
  using Places = std::map<int32_t, FeatureVertex>;  // by the points' IDs

  explicit SurveyPointPlaces(com::Ref<ISurveyDataset> dataset) : dataset_(std::move(dataset)) {}
  ISurveyDataset* dataset() const { return dataset_; }

  HRESULT Read(const std::set<int32_t>& ids);  // those that aren't known yet
  bool Exists(int32_t id) const { return places_.contains(id); }
  HRESULT In(IHostSpatialReference* reference, const Places** places);  // all that were read so far

 private:
  struct Projected {
    com::Ref<IHostSpatialReference> reference;
    Places places;
  };
  com::Ref<ISurveyDataset> dataset_;
  com::Ref<IHostSpatialReference> reference_;
  std::set<int32_t> asked_;
  Places places_;
  std::vector<std::unique_ptr<Projected>> projected_;
};

// The first point that a line was picked through and that lies beside it now, among those that were stored
// after this time tag; null: there is none, but one was merged or deleted. The ends of the line don't count:
// computing puts them where they are.
std::optional<com::Ref<IKVPoint>> FindPointBesideLine(const com::Ref<ISurveyDataset>& dataset,
                                                      IHostPolyline* line, int32_t since = -1);

}  // namespace common
