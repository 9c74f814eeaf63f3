// What paths and file names may hold, and free space. Names are judged by what any system accepts that files
// are exchanged with.
#pragma once

#include <cstdint>
#include <string>

#include "os/paths.h"
#include "sysbits/export.h"

// Kinds of characters; letters and digits are of the first two.
enum Vz32CharacterClass : uint32_t {
  kLongNameCharacter = 1,
  kShortNameCharacter = 2,
  kWildcard = 4,
  kSeparator = 8,
};

// Whole paths only. `removable` may be null. With a drive letter they aren't valid: there is no such drive.
SYSBITS_EXPORT bool Vz32PathIsValid(const os::Path& path, bool allowRemovable, bool* removable = nullptr);
SYSBITS_EXPORT bool Vz32FilenameIsValid(std::u16string_view name);
// Replaces all that are of none of the classes in `allowed`; returns how many.
SYSBITS_EXPORT int Vz32ReplaceInvalidFilenameCharacters(std::u16string& text, char16_t replacement,
                                                        uint32_t allowed);
SYSBITS_EXPORT bool Vz32IsReservedDeviceName(std::u16string_view name);

// False: unknown or nothing left.
SYSBITS_EXPORT bool Vz32FreeDiskSpace(const os::Path& path, uint64_t* bytes);
SYSBITS_EXPORT bool Vz32FreeDiskSpaceMB(const os::Path& path, uint64_t* megabytes);
