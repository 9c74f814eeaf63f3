#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_editor.h"
#include "idl/survey_editor.h"

namespace common {

// ---- in any window that shows the map
//
// The editor's own SnapPoint takes the tolerance as the main map shows it, which in a window at a larger
// scale would reach beyond all that it shows.

// The editor's snapping tolerance in map units, as this display shows it; 0: it shows nothing.
double SnappingTolerance(IHostEditor* editor, IHostScreenDisplay* display);

// ---- on the main map

// Where the pointer is, moved onto what it snaps to: a survey object, or a vertex or a segment of
// a feature, whose shape `geometry` gets. A copy. All but the place may be null.
HRESULT GetSnappedPointer(ISurveyEditor* editor, com::Ref<IHostPoint>* place,
                          com::Ref<ISurveyObject>* object = nullptr, com::Ref<IUnknown>* geometry = nullptr,
                          com::Ref<IHostFeature>* feature = nullptr);

}  // namespace common
