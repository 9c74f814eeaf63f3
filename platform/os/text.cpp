/*
 * Converts between UTF-16, UTF-8 and the ANSI code page, and maps, compares and orders characters.
 * UTF-8 is coded by hand; code pages, character properties and bidirectional order come from ICU.
 * The code page is one atomic number for the process, settled at first use from the environment or
 * the user's language. Each thread keeps its own converter and opens another when it finds that
 * number changed, so a new page takes effect without locks.
 */
#include "os/text.h"

#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/ucnv.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <memory>
#include <vector>

#include "os/locale.h"

namespace os {
namespace {

// ---- code page

struct CloseConverter {
  void operator()(UConverter* converter) const { ucnv_close(converter); }
};
using Converter = std::unique_ptr<UConverter, CloseConverter>;

Converter OpenConverter(uint32_t page) {
  UErrorCode error = U_ZERO_ERROR;
  // 65001 is the Windows number of UTF-8; others are looked up by names such as "windows-1252". An
  // unknown page gives null, by which callers test whether a number is valid.
  Converter converter(
      ucnv_open(page == 65001 ? "UTF-8" : ("windows-" + std::to_string(page)).c_str(), &error));
  if (U_FAILURE(error)) return nullptr;
  // ICU would otherwise put a control character where the page lacks one.
  ucnv_setSubstChars(converter.get(), "?", 1, &error);
  return converter;
}

uint32_t PageOfLanguage(uint16_t language) {
  struct Page {
    uint32_t page;
    std::vector<uint16_t> languages;
  };
  const Page pages[] = {
      // Czech, Hungarian, Polish, Romanian, Croatian, Slovak, Albanian, Slovenian
      {1250, {0x05, 0x0E, 0x15, 0x18, 0x1A, 0x1B, 0x1C, 0x24}},
      {1251, {0x02, 0x19, 0x22, 0x23, 0x2F}},  // Bulgarian, Russian, Ukrainian, Belarusian, Macedonian
      {1253, {0x08}},                          // Greek
      {1254, {0x1F}},                          // Turkish
      {1255, {LANG_HEBREW}},
      {1256, {LANG_ARABIC}},
      {1257, {0x25, 0x26, 0x27}},  // Estonian, Latvian, Lithuanian
  };
  for (const Page& page : pages) {
    if (std::ranges::find(page.languages, language) != page.languages.end()) return page.page;
  }
  return 1252;
}

std::atomic<uint32_t>& PageSetting() {
  // Runs once, at the first call, even if several threads arrive together. Later changes of the
  // environment or the user's locale have no effect.
  static std::atomic<uint32_t> page = [] {
    const char* wanted = std::getenv("BENCHWISE_CODEPAGE");
    // Words that aren't a number give 0 and so fall through to the language, as does a page that
    // ICU can't open.
    const uint32_t number = wanted ? static_cast<uint32_t>(std::strtoul(wanted, nullptr, 10)) : 0;
    if (number != 0 && OpenConverter(number)) return number;
    // By the words' order, LC_COLLATE: the texts of programs are often left in English.
    return PageOfLanguage(Locale::Of(UserLocale().name).PrimaryLanguage());
  }();
  return page;
}

// One converter a thread: opening one costs more than a short text.
UConverter* AnsiConverter() {
  thread_local Converter converter;
  thread_local uint32_t page = 0;
  // `page` starts at 0, so a thread's first call opens a converter. The pointer returned belongs
  // to this thread and dies when a later call finds another page.
  if (const uint32_t wanted = PageSetting(); page != wanted) {
    converter = OpenConverter(wanted);
    page = wanted;
  }
  return converter.get();
}

template <class Text>
bool IsAscii(const Text& text) {
  // A negative char becomes a huge char32_t, so bytes from 0x80 up fail the test whether char is
  // signed or not.
  return std::all_of(text.begin(), text.end(), [](auto c) { return static_cast<char32_t>(c) < 0x80; });
}

}  // namespace

// ---- UTF-8

std::string ToUtf8(std::u16string_view text) {
  std::string bytes;
  bytes.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    char32_t c = text[i];
    if (c >= 0xD800 && c < 0xE000) {
      // A high half counts only with a low half behind it; any other half becomes U+FFFD. For D83D
      // DDFA: 0x3D << 10 is 0xF400, plus 0x10000 and 0x1FA makes 0x1F5FA. The ++i steps over the
      // second half.
      const bool pair = c < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
      c = pair ? 0x10000 + ((c - 0xD800) << 10) + (text[++i] - 0xDC00) : 0xFFFD;
    }
    if (c < 0x80) {
      bytes += static_cast<char>(c);
    } else if (c < 0x800) {
      // The first byte tells the length, and each further one carries six bits: U+00E4 becomes C3
      // A4.
      bytes += {static_cast<char>(0xC0 | c >> 6), static_cast<char>(0x80 | (c & 63))};
    } else if (c < 0x10000) {
      bytes += {static_cast<char>(0xE0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 63)),
                static_cast<char>(0x80 | (c & 63))};
    } else {
      bytes += {static_cast<char>(0xF0 | c >> 18), static_cast<char>(0x80 | (c >> 12 & 63)),
                static_cast<char>(0x80 | (c >> 6 & 63)), static_cast<char>(0x80 | (c & 63))};
    }
  }
  return bytes;
}

