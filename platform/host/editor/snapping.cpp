/*
 * Moves points onto features near them. A FeatureSnapAgent searches one layer for either vertices
 * or edges and remembers what it hit, while Snapping holds the list of agents, their switches and
 * the tolerance. SnapPoint turns the tolerance into map units and hands this object to
 * SnapToNearest, which fetches the agents by count and index and so meets just those that are on.
 * Follow has to be told when the layers change, since agents hold on to their layer and its class.
 */
#include "host/editor/snapping.h"

#include <algorithm>
#include <cmath>

#include "com/answer.h"
#include "com/categories.h"
#include "com/module.h"
#include "host/editor/nearest_part.h"
#include "host/editor/nearest_snap.h"
#include "idl/host_rows.h"

namespace host {

namespace {

HRESULT PutBool(bool value, VARIANT_BOOL* out) {
  if (out) *out = value ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

// The vertex or segment that was hit; of a point the point itself.
com::Ref<IHostGeometry> HitPart(IHostGeometry* shape, int32_t part, int32_t index, HostSnapHit kind) {
  com::Ref<IHostGeometry> path;
  com::Ref<IHostPoint> point;
  com::Ref<IHostSegment> segment;
  const auto parts = com::Query<IHostGeometryCollection>(shape);
  // A point is no collection of parts, so it is answered whole.
  if (!parts || FAILED(parts->get_Geometry(part, path.Out()))) return shape;
  if (kind == hostSnapEdge) {
    const auto curve = path.As<IHostCurve>();
    if (curve && SUCCEEDED(curve->get_Segment(index, segment.Out()))) return segment;
    // Without a segment of that index the whole path has to do.
    return path;
  }
  auto points = path.As<IHostPointCollection>();
  if (!points) points = com::Query<IHostPointCollection>(shape);  // a multipoint, whose parts are points
  if (points && SUCCEEDED(points->get_Point(index, point.Out()))) return point;
  return path;
}

}  // namespace

// ---- features

HRESULT FeatureSnapAgent::FinalConstruct(FeatureLayer layer, HostSnapHit kind) {
  layer_ = std::move(layer);
  kind_ = kind;
  return S_OK;
}

// The class is compared too: a layer that got other data needs a new agent, as the old one would
// go on searching the former class.
bool FeatureSnapAgent::Serves(const FeatureLayer& layer, HostSnapHit kind) const {
  return kind == kind_ && com::SameObject(layer.layer, layer_.layer) &&
         com::SameObject(layer.featureClass, layer_.featureClass);
}

HRESULT FeatureSnapAgent::get_Name(BSTR* Name) {
  com::String layer;
  if (const auto face = layer_.layer.As<IHostLayer>()) face->get_Name(layer.Out());
  return com::CopyText(layer.str() + (kind_ == hostSnapVertex ? u": vertices" : u": edges"), Name);
}

HRESULT FeatureSnapAgent::Snap(IHostGeometry* Geometry, IHostPoint* Point, double Tolerance,
                               VARIANT_BOOL* Snapped) {
  // The last hit is forgotten before anything can fail, so get_Hit never tells of an earlier snap
  // after a miss.
  PutBool(false, Snapped);
  feature_.Reset();
  geometry_.Reset();
  if (!Point) return E_INVALIDARG;
  // Written this way round, the test also turns away a tolerance that is not a number. Zero comes
  // from ToleranceInMapUnits when there is no picture.
  if (!(Tolerance > 0) || !IsVisible(layer_)) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostEnvelope> box;
    com::Ref<IHostSpatialFilter> filter;
    com::Ref<IHostFeatureCursor> cursor;
    com::String shapeField;
    RETURN_IF_FAILED(Point->get_Envelope(box.Out()));
    RETURN_IF_FAILED(box->Expand(Tolerance, Tolerance, VARIANT_FALSE));
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialFilter, &filter));
    RETURN_IF_FAILED(filter->putref_Geometry(box));
    // This is a coarse choice by boxes: with a tolerance of 2 a corner of the box is about 2.83
    // away. The loop therefore measures each distance again.
    RETURN_IF_FAILED(filter->put_SpatialRel(hostRelationEnvelopeIntersects));
    RETURN_IF_FAILED(layer_.featureClass->get_ShapeFieldName(shapeField.Out()));
    RETURN_IF_FAILED(filter->put_GeometryField(shapeField.get()));
    // `feature_` keeps one of these past the loop, so the cursor must not fill the same row anew
    // for the next feature.
    RETURN_IF_FAILED(layer_.featureClass->Search(filter, VARIANT_FALSE, cursor.Out()));

    std::optional<NearestPart> best;
    for (com::Ref<IHostFeature> feature; cursor->NextFeature(feature.Out()) == S_OK && feature;) {
      com::Ref<IHostGeometry> shape;
      if (FAILED(feature->get_ShapeCopy(shape.Out())) || !shape) continue;
      // The cast needs both enumerations to give vertices and edges the same values.
      const auto nearest = FindNearestPart(shape, static_cast<HostHitPart>(kind_), Point);
      // Just at the tolerance still counts. Of two features equally near, the first one found
      // stays.
      if (!nearest || nearest->distance > Tolerance || (best && nearest->distance >= best->distance))
        continue;
      best = nearest;
      feature_ = feature;
      geometry_ = HitPart(shape, nearest->part, nearest->index, kind_);
    }
    if (!best) return S_OK;
    double x = 0, y = 0;
    RETURN_IF_FAILED(best->point->QueryCoords(&x, &y));
    // Moved after the loop, since all distances are measured from where the point was. On a miss
    // it stays there.
    RETURN_IF_FAILED(Point->PutCoords(x, y));
    return PutBool(true, Snapped);
  });
}

