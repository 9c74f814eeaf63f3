/*
 * Holds one map for as long as the document lives and empties and refills it in place, so that
 * those who hold the map needn't connect again. Opening reads the file into records, asks the
 * listeners, clears, rebuilds map, layers and participants from the records, and ends with the
 * events of a fresh start. Saving goes the other way: the objects write themselves into memory
 * streams, and the collected records replace the file. What couldn't be read is carried along as a
 * record, in a broken layer or in `kept_`, and is written back by the next save.
 */
#include "host/application/map_document.h"

#include "com/answer.h"
#include "com/module.h"
#include "com/persist.h"
#include "com/variant.h"
#include "host/application/broken_layer.h"
#include "host/application/failure.h"
#include "host/core/folder_scope.h"
#include "map/layers/data_source.h"

namespace host {

namespace {

// Writing and reading must use the same form, or the names in the records would be misread.
constexpr com::TextForm kTexts = com::TextForm::kCharacters;

// Index 0 is the one valid index. The collection has its own reference to the map, so it may be
// held longer than the document holds it.
class Maps final : public com::Object<Maps, IHostMaps> {
 public:
  HRESULT FinalConstruct(com::Ref<IHostMap> map) {
    map_ = std::move(map);
    return S_OK;
  }
  HRESULT get_Count(int32_t* Count) override { return com::Answer(1, Count); }
  HRESULT get_Item(int32_t Index, IHostMap** Map) override {
    return Index == 0 ? map_.CopyTo(Map) : E_INVALIDARG;
  }

 private:
  com::Ref<IHostMap> map_;
};

// Copies the bytes, so the stream doesn't depend on the record's life.
com::Ref<IStream> StreamOf(const std::vector<uint8_t>& data) {
  const auto* bytes = reinterpret_cast<const std::byte*>(data.data());
  return com::NewMemoryStream(std::vector<std::byte>(bytes, bytes + data.size()));
}

// Throws instead of returning a failure, so it must run inside `com::Guard`, as it does in `Save`.
std::vector<uint8_t> DataOf(IStream* stream) {
  std::vector<std::byte> content;
  com::ThrowIfFailed(com::ReadAll(stream, &content));
  const auto* bytes = reinterpret_cast<const uint8_t*>(content.data());
  return std::vector<uint8_t>(bytes, bytes + content.size());
}

// `IsDirty` answers S_FALSE for clean, which is a success code, too; hence the comparison with
// S_OK. Objects without IPersistStream count as clean.
bool IsDirtyObject(IUnknown* object) {
  const auto stream = com::Query<IPersistStream>(object);
  return stream && stream->IsDirty() == S_OK;
}

// A copy of the list, which stays valid when the map's layers change meanwhile. Layers that can't
// be fetched are left out, so it can be shorter than the map's count.
std::vector<com::Ref<IHostLayer>> LayersOf(IHostMap* map) {
  std::vector<com::Ref<IHostLayer>> layers;
  int32_t count = 0;
  map->get_LayerCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostLayer> layer;
    if (SUCCEEDED(map->get_Layer(i, layer.Out())) && layer) layers.push_back(layer);
  }
  return layers;
}

}  // namespace

// Changes of the map are changes of the document.
class MapDocument::MapWatch final : public com::Object<MapWatch, IHostActiveViewEvents> {
 public:
  HRESULT FinalConstruct(MapDocument* document) {
    document_.Set(document);
    return S_OK;
  }
  // From now on `Tell` does nothing, so events of a map that lives on no longer reach the
  // document.
  void Forget() { document_.Clear(); }

