/*
 * Builds a polyline from the two ends of a StraightLine, start first. `made` is set only after
 * each step has succeeded, so a failure leaves it as the caller had it.
 */
#include "common/renderers/straight_line.h"

#include "com/module.h"

namespace common {

HRESULT NewPolyline(const StraightLine& line, com::Ref<IHostGeometry>* made) {
  com::Ref<IHostPointCollection> points;
  com::Ref<IHostPoint> point;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPolyline, &points));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &point));
  RETURN_IF_FAILED(point->PutCoords(line.x0, line.y0));
  RETURN_IF_FAILED(points->AddPoint(point));
  RETURN_IF_FAILED(point->PutCoords(line.x1, line.y1));
  RETURN_IF_FAILED(points->AddPoint(point));
  *made = points.As<IHostGeometry>();
  return S_OK;
}

}  // namespace common