std::u16string FromUtf8(std::string_view text) {
  std::u16string units;
  units.reserve(text.size());
  for (std::size_t i = 0; i < text.size();) {
    const auto first = static_cast<uint8_t>(text[i++]);
    if (first < 0x80) {
      units += static_cast<char16_t>(first);
      continue;
    }
    // How many bytes must follow. 0 marks a byte that can't begin a sequence: a stray continuation
    // byte, C0 and C1, which occur just in overlong forms, and F5 upwards, beyond the last
    // character.
    const int following = first >= 0xF0 && first < 0xF5   ? 3
                          : first >= 0xE0 && first < 0xF0 ? 2
                          : first >= 0xC2 && first < 0xE0 ? 1
                                                          : 0;
    // Keeps the payload of the first byte: five bits with one byte following, four with two, three
    // with three.
    char32_t c = first & (0x3F >> following);
    int read = 0;
    // Stops at a byte that doesn't continue the sequence and leaves it for the next round, so
    // "\xC3z" gives U+FFFD and then z.
    while (read < following && i < text.size() && (text[i] & 0xC0) == 0x80) {
      c = c << 6 | (text[i] & 0x3F);
      ++i;
      ++read;
    }
    // The smallest character each length may encode, which rules out overlong forms: E0 80 80
    // gives 0, below 0x800. The first entry is above all characters, so a byte that can't begin a
    // sequence fails every time.
    constexpr char32_t kSmallest[] = {0x110000, 0x80, 0x800, 0x10000};
    const bool sound =
        read == following && c >= kSmallest[following] && c < 0x110000 && (c < 0xD800 || c >= 0xE000);
    if (!sound) {
      units += u'\uFFFD';
    } else if (c < 0x10000) {
      units += static_cast<char16_t>(c);
    } else {
      // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 in the same step: 0x1F5FA >> 10 is
      // 0x7D and gives D83D, and the low ten bits give DDFA.
      units += {static_cast<char16_t>(0xD7C0 + (c >> 10)), static_cast<char16_t>(0xDC00 | (c & 0x3FF))};
    }
  }
  return units;
}

// ---- code page

uint32_t AnsiCodePage() { return PageSetting(); }

bool SetAnsiCodePage(uint32_t page) {
  // Opened just to see whether the page exists; threads open their own on their next conversion.
  if (!OpenConverter(page)) return false;
  PageSetting() = page;
  return true;
}

std::string ToAnsi(std::u16string_view text, bool* lossy) {
  if (lossy) *lossy = false;
  if (IsAscii(text)) return std::string(text.begin(), text.end());
  UConverter* converter = AnsiConverter();
  // Room for the worst case, cut below to the length that ICU returns.
  std::string bytes(UCNV_GET_MAX_BYTES_FOR_STRING(text.size(), ucnv_getMaxCharSize(converter)), '\0');
  UErrorCode error = U_ZERO_ERROR;
  bytes.resize(ucnv_fromUChars(converter, bytes.data(), static_cast<int32_t>(bytes.size()), text.data(),
                               static_cast<int32_t>(text.size()), &error));
  // Found by converting back and comparing. A '?' that was in the text returns as itself and so
  // isn't counted as a loss.
  if (lossy) *lossy = FromAnsi(bytes) != text;
  return bytes;
}

std::u16string FromAnsi(std::string_view text) {
  if (IsAscii(text)) return std::u16string(text.begin(), text.end());
  std::u16string units(text.size() * 2, u'\0');
  UErrorCode error = U_ZERO_ERROR;
  units.resize(ucnv_toUChars(AnsiConverter(), units.data(), static_cast<int32_t>(units.size()), text.data(),
                             static_cast<int32_t>(text.size()), &error));
  return units;
}

std::u16string FromUtf8OrAnsi(std::string_view text) {
  std::u16string units = FromUtf8(text);
  // Malformed bytes turn into U+FFFD, whose UTF-8 form differs from them, so the way back tells
  // whether the bytes were UTF-8. "M\xFCller" fails and is read in the code page, while a genuine
  // U+FFFD in the file passes.
  return IsAscii(text) || ToUtf8(units) == text ? units : FromAnsi(text);
}

