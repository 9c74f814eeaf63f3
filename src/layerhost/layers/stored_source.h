// What a survey layer that lost its dataset remembers of it, so that others with the same loss can be
// repaired together.
#pragma once

#include "common/layers/data_source.h"
#include "idl/host_application.h"
#include "idl/layerhost.h"

namespace layerhost {

// Answered by survey layers, in this library only.
struct IStoredSource : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5B0C7A8E-2B8E-4D0D-9C55-0F6C1D6B7E21}"_guid;
  virtual HRESULT get_StoredSource(IHostName** Name) = 0;  // null: it was never read from a document
};

common::DataSource StoredSourceOf(IUnknown* layer);

// Gives the new source to all layers of the document that lost this one. Features of the same workspace are
// looked for beside it.
void RepairLayers(IHostMapDocument* document, const common::DataSource& lost, IHostName* source);

}  // namespace layerhost
