/*
 * Connects one kind of computation to the survey editor: its form, its map tool and its states.
 * The editor creates the tool, and Init or Refresh then read the active object into the session,
 * which this class shares with the content. Mouse events are turned into a pointer in the survey
 * plane and passed to the content, keys go to the form, and the site is told whenever a state
 * changes. While the session has no computation it is another tool's turn, and clicks and
 * refreshes do nothing. Whatever ends or changes the turn lets the form store its typed text
 * first.
 */
#include "linecraft/tools/editor_tool.h"

#include "com/answer.h"
#include "com/events.h"
#include "com/module.h"
#include "common/constructions/survey_plane.h"
#include "common/identifiers.h"
#include "common/packages/find_class.h"
#include "common/points/point_classes.h"
#include "common/spatial_units.h"
#include "common/survey_objects.h"
#include "common/tool_forms/object_edit.h"
#include "idl/host_application.h"
#include "idl/host_array.h"
#include "idl/host_display.h"
#include "ui/drawing/resource_picture.h"

namespace linecraft {

namespace {

constexpr int32_t kLeftButton = 1;

// VARIANT_TRUE is -1, not 1, so a C++ bool can't be handed out as it is.
HRESULT AnswerBool(bool value, VARIANT_BOOL* out) {
  return com::Answer(value ? VARIANT_TRUE : VARIANT_FALSE, out);
}

voskSurveyObjectDataState StateOf(ISurveyObject* computation) {
  constexpr int32_t kMask = voskSurveyComputationStateOutOfDate | voskSurveyComputationStateIncomplete |
                            voskSurveyComputationStateIncorrect;
  const auto its = com::Query<IComputation>(computation);
  int32_t state = 0;
  // A state that can't be asked for counts as out of date rather than as valid.
  if (!its || FAILED(its->CheckState(kMask, &state))) return voskSurveyObjectDataOutOfDate;
  // Several bits can be set at once and the gravest one is told: with Incomplete and OutOfDate
  // together the answer is Incomplete, since computing again wouldn't help as long as something is
  // missing.
  return state & voskSurveyComputationStateIncomplete  ? voskSurveyObjectDataIncomplete
         : state & voskSurveyComputationStateIncorrect ? voskSurveyObjectDataIncorrect
         : state & voskSurveyComputationStateOutOfDate ? voskSurveyObjectDataOutOfDate
                                                       : voskSurveyObjectDataValid;
}

}  // namespace

// ---- life

HRESULT EditorTool::FinalConstruct(const ToolKind* kind, Content content) {
  kind_ = kind;
  // The owner is entered before the content is made, because the content gets the session at once
  // and reports back through it.
  session_.owner = this;
  content_ = content(&session_);
  content_->AddPages(&form_);
  form_.takesFocus = [this] { return IsExplorerActive(); };
  return com::CreateObject(CLSID_SnapAgentFeedback, &snap_);
}

// The content lets go of the computation and the display while the session is still whole; the
// connection to the editor and the bitmap go after it.
void EditorTool::FinalRelease() {
  content_->Clear();
  content_->SetDisplay(nullptr);
  if (session_.editor) com::Unadvise(session_.editor, ISurveyEditorEvents::iid, &editorCookie_);
  if (picture_) ui::DeleteObject(picture_);
}

HRESULT EditorTool::Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) {
  if (!Site || !Editor) return E_INVALIDARG;
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> naming;
  com::Ref<IHostApplication> application;
  com::Ref<IHostScreenDisplay> display;
  session_.site = Site;
  session_.editor = Editor;
  session_.units.SetSurveyEditor(Editor);
  com::AdviseWeakly(Editor, ControllingUnknown(), ISurveyEditorEvents::iid, &editorCookie_);
  RETURN_IF_FAILED(common::CreateUID(CLSID_MarkcraftSurveyEditorExtension, &clsid));
  // The extension for names is optional. Without it the session holds none, and Completed does
  // nothing.
  if (const auto extensions = com::Query<ISurveyEditorExtensionManager>(Editor))
    extensions->FindExtension(clsid, naming.Out());
  session_.naming = naming.As<IMarkcraftSurveyEditorExtension>();
  RETURN_IF_FAILED(Editor->get_Parent(application.Out()));
  const auto map = application.As<IHostMapApplication>();
  // The tool draws on a map and takes clicks there, so an application without one is turned down.
  if (!map) return E_INVALIDARG;
  RETURN_IF_FAILED(map->get_Display(display.Out()));
  content_->SetDisplay(display);
  return snap_->Init(application);
}

