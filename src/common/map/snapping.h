#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_editor.h"

namespace common {

// Snapping in any window that shows the map. The editor's own SnapPoint takes the tolerance as the main map
// shows it, which in a window at a larger scale would reach beyond all that it shows.

// The editor's snapping tolerance in map units, as this display shows it; 0: it shows nothing.
double SnappingTolerance(IHostEditor* editor, IHostScreenDisplay* display);
// Moves the place by the first of the editor's agents that knows where to. False: none does.
bool SnapWithin(IHostEditor* editor, IHostPoint* place, double tolerance);
// Moves the place onto a survey point, whatever else lies there, and answers that point. Null: there is none.
com::Ref<ISurveyPoint> SnapToSurveyPoint(IHostEditor* editor, IHostPoint* place, double tolerance);

}  // namespace common
