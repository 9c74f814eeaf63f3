// The feature that is being drawn in the map editor follows survey points: its vertices carry their unique
// IDs. Call after the step that moves the points has ended: before, they may stand where they stood.
#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_editor.h"
#include "idl/host_geometry.h"
#include "idl/survey_editor.h"

namespace common {

com::Ref<IHostEditSketch> FindEditSketch(ISurveyEditor* editor);  // null: there is none

// Adds a vertex for the point, or moves the one that carries the ID `former`, of this point or of the one
// that it replaces; 0: none. S_FALSE: that one isn't in the sketch any more, which stays as it is.
HRESULT PutSketchVertex(IHostEditSketch* sketch, int32_t former, ISurveyPoint* point);

// The same for an arc whose ends carry the IDs of their points, and what stood between two others; also for a
// line in its place. A ring is closed by a line from the arc's end.
struct SketchEnds {
  int32_t from = 0, to = 0;
};
HRESULT PutSketchArc(IHostEditSketch* sketch, SketchEnds former, IHostSegment* arc);

// Vertices of a point that was merged into another one belong to that one; they move there with the others.
void PassSketchVertices(IHostEditSketch* sketch, int32_t former, int32_t id);

}  // namespace common
