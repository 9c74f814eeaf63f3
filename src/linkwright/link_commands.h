/*
 * Answers the host in several roles at once: an extension that is started and shut down, an object
 * saved in the document's stream, a listener to document events, and the place where commands read
 * settings and conflicts. Settings live in a LinkSettings value, while conflicts are kept beside
 * it as live objects that callers address by index. The inline setters go through one helper that
 * marks the state as changed, and IsDirty passes that on to whoever saves.
 */
#pragma once

#include <vector>

#include "com/events.h"
#include "com/object.h"
#include "idl/host_application.h"
#include "linkwright/conflict_dialog.h"
#include "linkwright/link_conflict.h"

namespace linkwright {

// What the commands and tools share while the editor runs: their settings, the conflicts of the last link
// run, and the window that shows them, which tools listen to.
class LinkCommands final
    : public com::Object<LinkCommands, IHostExtension, IPersistStream, ILinkCommandExtension,
                         ILinkConflictDetection, IHostDocumentEvents, com::ReportsErrors<>,
                         com::EventSource<ILinkConflictWindowEvents>> {
 public:
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Benchwise_LinkCmdExtension", Name); }
  HRESULT Startup(VARIANT* InitializationData) override;
  HRESULT Shutdown() override;
  void FinalRelease();

  HRESULT get_LinkConflictDialog(ILinkConflictDlg** Dialog) override;
  HRESULT get_CountConflicts(int32_t* Count) override;
  HRESULT get_Conflict(int32_t Index, ILinkConflict** Conflict) override;
  HRESULT get_EditWorkspace(BSTR* PathName) override;
  HRESULT ResolveConflict(int32_t Index) override;
  HRESULT get_LinkTolerance(double* Tolerance) override;
  HRESULT put_LinkTolerance(double Tolerance) override { return Change(&settings_.tolerance, Tolerance); }
  HRESULT get_LinkCoincident(VARIANT_BOOL* LinkCoincident) override;
  // Can't be a one-liner like its neighbours: Change deduces one type from both arguments, and a
  // VARIANT_BOOL (a short, -1 for true) isn't the bool in settings_. The zoom option differs in
  // the same way, an interface enum against common::ConflictZoom.
  HRESULT put_LinkCoincident(VARIANT_BOOL LinkCoincident) override;
  HRESULT get_ZoomOption(voskSurveyLinkConflictZoomOption* ZoomOption) override;
  HRESULT put_ZoomOption(voskSurveyLinkConflictZoomOption ZoomOption) override;
  HRESULT get_ZoomPercent(int32_t* ZoomPercent) override;
  HRESULT put_ZoomPercent(int32_t ZoomPercent) override {
    return Change(&settings_.zoom.percent, ZoomPercent);
  }
  HRESULT get_FixedScale(int32_t* FixedScale) override;
  HRESULT put_FixedScale(int32_t FixedScale) override {
    return Change(&settings_.zoom.fixedScale, FixedScale);
  }
  HRESULT get_RelativeScale(double* RelativeScale) override;
  HRESULT put_RelativeScale(double RelativeScale) override {
    return Change(&settings_.zoom.relativeScale, RelativeScale);
  }

  HRESULT DetectConflicts(IHostEnumFeature* EnumFeature) override;

  HRESULT GetClassID(CLSID* clsid) override { return com::Answer(CLSID_LinkCommandExtension, clsid); }
  // S_FALSE is a success code, too, so callers have to compare with S_OK; SUCCEEDED would be true
  // for both answers.
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

  // All of it belongs to the open document.
  HRESULT ActiveViewChanged() override { return S_OK; }
  HRESULT MapsChanged() override { return S_OK; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT NewDocument() override { return S_OK; }
  HRESULT OpenDocument() override;
  HRESULT BeforeCloseDocument(VARIANT_BOOL*) override { return S_OK; }
  HRESULT CloseDocument() override;

  // For the conflicts window.
  com::Ref<IHostPoint> PlaceOf(int conflict) const;  // on the map
  void Tell(const common::ConflictWindowEvent& event);

 private:
  template <class T>
  HRESULT Change(T* place, T value) {
    // Setting the value that is already there leaves dirty_ alone, so it doesn't make the document
    // ask to be saved. A NaN differs even from itself and marks a change each time.
    if (*place != value) dirty_ = true;
    *place = value;
    return S_OK;
  }
  // With three conflicts 0 to 2 pass, -1 and 3 don't; with an empty list nothing does. The signed
  // size keeps the comparison free of a conversion that would turn -1 into a huge number.
  bool HasConflict(int32_t index) const { return index >= 0 && index < std::ssize(conflicts_); }
  com::Ref<IHostSpatialReference> MapReference() const;
  void ConflictsChanged();

  com::Ref<IHostEditor> editor_;
  com::Ref<IHostApplication> application_;
  LinkSettings settings_;  // but for the conflicts
  // Indices count along this vector, so taking one out moves those behind it: without number 1 of
  // three, the old 2 is the new 1.
  std::vector<com::Ref<LinkConflict>> conflicts_;
  com::Ref<ConflictDialog> dialog_;
  bool dirty_ = false;
};

}  // namespace linkwright
