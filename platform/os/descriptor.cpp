/*
 * Closes descriptors with their owner and writes whole buffers, going on after short or
 * interrupted writes.
 */
#include "os/descriptor.h"

#include <unistd.h>

#include <cerrno>

namespace os {

Descriptor::~Descriptor() {
  if (number >= 0) ::close(number);
}

bool WriteAll(int descriptor, std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t written = ::write(descriptor, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    // A write of zero bytes sets no errno, but callers report one.
    if (written == 0) errno = ENOSPC;
    if (written <= 0) return false;
    bytes.remove_prefix(static_cast<std::size_t>(written));
  }
  return true;
}

}  // namespace os
