/*
 * Shows the texts of a run in a small dialog and moves a bar on with each. OpenProgress hands the
 * window over only after it has opened; from then on it changes only through calls of the Progress
 * interface.
 */
#include "netfit/progress.h"

#include <algorithm>

#include "netfit/resource_ids.h"
#include "os/text.h"
#include "ui/controls/progress_bar.h"
#include "ui/dialogs/dialog.h"

namespace netfit {
namespace {

constexpr int kStep = 10;  // percent

class ProgressWindow final : public Progress, private ui::Dialog {
 public:
  ProgressWindow() : Dialog(IDD_PROGRESS) {}

  bool Open(ui::HWND parent) {
    if (!Dialog::Open(parent)) return false;
    const ui::Rect over = ui::GetWindowRect(parent), own = ui::GetWindowRect(hwnd());
    // Centres the dialog: a parent from 100 to 500 and a width of 200 give x = (600 - 200) / 2 =
    // 200.
    const int x = (over.left + over.right - own.Width()) / 2, y = (over.top + over.bottom - own.Height()) / 2;
    ui::MoveWindow(hwnd(), {x, y, x + own.Width(), y + own.Height()});
    ui::SendMessage(Item(IDC_PROGRESS_BAR), ui::PBM_SETRANGE32, 0, 100);
    return true;
  }
  void SetTitle(std::string_view title) override { ui::SetWindowText(hwnd(), os::FromAnsi(title)); }
  // A run handles no messages; it has to show each text itself.
  void SetText(std::string_view text) override {
    ui::SetDlgItemText(hwnd(), IDC_PROGRESS_TEXT, os::FromAnsi(text));
    // The bar counts texts, not work: it is full after ten and stays there.
    done_ = std::min(done_ + kStep, 100);
    ui::SendMessage(Item(IDC_PROGRESS_BAR), ui::PBM_SETPOS, done_);
    ui::RedrawWindow(hwnd(), nullptr, ui::RDW_UPDATENOW | ui::RDW_ALLCHILDREN);
    ui::Pause(0);
  }

 private:
  void OnCommand(int, int) override {}  // it closes with the run

  int done_ = 0;
};

}  // namespace

std::unique_ptr<Progress> OpenProgress(uint32_t parent) {
  if (!ui::IsWindow(parent)) return nullptr;
  auto window = std::make_unique<ProgressWindow>();
  if (!window->Open(parent)) return nullptr;
  return window;
}

}  // namespace netfit
