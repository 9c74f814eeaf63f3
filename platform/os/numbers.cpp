#include "os/numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "os/text.h"

namespace os {
namespace {

// Longest fixed form: 309 digits before the point.
std::string Format(double value, std::chars_format format, int precision) {
  precision = std::clamp(precision, 0, 400);
  std::string text(static_cast<std::size_t>(precision) + 320, '\0');
  const auto result = std::to_chars(text.data(), text.data() + text.size(), value, format, precision);
  text.resize(static_cast<std::size_t>(result.ptr - text.data()));
  return text;
}

std::string_view TrimAscii(std::string_view text) {
  const auto blank = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
  while (!text.empty() && blank(text.front())) text.remove_prefix(1);
  while (!text.empty() && blank(text.back())) text.remove_suffix(1);
  return text;
}

template <class Number>
std::optional<Number> Parse(std::string_view text) {
  text = TrimAscii(text);
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  Number value{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  if constexpr (std::is_floating_point_v<Number>) {
    if (!std::isfinite(value)) return std::nullopt;  // "inf" and "nan" are words here
  }
  return value;
}

// Anything beyond ASCII is no part of a number, so the narrow form can't turn into one by accident.
std::string Narrow(std::u16string_view text) {
  std::string narrow(text.size(), '?');
  std::transform(text.begin(), text.end(), narrow.begin(),
                 [](char16_t c) { return c < 0x80 ? static_cast<char>(c) : '?'; });
  return narrow;
}

}  // namespace

std::string NumberText(double value) {
  char text[32];
  return std::string(text, std::to_chars(text, text + sizeof text, value).ptr);
}

std::string NumberText(double value, int digits) { return Format(value, std::chars_format::general, digits); }
std::string FixedNumberText(double value, int decimals) {
  return Format(value, std::chars_format::fixed, decimals);
}
std::u16string Digits(int64_t value) { return FromUtf8(std::to_string(value)); }

std::optional<double> ParseNumber(std::string_view text) { return Parse<double>(text); }
std::optional<double> ParseNumber(std::u16string_view text) { return Parse<double>(Narrow(Trim(text))); }
std::optional<int32_t> ParseInteger(std::string_view text) { return Parse<int32_t>(text); }
std::optional<int32_t> ParseInteger(std::u16string_view text) { return Parse<int32_t>(Narrow(Trim(text))); }

}  // namespace os
