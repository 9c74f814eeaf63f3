// Known points of other projects are used with copies of their coordinates, which don't follow when those are
// corrected. Who has taken a copy from the map ("UseForGis") means to differ.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "common/objects/survey_objects.h"

namespace calcweb {

// A line for each of these points whose copy in the survey lies elsewhere by now, and one that says what to
// do. The farthest comes last, as the log shows the end of many. Points may be given twice.
std::vector<std::u16string> WhatWasCorrected(ISurvey* survey,
                                             std::span<const common::SurveyObjectIDs> points);

}  // namespace calcweb
