// The agents that snap to survey objects. They register themselves here when they are created, for the survey
// editor, which tells them what is drawn.
#pragma once

#include <vector>

#include "com/object.h"
#include "idl/survey_editor.h"

namespace survey_editor {

class SnapAgents final : public com::Object<SnapAgents, ISurveySnapAgentManager> {
 public:
  // An agent takes itself out when it ends, so it isn't counted.
  HRESULT AddSnapAgent(ISurveySnapAgent* SnapAgent) override;
  HRESULT RemoveSnapAgent(ISurveySnapAgent* SnapAgent) override;

  const std::vector<com::Borrowed<ISurveySnapAgent>>& agents() const { return agents_; }
  int changes() const { return changes_; }

 private:
  std::vector<com::Borrowed<ISurveySnapAgent>> agents_;
  int changes_ = 0;
};

}  // namespace survey_editor
