/*
 * Looks up an object's place and ID separately: without a place, or if it is no survey point, the
 * result is null, while a failed ID lookup still gives a vertex.
 */
#include "linecraft/tools/linked_vertex.h"

namespace linecraft {

com::Ref<IHostPoint> LinkedVertex(const common::SurveyPlane& plane, ISurveyObject* point) {
  int32_t id = 0;
  const auto its = com::Query<ISurveyPoint>(point);
  const auto place = plane.PositionOf(com::Query<IKVPoint>(point).get());
  if (!its || !place) return nullptr;
  const com::Ref<IHostPoint> vertex = plane.PointAt(*place);
  if (const auto ids = vertex.As<IHostVertexIdSwitch>(); ids && SUCCEEDED(its->get_UniqueID(&id))) {
    ids->SetVertexIdsOn(VARIANT_TRUE);
    vertex->put_ID(id);
  }
  return vertex;
}

}  // namespace linecraft
