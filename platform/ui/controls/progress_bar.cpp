/*
 * Holds a range, a position and a step, and draws how much of the range has been covered. Messages
 * that move the position end in MoveTo, those that set the range in SetRange; both limit the
 * position, so it lies between least and greatest whatever a program sends.
 */
#include "ui/controls/progress_bar.h"

#include "ui/controls/control.h"

namespace ui {

namespace {

class ProgressBar final : public Control {
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    const auto value = static_cast<int32_t>(wParam);
    switch (message) {
      case PBM_SETRANGE:
        return SetRange(LowWord(static_cast<WPARAM>(lParam)), HighWord(static_cast<WPARAM>(lParam)));
      case PBM_SETRANGE32:
        return SetRange(value, static_cast<int32_t>(lParam));
      case PBM_SETPOS:
        return MoveTo(value);
      case PBM_DELTAPOS:
        // Added in 64 bits, so a sum beyond int32_t reaches MoveTo intact and is limited there.
        return MoveTo(int64_t{pos_} + value);
      case PBM_SETSTEP:
        return std::exchange(step_, value);
      case PBM_STEPIT:
        // From the end it goes to the least plus one step: with 0 to 100 and step 10, 100 is
        // followed by 10.
        return MoveTo(pos_ >= max_ ? int64_t{min_} + step_ : int64_t{pos_} + step_);
      case PBM_GETPOS:
        return pos_;
      default:
        return Control::OnMessage(message, wParam, lParam);
    }
  }

  void Paint(Canvas& canvas, const Rect&) override {
    const Rect box = Client();
    canvas.Fill(box, GetSysColor(COLOR_3DLIGHT));
    canvas.Frame(box, GetSysColor(COLOR_CONTROLBORDER));
    canvas.Fill({box.left + 1, box.top + 1, box.left + 1 + Filled(), box.bottom - 1},
                GetSysColor(COLOR_HIGHLIGHT));
  }

  int Filled() const {
    const int64_t range = int64_t{max_} - min_;
    // With 102 pixels, a range of 0 to 200 and position 50: 100 * 50 / 200 = 25. An empty range
    // must not get to the division.
    return range <= 0 ? 0
                      : static_cast<int>(std::max(0, Client().Width() - 2) * (int64_t{pos_} - min_) / range);
  }

  LRESULT SetRange(int32_t min, int32_t max) {
    auto former = static_cast<LRESULT>(MakeLong(min_, max_));
    min_ = min;
    // std::clamp below needs ordered limits.
    max_ = std::max(min, max);
    pos_ = std::clamp(pos_, min_, max_);
    Repaint();
    return former;
  }

  LRESULT MoveTo(int64_t pos) {
    int filled = Filled();
    int32_t former = std::exchange(pos_, static_cast<int32_t>(std::clamp<int64_t>(pos, min_, max_)));
    if (Filled() != filled) Repaint();
    return former;
  }

  int32_t min_ = 0;
  int32_t max_ = 100;
  int32_t pos_ = 0;
  int32_t step_ = 10;
};

const ControlClass<ProgressBar> kRegistered(u"msctls_progress32");

}  // namespace

}  // namespace ui
