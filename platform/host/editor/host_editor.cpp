/*
 * Runs an edit session on one workspace and keeps its stored operations in step with the undo list
 * of the map document. Start, Stop and Abort open and close operations for owners that may share
 * one; the workspace then reports back through OnOperation, which updates the document's steps and
 * refreshes the map. Undo passes first through CloseOperation and redo through PutBackCorner,
 * since typed text and sketch corners can be newer than stored steps. Operations can begin only
 * after StartEditing has succeeded, and Ended clears what the session has left in snapping, sketch
 * and class watch.
 */
#include "host/editor/host_editor.h"

#include <algorithm>
#include <set>

#include "com/answer.h"
#include "com/errors.h"
#include "com/module.h"
#include "com/variant.h"
#include "host/application/failure.h"
#include "host/resource_ids.h"
#include "idl/host_edited_rows.h"
#include "idl/host_identifier.h"
#include "idl/host_others_changes.h"
#include "os/resources.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/window.h"

namespace host {

namespace {

// An operation of the edit session. It has been done already when it is entered.
class EditOperation final : public com::Object<EditOperation, IHostOperation> {
 public:
  HRESULT FinalConstruct(com::Ref<IHostWorkspaceEdit> workspace, std::u16string name, Sketch* sketch) {
    workspace_ = std::move(workspace);
    name_ = std::move(name);
    sketch_ = sketch;
    drawn_ = sketch->Copy();
    return S_OK;
  }
  HRESULT get_MenuString(BSTR* Text) override { return com::CopyText(name_, Text); }
  HRESULT get_CanUndo(VARIANT_BOOL* CanUndo) override { return workspace_->HasUndos(CanUndo); }
  HRESULT get_CanRedo(VARIANT_BOOL* CanRedo) override { return workspace_->HasRedos(CanRedo); }
  HRESULT Do() override { return E_UNEXPECTED; }
  HRESULT Undo() override { return Go(&IHostWorkspaceEdit::UndoEditOperation); }
  HRESULT Redo() override { return Go(&IHostWorkspaceEdit::RedoEditOperation); }

 private:
  // Sketch and database move together. Exchange swaps the held version with the sketch's, so the
  // same call serves undo and redo, and a second one swaps them back when the workspace refuses.
  HRESULT Go(HRESULT (IHostWorkspaceEdit::*way)()) {
    const ui::WaitCursor wait;
    sketch_->Exchange(&drawn_);
    const HRESULT result = (workspace_.get()->*way)();
    if (FAILED(result)) sketch_->Exchange(&drawn_);
    return result;
  }

  com::Ref<IHostWorkspaceEdit> workspace_;
  std::u16string name_;
  Sketch* sketch_ = nullptr;  // ends after the session's steps
  Sketch::Version drawn_;     // when it was stored; of one undone, when it was undone
};

bool IsEdit(const com::Ref<IHostOperation>& operation) {
  return dynamic_cast<const EditOperation*>(operation.get()) != nullptr;
}

// Features by class and ID: they are read as they are asked for, and callers store while they walk.
class SelectedFeatures final : public com::Object<SelectedFeatures, IHostEnumFeature> {
 public:
  struct Entry {
    com::Ref<IHostFeatureClass> featureClass;
    int32_t id;
  };
  HRESULT FinalConstruct(std::vector<Entry> entries) {
    entries_ = std::move(entries);
    return S_OK;
  }
  HRESULT Next(IHostFeature** Feature) override {
    if (!Feature) return E_POINTER;
    *Feature = nullptr;
    while (at_ < entries_.size()) {
      // at_ moves on before the read, so a feature that can't be read, deleted meanwhile for
      // example, is skipped and not tried again.
      const Entry& entry = entries_[at_++];
      if (SUCCEEDED(entry.featureClass->GetFeature(entry.id, Feature)) && *Feature) return S_OK;
    }
    return S_FALSE;
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }

