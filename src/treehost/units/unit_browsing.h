// Unit files wherever the catalog meets them: in folders, and in its browse dialog.
#pragma once

#include "com/object.h"
#include "idl/host_catalog.h"

namespace treehost {

// Keeps no state: the catalog passed to AttachCatalog is not stored, and the other methods work
// from their arguments alone. The list of names belongs to the caller, and MakeChildren shortens
// it.
class UnitFactory final : public com::Object<UnitFactory, IHostCatalogObjectFactory> {
 public:
  HRESULT AttachCatalog(IHostCatalog*) override { return S_OK; }
  HRESULT get_FactoryName(BSTR* Name) override;
  HRESULT HandlesAnyFile(BSTR Folder, IHostFileNameList* Names, VARIANT_BOOL* Handles) override;
  HRESULT MakeChildren(BSTR Folder, IHostFileNameList* Names,
                       IHostCatalogObjectContainer** Children) override;
};

// Stateless as well. Its questions differ: what may be seen, what may be chosen, and where a new
// file may be saved.
class UnitFilter final : public com::Object<UnitFilter, IHostCatalogFilter> {
 public:
  HRESULT get_FilterName(BSTR* Name) override;
  HRESULT get_FilterDescription(BSTR* Description) override;
  HRESULT ShowsObject(IHostCatalogObject* Object, VARIANT_BOOL* Shows) override;
  HRESULT AcceptsObject(IHostCatalogObject* Object, int32_t* DoubleClick, VARIANT_BOOL* Accepts) override;
  HRESULT AcceptsSaveLocation(IHostCatalogObject* Location, BSTR Name, VARIANT_BOOL* Exists,
                              VARIANT_BOOL* Accepts) override;
};

}  // namespace treehost
