// Known points of other projects are used with copies of their coordinates, which don't follow when those are
// corrected. Who has taken a copy from the map ("UseForGis") means to differ. In a shared workspace points
// don't follow on the map either when colleagues have corrected theirs.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "calcweb/runs/one_computation.h"
#include "idl/survey_editor.h"

namespace calcweb {

using PointIDs = std::set<PointID>;

// A line for each of these points whose copy in the survey lies elsewhere by now, and one that says what to
// do. The farthest comes last, as the log shows the end of many. Before them those that aren't drawn there
// yet.
std::vector<std::u16string> WhatWasCorrected(ISurvey* survey, const PointIDs& points);

// Points of this survey for which colleagues have corrected their own coordinates, which doesn't move them on
// the map. One step that can be undone.
HRESULT MoveOwnPoints(ISurveyEditor* editor, ISurvey* survey);

}  // namespace calcweb
