/*
 * Runs the interactive merge of two survey points. A click comes from the map through OnMouseDown
 * or from the window of doubled points through WindowEvents, is snapped to a point and ends in
 * Pick, which keeps the first point in from_ and hands the second to Merge. Merge asks MayMerge,
 * lets PointMerge do the work and goes back to the state without a picked point through LetGo. The
 * figures that draw the line exist from OnClick to Deactivate, while editor events can come at
 * other times too, so figures_ has to be tested before use.
 */
#include "markcraft/merge/merge_tool.h"

#include <algorithm>
#include <cmath>

#include "com/answer.h"
#include "com/errors.h"
#include "com/events.h"
#include "common/editing/editor_operation.h"
#include "common/editing/show_in_explorer.h"
#include "common/map/ground_measure.h"
#include "common/map/snapping.h"
#include "common/message_box.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_classes.h"
#include "common/points/points_near.h"
#include "markcraft/commands/command_texts.h"
#include "markcraft/doubles/neighbour_search.h"
#include "markcraft/merge/point_merge.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "ui/dialogs/dialog.h"
#include "ui/drawing/gdi.h"

namespace markcraft {

namespace {

constexpr VARTYPE kRecorded[] = {VT_R8, VT_R4, VT_I4, VT_I2, VT_BSTR, VT_NULL, VT_DATE};

std::u16string NameOf(ISurveyPoint* point) {
  com::String name;
  const auto named = com::Query<IKVPoint>(point);
  if (named) named->get_Name(name.Out());
  return name.str();
}

std::u16string NameOf(IHostDataset* dataset) {
  com::String name;
  if (dataset) dataset->GetName(name.Out());
  return name.str();
}

// "101 (Village - Main Street)"
std::u16string Describe(ISurveyPoint* point) {
  com::Ref<ISurvey> survey;
  point->get_Survey(survey.Out());
  return NameOf(point) + u" (" + NameOf(common::DatasetOf(point)) + u" - " + NameOf(survey) + u")";
}

void Refuse(int text, ISurveyPoint* from, ISurveyPoint* to) {
  ui::MessageBox(0, os::Text(text) + u"\n\n" + Describe(from) + u'\n' + Describe(to),
                 os::Text(IDS_MERGE_REFUSED), ui::MB_OK | ui::MB_ICONERROR);
}

// With the reason that is known.
void TellFailure(const std::u16string& points) {
  common::ShowErrorInfoMessageBox(os::ModuleResources(), os::Text(IDS_MERGE_FAILED) + u"\n\n" + points,
                                  IDS_MERGE_TOOL, true);
}

}  // namespace

MergeTool::MergeTool() : Command(kMergeTexts) {}

void MergeTool::FinalRelease() {
  com::Unadvise(parts_.host, IHostEditorEvents::iid, &editorCookie_);
  com::Unadvise(doubles_, IPointInToleranceConflictWindowEvents::iid, &windowCookie_);
}

// ---- the command

HRESULT MergeTool::get_Enabled(VARIANT_BOOL* Enabled) {
  // Starts as not editing, so that a state that can't be read leaves the tool disabled. The host
  // is tested first, because the rest is reached through what OnCreate found.
  voskSurveyEditState state = voskSurveyStateNotEditing;
  const bool enabled = parts_.host && parts_.IsTargetEditable() &&
                       SUCCEEDED(parts_.surveys->get_EditState(&state)) && state == voskSurveyStateEditing;
  return com::Answer(enabled, Enabled);
}

HRESULT MergeTool::OnCreate(IUnknown* Hook) {
  RETURN_IF_FAILED(parts_.Find(Hook));
  doubles_ =
      parts_.Extension<ISurveyPointInToleranceCommandExtension>(CLSID_SurveyPointInToleranceCommandExtension);
  return parts_.host ? com::AdviseWeakly(parts_.host, Unknown(), IHostEditorEvents::iid, &editorCookie_)
                     : S_OK;
}

HRESULT MergeTool::OnClick() {
  com::Ref<IHostScreenDisplay> display;
  if (!parts_.host) return E_FAIL;
  from_.Reset();
  listeners_ = parts_.Extension<ISurveyPointMergeToolExtension>(CLSID_SurveyPointMergeToolExtension);
  RETURN_IF_FAILED(parts_.host->get_Display(display.Out()));
  if (!display) return E_FAIL;
  // The figures have to be there before OpenWindow, which does nothing without them.
  figures_.emplace(parts_.host, common::NewBandSymbol());
  RETURN_IF_FAILED(figures_->Add(display));
  if (!doubles_) return S_OK;
  // A cookie that isn't 0 means that the subscription stands; a second OnClick without Deactivate
  // would otherwise subscribe twice.
  if (!windowCookie_) {
    RETURN_IF_FAILED(
        com::AdviseWeakly(doubles_, Unknown(), IPointInToleranceConflictWindowEvents::iid, &windowCookie_));
  }
  return OpenWindow();
}

// Called by OnClick for a window that is open already and by OnWindowCreated for one that comes
// later. Having no window, or a hidden one, is a normal state and gives S_OK.
HRESULT MergeTool::OpenWindow() {
  com::Ref<IPointInToleranceCommandDlg> window;
  VARIANT_BOOL visible = VARIANT_FALSE;
  const com::ExpectedFailure noConflicts;
  if (!figures_ || FAILED(doubles_->get_PointInToleranceConflictDlg(window.Out())) || !window) return S_OK;
  if (FAILED(window->get_IsVisible(&visible)) || !visible) return S_OK;
  if (FAILED(window->get_ScreenDisplay(window_.Out())) || !window_) return S_OK;
  return figures_->Add(window_);
}

void MergeTool::CloseWindow() {
  if (figures_ && window_) figures_->Remove(window_);
  window_.Reset();
}

HRESULT MergeTool::Deactivate(VARIANT_BOOL* Complete) {
  // LetGo comes first, because it stops the line through figures_, which the next line destroys.
  LetGo();
  figures_.reset();
  window_.Reset();
  com::Unadvise(doubles_, IPointInToleranceConflictWindowEvents::iid, &windowCookie_);
  return com::Answer(VARIANT_TRUE, Complete);
}

void MergeTool::RefreshWindow() const {
  com::Ref<IPointInToleranceCommandDlg> window;
  const com::ExpectedFailure closed;
  if (doubles_ && SUCCEEDED(doubles_->get_PointInToleranceConflictDlg(window.Out())) && window)
    window->Refresh();
}

// The way back to the state in which the next click picks the first point. Editor events such as
// an undo reach it while the tool isn't current, hence the test of figures_.
void MergeTool::LetGo() {
  from_.Reset();
  if (figures_) figures_->StopLine();
}

// What was merged last is kept for others, and would keep its dataset open.
HRESULT MergeTool::OnStopEditing(VARIANT_BOOL) {
  LetGo();
  if (const auto record = listeners_.As<ISurveyPointMergeToolData>()) record->ClearMergedCoordinates();
  return S_OK;
}

// The explorer may have deleted it since it was picked.
void MergeTool::CheckPicked() {
  if (from_ && common::GetSurveyObjectPersistState(from_) == common::PersistState::kDeleted) LetGo();
}

// ---- mouse and keys

HRESULT MergeTool::get_Cursor(uint32_t* Cursor) {
  return com::Answer(ui::LoadSystemCursor(ui::IDC_CROSS), Cursor);
}

HRESULT MergeTool::OnMouseMove(int32_t, int32_t, int32_t, int32_t) {
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> place;
    CheckPicked();
    RETURN_IF_FAILED(common::GetSnappedPointer(parts_.surveys, &place));
    if (figures_) figures_->MoveTo(place);
    return S_OK;
  });
}

