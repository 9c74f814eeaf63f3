/*
 * Finds what lies near a point: the registered survey agents are asked in turn, and the host
 * editor's own snapping only if none of them hits. Before a search the agents get the renderers
 * that the map shows, unless neither these nor the count of registrations has changed since the
 * last time. The first hit ends the search. Objects are handed out as they are, their geometry as
 * a copy. Close clears the agents and lets go of their manager, which the next search creates
 * again.
 */
#include "survey_editor/snapping.h"

#include "com/module.h"
#include "common/map/snapping.h"
#include "host/editor/nearest_snap.h"
#include "idl/fieldstore.h"
#include "idl/host_clone.h"
#include "idl/host_display.h"
#include "idl/host_geometry.h"
#include "idl/host_rows.h"
#include "survey_editor/map_renderers.h"

namespace survey_editor {
namespace {

// The caller may change the copy without touching what the agent or the row holds. On failure
// `out` stays as it was, and SnapObject has set it to null.
void GiveCopy(IUnknown* geometry, IHostSpatialReference* reference, IUnknown** out) {
  const auto original = com::Query<IHostClone>(geometry);
  com::Ref<IHostClone> copy;
  if (!out || !original || FAILED(original->Clone(copy.Out()))) return;
  const auto projected = copy.As<IHostGeometry>();
  if (reference && projected) projected->Project(reference);
  copy.As<IUnknown>().CopyTo(out);
}

}  // namespace

// The agents outlive the document, whose data must not stay open.
void Snapping::Close() {
  if (manager_) {
    for (const auto& agent : static_cast<const SnapAgents*>(manager_.get())->agents()) agent->Clear();
  }
  Forget();
  manager_.Reset();
  // No manager has this count, so the next TellAgents goes through even if no renderer is visible.
  agentChanges_ = -1;
}

HRESULT Snapping::SnapObject(IHostPoint* Point, IUnknown** Object, IUnknown** Geometry,
                             VARIANT_BOOL* Snapped) {
  if (Object) *Object = nullptr;
  if (Geometry) *Geometry = nullptr;
  if (!Snapped) return E_POINTER;
  *Snapped = VARIANT_FALSE;
  if (!Point) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostScreenDisplay> display;
    if (host_->editor()) host_->editor()->get_Display(display.Out());
    const double tolerance = common::SnappingTolerance(host_->editor(), display);
    bool snapped = false;
    // Without a positive tolerance nothing can be near, which is an answer and no failure.
    if (tolerance <= 0) return S_OK;
    TellAgents();
    RETURN_IF_FAILED(SnapToSurvey(Point, tolerance, Object, Geometry, &snapped));
    if (!snapped) RETURN_IF_FAILED(SnapToFeatures(Point, tolerance, Object, Geometry, &snapped));
    *Snapped = snapped ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  });
}

// Agents keep what lies near the pointer and follow changes of rows by themselves, so they start anew only
// when other things are drawn.
void Snapping::TellAgents() {
  if (!manager_) com::CreateObject(CLSID_SurveySnapAgentManager, &manager_);
  if (!manager_) return;
  const auto* agents = static_cast<const SnapAgents*>(manager_.get());  // one object of this library
  std::vector<com::Ref<ISurveyRenderer>> visible = VisibleRenderers(host_->map());
  // Both have to match. An agent that registers while the map stays the same raises the count, say
  // from 2 to 3, and so gets its renderers, too.
  if (visible == known_ && agentChanges_ == agents->changes()) return;
  known_ = std::move(visible);
  agentChanges_ = agents->changes();
  for (const auto& agent : agents->agents()) {
    agent->Clear();
    for (const com::Ref<ISurveyRenderer>& renderer : known_) {
      VARIANT_BOOL handles = VARIANT_FALSE;
      if (SUCCEEDED(agent->CanHandle(renderer, &handles)) && handles) agent->AddRenderer(renderer);
    }
  }
}

HRESULT Snapping::SnapToSurvey(IHostPoint* point, double tolerance, IUnknown** object, IUnknown** geometry,
                               bool* snapped) {
  if (!manager_) return S_OK;
  for (const auto& borrowed : static_cast<const SnapAgents*>(manager_.get())->agents()) {
    // The list only borrows its agents, so a reference of our own keeps this one alive during the
    // calls.
    const com::Ref<ISurveySnapAgent> agent(borrowed.get());
    VARIANT_BOOL hit = VARIANT_FALSE;
    if (FAILED(agent->Snap(nullptr, point, tolerance, &hit)) || !hit) continue;
    *snapped = true;
    // Its object may be left over from an earlier snap, so only the agent that has just hit is asked.
    com::Ref<ISurveyObject> found;
    com::Ref<IHostGeometry> place;
    com::Ref<IHostSpatialReference> reference;
    // The agent has hit, so the point counts as snapped even if no object can be named, and the
    // host's agents aren't asked.
    if (FAILED(agent->get_SnappedSurveyObject(found.Out())) || !found) return S_OK;
    if (object) found.CopyTo(object);
    // The copy is handed over in the coordinates of the caller's point.
    point->get_SpatialReference(reference.Out());
    if (const auto drawn = found.As<IGraphicsObject>();
        drawn && SUCCEEDED(drawn->get_Geometry(place.Out()))) {
      GiveCopy(place, reference, geometry);
    }
    return S_OK;
  }
  return S_OK;
}

HRESULT Snapping::SnapToFeatures(IHostPoint* point, double tolerance, IUnknown** object, IUnknown** geometry,
                                 bool* snapped) {
  com::Ref<IHostFeature> feature;
  com::Ref<IHostGeometry> place;
  const auto agent = host::SnapToNearest(com::Query<IHostEditorSnapping>(host_->editor()), point, tolerance);
  if (!agent) return S_OK;
  *snapped = true;
  const auto features = agent.As<IHostFeatureSnapAgent>();
  // An agent that can't name a feature still counts as a hit, without object and geometry.
  if (!features || FAILED(features->get_Hit(feature.Out(), place.Out()))) return S_OK;
  if (object) feature.As<IUnknown>().CopyTo(object);
  GiveCopy(place, nullptr, geometry);
  return S_OK;
}

}  // namespace survey_editor
