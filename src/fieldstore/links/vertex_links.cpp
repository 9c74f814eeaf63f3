/*
 * Removes links by setting the IDs of vertices to 0 in a copy of the feature's shape, then puts
 * the copy back and stores the feature in one edit. All vertices are changed before the edit
 * begins, so a failure among them leaves the feature as it was.
 */
#include "fieldstore/links/vertex_links.h"

#include "com/ref.h"
#include "com/result.h"
#include "common/edit_bracket.h"
#include "idl/host_geometry.h"

namespace {

HRESULT Unlink(IHostGeometry* shape, int32_t vertex) {
  // A shape that is a single point carries the ID itself; the vertex number isn't looked at.
  if (const auto single = com::Query<IHostPoint>(shape)) return single->put_ID(0);
  const auto points = com::Query<IHostPointCollection>(shape);
  if (!points) return E_FAIL;
  com::Ref<IHostPoint> point;
  RETURN_IF_FAILED(points->get_Point(vertex, point.Out()));
  RETURN_IF_FAILED(point->put_ID(0));
  // The ID was set on the point that get_Point gave; this writes it back into the shape.
  return points->UpdatePoint(vertex, point);
}

}  // namespace

HRESULT UnlinkVertices(IHostWorkspace* workspace, IHostFeature* feature, std::span<const int32_t> vertices) {
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
  const auto ids = shape.As<IHostVertexIdSwitch>();
  if (!ids) return E_FAIL;
  RETURN_IF_FAILED(ids->SetVertexIdsOn(VARIANT_TRUE));
  for (const int32_t vertex : vertices) RETURN_IF_FAILED(Unlink(shape, vertex));

  const auto edit = com::Query<IHostWorkspaceEdit>(workspace);
  common::EditBracket bracket;
  RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
  // From here to EndWorkspaceEdit nothing may return early: the bracket is open, and the end needs
  // the result, good or bad.
  HRESULT result = feature->putref_Shape(shape);
  if (SUCCEEDED(result)) result = feature->Store();
  return common::EndWorkspaceEdit(edit, bracket, result);
}
