/*
 * Reads the version file beside a library into a map of names and values and answers questions
 * from it. Open fills the map and then sets `module_`, which also serves as the mark for being
 * open; Close empties both. The fixed versions are parsed from the texts on each call, and the
 * help file is looked up on disk each time.
 */
#include "sysbits/version_info.h"

#include "os/files.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "os/text.h"
#include "sysbits/system.h"

namespace {

constexpr int IDS_NOT_AVAILABLE = 1;

std::optional<Vz32FixedFileInfo::Version> ParseVersion(std::u16string_view text) {
  Vz32FixedFileInfo::Version version{};
  for (uint16_t& number : version) {
    const std::size_t end = std::min(text.find(u'.'), text.size());
    const auto read = os::ParseInteger(text.substr(0, end));
    if (!read || *read < 0 || *read > UINT16_MAX) return {};
    number = static_cast<uint16_t>(*read);
    // Behind the last number there is no dot; without the limit this would cut more than there is.
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return version;
}

std::u16string TextOf(const Vz32FixedFileInfo::Version& version) {
  std::string text;
  for (const uint16_t number : version) text += (text.empty() ? "" : ",") + std::to_string(number);
  return os::FromUtf8(text);
}

}  // namespace

std::u16string CVz32FileVersionInfo::NotAvailable() {
  const os::Resources* module = Vz32GetResourceHandle();
  // A caller's module may lack this text, which then comes back empty and is replaced by the
  // library's own.
  const std::u16string_view text = module ? module->String(IDS_NOT_AVAILABLE) : std::u16string_view();
  return std::u16string(text.empty() ? os::Text(IDS_NOT_AVAILABLE) : text);
}

bool CVz32FileVersionInfo::Open(const os::Path& module) {
  std::string bytes;
  // An open object is refused before anything is read, so its values stay as they are.
  if (!module_.empty() || module.empty() || !os::ReadFile(module.WithExtension(u".version"), &bytes).ok()) {
    return false;
  }
  // Line ends are unified first, or values from a file with CR LF would end in a CR.
  const std::u16string text = os::FromUtf8(os::FromCrLf(bytes));
  for (std::size_t start = 0; start < text.size();) {
    const std::size_t end = std::min(text.find(u'\n', start), text.size());
    const std::u16string_view line = std::u16string_view(text).substr(start, end - start);
    // Only the first sign splits, so a value may hold further ones. Lines without a sign are
    // skipped, and the last of several equal names wins.
    if (const std::size_t sign = line.find(u'='); sign != line.npos) {
      values_[std::u16string(line.substr(0, sign))] = line.substr(sign + 1);
    }
    // Without a line break at the end this goes past the size, which ends the loop.
    start = end + 1;
  }
  module_ = module;
  return true;
}

void CVz32FileVersionInfo::Close() {
  module_ = {};
  values_.clear();
}

std::u16string CVz32FileVersionInfo::QueryValue(std::u16string_view name) const {
  if (module_.empty() || name.empty()) return NotAvailable();
  const auto found = values_.find(name);
  return found == values_.end() ? std::u16string() : found->second;
}

bool CVz32FileVersionInfo::GetFixedInfo(Vz32FixedFileInfo* info) const {
  if (module_.empty()) return false;
  const auto file = ParseVersion(GetFileVersion()), product = ParseVersion(GetProductVersion());
  // `info` is written only if both versions are valid. So a bad product version also makes
  // GetFixedFileVersion answer NotAvailable.
  if (file && product) *info = {*file, *product};
  return file && product;
}

std::u16string CVz32FileVersionInfo::GetFixedFileVersion() const {
  Vz32FixedFileInfo info;
  return GetFixedInfo(&info) ? TextOf(info.fileVersion) : NotAvailable();
}

std::u16string CVz32FileVersionInfo::GetFixedProductVersion() const {
  Vz32FixedFileInfo info;
  return GetFixedInfo(&info) ? TextOf(info.productVersion) : NotAvailable();
}

os::Path CVz32FileVersionInfo::GetFullPath(std::u16string_view file) const {
  // Only the name is taken from the value, and any folder in it is dropped. For "tool.so", "X"
  // becomes "X.so" in the same folder.
  const os::Path path = module_.Folder() / os::Path(file).Name();
  return path.Extension().empty() ? path.WithExtension(module_.Extension()) : path;
}

std::optional<os::Path> CVz32FileVersionInfo::GetValidFileName(std::u16string_view value) const {
  // `value` is the name of an entry, such as "InternalName", and not a file.
  const auto named = values_.find(value);
  if (named == values_.end() || named->second.empty()) return {};
  const os::Path file = GetFullPath(named->second);
  return os::FileExists(file) ? std::optional(file) : std::nullopt;
}

std::optional<os::Path> CVz32FileVersionInfo::GetHelpFileName() const {
  if (module_.empty()) return {};
  auto named = GetValidFileName(u"HelpFileName");
  if (!named) named = GetValidFileName(u"InternalName");
  // The file found only lends its name: its extension is replaced, and the help file has to exist
  // itself. With neither entry usable, "tool.so" leads to "tool.hlp".
  const os::Path help = named.value_or(module_).WithExtension(u".hlp");
  return os::FileExists(help) ? std::optional(help) : std::nullopt;
}