// ---- characters

char16_t Upper(char16_t c) {
  if (c < 0x80) return c >= u'a' && c <= u'z' ? static_cast<char16_t>(c - 32) : c;
  const UChar32 upper = u_toupper(c);
  return upper < 0x10000 ? static_cast<char16_t>(upper) : c;
}

char16_t Lower(char16_t c) {
  if (c < 0x80) return c >= u'A' && c <= u'Z' ? static_cast<char16_t>(c + 32) : c;
  const UChar32 lower = u_tolower(c);
  return lower < 0x10000 ? static_cast<char16_t>(lower) : c;
}

std::u16string Upper(std::u16string_view text) {
  std::u16string upper(text);
  // Works unit by unit, so characters made of a surrogate pair pass unchanged.
  for (char16_t& c : upper) c = Upper(c);
  return upper;
}

std::u16string Lower(std::u16string_view text) {
  std::u16string lower(text);
  for (char16_t& c : lower) c = Lower(c);
  return lower;
}

bool IsLetter(char16_t c) { return u_isalpha(c); }
bool IsDigit(char16_t c) { return u_isdigit(c); }
bool IsSpace(char16_t c) { return u_isUWhiteSpace(c); }

// ---- comparison

int CompareNoCase(std::u16string_view a, std::u16string_view b) {
  const std::size_t common = std::min(a.size(), b.size());
  for (std::size_t i = 0; i < common; ++i) {
    if (a[i] == b[i]) continue;
    // Differences are judged by the upper-case forms, which puts '_' (0x5F) behind all ASCII
    // letters, small ones included.
    const char16_t left = Upper(a[i]), right = Upper(b[i]);
    if (left != right) return left < right ? -1 : 1;
  }
  // If one text begins with the other, the shorter comes first.
  return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

// Bytes compare as unsigned, so letters from 0x80 up come after ASCII.
int CompareAnsi(std::u16string_view a, std::u16string_view b) { return ToAnsi(a).compare(ToAnsi(b)); }

std::u16string_view Trim(std::u16string_view text) {
  while (!text.empty() && IsSpace(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsSpace(text.back())) text.remove_suffix(1);
  // Still points into the caller's text, so it mustn't outlive that.
  return text;
}

namespace {

using BidiOrder = std::unique_ptr<UBiDi, decltype(&ubidi_close)>;

BidiOrder OrderOf(std::u16string_view line, bool rightToLeft, UErrorCode* status) {
  BidiOrder order(ubidi_open(), &ubidi_close);
  // ICU keeps a pointer to the line instead of a copy, so the line must live as long as the order.
  // Level 1 means right to left, 0 left to right.
  ubidi_setPara(order.get(), line.data(), static_cast<int32_t>(line.size()), rightToLeft ? 1 : 0, nullptr,
                status);
  return order;
}

}  // namespace

std::u16string VisualOrder(std::u16string_view line, bool rightToLeft) {
  if (line.empty()) return {};
  UErrorCode status = U_ZERO_ERROR;
  const BidiOrder order = OrderOf(line, rightToLeft, &status);
  const auto length = static_cast<int32_t>(line.size());
  // Mirroring keeps the length and dropping control characters shortens it, so the line's own size
  // is enough.
  std::u16string visual(line.size(), u'\0');
  const int32_t written = ubidi_writeReordered(order.get(), visual.data(), length,
                                               UBIDI_DO_MIRRORING | UBIDI_REMOVE_BIDI_CONTROLS, &status);
  // If ICU fails, the line is still shown, in the order in which it is stored.
  if (U_FAILURE(status)) return std::u16string(line);
  visual.resize(static_cast<std::size_t>(written));
  return visual;
}

std::vector<TextRun> VisualRuns(std::u16string_view line, bool rightToLeft) {
  // Before the Hebrew letters nothing turns round, and most lines end there.
  constexpr char16_t kFirstRightToLeft = 0x0590;
  if (!rightToLeft &&
      std::all_of(line.begin(), line.end(), [](char16_t c) { return c < kFirstRightToLeft; })) {
    return {{0, line.size(), false}};
  }
  UErrorCode status = U_ZERO_ERROR;
  const BidiOrder order = OrderOf(line, rightToLeft, &status);
  const int32_t count = ubidi_countRuns(order.get(), &status);
  if (U_FAILURE(status)) return {{0, line.size(), false}};
  std::vector<TextRun> runs;
  for (int32_t i = 0; i < count; ++i) {
    int32_t start = 0, length = 0;
    const bool leftward = ubidi_getVisualRun(order.get(), i, &start, &length) == UBIDI_RTL;
    runs.push_back({static_cast<std::size_t>(start), static_cast<std::size_t>(length), leftward});
  }
  return runs;
}

}  // namespace os
