// The underlined letter of a label.
#pragma once

#include <string_view>

namespace common {

char16_t GetLabelMnemonic(std::u16string_view label);  // "&Save": S; 0 without one

}  // namespace common
