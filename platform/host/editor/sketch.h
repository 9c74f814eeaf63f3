// The shape that is being drawn, vertex by vertex.
#pragma once

#include <functional>
#include <vector>

#include "com/object.h"
#include "host/application/operation_stack.h"
#include "host/editor/map_layers.h"
#include "host/export.h"
#include "idl/host_editor.h"
#include "idl/host_geometry.h"

namespace host {

class HOST_EXPORT Sketch final : public com::Face<IHostEditSketch> {
 public:
  using Draws = std::function<void(IHostPoint*, IHostFeatureClass*)>;
  // `changed` has it drawn anew; `draws` tells of corners drawn by hand.
  Sketch(IUnknown* editor, std::function<void()> changed, Draws draws)
      : Face(editor), changed_(std::move(changed)), draws_(std::move(draws)) {}
  // What is drawn belongs to the layer that `next` told when it was begun, whatever people do to layers
  // meanwhile; without a layer it goes to the one that `next` tells then. Several points for a layer of
  // points are a multipoint until `finish` makes a feature of each.
  void Follow(std::function<FeatureLayer()> next, std::function<void()> finish) {
    next_ = std::move(next);
    finish_ = std::move(finish);
  }
  FeatureLayer layer() const;
  const FeatureLayer& begunIn() const { return layer_; }  // also while all corners are taken back
  void MoveTo(FeatureLayer layer);                        // what can't go there is dropped
  // Points that were drawn while the map had no layer are its corners, now that there is one.
  HRESULT TakeFirstLayer();
  // Nothing can be missing of them, as of lines: they are saved with the other edits.
  void FinishPoints() {
    if (type_ == hostGeometryPoint && !Empty() && finish_) finish_();
  }
  bool Empty() const;
  void Clear();
  // What survey tools draw belongs to the step that they have stored just before.
  struct Version {
    com::Ref<IHostGeometry> shape;  // null: nothing
    HostGeometryType type = hostGeometryPoint;
    int drawing = 0;
  };
  Version Copy() const;
  void Exchange(Version* other);  // unless something else is being drawn now
  // Corners drawn by hand can be taken back and put back, in their order among the document's steps.
  void OrderBy(OperationStack* steps) { steps_ = steps; }
  HRESULT Draw(IHostPoint* corner);  // keeps it
  bool CanTakeBack() const { return !drawn_.empty() && drawn_.back().after == LastStep(); }
  bool CanPutBack() const { return !taken_.empty() && taken_.back().after == LastStep(); }
  void TakeBack() { Move(&drawn_, &taken_); }
  void PutBack() { Move(&taken_, &drawn_); }
  // Whether the last corner was drawn when that step had been undone already: it goes on from there.
  bool Replaces(IHostOperation* undone) const { return !drawn_.empty() && drawn_.back().undone == undone; }
  void StepStored() { taken_.clear(); }
  void StepsSaved(IHostOperation* last);  // they can't be undone any more

  HRESULT get_GeometryType(HostGeometryType* Type) override;
  HRESULT put_GeometryType(HostGeometryType Type) override;  // begins anew
  HRESULT get_Geometry(IHostGeometry** Geometry) override;
  HRESULT putref_Geometry(IHostGeometry* Geometry) override;
  HRESULT AddPoint(IHostPoint* Point, VARIANT_BOOL Refresh) override;
  HRESULT Refresh() override;

 private:
  struct Corner {
    Version other;                           // without it; of one taken back, with it
    com::Ref<IHostOperation> after, undone;  // the steps that could be undone and redone when it was drawn
  };
  com::Ref<IHostOperation> LastStep() const;
  void Move(std::vector<Corner>* from, std::vector<Corner>* to);
  HostGeometryType Type() const;
  void Begin();  // unless something is being drawn
  HRESULT MakeRoomForPoints();

  std::function<void()> changed_;
  Draws draws_;
  std::function<FeatureLayer()> next_;
  std::function<void()> finish_;
  HostGeometryType type_ = hostGeometryPoint;
  com::Ref<IHostGeometry> geometry_;  // null: none yet
  FeatureLayer layer_;                // that it was begun in
  int drawing_ = 0;                   // counted, since the steps of an earlier one don't concern it
  com::Ref<OperationStack> steps_;
  std::vector<Corner> drawn_, taken_;  // by hand; taken back
};

}  // namespace host
