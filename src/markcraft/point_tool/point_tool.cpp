#include "markcraft/point_tool/point_tool.h"

#include "com/module.h"
#include "common/flash.h"
#include "common/identifiers.h"
#include "common/points/point_classes.h"
#include "common/spatial_units.h"
#include "common/tool_forms/object_edit.h"
#include "idl/host_application.h"
#include "idl/host_array.h"
#include "idl/host_map.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "ui/drawing/gdi.h"
#include "ui/drawing/resource_picture.h"
#include "ui/windows/menu.h"

namespace markcraft {

namespace {

constexpr int kTabHeight = 20;

template <class T, class U>
HRESULT Answer(T value, U* out) {
  return out ? (*out = value, S_OK) : E_POINTER;
}
HRESULT AnswerBool(bool value, VARIANT_BOOL* out) {
  return Answer(value ? VARIANT_TRUE : VARIANT_FALSE, out);
}

com::Ref<IHostMapDocument> DocumentOf(ISurveyEditor* editor) {
  com::Ref<IHostApplication> application;
  com::Ref<IHostDocument> document;
  if (editor && SUCCEEDED(editor->get_Parent(application.Out())) && application)
    application->get_Document(document.Out());
  return document.As<IHostMapDocument>();
}

}  // namespace

// ---- life

HRESULT PointTool::FinalConstruct() {
  session_.owner = this;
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
    if (frame_.hwnd() && (frame_.current < 0 || session_.point.IsNew())) frame_.tabs.SetCurSel(0);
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
  return Answer(editingState_, EditingState);
}
HRESULT PointTool::get_EditingStateText(BSTR* Text) { return com::CopyText({}, Text); }
HRESULT PointTool::UpdateEditing(voskSurveyObjectEditingState* State) {
  editingState_ = EvaluateEditing();
  return Answer(editingState_, State);
}
HRESULT PointTool::get_DataState(voskSurveyObjectDataState* DataState) {
  return Answer(dataState_, DataState);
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
    return Answer(dataState_, NewDataState);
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
  if (createFeature_) AddVertexToFeature();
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

// The vertex carries the point's number, which links the feature to it.
void PointTool::AddVertexToFeature() {
  com::Ref<IHostApplication> application;
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> host;
  com::Ref<IHostGeometry> shape;
  int32_t id = -1;
  const auto drawn = session_.point.object().As<IGraphicsObject>();
  const auto point = session_.point.object().As<ISurveyPoint>();
  if (!drawn || !point || FAILED(drawn->get_GeometryCopy(shape.Out())) || FAILED(point->get_UniqueID(&id)))
    return;
  session_.editor->get_Parent(application.Out());
  if (!application || FAILED(common::CreateUID(CLSID_HostEditor, &clsid))) return;
  application->FindExtension(clsid, host.Out());
  const auto sketch = host.As<IHostEditSketch>();
  const auto vertex = shape.As<IHostPoint>();
  const auto ids = shape.As<IHostVertexIdSwitch>();
  if (!sketch || !vertex || !ids || FAILED(ids->SetVertexIdsOn(VARIANT_TRUE))) return;
  vertex->put_ID(id);
  sketch->AddPoint(vertex, VARIANT_TRUE);
}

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
HRESULT PointTool::GetMapToolPriority(int32_t* ToolPriority) { return Answer(10, ToolPriority); }
HRESULT PointTool::get_AccelKeyCount(int32_t* Count) { return Answer(0, Count); }
HRESULT PointTool::get_Bitmap(uint32_t* Bitmap) {
  if (!picture_) picture_ = ui::LoadBitmap(IDB_POINT);
  return Answer(picture_, Bitmap);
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
  return Answer(ui::LoadSystemCursor(takes ? ui::IDC_CROSS : ui::IDC_ARROW), Cursor);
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
  if (!frame_.hwnd() && !frame_.Open(0)) return E_FAIL;
  *hWnd = static_cast<int32_t>(frame_.hwnd());
  return S_OK;
}

HRESULT PointTool::GetInitialSize(int32_t* Width, int32_t* Height) {
  if (!Width || !Height) return E_POINTER;
  *Width = 460;
  *Height = 290;
  return S_OK;
}

HRESULT PointTool::SetFocusFromContext(VARIANT_BOOL* Success) {
  return AnswerBool(page().FocusContext(), Success);
}

HRESULT PointTool::TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) {
  if (!Handled) return E_POINTER;
  *Handled = VARIANT_FALSE;
  if (!(Modifiers & voskSurveyModifierKeyAlt) && IsExplorerActive()) return S_OK;
  const auto key = static_cast<char16_t>(KeyCode);
  for (int i = 0; key && frame_.tabs.GetTabText(i) != u""; ++i) {
    if (frame_.tabs.GetTabMnemonic(i) != key || i == frame_.current) continue;
    frame_.tabs.SetCurSel(i);
    return AnswerBool(true, Handled);
  }
  return AnswerBool(page().PressAccessKey(key), Handled);
}

bool PointTool::IsExplorerActive() const {
  const auto explorer = session_.editor.As<ISurveyExplorer>();
  VARIANT_BOOL active = VARIANT_FALSE;
  return explorer && SUCCEEDED(explorer->get_IsActive(&active)) && active;
}

HRESULT PointTool::OnListContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) {
  if (!Handled) return E_INVALIDARG;
  return com::Guard([&] { return AnswerBool(ShowMenu(X, Y), Handled); });
}

