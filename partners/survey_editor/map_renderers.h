// Who draws survey objects on the map.
#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/host_map.h"
#include "idl/survey_renderer.h"

namespace survey_editor {

// The renderers of all survey sublayers that are switched on and show any survey.
std::vector<com::Ref<ISurveyRenderer>> VisibleRenderers(IHostMap* map);

}  // namespace survey_editor
