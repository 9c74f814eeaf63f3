/*
 * Keeps a row of tabs, one of them picked, and scrolls the row when it is too long. The state is
 * items_, current_ and first_; Places works out the rectangles from it at each call, and hit
 * testing, scrolling and painting all use them, so no stored layout can be out of date. New items
 * or sizes lead to Changed, which corrects the scrolling. Clicks on tabs and arrow keys lead to
 * PickByUser, which asks the parent before Pick and tells it afterwards.
 */
#include "ui/controls/tab_control.h"

#include <algorithm>

#include "ui/controls/control.h"

namespace ui {

namespace {

constexpr int kPadding = 9;  // beside a tab's text
constexpr int kFrame = 4;    // between the outer line and the pages
constexpr int kArrow = 17;   // scrolls the tabs when there are too many

class TabControl final : public Control {
 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    const int index = static_cast<int>(wParam);
    switch (message) {
      case TCM_GETITEMCOUNT:
        return std::ssize(items_);
      case TCM_GETITEM:
        if (!IsItem(index)) return 0;
        *reinterpret_cast<TabItem*>(lParam) = items_[wParam];
        return 1;
      case TCM_SETITEM:
        if (!IsItem(index)) return 0;
        items_[wParam] = *reinterpret_cast<const TabItem*>(lParam);
        Changed();
        return 1;
      case TCM_INSERTITEM:
        return Insert(index, *reinterpret_cast<const TabItem*>(lParam));
      case TCM_DELETEITEM:
        if (!IsItem(index)) return 0;
        items_.erase(items_.begin() + index);
        // Keeps the same tab picked when one before it goes. If the picked tab itself goes, the
        // one before it is picked, or the new first one if it was the first; -1 when none is left.
        if (current_ >= index) current_ = std::max(current_ - 1, items_.empty() ? -1 : 0);
        Changed();
        return 1;
      case TCM_DELETEALLITEMS:
        items_.clear();
        current_ = -1;
        Changed();
        return 1;
      case TCM_GETITEMRECT:
        if (!IsItem(index)) return 0;
        *reinterpret_cast<Rect*>(lParam) = Places()[wParam];
        return 1;
      case TCM_GETCURSEL:
        return current_;
      case TCM_SETCURSEL: {
        const int former = current_;
        if (IsItem(index)) Pick(index);
        return former;
      }
      case TCM_HITTEST:
        return TabAt(*reinterpret_cast<const Point*>(lParam));
      case TCM_ADJUSTRECT: {
        Rect& rect = *reinterpret_cast<Rect*>(lParam);
        // With tabs 25 high, a control of 0, 0, 200, 100 has its pages at 4, 29, 196, 96. The
        // other sign exactly undoes this.
        const int sign = wParam ? -1 : 1;
        rect.left += sign * kFrame;
        rect.top += sign * (TabHeight() + kFrame);
        rect.right -= sign * kFrame;
        rect.bottom -= sign * kFrame;
        return 0;
      }
      case TCM_SETMINTABWIDTH:
        return std::exchange(minWidth_, static_cast<int>(lParam));

      case WM_SIZE:
        Changed();
        return 0;
      case WM_NCHITTEST: {  // pages that lie behind it in the row get the mouse
        // This message brings screen coordinates, unlike the mouse messages below.
        const Point at = ScreenToClient(hwnd(), UnpackPoint(lParam));
        return TabAt(at) >= 0 || Arrows().Contains(at) ? LRESULT{HTCLIENT} : LRESULT{HTTRANSPARENT};
      }
      case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
      case WM_LBUTTONDOWN:
      case WM_LBUTTONDBLCLK: {
        const Point at = UnpackPoint(lParam);
        if (Arrows().Contains(at)) {
          // The left half goes back, the right half forward. ScrollTo takes care of both ends: -1
          // becomes 0.
          ScrollTo(first_ + (at.x < Arrows().Center().x ? -1 : 1));
          return 0;
        }
        const int tab = TabAt(at);
        // A click on another tab only picks it; a click on the picked one takes the focus.
        if (tab == current_) SetFocus(hwnd());
        PickByUser(tab);
        return 0;
      }
      case WM_KEYDOWN:
        if (wParam == VK_LEFT || wParam == VK_UP) {
          // No wrapping at the ends: PickByUser ignores an index that is no item.
          PickByUser(current_ - 1);
          return 0;
        }
        if (wParam == VK_RIGHT || wParam == VK_DOWN) {
          PickByUser(current_ + 1);
          return 0;
        }
        break;
      case WM_MOUSEMOVE:
        SetHot(TabAt(UnpackPoint(lParam)));
        // Asked for at each move, since WM_MOUSELEAVE comes once per request; without it a tab
        // would stay lit after the mouse has gone.
        TrackMouseLeave(hwnd());
        return 0;
      case WM_MOUSELEAVE:
        SetHot(-1);
        return 0;
      case WM_SETFOCUS:
      case WM_KILLFOCUS:
        RepaintTabs();
        return 0;
      default:
        break;
    }
    return Control::OnMessage(message, wParam, lParam);
  }

