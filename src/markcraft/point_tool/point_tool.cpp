/*
 * Connects the survey editor with the three pages, which share one PointSession. Init starts the
 * pages on a newly active point, Refresh reads the same point again and shows it, and Forget
 * empties both pages and session. The pages answer through PointSession::Owner: what they report
 * ends up in dataState_, which the editor gets from get_DataState and has checked again by
 * UpdateData.
 */
#include "markcraft/point_tool/point_tool.h"

#include "common/map/snapping.h"
#include "common/points/point_classes.h"
#include "common/points/point_names.h"
#include "common/tool_forms/sketch_vertices.h"
#include "markcraft/resource_ids.h"

namespace markcraft {

HRESULT PointTool::FinalConstruct() {
  // Pages call session_->owner without a check, so it has to be set before one of them is opened.
  session_.owner = this;
  // The order of these calls gives the numbers used with Select, and has to be that of pages_: 0
  // is general_, 2 is coordinates_.
  form_.Add(os::Text(IDS_GENERAL), &general_);
  form_.Add(os::Text(IDS_QUALITY), &quality_);
  form_.Add(os::Text(IDS_COORDINATES), &coordinates_);
  return EditorTool::FinalConstruct({.name = IDS_XY_POINT,
                                     .bitmap = IDB_POINT,
                                     .category = IDS_MAP_TOOLS,
                                     .categoryPriority = 10,
                                     .priority = 10});
}

// ---- the active point

HRESULT PointTool::Init() {
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(session_.point.Read(session_.editor));
    const Position position = session_.point.position();
    // A single value is enough: a point with a height alone had a position.
    session_.hadPosition = position.easting || position.northing || position.height;
    // Reset for each active point, so PointCreated adds a vertex only if this was set again after
    // Init.
    session_.createsFeatures = false;
    for (PointPage* page : pages_) page->Start();
    if (form_.hwnd() && session_.point.IsNew()) form_.Select(0);
    EvaluateState();
    return S_OK;
  });
}

HRESULT PointTool::Refresh() {
  return com::Guard([&]() -> HRESULT {
    if (!session_.point) return S_OK;  // another tool's turn
    // A point that can't be read leaves empty pages, not the values of the last successful
    // reading.
    if (FAILED(session_.point.Read(session_.editor))) {
      for (PointPage* page : pages_) page->Clear();
      return E_FAIL;
    }
    for (PointPage* page : pages_) page->Show();
    if (session_.IsExplorerActive() && !session_.readOnly) page().FocusContext();
    EvaluateState();
    return S_OK;
  });
}

void PointTool::Forget() {
  for (PointPage* page : pages_) page->Clear();
  session_.point.Forget();
}

void PointTool::ReadOnlyChanged() {
  for (PointPage* page : pages_) page->ApplyReadOnly();
}

void PointTool::UnitsChanged() {
  for (PointPage* page : pages_) {
    // The format comes first, since Show fills the fields anew. What was typed and not stored is
    // lost.
    page->UnitsChanged();
    page->Show();
  }
}

// After a refusal of this tool's own the form has what was typed, for another attempt.
HRESULT PointTool::OnAbort() { return std::exchange(session_.refused, false) ? S_OK : Refresh(); }

std::vector<com::Ref<ISurveyObject>> PointTool::Results() const {
  if (!session_.point || !session_.point.IsStored()) return {};
  return {session_.point.object()};
}

// ---- states

voskSurveyObjectDataState PointTool::EvaluateData() const {
  const ActivePoint& point = session_.point;
  com::String name;
  if (!point || FAILED(point.point()->get_Name(name.Out()))) return voskSurveyObjectDataIncorrect;
  // Only the point itself counts here, not the texts on the pages. An easting without a northing
  // gives Incomplete; a height alone is a complete position and gives Valid or OutOfDate.
  const PointForm form{.nameUsable = point.IsUsableName(name), .position = point.position()};
  return form.State(point.IsOutOfDate());
}

HRESULT PointTool::get_EditingState(voskSurveyObjectEditingState* EditingState) {
  const com::Ref<ISurveyObject> object = session_.point.object();
  VARIANT_BOOL dirty = VARIANT_FALSE;
  if (object) object->IsDirty(&dirty);
  // The order matters: a new point is reported as New even if it is dirty as well. One that is
  // neither new, dirty nor stored is an error.
  return com::Answer(!object                     ? voskSurveyObjectEditingError
                     : session_.point.IsNew()    ? voskSurveyObjectEditingNew
                     : dirty                     ? voskSurveyObjectEditingPendingChanges
                     : session_.point.IsStored() ? voskSurveyObjectEditingInSync
                                                 : voskSurveyObjectEditingError,
                     EditingState);
}

void PointTool::EvaluateState() { StateChanged(EvaluateData()); }

void PointTool::StateChanged(voskSurveyObjectDataState state) {
  // Set before the site is told, because the site may ask for the state during the call, and set
  // even if there is no site.
  dataState_ = state;
  if (!session_.site) return;
  session_.site->DataStateChanged();
  session_.site->EditingStateChanged();
}

HRESULT PointTool::get_DataState(voskSurveyObjectDataState* DataState) {
  return com::Answer(dataState_, DataState);
}

