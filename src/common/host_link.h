// Where an extension hangs in the map editor: its document, the focus map and the host's own editor, and what
// these tell.
#pragma once

#include "com/object.h"
#include "idl/host_application.h"
#include "idl/host_editor.h"
#include "idl/host_map.h"
#include "idl/host_operation_events.h"
#include "idl/host_workspace.h"

namespace common {

class HostLink final
    : public com::Face<IHostEditorEvents, IHostOperationEvents, IHostDocumentEvents, IHostActiveViewEvents> {
 public:
  struct Listener {
    virtual void LayersChanged() {}
    virtual void SpatialReferenceChanged() {}  // also when another map has the focus
    virtual void DocumentCloses() {}
    virtual void SessionStarted() {}
    virtual void SessionStopped(bool /*saved*/) {}
    virtual void BeforeSave() {}
    virtual void BeforeUndo() {}  // while an operation is open
    virtual void Undone() {}
    virtual void Redone() {}
    virtual void Aborted() {}
    virtual void SnappingChanged() {}
    virtual void ItemDrawn(int16_t /*index*/, IHostDisplay* /*display*/, HostDrawPhase /*phase*/) {}

   protected:
    ~Listener() = default;
  };
  HostLink(IUnknown* extension, Listener* listener)
      : Face(extension), extension_(extension), listener_(listener) {}

  void Connect(IHostApplication* application);
  void Disconnect();
  void FollowFocusMap();  // happens by itself, too

  IHostApplication* application() const { return application_; }
  IHostMapDocument* document() const { return document_; }
  IHostEditor* editor() const { return hostEditor_; }
  IHostMap* map() const { return map_; }
  com::Ref<IHostWorkspace> EditWorkspace() const;  // null outside a session

  // ---- the host's editor
  HRESULT OnBeforeSave() override;
  HRESULT OnUndo() override;
  HRESULT OnRedo() override;
  HRESULT OnAbort() override;
  HRESULT Reserved5() override { return S_OK; }
  HRESULT Reserved6() override { return S_OK; }
  HRESULT OnStartEditing() override;
  HRESULT OnStopEditing(VARIANT_BOOL Save) override;
  HRESULT Reserved9() override { return S_OK; }
  HRESULT OnSnappingChanged() override;
  HRESULT Reserved11() override { return S_OK; }
  HRESULT OnCreateObject(IHostRow* /*Object*/) override { return S_OK; }
  HRESULT OnChangeObject(IHostRow* /*Object*/) override { return S_OK; }
  HRESULT Reserved14() override { return S_OK; }

  HRESULT OnBeforeUndo() override;

  // ---- the document
  HRESULT ActiveViewChanged() override;
  HRESULT MapsChanged() override { return S_OK; }
  HRESULT OnContextMenu(int32_t /*X*/, int32_t /*Y*/, VARIANT_BOOL* /*Handled*/) override { return S_OK; }
  HRESULT NewDocument() override;
  HRESULT OpenDocument() override;
  HRESULT BeforeCloseDocument(VARIANT_BOOL* /*Cancel*/) override { return S_OK; }
  HRESULT CloseDocument() override;

  // ---- the focus map
  HRESULT ContentsChanged() override;
  HRESULT ContentsCleared() override;
  HRESULT ItemAdded(VARIANT /*Item*/) override { return S_OK; }
  HRESULT ItemDeleted(VARIANT /*Item*/) override { return S_OK; }
  HRESULT ItemReordered(VARIANT /*Item*/, int32_t /*Index*/) override;
  HRESULT SelectionChanged() override { return S_OK; }
  HRESULT Reserved1() override { return S_OK; }
  HRESULT Reserved2() override { return S_OK; }
  HRESULT ItemDrawn(int16_t Index, IHostDisplay* Display, HostDrawPhase Phase) override;
  HRESULT FocusMapChanged() override;
  HRESULT SpatialReferenceChanged() override;

 private:
  IUnknown* extension_;
  Listener* listener_;
  com::Ref<IHostApplication> application_;
  com::Ref<IHostMapDocument> document_;
  com::Ref<IHostEditor> hostEditor_;
  com::Ref<IHostMap> map_;
  uint32_t editorCookie_ = 0, operationCookie_ = 0, documentCookie_ = 0, mapCookie_ = 0;
};

}  // namespace common