  HRESULT ContentsChanged() override { return S_OK; }  // layers know what has changed in them
  HRESULT ContentsCleared() override { return Tell(nullptr); }
  HRESULT ItemAdded(VARIANT Item) override { return Tell(nullptr); }
  // The one event that passes its item on, since a deleted layer can't stay the selected one.
  HRESULT ItemDeleted(VARIANT Item) override { return Tell(com::Variant(Item).Object<IHostLayer>()); }
  HRESULT ItemReordered(VARIANT Item, int32_t Index) override { return Tell(nullptr); }
  HRESULT SelectionChanged() override { return S_OK; }
  HRESULT Reserved1() override { return S_OK; }
  HRESULT Reserved2() override { return S_OK; }
  HRESULT ItemDrawn(int16_t Index, IHostDisplay* Display, HostDrawPhase Phase) override { return S_OK; }
  HRESULT FocusMapChanged() override { return S_OK; }
  HRESULT SpatialReferenceChanged() override { return Tell(nullptr); }

 private:
  HRESULT Tell(com::Ref<IHostLayer> gone) {
    if (document_) document_->Changed(gone);
    return S_OK;
  }
  // The document owns the watch, so a counted reference back would keep both alive for ever.
  com::WeakBack<MapDocument> document_;
};

MapDocument::MapDocument() = default;
MapDocument::~MapDocument() = default;

HRESULT MapDocument::FinalConstruct(ApplicationParts* parts) {
  parts_ = parts;
  operations_ = com::Make<OperationStack>();
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostMap, &map_));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &location_));
  RETURN_IF_FAILED(location_->PutCoords(0, 0));
  RETURN_IF_FAILED(com::Create(&watch_, this));
  // Not kept, since the connection isn't ended with it: `Close` makes the watch forget the
  // document instead.
  uint32_t cookie = 0;
  return com::Advise(map_, watch_, IHostActiveViewEvents::iid, &cookie);
}

// Listeners hear of it while map and participants are still there. The callbacks and the watch go
// before `Clear`, so that emptying the map calls nobody. The map goes last, because `Clear` needs
// it; `Save` and `IsDirty` need it, too, and can't be called afterwards.
void MapDocument::Close() {
  Fire(&IHostDocumentEvents::CloseDocument);
  participants_ = nullptr;
  mapChanged_ = restarted_ = nullptr;
  if (watch_) watch_->Forget();
  Clear();
  map_.Reset();
}

// The selection is dropped before the call, so that whoever is called doesn't find the deleted
// layer there. Layers are compared as COM objects, since pointers to different interfaces of one
// object may differ.
void MapDocument::Changed(IHostLayer* gone) {
  changed_ = true;
  if (gone && com::SameObject(gone, selectedLayer_)) selectedLayer_.Reset();
  if (mapChanged_) mapChanged_();
}

// `CloseDocument` is fired only when nobody has objected. Unsaved changes aren't looked at here;
// callers who care about them ask `IsDirty` before.
bool MapDocument::Leave() {
  VARIANT_BOOL cancel = VARIANT_FALSE;
  Fire(&IHostDocumentEvents::BeforeCloseDocument, &cancel);
  if (cancel) return false;
  Fire(&IHostDocumentEvents::CloseDocument);
  return true;
}

// Changes that the map reports meanwhile come back through the watch and set `changed_`; `New` and
// `Open` therefore go on to `Begin`, which resets it.
void MapDocument::Clear() {
  selectedLayer_.Reset();
  operations_->Clear();
  kept_.clear();
  path_ = {};
  relativePaths_ = true;
  keepsFile_ = false;
  map_->ClearLayers();
  map_->putref_SpatialReference(nullptr);
}

// Some listeners turn to the new map on the first event only, others on the second.
void MapDocument::Begin(HRESULT (IHostDocumentEvents::*event)()) {
  Fire(&IHostDocumentEvents::ActiveViewChanged);
  Fire(event);
  // Only after the events, since filling the map and what listeners do to it would make a fresh
  // document look changed. The `ContentsChanged` that follows is ignored by the watch.
  changed_ = false;
  UpdateContents();
  if (const auto view = map_.As<IHostMapView>()) view->Refresh();
  if (restarted_) restarted_();
}

