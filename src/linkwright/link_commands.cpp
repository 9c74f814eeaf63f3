/*
 * Keeps the state of linking while the editor runs: the settings, the conflicts of the last run
 * and their window. Startup has to come first, as the dialog, a run and Load need the editor. A
 * run replaces the conflicts, ResolveConflict takes one out, and closing the document drops them.
 * Load and Save convert between conflict objects and stored records, and dirty_ marks what has
 * changed since.
 */
#include "linkwright/link_commands.h"

#include "com/module.h"
#include "com/variant.h"
#include "common/map/map_document.h"
#include "linkwright/run/conflict_detection.h"

namespace linkwright {

using com::Ref;

// ---- start and end

HRESULT LinkCommands::Startup(VARIANT* InitializationData) {
  if (!InitializationData) return E_POINTER;
  editor_ = com::Variant(*InitializationData).Object<IHostEditor>();
  if (!editor_) return E_FAIL;
  editor_->get_Application(application_.Out());
  if (!application_) return E_FAIL;
  Ref<IHostDocument> document;
  uint32_t cookie = 0;
  RETURN_IF_FAILED(application_->get_Document(document.Out()));
  return com::AdviseWeakly(document, Unknown(), IHostDocumentEvents::iid, &cookie);
}

HRESULT LinkCommands::Shutdown() {
  // Others may still hold the dialog after this object lets go of it, so it is first told to close
  // and to forget its owner.
  if (dialog_) dialog_->Forget();
  dialog_.Reset();
  application_.Reset();
  editor_.Reset();
  return S_OK;
}

// After a regular Shutdown the references are empty, and this second call changes nothing.
void LinkCommands::FinalRelease() { Shutdown(); }

// The window closes but the dialog object stays for the next document, as do the editor and the
// application.
HRESULT LinkCommands::CloseDocument() {
  if (dialog_) dialog_->Close();
  settings_ = {};
  conflicts_.clear();
  dirty_ = false;
  return S_OK;
}

// Stored positions are in the map's reference, which is there only now.
HRESULT LinkCommands::OpenDocument() {
  const Ref<IHostSpatialReference> map = MapReference();
  for (const Ref<LinkConflict>& conflict : conflicts_) conflict->put_Position(conflict->PositionIn(map));
  return S_OK;
}

HRESULT LinkCommands::get_LinkConflictDialog(ILinkConflictDlg** Dialog) {
  if (!Dialog) return E_POINTER;
  *Dialog = nullptr;
  if (!editor_) return E_FAIL;
  // Created on first demand and then kept, so each caller gets the same dialog until Shutdown.
  if (!dialog_) RETURN_IF_FAILED(com::Create(&dialog_, this));
  return dialog_.CopyTo(Dialog);
}

void LinkCommands::Tell(const common::ConflictWindowEvent& event) {
  // The braces allow no narrowing, so an event argument that might not fit into int32_t fails to
  // compile.
  common::FireConflictEvent<ILinkConflictWindowEvents>(
      event, [this](auto member, auto... arguments) { Fire(member, int32_t{arguments}...); });
}

// ---- conflicts

Ref<IHostSpatialReference> LinkCommands::MapReference() const {
  Ref<IHostSpatialReference> reference;
  if (const Ref<IHostMap> map = common::FocusMapOf(application_)) map->get_SpatialReference(reference.Out());
  return reference;
}

Ref<IHostPoint> LinkCommands::PlaceOf(int conflict) const {
  return HasConflict(conflict) ? conflicts_[conflict]->PositionIn(MapReference()) : nullptr;
}

void LinkCommands::ConflictsChanged() {
  dirty_ = true;
  if (dialog_) dialog_->Restart();
}

HRESULT LinkCommands::get_CountConflicts(int32_t* Count) { return com::Answer(conflicts_.size(), Count); }

HRESULT LinkCommands::get_Conflict(int32_t Index, ILinkConflict** Conflict) {
  if (!Conflict) return E_POINTER;
  *Conflict = nullptr;
  return HasConflict(Index) ? conflicts_[Index].CopyTo(Conflict) : E_INVALIDARG;
}

HRESULT LinkCommands::get_EditWorkspace(BSTR* PathName) {
  return com::CopyText(settings_.workspace, PathName);
}

HRESULT LinkCommands::ResolveConflict(int32_t Index) {
  if (!HasConflict(Index)) return E_INVALIDARG;
  // Later conflicts move down by one: once 1 is removed, the former 2 answers to index 1. The
  // window isn't restarted, unlike after a run.
  conflicts_.erase(conflicts_.begin() + Index);
  dirty_ = true;
  return S_OK;
}

HRESULT LinkCommands::DetectConflicts(IHostEnumFeature* EnumFeature) {
  if (!EnumFeature) return E_POINTER;
  if (!editor_) return E_FAIL;
  // Conflicts and path are cleared before the run, so a failed one leaves no old conflicts that
  // could pass for its result.
  conflicts_.clear();
  settings_.workspace.clear();
  const HRESULT result = com::Guard([&] {
    // The namespace is needed, because the member of the same name hides the free function.
    return linkwright::DetectConflicts(application_, EnumFeature, settings_.tolerance, settings_.coincident,
                                       &conflicts_, &settings_.workspace);
  });
  // Also after a failure, since the old list is gone by then and the window must not go on showing
  // it.
  ConflictsChanged();
  return result;
}

// ---- settings

HRESULT LinkCommands::get_LinkTolerance(double* Tolerance) {
  return com::Answer(settings_.tolerance, Tolerance);
}
HRESULT LinkCommands::get_LinkCoincident(VARIANT_BOOL* LinkCoincident) {
  return com::Answer(settings_.coincident, LinkCoincident);
}
HRESULT LinkCommands::put_LinkCoincident(VARIANT_BOOL LinkCoincident) {
  return Change(&settings_.coincident, LinkCoincident == VARIANT_TRUE);
}
HRESULT LinkCommands::get_ZoomOption(voskSurveyLinkConflictZoomOption* ZoomOption) {
  return com::Answer(settings_.zoom.option, ZoomOption);
}
HRESULT LinkCommands::put_ZoomOption(voskSurveyLinkConflictZoomOption ZoomOption) {
  // The cast keeps the number, so both enumerations have to give their options the same values.
  return Change(&settings_.zoom.option, static_cast<common::ConflictZoom>(ZoomOption));
}
HRESULT LinkCommands::get_ZoomPercent(int32_t* ZoomPercent) {
  return com::Answer(settings_.zoom.percent, ZoomPercent);
}
HRESULT LinkCommands::get_FixedScale(int32_t* FixedScale) {
  return com::Answer(settings_.zoom.fixedScale, FixedScale);
}
HRESULT LinkCommands::get_RelativeScale(double* RelativeScale) {
  return com::Answer(settings_.zoom.relativeScale, RelativeScale);
}

// ---- storing

HRESULT LinkCommands::Load(IStream* stream) {
  if (!stream || !editor_) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    // Reading goes into locals first; a failure halfway leaves the present settings and conflicts
    // as they are.
    LinkSettings read;
    std::vector<Ref<LinkConflict>> conflicts;
    RETURN_IF_FAILED(read.Read(stream));
    for (const StoredConflict& stored : read.conflicts) {
      Ref<IHostPoint> position;
      // The point gets coordinates but no spatial reference here; OpenDocument deals with that
      // once the map is there.
      RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &position));
      RETURN_IF_FAILED(position->PutCoords(stored.x, stored.y));
      RETURN_IF_FAILED(position->put_Z(stored.z));
      conflicts.push_back(com::Make<LinkConflict>(stored.key, stored.type, position));
    }
    // The conflicts live in conflicts_ only. Save appends them to a copy of settings_, so three
    // records left in here would be stored as six.
    read.conflicts.clear();
    settings_ = std::move(read);
    conflicts_ = std::move(conflicts);
    ConflictsChanged();
    // Has to follow ConflictsChanged, which sets the mark; what was just loaded needs no saving.
    dirty_ = false;
    return S_OK;
  });
}

HRESULT LinkCommands::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    LinkSettings stored = settings_;
    const Ref<IHostSpatialReference> map = MapReference();
    for (const Ref<LinkConflict>& conflict : conflicts_) stored.conflicts.push_back(conflict->Stored(map));
    RETURN_IF_FAILED(stored.Write(stream));
    // Reached only after a successful write, so a failed save stays marked as unsaved.
    if (clearDirty) dirty_ = false;
    return S_OK;
  });
}

HRESULT LinkCommands::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  const Ref<IStream> measure = com::NewMemoryStream();
  // Finds the size by really writing to memory. The false keeps dirty_ as it is, for nothing has
  // been saved yet.
  RETURN_IF_FAILED(Save(measure, false));
  return measure->GetSize(size);
}

}  // namespace linkwright
