/*
 * Runs the dialog that asks for a file to open or to save, and matches file names against
 * patterns. GoTo reads a folder into all_, Fill picks and sorts the rows of shown_ from it, and
 * DrawRow paints them. Whatever is typed or picked goes through Take, which opens a folder,
 * applies a pattern or checks the file and ends the dialog. The rows of the list and of both combo
 * boxes are used as indexes into shown_, folders_ and types_, so contents and order must stay the
 * same on both sides. The folder of the last chosen file is kept for later dialogs.
 */
#include <algorithm>
#include <cstdlib>

#include "os/clock.h"
#include "os/files.h"
#include "os/locale.h"
#include "os/text.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/dialog.h"
#include "ui/drawing/canvas.h"
#include "ui/resource_ids.h"

namespace ui {

namespace {

// Empty parts are kept: "a;" gives "a" and "", and an empty text gives one empty part. The parts
// are copies, so the text may be a temporary.
std::vector<std::u16string> SplitAt(std::u16string_view text, char16_t sign) {
  std::vector<std::u16string> parts;
  for (std::size_t start = 0; start <= text.size();) {
    const std::size_t end = std::min(text.find(sign, start), text.size());
    parts.emplace_back(text.substr(start, end - start));
    start = end + 1;
  }
  return parts;
}

// "*" stands for any characters, "?" for one.
bool Fits(std::u16string_view name, std::u16string_view pattern) {
  // On a mismatch the last "*" takes one more character and matching goes on behind it. For "aab"
  // and "*ab" the first try fails at the second "a"; the star then takes the first "a", and "ab"
  // fits. Going back to earlier stars is never needed.
  std::size_t n = 0, p = 0, star = pattern.npos, resume = 0;
  while (n < name.size()) {
    if (p < pattern.size() && pattern[p] == u'*') {
      star = p++;
      resume = n;
    } else if (p < pattern.size() && (pattern[p] == u'?' || pattern[p] == name[n])) {
      ++p;
      ++n;
    } else if (star != pattern.npos) {
      p = star + 1;
      n = ++resume;
    } else {
      return false;
    }
  }
  // The name is used up, so what is left of the pattern may only be stars.
  return pattern.find_first_not_of(u'*', p) == pattern.npos;
}

// Who saves a document under a workspace's name would lose all data in it.
bool IsWorkspace(const os::Path& path) {
  constexpr std::string_view kStart = "SQLite format 3";
  uint8_t start[kStart.size()] = {};
  std::size_t read = 0;
  os::File file;
  // Sharing for reading and writing lets the check work while another program has the file open. A
  // file that can't be read or is shorter than the mark counts as no workspace.
  return file.Open(path, os::Access::Read, os::OpenMode::Existing, os::Share::ReadWrite).ok() &&
         file.Read(start, &read).ok() && read == kStart.size() &&
         std::equal(kStart.begin(), kStart.end(), start);
}

// One folder for all dialogs of the process; it is empty until a file has been chosen.
os::Path& LastFolder() {
  static os::Path folder;
  return folder;
}

// Where a dialog begins that isn't told. The last folder may be gone with the stick that it was on.
os::Path UsualFolder() {
  const char* home = std::getenv("HOME");
  for (const os::Path& folder : {LastFolder(), os::Path::FromNative(home ? home : "")}) {
    if (!folder.empty() && os::FolderExists(folder)) return folder;
  }
  return os::CurrentFolder();
}

class FileDialog final : public Dialog {
 public:
  explicit FileDialog(const FileDialogOptions& options) : Dialog(kFileDialog), options_(options) {
    const std::vector<std::u16string> parts = SplitAt(options.filter, u'|');
    // The filter is pairs of text and patterns: "Plans|*.a;*.b|All|*.*" gives two types. A last
    // part without a partner is dropped, and so is a pair without a text.
    for (std::size_t i = 0; i + 1 < parts.size(); i += 2) {
      if (!parts[i].empty()) types_.push_back({parts[i], parts[i + 1]});
    }
    // There must be at least one type, because later code takes types_[0] when nothing is
    // selected.
    if (types_.empty()) types_.push_back({u"*.*", u"*.*"});
  }
  const std::u16string& chosen() const { return chosen_; }

 private:
  struct Type {
    std::u16string text;
    std::u16string patterns;
  };

