/*
 * Joins the parts of the survey editor and sets the order in which they learn of a change. Calls
 * from the host, the explorer window, the tools and other programs end in a few common paths.
 * Switch puts the tool away, changes what is shown and enters a tool again; SetsChanged wraps it
 * for changes of the result sets; RowsChanged and ReadAgain renew what was read from the database.
 * Steps that would take an object or a form from a tool that is still at work are posted through
 * later_ and run afterwards.
 */
#include "survey_editor/survey_editor.h"

#include <algorithm>

#include "com/answer.h"
#include "com/module.h"
#include "com/variant.h"
#include "common/editing/running_editor.h"
#include "common/layers/survey_layers.h"
#include "common/message_box.h"
#include "common/objects/others_mark.h"
#include "common/tool_forms/object_edit.h"
#include "common/tool_forms/sketch_vertices.h"
#include "common/values/spatial_units.h"
#include "idl/host_display.h"
#include "idl/host_map.h"
#include "idl/layerhost.h"
#include "os/resources.h"
#include "survey_editor/definitions.h"
#include "survey_editor/deletion.h"
#include "survey_editor/drawn_feature.h"
#include "survey_editor/formats/predefined_formats.h"
#include "survey_editor/resource_ids.h"
#include "ui/dialogs/dialog.h"

namespace survey_editor {

// Set by Startup and null again after Shutdown.
static SurveyEditor* running = nullptr;

SurveyEditor* SurveyEditor::Running() { return running; }

// The first part that knows the interface answers, so the order of this list decides if two of
// them offer the same one.
void* SurveyEditor::FindFace(const GUID& iid) {
  for (void* found : {explorer_.Find(iid), sketch_.Find(iid), units_.Find(iid), extensions_.Find(iid),
                      snapping_.Find(iid), highlight_.Find(iid), site_.Find(iid), host_.Find(iid)}) {
    if (found) return found;
  }
  return nullptr;
}

// ---- start and end

HRESULT SurveyEditor::Startup(VARIANT* InitializationData) {
  if (!InitializationData) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostApplication> application;
    // The variant must hold an object that offers the extension's interface. Anything else is
    // refused before a part has been connected.
    const auto door = InitializationData->vt == VT_UNKNOWN
                          ? com::Query<ICorvaneSurveyExtension>(InitializationData->punkVal)
                          : nullptr;
    if (!door) return E_INVALIDARG;
    RETURN_IF_FAILED(door->get_Application(application.Out()));
    running = this;
    host_.Connect(application);
    // The host link has to be connected first, since the sketch takes its editor from there.
    sketch_.Connect(host_.editor());
    tools_.Open(&site_, this);
    extensions_.Start();
    keys_.Open(&tools_, [this] { return KeyPlaces(); });
    // The host may be in a session already, which is then taken up as if it had just started.
    if (host_.EditWorkspace()) SessionStarted();
    return S_OK;
  });
}

HRESULT SurveyEditor::Shutdown() {
  keys_.Close();
  explorer_.Close();
  // Posted steps hold `this` and would otherwise run on parts that are closed by then.
  later_.DropAll();
  tools_.Close();
  extensions_.Stop();
  shown_.sets.Clear();
  shown_.object.Clear();
  session_.Stop();
  session_.Forget();
  sketch_.Connect(nullptr);
  units_.Clear();
  snapping_.Close();
  highlight_.Close();
  host_.Disconnect();
  running = nullptr;
  return S_OK;
}

// ---- what the host tells

bool SurveyEditor::IsReadOnly(ISurveyObject* object) {
  const voskSurveyEditState state = session_.state();
  VARIANT_BOOL locked = VARIANT_TRUE;
  if (state == voskSurveyStateNotEditing || state == voskSurveyStateEditingLocked) return true;
  return !object || !sketch_.IsEdited(object) || FAILED(object->IsLocked(&locked)) || locked;
}

bool SurveyEditor::SessionChanged(bool targetChanged) {
  FollowUnits();
  // Outside the detail view no object is fetched, and null makes the tools read-only.
  const bool opened = tools_.SetReadOnly(IsReadOnly(shown_.InDetail() ? shown_.object.Get() : nullptr));
  if (ExplorerWindow* window = explorer_.window()) window->UpdateState();
  if (targetChanged) Fire(&ISurveyEditorEvents::TargetSurveyChanged);
  return opened;
}

// Whoever had a project before may have changed what the form and the map show. Forms store all that a page
// shows, and people click where they see a point.
void SurveyEditor::ProjectsChanged(bool targetChanged) {
  if (SessionChanged(targetChanged)) RowsChanged();
  const auto view = com::Query<IHostMapView>(host_.map());
  // Asking resets the flag, so it is asked first and is used up even when there is no view to
  // refresh.
  if (session_.TookProjects() && view) view->Refresh();
}

// Those that this user has locked meanwhile can be edited from now on, whichever he chooses.
std::vector<com::Ref<ISurvey>> SurveyEditor::WritableSurveys() {
  // The step runs after the call below, which may take further locks. Only then does the session
  // know of projects that have come into this user's hands.
  later_.Post([this] { ProjectsChanged(false); });
  return session_.WritableSurveys(host_.map());
}

