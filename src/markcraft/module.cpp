/*
 * Lists the COM classes that this module offers, as data: com::thisLibrary is a constant table
 * with one entry for each class. An entry ties a C++ class, given as the template argument, to its
 * CLSID, its ProgID and, as a rule, a component category under which a host can find it. The query
 * view is a shared template and gets its settings from a constant above the table. To offer a
 * further class, include its header and add an entry here.
 */
#include "com/module.h"

#include "common/conditions/query_view.h"
#include "common/points/point_classes.h"
#include "idl/layerhost.h"
#include "idl/survey_editor.h"
#include "markcraft/checks/difference_command.h"
#include "markcraft/checks/update_command.h"
#include "markcraft/doubles/doubled_points.h"
#include "markcraft/doubles/doubles_command.h"
#include "markcraft/doubles/zoom_page.h"
#include "markcraft/merge/merge_extension.h"
#include "markcraft/merge/merge_tool.h"
#include "markcraft/naming/point_naming.h"
#include "markcraft/pages/naming_page.h"
#include "markcraft/pages/prefix_page.h"
#include "markcraft/pages/renderer_page.h"
#include "markcraft/point_tool/point_tool.h"
#include "markcraft/renderer/point_renderer.h"
#include "markcraft/resource_ids.h"
#include "markcraft/snapping/point_snap_agent.h"
#include "markcraft/vertices/vertices_command.h"

using namespace markcraft;

namespace {

// Serves as the template argument of common::QueryView in the table below, so it must stay a
// constant expression. It can therefore hold resource IDs and the address of a function, but no
// text loaded from the resources, which is known only at run time. Designated initializers have to
// follow the order in which QueryViewSpec declares its members, so a further one goes in at its
// declared place, not simply at the end.
constexpr common::QueryViewSpec kPointQuery = {.name = IDS_POINTS,
                                               .objectName = IDS_XY_POINT,
                                               .title = IDS_SEARCH_CRITERIA,
                                               .dialog = IDD_QUERY,
                                               .text = IDC_CRITERIA,
                                               .button = IDC_QUERY_BUILDER,
                                               .helpFile = IDS_HELP_FILE,
                                               .bitmap = IDB_POINT,
                                               .findClass = &common::FindPointClass};

}  // namespace

// Clients know the classes by CLSID and ProgID, so both stay as they are when a C++ class is
// renamed: PrefixPage, for one, is registered as voskQuarto.PointPkg.PointPkgModelPP.1. The
// category has to fit the interface a host expects, since a host that searches by category finds
// just the classes entered there; PointNaming, MergeExtension and DoubledPoints share the one for
// editor extensions. DoublesZoomPage has no category, so whoever wants it has to name its CLSID.
const com::Library com::thisLibrary = {
    .libid = LIBID_Markcraft,
    .name = u"Vosk Benchwise Markcraft",
    .classes =
        {
            com::Class<PointNaming>(CLSID_MarkcraftSurveyEditorExtension,
                                    u"voskQuarto.PointPkg.SurveyEditorExtension.1")
                .In({CATID_SurveyEditorExtensions}),
            com::Class<PointRenderer>(CLSID_KVPointRenderer, u"voskQuarto.PointPkg.KVPointRenderer.1")
                .In({CATID_SurveyRenderers})
                .Programmable(),
            com::Class<PointSnapAgent>(CLSID_KVPointRendererSnapAgent,
                                       u"voskQuarto.PointPkg.KVPointRendererSnapAgent.1")
                .In({CATID_HostSnapAgents}),
            com::Class<PointTool>(CLSID_KVPointSETool, u"voskQuarto.PointPkg.KVPointSETool.1")
                .In({CATID_SurveyEditorTools}),
            com::Class<NamingPage>(CLSID_MarkcraftSurveyEditorPP,
                                   u"voskQuarto.PointPkg.PointPkgSurveyEditorPP.1")
                .In({CATID_SurveyEditorPages}),
            com::Class<PrefixPage>(CLSID_MarkcraftSurveyPP, u"voskQuarto.PointPkg.PointPkgModelPP.1")
                .In({CATID_SurveyPropertyPages})
                .Programmable(),
            com::Class<RendererPage>(CLSID_KVPointRendererGeneralPP,
                                     u"voskQuarto.PointPkg.KVPointRendererGeneralPP.1")
                .In({CATID_RendererPages}),
            com::Class<common::QueryView<kPointQuery>>(CLSID_KVPointQueryDefView,
                                                       u"voskQuarto.PointPkg.KVPointQueryDefView.1")
                .In({CATID_SurveyQueryDefViews}),

            // ---- merging points
            com::Class<MergeTool>(CLSID_SurveyPointMergeTool, u"voskQuarto.PointPkg.SurveyPointMergeTool.1")
                .In({CATID_HostMapCommands}),
            com::Class<MergeExtension>(CLSID_SurveyPointMergeToolExtension,
                                       u"voskQuarto.PointPkg.SurveyPointMergeToolExtension.1")
                .In({CATID_SurveyEditorExtensions}),

            // ---- doubled points, coordinates that disagree, points behind their coordinates
            com::Class<DoubledPoints>(CLSID_SurveyPointInToleranceCommandExtension,
                                      u"voskQuarto.PointPkg.SurveyPointInToleranceCommandExtension.1")
                .In({CATID_SurveyEditorExtensions}),
            com::Class<DoublesCommand>(CLSID_SurveyPointInToleranceCommand,
                                       u"voskQuarto.PointPkg.PointInToleranceCommand.1")
                .In({CATID_HostMapCommands}),
            com::Class<DoublesZoomPage>(CLSID_PointInToleranceConflictGeneralPP,
                                        u"voskQuarto.PointPkg.PointInToleranceConflictGeneralPP.1"),
            com::Class<DifferenceCommand>(CLSID_CoordinateOutOfToleranceCommand,
                                          u"voskQuarto.PointPkg.CoordinateOutOfToleranceCommand.1")
                .In({CATID_HostMapCommands}),
            com::Class<UpdateCommand>(CLSID_SurveyPointUpdateCommand,
                                      u"voskQuarto.PointPkg.SurveyPointUpdateCommand.1")
                .In({CATID_HostMapCommands}),

            // ---- points on the corners of features
            com::Class<VerticesCommand>(CLSID_CreatePointsOnVertexCommand,
                                        u"voskQuarto.PointPkg.CreatePointsOnVertexCommand.1")
                .In({CATID_HostMapCommands}),
        },
};
