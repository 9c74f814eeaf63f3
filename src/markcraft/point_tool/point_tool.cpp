#include "markcraft/point_tool/point_tool.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/identifiers.h"
#include "common/points/point_classes.h"
#include "common/spatial_units.h"
#include "common/tool_forms/object_edit.h"
#include "common/tool_forms/sketch_vertices.h"
#include "idl/host_application.h"
#include "idl/host_array.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "ui/drawing/gdi.h"
#include "ui/drawing/resource_picture.h"

namespace markcraft {

namespace {

HRESULT AnswerBool(bool value, VARIANT_BOOL* out) {
  return com::Answer(value ? VARIANT_TRUE : VARIANT_FALSE, out);
}

}  // namespace

// ---- life

HRESULT PointTool::FinalConstruct() {
  session_.owner = this;
  for (const auto& [text, page] : {std::pair<int, PointPage*>(IDS_GENERAL, &general_),
                                   {IDS_QUALITY, &quality_},
                                   {IDS_COORDINATES, &coordinates_}})
    form_.Add(TextOf(text), page);
  form_.takesFocus = [this] { return IsExplorerActive(); };
  return com::CreateObject(CLSID_SnapAgentFeedback, &snap_);
}

void PointTool::FinalRelease() {
  if (session_.editor) com::Unadvise(session_.editor, ISurveyEditorEvents::iid, &editorCookie_);
  if (picture_) ui::DeleteObject(picture_);
}

HRESULT PointTool::Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) {
  if (!Site || !Editor) return E_INVALIDARG;
  site_ = Site;
  session_.editor = Editor;
  session_.units.SetSurveyEditor(Editor);
  com::AdviseWeakly(Editor, ControllingUnknown(), ISurveyEditorEvents::iid, &editorCookie_);
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> naming;
  com::Ref<IHostApplication> application;
  RETURN_IF_FAILED(common::CreateUID(CLSID_MarkcraftSurveyEditorExtension, &clsid));
  if (const auto extensions = com::Query<ISurveyEditorExtensionManager>(Editor))
    extensions->FindExtension(clsid, naming.Out());
  session_.naming = naming.As<IMarkcraftSurveyEditorExtension>();
  RETURN_IF_FAILED(Editor->get_Parent(application.Out()));
  snap_->Init(application);
  return S_OK;
}

HRESULT PointTool::put_ReadOnly(VARIANT_BOOL ReadOnly) {
  session_.readOnly = ReadOnly != VARIANT_FALSE;
  for (PointPage* page : pages_) page->ApplyReadOnly();
  return S_OK;
}

HRESULT PointTool::Init() {
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(session_.point.Read(session_.editor));
    const Position position = session_.point.position();
    session_.hadPosition = position.easting || position.northing || position.height;
    createFeature_ = false;
    for (PointPage* page : pages_) page->Start();
    if (form_.hwnd() && session_.point.IsNew()) form_.Select(0);
    ShowStates();
    return S_OK;
  });
}

// Once the editor has gone on, what is left in the form belongs to nobody.
HRESULT PointTool::Shutdown() {
  return com::Guard([&] {
    com::Ref<ISurveyObject> active;
    if (session_.point && SUCCEEDED(session_.editor->get_ActiveObject(active.Out())) &&
        com::SameObject(active, session_.point.object()))
      page().Commit();
    for (PointPage* page : pages_) page->Clear();
    session_.point.Forget();
  });
}

HRESULT PointTool::Refresh() {
  return com::Guard([&]() -> HRESULT {
    if (!session_.point) return S_OK;  // another tool's turn
    if (FAILED(session_.point.Read(session_.editor))) {
      for (PointPage* page : pages_) page->Clear();
      return E_FAIL;
    }
    for (PointPage* page : pages_) page->Show();
    if (IsExplorerActive()) page().FocusContext();
    ShowStates();
    return S_OK;
  });
}

HRESULT PointTool::OnSaveEdits() {
  return com::Guard([&] { page().Commit(); });
}

