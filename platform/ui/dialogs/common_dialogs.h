// The dialogs to choose a file or a colour, to set up pages and to print.
#pragma once

#include <optional>
#include <string>

#include "os/paths.h"
#include "os/status.h"
#include "ui/windows/window.h"

namespace ui {

struct FileDialogOptions {
  bool save = false;
  std::u16string title = {};   // empty: "Open" or "Save As"
  std::u16string filter = {};  // "Text files|*.txt;*.csv|All files|*.*"
  // What a typed name without extension gets: that of the chosen type when it has only one ("*.txt"), else
  // this one, if it isn't empty. No value: the name stays as typed.
  std::optional<std::u16string> defaultExtension = {};
  std::u16string initialName = {};    // with or without a folder
  std::u16string initialFolder = {};  // empty: that of the last file chosen, at first the user's own
  bool overwritePrompt = true;        // when saving
};
// The full path; nothing when the user cancels.
UI_EXPORT std::optional<std::u16string> ChooseFile(HWND owner, const FileDialogOptions& options);

// The user's own colours are kept until the program ends.
UI_EXPORT std::optional<Color> ChooseColor(HWND owner, std::optional<Color> initial = std::nullopt);

// ---- printing

struct UI_EXPORT PageSetup {
  enum Paper { kA4, kA3, kLetter, kLegal };
  Paper paper = kA4;
  bool across = false;                               // the long side lies below
  int left = 50, top = 50, right = 50, bottom = 80;  // margins in hundredths of an inch
  std::u16string header = {}, footer = u"&p / &P";   // "&p": the page's number, "&P": that of the last one

  Size PaperSize() const;  // as it lies, in hundredths of an inch
  friend bool operator==(const PageSetup&, const PageSetup&) = default;
};
// Kept in the user's settings.
UI_EXPORT PageSetup GetPageSetup();
UI_EXPORT void SavePageSetup(const PageSetup& setup);
// The saved paper as the printing system names it; empty: the user has set up none.
UI_EXPORT std::u16string PrinterPaper();
UI_EXPORT bool EditPageSetup(HWND owner, PageSetup* setup);  // true: changed and saved

struct PrintJob {
  int from = 1, to = 1;       // pages; nobody has checked them
  std::u16string file = {};   // the PDF file to write, or
  std::u16string queue = {};  // the system's queue for the finished one
};
// A PDF file gets the document's title as its name.
UI_EXPORT std::optional<PrintJob> ChoosePrintJob(HWND owner, int pages, std::u16string_view title = {});
// On the paper that was set up; until one is, on what the printer has. Its queue shows the title.
UI_EXPORT os::Status PrintFile(const os::Path& pdf, std::u16string_view queue,
                               std::u16string_view title = {});

// Whether a file name fits one of the patterns ("*.txt;*.csv"); case doesn't matter.
UI_EXPORT bool MatchesPattern(std::u16string_view name, std::u16string_view patterns);

}  // namespace ui
