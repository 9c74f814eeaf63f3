#pragma once

#include "common/editing/edited_surveys.h"
#include "idl/host_map.h"

namespace linkwright {

struct ShownPoint {
  int32_t id = 0;                    // unique in its dataset
  com::Ref<ISurveyDataset> dataset;  // null: there is no point
  bool isEdited = false;             // its workspace is
};

// The nearest survey point that the map shows: one that is edited, if there is any.
ShownPoint NearestPoint(IHostMap* map, common::EditedSurveys* surveys, IHostPoint* place, double radius);

}  // namespace linkwright
