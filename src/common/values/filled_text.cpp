/*
 * Fills the placeholders of a resource string from left to right; surplus values are dropped,
 * surplus placeholders stay.
 */
#include "common/values/filled_text.h"

#include <algorithm>

#include "os/resources.h"

namespace common {

std::u16string FilledText(int text, std::initializer_list<std::u16string_view> values) {
  std::u16string filled(os::Text(text));
  std::size_t place = 0;
  for (const std::u16string_view value : values) {
    place = std::min(filled.find(u"%s", place), filled.find(u"%d", place));
    if (place == filled.npos) break;
    filled.replace(place, 2, value);
    // Skips the inserted value, so that a "%s" within it isn't filled.
    place += value.size();
  }
  return filled;
}

}  // namespace common
