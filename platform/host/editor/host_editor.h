// The editor: an edit session on one workspace of the map, with undo. The application creates it before the
// extensions, which look for it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "com/events.h"
#include "com/object.h"
#include "host/application/extension_list.h"
#include "host/application/map_document.h"
#include "host/core/shared_operation.h"
#include "host/editor/class_watch.h"
#include "host/editor/edit_watch.h"
#include "host/editor/sketch.h"
#include "host/editor/snapping.h"
#include "host/export.h"
#include "idl/host_application.h"
#include "idl/host_editor.h"
#include "idl/host_operation_events.h"
#include "ui/types.h"

namespace host {

class HOST_EXPORT HostEditor final
    : public com::Object<HostEditor, IHostExtension, IHostEditor, IHostExtensionManager, IHostEditorFacet,
                         IHostSharedOperation,
                         com::EventSource<IHostEditorEvents, IHostOperationEvents, IHostSketchEvents>>,
      private EditObserver {
 public:
  HostEditor();
  ~HostEditor();
  // Both end after this object.
  HRESULT FinalConstruct(IHostApplication* application, MapDocument* document, os::RegistryKey settings);
  void* FindFace(const GUID& iid);

  void StartExtensions(const ExtensionList::Report& report);
  const ExtensionList& extensions() const { return extensions_; }
  Snapping& snapping() { return snapping_; }
  Sketch& sketch() { return sketch_; }
  // Where a hand has put it. Listeners may link it to what lies there.
  void TellCorner(IHostPoint* corner, IHostFeatureClass* featureClass) {
    Fire(&IHostSketchEvents::OnBeforeDraw, corner, featureClass);
  }
  bool editing() const { return static_cast<bool>(workspace_); }
  bool inOperation() const { return operation_.open(); }
  bool CanTakeBack() const {  // before the last operation, or without any
    return inOperation() || sketch_.CanTakeBack() || FindTyped();
  }
  bool UndoesCorner() const { return !inOperation() && sketch_.CanTakeBack(); }
  bool RedoesCorner() const { return !inOperation() && sketch_.CanPutBack(); }
  bool CanRedo() const;
  void MapChanged();  // layers came, went or changed sides

  // IHostExtension
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Editor", Name); }
  HRESULT Startup(VARIANT* InitializationData) override { return S_OK; }
  HRESULT Shutdown() override;

  // IHostEditor
  HRESULT get_Application(IHostApplication** Application) override;
  HRESULT get_EditState(HostEditState* State) override;
  HRESULT get_EditWorkspace(IHostWorkspace** Workspace) override { return workspace_.CopyTo(Workspace); }
  HRESULT get_Display(IHostScreenDisplay** Display) override;
  HRESULT get_SelectedFeatures(IHostEnumFeature** Features) override;
  HRESULT get_SelectionCount(int32_t* Count) override;
  HRESULT DrawSnapMarker(IHostPoint* Point) override;
  HRESULT StartOperation() override { return Start(Unknown()); }
  HRESULT StopOperation(BSTR Name) override { return Stop(Unknown(), Name); }
  HRESULT AbortOperation() override { return Abort(Unknown()); }
  HRESULT StartEditing(IHostWorkspace* Workspace) override;
  HRESULT StopEditing(VARIANT_BOOL Save) override;
  HRESULT SaveEdits() override;
  HRESULT HasEdits(VARIANT_BOOL* HasEdits) override;
  void StoreTyped() {  // what waits in forms becomes an edit
    Fire(&IHostEditorEvents::OnBeforeSave);
    sketch_.FinishPoints();
  }
  // Tools find what is stored: who clicks on what a colleague has taken away should see why nothing happens.
  void FollowOthers() {
    if (HaveOthersSaved()) ShowSavesOfOthers();
  }
  // For those who have called StoreTyped, and heard once what can't be stored.
  HRESULT SaveStored();
  HRESULT StopStored(bool save);

  // IHostExtensionManager: extensions of the editor
  HRESULT get_ExtensionCount(int32_t* Count) override;
  HRESULT get_Extension(int32_t Index, IHostExtension** Extension) override;
  HRESULT get_ExtensionCLSID(int32_t Index, IHostIdentifier** Identifier) override;
  HRESULT FindExtension(VARIANT NameOrID, IHostExtension** Extension) override;

  HRESULT get_SnapSymbol(IHostSymbol** Symbol) override;

  // IHostSharedOperation
  HRESULT Start(IUnknown* Owner) override;
  HRESULT Stop(IUnknown* Owner, BSTR Name) override;
  HRESULT Abort(IUnknown* Owner) override;

 private:
  void OnOperation(IHostWorkspace* workspace, EditEvent event) override;
  void OnRow(ClassWatch::Event event, IHostRow* row);
  com::Ref<IHostWorkspaceEdit> Edit() const { return workspace_.As<IHostWorkspaceEdit>(); }
  com::Ref<IHostMapView> View() const;
  std::vector<FeatureLayer> EditedLayers() const;  // none outside a session
  HRESULT EndOperation();
  ui::HWND FindTyped() const;
  bool UndoWaiting();
  bool CloseOperation();  // true: it was taken back instead
  std::optional<HRESULT> PutBackCorner();
  HRESULT EndSession(bool save);
  void Ended(bool saved);
  void RefreshView();
  bool HaveOthersSaved();
  void ShowSavesOfOthers();
  void ShowMendedEdits();
  void ShowMapAgain();  // as it was drawn; the current tool adds its figure

  com::Borrowed<IHostApplication> application_;
  com::Borrowed<MapDocument> document_;
  ExtensionList extensions_{os::RegistryKey(HKEY_CURRENT_USER)};
  com::Ref<IHostWorkspace> workspace_;  // null: not editing
  SharedOperation operation_;
  std::u16string operationName_;  // of the operation being closed
  bool aborted_ = false;          // since CloseOperation began
  bool featuresChanged_ = false;  // since the last refresh
  int64_t othersMark_ = 0;
  com::Ref<ClassWatch> classes_;
  com::Ref<IHostSymbol> snapSymbol_;
  Snapping snapping_{Unknown(), [this] { return View(); },
                     [this] { Fire(&IHostEditorEvents::OnSnappingChanged); }};
  Sketch sketch_{
      Unknown(), [this] { ShowMapAgain(); },
      [this](IHostPoint* corner, IHostFeatureClass* featureClass) { TellCorner(corner, featureClass); }};
};

}  // namespace host
