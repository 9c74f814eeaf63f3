#pragma once

#include <vector>

#include "common/layers/shown_content.h"
#include "idl/host_geometry.h"

namespace common {

struct PointNear {
  int32_t id = 0;  // unique in its dataset
  double x = 0, y = 0;
};

// The survey points of a class in a box of half-size dx, dy around a place, both in `reference`, as are the
// results. `filter` may restrict surveys and objects; where they have to lie is set here.
HRESULT FindPointsNear(ISurveyClass* points, IGraphicsObjectFilter* filter, IHostSpatialReference* reference,
                       double x, double y, double dx, double dy, std::vector<PointNear>* found);
// Those of a dataset that the map shows there, also what its surveys borrow from others.
HRESULT FindShownPointsNear(const ShownContent& shown, IHostSpatialReference* reference, double x, double y,
                            double dx, double dy, std::vector<PointNear>* found);

struct ShownPoint : PointNear {
  com::Ref<ISurveyDataset> dataset;  // null: there is no point
  bool isEdited = false;             // its workspace is
};

// The nearest one that the map shows, whatever else lies there and whatever people have the editor snap to:
// one that is edited, if there is any.
ShownPoint NearestShownPoint(IHostMap* map, IHostPoint* place, double radius);

}  // namespace common
