/*
 * Builds the table of the library's COM classes: com::thisLibrary ties a CLSID and a ProgID to a
 * way of creating the object and, where hosts look it up that way, to component categories. The
 * tools share the class CogoTool and the searches the template common::QueryView; they differ by
 * constants given as template arguments. A tool's path runs from its ToolKind and a content
 * function through NewTool to a CogoTool that is handed both. The descriptions are constexpr, so
 * they are ready before the table is built, whatever the order of dynamic initialization.
 */
#include "com/module.h"

#include "com/categories.h"
#include "common/conditions/query_view.h"
#include "idl/layerhost.h"
#include "idl/linecraft.h"
#include "linecraft/constructions/constructions.h"
#include "linecraft/curves/curves.h"
#include "linecraft/editor/cogo_editor.h"
#include "linecraft/editor/correction_tool.h"
#include "linecraft/editor/settings_page.h"
#include "linecraft/measurement_classes.h"
#include "linecraft/pages/length_page.h"
#include "linecraft/pages/measurement_row.h"
#include "linecraft/pages/renderer_page.h"
#include "linecraft/renderer/measurement_renderer.h"
#include "linecraft/resource_ids.h"
#include "linecraft/stationing/stationing_content.h"
#include "linecraft/tools/cogo_tool.h"
#include "linecraft/tools/construction_page.h"
#include "linecraft/traverse/traverse_content.h"

using namespace linecraft;

