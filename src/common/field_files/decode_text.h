// Field files are in the ANSI code page, unless an editor has saved them in Unicode, with a mark or without.
#pragma once

#include <string>
#include <string_view>

namespace common {

// By the mark at the start (UTF-8, UTF-16 in either order), else as UTF-8 if it can be that. So is each line
// behind a mark of UTF-8.
std::u16string DecodeText(std::string_view bytes);
// The same for formats that are read as bytes. `lossy`: the code page lacks some of the characters.
std::string ToAnsiBytes(std::string bytes, bool* lossy);

}  // namespace common
