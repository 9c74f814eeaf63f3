/*
 * Fills the page's lists of style sheets and styles, and saves, replaces or deletes styles of the
 * loaded sheet. LoadSheet reads the chosen sheet, lists its styles and hands over to ApplyStyle,
 * which copies the chosen style into working_ and builds the tree of sections from that copy. The
 * rows of both lists carry an index into sheets_ or styleNodes_ as their data. Deleting a row
 * therefore leaves the entry in its vector, or the data of later rows would point to the wrong
 * one.
 */
#include <algorithm>

#include "common/values/filled_text.h"
#include "os/text.h"
#include "reporter/report_page.h"
#include "reporter/resource_ids.h"
#include "reporter/sheet_folder.h"
#include "ui/dialogs/common_dialogs.h"

namespace reporter {
namespace {

constexpr std::u16string_view kDefault = u"Default";

// "C:\...\Styles\Tacho.xsl": parts behind the first are left out until it fits.
std::u16string CompactPath(const std::u16string& path, ui::HWND list) {
  const ui::HFONT font = static_cast<ui::HFONT>(ui::SendMessage(list, ui::WM_GETFONT));
  const int width = ui::GetClientRect(list).Width() - ui::GetSystemMetrics(ui::SM_CXVSCROLL) - 6;
  const auto fits = [&](const std::u16string& text) { return ui::MeasureText(font, text).cx <= width; };
  const std::size_t first = path.find_first_of(u"/\\");
  std::u16string shown = path;
  if (fits(path) || first == path.npos) return shown;
  // Tries one separator after the other. For "C:\Data\Styles\Tacho.xsl" the first is at 2, so 7
  // gives "C:\...\Styles\Tacho.xsl" and 14 gives "C:\...\Tacho.xsl". With no separator left, the
  // last try is returned even if it is too wide.
  for (std::size_t at = path.find_first_of(u"/\\", first + 1); at != path.npos && !fits(shown);
       at = path.find_first_of(u"/\\", at + 1))
    shown = path.substr(0, first + 1) + u"..." + path.substr(at);
  return shown;
}

// A name of letters, digits, "_" and ".".
class StyleNameDialog final : public ui::Dialog {
 public:
  explicit StyleNameDialog(std::u16string name) : Dialog(IDD_STYLE_NAME), name(std::move(name)) {}
  // The last text that was accepted; SaveStyle reads it once the dialog is closed.
  std::u16string name;

