#pragma once

#include "idl/transferdesk.h"

namespace transferdesk {

// Brings the file of a filled definition into its survey and tells the user what became of it. In the map
// editor the whole import is one step to undo while the survey's workspace is being edited there.
HRESULT ImportFile(IDataExchangeDef* definition);

}  // namespace transferdesk