 private:
  std::vector<Entry> entries_;
  std::size_t at_ = 0;
};

// What is selected of one class: one set for each layer that shows it, often with the same features.
struct ClassSelection {
  com::Ref<IHostFeatureClass> featureClass;
  std::vector<com::Ref<IHostSelectionSet>> sets;
};

// Nobody deletes or moves what he doesn't see.
std::vector<ClassSelection> SelectionsIn(const std::vector<FeatureLayer>& layers) {
  std::vector<ClassSelection> found;
  for (const FeatureLayer& layer : layers) {
    com::Ref<IHostSelectionSet> set;
    if (!IsVisible(layer)) continue;
    if (FAILED(layer.layer->get_SelectionSet(set.Out())) || !set) continue;
    auto known = std::find_if(found.begin(), found.end(), [&](const ClassSelection& other) {
      return com::SameObject(other.featureClass, layer.featureClass);
    });
    if (known == found.end()) known = found.insert(found.end(), ClassSelection{layer.featureClass, {}});
    known->sets.push_back(set);
  }
  return found;
}

// Each feature once.
std::vector<int32_t> IDsOf(const ClassSelection& selection) {
  std::vector<int32_t> ids;
  std::set<int32_t> known;
  for (const com::Ref<IHostSelectionSet>& set : selection.sets) {
    com::Ref<IHostEnumIDs> own;
    if (FAILED(set->get_IDs(own.Out())) || !own) continue;
    for (int32_t id = -1; own->Next(&id) == S_OK && id != -1;) {
      // A single set skips the lookup, as its own IDs are taken to be distinct. Sets with 3, 5 and
      // 5, 8 give 3, 5, 8.
      if (selection.sets.size() == 1 || known.insert(id).second) ids.push_back(id);
    }
  }
  return ids;
}

}  // namespace

HostEditor::HostEditor() = default;
HostEditor::~HostEditor() = default;

HRESULT HostEditor::FinalConstruct(IHostApplication* application, MapDocument* document,
                                   os::RegistryKey settings) {
  application_ = application;
  document_ = document;
  extensions_ = ExtensionList(std::move(settings));
  // The callbacks hold a bare pointer to this object, so Shutdown replaces them with empty ones
  // before it lets go of the document.
  document->operations().SetBeforeUndo([this] { return CloseOperation(); });
  document->operations().SetBeforeRedo([this] { return PutBackCorner(); });
  sketch_.OrderBy(&document->operations());
  return com::Create(&classes_, [this](ClassWatch::Event event, IHostRow* row) { OnRow(event, row); });
}

void* HostEditor::FindFace(const GUID& iid) {
  void* face = snapping_.Find(iid);
  return face ? face : sketch_.Find(iid);
}

void HostEditor::StartExtensions(const ExtensionList::Report& report) {
  snapping_.AddServers();
  extensions_.Start(CATID_HostEditorExtensions, Unknown(), report);
}

HRESULT HostEditor::Shutdown() {
  extensions_.Shutdown();
  snapping_.Close();
  classes_->Follow({});
  if (document_) document_->operations().SetBeforeUndo({});
  if (document_) document_->operations().SetBeforeRedo({});
  document_ = nullptr;
  return S_OK;
}

com::Ref<IHostMapView> HostEditor::View() const {
  return document_ ? document_->map().As<IHostMapView>() : nullptr;
}

void HostEditor::RefreshView() {
  featuresChanged_ = false;
  if (const com::Ref<IHostMapView> view = View()) view->Refresh();
}

// Since it was asked last.
bool HostEditor::HaveOthersSaved() {
  int64_t mark = 0;
  const auto changes = workspace_.As<IHostOthersChanges>();
  // With 4 remembered, a mark of 7 answers true and is remembered; asked again, the same 7 answers
  // false. A workspace without the interface, or a failed call, leaves the remembered mark alone.
  return changes && SUCCEEDED(changes->get_Mark(&mark)) && std::exchange(othersMark_, mark) != mark;
}

// Nobody tells of their rows one by one. What snaps keeps places, too.
void HostEditor::ShowSavesOfOthers() {
  HaveOthersSaved();
  Fire(&IHostEditorEvents::OnSnappingChanged);
  RefreshView();
}

// The rows aren't as they were, as after an undo.
void HostEditor::ShowMendedEdits() {
  const com::ExpectedFailure keepTheReason;
  Fire(&IHostEditorEvents::OnUndo);
  ShowSavesOfOthers();
}

void HostEditor::ShowMapAgain() {
  com::Ref<IHostScreenDisplay> display;
  int32_t window = 0;
  if (SUCCEEDED(get_Display(display.Out())) && display && SUCCEEDED(display->get_hWnd(&window)))
    ui::InvalidateRect(static_cast<ui::HWND>(window), nullptr, false);
}

// ---- session

std::vector<FeatureLayer> HostEditor::EditedLayers() const {
  return editing() && document_ ? FeatureLayersIn(document_->map(), workspace_) : std::vector<FeatureLayer>();
}

void HostEditor::MapChanged() {
  if (!editing() || !document_) return;
  const std::vector<FeatureLayer> layers = EditedLayers();
  std::vector<com::Ref<IHostFeatureClass>> classes;
  for (const FeatureLayer& layer : layers) classes.push_back(layer.featureClass);
  // What is being drawn is stored there also when the layer has gone: others link it all the same.
  if (sketch_.begunIn().featureClass) classes.push_back(sketch_.begunIn().featureClass);
  classes_->Follow(std::move(classes));
  snapping_.Follow(layers);
  sketch_.TakeFirstLayer();
}

HRESULT HostEditor::StartEditing(IHostWorkspace* Workspace) {
  if (editing()) return Fail(E_UNEXPECTED, u"Another workspace is being edited.");
  const com::Ref<IHostWorkspace> workspace(Workspace);
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  if (!edit) return E_INVALIDARG;
  RETURN_IF_FAILED(edit->StartEditing(VARIANT_TRUE));
  // Set only after the workspace has agreed: from here editing() is true, and the listeners below
  // find the session open.
  workspace_ = workspace;
  return com::Guard([&] {
    Fire(&IHostEditorEvents::OnStartEditing);
    MapChanged();
    ShowSavesOfOthers();
  });
}

// Others may have saved meanwhile, or be saving right now.
HRESULT HostEditor::EndSession(bool save) {
  constexpr int kPatience = 20, kPause = 100;
  const ui::WaitCursor wait;
  const com::Ref<IHostWorkspaceEdit> edit = Edit();
  for (int attempt = 1;; ++attempt) {
    const HRESULT result = edit->StopEditing(save ? VARIANT_TRUE : VARIANT_FALSE);
    if (result == HOST_E_EDITS_CONFLICT) ShowMendedEdits();
    if (attempt == kPatience || (result != HOST_E_VERSION_MOVED && result != HOST_E_VERSION_BUSY))
      return result;
    if (result == HOST_E_VERSION_BUSY) {
      ui::Pause(kPause);
      continue;
    }
    VARIANT_BOOL conflicts = VARIANT_FALSE;
    com::String version;
    RETURN_IF_FAILED(workspace_.As<IHostVersion>()->get_VersionName(version.Out()));
    RETURN_IF_FAILED(workspace_.As<IHostVersionEdit>()->Reconcile(version.get(), &conflicts));
    ShowSavesOfOthers();
    // Without a conflict the loop goes on and tries to stop again. With one it ends here, so that
    // nobody's rows are replaced before the user has seen it and saved a second time.
    if (conflicts) {
      std::u16string reason =
          u"Somebody else has changed the same rows and saved them. Yours are shown on the map; save again "
          u"to replace the others'.";
      // Else the next save would be refused for it.
      const auto check = workspace_.As<IHostEditCheck>();
      if (check && check->CheckEdits() == HOST_E_EDITS_CONFLICT) {
        reason += u"\n\n" + FailureText(HOST_E_EDITS_CONFLICT);
        ShowMendedEdits();
      }
      return Fail(E_FAIL, reason);
    }
  }
}

void HostEditor::Ended(bool saved) {
  operation_.Forget();
  workspace_.Reset();
  classes_->Follow({});
  snapping_.Follow({});
  // Only edit steps go, as their Undo would ask a workspace whose session is over; other steps of
  // the document remain.
  if (document_) document_->operations().Remove(IsEdit);
  sketch_.Clear();
  Fire(&IHostEditorEvents::OnStopEditing, saved ? VARIANT_TRUE : VARIANT_FALSE);
  if (!saved) RefreshView();
}

HRESULT HostEditor::StopEditing(VARIANT_BOOL Save) {
  // Has to come before StopStored, which asks HasEdits: what is typed counts as an edit only once
  // it is stored.
  if (editing() && Save) StoreTyped();
  return StopStored(Save != VARIANT_FALSE);
}

HRESULT HostEditor::StopStored(bool save) {
  if (!editing()) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    VARIANT_BOOL edits = VARIANT_TRUE;
    // Asked while the session is still open. A session dropped without edits then counts as saved,
    // which spares the refresh: save false and edits false give Ended(true).
    HasEdits(&edits);
    RETURN_IF_FAILED(EndSession(save));
    Ended(save || !edits);  // else everybody reads again what was taken back
    return S_OK;
  });
}

