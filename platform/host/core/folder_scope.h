#pragma once

#include "os/files.h"

namespace host {

// Layers look for their data from the folder that the process works in: that of the document or layer file
// while they are loaded.
class FolderScope {
 public:
  explicit FolderScope(const os::Path& folder) : before_(os::CurrentFolder()) {
    (void)os::SetCurrentFolder(folder);
  }
  ~FolderScope() { (void)os::SetCurrentFolder(before_); }
  FolderScope(const FolderScope&) = delete;
  FolderScope& operator=(const FolderScope&) = delete;

 private:
  os::Path before_;
};

}  // namespace host
