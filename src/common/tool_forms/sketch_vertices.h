// The feature that is being drawn in the map editor follows survey points: its vertices carry their unique
// IDs. Call after the step that moves the points has ended: before, they may stand where they stood.
#pragma once

#include <set>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_editor.h"
#include "idl/host_geometry.h"
#include "idl/survey_editor.h"

namespace common {

com::Ref<IHostEditSketch> FindEditSketch(ISurveyEditor* editor);  // null: there is none

// Moves the vertex that carries the ID `former`, of the point or of the one that it replaces. S_FALSE: it
// isn't in the sketch any more, which stays as it is.
HRESULT MoveSketchVertex(IHostEditSketch* sketch, int32_t former, ISurveyPoint* point);
// Before the vertex with the ID `next`, or at the end: also where that one isn't in the sketch.
HRESULT AddSketchVertex(IHostEditSketch* sketch, ISurveyPoint* point, int32_t next = 0);

// An arc whose ends carry the IDs of their points takes the place of what led to the vertex `former.to`, also
// a line in that of an arc; S_FALSE as above. With no former one it is added.
struct SketchEnds {
  int32_t from = 0, to = 0;
};
HRESULT PutSketchArc(IHostEditSketch* sketch, SketchEnds former, IHostSegment* arc, int32_t next = 0);

// Vertices of a point that was merged into another one belong to that one; they move there with the others.
// Neighbours become one.
void PassSketchVertices(IHostEditSketch* sketch, int32_t former, int32_t id);

std::multiset<int32_t> SketchVertexIDs(IHostEditSketch* sketch);
// The last one with the ID: a line may have begun at the same point. The ID of the one behind it; 0: none.
int32_t DropSketchVertex(IHostEditSketch* sketch, int32_t id);

}  // namespace common
