// Programs and places for temporary files.
#pragma once

#include <optional>

#include "os/process.h"
#include "sysbits/error.h"
#include "sysbits/export.h"

// -1: not started; 1: started, with `milliseconds` 0; WAIT_TIMEOUT (258): still running after that time, else
// the program's exit code. `processId` may be null.
SYSBITS_EXPORT int32_t Vz32WinExecWait32(const os::Command& command, uint32_t milliseconds,
                                         uint32_t* processId = nullptr, Vz32Error* error = nullptr);

// For 16-bit programs, which this system runs by the emulator that is registered for them. Without one:
// ERROR_BAD_EXE_FORMAT.
SYSBITS_EXPORT int32_t Vz32WinExecWait16(const os::Command& command, uint32_t milliseconds,
                                         uint32_t* processId = nullptr, Vz32Error* error = nullptr);

// TMP, else TEMP, else a folder of the user's own; TMP names it afterwards, for programs started from here.
SYSBITS_EXPORT os::Path Vz32TempDirectory();
// A new, empty file in the folder that TMP names, else in `folder`, else in the one above. An empty path: it
// can't be made.
SYSBITS_EXPORT os::Path Vz32TempFilename(const os::Path& folder, std::u16string_view prefix);
