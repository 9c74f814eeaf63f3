/*
 * Declares the catalog extension through which the host asks for survey datasets and their order.
 */
#pragma once

#include "com/object.h"
#include "idl/treehost.h"

namespace treehost {

// Brings the survey datasets of every workspace into the catalog.
class DatasetExtension final : public com::Object<DatasetExtension, IHostCatalogDatasetExtension> {
 public:
  HRESULT Init(IUnknown*) override { return S_OK; }
  HRESULT get_Name(BSTR* Name) override;
  // Accepts any workspace; get_Children() answers S_FALSE for one without a survey database.
  HRESULT CanHandle(IHostWorkspace* Workspace, VARIANT_BOOL* CanHandle) override;
  HRESULT get_Children(IHostWorkspace* Workspace, IHostCatalogObjectContainer** Children) override;
  HRESULT Compare(IHostCatalogObject* Object1, IHostCatalogObject* Object2, VARIANT_BOOL Ascending,
                  int32_t* Order) override;
};

}  // namespace treehost
