// The compiled form of a resource file, written by the resource compiler and read in place.
//
//   header     magic, number of entries
//   entries    kind, number, offset of the data from the header, size in bytes; sorted by kind, then number
//   data       each on a multiple of 4 bytes
//
// All numbers are 32 bits, little-endian. A string is UTF-16 without a terminator; pictures, pages and data
// are their files unchanged. Dialogs and menus have the forms their compilers describe.
#pragma once

#include <cstdint>

namespace os {

inline constexpr uint32_t kResourceMagic = 0x31525742;  // "BWR1"

struct ResourceHeader {
  uint32_t magic;
  uint32_t count;
};

struct ResourceEntry {
  uint32_t kind;
  uint32_t number;
  uint32_t offset;
  uint32_t size;
};

}  // namespace os
