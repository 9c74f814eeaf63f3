/*
 * Stores a message, a text for the right and a percentage, and paints the bar from them; a setter
 * given the value already held does nothing, so it may be called often.
 */
#include "ui/controls/status_bar.h"

namespace ui {

void StatusBar::SetText(std::u16string_view text) {
  if (text == text_) return;
  text_ = text;
  Repaint();
}

void StatusBar::SetRightText(std::u16string_view text) {
  if (text == right_) return;
  right_ = text;
  Repaint();
}

// Work holds the thread: the bar is drawn at once.
void StatusBar::SetProgress(int percent) {
  if (percent == percent_) return;
  percent_ = percent;
  Repaint();
  UpdateWindow(hwnd());
}

void StatusBar::Paint(Canvas& canvas, const Rect&) {
  constexpr int kRight = 260, kProgress = 160;
  const Rect client = Client();
  canvas.Fill(client, GetSysColor(COLOR_BTNFACE));
  canvas.Fill({0, 0, client.right, 1}, GetSysColor(COLOR_CONTROLBORDER));
  canvas.TextColor(GetSysColor(COLOR_BTNTEXT));
  // The gauge takes its room from the message. In a bar 800 wide the message ends at 540; with
  // progress the gauge lies from 380 to 532 and the message ends at 372.
  Rect text{8, 1, client.right - kRight, client.bottom};
  if (percent_ >= 0) {
    const Rect frame{text.right - kProgress, 6, text.right - 8, client.bottom - 5};
    canvas.Fill(frame, GetSysColor(COLOR_WINDOW));
    // More than 100 fills the frame and no more.
    canvas.Fill(
        {frame.left, frame.top, frame.left + frame.Width() * std::min(percent_, 100) / 100, frame.bottom},
        GetSysColor(COLOR_HIGHLIGHT));
    canvas.Frame(frame, GetSysColor(COLOR_CONTROLBORDER));
    text.right = frame.left - 8;
  }
  canvas.Text(text_, text, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
  canvas.Text(right_, {client.right - kRight, 1, client.right - 10, client.bottom},
              DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_NOPREFIX);
}

}  // namespace ui
