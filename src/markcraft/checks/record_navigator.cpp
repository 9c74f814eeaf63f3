/*
 * Draws four arrows around a position such as "3 of 12" and turns mouse and keys into calls of
 * `goTo_`. Positions count from 1, while `goTo_` gets an index from 0 on. The owner answers that
 * call by showing the record and reporting the new place through SetPosition. Holding an inner
 * arrow starts a timer that moves just the number, and letting go asks for the record reached.
 */
#include "markcraft/checks/record_navigator.h"

#include "markcraft/resource_ids.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "ui/drawing/canvas.h"
#include "ui/drawing/resource_picture.h"

namespace markcraft {

namespace {

// In the order of Arrow, whose values index the pictures.
constexpr int kPictures[] = {IDB_FIRST, IDB_PREVIOUS, IDB_NEXT, IDB_LAST};
constexpr int kSide = 16;
constexpr int kHoldMs = 500, kRepeatMs = 60;

}  // namespace

RecordNavigator::RecordNavigator(std::function<void(int)> goTo) : goTo_(std::move(goTo)) {
  for (std::size_t i = 0; i < pictures_.size(); ++i) pictures_[i] = ui::LoadBitmap(kPictures[i]);
}

// The window goes before the pictures, because painting uses them.
RecordNavigator::~RecordNavigator() {
  Destroy();
  for (const ui::HBITMAP picture : pictures_) ui::DeleteObject(picture);
}

void RecordNavigator::OpenAt(ui::HWND dialog, const ui::Rect& place) {
  Create({.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP,
          .rect = place,
          .parent = dialog,
          .background = ui::GetSysColorBrush(ui::COLOR_BTNFACE)});
  // The texts from IDS_FIRST on have to be four consecutive IDs in the order of Arrow.
  for (int i = 0; i < 4; ++i)
    tips_.Add(hwnd(), i + 1, RectOf(static_cast<Arrow>(i)), [i] { return os::Text(IDS_FIRST + i); });
}

void RecordNavigator::SetPosition(int position, int count) {
  position_ = position;
  count_ = count;
  if (hwnd()) ui::InvalidateRect(hwnd());
}

// ---- arrows

ui::Rect RecordNavigator::RectOf(Arrow arrow) const {
  const int right = ui::GetClientRect(hwnd()).right;
  // At a width of 160 the arrows start at 0, 16, 128 and 144, which leaves 32 to 128 for the text.
  const int left[] = {0, kSide, right - 2 * kSide, right - kSide};
  return ui::Rect::At({left[arrow], 0}, {kSide, kSide});
}

RecordNavigator::Arrow RecordNavigator::ArrowAt(ui::Point at) const {
  for (const Arrow arrow : {kFirst, kPrevious, kNext, kLast}) {
    // An arrow that leads nowhere counts as none, so it neither lights up nor can be pressed.
    if (RectOf(arrow).Contains(at)) return TargetOf(arrow) == position_ ? kNone : arrow;
  }
  return kNone;
}

// At an end the target is the position itself, which callers take as a closed arrow. With no
// records, position and count are 0 and all four are closed.
int RecordNavigator::TargetOf(Arrow arrow) const {
  switch (arrow) {
    case kFirst:
      return std::min(1, count_);
    case kPrevious:
      return position_ > 1 ? position_ - 1 : position_;
    case kNext:
      return position_ < count_ ? position_ + 1 : position_;
    default:
      return arrow == kLast ? count_ : position_;
  }
}

void RecordNavigator::Press(Arrow arrow) {
  if (arrow == kNone) return;
  pressed_ = arrow;
  ui::SetCapture(hwnd());
  ui::InvalidateRect(hwnd());
  goTo_(TargetOf(arrow) - 1);
  // Showing the record may have destroyed the window or taken the capture away, which resets
  // `pressed_`, so both are looked at again before the timer starts.
  if (hwnd() && (pressed_ == kPrevious || pressed_ == kNext)) timer_.Start(kHoldMs, [this] { Run(); });
}

// The records themselves may take long to show.
void RecordNavigator::Run() {
  // The first call comes after 500 ms and replaces the timer by one of 60 ms; later calls leave it
  // running.
  if (!running_) timer_.Start(kRepeatMs, [this] { Run(); });
  running_ = true;
  // Moves the number alone. From 3 of 12, the press itself shows record 4, and five ticks then
  // bring the number to 9 without showing a record.
  position_ = TargetOf(pressed_);
  ui::InvalidateRect(hwnd());
}

void RecordNavigator::LetGo() {
  timer_.Stop();
  // Releasing the capture sends WM_CAPTURECHANGED, which enters LetGo again while `pressed_` is
  // still set. By then the capture is gone, so it goes no deeper.
  if (ui::GetCapture() == hwnd()) ui::ReleaseCapture();
  pressed_ = kNone;
  ui::InvalidateRect(hwnd());
  // The exchange lets just one of the nested calls ask for the record. After a short click nothing
  // ran, and Press has shown the record already.
  if (std::exchange(running_, false)) goTo_(position_ - 1);
}

// ---- the window

ui::LRESULT RecordNavigator::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_PAINT:
      Paint();
      return 0;
    case ui::WM_LBUTTONDOWN:
    // A quick second click arrives as a double click and has to move on as well.
    case ui::WM_LBUTTONDBLCLK:
      Press(ArrowAt(ui::UnpackPoint(lParam)));
      return 0;
    case ui::WM_LBUTTONUP:
    case ui::WM_CAPTURECHANGED:
      if (pressed_ != kNone) LetGo();
      return 0;
    case ui::WM_MOUSEMOVE:
    case ui::WM_MOUSELEAVE: {
      const Arrow hot = message == ui::WM_MOUSEMOVE ? ArrowAt(ui::UnpackPoint(lParam)) : kNone;
      if (hot != kNone) ui::TrackMouseLeave(hwnd());
      if (std::exchange(hot_, hot) != hot) ui::InvalidateRect(hwnd());
      return 0;
    }
    case ui::WM_SETFOCUS:
    case ui::WM_KILLFOCUS:
      ui::InvalidateRect(hwnd());
      return 0;
    case ui::WM_GETDLGCODE:
      // Otherwise the dialog would use the arrow keys to move the focus between its controls.
      return ui::DLGC_WANTARROWS;
    case ui::WM_KEYDOWN: {
      const Arrow arrow = wParam == ui::VK_HOME    ? kFirst
                          : wParam == ui::VK_LEFT  ? kPrevious
                          : wParam == ui::VK_RIGHT ? kNext
                          : wParam == ui::VK_END   ? kLast
                                                   : kNone;
      // Other keys give kNone, whose target is the current position, so nothing happens.
      if (TargetOf(arrow) != position_) goTo_(TargetOf(arrow) - 1);
      return 0;
    }
    default:
      return Window::OnMessage(message, wParam, lParam);
  }
}

