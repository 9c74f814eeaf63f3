/*
 * Lays items out from left to right, paints them and reports them to the parent: a press as
 * WM_COMMAND, pointing as WM_MENUSELECT. ButtonRow keeps the hot and the pressed item as indexes
 * into items_. Positions aren't stored; RectOf adds up the widths before an item whenever one is
 * needed, so that painting and hit tests agree.
 */
#include "ui/controls/command_bar.h"

#include "ui/controls/tool_tip.h"

namespace ui {

namespace {
constexpr int kGripWidth = 7, kGap = 7, kMargin = 6, kPicture = 16, kArrow = 12;
constexpr int kTipId = 1;
}  // namespace

void DrawCommandPicture(HDC dc, Point at, HBITMAP picture, bool enabled) {
  const Bitmap* bitmap = GetBitmap(picture);
  if (!bitmap || bitmap->pixels.empty()) return;
  // A picture without alpha gives its first pixel's colour as the transparent one; the mask drops
  // the top byte, which holds no colour.
  const Color key = bitmap->hasAlpha ? kNoColor : bitmap->pixels[0] & 0xFFFFFF;
  DrawPicture(dc, at, picture, {}, key, enabled ? DP_NORMAL : DP_DISABLED);
}

CommandBar::CommandBar() : tip_(std::make_unique<ToolTip>()) {}
CommandBar::~CommandBar() = default;

void CommandBar::SetItems(std::vector<Item> items) {
  items_ = std::move(items);
  // The hot and pressed indexes belong to the former items and could lie beyond the end of the new
  // ones.
  ForgetParts();
  for (std::size_t i = 0; i < items_.size(); ++i) {
    const HWND window = items_[i].window;
    if (!window) continue;
    SetParent(window, hwnd());
    const Rect place = RectOf(i);
    MoveWindow(window, {place.left, place.top + 1, place.right, place.bottom});
    ShowWindow(window, SW_SHOWNA);
  }
  Repaint();
}

void CommandBar::Update(int32_t id, bool enabled, bool checked) {
  for (std::size_t i = 0; i < items_.size(); ++i) {
    Item& item = items_[i];
    // Goes on after a match, so items that share an id change together. Those already in this
    // state aren't repainted.
    if (item.id != id || (item.enabled == enabled && item.checked == checked)) continue;
    item.enabled = enabled;
    item.checked = checked;
    const Rect rect = RectOf(i);
    InvalidateRect(hwnd(), &rect);
  }
}

int CommandBar::WidthOf(const Item& item) const {
  if (item.window) return GetWindowRect(item.window).Width() + kMargin;
  const int content = item.picture ? kPicture : MeasureText(Font(), ParsePrefix(item.text).text).cx;
  // A picture gives 16 + 2 * 6 = 28, and 40 with the arrow of a menu.
  return content + 2 * kMargin + (item.menu ? kArrow : 0);
}

Rect CommandBar::RectOf(std::size_t index) const {
  int x = kGripWidth;
  // A gap lies before its item, except at the first one. After an item 28 wide, a second one with
  // a gap starts at 7 + 28 + 7 = 42.
  for (std::size_t i = 0; i < index; ++i) x += WidthOf(items_[i]) + (items_[i].gap && i > 0 ? kGap : 0);
  if (items_[index].gap && index > 0) x += kGap;
  return Rect::At({x, 2}, {WidthOf(items_[index]), kHeight - 4});
}

Rect CommandBar::ItemRect(int32_t id) const {
  for (std::size_t i = 0; i < items_.size(); ++i) {
    if (items_[i].id == id) return RectOf(i);
  }
  return {};
}

int CommandBar::NeededWidth() const { return items_.empty() ? 0 : RectOf(items_.size() - 1).right + kMargin; }

int CommandBar::PartAt(Point at) const {
  for (std::size_t i = 0; i < items_.size(); ++i) {
    // Windows in the bar get their mouse input themselves and are no parts to press.
    if (!items_[i].window && RectOf(i).Contains(at)) return static_cast<int>(i);
  }
  return -1;
}

void CommandBar::HotChanged() {
  const int32_t id = hot() < 0 ? 0 : At(hot()).id;
  // An id of 0 with 0xFFFF is how a closed menu reports itself, so the parent can drop the hint it
  // shows.
  SendMessage(GetParent(hwnd()), WM_MENUSELECT, MakeLong(id, id ? int{MF_MOUSESELECT} : 0xFFFF));
}

void CommandBar::Pressed(int part) {
  SendMessage(GetParent(hwnd()), WM_COMMAND, MakeLong(At(part).id, BN_CLICKED), hwnd());
}

void CommandBar::Paint(Canvas& canvas, const Rect&) {
  canvas.Fill(Client(), GetSysColor(COLOR_BTNFACE));
  for (int y = 7; y < kHeight - 7; y += 3) canvas.Fill({2, y, 4, y + 1}, GetSysColor(COLOR_CONTROLBORDER));
  for (std::size_t i = 0; i < items_.size(); ++i) {
    const Item& item = items_[i];
    Rect rect = RectOf(i);
    if (item.gap && i > 0) {
      // The line stands in the middle of the gap: 7 wide, it has 3 on either side.
      const int x = rect.left - kGap / 2 - 1;
      canvas.Fill({x, rect.top + 3, x + 1, rect.bottom - 3}, GetSysColor(COLOR_CONTROLBORDER));
    }
    if (item.window) continue;
    // A disabled item isn't shown as hot, though hot() may name it. down only picks the colour for
    // an item that is filled anyway.
    const bool hot = static_cast<int>(i) == this->hot() && item.enabled, down = IsDown(static_cast<int>(i));
    if (hot || item.checked) {
      canvas.Fill(rect, GetSysColor(down || item.checked ? COLOR_BUTTONPRESSED : COLOR_BUTTONHOT));
      canvas.Frame(rect, GetSysColor(item.checked ? COLOR_CONTROLHOT : COLOR_CONTROLBORDER));
    }
    Rect content{rect.left + kMargin, rect.top, rect.right - kMargin, rect.bottom};
    if (item.menu) {
      content.right -= kArrow;
      DrawArrow(canvas, {content.right + 2, rect.top, rect.right - 4, rect.bottom}, Direction::kDown,
                GetSysColor(item.enabled ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    }
    if (item.picture) {
      DrawCommandPicture(canvas, {content.left, rect.top + (rect.Height() - kPicture) / 2}, item.picture,
                         item.enabled);
    } else {
      canvas.TextColor(GetSysColor(item.enabled ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
      canvas.Text(item.text, content, DT_SINGLELINE | DT_VCENTER | DT_HIDEPREFIX);
    }
  }
}

LRESULT CommandBar::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  if (message == WM_CREATE) {
    // One entry serves the whole bar: the text is looked up under the mouse when it is asked for,
    // so new items need no change to the tip.
    tip_->Add(hwnd(), kTipId, {}, [this] {
      const int under = PartAt(ScreenToClient(hwnd(), GetCursorPos()));
      return under < 0 ? std::u16string() : At(under).tip;
    });
  }
  return ButtonRow::OnMessage(message, wParam, lParam);
}

}  // namespace ui
