#pragma once

#include "idl/transferdesk.h"

struct IDataObjectContainer;

namespace transferdesk {

// Writes collected objects into the file of a filled definition and tells the user what became of it.
HRESULT ExportFile(IDataExchangeDef* definition, IDataObjectContainer* container);

}  // namespace transferdesk
