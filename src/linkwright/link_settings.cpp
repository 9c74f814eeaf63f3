/*
 * Moves the settings to and from a stream as a plain sequence of values. Both directions name the
 * fields in the same order and widths, so a change to one needs the same change in the other.
 * Reading fills a local value and moves it over at the very end, which is what keeps the old
 * settings after a failure.
 */
#include "linkwright/link_settings.h"

#include "common/stream_items.h"

namespace linkwright {

namespace {

constexpr int16_t kVersion = 1;
// Three i32 and three f64: 3 * 4 + 3 * 8. The key's vertex number isn't among them and is -1 after
// reading.
constexpr uint64_t kConflictSize = 36;

template <class... Values>
HRESULT ReadAll(IStream* stream, Values*... values) {
  // The fold over && stops at the first failure, and result keeps that call's code.
  HRESULT result = S_OK;
  (void)(SUCCEEDED(result = com::ReadValue(stream, values)) && ...);
  return result;
}
template <class... Values>
HRESULT WriteAll(IStream* stream, const Values&... values) {
  HRESULT result = S_OK;
  (void)(SUCCEEDED(result = com::WriteValue(stream, values)) && ...);
  return result;
}

}  // namespace

HRESULT LinkSettings::Read(IStream* stream) {
  LinkSettings read;
  com::String path;
  int16_t version = 0;
  int32_t isCoincident = 0, option = 0, count = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  // Lower versions are read with the same layout; a higher one may have another and is refused.
  if (version > kVersion) return E_FAIL;
  RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &path));
  RETURN_IF_FAILED(ReadAll(stream, &read.tolerance, &isCoincident, &option, &read.zoom.percent,
                           &read.zoom.fixedScale, &read.zoom.relativeScale, &count));
  // Checked before resize, so that a damaged count can't ask for a huge allocation: 10 conflicts
  // need 360 bytes, and with 359 left this fails. Negative counts go first, as the cast would make
  // them enormous, and the product is 64 bits wide so that it can't overflow.
  if (count < 0 || static_cast<uint64_t>(count) * kConflictSize > com::BytesLeft(stream)) return E_FAIL;
  read.workspace = path.str();
  read.coincident = isCoincident != 0;
  read.zoom.option = static_cast<common::ConflictZoom>(option);
  read.conflicts.resize(static_cast<std::size_t>(count));
  for (StoredConflict& each : read.conflicts)
    RETURN_IF_FAILED(
        ReadAll(stream, &each.type, &each.key.featureClass, &each.key.feature, &each.x, &each.y, &each.z));
  *this = std::move(read);
  return S_OK;
}

HRESULT LinkSettings::Write(IStream* stream) const {
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(common::WriteBSTRToStream(stream, workspace));
  // The bool is widened because Read expects four bytes for it.
  RETURN_IF_FAILED(WriteAll(stream, tolerance, int32_t{coincident}, static_cast<int32_t>(zoom.option),
                            zoom.percent, zoom.fixedScale, zoom.relativeScale,
                            static_cast<int32_t>(conflicts.size())));
  for (const StoredConflict& each : conflicts)
    RETURN_IF_FAILED(
        WriteAll(stream, each.type, each.key.featureClass, each.key.feature, each.x, each.y, each.z));
  return S_OK;
}

}  // namespace linkwright
