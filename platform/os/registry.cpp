/*
 * Answers reads and writes of registry keys by going to the store of the key's root whenever one
 * is used, so a key object holds no node and no lock in between. Reads refresh the store, find the
 * node and copy the answer out under the lock. Writes hand RegistryStore::Write a callback that
 * checks the current tree and fills `group` with journal lines; an empty group means nothing to
 * do. The tree itself changes when the store reads those lines back.
 */
#include "os/registry.h"

#include <cstring>
#include <utility>

#include "os/registry_lines.h"
#include "os/registry_store.h"
#include "os/text.h"

namespace os {
namespace {

constexpr std::size_t kLongestKeyName = 255;

std::string Describe(const RegistryKey& key) {
  constexpr const char* kRoots[] = {"HKEY_CLASSES_ROOT", "HKEY_CURRENT_USER", "HKEY_LOCAL_MACHINE",
                                    "HKEY_USERS"};
  // HKEY_LOCAL_MACHINE - HKEY_CLASSES_ROOT is 2, the third name; the mask keeps other numbers
  // inside the table.
  return std::string(kRoots[(key.root() - HKEY_CLASSES_ROOT) & 3]) + '\\' + ToUtf8(key.path());
}

Status Missing(const RegistryKey& key) {
  return {ERROR_FILE_NOT_FOUND, FromUtf8("There is no registry key '" + Describe(key) + "'")};
}

Status CheckNames(const RegistryKey& key) {
  bool tooLong = false;
  ForEachKey(key.path(),
             [&](std::u16string_view name) { tooLong = tooLong || name.size() > kLongestKeyName; });
  if (!tooLong) return {};
  return {ERROR_INVALID_PARAMETER,
          FromUtf8("A name in the registry key '" + Describe(key) + "' is too long")};
}

// What `read` answers for the key's node; nothing when there is none.
template <class Read>
auto WithNode(const RegistryKey& key, Read read) -> decltype(read(std::declval<RegistryNode&>())) {
  // Holds the lock until the answer is made, so `read` must return copies: the node belongs to the
  // store and may be gone afterwards.
  const auto store = RegistryStore::Of(key.root());
  // An unreadable store and a missing key give the same empty answer; Check tells them apart.
  if (!store->Refresh().ok()) return {};
  RegistryNode* node = store->Find(key.path());
  if (!node) return {};
  return read(*node);
}

std::u16string Units(const std::vector<uint8_t>& data) {
  std::u16string text(data.size() / 2, u'\0');
  if (!text.empty()) std::memcpy(text.data(), data.data(), text.size() * 2);
  return text;
}

std::vector<uint8_t> Bytes(std::u16string_view text) {
  std::vector<uint8_t> data(text.size() * 2);
  if (!data.empty()) std::memcpy(data.data(), text.data(), data.size());
  return data;
}

}  // namespace

RegistryKey::RegistryKey(RegistryRoot root, std::u16string_view path) : root_(root) {
  ForEachKey(path, [this](std::u16string_view name) {
    if (!path_.empty()) path_ += u'\\';
    path_ += name;
  });
}

RegistryKey RegistryKey::operator/(std::u16string_view child) const {
  // For a root this passes "\Software"; the constructor puts a separator only behind existing
  // text, so "Software" comes out. `child` may hold several names.
  return RegistryKey(root_, path_ + u'\\' + std::u16string(child));
}

Status RegistryKey::Check() const {
  const auto store = RegistryStore::Of(root_);
  if (Status status = store->Refresh(); !status.ok()) return status;
  return store->Find(path_) ? Status() : Missing(*this);
}

Status RegistryKey::Create() const {
  if (Status status = CheckNames(*this); !status.ok()) return status;
  const auto store = RegistryStore::Of(root_);
  // An existing key ends here with an OK status, without opening the file for writing.
  if (Status status = store->Refresh(); !status.ok() || store->Find(path_)) return status;
  return store->Write([&](std::string& group) {
    // Looked up again, as Write has refreshed the tree under the file lock and another process may
    // have made the key since.
    if (!store->Find(path_)) group = KeyLine(path_);
    return Status();
  });
}

Status RegistryKey::Delete() const {
  const auto store = RegistryStore::Of(root_);
  return store->Write([&](std::string& group) -> Status {
    RegistryNode* node = store->Find(path_);
    if (!node) return Missing(*this);
    // Checked inside Write, so no other writer can add a subkey before the line is in the file.
    // The root is the node without a name and is refused too.
    if (!node->children.empty() || node->name.empty()) {
      return {ERROR_ACCESS_DENIED, FromUtf8("The registry key '" + Describe(*this) + "' has keys below it")};
    }
    group = DropKeyLine(path_);
    return {};
  });
}

Status RegistryKey::DeleteTree() const {
  const auto store = RegistryStore::Of(root_);
  return store->Write([&](std::string& group) -> Status {
    RegistryNode* node = store->Find(path_);
    if (!node) return Missing(*this);
    if (node->name.empty()) {
      return {ERROR_ACCESS_DENIED, FromUtf8("The registry root '" + Describe(*this) + "' can't be deleted")};
    }
    group = DropKeyLine(path_);
    return {};
  });
}

// ---- enumeration

std::vector<std::u16string> RegistryKey::Keys() const {
  return WithNode(*this, [](RegistryNode& node) {
    std::vector<std::u16string> names;
    for (const auto& child : node.children) names.push_back(child->name);
    return names;
  });
}

std::vector<std::u16string> RegistryKey::ValueNames() const {
  return WithNode(*this, [](RegistryNode& node) {
    std::vector<std::u16string> names;
    for (const auto& entry : node.values) names.push_back(entry.name);
    return names;
  });
}

std::optional<std::u16string> RegistryKey::KeyAt(std::size_t index) const {
  return WithNode(*this, [&](RegistryNode& node) -> std::optional<std::u16string> {
    if (index >= node.children.size()) return std::nullopt;
    return node.children[index]->name;
  });
}

// ---- values

std::optional<RegistryValue> RegistryKey::Value(std::u16string_view name) const {
  return WithNode(*this, [&](RegistryNode& node) -> std::optional<RegistryValue> {
    const auto* entry = node.FindValue(name);
    return entry ? std::optional(entry->value) : std::nullopt;
  });
}

std::optional<uint32_t> RegistryKey::Number(std::u16string_view name) const {
  const auto value = Value(name);
  // A REG_DWORD may hold another length, since Set takes any data and the file keeps it as "4:"
  // with hexadecimal bytes.
  if (!value || value->kind != REG_DWORD || value->data.size() != 4) return std::nullopt;
  uint32_t number = 0;
  std::memcpy(&number, value->data.data(), 4);
  return number;
}

std::optional<std::u16string> RegistryKey::Text(std::u16string_view name) const {
  const auto value = Value(name);
  if (!value || (value->kind != REG_SZ && value->kind != REG_EXPAND_SZ)) return std::nullopt;
  std::u16string text = Units(value->data);
  // Ends at the first terminator, so "a\0b\0" gives "a"; without one, find returns npos and the
  // whole text stays.
  text.resize(std::min(text.find(u'\0'), text.size()));
  return text;
}

std::optional<std::vector<std::u16string>> RegistryKey::Texts(std::u16string_view name) const {
  const auto value = Value(name);
  if (!value || value->kind != REG_MULTI_SZ) return std::nullopt;
  std::vector<std::u16string> texts;
  const std::u16string all = Units(value->data);
  // "ab\0c\0\0" gives "ab" and "c": start goes 0, 3, 5 and stops at the empty text. A list without
  // final terminators ends at its size.
  for (std::size_t start = 0; start < all.size() && all[start] != u'\0';) {
    const std::size_t end = std::min(all.find(u'\0', start), all.size());
    texts.push_back(all.substr(start, end - start));
    start = end + 1;
  }
  return texts;
}

std::optional<std::vector<uint8_t>> RegistryKey::Binary(std::u16string_view name) const {
  auto value = Value(name);
  if (!value || value->kind != REG_BINARY) return std::nullopt;
  return std::move(value->data);
}

Status RegistryKey::Set(std::u16string_view name, const RegistryValue& value) const {
  if (Status status = CheckNames(*this); !status.ok()) return status;
  const auto store = RegistryStore::Of(root_);
  return store->Write([&](std::string& group) {
    RegistryNode* node = store->Find(path_);
    const auto* entry = node ? node->FindValue(name) : nullptr;
    // An equal value leaves the group empty, so the file doesn't grow and watches stay quiet. Kind
    // and bytes are both compared.
    if (!entry || entry->value != value) group = KeyLine(path_) + ValueLine(name, value);
    return Status();
  });
}

Status RegistryKey::SetNumber(std::u16string_view name, uint32_t value) const {
  RegistryValue stored{REG_DWORD, std::vector<uint8_t>(4)};
  std::memcpy(stored.data.data(), &value, 4);
  return Set(name, stored);
}

Status RegistryKey::SetText(std::u16string_view name, std::u16string_view value, RegistryKind kind) const {
  return Set(name, {kind, Bytes(std::u16string(value) + u'\0')});
}

Status RegistryKey::SetTexts(std::u16string_view name, std::span<const std::u16string> values) const {
  std::u16string all;
  for (const auto& value : values) all += value + u'\0';
  return Set(name, {REG_MULTI_SZ, Bytes(all + u'\0')});
}

Status RegistryKey::SetBinary(std::u16string_view name, std::span<const uint8_t> value) const {
  return Set(name, {REG_BINARY, {value.begin(), value.end()}});
}

Status RegistryKey::DeleteValue(std::u16string_view name) const {
  const auto store = RegistryStore::Of(root_);
  return store->Write([&](std::string& group) -> Status {
    RegistryNode* node = store->Find(path_);
    if (!node || !node->FindValue(name)) {
      return {ERROR_FILE_NOT_FOUND,
              FromUtf8("There is no registry value '" + ToUtf8(name) + "' in '" + Describe(*this) + "'")};
    }
    // A value line counts only behind a key line of the same group; the key exists here, so
    // nothing is created.
    group = KeyLine(path_) + DropValueLine(name);
    return {};
  });
}

// ---- changes

bool RegistryWatch::Changed() {
  const auto store = RegistryStore::Of(key_.root());
  // A failed refresh leaves `seen_` alone, so a change is still told once the store can be read.
  if (!store->Refresh().ok()) return false;
  RegistryNode* node = store->Find(key_.path());
  // Change numbers start at 1, so 0 stands for a missing key; UINT64_MAX in `seen_` differs from
  // both, which makes the first call true. A store read anew numbers its nodes anew, so true can
  // also come without a difference.
  const uint64_t now = node ? node->changed : 0;
  return std::exchange(seen_, now) != now;
}

void SetRegistryFolder(const std::string& folder) { RegistryStore::SetFolder(folder); }

}  // namespace os
