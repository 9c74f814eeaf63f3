/*
 * Decodes the bytes of text files by their byte order mark, or without one as UTF-8 or the code
 * page, and brings such bytes back to the code page.
 */
#include "common/field_files/decode_text.h"

#include <algorithm>

#include "os/text.h"

namespace common {
namespace {

constexpr std::string_view kUtf8 = "\xEF\xBB\xBF", kUtf16 = "\xFF\xFE", kUtf16BigEndian = "\xFE\xFF";

std::u16string DecodeWide(std::string_view bytes, bool bigEndian) {
  // An odd last byte is dropped: 5 bytes give 2 characters.
  std::u16string text(bytes.size() / 2, u'\0');
  for (std::size_t i = 0; i < text.size(); ++i) {
    const auto first = static_cast<unsigned char>(bytes[2 * i]),
               second = static_cast<unsigned char>(bytes[2 * i + 1]);
    text[i] = static_cast<char16_t>(bigEndian ? first << 8 | second : second << 8 | first);
  }
  return text;
}

std::u16string DecodeLines(std::string_view bytes) {
  std::u16string text;
  for (std::size_t end = 0; !bytes.empty(); bytes.remove_prefix(end)) {
    // Without a further line feed, find returns the largest size_t and min picks the rest. "a\nb"
    // gives pieces of 2 and 1 bytes; a piece has at least one, so the loop ends.
    end = std::min(bytes.find('\n'), bytes.size() - 1) + 1;
    text += os::FromUtf8OrAnsi(bytes.substr(0, end));
  }
  return text;
}

}  // namespace

std::u16string DecodeText(std::string_view bytes) {
  // Whoever adds lines to a file with a mark may write them in the code page.
  if (bytes.starts_with(kUtf8)) return DecodeLines(bytes.substr(kUtf8.size()));
  if (bytes.starts_with(kUtf16)) return DecodeWide(bytes.substr(kUtf16.size()), false);
  if (bytes.starts_with(kUtf16BigEndian)) return DecodeWide(bytes.substr(kUtf16BigEndian.size()), true);
  return os::FromUtf8OrAnsi(bytes);
}

// Bytes that already read the same in the code page come back untouched and not lossy.
std::string ToAnsiBytes(std::string bytes, bool* lossy) {
  const std::u16string text = DecodeText(bytes);
  *lossy = false;
  // Not every byte of a code page is a character.
  return text == os::FromAnsi(bytes) ? bytes : os::ToAnsi(text, lossy);
}

}  // namespace common
