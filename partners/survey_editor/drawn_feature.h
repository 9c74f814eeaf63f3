#pragma once

#include "idl/host_editor.h"
#include "idl/host_geometry.h"

namespace survey_editor {

// The feature that is being drawn, whose corners carry the IDs of survey points. They go where their points
// go, and with them when these are deleted. The host takes them back with the steps of their points.
struct DrawnFeature {
  // After the event: until then the points may stand where they stood.
  static void Follow(IHostEditSketch* sketch, IHostWorkspace* workspace);
};

}  // namespace survey_editor