HRESULT FeatureSnapAgent::get_Hit(IHostFeature** Feature, IHostGeometry** Geometry) {
  RETURN_IF_FAILED(feature_.CopyTo(Feature));
  return Geometry ? geometry_.CopyTo(Geometry) : S_OK;
}

// ---- all agents

void Snapping::Follow(const std::vector<FeatureLayer>& layers) {
  // The new list has the order of the layers, vertices before edges, and the agents of servers
  // last. That order matters: SnapToNearest keeps the earlier of two equal hits.
  std::vector<Agent> now;
  for (const FeatureLayer& layer : layers) {
    for (const HostSnapHit kind : {hostSnapVertex, hostSnapEdge}) {
      const auto known = std::find_if(agents_.begin(), agents_.end(), [&](const Agent& agent) {
        const auto* own = dynamic_cast<FeatureSnapAgent*>(agent.agent.get());
        return own && own->Serves(layer, kind);
      });
      if (known != agents_.end()) {
        // Copied with its switch, which is how a choice outlasts a change of layers.
        now.push_back(*known);
      } else {
        now.push_back({com::Make<FeatureSnapAgent>(layer, kind), kind == hostSnapVertex});
      }
    }
  }
  // Agents of layers that are no longer listed are not taken over and go with the old list.
  for (const Agent& agent : agents_) {
    if (!dynamic_cast<FeatureSnapAgent*>(agent.agent.get())) now.push_back(agent);
  }
  // Switches need no comparing, as known agents bring theirs along.
  auto same = [](const Agent& a, const Agent& b) { return a.agent == b.agent; };
  const bool changed = !std::equal(now.begin(), now.end(), agents_.begin(), agents_.end(), same);
  agents_ = std::move(now);
  // Told after the new list is in place, since a listener may read agents().
  if (changed) changed_();
}

// Appends without looking for those already there, so a second call would add them twice. A class
// that can't be created is left out.
void Snapping::AddServers() {
  for (const CLSID& clsid : com::ClassesOf(CATID_HostSnapAgents)) {
    com::Ref<IHostSnapAgent> agent;
    if (SUCCEEDED(com::CreateObject(clsid, &agent))) agents_.push_back({agent, true});
  }
}

// Lets go of the agents, and with them of the layers and classes they hold.
void Snapping::Close() { agents_.clear(); }

// The index counts all agents, also those that are off, unlike the one of get_SnapAgent.
void Snapping::Switch(std::size_t index, bool on) {
  if (index >= agents_.size() || agents_[index].on == on) return;
  agents_[index].on = on;
  changed_();
}

double Snapping::ToleranceInMapUnits() const {
  if (units_ == hostSnapMapUnits) return tolerance_;
  const com::Ref<IHostMapView> view = view_();
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostEnvelope> bounds;
  HostDeviceRect frame{};
  double width = 0;
  // A frame without width would divide by zero below.
  if (!view || FAILED(view->get_ScreenDisplay(display.Out())) || !display ||
      FAILED(display->get_DisplayTransformation(transformation.Out())) || !transformation ||
      FAILED(transformation->get_DeviceFrame(&frame)) || frame.right <= frame.left ||
      FAILED(transformation->get_VisibleBounds(bounds.Out())) || !bounds || FAILED(bounds->get_Width(&width)))
    return 0;
  // 10 pixels in a frame 800 wide that shows 2000 map units make 10 * 2000 / 800 = 25.
  return tolerance_ * width / (frame.right - frame.left);
}

HRESULT Snapping::SnapPoint(IHostPoint* Point, VARIANT_BOOL* Snapped) {
  PutBool(false, Snapped);
  if (!Point) return E_INVALIDARG;
  return PutBool(static_cast<bool>(SnapToNearest(this, Point, ToleranceInMapUnits())), Snapped);
}

HRESULT Snapping::get_SnapToleranceUnits(HostSnapToleranceUnits* Units) { return com::Answer(units_, Units); }
HRESULT Snapping::get_SnapTolerance(double* Tolerance) { return com::Answer(tolerance_, Tolerance); }

HRESULT Snapping::put_SnapToleranceUnits(HostSnapToleranceUnits Units) {
  if (Units != hostSnapPixels && Units != hostSnapMapUnits) return E_INVALIDARG;
  // The number is not converted: a tolerance of 10 pixels becomes one of 10 map units.
  if (std::exchange(units_, Units) != Units) changed_();
  return S_OK;
}

HRESULT Snapping::put_SnapTolerance(double Tolerance) {
  // Infinity and what is not a number are refused; zero is allowed and keeps feature agents from
  // snapping.
  if (!std::isfinite(Tolerance) || Tolerance < 0) return E_INVALIDARG;
  if (std::exchange(tolerance_, Tolerance) != Tolerance) changed_();
  return S_OK;
}

// Only agents that are on.
HRESULT Snapping::get_SnapAgentCount(int32_t* Count) {
  if (!Count) return E_POINTER;
  *Count = static_cast<int32_t>(
      std::count_if(agents_.begin(), agents_.end(), [](const Agent& a) { return a.on; }));
  return S_OK;
}

HRESULT Snapping::get_SnapAgent(int32_t Index, IHostSnapAgent** Agent) {
  if (!Agent) return E_POINTER;
  *Agent = nullptr;
  for (const auto& agent : agents_) {
    // The index is counted down at agents that are on and at no others: with on, off, on, index 1
    // gives the third. Past the last one the loop ends in E_INVALIDARG.
    if (agent.on && Index-- == 0) return agent.agent.CopyTo(Agent);
  }
  return E_INVALIDARG;
}

}  // namespace host
