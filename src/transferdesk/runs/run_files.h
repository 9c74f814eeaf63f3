#pragma once

#include "os/paths.h"
#include "transferdesk/runs/run_log.h"
#include "transferdesk/runs/run_messages.h"

namespace transferdesk {

// Whether a run may begin with these files. Opening the log empties it, so it must not be the file with the
// data. Neither may be a geodatabase: an export or a log would replace it, surveys and all, and one that is
// open suffers even from being read as something else.
HRESULT CheckFiles(const os::Path& data, const RunLog& log, const RunMessages& messages, int noFile);

}  // namespace transferdesk
