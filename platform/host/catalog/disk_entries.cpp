#include "host/catalog/disk_entries.h"

#include <algorithm>

#include "com/answer.h"
#include "com/categories.h"
#include "com/persist.h"
#include "host/application/failure.h"
#include "host/catalog/workspace_entries.h"
#include "host/core/folder_scope.h"
#include "host/resource_ids.h"
#include "idl/host_spatial_reference.h"
#include "os/files.h"
#include "os/locale.h"
#include "os/resources.h"

namespace host {

namespace {

constexpr std::string_view kLayerMagic = "BWLAYER1";

class FileNameList final : public com::Object<FileNameList, IHostFileNameList> {
 public:
  std::vector<std::u16string> paths;

  HRESULT Reset() override {
    next_ = 0;
    return S_OK;
  }
  HRESULT RemoveCurrent() override {
    if (next_ == 0 || next_ > paths.size()) return E_UNEXPECTED;
    paths.erase(paths.begin() + static_cast<std::ptrdiff_t>(--next_));
    return S_OK;
  }
  HRESULT get_Count(int32_t* Count) override {
    return com::Answer(static_cast<int32_t>(paths.size()), Count);
  }
  HRESULT NextName(BSTR* Path) override {
    if (!Path) return E_POINTER;
    *Path = nullptr;
    return next_ < paths.size() ? com::CopyText(paths[next_++], Path) : S_FALSE;
  }

 private:
  std::size_t next_ = 0;
};

template <class Entry, class... Args>
HRESULT Append(CatalogObjects* children, Args&&... args) {
  com::Ref<Entry> entry;
  RETURN_IF_FAILED(com::Create(&entry, std::forward<Args>(args)...));
  children->push_back(entry);
  return S_OK;
}

// A name that stays in its folder.
bool IsPlainName(std::u16string_view name) {
  return !name.empty() && name != u"." && name != u".." &&
         std::none_of(name.begin(), name.end(),
                      [](char16_t c) { return c < 0x20 || c == u'/' || c == u'\\' || c == u':'; });
}

}  // namespace

HRESULT NewFileName(const os::Path& path, IHostName** name) {
  com::Ref<FileName> made;
  RETURN_IF_FAILED(com::Create(&made));
  RETURN_IF_FAILED(made->put_Path(com::String(path.text()).get()));
  return made.CopyTo(name);
}

// ---- folders

HRESULT DiskFolderEntry::FinalConstruct(os::Path path, bool connected) {
  path_ = std::move(path);
  connected_ = connected;
  return S_OK;
}

HRESULT DiskFolderEntry::get_Name(BSTR* Name) {
  return com::CopyText(connected_ ? std::u16string_view(path_.text()) : path_.Name(), Name);
}

HRESULT DiskFolderEntry::get_Category(BSTR* Category) {
  return com::CopyText(os::Text(kTextFolder), Category);
}

HRESULT DiskFolderEntry::get_InternalObjectName(IHostName** Name) { return NewFileName(path_, Name); }

HRESULT DiskFolderEntry::Create() { return ResultOf(os::CreateFolders(path_)); }

bool DiskFolderEntry::Exists() { return os::FolderExists(path_); }

HRESULT DiskFolderEntry::ReadChildren(CatalogObjects* children) {
  std::vector<os::FileInfo> entries;
  RETURN_IF_FAILED(ResultOf(os::ListFolder(path_, &entries)));
  std::erase_if(entries, [](const os::FileInfo& entry) { return entry.hidden; });
  const os::Locale& locale = os::UserLocale();
  std::sort(entries.begin(), entries.end(), [&](const os::FileInfo& a, const os::FileInfo& b) {
    return a.folder != b.folder ? a.folder : locale.Compare(a.path.Name(), b.path.Name()) < 0;
  });

  com::Ref<FileNameList> others;
  RETURN_IF_FAILED(com::Create(&others));
  for (const os::FileInfo& entry : entries) {
    if (entry.folder) {
      RETURN_IF_FAILED(Append<DiskFolderEntry>(children, entry.path));
    } else if (const auto factory = WorkspaceFactoryOf(entry.path)) {
      RETURN_IF_FAILED(Append<WorkspaceEntry>(children, entry.path, factory));
    } else {
      others->paths.push_back(entry.path.text());
    }
  }
  const com::String folder(path_.text());
  for (const CLSID& clsid : com::ClassesOf(CATID_HostCatalogObjectFactories)) {
    com::Ref<IHostCatalogObjectFactory> factory;
    com::Ref<IHostCatalogObjectContainer> made;
    VARIANT_BOOL handles = VARIANT_FALSE;
    if (FAILED(com::CreateObject(clsid, &factory))) continue;
    factory->AttachCatalog(catalog());
    others->Reset();
    if (FAILED(factory->HandlesAnyFile(folder.get(), others, &handles)) || !handles) continue;
    others->Reset();
    factory->MakeChildren(folder.get(), others, made.Out());
    for (const auto& child : ReadList(made)) children->push_back(child);
  }
  for (const std::u16string& path : others->paths) {
    const os::Path file(path);
    if (file.HasExtension(u".prj")) RETURN_IF_FAILED(Append<CoordinateSystemEntry>(children, file));
    if (file.HasExtension(u".lyr")) RETURN_IF_FAILED(Append<LayerFileEntry>(children, file));
  }
  return S_OK;
}

// ---- files

template <class Self, class... More>
HRESULT FileEntry<Self, More...>::get_InternalObjectName(IHostName** Name) {
  return NewFileName(path_, Name);
}

template <class Self, class... More>
HRESULT FileEntry<Self, More...>::Create() {
  return ResultOf(os::WriteFile(path_, {}));
}

template <class Self, class... More>
HRESULT FileEntry<Self, More...>::Rename(BSTR NewName) {
  std::u16string name(com::View(NewName));
  if (!IsPlainName(name)) return Fail(E_INVALIDARG, os::Text(kTextBadFileName));
  if (!os::Path(name).HasExtension(path_.Extension())) name += path_.Extension();
  const os::Path renamed = path_.Folder() / name;
  if (renamed == path_) return S_OK;
  RETURN_IF_FAILED(ResultOf(os::MoveFile(path_, renamed, false)));
  path_ = renamed;
  this->AnnounceChange();
  return S_OK;
}

template <class Self, class... More>
HRESULT FileEntry<Self, More...>::Delete() {
  RETURN_IF_FAILED(ResultOf(os::DeleteFile(path_)));
  return this->LeaveParent();
}

template <class Self, class... More>
bool FileEntry<Self, More...>::Exists() {
  return os::FileExists(path_);
}

template class FileEntry<CoordinateSystemEntry, IHostCoordinateSystemFile>;
template class FileEntry<LayerFileEntry, IHostCatalogLayerFile>;

HRESULT CoordinateSystemEntry::get_Category(BSTR* Category) {
  return com::CopyText(os::Text(kTextCoordinateSystem), Category);
}

HRESULT CoordinateSystemEntry::get_SpatialReference(IHostSpatialReference** SpatialReference) {
  com::Ref<IHostSpatialReferenceFactory> factory;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory));
  return factory->CreateFromFile(com::String(path().text()).get(), SpatialReference);
}