namespace {

// ---- tools of the survey editor

template <const ToolKind& kind, CogoTool::Content content>
HRESULT NewTool(IUnknown* outer, const GUID& iid, void** tool) {
  // Holds its own reference until the function returns. If QueryInterface succeeds, the caller's
  // reference keeps the tool alive; if it fails, this was the last one and the tool goes away with
  // it.
  com::Ref<CogoTool> made;
  // COM's answer to a caller that wants the object as part of an outer one. It comes before the
  // creation, so that nothing is made in vain.
  if (outer) return CLASS_E_NOAGGREGATION;
  RETURN_IF_FAILED(com::Create(&made, &kind, content));
  return made->QueryInterface(iid, tool);
}
// Makes the table entry of a tool. Both descriptions are template arguments, so every pair of kind
// and content gets a NewTool with an address of its own, and create can be a plain function
// pointer with nothing captured. A kind must therefore have static storage, as the constants below
// do; a local variable wouldn't compile.
template <const ToolKind& kind, CogoTool::Content content>
com::ClassEntry Tool(const CLSID& clsid, std::u16string_view progId) {
  // The category is put in here, so an entry made through Tool is listed among the editor's tools
  // without naming it again in the table.
  return com::ClassEntry{.clsid = clsid, .progId = progId, .create = &NewTool<kind, content>}.In(
      {CATID_SurveyEditorTools});
}

// Turns a factory of constructions into a content function. CogoTool wants a function that takes a
// session, while the factories take nothing, so the factory becomes part of the function's type:
// Constructs<&NewDeltaXY> is an ordinary function that makes a page around a new delta
// construction.
template <std::unique_ptr<const Construction> (*create)()>
std::unique_ptr<ToolContent> Constructs(ToolSession* session) {
  // The construction is made anew at every call and handed over to the page, so two tools of the
  // same kind never share one.
  return std::make_unique<ConstructionPage>(session, create());
}

// In a ToolKind, object is the class of the computation and surveyClass the class that stores it;
// kDirectionDistances below searches by the same surveyClass, so the two must stay alike.
// Designated initializers have to follow the order in which the members are declared, also when
// one is added. The name and the bitmap are used again for the search.
constexpr ToolKind kDirectionDistance = {.object = CLSID_COGODirDist,
                                         .surveyClass = CLSID_COGODirDistClass,
                                         .name = IDS_DIRECTION_DISTANCE,
                                         .bitmap = IDB_DIRECTION_DISTANCE,
                                         .category = IDS_BASIC_COMPUTATIONS,
                                         .categoryPriority = 10,
                                         .priority = 30,
                                         .bareKeys = true};
// Shares its category with the direction and distance tool, and so repeats its categoryPriority of
// 10. The priority tells the tools within a category apart: 30 there, 40 here and 20 for the
// deltas below.
constexpr ToolKind kDeflectionAngle = {.object = CLSID_COGODeflAngleDist,
                                       .surveyClass = CLSID_COGODeflAngleDistClass,
                                       .name = IDS_DEFLECTION_ANGLE,
                                       .bitmap = IDB_DEFLECTION_ANGLE,
                                       .category = IDS_BASIC_COMPUTATIONS,
                                       .categoryPriority = 10,
                                       .priority = 40,
                                       .bareKeys = true};
// Leaves out bareKeys, which then has the default that ToolKind gives it, as in the intersections,
// the fillet curve and the traverse.
constexpr ToolKind kDeltaXY = {.object = CLSID_COGODeltaXY,
                               .surveyClass = CLSID_COGODeltaXYClass,
                               .name = IDS_DELTA_XY,
                               .bitmap = IDB_DELTA_XY,
                               .category = IDS_BASIC_COMPUTATIONS,
                               .categoryPriority = 10,
                               .priority = 20};
// First of three kinds in the category of intersections. They all carry categoryPriority 20, and
// their priorities 10, 20 and 30 differ, with gaps in which another kind would fit without
// renumbering.
constexpr ToolKind kDirectionIntersection = {.object = CLSID_COGODirDirInter,
                                             .surveyClass = CLSID_COGODirDirInterClass,
                                             .name = IDS_DIRECTION_INTERSECTION,
                                             .bitmap = IDB_DIRECTION_INTERSECTION,
                                             .category = IDS_INTERSECTIONS,
                                             .categoryPriority = 20,
                                             .priority = 10};
// The mixed case has a class of its own and isn't a variant of either neighbour, so it needs its
// own object, table entry and search as well.
constexpr ToolKind kDirectionDistanceIntersection = {.object = CLSID_COGODirDistInter,
                                                     .surveyClass = CLSID_COGODirDistInterClass,
                                                     .name = IDS_DIRECTION_DISTANCE_INTERSECTION,
                                                     .bitmap = IDB_DIRECTION_DISTANCE_INTERSECTION,
                                                     .category = IDS_INTERSECTIONS,
                                                     .categoryPriority = 20,
                                                     .priority = 20};
// Last of the intersections; a new one would repeat the category and its 20 and take a priority
// not yet used here.
constexpr ToolKind kDistanceIntersection = {.object = CLSID_COGODistDistInter,
                                            .surveyClass = CLSID_COGODistDistInterClass,
                                            .name = IDS_DISTANCE_INTERSECTION,
                                            .bitmap = IDB_DISTANCE_INTERSECTION,
                                            .category = IDS_INTERSECTIONS,
                                            .categoryPriority = 20,
                                            .priority = 30};

// The category of curves has categoryPriority 30. The two curves have priorities 10 and 20, which
// may repeat those of other categories since the category's number already separates them.
constexpr ToolKind kCircularCurve = {.object = CLSID_COGOCircularCurve,
                                     .surveyClass = CLSID_COGOCircularCurveClass,
                                     .name = IDS_CIRCULAR_CURVE,
                                     .bitmap = IDB_CIRCULAR_CURVE,
                                     .category = IDS_CURVES,
                                     .categoryPriority = 30,
                                     .priority = 10,
                                     .bareKeys = true};
// Has the same category values as the circular curve; a different categoryPriority here would give
// one category two places.
constexpr ToolKind kFilletCurve = {.object = CLSID_COGOFilletCurve,
                                   .surveyClass = CLSID_COGOFilletCurveClass,
                                   .name = IDS_FILLET_CURVE,
                                   .bitmap = IDB_FILLET_CURVE,
                                   .category = IDS_CURVES,
                                   .categoryPriority = 30,
                                   .priority = 20};

// The counterpart of Constructs for contents that aren't built from a Construction. The content
// type needs a constructor that takes the session, and the result has the same signature, so Tool
// accepts either kind of function.
template <class Its>
std::unique_ptr<ToolContent> Shows(ToolSession* session) {
  return std::make_unique<Its>(session);
}
// Goes into the table with Shows<TraverseContent>, since a traverse has a content class of its own
// and no construction behind it. The category has 40, after the 10, 20 and 30 of the others.
constexpr ToolKind kTraverse = {.object = CLSID_COGOTraverse,
                                .surveyClass = CLSID_COGOTraverseClass,
                                .name = IDS_TRAVERSE,
                                .bitmap = IDB_TRAVERSE,
                                .category = IDS_ADVANCED_COMPUTATIONS,
                                .categoryPriority = 40,
                                .priority = 10};

// Like the traverse it brings its own content class, StationingContent. Both share category and
// 40, with 10 and 20 as their priorities.
constexpr ToolKind kStationing = {.object = CLSID_COGOStationAndOffset,
                                  .surveyClass = CLSID_COGOStationAndOffsetClass,
                                  .name = IDS_STATION_AND_OFFSET,
                                  .bitmap = IDB_STATIONING,
                                  .category = IDS_ADVANCED_COMPUTATIONS,
                                  .categoryPriority = 40,
                                  .priority = 20,
                                  .bareKeys = true};

// ---- searches

constexpr common::QueryViewSpec kQuery = {.title = IDS_SEARCH_CRITERIA,
                                          .dialog = IDD_QUERY,
                                          .text = IDC_CRITERIA,
                                          .button = IDC_QUERY_BUILDER,
                                          .helpFile = IDS_HELP_FILE,
                                          .includeReferenced = false};
// Derived from kQuery, which is constant and stays as it is, so dialog, help file and
// includeReferenced are stated once. Measurements live in two classes, and both are given as
// functions that look them up in a dataset; either may find none and give null.
constexpr common::QueryViewSpec kMeasurementQuery = kQuery.For(
    IDS_MEASUREMENTS_QUERY, IDS_MEASUREMENT, IDB_MEASUREMENTS_QUERY, &FindComposites, &FindMeasurements);
// A computation is stored in a single class, so its CLSID as template argument takes the place of
// the finder functions. It must be the class CLSID, the one with Class at its end, and not that of
// the object.
constexpr common::QueryViewSpec kDirectionDistances =
    kQuery.ForComputations<CLSID_COGODirDistClass>(IDS_DIRECTION_DISTANCE, IDB_DIRECTION_DISTANCE);
// Matches the surveyClass of kDeflectionAngle; the title and picture are the tool's own.
constexpr common::QueryViewSpec kDeflectionAngles =
    kQuery.ForComputations<CLSID_COGODeflAngleDistClass>(IDS_DEFLECTION_ANGLE, IDB_DEFLECTION_ANGLE);
// Searches by the surveyClass of kDeltaXY.
constexpr common::QueryViewSpec kDeltas =
    kQuery.ForComputations<CLSID_COGODeltaXYClass>(IDS_DELTA_XY, IDB_DELTA_XY);
// The intersections have a title of their own for the search, with QUERY in its identifier, but
// share the picture with the tool. A new tool name therefore doesn't reach this title.
constexpr common::QueryViewSpec kDirectionIntersections = kQuery.ForComputations<CLSID_COGODirDirInterClass>(
    IDS_DIRECTION_INTERSECTION_QUERY, IDB_DIRECTION_INTERSECTION);
constexpr common::QueryViewSpec kDirectionDistanceIntersections =
    kQuery.ForComputations<CLSID_COGODirDistInterClass>(IDS_DIRECTION_DISTANCE_INTERSECTION_QUERY,
                                                        IDB_DIRECTION_DISTANCE_INTERSECTION);
constexpr common::QueryViewSpec kDistanceIntersections = kQuery.ForComputations<CLSID_COGODistDistInterClass>(
    IDS_DISTANCE_INTERSECTION_QUERY, IDB_DISTANCE_INTERSECTION);
// The curves too have separate titles for their searches, so a renamed curve tool needs a second
// string changed.
constexpr common::QueryViewSpec kFilletCurves =
    kQuery.ForComputations<CLSID_COGOFilletCurveClass>(IDS_FILLET_CURVE_QUERY, IDB_FILLET_CURVE);
constexpr common::QueryViewSpec kCircularCurves =
    kQuery.ForComputations<CLSID_COGOCircularCurveClass>(IDS_CIRCULAR_CURVE_QUERY, IDB_CIRCULAR_CURVE);
// Uses the tool's name again as the title, so one string serves both.
constexpr common::QueryViewSpec kTraverses =
    kQuery.ForComputations<CLSID_COGOTraverseClass>(IDS_TRAVERSE, IDB_TRAVERSE);
// Same as for the traverse: one string and one bitmap for tool and search.
constexpr common::QueryViewSpec kStationings =
    kQuery.ForComputations<CLSID_COGOStationAndOffsetClass>(IDS_STATION_AND_OFFSET, IDB_STATIONING);

// Makes the table entry of a search. The spec is a reference argument, so every constant yields a
// QueryView class of its own, with no data to pass when COM creates it. Two specs with equal
// contents would still be two classes.
template <const common::QueryViewSpec& spec>
com::ClassEntry Search(const CLSID& clsid, std::u16string_view progId) {
  // Search adds the category itself, so the table names just the spec, the CLSID and the ProgID.
  return com::Class<common::QueryView<spec>>(clsid, progId).In({CATID_SurveyQueryDefViews});
}

}  // namespace

