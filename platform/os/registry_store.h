// One root of the registry: a tree in memory and the file it comes
// from, a journal of changes (registry_lines.h).
//
// Writers hold a lock on the file, first read what others added, then append one group. Nothing written is
// ever changed in place, so readers need no lock and read only what is new. When half of a large file is
// history, the writer puts a fresh one in its place. So he does with a damaged one, which stays beside it as
// "<file>.old"; what stands before the damage counts.
#pragma once

#include <sys/stat.h>

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "os/registry.h"

namespace os {

struct RegistryNode {
  struct Entry {
    std::u16string name;
    RegistryValue value;
  };

  std::u16string name;
  std::vector<std::unique_ptr<RegistryNode>> children;  // sorted, ignoring case
  std::vector<Entry> values;                            // in the order they came
  uint64_t changed = 0;                                 // number of the last change here or below

  Entry* FindValue(std::u16string_view value);  // null: none
};

class RegistryStore {
 public:
  // The process's store of a root; the lock is held as long as the result lives.
  struct Locked {
    std::unique_lock<std::mutex> lock;
    RegistryStore& store;
    RegistryStore* operator->() const { return &store; }
  };
  static Locked Of(RegistryRoot root);
  static void SetFolder(const std::string& folder);

  explicit RegistryStore(std::string file) : file_(std::move(file)) {}
  ~RegistryStore();

  // Catches up with the file. One that can't be opened or read: ERROR_BADDB.
  Status Refresh();
  RegistryNode* Find(std::u16string_view path);

  // Appends what `change` writes for the tree as it is, or nothing when it fails or writes nothing.
  Status Write(const std::function<Status(std::string& group)>& change);

 private:
  std::string Report(const std::string& reason);
  Status Unreadable(int error);
  Status Load(const struct stat& now);
  bool Apply(std::string_view bytes);  // complete groups; false: no such format
  bool ApplyGroup(std::string_view group);
  RegistryNode* Touch(std::u16string_view path, bool create);
  void Clear();
  Status Repair();
  void Compact();
  bool Renew(std::string_view text);

  std::string file_;
  int handle_ = -1;  // keeps the file's inode number from being given away
  struct stat seen_ {};
  uint64_t applied_ = 0;  // bytes of complete groups
  std::size_t lines_ = 0;
  uint64_t compactAt_ = 0;  // size from which it is worth a look whether the file holds much history
  Status problem_;
  bool damaged_ = false;
  std::string reported_;  // the last message on the error output, once is enough
  RegistryNode root_;
};

// Calls `part(name)` for each key name of a path; empty names are skipped.
template <class Part>
void ForEachKey(std::u16string_view path, Part part) {
  while (!path.empty()) {
    const std::size_t end = std::min(path.find(u'\\'), path.size());
    if (end > 0) part(path.substr(0, end));
    path.remove_prefix(std::min(end + 1, path.size()));
  }
}

}  // namespace os
