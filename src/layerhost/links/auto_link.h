#pragma once

#include "common/layers/shown_content.h"
#include "idl/host_tables.h"

namespace layerhost {

// Links the free vertices of a feature to points of the dataset that lie on them. A new feature first loses
// the links whose points lie elsewhere: it was copied with them.
HRESULT LinkVertices(IHostFeature* feature, bool isNew, ISurveyDataset* dataset,
                     const std::vector<common::ShownClass>& points);

}  // namespace layerhost