HRESULT EditorTool::put_ReadOnly(VARIANT_BOOL ReadOnly) {
  // Set before the content is told, so that it finds the new state in the session.
  session_.readOnly = ReadOnly != VARIANT_FALSE;
  return com::Guard([&] { content_->ReadOnlyChanged(); });
}

HRESULT EditorTool::Init() {
  // The editor has turned to an object, so here it is an error if there is none that this tool can
  // handle; for Refresh it only means that the turn is over.
  return com::Guard([&] { return ReadActive(true); });
}

// Also after rows were taken back: who holds an object keeps what it had.
HRESULT EditorTool::Refresh() {
  if (!session_.computation) return S_OK;  // another tool's turn
  return com::Guard([&] { return ReadActive(false); });
}

HRESULT EditorTool::ReadActive(bool another) {
  com::Ref<ISurveyObject> active;
  VARIANT_BOOL mine = VARIANT_FALSE;
  // The content is cleared while the session still has the old computation. From here on each
  // early return leaves the tool without one, and so without a turn.
  content_->Clear();
  session_.computation.Reset();
  RETURN_IF_FAILED(session_.editor->get_ActiveObject(active.Out()));
  if (!active || FAILED(CanHandle(active, &mine)) || !mine) return another ? E_UNEXPECTED : S_OK;
  session_.computation = active;
  content_->Show(another);
  // What has just been read counts as untouched. This also notes the time of its last change,
  // against which UpdateData compares.
  StateChanged(false);
  return S_OK;
}

// The field is marked again: typing goes on as if one had just come to it.
HRESULT EditorTool::OnUndo() {
  RETURN_IF_FAILED(Refresh());
  return com::Guard([&] {
    // Only when the focus is in the form already; an undo from the map must not pull it away from
    // there.
    if (ui::IsChild(form_.hwnd(), ui::GetFocus())) form_.FocusContext();
  });
}

// Once the editor has gone on, what is left in the form belongs to nobody.
HRESULT EditorTool::Shutdown() {
  return com::Guard([&] {
    // The order matters: storing what was typed needs the computation, which is given up two lines
    // further on.
    LeaveForm();
    content_->Clear();
    session_.computation.Reset();
  });
}

// Stores the typed text only while the editor still has the same object active. Otherwise the text
// would go into a computation that the user has left, outside its turn.
void EditorTool::LeaveForm() {
  com::Ref<ISurveyObject> active;
  if (session_.computation && SUCCEEDED(session_.editor->get_ActiveObject(active.Out())) &&
      com::SameObject(active, session_.computation))
    form_.Leave();
}

HRESULT EditorTool::OnSaveEdits() {
  // Text in a field that hasn't been left yet is stored first, so that it is among the edits that
  // get saved.
  return com::Guard([&] { LeaveForm(); });
}

// What is typed belongs to the units it was typed in.
HRESULT EditorTool::UOMFormatChanged(voskSurveyUOMType Type) {
  return com::Guard([&] {
    // A 12.5 typed as feet is stored as feet here, before the cache drops that unit; afterwards
    // the same text would be read in the new one.
    LeaveForm();
    session_.units.ResetCache(Type);
    if (session_.computation) content_->UnitsChanged();
  });
}

HRESULT EditorTool::SpatialReferenceChanged() { return UOMFormatChanged(voskSurveyUOMType{-1}); }

