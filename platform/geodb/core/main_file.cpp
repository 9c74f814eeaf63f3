/*
 * Puts a table of functions of its own between SQLite and an open file. Attach copies the table
 * that SQLite has set, replaces three entries and hangs the object itself into the file, so the
 * static functions find their object through pMethods. Control notes that room is missing and the
 * next Write refuses; MapIndex notes that a log is in use, and from then on IsCopiedOver compares
 * the file with the counts that Write keeps.
 */
#include "geodb/core/main_file.h"

#include <sys/mman.h>

#include <cerrno>
#include <cstring>
#include <utility>

namespace geodb {
namespace {

constexpr int kCounts = 24;  // their place in the file

}  // namespace

void MainFile::Attach(sqlite3* connection, bool canHaveLog) {
  int step = canHaveLog ? 1 : 0;  // 0: SQLite asks for room and makes none
  sqlite3_file_control(connection, "main", SQLITE_FCNTL_FILE_POINTER, &file_);
  sqlite3_file_control(connection, "main", SQLITE_FCNTL_CHUNK_SIZE, &step);
  // Kept before pMethods is replaced: the three functions pass their calls on to it.
  own_ = file_->pMethods;
  static_cast<sqlite3_io_methods&>(*this) = *own_;
  // SQLite looks for the functions for shared memory from version 2 of this table on.
  if (!canHaveLog) iVersion = 1;
  xFileControl = Control;
  xWrite = Write;
  xShmMap = MapIndex;
  file_->pMethods = this;
}

MainFile& MainFile::Of(sqlite3_file* file) {
  return const_cast<MainFile&>(static_cast<const MainFile&>(*file->pMethods));
}

bool MainFile::MakeRoom(int64_t length) {
  sqlite3_int64 before = 0, wanted = length;
  if (own_->xFileSize(file_, &before) != SQLITE_OK || before >= length ||
      own_->xFileControl(file_, SQLITE_FCNTL_SIZE_HINT, &wanted) == SQLITE_OK)
    return true;
  own_->xTruncate(file_, before);  // something smaller may need what was left
  return false;
}

int MainFile::Control(sqlite3_file* file, int operation, void* argument) {
  MainFile& self = Of(file);
  if (operation == SQLITE_FCNTL_HAS_MOVED && self.IsCopiedOver()) {
    *static_cast<int*>(argument) = 1;
    return SQLITE_OK;
  }
  if (operation != SQLITE_FCNTL_SIZE_HINT) return self.own_->xFileControl(file, operation, argument);
  self.hasNoRoom_ = !self.MakeRoom(*static_cast<const sqlite3_int64*>(argument));
  // Success even without room, as SQLite goes on anyway; hasNoRoom_ makes the next write fail
  // instead.
  return SQLITE_OK;
}

bool MainFile::IsReplaced() {
  int moved = 0;
  own_->xFileControl(file_, SQLITE_FCNTL_HAS_MOVED, &moved);
  return moved != 0;
}

bool MainFile::IsCopiedOver() {
  if (!hasLog_) return false;
  std::array<unsigned char, kCounts + sizeof counts_> start{};  // stays empty where it can't be read
  own_->xRead(file_, start.data(), start.size(), 0);
  // Both counts are stored with the highest byte first, so memcmp orders them as numbers: 00 00 01
  // 00 (256) comes after 00 00 00 FF (255). A start that can't be read has a 0 at byte 18 and
  // counts as copied over.
  if (start[18] != 2 || memcmp(&start[kCounts], counts_.data(), counts_.size()) < 0) return true;
  memcpy(counts_.data(), &start[kCounts], counts_.size());
  return false;
}

int MainFile::MapIndex(sqlite3_file* file, int region, int size, int extend, void volatile** memory) {
  const int result = Of(file).own_->xShmMap(file, region, size, extend, memory);
  if (result != SQLITE_OK || !*memory) return result;
  if (!std::exchange(Of(file).hasLog_, true)) Of(file).IsCopiedOver();  // to know the counts
  // Older kernels don't know it.
  if (madvise(const_cast<void*>(*memory), static_cast<std::size_t>(size), MADV_POPULATE_WRITE) == 0 ||
      errno != EFAULT)
    return SQLITE_OK;
  *memory = nullptr;  // it asks again next time
  return SQLITE_FULL;
}

int MainFile::Write(sqlite3_file* file, const void* bytes, int count, sqlite3_int64 place) {
  MainFile& self = Of(file);
  if (std::exchange(self.hasNoRoom_, false)) return SQLITE_FULL;
  const int result = self.own_->xWrite(file, bytes, count, place);
  if (place == 0 && result == SQLITE_OK)
    memcpy(self.counts_.data(), static_cast<const char*>(bytes) + kCounts, self.counts_.size());
  return result;
}

}  // namespace geodb
