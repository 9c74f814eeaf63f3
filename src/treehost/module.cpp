/*
 * Describes the whole COM library in one constant: its classes with their class ids, program ids
 * and categories, the display names of its own categories, and two hooks for registration. Three
 * small templates build most class entries: one for plain classes, one for context menus and one
 * for submenus, where the menus take their contents from the tables in menus.h. Menus, submenus
 * and commands find each other through class ids and categories, so an id used in a menu table
 * needs its class entry here. The hooks also keep the category cache in line with kCategories.
 */
#include "com/module.h"

#include "com/categories.h"
#include "common/categories.h"
#include "os/registry.h"
#include "treehost/categories.h"
#include "treehost/commands/new_dataset.h"
#include "treehost/commands/survey_commands.h"
#include "treehost/menus.h"
#include "treehost/survey_extension.h"
#include "treehost/surveys/dataset_entry.h"
#include "treehost/surveys/dataset_extension.h"
#include "treehost/surveys/folder_entry.h"
#include "treehost/units/new_unit.h"
#include "treehost/units/unit_browsing.h"
#include "treehost/units/unit_entries.h"

using namespace treehost;

namespace {

// Sheets keep under these what the user chose for them.
HRESULT RegisterSettings() {
  // These keys lie under the current user, so registration makes them for the account that runs it
  // and for no other.
  const os::RegistryKey sheets(HKEY_CURRENT_USER, u"Software\\Vosk\\Pellion\\PropertySheets");
  // The result is dropped on purpose here and on the next key: a key that cannot be made does not
  // stop the registration.
  static_cast<void>((sheets / u"SurveyDataset Properties").Create());
  static_cast<void>((sheets / u"Survey Properties").Create());
  // The same product and category list are loaded by SurveyExtension::FinalConstruct, so a
  // category added to kCategories is both registered and loaded.
  for (const CATID& category : kCategories) common::RegisterInCategoryCache(kProduct, category);
  return S_OK;
}

// Takes back the cache entries only. The property sheet keys, and what sheets have stored in them,
// stay in the registry.
HRESULT UnregisterSettings() {
  for (const CATID& category : kCategories) common::UnregisterFromCategoryCache(kProduct, category);
  return S_OK;
}

// T appears in no parameter, so the compiler cannot deduce it and each call has to name it.
// Without a third argument the class joins no category, as with SurveyEntry, which no category
// lists.
template <class T>
com::ClassEntry Entry(const CLSID& clsid, std::u16string_view progId,
                      std::initializer_list<CATID> categories = {}) {
  return com::Class<T>(clsid, progId).In(categories).Programmable();
}

// The table is a template argument, not a constructor argument, so each table yields a distinct
// class that can be created from its class id alone. A reference argument needs an object with
// static storage, which the inline constexpr tables in menus.h are.
template <const common::MenuTable& kTable>
com::ClassEntry Shortcut(const CLSID& clsid, std::u16string_view progId) {
  return com::Class<common::ContextMenu<kTable>>(clsid, progId).In({CATID_HostCatalogMenus}).Programmable();
}
// Like Shortcut, but built on common::Menu in place of common::ContextMenu; it serves the four
// "New" tables.
template <const common::MenuTable& kTable>
com::ClassEntry Submenu(const CLSID& clsid, std::u16string_view progId) {
  return com::Class<common::Menu<kTable>>(clsid, progId).In({CATID_HostCatalogMenus}).Programmable();
}

}  // namespace

