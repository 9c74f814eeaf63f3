#pragma once

#include <cmath>

#include "com/ref.h"
#include "common/points/survey_point_places.h"
#include "idl/host_geometry.h"

namespace linkwright {

// Changes positions in one reference by a transformation that is defined in another.
HRESULT NewTransformationThrough(IHostTransformation* transformation, IHostSpatialReference* defined,
                                 IHostSpatialReference* reference, com::Ref<IHostTransformation>* through);

// Longitudes measured as latitudes are, without the gap at the date line.
struct Longitudes {
  double ratio = 1;           // how long a degree of longitude is to one of latitude
  double near = 0, turn = 0;  // counted on from one of them; the whole circle
  double least = 0;           // where their reference begins to count

  double Stretch(double x) const { return (near + std::remainder(x - near, turn)) * ratio; }
  double Return(double x) const {
    x /= ratio;
    return x < least ? x + turn : x > least + turn ? x - turn : x;
  }
};

// Changes longitudes and latitudes by a transformation of stretched ones.
com::Ref<IHostTransformation> NewTransformationOfStretched(IHostTransformation* transformation,
                                                           const Longitudes& longitudes);

// Moves a shape: first all of it by the transformation, then vertices that are linked onto their points, with
// those that lie on them; each may be null. Arcs stay arcs, and the number of vertices never changes.
HRESULT MoveShape(com::Ref<IHostGeometry>* shape, IHostTransformation* transformation,
                  const common::SurveyPointPlaces::Places* points);

}  // namespace linkwright
