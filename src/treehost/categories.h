// The component categories that the catalog application reads at its start.
#pragma once

#include <array>

#include "idl/fieldpages.h"
#include "idl/treehost.h"

namespace treehost {

inline constexpr std::array kCategories = {
    CATID_SurveyModels,
    CATID_GxDatasetMenuItems,
    CATID_GxProjectMenuItems,
    CATID_GxProjectDeletedMenuItems,
    CATID_GxProjectFolderMenuItems,
    CATID_GxUnitbaseFolderMenuItems,
    CATID_GxUnitbaseRootMenuItems,
    CATID_GxUnitbaseMenuItems,
    CATID_SurveyDatasetPages,
    CATID_SurveyPropertyPages,
    "{9ADC251D-A113-11D4-91F6-00508B48AE82}"_guid,  // converters that import surveys
    "{6C927AB5-C44A-11D4-91FF-00508B48AE82}"_guid,  // and that export them
};

inline constexpr std::u16string_view kProduct = u"Vosk\\Benchwise";

}  // namespace treehost
