#pragma once

#include "common/constructions/survey_plane.h"

namespace linecraft {

// At the point's place, in the plane's reference, with the ID that makes a feature's vertex follow the point.
// Null: it has no place.
com::Ref<IHostPoint> LinkedVertex(const common::SurveyPlane& plane, ISurveyObject* point);

}  // namespace linecraft
