/*
 * Fills the "%s" places of a resource string from left to right.
 */
#include "reporter/texts.h"

#include "os/resources.h"

namespace reporter {

std::u16string Filled(int text, std::initializer_list<std::u16string_view> values) {
  std::u16string filled(os::ModuleResources().String(text));
  std::size_t place = 0;
  for (const std::u16string_view value : values) {
    place = filled.find(u"%s", place);
    if (place == filled.npos) break;
    filled.replace(place, 2, value);
    // Steps past the inserted text, so a "%s" inside a value isn't taken for the next place.
    place += value.size();
  }
  return filled;
}

}  // namespace reporter
