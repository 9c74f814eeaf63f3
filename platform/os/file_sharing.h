#pragma once

#include "os/files.h"

namespace os {

// Tells others how the open `file` is used, until it is closed. False: one of them and this use exclude each
// other.
bool AnnounceUse(int file, bool writes, Share others);

}  // namespace os
