// Survey objects by their IDs, with what they are related to, read in one search instead of one for each.
#pragma once

#include <set>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace stationwork {

struct RelatedPair {
  com::Ref<ISurveyObject> object, part;
  int32_t id = -1;  // of the object
  int32_t role = -1;
  bool active = true;
};

// As stored. The class is that of the neighbour's dataset with this extension. Failures are thrown.
std::vector<RelatedPair> FindRelated(ISurveyObject* neighbour, voskSurveyObjectType type,
                                     const CLSID& extension, const std::set<int32_t>& ids,
                                     voskSurveyObjectType partType);

// A point's coordinate, with what decides whether a computation may use it.
struct CoordinateOfPoint {
  com::Ref<ISurveyObject> coordinate;
  int32_t point = -1;
  bool isCurrent = false;  // in its survey
  int32_t survey = -1;
  int32_t owner = -1, ownerClass = -1;  // the computation that made it
  int32_t creationRole = -1;            // -2: the mean of others
};
std::vector<CoordinateOfPoint> FindCoordinates(ISurveyObject* neighbour, const std::set<int32_t>& points);

// Deletes coordinates of the computation and brings their points in order: each gets another current one and
// moves there. A point without any keeps its place.
struct PointCoordinate {
  com::Ref<ISurveyObject> point, coordinate;
};
HRESULT DeleteCoordinates(ISurveyObject* computation, const std::vector<PointCoordinate>& coordinates);

}  // namespace stationwork
