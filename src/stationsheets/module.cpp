/*
 * Binds five report writers to the COM classes by which clients create them. Each ReportSpec joins
 * a name, a resource id and a writer function, and stands as the template argument of
 * reports::Report, so the five reports share one implementation and are still distinct types.
 * com::thisLibrary lists those types, pairing each with its class id and a ProgID under one
 * library id.
 */
#include "com/module.h"

#include "reports/report.h"
#include "stationsheets/resource_ids.h"
#include "stationsheets/station_parts.h"

namespace stationsheets {

constexpr reports::ReportSpec kTacheometry = {u"Tacheometry", IDS_TACHEOMETRY, &WriteTacheometry};
constexpr reports::ReportSpec kFreeStation = {u"FreeStation", IDS_FREE_STATION, &WriteFreeStation};
constexpr reports::ReportSpec kResection = {u"Resection", IDS_RESECTION, &WriteResection};
constexpr reports::ReportSpec kTraverse = {u"Traverse", IDS_TRAVERSE, &WriteTraverse};
constexpr reports::ReportSpec kAdjustment = {u"Adjustment", IDS_ADJUSTMENT, &WriteAdjustment};

}  // namespace stationsheets

using namespace stationsheets;

// Clients find a report by its CLSID or ProgID, so a changed value here breaks those that use the
// old one.
const com::Library com::thisLibrary = {
    .libid = LIBID_Stationsheets,
    .name = u"Vosk Benchwise TacmoPackage Stationsheets",
    .classes =
        {
            com::Class<reports::Report<kTacheometry>>(CLSID_StationsheetsTacheometry,
                                                      u"voskQuarto.TacmoPkg.StationsheetsTacheometry.1"),
            com::Class<reports::Report<kFreeStation>>(CLSID_StationsheetsFreeStation,
                                                      u"voskQuarto.TacmoPkg.StationsheetsFreeStation.1"),
            com::Class<reports::Report<kResection>>(CLSID_StationsheetsResection,
                                                    u"voskQuarto.TacmoPkg.StationsheetsResection.1"),
            com::Class<reports::Report<kTraverse>>(CLSID_StationsheetsTraverse,
                                                   u"voskQuarto.TacmoPkg.StationsheetsTraverse.1"),
            com::Class<reports::Report<kAdjustment>>(CLSID_StationsheetsAdjustment,
                                                     u"voskQuarto.TacmoPkg.StationsheetsAdjustment.1"),
        },
};
