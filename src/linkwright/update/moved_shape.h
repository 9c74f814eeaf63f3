#pragma once

#include "com/ref.h"
#include "common/points/survey_point_places.h"
#include "idl/host_geometry.h"

namespace linkwright {

// Changes positions in one reference by a transformation that is defined in another. What it leaves alone
// stays exactly where it is, though the way to another datum and back ends a millimetre beside.
HRESULT NewTransformationThrough(IHostTransformation* transformation, IHostSpatialReference* defined,
                                 IHostSpatialReference* reference, com::Ref<IHostTransformation>* through);

// Moves a shape: first all of it by the transformation, then vertices that are linked onto their points, with
// those that lie on them; each may be null. Arcs stay arcs, and the number of vertices never changes.
HRESULT MoveShape(com::Ref<IHostGeometry>* shape, IHostTransformation* transformation,
                  const common::SurveyPointPlaces::Places* points);

}  // namespace linkwright