// Pick gets no dot here, so a second click on the same point is resolved by OtherAtSamePlace. That
// search throws on failure, which is why Pick runs inside Guard.
HRESULT MergeTool::OnMouseDown(int32_t Button, int32_t, int32_t, int32_t) {
  if (Button != 1) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> place;
    com::Ref<ISurveyObject> object;
    RETURN_IF_FAILED(common::GetSnappedPointer(parts_.surveys, &place, &object));
    Pick(object);
    return S_OK;
  });
}

HRESULT MergeTool::OnKeyDown(int32_t KeyCode, int32_t) {
  if (KeyCode == ui::VK_ESCAPE) LetGo();
  return S_OK;
}

HRESULT MergeTool::get_Waits(VARIANT_BOOL* Waits) { return com::Answer(from_ != nullptr, Waits); }

HRESULT MergeTool::Refresh(uint32_t) {
  if (figures_) figures_->Redraw();
  return S_OK;
}

// The counterpart of GetSnappedPointer for the window. The pixel becomes a map place, which is
// then moved onto the nearest shown point within the snapping tolerance. With no such point the
// result is still S_OK: the place stays under the pointer and no object is set.
HRESULT MergeTool::SnapInWindow(int32_t x, int32_t y, com::Ref<IHostPoint>* place,
                                com::Ref<ISurveyObject>* object) const {
  *place = common::PlaceOnMap(window_, x, y);
  if (!*place) return E_UNEXPECTED;
  const common::ShownPoint nearest =
      common::NearestShownPoint(parts_.Map(), *place, common::SnappingTolerance(parts_.host, window_));
  com::Ref<ISurveyPoint> point;
  if (!nearest.dataset ||
      FAILED(nearest.dataset.As<ISurveyPointContainer>()->get_Point(nearest.id, point.Out())))
    return S_OK;
  *object = point;
  return (*place)->PutCoords(nearest.x, nearest.y);
}

