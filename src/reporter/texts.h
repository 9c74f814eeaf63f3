#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace reporter {

// A string of this deliverable, each "%s" in it replaced by the next value.
std::u16string Filled(int text, std::initializer_list<std::u16string_view> values);

}  // namespace reporter