// Defined outside the unnamed namespace because it belongs to namespace com. Clients create the
// classes by CLSID or ProgID, so these must stay as they are even if a C++ class is renamed. A new
// tool needs a ToolKind and an entry here, and a new search a spec and an entry. LengthPage stands
// in no category: the renderer's page asks for it by its CLSID. Entries must keep spec and CLSID
// in step, since the compiler can't notice a mismatch.
const com::Library com::thisLibrary =
    {
        .libid = LIBID_Linecraft,
        .name = u"Vosk Benchwise Linecraft",
        .classes =
            {
                com::Class<COGOEditor>(CLSID_COGOSurveyEditorExtension,
                                       u"voskQuarto.COGOPkg.COGOSurveyEditorExtension.1")
                    .In({CATID_SurveyEditorExtensions}),
                com::Class<CorrectionTool>(CLSID_DirectionAngleCorrectionTool,
                                           u"voskQuarto.COGOPkg.DirectionAngleCorrectionTool.1")
                    .In({CATID_HostMapCommands}),
                com::Class<SettingsPage>(CLSID_LinecraftPP, u"voskQuarto.COGOPkg.LinecraftPP.1"),
                Tool<kDirectionDistance, &Constructs<&NewDirectionDistance>>(
                    CLSID_COGODirDistTool, u"voskQuarto.COGOPkg.COGODirDistTool.1"),
                Tool<kDeflectionAngle, &Constructs<&NewDeflectionAngle>>(
                    CLSID_COGODeflAngleDistTool, u"voskQuarto.COGOPkg.COGODeflAngleDistTool.1"),
                Tool<kDeltaXY, &Constructs<&NewDeltaXY>>(CLSID_COGODeltaXYTool,
                                                         u"voskQuarto.COGOPkg.COGODeltaXYTool.1"),
                Tool<kDirectionIntersection, &Constructs<&NewDirectionIntersection>>(
                    CLSID_COGODirDirInterTool, u"voskQuarto.COGOPkg.COGODirDirInterTool.1"),
                Tool<kDirectionDistanceIntersection, &Constructs<&NewDirectionDistanceIntersection>>(
                    CLSID_COGODirDistInterTool, u"voskQuarto.COGOPkg.COGODirDistInterTool.1"),
                Tool<kDistanceIntersection, &Constructs<&NewDistanceIntersection>>(
                    CLSID_COGODistDistInterTool, u"voskQuarto.COGOPkg.COGODistDistInterTool.1"),
                Tool<kCircularCurve, &Constructs<&NewCircularCurve>>(
                    CLSID_COGOCircularCurveTool, u"voskQuarto.COGOPkg.COGOCircularCurveTool.1")
                    .In({CATID_SurveyEditorTools})
                    .Programmable(),
                Tool<kFilletCurve, &Constructs<&NewFilletCurve>>(CLSID_COGOFilletCurveTool,
                                                                 u"voskQuarto.COGOPkg.COGOFilletCurveTool.1"),
                Tool<kTraverse, &Shows<TraverseContent>>(CLSID_COGOTraverseTool,
                                                         u"voskQuarto.COGOPkg.COGOTraverseTool.1")
                    .In({CATID_SurveyEditorTools})
                    .Programmable(),
                Tool<kStationing, &Shows<StationingContent>>(
                    CLSID_COGOStationAndOffsetTool, u"voskQuarto.COGOPkg.COGOStationAndOffsetTool.1"),
                com::Class<MeasurementRenderer>(CLSID_COGOMeasurementRenderer,
                                                u"voskQuarto.COGOPkg.COGOMeasurementRenderer.1")
                    .In({CATID_SurveyRenderers})
                    .Programmable(),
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
                Search<kDirectionDistances>(CLSID_COGODirDistQueryDefView,
                                            u"voskQuarto.COGOPkg.COGODirDistQueryDefView.1"),
                Search<kDeflectionAngles>(CLSID_COGODeflAngleDistQueryDefView,
                                          u"voskQuarto.COGOPkg.COGODeflAngleDistQueryDefView.1"),
                Search<kDeltas>(CLSID_COGODeltaXYQueryDefView,
                                u"voskQuarto.COGOPkg.COGODeltaXYQueryDefView.1"),
                Search<kDirectionIntersections>(CLSID_COGODirDirInterQueryDefView,
                                                u"voskQuarto.COGOPkg.COGODirDirInterQueryDefView.1"),
                Search<kDirectionDistanceIntersections>(CLSID_COGODirDistInterQueryDefView,
                                                        u"voskQuarto.COGOPkg.COGODirDistInterQueryDefView.1"),
                Search<kDistanceIntersections>(CLSID_COGODistDistInterQueryDefView,
                                               u"voskQuarto.COGOPkg.COGODistDistInterQueryDefView.1"),
                Search<kFilletCurves>(CLSID_COGOFilletCurveQueryDefView,
                                      u"voskQuarto.COGOPkg.COGOFilletCurveQueryDefView.1"),
                Search<kCircularCurves>(CLSID_COGOCircularCurveQueryDefView,
                                        u"voskQuarto.COGOPkg.COGOCircularCurveQueryDefView.1"),
                Search<kTraverses>(CLSID_COGOTraverseQueryDefView,
                                   u"voskQuarto.COGOPkg.COGOTraverseQueryDefView.1"),
                Search<kStationings>(CLSID_COGOStationAndOffsetQueryDefView,
                                     u"voskQuarto.COGOPkg.COGOStationAndOffsetQueryDefView.1"),
            },
};
