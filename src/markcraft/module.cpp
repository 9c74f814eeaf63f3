#include "com/module.h"

#include "idl/survey_editor.h"
#include "markcraft/naming/point_naming.h"
#include "markcraft/point_tool/point_tool.h"
#include "markcraft/renderer/point_renderer.h"

using namespace markcraft;

const com::Library com::thisLibrary = {
    .libid = LIBID_Markcraft,
    .name = u"Vosk Benchwise Markcraft",
    .classes =
        {
            com::Class<PointNaming>(CLSID_MarkcraftSurveyEditorExtension,
                                    u"voskQuarto.PointPkg.SurveyEditorExtension.1")
                .In({CATID_SurveyEditorExtensions}),
            com::Class<PointRenderer>(CLSID_KVPointRenderer, u"voskQuarto.PointPkg.KVPointRenderer.1")
                .Programmable()
                .In({CATID_SurveyRenderers}),
            com::Class<PointTool>(CLSID_KVPointSETool, u"voskQuarto.PointPkg.KVPointSETool.1")
                .In({CATID_SurveyEditorTools}),
        },
};