// Measures on the ground from the pixel to one 5 pixels beside it. If a pixel covers 0.02 metres
// there, the result is 0.1. A place that can't be worked out gives 0, which the caller raises to
// kOnePlace.
double MergeTool::DotInWindow(int32_t x, int32_t y) const {
  constexpr int32_t kDot = 5;  // pixels: its mark covers what lies nearer
  com::Ref<IHostSpatialReference> reference;
  common::GroundMeasure measure;
  double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
  const auto place = common::PlaceOnMap(window_, x, y), beside = common::PlaceOnMap(window_, x + kDot, y);
  if (!place || !beside || FAILED(place->QueryCoords(&x0, &y0)) || FAILED(beside->QueryCoords(&x1, &y1)))
    return 0;
  if (const auto map = parts_.Map()) map->get_SpatialReference(reference.Out());
  common::GetGroundMeasure(reference, &measure);
  return measure.Distance(x0, y0, x1, y1);
}

HRESULT MergeTool::WindowEvents::OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) {
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> place;
    com::Ref<ISurveyObject> object;
    RETURN_IF_FAILED(tool_->SnapInWindow(X, Y, &place, &object));
    if (tool_->figures_) tool_->figures_->MoveTo(place);
    return S_OK;
  });
}

HRESULT MergeTool::WindowEvents::OnMouseDown(int32_t Button, int32_t, int32_t X, int32_t Y) {
  if (Button != 1) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> place;
    com::Ref<ISurveyObject> object;
    RETURN_IF_FAILED(tool_->SnapInWindow(X, Y, &place, &object));
    // At least kOnePlace, 0.001 metres, so the dot stays above 0: that is how Pick tells a click
    // in the window from one on the map.
    tool_->Pick(object, std::max(kOnePlace, tool_->DotInWindow(X, Y)));
    return S_OK;
  });
}

// ---- picking