  bool OnInitDialog() override {
    const os::Resources& texts = os::ModuleResources();
    const std::u16string_view title = texts.String(options_.save ? kTextSaveAs : kTextOpen);
    SetWindowText(hwnd(), options_.title.empty() ? title : options_.title);
    SetWindowText(Item(IDOK), texts.String(options_.save ? kTextSave : kTextOpen));
    for (const Type& type : types_) AddString(kFileTypes, type.text);
    // The type has to be selected before GoTo, which filters by it.
    SendMessage(Item(kFileTypes), CB_SETCURSEL, 0);
    SendMessage(Item(kFileList), LB_SETITEMHEIGHT, 0, 20);

    const os::Path given(options_.initialName);
    os::Path folder(options_.initialFolder);
    // A folder within the given name goes before the initial folder, but only if it exists.
    if (!given.Folder().empty() && os::FolderExists(given.Folder())) folder = given.Folder();
    if (folder.empty() || !os::FolderExists(folder)) folder = UsualFolder();
    GoTo(folder);
    SetDlgItemText(hwnd(), kFileName, given.Name());
    FocusControl(Item(kFileName));
    // As usual for WM_INITDIALOG, false says that the focus has been set here.
    return false;
  }

  void AddString(int control, const std::u16string& text) {
    SendMessage(Item(control), CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
  }

  void GoTo(const os::Path& folder) {
    // The argument can be an element of folders_, which is cleared below, so the path is copied
    // first.
    const os::Path whole = folder.Absolute();
    std::vector<os::FileInfo> entries;
    // The listing goes into a local vector; if it fails, the dialog keeps showing the old folder
    // with its rows intact.
    if (!os::ListFolder(whole, &entries).ok()) {
      Tell(kTextNoFolder, whole.text(), MB_ICONWARNING);
      return;
    }
    folder_ = whole;
    all_ = std::move(entries);
    // The way up to here; the last one is this folder.
    folders_.clear();
    for (os::Path at = folder_; !at.empty(); at = at.Folder()) {
      folders_.insert(folders_.begin(), at);
      // A root may be its own parent, and the loop would then never end.
      if (at.Folder() == at) break;
    }
    SendMessage(Item(kFileFolders), CB_RESETCONTENT);
    for (const os::Path& one : folders_) AddString(kFileFolders, one.text());
    SendMessage(Item(kFileFolders), CB_SETCURSEL, folders_.size() - 1);
    EnableWindow(Item(kFileUp), folders_.size() > 1);
    // CB_GETCURSEL gives -1 without a selection; the first type is used then.
    Fill(types_[std::max<LRESULT>(SendMessage(Item(kFileTypes), CB_GETCURSEL), 0)].patterns);
  }

  void Fill(const std::u16string& patterns) {
    shown_.clear();
    for (const os::FileInfo& entry : all_) {
      // Folders stay visible under every pattern, so that one can still move through them.
      if (!entry.hidden && (entry.folder || MatchesPattern(entry.path.Name(), patterns)))
        shown_.push_back(entry);
    }
    const os::Locale& locale = os::UserLocale();
    std::sort(shown_.begin(), shown_.end(), [&](const os::FileInfo& a, const os::FileInfo& b) {
      if (a.folder != b.folder) return a.folder;
      return locale.Compare(a.path.Name(), b.path.Name()) < 0;
    });
    const HWND list = Item(kFileList);
    // Drawing is off while the rows are replaced, which saves a repaint for each one; the whole
    // list is then painted once.
    SendMessage(list, WM_SETREDRAW, false);
    SendMessage(list, LB_RESETCONTENT);
    for (const os::FileInfo& entry : shown_) {
      const std::u16string name(entry.path.Name());
      SendMessage(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.c_str()));
    }
    SendMessage(list, WM_SETREDRAW, true);
    InvalidateRect(list);
  }

  // The pointer leads into shown_ and holds only until the next Fill. Null when no row is
  // selected.
  const os::FileInfo* Current() const {
    const LRESULT row = SendMessage(Item(kFileList), LB_GETCURSEL);
    return row >= 0 && row < std::ssize(shown_) ? &shown_[row] : nullptr;
  }

