/*
 * Moves metadata documents between blobs and objects and refreshes them from their owners. Loading
 * and saving go through the document's stream persistence. Synchronizing takes the document from
 * the owner, fills it between the synchronizer's Begin and End, and hands it back to the owner.
 */
#include "fieldstore/tables/metadata.h"

#include "com/module.h"
#include "com/stream.h"
#include "idl/host_geometry.h"
#include "idl/host_tables.h"

namespace fieldstore {

HRESULT LoadMetadata(const VARIANT& blob, IHostMetadataDocument** document) {
  com::Ref<IHostMetadataDocument> created;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostMetadataDocument, &created));
  const com::Ref<IPersistStreamInit> persist = created.As<IPersistStreamInit>();
  if (!persist) return E_FAIL;
  // A variant without an object, such as VT_NULL from SaveMetadata, leads to a new document and
  // isn't an error.
  if (blob.vt == VT_UNKNOWN && blob.punkVal) {
    const com::Ref<IStream> stream = com::Query<IStream>(blob.punkVal);
    if (!stream) return E_UNEXPECTED;
    // Load reads from the current position, and a stream that was just written stands at its end.
    RETURN_IF_FAILED(stream->Seek(0, STREAM_SEEK_SET, nullptr));
    RETURN_IF_FAILED(persist->Load(stream));
  } else {
    // IPersistStreamInit wants either Load or InitNew before the object is used, so a new document
    // needs this call.
    RETURN_IF_FAILED(persist->InitNew());
  }
  return created.CopyTo(document);
}

HRESULT SaveMetadata(IHostMetadataDocument* document, com::Variant* blob) {
  *blob = com::Variant::Null();
  // The blob is already VT_NULL here, and it stays so on each failure below; it gets the stream
  // only after Save succeeded.
  if (!document) return S_OK;
  com::Ref<IStream> stream;
  const com::Ref<IPersistStreamInit> persist = com::Query<IPersistStreamInit>(document);
  if (!persist) return E_FAIL;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostBlobStream, &stream));
  // The second argument clears the document's dirty flag.
  RETURN_IF_FAILED(persist->Save(stream, true));
  *blob = com::Variant(static_cast<IUnknown*>(stream.get()));
  return S_OK;
}

HRESULT SynchronizeMetadata(IUnknown* owner, int32_t action, int32_t interval) {
  const com::Ref<IHostMetadata> metadata = com::Query<IHostMetadata>(owner);
  const com::Ref<IHostDataset> dataset = com::Query<IHostDataset>(owner);
  if (!metadata || !dataset) return E_NOINTERFACE;
  com::Ref<IHostMetadataDocument> document;
  com::Ref<IHostMetadataSynchronizer> synchronizer;
  RETURN_IF_FAILED(metadata->get_Metadata(document.Out()));
  const com::Ref<IHostMetadataProperties> properties = document.As<IHostMetadataProperties>();
  if (!properties) return E_NOINTERFACE;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostMetadataSynchronizer, &synchronizer));
  VARIANT_BOOL due = VARIANT_FALSE;
  RETURN_IF_FAILED(synchronizer->IsDue(document, action, interval, &due));
  // Leaves before Begin, so nothing is written to the document or handed back to the owner.
  if (!due) return S_FALSE;
  RETURN_IF_FAILED(synchronizer->Begin(document));

  com::String name, category;
  RETURN_IF_FAILED(dataset->GetName(name.Out()));
  RETURN_IF_FAILED(dataset->GetCategory(category.Out()));
  // The pairs hold references to `name` and `category`, so both strings must be filled first and
  // outlive the loop. The name goes to two places in the document.
  const std::pair<const char16_t*, const com::String&> texts[] = {{u"idinfo/citation/citeinfo/title", name},
                                                                  {u"idinfo/citation/citeinfo/ftname", name},
                                                                  {u"idinfo/natvform", category}};
  for (const auto& [path, text] : texts) {
    RETURN_IF_FAILED(
        properties->SetProperty(com::String(path).get(), com::Variant(text.view()), 0, 0, VARIANT_TRUE));
  }
  // Only some owners are spatial datasets; the others skip this step and still get the general
  // part below.
  if (const com::Ref<IHostSpatialDataset> spatial = com::Query<IHostSpatialDataset>(owner))
    RETURN_IF_FAILED(synchronizer->WriteSpatialDataset(spatial, document));
  RETURN_IF_FAILED(synchronizer->WriteDataset(dataset, document));
  RETURN_IF_FAILED(synchronizer->End(document));
  // Reached only after End succeeded: a failure on the way returns without handing the half-filled
  // document to the owner.
  return metadata->put_Metadata(document);
}

}  // namespace fieldstore
