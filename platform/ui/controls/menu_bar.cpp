#include "ui/controls/menu_bar.h"

namespace ui {

namespace {
constexpr int kMargin = 9;
}

void MenuBar::SetItems(std::vector<Item> items) {
  items_ = std::move(items);
  ForgetParts();
  Repaint();
}

Rect MenuBar::ItemRect(std::size_t index) const {
  int x = 2;
  for (std::size_t i = 0;; ++i) {
    const int width = MeasureText(Font(), ParsePrefix(items_[i].text).text).cx + 2 * kMargin;
    if (i == index) return Rect::At({x, 1}, {width, kHeight - 2});
    x += width;
  }
}

int MenuBar::PartAt(Point at) const {
  for (std::size_t i = 0; i < items_.size(); ++i) {
    if (ItemRect(i).Contains(at)) return static_cast<int>(i);
  }
  return -1;
}

// While a menu is open its neighbours open as they are reached.
void MenuBar::Open(std::size_t index, bool byKey) {
  const HWND window = hwnd(), parent = GetParent(window);
  for (int next = static_cast<int>(index); next >= 0;) {
    open_ = std::exchange(next, -1);
    RedrawWindow(window, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
    const auto count = static_cast<int>(items_.size());
    auto leave = [&](int step, Point mouse) {
      next = step ? (open_ + step + count) % count : PartAt(ScreenToClient(window, mouse));
      if (next == open_) next = -1;
      byKey = step != 0;
      return next >= 0;
    };
    const Rect place = ClientToScreen(window, ItemRect(static_cast<std::size_t>(open_)));
    const Menu menu = items_[open_].menu();
    TrackPopupMenu(menu, {place.left, place.bottom}, parent, byKey ? TPM_BYKEY : 0, leave);
    if (!IsWindow(window)) return;
  }
  open_ = -1;
  Repaint();
}

bool MenuBar::OpenByKey(char16_t key) {
  for (std::size_t i = 0; i < items_.size(); ++i) {
    if (ParsePrefix(items_[i].text).key != key) continue;
    Open(i);
    return true;
  }
  return false;
}

void MenuBar::Paint(Canvas& canvas, const Rect&) {
  canvas.Fill(Client(), GetSysColor(COLOR_BTNFACE));
  for (std::size_t i = 0; i < items_.size(); ++i) {
    const Rect rect = ItemRect(i);
    const bool open = static_cast<int>(i) == open_;
    if (open || static_cast<int>(i) == hot())
      canvas.Fill(rect, GetSysColor(open ? COLOR_BUTTONPRESSED : COLOR_BUTTONHOT));
    canvas.TextColor(GetSysColor(COLOR_MENUTEXT));
    canvas.Text(items_[i].text, rect, DT_SINGLELINE | DT_VCENTER | DT_CENTER);
  }
}

}  // namespace ui
