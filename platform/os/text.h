// Text is UTF-16 inside. UTF-8 is what Linux speaks; the ANSI code page is what old files and byte texts use.
// The C locale is never switched, neither here nor elsewhere.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "os/export.h"

namespace os {

// Malformed parts become U+FFFD.
OS_EXPORT std::string ToUtf8(std::u16string_view text);
OS_EXPORT std::u16string FromUtf8(std::string_view text);

// The process's code page: BENCHWISE_CODEPAGE, else the language's. False: unknown page, nothing changed.
OS_EXPORT uint32_t AnsiCodePage();
OS_EXPORT bool SetAnsiCodePage(uint32_t page);

// What the code page can't express becomes '?', and `lossy` (may be null) then tells so.
OS_EXPORT std::string ToAnsi(std::u16string_view text, bool* lossy = nullptr);
OS_EXPORT std::u16string FromAnsi(std::string_view text);
// Of files that don't tell: bytes that can be UTF-8 are UTF-8, others are in the code page.
OS_EXPORT std::u16string FromUtf8OrAnsi(std::string_view text);

// One character for one character, the same for every user: for names and keys.
OS_EXPORT char16_t Upper(char16_t character);
OS_EXPORT char16_t Lower(char16_t character);
OS_EXPORT std::u16string Upper(std::u16string_view text);
OS_EXPORT std::u16string Lower(std::u16string_view text);
OS_EXPORT bool IsLetter(char16_t character);
OS_EXPORT bool IsDigit(char16_t character);
OS_EXPORT bool IsSpace(char16_t character);

// Below, at or above 0, by character numbers. What people see sorted is ordered by Locale::Compare.
OS_EXPORT int CompareNoCase(std::u16string_view a, std::u16string_view b);
inline bool EqualNoCase(std::u16string_view a, std::u16string_view b) {
  return a.size() == b.size() && CompareNoCase(a, b) == 0;
}

// By the bytes of the ANSI forms, in which distinct texts may be equal.
OS_EXPORT int CompareAnsi(std::u16string_view a, std::u16string_view b);

OS_EXPORT std::u16string_view Trim(std::u16string_view text);

// A line's characters as they stand from left to right: Hebrew and Arabic parts are turned round, and with
// `rightToLeft` the line as a whole runs that way.
OS_EXPORT std::u16string VisualOrder(std::u16string_view line, bool rightToLeft);

// The pieces of a line as they stand from left to right; `leftward` ones run from right to left.
struct TextRun {
  std::size_t start;
  std::size_t length;
  bool leftward;
};
OS_EXPORT std::vector<TextRun> VisualRuns(std::u16string_view line, bool rightToLeft);

}  // namespace os