void RecordNavigator::Paint() {
  const ui::PaintDC dc(hwnd());
  ui::Canvas canvas(dc);
  for (const Arrow arrow : {kFirst, kPrevious, kNext, kLast}) {
    ui::Rect place = RectOf(arrow);
    // A held arrow stays drawn as open even when the run has reached the end.
    const bool pressed = arrow == pressed_, open = pressed || TargetOf(arrow) != position_;
    const ui::Size size = ui::GetBitmapSize(pictures_[arrow]);
    const ui::Point corner = place.Center() - ui::Point{size.cx / 2, size.cy / 2};
    if (pressed || (open && arrow == hot_))
      ui::DrawFrameControl(canvas, place, ui::DFC_BUTTON,
                           ui::DFCS_BUTTONPUSH | (pressed ? ui::DFCS_PUSHED : ui::DFCS_HOT));
    ui::DrawPicture(canvas, pressed ? corner + ui::Point{1, 1} : corner, pictures_[arrow], {}, ui::kNoColor,
                    open ? ui::DP_NORMAL : ui::DP_DISABLED);
  }
  const ui::Rect text{2 * kSide, 0, RectOf(kNext).left, kSide};
  canvas.Font(ui::GetStockObject(ui::DEFAULT_GUI_FONT));
  canvas.Text(os::Digits(position_) + u' ' + os::Text(IDS_OF) + u' ' + os::Digits(count_), text,
              ui::DT_CENTER | ui::DT_VCENTER | ui::DT_SINGLELINE);
  if (ui::GetFocus() == hwnd()) ui::DrawFocusRect(canvas, text);
}

}  // namespace markcraft