// After a refusal of this tool's own the form has what was typed, for another attempt.
HRESULT PointTool::OnAbort() { return std::exchange(session_.refused, false) ? S_OK : Refresh(); }

void PointTool::ReadPoint() { Refresh(); }

// ---- states

voskSurveyObjectDataState PointTool::EvaluateData() const {
  const ActivePoint& point = session_.point;
  com::String name;
  if (!point || FAILED(point.point()->get_Name(name.Out()))) return voskSurveyObjectDataIncorrect;
  const PointForm form{.nameUsable = point.IsUsableName(name), .position = point.position()};
  return form.State(point.IsOutOfDate());
}

voskSurveyObjectEditingState PointTool::EvaluateEditing() const {
  const com::Ref<ISurveyObject> object = session_.point.object();
  VARIANT_BOOL dirty = VARIANT_FALSE;
  if (!object) return voskSurveyObjectEditingError;
  if (session_.point.IsNew()) return voskSurveyObjectEditingNew;
  if (SUCCEEDED(object->IsDirty(&dirty)) && dirty) return voskSurveyObjectEditingPendingChanges;
  return session_.point.IsStored() ? voskSurveyObjectEditingInSync : voskSurveyObjectEditingError;
}

void PointTool::ShowStates() {
  if (const auto object = session_.point.object()) object->get_LatestModified(&timeTag_);
  StateChanged(EvaluateData());
}

void PointTool::StateChanged(voskSurveyObjectDataState state) {
  dataState_ = state;
  editingState_ = EvaluateEditing();
  if (!site_) return;
  site_->DataStateChanged();
  site_->EditingStateChanged();
}

HRESULT PointTool::get_EditingState(voskSurveyObjectEditingState* EditingState) {
  return com::Answer(editingState_, EditingState);
}
HRESULT PointTool::get_EditingStateText(BSTR* Text) { return com::CopyText({}, Text); }
HRESULT PointTool::UpdateEditing(voskSurveyObjectEditingState* State) {
  editingState_ = EvaluateEditing();
  return com::Answer(editingState_, State);
}
HRESULT PointTool::get_DataState(voskSurveyObjectDataState* DataState) {
  return com::Answer(dataState_, DataState);
}
HRESULT PointTool::get_DataStateText(BSTR* Text) { return com::CopyText({}, Text); }

// Asked after a computation, which may have stored the point.
HRESULT PointTool::UpdateData(voskSurveyObjectDataState* NewDataState) {
  return com::Guard([&]() -> HRESULT {
    int32_t now = timeTag_;
    if (const auto object = session_.point.object()) object->get_LatestModified(&now);
    if (now != timeTag_) {
      Refresh();
    } else {
      dataState_ = EvaluateData();
    }
    return com::Answer(dataState_, NewDataState);
  });
}

HRESULT PointTool::UOMFormatChanged(voskSurveyUOMType Type) {
  return com::Guard([&] {
    session_.units.ResetCache(Type);
    if (!session_.point) return;
    page().Commit();
    for (PointPage* page : pages_) {
      page->UnitsChanged();
      page->Show();
    }
  });
}

// ---- new points

HRESULT PointTool::get_ObjectName(BSTR* ObjectName) {
  return com::CopyText(TextOf(IDS_XY_POINT), ObjectName);
}
HRESULT PointTool::SupportsNewObject(VARIANT_BOOL* Supports) { return AnswerBool(true, Supports); }

HRESULT PointTool::CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) {
  if (!CanHandle) return E_POINTER;
  *CanHandle = VARIANT_FALSE;
  if (!Object) return E_INVALIDARG;
  com::Ref<ISurveyClass> its;
  RETURN_IF_FAILED(Object->get_SurveyClass(its.Out()));
  return AnswerBool(common::IsPointPackageClass(its, common::kPointClass), CanHandle);
}

