#include "os/paths.h"

#include <algorithm>
#include <vector>

#include "os/files.h"
#include "os/text.h"

namespace os {
namespace {

constexpr std::u16string_view kSeparators = u"/\\";

bool IsSeparator(char16_t c) { return c == u'/' || c == u'\\'; }

// A byte that is no UTF-8 stands as U+DC80 to U+DCFF, half a surrogate pair that text never holds alone.
bool IsRawByte(std::u16string_view text, std::size_t i) {
  return text[i] >= 0xDC80 && text[i] <= 0xDCFF && (i == 0 || (text[i - 1] & 0xFC00) != 0xD800);
}

}  // namespace

Path Path::FromNative(std::string_view name) {
  const std::u16string text = FromUtf8(name);
  if (text.find(u'\uFFFD') == std::u16string::npos) return text;
  std::u16string kept;
  for (std::size_t i = 0; i < name.size();) {
    std::size_t length = 1;
    for (; length <= 4; ++length) {
      const std::string_view bytes = name.substr(i, length);
      if (const std::u16string piece = FromUtf8(bytes); ToUtf8(piece) == bytes) {
        kept += piece;
        i += bytes.size();
        break;
      }
    }
    if (length > 4) kept += static_cast<char16_t>(0xDC00 + static_cast<uint8_t>(name[i++]));
  }
  return kept;
}

std::string Path::Native() const {
  if (!Drive().empty()) return {};
  std::string name;
  std::size_t start = 0;
  for (std::size_t i = 0; i < text_.size(); ++i) {
    if (!IsRawByte(text_, i)) continue;
    name += ToUtf8(std::u16string_view(text_).substr(start, i - start));
    name += static_cast<char>(text_[i] - 0xDC00);
    start = i + 1;
  }
  name += ToUtf8(std::u16string_view(text_).substr(start));
  std::replace(name.begin(), name.end(), '\\', '/');
  return name;
}

std::u16string_view Path::Drive() const {
  const bool letter = text_.size() > 1 && text_[1] == u':' && text_[0] < 0x80 && IsLetter(text_[0]);
  return std::u16string_view(text_).substr(0, letter ? 2 : 0);
}

std::u16string_view Path::Name() const {
  const std::size_t separator = text_.find_last_of(kSeparators);
  return std::u16string_view(text_).substr(separator == text_.npos ? Drive().size() : separator + 1);
}

Path Path::Folder() const {
  std::size_t end = text_.size() - Name().size();
  const std::size_t root = Drive().size() + 1;
  while (end > root && IsSeparator(text_[end - 1])) --end;
  return std::u16string_view(text_).substr(0, end);
}

std::u16string_view Path::Extension() const {
  const std::u16string_view name = Name();
  const std::size_t dot = name.rfind(u'.');
  // A name that only starts with a dot is hidden, not nameless; so are "." and "..".
  if (dot == name.npos || name.find_first_not_of(u'.') > dot) return {};
  return name.substr(dot);
}

std::u16string_view Path::Stem() const {
  const std::u16string_view name = Name();
  return name.substr(0, name.size() - Extension().size());
}

bool Path::IsAbsolute() const {
  const std::size_t drive = Drive().size();
  return text_.size() > drive && IsSeparator(text_[drive]);
}

bool Path::HasExtension(std::u16string_view extension) const { return EqualNoCase(Extension(), extension); }

Path Path::WithExtension(std::u16string_view extension) const {
  return text_.substr(0, text_.size() - Extension().size()) + std::u16string(extension);
}

Path Path::operator/(const Path& part) const {
  if (text_.empty() || part.IsAbsolute() || !part.Drive().empty()) return part;
  if (IsSeparator(text_.back())) return text_ + part.text_;
  const bool backslash =
      text_.find(u'/') == text_.npos && (text_.find(u'\\') != text_.npos || !Drive().empty());
  return text_ + (backslash ? u'\\' : u'/') + part.text_;
}

Path Path::Absolute() const {
  const std::u16string drive(Drive());
  if (drive.empty() && !IsAbsolute()) return (CurrentFolder() / *this).Absolute();
  std::vector<std::u16string_view> parts;
  std::u16string_view rest = std::u16string_view(text_).substr(drive.size());
  while (!rest.empty()) {
    const std::size_t end = std::min(rest.find_first_of(kSeparators), rest.size());
    const std::u16string_view part = rest.substr(0, end);
    if (part == u"..") {
      if (!parts.empty()) parts.pop_back();
    } else if (!part.empty() && part != u".") {
      parts.push_back(part);
    }
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  const char16_t separator = drive.empty() ? u'/' : u'\\';
  std::u16string text = drive;
  for (std::u16string_view part : parts) (text += separator) += part;
  if (parts.empty()) text += separator;
  return text;
}

Path Path::RelativeTo(const Path& base) const {
  const bool isFolder = !base.empty() && IsSeparator(base.text_.back());
  const Path from = (isFolder ? base : base.Folder()).Absolute(), to = Absolute();
  if (from.Drive() != to.Drive()) return *this;
  const auto parts = [](const Path& path) {
    std::vector<std::u16string_view> parts;
    std::u16string_view rest = std::u16string_view(path.text_).substr(path.Drive().size());
    while (!rest.empty()) {
      const std::size_t end = std::min(rest.find_first_of(kSeparators), rest.size());
      if (end > 0) parts.push_back(rest.substr(0, end));
      rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return parts;
  };
  const std::vector<std::u16string_view> start = parts(from), goal = parts(to);
  const auto common = std::mismatch(start.begin(), start.end(), goal.begin(), goal.end());
  const std::u16string separator = to.Drive().empty() ? u"/" : u"\\";
  std::u16string text;
  for (auto up = common.first; up != start.end(); ++up) text += u".." + separator;
  if (text.empty() && goal.end() - common.second < 2) text = u"." + separator;
  for (auto down = common.second; down != goal.end(); ++down) {
    text += *down;
    if (down + 1 != goal.end()) text += separator;
  }
  return text;
}

bool operator==(const Path& a, const Path& b) {
  return std::equal(a.text_.begin(), a.text_.end(), b.text_.begin(), b.text_.end(),
                    [](char16_t x, char16_t y) { return x == y || (IsSeparator(x) && IsSeparator(y)); });
}

bool IsFileName(std::u16string_view name) {
  return !name.empty() && name != u"." && name != u".." &&
         std::all_of(name.begin(), name.end(), [](char16_t c) {
           return c >= 0x20 && std::u16string_view(u"\\/:*?\"<>|").find(c) == std::u16string_view::npos;
         });
}

}  // namespace os
