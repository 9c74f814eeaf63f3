#include "com/module.h"

#include "idl/linecraft.h"
#include "idl/survey_editor.h"
#include "linecraft/editor/cogo_editor.h"
#include "linecraft/editor/settings_page.h"

using namespace linecraft;

const com::Library com::thisLibrary = {
    .libid = LIBID_Linecraft,
    .name = u"Vosk Benchwise Linecraft",
    .classes =
        {
            com::Class<COGOEditor>(CLSID_COGOSurveyEditorExtension,
                                   u"voskQuarto.COGOPkg.COGOSurveyEditorExtension.1")
                .In({CATID_SurveyEditorExtensions}),
            com::Class<SettingsPage>(CLSID_LinecraftPP, u"voskQuarto.COGOPkg.LinecraftPP.1"),
        },
};