  bool IsItem(int index) const { return index >= 0 && index < std::ssize(items_); }

  // An index out of range is moved to the nearest end. A tab put at or before the picked one
  // shifts current_, so the same tab stays picked: with 1 picked, inserting at 1 makes it 2.
  LRESULT Insert(int index, const TabItem& item) {
    index = std::clamp(index, 0, static_cast<int>(items_.size()));
    items_.insert(items_.begin() + index, item);
    if (current_ < 0) {
      current_ = 0;
    } else if (index <= current_) {
      ++current_;
    }
    Changed();
    return index;
  }

  void Pick(int index) {
    if (current_ == index) return;
    current_ = index;
    ShowCurrent();
    RepaintTabs();
  }

  void PickByUser(int index) {
    if (!IsItem(index) || index == current_) return;
    // The parent's handler may destroy the control, so the handle is kept on the stack and checked
    // before any member is used again. The parent still sees the former index during
    // TCN_SELCHANGING and the new one during TCN_SELCHANGE.
    HWND self = hwnd();
    NotifyHeader header{.code = TCN_SELCHANGING};
    if (NotifyParent(self, &header) || !IsWindow(self)) return;
    Pick(index);
    header.code = TCN_SELCHANGE;
    NotifyParent(self, &header);
  }

  int TabHeight() const { return GetTextMetrics(Font()).height + 9; }

  // The tabs before the first one shown lie out of sight on the left.
  std::vector<Rect> Places() const {
    // Laid out from 2 pixels, the room by which the picked tab reaches out. Texts 30 and 40 wide
    // give 2 to 50 and 50 to 108; with first_ at 1, both move left by 48, so the second starts at
    // 2.
    std::vector<Rect> places;
    int x = 2;
    for (const TabItem& item : items_) {
      const int text = MeasureText(Font(), ParsePrefix(item.text).text).cx;
      places.push_back({x, 2, x + std::max(minWidth_, text + 2 * kPadding), TabHeight()});
      x = places.back().right;
    }
    // After a deletion first_ may lie beyond the last tab until ScrollTo corrects it; nothing is
    // shifted then.
    const int hidden = first_ < std::ssize(places) ? places[first_].left - 2 : 0;
    for (Rect& place : places) place = place.Offset(-hidden, 0);
    return places;
  }

  // Empty when all tabs have room.
  Rect Arrows() const {
    const std::vector<Rect> places = Places();
    const Rect client = Client();
    // Scrolling moves both edges alike, so the answer doesn't depend on first_.
    if (places.empty() || places.back().right - places.front().left <= client.Width() - 4) return {};
    return {client.right - 2 * kArrow, 1, client.right, TabHeight() - 2};
  }
  int TabsEnd() const { return Arrows().Empty() ? Client().right : Arrows().left - 2; }

  int TabAt(Point at) const {
    const std::vector<Rect> places = Places();
    // Tabs scrolled out at the left and parts behind the arrows can't be hit.
    for (int i = first_; i < std::ssize(places) && at.x < TabsEnd(); ++i) {
      if (places[i].Contains(at)) return i;
    }
    return -1;
  }

  // No further than the last tab needs.
  void ScrollTo(int first) {
    // Set to 0 first, so that Places gives unshifted positions; the loop then goes on tab by tab.
    // With tabs at 2, 62, 122 and 182, the last ending at 300, and room up to 200, it stops at tab
    // 2, even if 3 was wanted: 300 - 120 fits.
    const int former = std::exchange(first_, 0);
    const std::vector<Rect> places = Places();
    if (!Arrows().Empty()) {
      auto start = [&](int tab) { return places[tab].left - 2; };
      while (first_ < first && places.back().right - start(first_) > TabsEnd()) ++first_;
    }
    if (first_ != former) RepaintTabs();
  }

  void ShowCurrent() {
    if (!IsItem(current_)) return;
    if (current_ < first_) ScrollTo(current_);
    while (first_ < current_ && Places()[current_].right > TabsEnd()) {
      const int former = first_;
      ScrollTo(first_ + 1);
      // ScrollTo may refuse to go further; without this the loop would not end.
      if (first_ == former) return;
    }
  }