HRESULT MapDocument::New() {
  return com::Guard([&]() -> HRESULT {
    if (!Leave()) return S_FALSE;
    Clear();
    Begin(&IHostDocumentEvents::NewDocument);
    return S_OK;
  });
}

// ---- file

void MapDocument::WriteMap(std::vector<DocumentRecord>* records) {
  // `ReadMap` takes these apart in the same order: name, spatial reference, four doubles of the
  // extent.
  const com::Ref<IStream> stream = com::NewMemoryStream();
  com::String name;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;
  map_->get_Name(name.Out());
  map_->get_SpatialReference(reference.Out());
  map_.As<IHostMapView>()->get_Extent(extent.Out());
  // Stays at zeros when there is no extent, so that the record has the same parts in any case.
  double box[4] = {};
  if (extent) extent->QueryCoords(&box[0], &box[1], &box[2], &box[3]);
  com::ThrowIfFailed(com::WriteText(stream, name, kTexts));
  com::ThrowIfFailed(com::WriteObject(stream, com::Query<IUnknown>(reference)));
  com::ThrowIfFailed(com::WriteValue(stream, box));
  records->push_back({RecordKind::kMap, {}, DataOf(stream)});

  // No index is written: the order of the layer records is the order in the map.
  for (const com::Ref<IHostLayer>& layer : LayersOf(map_)) {
    // Gives back the record it was made from, so a layer that can't be read here survives opening
    // and saving.
    if (const auto broken = layer.As<IBrokenLayer>()) {
      records->push_back(broken->Record());
      continue;
    }
    // The name comes before the object, so that `ReadLayer` knows it even if the object can't be
    // read.
    const com::Ref<IStream> own = com::NewMemoryStream();
    com::String layerName;
    layer->get_Name(layerName.Out());
    com::ThrowIfFailed(com::WriteText(own, layerName, kTexts));
    com::ThrowIfFailed(com::WriteObject(own, layer));
    records->push_back({RecordKind::kLayer, {}, DataOf(own)});
  }
}

// Each part is applied as soon as it is read: if the reference fails, the name is set already and
// the extent stays as it was. `Open` reports the failure and goes on with the layers.
HRESULT MapDocument::ReadMap(const DocumentRecord& record) {
  const com::Ref<IStream> stream = StreamOf(record.data);
  com::String name;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;
  double box[4] = {};
  RETURN_IF_FAILED(com::ReadText(stream, &name, kTexts));
  map_->put_Name(name.get());
  RETURN_IF_FAILED(com::ReadObject(stream, &reference));
  map_->putref_SpatialReference(reference);
  RETURN_IF_FAILED(com::ReadValue(stream, &box));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &extent));
  if (SUCCEEDED(extent->PutCoords(box[0], box[1], box[2], box[3])))
    map_.As<IHostMapView>()->put_Extent(extent);  // an empty map has none
  return S_OK;
}

// Doesn't return null: a layer that fails is replaced by a broken one with its name and record,
// which keeps its place among the others. If even the name fails, the object isn't tried, because
// the stream no longer stands at its start.
com::Ref<IHostLayer> MapDocument::ReadLayer(const DocumentRecord& record,
                                            std::vector<std::u16string>* problems) {
  const com::Ref<IStream> stream = StreamOf(record.data);
  com::String name;
  com::Ref<IHostLayer> layer;
  const HRESULT named = com::ReadText(stream, &name, kTexts);
  const HRESULT result = FAILED(named) ? named : com::ReadObject(stream, &layer);
  // The layer decides, not the result, so a success that brought no layer ends as a broken one,
  // too.
  if (layer) return layer;
  problems->push_back(u"the layer '" + name.str() + u"': " + FailureText(result));
  return com::Make<BrokenLayer>(name, record);
}

