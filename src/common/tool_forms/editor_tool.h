// A tool of the survey editor: a form for the active object, and what the pointer does on the map meanwhile.
// The base gets on with the editor; a tool says what it works on. `Session`, a ToolLink, is what the tool
// shares with its pages, `More` are further interfaces:
//
//   class PointTool final : public common::EditorTool<PointTool, PointSession, ISurveyExplorerActiveListRow>
#pragma once

#include "com/answer.h"
#include "com/events.h"
#include "com/module.h"
#include "com/object.h"
#include "common/map/snapping.h"
#include "common/tool_forms/editor_listener.h"
#include "common/tool_forms/tabbed_tool.h"
#include "common/tool_forms/tool_link.h"
#include "idl/host_application.h"
#include "idl/host_array.h"
#include "idl/rubberband.h"
#include "ui/drawing/gdi.h"
#include "ui/drawing/resource_picture.h"

namespace common {

// `name`, `bitmap` and `category` are resource ids, looked up when the host asks; the two
// priorities are handed on as plain numbers.
struct ToolLabel {
  int name, bitmap;
  int category, categoryPriority, priority;  // in the menu of new objects
};

// `Self` is the finished tool. The host creates the object, calls Create to connect it to the
// editor, then drives it through the interfaces below; these turn to the hooks of the tool for
// whatever depends on its kind of object. `session_` and `form_` are the state that both share.
template <class Self, class Session, class... More>
class EditorTool
    : public com::Object<Self, IMapTool, IHostPointerTool, ISurveyExplorerDetailView, ISurveyEditorTool,
                         IActiveObjectEditingState, IActiveObjectDataState, EditorListener, More...> {
 public:
  // The label has to be in place before the host asks for name, category or picture. The form
  // keeps a callback into this object, which holds as the form is a member.
  HRESULT FinalConstruct(const ToolLabel& label) {
    label_ = label;
    form_.takesFocus = [this] { return session_.IsExplorerActive(); };
    return com::CreateObject(CLSID_SnapAgentFeedback, &snap_);
  }
  void FinalRelease() {
    form_.Destroy();  // while its pages live
    // No editor in the session means there is no subscription to end.
    if (session_.editor) com::Unadvise(session_.editor, ISurveyEditorEvents::iid, &editorCookie_);
    if (picture_) ui::DeleteObject(picture_);
  }

 protected:
  // ---- what a tool says

  virtual com::Ref<ISurveyObject> Shown() const = 0;  // null: another tool's turn
  // Shutdown calls it after the form was left, which still needs what Shown() returns.
  virtual void Forget() = 0;                          // lets go of all survey objects
  virtual void ReadOnlyChanged() = 0;
  virtual void UnitsChanged() = 0;
  virtual std::vector<com::Ref<ISurveyObject>> Results() const { return {}; }

  virtual com::Ref<ISurveyClass> ClassIn(ISurveyDataset* dataset) const = 0;  // of new objects; may be null
  // Serves classes that make computations; for a class that isn't an IComputationClass it answers
  // E_UNEXPECTED, so a tool for other objects has to override it. `made` is set on success only.
  virtual HRESULT Make(ISurveyClass* its, ISurvey* target, com::Ref<ISurveyObject>* made) {
    com::Ref<IComputation> computation;
    const auto computations = com::Query<IComputationClass>(its);
    if (!computations) return E_UNEXPECTED;
    RETURN_IF_FAILED(computations->NewComputation(target, computation.Out()));
    *made = computation;
    return S_OK;
  }

  // Asked anew for each cursor and each new position of the pointer, so the answer may change with
  // the state of the tool, but should be cheap.
  virtual bool TakesPlace() const = 0;  // of a click on the map

  // ---- what it gets for that

  // Once the editor has gone on, what is left in the form belongs to nobody.
  void LeaveForm() {
    // The form is left only while its object is still the editor's active one. Otherwise its
    // contents would be put to use after the editor has turned to another object.
    com::Ref<ISurveyObject> active;
    if (const auto shown = Shown();
        shown && SUCCEEDED(session_.editor->get_ActiveObject(active.Out())) && com::SameObject(active, shown))
      form_.Leave();
  }

  // The form anew. The user types on where he was.
  template <class Read>
  static void ReadInPlace(const Read& read) {
    // EM_GETSEL packs the start of the selection in the low word and its end in the high word.
    // With "12.50" and 3 to 5 selected, the end equals the length 5, so the rest counts as marked;
    // if reading makes it "12.5000", the selection runs from 3 to the new end. A bare caret, with
    // start and end equal, goes back to its number.
    const ui::HWND field = ui::GetFocus();
    const auto selected = static_cast<ui::WPARAM>(ui::SendMessage(field, ui::EM_GETSEL));
    const int from = ui::LowWord(selected), to = ui::HighWord(selected);
    const bool marksRest = from < to && to == std::ssize(ui::GetWindowText(field));  // of what is there then
    read();
    // An end of -1 selects up to the end of the text, whatever its length is now.
    ui::SendMessage(field, ui::EM_SETSEL, from, marksRest ? -1 : to);
  }

  Session session_;
  TabbedTool form_;
  com::Ref<ISnapAgentFeedback> snap_;

 public:
  // ---- ISurveyEditorTool. Init, Refresh and CanHandle are the tool's.

  HRESULT Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) override {
    com::Ref<IHostApplication> application;
    RETURN_IF_FAILED(session_.Connect(Site, Editor));
    // A counted reference held by the editor would keep this tool from FinalRelease, which is
    // where the subscription ends.
    com::AdviseWeakly(Editor, this->ControllingUnknown(), ISurveyEditorEvents::iid, &editorCookie_);
    RETURN_IF_FAILED(Editor->get_Parent(application.Out()));
    return snap_->Init(application);
  }
  HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) override {
    // Set before the hook runs, so that the tool reads the new state from the session.
    session_.readOnly = ReadOnly != VARIANT_FALSE;
    return com::Guard([&] { ReadOnlyChanged(); });
  }
  HRESULT Shutdown() override {
    return com::Guard([&] {
      // This order matters: LeaveForm compares Shown() with the active object, and after Forget
      // there is nothing to compare.
      LeaveForm();
      Forget();
    });
  }
  HRESULT get_ObjectName(BSTR* ObjectName) override {
    return com::CopyText(os::Text(label_.name), ObjectName);
  }
  HRESULT SupportsNewObject(VARIANT_BOOL* Supports) override { return com::Answer(true, Supports); }
  HRESULT CanCreateNewObject(VARIANT_BOOL* CanCreate) override {
    com::Ref<ISurvey> target;
    com::Ref<ISurveyDataset> dataset;
    // False goes out first, so that the early returns below, before Create or with no target
    // found, leave a defined answer.
    RETURN_IF_FAILED(com::Answer(false, CanCreate));
    if (!session_.editor) return S_OK;
    RETURN_IF_FAILED(session_.FindTarget(&target, &dataset));
    // Both are needed: a dataset to work in, and a class of this tool's objects in it.
    return com::Answer(dataset && ClassIn(dataset), CanCreate);
  }
  HRESULT CreateNewObject(ISurveyObject** NewObject) override {
    VARIANT_BOOL can = VARIANT_FALSE;
    com::Ref<ISurvey> target;
    com::Ref<ISurveyDataset> dataset;
    RETURN_IF_FAILED(com::Answer(nullptr, NewObject));
    RETURN_IF_FAILED(CanCreateNewObject(&can));
    // Not being able to create isn't a failure: the caller gets S_OK and a null object.
    if (!can) return S_OK;
    // Looked up again, since CanCreateNewObject keeps the target and dataset it found to itself.
    RETURN_IF_FAILED(session_.FindTarget(&target, &dataset));
    return com::Guard([&]() -> HRESULT {
      com::Ref<ISurveyObject> made;
      RETURN_IF_FAILED(Make(ClassIn(dataset), target, &made));
      return made.CopyTo(NewObject);
    });
  }
  HRESULT CanCreateFeature(VARIANT_BOOL* CanCreateFeature) override {
    return com::Answer(true, CanCreateFeature);
  }
  HRESULT put_CreateFeature(VARIANT_BOOL CreateFeature) override {
    // Only noted in the session, where the tool and its pages can read it; nothing is created or
    // removed here.
    session_.createsFeatures = CreateFeature != VARIANT_FALSE;
    return S_OK;
  }
  HRESULT get_CreateFeature(VARIANT_BOOL* CreateFeature) override {
    return com::Answer(session_.createsFeatures, CreateFeature);
  }
  HRESULT Output(IHostArray** Output) override {
    RETURN_IF_FAILED(com::Answer(nullptr, Output));
    return com::Guard([&]() -> HRESULT {
      com::Ref<IHostArray> list;
      const std::vector<com::Ref<ISurveyObject>> results = Results();
      // No results means S_OK with a null array, so the caller has to test the pointer.
      if (results.empty()) return S_OK;
      RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &list));
      // If one result can't be added, the whole list is dropped and `Output` stays null.
      for (const auto& result : results) RETURN_IF_FAILED(list->Add(result));
      return list.CopyTo(Output);
    });
  }

  // ---- IMapTool. OnMouseDown is the tool's.

  HRESULT GetMapToolCategory(BSTR* Category, int32_t* Priority) override {
    // Tested before the priority is written, so that a call without room for the text changes
    // nothing.
    if (!Category) return E_POINTER;
    RETURN_IF_FAILED(com::Answer(label_.categoryPriority, Priority));
    return com::CopyText(os::Text(label_.category), Category);
  }
  HRESULT GetMapToolPriority(int32_t* ToolPriority) override {
    return com::Answer(label_.priority, ToolPriority);
  }
  HRESULT Activate() override { return session_.site ? session_.site->MapToolActivated() : S_OK; }
  HRESULT Deactivate(VARIANT_BOOL* Complete) override {
    // The snap mark is drawn by this tool, so it has to go before another tool takes over the map.
    HideSnap();
    if (session_.site) session_.site->MapToolDeactivated();
    return com::Answer(true, Complete);
  }
  HRESULT get_AccelKeyCount(int32_t* AccelKeyCount) override { return com::Answer(0, AccelKeyCount); }
  // The count above is 0, so no index can be valid.
  HRESULT GetAccelKey(int32_t, int32_t*, int32_t*) override { return E_INVALIDARG; }
  HRESULT get_Bitmap(uint32_t* Bitmap) override {
    // Loaded at the first request and kept for later ones. The tool still owns the handle it gives
    // out, and FinalRelease deletes it.
    if (!picture_) picture_ = ui::LoadBitmap(label_.bitmap);
    return com::Answer(picture_, Bitmap);
  }
  HRESULT get_Cursor(uint32_t* Cursor) override {
    return com::Answer(ui::LoadSystemCursor(TakesPlace() ? ui::IDC_CROSS : ui::IDC_ARROW), Cursor);
  }
  HRESULT OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) override {
    // Mouse moves may repeat a position; snapping again there would cost a search and a redraw for
    // the same mark.
    if (X == lastX_ && Y == lastY_) return S_OK;
    return com::Guard([&]() -> HRESULT {
      com::Ref<IHostPoint> place;
      if (!TakesPlace()) return HideSnap();
      RETURN_IF_FAILED(GetSnappedPointer(session_.editor, &place));
      // Noted only once snapping has succeeded, so that after a failure the same position is tried
      // again.
      lastX_ = X;
      lastY_ = Y;
      return snap_->SetFeedbackByPoint(nullptr, place);
    });
  }
  HRESULT OnMouseLeave() override { return HideSnap(); }
  // The press has taken the focus to the map, but what is typed next belongs into the form.
  HRESULT OnMouseUp(int32_t Button, int32_t, int32_t, int32_t) override {
    return com::Guard([&] {
      // Button 1 is the left one. With no object shown or a read-only form there is nothing to
      // type into, and the focus stays on the map.
      if (Button == 1 && Shown() && !session_.readOnly) form_.FocusContext();
    });
  }
  HRESULT OnDblClick() override { return S_OK; }
  HRESULT OnKeyDown(int32_t, int32_t) override { return S_OK; }
  HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL* Handled) override {
    return com::Answer(false, Handled);
  }
  using ISurveyEditorTool::Refresh;
  // This overload is the map's request to redraw and restores the snap mark; the one without
  // arguments, which reads the form anew, is the tool's. The using declaration keeps that one from
  // being hidden by this.
  HRESULT Refresh(uint32_t) override { return snap_->DrawFeedback(); }

  // ---- ISurveyExplorerDetailView

  HRESULT get_hWnd(int32_t* hWnd) override {
    return com::Guard([&]() -> HRESULT {
      // The window is made when it is first asked for, not in Create; later calls return the same
      // one.
      if (hWnd && !form_.hwnd()) form_.Open(0);
      RETURN_IF_FAILED(com::Answer(form_.hwnd(), hWnd));
      return form_.hwnd() ? S_OK : E_FAIL;
    });
  }
  HRESULT GetInitialSize(int32_t* Width, int32_t* Height) override {
    if (!Width || !Height) return E_POINTER;
    const ui::Size least = form_.LeastSize();
    *Width = least.cx;
    *Height = least.cy;
    return S_OK;
  }
  HRESULT SetFocusFromContext(VARIANT_BOOL* Success) override {
    return com::Guard([&] {
      const bool focused = form_.FocusContext();
      // `Success` may be null; the focus is moved all the same.
      return Success ? com::Answer(focused, Success) : S_OK;
    });
  }
  // Alt is required, since a plain letter is text for a field. Alt+N arrives as KeyCode 78, which
  // is u'N', and the form looks for a control with that access key. Where none has it, `Handled`
  // stays false and the key is free for others.
  HRESULT TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) override {
    RETURN_IF_FAILED(com::Answer(false, Handled));
    if (!(Modifiers & voskSurveyModifierKeyAlt)) return S_OK;
    return com::Guard([&]() -> HRESULT {
      if (!form_.PressAccessKey(static_cast<char16_t>(KeyCode))) return S_OK;
      // Pressed on the map, it leads into the form.
      const auto explorer = session_.editor.template As<ISurveyExplorer>();
      // Only S_OK from Activate counts. The key has been used by then, so it is reported as
      // handled even if the explorer doesn't become active.
      if (!session_.IsExplorerActive() && explorer && explorer->Activate() == S_OK) form_.FocusContext();
      return com::Answer(true, Handled);
    });
  }
  HRESULT HasSelection(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT get_Selection(IResultSetDef**) override { return E_NOTIMPL; }

  // ---- states. Those themselves are the tool's.

  HRESULT get_EditingStateText(BSTR* Text) override { return com::CopyText({}, Text); }
  HRESULT UpdateEditing(voskSurveyObjectEditingState* State) override {
    return com::Guard([&]() -> HRESULT {
      // Leaving the form can change the object, so it comes before the question for the state.
      LeaveForm();
      return this->get_EditingState(State);
    });
  }
  HRESULT get_DataStateText(BSTR* Text) override { return com::CopyText({}, Text); }
  // Unlike UpdateEditing, it doesn't leave the form, so text still being typed isn't part of the
  // answer.
  HRESULT UpdateData(voskSurveyObjectDataState* State) override { return this->get_DataState(State); }

  // ---- the editor tells

  HRESULT OnStopEditing(VARIANT_BOOL Save) override { return Save ? S_OK : ReadChangedBack(); }
  HRESULT OnSaveEdits() override {
    return com::Guard([&] { LeaveForm(); });
  }
  HRESULT OnUndo() override { return ReadChangedBack(); }
  // Goes through OnUndo, so that a tool that overrides it has redo covered as well.
  HRESULT OnRedo() override { return this->OnUndo(); }
  HRESULT OnAbort() override { return ReadChangedBack(); }
  // What is typed belongs to the units it was typed in.
  HRESULT UOMFormatChanged(voskSurveyUOMType Type) override {
    return com::Guard([&] {
      // The form is left while the old format is still cached, then the cache is reset, and only
      // then are the fields written in the new units. Resetting first would read a typed number in
      // the wrong unit.
      LeaveForm();
      session_.units.ResetCache(Type);
      if (Shown()) UnitsChanged();
    });
  }
  // Takes the same path as a change of units: leave the form, reset the cache, show the values
  // again.
  HRESULT SpatialReferenceChanged() override { return UOMFormatChanged(voskSurveyUOMType{-1}); }

 private:
  // Objects are shared: as long as one is held, it keeps values that were taken back.
  HRESULT ReadChangedBack() {
    // Without an object shown there is nothing to read, and the event is answered with S_OK.
    const bool any = Shown() != nullptr;
    return any ? this->Refresh() : S_OK;
  }
  HRESULT HideSnap() {
    // Forgets the last position, so that the next move draws the mark again even if the pointer
    // comes back to the same pixel.
    lastX_ = lastY_ = -1;
    return snap_->EraseFeedback();
  }

  ToolLabel label_{};
  ui::HBITMAP picture_ = 0;
  uint32_t editorCookie_ = 0;
  int32_t lastX_ = -1, lastY_ = -1;
};

}  // namespace common
