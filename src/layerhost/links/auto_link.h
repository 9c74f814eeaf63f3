#pragma once

#include "common/layers/shown_content.h"
#include "idl/host_tables.h"

namespace layerhost {

// Links the free vertices of a feature to points that lie on them. What a new feature was copied with is
// forgotten first.
HRESULT LinkVertices(IHostFeature* feature, bool isNew, const std::vector<common::ShownClass>& points);

}  // namespace layerhost
