#pragma once

#include <string>
#include <vector>

#include "linkwright/link_conflict.h"

struct IHostEnumFeature;

namespace linkwright {

// Links the features' vertices to survey points within the tolerance (metres) where that is certain, and
// lists the others. `coincident`: the same for vertices that lie on a linked one, in all features that the
// map shows. In an operation of the host's editor.
HRESULT DetectConflicts(IHostApplication* application, IHostEnumFeature* features, double tolerance,
                        bool coincident, std::vector<com::Ref<LinkConflict>>* conflicts,
                        std::u16string* workspace);

}  // namespace linkwright
