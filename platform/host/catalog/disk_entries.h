// What lies on disk: folders, workspaces and the files that the host itself knows. Other files belong to
// those who have registered a factory for them; the rest isn't shown.
#pragma once

#include "com/answer.h"
#include "host/catalog/entry.h"
#include "host/resource_ids.h"
#include "idl/host_layers.h"
#include "os/paths.h"

namespace host {

class DiskFolderEntry final : public CatalogContainer<DiskFolderEntry, IHostCatalogFolder, IHostCatalogFile> {
 public:
  static constexpr CLSID kClass = "{6E3B9A57-41C8-4D02-8F6E-A9127CB0D435}"_guid;
  static constexpr EntryPictures kPictures = {kPictureFolder, kPictureFolderOpen, kPictureFolderLarge,
                                              kPictureFolderOpenLarge};

  // `connected`: it stands at the top of the tree and is called by its path.
  HRESULT FinalConstruct(os::Path path, bool connected = false);

  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_FullName(BSTR* FullName) override { return com::CopyText(path_.text(), FullName); }
  HRESULT get_Category(BSTR* Category) override;
  HRESULT get_InternalObjectName(IHostName** Name) override;
  HRESULT get_Path(BSTR* Path) override { return com::CopyText(path_.text(), Path); }
  HRESULT put_Path(BSTR) override { return E_NOTIMPL; }
  HRESULT Create() override;

 private:
  bool Exists() override;
  HRESULT ReadChildren(CatalogObjects* children) override;

  os::Path path_;
  bool connected_ = false;
};

// A file that is one object.
template <class Self, class... More>
class FileEntry : public CatalogEntry<Self, IHostCatalogFile, More...> {
 public:
  HRESULT FinalConstruct(os::Path path = {}) {
    path_ = std::move(path);
    return S_OK;
  }

  HRESULT get_Name(BSTR* Name) override { return com::CopyText(path_.Name(), Name); }
  HRESULT get_FullName(BSTR* FullName) override { return com::CopyText(path_.text(), FullName); }
  HRESULT get_BaseName(BSTR* BaseName) override { return com::CopyText(path_.Stem(), BaseName); }
  HRESULT get_InternalObjectName(IHostName** Name) override;

  HRESULT get_Path(BSTR* Path) override { return com::CopyText(path_.text(), Path); }
  HRESULT put_Path(BSTR Path) override {
    path_ = com::View(Path);
    return S_OK;
  }
  HRESULT Create() override;

  HRESULT CanRename(VARIANT_BOOL* CanRename) override { return com::Answer(VARIANT_TRUE, CanRename); }
  HRESULT Rename(BSTR NewName) override;  // the name only: it stays in its folder and keeps its kind
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override { return com::Answer(VARIANT_TRUE, CanDelete); }
  HRESULT Delete() override;
  HRESULT CanCopy(VARIANT_BOOL* CanCopy) override { return com::Answer(VARIANT_TRUE, CanCopy); }

 protected:
  bool Exists() override;
  const os::Path& path() const { return path_; }

 private:
  os::Path path_;
};

class CoordinateSystemEntry final : public FileEntry<CoordinateSystemEntry, IHostCoordinateSystemFile> {
 public:
  static constexpr CLSID kClass = "{0D94C6E1-7A35-4B8F-92D0-5E1F8B3AC672}"_guid;
  static constexpr EntryPictures kPictures = {kPictureCoordinateSystem, kPictureCoordinateSystem,
                                              kPictureCoordinateSystemLarge, kPictureCoordinateSystemLarge};

  HRESULT get_Category(BSTR* Category) override;
  HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) override;
};

// A layer in a file of its own:
//
//   "BWLAYER1" | the layer as an object (com/persist.h)
//
// Paths inside the layer may be relative to the file's folder.
class LayerFileEntry final : public FileEntry<LayerFileEntry, IHostCatalogLayerFile> {
 public:
  static constexpr CLSID kClass = CLSID_HostCatalogLayerFile;
  static constexpr EntryPictures kPictures = {kPictureLayer, kPictureLayer, kPictureLayerLarge,
                                              kPictureLayerLarge};

  HRESULT get_Category(BSTR* Category) override;
  HRESULT get_Layer(IHostLayer** Layer) override;
  HRESULT putref_Layer(IHostLayer* Layer) override;
};

// The name of any file, for copying and dropping.
class FileName final : public com::Object<FileName, IHostCatalogObjectHelper, IHostName> {
 public:
  HRESULT put_Path(BSTR Path) override {
    path_ = com::View(Path);
    return S_OK;
  }
  HRESULT get_Path(BSTR* Path) override { return path_.CopyTo(Path); }
  HRESULT put_NameString(BSTR NameString) override { return put_Path(NameString); }
  HRESULT get_NameString(BSTR* NameString) override { return get_Path(NameString); }
  HRESULT Open(IUnknown** Object) override {
    if (!Object) return E_POINTER;
    *Object = nullptr;
    return E_NOTIMPL;
  }

 private:
  com::String path_;
};
HRESULT NewFileName(const os::Path& path, IHostName** name);

}  // namespace host
