/*
 * Keeps the registered snap agents by borrowed pointer, each of them once, and counts what is
 * added, so that a reader can tell when new ones have come.
 */
#include "survey_editor/snap_agents.h"

namespace survey_editor {

HRESULT SnapAgents::AddSnapAgent(ISurveySnapAgent* SnapAgent) {
  if (!SnapAgent) return E_INVALIDARG;
  return com::Guard([&] {
    for (const auto& known : agents_) {
      if (known.get() == SnapAgent) return;
    }
    agents_.push_back(SnapAgent);
    ++changes_;
  });
}

HRESULT SnapAgents::RemoveSnapAgent(ISurveySnapAgent* SnapAgent) {
  if (!SnapAgent) return E_INVALIDARG;
  std::erase_if(agents_, [&](const auto& known) { return known.get() == SnapAgent; });
  return S_OK;
}

}  // namespace survey_editor
