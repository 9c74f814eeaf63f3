/*
 * Turns keys, names and values into lines of the journal, and the text of such lines back into
 * names and values. Writing and reading mirror each other: what Escape turns into %XX, ParseName
 * undoes, and ParseValue takes both the readable forms of ValueLine and its hexadecimal fallback
 * back to the same kind and bytes. The functions keep no state and touch no file; a ParseValue
 * answer without a value makes the store treat the line as damaged.
 */
#include "os/registry_lines.h"

#include <algorithm>
#include <charconv>
#include <cstring>

#include "os/text.h"

namespace os {
namespace {

struct KindName {
  RegistryKind kind;
  std::string_view name;
};
// Used in both directions. The names stand in existing files, so ParseValue must go on knowing
// them; a kind not listed here is written by its number.
constexpr KindName kKinds[] = {{REG_SZ, "text"},
                               {REG_DWORD, "number"},
                               {REG_BINARY, "binary"},
                               {REG_EXPAND_SZ, "expand"},
                               {REG_MULTI_SZ, "texts"}};

void AppendHex(std::string& to, uint8_t byte) {
  constexpr char kDigits[] = "0123456789abcdef";
  to += {kDigits[byte >> 4], kDigits[byte & 15]};
}

int HexDigit(char c) {
  return c >= '0' && c <= '9'   ? c - '0'
         : c >= 'a' && c <= 'f' ? c - 'a' + 10
         : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                : -1;
}

// `first`: signs that mean something at the start of a line.
std::string Escape(std::u16string_view text, std::string_view special = {}, std::string_view first = {}) {
  const std::string bytes = ToUtf8(text);
  std::string escaped;
  escaped.reserve(bytes.size());
  for (char c : bytes) {
    // True only while nothing is written yet: as a key's path "-Old" becomes "%2dOld", but "a-b"
    // stays.
    const bool leads = escaped.empty() && first.find(c) != std::string_view::npos;
    // Without the cast, bytes from 0x80 on would be negative where char is signed, and be escaped
    // too. Line feeds must be escaped, or a text could end its own line.
    if (static_cast<uint8_t>(c) < 0x20 || c == '%' || leads || special.find(c) != std::string_view::npos) {
      escaped += '%';
      AppendHex(escaped, static_cast<uint8_t>(c));
    } else {
      escaped += c;
    }
  }
  return escaped;
}

std::vector<uint8_t> TextData(std::u16string_view text) {
  std::vector<uint8_t> data((text.size() + 1) * 2);
  std::memcpy(data.data(), text.data(), text.size() * 2);
  return data;
}

// The text of terminated UTF-16 data, when it survives the way through the file.
std::optional<std::u16string> PlainText(const std::vector<uint8_t>& data) {
  if (data.size() < 2 || data.size() % 2 != 0 || data[data.size() - 1] != 0 || data[data.size() - 2] != 0) {
    return std::nullopt;
  }
  std::u16string text(data.size() / 2 - 1, u'\0');
  std::memcpy(text.data(), data.data(), text.size() * 2);
  // Units that don't come back the same from UTF-8 are left to ValueLine to write as hexadecimal
  // data.
  if (FromUtf8(ToUtf8(text)) != text) return std::nullopt;
  return text;
}

}  // namespace

// "[-" would read as a dropped key, hence the escaped '-'. A ']' may stay, since the reader takes
// only the line's last sign as the bracket.
std::string KeyLine(std::u16string_view path) { return "[" + Escape(path, {}, "-") + "]\n"; }
std::string DropKeyLine(std::u16string_view path) { return "[-" + Escape(path) + "]\n"; }
std::string DropValueLine(std::u16string_view name) { return "-" + Escape(name) + "\n"; }

std::string ValueLine(std::u16string_view name, const RegistryValue& value) {
  // The first '=' ends the name, so one inside it becomes "%3d".
  std::string line = Escape(name, "=", "[-!") + "=";
  const auto* known =
      std::find_if(std::begin(kKinds), std::end(kKinds), [&](auto& k) { return k.kind == value.kind; });
  if (known != std::end(kKinds) && value.kind != REG_BINARY) {
    if (value.kind == REG_DWORD && value.data.size() == 4) {
      const uint32_t number =
          value.data[0] | value.data[1] << 8 | value.data[2] << 16 | uint32_t{value.data[3]} << 24;
      return line.append(known->name).append(":").append(std::to_string(number)).append("\n");
    }
    if (value.kind != REG_DWORD) {
      if (const auto text = PlainText(value.data)) {
        return line.append(known->name).append(":").append(Escape(*text)).append("\n");
      }
    }
  }
  // Here come binary data, unlisted kinds, numbers that aren't 4 bytes long and texts that
  // PlainText refused: REG_SZ with the bytes 41 00 has no terminator and becomes "1:4100".
  line += value.kind == REG_BINARY ? "binary" : std::to_string(value.kind);
  line += ':';
  for (uint8_t byte : value.data) AppendHex(line, byte);
  return line += '\n';
}

std::u16string ParseName(std::string_view text) {
  if (text.find('%') == std::string_view::npos) return FromUtf8(text);
  std::string bytes;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // A '%' without two hexadecimal digits behind it stands for itself, so "100%" stays.
    const int high = text[i] == '%' && i + 2 < text.size() ? HexDigit(text[i + 1]) : -1;
    const int low = high >= 0 ? HexDigit(text[i + 2]) : -1;
    if (low >= 0) {
      bytes += static_cast<char>(high << 4 | low);
      i += 2;
    } else {
      bytes += text[i];
    }
  }
  return FromUtf8(bytes);
}

std::optional<RegistryValue> ParseValue(std::string_view text) {
  const std::size_t colon = text.find(':');
  if (colon == std::string_view::npos) return std::nullopt;
  const std::string_view kind = text.substr(0, colon), data = text.substr(colon + 1);
  RegistryValue value;
  const auto* known =
      std::find_if(std::begin(kKinds), std::end(kKinds), [&](auto& k) { return k.name == kind; });
  if (known != std::end(kKinds)) {
    value.kind = known->kind;
    if (value.kind == REG_DWORD) {
      uint32_t number = 0;
      const auto [end, error] = std::from_chars(data.data(), data.data() + data.size(), number);
      // All of the data must be one number that fits 32 bits: "10x", empty data and 4294967296 are
      // refused.
      if (error != std::errc() || end != data.data() + data.size()) return std::nullopt;
      for (int shift = 0; shift < 32; shift += 8) value.data.push_back(static_cast<uint8_t>(number >> shift));
      return value;
    }
    if (value.kind != REG_BINARY) {
      value.data = TextData(ParseName(data));
      return value;
    }
  } else {
    uint32_t number = 0;
    const auto [end, error] = std::from_chars(kind.data(), kind.data() + kind.size(), number);
    if (error != std::errc() || end != kind.data() + kind.size()) return std::nullopt;
    value.kind = static_cast<RegistryKind>(number);
  }
  // Half a byte is refused; this also keeps data[i + 1] below inside the text.
  if (data.size() % 2 != 0) return std::nullopt;
  value.data.reserve(data.size() / 2);
  for (std::size_t i = 0; i < data.size(); i += 2) {
    const int high = HexDigit(data[i]), low = HexDigit(data[i + 1]);
    if (high < 0 || low < 0) return std::nullopt;
    value.data.push_back(static_cast<uint8_t>(high << 4 | low));
  }
  return value;
}

}  // namespace os