void SurveyEditor::LayersChanged() {
  ProjectsChanged(session_.Follow(host_.map()));
  if (ExplorerWindow* window = explorer_.window()) window->LayersChanged();
}

void SurveyEditor::SpatialReferenceChanged() { Fire(&ISurveyEditorEvents::SpatialReferenceChanged); }

// Whatever is held of the document's data would keep its workspaces open.
void SurveyEditor::DocumentCloses() {
  session_.Forget();
  // This goes through Switch, so the tool leaves its object before set and object are cleared.
  ClearResultSets();
  if (ExplorerWindow* window = explorer_.window()) window->ForgetSearch();
  tools_.ForgetOutput();
  snapping_.Close();
  extensions_.ForgetDocument();
}

void SurveyEditor::SessionStarted() {
  // Whether a form was opened for input doesn't matter here, since a set that is shown is read
  // anew below in either case.
  SessionChanged(session_.Start(host_.EditWorkspace(), host_.map()));
  Fire(&ISurveyEditorEvents::OnStartEditing);
  if (shown_.set()) RowsChanged();  // others may have stored since it was shown
}

void SurveyEditor::SessionStopped(bool saved) {
  const bool hadTarget = session_.Stop();
  // After a save in the list view nothing is read again. After changes were given up, or with a
  // form open, everything is.
  const bool changesBack = !saved || shown_.InDetail();  // a form may hold what was refused
  sketch_.Forget();
  // The old rows go before tools and listeners are called, and are read anew only when these have
  // heard that the session is over.
  if (changesBack) ForgetRows();
  tools_.SetReadOnly(true);
  if (hadTarget) Fire(&ISurveyEditorEvents::TargetSurveyChanged);
  Fire(&ISurveyEditorEvents::OnStopEditing, saved ? VARIANT_TRUE : VARIANT_FALSE);
  if (changesBack) ReadAgain(&ISurveyEditorEvents::OnUndo);  // the tools read again only then
}

void SurveyEditor::BeforeSave() {
  // Listeners may still store during this event, so the operation is stopped after it.
  Fire(&ISurveyEditorEvents::OnSaveEdits);
  sketch_.StopOperation(nullptr);  // a tool that failed may have left it open
  MoveDrawnCorners(common::FindEditSketch(this), host_.EditWorkspace());  // it may be finished next
  // Input that waits in a covered form isn't part of the save, so the user gets to see it again.
  if (explorer_.coversForm() && explorer_.window()->HoldsTyped()) explorer_.window()->BackToForm();
}

// An operation that is still open has to end first, so that undo finds it complete, or already
// taken back if a store of it failed.
void SurveyEditor::BeforeUndo() { sketch_.StopOperation(nullptr); }

// Only drops what is held and reads nothing, so that callers can put other steps between this and
// ReadAgain.
void SurveyEditor::ForgetRows() {
  if (ExplorerWindow* window = explorer_.window()) window->Forget();
  shown_.object.ReadAgain();
  snapping_.Forget();
}

void SurveyEditor::RowsChanged(Event event) {
  ForgetRows();
  ReadAgain(event);
  MoveDrawnCorners(common::FindEditSketch(this), host_.EditWorkspace());
}

void SurveyEditor::Aborted() {
  ForgetRows();
  sketch_.Forget();
  later_.Post([this] {          // a tool that aborts is still walking through its own pages
    shown_.object.ReadAgain();  // who has asked for it since then got what was taken back
    ReadAgain(&ISurveyEditorEvents::OnAbort);
  });
}

// The lists first, by IDs alone: as long as a tool holds the active object, reading it would give the old
// values again. Tools let go when they hear the event.
void SurveyEditor::ReadAgain(Event event) {
  // What is selected in the window has to be in the lists before these are read anew.
  if (ExplorerWindow* window = explorer_.window()) window->ReadSelection();
  shown_.Refresh();
  if (shown_.IsOutOfDate()) Switch([this] { shown_.Update(); }, false);
  Fire(event);
  if (ExplorerWindow* window = explorer_.window()) window->ShowSet();
}

// A map that is drawn anew shows what other programs have stored, and the explorer does, too.
void SurveyEditor::FollowOthers() {
  const ResultSet* const set = shown_.set();
  com::Ref<IHostWorkspace> workspace;
  if (!set || set->lists.empty()) return;
  set->lists[set->shown].surveyClass->GetWorkspace(workspace.Out());
  const int64_t mark = common::OthersMark(workspace);
  // Compared here so that not every drawing posts a step, and again in the step, since several may
  // be waiting. If two drawings post mark 7, the first step sets othersMark_ to 7 and reads, and
  // the second finds 7 and does nothing.
  if (othersMark_ == mark) return;
  later_.Post([this, mark] {
    if (shown_.InDetail() && !IsReadOnly(shown_.object.Get())) {  // the form may hold what was typed
      // An editable form gets only its state checked, once for each mark. othersMark_ keeps its
      // old value, so a later drawing still has the rows read when the form is closed or
      // read-only.
      if (std::exchange(stateMark_, mark) != mark) FollowState();
      return;
    }
    if (std::exchange(othersMark_, mark) != mark) RowsChanged();
  });
}

