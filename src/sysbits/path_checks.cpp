#include "sysbits/path_checks.h"

#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <algorithm>

#include "os/files.h"
#include "os/text.h"

namespace {

uint32_t ClassesOf(char16_t character) {
  constexpr std::u16string_view kLongOnly = u"+,;=[] .";
  if (character < 0x20 || std::u16string_view(u"\"<>|").find(character) != std::u16string_view::npos)
    return 0;
  if (character == u'*' || character == u'?') return kWildcard;
  if (character == u'/' || character == u'\\' || character == u':') return kSeparator;
  if (kLongOnly.find(character) != kLongOnly.npos) return kLongNameCharacter;
  return kLongNameCharacter | kShortNameCharacter;
}

bool OnRemovableDrive(const os::Path& folder) {
  struct stat info {};
  if (::stat(folder.Native().c_str(), &info) != 0) return false;
  const std::string device =
      "/sys/dev/block/" + std::to_string(major(info.st_dev)) + ":" + std::to_string(minor(info.st_dev));
  for (const char* place : {"/removable", "/../removable"}) {  // of a whole drive, of a part of one
    std::string told;
    if (os::ReadFile(os::Path::FromNative(device + place), &told).ok()) return told.starts_with('1');
  }
  return false;
}

}  // namespace

bool Vz32PathIsValid(const os::Path& path, bool allowRemovable, bool* removable) {
  if (removable) *removable = false;
  const std::u16string& text = path.text();
  if (!path.IsAbsolute() || !path.Drive().empty()) return false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const uint32_t classes = ClassesOf(text[i]);
    if (classes == 0 || classes == kWildcard || text[i] == u':') return false;
    if (i > 1 && classes == kSeparator && ClassesOf(text[i - 1]) == kSeparator) return false;
  }
  const bool onRemovable = OnRemovableDrive(os::ExistingFolder(path));
  if (removable) *removable = onRemovable;
  return allowRemovable || !onRemovable;
}

bool Vz32FilenameIsValid(std::u16string_view name) {
  return os::IsFileName(name) && name.find_first_not_of(u' ') != name.npos;
}

int Vz32ReplaceInvalidFilenameCharacters(std::u16string& text, char16_t replacement, uint32_t allowed) {
  int count = 0;
  for (char16_t& character : text) {
    if (ClassesOf(character) & allowed) continue;
    character = replacement;
    ++count;
  }
  return count;
}

bool Vz32IsReservedDeviceName(std::u16string_view name) {
  static constexpr std::u16string_view kNames[] = {u"AUX",  u"CON",  u"CLOCK$", u"PRN",  u"NUL",  u"EPT",
                                                   u"COM",  u"COM1", u"COM2",   u"COM3", u"COM4", u"LPT",
                                                   u"LPT1", u"LPT2", u"LPT3",   u"LPT4"};
  return std::any_of(std::begin(kNames), std::end(kNames),
                     [&](std::u16string_view reserved) { return os::EqualNoCase(name, reserved); });
}

bool Vz32FreeDiskSpace(const os::Path& path, uint64_t* bytes) {
  if (path.empty() || !bytes) return false;
  const auto free = os::FreeSpace(os::ExistingFolder(path));
  if (free) *bytes = *free;
  return free.value_or(0) != 0;
}

bool Vz32FreeDiskSpaceMB(const os::Path& path, uint64_t* megabytes) {
  if (!megabytes) return false;
  *megabytes = 0;
  uint64_t bytes = 0;
  if (!Vz32FreeDiskSpace(path, &bytes)) return false;
  *megabytes = bytes >> 20;
  return true;
}
