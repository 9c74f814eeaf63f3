/*
 * Keeps an extension subscribed to the host's document, editor and focus map, and passes their
 * events on to one listener. Connect looks up the sources and subscribes, FollowFocusMap moves the
 * map's subscription when another map has the focus, and Disconnect ends all of them. Each
 * subscription has its own cookie, which is given back with the object and interface it came from.
 */
#include "common/host_link.h"

#include "com/events.h"
#include "common/identifiers.h"

namespace common {

void HostLink::Connect(IHostApplication* application) {
  // A second call starts afresh, so no subscription is made twice.
  Disconnect();
  application_ = application;
  com::Ref<IHostDocument> document;
  com::Ref<IHostIdentifier> id;
  com::Ref<IHostExtension> hostEditor;
  if (SUCCEEDED(application->get_Document(document.Out())) && document) {
    document_ = document.As<IHostMapDocument>();
    com::AdviseWeakly(document_, extension_, IHostDocumentEvents::iid, &documentCookie_);
  }
  // If the editor isn't found, hostEditor_ stays null, and the document and its map are followed
  // all the same.
  if (SUCCEEDED(CreateUID(CLSID_HostEditor, &id)) &&
      SUCCEEDED(application->FindExtension(id, hostEditor.Out()))) {
    hostEditor_ = hostEditor.As<IHostEditor>();
    com::AdviseWeakly(hostEditor_, extension_, IHostEditorEvents::iid, &editorCookie_);
    com::AdviseWeakly(hostEditor_, extension_, IHostOperationEvents::iid, &operationCookie_);
  }
  // Has to come after document_ is set, from which it reads the map. It calls the listener when it
  // finds one, so the listener must be ready before Connect is called.
  FollowFocusMap();
}

void HostLink::Disconnect() {
  // Subscriptions end first, while the objects that issued the cookies are still held.
  com::Unadvise(map_, IHostActiveViewEvents::iid, &mapCookie_);
  com::Unadvise(hostEditor_, IHostOperationEvents::iid, &operationCookie_);
  com::Unadvise(hostEditor_, IHostEditorEvents::iid, &editorCookie_);
  com::Unadvise(document_, IHostDocumentEvents::iid, &documentCookie_);
  map_.Reset();
  hostEditor_.Reset();
  document_.Reset();
  application_.Reset();
}

void HostLink::FollowFocusMap() {
  com::Ref<IHostMap> map;
  if (document_) document_->get_FocusMap(map.Out());
  // Several events can lead here for one change. Going from map A to B passes, a second call with
  // B ends here, and the listener isn't told again.
  if (com::SameObject(map, map_)) return;
  com::Unadvise(map_, IHostActiveViewEvents::iid, &mapCookie_);
  map_ = map;
  com::AdviseWeakly(map_, extension_, IHostActiveViewEvents::iid, &mapCookie_);
  // Told only now, so that map() already gives the new map during these calls.
  listener_->LayersChanged();
  listener_->SpatialReferenceChanged();
}

com::Ref<IHostWorkspace> HostLink::EditWorkspace() const {
  com::Ref<IHostWorkspace> workspace;
  if (hostEditor_) hostEditor_->get_EditWorkspace(workspace.Out());
  return workspace;
}

// Exceptions of listeners end here.
template <class Call>
static HRESULT Tell(Call call) {
  com::Guard(call);
  return S_OK;
}

HRESULT HostLink::OnBeforeSave() {
  return Tell([this] { listener_->BeforeSave(); });
}
HRESULT HostLink::OnBeforeUndo() {
  return Tell([this] { listener_->BeforeUndo(); });
}
HRESULT HostLink::OnUndo() {
  return Tell([this] { listener_->Undone(); });
}
HRESULT HostLink::OnRedo() {
  return Tell([this] { listener_->Redone(); });
}
HRESULT HostLink::OnAbort() {
  return Tell([this] { listener_->Aborted(); });
}
HRESULT HostLink::OnStartEditing() {
  return Tell([this] { listener_->SessionStarted(); });
}
HRESULT HostLink::OnStopEditing(VARIANT_BOOL Save) {
  return Tell([&] { listener_->SessionStopped(Save != VARIANT_FALSE); });
}
HRESULT HostLink::OnSnappingChanged() {
  return Tell([this] { listener_->SnappingChanged(); });
}

HRESULT HostLink::ActiveViewChanged() {
  return Tell([this] { FollowFocusMap(); });
}
HRESULT HostLink::NewDocument() { return OpenDocument(); }
HRESULT HostLink::OpenDocument() {
  return Tell([this] {
    FollowFocusMap();
    // FollowFocusMap is silent when the map object is the same as before, but a document just
    // opened may have other layers in it. With a new map the listener hears of the layers twice.
    listener_->LayersChanged();
  });
}
HRESULT HostLink::CloseDocument() {
  return Tell([this] { listener_->DocumentCloses(); });
}

HRESULT HostLink::ContentsChanged() {
  return Tell([this] { listener_->LayersChanged(); });
}
HRESULT HostLink::ContentsCleared() { return ContentsChanged(); }
HRESULT HostLink::ItemReordered(VARIANT, int32_t) { return ContentsChanged(); }
HRESULT HostLink::ItemDrawn(int16_t Index, IHostDisplay* Display, HostDrawPhase Phase) {
  return Tell([&] { listener_->ItemDrawn(Index, Display, Phase); });
}
HRESULT HostLink::FocusMapChanged() { return ActiveViewChanged(); }
HRESULT HostLink::SpatialReferenceChanged() {
  return Tell([this] { listener_->SpatialReferenceChanged(); });
}

}  // namespace common
