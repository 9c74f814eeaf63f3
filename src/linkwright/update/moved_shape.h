#pragma once

#include "com/ref.h"
#include "common/points/survey_point_places.h"
#include "idl/host_geometry.h"

namespace linkwright {

// Changes positions in one reference by a transformation that is defined in another.
HRESULT NewTransformationThrough(IHostTransformation* transformation, IHostSpatialReference* defined,
                                 IHostSpatialReference* reference, com::Ref<IHostTransformation>* through);

// Changes positions by a transformation of such whose x is `ratio` times theirs.
com::Ref<IHostTransformation> NewTransformationOfStretched(IHostTransformation* transformation, double ratio);

// Moves a shape: first all of it by the transformation, then vertices that are linked onto their points, with
// those that lie on them; each may be null. Arcs stay arcs, and the number of vertices never changes.
HRESULT MoveShape(com::Ref<IHostGeometry>* shape, IHostTransformation* transformation,
                  const common::SurveyPointPlaces::Places* points);

}  // namespace linkwright