HRESULT HostEditor::SaveEdits() {
  if (editing()) StoreTyped();
  return SaveStored();
}

// Saves by stopping the session and starting it again on the same workspace. The steps from before
// can't be undone in the new session, so they leave the document.
HRESULT HostEditor::SaveStored() {
  if (!editing()) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    VARIANT_BOOL edits = VARIANT_TRUE;
    HasEdits(&edits);
    RETURN_IF_FAILED(EndSession(true));
    com::Ref<IHostOperation> last;
    // Fetched before Remove takes the edit steps away, since the sketch is to be told which step
    // was the last.
    if (document_) document_->operations().get_UndoOperation(last.Out());
    if (document_) document_->operations().Remove(IsEdit);
    sketch_.StepsSaved(last);
    const HRESULT result = Edit()->StartEditing(VARIANT_TRUE);
    if (SUCCEEDED(result)) {
      if (!edits) ShowSavesOfOthers();  // edits have met them on their way
      return result;
    }
    // The text is fetched before Ended, whose many calls could put another failure in place of
    // this one.
    const std::u16string reason = FailureText(result);  // another program was quicker
    Ended(true);
    return Fail(result, u"Your edits are saved, but editing has ended. " + reason);
  });
}

HRESULT HostEditor::HasEdits(VARIANT_BOOL* HasEdits) {
  if (!HasEdits) return E_POINTER;
  *HasEdits = VARIANT_FALSE;
  return editing() ? Edit()->HasEdits(HasEdits) : S_OK;
}

