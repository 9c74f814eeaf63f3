// Most points of a survey are used by nobody: no measurement, no computation, no feature and no other survey.
// These go with a few statements, without becoming objects. A survey is deleted in the long way after that
// (survey_deletion.cpp).
#pragma once

#include <span>

#include "com/result.h"

namespace fieldstore {

class SurveyDataset;

// With their coordinates, inside the caller's edit operation. One point of each class stays for the long way,
// so that whoever listens hears of a deletion. Of all surveys that go at once: each search reads the
// relations of the whole dataset.
HRESULT DeleteUnusedPoints(SurveyDataset* dataset, std::span<const int32_t> surveyIDs);

}  // namespace fieldstore