void SurveyEditor::FormatsChanged(voskSurveyUOMType type) {
  Fire(&ISurveyEditorEvents::UOMFormatChanged, type);
  if (ExplorerWindow* window = explorer_.window()) window->ShowSet();
  if (const auto view = com::Query<IHostMapView>(host_.map())) view->Refresh();  // labels have units
}

// Whoever works in feet types feet. The project edited last counts, or else the first data on the map. While
// something waits in a form, it keeps the units in which that was typed.
void SurveyEditor::FollowUnits() {
  if (const ExplorerWindow* window = explorer_.window(); window && window->HoldsTyped()) return;
  // The survey of the last session still counts after its end. Without a reference from there, the
  // first layer that has one decides.
  com::Ref<IHostSpatialReference> data = common::ReferenceOf(session_.recent());
  for (const common::SurveyLayer& layer : common::SurveyLayers(host_.map())) {
    if (!data) data = common::ReferenceOf(layer.dataset);
  }
  if (data && FollowUnitsOf(data)) FormatsChanged(voskSurveyUOMType{-1});
}

// ---- the sketch

void SurveyEditor::ObjectStored() { shown_.Remember(); }

// The lists are read at once, by their IDs, while the object and its tool wait for the posted
// step.
void SurveyEditor::OperationStopped() {
  ExplorerWindow* window = explorer_.window();
  if (window) window->ReadSelection();
  shown_.Refresh();
  // The tool that has stored or deleted its object is still at work.
  later_.Post([this] {
    FollowObject();
    MoveDrawnCorners(common::FindEditSketch(this), host_.EditWorkspace());
  });
  if (!window) return;
  window->Forget();
  window->ShowSet();
}

// If the object's row is gone, or one can be chosen again, the tool has to change, too. Otherwise
// the present tool only checks its state.
void SurveyEditor::FollowObject() {
  ExplorerWindow* const window = explorer_.window();
  if (shown_.IsOutOfDate()) {
    Switch([this] { shown_.Update(); }, false);
    if (window) window->ShowSet();
  } else {
    FollowState();
  }
}

void SurveyEditor::FollowState() {
  const auto form = com::Query<IActiveObjectDataState>(tools_.active());
  voskSurveyObjectDataState state{};
  if (!form) return;
  // The value isn't used here. The call lets the tool work out its state before the window is told
  // to update.
  form->UpdateData(&state);
  ToolStateChanged();
}

// The stack is the document's, so steps of the host and of this editor are undone in the order in
// which they were made.
HRESULT SurveyEditor::UndoOrRedo(bool undo) {
  com::Ref<IHostOperationStack> stack;
  if (!host_.document()) return E_UNEXPECTED;
  RETURN_IF_FAILED(host_.document()->get_OperationStack(stack.Out()));
  if (!stack) return E_UNEXPECTED;
  return undo ? stack->Undo() : stack->Redo();
}

// ---- the active object and its tool

void SurveyEditor::Switch(const std::function<void()>& change, bool focus) {
  // The tool leaves while its object is still the active one, and only then does `change` replace
  // it. Units are settled before the next tool enters, so its form starts with the right ones.
  tools_.Leave(explorer_.detail());
  change();
  FollowUnits();
  // In a list, or without an explorer window, the object is active but no tool is entered for it.
  const com::Ref<ISurveyObject> object =
      shown_.InDetail() && explorer_.detail() ? shown_.object.Get() : nullptr;
  if (object) tools_.Enter(object, explorer_.detail(), IsReadOnly(object), focus);
  ObjectChanged();
}

void SurveyEditor::ObjectChanged() {
  highlight_.Refresh();
  Fire(&ISurveyEditorEvents::ActiveObjectChanged);
}

void SurveyEditor::SetsChanged(const std::function<void()>& change, bool focus) {
  // The selection belongs to the set that is active now, and `change` may open another one or
  // remove this one.
  if (ExplorerWindow* window = explorer_.window()) window->ReadSelection();
  Switch(change, focus);
  if (ExplorerWindow* window = explorer_.window()) window->ShowSet();
  Fire(&ISurveyEditorEvents::ActiveResultSetChanged);
}

voskSurveyObjectEditingState SurveyEditor::StoreTyped() {
  // Stays at its zero value when the active tool can't tell an editing state.
  voskSurveyObjectEditingState state{};
  if (const auto form = com::Query<IActiveObjectEditingState>(tools_.active())) form->UpdateEditing(&state);
  return state;
}

