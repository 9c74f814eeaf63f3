#pragma once

#include <vector>

#include "common/editing/feature_vertices.h"
#include "linkwright/tools/feature_tool.h"

namespace linkwright {

// A click on a survey point removes all its links; one elsewhere those of the vertices at that place, in the
// layers whose vertices the editor snaps to.
class UnlinkTool final : public FeatureTool<UnlinkTool> {
 public:
  UnlinkTool();
  HRESULT OnClick() override {
    asked_.clear();
    return FeatureTool::OnClick();
  }

 private:
  struct Vertices {
    com::Ref<IHostFeature> feature;
    std::vector<common::VertexID> ids;
  };
  using Found = std::vector<Vertices>;

  HRESULT Picked(IHostPoint* place, double radius) override;
  void EditsChanged() override { asked_.clear(); }
  Found LinksOfPoint(IHostPoint* place);
  HRESULT LinksOf(ISurveyDataset* dataset, int32_t point, IEnumLinkInfo** links);
  static void AddLinksAt(const common::FoundVertex& found, Found* links);
  Found LinksAt(IHostPoint* place, double radius);
  bool SnapsTo(IHostFeatureClass* featureClass) const;  // null: to survey points
  static void Add(IHostFeature* feature, int32_t vertex, Found* found);

  std::vector<com::Ref<ISurveyDataset>> asked_;  // for links, since the tool was picked
};

}  // namespace linkwright
