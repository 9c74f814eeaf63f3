/*
 * Links a survey editor to a tool whose form pages, drawing and input handling come from an
 * exchangeable content object. The active computation is read into a session that the tool and its
 * content share, and changes in typing or data state are then passed to the content and the editor
 * site. Mouse events are snapped, turned into positions on the survey plane and handed on as
 * pointer records; keys are matched against the letters the content offers. FinalConstruct has to
 * come first because it makes the content, then Create supplies the display, and Init or Refresh
 * loads the computation.
 */
#include "linecraft/tools/cogo_tool.h"

#include "common/constructions/survey_plane.h"
#include "common/identifiers.h"
#include "common/map/snapping.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "common/values/spatial_units.h"
#include "idl/host_display.h"

namespace linecraft {

namespace {

constexpr int32_t kLeftButton = 1;

// Several flags can be set at once, so the order of the tests decides: a state that is both out of
// date and incomplete is reported as incomplete. An object that is no computation, or whose check
// fails, counts as out of date, so it never passes for valid.
voskSurveyObjectDataState StateOf(ISurveyObject* computation) {
  constexpr int32_t kMask = voskSurveyComputationStateOutOfDate | voskSurveyComputationStateIncomplete |
                            voskSurveyComputationStateIncorrect;
  const auto its = com::Query<IComputation>(computation);
  int32_t state = 0;
  if (!its || FAILED(its->CheckState(kMask, &state))) return voskSurveyObjectDataOutOfDate;
  return state & voskSurveyComputationStateIncomplete  ? voskSurveyObjectDataIncomplete
         : state & voskSurveyComputationStateIncorrect ? voskSurveyObjectDataIncorrect
         : state & voskSurveyComputationStateOutOfDate ? voskSurveyObjectDataOutOfDate
                                                       : voskSurveyObjectDataValid;
}

// The result is empty when the editor is null or its parent is not a map application; callers test
// for that before using it.
com::Ref<IHostMapApplication> MapOf(ISurveyEditor* editor) {
  com::Ref<IHostApplication> application;
  if (editor) editor->get_Parent(application.Out());
  return application.As<IHostMapApplication>();
}

}  // namespace

// ---- life

HRESULT CogoTool::FinalConstruct(const ToolKind* kind, Content content) {
  kind_ = kind;
  // The owner is set before the content is made, since the factory receives this session and may
  // already call back through it. The pages are in the form before the base class constructs
  // itself.
  session_.owner = this;
  content_ = content(&session_);
  content_->AddPages(&form_);
  return EditorTool::FinalConstruct({.name = kind->name,
                                     .bitmap = kind->bitmap,
                                     .category = kind->category,
                                     .categoryPriority = kind->categoryPriority,
                                     .priority = kind->priority});
}

void CogoTool::FinalRelease() {
  // The content lets go of its data and of the display before the base class is released; the
  // content object itself lives on until the tool is destroyed.
  content_->Clear();
  content_->SetDisplay(nullptr);
  EditorTool::FinalRelease();
}

HRESULT CogoTool::Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) {
  com::Ref<IHostScreenDisplay> display;
  // The base class goes first. An editor outside a map application is refused with E_INVALIDARG,
  // because the content needs a screen display to draw on.
  RETURN_IF_FAILED(EditorTool::Create(Site, Editor));
  const auto map = MapOf(Editor);
  if (!map) return E_INVALIDARG;
  RETURN_IF_FAILED(map->get_Display(display.Out()));
  content_->SetDisplay(display);
  return S_OK;
}

HRESULT CogoTool::Init() {
  if (!session_.editor) return E_UNEXPECTED;
  return com::Guard([&] { return ReadActive(true); });
}

// Also after rows were taken back: who holds an object keeps what it had.
HRESULT CogoTool::Refresh() {
  if (!session_.computation) return S_OK;  // another tool's turn
  return com::Guard([&] { return ReadActive(false); });
}

