#pragma once

#include <vector>

#include "common/editing/feature_vertices.h"
#include "common/points/points_near.h"
#include "linkwright/tools/feature_tool.h"

namespace linkwright {

// Two clicks link vertices to a survey point: one on the vertices that lie at a place, one on the point, in
// either order.
class LinkTool final : public FeatureTool<LinkTool> {
 public:
  LinkTool();
  HRESULT OnClick() override;
  HRESULT Deactivate(VARIANT_BOOL* Complete) override;

 private:
  struct Vertex {
    com::Ref<IHostFeature> feature;
    int32_t number;
    com::Ref<ISurveyDataset> dataset;
  };

  HRESULT Picked(IHostPoint* place, double radius) override;
  void KeyPressed(int32_t key) override;
  void EditsChanged() override;
  bool HasPicked() const override { return !vertices_.empty() || point_.dataset; }
  void Cancel();

  bool PickVertices(IHostPoint* place, double radius);  // false: there are some, but they were refused
  int Check(const common::FoundVertex& found, Vertex* vertex);  // 0, or the text of a refusal
  common::ShownPoint PickPoint(IHostPoint* place, double radius);
  HRESULT Link();
  void Refuse(int text) const;

  std::vector<Vertex> vertices_;
  // Where the first click has picked them, and how near. The next one picks them again: others may have
  // changed their features.
  com::Ref<IHostPoint> clicked_;
  double radius_ = 0;
  common::ShownPoint point_;
};

}  // namespace linkwright
