// Tells whether something in one folder changed: a name came, went or changed, or a file was written.
#pragma once

#include "os/export.h"
#include "os/paths.h"
#include "os/status.h"

namespace os {

class OS_EXPORT FolderWatch {
 public:
  FolderWatch() = default;
  ~FolderWatch();
  FolderWatch(const FolderWatch&) = delete;
  FolderWatch& operator=(const FolderWatch&) = delete;

  Status Watch(const Path& folder);  // instead of the one before
  // Since the last call that said so. Arms itself again before it answers and never waits. A watched folder
  // that was removed answers true once.
  bool Changed();

 private:
  int handle_ = -1;
};

}  // namespace os
