// The document of the map editor: one object from the application's start to its end, since extensions
// connect to it only once. New and Open fill it anew.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "com/events.h"
#include "com/object.h"
#include "host/application/application.h"
#include "host/application/operation_stack.h"
#include "host/core/document_records.h"
#include "host/export.h"
#include "idl/host_map.h"
#include "os/files.h"
#include "os/paths.h"

namespace host {

class HOST_EXPORT MapDocument final : public com::Object<MapDocument, IHostDocument, IHostMapDocument,
                                                         com::EventSource<IHostDocumentEvents>> {
 public:
  // Something beside the map that is saved with the document.
  struct Participant {
    RecordKind kind;
    CLSID clsid;
    com::Ref<IUnknown> object;  // answers IPersistStream; others are left out
  };
  using Participants = std::function<std::vector<Participant>()>;

  MapDocument();
  ~MapDocument();
  // `parts` is the application's; it ends after `Close`.
  HRESULT FinalConstruct(ApplicationParts* parts);
  void SaveWith(Participants participants) { participants_ = std::move(participants); }
  void OnMapChanged(std::function<void()> call) { mapChanged_ = std::move(call); }
  void OnRestart(std::function<void()> call) { restarted_ = std::move(call); }  // after New and Open
  void Close();

  // Empties it. S_FALSE: a listener wants it to stay open.
  HRESULT New();
  // Opens as far as it can and reports what is missing; a file that is no document changes nothing.
  HRESULT Open(const os::Path& path);
  static HRESULT Check(const os::Path& path);  // whether `Open` would succeed
  HRESULT Save(const os::Path& path);
  const os::Path& path() const { return path_; }
  bool IsFileChanged() const;  // by somebody else, since it was opened or saved here
  bool IsDirty();
  void SetDirty() { changed_ = true; }
  void ForgetChanges();  // nothing is worth saving yet

  const com::Ref<IHostMap>& map() const { return map_; }
  OperationStack& operations() { return *operations_; }
  bool FireContextMenu(int32_t x, int32_t y);  // true: a listener has shown one
  void SetLocation(double x, double y);        // of the pointer, where there is no window
  // The map window's own object from now on.
  void ShareLocation(IHostPoint* location) { location_ = location; }

  HRESULT get_CommandBars(IHostCommandBars** CommandBars) override;
  HRESULT get_PathName(BSTR* PathName) override;
  HRESULT get_ActiveView(IHostMapView** View) override;
  HRESULT get_FocusMap(IHostMap** Map) override { return map_.CopyTo(Map); }
  HRESULT get_Maps(IHostMaps** Maps) override;
  HRESULT get_SelectedLayer(IHostLayer** Layer) override { return selectedLayer_.CopyTo(Layer); }
  HRESULT putref_SelectedLayer(IHostLayer* Layer) override;
  HRESULT get_CurrentLocation(IHostPoint** Point) override { return location_.CopyTo(Point); }
  HRESULT UpdateContents() override;
  HRESULT get_OperationStack(IHostOperationStack** Stack) override { return operations_.CopyTo(Stack); }
  HRESULT get_RelativePaths(VARIANT_BOOL* RelativePaths) override;
  HRESULT put_RelativePaths(VARIANT_BOOL RelativePaths) override;
  HRESULT get_ContentsView(IHostContentsView** View) override;

 private:
  class MapWatch;

  bool Leave();  // false: a listener wants the document to stay open
  void Clear();
  void Begin(HRESULT (IHostDocumentEvents::*event)());
  void Changed(IHostLayer* gone);
  struct FileState {
    uint64_t size = 0;
    os::FileTime written;
    friend bool operator==(const FileState&, const FileState&) = default;
  };
  static FileState StateOf(const os::Path& path);
  void WriteMap(std::vector<DocumentRecord>* records);
  HRESULT ReadMap(const DocumentRecord& record);
  static os::Path OldFile(const os::Path& path);
  com::Ref<IHostLayer> ReadLayer(const DocumentRecord& record, std::vector<std::u16string>* problems);
  void ReadParticipants(const std::vector<DocumentRecord>& records, std::vector<std::u16string>* problems);

  com::Borrowed<ApplicationParts> parts_;
  Participants participants_;
  std::function<void()> mapChanged_, restarted_;
  com::Ref<IHostMap> map_;
  com::Ref<MapWatch> watch_;
  com::Ref<OperationStack> operations_;
  com::Ref<IHostLayer> selectedLayer_;
  com::Ref<IHostPoint> location_;
  os::Path path_;
  FileState file_;
  bool relativePaths_ = true;
  bool keepsFile_ = false;  // saving would lose some of the file
  bool changed_ = false;
  std::vector<DocumentRecord> kept_;  // of what isn't there or couldn't be read
};

}  // namespace host
