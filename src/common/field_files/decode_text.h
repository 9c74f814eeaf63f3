// Field files are in the ANSI code page, unless an editor has saved them in Unicode.
#pragma once

#include <string>
#include <string_view>

namespace common {

// By the mark at the start (UTF-8, UTF-16 in either order), else by the ANSI code page.
std::u16string DecodeText(std::string_view bytes);
// The same for formats that are read as bytes.
std::string ToAnsiBytes(std::string bytes);

}  // namespace common