// ---- operations

static SharedOperation::Owner IdentityOf(IUnknown* owner) { return com::Query<IUnknown>(owner).get(); }

HRESULT HostEditor::Start(IUnknown* Owner) {
  if (!Owner) return E_INVALIDARG;
  if (!editing()) return Fail(E_UNEXPECTED, u"Nothing is being edited.");
  return com::Guard([&]() -> HRESULT {
    switch (operation_.Start(IdentityOf(Owner))) {
      case SharedOperation::Step::kRefused:
        return S_FALSE;
      case SharedOperation::Step::kBegin: {
        const HRESULT result = Edit()->StartEditOperation();
        // Else inOperation() would stay true with nothing open in the workspace, and the next undo
        // would try to close it.
        if (FAILED(result)) operation_.Forget();
        return result;
      }
      default:
        return S_OK;
    }
  });
}

HRESULT HostEditor::EndOperation() {
  // StopEditOperation leads to OnOperation before it returns, and the name is read there; hence it
  // is set before the call and cleared after it. An operation stopped by other code finds it empty
  // and gets its text from the resources.
  operationName_ = operation_.name();
  const HRESULT result = Edit()->StopEditOperation();
  operationName_.clear();
  if (SUCCEEDED(result)) return S_OK;
  const com::ExpectedFailure keepTheReason;
  Edit()->AbortEditOperation();  // nobody could close it any more
  return result;
}

