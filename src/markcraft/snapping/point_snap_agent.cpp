/*
 * Moves a pointer position onto the nearest point that the added renderers draw. AddRenderer
 * collects the sources, and Snap answers from a cached square of points, which Fill and Read load
 * again only when stale_ is set. The class events set that flag, and so do a pointer that leaves
 * the square, another spatial reference, and FollowOthers when a source differs from what it was
 * at the last snap. A cached point names its source by its index in sources_, so the two lists
 * have to be cleared together.
 */
#include "markcraft/snapping/point_snap_agent.h"

#include "com/answer.h"
#include "com/events.h"
#include "com/module.h"
#include "common/layers/survey_layers.h"
#include "common/objects/others_mark.h"
#include "common/objects/survey_objects.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"

namespace markcraft {

HRESULT PointSnapAgent::FinalConstruct() {
  com::Ref<ISurveySnapAgentManager> manager;
  // Creation succeeds even without the manager; the agent is then just not registered.
  if (SUCCEEDED(com::CreateObject(CLSID_SurveySnapAgentManager, &manager))) manager->AddSnapAgent(this);
  return S_OK;
}

void PointSnapAgent::FinalRelease() {
  // The class events end here, before the agent leaves the manager.
  Clear();
  com::Ref<ISurveySnapAgentManager> manager;
  if (SUCCEEDED(com::CreateObject(CLSID_SurveySnapAgentManager, &manager))) manager->RemoveSnapAgent(this);
}

HRESULT PointSnapAgent::get_Name(BSTR* Name) { return com::CopyText(os::Text(IDS_SURVEY_POINTS), Name); }

// ---- what is shown

HRESULT PointSnapAgent::CanHandle(ISurveyRenderer* Renderer, VARIANT_BOOL* CanHandle) {
  return com::Answer(com::Query<IKVPointRenderer>(Renderer) ? VARIANT_TRUE : VARIANT_FALSE, CanHandle);
}

HRESULT PointSnapAgent::AddRenderer(ISurveyRenderer* Renderer) {
  const auto renderer = com::Query<IKVPointRenderer>(Renderer);
  if (!renderer) return E_INVALIDARG;
  return com::Guard([&] {
    for (const Source& known : sources_) {
      // A renderer added twice would have its points read twice and its events advised twice.
      if (com::SameObject(known.renderer, renderer)) return;
    }
    Source& added = sources_.emplace_back(Source{.renderer = renderer, .points = {}});
    stale_ = true;
    renderer->get_Class(0, added.points.Out());
    // Without a class the source stays in the list, but Read skips it and Clear has nothing to
    // unadvise.
    if (added.points) com::AdviseWeakly(added.points, Unknown(), ISurveyClassEvents::iid, &added.cookie);
  });
}

HRESULT PointSnapAgent::Clear() {
  for (Source& source : sources_) {
    // The cookies are lost with sources_, so this has to come before the list is cleared.
    if (source.points) com::Unadvise(source.points, ISurveyClassEvents::iid, &source.cookie);
  }
  sources_.clear();
  points_.clear();
  // Its half is -1 again, which covers no position, so the next snap sets up a new square of the
  // largest size.
  region_ = {};
  reference_.Reset();
  snapped_.Reset();
  stale_ = true;
  return S_OK;
}

HRESULT PointSnapAgent::OnDelete(ISurveyObject* Object) {
  stale_ = true;
  // An object that is gone mustn't be handed out as the snapped one.
  if (common::IsSameSurveyObject(Object, snapped_)) snapped_.Reset();
  return S_OK;
}

// ---- snapping

// Nobody tells what other programs store, what is edited, nor that a layer shows other points than before.
void PointSnapAgent::FollowOthers() {
  // The loop doesn't stop at the first change: each source has to remember its new state, or it
  // would make the points stale once more at the next snap.
  for (Source& source : sources_) {
    com::Ref<IHostWorkspace> workspace;
    com::Ref<ISurveyDataset> dataset;
    com::Ref<IEnumSurvey> surveys;
    com::String condition;
    VARIANT_BOOL referenced = VARIANT_TRUE;
    if (source.points) source.points->GetWorkspace(workspace.Out());
    source.renderer->get_SurveyDataset(dataset.Out());
    source.renderer->get_Surveys(surveys.Out());
    source.renderer->GetClassFilter(0, condition.Out(), &referenced);
    const int64_t mark = common::OthersMark(workspace);
    const bool isEdited = common::IsEdited(dataset);
    if (mark == source.othersMark && surveys == source.surveys && condition == source.condition &&
        isEdited == source.isEdited)
      continue;
    source.othersMark = mark;
    source.surveys = surveys;
    source.condition = condition;
    source.isEdited = isEdited;
    stale_ = true;
  }
}

HRESULT PointSnapAgent::Snap(IHostGeometry*, IHostPoint* Point, double Tolerance, VARIANT_BOOL* Snapped) {
  // Set first, so that each early return below reports no snap.
  if (Snapped) *Snapped = VARIANT_FALSE;
  if (!Point) return E_INVALIDARG;
  // Written as a negation so that a tolerance that is not a number ends here too.
  if (sources_.empty() || !(Tolerance > 0)) return S_OK;
  return com::Guard([&]() -> HRESULT {
    double x = 0, y = 0;
    com::Ref<IHostSpatialReference> reference;
    RETURN_IF_FAILED(Point->QueryCoords(&x, &y));
    Point->get_SpatialReference(reference.Out());
    if (!com::SameObject(reference, reference_) || !region_.Covers(x, y, Tolerance)) {
      reference_ = reference;
      // With a tolerance of 2 the first half is 100. If Fill has cut it to 25, the next square
      // gets 37.5.
      region_ = {x, y, NextHalf(region_.half, Tolerance)};
      stale_ = true;
    }
    FollowOthers();
    // The flag is cleared before Fill, not after it, because Read sets it again when a search
    // fails.
    if (std::exchange(stale_, false)) Fill(Tolerance);
    const SnapPoint* const nearest = NearestPoint(points_, x, y, Tolerance);
    com::Ref<ISurveyObject> object;
    // Only the ID is cached, so the object is fetched now. If it can't be had, the pointer stays
    // where it is and snapped_ keeps the former object.
    if (nearest) sources_[nearest->source].points->GetSurveyObject(nearest->id, object.Out());
    if (!object) return S_OK;
    snapped_ = object;
    if (Snapped) *Snapped = VARIANT_TRUE;
    return Point->PutCoords(nearest->x, nearest->y);
  });
}

// Where points are dense the region gets smaller, so that a move stays cheap.
void PointSnapAgent::Fill(double tolerance) {
  constexpr std::size_t kMost = 500;
  // With a tolerance of 2 and a half of 100 the limited reads try 100, 25 and 6.25. At 4, the
  // least half, the last read takes all points, however many there are.
  for (; region_.half > LeastHalf(tolerance); region_.half = SmallerHalf(region_.half, tolerance)) {
    if (Read(kMost)) return;
  }
  Read(SIZE_MAX);
}

bool PointSnapAgent::Read(std::size_t most) {
  points_.clear();
  com::Ref<IHostEnvelope> square;
  com::Ref<IGraphicsObjectFilter> filter;
  com::ThrowIfFailed(com::CreateObject(CLSID_HostEnvelope, &square));
  com::ThrowIfFailed(com::CreateObject(CLSID_GraphicsObjectFilter, &filter));
  square->PutCoords(region_.x - region_.half, region_.y - region_.half, region_.x + region_.half,
                    region_.y + region_.half);
  const auto area = square.As<IHostGeometry>();
  // The square and the output share the pointer's reference, so that distances can be compared
  // with the tolerance.
  area->put_SpatialReference(reference_);
  filter->putref_Geometry(area);
  filter->put_SpatialRel(hostRelationEnvelopeIntersects);
  filter->putref_OutputSpatialReference(reference_);
  for (std::size_t i = 0; i < sources_.size(); ++i) {
    com::Ref<IEnumSurveyObject> found;
    VARIANT_BOOL referenced = VARIANT_TRUE;
    com::String condition;
    if (!sources_[i].points) continue;
    sources_[i].renderer->GetClassFilter(0, condition.Out(), &referenced);
    filter->put_IncludeReferenced(referenced);
    HRESULT result = sources_[i].renderer->Search(0, filter, VARIANT_TRUE, nullptr, found.Out());
    // Next is called in the condition, so `continue` goes on to the next object. S_FALSE ends the
    // loop as a success; a failure stays in `result` for the check below.
    for (com::Ref<ISurveyObject> object;
         found && SUCCEEDED(result) && (result = found->Next(object.Out())) == S_OK && object;) {
      com::Ref<IHostGeometry> shape;
      SnapPoint point{.source = i, .isEdited = sources_[i].isEdited};
      const auto drawn = object.As<IGraphicsObject>();
      if (!drawn || FAILED(drawn->get_Geometry(shape.Out()))) continue;
      const auto place = shape.As<IHostPoint>();
      if (!place || FAILED(place->QueryCoords(&point.x, &point.y)) || FAILED(object->get_ID(&point.id)))
        continue;
      // Tested before the point is added: exactly `most` points are fine, and one more gives
      // false. What was read by then is incomplete, so the caller has to read again.
      if (points_.size() == most) return false;
      points_.push_back(point);
    }
    if (FAILED(result)) stale_ = true;  // the next move tries again
  }
  return true;
}

HRESULT PointSnapAgent::get_SnappedSurveyObject(ISurveyObject** SurveyObject) {
  return snapped_.CopyTo(SurveyObject);
}

// ---- storage: nothing but a mark

HRESULT PointSnapAgent::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_KVPointRendererSnapAgent, clsid);
}
HRESULT PointSnapAgent::Load(IStream* stream) {
  uint32_t mark = 0;
  // The value is read so that the stream stands behind it; nothing depends on it.
  return stream ? com::ReadValue(stream, &mark) : E_POINTER;
}
HRESULT PointSnapAgent::Save(IStream* stream, bool) {
  return stream ? com::WriteValue(stream, uint32_t{0x300}) : E_POINTER;
}

}  // namespace markcraft
