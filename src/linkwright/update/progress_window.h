/*
 * Counts the steps of an update and shows their share of the total in a dialog, which opens at the
 * first step if there are more than 200.
 */
#pragma once

#include "linkwright/resource_ids.h"
#include "ui/controls/progress_bar.h"
#include "ui/dialogs/dialog.h"

namespace linkwright {

// Shows how far an update is; small ones end before it would appear.
class ProgressWindow final : private ui::Dialog {
 public:
  explicit ProgressWindow(int steps) : Dialog(IDD_PROGRESS), steps_(steps) {}
  void Step() {
    constexpr int kFew = 200, kPercent = 100;
    if (++done_ == 1 && steps_ > kFew) Open(ui::GetActiveWindow());
    const int percent = static_cast<int>(int64_t{kPercent} * done_ / steps_);
    // With 1000 steps the bar is set only at every tenth.
    if (!hwnd() || percent == shown_) return;
    shown_ = percent;
    ui::SendMessage(Item(IDC_PROGRESS), ui::PBM_SETPOS, static_cast<ui::WPARAM>(percent));
    // Paints at once, without waiting for the message loop.
    ui::UpdateWindow(hwnd());
    ui::UpdateWindow(Item(IDC_PROGRESS));
  }

 private:
  int steps_, done_ = 0, shown_ = -1;
};

}  // namespace linkwright
