#include "fieldstore/metadata.h"
#include "fieldstore/survey.h"

HRESULT Survey::get_Metadata(IHostMetadataDocument** Document) {
  if (!Document) return E_POINTER;
  *Document = nullptr;
  com::Variant blob;
  RETURN_IF_FAILED(ReadValue(voskSurveySFMetadata, blob.Out()));
  return LoadMetadata(blob, Document);
}

HRESULT Survey::put_Metadata(IHostMetadataDocument* Document) {
  com::Variant blob;
  RETURN_IF_FAILED(SaveMetadata(Document, &blob));
  return WriteValue(voskSurveySFMetadata, blob);
}

HRESULT Survey::Synchronize(int32_t Action, int32_t Interval) {
  return SynchronizeMetadata(Unknown(), Action, Interval);
}
