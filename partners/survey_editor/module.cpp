#include "com/module.h"

#include "idl/layerhost.h"
#include "idl/survey_editor.h"
#include "survey_editor/definitions.h"
#include "survey_editor/explorer/properties_tool.h"
#include "survey_editor/explorer/simple_row.h"
#include "survey_editor/formats/format_category.h"
#include "survey_editor/formats/format_environment.h"
#include "survey_editor/formats/unit_format.h"
#include "survey_editor/list_columns.h"
#include "survey_editor/survey_editor.h"

const com::Library com::thisLibrary = {
    .libid = "{9B7F67E6-C8DE-4B4B-955A-28A900100A81}"_guid,
    .name = u"Vosk Survey Editor",
    .classes =
        {
            com::Class<survey_editor::UnitFormat>(CLSID_SimpleUOMFormat, u"SurveyEditor.SimpleUOMFormat.1"),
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
        },
};