bool PointTool::ShowMenu(int32_t x, int32_t y) {
  if (page().ShowMenu({x, y})) return true;
  const auto explorer = session_.editor.As<ISurveyExplorer>();
  const bool stored = session_.point && session_.point.IsStored();
  VARIANT_BOOL completes = VARIANT_FALSE, animates = VARIANT_FALSE;
  if (session_.naming) {
    session_.naming->get_AutoComplete(&completes);
    session_.naming->get_CoolFlash(&animates);
  }
  ui::Menu menu = ui::Menu::Load(IDM_POINT).Popup(0);
  menu.Enable(IDM_FLASH, stored);
  menu.Enable(IDM_PAN, stored);
  menu.Check(IDM_AUTO_COMPLETE, completes);
  menu.Check(IDM_COOL_FLASH, animates);
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_TRUE);
  const int32_t chosen = ui::TrackPopupMenu(menu, {x, y}, frame_.hwnd(), ui::TPM_RETURNCMD);
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_FALSE);
  if (chosen == IDM_AUTO_COMPLETE && session_.naming)
    session_.naming->put_AutoComplete(completes ? VARIANT_FALSE : VARIANT_TRUE);
  if (chosen == IDM_COOL_FLASH && session_.naming)
    session_.naming->put_CoolFlash(animates ? VARIANT_FALSE : VARIANT_TRUE);
  if (chosen != IDM_FLASH && chosen != IDM_PAN) return true;

  com::Ref<IHostMapView> view;
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostGeometry> shape;
  const auto document = DocumentOf(session_.editor);
  const auto drawn = session_.point.object().As<IGraphicsObject>();
  if (!document || !drawn || FAILED(document->get_ActiveView(view.Out())) || !view ||
      FAILED(drawn->get_GeometryCopy(shape.Out())) || FAILED(view->get_ScreenDisplay(display.Out())))
    return true;
  if (chosen == IDM_FLASH) {
    if (FAILED(display->StartDrawing(0, kHostNoCache))) return true;
    common::FlashObjectsAnimated(animates != VARIANT_FALSE, display, shape);
    display->FinishDrawing();
    return true;
  }
  com::Ref<IHostEnvelope> extent;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostSpatialReference> reference;
  double x0 = 0, y0 = 0, x1 = 0, y1 = 0, atX = 0, atY = 0;
  display->get_DisplayTransformation(transformation.Out());
  transformation->get_SpatialReference(reference.Out());
  shape->Project(reference);
  const auto place = shape.As<IHostPoint>();
  if (!place || FAILED(view->get_Extent(extent.Out())) || FAILED(extent->QueryCoords(&x0, &y0, &x1, &y1)) ||
      FAILED(place->QueryCoords(&atX, &atY)))
    return true;
  const double width = (x1 - x0) / 2, height = (y1 - y0) / 2;
  extent->PutCoords(atX - width, atY - height, atX + width, atY + height);
  view->put_Extent(extent);
  view->Refresh();
  return true;
}

