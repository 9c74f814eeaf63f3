/*
 * Lists the COM classes of this library in one table, which is the definition of com::thisLibrary.
 * Each row ties a C++ class to the CLSID and the ProgID under which others ask for it. So the code
 * that needs an object doesn't have to name its C++ class: LastImport creates
 * CLSID_DataExchangeDef and gets the ExchangeDefinition of the first row, then asks it for
 * IChosenFormat.
 */
#include "com/module.h"

#include "idl/layerhost.h"
#include "idl/treehost.h"
#include "transferdesk/commands/catalog_commands.h"
#include "transferdesk/commands/explorer_export.h"
#include "transferdesk/commands/map_commands.h"
#include "transferdesk/exchange_definition.h"
#include "transferdesk/pages/dataset_page.h"
#include "transferdesk/pages/format_page.h"
#include "transferdesk/pages/general_page.h"
#include "transferdesk/pages/log_page.h"
#include "transferdesk/pages/quality_page.h"
#include "transferdesk/pages/reference_page.h"
#include "transferdesk/pages/survey_page.h"
#include "transferdesk/pages/unit_page.h"

using namespace transferdesk;

// Go by the row, not by likeness of names: QualityPage belongs to
// CLSID_PrefixSeparatorAndLogFileSettingPP, and MapImportCommand to CLSID_CorvaneImportCommand. A
// CLSID or ProgID is what clients hold on to, so a C++ class can be renamed freely while these two
// must stay. The commands are also put into component categories, through which a host can find
// classes it doesn't know by CLSID. The map and catalog commands differ in both of theirs, while
// the explorer command shares CATID_HostMapCommands with those of the map. The definition and the
// pages are in no category here.
const com::Library com::thisLibrary = {
    .libid = LIBID_Transferdesk,
    .name = u"Vosk Benchwise Transferdesk",
    .classes =
        {
            com::Class<ExchangeDefinition>(CLSID_DataExchangeDef, u"voskQuarto.Portnames.DataExchangeDef.1"),
            com::Class<MapImportCommand>(CLSID_CorvaneImportCommand,
                                         u"voskQuarto.Portnames.CorvaneImportCommand.1")
                .In({CATID_HostMapCommands, CATID_DataMenuItems}),
            com::Class<MapExportCommand>(CLSID_CorvaneExportCommand,
                                         u"voskQuarto.Portnames.CorvaneExportCommand.1")
                .In({CATID_HostMapCommands, CATID_DataMenuItems}),
            com::Class<CatalogImportCommand>(CLSID_PellionImportCommand,
                                             u"voskQuarto.Portnames.PellionImportCommand.1")
                .In({CATID_HostCatalogCommands, CATID_GxProjectMenuItems})
                .Programmable(),
            com::Class<CatalogExportCommand>(CLSID_PellionExportCommand,
                                             u"voskQuarto.Portnames.PellionExportCommand.1")
                .In({CATID_HostCatalogCommands, CATID_GxProjectMenuItems})
                .Programmable(),
            com::Class<ExplorerExportCommand>(CLSID_SurveyExplorerExportCommand,
                                              u"voskQuarto.Portnames.SurveyExplorerExportCommand.1")
                .In({CATID_HostMapCommands, CATID_SurveyExplorerCommands}),
            com::Class<GeneralPage>(CLSID_DataExchangeGeneralPP,
                                    u"voskQuarto.Portnames.DataExchangeGeneralPP.1")
                .Bare(),
            com::Class<FormatPage>(CLSID_SurveyFormatGeneralPP,
                                   u"voskQuarto.Portnames.SurveyFormatGeneralPP.1")
                .Bare(),
            com::Class<LogPage>(CLSID_DataExchangeLogFileSettingPP,
                                u"voskQuarto.Portnames.DataExchangeLogFileSettingPP.1"),
            com::Class<ReferencePage>(CLSID_SpatialReferencePP, u"voskQuarto.Portnames.SpatialReferencePP.1"),
            com::Class<UnitPage>(CLSID_CoordinateUnitAndRoundingPP,
                                 u"voskQuarto.Portnames.CoordinateUnitAndRoundingPP.1"),
            com::Class<QualityPage>(CLSID_PrefixSeparatorAndLogFileSettingPP,
                                    u"voskQuarto.Portnames.PrefixSeparatorAndLogFileSettingPP.1")
                .ProgrammableKey(),
            com::Class<SurveyPage>(CLSID_SurveySelectionPP, u"voskQuarto.Portnames.SurveySelectionPP.1"),
            com::Class<DatasetPage>(CLSID_SurveyDatasetAndSurveySelectionPP,
                                    u"voskQuarto.Portnames.SurveyDatasetAndSurveySelectionPP.1"),
        },
};
