#include "os/folder_watch.h"

#include <sys/inotify.h>
#include <unistd.h>

#include <cerrno>

#include "os/text.h"

namespace os {

FolderWatch::~FolderWatch() {
  if (handle_ >= 0) ::close(handle_);
}

Status FolderWatch::Watch(const Path& folder) {
  if (handle_ >= 0) ::close(handle_);
  handle_ = ::inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
  constexpr uint32_t kEvents = IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO | IN_MODIFY | IN_ATTRIB |
                               IN_DELETE_SELF | IN_MOVE_SELF | IN_ONLYDIR;
  if (handle_ >= 0 && ::inotify_add_watch(handle_, folder.Native().c_str(), kEvents) >= 0) return {};
  const int error = errno;
  if (handle_ >= 0) ::close(handle_);
  handle_ = -1;
  return Failed("Can't watch the folder", ToUtf8(folder.text()), error);
}

bool FolderWatch::Changed() {
  alignas(inotify_event) char events[4096];
  bool changed = false;
  while (handle_ >= 0 && ::read(handle_, events, sizeof events) > 0) changed = true;
  return changed;
}

}  // namespace os
