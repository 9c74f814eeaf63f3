#include "common/text_file.h"

#include "os/files.h"
#include "os/text.h"

namespace common {

static constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";

std::string ToTextFile(std::u16string_view text) {
  bool lossy = false;
  std::string bytes = os::ToAnsi(text, &lossy);
  if (lossy || os::FromUtf8OrAnsi(bytes) != text) bytes = std::string(kUtf8Mark) + os::ToUtf8(text);
  return os::ToCrLf(bytes);
}

std::u16string FromTextFile(std::string_view bytes) {
  const bool utf8 = bytes.starts_with(kUtf8Mark);
  const std::u16string text = utf8 ? os::FromUtf8(bytes.substr(kUtf8Mark.size())) : os::FromUtf8OrAnsi(bytes);
  std::u16string lines;
  for (std::size_t i = 0; i < text.size(); ++i) {
    std::size_t breakEnd = i;
    while (breakEnd < text.size() && breakEnd < i + 2 && text[breakEnd] == u'\r') ++breakEnd;
    if (breakEnd < text.size() && text[breakEnd] == u'\n') {
      lines += u"\r\n";
      i = breakEnd;
    } else {
      lines += text[i];
    }
  }
  return lines;
}

}  // namespace common
