/*
 * Declares to COM what this library contains: its identity, its name and the classes that clients
 * can create by CLSID. The entries fall into groups: unit formats with their options page, the
 * editor itself, definitions and lists of survey objects, and the toolbar with its commands. Some
 * also carry a component category, by which a host can find them without knowing their CLSIDs.
 * Code within the library needn't come this way: result_set.cpp makes SingleObjectDefinition and
 * MultiObjectDefinition directly, through com::Create and com::Make.
 */
#include "com/module.h"

#include "idl/layerhost.h"
#include "idl/survey_editor.h"
#include "survey_editor/commands/map_tools.h"
#include "survey_editor/commands/new_object_menu.h"
#include "survey_editor/commands/target_box.h"
#include "survey_editor/commands/toolbar.h"
#include "survey_editor/commands/toolbar_commands.h"
#include "survey_editor/definitions.h"
#include "survey_editor/explorer/properties_tool.h"
#include "survey_editor/explorer/simple_row.h"
#include "survey_editor/formats/format_category.h"
#include "survey_editor/formats/format_environment.h"
#include "survey_editor/formats/unit_format.h"
#include "survey_editor/formats/units_page.h"
#include "survey_editor/list_columns.h"
#include "survey_editor/survey_editor.h"

// An entry ties a C++ class to its CLSID and ProgID. Clients and registrations hold on to these
// identifiers, so a C++ class may be renamed freely, but a changed CLSID or ProgID cuts off those
// who use the old one. SnapAgents is the one entry declared as a singleton. NewObjectMenu and
// NewObjectCommand stand without the category that the other commands have, so a search by
// category doesn't list them. ListColumn has no entry either, because ListColumns makes its
// columns itself in Add.
const com::Library com::thisLibrary =
    {
        .libid = "{9B7F67E6-C8DE-4B4B-955A-28A900100A81}"_guid,
        .name = u"Vosk Survey Editor",
        .classes =
            {
                com::Class<survey_editor::UnitFormat>(CLSID_SimpleUOMFormat,
                                                      u"SurveyEditor.SimpleUOMFormat.1"),
                com::Class<survey_editor::UnitFormatCategory>(CLSID_UOMFormatCategory,
                                                              u"SurveyEditor.UOMFormatCategory.1"),
                com::Class<survey_editor::FormatEnvironment>(CLSID_UOMFormatEnvironment,
                                                             u"SurveyEditor.UOMFormatEnvironment.1"),
                com::Class<survey_editor::SurveyEditor>(CLSID_SurveyEditor, u"SurveyEditor.SurveyEditor.1")
                    .In({CATID_MxExtensions}),
                com::Class<survey_editor::SingleObjectDefinition>(CLSID_SingleObjectResultSetDef,
                                                                  u"SurveyEditor.SingleObjectResultSetDef.1"),
                com::Class<survey_editor::MultiObjectDefinition>(CLSID_MultiObjectResultSetDef,
                                                                 u"SurveyEditor.MultiObjectResultSetDef.1"),
                com::Class<survey_editor::ListColumns>(CLSID_SurveyExplorerListColumns,
                                                       u"SurveyEditor.SurveyExplorerListColumns.1"),
                com::Class<survey_editor::SimpleRow>(CLSID_SimpleSurveyObjectListRow,
                                                     u"SurveyEditor.SimpleSurveyObjectListRow.1"),
                com::Class<survey_editor::PropertiesTool>(CLSID_SimpleSurveyObjectSETool,
                                                          u"SurveyEditor.SimpleSurveyObjectSETool.1"),
                com::Class<survey_editor::UnitsPage>(CLSID_SurveyEditorUOMFormatsPP,
                                                     u"SurveyEditor.SurveyEditorUOMFormatsPP.1"),
                com::Singleton<survey_editor::SnapAgents>(CLSID_SurveySnapAgentManager,
                                                          u"SurveyEditor.SurveySnapAgentManager.1"),
                com::Class<common::Toolbar<survey_editor::kToolbar>>(CLSID_SurveyEditorToolbar,
                                                                     u"SurveyEditor.SurveyEditorToolbar.1")
                    .In({CATID_HostMapBars}),
                com::Class<survey_editor::SelectTool>(CLSID_SelectTool, u"SurveyEditor.SelectTool.1")
                    .In({CATID_HostMapCommands}),
                com::Class<survey_editor::MapToolCommand>(survey_editor::CLSID_MapToolCommand,
                                                          u"SurveyEditor.MapToolCommand.1")
                    .In({CATID_HostMapCommands}),
                com::Class<survey_editor::ExplorerCommand>(survey_editor::CLSID_ExplorerCommand,
                                                           u"SurveyEditor.ExplorerCommand.1")
                    .In({CATID_HostMapCommands}),
                com::Class<survey_editor::FeaturesCommand>(survey_editor::CLSID_FeaturesCommand,
                                                           u"SurveyEditor.FeaturesCommand.1")
                    .In({CATID_HostMapCommands}),
                com::Class<survey_editor::OptionsCommand>(CLSID_OptionsCommand,
                                                          u"SurveyEditor.OptionsCommand.1")
                    .In({CATID_HostMapCommands}),
                com::Class<survey_editor::TargetBox>(survey_editor::CLSID_TargetSurveyBox,
                                                     u"SurveyEditor.TargetSurveyBox.1")
                    .In({CATID_HostMapCommands}),
                com::Class<survey_editor::NewObjectMenu>(survey_editor::CLSID_NewObjectMenu,
                                                         u"SurveyEditor.NewObjectMenu.1"),
                com::Class<survey_editor::NewObjectCommand>(survey_editor::CLSID_NewObjectCommand,
                                                            u"SurveyEditor.NewObjectCommand.1"),
            },
};