// Drops what was shown and loads the editor's active object. With another set, a different object
// has come: the objects made earlier are forgotten too, and finding nothing suitable is an error.
// Without it this is a reread, where nothing suitable simply leaves the tool empty and returns
// S_OK.
HRESULT CogoTool::ReadActive(bool another) {
  com::Ref<ISurveyObject> active;
  VARIANT_BOOL mine = VARIANT_FALSE;
  // The content is cleared while the session still names the old computation. From here until the
  // new one is assigned the session has none, so an early return leaves an empty tool, not a
  // half-read one.
  content_->Clear();
  session_.TellUnknown({});
  session_.computation.Reset();
  session_.LetGoOfMade();
  if (another) session_.madeBefore.clear();
  RETURN_IF_FAILED(session_.editor->get_ActiveObject(active.Out()));
  if (!active || FAILED(CanHandle(active, &mine)) || !mine) return another ? E_UNEXPECTED : S_OK;
  session_.computation = active;
  dataState_ = StateOf(active);  // a report is shown by it
  content_->Show(another);
  // Beside a new one people still read what the last one has told.
  if (!another || common::GetSurveyObjectPersistState(active) != common::PersistState::kNew) Tell({});
  // Nothing typed is waiting after a read. This also takes the new time tag and tells the site.
  StateChanged(false);
  return S_OK;
}

// The field is marked again: typing goes on as if one had just come to it.
HRESULT CogoTool::OnUndo() {
  RETURN_IF_FAILED(Refresh());
  return com::Guard([&] {
    // The focus is touched only if it is already inside the form, so an undo started elsewhere
    // does not pull it here.
    if (ui::IsChild(form_.hwnd(), ui::GetFocus())) form_.FocusContext();
  });
}

// Without a computation the plain Refresh and the mouse handlers do nothing until Init reads an
// object again.
void CogoTool::Forget() {
  content_->Clear();
  session_.made.clear();
  session_.madeBefore.clear();
  session_.computation.Reset();
}

// ---- states

void CogoTool::StateChanged(bool typed) {
  typed_ = typed;
  // Typed input makes the state out of date without asking the computation, which is checked only
  // when nothing is waiting. Both fields are set before the content and the site are told, so
  // either can ask back and get the new answer.
  dataState_ = typed ? voskSurveyObjectDataOutOfDate : StateOf(session_.computation);
  content_->StateChanged();
  Stored();
  if (!session_.site) return;
  session_.site->DataStateChanged();
  session_.site->EditingStateChanged();
}

void CogoTool::Completed() {
  if (session_.CompletesObjects()) session_.site->Completed();
}

// What stands there is about the computation as it was, also if "Compute" has told it. But a value that can't
// be taken tells there why.
void CogoTool::Tell(std::u16string_view text) {
  if (!text.empty() || !ui::HoldsTyped(form_.hwnd())) common::ShowStatus(session_.editor, text);
}

// Waiting input outranks storage: a stored computation with typed_ set answers pending changes,
// not in sync. A persist state other than new or stored is answered as an error.
HRESULT CogoTool::get_EditingState(voskSurveyObjectEditingState* EditingState) {
  using common::PersistState;
  const PersistState stored = common::GetSurveyObjectPersistState(session_.computation);
  return com::Answer(typed_ || session_.unknownNote.isShown() ? voskSurveyObjectEditingPendingChanges
                     : stored == PersistState::kNew           ? voskSurveyObjectEditingNew
                     : stored == PersistState::kStored        ? voskSurveyObjectEditingInSync
                                                              : voskSurveyObjectEditingError,
                     EditingState);
}
HRESULT CogoTool::get_DataState(voskSurveyObjectDataState* DataState) {
  return com::Answer(dataState_, DataState);
}

