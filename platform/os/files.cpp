/*
 * Gives the program files and folders on Linux, with error numbers, share modes and a read-only
 * flag in the Windows manner. Paths become native names first, and system errors become a Status
 * through Failed or FailedAt. File holds one open handle and announces its use to others.
 * Replacement writes to a temporary file beside the target and renames it at the end, in the order
 * Create, Write, TakePlace. ReplaceFile and CopyFile build on it, and MoveFile turns to CopyFile
 * between file systems.
 */
#include "os/files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <memory>

#include "os/descriptor.h"
#include "os/file_sharing.h"
#include "os/text.h"

namespace os {
namespace {

constexpr std::string_view kWrite = "Can't write";

// What Linux opens for a path, or why it can't.
Status NativeName(std::string_view action, const Path& path, std::string* name) {
  *name = path.Native();
  if (!name->empty()) return {};
  const std::string shown = std::string(action) + " '" + ToUtf8(path.text()) + "': ";
  if (path.empty()) return {ERROR_PATH_NOT_FOUND, FromUtf8(shown + "The name is empty")};
  return {ERROR_INVALID_DRIVE, FromUtf8(shown + "There are no drive letters here")};
}

// As Failed, but a missing folder on the way has a number of its own.
Status FailedAt(std::string_view action, const Path& path, int error) {
  Status status = Failed(action, ToUtf8(path.text()), error);
  // FolderExists makes system calls of its own, so the error comes in as a value and isn't read
  // from errno here. With /a there but not /a/b, opening /a/b/c gives ERROR_PATH_NOT_FOUND and
  // keeps the message of ENOENT.
  if (error == ENOENT && !path.Folder().empty() && !FolderExists(path.Folder())) {
    return {ERROR_PATH_NOT_FOUND, status.message()};
  }
  return status;
}

// Read-only means that nobody has the right to write: 0444 is, 0644 isn't. Whether this user may
// write is another question.
bool IsReadOnly(const struct stat& info) { return (info.st_mode & 0222) == 0; }

// Fails with EEXIST when the target is there, also where the file system can't promise that itself.
bool RenameNew(const std::string& from, const std::string& to) {
  if (::renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
  // EINVAL is the answer of a file system that doesn't know RENAME_NOREPLACE. Other errors, EEXIST
  // among them, go to the caller as they are.
  if (errno != EINVAL) return false;
  struct stat info {};
  // lstat doesn't follow links, so a link to nowhere counts as a taken name too.
  if (::lstat(to.c_str(), &info) == 0) {
    errno = EEXIST;
    return false;
  }
  return ::rename(from.c_str(), to.c_str()) == 0;
}

struct CloseFolder {
  void operator()(DIR* folder) const { ::closedir(folder); }
};

FileTime TimeOf(const struct statx_timestamp& time) {
  using namespace std::chrono;
  return FileTime(duration_cast<FileTime::duration>(seconds(time.tv_sec) + nanoseconds(time.tv_nsec)));
}

// A relative name is looked up in the open folder given, or in the current one for AT_FDCWD. Links
// are followed first, so size and times are those of the target.
bool ReadInfo(int folder, const char* name, FileInfo* info) {
  struct statx found {};
  constexpr unsigned kWanted = STATX_BASIC_STATS | STATX_BTIME;
  if (::statx(folder, name, 0, kWanted, &found) != 0 &&
      ::statx(folder, name, AT_SYMLINK_NOFOLLOW, kWanted, &found) !=
          0) {  // a link to nowhere is still a name
    return false;
  }
  info->size = found.stx_size;
  info->folder = S_ISDIR(found.stx_mode);
  info->readOnly = (found.stx_mode & 0222) == 0;
  info->written = TimeOf(found.stx_mtime);
  info->read = TimeOf(found.stx_atime);
  // Not every file system records when a file was made. The mask tells, and without it the field
  // keeps its former value.
  if (found.stx_mask & STATX_BTIME) info->created = TimeOf(found.stx_btime);
  return true;
}

Path EnvironmentFolder(const char* variable, std::u16string_view belowHome) {
  // A relative folder in the variable is ignored, as the XDG rules want it. With neither variable
  // set, ".local/share" ends up below the root.
  if (const char* folder = std::getenv(variable); folder && *folder == '/') return Path::FromNative(folder);
  const char* home = std::getenv("HOME");
  return Path::FromNative(home && *home ? home : "/") / belowHome;
}

}  // namespace

// ---- open files

File& File::operator=(File&& other) noexcept {
  if (this != &other) {
    Close();
    // The other object is left with -1, so only one of the two closes the handle.
    handle_ = std::exchange(other.handle_, -1);
    path_ = std::move(other.path_);
  }
  return *this;
}

void File::Close() {
  // The handle is forgotten before it is closed, so a second Close does nothing. CloseFile, unlike
  // a plain close, spares locks that the process holds on the content.
  if (handle_ >= 0) CloseFile(std::exchange(handle_, -1));
}

// The work is done on a local File that is moved here at the very end. After a failure this object
// is closed, whatever it held before.
Status File::Open(const Path& path, Access access, OpenMode mode, Share others) {
  constexpr std::string_view kAction = "Can't open";
  Close();
  std::string name;
  if (Status status = NativeName(kAction, path, &name); !status.ok()) return status;
  // CreateAlways empties the file, which needs a descriptor open for writing even if the caller
  // only asked to read.
  const bool writes = access == Access::ReadWrite || mode == OpenMode::CreateAlways;
  int flags = O_CLOEXEC | (writes ? O_RDWR : O_RDONLY);
  if (mode != OpenMode::Existing) flags |= O_CREAT;
  if (mode == OpenMode::CreateNew) flags |= O_EXCL;
  File file;
  file.handle_ = ::open(name.c_str(), flags, 0666);
  if (file.handle_ < 0) return FailedAt(kAction, path, errno);
  struct stat info {};
  if (::fstat(file.handle_, &info) != 0) return FailedAt(kAction, path, errno);
  // Linux opens a folder for reading without complaint, and root may write to files that lack
  // write permission. Both are refused here.
  if (S_ISDIR(info.st_mode) || (writes && IsReadOnly(info))) return FailedAt(kAction, path, EACCES);
  if (!AnnounceUse(file.handle_, writes, others)) return FailedAt(kAction, path, EBUSY);
  // Emptied only now: somebody else may have held it.
  if (mode == OpenMode::CreateAlways && S_ISREG(info.st_mode) && ::ftruncate(file.handle_, 0) != 0) {
    return FailedAt(kAction, path, errno);
  }
  file.path_ = path;
  *this = std::move(file);
  return {};
}

Status File::Read(std::span<uint8_t> bytes, std::size_t* read) {
  *read = 0;
  // One read may bring less than was asked for, so it goes on until the buffer is full or the file
  // ends. Success with fewer bytes than room therefore means the end, which ReadFile and CopyFile
  // rely on.
  while (*read < bytes.size()) {
    const ssize_t got = ::read(handle_, bytes.data() + *read, bytes.size() - *read);
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) return Failed("Can't read", ToUtf8(path_.text()), errno);
    if (got == 0) break;
    *read += static_cast<std::size_t>(got);
  }
  return {};
}

Status File::Write(std::span<const uint8_t> bytes) {
  if (WriteAll(handle_, {reinterpret_cast<const char*>(bytes.data()), bytes.size()})) return {};
  return Failed("Can't write", ToUtf8(path_.text()), errno);
}

Status File::Seek(uint64_t position) {
  if (::lseek(handle_, static_cast<off_t>(position), SEEK_SET) >= 0) return {};
  return Failed("Can't go to a place in", ToUtf8(path_.text()), errno);
}

// A failure gives 0 as well, so it can't be told from the start of the file.
uint64_t File::Position() const {
  const off_t position = ::lseek(handle_, 0, SEEK_CUR);
  return position < 0 ? 0 : static_cast<uint64_t>(position);
}

uint64_t File::Size() const {
  struct stat info {};
  return ::fstat(handle_, &info) == 0 ? static_cast<uint64_t>(info.st_size) : 0;
}

// A larger size lengthens the file with zeros. The position for reading and writing stays where it
// was.
Status File::Truncate(uint64_t size) {
  if (::ftruncate(handle_, static_cast<off_t>(size)) == 0) return {};
  return Failed("Can't set the length of", ToUtf8(path_.text()), errno);
}

Status File::Flush() {
  // Waits for the content and for what is needed to read it back, such as the length, but not for
  // the times.
  if (::fdatasync(handle_) == 0) return {};
  return Failed("Can't write", ToUtf8(path_.text()), errno);
}

// ---- replacements

Status Replacement::Create(const Path& path) {
  // A replacement begun earlier with this object is dropped, along with its temporary file.
  Discard();
  path_ = path;
  if (Status status = NativeName(kWrite, path, &target_); !status.ok()) return status;
  // Resolving links makes the rename hit the file behind a link and not the link itself. For a
  // file that doesn't exist yet realpath fails, and the name stays as given.
  if (const std::unique_ptr<char, decltype(&std::free)> real(::realpath(target_.c_str(), nullptr),
                                                             &std::free);
      real) {
    target_ = real.get();  // a link stays one
  }
  struct stat info {};
  const bool exists = ::stat(target_.c_str(), &info) == 0;
  if (exists && (!S_ISREG(info.st_mode) || IsReadOnly(info))) return FailedAt(kWrite, path, EACCES);
  // The temporary file is in the target's folder because a rename can't cross file systems.
  // mkostemp puts a free name in place of the six X.
  std::string name = target_ + ".XXXXXX";
  handle_ = ::mkostemp(name.data(), O_CLOEXEC);
  if (handle_ < 0) return FailedAt(kWrite, path, errno);
  // Kept only once the file exists, so Discard never removes a name that wasn't made here.
  name_ = name;
  // The mask can be read only by setting it, so it is put back at once. mkostemp gives rights to
  // the owner alone, and the file needs the usual ones: a mask of 022 makes a new file 0644, while
  // an existing target passes on its own.
  const mode_t mask = ::umask(022);
  ::umask(mask);
  // Memory cards and the like keep no rights, which is no reason to refuse them.
  (void)!::fchmod(handle_, exists ? info.st_mode & 0777 : 0666 & ~mask);
  return {};
}

Status Replacement::Write(std::string_view bytes) {
  return WriteAll(handle_, bytes) ? Status() : FailedAt(kWrite, path_, errno);
}

Status Replacement::TakePlace(bool replace) {
  // The content goes to the disk before the name changes, so that a crash can't leave the new name
  // on unwritten data. After a failure name_ is still set and Discard can remove the file.
  if (::fdatasync(handle_) != 0 ||
      !(replace ? ::rename(name_.c_str(), target_.c_str()) == 0 : RenameNew(name_, target_))) {
    return FailedAt(kWrite, path_, errno);
  }
  // The temporary name is gone after the rename. Clearing it makes Discard close the handle
  // without deleting anything.
  name_.clear();
  Discard();
  return {};
}

void Replacement::Discard() {
  if (handle_ >= 0) ::close(std::exchange(handle_, -1));
  if (!name_.empty()) ::unlink(name_.c_str());
  name_.clear();
}

// ---- whole files

Status ReadFile(const Path& path, std::string* bytes) {
  bytes->clear();
  File file;
  if (Status status = file.Open(path, Access::Read); !status.ok()) return status;
  // Files without a length of their own, as in /proc, are read to their end as well.
  std::size_t read = 0;
  // One byte more than the size lets a single short read prove the end: for 100 bytes it asks for
  // 101, gets 100 and stops. A file that claims to be empty starts with 1 byte, and its buffer
  // then grows to 2, 4, 8 and so on.
  for (std::size_t room = file.Size() + 1;; room = bytes->size()) {
    const std::size_t start = bytes->size();
    bytes->resize(start + room);
    Status status = file.Read({reinterpret_cast<uint8_t*>(bytes->data()) + start, room}, &read);
    // Cuts off the room that wasn't filled. After an error the bytes read so far remain.
    bytes->resize(start + read);
    if (!status.ok() || read < room) return status;
  }
}

// Writes straight into the file from its start. OpenMode::Existing doesn't empty it, so 3 bytes
// over an old 10 leave the last 7 in place.
Status WriteFile(const Path& path, std::string_view bytes, OpenMode mode) {
  File file;
  if (Status status = file.Open(path, Access::ReadWrite, mode); !status.ok()) return status;
  return file.Write({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

// The old content stays until the new one is complete, because the target is touched only by the
// rename in TakePlace.
Status ReplaceFile(const Path& path, std::string_view bytes) {
  Replacement replacement;
  if (Status status = replacement.Create(path); !status.ok()) return status;
  if (Status status = replacement.Write(bytes); !status.ok()) return status;
  return replacement.TakePlace();
}

// Expects plain line feeds. A text that has CR LF already would get a second CR. The extra
// sixteenth is a guess at the number of lines and only saves reallocations.
std::string ToCrLf(std::string_view text) {
  std::string converted;
  converted.reserve(text.size() + text.size() / 16);
  for (char c : text) {
    if (c == '\n') converted += '\r';
    converted += c;
  }
  return converted;
}

std::string FromCrLf(std::string_view text) {
  std::string converted;
  converted.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    // Only a CR right before a LF is dropped. A single one, also at the very end, is kept.
    if (text[i] == '\r' && i + 1 < text.size() && text[i + 1] == '\n') continue;
    converted += text[i];
  }
  return converted;
}

// ---- names and attributes

Status GetFileInfo(const Path& path, FileInfo* info) {
  constexpr std::string_view kAction = "Can't find";
  std::string name;
  if (Status status = NativeName(kAction, path, &name); !status.ok()) return status;
  *info = {};
  info->path = path;
  info->hidden = path.Name().starts_with(u'.');
  return ReadInfo(AT_FDCWD, name.c_str(), info) ? Status() : FailedAt(kAction, path, errno);
}

// Whatever isn't a folder counts, devices too. Links are followed, so a link to nowhere doesn't
// exist here, although GetFileInfo finds it.
bool FileExists(const Path& path) {
  struct stat info {};
  const std::string name = path.Native();
  return !name.empty() && ::stat(name.c_str(), &info) == 0 && !S_ISDIR(info.st_mode);
}

bool FolderExists(const Path& path) {
  struct stat info {};
  const std::string name = path.Native();
  return !name.empty() && ::stat(name.c_str(), &info) == 0 && S_ISDIR(info.st_mode);
}

Status SetReadOnly(const Path& path, bool readOnly) {
  constexpr std::string_view kAction = "Can't change the attributes of";
  std::string name;
  if (Status status = NativeName(kAction, path, &name); !status.ok()) return status;
  struct stat info {};
  if (::stat(name.c_str(), &info) != 0) return FailedAt(kAction, path, errno);
  // Taking the flag off gives the right to write back to the owner only: 0664 becomes 0444 and
  // then 0644.
  const mode_t mode = readOnly ? info.st_mode & 0555u : (info.st_mode & 0777u) | 0200u;
  return ::chmod(name.c_str(), mode) == 0 ? Status() : FailedAt(kAction, path, errno);
}

Status SetWriteTime(const Path& path, FileTime time) {
  constexpr std::string_view kAction = "Can't change the time of";
  std::string name;
  if (Status status = NativeName(kAction, path, &name); !status.ok()) return status;
  using namespace std::chrono;
  // The nanoseconds must not be negative, so the seconds are rounded down. A quarter second before
  // 1970 becomes -1 second and 750000000 nanoseconds. UTIME_OMIT leaves the time of the last
  // access alone.
  const auto whole = floor<seconds>(time);
  const timespec times[2] = {
      {0, UTIME_OMIT}, {whole.time_since_epoch().count(), duration_cast<nanoseconds>(time - whole).count()}};
  return ::utimensat(AT_FDCWD, name.c_str(), times, 0) == 0 ? Status() : FailedAt(kAction, path, errno);
}

Status ListFolder(const Path& folder, std::vector<FileInfo>* entries) {
  constexpr std::string_view kAction = "Can't list the folder";
  entries->clear();
  std::string name;
  if (Status status = NativeName(kAction, folder, &name); !status.ok()) return status;
  const std::unique_ptr<DIR, CloseFolder> listing(::opendir(name.c_str()));
  if (!listing) return FailedAt(kAction, folder, errno);
  for (;;) {
    // readdir returns null both at the end and on an error. Only an errno cleared beforehand tells
    // them apart.
    errno = 0;
    const dirent* entry = ::readdir(listing.get());
    if (!entry) return errno == 0 ? Status() : FailedAt(kAction, folder, errno);
    const std::string_view found = entry->d_name;
    if (found == "." || found == "..") continue;
    FileInfo info;
    if (!ReadInfo(::dirfd(listing.get()), entry->d_name, &info)) continue;  // gone meanwhile
    info.path = folder / Path::FromNative(found);
    info.hidden = found.starts_with('.');
    entries->push_back(std::move(info));
  }
}

Status CreateFolder(const Path& path) {
  constexpr std::string_view kAction = "Can't create the folder";
  std::string name;
  if (Status status = NativeName(kAction, path, &name); !status.ok()) return status;
  if (::mkdir(name.c_str(), 0777) == 0) return {};
  // Saved first, since building the message may change errno.
  const int error = errno;
  Status status = Failed(kAction, ToUtf8(path.text()), error);
  if (error == EEXIST) return {ERROR_ALREADY_EXISTS, status.message()};
  if (error == ENOENT) return {ERROR_PATH_NOT_FOUND, status.message()};
  return status;
}

Status CreateFolders(const Path& path) {
  if (FolderExists(path)) return {};
  Status status = CreateFolder(path);
  // Tries the last folder first and climbs only when one above it is missing. With just /a there,
  // /a/b/c fails, /a/b is made by the inner call, and /a/b/c is tried again. A folder that is its
  // own parent ends the climb.
  if (status.code() == ERROR_PATH_NOT_FOUND && !path.Folder().empty() && path.Folder() != path) {
    status = CreateFolders(path.Folder());
    if (status.ok()) status = CreateFolder(path);
  }
  // Another program may have made the folder in the meantime, which is as good.
  return status.code() == ERROR_ALREADY_EXISTS && FolderExists(path) ? Status() : status;
}

Status DeleteFile(const Path& path) {
  constexpr std::string_view kAction = "Can't delete";
  std::string name;
  if (Status status = NativeName(kAction, path, &name); !status.ok()) return status;
  struct stat info {};
  // lstat looks at a link itself, so the link is deleted and not its target.
  if (::lstat(name.c_str(), &info) != 0) return FailedAt(kAction, path, errno);
  // unlink asks for rights on the folder, not on the file, and would delete a read-only file. The
  // flag has to be checked here.
  if (S_ISDIR(info.st_mode) || IsReadOnly(info)) return FailedAt(kAction, path, EACCES);
  return ::unlink(name.c_str()) == 0 ? Status() : FailedAt(kAction, path, errno);
}

Status DeleteFolderTree(const Path& path) {
  constexpr std::string_view kAction = "Can't delete the folder";
  std::string name;
  if (Status status = NativeName(kAction, path, &name); !status.ok()) return status;
  // remove_all takes a missing folder for success, so that case is reported beforehand.
  if (!FolderExists(path)) return FailedAt(kAction, path, ENOENT);
  std::error_code error;
  std::filesystem::remove_all(name, error);
  return error ? FailedAt(kAction, path, error.value()) : Status();
}

Status CopyFile(const Path& from, const Path& to, bool replace) {
  File source;
  if (Status status = source.Open(from, Access::Read); !status.ok()) return status;
  // Spares copying a large file in vain. TakePlace checks again, as the target may appear during
  // the copy.
  if (!replace && (FileExists(to) || FolderExists(to))) return FailedAt(kWrite, to, EEXIST);
  Replacement copy;
  if (Status status = copy.Create(to); !status.ok()) return status;
  std::vector<uint8_t> buffer(1 << 16);
  // A full buffer means that more may follow. A source of exactly 65536 bytes takes a second round
  // that reads and writes nothing.
  for (std::size_t read = buffer.size(); read == buffer.size();) {
    if (Status status = source.Read(buffer, &read); !status.ok()) return status;
    if (Status status = copy.Write({reinterpret_cast<const char*>(buffer.data()), read}); !status.ok())
      return status;
  }
  FileInfo info;
  if (Status status = GetFileInfo(from, &info); !status.ok()) return status;
  if (Status status = copy.TakePlace(replace); !status.ok()) return status;
  (void)SetWriteTime(to, info.written);  // as far as the file system keeps them
  if (info.readOnly) (void)SetReadOnly(to, true);
  return {};
}

Status MoveFile(const Path& from, const Path& to, bool replace) {
  constexpr std::string_view kAction = "Can't move";
  std::string source, target;
  if (Status status = NativeName(kAction, from, &source); !status.ok()) return status;
  if (Status status = NativeName(kAction, to, &target); !status.ok()) return status;
  if (replace ? ::rename(source.c_str(), target.c_str()) == 0 : RenameNew(source, target)) return {};
  const int error = errno;
  // The file in the way is the target, so the message names that one and not the source.
  if (error == EEXIST) return {ERROR_ALREADY_EXISTS, FailedAt("Can't replace", to, error).message()};
  // EXDEV means that the two names are on different file systems, where only copying helps.
  // CopyFile can't take folders, so for them the error stands.
  if (error != EXDEV || FolderExists(from)) return FailedAt(kAction, from, error);
  if (Status status = CopyFile(from, to, replace); !status.ok()) return status;
  // If the source can't be removed, the move fails but the finished copy stays.
  return ::unlink(source.c_str()) == 0 ? Status() : FailedAt(kAction, from, errno);
}

// Climbs to the nearest folder that is there: /a/b/c gives /a when only that exists. It stops at a
// folder that is its own parent.
Path ExistingFolder(const Path& path) {
  Path folder = path.Absolute();
  while (!folder.empty() && !FolderExists(folder) && !(folder.Folder() == folder)) folder = folder.Folder();
  return folder;
}

std::optional<uint64_t> FreeSpace(const Path& folder) {
  struct statvfs info {};
  const std::string name = folder.Native();
  if (name.empty() || ::statvfs(name.c_str(), &info) != 0) return std::nullopt;
  // Counts the blocks open to ordinary users, without those kept for root. 1000 blocks of 4096
  // bytes give 4096000, and the 64-bit type keeps large disks from overflowing.
  return uint64_t{info.f_bavail} * info.f_frsize;
}

// ---- special places

Path CurrentFolder() {
  std::error_code error;
  return Path::FromNative(std::filesystem::current_path(error).native());
}

Status SetCurrentFolder(const Path& folder) {
  constexpr std::string_view kAction = "Can't change to the folder";
  std::string name;
  if (Status status = NativeName(kAction, folder, &name); !status.ok()) return status;
  if (::chdir(name.c_str()) == 0) return {};
  const int error = errno;
  return Failed(kAction, ToUtf8(folder.text()), error);
}

// Made anew when it is gone: systems clear such places while programs run for weeks.
Path TemporaryFolder() {
  const char* wanted = std::getenv("TMPDIR");
  // A relative TMPDIR would mean another place after each change of the current folder, so it is
  // ignored.
  const std::string base = wanted && *wanted == '/' ? wanted : "/tmp";
  const std::string name = base + "/benchwise-" + std::to_string(::getuid());
  ::mkdir(name.c_str(), 0700);
  // Somebody else may have been here first, with a folder or a link of his own.
  struct stat info {};
  if (::lstat(name.c_str(), &info) == 0 && S_ISDIR(info.st_mode) && info.st_uid == ::getuid() &&
      (info.st_mode & 0077) == 0)
    return Path::FromNative(name);
  // Made once per process, so later calls that come this far get the same folder. If even that
  // fails, the shared base has to do.
  static const std::string own = [&] {
    std::string made = name + "-XXXXXX";
    return ::mkdtemp(made.data()) ? made : base;
  }();
  return Path::FromNative(own);
}

Status CreateTemporaryFile(std::u16string_view prefix, Path* path, const Path& folder) {
  const Path place = folder.empty() ? TemporaryFolder() : folder;
  std::string name = (place / (std::u16string(prefix) + u"XXXXXX")).Native();
  // Creating the file claims the name. It stays behind empty after the close, and the caller has
  // to delete it.
  const int handle = ::mkostemp(name.data(), O_CLOEXEC);
  if (handle < 0) return Failed("Can't create the temporary file", name, errno);
  ::close(handle);
  *path = Path::FromNative(name);
  return {};
}

Path UserDataFolder() { return EnvironmentFolder("XDG_DATA_HOME", u".local/share"); }

}  // namespace os
