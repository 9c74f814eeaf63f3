// Texts that people keep in files, and give to each other: in the system's code page, or in UTF-8 with
// its mark when there are letters beyond it. Editors save UTF-8 without the mark. Each line feed gets a
// carriage return. The line breaks of an edit box have one already and become CR CR LF, as older programs
// write and expect them.
#pragma once

#include <string>
#include <string_view>

namespace common {

std::string ToTextFile(std::u16string_view text);
std::u16string FromTextFile(std::string_view bytes);

}  // namespace common