  void OnCommand(int id, int code) override {
    if (id == IDCANCEL) return EndDialog(IDCANCEL);
    // The last entry is the folder shown, so the one before it is its parent.
    if (id == kFileUp && folders_.size() > 1) return GoTo(folders_[folders_.size() - 2]);
    if (id == kFileFolders && code == CBN_SELCHANGE) {
      return GoTo(os::Path(folders_[SendMessage(Item(id), CB_GETCURSEL)]));
    }
    if (id == kFileTypes && code == CBN_SELCHANGE) {
      return Fill(types_[SendMessage(Item(id), CB_GETCURSEL)].patterns);
    }
    if (id == kFileList && code == LBN_SELCHANGE) {
      // Selecting a folder leaves the name field alone, so a name typed for saving outlasts the
      // browsing.
      if (const os::FileInfo* entry = Current(); entry && !entry->folder) {
        SetDlgItemText(hwnd(), kFileName, entry->path.Name());
      }
    }
    // Return in the list means the selected row, not the name field, which doesn't follow when a
    // folder is selected. Without a selected row, IDOK falls back to the field.
    const bool fromList = id == IDOK && GetFocus() == Item(kFileList);
    if (fromList || (id == kFileList && code == LBN_DBLCLK)) {
      if (const os::FileInfo* entry = Current()) return Take(os::Path(entry->path.Name()).text());
    }
    if (id == IDOK) Take(GetDlgItemText(hwnd(), kFileName));
  }

  // What was typed or picked: a folder to open, a pattern to show, or the file.
  void Take(std::u16string name) {
    // For a name of blanks alone the search gives npos and everything is erased; the next line
    // then erases from npos + 1 = 0, which is fine on an empty text.
    name.erase(0, name.find_first_not_of(u' '));
    name.erase(name.find_last_not_of(u' ') + 1);
    if (name.empty()) return;
    os::Path path = os::Path(name).IsAbsolute() ? os::Path(name) : folder_ / os::Path(name);
    // Folders come first, so typing the name of one opens it when saving, too. The field is
    // emptied for the file name that follows.
    if (os::FolderExists(path)) {
      SetDlgItemText(hwnd(), kFileName, {});
      return GoTo(path);
    }
    // The pattern holds until another type is chosen or a folder is opened, as both fill the list
    // by the type again.
    if (name.find_first_of(u"*?") != name.npos) return Fill(name);
    // A file that exists exactly as typed is taken without an added extension.
    if (!HasExtension(path) && options_.defaultExtension && !os::FileExists(path))
      path = os::Path(path.text() + ExtensionForTyped());
    path = path.Absolute();
    if (!os::IsFileName(path.Name())) return Tell(kTextBadName, {}, MB_ICONWARNING);
    if (!options_.save && !os::FileExists(path)) return Tell(kTextNotFound, path.text(), MB_ICONWARNING);
    if (options_.save && !os::FolderExists(path.Folder()))
      return Tell(kTextNoFolder, path.Folder().text(), MB_ICONWARNING);
    if (options_.save && options_.overwritePrompt && os::FileExists(path)) {
      if (IsWorkspace(path)) return Tell(kTextIsWorkspace, {}, MB_ICONWARNING);
      // "No" is the default button, so a hasty Return doesn't replace the file.
      if (MessageBox(hwnd(), os::Text(kTextReplace) + path.text(), GetWindowText(hwnd()),
                     MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) != IDYES)
        return;
    }
    // Set only once all checks have passed; a cancelled dialog leaves the last folder as it was.
    chosen_ = path.text();
    LastFolder() = path.Folder();
    EndDialog(IDOK);
  }

  // "Lot 2.15" and "St. Mary" have none, nor has "Mr.Brown" where all files have the same one.
  bool HasExtension(const os::Path& path) const {
    const std::u16string_view extension = path.Extension();
    // The second test also turns down an empty extension. With "*.txt" as the only type,
    // "Mr.Brown" fails the third and becomes "Mr.Brown.txt".
    return extension.find(u' ') == extension.npos &&
           extension.find_first_not_of(u".0123456789") != extension.npos &&
           (types_.size() > 1 || MatchesPattern(path.Name(), types_.front().patterns));
  }

  std::u16string ExtensionForTyped() const {
    const LRESULT type = SendMessage(Item(kFileTypes), CB_GETCURSEL);
    const std::u16string_view patterns = types_[std::max<LRESULT>(type, 0)].patterns;
    // Only a single plain pattern names an extension: "*.txt" gives ".txt", while "*.*" and
    // "*.a;*.b" lead to the default one. That must be set, which Take checks before calling.
    if (patterns.starts_with(u"*.") && patterns.find_first_of(u"*?;", 1) == patterns.npos)
      return std::u16string(patterns.substr(1));
    const std::u16string& extension = *options_.defaultExtension;
    // The default may be given with or without its dot; an empty one adds nothing.
    return extension.empty() || extension.starts_with(u'.') ? extension : u"." + extension;
  }

