#pragma once

#include "idl/host_editor.h"
#include "idl/host_geometry.h"

namespace survey_editor {

// Corners of the feature that is being drawn carry the IDs of survey points. They go where their points go,
// and with them when these are deleted. The host takes them back with the steps of their points.
//
// To be called after the event: until then the points may stand where they stood.
void MoveDrawnCorners(IHostEditSketch* sketch, IHostWorkspace* workspace);

}  // namespace survey_editor
