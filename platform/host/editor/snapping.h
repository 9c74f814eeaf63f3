// Where points snap to: vertices and edges of the features being edited, then what other servers offer.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "host/editor/map_layers.h"
#include "host/export.h"
#include "idl/host_editor.h"

namespace host {

class FeatureSnapAgent final : public com::Object<FeatureSnapAgent, IHostFeatureSnapAgent> {
 public:
  HRESULT FinalConstruct(FeatureLayer layer, HostSnapHit kind);
  bool Serves(const FeatureLayer& layer, HostSnapHit kind) const;

  HRESULT get_Name(BSTR* Name) override;
  HRESULT Snap(IHostGeometry* Geometry, IHostPoint* Point, double Tolerance, VARIANT_BOOL* Snapped) override;
  HRESULT get_FeatureClass(IHostFeatureClass** Class) override { return layer_.featureClass.CopyTo(Class); }
  HRESULT get_HitKind(HostSnapHit* Kind) override { return com::Answer(kind_, Kind); }
  HRESULT get_Hit(IHostFeature** Feature, IHostGeometry** Geometry) override;

 private:
  FeatureLayer layer_;
  HostSnapHit kind_ = hostSnapVertex;
  com::Ref<IHostFeature> feature_;  // of the last snap
  com::Ref<IHostGeometry> geometry_;
};

// All agents; the nearest hit wins.
class HOST_EXPORT Snapping final : public com::Face<IHostEditorSnapping> {
 public:
  struct Agent {
    com::Ref<IHostSnapAgent> agent;
    bool on;
  };

  Snapping(IUnknown* editor, std::function<com::Ref<IHostMapView>()> view, std::function<void()> changed)
      : Face(editor), view_(std::move(view)), changed_(std::move(changed)) {}

  // Vertices of each layer are on, edges wait until somebody wants them. Choices made before stay.
  void Follow(const std::vector<FeatureLayer>& layers);
  void AddServers();  // the members of the category, for good
  void Close();

  const std::vector<Agent>& agents() const { return agents_; }
  void Switch(std::size_t index, bool on);

  HRESULT SnapPoint(IHostPoint* Point, VARIANT_BOOL* Snapped) override;
  HRESULT get_SnapToleranceUnits(HostSnapToleranceUnits* Units) override;
  HRESULT put_SnapToleranceUnits(HostSnapToleranceUnits Units) override;
  HRESULT get_SnapTolerance(double* Tolerance) override;
  HRESULT put_SnapTolerance(double Tolerance) override;
  HRESULT get_SnapAgentCount(int32_t* Count) override;
  HRESULT get_SnapAgent(int32_t Index, IHostSnapAgent** Agent) override;

 private:
  double ToleranceInMapUnits() const;  // 0: there is no picture to measure pixels in

  std::function<com::Ref<IHostMapView>()> view_;
  std::function<void()> changed_;
  std::vector<Agent> agents_;
  HostSnapToleranceUnits units_ = hostSnapPixels;
  double tolerance_ = 10;
};

}  // namespace host
