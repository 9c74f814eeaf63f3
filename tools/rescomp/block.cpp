/*
 * Builds the binary block of compiled resources: a header, a table of entries, then their data.
 * Compilers fill a Data number by number, a Block collects these under kind and number, and
 * Bytes() lays them out sorted by that pair.
 */
#include <cstring>

#include "compilers.h"
#include "os/resource_format.h"

namespace rescomp {

void Data::Number(int64_t value, int bytes) {
  const int64_t beyond = int64_t{1} << (8 * bytes);
  // Two bytes take -32768 to 65535, signed and unsigned alike; anything else throws before a byte
  // is written.
  if (value < -beyond / 2 || value >= beyond) throw Unfit(std::to_string(value) + " is too large here");
  for (int i = 0; i < bytes; ++i) Byte(value >> (8 * i));
}

void Data::Utf16(std::string_view text) {
  for (char16_t unit : rescomp::Utf16(text)) Short(unit);
}

bool Block::Add(uint32_t kind, int64_t number, Data data) {
  // A taken key keeps its first data.
  return entries_.emplace(std::pair(kind, static_cast<uint32_t>(number)), std::move(data)).second;
}

std::string Block::Bytes() const {
  Data head, body;
  head.Long(os::kResourceMagic);
  head.Long(static_cast<int64_t>(entries_.size()));
  // Offsets count from the start of the block, so the sizes of both structures must equal the 8
  // and 16 bytes written here. With two entries, the first of 5 bytes, data starts at 40 and 48:
  // padding shifts the next offset but isn't part of a size.
  const std::size_t start = sizeof(os::ResourceHeader) + entries_.size() * sizeof(os::ResourceEntry);
  for (const auto& [key, data] : entries_) {
    head.Long(key.first);
    head.Long(key.second);
    head.Long(static_cast<int64_t>(start + body.size()));
    head.Long(static_cast<int64_t>(data.size()));
    body.Raw(data.bytes());
    while (body.size() % 4 != 0) body.Byte(0);
  }
  return head.bytes() + body.bytes();
}

}  // namespace rescomp
