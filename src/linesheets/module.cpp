/*
 * Registers the two COGO reports as COM classes of one library. A report is the shared `Report`
 * template filled with a spec, which ties a name and a text resource to the function that writes
 * it.
 */
#include "com/module.h"

#include "linesheets/line_parts.h"
#include "linesheets/resource_ids.h"
#include "reports/report.h"

namespace linesheets {

// The spec is a template argument below, so it must stay a constant expression.
constexpr reports::ReportSpec kStationAndOffset = {u"StationAndOffset", IDS_STATION_AND_OFFSET,
                                                   &WriteStationAndOffset};
constexpr reports::ReportSpec kTraverse = {u"COGOTraverse", IDS_TRAVERSE, &WriteTraverse};

}  // namespace linesheets

const com::Library com::thisLibrary = {
    .libid = LIBID_Linesheets,
    .name = u"Vosk Benchwise Linesheets",
    .classes =
        {
            com::Class<reports::Report<linesheets::kStationAndOffset>>(
                CLSID_LinesheetsStationAndOffset, u"voskQuarto.COGOPkg.LinesheetsStationAndOffset.1"),
            com::Class<reports::Report<linesheets::kTraverse>>(CLSID_LinesheetsTraverse,
                                                               u"nvk.Linesheets.LinesheetsTraverse.1"),
        },
};
