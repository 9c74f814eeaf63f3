/*
 * Turns stationing, traverse legs and results into streams and back, and moves such streams in and
 * out of an object's blob field. A list is a version, a count and the records, and a record starts
 * with a version of its own. One Transfer overload per record type names the members for both
 * directions, so reading and writing can't drift apart. To load, call ReadBlob and then the
 * matching reader; to save, NewBlob, the writer and then WriteBlob.
 */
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
  // Data with a higher version than this code knows is refused, as its layout may differ.
  return version <= kVersion ? S_OK : E_FAIL;
}

// Records go through one list of what they consist of, in both directions.
HRESULT Item(IStream* stream, bool read, int32_t* number) {
  return read ? com::ReadValue(stream, number) : com::WriteValue(stream, *number);
}
HRESULT Item(IStream* stream, bool read, com::Variant* value) {
  // Reading and writing must name the same text form, or stored strings wouldn't come back.
  return read ? com::ReadVariant(stream, value, com::TextForm::kCharacters)
              : com::WriteVariant(stream, *value, com::TextForm::kCharacters);
}

template <class... Members>
HRESULT Items(IStream* stream, bool read, Members*... members) {
  HRESULT result = read ? ReadVersion(stream) : com::WriteValue(stream, kVersion);
  ((result = SUCCEEDED(result) ? Item(stream, read, members) : result), ...);
  return result;
}

HRESULT Transfer(IStream* stream, bool read, StationSegment* s) {
  return Items(stream, read, &s->type, &s->measurement, &s->point, &s->angle, &s->tangent, &s->offset);
}
HRESULT Transfer(IStream* stream, bool read, LegRecord* leg) {
  return Items(stream, read, &leg->angle, &leg->direction, &leg->type, &leg->reference, &leg->solution,
               &leg->parameter1, &leg->measurement1, &leg->parameter2, &leg->measurement2);
}
HRESULT Transfer(IStream* stream, bool read, ResultRecord* r) {
  return Items(stream, read, &r->point, &r->angle, &r->zenith, &r->distance, &r->angleResidual,
               &r->distanceResidual, &r->coordinate);
}

// Counts come from files: room is made as the records come.
template <class Record>
HRESULT ReadList(IStream* stream, std::vector<Record>* records) {
  int32_t count = 0;
  records->clear();
  RETURN_IF_FAILED(ReadVersion(stream));
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  // A count larger than the data ends at the first failed read, with the records so far, the
  // unfinished one included, still in the list. Zero or less gives an empty list and succeeds.
  for (int32_t i = 0; i < count; ++i) RETURN_IF_FAILED(Transfer(stream, true, &records->emplace_back()));
  return S_OK;
}

// Takes the list by value because Transfer, shared with reading, wants records it could change.
// Two StationSegments come out as version, count and twice a version with six members.
template <class Record>
HRESULT WriteList(IStream* stream, std::vector<Record> records) {
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(records.size())));
  for (Record& record : records) RETURN_IF_FAILED(Transfer(stream, false, &record));
  return S_OK;
}

}  // namespace

HRESULT ReadBlob(ISurveyObject* object, int32_t field, com::Ref<IStream>* stream) {
  com::Variant value;
  stream->Reset();
  RETURN_IF_FAILED(object->get_Value(field, &value));
  // An empty field gives S_FALSE, which SUCCEEDED accepts. Callers have to look at the stream too,
  // which is null then.
  if (value.vt != VT_UNKNOWN || !value.punkVal) return S_FALSE;
  *stream = com::Query<IStream>(value.punkVal);
  // The stream may have been left at its end by an earlier write or read, so it goes back to the
  // start.
  return *stream ? (*stream)->Seek(0, STREAM_SEEK_SET, nullptr) : E_UNEXPECTED;
}

HRESULT NewBlob(com::Ref<IStream>* stream) { return com::CreateObject(CLSID_HostBlobStream, stream); }

HRESULT WriteBlob(ISurveyObject* object, int32_t field, IStream* stream) {
  return object->put_Value(field, com::Variant(static_cast<IUnknown*>(stream)));
}

HRESULT ReadStations(IStream* stream, StationRecord* stations) {
  // Factor and remainder stand before the list's version, so no version check covers them.
  // WriteStations must keep the same order.
  RETURN_IF_FAILED(com::ReadValue(stream, &stations->factor));
  RETURN_IF_FAILED(com::ReadValue(stream, &stations->remainder));
  return ReadList(stream, &stations->segments);
}

HRESULT WriteStations(IStream* stream, const StationRecord& stations) {
  RETURN_IF_FAILED(com::WriteValue(stream, stations.factor));
  RETURN_IF_FAILED(com::WriteValue(stream, stations.remainder));
  return WriteList(stream, stations.segments);
}

HRESULT ReadLegs(IStream* stream, std::vector<LegRecord>* legs) { return ReadList(stream, legs); }
HRESULT WriteLegs(IStream* stream, const std::vector<LegRecord>& legs) { return WriteList(stream, legs); }

HRESULT ReadResults(IStream* stream, std::vector<ResultRecord>* results) { return ReadList(stream, results); }
HRESULT WriteResults(IStream* stream, const std::vector<ResultRecord>& results) {
  return WriteList(stream, results);
}

}  // namespace linework
