// Strings, dialogs, menus and pictures of a deliverable, found by kind and number.
//
//   os::Text(IDS_NO_SURVEY)
//
// They are the calling library's own: `benchwise_resources(<target> <file.rc>)` compiles the
// block into it. A user whose language isn't English gets the block of a library beside the deliverable,
// where it exists: Res<Deliverable>.de for German, else Res<Deliverable>. What that lacks still comes from
// the deliverable.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "os/export.h"

namespace os {

// A number of one's own is a kind as well.
enum class ResourceKind : uint32_t {
  Cursor = 1,
  Bitmap = 2,
  Icon = 3,
  Menu = 4,
  Dialog = 5,
  String = 6,
  RcData = 10,
  Html = 23,
};

class OS_EXPORT Resources {
 public:
  // `block` stays where it is, inside the library whose translation is looked for. Null: nothing is found.
  explicit Resources(const uint8_t* block);

  // Empty: there is no such string or entry. Views last as long as the process.
  std::u16string_view String(int number) const;
  std::span<const uint8_t> Entry(ResourceKind kind, int number) const;

  bool translated() const { return translation_ != nullptr; }

 private:
  const uint8_t* block_;
  const uint8_t* translation_ = nullptr;
};

}  // namespace os

// Null in a library without resources.
extern "C" [[gnu::weak, gnu::visibility("hidden")]] const uint8_t benchwise_resource_block[];

namespace os {

[[gnu::visibility("hidden")]] inline const Resources& ModuleResources() {
  static const Resources resources(benchwise_resource_block);
  return resources;
}

[[gnu::visibility("hidden")]] inline std::u16string Text(int id) {
  return std::u16string(ModuleResources().String(id));
}

}  // namespace os
