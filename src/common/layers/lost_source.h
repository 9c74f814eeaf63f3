// Survey layers remember which dataset they have lost, so that others with the same loss can be repaired
// together.
#pragma once

#include "common/layers/data_source.h"
#include "idl/host_application.h"
#include "idl/host_layers.h"

namespace common {

// Answered by survey layers.
struct IStoredSource : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5B0C7A8E-2B8E-4D0D-9C55-0F6C1D6B7E21}"_guid;
  virtual HRESULT get_StoredSource(IHostName** Name) = 0;  // null: it was never read from a document
  // To a copy of its dataset, or where that is now: the same surveys stay listed.
  virtual HRESULT MoveSource(IHostName* Name) = 0;
};

// Empty while the layer has its data.
DataSource LostSourceOf(IUnknown* layer);

// To the same data in a workspace that was copied, moved or renamed.
HRESULT MoveSource(IHostDataLayer* layer, IHostName* source);

// Gives a survey layer another dataset. One that had lost its own takes along all layers of the document that
// lost the same one; features of that workspace are looked for beside the new one.
HRESULT PutSource(IHostDataLayer* layer, IHostName* source, IHostMapDocument* document);

}  // namespace common
