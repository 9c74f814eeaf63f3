#include <sstream>
#include <vector>

#include "os/files.h"
#include "os/locale.h"
#include "os/process.h"
#include "os/text.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/dialog.h"
#include "ui/resource_ids.h"

namespace ui {
namespace {

constexpr uint32_t kPatience = 3000;  // milliseconds for the printing system to answer

// What the machine can print on; nothing without a printing system.
std::vector<std::u16string> Queues() {
  std::vector<std::u16string> queues;
  os::Path list;
  uint32_t exitCode = 0;
  std::string text;
  if (!os::CreateTemporaryFile(u"queues", &list).ok()) return queues;
  if (os::Run({.program = u"lpstat", .arguments = {u"-e"}, .output = list}, kPatience, &exitCode).ok() &&
      exitCode == 0 && os::ReadFile(list, &text).ok()) {
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) queues.push_back(os::FromUtf8(line));
  }
  (void)os::DeleteFile(list);
  return queues;
}

// The title as one line of bearable length, which can name a file.
std::u16string NameFor(std::u16string_view title) {
  constexpr std::size_t kLongest = 100;
  std::u16string name(title.substr(0, kLongest));
  for (char16_t& c : name) {
    if (!os::IsFileName(std::u16string{u'a', c})) c = u' ';
  }
  name.erase(0, name.find_first_not_of(u' '));
  name.erase(name.find_last_not_of(u' ') + 1);
  return name;
}

class PrintDialog final : public Dialog {
 public:
  PrintDialog(int pages, std::u16string_view title) : Dialog(kPrintDialog), pages_(pages), title_(title) {}
  const PrintJob& job() const { return job_; }

 private:
  bool OnInitDialog() override {
    queues_ = Queues();
    Choices targets(Item(kPrintTargets));
    targets.Add(os::Text(kTextPdfFile));
    for (const std::u16string& queue : queues_) targets.Add(queue);
    targets.Select(0);
    Check(Item(kPrintAll));
    SetDlgItemText(hwnd(), kPrintFrom, u"1");
    SetDlgItemText(hwnd(), kPrintTo, os::UserLocale().FormatNumber(pages_));
    return true;
  }

  void OnCommand(int id, int code) override {
    if ((id == kPrintFrom || id == kPrintTo) && code == EN_SETFOCUS) {
      Check(Item(kPrintAll), false);
      Check(Item(kPrintRange));
    }
    if (id != IDOK) return Dialog::OnCommand(id, code);
    const bool all = IsChecked(Item(kPrintAll));
    const auto from = os::UserLocale().ParseInteger(GetDlgItemText(hwnd(), kPrintFrom));
    const auto to = os::UserLocale().ParseInteger(GetDlgItemText(hwnd(), kPrintTo));
    if (!all && (!from || !to || *from < 1)) {
      MessageBox(hwnd(), os::Text(kTextBadPages), GetWindowText(hwnd()), MB_ICONWARNING);
      return FocusControl(Item(kPrintFrom));
    }
    job_.from = all ? 1 : *from;
    job_.to = all ? pages_ : *to;
    const int target = Choices(Item(kPrintTargets)).Selected();
    if (target > 0) {
      job_.queue = queues_[static_cast<std::size_t>(target) - 1];
    } else {
      const std::u16string name = NameFor(title_);
      const std::optional<std::u16string> file =
          ChooseFile(hwnd(), {.save = true,
                              .filter = os::Text(kTextPdfFilter),
                              .defaultExtension = u"pdf",
                              .initialName = name.empty() ? name : name + u".pdf"});
      if (!file) return;
      job_.file = *file;
    }
    EndDialog(IDOK);
  }

  int pages_;
  std::u16string_view title_;
  std::vector<std::u16string> queues_;
  PrintJob job_;
};

}  // namespace

std::optional<PrintJob> ChoosePrintJob(HWND owner, int pages, std::u16string_view title) {
  PrintDialog dialog(pages, title);
  if (dialog.DoModal(owner) != IDOK) return std::nullopt;
  return dialog.job();
}

os::Status PrintFile(const os::Path& pdf, std::u16string_view queue, std::u16string_view title) {
  // A printing system that hangs must not take the program along, with all that isn't saved yet.
  constexpr uint32_t kTimedOut = 124;
  std::vector<std::u16string> arguments = {u"60", u"lp", u"-d", std::u16string(queue)};  // seconds
  if (const std::u16string paper = PrinterPaper(); !paper.empty()) {
    arguments.insert(arguments.end(), {u"-o", u"media=" + paper});
  }
  if (const std::u16string name = NameFor(title); !name.empty()) {
    arguments.insert(arguments.end(), {u"-t", name});
  }
  arguments.insert(arguments.end(), {u"--", pdf.Absolute().text()});
  uint32_t exitCode = 0;
  const os::Status started =
      os::Run({.program = u"timeout", .arguments = arguments}, os::kForever, &exitCode);
  if (!started.ok() || exitCode == 0) return started;
  if (exitCode == kTimedOut) return {ERROR_GEN_FAILURE, u"The printing system doesn't answer."};
  return {ERROR_GEN_FAILURE, u"The printing system has refused the document."};
}

}  // namespace ui