// Tries to get waiting input stored, first by taking the focus from its field and then through the
// tool. Only what is left after both leads to a question. The caller must not go on after false.
bool SurveyEditor::MayLeaveForm() {
  ExplorerWindow* const window = explorer_.window();
  const ui::HWND form = window ? window->detail().form() : 0, field = ui::GetFocus();
  if (!form) return true;
  if (ui::IsChild(form, field)) {  // it stores what was typed when it loses the focus
    ui::SetFocus(window->hwnd());
    // The field may have been destroyed while it stored, and the form gets the focus instead.
    ui::FocusControl(ui::IsWindow(field) ? field : form);
  }
  if (window->HoldsTyped()) StoreTyped();  // the row of a list has waited for the next one
  if (!window->HoldsTyped()) return true;
  // No is the default button, so a hasty Enter keeps what was typed and leads back to the form.
  if (ui::MessageBox(0, os::Text(IDS_INCOMPLETE), os::Text(IDS_EXPLORER),
                     ui::MB_YESNO | ui::MB_DEFBUTTON2 | ui::MB_ICONWARNING) != ui::IDYES) {
    window->BackToForm();
    return false;
  }
  if (ui::GiveUpRefused(window->detail().form())) StoreTyped();  // what was typed beside it
  return true;
}

void SurveyEditor::OpenSet(int index) {
  if (MayLeaveForm()) SetsChanged([&] { shown_.Open(index); }, true);
}

void SurveyEditor::OpenList(int list) {
  if (!MayLeaveForm()) return;
  // fromForm is taken before the mode changes; inside the step InDetail would already answer for
  // the list.
  SetsChanged(
      [&, fromForm = shown_.InDetail()] {
        ResultSet* set = shown_.set();
        set->mode = voskSurveyRSViewList;
        set->shown = list;
        // `selected` has to be in ascending order, since it is searched by halves here and in
        // Delete. With 3 and 7 selected, a focus on 7 keeps the selection, and a focus on 12
        // clears it.
        ObjectList& opened = set->lists[list];
        // The form has gone on to another object than was chosen in the list.
        if (fromForm && !std::ranges::binary_search(opened.selected, opened.focused)) opened.selected.clear();
        if (!opened.ids.empty())
          shown_.Activate(list, opened.focused >= 0 ? opened.focused : opened.ids.front());
      },
      false);
}

void SurveyEditor::OpenObject(int list, int32_t id) {
  if (!MayLeaveForm()) return;
  const bool wasDetail = shown_.InDetail();
  const auto open = [&] {
    shown_.set()->mode = voskSurveyRSViewDetail;
    shown_.Activate(list, id);
  };
  // Coming from the list counts as a change of the set, with ActiveResultSetChanged. From one
  // object to the next in the form, only the tool and the object change.
  if (!wasDetail) return SetsChanged(open, true);
  Switch(open, false);
  if (ExplorerWindow* window = explorer_.window()) window->ShowObject();
}

// No tool is entered in a list, so the focus can move on without Switch.
void SurveyEditor::FocusObject(int list, int32_t id) {
  shown_.Activate(list, id);
  ObjectChanged();
}

void SurveyEditor::Find(const com::String& name, IResultSetDef* definition) {
  // A user who stays in the form has cancelled the search, which is no failure and gets no
  // message.
  if (MayLeaveForm() && FAILED(NewResultSet(name.get(), definition, voskSurveyRSViewList, nullptr)))
    common::ShowResourceMessageBox(os::ModuleResources(), IDS_SEARCH_FAILED, IDS_EXPLORER, true);
}

// In the detail view this is the shown object, or nothing while that has no ID yet. In a list it
// is what the window has selected, which is read first.
IDs SurveyEditor::Chosen() {
  if (!shown_.set() || shown_.set()->lists.empty()) return {};
  if (shown_.InDetail()) return shown_.object.id() < 0 ? IDs() : IDs{shown_.object.id()};
  if (ExplorerWindow* window = explorer_.window()) window->ReadSelection();
  return shown_.set()->lists[shown_.set()->shown].selected;
}

// Coordinates belong to their points, whose form deletes them.
bool SurveyEditor::CanDelete() {
  // Starts as the type that can't be deleted, so a question left unanswered means no.
  voskSurveyObjectType type = voskSurveySOCoordinate;
  const voskSurveyEditState state = session_.state();
  if (state == voskSurveyStateNotEditing || state == voskSurveyStateEditingLocked) return false;
  // Chosen has to come first: when it isn't empty, there is a set with a shown list, on which the
  // next call relies.
  return !Chosen().empty() &&
         SUCCEEDED(shown_.set()->lists[shown_.set()->shown].surveyClass->get_SurveyObjectType(&type)) &&
         type != voskSurveySOCoordinate;
}

namespace {

void TellWhyNot(int reason, const std::u16string& lines) {
  common::ShowErrorInfoMessageBox(os::ModuleResources(), os::Text(reason) + u"\n\n" + lines, IDS_DELETE_STEP,
                                  false);
}

}  // namespace

