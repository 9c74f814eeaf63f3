// How SQLite works on the file of a connection: with its own functions, and four differences.
//
// A log moves into the file as a whole, or not at all. SQLite asks for the room that the file needs, but goes
// on when the disk has none: without its last pages the file would be neither old nor new. Here it may write
// nothing then, and the log stays.
//
// The log's index is memory that lies in a file. On disks with small blocks SQLite leaves holes in it, and
// the program would end where it fills one on a full disk. Here the room is taken first.
//
// On network drives there is no log: SQLite begins none where a file has no functions for shared memory.
//
// A file has moved, too, when another one was copied over it. It still is the same for the file system, and
// the pages and the log that SQLite knows would be mixed into the copy. With a log open, the file tells of
// it, and its counts of changes and pages never fall: they are lower in an older copy.
#pragma once

#include <sqlite3.h>

#include <array>
#include <cstdint>

namespace geodb {

class MainFile : private sqlite3_io_methods {
 public:
  MainFile() = default;
  MainFile(const MainFile&) = delete;
  MainFile& operator=(const MainFile&) = delete;

  void Attach(sqlite3* connection, bool canHaveLog);  // which must end before this does
  sqlite3_file* file() const { return file_; }
  bool IsReplaced();  // the path names another file by now, or none
  // The file gets this length at least, filled with zeros. False: the disk is full, and nothing was taken.
  bool MakeRoom(int64_t length);

 private:
  static MainFile& Of(sqlite3_file* file);
  static int Control(sqlite3_file* file, int operation, void* argument);
  static int MapIndex(sqlite3_file* file, int region, int size, int extend, void volatile** memory);
  static int Write(sqlite3_file* file, const void* bytes, int count, sqlite3_int64 place);
  bool IsCopiedOver();

  sqlite3_file* file_ = nullptr;
  const sqlite3_io_methods* own_ = nullptr;
  bool hasNoRoom_ = false;  // for what is written next
  bool hasLog_ = false;
  std::array<unsigned char, 8> counts_{};  // of changes and pages, as they were last
};

}  // namespace geodb
