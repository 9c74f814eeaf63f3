#include "common/controls/mnemonic.h"

#include "os/text.h"

namespace common {

// "&&" stands for the character itself; only the first run of ampersands counts.
char16_t GetLabelMnemonic(std::u16string_view label) {
  const std::size_t start = label.find(u'&');
  if (start == std::u16string_view::npos) return 0;
  const std::size_t end = label.find_first_not_of(u'&', start);
  if (end == std::u16string_view::npos || (end - start) % 2 == 0) return 0;
  return os::Upper(label[end]);
}

}  // namespace common