// ---- states

void EditorTool::StateChanged(bool typed) {
  // Typed text makes the data out of date without asking the computation, which knows nothing of
  // it yet.
  typed_ = typed;
  dataState_ = typed ? voskSurveyObjectDataOutOfDate : StateOf(session_.computation);
  if (session_.computation) session_.computation->get_LatestModified(&timeTag_);
  // The site is told last, because it may ask for both states at once and has to get the new ones.
  // Before Create there is no site.
  if (!session_.site) return;
  session_.site->DataStateChanged();
  session_.site->EditingStateChanged();
}

void EditorTool::Completed() {
  VARIANT_BOOL goesOn = VARIANT_FALSE;
  // The editor goes on by itself only if the user has switched that on in the extension; if the
  // setting can't be read, the tool stays where it is.
  if (session_.naming && SUCCEEDED(session_.naming->get_AutoComplete(&goesOn)) && goesOn)
    session_.site->Completed();
}

HRESULT EditorTool::get_EditingState(voskSurveyObjectEditingState* EditingState) {
  using common::PersistState;
  const PersistState stored = common::GetSurveyObjectPersistState(session_.computation);
  // The first match wins. A computation that was never stored is New even with text typed into its
  // form; only for others does typed text mean pending changes.
  return com::Answer(stored == PersistState::kNew      ? voskSurveyObjectEditingNew
                     : typed_                          ? voskSurveyObjectEditingPendingChanges
                     : stored == PersistState::kStored ? voskSurveyObjectEditingInSync
                                                       : voskSurveyObjectEditingError,
                     EditingState);
}
HRESULT EditorTool::get_EditingStateText(BSTR* Text) { return com::CopyText({}, Text); }
HRESULT EditorTool::UpdateEditing(voskSurveyObjectEditingState* State) { return get_EditingState(State); }
HRESULT EditorTool::get_DataState(voskSurveyObjectDataState* DataState) {
  // Tells what was noted last; UpdateData is what asks the computation again.
  return com::Answer(dataState_, DataState);
}
HRESULT EditorTool::get_DataStateText(BSTR* Text) { return com::CopyText({}, Text); }

// Asked after a run of computations, which may have stored this one.
HRESULT EditorTool::UpdateData(voskSurveyObjectDataState* NewDataState) {
  return com::Guard([&]() -> HRESULT {
    // Beginning with the noted time makes a failed or omitted question look like no change.
    int32_t now = timeTag_;
    if (session_.computation) session_.computation->get_LatestModified(&now);
    // Another time means that somebody else has stored the computation, so all is read again. With
    // the same time only the state is asked anew, unless text is waiting: that stays out of date
    // until it is stored.
    if (now != timeTag_) {
      Refresh();
    } else if (!typed_) {
      dataState_ = StateOf(session_.computation);
    }
    return com::Answer(dataState_, NewDataState);
  });
}

// ---- new computations

HRESULT EditorTool::get_ObjectName(BSTR* ObjectName) {
  return com::CopyText(TextOf(kind_->name), ObjectName);
}
HRESULT EditorTool::SupportsNewObject(VARIANT_BOOL* Supports) { return AnswerBool(true, Supports); }

HRESULT EditorTool::CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) {
  if (!CanHandle) return E_POINTER;
  *CanHandle = VARIANT_FALSE;
  com::Ref<ISurveyClass> its;
  com::Ref<IHostIdentifier> object, extension;
  // An object whose class can't be found out is simply not one of this tool's, which is an answer
  // and no error. ReadActive and the editor both rely on that.
  if (!Object || FAILED(Object->get_SurveyClass(its.Out())) || !its ||
      FAILED(its->get_ObjectClsid(object.Out())) || FAILED(its->get_ExtensionClsid(extension.Out())))
    return S_OK;
  // Both have to match, since different kinds may share one class of object and differ only in the
  // extension.
  return AnswerBool(
      common::GuidFromUID(object) == kind_->object && common::GuidFromUID(extension) == kind_->surveyClass,
      CanHandle);
}

