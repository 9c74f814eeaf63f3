#include "com/module.h"

#include "idl/survey_editor.h"
#include "markcraft/naming/point_naming.h"
#include "markcraft/point_tool/point_tool.h"
#include "markcraft/renderer/point_renderer.h"
#include "markcraft/snapping/point_snap_agent.h"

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
            com::Class<PointSnapAgent>(CLSID_KVPointRendererSnapAgent,
                                       u"voskQuarto.PointPkg.KVPointRendererSnapAgent.1")
                .In({CATID_HostSnapAgents}),
            com::Class<PointTool>(CLSID_KVPointSETool, u"voskQuarto.PointPkg.KVPointSETool.1")
                .In({CATID_SurveyEditorTools}),
        },
};
