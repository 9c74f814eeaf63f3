#include "geodb/core/file_locks.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

namespace geodb {
namespace {

// Locks of the open file, not of the process: closing another descriptor doesn't drop them.
bool Lock(int file, short type, int64_t start, int64_t length) {
  struct flock lock {};
  lock.l_type = type;
  lock.l_whence = SEEK_SET;
  lock.l_start = start;
  lock.l_len = length;
  return fcntl(file, F_OFD_SETLK, &lock) == 0;
}

// By another opened file, in this process, too.
bool IsLocked(int file, int64_t byte) {
  struct flock lock {};
  lock.l_type = F_WRLCK;
  lock.l_whence = SEEK_SET;
  lock.l_start = byte;
  lock.l_len = 1;
  return fcntl(file, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}

constexpr int64_t kPresence = int64_t{1} << 40;  // held by everybody who has the file open

// Only the owner can, and the superuser; whoever comes later has no need to.
void TakeRightsOf(const std::string& workspace, int file) {
  struct stat status {};
  if (stat(workspace.c_str(), &status) != 0) return;
  (void)!fchown(file, status.st_uid, status.st_gid);
  (void)!fchmod(file, status.st_mode & 0666);
}

// Of the file, whatever its name; 0: there is none.
uint64_t NumberOf(const std::string& file) {
  struct stat status {};
  return stat(file.c_str(), &status) == 0 ? status.st_ino : 0;
}

}  // namespace

FileLocks::~FileLocks() {
  if (file_ < 0) return;
  if (Lock(file_, F_WRLCK, 0, 0) && IsNamed(file_)) unlink(path_.c_str());
  close(file_);
}

bool FileLocks::IsNamed(int file) const {
  struct stat opened {
  }, named{};
  return fstat(file, &opened) == 0 && stat(path_.c_str(), &named) == 0 && opened.st_ino == named.st_ino &&
         opened.st_dev == named.st_dev;
}

bool FileLocks::Open() {
  for (int attempt = 0; file_ < 0; ++attempt) {
    if (attempt > 0) usleep(1000);
    if (attempt > 100) return false;  // a file system without locks
    const int file = open(path_.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    if (file < 0) return false;
    // The file may have been removed between these two calls; then another one takes its place.
    if (Lock(file, F_RDLCK, kPresence, 1) && IsNamed(file)) {
      TakeRightsOf(workspace_, file);
      const uint64_t number = NumberOf(workspace_);
      (void)!pwrite(file, &number, sizeof number, 0);
      file_ = file;
    } else {
      close(file);
    }
  }
  return true;
}

bool FileLocks::OthersHold(int64_t byte) { return Open() && IsLocked(file_, byte); }

// Beside the file itself, not beside a link to it, as its log.
std::string FileLocks::FileOf(const std::string& workspace) {
  std::error_code missing;
  const std::filesystem::path file = std::filesystem::canonical(workspace, missing);
  return (missing ? workspace : file.string()) + "-locks";
}

bool FileLocks::AreInUse(const std::string& workspace) {
  const int file = open(FileOf(workspace).c_str(), O_RDWR | O_CLOEXEC);
  if (file < 0) return false;
  const bool used = IsLocked(file, kPresence);
  close(file);
  return used;
}

bool FileLocks::AreOfAnother(const std::string& workspace) {
  const int file = open(FileOf(workspace).c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return false;
  uint64_t number = 0;
  const bool told = pread(file, &number, sizeof number, 0) == sizeof number;
  close(file);
  return told && number != NumberOf(workspace);
}

bool FileLocks::Change(int64_t byte, Mode mode) {
  if (Held(byte) == mode) return true;
  if (!Open()) return mode != kExclusive;  // a folder that can't be written: nobody changes anything here
  if (!Lock(file_, mode == kNone ? F_UNLCK : mode == kShared ? F_RDLCK : F_WRLCK, byte, 1)) return false;
  held_[byte] = mode;
  return true;
}

FileLocks::Mode FileLocks::Held(int64_t byte) const {
  const auto found = held_.find(byte);
  return found == held_.end() ? kNone : found->second;
}

}  // namespace geodb