com::Ref<ISurveyClass> EditorTool::ClassIn(ISurvey* survey) const {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyClass> found;
  // The result of the search isn't needed: where the dataset lacks the class, null is returned,
  // and CanCreateNewObject takes that as a no.
  if (survey && SUCCEEDED(survey->get_SurveyDataset(dataset.Out())))
    common::FindPackageClass(dataset, voskSurveySOComputation, kind_->surveyClass, &found);
  return found;
}

HRESULT EditorTool::CanCreateNewObject(VARIANT_BOOL* CanCreate) {
  if (!CanCreate) return E_POINTER;
  *CanCreate = VARIANT_FALSE;
  com::Ref<ISurvey> target;
  com::Ref<IHostApplication> application;
  com::Ref<IHostScreenDisplay> display;
  if (!session_.editor || FAILED(session_.editor->get_TargetSurvey(target.Out())) || !target ||
      FAILED(session_.editor->get_Parent(application.Out())))
    return S_OK;
  if (const auto map = application.As<IHostMapApplication>()) map->get_Display(display.Out());
  // Constructions are computed in a plane, so neither the target nor the map may be in geographic
  // coordinates.
  return AnswerBool(!common::IsGeographicDataset(target) && !common::IsGeographicDisplay(display) &&
                        ClassIn(target) != nullptr,
                    CanCreate);
}

HRESULT EditorTool::CreateNewObject(ISurveyObject** NewObject) {
  if (!NewObject) return E_POINTER;
  *NewObject = nullptr;
  VARIANT_BOOL can = VARIANT_FALSE;
  com::Ref<ISurvey> target;
  com::Ref<IComputation> made;
  RETURN_IF_FAILED(CanCreateNewObject(&can));
  // Where nothing can be made the answer is success with a null object, so callers have to look at
  // the object, too.
  if (!can) return S_OK;
  RETURN_IF_FAILED(session_.editor->get_TargetSurvey(target.Out()));
  const auto computations = ClassIn(target).As<IComputationClass>();
  if (!computations) return E_UNEXPECTED;
  // This makes the object but stores nothing. It stays new until a step of the content stores it.
  RETURN_IF_FAILED(computations->NewComputation(target, made.Out()));
  return made.As<ISurveyObject>().CopyTo(NewObject);
}

HRESULT EditorTool::CanCreateFeature(VARIANT_BOOL* Can) { return AnswerBool(true, Can); }
HRESULT EditorTool::put_CreateFeature(VARIANT_BOOL CreateFeature) {
  session_.createsFeatures = CreateFeature != VARIANT_FALSE;
  return S_OK;
}
HRESULT EditorTool::get_CreateFeature(VARIANT_BOOL* Creates) {
  return AnswerBool(session_.createsFeatures, Creates);
}

HRESULT EditorTool::Output(IHostArray** Output) {
  if (!Output) return E_POINTER;
  *Output = nullptr;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostArray> list;
    const std::vector<com::Ref<ISurveyObject>> results = content_->Results();
    // Without results the caller gets null, not an empty array.
    if (results.empty()) return S_OK;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &list));
    for (const auto& result : results) RETURN_IF_FAILED(list->Add(result));
    return list.CopyTo(Output);
  });
}

// ---- the map

HRESULT EditorTool::GetMapToolCategory(BSTR* Category, int32_t* Priority) {
  if (!Category || !Priority) return E_POINTER;
  *Priority = kind_->categoryPriority;
  return com::CopyText(TextOf(kind_->category), Category);
}
HRESULT EditorTool::GetMapToolPriority(int32_t* Priority) { return com::Answer(kind_->priority, Priority); }
HRESULT EditorTool::get_Bitmap(uint32_t* Bitmap) {
  // Loaded when first asked for and kept until FinalRelease. The caller gets the handle, but it
  // remains this object's to delete.
  if (!picture_) picture_ = ui::LoadBitmap(kind_->bitmap);
  return com::Answer(picture_, Bitmap);
}
HRESULT EditorTool::get_Cursor(uint32_t* Cursor) {
  // The cross shows that a click would fill something; when read-only or without a computation it
  // wouldn't.
  const bool takes = session_.computation && !session_.readOnly;
  return com::Answer(ui::LoadSystemCursor(takes ? ui::IDC_CROSS : ui::IDC_ARROW), Cursor);
}

