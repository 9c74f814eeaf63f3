/*
 * Loads the whole text catalogue at the first call and keeps it, so the views handed out stay
 * valid. Numbers beyond MoreFollow give an empty text, so that one must stay the last.
 */
#include "netfit/texts.h"

#include <string>
#include <vector>

#include "os/resources.h"
#include "os/text.h"

namespace netfit {

std::string_view LoadText(Text id) {
  static const std::vector<std::string> texts = [] {
    std::vector<std::string> all;
    for (int i = 0; i <= static_cast<int>(Text::MoreFollow); ++i) all.push_back(os::ToAnsi(os::Text(i)));
    return all;
  }();
  const size_t number = static_cast<size_t>(id);
  return number < texts.size() ? std::string_view(texts[number]) : std::string_view();
}

}  // namespace netfit
