/*
 * Finds the feature whose line runs nearest to a place, and the segment of a line that lies
 * nearest to a point. FeatureAt gathers candidates layer by layer, and DistanceTo measures each of
 * them through SegmentsOf and FindNearest. Points are brought into the reference of the segments
 * by ProjectedCopy, and the result is brought back, so that features in different references can
 * be compared. Nothing is kept between calls.
 */
#include "linecraft/stationing/feature_lines.h"

#include "com/module.h"
#include "common/constructions/constructions.h"
#include "common/editing/feature_vertices.h"
#include "common/layers/feature_layers.h"
#include "common/map/map_document.h"
#include "common/map/snapping.h"
#include "common/tool_forms/sketch_vertices.h"
#include "idl/host_clone.h"

namespace linecraft {

std::vector<com::Ref<IHostSegment>> SegmentsOf(IHostGeometry* shape) {
  std::vector<com::Ref<IHostSegment>> segments;
  com::Ref<IHostSegmentEnumerator> all;
  // A shape that isn't a curve gives an empty list, as does one whose segments can't be listed.
  const auto curve = com::Query<IHostCurve>(shape);
  if (!curve || FAILED(curve->Segments(all.Out()))) return segments;
  for (com::Ref<IHostSegment> segment; all->Next(segment.Out(), nullptr, nullptr) == S_OK && segment;)
    segments.push_back(segment);
  return segments;
}

std::optional<NearestPlace> FindNearest(std::span<const com::Ref<IHostSegment>> segments, IHostPoint* to) {
  std::optional<NearestPlace> found;
  for (std::size_t i = 0; i < segments.size(); ++i) {
    // Each segment is measured in a line of its own, because the query on a whole line doesn't
    // tell which segment was hit. One that fails is passed over.
    com::Ref<IHostPolyline> line;
    com::Ref<IHostPoint> nearest;
    double along = 0, away = 0;
    VARIANT_BOOL right = VARIANT_FALSE;
    if (FAILED(com::CreateObject(CLSID_HostPolyline, &line)) ||
        FAILED(com::CreateObject(CLSID_HostPoint, &nearest)) ||
        FAILED(line.As<IHostCurve>()->AddSegment(segments[i])) ||
        FAILED(
            line->QueryPointAndDistance(hostNoExtension, to, VARIANT_FALSE, nearest, &along, &away, &right)))
      continue;
    // Of two segments equally near, the first stays.
    if (!found || away < found->away) found = {i, away, nearest};
  }
  return found;
}

com::Ref<IHostPoint> ProjectedCopy(IHostPoint* place, IHostSpatialReference* reference) {
  com::Ref<IHostClone> copy;
  // Project changes a point in place, so the caller's point is cloned first.
  if (FAILED(com::Query<IHostClone>(place)->Clone(copy.Out()))) return nullptr;
  const auto projected = copy.As<IHostPoint>();
  if (reference) projected->Project(reference);
  return projected;
}

namespace {

// In the unit of the place.
std::optional<double> DistanceTo(IHostFeature* feature, IHostPoint* place) {
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostSpatialReference> own, reference;
  common::Vec from, to;
  if (FAILED(feature->get_ShapeCopy(shape.Out())) || !shape) return {};
  shape->get_SpatialReference(own.Out());
  place->get_SpatialReference(reference.Out());
  const auto nearest = FindNearest(SegmentsOf(shape), ProjectedCopy(place, own));
  if (!nearest) return {};
  // The found point is newly created, and Project has to know which reference its coordinates are
  // in.
  nearest->place->put_SpatialReference(own);
  const com::Ref<IHostPoint> there = ProjectedCopy(nearest->place, own ? reference.get() : nullptr);
  place->QueryCoords(&from.x, &from.y);
  there->QueryCoords(&to.x, &to.y);
  return common::Distance(from, to);
}

}  // namespace

com::Ref<IHostFeature> FeatureAt(ISurveyEditor* editor, IHostPoint* place) {
  com::Ref<IHostApplication> application;
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostFeature> found;
  const auto host = common::FindEditSketch(editor).As<IHostEditor>();
  if (!host || !place || FAILED(editor->get_Parent(application.Out())) ||
      FAILED(host->get_Display(display.Out())))
    return nullptr;
  const double tolerance = common::SnappingTolerance(host, display);
  double nearest = tolerance;
  for (const auto& layer : common::VisibleFeatureLayers(common::FocusMapOf(application))) {
    std::vector<com::Ref<IHostFeature>> features;
    common::FindFeatures(layer, place, tolerance, &features);
    for (const com::Ref<IHostFeature>& feature : features) {
      const auto away = DistanceTo(feature, place);
      // At a tolerance of 5, a first feature exactly 5 away is taken; a second at 5 is not, and
      // one at 3 replaces the first.
      if (!away || *away > nearest || (found && *away == nearest)) continue;
      nearest = *away;
      found = feature;
    }
  }
  return found;
}

}  // namespace linecraft