HRESULT EditorTool::Activate() {
  return com::Guard([&] {
    if (session_.site) session_.site->MapToolActivated();
    content_->Draw();
  });
}

HRESULT EditorTool::Deactivate(VARIANT_BOOL* Complete) {
  return com::Guard([&] {
    snap_->EraseFeedback();
    content_->Hide();
    if (session_.site) session_.site->MapToolDeactivated();
    return AnswerBool(true, Complete);
  });
}

// Not to be confused with the overload without arguments: this one only draws again what the map
// has wiped out and reads nothing.
HRESULT EditorTool::Refresh(uint32_t) {
  return com::Guard([&] {
    snap_->DrawFeedback();
    content_->Draw();
  });
}

// The document knows where the pointer is.
HRESULT EditorTool::Point(int32_t button, int32_t modifiers, void (ToolContent::*action)(const Pointer&)) {
  if (!session_.computation) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> place;
    com::Ref<ISurveyObject> object;
    com::Ref<IUnknown> shape;
    Pointer pointer;
    RETURN_IF_FAILED(common::GetSnappedPointer(session_.editor, &place, &object, &shape, &pointer.feature));
    // The mark of the snapped place follows the pointer even when the form is read-only; only what
    // comes after this could change something.
    snap_->SetFeedbackByPoint(nullptr, place);
    if (button != kLeftButton || session_.readOnly) return S_OK;
    const common::SurveyPlane plane(session_.survey());
    pointer.onMap = place;
    // Shift has to be the only modifier: together with Ctrl or Alt it doesn't count.
    pointer.shift = modifiers == voskSurveyModifierKeyShift;
    // A point stands where the computation reads it.
    auto at = plane.PositionOf(object.As<IKVPoint>().get());
    // Without a survey point, or with one that has no position in this plane, the snapped place on
    // the map serves instead. Where a point is drawn a little off its coordinate, the coordinate
    // has won by then.
    if (!at) at = plane.PositionOf(place.get());
    if (!at) return S_OK;
    pointer.place = *at;
    // Other snapped objects leave the point empty, so the content sees a bare place there.
    if (object.As<ISurveyPoint>()) pointer.point = object;
    pointer.segment = plane.EndsOf(shape.As<IHostSegment>());
    (content_.get()->*action)(pointer);
    return S_OK;
  });
}

HRESULT EditorTool::OnMouseDown(int32_t Button, int32_t Modifiers, int32_t, int32_t) {
  // Other buttons are stopped here already, whereas OnMouseUp hands them on and Point lets them
  // move the snap mark only.
  return Button == kLeftButton ? Point(Button, Modifiers, &ToolContent::Press) : S_OK;
}
HRESULT EditorTool::OnMouseMove(int32_t, int32_t Modifiers, int32_t, int32_t) {
  // A move has no button of its own to go by. The left one is passed since Point lets nothing else
  // through to the content.
  return Point(kLeftButton, Modifiers, &ToolContent::Move);
}
HRESULT EditorTool::OnMouseUp(int32_t Button, int32_t Modifiers, int32_t, int32_t) {
  return Point(Button, Modifiers, &ToolContent::Release);
}
HRESULT EditorTool::OnContextMenu(int32_t, int32_t, VARIANT_BOOL* Handled) {
  return AnswerBool(false, Handled);
}

// ---- keys

HRESULT EditorTool::get_AccelKeyCount(int32_t* Count) {
  return com::Guard([&] { return com::Answer(content_->AccessKeys().size(), Count); });
}

