/*
 * Keeps the user's set of style sheets up to date from the resources of the module and finds the
 * sheet for a type of report. CopySheets compares three states of a file: the one in the
 * resources, the one in the folder and the one last copied, which lies in ".copied". SheetFor only
 * builds a path from the table and doesn't look whether the file is there.
 */
#include "reporter/sheet_folder.h"

#include <string>

#include "os/files.h"
#include "os/resources.h"
#include "reporter/resource_ids.h"

namespace reporter {
namespace {

struct SheetFile {
  int id;
  const char16_t* name;
};
// A sheet and its styles differ only in the extension, because StylesFile::PathFor gets from one
// to the other by changing it.
constexpr SheetFile kFiles[] = {{IDF_COMMON_SHEET, u"Common.xsl"},
                                {IDF_STYLES_SCHEMA, u"ReportStyles.xdr"},
                                {IDF_TACHEOMETRY_SHEET, u"Tacheometry.xsl"},
                                {IDF_TACHEOMETRY_STYLES, u"Tacheometry.xml"},
                                {IDF_FREE_STATION_SHEET, u"FreeStation.xsl"},
                                {IDF_FREE_STATION_STYLES, u"FreeStation.xml"},
                                {IDF_RESECTION_SHEET, u"Resection.xsl"},
                                {IDF_RESECTION_STYLES, u"Resection.xml"},
                                {IDF_TRAVERSE_SHEET, u"Traverse.xsl"},
                                {IDF_TRAVERSE_STYLES, u"Traverse.xml"},
                                {IDF_ADJUSTMENT_SHEET, u"Adjustment.xsl"},
                                {IDF_ADJUSTMENT_STYLES, u"Adjustment.xml"},
                                {IDF_STATIONING_SHEET, u"StationAndOffset.xsl"},
                                {IDF_STATIONING_STYLES, u"StationAndOffset.xml"},
                                {IDF_COGO_TRAVERSE_SHEET, u"COGOTraverse.xsl"},
                                {IDF_COGO_TRAVERSE_STYLES, u"COGOTraverse.xml"}};

}  // namespace

os::Path SheetFolder() { return os::UserDataFolder() / u"benchwise" / u"Report Styles"; }

void CopySheets() {
  const os::Path folder = SheetFolder(), copies = folder / u".copied";
  if (!os::CreateFolders(copies).ok()) return;
  for (const auto& [id, name] : kFiles) {
    const std::span<const uint8_t> data = os::ModuleResources().Entry(os::ResourceKind::RcData, id);
    const std::string_view latest(reinterpret_cast<const char*>(data.data()), data.size());
    const bool exists = os::FileExists(folder / name);
    std::string copied, current;
    (void)os::ReadFile(copies / name, &copied);
    // A file that the user has deleted doesn't stop here, so it is made anew even if its copy is
    // the latest.
    if (exists && copied == latest) continue;
    // A file that can't be read counts as changed, so that nothing unknown is overwritten. One
    // that already equals the latest doesn't, which lets a missing or old copy be brought up to
    // date.
    const bool isChanged =
        exists && (!os::ReadFile(folder / name, &current).ok() || (current != copied && current != latest));
    // The copy comes second: were it written first and the file then failed, the next run would
    // take the old file for the latest and skip it. If only the copy fails, the next run tries
    // again.
    if (!isChanged && os::ReplaceFile(folder / name, latest).ok())
      (void)os::ReplaceFile(copies / name, latest);
  }
}

std::optional<os::Path> SheetFor(std::u16string_view type) {
  const std::u16string name = std::u16string(type) + u".xsl";
  for (const SheetFile& file : kFiles) {
    // The common sheet belongs to no type, so "Common" must not find it. "Traverse" finds
    // "Traverse.xsl"; case counts.
    if (file.id != IDF_COMMON_SHEET && name == file.name) return SheetFolder() / name;
  }
  return std::nullopt;
}

}  // namespace reporter
