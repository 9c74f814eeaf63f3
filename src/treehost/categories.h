// The component categories that the catalog application reads at its start.
#pragma once

#include <array>

#include "idl/fieldpages.h"
#include "idl/transfercore.h"
#include "idl/treehost.h"

namespace treehost {

// The length follows from the list, so an added category needs no count changed, but it has to be
// of the same type as the others.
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
    CATID_SurveyImportConverters,
    CATID_SurveyExportConverters,
};

// The doubled backslash is one character and divides the text in two.
inline constexpr std::u16string_view kProduct = u"Vosk\\Benchwise";

}  // namespace treehost