void SurveyEditor::Delete() {
  if (!CanDelete()) return;
  const ui::WaitCursor wait;
  const IDs chosen = Chosen();
  const int shown = shown_.set()->shown;
  // A copy, since the end of the operation reads the lists of the set anew.
  const ObjectList list = shown_.set()->lists[shown];
  SurveyObjects objects;
  bool isReadOnly = false;
  for (const int32_t id : chosen) {
    // An object that can't be read stays null and so counts as read-only. Nothing is deleted
    // unless all that were chosen can be.
    list.surveyClass->GetSurveyObject(id, objects.emplace_back().Out());
    isReadOnly |= IsReadOnly(objects.back());
  }
  std::u16string locks;
  // Locks that stand in the way are named. When there are none to name, a plain message has to do.
  if (isReadOnly) {
    locks = LocksOn(objects);
    if (!locks.empty()) return TellWhyNot(IDS_NOT_LOCKED, locks);
    common::ShowResourceMessageBox(os::ModuleResources(), IDS_NOT_DELETED, IDS_DELETE_STEP, false);
    return;
  }
  if (const std::u16string users = UsersOf(objects); !users.empty()) return TellWhyNot(IDS_IN_USE, users);
  // The one after them has the focus then, or the last one before.
  const auto isChosen = [&](int32_t id) { return std::ranges::binary_search(chosen, id); };
  const auto last = std::find_if(list.ids.rbegin(), list.ids.rend(), isChosen);
  const auto before = std::find_if_not(last, list.ids.rend(), isChosen);
  // Of rows 1 to 5 with 2 and 4 chosen, `last` is at 4 and 5 comes next. With 4 and 5 chosen
  // nothing follows, and `before` gives 3. With all chosen there is none, hence -1.
  const int32_t next = last != list.ids.rbegin() ? *(last - 1) : before != list.ids.rend() ? *before : -1;
  // Asked now, because the links can't be found any more once the points are gone.
  const std::u16string linked = LinkedPoints(objects);
  HRESULT result = S_OK;
  Switch(
      [&] {
        // The tool has left already. This lets go of the object as well, so that nothing shown
        // holds on to what is being deleted.
        shown_.object.Clear();
        result = common::EditObjects(this, os::Text(IDS_DELETE_STEP), [&](ISurveyEditorSketch* sketch) {
          return DeleteObjects(objects, sketch);
        });
        // A lock may have come up since the check above, so they are looked for again to explain
        // the failure.
        if (FAILED(result)) locks = LocksOn(objects);
        objects.clear();  // they stay deleted, also when their rows come back
        // After a failure the first of the chosen objects is active again. With nothing left to go
        // to, none is.
        if (FAILED(result)) {
          shown_.Activate(shown, chosen.front());
        } else if (next >= 0) {
          shown_.Activate(shown, next);
        }
      },
      false);
  if (ExplorerWindow* window = explorer_.window()) {
    window->Forget();
    window->ShowSet();
    window->ShowFocused();
  }
  if (const auto view = com::Query<IHostMapView>(host_.map()))
    view->Refresh();  // nothing of what went stays, link lines included
  // Messages come last, when window and map already show how it ended.
  if (!locks.empty()) return TellWhyNot(IDS_NOT_LOCKED, locks);
  if (FAILED(result)) {
    common::ShowResourceMessageBox(os::ModuleResources(), IDS_NOT_DELETED, IDS_DELETE_STEP, true);
  } else if (!linked.empty()) {
    common::ShowStatus(this, os::Text(IDS_LINKS_LOST) + u" " + linked);
  }
}

void SurveyEditor::ExplorerOpened() {
  // The object stays the same. It only gets its tool now, since Switch enters none without a
  // window.
  Switch([] {}, true);
  if (explorer_.window()) explorer_.window()->ShowSet();
  Fire(&ISurveyEditorEvents::ExplorerStateChanged);
}

void SurveyEditor::ExplorerCloses() {
  // Set and active object stay for the next opening, so ActiveObjectChanged isn't fired.
  tools_.Leave(explorer_.detail());
  highlight_.Refresh();
}

// An import may have changed any part of the shown object. What has been chosen in its form is stored first.
// What waits there stays, perhaps for what has just come in.
void SurveyEditor::StoredElsewhere() {
  later_.Post([this] {
    const ExplorerWindow* const window = explorer_.window();
    // The order matters: StoreTyped is called only when nothing incomplete waits. If changes are
    // still pending after it, OperationStopped renews the lists and leaves the form its input,
    // which RowsChanged would read over.
    if ((window && window->HoldsTyped()) || StoreTyped() == voskSurveyObjectEditingPendingChanges)
      return OperationStopped();
    RowsChanged();
  });
}

void SurveyEditor::FocusMoved() { Fire(&ISurveyEditorEvents::ExplorerStateChanged); }

// What is selected inside the tool's form goes before the object itself. The result is null when
// there is no stored object either.
com::Ref<IResultSetDef> SurveyEditor::SelectionOfObject() {
  com::Ref<IResultSetDef> selection;
  if (const auto view = com::Query<ISurveyExplorerDetailView>(tools_.active())) {
    VARIANT_BOOL has = VARIANT_FALSE;
    if (SUCCEEDED(view->HasSelection(&has)) && has && SUCCEEDED(view->get_Selection(selection.Out())) &&
        selection) {
      return selection;
    }
  }
  com::Ref<IMultiObjectResultSetDef> own;
  shown_.DefineActive(&own);
  return own;
}