void MergeTool::Pick(ISurveyObject* object, double dot) {
  com::Ref<ISurveyPoint> point = com::Query<ISurveyPoint>(object);
  if (!point) return;
  CheckPicked();
  // The same point twice can mean that another one lies there which snapping doesn't reach, so
  // that one is searched for. When there is none, from_ stays picked and the user may click
  // elsewhere.
  if (from_ && common::IsSameSurveyObject(from_, point)) {
    point = dot > 0 ? DoubleInWindow(dot) : OtherAtSamePlace();
    if (!point) {
      ui::MessageBox(0, os::Text(IDS_SAME_POINT), os::Text(IDS_SAME_POINT_CAPTION),
                     ui::MB_OK | ui::MB_ICONWARNING);
      return;
    }
    // Clicks can't tell them apart: the point that was there first stays.
    int32_t picked = 0, other = 0;
    // With 40 picked and 12 found beside it nothing changes and 40 is merged into 12; with 12
    // picked and 40 found the two are swapped, with the same outcome. If an ID can't be read, the
    // point that was picked goes.
    if (SUCCEEDED(from_->get_ID(&picked)) && SUCCEEDED(point->get_ID(&other)) && picked < other)
      std::swap(from_, point);
  }
  if (from_) return Merge(point);

  com::Ref<IHostGeometry> place;
  const auto drawn = point.As<IGraphicsObject>();
  from_ = point;
  if (drawn && figures_ && SUCCEEDED(drawn->get_GeometryCopy(place.Out())))
    figures_->StartLine(place.As<IHostPoint>());
  if (listeners_) listeners_->FireMergeStart();
}

// In a small scale the dot also covers neighbours, which nobody has searched for: what lies too far beside or
// below, or isn't shown.
com::Ref<ISurveyPoint> MergeTool::DoubleInWindow(double dot) const {
  auto search = NeighbourSearch::Around(parts_, doubles_, from_);
  return search ? search->NearestNow(from_, dot) : nullptr;
}

// Of points that lie in one place the pointer always snaps to the first. Those of projects in other units are
// a few rounded digits apart.
com::Ref<ISurveyPoint> MergeTool::OtherAtSamePlace() const {
  // Searches within dx and dy of the drawn place of the picked point, in the coordinates of that
  // place's own reference, and takes the nearest hit other than the point itself. A point without
  // a drawn place gives null.
  com::Ref<IHostGeometry> place;
  com::Ref<ISurveyPoint> other;
  com::Ref<IHostSpatialReference> reference;
  common::GroundMeasure measure;
  std::vector<common::PointNear> near;
  int32_t own = -1;
  double x = 0, y = 0, dx = 0, dy = 0;
  const auto drawn = from_.As<IGraphicsObject>();
  if (!drawn || FAILED(drawn->get_GeometryCopy(place.Out())) || !place.As<IHostPoint>()) return nullptr;
  place->get_SpatialReference(reference.Out());
  place.As<IHostPoint>()->QueryCoords(&x, &y);
  common::GetGroundMeasure(reference, &measure);
  measure.Reach(kOnePlace, y, &dx, &dy);
  const auto dataset = common::DatasetOf(from_);
  for (const common::ShownContent& shown : common::ShownContentOf(parts_.Map())) {
    if (com::SameObject(shown.dataset, dataset))
      com::ThrowIfFailed(common::FindShownPointsNear(shown, reference, x, y, dx, dy, &near));
  }
  from_->get_UniqueID(&own);
  // The search can find the picked point as well, and at distance 0 it would win.
  std::erase_if(near, [&](const common::PointNear& point) { return point.id == own; });
  const auto nearest = std::ranges::min_element(
      near, {}, [&](const common::PointNear& point) { return std::hypot(point.x - x, point.y - y); });
  if (nearest != near.end()) dataset.As<ISurveyPointContainer>()->get_Point(nearest->id, other.Out());
  return other;
}

