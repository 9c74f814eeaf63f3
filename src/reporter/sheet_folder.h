// The style sheets that come with the reports. A preview writes into the file of styles beside a sheet, so
// each user gets a set of his own.
#pragma once

#include <optional>
#include <string_view>

#include "os/paths.h"

namespace reporter {

os::Path SheetFolder();
// Makes what is missing there. Of earlier versions, files that the user has changed stay as they are: what
// was copied is kept beside them, to compare.
void CopySheets();
// The sheet for reports of a type; none for types that others have added.
std::optional<os::Path> SheetFor(std::u16string_view type);

}  // namespace reporter
