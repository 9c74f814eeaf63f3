// Where survey points are drawn, and where their coordinates put them. In a shared workspace that may differ:
// who stores his own coordinate of a point leaves it where it is while a colleague has locked its project.
#pragma once

#include <functional>
#include <vector>

#include "com/ref.h"
#include "common/values/weighted_mean.h"
#include "idl/fieldstore.h"
#include "idl/survey_engine.h"

namespace common {

struct RelatedCoordinate {
  com::Ref<ISurveyObject> coordinate;
  int32_t role = -1;
  bool active = false;

  bool IsCurrent() const;
};
using RelatedCoordinates = std::vector<RelatedCoordinate>;

RelatedCoordinates CoordinatesOf(ISurveyPoint* point);
// Calls visit(point, its coordinates) for the points that the filter leaves.
HRESULT ForEachPoint(ISurveyClass* points, ISurveyObjectFilter* among, bool onlyCurrent,
                     const std::function<void(ISurveyPoint*, const RelatedCoordinates&)>& visit);

// Its place, and the mean of those that count on the map, in the point's reference. False: they can't be
// compared.
bool ReadDrawn(ISurveyCoordinate* point, const RelatedCoordinates& coordinates, CoordinateValues* drawn,
               CoordinateValues* mean);
// Whether these differ.
bool IsDrawnElsewhere(ISurveyPoint* point, const RelatedCoordinates& coordinates);

}  // namespace common
