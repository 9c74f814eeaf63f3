// Files of transformations (".trf"), little-endian:
//
//   0  int32   the method's magic number
//   4  rest    what the transformation object saves of itself
#pragma once

#include "os/paths.h"
#include "transferdesk/transformation/methods.h"

namespace transferdesk {

HRESULT SaveTransformation(const os::Path& path, const TransformationMethod& method,
                           const Parameters& parameters);
// Null: no such file, or none for these methods.
const TransformationMethod* LoadTransformation(const os::Path& path,
                                               std::span<const TransformationMethod> methods,
                                               Parameters* parameters);

}  // namespace transferdesk