ToolKeys::Places SurveyEditor::KeyPlaces() const {
  ToolKeys::Places places{.active = explorer_.tracksKeys()};
  com::Ref<IHostScreenDisplay> display;
  // Both stay 0 when the host or its display can't be asked.
  int32_t main = 0, map = 0;
  if (host_.application()) host_.application()->get_hWnd(&main);
  if (host_.editor() && SUCCEEDED(host_.editor()->get_Display(display.Out())) && display)
    display->get_hWnd(&map);
  places.main = static_cast<ui::HWND>(main);
  places.map = static_cast<ui::HWND>(map);
  if (explorer_.window()) places.explorer = explorer_.window()->hwnd();
  if (explorer_.detail()) places.detail = explorer_.detail()->hwnd();
  return places;
}

// ---- the tools' site

void SurveyEditor::ToolStateChanged() {
  if (ExplorerWindow* window = explorer_.window()) window->UpdateState();
}

std::u16string SurveyEditor::StateOfObject() {
  const os::Resources& texts = os::ModuleResources();
  std::u16string text;
  voskSurveyObjectEditingState editing{};
  voskSurveyObjectDataState data{};
  const auto editingState = com::Query<IActiveObjectEditingState>(tools_.active());
  const auto dataState = com::Query<IActiveObjectDataState>(tools_.active());
  if (editingState && SUCCEEDED(editingState->get_EditingState(&editing))) {
    // The texts lie in the order of the enum, from the first ID on, so a new state needs its text
    // at the same distance. The data states below work alike.
    text = texts.String(IDS_EDITING_NEW + editing);
  }
  if (dataState && SUCCEEDED(dataState->get_DataState(&data))) {
    if (!text.empty()) text += u"  \u00B7  ";
    text += texts.String(IDS_DATA_VALID + data);
  }
  // Perhaps this object's own tool is among those that couldn't start.
  if (text.empty() && !tools_.problems().empty()) {
    text = std::u16string(texts.String(IDS_TOOLS_MISSING)) + u" " + tools_.problems();
  }
  return text;
}

// The tool is still storing. The next object of the same kind follows, point after point.
void SurveyEditor::ToolCompleted() {
  // The active tool is looked up when the step runs, so it is the one active by then that creates
  // the next object.
  later_.Post([this] { CreateObject(tools_.active()); });
}

// Only a creation that fails gets a message. A tool that doesn't offer new objects, or can't make
// one now, is passed over silently.
bool SurveyEditor::CreateObject(ISurveyEditorTool* tool) {
  // Held through the whole call, since showing the new object makes the active tool leave.
  const com::Ref<ISurveyEditorTool> creator(tool);
  com::Ref<ISurveyObject> object;
  com::String name;
  VARIANT_BOOL can = VARIANT_FALSE;
  if (!creator || FAILED(creator->SupportsNewObject(&can)) || !can) return false;
  if (FAILED(creator->CanCreateNewObject(&can)) || !can) return false;
  creator->get_ObjectName(name.Out());
  if (FAILED(creator->CreateNewObject(object.Out())) || !object) {
    const std::u16string text(os::Text(IDS_CANT_CREATE));
    ui::MessageBox(0, text, os::Text(IDS_EXPLORER), ui::MB_ICONINFORMATION);
    return false;
  }
  return SUCCEEDED(Show(name, object));
}

HRESULT SurveyEditor::Show(const com::String& name, ISurveyObject* object) {
  const com::Ref<SingleObjectDefinition> definition = com::Make<SingleObjectDefinition>();
  RETURN_IF_FAILED(definition->SetObject(name.get(), object));
  // The set comes before the window. If the explorer is still closed, the object waits there
  // without a tool until ExplorerOpened enters one.
  RETURN_IF_FAILED(NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr));
  return explorer_.Open();
}

// In a list tools rest: the one for the focused row is set up for its menu alone.
bool SurveyEditor::ShowToolMenu(ui::Point screen) {
  const com::Ref<ISurveyObject> object = shown_.object.Get();
  const com::Ref<ISurveyEditorTool> tool = object ? tools_.Find(object) : nullptr;
  const auto row = tool.As<ISurveyExplorerActiveListRow>();
  VARIANT_BOOL handled = VARIANT_FALSE;
  if (!row || FAILED(tool->put_ReadOnly(IsReadOnly(object) ? VARIANT_TRUE : VARIANT_FALSE))) return false;
  // Init and Shutdown go in pairs: after a failed Init there is nothing to shut down, and after
  // the menu the tool rests again, whatever was chosen. Read-only has to be set before, so that
  // the menu can go by it.
  if (FAILED(tool->Init())) return false;
  row->OnListContextMenu(screen.x, screen.y, &handled);
  tool->Shutdown();
  return handled != VARIANT_FALSE;
}

namespace {

// A single element of another survey, or one that is no survey object, makes this false. An empty
// array passes, a null one doesn't.
bool IsOfSurvey(const com::Ref<IHostArray>& objects, ISurvey* survey) {
  int32_t count = 0;
  if (objects) objects->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IUnknown> element;
    com::Ref<ISurvey> its;
    objects->get_Element(i, element.Out());
    const auto object = element.As<ISurveyObject>();
    if (!object || FAILED(object->get_Survey(its.Out())) || !common::IsSameSurvey(its, survey)) return false;
  }
  return objects != nullptr;
}

}  // namespace