// Asked after each step of the editor, and each run of computations: they may have stored this one.
HRESULT CogoTool::UpdateData(voskSurveyObjectDataState* NewDataState) {
  return com::Guard([&]() -> HRESULT {
    // Starting from the old tag means that a missing computation, or a call that sets nothing,
    // counts as unchanged.
    int32_t now = timeTag_;
    if (session_.computation) session_.computation->get_LatestModified(&now);
    // The exchange keeps the new tag and compares the old one: with 7 kept and 9 read, the
    // computation was changed elsewhere. Computed() is asked only then, and if it returns true the
    // reread is skipped.
    if (std::exchange(timeTag_, now) != now && !content_->Computed()) {
      ReadInPlace([&] { Refresh(); });
    } else if (IsValid()) {
      // Only a valid state is checked again here, as a change in other objects can make it out of
      // date. Any other state stays until the next read or StateChanged.
      dataState_ = StateOf(session_.computation);
      content_->StateChanged();
    }
    return com::Answer(dataState_, NewDataState);
  });
}

// ---- new computations

HRESULT CogoTool::CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) {
  // The answer is false from the start, so a null object or a failing query means "not mine" with
  // S_OK. Both the object class and the extension class must match the tool's kind.
  RETURN_IF_FAILED(com::Answer(false, CanHandle));
  com::Ref<ISurveyClass> its;
  com::Ref<IHostIdentifier> object, extension;
  if (!Object || FAILED(Object->get_SurveyClass(its.Out())) || !its ||
      FAILED(its->get_ObjectClsid(object.Out())) || FAILED(its->get_ExtensionClsid(extension.Out())))
    return S_OK;
  return com::Answer(
      common::GuidFromUID(object) == kind_->object && common::GuidFromUID(extension) == kind_->surveyClass,
      CanHandle);
}

com::Ref<ISurveyClass> CogoTool::ClassIn(ISurveyDataset* dataset) const {
  com::Ref<ISurveyClass> found;
  common::FindPackageClass(dataset, voskSurveySOComputation, kind_->surveyClass, &found);
  return found;
}

HRESULT CogoTool::CanCreateNewObject(VARIANT_BOOL* CanCreate) {
  com::Ref<IHostScreenDisplay> display;
  // Geographic displays rule out new objects; otherwise the base class decides.
  if (const auto map = MapOf(session_.editor)) map->get_Display(display.Out());
  return common::IsGeographicDisplay(display) ? com::Answer(false, CanCreate)
                                              : EditorTool::CanCreateNewObject(CanCreate);
}

// ---- the map

HRESULT CogoTool::Activate() {
  return com::Guard([&] {
    EditorTool::Activate();
    content_->Draw();
  });
}

HRESULT CogoTool::Deactivate(VARIANT_BOOL* Complete) {
  return com::Guard([&] {
    // The drawing is hidden before the base class deactivates, the reverse of Activate, which
    // draws after it.
    content_->Hide();
    return EditorTool::Deactivate(Complete);
  });
}

HRESULT CogoTool::Refresh(uint32_t hDC) {
  return com::Guard([&] {
    EditorTool::Refresh(hDC);
    content_->Draw();
  });
}

// The document knows where the pointer is.
HRESULT CogoTool::Point(int32_t button, int32_t modifiers, void (ToolContent::*action)(const Pointer&)) {
  if (!session_.computation) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostPoint> place;
    com::Ref<ISurveyObject> object;
    com::Ref<IUnknown> shape;
    Pointer pointer;
    RETURN_IF_FAILED(common::GetSnappedPointer(session_.editor, &place, &object, &shape, &pointer.feature));
    // Snap feedback comes before the button test, so it follows the pointer even when the
    // computation is read-only.
    snap_->SetFeedbackByPoint(nullptr, place);
    if (button != kLeftButton || session_.readOnly) return S_OK;
    const common::SurveyPlane plane(session_.survey());
    pointer.onMap = place;
    // Shift counts only when pressed alone; Shift with Ctrl gives false.
    pointer.shift = modifiers == voskSurveyModifierKeyShift;
    // A point stands where the computation reads it.
    auto at = plane.PositionOf(object.As<IKVPoint>().get());
    // If the snapped object has no position of its own, the snapped place is used. If that can't
    // be put on the plane either, the content is not called.
    if (!at) at = plane.PositionOf(place.get());
    if (!at) return S_OK;
    pointer.place = *at;
    if (object.As<ISurveyPoint>()) pointer.point = object;
    pointer.segment = plane.Place(shape.As<IHostSegment>());
    (content_.get()->*action)(pointer);
    return S_OK;
  });
}

