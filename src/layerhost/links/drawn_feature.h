#pragma once

#include <set>
#include <vector>

#include "common/editing/feature_vertices.h"
#include "idl/fieldstore.h"
#include "idl/host_editor.h"

namespace layerhost {

// The feature that is being drawn, and the survey points that it is drawn through. Others may move these
// before it is finished.
class DrawnFeature {
 public:
  void Connect(IUnknown* editor) { editor_ = editor; }
  void Forget() { stood_.clear(); }
  void BeforeDraw(IHostPoint* corner);  // by hand; other corners carry the IDs of their points

  // IDs of corners: none unless it is clear that they belong to the dataset.
  std::set<int32_t> IDsIn(ISurveyDataset* dataset) const;
  // Where points of the dataset stood when corners were drawn on them.
  HRESULT FormerPlaces(ISurveyDataset* dataset, IHostSpatialReference* reference,
                       std::vector<common::FeatureVertex>* places) const;

 private:
  struct Stood {
    com::Ref<ISurveyDataset> dataset;
    com::Ref<IHostSpatialReference> reference;
    common::FeatureVertex place;
  };
  com::Ref<IHostGeometry> Shape() const;  // null: nothing is being drawn

  com::Ref<IUnknown> editor_;
  std::vector<Stood> stood_;  // also under corners that were taken back
};

}  // namespace layerhost
