/*
 * Lists the COM classes that this module offers: tools for five kinds of computation, a renderer
 * with its property pages, and search views. What sets one tool or search apart from the next is
 * held in constant descriptions, which are passed to templates by reference. Each description
 * thereby yields its own creating function or view class, and the table at the end ties these to
 * class ids and program ids.
 */
#include "com/module.h"

#include "com/categories.h"
#include "common/conditions/query_view.h"
#include "common/packages/find_class.h"
#include "idl/layerhost.h"
#include "idl/reporter.h"
#include "idl/stationcraft.h"
#include "stationcraft/pages/length_page.h"
#include "stationcraft/pages/renderer_page.h"
#include "stationcraft/renderer/measurement_renderer.h"
#include "stationcraft/tool/station_tool.h"

using namespace stationcraft;

namespace {

// Ties a mode to its computation class, its sheet class, its name and its picture. A tool keeps no
// copy made here but gets this object's address, which holds good because the object lives as long
// as the module.
constexpr ToolKind kTacheometry = {Mode::kTacheometry, CLSID_TacheometryClass, CLSID_StationsheetsTacheometry,
                                   IDS_TACHEOMETRY, IDB_TACHEOMETRY};
constexpr ToolKind kTraverse = {Mode::kTraverse, CLSID_TraverseClass, CLSID_StationsheetsTraverse,
                                IDS_TRAVERSE, IDB_TRAVERSE};
constexpr ToolKind kFreeStation = {Mode::kFreeStation, CLSID_FreeStationClass, CLSID_StationsheetsFreeStation,
                                   IDS_FREE_STATION, IDB_FREE_STATION};
constexpr ToolKind kResection = {Mode::kResection, CLSID_ResectionClass, CLSID_StationsheetsResection,
                                 IDS_RESECTION, IDB_RESECTION};
constexpr ToolKind kAdjustment = {Mode::kAdjustment, CLSID_AdjustmentClass, CLSID_StationsheetsAdjustment,
                                  IDS_ADJUSTMENT, IDB_ADJUSTMENT};

// A class entry takes a plain function pointer, which has no room for a kind. With the kind as
// template argument, each one has a function of its own with the same signature.
template <const ToolKind& kind>
HRESULT NewTool(IUnknown* outer, const GUID& iid, void** tool) {
  com::Ref<StationTool> made;
  // The tool can't be made part of another object, and COM has this code for saying so.
  if (outer) return CLASS_E_NOAGGREGATION;
  RETURN_IF_FAILED(com::Create(&made, &kind));
  // The caller gets a reference of his own through the interface he asked for. The one in `made`
  // goes at the return, so a tool that lacks the interface is freed again.
  return made->QueryInterface(iid, tool);
}

// Fills in the entry by hand, since the tool has to be created with its kind. The category is how
// an editor finds the tools without knowing their class ids.
com::ClassEntry Tool(const CLSID& clsid, std::u16string_view progId,
                     HRESULT (*create)(IUnknown*, const GUID&, void**)) {
  return com::ClassEntry{.clsid = clsid, .progId = progId, .create = create}
      .In({CATID_SurveyEditorTools})
      .Programmable();
}

// ---- searches

constexpr common::QueryViewSpec kQuery = {.title = IDS_SEARCH_CRITERIA,
                                          .dialog = IDD_QUERY,
                                          .text = IDC_CRITERIA,
                                          .button = IDC_QUERY_BUILDER,
                                          .helpFile = IDS_HELP_FILE,
                                          .includeReferenced = false};
// Starts from kQuery, which holds what the searches share, and adds the class to search, a title
// and a picture. kQuery is constant, so this makes a new description and leaves the shared one as
// it is.
constexpr common::QueryViewSpec kTacheometries =
    kQuery.ForComputations<CLSID_TacheometryClass>(IDS_TACHEOMETRY_QUERY, IDB_TACHEOMETRY);
constexpr common::QueryViewSpec kResections =
    kQuery.ForComputations<CLSID_ResectionClass>(IDS_RESECTION_QUERY, IDB_RESECTION);
constexpr common::QueryViewSpec kFreeStations =
    kQuery.ForComputations<CLSID_FreeStationClass>(IDS_FREE_STATION_QUERY, IDB_FREE_STATION);
constexpr common::QueryViewSpec kTraverses =
    kQuery.ForComputations<CLSID_TraverseClass>(IDS_TRAVERSE_QUERY, IDB_TRAVERSE);
constexpr common::QueryViewSpec kAdjustments =
    kQuery.ForComputations<CLSID_AdjustmentClass>(IDS_ADJUSTMENT_QUERY, IDB_ADJUSTMENT);
// Sights aren't computations, so this search gets a function that finds the class to search
// instead of a computation's class id.
constexpr common::QueryViewSpec kMeasured =
    kQuery.For(IDS_SIGHTS_QUERY, IDS_RENDERER_OBJECT, IDB_SIGHTS,
               &common::FindPackageClass<voskSurveySOCompositeMeasurement, CLSID_TacmoSetupClass>);

// The description is part of the view's type, so the view can be created without arguments and
// com::Class suffices here.
template <const common::QueryViewSpec& spec>
com::ClassEntry Search(const CLSID& clsid, std::u16string_view progId) {
  return com::Class<common::QueryView<spec>>(clsid, progId).In({CATID_SurveyQueryDefViews});
}

}  // namespace

