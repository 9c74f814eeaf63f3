#pragma once

#include <string_view>

#include "idl/transferdesk.h"

struct IDataObjectContainer;

namespace transferdesk {

// Writes collected objects into the file of a filled definition and tells the user what became of it.
// `remark` tells what has been left out so far.
HRESULT ExportFile(IDataExchangeDef* definition, IDataObjectContainer* container, std::u16string_view remark);

}  // namespace transferdesk