// What was computed last leads on in its own survey only: names that are typed there are looked for beside
// it.
HRESULT SurveyEditor::ToolInput(IHostArray** input) {
  // An output that fits goes on as it is. Otherwise the input is made of the selected survey
  // points from all lists of the set, not just the shown one.
  if (IsOfSurvey(tools_.output(), session_.target())) return tools_.output().CopyTo(input);
  com::Ref<IHostArray> selected;
  *input = nullptr;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &selected));
  if (ExplorerWindow* window = explorer_.window()) window->ReadSelection();
  if (const ResultSet* set = shown_.set()) {
    for (const ObjectList& list : set->lists) {
      voskSurveyObjectType type{};
      if (FAILED(list.surveyClass->get_SurveyObjectType(&type)) || type != voskSurveySOSurveyPoint) continue;
      for (const int32_t id : list.selected) {
        com::Ref<ISurveyObject> object;
        // Rows that can't be read any more are left out, and the others still count.
        if (SUCCEEDED(list.surveyClass->GetSurveyObject(id, object.Out())) && object) selected->Add(object);
      }
    }
  }
  return selected.CopyTo(input);
}

// ---- ISurveyEditor

HRESULT SurveyEditor::get_Parent(IHostApplication** Application) {
  return com::Ref<IHostApplication>(host_.application()).CopyTo(Application);
}

HRESULT SurveyEditor::putref_TargetSurvey(ISurvey* TargetSurvey) {
  return com::Guard([&]() -> HRESULT {
    if (!session_.SetTarget(TargetSurvey, host_.map())) return E_INVALIDARG;
    // Passed as changed even when the same survey is set again, so TargetSurveyChanged follows
    // every call that succeeds.
    ProjectsChanged(true);
    return S_OK;
  });
}

HRESULT SurveyEditor::get_TargetSurvey(ISurvey** TargetSurvey) {
  return com::Ref<ISurvey>(session_.target()).CopyTo(TargetSurvey);
}

HRESULT SurveyEditor::NewResultSet(BSTR Name, IResultSetDef* ResultSetDef,
                                   voskSurveyResultSetViewMode ViewMode, int32_t* ID) {
  if (!ResultSetDef) return E_INVALIDARG;
  if (ViewMode != voskSurveyRSViewList && ViewMode != voskSurveyRSViewDetail) return E_INVALIDARG;
  return com::Guard([&] {
    HRESULT result = S_OK;
    // If the definition can't be read, the tool still leaves and enters again for the object that
    // was active before. Only the event about the stack is left out.
    SetsChanged([&] { result = shown_.Add(com::View(Name), ResultSetDef, ViewMode, ID); }, true);
    if (SUCCEEDED(result)) Fire(&ISurveyEditorEvents::ResultSetStackChanged);
    return result;
  });
}

HRESULT SurveyEditor::OpenResultSet(int32_t NewIndex) {
  // Unlike OpenSet, this call from a program doesn't ask the user about input that waits in a
  // form.
  if (!shown_.sets.Has(NewIndex)) return E_INVALIDARG;
  return com::Guard([&] { SetsChanged([&] { shown_.Open(NewIndex); }, false); });
}

HRESULT SurveyEditor::RemoveResultSet(int32_t Index) {
  if (!shown_.sets.Has(Index)) return E_INVALIDARG;
  return com::Guard([&] {
    // Only the removal of the active set touches tool and object. The stack then names its next
    // active set itself, and Open reads its lists and picks the object.
    const bool active = Index == shown_.sets.Active();
    if (active) {
      SetsChanged(
          [&] {
            shown_.sets.Remove(Index);
            shown_.Open(shown_.sets.Active());
          },
          false);
    } else {
      shown_.sets.Remove(Index);
    }
    Fire(&ISurveyEditorEvents::ResultSetStackChanged);
  });
}

HRESULT SurveyEditor::FindResultSet(int32_t ID, int32_t* Index) {
  if (!Index) return E_POINTER;
  *Index = voskSurveyActiveRSBlank;
  for (int i = 0; i < shown_.sets.Count(); ++i) {
    // Add counts IDs upwards, so at most one set fits. An unknown ID is no error: the index stays
    // voskSurveyActiveRSBlank.
    if (shown_.sets[i].id == ID) *Index = i;
  }
  return S_OK;
}

HRESULT SurveyEditor::ClearResultSets() {
  return com::Guard([&] {
    SetsChanged(
        [&] {
          shown_.sets.Clear();
          // The active object is kept beside the sets and doesn't go with them.
          shown_.object.Clear();
        },
        false);
    Fire(&ISurveyEditorEvents::ResultSetStackChanged);
  });
}

HRESULT SurveyEditor::get_ActiveResultSetIndex(int32_t* ActiveResultSetIndex) {
  return com::Answer(shown_.sets.Active(), ActiveResultSetIndex);
}
HRESULT SurveyEditor::get_ActiveResultSetSize(int32_t* ActiveResultSetSize) {
  return com::Answer(shown_.Size(), ActiveResultSetSize);
}
HRESULT SurveyEditor::get_ResultSetCount(int32_t* ResultSetCount) {
  return com::Answer(shown_.sets.Count(), ResultSetCount);
}
HRESULT SurveyEditor::get_MaxResultSets(int32_t* MaxResultSets) {
  return com::Answer(shown_.sets.Most(), MaxResultSets);
}
HRESULT SurveyEditor::put_MaxResultSets(int32_t MaxResultSets) {
  if (MaxResultSets < 1) return E_INVALIDARG;
  shown_.sets.SetMost(MaxResultSets);
  Fire(&ISurveyEditorEvents::ResultSetStackChanged);
  return S_OK;
}

