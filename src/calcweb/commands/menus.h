// The network's toolbar, the menu on it, and the menu of the log.
#pragma once

#include "calcweb/resource_ids.h"
#include "common/commands/menu.h"
#include "idl/calcweb.h"
#include "idl/markcraft.h"

namespace calcweb {

// Designated initializers have to follow the order in which MenuItem declares its members, so
// group stands between clsid and subType wherever both are set.
inline constexpr common::MenuItem kToolbarItems[] = {
    {.clsid = CLSID_ComputationNetworkMenu, .subType = 9},
    {.clsid = CLSID_SurveyNetworkCtrl, .group = true, .subType = 9},
    {.clsid = CLSID_ComputeAllCmd, .subType = 9},
    {.clsid = CLSID_ShowDatumPointsCmd, .subType = 9},
    {.clsid = CLSID_ShowComputationLogCmd, .subType = 9},
    {.clsid = CLSID_SurveyPointMergeTool, .group = true, .subType = 9},
};
// Names both a fixed list and a category, whereas the network's menu has only a list and the log's
// menu only a category.
inline constexpr common::MenuTable kToolbar = {.name = u"Benchwise_Toolbar",
                                               .caption = IDS_TOOLBAR,
                                               .first = kToolbarItems,
                                               .category = CATID_NetworkToolbarItems,
                                               .groupMembers = false};

// Entries without a designator fill the first member, which is clsid; the others keep the defaults
// of MenuItem.
inline constexpr common::MenuItem kNetworkMenuItems[] = {
    {CLSID_SurveyPointUpdateCommand},
    {.clsid = CLSID_SurveyPointInToleranceCommand, .group = true},
    {CLSID_CoordinateOutOfToleranceCommand},
    {.clsid = CLSID_SurveyEditorToolBarCommand, .group = true},
    {.clsid = CLSID_ComputationNetworkPropertiesCmd, .group = true},
};
inline constexpr common::MenuTable kNetworkMenu = {
    .name = u"Benchwise_Menu", .caption = IDS_NETWORK_MENU, .first = kNetworkMenuItems};

// Sets no first, so this table has no fixed entries of its own and names only the category
// CATID_NetworkMenuItems.
inline constexpr common::MenuTable kLogMenu = {.name = u"Benchwise_SequenceMenu",
                                               .caption = IDS_LOG_MENU,
                                               .category = CATID_NetworkMenuItems,
                                               .groupMembers = false};

}  // namespace calcweb
