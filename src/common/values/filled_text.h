#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace common {

// A string of the calling deliverable, each "%s" or "%d" in it replaced by the next value.
std::u16string FilledText(int text, std::initializer_list<std::u16string_view> values);

}  // namespace common