HRESULT SurveyEditor::get_ResultSetDef(int32_t Index, IResultSetDef** ResultSetDef) {
  if (!ResultSetDef) return E_POINTER;
  *ResultSetDef = nullptr;
  com::Ref<IResultSetDef> definition;
  // By now the caller's pointer is null, so a refused index leaves no old value in it.
  if (!shown_.sets.Has(Index)) return E_INVALIDARG;
  RETURN_IF_FAILED(DefinitionOf(shown_.sets[Index], &definition));
  return definition.CopyTo(ResultSetDef);
}
HRESULT SurveyEditor::get_ResultSetID(int32_t Index, int32_t* ID) {
  return shown_.sets.Has(Index) ? com::Answer(shown_.sets[Index].id, ID) : E_INVALIDARG;
}
HRESULT SurveyEditor::get_ResultSetName(int32_t Index, BSTR* ResultSetName) {
  return shown_.sets.Has(Index) ? shown_.sets[Index].name.CopyTo(ResultSetName) : E_INVALIDARG;
}

// Some callers look at the mode alone, so there is one even for no set.
HRESULT SurveyEditor::get_ResultSetViewMode(int32_t Index, voskSurveyResultSetViewMode* ResultSetViewMode) {
  if (!ResultSetViewMode) return E_POINTER;
  *ResultSetViewMode = voskSurveyRSViewList;
  if (!shown_.sets.Has(Index)) return E_INVALIDARG;
  *ResultSetViewMode = shown_.sets[Index].mode;
  return S_OK;
}

HRESULT SurveyEditor::get_ActiveObjectIndex(int32_t* ActiveObjectIndex) {
  return com::Answer(shown_.ActiveIndex(), ActiveObjectIndex);
}
HRESULT SurveyEditor::get_ActiveObject(ISurveyObject** ActiveObject) {
  if (!ActiveObject) return E_POINTER;
  return shown_.object.Get().CopyTo(ActiveObject);
}
HRESULT SurveyEditor::get_ActiveObjectName(BSTR* ActiveObjectName) {
  return shown_.ActiveName().CopyTo(ActiveObjectName);
}

HRESULT SurveyEditor::ActivateObject(int32_t NewIndex) {
  return com::Guard([&]() -> HRESULT {
    // The index counts through all lists: with lists of 3 and 4 objects, 0 to 6 are valid and 7 is
    // refused.
    if (NewIndex < 0 || NewIndex >= shown_.Size()) return E_INVALIDARG;
    Switch([&] { shown_.Activate(NewIndex); }, false);
    if (ExplorerWindow* window = explorer_.window()) window->ShowSet();
    return S_OK;
  });
}

HRESULT SurveyEditor::get_ToolCount(int32_t* ToolCount) {
  if (!ToolCount) return E_POINTER;
  return com::Guard([&] { return com::Answer(static_cast<int32_t>(tools_.tools().size()), ToolCount); });
}

HRESULT SurveyEditor::get_Tool(int32_t Index, ISurveyEditorTool** Tool) {
  if (!Tool) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    if (Index < 0 || Index >= std::ssize(tools_.tools())) return E_INVALIDARG;
    return tools_.tools()[Index].CopyTo(Tool);
  });
}

HRESULT SurveyEditor::get_ActiveTool(ISurveyEditorTool** ActiveTool) {
  return com::Ref<ISurveyEditorTool>(tools_.active()).CopyTo(ActiveTool);
}

HRESULT SurveyEditor::get_EditState(voskSurveyEditState* State) {
  if (!State) return E_POINTER;
  *State = session_.state();
  return S_OK;
}

// ---- IPersistStream

HRESULT SurveyEditor::GetClassID(CLSID* clsid) {
  if (!clsid) return E_POINTER;
  *clsid = CLSID_SurveyEditor;
  return S_OK;
}

HRESULT SurveyEditor::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    int16_t version = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &version));
    // A version other than 1 is refused before the extensions read anything, since what follows
    // can't be relied on.
    return version == 1 ? extensions_.Load(stream) : E_FAIL;
  });
}

HRESULT SurveyEditor::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    // Load expects the same order, the number and then the extensions, so a change of the layout
    // has to be made in both.
    RETURN_IF_FAILED(com::WriteValue(stream, int16_t{1}));
    return extensions_.Save(stream, clearDirty);
  });
}

HRESULT SurveyEditor::GetSizeMax(uint64_t* size) {
  // Two bytes for the version come on top of what the extensions need, so 100 of theirs make 102.
  if (!size) return E_POINTER;
  *size = sizeof(int16_t) + extensions_.SizeMax();
  return S_OK;
}

}  // namespace survey_editor