// Of a field's text nobody knows whether it was stored: the list or form around it tells.
static bool UndoTyping() {
  const ui::HWND focus = ui::GetFocus();
  const bool isField = ui::SendMessage(focus, ui::WM_GETDLGCODE) & ui::DLGC_HASSETSEL;
  return ui::UndoTyped(isField ? ui::GetParent(focus) : focus);
}

ui::HWND HostEditor::FindTyped() const {
  int32_t window = 0;
  application_->get_hWnd(&window);
  return ui::FindTyped(static_cast<ui::HWND>(window));
}

// While the focus is elsewhere, on the map for example: what waits would be lost together with the last
// stored step. Corners are newer, and steps of the document leave it as it is.
bool HostEditor::UndoWaiting() {
  com::Ref<IHostOperation> next;
  document_->operations().get_UndoOperation(next.Out());
  // With an edit next, or no step at all, the waiting text goes first, as it does while an
  // operation is open. With another kind of step next this answers false, and the text stays.
  return (inOperation() || !next || IsEdit(next)) && ui::UndoTyped(FindTyped());
}

// Nothing can be undone while an operation is open, and a tool that failed may never close its own.
bool HostEditor::CloseOperation() {
  if (UndoTyping()) return true;
  if (UndoesCorner()) {
    sketch_.TakeBack();
    return true;
  }
  if (UndoWaiting()) return true;
  if (!inOperation()) return false;
  // OnOperation sets it when a listener aborts the operation on hearing OnBeforeUndo, or when
  // EndOperation fails and aborts. The abort was the undo then, and a second step must not go with
  // it. An operation that is still open is stopped instead and becomes the step to undo.
  aborted_ = false;
  Fire(&IHostOperationEvents::OnBeforeUndo);
  if (inOperation()) {
    operation_.Forget();
    EndOperation();
  }
  return aborted_;
}

// Whatever has been typed or drawn since the undo would be lost, or passed by out of sight.
bool HostEditor::CanRedo() const {
  com::Ref<IHostOperation> next;
  if (RedoesCorner()) return true;
  document_->operations().get_RedoOperation(next.Out());
  return next && !sketch_.Replaces(next) && !(IsEdit(next) && FindTyped());
}

// Three answers: S_FALSE when nothing may be redone, S_OK when a corner was put back, and an empty
// one when the document is to redo its own step.
std::optional<HRESULT> HostEditor::PutBackCorner() {
  if (!CanRedo()) return S_FALSE;
  if (!RedoesCorner()) return {};
  sketch_.PutBack();
  return S_OK;
}

HRESULT HostEditor::Stop(IUnknown* Owner, BSTR Name) {
  if (!Owner) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    switch (operation_.Stop(IdentityOf(Owner), com::View(Name))) {
      case SharedOperation::Step::kRefused:
        return S_FALSE;
      case SharedOperation::Step::kEnd:
        return EndOperation();
      default:
        return S_OK;
    }
  });
}

HRESULT HostEditor::Abort(IUnknown* Owner) {
  if (!Owner) return E_INVALIDARG;
  return com::Guard(
      [&] { return operation_.Abort(IdentityOf(Owner)) ? Edit()->AbortEditOperation() : S_FALSE; });
}

// Answers false also when the workspace lacks IHostWorkspaceEdit2, so an abort is then taken as
// one of the whole operation.
static bool HasOpenOperation(IHostWorkspace* workspace) {
  VARIANT_BOOL open = VARIANT_FALSE;
  const auto edit = com::Query<IHostWorkspaceEdit2>(workspace);
  return edit && SUCCEEDED(edit->IsInEditOperation(&open)) && open;
}

