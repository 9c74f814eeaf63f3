#pragma once

#include <vector>

#include "common/layers/shown_content.h"
#include "idl/host_editor.h"
#include "idl/host_tables.h"

namespace layerhost {

// Links the free vertices of a feature to points of the dataset that lie on them. A new feature first loses
// the links whose points lie elsewhere: it was copied with them. Only those of the points that it was drawn
// through stay: others may have moved these meanwhile.
HRESULT LinkVertices(IHostFeature* feature, bool isNew, IHostEditSketch* sketch, ISurveyDataset* dataset,
                     const std::vector<common::ShownClass>& points);

}  // namespace layerhost
