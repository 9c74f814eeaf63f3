#include "sysbits/version_info.h"

#include "os/files.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "os/text.h"

namespace {

constexpr int IDS_NOT_AVAILABLE = 1;

std::u16string NotAvailable() { return std::u16string(os::ModuleResources().String(IDS_NOT_AVAILABLE)); }

}  // namespace

bool CVz32FileVersionInfo::Open(const os::Path& module) {
  std::string bytes;
  if (!module_.empty() || module.empty() || !os::ReadFile(module.WithExtension(u".version"), &bytes).ok()) {
    return false;
  }
  const std::u16string text = os::FromUtf8(os::FromCrLf(bytes));
  for (std::size_t start = 0; start < text.size();) {
    const std::size_t end = std::min(text.find(u'\n', start), text.size());
    const std::u16string_view line = std::u16string_view(text).substr(start, end - start);
    if (const std::size_t sign = line.find(u'='); sign != line.npos) {
      values_[std::u16string(line.substr(0, sign))] = line.substr(sign + 1);
    }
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

std::optional<CVz32FileVersionInfo::Version> CVz32FileVersionInfo::GetFixedVersion(
    std::u16string_view name) const {
  const auto found = values_.find(name);
  if (found == values_.end()) return {};
  Version version{};
  std::u16string_view rest = found->second;
  for (uint16_t& number : version) {
    const std::size_t end = std::min(rest.find(u'.'), rest.size());
    const auto read = os::ParseInteger(rest.substr(0, end));
    if (!read || *read < 0 || *read > UINT16_MAX) return {};
    number = static_cast<uint16_t>(*read);
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return version;
}

std::u16string CVz32FileVersionInfo::FixedText(std::u16string_view name) const {
  const auto version = GetFixedVersion(name);
  if (!version) return NotAvailable();
  std::string text;
  for (const uint16_t number : *version) text += (text.empty() ? "" : ",") + std::to_string(number);
  return os::FromUtf8(text);
}

std::optional<os::Path> CVz32FileVersionInfo::FileBeside(std::u16string_view name) const {
  const auto found = values_.find(name);
  if (found == values_.end() || found->second.empty()) return {};
  os::Path file = module_.Folder() / os::Path(found->second).Name();
  if (file.Extension().empty()) file = file.WithExtension(module_.Extension());
  return os::FileExists(file) ? std::optional(file) : std::nullopt;
}

std::optional<os::Path> CVz32FileVersionInfo::GetHelpFileName() const {
  if (module_.empty()) return {};
  auto named = FileBeside(u"HelpFileName");
  if (!named) named = FileBeside(u"InternalName");
  const os::Path help = named.value_or(module_).WithExtension(u".hlp");
  return os::FileExists(help) ? std::optional(help) : std::nullopt;
}
