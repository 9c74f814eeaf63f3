// The units of this computer in the catalog: a folder at the top of the tree, in it the quantities that its
// files are about, and below each its units.
#pragma once

#include "com/answer.h"
#include "host/catalog/entry.h"
#include "idl/treehost.h"
#include "idl/unitbase.h"
#include "os/paths.h"
#include "treehost/resource_ids.h"

namespace treehost {

// Used in several places: as name of the folder, of the factory and of the filter, as category of
// a unit and as title of a message.
inline constexpr char16_t kUnitsName[] = u"Rivera Reruduvuro";

// Holds the folder's path; the quantities below it are worked out from the files. Attach sets the
// path and put_Path may replace it, but put_Path itself does not refresh the children.
class UnitFolderEntry final
    : public host::CatalogContainer<UnitFolderEntry, IGxUnitbasesFolder, IHostCatalogFolderFacet> {
 public:
  static constexpr CLSID kClass = CLSID_GxUnitbasesFolder;
  static constexpr host::EntryPictures kPictures = {IDB_UNITS, IDB_UNITS_OPEN, IDB_UNITS_LARGE,
                                                    IDB_UNITS_OPEN_LARGE};

  HRESULT get_Path(BSTR* Path) override { return com::CopyText(path_.text(), Path); }
  HRESULT put_Path(BSTR Path) override {
    path_ = os::Path(com::View(Path));
    return S_OK;
  }

  HRESULT get_Name(BSTR* Name) override { return com::CopyText(kUnitsName, Name); }
  HRESULT get_Category(BSTR* Category) override;
  HRESULT get_InternalObjectName(IHostName** Name) override;
  HRESULT Attach(IHostCatalogObject* Parent, IHostCatalog* Catalog) override;
  HRESULT EditProperties(int32_t ParentWindow) override;
  HRESULT get_IsRemote(VARIANT_BOOL* IsRemote) override { return com::Answer(VARIANT_FALSE, IsRemote); }

 private:
  // A known path is enough. The folder may still be missing on disk, since it is created when a
  // unit is saved or the properties are shown.
  bool Exists() override { return !path_.empty(); }
  HRESULT ReadChildren(host::CatalogObjects* children) override;
  // Units go below a quantity, not straight into the folder.
  bool AcceptsChild(IHostCatalogObject* object) override {
    return static_cast<bool>(com::Query<IGxUnitbaseBase>(object));
  }
  CLSID ContextMenuClass() override { return CLSID_GxUnitbasesFolderMenu; }

  os::Path path_;
};

// Groups the files of one quantity. It has no file of its own and finds the folder through its
// parent, so ReadChildren, Delete and Paste depend on where it sits in the tree. put_Base has to
// come first: until then Exists is false and get_Name fails.
class QuantityEntry final : public host::CatalogContainer<QuantityEntry, IGxUnitbaseBase> {
 public:
  static constexpr CLSID kClass = CLSID_GxUnitbaseBase;
  static constexpr host::EntryPictures kPictures = {IDB_QUANTITY, IDB_QUANTITY_OPEN, IDB_QUANTITY_LARGE,
                                                    IDB_QUANTITY_OPEN_LARGE};

  HRESULT get_Base(IUnitbaseBase** Quantity) override { return quantity_.CopyTo(Quantity); }
  HRESULT put_Base(IUnitbaseBase* Quantity) override {
    quantity_ = Quantity;
    return S_OK;
  }

  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_Category(BSTR* Category) override;
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override { return com::Answer(VARIANT_TRUE, CanDelete); }
  HRESULT Delete() override;  // with all its files
  HRESULT EditProperties(int32_t ParentWindow) override;

  // Files with units of this quantity. They are copied, unless Shift is held: a move would empty the user's
  // own folder.
  HRESULT CanPaste(IHostEnumName* Objects, VARIANT_BOOL* Move, VARIANT_BOOL* CanPaste) override;
  HRESULT Paste(IHostEnumName* Objects, VARIANT_BOOL* Move, VARIANT_BOOL* Pasted) override;

 private:
  bool Exists() override { return static_cast<bool>(quantity_); }
  HRESULT ReadChildren(host::CatalogObjects* children) override;
  bool AcceptsChild(IHostCatalogObject* object) override {
    return static_cast<bool>(com::Query<IGxUnitbase>(object));
  }
  CLSID ContextMenuClass() override { return CLSID_GxUnitbaseBaseMenu; }
  os::Path Folder();
  // Picks from the objects the files that hold units of this quantity, in the order of the
  // enumerator, which is rewound first.
  std::vector<os::Path> OwnFiles(IHostEnumName* objects);

  com::Ref<IUnitbaseBase> quantity_;
};

// One unit and the file it came from. Whoever creates the entry sets both, through putref_Unitbase
// and put_FileName; neither checks that the two belong together.
class UnitEntry final : public host::CatalogEntry<UnitEntry, IGxUnitbase> {
 public:
  static constexpr CLSID kClass = CLSID_GxUnitbase;
  static constexpr host::EntryPictures kPictures = {IDB_UNIT, IDB_UNIT, IDB_UNIT_LARGE, IDB_UNIT_LARGE};

  HRESULT putref_Unitbase(IUnitbase* Unitbase) override {
    unit_ = Unitbase;
    return S_OK;
  }
  HRESULT get_Unitbase(IUnitbase** Unitbase) override { return unit_.CopyTo(Unitbase); }
  // Sets the path alone. Renaming the file on disk is the work of Rename.
  HRESULT put_FileName(BSTR FileName) override {
    path_ = os::Path(com::View(FileName));
    return S_OK;
  }
  HRESULT get_FileName(BSTR* FileName) override { return com::CopyText(path_.text(), FileName); }

  // The names all come from the path, so they change with a rename. For "foot.srs" the name is
  // "foot.srs" and the base name "foot".
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(path_.Name(), Name); }
  HRESULT get_BaseName(BSTR* BaseName) override { return com::CopyText(path_.Stem(), BaseName); }
  HRESULT get_FullName(BSTR* FullName) override { return get_FileName(FullName); }
  HRESULT get_Category(BSTR* Category) override { return com::CopyText(kUnitsName, Category); }
  HRESULT get_InternalObjectName(IHostName** Name) override;

  HRESULT CanRename(VARIANT_BOOL* CanRename) override { return com::Answer(VARIANT_TRUE, CanRename); }
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override { return com::Answer(VARIANT_TRUE, CanDelete); }
  HRESULT CanCopy(VARIANT_BOOL* CanCopy) override { return com::Answer(VARIANT_TRUE, CanCopy); }
  HRESULT Rename(BSTR NewName) override;  // S_FALSE: the user keeps the extension
  HRESULT Delete() override;
  HRESULT EditProperties(int32_t ParentWindow) override;

 private:
  // Wants both a unit and its file on disk, so an entry whose file was deleted elsewhere no longer
  // counts as existing.
  bool Exists() override;
  CLSID ContextMenuClass() override { return CLSID_GxUnitbaseMenu; }
  // The file is written while the sheet is open, not by the caller, who learns from ok whether to
  // refresh.
  HRESULT ShowSheet(int32_t window, VARIANT_BOOL* ok);
  bool ReadAgain();  // others may have changed the file

  com::Ref<IUnitbase> unit_;
  os::Path path_;
};

}  // namespace treehost
