/*
 * Describes the library to COM in one constant: its id and name, the classes it can create, and
 * two component categories with their descriptions. Each class entry joins a C++ type to a class
 * id and a versioned program id, and In() names the categories the class is listed under. The
 * options page and the options command have no category, so they are reached by their ids alone.
 * Several entries share one template: ComputeCommand stands behind four commands and
 * ShowSelectionCommand behind two, told apart by the constant in the angle brackets. Such a
 * constant must therefore stay with its own class id.
 */
#include "com/module.h"

#include "calcweb/commands/compute_commands.h"
#include "calcweb/commands/log_commands.h"
#include "calcweb/commands/menus.h"
#include "calcweb/commands/network_box.h"
#include "calcweb/network_extension.h"
#include "calcweb/options_page.h"
#include "idl/layerhost.h"

using namespace calcweb;

// Class ids and program ids are the names by which others ask for these classes, so an entry can
// change its C++ type freely but not its ids. CLSID_Benchwise is also what
// NetworkExtension::GetClassID answers for its stored data, and CLSID_ComputationSequenceMenu is
// the bar that NetworkExtension::MenuWanted looks up for the log's popup menu; with another id
// there, no menu would open. Names are no guide to the pairs: kComputeParents belongs to
// CLSID_ComputeSelectionCmd. The designated initializers have to keep the order in which
// com::Library declares its members, as C++ demands.
const com::Library com::thisLibrary =
    {
        .libid = "{3602E923-4F61-11D5-B390-009027BE2299}"_guid,
        .name = u"Vosk Benchwise Calcweb",
        .classes =
            {
                com::Class<NetworkExtension>(CLSID_Benchwise, u"voskQuarto.Kelvar.Benchwise.1")
                    .In({CATID_MxExtensions}),
                com::Class<common::Toolbar<kToolbar>>(CLSID_ComputationNetworkTbr,
                                                      u"voskQuarto.Kelvar.ComputationNetworkTbr.1")
                    .In({CATID_HostMapBars}),
                com::Class<ComputeCommand<kComputeAll>>(CLSID_ComputeAllCmd,
                                                        u"voskQuarto.Kelvar.ComputeAllCmd.1")
                    .In({CATID_HostMapCommands}),
                com::Class<ComputeCommand<kComputeParents>>(CLSID_ComputeSelectionCmd,
                                                            u"voskQuarto.Kelvar.ComputeSelectionCmd.1")
                    .In({CATID_HostMapCommands, CATID_SurveyComputeCommands}),
                com::Class<ComputeCommand<kCompute>>(CLSID_ComputeCmd, u"voskQuarto.Kelvar.ComputeCmd.1")
                    .In({CATID_HostMapCommands, CATID_SurveyComputeCommands}),
                com::Class<ComputeCommand<kComputeDependent>>(CLSID_ComputeDependentCmd,
                                                              u"voskQuarto.Kelvar.ComputeDependentCmd.1")
                    .In({CATID_HostMapCommands, CATID_SurveyComputeCommands}),
                com::Class<common::ContextMenu<kLogMenu>>(CLSID_ComputationSequenceMenu,
                                                          u"voskQuarto.Kelvar.ComputationSequenceMenu.1")
                    .In({CATID_HostMapBars}),
                com::Class<OptionsPage>(CLSID_ComputationNetworkGeneralPP,
                                        u"voskQuarto.Kelvar.ComputationNetworkGeneralPP.1"),
                com::Class<common::Menu<kNetworkMenu>>(CLSID_ComputationNetworkMenu,
                                                       u"voskQuarto.Kelvar.ComputationNetworkMenu.1")
                    .In({CATID_HostMapBars}),
                com::Class<OptionsCommand>(CLSID_ComputationNetworkPropertiesCmd,
                                           u"voskQuarto.Kelvar.ComputationNetworkPropertiesCmd.1"),
                com::Class<ShowSelectionCommand<kShowDetails>>(CLSID_ShowDetailsMenuItem,
                                                               u"voskQuarto.Kelvar.ShowDetailsMenuItem.1")
                    .In({CATID_HostMapCommands, CATID_NetworkMenuItems}),
                com::Class<ShowSelectionCommand<kShowList>>(CLSID_ShowListMenuItem,
                                                            u"voskQuarto.Kelvar.ShowListMenuItem.1")
                    .In({CATID_HostMapCommands, CATID_NetworkMenuItems}),
                com::Class<NetworkBox>(CLSID_SurveyNetworkCtrl, u"voskQuarto.Kelvar.SurveyNetworkCtrl.1")
                    .In({CATID_HostMapCommands}),
                com::Class<DatumPointsCommand>(CLSID_ShowDatumPointsCmd,
                                               u"voskQuarto.Kelvar.ShowDatumPointsCmd.1")
                    .In({CATID_HostMapCommands}),
                com::Class<LogCommand>(CLSID_ShowComputationLogCmd,
                                       u"voskQuarto.Kelvar.ShowComputationLogCmd.1")
                    .In({CATID_HostMapCommands}),
                com::Class<EditorBarCommand>(CLSID_SurveyEditorToolBarCommand,
                                             u"voskQuarto.Kelvar.SurveyEditorToolBarCommand.1")
                    .In({CATID_HostMapCommands, CATID_NetworkMenuItems}),
            },
        .categories =
            {
                {CATID_NetworkToolbarItems, u"Vosk Benchwise Benchwise Toolbar Items"},
                {CATID_NetworkMenuItems, u"Vosk Benchwise Benchwise Menu Items"},
            },
};
