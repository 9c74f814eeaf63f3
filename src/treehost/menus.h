// The context menus of survey entries in the catalog, and their submenus "New".
#pragma once

#include "common/commands/menu.h"
#include "idl/treehost.h"
#include "treehost/resource_ids.h"

namespace treehost {

namespace menu_items {

// The menu tables further down take their fixed entries from these arrays. An entry is a class id
// and no more, so a submenu is listed just like a command, and the order written here is the order
// in the array.
inline constexpr common::MenuItem kUnit[] = {{CLSID_HostCatalogItemF}};
inline constexpr common::MenuItem kSurvey[] = {
    {CLSID_HostCatalogItemF}, {CLSID_HostCatalogItemG}, {CLSID_HostCatalogItemH}};
// The fourth entry is the submenu "New". Its class id is registered in module.cpp as
// Submenu<kDatasetNewMenu>, and that id is what ties the two tables together: a change of one id
// has to be made in both places.
inline constexpr common::MenuItem kDataset[] = {{CLSID_HostCatalogItemF},
                                                {CLSID_HostCatalogItemG},
                                                {CLSID_HostCatalogItemH},
                                                {.clsid = CLSID_GxSurveyDatasetNewMenu, .group = true}};
// Differs from kDataset only in the submenu's class id, although both submenus list kNewSurveys.
inline constexpr common::MenuItem kFolder[] = {{CLSID_HostCatalogItemF},
                                               {CLSID_HostCatalogItemG},
                                               {CLSID_HostCatalogItemH},
                                               {.clsid = CLSID_GxSurveyFolderNewMenu, .group = true}};
inline constexpr common::MenuItem kUnits[] = {{CLSID_HostCatalogItemH},
                                              {.clsid = CLSID_GxUnitbasesFolderNewMenu, .group = true}};
// Here H stands before F, unlike in the arrays for surveys, datasets and folders.
inline constexpr common::MenuItem kQuantity[] = {{CLSID_HostCatalogItemH},
                                                 {CLSID_HostCatalogItemF},
                                                 {.clsid = CLSID_GxUnitbaseBaseNewMenu, .group = true}};
// Shared as the last part by six of the tables below, so a change here reaches all of them.
inline constexpr common::MenuItem kProperties[] = {{.clsid = CLSID_HostCatalogItemZ, .group = true}};
// Used by the "New" submenus of both datasets and folders.
inline constexpr common::MenuItem kNewSurveys[] = {{CLSID_NewSurveyCmd}, {CLSID_NewSurveyFolderCmd}};
inline constexpr common::MenuItem kNewUnit[] = {{CLSID_NewUnitbaseCmd}};

}  // namespace menu_items

// Commands can join through the category without an entry in kDataset: module.cpp registers
// RegisterCommand in CATID_GxDatasetMenuItems. Designated initializers must keep the order in
// which MenuTable declares its members, so a new one cannot go just anywhere.
inline constexpr common::MenuTable kDatasetMenu = {.name = u"Benchwise_SurveyDatasetMenu",
                                                   .caption = IDS_DATASET_MENU,
                                                   .first = menu_items::kDataset,
                                                   .category = CATID_GxDatasetMenuItems,
                                                   .groupMembers = false,
                                                   .last = menu_items::kProperties};
inline constexpr common::MenuTable kDatasetNewMenu = {
    .name = u"Benchwise_NewSurveyDatasetMenu", .caption = IDS_NEW_MENU, .first = menu_items::kNewSurveys};
// The lastMember id is that of LockCommand, which is not in kSurvey but belongs to
// CATID_GxProjectMenuItems by its registration. Keep that category and this id in step.
inline constexpr common::MenuTable kSurveyMenu = {.name = u"Benchwise_SurveyMenu",
                                                  .caption = IDS_SURVEY_MENU,
                                                  .first = menu_items::kSurvey,
                                                  .category = CATID_GxProjectMenuItems,
                                                  .lastMember = CLSID_LockSurveyCmd,
                                                  .last = menu_items::kProperties};
// Has neither a first nor a last part, so the fixed entries of kSurveyMenu are not listed for a
// hidden survey. UndeleteCommand belongs to this category by its registration in module.cpp.
inline constexpr common::MenuTable kHiddenSurveyMenu = {.name = u"Benchwise_SurveyMenu",
                                                        .caption = IDS_HIDDEN_SURVEY_MENU,
                                                        .category = CATID_GxProjectDeletedMenuItems,
                                                        .groupMembers = false};
inline constexpr common::MenuTable kFolderMenu = {.name = u"Benchwise_SurveyFolderMenu",
                                                  .caption = IDS_FOLDER_MENU,
                                                  .first = menu_items::kFolder,
                                                  .category = CATID_GxProjectFolderMenuItems,
                                                  .last = menu_items::kProperties};
inline constexpr common::MenuTable kFolderNewMenu = {
    .name = u"Benchwise_NewSurveyFolderMenu", .caption = IDS_NEW_MENU, .first = menu_items::kNewSurveys};
inline constexpr common::MenuTable kUnitsMenu = {.name = u"Benchwise_ScalarRefFolderMenu",
                                                 .caption = IDS_UNITS_MENU,
                                                 .first = menu_items::kUnits,
                                                 .category = CATID_GxUnitbaseFolderMenuItems,
                                                 .last = menu_items::kProperties};
// Names no category, as the other "New" tables do not; its one entry comes from kNewUnit.
inline constexpr common::MenuTable kUnitsNewMenu = {
    .name = u"Benchwise_NewScalarRefFolder", .caption = IDS_NEW_MENU, .first = menu_items::kNewUnit};
inline constexpr common::MenuTable kQuantityMenu = {.name = u"Benchwise_ScalarRefBaseMenu",
                                                    .caption = IDS_QUANTITY_MENU,
                                                    .first = menu_items::kQuantity,
                                                    .category = CATID_GxUnitbaseRootMenuItems,
                                                    .last = menu_items::kProperties};
inline constexpr common::MenuTable kQuantityNewMenu = {
    .name = u"Benchwise_NewScalarRefBase", .caption = IDS_NEW_MENU, .first = menu_items::kNewUnit};
inline constexpr common::MenuTable kUnitMenu = {.name = u"Benchwise_ScalarRefMenu",
                                                .caption = IDS_UNIT_MENU,
                                                .first = menu_items::kUnit,
                                                .category = CATID_GxUnitbaseMenuItems,
                                                .last = menu_items::kProperties};

}  // namespace treehost
