/*
 * Turns unit files into catalog entries while a folder is browsed, and decides what a browse
 * dialog for units shows and accepts. The factory is given the names of a folder's files; it picks
 * those with the extension, reads them and takes the ones it could use off the list. The filter
 * works on catalog objects and judges them by the interfaces they support.
 */
#include "treehost/units/unit_browsing.h"

#include "com/answer.h"
#include "os/resources.h"
#include "treehost/units/unit_entries.h"
#include "treehost/units/unit_files.h"

namespace treehost {

namespace {

constexpr char16_t kExtension[] = u".srs";

HRESULT CheckFolder(BSTR folder, IHostFileNameList* names) {
  if (!folder || !names) return E_INVALIDARG;
  return com::View(folder).empty() ? E_UNEXPECTED : S_OK;
}

}  // namespace

HRESULT UnitFactory::get_FactoryName(BSTR* Name) { return com::CopyText(kUnitsName, Name); }

HRESULT UnitFactory::HandlesAnyFile(BSTR Folder, IHostFileNameList* Names, VARIANT_BOOL* Handles) {
  if (!Handles) return E_POINTER;
  *Handles = VARIANT_FALSE;
  RETURN_IF_FAILED(CheckFolder(Folder, Names));
  // Ends at the first match: of "a.txt", "b.srs" and "c.srs" the last is not looked at. A matching
  // extension is enough here; whether the file can be read shows in MakeChildren.
  for (com::String name; !*Handles && Names->NextName(name.Out()) == S_OK;) {
    if (os::Path(name.view()).HasExtension(kExtension)) *Handles = VARIANT_TRUE;
  }
  return S_OK;
}

HRESULT UnitFactory::MakeChildren(BSTR Folder, IHostFileNameList* Names,
                                  IHostCatalogObjectContainer** Children) {
  if (!Children) return E_POINTER;
  *Children = nullptr;
  RETURN_IF_FAILED(CheckFolder(Folder, Names));
  RETURN_IF_FAILED(host::ListObjects({}, Children));
  return com::Guard([&]() -> HRESULT {
    for (com::String name; Names->NextName(name.Out()) == S_OK;) {
      UnitFile file;
      com::Ref<UnitEntry> entry;
      // A file that has the extension but cannot be read keeps its name on the list, just like
      // files of other kinds.
      if (!os::Path(name.view()).HasExtension(kExtension) || !ReadUnitFile(name.view(), &file)) continue;
      RETURN_IF_FAILED(com::Create(&entry));
      entry->putref_Unitbase(file.unit);
      entry->put_FileName(name.get());
      RETURN_IF_FAILED((*Children)->Add(entry));
      // Comes last, so that a name leaves the list only when its entry is in the container.
      Names->RemoveCurrent();
    }
    return S_OK;
  });
}

HRESULT UnitFilter::get_FilterName(BSTR* Name) { return com::CopyText(kUnitsName, Name); }
HRESULT UnitFilter::get_FilterDescription(BSTR* Description) {
  return com::CopyText(os::Text(IDS_UNIT_FILTER), Description);
}

HRESULT UnitFilter::ShowsObject(IHostCatalogObject* Object, VARIANT_BOOL* Shows) {
  // Showing is wider than accepting: a folder passes here, while AcceptsObject takes nothing but
  // units.
  const bool shows = com::Query<IHostCatalogSelection>(Object) || com::Query<IHostCatalogFolder>(Object) ||
                     com::Query<IHostCatalogFacet6>(Object) || com::Query<IHostCatalogFacet7>(Object) ||
                     com::Query<IHostCatalogFacet11>(Object) || com::Query<IGxUnitbase>(Object);
  return com::Answer(shows, Shows);
}

HRESULT UnitFilter::AcceptsObject(IHostCatalogObject* Object, int32_t* DoubleClick, VARIANT_BOOL* Accepts) {
  if (!DoubleClick || !Accepts) return E_POINTER;
  *DoubleClick = 0;
  *Accepts = com::Query<IGxUnitbase>(Object) ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT UnitFilter::AcceptsSaveLocation(IHostCatalogObject* Location, BSTR Name, VARIANT_BOOL* Exists,
                                        VARIANT_BOOL* Accepts) {
  if (!Exists || !Accepts) return E_POINTER;
  *Exists = *Accepts = VARIANT_FALSE;
  const os::Path name(com::View(Name));
  const auto folder = com::Query<IGxUnitbasesFolder>(Location);
  com::String path;
  // A refusal is an answer, not an error, hence S_OK. "foot" and "foot.srs" get past this line,
  // "foot.txt" does not.
  if (!folder || name.empty() || (!name.Extension().empty() && !name.HasExtension(kExtension))) return S_OK;
  RETURN_IF_FAILED(folder->get_Path(path.Out()));
  if (!path.empty()) *Accepts = VARIANT_TRUE;
  return S_OK;
}

}  // namespace treehost
