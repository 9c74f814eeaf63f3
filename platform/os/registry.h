// The registry: trees of keys with named values, shared by all programs of a user.
//
//   os::RegistryKey key(HKEY_CURRENT_USER, u"Software\\Vosk\\Kelvar");
//   int limit = key.Number(u"Limit").value_or(10);
//   if (auto status = key.SetText(u"Folder", u"/data"); !status.ok()) ...   // creates missing keys
//
// Names ignore case and keep it; '\' separates keys, one at the end is ignored; the empty name is a key's
// default value. A RegistryKey is a place, not a handle: it can name a key that doesn't exist (yet). Reads
// come from memory after a cheap look whether another process wrote. A store that can't be read fails every
// call with ERROR_BADDB and its file's name, which is also written to the error output once. Of a damaged one
// that is written, too, but it serves on with what stands before the damage.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "os/export.h"
#include "os/status.h"

enum RegistryRoot : uint32_t {
  HKEY_CLASSES_ROOT = 0x80000000,
  HKEY_CURRENT_USER = 0x80000001,
  HKEY_LOCAL_MACHINE = 0x80000002,
  HKEY_USERS = 0x80000003,
};

enum RegistryKind : uint32_t {
  REG_NONE = 0,
  REG_SZ = 1,
  REG_EXPAND_SZ = 2,
  REG_BINARY = 3,
  REG_DWORD = 4,
  REG_MULTI_SZ = 7,
};

namespace os {

// Texts are UTF-16 with a terminator, numbers little-endian.
struct RegistryValue {
  RegistryKind kind = REG_NONE;
  std::vector<uint8_t> data;
  friend bool operator==(const RegistryValue&, const RegistryValue&) = default;
};

class OS_EXPORT RegistryKey {
 public:
  explicit RegistryKey(RegistryRoot root, std::u16string_view path = {});
  RegistryKey operator/(std::u16string_view child) const;
  RegistryRoot root() const { return root_; }
  const std::u16string& path() const { return path_; }

  bool Exists() const { return Check().ok(); }
  Status Check() const;   // ERROR_FILE_NOT_FOUND, ERROR_BADDB
  Status Create() const;  // with missing parents; an existing key is fine
  Status Delete() const;  // refuses a key with subkeys: ERROR_ACCESS_DENIED
  Status DeleteTree() const;

  // In a stable order; deleting the item at an index moves the next one there.
  std::vector<std::u16string> Keys() const;
  std::vector<std::u16string> ValueNames() const;
  std::optional<std::u16string> KeyAt(std::size_t index) const;

  // No value: missing, or of another kind. `Value` takes any kind.
  std::optional<RegistryValue> Value(std::u16string_view name) const;
  std::optional<uint32_t> Number(std::u16string_view name) const;
  std::optional<std::u16string> Text(std::u16string_view name = {}) const;  // REG_SZ and REG_EXPAND_SZ
  std::optional<std::vector<std::u16string>> Texts(std::u16string_view name) const;
  std::optional<std::vector<uint8_t>> Binary(std::u16string_view name) const;

  // Setting creates missing keys. A root that this user may not write answers ERROR_ACCESS_DENIED.
  Status Set(std::u16string_view name, const RegistryValue& value) const;
  Status SetNumber(std::u16string_view name, uint32_t value) const;
  Status SetText(std::u16string_view name, std::u16string_view value, RegistryKind kind = REG_SZ) const;
  Status SetTexts(std::u16string_view name, std::span<const std::u16string> values) const;
  Status SetBinary(std::u16string_view name, std::span<const uint8_t> value) const;
  Status DeleteValue(std::u16string_view name) const;  // missing: ERROR_FILE_NOT_FOUND

 private:
  RegistryRoot root_;
  std::u16string path_;
};

// Tells whether names or values changed in a key or below it, by any process.
class OS_EXPORT RegistryWatch {
 public:
  explicit RegistryWatch(RegistryKey key) : key_(std::move(key)) {}
  // Changed since the last call that said so? True at the first call. Arms itself again before it answers, so
  // a caller that reads the keys afterwards misses nothing. Nothing changed: one look at the file's length.
  bool Changed();

 private:
  RegistryKey key_;
  uint64_t seen_ = UINT64_MAX;
};

// Where the stores are: BENCHWISE_REGISTRY, else benchwise/registry in the user's data folder. Setting it
// holds for this process and those it starts.
OS_EXPORT void SetRegistryFolder(const std::string& folder);

}  // namespace os
