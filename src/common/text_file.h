// Texts that people keep in files, and give to each other: in the system's code page, or in UTF-8 with
// its mark when there are letters beyond it. Lines end with carriage return and line feed.
#pragma once

#include <string>
#include <string_view>

namespace common {

std::string ToTextFile(std::u16string_view text);
std::u16string FromTextFile(std::string_view bytes);

}  // namespace common