HRESULT PointTool::CanCreateNewObject(VARIANT_BOOL* CanCreate) {
  if (!CanCreate) return E_POINTER;
  *CanCreate = VARIANT_FALSE;
  com::Ref<ISurvey> target;
  com::Ref<ISurveyDataset> dataset;
  if (!session_.editor) return E_UNEXPECTED;
  RETURN_IF_FAILED(session_.editor->get_TargetSurvey(target.Out()));
  if (!target || common::IsGeographicDataset(target) || FAILED(target->get_SurveyDataset(dataset.Out())))
    return S_OK;
  return AnswerBool(common::FindPointClass(dataset) != nullptr, CanCreate);
}

HRESULT PointTool::CreateNewObject(ISurveyObject** NewObject) {
  if (!NewObject) return E_POINTER;
  *NewObject = nullptr;
  VARIANT_BOOL can = VARIANT_FALSE;
  com::Ref<ISurvey> target;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyPoint> made;
  com::String name;
  RETURN_IF_FAILED(CanCreateNewObject(&can));
  if (!can) return S_OK;
  RETURN_IF_FAILED(session_.editor->get_TargetSurvey(target.Out()));
  RETURN_IF_FAILED(target->get_SurveyDataset(dataset.Out()));
  const auto points = common::FindPointClass(dataset).As<ISurveyPointClass>();
  if (!points) return E_UNEXPECTED;
  RETURN_IF_FAILED(points->NewSurveyPoint(target, made.Out()));
  const auto point = made.As<IKVPoint>();
  if (point && session_.naming) {
    RETURN_IF_FAILED(session_.naming->NextPointName(VARIANT_FALSE, nullptr, name.Out()));
    RETURN_IF_FAILED(point->put_Name(name.get()));
  }
  return made.As<ISurveyObject>().CopyTo(NewObject);
}

void PointTool::PointCreated() {
  ShowStates();
  if (createFeature_)
    common::PutSketchVertex(common::FindEditSketch(session_.editor), 0,
                            session_.point.object().As<ISurveyPoint>());
  if (session_.CompletesPoints()) site_->Completed();
}

void PointTool::ShowSuccessor(ISurveyObject* point) {
  com::Ref<ISingleObjectResultSetDef> definition;
  int32_t refused = -1;
  session_.editor->get_ActiveResultSetIndex(&refused);
  if (FAILED(com::CreateObject(CLSID_SingleObjectResultSetDef, &definition))) return;
  definition->SetObject(com::String(TextOf(IDS_XY_POINT)).get(), point);
  if (FAILED(session_.editor->NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr))) return;
  if (refused >= 0) session_.editor->RemoveResultSet(refused);
}

HRESULT PointTool::CanCreateFeature(VARIANT_BOOL* Can) { return AnswerBool(true, Can); }
HRESULT PointTool::put_CreateFeature(VARIANT_BOOL CreateFeature) {
  createFeature_ = CreateFeature != VARIANT_FALSE;
  return S_OK;
}
HRESULT PointTool::get_CreateFeature(VARIANT_BOOL* Creates) { return AnswerBool(createFeature_, Creates); }

HRESULT PointTool::Output(IHostArray** Output) {
  if (!Output) return E_POINTER;
  *Output = nullptr;
  if (!session_.point || !session_.point.IsStored()) return S_OK;
  com::Ref<IHostArray> list;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &list));
  RETURN_IF_FAILED(list->Add(session_.point.object()));
  return list.CopyTo(Output);
}

// ---- the map

HRESULT PointTool::GetMapToolCategory(BSTR* Category, int32_t* Priority) {
  if (!Category || !Priority) return E_POINTER;
  *Priority = 10;
  return com::CopyText(TextOf(IDS_MAP_TOOLS), Category);
}
HRESULT PointTool::GetMapToolPriority(int32_t* ToolPriority) { return com::Answer(10, ToolPriority); }
HRESULT PointTool::get_AccelKeyCount(int32_t* Count) { return com::Answer(0, Count); }
HRESULT PointTool::get_Bitmap(uint32_t* Bitmap) {
  if (!picture_) picture_ = ui::LoadBitmap(IDB_POINT);
  return com::Answer(picture_, Bitmap);
}

