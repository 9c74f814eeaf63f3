// Snaps a point to survey objects that are drawn on the map, else to what the host's editor snaps to.
#pragma once

#include <vector>

#include "com/object.h"
#include "common/host_link.h"
#include "idl/survey_editor.h"
#include "idl/survey_renderer.h"
#include "survey_editor/snap_agents.h"

namespace survey_editor {

class Snapping final : public com::Face<ISurveySnapEnvironment> {
 public:
  Snapping(IUnknown* editor, const common::HostLink* host) : Face(editor), host_(host) {}

  // `Object` and `Geometry` may be null. They get what was snapped to: a survey object and its place, or a
  // feature and its vertex or segment. The point stays where it is when there is nothing near.
  HRESULT SnapObject(IHostPoint* Point, IUnknown** Object, IUnknown** Geometry,
                     VARIANT_BOOL* Snapped) override;

  // What the map shows. The host's own tools snap by the same agents, without asking here.
  void TellAgents();
  // Rows have been changed back, of which agents aren't told.
  void Forget() { known_.clear(); }
  void Close();

 private:
  HRESULT SnapToSurvey(IHostPoint* point, double tolerance, IUnknown** object, IUnknown** geometry,
                       bool* snapped);
  HRESULT SnapToFeatures(IHostPoint* point, double tolerance, IUnknown** object, IUnknown** geometry,
                         bool* snapped);

  const common::HostLink* host_;
  com::Ref<ISurveySnapAgentManager> manager_;
  std::vector<com::Ref<ISurveyRenderer>> known_;  // by the agents
  int agentChanges_ = -1;
};

}  // namespace survey_editor