HRESULT CogoTool::OnMouseDown(int32_t Button, int32_t Modifiers, int32_t, int32_t) {
  return Button == kLeftButton ? Point(Button, Modifiers, &ToolContent::Press) : S_OK;
}
HRESULT CogoTool::OnMouseMove(int32_t, int32_t Modifiers, int32_t, int32_t) {
  // A move is passed on as if the left button were meant, or the button test in Point would stop
  // it. The content thus also gets moves with no button held.
  return Point(kLeftButton, Modifiers, &ToolContent::Move);
}
HRESULT CogoTool::OnMouseUp(int32_t Button, int32_t Modifiers, int32_t, int32_t) {
  // Any button reaches Point here, so the snap feedback is renewed, but only the left one reaches
  // the content.
  return Point(Button, Modifiers, &ToolContent::Release);
}

// ---- keys

HRESULT CogoTool::get_AccelKeyCount(int32_t* Count) {
  return com::Guard([&] { return com::Answer(content_->AccessKeys().size(), Count); });
}

HRESULT CogoTool::GetAccelKey(int32_t Index, int32_t* VirtKeyCode, int32_t* Modifiers) {
  if (!VirtKeyCode || !Modifiers) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    const std::u16string keys = content_->AccessKeys();
    // One key for each character of the string: with three characters, indexes 0 to 2 are valid
    // and 3 is refused. Each is reported together with Alt.
    if (Index < 0 || Index >= std::ssize(keys)) return E_INVALIDARG;
    *VirtKeyCode = keys[Index];
    *Modifiers = voskSurveyModifierKeyAlt;
    return S_OK;
  });
}

// Pressed on the map: the field is brought to sight. A bare letter never turns the page.
HRESULT CogoTool::OnKeyDown(int32_t VirtKeyCode, int32_t Modifiers) {
  // Alt must be the only modifier. A key without modifiers passes only for kinds that allow bare
  // keys.
  if (Modifiers != voskSurveyModifierKeyAlt && !(kind_->bareKeys && !Modifiers)) return S_OK;
  return com::Guard([&] {
    const auto key = static_cast<char16_t>(VirtKeyCode);
    const auto explorer = session_.editor.As<ISurveyExplorer>();
    VARIANT_BOOL open = VARIANT_FALSE;
    // Virtual key codes of letters equal their capitals, so 0x41 is looked up as 'A'. Keys the
    // content does not offer leave the explorer alone.
    if (!key || !explorer || content_->AccessKeys().find(key) == std::u16string::npos) return;
    explorer->get_IsOpen(&open);
    open ? explorer->Activate() : explorer->Open();
    // With Alt the whole form looks for the key, which may lead to another page; a bare key is
    // given to the current page only.
    common::TabPage* const there = Modifiers ? &form_ : form_.page();
    there->PressAccessKey(key);
  });
}

HRESULT CogoTool::TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) {
  if (KeyCode == ui::VK_CONTROL)
    return com::Guard([&] { return com::Answer(content_->PressControl(), Handled); });
  // Any modifier state other than Alt alone is passed on as none, so Ctrl with Alt reaches the
  // base class as 0.
  return EditorTool::TranslateMnemonic(KeyCode, Modifiers == voskSurveyModifierKeyAlt ? Modifiers : 0,
                                       Handled);
}

}  // namespace linecraft
