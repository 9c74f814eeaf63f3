/*
 * Appends a result to a message as lowercase hex digits without leading zeros, with a single 0 for
 * a result of 0.
 */
#include "common/field_files/converter_settings.h"

namespace common {

std::u16string WithResult(std::u16string_view message, HRESULT result) {
  static constexpr char16_t kDigits[] = u"0123456789abcdef";
  std::u16string digits;
  for (auto rest = static_cast<uint32_t>(result); rest != 0 || digits.empty(); rest /= 16) {
    digits.insert(digits.begin(), kDigits[rest % 16]);
  }
  return std::u16string(message) + u" Error: 0x" + digits;
}

}  // namespace common