// Entries that call com::Class directly, such as LockCommand, skip the Programmable() step of the
// helpers, and SurveyExtension is the one singleton. Some commands are in two kinds of category:
// LockCommand is in CATID_HostCatalogCommands as a command and in CATID_GxProjectMenuItems so that
// kSurveyMenu's category covers it. Seven of the eight categories named at the end are those of
// the seven context menus; a new context menu with its own category needs a line there, a class
// entry and a table.
const com::Library com::thisLibrary = {
    .libid = "{15E233E1-FAA4-11D3-BBE2-204C4F4F5020}"_guid,
    .name = u"Vosk Benchwise Treehost",
    .classes =
        {
            Entry<SurveyEntry>(CLSID_GxSurvey, u"voskQuarto.Kelvar.GxSurvey.1"),
            Shortcut<kSurveyMenu>(CLSID_GxSurveyMenu, u"voskQuarto.Kelvar.GxSurveyMenu.1"),
            Entry<NewSurveyCommand>(CLSID_NewSurveyCmd, u"voskQuarto.Kelvar.NewSurveyCmd.1",
                                    {CATID_HostCatalogCommands}),
            Entry<FolderEntry>(CLSID_GxSurveyFolder, u"voskQuarto.Kelvar.GxSurveyFolder.1"),
            Shortcut<kFolderMenu>(CLSID_GxSurveyFolderMenu, u"voskQuarto.Kelvar.GxSurveyFolderMenu.1"),
            Submenu<kFolderNewMenu>(CLSID_GxSurveyFolderNewMenu,
                                    u"voskQuarto.Kelvar.GxSurveyFolderNewMenu.1"),
            Entry<NewFolderCommand>(CLSID_NewSurveyFolderCmd, u"voskQuarto.Kelvar.NewSurveyFolderCmd.1",
                                    {CATID_HostCatalogCommands}),
            Entry<UnitFolderEntry>(CLSID_GxUnitbasesFolder, u"voskQuarto.Kelvar.GxUnitbasesFolder.1",
                                   {CATID_HostCatalogRootObjects}),
            Entry<QuantityEntry>(CLSID_GxUnitbaseBase, u"voskQuarto.Kelvar.GxUnitbaseBase.1"),
            Entry<UnitEntry>(CLSID_GxUnitbase, u"voskQuarto.Kelvar.GxUnitbase.1"),
            Shortcut<kUnitsMenu>(CLSID_GxUnitbasesFolderMenu, u"voskQuarto.Kelvar.GxUnitbasesFolderMenu.1"),
            Submenu<kUnitsNewMenu>(CLSID_GxUnitbasesFolderNewMenu,
                                   u"voskQuarto.Kelvar.GxUnitbasesFolderNewMenu.1"),
            Shortcut<kQuantityMenu>(CLSID_GxUnitbaseBaseMenu, u"voskQuarto.Kelvar.GxUnitbaseBaseMenu.1"),
            Submenu<kQuantityNewMenu>(CLSID_GxUnitbaseBaseNewMenu,
                                      u"voskQuarto.Kelvar.GxUnitbaseBaseNewMenu.1"),
            Shortcut<kUnitMenu>(CLSID_GxUnitbaseMenu, u"voskQuarto.Kelvar.GxUnitbaseMenu.1"),
            Entry<UnitFactory>(CLSID_GxUnitbaseFactory, u"voskQuarto.Kelvar.GxUnitbaseFactory.1",
                               {CATID_HostCatalogObjectFactories}),
            Entry<UnitFilter>(CLSID_GxFilterUnitbases, u"voskQuarto.Kelvar.GxFilterUnitbases.1",
                              {CATID_HostCatalogFilters, CATID_HostCatalogFilters2}),
            Entry<NewUnitCommand>(CLSID_NewUnitbaseCmd, u"voskQuarto.Kelvar.NewUnitbaseCmd.1",
                                  {CATID_HostCatalogCommands}),
            Entry<DatasetExtension>(CLSID_GxSurveyDatasetExtension, u"voskQuarto.Kelvar.GxSurveyFactory.1",
                                    {CATID_HostCatalogDatasetExtensions}),
            Entry<DatasetEntry>(CLSID_GxSurveyDataset, u"voskQuarto.Kelvar.GxSurveyDataset.1"),
            Shortcut<kDatasetMenu>(CLSID_GxSurveyDatasetMenu, u"voskQuarto.Kelvar.GxSurveyDatasetMenu.1"),
            Submenu<kDatasetNewMenu>(CLSID_GxSurveyDatasetNewMenu,
                                     u"voskQuarto.Kelvar.GxSurveyDatasetNewMenu.1"),
            Entry<NewDatasetCommand>(CLSID_NewSurveyDatasetCmd, u"voskQuarto.Kelvar.NewSurveyDatasetCmd.1",
                                     {CATID_HostCatalogCommands, CATID_HostCatalogNewItems}),
            com::Class<LinkCommand>(CLSID_FC2SDSLinkCmd, u"voskQuarto.Kelvar.FC2SDSLinkCmd.1")
                .In({CATID_HostCatalogClassCommandsA, CATID_HostCatalogClassCommandsB,
                     CATID_HostCatalogClassCommandsC, CATID_HostCatalogClassCommandsD}),
            com::Class<RegisterCommand>(CLSID_RegisterAsVersionedCmd,
                                        u"voskQuarto.Kelvar.RegisterAsVersionedCmd.1")
                .In({CATID_HostCatalogCommands, CATID_GxDatasetMenuItems}),
            com::Class<LockCommand>(CLSID_LockSurveyCmd, u"voskQuarto.Kelvar.LockSurveyCmd.1")
                .In({CATID_HostCatalogCommands, CATID_GxProjectMenuItems}),
            com::Singleton<SurveyExtension>(CLSID_PellionSurveyExtension,
                                            u"voskQuarto.Kelvar.PellionSurveyExtension.1")
                .In({CATID_HostCatalogExtensions}),
            com::Class<UndeleteCommand>(CLSID_UndeleteSurveyCmd, u"voskQuarto.Kelvar.UndeleteSurvey.1")
                .In({CATID_HostCatalogCommands, CATID_GxProjectDeletedMenuItems}),
            Shortcut<kHiddenSurveyMenu>(CLSID_GxSurveyDeletedMenu,
                                        u"voskQuarto.Kelvar.GxSurveyDeletedMenu.1"),
        },
    .categories =
        {
            {CATID_SurveyModels, u"Vosk Benchwise Survey Models"},
            {CATID_GxDatasetMenuItems, u"Vosk Benchwise GxDataset Menu Items"},
            {CATID_GxProjectMenuItems, u"Vosk Benchwise GxProject Menu Items"},
            {CATID_GxProjectDeletedMenuItems, u"Vosk Benchwise GxProject Deleted Menu Items"},
            {CATID_GxProjectFolderMenuItems, u"Vosk Benchwise GxProjectFolder Menu Items"},
            {CATID_GxUnitbaseFolderMenuItems, u"Vosk Benchwise GxUnitbaseFolder Menu Items"},
            {CATID_GxUnitbaseRootMenuItems, u"Vosk Benchwise GxUnitbase Root Menu Items"},
            {CATID_GxUnitbaseMenuItems, u"Vosk Benchwise GxUnitbase Menu Items"},
        },
    .onRegister = &RegisterSettings,
    .onUnregister = &UnregisterSettings,
};
