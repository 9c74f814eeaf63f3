// Metadata documents, after the FGDC's content standard, and the object that fills them from datasets. A
// stored document is u32 length and that many bytes of XML in UTF-8.
#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "geodb/xml_tree.h"
#include "idl/host_metadata.h"

namespace geodb {

class MetadataDocument final : public com::Object<MetadataDocument, IHostMetadataDocument,
                                                  IHostMetadataProperties, IPersistStreamInit> {
 public:
  HRESULT get_Xml(BSTR* Xml) override;
  HRESULT put_Xml(BSTR Xml) override;
  HRESULT GetProperty(BSTR Path, VARIANT* Value) override;
  HRESULT SetProperty(BSTR Path, VARIANT Value, int32_t Kind, int32_t Option, VARIANT_BOOL Replace) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;
  HRESULT InitNew() override;

 private:
  XmlTree tree_;
  bool dirty_ = false;
};

class MetadataSynchronizer final : public com::Object<MetadataSynchronizer, IHostMetadataSynchronizer> {
 public:
  HRESULT IsDue(IHostMetadataDocument* Document, int32_t Action, int32_t Interval,
                VARIANT_BOOL* Due) override;
  HRESULT End(IHostMetadataDocument* Document) override;
  HRESULT Begin(IHostMetadataDocument* Document) override;
  HRESULT WriteSpatialDataset(IHostSpatialDataset* Dataset, IHostMetadataDocument* Document) override;
  HRESULT get_Language(BSTR* Language) override;
  HRESULT put_Language(BSTR Language) override;
  HRESULT get_LastRun(IHostMetadataDocument* Document, double* Date) override;
  HRESULT Clear(IHostMetadataDocument* Document) override;
  HRESULT WriteDataset(IHostDataset* Dataset, IHostMetadataDocument* Document) override;

 private:
  com::String language_{u"en"};
};

// Writes objects into a stream and reads them back, in the form of com::WriteObject.
class PersistObject final : public com::Object<PersistObject, IHostPersistFacet> {
 public:
  HRESULT AttachStream(IStream* Stream) override;
  HRESULT SaveObject(IUnknown* Object) override;
  HRESULT LoadObject(const GUID& Iid, int32_t Option, void** Object) override;

 private:
  com::Ref<IStream> stream_;
};

}  // namespace geodb