  void Changed() override {
    // Scrolls to where it is already, to apply the limit again: with fewer or narrower tabs or a
    // wider control, first_ may now be too far. Only then can the picked tab be brought into
    // sight.
    ScrollTo(first_);
    ShowCurrent();
    Repaint();
  }

  void SetHot(int tab) {
    if (hot_ == tab) return;
    hot_ = tab;
    RepaintTabs();
  }

  // Without the area of the pages, which would have to be painted again as well.
  void RepaintTabs() {
    const Rect tabs{0, 0, Client().right, TabHeight() + 1};
    InvalidateRect(hwnd(), &tabs);
  }

  void Paint(Canvas& canvas, const Rect&) override {
    const Rect client = Client();
    const Color border = GetSysColor(COLOR_CONTROLBORDER);
    FillBackground(canvas, client, WM_CTLCOLORSTATIC);
    // The frame's upper line shares the last pixel row of the tabs. DrawTab stops its fill above
    // that row, but for the picked tab it fills over the line, which opens it to the page.
    const Rect body{client.left, client.top + TabHeight() - 1, client.right, client.bottom};
    canvas.Fill(body, GetSysColor(COLOR_BTNFACE));
    canvas.Frame(body, border);
    // Before the clipping below, which leaves out the arrows' area.
    DrawArrows(canvas);
    const std::vector<Rect> places = Places();
    canvas.Font(Font()).Clip({0, 0, TabsEnd(), TabHeight() + 1});
    for (int i = first_; i < std::ssize(places); ++i) {
      const Color fill = i == hot_ ? GetSysColor(COLOR_BUTTONHOT) : Rgb(228, 229, 231);
      if (i != current_) DrawTab(canvas, places[i], fill, border, i, false);
    }
    // The picked tab reaches over its neighbours and has no line below: it belongs to the page.
    if (IsItem(current_) && current_ >= first_) {
      const Rect& place = places[current_];
      const Rect tab{place.left - 2, place.top - 2, place.right + 2, place.bottom};
      DrawTab(canvas, tab, GetSysColor(COLOR_BTNFACE), border, current_, true);
    }
  }

  void DrawArrows(Canvas& canvas) {
    const Rect arrows = Arrows();
    if (arrows.Empty()) return;
    const bool more = Places().back().right > TabsEnd();
    auto arrow = [&](int left, int sign, bool enabled) {
      const Rect box{left, arrows.top, left + kArrow, arrows.bottom};
      canvas.Fill(box, GetSysColor(COLOR_BUTTONFILL));
      canvas.Frame(box, GetSysColor(COLOR_CONTROLBORDER));
      DrawArrow(canvas, box, sign < 0 ? Direction::kLeft : Direction::kRight,
                GetSysColor(enabled && Enabled() ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    };
    arrow(arrows.left, -1, first_ > 0);
    // One pixel of overlap lets the two buttons share a border line.
    arrow(arrows.left + kArrow - 1, 1, more);
  }

  void DrawTab(Canvas& canvas, const Rect& tab, Color fill, Color border, int index, bool picked) {
    canvas.Fill({tab.left, tab.top, tab.right, picked ? tab.bottom : tab.bottom - 1}, fill);
    canvas.Fill({tab.left, tab.top, tab.left + 1, tab.bottom}, border);
    canvas.Fill({tab.right - 1, tab.top, tab.right, tab.bottom}, border);
    canvas.Fill({tab.left, tab.top, tab.right, tab.top + 1}, border);
    if (picked) canvas.Fill({tab.left, tab.top, tab.right, tab.top + 2}, GetSysColor(COLOR_CONTROLHOT));
    canvas.TextColor(Enabled() ? GetSysColor(COLOR_BTNTEXT) : GetSysColor(COLOR_GRAYTEXT));
    const Rect text{tab.left + 3, tab.top + 1, tab.right - 3, tab.bottom};
    canvas.Text(items_[index].text, text, DT_SINGLELINE | DT_VCENTER | DT_CENTER | DT_END_ELLIPSIS);
    if (picked && Focused())
      DrawFocusRect(canvas, {tab.left + 4, tab.top + 4, tab.right - 4, tab.bottom - 2});
  }

  std::vector<TabItem> items_;
  int current_ = -1;
  int first_ = 0;  // the first tab in sight
  int hot_ = -1;
  int minWidth_ = 0;
};

const ControlClass<TabControl> kRegistered(u"SysTabControl32");

}  // namespace

}  // namespace ui
