#include "com/module.h"

#include "idl/survey_editor.h"
#include "survey_editor/formats/format_category.h"
#include "survey_editor/formats/format_environment.h"
#include "survey_editor/formats/unit_format.h"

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
        },
};
