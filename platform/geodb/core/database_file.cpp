#include "geodb/core/database_file.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstddef>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <iterator>
#include <memory>
#include <optional>

#include "geodb/core/file_locks.h"
#include "geodb/core/sqlite.h"
#include "geodb/core/value.h"

namespace geodb {
namespace {

uint32_t BigEndian(const unsigned char* bytes) {
  return uint32_t{bytes[0]} << 24 | uint32_t{bytes[1]} << 16 | uint32_t{bytes[2]} << 8 | bytes[3];
}

bool Exists(const std::string& path) { return access(path.c_str(), F_OK) == 0; }

// A file that SQLite's own functions open. When this process closes it in any other way, it loses all locks
// that SQLite holds on it, and then another program that closes the workspace takes the log away under our
// hands.
class PlainFile {
 public:
  PlainFile(const std::string& path, int access) {
    const auto size = static_cast<std::size_t>(files_->szOsFile);
    room_ = std::make_unique<std::max_align_t[]>(size / sizeof(std::max_align_t) + 1);
    file_ = reinterpret_cast<sqlite3_file*>(room_.get());
    name_.resize(static_cast<std::size_t>(files_->mxPathname) + 2);  // it wants two zeros at the end
    errno = 0;
    const int named = files_->xFullPathname(files_, path.c_str(), files_->mxPathname + 1, name_.data());
    if ((named & 0xFF) != SQLITE_OK ||  // links are told apart above
        files_->xOpen(files_, name_.c_str(), file_, access | SQLITE_OPEN_MAIN_DB, nullptr) != SQLITE_OK) {
      throw DatabaseError(Fault::kFailed,
                          "The workspace '" + path + "' can't be opened: " + strerror(errno) + ".");
    }
  }
  PlainFile(const PlainFile&) = delete;
  PlainFile& operator=(const PlainFile&) = delete;
  ~PlainFile() { file_->pMethods->xClose(file_); }

  // The first bytes; false: there are fewer.
  template <std::size_t kSize>
  bool Read(std::array<unsigned char, kSize>* start) {
    return file_->pMethods->xRead(file_, start->data(), kSize, 0) == SQLITE_OK;
  }

  // SQLITE_BUSY: somebody is reading or writing, or has a log.
  int LockForUsAlone() {
    const int shared = file_->pMethods->xLock(file_, SQLITE_LOCK_SHARED);
    return shared == SQLITE_OK ? file_->pMethods->xLock(file_, SQLITE_LOCK_EXCLUSIVE) : shared;
  }
  void Unlock() { file_->pMethods->xUnlock(file_, SQLITE_LOCK_NONE); }

  std::string name() const { return name_.c_str(); }  // without links

