// Known points of other projects are used with copies of their coordinates, which don't follow when those are
// corrected. Who has taken a copy from the map ("UseForGis") means to differ.
#pragma once

#include <set>
#include <string>
#include <utility>
#include <vector>

#include "idl/fieldstore.h"

namespace calcweb {

using PointIDs = std::set<std::pair<int32_t, int32_t>>;  // class and object

// A line for each of these points whose copy in the survey lies elsewhere by now, and one that says what to
// do. The farthest comes last, as the log shows the end of many.
std::vector<std::u16string> WhatWasCorrected(ISurvey* survey, const PointIDs& points);

}  // namespace calcweb
