#pragma once

#include "os/files.h"

namespace os {

// Tells others how the open `file` is used, until it is closed. False: one of them and this use exclude each
// other.
bool AnnounceUse(int file, bool writes, Share others);

// Closes `file`, unless somebody holds locks on its content. Those may be this process's own, by another
// handle, and it would lose them all: a database that it has open would seem to be nobody's, and the next
// program would take away the log that holds its changes. Such a handle stays open for good, without marks.
void CloseFile(int file);

}  // namespace os
