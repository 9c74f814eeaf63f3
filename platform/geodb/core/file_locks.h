// Locks between processes that use one workspace, on single bytes of the file "<workspace>-locks" beside it:
// byte 0 belongs to the edit session of a local workspace, byte n to the table with identifier n, and
// byte kEdits + n is shared by those who have unsaved edits of that table. The system drops them when a
// process dies. The file is removed by the last process that lets go of it. Until then, and when that one
// dies, all who may write the workspace may use it. In it stands the file system's number of the workspace
// that it was made for.
#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "geodb/export.h"

namespace geodb {

class GEODB_EXPORT FileLocks {
 public:
  enum Mode { kNone = 0, kShared = 1, kExclusive = 2 };

  explicit FileLocks(const std::string& workspace) : workspace_(workspace), path_(FileOf(workspace)) {}
  FileLocks(const FileLocks&) = delete;
  FileLocks& operator=(const FileLocks&) = delete;
  ~FileLocks();

  // Whether a program has a log or locks under the name of this workspace.
  static bool AreInUse(const std::string& workspace);
  // Whether they were made for another file that had this name; also true for copies that brought theirs.
  static bool AreOfAnother(const std::string& workspace);
  void Announce() { Open(); }  // that this one has

  // False: another process is in the way. What was held before stays then.
  bool Change(int64_t byte, Mode mode);
  Mode Held(int64_t byte) const;
  bool OthersHold(int64_t byte);

  static constexpr int64_t kEdits = int64_t{1} << 41;

 private:
  static std::string FileOf(const std::string& workspace);
  bool Open();
  bool IsNamed(int file) const;  // the path still stands for it
  const std::string workspace_, path_;
  int file_ = -1;
  std::unordered_map<int64_t, Mode> held_;
};

}  // namespace geodb
