#include "com/module.h"

#include "common/conditions/query_view.h"
#include "idl/layerhost.h"
#include "idl/linecraft.h"
#include "linecraft/constructions/direction_distance.h"
#include "linecraft/editor/cogo_editor.h"
#include "linecraft/editor/settings_page.h"
#include "linecraft/measurement_classes.h"
#include "linecraft/pages/length_page.h"
#include "linecraft/pages/measurement_row.h"
#include "linecraft/pages/renderer_page.h"
#include "linecraft/renderer/measurement_renderer.h"
#include "linecraft/resource_ids.h"
#include "linecraft/stationing/stationing_content.h"
#include "linecraft/tools/construction_page.h"
#include "linecraft/tools/editor_tool.h"
#include "linecraft/traverse/traverse_content.h"

using namespace linecraft;

namespace {

// ---- tools of the survey editor

template <const ToolKind& kind, EditorTool::Content content>
HRESULT NewTool(IUnknown* outer, const GUID& iid, void** tool) {
  com::Ref<EditorTool> made;
  if (outer) return CLASS_E_NOAGGREGATION;
  RETURN_IF_FAILED(com::Create(&made, &kind, content));
  return made->QueryInterface(iid, tool);
}
template <const ToolKind& kind, EditorTool::Content content>
com::ClassEntry Tool(const CLSID& clsid, std::u16string_view progId) {
  return com::ClassEntry{.clsid = clsid, .progId = progId, .create = &NewTool<kind, content>}.In(
      {CATID_SurveyEditorTools});
}

template <class Its>
std::unique_ptr<ToolContent> Constructs(ToolSession* session) {
  return std::make_unique<ConstructionPage>(session, std::make_unique<Its>());
}

constexpr ToolKind kDirectionDistance = {.object = CLSID_COGODirDist,
                                         .surveyClass = CLSID_COGODirDistClass,
                                         .name = IDS_DIRECTION_DISTANCE,
                                         .bitmap = IDB_DIRECTION_DISTANCE,
                                         .category = IDS_BASIC_COMPUTATIONS,
                                         .categoryPriority = 10,
                                         .priority = 30,
                                         .bareKeys = true};

template <class Its>
std::unique_ptr<ToolContent> Shows(ToolSession* session) {
  return std::make_unique<Its>(session);
}
constexpr ToolKind kTraverse = {.object = CLSID_COGOTraverse,
                                .surveyClass = CLSID_COGOTraverseClass,
                                .name = IDS_TRAVERSE,
                                .bitmap = IDB_TRAVERSE,
                                .category = IDS_ADVANCED_COMPUTATIONS,
                                .categoryPriority = 40,
                                .priority = 10};

constexpr ToolKind kStationing = {.object = CLSID_COGOStationAndOffset,
                                  .surveyClass = CLSID_COGOStationAndOffsetClass,
                                  .name = IDS_STATION_AND_OFFSET,
                                  .bitmap = IDB_STATIONING,
                                  .category = IDS_ADVANCED_COMPUTATIONS,
                                  .categoryPriority = 40,
                                  .priority = 20};

// ---- searches

constexpr common::QueryViewSpec kMeasurementQuery = {.name = IDS_MEASUREMENTS_QUERY,
                                                     .objectName = IDS_MEASUREMENT,
                                                     .title = IDS_SEARCH_CRITERIA,
                                                     .dialog = IDD_QUERY,
                                                     .text = IDC_CRITERIA,
                                                     .button = IDC_QUERY_BUILDER,
                                                     .bitmap = IDB_MEASUREMENTS_QUERY,
                                                     .findClass = &FindComposites,
                                                     .findSecondClass = &FindMeasurements,
                                                     .includeReferenced = false};

template <const common::QueryViewSpec& spec>
com::ClassEntry Search(const CLSID& clsid, std::u16string_view progId) {
  return com::Class<common::QueryView<spec>>(clsid, progId).In({CATID_SurveyQueryDefViews});
}

}  // namespace

const com::Library com::thisLibrary = {
    .libid = LIBID_Linecraft,
    .name = u"Vosk Benchwise Linecraft",
    .classes =
        {
            com::Class<COGOEditor>(CLSID_COGOSurveyEditorExtension,
                                   u"voskQuarto.COGOPkg.COGOSurveyEditorExtension.1")
                .In({CATID_SurveyEditorExtensions}),
            com::Class<SettingsPage>(CLSID_LinecraftPP, u"voskQuarto.COGOPkg.LinecraftPP.1"),
            Tool<kDirectionDistance, &Constructs<DirectionDistance>>(CLSID_COGODirDistTool,
                                                                     u"voskQuarto.COGOPkg.COGODirDistTool.1"),
            Tool<kTraverse, &Shows<TraverseContent>>(CLSID_COGOTraverseTool,
                                                     u"voskQuarto.COGOPkg.COGOTraverseTool.1"),
            Tool<kStationing, &Shows<StationingContent>>(CLSID_COGOStationAndOffsetTool,
                                                         u"voskQuarto.COGOPkg.COGOStationAndOffsetTool.1"),
            com::Class<MeasurementRenderer>(CLSID_COGOMeasurementRenderer,
                                            u"voskQuarto.COGOPkg.COGOMeasurementRenderer.1")
                .Programmable()
                .In({CATID_SurveyRenderers}),
            com::Class<RendererPage>(CLSID_COGOMeasurementRendererGeneralPP,
                                     u"voskQuarto.COGOPkg.COGOMeasurementRendererGeneralPP.1")
                .In({CATID_RendererPages}),
            com::Class<LengthPage>(CLSID_COGOMeasurementRendererDirectionPP,
                                   u"voskQuarto.COGOPkg.COGOMeasurementRendererDirectionPP.1"),
            com::Class<MeasurementRow>(CLSID_COGOMeasurementListRow,
                                       u"voskQuarto.COGOPkg.COGOMeasurementListRow.1")
                .In({CATID_SurveyExplorerListRows}),
            Search<kMeasurementQuery>(CLSID_COGOMeasurementQueryDefView,
                                      u"voskQuarto.COGOPkg.COGOMeasurementQueryDefView.1"),
        },
};
