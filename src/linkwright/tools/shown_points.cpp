/*
 * Searches the content that the map shows for the survey point nearest to a place, within a
 * radius, and lets points of edited datasets win over all nearer ones that aren't edited.
 */
#include "linkwright/tools/shown_points.h"

#include <algorithm>
#include <cmath>

#include "com/module.h"
#include "common/points/points_near.h"

namespace linkwright {

using com::Ref;

ShownPoint NearestPoint(IHostMap* map, common::EditedSurveys* surveys, IHostPoint* place, double radius) {
  ShownPoint nearest;
  Ref<IHostSpatialReference> reference;
  double x = 0, y = 0, least = 0;
  if (FAILED(place->QueryCoords(&x, &y)) || FAILED(place->get_SpatialReference(reference.Out()))) return {};
  for (const common::ShownContent& content : common::ShownContentOf(map)) {
    const bool isEdited = std::ranges::any_of(surveys->datasets(), [&](ISurveyDataset* dataset) {
      return com::SameObject(dataset, content.dataset);
    });
    std::vector<common::PointNear> near;
    common::FindShownPointsNear(content, reference, x, y, radius, radius, &near);
    for (const common::PointNear& point : near) {
      const double distance = std::hypot(point.x - x, point.y - y);
      // Taking off the radius puts edited points at 0 or below. With a radius of 10, an edited
      // point at distance 9 ranks -1 and beats an unedited one at 1.
      const double rank = distance - (isEdited ? radius : 0);
      if (distance > radius || (nearest.dataset && rank >= least)) continue;
      least = rank;
      nearest = {point.id, content.dataset, isEdited};
    }
  }
  return nearest;
}

}  // namespace linkwright