 private:
  bool OnInitDialog() override {
    ui::SetDlgItemText(hwnd(), IDC_STYLE_NAME, name);
    ui::FocusControl(Item(IDC_STYLE_NAME));
    return false;
  }
  void OnCommand(int id, int code) override {
    // EN_UPDATE comes before the edit box draws its new text, so a refused character is not seen.
    if (id == IDC_STYLE_NAME && code == ui::EN_UPDATE) return Follow();
    Dialog::OnCommand(id, code);
  }
  void Follow() {
    const std::u16string text = ui::GetDlgItemText(hwnd(), IDC_STYLE_NAME);
    // Putting the old text back below raises EN_UPDATE again; this ends that second call.
    if (text == name) return;
    // Also true for an empty text, so the box can be cleared; SaveStyle takes an empty name as a
    // cancel.
    if (std::all_of(text.begin(), text.end(),
                    [](char16_t c) { return os::IsLetter(c) || os::IsDigit(c) || c == u'_' || c == u'.'; })) {
      name = text;
      return;
    }
    uint32_t start = 0, end = 0;
    // Asked for before the text is put back, since that resets the caret. With "-" typed into "ab"
    // the caret stands at 2 in "a-b" and returns to 1 in "ab".
    ui::SendMessage(Item(IDC_STYLE_NAME), ui::EM_GETSEL, reinterpret_cast<ui::WPARAM>(&start),
                    reinterpret_cast<ui::LPARAM>(&end));
    ui::SetDlgItemText(hwnd(), IDC_STYLE_NAME, name);
    ui::SendMessage(Item(IDC_STYLE_NAME), ui::EM_SETSEL, start > 0 ? start - 1 : 0, end > 0 ? end - 1 : 0);
  }
};

}  // namespace

// ---- style sheets

void ReportPage::AddSheet(const os::Path& path) {
  sheets_.push_back(path);
  ui::Choices(Item(IDC_SHEETS)).Add(CompactPath(path.text(), Item(IDC_SHEETS)), std::ssize(sheets_) - 1);
}

std::optional<os::Path> ReportPage::SelectedSheet() const {
  const ui::LPARAM sheet = ui::Choices(Item(IDC_SHEETS)).SelectedData(-1);
  return sheet < 0 ? std::nullopt : std::optional(sheets_[sheet]);
}

void ReportPage::Browse() {
  const std::u16string filter = os::Text(IDS_XSL_FILES) + u" (*.xsl)|*.xsl||";
  const std::optional<std::u16string> file =
      ui::ChooseFile(hwnd(), {.filter = filter, .initialFolder = SheetFolder().text()});
  if (!file) return;
  // An entry that LoadSheet has emptied matches no chosen file, so a sheet that failed before is
  // added as a new row.
  auto known = std::find(sheets_.begin(), sheets_.end(), os::Path(*file));
  if (known == sheets_.end()) {
    AddSheet(*file);
    known = sheets_.end() - 1;
  }
  ui::Choices(Item(IDC_SHEETS)).SelectData(known - sheets_.begin());
  // Done without a look at loadedSheet_, so browsing to the sheet already loaded reads it again.
  LoadSheet(0);
}

// A sheet whose styles can't be used leaves the list, and the first of the others gets its turn.
void ReportPage::LoadSheet(int style) {
  const ui::WaitCursor wait;
  ui::Choices sheets(Item(IDC_SHEETS)), styles(Item(IDC_STYLES));
  styles.Clear();
  Tree()->DeleteAll();
  if (parameters_) parameters_->Clear();
  styleNodes_.clear();
  sections_.clear();
  // Must be empty before ApplyStyle runs: it keeps a working copy whose name equals the chosen
  // style's, and two sheets can have styles of the same name.
  working_ = {};
  styles_ = {};
  com::Create(&converter_);
  // Each failure takes a row away, so this ends with a loaded sheet or an empty list. The
  // selection is tested first because TryLoadSheet needs one.
  while (sheets.Selected() >= 0 && !TryLoadSheet()) {
    // Emptied, not erased: if the first of three sheets fails, the next row moves up but still
    // carries 1 as its data.
    sheets_[sheets.SelectedData(0)] = os::Path();  // it can be chosen again, once it is repaired
    ui::SendMessage(Item(IDC_SHEETS), ui::CB_DELETESTRING, static_cast<ui::WPARAM>(sheets.Selected()));
    sheets.Select(sheets.Count() > 0 ? 0 : -1);
    // The wanted place belonged to the sheet that failed.
    style = 0;
  }
  loadedSheet_ = static_cast<int>(sheets.SelectedData(-1));
  if (loadedSheet_ >= 0) {
    for (const xml::Node& node : styles_.styles().Children()) AddStyle(node);
    // A remembered place may lie behind the end: place 3 in a list of three selects nothing, and
    // ApplyStyle then leaves the tree empty.
    styles.Select(style < styles.Count() ? style : -1);
    ApplyStyle();
  }
  EnableAll(true);
}

// Needs a selected sheet. Shows the reason of a failure itself; the caller only has to drop the
// sheet.
bool ReportPage::TryLoadSheet() {
  const os::Path sheet = *SelectedSheet();
  std::u16string found;
  const StylesFault fault = StylesFile::Load(sheet, type_, &styles_, &found);
  const std::u16string path = StylesFile::PathFor(sheet).value_or(sheet).text();
  switch (fault) {
    case StylesFault::kNone:
      break;
    case StylesFault::kNotLoaded:
      ShowError(path + common::FilledText(IDS_NOT_LOADED, {}));
      break;
    case StylesFault::kNoSchema:
      ShowError(path + common::FilledText(IDS_NO_SCHEMA, {found}));
      break;
    case StylesFault::kInvalid:
      ShowError(path + common::FilledText(IDS_NOT_VALID, {}));
      break;
    case StylesFault::kWrongType:
      ShowError(path + common::FilledText(IDS_WRONG_TYPE, {found, type_}));
      break;
  }
  return fault == StylesFault::kNone;
}

// ---- styles

int ReportPage::AddStyle(const xml::Node& style) {
  // Returns the row, which can differ from the index: after one of three styles is deleted, the
  // next one gets index 3 in a list of two rows.
  styleNodes_.push_back(style);
  return ui::Choices(Item(IDC_STYLES)).Add(Text(style, u"Name"), std::ssize(styleNodes_) - 1);
}

// The user works on a copy of the chosen one.
void ReportPage::ApplyStyle() {
  const ui::LPARAM chosen = ui::Choices(Item(IDC_STYLES)).SelectedData(-1);
  if (chosen < 0) return;
  const xml::Node& style = styleNodes_[chosen];
  // Choosing the same style again keeps what the user has ticked since.
  if (working_ && Text(working_, u"Name") == Text(style, u"Name")) return;
  working_ = style.Copy();
  // Goes together with the tree, whose items hold numbers of entries in sections_.
  sections_.clear();
  Tree()->DeleteAll();
  if (parameters_) parameters_->Clear();  // they were the former style's
  const ui::TreeItem root = Tree()->Insert({.text = os::Text(IDS_SECTIONS), .hasChildren = true});
  FillTree(working_.ChildrenWith(u"Select"), root);
  Tree()->Expand(root);
}

bool ReportPage::SaveStylesFile(std::u16string_view style) {
  const os::Status saved = styles_.Save(style);
  if (!saved.ok()) ShowError(common::FilledText(IDS_NOT_WRITTEN, {styles_.path().text()}));
  return saved.ok();
}

void ReportPage::RemoveStyles(std::u16string_view name) {
  ui::Choices styles(Item(IDC_STYLES));
  for (const xml::Node& style : styles_.styles().ChildrenWhere(u"Name", name)) {
    const int row = styles.Find(name);
    if (row >= 0) ui::SendMessage(Item(IDC_STYLES), ui::CB_DELETESTRING, static_cast<ui::WPARAM>(row));
    style.Remove();
  }
}

void ReportPage::SaveStyle() {
  ui::Choices styles(Item(IDC_STYLES));
  StyleNameDialog dialog(styles.Selected() < 0 ? u"" : styles.Text(styles.Selected()));
  if (!working_ || dialog.DoModal(hwnd()) != ui::IDOK || dialog.name.empty()) return;
  if (styles_.Has(dialog.name)) {
    if (ui::MessageBox(hwnd(), os::Text(IDS_STYLE_EXISTS), os::Text(IDS_INFORMATION),
                       ui::MB_YESNO | ui::MB_ICONINFORMATION | ui::MB_DEFBUTTON2) != ui::IDYES)
      return;
    // The old ones go first, so that the name stays unique in the file and in the list.
    RemoveStyles(dialog.name);
  }
  working_.SetAttribute(u"Name", dialog.name);  // the one that it was made from can be chosen again
  // A second copy goes into the file's styles, so later ticks in working_ don't reach the saved
  // style.
  const xml::Node copy = working_.Copy();
  if (!styles_.styles().Append(copy)) return;
  SaveStylesFile(dialog.name);
  styles.Select(AddStyle(copy));
}

void ReportPage::DeleteStyle() {
  ui::Choices styles(Item(IDC_STYLES));
  const int row = styles.Selected();
  if (row < 0) return;
  const auto ask = [this](int text, uint32_t buttons) {
    return ui::MessageBox(hwnd(), os::Text(text), os::Text(IDS_INFORMATION),
                          buttons | ui::MB_ICONINFORMATION);
  };
  // Read before the row is deleted, because saving needs the name afterwards.
  const std::u16string name = styles.Text(row);
  if (name == kDefault) return void(ask(IDS_DEFAULT_STAYS, ui::MB_OK));
  if (ask(IDS_DELETE_STYLE, ui::MB_YESNO | ui::MB_DEFBUTTON2) != ui::IDYES) return;
  styleNodes_[styles.Data(row)].Remove();
  // If no style is left, ApplyStyle returns at once; an empty working copy then keeps SaveStyle
  // from storing the deleted style again.
  working_ = {};
  ui::SendMessage(Item(IDC_STYLES), ui::CB_DELETESTRING, static_cast<ui::WPARAM>(row));
  SaveStylesFile(name);
  styles.Select(styles.Count() > 0 ? 0 : -1);
  ApplyStyle();
}

ui::LRESULT ReportPage::StyleKeys::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // While the list is dropped down, the key takes its usual way.
  if (message == ui::WM_KEYUP && wParam == ui::VK_DELETE &&
      !ui::SendMessage(hwnd(), ui::CB_GETDROPPEDSTATE)) {
    page->DeleteStyle();
    return 0;
  }
  return Next(message, wParam, lParam);
}

}  // namespace reporter