HRESULT PointTool::Activate() {
  mapActive_ = true;
  return site_ ? site_->MapToolActivated() : S_OK;
}

HRESULT PointTool::Deactivate(VARIANT_BOOL* Complete) {
  snap_->EraseFeedback();
  lastX_ = lastY_ = -1;
  mapActive_ = false;
  if (site_) site_->MapToolDeactivated();
  return AnswerBool(true, Complete);
}

bool PointTool::IsShownAlone() const {
  int32_t index = -1;
  voskSurveyResultSetViewMode mode{};
  return session_.editor && SUCCEEDED(session_.editor->get_ActiveResultSetIndex(&index)) &&
         SUCCEEDED(session_.editor->get_ResultSetViewMode(index, &mode)) && mode == voskSurveyRSViewDetail;
}

HRESULT PointTool::get_Cursor(uint32_t* Cursor) {
  const bool takes = session_.point && IsShownAlone() && page().TakesPlace();
  return com::Answer(ui::LoadSystemCursor(takes ? ui::IDC_CROSS : ui::IDC_ARROW), Cursor);
}

HRESULT PointTool::OnMouseDown(int32_t Button, int32_t, int32_t, int32_t) {
  if (Button != 1 || !session_.point || !IsShownAlone()) return S_OK;
  return com::Guard([&] {
    com::Ref<IHostPoint> place;
    if (page().TakesPlace() && SUCCEEDED(common::GetSnappedPointer(session_.editor, &place)) &&
        page().TakePlace(place))
      return;
    Refresh();
  });
}

HRESULT PointTool::OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) {
  if (!session_.point || (X == lastX_ && Y == lastY_)) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> place;
    if (!IsShownAlone() || !page().TakesPlace()) {
      lastX_ = lastY_ = -1;
      return snap_->EraseFeedback();
    }
    RETURN_IF_FAILED(common::GetSnappedPointer(session_.editor, &place));
    lastX_ = X;
    lastY_ = Y;
    return snap_->SetFeedbackByPoint(nullptr, place);
  });
}

HRESULT PointTool::Refresh(uint32_t) { return snap_->DrawFeedback(); }
HRESULT PointTool::OnContextMenu(int32_t, int32_t, VARIANT_BOOL* Handled) {
  return AnswerBool(false, Handled);
}

// ---- the form

HRESULT PointTool::get_hWnd(int32_t* hWnd) {
  if (!hWnd) return E_POINTER;
  if (!form_.hwnd() && !form_.Open(0)) return E_FAIL;
  *hWnd = static_cast<int32_t>(form_.hwnd());
  return S_OK;
}

HRESULT PointTool::GetInitialSize(int32_t* Width, int32_t* Height) {
  if (!Width || !Height) return E_POINTER;
  *Width = 460;
  *Height = 290;
  return S_OK;
}

HRESULT PointTool::SetFocusFromContext(VARIANT_BOOL* Success) {
  return AnswerBool(form_.FocusContext(), Success);
}

HRESULT PointTool::TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) {
  if (!Handled) return E_POINTER;
  *Handled = VARIANT_FALSE;
  if (!(Modifiers & voskSurveyModifierKeyAlt) && IsExplorerActive()) return S_OK;
  return AnswerBool(form_.PressAccessKey(static_cast<char16_t>(KeyCode)), Handled);
}

bool PointTool::IsExplorerActive() const {
  const auto explorer = session_.editor.As<ISurveyExplorer>();
  VARIANT_BOOL active = VARIANT_FALSE;
  return explorer && SUCCEEDED(explorer->get_IsActive(&active)) && active;
}

HRESULT PointTool::OnListContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) {
  if (!Handled) return E_INVALIDARG;
  return com::Guard([&] { return AnswerBool(form_.ShowMenu({X, Y}), Handled); });
}

}  // namespace markcraft
