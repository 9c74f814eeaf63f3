// The lines of features on the map, piece by piece.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "com/ref.h"
#include "idl/host_geometry.h"
#include "idl/host_rows.h"
#include "idl/survey_editor.h"

namespace linecraft {

std::vector<com::Ref<IHostSegment>> SegmentsOf(IHostGeometry* shape);  // none of one that has no lines

struct NearestPlace {
  std::size_t segment;
  double away;
  com::Ref<IHostPoint> place;
};
// All in the reference of the segments. Nothing: there are none.
std::optional<NearestPlace> FindNearest(std::span<const com::Ref<IHostSegment>> segments, IHostPoint* to);

com::Ref<IHostPoint> ProjectedCopy(IHostPoint* place, IHostSpatialReference* reference);  // null: it stays

// The feature whose line runs next to the place, within the snapping tolerance; null: none does. People have
// snapping to edges off while they draw, and shouldn't have to switch it on for this.
com::Ref<IHostFeature> FeatureAt(ISurveyEditor* editor, IHostPoint* place);

}  // namespace linecraft
