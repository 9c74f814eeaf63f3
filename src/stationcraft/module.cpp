#include "com/module.h"

#include "idl/reporter.h"
#include "idl/stationcraft.h"
#include "stationcraft/tool/station_tool.h"

using namespace stationcraft;

namespace {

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

template <const ToolKind& kind>
HRESULT NewTool(IUnknown* outer, const GUID& iid, void** tool) {
  com::Ref<StationTool> made;
  if (outer) return CLASS_E_NOAGGREGATION;
  RETURN_IF_FAILED(com::Create(&made, &kind));
  return made->QueryInterface(iid, tool);
}

com::ClassEntry Tool(const CLSID& clsid, std::u16string_view progId,
                     HRESULT (*create)(IUnknown*, const GUID&, void**)) {
  return com::ClassEntry{.clsid = clsid, .progId = progId, .create = create}.Programmable().In(
      {CATID_SurveyEditorTools});
}

}  // namespace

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
        },
};
