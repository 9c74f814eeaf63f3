#pragma once

#include <map>
#include <vector>

#include "common/feature_vertices.h"
#include "linkwright/tools/feature_tool.h"

namespace linkwright {

// A click on a survey point removes all its links; one elsewhere those of the vertices at that place, in the
// layers whose vertices the editor snaps to.
class UnlinkTool final : public FeatureTool<UnlinkTool> {
 public:
  UnlinkTool();
  HRESULT OnClick() override;

 private:
  struct Vertices {
    com::Ref<IHostFeature> feature;
    std::vector<common::VertexID> ids;
  };
  using Found = std::vector<Vertices>;

  HRESULT Picked(IHostPoint* place, double radius) override;
  Found LinksOfPoint(IHostPoint* place);
  Found LinksAt(IHostPoint* place, double radius);
  bool SnapsTo(IHostFeatureClass* featureClass) const;
  static void Add(IHostFeature* feature, int32_t vertex, Found* found);
};

}  // namespace linkwright