 private:
  sqlite3_vfs* const files_ = sqlite3_vfs_find(nullptr);
  std::string name_;
  std::unique_ptr<std::max_align_t[]> room_;
  sqlite3_file* file_ = nullptr;
};

using Header = std::array<unsigned char, 100>;
constexpr int kChanges = 24, kPages = 28;  // places in it
bool TellsOfLog(const Header& header) { return header[18] == 2; }

uint32_t PageSize(const Header& header) {
  const uint32_t size = uint32_t{header[16]} << 8 | header[17];
  return size == 1 ? 65536 : size;
}

struct FileStart {
  Header header{};
  std::string name;  // without links
};

// Throws for what is missing or no workspace.
FileStart Start(const std::string& path) {
  struct stat status {};
  const bool found = stat(path.c_str(), &status) == 0;
  if (!found && (errno == ENOENT || errno == ENOTDIR))
    throw DatabaseError(Fault::kMissing, "The workspace '" + path + "' does not exist.");
  const auto refuse = [&] {
    throw DatabaseError(Fault::kForeign, "The file '" + path + "' is not a workspace.");
  };
  // Closing the index of a log would drop the locks that SQLite holds on it.
  if ((found && !S_ISREG(status.st_mode)) || path.ends_with("-shm")) refuse();
  PlainFile file(path, SQLITE_OPEN_READONLY);  // nothing is locked or repaired, it may not be ours
  FileStart start{.name = file.name()};
  if (!file.Read(&start.header) || memcmp(start.header.data(), "SQLite format 3", 16) != 0 ||
      BigEndian(&start.header[68]) != uint32_t{kApplication}) {
    refuse();
  }
  return start;
}

enum class Reading { kWithLog, kAlone };

// Takes a second for each million points or so.
bool IsWhole(const std::string& path, Reading reading) {
  try {
    Connection connection(Uri(path) + (reading == Reading::kAlone ? "?immutable=1" : ""),
                          SQLITE_OPEN_URI | SQLITE_OPEN_NOMUTEX |
                              (reading == Reading::kAlone ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE));
    sqlite3_db_config(connection.handle(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    Statement check(connection, "PRAGMA integrity_check(1)");
    return check.Step() && check.Text(0) == "ok";
  } catch (const DatabaseError& error) {
    return error.fault() != Fault::kDamaged;
  }
}

// Copies that were made while the file was open say that there is a log, too. When one of them is put back
// after a crash, only their pages tell that the log isn't theirs.
bool MakesNonsense(const std::string& path, const std::string& log) {
  struct stat status {};
  return stat(log.c_str(), &status) == 0 && status.st_size > 0 && !FileLocks::AreInUse(path) &&
         !IsWhole(path, Reading::kWithLog) && IsWhole(path, Reading::kAlone);
}

// What another file left under this one's name, or still uses there. Its locks go on without a name.
void SetAside(const std::string& path, const std::string& log) {
  struct stat status {};
  const bool isEmpty = stat(log.c_str(), &status) == 0 && status.st_size == 0;
  if ((isEmpty ? unlink(log.c_str()) : rename(log.c_str(), (log + ".old").c_str())) != 0 && errno != ENOENT) {
    throw DatabaseError(Fault::kFailed, "The file '" + log + "' belongs to another workspace and can't " +
                                            "be renamed: " + strerror(errno) + ".");
  }
  unlink((path + "-locks").c_str());
}

// What the journal of a broken-off save tells of the file as it was: how many pages it had, and how often it
// had been changed, when its first page is among those that were kept. As SQLite describes it:
//
//   header  magic 8 | pages that follow 4 | nonce 4 | pages of the file 4 | sector 4 | page size 4
//   page    number 4 | content | checksum 4
//
// Each header and the first page behind it begin with a sector.
struct FileBefore {
  uint32_t pages = 0;
  std::optional<uint32_t> changes;
};

// Nothing: the save had not begun to write.
std::optional<FileBefore> ReadJournal(const std::string& path) {
  constexpr std::array<unsigned char, 8> kMagic = {0xD9, 0xD5, 0x05, 0xF9, 0x20, 0xA1, 0x63, 0xD7};
  std::optional<FileBefore> before;
  std::ifstream journal(path, std::ios::binary);
  const auto read = [&](int64_t place, auto* bytes) {
    return static_cast<bool>(
        journal.seekg(place).read(reinterpret_cast<char*>(bytes->data()), std::ssize(*bytes)));
  };
  std::array<unsigned char, 28> header{};
  std::array<unsigned char, 4> number{};
  for (int64_t place = 0; read(place, &header) && std::equal(kMagic.begin(), kMagic.end(), header.begin());) {
    const int64_t sector = BigEndian(&header[20]), pageSize = BigEndian(&header[24]);
    if (sector == 0) break;
    if (!before) before = {.pages = BigEndian(&header[16])};
    place += sector;
    for (uint32_t left = BigEndian(&header[8]); left > 0 && read(place, &number); --left) {
      if (BigEndian(number.data()) == 1 && read(place + 4 + kChanges, &number)) {
        before->changes = BigEndian(number.data());
        return before;
      }
      place += 4 + pageSize + 4;
    }
    place = (place + sector - 1) / sector * sector;
  }
  return before;
}

}  // namespace

std::string Uri(const std::string& path) {
  std::string uri = "file:";
  for (const char c : path) {
    if (strchr("%?#", c)) {
      char code[4];
      snprintf(code, sizeof code, "%%%02X", static_cast<unsigned char>(c));
      uri += code;
    } else {
      uri += c;
    }
  }
  return uri;
}

FileKind CheckHeader(const std::string& path) {
  const Header header = Start(path).header;
  return BigEndian(&header[60]) == uint32_t{static_cast<int>(FileKind::kShared)} ? FileKind::kShared
                                                                                 : FileKind::kLocal;
}

void CheckEnd(const std::string& path) {
  const auto [header, name] = Start(path);
  const uint64_t size = uint64_t{BigEndian(&header[kPages])} * PageSize(header);
  struct stat status {};
  // The end may be in the log, or be what an unfinished transaction takes back. The length is asked last: who
  // has just taken the log away has moved it into the file before.
  if (!Exists(name + "-wal") && !Exists(name + "-journal") && stat(path.c_str(), &status) == 0 &&
      size > static_cast<uint64_t>(status.st_size)) {
    throw DatabaseError(Fault::kDamaged, "The workspace '" + path + "' is damaged: its end is missing.");
  }
}

// Marked read-only, which the superuser could pass over, or not ours to write.
bool IsReadOnly(const std::string& path) {
  const std::size_t slash = path.rfind('/');
  for (const std::string& name : {path, slash == path.npos ? std::string(".") : path.substr(0, slash + 1)}) {
    struct stat status {};
    if (stat(name.c_str(), &status) != 0 || (status.st_mode & 0222) == 0 || access(name.c_str(), W_OK) != 0)
      return true;
  }
  return false;
}

// Some local disks are served by programs as well; those only get slower.
bool IsOnNetworkDrive(const std::string& path) {
  constexpr uint32_t kDrives[] = {NFS_SUPER_MAGIC,  SMB_SUPER_MAGIC,  CIFS_SUPER_MAGIC, SMB2_SUPER_MAGIC,
                                  FUSE_SUPER_MAGIC, V9FS_MAGIC,       CEPH_SUPER_MAGIC, AFS_SUPER_MAGIC,
                                  AFS_FS_MAGIC,     OCFS2_SUPER_MAGIC};
  struct statfs drive {};
  return statfs(path.c_str(), &drive) == 0 &&
         std::find(std::begin(kDrives), std::end(kDrives), static_cast<uint32_t>(drive.f_type)) !=
             std::end(kDrives);
}

// By links, or because the file itself is mounted in another folder, as for containers.
bool HasOtherNames(const std::string& path) {
  struct statx status {};
  return statx(AT_FDCWD, path.c_str(), 0, STATX_NLINK, &status) == 0 &&
         (status.stx_nlink > 1 || (status.stx_attributes & STATX_ATTR_MOUNT_ROOT) != 0);
}

void CheckJournal(const std::string& path) {
  PlainFile file(path, SQLITE_OPEN_READWRITE);
  const std::string journal = file.name() + "-journal";
  struct stat status {};
  Header header{};
  // While somebody saves, it is his.
  if (stat(journal.c_str(), &status) != 0 || status.st_size == 0 || file.LockForUsAlone() != SQLITE_OK)
    return;
  const std::optional<FileBefore> before = ReadJournal(journal);
  if (!before || !file.Read(&header) || stat(path.c_str(), &status) != 0) return;
  const uint32_t changes = BigEndian(&header[kChanges]);
  // A save that makes the file longer keeps the first page. SQLite counts room behind the last page, too.
  const uint64_t length = uint64_t{before->pages} * PageSize(header);
  const bool isOurs = before->changes ? changes - *before->changes <= 1  // the save itself was one
                                      : length - static_cast<uint64_t>(status.st_size) < PageSize(header);
  if (!isOurs && rename(journal.c_str(), (journal + ".old").c_str()) != 0) {
    throw DatabaseError(Fault::kFailed, "The file '" + journal + "' belongs to another workspace and can't " +
                                            "be renamed: " + strerror(errno) + ".");
  }
}

bool CheckLog(const std::string& path) {
  PlainFile file(path, SQLITE_OPEN_READWRITE);
  const std::string log = file.name() + "-wal", index = file.name() + "-shm";
  Header header{};
  const bool isForeign = file.Read(&header) && TellsOfLog(header) && MakesNonsense(path, log);
  // Others may be opening or closing the workspace just now.
  constexpr int kAttempts = 100;
  for (int attempt = 0; attempt < kAttempts; ++attempt, usleep(10000)) {
    if (!file.Read(&header)) return false;
    const bool expectsLog = TellsOfLog(header), hasIndex = Exists(index);
    // Who has this file open with the locks of another one has another log, too: it was moved away and put
    // back.
    const bool isDoubtful = isForeign || FileLocks::AreOfAnother(path);
    if (!expectsLog && !hasIndex && !Exists(log)) return false;
    if (expectsLog && hasIndex && !isDoubtful && !FileLocks::AreInUse(path)) return true;
    const int locked = file.LockForUsAlone();
    if (locked == SQLITE_OK) {
      if (!file.Read(&header)) return true;
      const bool isOurs = TellsOfLog(header) && !isForeign;
      if (isOurs && !FileLocks::AreInUse(path)) return true;
      // Nobody has this file open. Whoever uses the log has another one, which had this name before, unless
      // the locks were made for this one: a program that is being killed loses its own one by one.
      if (!isOurs || FileLocks::AreOfAnother(path)) {
        SetAside(file.name(), log);
        unlink(index.c_str());
        return TellsOfLog(header);
      }
    }
    file.Unlock();
    if (locked == SQLITE_OK) continue;
    if (locked != SQLITE_BUSY || (expectsLog && hasIndex && !isDoubtful && Exists(log)))
      return expectsLog;  // also without locks on a disk
  }
  throw DatabaseError(Fault::kBusy, "The workspace '" + path +
                                        "' is open under another name, or its log was deleted " +
                                        "while it was open. Close it there first.");
}

}  // namespace geodb
