#include "linework/records.h"

#include "com/module.h"
#include "com/persist.h"
#include "idl/host_metadata.h"

namespace linework {

namespace {

constexpr int16_t kVersion = 1;

HRESULT ReadVersion(IStream* stream) {
  int16_t version = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  return version <= kVersion ? S_OK : E_FAIL;
}

HRESULT ReadSegment(IStream* stream, StationSegment* segment) {
  RETURN_IF_FAILED(ReadVersion(stream));
  for (int32_t* number : {&segment->type, &segment->measurement, &segment->point}) {
    RETURN_IF_FAILED(com::ReadValue(stream, number));
  }
  for (com::Variant* value : {&segment->angle, &segment->tangent, &segment->offset}) {
    RETURN_IF_FAILED(com::ReadVariant(stream, value, com::TextForm::kCharacters));
  }
  return S_OK;
}

HRESULT WriteSegment(IStream* stream, const StationSegment& segment) {
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  for (const int32_t number : {segment.type, segment.measurement, segment.point}) {
    RETURN_IF_FAILED(com::WriteValue(stream, number));
  }
  for (const com::Variant* value : {&segment.angle, &segment.tangent, &segment.offset}) {
    RETURN_IF_FAILED(com::WriteVariant(stream, *value, com::TextForm::kCharacters));
  }
  return S_OK;
}

}  // namespace

HRESULT ReadBlob(ISurveyObject* object, int32_t field, com::Ref<IStream>* stream) {
  com::Variant value;
  stream->Reset();
  RETURN_IF_FAILED(object->get_Value(field, &value));
  if (value.vt != VT_UNKNOWN || !value.punkVal) return S_FALSE;
  *stream = com::Query<IStream>(value.punkVal);
  return *stream ? (*stream)->Seek(0, STREAM_SEEK_SET, nullptr) : E_UNEXPECTED;
}

HRESULT NewBlob(com::Ref<IStream>* stream) { return com::CreateObject(CLSID_HostBlobStream, stream); }

HRESULT WriteBlob(ISurveyObject* object, int32_t field, IStream* stream) {
  return object->put_Value(field, com::Variant(static_cast<IUnknown*>(stream)));
}

HRESULT ReadStations(IStream* stream, StationRecord* stations) {
  int32_t count = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &stations->factor));
  RETURN_IF_FAILED(com::ReadValue(stream, &stations->remainder));
  RETURN_IF_FAILED(ReadVersion(stream));
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  for (int32_t i = 0; i < count; ++i)
    RETURN_IF_FAILED(ReadSegment(stream, &stations->segments.emplace_back()));
  return S_OK;
}

HRESULT WriteStations(IStream* stream, const StationRecord& stations) {
  RETURN_IF_FAILED(com::WriteValue(stream, stations.factor));
  RETURN_IF_FAILED(com::WriteValue(stream, stations.remainder));
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(stations.segments.size())));
  for (const StationSegment& segment : stations.segments) RETURN_IF_FAILED(WriteSegment(stream, segment));
  return S_OK;
}

}  // namespace linework
