// Files and folders. Error numbers are those of Win32: 2 missing, 3
// missing folder, 80 file exists, 183 folder exists.
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "os/export.h"
#include "os/paths.h"
#include "os/status.h"

namespace os {

using FileTime = std::chrono::system_clock::time_point;  // UTC

enum class Access { Read, ReadWrite };
enum class OpenMode { Existing, CreateNew, CreateAlways, OpenOrCreate };
enum class Share { Nothing = 0, Read = 1, Write = 2, ReadWrite = 3 };  // what others may do meanwhile

// An open file, closed at its end of life. Opening one that is open already fails with
// ERROR_SHARING_VIOLATION when one of the two wants what the other doesn't share. Unless told otherwise,
// that is so when either writes.
class OS_EXPORT File {
 public:
  File() = default;
  File(File&& other) noexcept : handle_(std::exchange(other.handle_, -1)), path_(std::move(other.path_)) {}
  File& operator=(File&& other) noexcept;
  ~File() { Close(); }

  Status Open(const Path& path, Access access, OpenMode mode = OpenMode::Existing,
              Share others = Share::Read);
  void Close();
  bool is_open() const { return handle_ >= 0; }

  Status Read(std::span<uint8_t> bytes, std::size_t* read);  // fewer bytes than asked: end of file
  Status Write(std::span<const uint8_t> bytes);              // all or a failure
  Status Seek(uint64_t position);
  uint64_t Position() const;
  uint64_t Size() const;
  Status Truncate(uint64_t size);
  Status Flush();  // onto the disk

 private:
  int handle_ = -1;
  Path path_;
};

// A new file beside `path`, which it replaces when it is complete: readers see the old or the new content,
// never a part. Removed when that doesn't come to pass.
class OS_EXPORT Replacement {
 public:
  Replacement() = default;
  Replacement(const Replacement&) = delete;
  Replacement& operator=(const Replacement&) = delete;
  ~Replacement() { Discard(); }

  Status Create(const Path& path);  // refuses what can't be replaced: folders, devices, read-only files
  Status Write(std::string_view bytes);
  Status TakePlace(bool replace = true);  // false: refuses when there is a file by now
  void Discard();

 private:
  Path path_;
  std::string target_, name_;
  int handle_ = -1;
};

// ---- whole files

OS_EXPORT Status ReadFile(const Path& path, std::string* bytes);
OS_EXPORT Status WriteFile(const Path& path, std::string_view bytes, OpenMode mode = OpenMode::CreateAlways);
OS_EXPORT Status ReplaceFile(const Path& path, std::string_view bytes);  // as a Replacement

// Text mode: lines end with CR LF in the file and with LF here.
OS_EXPORT std::string ToCrLf(std::string_view text);
OS_EXPORT std::string FromCrLf(std::string_view text);

// ---- names and attributes

struct FileInfo {
  Path path;
  uint64_t size = 0;
  bool folder = false;
  bool hidden = false;    // name starts with a dot
  bool readOnly = false;  // nobody may write
  FileTime written, read;
  std::optional<FileTime> created;  // not every file system keeps it
};

OS_EXPORT Status GetFileInfo(const Path& path, FileInfo* info);
OS_EXPORT bool FileExists(const Path& path);    // and is no folder
OS_EXPORT bool FolderExists(const Path& path);  // and is one
OS_EXPORT Status SetReadOnly(const Path& path, bool readOnly);
OS_EXPORT Status SetWriteTime(const Path& path, FileTime time);

// Content of a folder in the file system's order, without "." and "..". No recursion.
OS_EXPORT Status ListFolder(const Path& folder, std::vector<FileInfo>* entries);

OS_EXPORT Status CreateFolder(const Path& path);   // 183 when it exists, 3 without parent
OS_EXPORT Status CreateFolders(const Path& path);  // with parents; an existing folder is fine
OS_EXPORT Status DeleteFile(const Path& path);     // refuses read-only files and folders: 5
OS_EXPORT Status DeleteFolderTree(const Path& path);
// Copies beside the target, then takes its place; the target is untouched when the source can't be read.
OS_EXPORT Status CopyFile(const Path& from, const Path& to, bool replace);
OS_EXPORT Status MoveFile(const Path& from, const Path& to, bool replace);  // also to another file system

// `path` itself or the nearest folder above it that exists: where it would be made.
OS_EXPORT Path ExistingFolder(const Path& path);
OS_EXPORT std::optional<uint64_t> FreeSpace(const Path& folder);  // bytes this user can still write

// ---- special places

OS_EXPORT Path CurrentFolder();
OS_EXPORT Status SetCurrentFolder(const Path& folder);
// Private to the user, made at the first call. Fixed file names are safe here.
OS_EXPORT Path TemporaryFolder();
// New and empty, in the temporary folder unless another is named.
OS_EXPORT Status CreateTemporaryFile(std::u16string_view prefix, Path* path, const Path& folder = {});
// Of the user's data, after the XDG rules ("~/.local/share").
OS_EXPORT Path UserDataFolder();

}  // namespace os
