// The map editor's application object: the door to document, editor, extensions and tool. It outlives them
// all.
#pragma once

#include "host/application/application.h"
#include "host/application/map_document.h"
#include "host/editor/host_editor.h"
#include "host/export.h"

namespace host {

class HOST_EXPORT MapApplication final : public Application<MapApplication, IHostMapApplication> {
 public:
  MapApplication();
  ~MapApplication();

  // In an order that others rely on: the process's name before any workspace is opened, since edit locks are
  // checked by it; the document and the editor; the editor's extensions, then all others; commands and bars;
  // an empty document. `shell` may be null, and ends after `End`.
  HRESULT Start(Shell* shell);
  // Takes everything back. Edits that weren't saved before are lost.
  void End();

  MapDocument& document() { return *document_; }
  HostEditor& editor() { return *editor_; }
  com::Ref<IHostExtension> ExtensionOf(const CLSID& clsid);

  HRESULT get_Document(IHostDocument** Document) override { return document_.CopyTo(Document); }
  HRESULT get_Display(IHostScreenDisplay** Display) override;

 private:
  std::vector<MapDocument::Participant> Participants();

  com::Ref<MapDocument> document_;
  com::Ref<HostEditor> editor_;
};

}  // namespace host
