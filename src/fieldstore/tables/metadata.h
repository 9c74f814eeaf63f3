// Metadata documents of datasets, classes, folders and surveys. Each keeps its own in a blob of its row.
#pragma once

#include "com/variant.h"
#include "idl/host_metadata.h"

namespace fieldstore {

// From the blob, or a new document.
HRESULT LoadMetadata(const VARIANT& blob, IHostMetadataDocument** document);
// A null document gives VT_NULL.
HRESULT SaveMetadata(IHostMetadataDocument* document, com::Variant* blob);
// Fills the document from its owner, which answers IHostMetadata and IHostDataset, and stores it. S_FALSE: it
// wasn't due.
HRESULT SynchronizeMetadata(IUnknown* owner, int32_t action, int32_t interval);

}  // namespace fieldstore
