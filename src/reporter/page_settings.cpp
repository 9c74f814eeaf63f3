// What the page remembers for each type of report, below HKEY_CURRENT_USER in the key that the report names:
//
//   XslFile1, XslFile2, ...  paths of the style sheets, in the order of their list
//   XslFileCount             how many
//   SelXslFile, SelStyle     places in the lists of sheets and styles; -1: none
//   AutoPageBreak            1: paragraphs stay whole and heads of tables are repeated
#include <algorithm>

#include "common/registry_values.h"
#include "os/files.h"
#include "os/numbers.h"
#include "reporter/report_page.h"
#include "reporter/resource_ids.h"
#include "reporter/sheet_folder.h"

namespace reporter {
namespace {

std::u16string NameOfFile(int32_t number) { return u"XslFile" + os::Digits(number); }

// A type of report that was never looked at starts with the sheet that comes with it.
void PutFirstSettings(const os::RegistryKey& key, std::u16string_view type) {
  const std::optional<os::Path> sheet = SheetFor(type);
  if (!sheet || key.Number(u"XslFileCount")) return;
  common::RegWriteString(key, NameOfFile(1), sheet->text());
  for (const auto& [name, value] :
       {std::pair{u"XslFileCount", 1}, {u"SelXslFile", 0}, {u"SelStyle", 0}, {u"AutoPageBreak", 1}})
    common::RegWriteDWORD(key, name, value);
}

}  // namespace

void ReportPage::LoadSettings() {
  if (!report_ || !hwnd()) return;
  com::String type, path;
  EmptyLists();
  report_->get_ReportType(type.Out());
  report_->get_PersistRegisteryKeyPath(path.Out());
  type_ = type;
  CopySheets();
  if (path.empty()) return;
  const os::RegistryKey key(HKEY_CURRENT_USER, path.view());
  PutFirstSettings(key, type_);
  int32_t count = 0, sheet = -1, style = -1, breaks = 0;
  common::RegReadDWORD(key, u"XslFileCount", 0, &count);
  common::RegReadDWORD(key, u"SelXslFile", -1, &sheet);
  common::RegReadDWORD(key, u"SelStyle", -1, &style);
  common::RegReadDWORD(key, u"AutoPageBreak", 0, &breaks);
  ui::Check(Item(IDC_AUTO_PAGE_BREAK), breaks != 0);

  // Found again by its path: the place counts sheets that may be gone.
  const std::u16string chosen = common::RegReadString(key, NameOfFile(sheet + 1));
  for (int32_t i = 1; i <= std::min(count, 1000); ++i) {
    const os::Path file = common::RegReadString(key, NameOfFile(i));
    if (!file.empty() && std::find(sheets_.begin(), sheets_.end(), file) == sheets_.end() &&
        os::FileExists(file))
      AddSheet(file);
  }
  ui::Choices sheets(Item(IDC_SHEETS));
  const auto found = std::find(sheets_.begin(), sheets_.end(), os::Path(chosen));
  if (sheet >= 0 && found == sheets_.end()) {  // another gets its turn, in the end the program's own
    const std::optional<os::Path> own = SheetFor(type_);
    if (sheets_.empty() && own) AddSheet(*own);
    sheets.Select(sheets.Count() > 0 ? 0 : -1);
    style = 0;
  } else {
    sheets.SelectData(sheet < 0 ? -1 : found - sheets_.begin());
  }
  LoadSheet(style);
}

void ReportPage::SaveSettings() {
  if (!report_ || !hwnd()) return;
  com::String path;
  report_->get_PersistRegisteryKeyPath(path.Out());
  if (path.empty()) return;
  const os::RegistryKey key(HKEY_CURRENT_USER, path.view());
  (void)key.Delete();  // a longer list leaves nothing behind
  const ui::Choices sheets(Item(IDC_SHEETS)), styles(Item(IDC_STYLES));
  for (int row = 0; row < sheets.Count(); ++row) {
    common::RegWriteString(key, NameOfFile(row + 1), sheets_[sheets.Data(row)].text());
  }
  common::RegWriteDWORD(key, u"XslFileCount", sheets.Count());
  common::RegWriteDWORD(key, u"SelXslFile", sheets.Selected());
  common::RegWriteDWORD(key, u"SelStyle", styles.Selected());
  common::RegWriteDWORD(key, u"AutoPageBreak", ui::IsChecked(Item(IDC_AUTO_PAGE_BREAK)));
}

void ReportPage::EmptyLists() {
  if (!hwnd()) return;
  ui::Choices(Item(IDC_SHEETS)).Clear();
  ui::Choices(Item(IDC_STYLES)).Clear();
  Tree()->DeleteAll();
  if (parameters_) parameters_->Clear();
  sheets_.clear();
  styleNodes_.clear();
  sections_.clear();
  styles_ = {};
  working_ = {};
  converter_.Reset();
  loadedSheet_ = -1;
}

}  // namespace reporter