// Asked after each step of the editor, and each computation: they may have stored the point.
HRESULT PointTool::UpdateData(voskSurveyObjectDataState* NewDataState) {
  return com::Guard([&]() -> HRESULT {
    // Incomplete and Incorrect stay as they were reported while the point is unchanged:
    // EvaluateData doesn't see typed texts and could turn them into Valid.
    const bool asStored =
        dataState_ == voskSurveyObjectDataValid || dataState_ == voskSurveyObjectDataOutOfDate;
    if (session_.point.HasChanged()) {
      // When it succeeds it ends with EvaluateState, so dataState_ is already up to date.
      Refresh();
    } else if (asStored) {
      dataState_ = EvaluateData();
    }
    return com::Answer(dataState_, NewDataState);
  });
}

// ---- new points

HRESULT PointTool::CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) {
  // Answers false first, so that the early returns below leave a defined result.
  RETURN_IF_FAILED(com::Answer(false, CanHandle));
  if (!Object) return E_INVALIDARG;
  com::Ref<ISurveyClass> its;
  RETURN_IF_FAILED(Object->get_SurveyClass(its.Out()));
  return com::Answer(common::IsPointPackageClass(its, common::kPointClass), CanHandle);
}

com::Ref<ISurveyClass> PointTool::ClassIn(ISurveyDataset* dataset) const {
  return common::FindPointClass(dataset);
}

// Hands over the new point before naming it, so `made` is set even when put_Name fails. Having no
// name to propose is no error; the point then stays as the class made it.
HRESULT PointTool::Make(ISurveyClass* its, ISurvey* target, com::Ref<ISurveyObject>* made) {
  com::Ref<ISurveyPoint> point;
  const auto points = com::Query<ISurveyPointClass>(its);
  if (!points) return E_UNEXPECTED;
  RETURN_IF_FAILED(points->NewSurveyPoint(target, point.Out()));
  *made = point;
  const com::String name(common::NextPointName(session_.naming, target));
  const auto named = point.As<IKVPoint>();
  return named && !name.empty() ? named->put_Name(name.get()) : S_OK;
}

void PointTool::PointCreated() {
  EvaluateState();
  // The vertex comes before Completed, while session_.point is still the created point; the site
  // may go on to another one.
  if (session_.createsFeatures)
    common::AddSketchVertex(common::FindEditSketch(session_.editor),
                            session_.point.object().As<ISurveyPoint>());
  if (session_.CompletesObjects()) session_.site->Completed();
}

// Opens a list with the successor first and removes that of the refused point only then, so a
// failure on the way leaves the old list in place.
void PointTool::ShowSuccessor(ISurveyObject* point) {
  com::Ref<ISingleObjectResultSetDef> definition;
  int32_t refused = -1, id = -1;
  session_.editor->get_ActiveResultSetIndex(&refused);
  // The id is kept because the index may not last. If the active list is number 4 with id 17 and
  // the oldest one drops out, id 17 is found again at 3, and 3 is removed.
  session_.editor->get_ResultSetID(refused, &id);
  if (FAILED(com::CreateObject(CLSID_SingleObjectResultSetDef, &definition))) return;
  definition->SetObject(com::String(os::Text(IDS_XY_POINT)).get(), point);
  if (FAILED(session_.editor->NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr))) return;
  // The new list may have pushed out the oldest one, so that all others have moved.
  if (id >= 0 && SUCCEEDED(session_.editor->FindResultSet(id, &refused)) && refused >= 0)
    session_.editor->RemoveResultSet(refused);
}

void PointTool::AppendCoordinate(ISurvey* survey) {
  // Does nothing while the form is closed or when the page can't be selected.
  if (form_.hwnd() && form_.Select(2)) coordinates_.AppendIn(survey);
}

// ---- the map and the form

bool PointTool::IsShownAlone() const {
  int32_t index = -1;
  voskSurveyResultSetViewMode mode{};
  return session_.editor && SUCCEEDED(session_.editor->get_ActiveResultSetIndex(&index)) &&
         SUCCEEDED(session_.editor->get_ResultSetViewMode(index, &mode)) && mode == voskSurveyRSViewDetail;
}

HRESULT PointTool::OnMouseDown(int32_t Button, int32_t, int32_t, int32_t) {
  // Clicks leave the quality page alone, along with anything typed there.
  if (Button != 1 || !session_.point || !IsShownAlone() || &page() == &quality_) return S_OK;
  return com::Guard([&] {
    com::Ref<IHostPoint> place;
    // If the page takes the place, the click is done. In all other cases it goes on to the
    // rereading below.
    if (page().TakesPlace() && SUCCEEDED(common::GetSnappedPointer(session_.editor, &place)) &&
        page().TakePlace(place))
      return;
    if (!ui::HoldsTyped(form_.hwnd())) Refresh();  // what can't be read stays to be corrected
  });
}

HRESULT PointTool::GetInitialSize(int32_t* Width, int32_t* Height) {
  if (!Width || !Height) return E_POINTER;
  *Width = 460;
  *Height = 290;
  return S_OK;
}

// On the map letters go without Alt.
HRESULT PointTool::TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) {
  // Elsewhere Alt is passed on as if it were held, so that a bare letter works as an access key.
  return EditorTool::TranslateMnemonic(
      KeyCode, session_.IsExplorerActive() ? Modifiers : voskSurveyModifierKeyAlt, Handled);
}

HRESULT PointTool::OnListContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) {
  if (!Handled) return E_INVALIDARG;
  return com::Guard([&] {
    if (!form_.hwnd()) form_.Open(0);
    ShowPointMenu(&session_, general_.hwnd(), {X, Y});  // the page explains the items
    return com::Answer(true, Handled);
  });
}

}  // namespace markcraft