void HostEditor::OnOperation(IHostWorkspace* workspace, EditEvent event) {
  if (!editing() || !document_ || !com::SameObject(workspace, workspace_)) return;
  switch (event) {
    case EditEvent::kStopped: {
      int32_t steps = 0;
      workspace_.As<IHostWorkspaceEdit2>()->get_UndoCount(&steps);
      // The workspace's undo count is compared with the edit steps in the document: 3 there and 2
      // here mean that a step is new, 3 and 3 that none was added.
      if (document_->operations().CountUndo(IsEdit) < steps) {
        const std::u16string name = operationName_.empty() ? os::Text(kTextEditSurveyData) : operationName_;
        document_->operations().Add(com::Make<EditOperation>(Edit(), name, &sketch_));
        sketch_.StepStored();
      } else {  // it has changed nothing, or the last step has grown
        // An operation without a new step may still have ended the workspace's redos; the
        // document's are forgotten then, or they would be offered in vain. It starts as true so
        // that a call that fails without an answer keeps them.
        VARIANT_BOOL redos = VARIANT_TRUE;
        Edit()->HasRedos(&redos);
        if (!redos) document_->operations().ForgetRedo(IsEdit);
      }
      // Where something is drawn again, parts of the others' work would appear. Who has nothing left to
      // change should see why.
      if (HaveOthersSaved()) {
        ShowSavesOfOthers();
      } else if (featuresChanged_) {
        RefreshView();
      }
      return;
    }
    case EditEvent::kAborted:
      if (HasOpenOperation(workspace)) return;  // only a store in it was: whoever began the operation decides
      aborted_ = true;
      operation_.Forget();
      RefreshView();
      return Fire(&IHostEditorEvents::OnAbort);
    case EditEvent::kUndone:
      document_->operations().Undone(IsEdit);
      RefreshView();
      return Fire(&IHostEditorEvents::OnUndo);
    case EditEvent::kRedone:
      document_->operations().Redone(IsEdit);
      RefreshView();
      return Fire(&IHostEditorEvents::OnRedo);
  }
}

void HostEditor::OnRow(ClassWatch::Event event, IHostRow* row) {
  // The view is refreshed when the operation stops, not for each row. A deletion is told to no
  // listener here and leaves only this flag.
  featuresChanged_ = true;
  if (event == ClassWatch::Event::kCreated) Fire(&IHostEditorEvents::OnCreateObject, row);
  if (event == ClassWatch::Event::kChanged) Fire(&IHostEditorEvents::OnChangeObject, row);
}

// ---- what it tells

HRESULT HostEditor::get_Application(IHostApplication** Application) {
  return com::Ref<IHostApplication>(application_.get()).CopyTo(Application);
}

HRESULT HostEditor::get_EditState(HostEditState* State) {
  return com::Answer(editing() ? hostEditing : hostNotEditing, State);
}

HRESULT HostEditor::get_Display(IHostScreenDisplay** Display) {
  if (!Display) return E_POINTER;
  *Display = nullptr;
  const com::Ref<IHostMapView> view = View();
  // Without a view the answer is S_OK and null, so callers must test the pointer as well as the
  // result.
  return view ? view->get_ScreenDisplay(Display) : S_OK;
}

HRESULT HostEditor::get_SelectedFeatures(IHostEnumFeature** Features) {
  if (!Features) return E_POINTER;
  *Features = nullptr;
  return com::Guard([&]() -> HRESULT {
    std::vector<SelectedFeatures::Entry> entries;
    for (const ClassSelection& selection : SelectionsIn(EditedLayers())) {
      for (const int32_t id : IDsOf(selection)) entries.push_back({selection.featureClass, id});
    }
    com::Ref<host::SelectedFeatures> features;
    RETURN_IF_FAILED(com::Create(&features, std::move(entries)));
    return features.CopyTo(Features);
  });
}

// Commands ask twice a second, so IDs are compared only where layers share a class.
HRESULT HostEditor::get_SelectionCount(int32_t* Count) {
  if (!Count) return E_POINTER;
  *Count = 0;
  return com::Guard([&] {
    for (const ClassSelection& selection : SelectionsIn(EditedLayers())) {
      int32_t own = 0;
      // Two sets of 3 features with 2 in common count as 4, not 6, so their IDs are merged. A
      // single set gives its count without reading any ID. SelectionsIn makes no entry without a
      // set, so front() is valid.
      if (selection.sets.size() > 1) {
        own = static_cast<int32_t>(IDsOf(selection).size());
      } else if (FAILED(selection.sets.front()->get_Count(&own))) {
        continue;
      }
      *Count += own;
    }
  });
}

