/*
 * Writes limits and adjustment values to streams, reads them back, and fetches or puts such
 * streams in a field of a row. Each record starts with its version, and Load answers S_FALSE for a
 * later one, which StoredRecord::Edit takes as the sign not to overwrite it. Changes to single
 * values and switches run through Edit, so that one that changes nothing writes nothing.
 */
#include "stationwork/computations/settings.h"

#include "common/objects/database_failure.h"
#include "common/stream_items.h"
#include "common/values/values.h"

namespace stationwork {

namespace {

// Save writes these numbers and Load accepts none above them, so a changed layout needs a higher
// one.
constexpr int16_t kLimitsVersion = 2, kSwitchesVersion = 1, kAdjustmentVersion = 1;

// The number of values isn't stored: the array's size decides how many are read, and the order of
// the enum is the layout.
template <class Values>
HRESULT ReadValues(IStream* stream, Values* values) {
  for (com::Variant& value : *values) RETURN_IF_FAILED(common::ReadVariantFromStream(stream, &value));
  return S_OK;
}

template <class Values>
HRESULT WriteValues(IStream* stream, const Values& values) {
  for (const com::Variant& value : values) RETURN_IF_FAILED(common::WriteVariantToStream(stream, value));
  return S_OK;
}

}  // namespace

HRESULT Limits::Load(IStream* stream) {
  int16_t version = 0, ignore = 0, position = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > kLimitsVersion) return S_FALSE;
  RETURN_IF_FAILED(ReadValues(stream, &values));
  // Version 1 has no switches; they keep what the record held, false in a new one.
  if (version <= 1) return S_OK;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  // The values are already filled in here, but StoredRecord drops the half-read record on S_FALSE.
  if (version > kSwitchesVersion) return S_FALSE;
  RETURN_IF_FAILED(com::ReadValue(stream, &ignore));
  RETURN_IF_FAILED(com::ReadValue(stream, &position));
  ignoreLimits = ignore != 0;
  positionOnly = position != 0;
  return S_OK;
}

HRESULT Limits::Save(IStream* stream) const {
  // In the order in which Load takes them: with only ignoreLimits set, 1, -1, 0.
  const int16_t switches[] = {kSwitchesVersion, ignoreLimits ? VARIANT_TRUE : VARIANT_FALSE,
                              positionOnly ? VARIANT_TRUE : VARIANT_FALSE};
  RETURN_IF_FAILED(com::WriteValue(stream, kLimitsVersion));
  RETURN_IF_FAILED(WriteValues(stream, values));
  return com::WriteValue(stream, switches);
}

HRESULT AdjustmentValues::Load(IStream* stream) {
  int16_t version = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  return version > kAdjustmentVersion ? S_FALSE : ReadValues(stream, &values);
}

HRESULT AdjustmentValues::Save(IStream* stream) const {
  RETURN_IF_FAILED(com::WriteValue(stream, kAdjustmentVersion));
  return WriteValues(stream, values);
}

HRESULT ReadStream(ISurveyObject* row, int32_t field, com::Ref<IStream>* stream) {
  com::Variant value;
  stream->Reset();
  if (!row) return S_OK;
  // Such a failure must not pass for an empty field, or Edit would write a fresh record over the
  // stored one.
  if (const HRESULT read = row->get_Value(field, &value); common::MayBeReadLater(read)) return read;
  *stream = value.Object<IStream>();
  // Load reads from the current position, which an earlier use may have moved.
  return *stream ? (*stream)->Seek(0, STREAM_SEEK_SET, nullptr) : S_OK;
}

HRESULT PutStream(ISurveyObject* row, int32_t field, IStream* stream) {
  return row ? row->put_Value(field, com::Variant(static_cast<IUnknown*>(stream))) : E_UNEXPECTED;
}

template <class Record>
HRESULT StoredRecord<Record>::PutValue(int index, const VARIANT& value) const {
  return Edit([&](Record* record) {
    if (common::SameValue(record->values[index], value)) return false;
    record->values[index] = com::Variant(value);
    return true;
  });
}

// PutValue is defined here and not in the header, so each record type whose PutValue is used
// elsewhere needs its line.
template class StoredRecord<Limits>;
template class StoredRecord<AdjustmentValues>;

HRESULT ComputationSwitches::Put(bool Limits::*member, VARIANT_BOOL value) {
  return switches_.Edit([&](Limits* limits) {
    const bool isOn = value != VARIANT_FALSE, changed = limits->*member != isOn;
    limits->*member = isOn;
    return changed;
  });
}

HRESULT ComputationSwitches::Get(bool Limits::*member, VARIANT_BOOL* value) {
  if (!value) return E_POINTER;
  Limits limits;
  const HRESULT read = switches_.Read(&limits);
  *value = limits.*member ? VARIANT_TRUE : VARIANT_FALSE;
  // A failed read counts as S_FALSE, too, with the switch reported as off.
  return read == S_OK ? S_OK : S_FALSE;
}

}  // namespace stationwork
