/*
 * Shows column titles in a row, lets their dividers be dragged and tells the parent about it. Left
 * edges are not stored but summed from the widths and scroll_, so a new width or scroll needs only
 * a repaint. A press sets tracked_ or pressed_ and captures the mouse; the release clears both and
 * reports the end of the drag or a click. The parent can destroy the window while it is told, so
 * members are not used afterwards without a test.
 */
#include "ui/controls/header_control.h"

namespace ui {

namespace {
constexpr int kGrip = 4;  // around a divider
}

int HeaderControl::Left(int column) const {
  int x = -scroll_;
  for (int i = 0; i < column && i < std::ssize(columns_); ++i) x += columns_[i].width;
  return x;
}

// Adding scroll_ cancels the -scroll_ that Left starts from: widths 40 and 60 scrolled by 30 give
// 70 + 30 = 100.
int HeaderControl::TotalWidth() const { return Left(static_cast<int>(columns_.size())) + scroll_; }

void HeaderControl::SetScroll(int x) {
  if (x == scroll_) return;
  scroll_ = x;
  Repaint();
}

HeaderControl::Hit HeaderControl::HitTest(Point client) const {
  if (!Client().Contains(client)) return {};
  int right = -scroll_;
  Hit hit;
  for (int i = 0; i < std::ssize(columns_); ++i) {
    const int left = right;
    right += columns_[i].width;
    // Of dividers in one place the last one counts, so that closed columns can be opened again.
    if (client.x >= right - kGrip && client.x < right + kGrip) hit = {Part::kDivider, i};
    // A divider found before wins over the item under it: with widths 50 and 60, x = 52 still
    // belongs to the divider of column 0.
    if (hit.part == Part::kNowhere && client.x >= left && client.x < right) hit = {Part::kItem, i};
  }
  return hit;
}

bool HeaderControl::Tell(int32_t code, int item, int width) {
  HeaderNotice notice{{0, 0, code}, item, width};
  return NotifyParent(hwnd(), &notice.header) != 0;
}

LRESULT HeaderControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const Point at = UnpackPoint(lParam);
  HWND self = hwnd();
  switch (message) {
    case WM_SETCURSOR:
      // The lParam of this message holds no point, so the cursor is asked for its place.
      if (HitTest(ScreenToClient(self, GetCursorPos())).part != Part::kDivider) break;
      SetCursor(LoadSystemCursor(IDC_SIZEWE));
      return 1;
    case WM_LBUTTONDOWN: {
      Hit hit = HitTest(at);
      if (hit.part == Part::kDivider) {
        int width = columns_[hit.item].width;
        if (Tell(HDN_BEGINTRACK, hit.item, width) || !IsWindow(self)) return 0;
        tracked_ = hit.item;
        // Remembers how far beside the divider the mouse went down, so that the column does not
        // jump. With left edge 100, width 60 and a press at 162 it is 2; moving to 172 gives 172 -
        // 2 - 100 = 70.
        grip_ = at.x - Left(hit.item) - width;
      } else if (hit.part == Part::kItem && clickable_) {
        pressed_ = hit.item;
        Repaint();
      } else {
        return 0;
      }
      SetCapture(self);
      return 0;
    }
    case WM_LBUTTONDBLCLK: {
      Hit hit = HitTest(at);
      if (hit.part == Part::kDivider) Tell(HDN_DIVIDERDBLCLICK, hit.item);
      return 0;
    }
    case WM_MOUSEMOVE: {
      // The columns may have been changed during the drag, so the index is tested anew.
      if (tracked_ >= 0 && tracked_ < std::ssize(columns_)) {
        int width = std::max(0, at.x - grip_ - Left(tracked_));
        columns_[tracked_].width = width;
        Repaint();
        Tell(HDN_TRACK, tracked_, width);
        return 0;
      }
      Hit hit = HitTest(at);
      int hot = clickable_ && hit.part == Part::kItem ? hit.item : -1;
      if (hot != hot_) {
        hot_ = hot;
        TrackMouseLeave(self);
        Repaint();
      }
      return 0;
    }
    case WM_MOUSELEAVE:
      hot_ = -1;
      Repaint();
      return 0;
    case WM_LBUTTONUP: {
      // Both are taken out first, because ReleaseCapture sends WM_CAPTURECHANGED, which clears
      // them.
      int tracked = std::exchange(tracked_, -1), pressed = std::exchange(pressed_, -1);
      if (GetCapture() == self) ReleaseCapture();
      Repaint();
      if (tracked >= 0 && tracked < std::ssize(columns_)) {
        Tell(HDN_ENDTRACK, tracked, columns_[tracked].width);
      } else if (pressed >= 0 && HitTest(at).item == pressed) {
        // A click needs the release on the pressed column. Its own divider counts too, as a hit
        // there names the same column.
        Tell(HDN_ITEMCLICK, pressed);
      }
      return 0;
    }
    case WM_CAPTURECHANGED:
      // A drag that loses the capture ends without HDN_ENDTRACK; the column keeps the width it has
      // reached.
      tracked_ = pressed_ = -1;
      Repaint();
      return 0;
    default:
      break;
  }
  return Control::OnMessage(message, wParam, lParam);
}

void HeaderControl::Paint(Canvas& canvas, const Rect&) {
  const Rect box = Client();
  const Color line = GetSysColor(COLOR_GRIDLINE);
  canvas.Fill(box, Rgb(249, 250, 251));
  canvas.Fill({box.left, box.bottom - 1, box.right, box.bottom}, line);
  canvas.Font(Font()).TextColor(Enabled() ? Rgb(60, 66, 72) : GetSysColor(COLOR_GRAYTEXT));
  int x = -scroll_;
  for (int i = 0; i < std::ssize(columns_); ++i) {
    const Column& column = columns_[i];
    Rect cell{x, box.top, x + column.width, box.bottom - 1};
    x = cell.right;
    // x has already moved on, so columns out of view still count for the places of the others.
    if (cell.right <= 0 || cell.left >= box.right) continue;
    if (i == pressed_) canvas.Fill(cell, GetSysColor(COLOR_BUTTONPRESSED));
    if (i == hot_ && i != pressed_) canvas.Fill(cell, GetSysColor(COLOR_BUTTONHOT));
    canvas.Fill({cell.right - 1, cell.top, cell.right, cell.bottom}, line);
    canvas.Text(column.text, {cell.left + 6, cell.top, cell.right - 6, cell.bottom},
                column.align | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
  }
}

static const ControlClass<HeaderControl> kRegistered(u"SysHeader32");

}  // namespace ui