HRESULT HostEditor::get_SnapSymbol(IHostSymbol** Symbol) {
  if (!Symbol) return E_POINTER;
  *Symbol = nullptr;
  // Made at first use and then kept. The member is set only after each step has succeeded, so a
  // failure leaves it null and the next call tries again.
  if (!snapSymbol_) {
    constexpr double kPoints = 9;
    com::Ref<IHostSimpleMarkerSymbol> marker;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostSimpleMarkerSymbol, &marker));
    RETURN_IF_FAILED(marker->put_Size(kPoints));
    RETURN_IF_FAILED(marker->put_Style(hostMarkerCircle));
    const auto symbol = marker.As<IHostSymbol>();
    // A NOT XOR marker drawn twice at one place restores the pixels below, so it can be wiped by
    // drawing it again.
    RETURN_IF_FAILED(symbol->put_RasterOperation(hostRasterNotXor));
    snapSymbol_ = symbol;
  }
  return snapSymbol_.CopyTo(Symbol);
}

HRESULT HostEditor::DrawSnapMarker(IHostPoint* Point) {
  if (!Point) return E_INVALIDARG;
  com::Ref<IHostSymbol> symbol;
  com::Ref<IHostScreenDisplay> display;
  RETURN_IF_FAILED(get_SnapSymbol(symbol.Out()));
  RETURN_IF_FAILED(get_Display(display.Out()));
  if (!display) return E_UNEXPECTED;
  RETURN_IF_FAILED(display->StartDrawing(0, kHostNoCache));
  display->SetSymbol(symbol);
  // The result is held and not returned at once, since FinishDrawing has to follow StartDrawing
  // also when the point couldn't be drawn.
  const HRESULT result = display->DrawPoint(Point);
  display->FinishDrawing();
  return result;
}

// ---- extensions of the editor

HRESULT HostEditor::get_ExtensionCount(int32_t* Count) {
  return com::Answer(static_cast<int32_t>(extensions_.members().size()), Count);
}

HRESULT HostEditor::get_Extension(int32_t Index, IHostExtension** Extension) {
  if (!Extension) return E_POINTER;
  *Extension = nullptr;
  const auto& members = extensions_.members();
  if (Index < 0 || static_cast<std::size_t>(Index) >= members.size()) return E_INVALIDARG;
  return members[Index].extension.CopyTo(Extension);
}

HRESULT HostEditor::get_ExtensionCLSID(int32_t Index, IHostIdentifier** Identifier) {
  if (!Identifier) return E_POINTER;
  *Identifier = nullptr;
  const auto& members = extensions_.members();
  if (Index < 0 || static_cast<std::size_t>(Index) >= members.size()) return E_INVALIDARG;
  com::Ref<IHostIdentifier> identifier;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostIdentifier, &identifier));
  RETURN_IF_FAILED(identifier->put_Value(com::Variant(com::GuidText(members[Index].clsid))));
  return identifier.CopyTo(Identifier);
}

HRESULT HostEditor::FindExtension(VARIANT NameOrID, IHostExtension** Extension) {
  if (!Extension) return E_POINTER;
  *Extension = nullptr;
  // A string is compared with the extensions' names and nothing else, so a class ID given as text
  // ends in E_FAIL unless an extension bears it as its name. Other variants go to ClassOf.
  if (NameOrID.vt == VT_BSTR) {
    for (const ExtensionList::Member& member : extensions_.members()) {
      com::String name;
      if (SUCCEEDED(member.extension->get_Name(name.Out())) && name == com::View(NameOrID.bstrVal))
        return member.extension.CopyTo(Extension);
    }
    return E_FAIL;
  }
  CLSID clsid;
  RETURN_IF_FAILED(ClassOf(NameOrID, &clsid));
  const com::Ref<IHostExtension> found = extensions_.Find(clsid);
  return found ? found.CopyTo(Extension) : E_FAIL;
}

}  // namespace host
