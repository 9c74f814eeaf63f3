// Enumerators of classes, folders and surveys by a condition on their system table.
#pragma once

#include <string_view>

#include "com/object.h"
#include "fieldstore/internal.h"

namespace fieldstore {

class SurveyDataset;

// An empty `where` takes all. `Classes` has the dataset's own classes only.
HRESULT EnumerateClasses(SurveyDataset* dataset, std::u16string_view where, IEnumSurveyClass** classes);
HRESULT EnumerateFolders(SurveyDataset* dataset, std::u16string_view where, IEnumSurveyFolder** folders);
HRESULT EnumerateSurveys(SurveyDataset* dataset, std::u16string_view where, IEnumSurvey** surveys);

}  // namespace fieldstore
