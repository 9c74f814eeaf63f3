#pragma once

#include <string>

#include "idl/transferdesk.h"

namespace transferdesk {

// What a filled definition will do, in plain words. `selected`: only chosen objects are exported.
std::u16string Summary(IDataExchangeDef* definition, bool selected);

}  // namespace transferdesk
