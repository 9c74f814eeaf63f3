#include "os/resources.h"

#include <dlfcn.h>

#include <algorithm>
#include <utility>

#include "os/locale.h"
#include "os/process.h"
#include "os/resource_format.h"
#include "os/text.h"

namespace os {
namespace {

bool IsBlock(const uint8_t* block) {
  return block && reinterpret_cast<const ResourceHeader*>(block)->magic == kResourceMagic;
}

std::span<const uint8_t> Find(const uint8_t* block, ResourceKind kind, int number) {
  if (!block) return {};
  const auto* header = reinterpret_cast<const ResourceHeader*>(block);
  const std::span entries(reinterpret_cast<const ResourceEntry*>(header + 1), header->count);
  const std::pair wanted(static_cast<uint32_t>(kind), static_cast<uint32_t>(number));
  const auto found = std::lower_bound(
      entries.begin(), entries.end(), wanted,
      [](const ResourceEntry& entry, auto& key) { return std::pair(entry.kind, entry.number) < key; });
  if (found == entries.end() || std::pair(found->kind, found->number) != wanted) return {};
  return {block + found->offset, found->size};
}

// Stays loaded: views of its texts are everywhere.
const uint8_t* Translation(const void* module) {
  const Path own = ModulePath(module);
  if (own.empty()) return nullptr;
  std::u16string_view name = own.Stem();
  if (name.starts_with(u"lib")) name.remove_prefix(3);
  const std::u16string file = (own.Folder() / (u"Res" + std::u16string(name))).text();
  const std::u16string language = FromUtf8(UserLocale().name.substr(0, 2));
  void* library = nullptr;
  for (const std::u16string& suffix : {u"." + language + u".so", std::u16string(u".so")})
    if (!library) library = ::dlopen(Path(file + suffix).Native().c_str(), RTLD_NOW | RTLD_LOCAL);
  const auto* block =
      library ? static_cast<const uint8_t*>(::dlsym(library, "benchwise_translation_block")) : nullptr;
  return IsBlock(block) ? block : nullptr;
}

}  // namespace

Resources::Resources(const uint8_t* block) : block_(IsBlock(block) ? block : nullptr) {
  if (block_ && UserLocale().PrimaryLanguage() != LANG_ENGLISH) translation_ = Translation(block);
}

std::span<const uint8_t> Resources::Entry(ResourceKind kind, int number) const {
  const auto translated = Find(translation_, kind, number);
  return translated.data() ? translated : Find(block_, kind, number);
}

std::u16string_view Resources::String(int number) const {
  const auto bytes = Entry(ResourceKind::String, number);
  return {reinterpret_cast<const char16_t*>(bytes.data()), bytes.size() / 2};
}

}  // namespace os
