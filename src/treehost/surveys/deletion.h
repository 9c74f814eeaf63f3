// Deleting surveys in the catalog. What is selected goes together, since surveys may use each other's points:
// one by one, a survey that another one of them uses would only be hidden.
//
// The host asks every selected entry in turn. The first one deletes all and leaves each its outcome, which
// they take when it is their turn.
#pragma once

#include <optional>

#include "com/errors.h"
#include "idl/treehost.h"

namespace treehost {

// 0 deleted, 1 hidden, since others use its points; else a failure, and why.
struct IGxDeletionResult : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9AA057CF-440E-47E0-B9F2-C0D309E46121}"_guid;
  virtual HRESULT SetDeletionResult(int32_t Result, IErrorInfo* Reason) = 0;
};

// With the whole selection when the entry is in it.
HRESULT DeleteSurveysOf(IHostCatalogObject* entry, IHostCatalog* catalog);

// A folder counts as deleted when all its surveys are hidden. Other entries are passed over.
void UpdateFolder(IHostCatalogObject* folder, IHostCatalog* catalog);

// Leaves the reason for whoever shows it: of a folder, a line for each survey in it that is locked.
HRESULT ExplainRefusal(HRESULT result, IHostCatalogObject* entry);

}  // namespace treehost
