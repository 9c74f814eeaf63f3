#pragma once

#include <vector>

#include "common/layers/shown_content.h"
#include "idl/host_tables.h"
#include "layerhost/links/drawn_feature.h"

namespace layerhost {

// Links the free vertices of a feature to points of the dataset that lie on them. A new feature, for which
// `drawn` isn't null, first loses the links whose points lie elsewhere: it was copied with them. Only points
// that it was drawn through are linked wherever they are: others may have moved them meanwhile.
HRESULT LinkVertices(IHostFeature* feature, const DrawnFeature* drawn, ISurveyDataset* dataset,
                     const std::vector<common::ShownPointClass>& points);

}  // namespace layerhost