// Clients may hold the class ids and program ids, so changing one cuts them off from its class. A
// class id and its kind or description are paired by hand here: a mismatch would still compile and
// start the wrong tool. LengthPage is in no category, so it can't be found through one and must be
// asked for by its id.
const com::Library com::thisLibrary = {
    .libid = LIBID_Stationcraft,
    .name = u"Vosk Benchwise Stationcraft",
    .classes =
        {
            Tool(CLSID_TacmoTacheometryTool, u"voskQuarto.TacmoPkg.TacmoTacheometryTool.1",
                 &NewTool<kTacheometry>),
            Tool(CLSID_TacmoTraverseTool, u"voskQuarto.TacmoPkg.TacmoTraverseTool.1", &NewTool<kTraverse>),
            Tool(CLSID_TacmoAdjustmentTool, u"voskQuarto.TacmoPkg.TacmoAdjustmentTool.1",
                 &NewTool<kAdjustment>),
            Tool(CLSID_TacmoResectionTool, u"voskQuarto.TacmoPkg.TacmoResectionTool.1", &NewTool<kResection>),
            Tool(CLSID_TacmoFreeStationTool, u"voskQuarto.TacmoPkg.TacmoFreeStationTool.1",
                 &NewTool<kFreeStation>),
            com::Class<MeasurementRenderer>(CLSID_TacmoMeasurementRenderer,
                                            u"voskQuarto.TacmoPkg.TacmoMeasurementRenderer.1")
                .In({CATID_SurveyRenderers})
                .Programmable(),
            com::Class<RendererPage>(CLSID_TacmoMeasurementRendererGeneralPP,
                                     u"voskQuarto.TacmoPkg.TacmoMeasurementRendererGeneralPP.1")
                .In({CATID_RendererPages}),
            com::Class<LengthPage>(CLSID_TacmoMeasurementRendererLengthPP,
                                   u"voskQuarto.TacmoPkg.TacmoMeasurementRendererLengthPP.1"),
            Search<kTacheometries>(CLSID_TacmoTacheometryQueryDefView,
                                   u"voskQuarto.TacmoPkg.TacmoTacheometryQueryDefView.1"),
            Search<kResections>(CLSID_TacmoResectionQueryDefView,
                                u"voskQuarto.TacmoPkg.TacmoResectionQueryDefView.1"),
            Search<kFreeStations>(CLSID_TacmoFreeStationQueryDefView,
                                  u"voskQuarto.TacmoPkg.TacmoFreeStationQueryDefView.1"),
            Search<kTraverses>(CLSID_TacmoTraverseQueryDefView,
                               u"voskQuarto.TacmoPkg.TacmoTraverseQueryDefView.1"),
            Search<kAdjustments>(CLSID_TacmoAdjustmentQueryDefView,
                                 u"voskQuarto.TacmoPkg.TacmoAdjustmentQueryDefView.1"),
            Search<kMeasured>(CLSID_TacmoMeasurementQueryDefView,
                              u"voskQuarto.TacmoPkg.TacmoMeasurementQueryDefView.1"),
        },
};