void PointTool::ExplainCommand(int id) {
  com::Ref<IHostApplication> application;
  com::Ref<IHostStatusBar> bar;
  if (!session_.editor || FAILED(session_.editor->get_Parent(application.Out())) || !application ||
      FAILED(application->get_StatusBar(bar.Out())) || !bar)
    return;
  const int text = id == IDM_FLASH           ? IDS_EXPLAIN_FLASH
                   : id == IDM_PAN           ? IDS_EXPLAIN_PAN
                   : id == IDM_COOL_FLASH    ? IDS_EXPLAIN_COOL_FLASH
                   : id == IDM_AUTO_COMPLETE ? IDS_EXPLAIN_AUTO_COMPLETE
                                             : 0;
  bar->put_Message(0, com::String(text ? TextOf(text) : std::u16string()).get());
}

PointTool::Frame::Frame(PointTool* tool) : Dialog(IDD_POINT_TOOL), tool_(tool) {}

bool PointTool::Frame::OnInitDialog() {
  tabs.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .rect = {0, 0, 20, kTabHeight}, .parent = hwnd()});
  for (const int text : {IDS_GENERAL, IDS_QUALITY, IDS_COORDINATES}) tabs.AddTab(TextOf(text));
  for (PointPage* page : tool_->pages_) page->Open(hwnd());
  tabs.SetCurSel(0);
  LayOut();
  return false;
}

bool PointTool::Frame::OnSelectTab(ui::HWND, int index) {
  if (index == current) return true;
  if (current >= 0) {
    tool_->page().Commit();
    ui::ShowWindow(tool_->page().hwnd(), ui::SW_HIDE);
  }
  current = index;
  tool_->page().Show();
  ui::ShowWindow(tool_->page().hwnd(), ui::SW_SHOW);
  if (tool_->IsExplorerActive()) tool_->page().FocusContext();
  return true;
}

void PointTool::Frame::LayOut() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  ui::MoveWindow(tabs.hwnd(), {0, 1, client.right, kTabHeight});
  for (PointPage* page : tool_->pages_)
    ui::MoveWindow(page->hwnd(), {0, kTabHeight, client.right, client.bottom});
}

// Enter and Escape mean the page's fields, not the form.
void PointTool::Frame::OnCommand(int id, int code) {
  ui::SendMessage(tool_->page().hwnd(), ui::WM_COMMAND, static_cast<ui::WPARAM>(id | code << 16));
}

ui::LRESULT PointTool::Frame::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_SIZE:
      LayOut();
      return 0;
    case ui::WM_CONTEXTMENU:
      tool_->ShowMenu(static_cast<int16_t>(lParam), static_cast<int16_t>(lParam >> 16));
      return 0;
    case ui::WM_MENUSELECT:
      tool_->ExplainCommand(static_cast<int>(wParam & 0xFFFF));
      return 0;
    case ui::WM_FORWARDMSG: {
      const auto& key = *reinterpret_cast<const ui::Msg*>(lParam);
      if (Dialog::OnMessage(message, wParam, lParam)) return 1;
      return key.message == ui::WM_KEYDOWN && ui::IsDialogMessage(hwnd(), key);
    }
    default:
      return Dialog::OnMessage(message, wParam, lParam);
  }
}

}  // namespace markcraft