// Kind and class must both match. A record that no participant claims, or that its participant
// fails to load, goes to `kept_`, from where `Save` writes it again.
void MapDocument::ReadParticipants(const std::vector<DocumentRecord>& records,
                                   std::vector<std::u16string>* problems) {
  const std::vector<Participant> participants = participants_ ? participants_() : std::vector<Participant>();
  for (const DocumentRecord& record : records) {
    if (record.kind == RecordKind::kSettings || record.kind == RecordKind::kMap ||
        record.kind == RecordKind::kLayer)
      continue;
    const auto owner =
        std::find_if(participants.begin(), participants.end(), [&](const Participant& participant) {
          return participant.kind == record.kind && participant.clsid == record.clsid;
        });
    // Remains the result when no participant claims the record.
    HRESULT result = REGDB_E_CLASSNOTREG;
    if (owner != participants.end()) result = com::LoadObject(StreamOf(record.data), owner->object);
    if (SUCCEEDED(result)) continue;
    kept_.push_back(record);
    com::String name;
    if (owner != participants.end()) {
      if (const auto extension = owner->object.As<IHostExtension>()) extension->get_Name(name.Out());
    }
    problems->push_back(u"the settings of " + (name.empty() ? com::GuidText(record.clsid) : name.str()) +
                        u": " + FailureText(result));
  }
}

// Where a file goes that couldn't be read as a whole, before it is saved again.
os::Path MapDocument::OldFile(const os::Path& path) { return os::Path(path.text() + u".old"); }

// A file that can't be looked up gives size 0 and the default time.
MapDocument::FileState MapDocument::StateOf(const os::Path& path) {
  os::FileInfo info;
  return os::GetFileInfo(path, &info).ok() ? FileState{info.size, info.written} : FileState();
}

// Compares size and time of writing, not content. A file that has been deleted doesn't count as
// changed.
bool MapDocument::IsFileChanged() const { return os::FileExists(path_) && StateOf(path_) != file_; }