// Later tests lean on earlier ones: the dataset has to exist and be common to both before its
// workspace is asked. The locks come last, as they need all uses of the point to be read.
// Whichever test fails tells the user, so the caller adds no message.
bool MergeTool::MayMerge(ISurveyPoint* to) {
  com::Ref<IHostWorkspace> own;
  const auto dataset = common::DatasetOf(from_);
  if (!dataset || !com::SameObject(dataset, common::DatasetOf(to))) {
    Refuse(IDS_OTHER_DATASET, from_, to);
    return false;
  }
  if (FAILED(dataset->GetWorkspace(own.Out())) || !com::SameObject(own, parts_.EditWorkspace())) {
    Refuse(IDS_WORKSPACE_NOT_EDITED, from_, to);
    return false;
  }
  // Heights are compared while the window is open; without it, or when no search can be made, this
  // test is skipped.
  auto search = window_ ? NeighbourSearch::Around(parts_, doubles_, from_) : std::nullopt;
  if (search && !search->AreAsHigh(from_, to)) {
    Refuse(IDS_OTHER_HEIGHT, from_, to);
    return false;
  }
  std::vector<com::Ref<ISurvey>> locked;
  if (FAILED(PointMerge(from_, to).FindLockedSurveys(&locked))) {
    TellFailure(Describe(from_) + u'\n' + Describe(to));
    return false;
  }
  if (locked.empty()) return true;
  MergeConflict conflict{.dataset = NameOf(dataset), .from = NameOf(from_), .to = NameOf(to), .projects = {}};
  // A survey can count as locked though nobody holds it. The holder then stays empty and the list
  // shows "<Unlocked>".
  for (const com::Ref<ISurvey>& survey : locked) {
    com::String holder;
    if (const auto lock = survey.As<ISurveyLock>()) lock->get_LockedBy(holder.Out());
    conflict.projects.push_back({NameOf(survey), holder.str()});
  }
  refusal_.Show(std::move(conflict));
  return false;
}

void MergeTool::Merge(ISurveyPoint* to) {
  // Own references: LetGo empties from_, and an editor event may call it during the run, while
  // both points are still needed.
  const com::Ref<ISurveyPoint> from = from_, target(to);
  const auto record = listeners_.As<ISurveyPointMergeToolData>();
  com::Ref<ISurveyEditorTool> form;  // may show either point, or what uses one
  voskSurveyObjectEditingState state{};
  bool merged = false;
  parts_.surveys->get_ActiveTool(form.Out());
  if (const auto typed = form.As<IActiveObjectEditingState>()) typed->UpdateEditing(&state);
  if (record) {
    record->ClearPointValues();
    record->ClearMergedCoordinates();
    com::Variant value;
    const com::ExpectedFailure beyondTheLast;
    // The number of fields isn't asked for: with 12 of them the indexes 0 to 11 succeed, and the
    // failure at 12 ends the loop. This has to happen before the merge, which deletes the point.
    for (int32_t field = 0; SUCCEEDED(from->get_Value(field, value.Out())); ++field) {
      if (std::ranges::find(kRecorded, value.vt) != std::end(kRecorded)) record->AppendPointValue(&value);
    }
  }
  // MayMerge is asked first, so that nobody has to leave a form for a merge that is refused.
  if (MayMerge(target) && common::MayLeaveForm(parts_.surveys)) {
    const std::u16string points = Describe(from) + u'\n' + Describe(target);
    const HRESULT result =
        PointMerge(from, target).Run(parts_.surveys, parts_.host, os::Text(IDS_MERGE), record);
    merged = SUCCEEDED(result);
    if (!merged) TellFailure(points);
  }
  if (merged && form) form->Refresh();
  const auto view = merged ? parts_.View() : nullptr;
  if (view) view->Refresh();  // nothing of the point that went stays, link lines included
  LetGo();
  RefreshWindow();
  if (!listeners_) return;
  SAFEARRAY* values = nullptr;
  int32_t count = 0;
  // FireMergeFinish needs the recorded values. A refusal, a failed merge, a missing record or
  // values that can't be read end in FireMergeStart instead.
  if (!merged || !record || FAILED(record->GetPointValues(&values, &count))) {
    listeners_->FireMergeStart();
    return;
  }
  // The array is passed by address but is still destroyed here, once the listeners have been told.
  listeners_->FireMergeFinish(&values, count);
  com::DestroyArray(values);
}

}  // namespace markcraft
