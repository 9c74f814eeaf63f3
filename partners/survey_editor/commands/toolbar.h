// The toolbar "Survey Editor".
#pragma once

#include "common/commands/menu.h"
#include "idl/survey_editor.h"
#include "survey_editor/commands/command_ids.h"
#include "survey_editor/resource_ids.h"

namespace survey_editor {

// The order here is the order on the toolbar. An item marked as group starts a new section, so
// there are four: the target box, the map tools with the menu, features with explorer, and
// options.
inline constexpr common::MenuItem kToolbarItems[] = {
    {CLSID_TargetSurveyBox},
    {.clsid = CLSID_SelectTool, .group = true},
    {CLSID_MapToolCommand},
    {CLSID_NewObjectMenu},
    {.clsid = CLSID_FeaturesCommand, .group = true},
    {CLSID_ExplorerCommand},
    {.clsid = CLSID_OptionsCommand, .group = true},
};
inline constexpr common::MenuTable kToolbar = {
    .name = u"SurveyEditor_Toolbar", .caption = IDS_COMMANDS, .first = kToolbarItems};

}  // namespace survey_editor
