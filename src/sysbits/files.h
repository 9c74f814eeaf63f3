// Files and folders.
#pragma once

#include "os/files.h"
#include "sysbits/error.h"
#include "sysbits/export.h"

// Of a file that is made or emptied. Files are hidden by a name that starts with a dot: other names are
// refused.
enum Vz32FileAttributes : uint32_t { kNormalFile = 0, kReadOnlyFile = 1, kHiddenFile = 2 };

// The file isn't open when this failed. It closes itself.
SYSBITS_EXPORT os::File Vz32FileCreate(const os::Path& name, os::Access access, os::OpenMode mode,
                                       uint32_t attributes = kNormalFile,
                                       os::Share others = os::Share::Nothing, Vz32Error* error = nullptr);
SYSBITS_EXPORT os::File Vz32FileOpen(const os::Path& name, os::Access access, os::OpenMode mode,
                                     uint32_t attributes = kNormalFile, os::Share others = os::Share::Nothing,
                                     Vz32Error* error = nullptr);

// Exactly `count` bytes. The end of the file coming earlier is a failure without a code.
SYSBITS_EXPORT bool Vz32FileRead(os::File& file, void* bytes, std::size_t count, Vz32Error* error = nullptr);
SYSBITS_EXPORT bool Vz32FileWrite(os::File& file, const void* bytes, std::size_t count,
                                  Vz32Error* error = nullptr);
SYSBITS_EXPORT bool Vz32FileSeek(os::File& file, int64_t position, Vz32Error* error = nullptr);
SYSBITS_EXPORT bool Vz32FileSeekEnd(os::File& file, Vz32Error* error = nullptr);
SYSBITS_EXPORT int64_t Vz32FileSize(const os::File& file, Vz32Error* error = nullptr);  // -1: failed
SYSBITS_EXPORT int64_t Vz32FileSize(const os::Path& name, Vz32Error* error = nullptr);

// There is a file, not a folder, of this name. Wildcards in it stand for the first name that fits.
SYSBITS_EXPORT bool Vz32FileFind(const os::Path& name, Vz32Error* error = nullptr);
// Files are hidden by their names here: true for those, a failure for others, which keep their name.
SYSBITS_EXPORT bool Vz32FileHide(const os::Path& name, Vz32Error* error = nullptr);
// Doesn't take the place of another file.
SYSBITS_EXPORT bool Vz32FileMove(const os::Path& from, const os::Path& to, Vz32Error* error = nullptr);

// Wildcards as above; `found` is what has the name.
SYSBITS_EXPORT bool Vz32DirectoryFind(const os::Path& path, os::FileInfo* found, Vz32Error* error = nullptr);
// With all missing parents. A mere name without any folder is refused.
SYSBITS_EXPORT bool Vz32DirectoryCreate(const os::Path& path, Vz32Error* error = nullptr);

// By their texts: the same drive, network share or, without either, both absolute.
SYSBITS_EXPORT bool Vz32DriveIsEqual(const os::Path& a, const os::Path& b);