  void Tell(int text, const std::u16string& about, uint32_t icon) {
    MessageBox(hwnd(), os::Text(text) + about, GetWindowText(hwnd()), icon);
  }

  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    if (message == WM_DRAWITEM && wParam == kFileList) {
      DrawRow(*reinterpret_cast<const DrawItem*>(lParam));
      return 1;
    }
    return Dialog::OnMessage(message, wParam, lParam);
  }

  void DrawRow(const DrawItem& item) const {
    // An empty list can ask for row -1, for its focus.
    if (item.item < 0 || item.item >= std::ssize(shown_)) return;
    const os::FileInfo& entry = shown_[item.item];
    const bool selected = (item.state & ODS_SELECTED) != 0;
    Canvas canvas(item.dc);
    canvas.Fill(item.rect, GetSysColor(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    canvas.Font(font()).TextColor(GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    const Rect& row = item.rect;
    DrawSign(canvas, Rect::At({row.left + 5, row.top + (row.Height() - 12) / 2}, {15, 12}), entry.folder);
    // Date and size have fixed widths at the right and the name gets the rest: in a row 400 wide
    // it runs from 26 to 186, the size from 194 to 262 and the date from 270 to 394.
    constexpr int kDate = 130, kSize = 76;
    canvas.Text(entry.path.Name(), {row.left + 26, row.top, row.right - kDate - kSize - 8, row.bottom},
                DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    if (!selected) canvas.TextColor(GetSysColor(COLOR_GRAYTEXT));
    if (!entry.folder) {
      // Rounded up, so that 1 byte shows as 1 KB and 1025 bytes as 2 KB.
      canvas.Text(os::UserLocale().FormatNumber(static_cast<double>((entry.size + 1023) / 1024)) + u" KB",
                  {row.right - kDate - kSize, row.top, row.right - kDate - 8, row.bottom},
                  DT_SINGLELINE | DT_VCENTER | DT_RIGHT);
    }
    canvas.Text(os::UserLocale().FormatDateTime(os::ToLocal(entry.written)),
                {row.right - kDate, row.top, row.right - 6, row.bottom},
                DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
  }

  static void DrawSign(Canvas& canvas, const Rect& at, bool folder) {
    if (folder) {
      canvas.Fill({at.left, at.top, at.left + 6, at.top + 3}, Rgb(206, 158, 60));
      canvas.Fill({at.left, at.top + 2, at.right, at.bottom}, Rgb(206, 158, 60));
      canvas.Fill({at.left + 1, at.top + 3, at.right - 1, at.bottom - 1}, Rgb(248, 213, 126));
      return;
    }
    const Rect page{at.left + 2, at.top - 1, at.right - 3, at.bottom};
    canvas.Fill(page, GetSysColor(COLOR_CONTROLBORDER));
    canvas.Fill(page.Deflate(1), GetSysColor(COLOR_WINDOW));
    for (int y = page.top + 3; y < page.bottom - 2; y += 3)
      canvas.Fill({page.left + 2, y, page.right - 2, y + 1}, Rgb(190, 200, 212));
  }

  FileDialogOptions options_;
  std::vector<Type> types_;
  os::Path folder_;
  // From the root down to folder_, in the order of the rows in kFileFolders.
  std::vector<os::Path> folders_;
  // Everything in the folder, and the part of it that the list shows, row by row.
  std::vector<os::FileInfo> all_, shown_;
  std::u16string chosen_;
};

}  // namespace

bool MatchesPattern(std::u16string_view name, std::u16string_view patterns) {
  const std::u16string lower = os::Lower(name);
  for (const std::u16string& pattern : SplitAt(os::Lower(patterns), u';')) {
    // "*.*" is meant to fit names without a dot, such as "readme", which Fits would refuse. Both
    // sides are in lower case, so case doesn't count.
    if (pattern == u"*.*" || Fits(lower, pattern)) return true;
  }
  return false;
}

std::optional<std::u16string> ChooseFile(HWND owner, const FileDialogOptions& options) {
  FileDialog dialog(options);
  if (dialog.DoModal(owner) != IDOK) return std::nullopt;
  return dialog.chosen();
}

}  // namespace ui
