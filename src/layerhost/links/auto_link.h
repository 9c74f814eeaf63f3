#pragma once

#include <vector>

#include "common/layers/shown_content.h"
#include "idl/host_editor.h"
#include "idl/host_tables.h"

namespace layerhost {

// Links the vertices of a shape, or its free ones, to points that lie on them, within so many steps of the
// coordinate grid. S_FALSE: there are none.
HRESULT LinkVertices(IHostGeometry* shape, const std::vector<common::ShownPointClass>& points, double steps,
                     bool onlyFree);

// Those of a feature to points of the dataset. A new one, for which `sketch` isn't null, first loses the
// links whose points lie elsewhere: it was copied with them. Only those of the corners that are being drawn
// stay: others may have moved their points meanwhile.
HRESULT LinkFeature(IHostFeature* feature, IHostEditSketch* sketch, ISurveyDataset* dataset,
                    const std::vector<common::ShownPointClass>& points);

}  // namespace layerhost