HRESULT LayerFileEntry::get_Category(BSTR* Category) { return com::CopyText(os::Text(kTextLayer), Category); }

HRESULT LayerFileEntry::get_Layer(IHostLayer** Layer) {
  if (!Layer) return E_POINTER;
  *Layer = nullptr;
  return com::Guard([&]() -> HRESULT {
    std::string bytes;
    RETURN_IF_FAILED(ResultOf(os::ReadFile(path(), &bytes)));
    if (!bytes.starts_with(kLayerMagic)) {
      return Fail(HRESULT_FROM_WIN32(ERROR_FILE_INVALID),
                  u"'" + std::u16string(path().Name()) + u"' is not a layer file.");
    }
    const auto* first = reinterpret_cast<const std::byte*>(bytes.data());
    const com::Ref<IStream> stream =
        com::NewMemoryStream(std::vector<std::byte>(first + kLayerMagic.size(), first + bytes.size()));
    const FolderScope folder(path().Folder());
    com::Ref<IHostLayer> layer;
    RETURN_IF_FAILED(com::ReadObject(stream, &layer));
    return layer ? layer.CopyTo(Layer) : E_FAIL;
  });
}

HRESULT LayerFileEntry::putref_Layer(IHostLayer* Layer) {
  if (!Layer) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const com::Ref<IStream> stream = com::NewMemoryStream();
    std::vector<std::byte> content;
    RETURN_IF_FAILED(com::WriteObject(stream, Layer, false));
    RETURN_IF_FAILED(com::ReadAll(stream, &content));
    std::string bytes(kLayerMagic);
    bytes.append(reinterpret_cast<const char*>(content.data()), content.size());
    return ResultOf(os::ReplaceFile(path(), bytes));
  });
}

}  // namespace host