HRESULT EditorTool::GetAccelKey(int32_t Index, int32_t* VirtKeyCode, int32_t* Modifiers) {
  if (!VirtKeyCode || !Modifiers) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    const std::u16string keys = content_->AccessKeys();
    // The keys are fetched anew for every index, and there may be fewer of them than when they
    // were counted.
    if (Index < 0 || Index >= std::ssize(keys)) return E_INVALIDARG;
    *VirtKeyCode = keys[static_cast<std::size_t>(Index)];
    *Modifiers = voskSurveyModifierKeyAlt;
    return S_OK;
  });
}

// Pressed on the map: the field is brought to sight.
HRESULT EditorTool::OnKeyDown(int32_t VirtKeyCode, int32_t Modifiers) {
  // Some kinds also take the bare letter without Alt, which is possible only because the focus is
  // on the map and not in a text field.
  if (Modifiers != voskSurveyModifierKeyAlt && !(kind_->bareKeys && !Modifiers)) return S_OK;
  return com::Guard([&] {
    const auto key = static_cast<char16_t>(VirtKeyCode);
    const auto explorer = session_.editor.As<ISurveyExplorer>();
    VARIANT_BOOL open = VARIANT_FALSE;
    // Checked before the explorer is touched, so that a key which means nothing to this form
    // doesn't open it.
    if (!key || !explorer || content_->AccessKeys().find(key) == std::u16string::npos) return;
    explorer->get_IsOpen(&open);
    open ? explorer->Activate() : explorer->Open();
    form_.PressAccessKey(key);
  });
}

HRESULT EditorTool::TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) {
  if (!Handled) return E_POINTER;
  *Handled = VARIANT_FALSE;
  return com::Guard([&]() -> HRESULT {
    // Ctrl is asked for before the test for Alt, which would turn it away; the content decides
    // whether it has a use for it.
    if (KeyCode == ui::VK_CONTROL) return AnswerBool(content_->PressControl(), Handled);
    if (Modifiers != voskSurveyModifierKeyAlt) return S_OK;
    return AnswerBool(form_.PressAccessKey(static_cast<char16_t>(KeyCode)), Handled);
  });
}

// ---- the form

HRESULT EditorTool::get_hWnd(int32_t* hWnd) {
  if (!hWnd) return E_POINTER;
  return com::Guard([&] {
    // The window is made when it is first asked for, and later calls get the same one.
    if (!form_.hwnd()) form_.Open(0);
    *hWnd = static_cast<int32_t>(form_.hwnd());
    return form_.hwnd() ? S_OK : E_FAIL;
  });
}

HRESULT EditorTool::GetInitialSize(int32_t* Width, int32_t* Height) {
  if (!Width || !Height) return E_POINTER;
  const ui::Size least = form_.LeastSize();
  *Width = least.cx;
  *Height = least.cy;
  return S_OK;
}

HRESULT EditorTool::SetFocusFromContext(VARIANT_BOOL* Success) {
  return com::Guard([&] {
    const bool focused = form_.FocusContext();
    // The caller may leave out the pointer when it doesn't care whether the focus was taken.
    return Success ? AnswerBool(focused, Success) : S_OK;
  });
}

HRESULT EditorTool::HasSelection(VARIANT_BOOL* HasSelection) { return AnswerBool(false, HasSelection); }
HRESULT EditorTool::get_Selection(IResultSetDef** Selection) { return com::Answer(nullptr, Selection); }

bool EditorTool::IsExplorerActive() const {
  const auto explorer = session_.editor.As<ISurveyExplorer>();
  VARIANT_BOOL active = VARIANT_FALSE;
  // An editor without an explorer, or one that doesn't answer, counts as not active, and the form
  // is told so when it asks whether to take the focus.
  return explorer && SUCCEEDED(explorer->get_IsActive(&active)) && active;
}

}  // namespace linecraft
