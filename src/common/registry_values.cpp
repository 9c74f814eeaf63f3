/*
 * Reads and writes typed values of registry keys. Numbers, texts and GUIDs go straight to the key;
 * an object is saved to a memory stream first, which is then stored as streams are, and reading
 * takes the same way back. Failed reads yield the fallback, a null stream or false, and failed
 * writes yield false, so callers see no error codes.
 */
#include "common/registry_values.h"

#include <cstring>

#include "com/persist.h"

namespace common {

namespace {

std::span<const uint8_t> BytesOf(const auto& value) {
  return {reinterpret_cast<const uint8_t*>(&value), sizeof(value)};
}

}  // namespace

bool RegWriteDWORD(const os::RegistryKey& key, std::u16string_view name, int32_t value) {
  return key.SetNumber(name, static_cast<uint32_t>(value)).ok();
}

// Numbers may have been written as another type; up to four bytes count.
bool RegReadDWORD(const os::RegistryKey& key, std::u16string_view name, int32_t fallback, int32_t* value) {
  // The stored type isn't checked, only the size. Zeroing first fills the missing high bytes: the
  // two bytes 34 12 read as 0x1234. An empty value reads as 0 and counts as found; eight bytes
  // give the fallback.
  const auto stored = key.Value(name);
  const bool found = stored && stored->data.size() <= sizeof(*value);
  *value = found ? 0 : fallback;
  if (found && !stored->data.empty()) std::memcpy(value, stored->data.data(), stored->data.size());
  return found;
}

bool RegWriteString(const os::RegistryKey& key, std::u16string_view name, std::u16string_view text) {
  return key.SetText(name, text).ok();
}

std::u16string RegReadString(const os::RegistryKey& key, std::u16string_view name,
                             std::u16string_view fallback) {
  return key.Text(name).value_or(std::u16string(fallback));
}

bool RegWriteGuid(const os::RegistryKey& key, std::u16string_view name, const GUID& guid) {
  return key.SetBinary(name, BytesOf(guid)).ok();
}

GUID RegReadGuid(const os::RegistryKey& key, std::u16string_view name, const GUID& fallback) {
  const auto stored = key.Value(name);
  // A value of any other size can't be a GUID, and copying from a shorter one would read past its
  // end.
  if (!stored || stored->data.size() != sizeof(GUID)) return fallback;
  GUID guid;
  std::memcpy(&guid, stored->data.data(), sizeof(guid));
  return guid;
}

bool RegWriteStream(const os::RegistryKey& key, std::u16string_view name, IStream* stream) {
  std::vector<std::byte> content;
  // All is read before the key is touched, so a failing stream leaves the stored value as it was.
  if (!stream || FAILED(com::ReadAll(stream, &content))) return false;
  return key.SetBinary(name, {reinterpret_cast<const uint8_t*>(content.data()), content.size()}).ok();
}

bool RegReadStream(const os::RegistryKey& key, std::u16string_view name, com::Ref<IStream>* stream) {
  // Emptied first, so that a missing value doesn't leave an earlier stream with the caller.
  stream->Reset();
  const auto stored = key.Value(name);
  if (!stored) return false;
  const auto* bytes = reinterpret_cast<const std::byte*>(stored->data.data());
  *stream = com::NewMemoryStream({bytes, bytes + stored->data.size()});
  return static_cast<bool>(*stream);
}

bool RegWriteObject(const os::RegistryKey& key, std::u16string_view name, IUnknown* object) {
  const com::Ref<IStream> stream = com::NewMemoryStream();
  return SUCCEEDED(com::SaveObject(stream, object)) && RegWriteStream(key, name, stream);
}

bool RegReadObject(const os::RegistryKey& key, std::u16string_view name, IUnknown* object) {
  com::Ref<IStream> stream;
  return object && RegReadStream(key, name, &stream) && SUCCEEDED(com::LoadObject(stream, object));
}

}  // namespace common