// Touches nothing but `*document`, so a failure here leaves an open document as it is.
static HRESULT ReadDocumentFile(const os::Path& path, std::optional<DocumentRecords>* document) {
  std::string file;
  RETURN_IF_FAILED(ResultOf(os::ReadFile(path, &file)));
  *document = ReadDocument({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
  if (*document) return S_OK;
  return Fail(HRESULT_FROM_WIN32(ERROR_FILE_INVALID),
              u"'" + std::u16string(path.Name()) + u"' is not a map document.");
}

// Reads and divides the whole file, but loads no objects from it, so layers may still turn out
// broken in `Open`.
HRESULT MapDocument::Check(const os::Path& path) {
  std::optional<DocumentRecords> document;
  return com::Guard([&] { return ReadDocumentFile(path, &document); });
}

HRESULT MapDocument::Open(const os::Path& path) {
  return com::Guard([&]() -> HRESULT {
    // Taken before reading: if somebody writes the file in between, the older state is remembered
    // and `IsFileChanged` notices.
    const FileState file = StateOf(path);
    std::optional<DocumentRecords> document;
    RETURN_IF_FAILED(ReadDocumentFile(path, &document));
    // Asked only after the file has proved to be a document, so that listeners aren't told of a
    // closing that doesn't happen.
    if (!Leave()) return S_FALSE;
    Clear();
    path_ = path.Absolute();
    file_ = file;
    // Set before any object is read and in force until `Open` returns.
    const FolderScope scope(path_.Folder());
    std::vector<std::u16string> problems;
    if (document->version > kDocumentVersion) problems.push_back(u"parts that only a newer version knows");
    if (document->cutShort) problems.push_back(u"the end of the file, which is missing");
    HRESULT map = S_OK;
    int32_t place = 0;
    for (const DocumentRecord& record : document->records) {
      // The first byte is the setting. An empty record leaves the true that `Clear` has set.
      if (record.kind == RecordKind::kSettings && !record.data.empty()) relativePaths_ = record.data[0] != 0;
      if (record.kind == RecordKind::kMap) map = ReadMap(record);
      // `place` counts layers only: the records settings, map, layer, layer give the places 0 and
      // 1.
      if (record.kind == RecordKind::kLayer) map_->AddLayer(ReadLayer(record, &problems), place++);
    }
    if (FAILED(map)) problems.push_back(u"the map's place and coordinate system: " + FailureText(map));
    // Just the losses that no kept record makes up for. Broken layers and unread participants
    // aren't among them, since their records are written again.
    keepsFile_ = document->version > kDocumentVersion || document->cutShort || FAILED(map);
    ReadParticipants(document->records, &problems);
    // After the participants, so that listeners find them loaded.
    Begin(&IHostDocumentEvents::OpenDocument);
    if (!problems.empty()) {
      std::u16string text =
          u"Not everything in the document can be shown. It is kept when the document is saved.\n";
      for (const std::u16string& problem : problems) text += u"\n\u2013 " + problem;
      if (keepsFile_)
        text += u"\n\nThe file itself is kept, too, as '" + std::u16string(OldFile(path_).Name()) + u"'.";
      parts_->Report(text);
    }
    return S_OK;
  });
}

HRESULT MapDocument::Save(const os::Path& path) {
  return com::Guard([&]() -> HRESULT {
    changed_ = IsDirty();  // objects forget their changes while they are written; the file may still fail
    const os::Path target = path.Absolute();
    // Taken from the target, not from `path_`, so that after saving to another folder paths count
    // from the new place. Without relative paths the base is empty.
    const com::String base(relativePaths_ ? target.text() : std::u16string());
    for (const com::Ref<IHostLayer>& layer : LayersOf(map_)) map::PutRelativeBase(layer, base.view());

    std::vector<DocumentRecord> records = {{RecordKind::kSettings, {}, {uint8_t{relativePaths_}}}};
    WriteMap(&records);
    // A copy, so that a save that fails further down doesn't lose records from `kept_`.
    std::vector<DocumentRecord> kept = kept_;
    for (const Participant& participant : participants_ ? participants_() : std::vector<Participant>()) {
      if (!participant.object.As<IPersistStream>() && !participant.object.As<IPersistStreamInit>()) continue;
      // What couldn't be read stays until the extension has something new to say.
      auto isItsOwn = [&](const DocumentRecord& record) {
        return record.kind == participant.kind && record.clsid == participant.clsid;
      };
      const bool unread = std::any_of(kept.begin(), kept.end(), isItsOwn);
      if (unread && !IsDirtyObject(participant.object)) continue;
      const com::Ref<IStream> stream = com::NewMemoryStream();
      RETURN_IF_FAILED(com::SaveObject(stream, participant.object));
      // Otherwise the file would hold two records of one participant, and `ReadParticipants` would
      // load both.
      std::erase_if(kept, isItsOwn);
      records.push_back({participant.kind, participant.clsid, DataOf(stream)});
    }
    records.insert(records.end(), kept.begin(), kept.end());
    // Needed only when the very file that was read in part is overwritten: "a.map" is then copied
    // to "a.map.old". If the copy fails, the save ends before the file is touched.
    if (keepsFile_ && target == path_ && os::FileExists(target))
      RETURN_IF_FAILED(ResultOf(os::CopyFile(target, OldFile(target), true)));
    // Built in memory as a whole, so an error up to here leaves the old file alone.
    const std::vector<uint8_t> file = WriteDocument(records);
    RETURN_IF_FAILED(
        ResultOf(os::ReplaceFile(target, {reinterpret_cast<const char*>(file.data()), file.size()})));
    // The document takes on the new state only after the file is written. After a failure the
    // path, the kept records and `keepsFile_` are as before.
    kept_ = std::move(kept);
    path_ = target;
    // Read after writing, or `IsFileChanged` would take this save for somebody else's.
    file_ = StateOf(target);
    keepsFile_ = false;
    changed_ = false;
    return S_OK;
  });
}

// The document's own flag answers first; only without it are the layers and then the participants
// asked.
bool MapDocument::IsDirty() {
  if (changed_) return true;
  for (const com::Ref<IHostLayer>& layer : LayersOf(map_)) {
    if (IsDirtyObject(layer)) return true;
  }
  for (const Participant& participant : participants_ ? participants_() : std::vector<Participant>()) {
    if (IsDirtyObject(participant.object)) return true;
  }
  return false;
}

// Objects know only by being saved that they are clean.
void MapDocument::ForgetChanges() {
  const auto clean = [](IUnknown* object) {
    // The stream is thrown away, as only the act of saving matters. Failures are ignored, and such
    // an object may stay dirty.
    if (IsDirtyObject(object)) com::SaveObject(com::NewMemoryStream(), object);
  };
  changed_ = false;
  for (const com::Ref<IHostLayer>& layer : LayersOf(map_)) clean(layer);
  for (const Participant& participant : participants_ ? participants_() : std::vector<Participant>())
    clean(participant.object);
}

// ---- members

bool MapDocument::FireContextMenu(int32_t x, int32_t y) {
  VARIANT_BOOL handled = VARIANT_FALSE;
  Fire(&IHostDocumentEvents::OnContextMenu, x, y, &handled);
  return handled != 0;
}

void MapDocument::SetLocation(double x, double y) {
  com::Ref<IHostSpatialReference> reference;
  map_->get_SpatialReference(reference.Out());
  // Set each time, since the map's reference may have changed since the last call.
  location_->put_SpatialReference(reference);
  location_->PutCoords(x, y);
}

HRESULT MapDocument::get_CommandBars(IHostCommandBars** CommandBars) {
  return parts_->bars.CopyTo(CommandBars);
}
HRESULT MapDocument::get_PathName(BSTR* PathName) { return com::CopyText(path_.text(), PathName); }
HRESULT MapDocument::get_ActiveView(IHostMapView** View) { return map_.As<IHostMapView>().CopyTo(View); }

HRESULT MapDocument::get_Maps(IHostMaps** Maps) {
  if (!Maps) return E_POINTER;
  *Maps = nullptr;
  // The parameter hides the class name, hence `host::Maps`. Each call makes a new collection.
  com::Ref<host::Maps> maps;
  RETURN_IF_FAILED(com::Create(&maps, map_));
  return maps.CopyTo(Maps);
}

// Null clears the selection. Selecting doesn't make the document dirty.
HRESULT MapDocument::putref_SelectedLayer(IHostLayer* Layer) {
  selectedLayer_ = Layer;
  return S_OK;
}

HRESULT MapDocument::UpdateContents() {
  com::Ref<IHostContentsView> view;
  if (map_) map_->ContentsChanged();
  RETURN_IF_FAILED(get_ContentsView(view.Out()));
  // Without a window there is no view, and that isn't a failure.
  return view ? view->Refresh({}) : S_OK;
}

HRESULT MapDocument::get_RelativePaths(VARIANT_BOOL* RelativePaths) {
  return com::Answer(relativePaths_, RelativePaths);
}

HRESULT MapDocument::put_RelativePaths(VARIANT_BOOL RelativePaths) {
  // Only a real change counts, and any value but 0 is true: going from -1 to 1 leaves `changed_`
  // as it was.
  changed_ = changed_ || relativePaths_ != (RelativePaths != 0);
  relativePaths_ = RelativePaths != 0;
  return S_OK;
}

HRESULT MapDocument::get_ContentsView(IHostContentsView** View) {
  if (!View) return E_POINTER;
  *View = nullptr;
  // Without a window the answer is S_OK with null, so callers must test the pointer as well.
  return parts_ && parts_->shell ? parts_->shell->ContentsView().CopyTo(View) : S_OK;
}

}  // namespace host
