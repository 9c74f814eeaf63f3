/*
 * Shows popup menus modally and turns mouse and keys into one chosen id. A tracker keeps a stack
 * of open windows, outermost first, and runs its own message loop until an item is chosen, the
 * capture is lost or the user leaves. Selecting, stepping and choosing act on the innermost
 * window, so deeper windows have to be closed before an outer one gets a new selection. The
 * windows and the tracker refer to the caller's items without copying them, so the menu must stay
 * alive and unchanged while it is shown. Reading menus from resources and changing their flags
 * comes before that and needs no window.
 */
#include "ui/windows/menu.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <optional>

#include "os/text.h"
#include "ui/drawing/canvas.h"
#include "ui/windows/desktop.h"

namespace ui {

namespace {

constexpr int kFrame = 3;
constexpr int kRowHeight = 22;
constexpr int kSeparatorHeight = 7;
constexpr int kCheckWidth = 26;
constexpr int kArrowWidth = 20;
constexpr int kKeyGap = 24;  // between a text and its key
constexpr int kOpenDelayMs = 250;

HFONT Font() { return GetStockObject(DEFAULT_GUI_FONT); }

// A grey item can still be selected and is drawn as such; this decides whether it can be chosen or
// opened.
bool CanChoose(const MenuItem& item) { return !(item.flags & (MF_SEPARATOR | MF_GRAYED | MF_DISABLED)); }

std::u16string_view Label(const MenuItem& item) {
  // Without a tab, find gives npos and substr then takes the whole text. The view points into the
  // item, so it must not outlive it.
  return std::u16string_view(item.text).substr(0, item.text.find(u'\t'));
}
std::u16string_view KeyName(const MenuItem& item) {
  const std::size_t tab = item.text.find(u'\t');
  return tab == item.text.npos ? std::u16string_view() : std::u16string_view(item.text).substr(tab + 1);
}

// One open menu. The tracker tells it everything.
class MenuWindow final : public Window {
 public:
  // Sizes the window before it exists, so that the tracker can place it. Two items with a
  // separator between them give tops_ 3, 25, 32 and 54, and a height of 57 with the lower frame. A
  // menu higher than the work area is cut to it and scrolled by Reveal.
  explicit MenuWindow(const std::vector<MenuItem>& items) : items_(items) {
    int texts = 0, keys = 0;
    for (const MenuItem& item : items_) {
      texts = std::max(texts, MeasureText(Font(), ParsePrefix(Label(item)).text).cx);
      if (!KeyName(item).empty()) keys = std::max(keys, MeasureText(Font(), KeyName(item)).cx + kKeyGap);
    }
    int y = kFrame;
    for (const MenuItem& item : items_) {
      tops_.push_back(y);
      y += item.flags & MF_SEPARATOR ? kSeparatorHeight : kRowHeight;
    }
    // One entry more than there are items, so that Row can read the bottom of the last one.
    tops_.push_back(y);
    size_ = {kCheckWidth + texts + keys + kArrowWidth + 2 * kFrame,
             std::min(y + kFrame, GetWorkArea().Height())};
  }

  Size size() const { return size_; }
  const std::vector<MenuItem>& items() const { return items_; }
  int current() const { return current_; }
  const MenuItem* CurrentItem() const { return current_ < 0 ? nullptr : &items_[current_]; }
  // In client coordinates, moved up by what is scrolled away; a row may lie outside the window.
  Rect Row(int index) const {
    return {kFrame, tops_[index] - hidden_, size_.cx - kFrame,
            tops_[static_cast<std::size_t>(index) + 1] - hidden_};
  }
  // -1 stands for the frame, a separator or a point beside the rows, which Select takes as nothing
  // selected.
  int ItemAt(Point screen) const {
    const Point at = ScreenToClient(hwnd(), screen);
    for (int i = 0; i < std::ssize(items_); ++i) {
      if (Row(i).Contains(at)) return items_[i].flags & MF_SEPARATOR ? -1 : i;
    }
    return -1;
  }
  bool Contains(Point screen) const { return GetWindowRect(hwnd()).Contains(screen); }
  void Select(int index) {
    if (current_ == index) return;
    current_ = index;
    if (index >= 0) Reveal(index);
    InvalidateRect(hwnd());
  }
  // In a menu higher than the screen, with its neighbours: the mouse goes on to them.
  void Reveal(int index) {
    // The row itself comes last, so that it wins where there is no room for its neighbours. A row
    // above the frame adds a negative number, one below a positive: with a height of 100, a row
    // that ends at 119 scrolls by 119 - 97 = 22.
    for (int row : {index - 1, index + 1, index}) {
      if (row < 0 || row >= std::ssize(items_)) continue;
      hidden_ += std::min(Row(row).top - kFrame, 0) + std::max(Row(row).bottom - (size_.cy - kFrame), 0);
    }
  }

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    // A click in the menu must not take the activation from the owner: the tracker's loop ends
    // when no window is active any more.
    if (message == WM_MOUSEACTIVATE) return MA_NOACTIVATE;
    if (message != WM_PAINT) return Next(message, wParam, lParam);
    PaintDC dc(hwnd());
    Canvas canvas(dc);
    const Rect client = GetClientRect(hwnd());
    canvas.Fill(client, GetSysColor(COLOR_MENU));
    canvas.Frame(client, GetSysColor(COLOR_CONTROLBORDER));
    // Rows of a scrolled menu can reach beyond the window's inside; the clip keeps them off the
    // border line.
    canvas.Font(Font()).Clip(client.Deflate(1));
    for (int i = 0; i < std::ssize(items_); ++i) DrawRow(canvas, i);
    return 0;
  }

  void DrawRow(Canvas& canvas, int index) const {
    const MenuItem& item = items_[index];
    Rect row = Row(index);
    if (item.flags & MF_SEPARATOR) {
      const int y = row.Center().y;
      return canvas.Fill({row.left + kCheckWidth, y, row.right, y + 1}, GetSysColor(COLOR_GRIDLINE));
    }
    const bool grey = (item.flags & (MF_GRAYED | MF_DISABLED)) != 0;
    if (index == current_) canvas.Fill(row, GetSysColor(grey ? COLOR_DISABLEDFILL : COLOR_BUTTONPRESSED));
    const int state = grey ? DFCS_INACTIVE : 0;
    if (item.flags & MF_CHECKED) {
      Rect sign{row.left, row.top, row.left + kCheckWidth, row.bottom};
      DrawFrameControl(canvas, sign, DFC_MENU, DFCS_MENUCHECK | state);
    }
    if (item.flags & MF_POPUP) {
      Rect sign{row.right - kArrowWidth, row.top, row.right, row.bottom};
      DrawFrameControl(canvas, sign, DFC_MENU, DFCS_MENUARROW | state);
    }
    canvas.TextColor(GetSysColor(grey ? COLOR_GRAYTEXT : COLOR_MENUTEXT));
    row.left += kCheckWidth;
    row.right -= kArrowWidth;
    canvas.Text(Label(item), row);
    canvas.Text(KeyName(item), row, DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_NOPREFIX);
  }

  // Belongs to the menu being shown; pointers from CurrentItem point into it too and so survive
  // the closing of this window.
  const std::vector<MenuItem>& items_;
  std::vector<int> tops_;
  Size size_;
  int current_ = -1;
  int hidden_ = 0;  // pixels above what is shown
};

// Runs the menu and those that open out of it. The first window has the capture, so that a press anywhere
// else ends the menu.
class MenuTracker {
 public:
  // Menus can nest, as when a message handled during one opens another: the tracker before is
  // remembered and becomes current again at the end. The first window is created at a provisional
  // place, because Run needs its size to find the real one.
  MenuTracker(const Menu& menu, HWND owner, uint32_t flags, const LeaveMenu& leave)
      : owner_(owner), flags_(flags), leave_(leave) {
    outer_ = std::exchange(open_, this);
    Open(menu.items, {}, 0);
  }
  ~MenuTracker() { open_ = outer_; }

  int32_t Run(Point screen) {
    const Size size = levels_[0]->size();
    if (flags_ & TPM_RIGHTALIGN) screen.x -= size.cx;
    if (flags_ & TPM_CENTERALIGN) screen.x -= size.cx / 2;
    const Rect area = GetWorkArea();
    // Where the menu doesn't fit below the point it opens above: with the area ending at 1000, a
    // height of 200 at 900 moves to 700. The inner max in the clamp keeps its upper limit from
    // falling below the lower one when the menu is wider than the screen.
    if (screen.y + size.cy > area.bottom) screen.y = std::max(screen.y - size.cy, area.top);
    screen.x = std::clamp(screen.x, area.left, std::max(area.right - size.cx, area.left));
    MoveWindow(levels_[0]->hwnd(), Rect::At(screen, size));
    ShowWindow(levels_[0]->hwnd(), SW_SHOWNA);

    const HWND first = levels_[0]->hwnd();
    if (!first) return 0;  // the owner is gone
    SetCapture(first);
    if (flags_ & TPM_BYKEY) Step(1);
    MessageLoop loop([&](const Msg& msg) { return Handle(msg); });
    const bool hadKeys = GetActiveWindow() != 0;  // which a window of another thread may take
    // Losing the capture ends the menu as well, which is how it closes when the desktop turns to
    // another program. The active window counts only if there was one at the start, else the loop
    // would end at once.
    loop.Run([&] { return done_ || GetCapture() != first || (hadKeys && !GetActiveWindow()); });
    if (GetCapture() == first) ReleaseCapture();
    // The windows go before the press is replayed, so that it meets what lay beneath them.
    levels_.clear();
    // Its release opens the menu of what lies there, which the press has to choose before.
    if (pressed_) ReplayInput({.kind = Input::kPress, .point = *pressed_, .key = VK_RBUTTON});
    // Flags of 0xFFFF without an id tell the owner, by the convention of WM_MENUSELECT, that the
    // menu has closed.
    Tell(0, 0xFFFF);
    return chosen_;
  }

  static MenuTracker* Current() { return open_; }
  MenuWindow& Innermost() const { return *levels_.back(); }

 private:
  void Open(const std::vector<MenuItem>& items, const Rect& beside, int level) {
    // Closes everything from this level inwards, so that the new window becomes the innermost.
    levels_.resize(static_cast<std::size_t>(level));
    auto window = std::make_unique<MenuWindow>(items);
    const Size size = window->size();
    const Rect area = GetWorkArea();
    // Overlaps the parent by 3 pixels and starts one frame higher, so that the first row is level
    // with the item: for an item at top 100 the window starts at 97 and its first row at 100.
    // Without room on the right it goes to the left side, with the same overlap.
    Point corner{beside.right - 3, beside.top - kFrame};
    if (corner.x + size.cx > area.right) corner.x = std::max(beside.left - size.cx + 3, area.left);
    corner.y = std::clamp(corner.y, area.top, std::max(area.bottom - size.cy, area.top));
    window->Create({.style = WS_POPUP,
                    .exStyle = WS_EX_TOPMOST | WS_EX_TOOLWINDOW,
                    .rect = Rect::At(corner, size),
                    .parent = owner_,
                    .classStyle = 0});
    if (level > 0) ShowWindow(window->hwnd(), SW_SHOWNA);  // the owner stays the active window
    levels_.push_back(std::move(window));
  }

  bool Handle(const Msg& msg) {
    switch (msg.message) {
      case WM_MOUSEMOVE:
        PointAt(msg.pt);
        return true;
      case WM_LBUTTONDOWN:
      case WM_RBUTTONDOWN:
        // A press outside all levels ends the menu; only a right one is kept for Run to replay.
        // The PointAt that follows doesn't ask leave_ any more, since Leave stops at done_.
        if (!LevelAt(msg.pt)) done_ = true;
        if (done_ && msg.message == WM_RBUTTONDOWN) pressed_ = msg.pt;
        PointAt(msg.pt);
        return true;
      case WM_LBUTTONUP:
      case WM_RBUTTONUP:
        if (MenuWindow* level = LevelAt(msg.pt); level && level->ItemAt(msg.pt) >= 0) Choose();
        return true;
      case WM_MOUSEWHEEL:
        // The distance is signed but sits in the high word: -120 is 0xFF88 there, and the cast
        // brings the sign back. Turning down steps down.
        Step(static_cast<int16_t>(HighWord(msg.wParam)) < 0 ? 1 : -1);
        return true;
      case WM_KEYDOWN:
      case WM_SYSKEYDOWN:
        Key(static_cast<UINT>(msg.wParam));
        return true;
      case WM_CHAR:
      case WM_SYSCHAR:
      case WM_KEYUP:
      case WM_SYSKEYUP:
        // Swallowed, because letters are already handled as keys when they go down.
        return true;
      default:
        return false;
    }
  }

  MenuWindow* LevelAt(Point screen) {
    // From the innermost outwards, since a submenu covers a strip of its parent and has to win
    // there.
    for (auto level = levels_.rbegin(); level != levels_.rend(); ++level) {
      if ((*level)->Contains(screen)) return level->get();
    }
    return nullptr;
  }

  void PointAt(Point screen) {
    MenuWindow* level = LevelAt(screen);
    if (!level) return Leave(0, screen);
    const int item = level->ItemAt(screen);
    // An unchanged item leaves an open submenu and a running delay alone, so that small movements
    // neither close the one nor restart the other.
    if (item == level->current()) return;
    const auto index =
        std::find_if(levels_.begin(), levels_.end(), [&](auto& one) { return one.get() == level; });
    // Has to come before Select, which works on the last level: only now is that the one under the
    // mouse.
    levels_.erase(index + 1, levels_.end());
    Select(item);
    if (const MenuItem* current = level->CurrentItem(); current && (current->flags & MF_POPUP)) {
      delay_.Start(kOpenDelayMs, [this] {
        delay_.Stop();
        // Opened by pointing, a submenu starts with nothing selected; by key or click it starts
        // with its first item.
        OpenCurrent(false);
      });
    }
  }

  // Once true, done_ stays true and leave_ isn't called again; without a leave_ the mouse outside
  // and keys beyond the menu do nothing.
  void Leave(int step, Point mouse) { done_ = done_ || (leave_ && leave_(step, mouse)); }

  void Select(int item) {
    // A new selection cancels the opening that the former one had started.
    delay_.Stop();
    MenuWindow& level = *levels_.back();
    level.Select(item);
    if (const MenuItem* current = level.CurrentItem()) Tell(current->id, current->flags);
  }

  void Tell(int32_t id, uint32_t flags) {
    if (!(flags_ & TPM_NONOTIFY)) SendMessage(owner_, WM_MENUSELECT, MakeLong(id, static_cast<int>(flags)));
  }

  void OpenCurrent(bool selectFirst) {
    MenuWindow& level = *levels_.back();
    const MenuItem* current = level.CurrentItem();
    if (!current || !(current->flags & MF_POPUP) || !CanChoose(*current)) return;
    // The level is the present depth, so nothing is closed. The item's rectangle goes over in
    // screen coordinates, as the new window is placed on the screen and not within its parent.
    Open(current->items, ClientToScreen(level.hwnd(), level.Row(level.current())),
         static_cast<int>(levels_.size()));
    if (selectFirst) Step(1);
  }

  void Choose() {
    const MenuItem* current = levels_.back()->CurrentItem();
    if (!current || !CanChoose(*current)) return;
    if (current->flags & MF_POPUP) return OpenCurrent(true);
    chosen_ = current->id;
    done_ = true;
  }

  void Step(int by) {
    const MenuWindow& level = *levels_.back();
    const auto count = static_cast<int>(level.items().size());
    // Nothing selected is -1, from which a step down reaches 0 by itself. A step up has to start
    // from 0 instead: with 5 items, (0 - 1 + 5) % 5 = 4, the last one.
    int at = level.current() < 0 && by < 0 ? 0 : level.current();
    // Tries each item at most once, so a menu of separators alone ends the loop without a
    // selection. Grey items are stopped at.
    for (int i = 0; i < count; ++i) {
      at = (at + by + count) % count;
      if (!(level.items()[at].flags & MF_SEPARATOR)) return Select(at);
    }
  }

  void Key(UINT key) {
    switch (key) {
      case VK_DOWN:
        return Step(1);
      case VK_UP:
        return Step(-1);
      case VK_RIGHT: {
        // An unchanged depth means that no submenu opened, because the item has none or is grey;
        // then the key goes beyond this menu.
        const std::size_t depth = levels_.size();
        OpenCurrent(true);
        if (levels_.size() == depth) Leave(1, {});
        return;
      }
      case VK_LEFT:
        if (levels_.size() == 1) return Leave(-1, {});
        levels_.pop_back();
        return;
      case VK_ESCAPE:
        if (levels_.size() > 1) {
          levels_.pop_back();
        } else {
          done_ = true;
        }
        return;
      case VK_RETURN:
        return Choose();
      case VK_MENU:
      case VK_F10:
        done_ = true;
        return;
      default:
        // The virtual key codes of letters and digits equal their upper-case characters, so the
        // code can be compared as a character.
        return Letter(static_cast<char16_t>(key));
    }
  }

  // The access key of an item chooses it, and so does the first letter of one that has none. Where several
  // have the same, as when servers add theirs, the next of them is selected; disabled ones are passed over.
  void Letter(char16_t letter) {
    const std::vector<MenuItem>& items = levels_.back()->items();
    // Indices are gathered in rising order, which upper_bound needs. First letters count only if
    // no access key fits anywhere in this menu.
    std::vector<int> byKey, byText;
    for (int i = 0; i < std::ssize(items); ++i) {
      const PrefixedText label = ParsePrefix(Label(items[i]));
      if (!CanChoose(items[i]) || label.text.empty()) continue;
      if (label.key == letter) byKey.push_back(i);
      if (!label.key && os::Upper(label.text[0]) == letter) byText.push_back(i);
    }
    const std::vector<int>& fitting = byKey.empty() ? byText : byKey;
    if (fitting.empty()) return;
    // With items 1 and 4 fitting, a current 1 leads to 4, and 4 wraps round to 1; with nothing
    // selected, -1 leads to 1. A single fit is chosen at once.
    const auto next = std::upper_bound(fitting.begin(), fitting.end(), levels_.back()->current());
    Select(next == fitting.end() ? fitting.front() : *next);
    if (fitting.size() == 1) Choose();
  }

  // The innermost tracker of this thread, linked to those around it by outer_; other threads don't
  // see it.
  static thread_local MenuTracker* open_;
  MenuTracker* outer_;
  HWND owner_;
  uint32_t flags_;
  // Only a reference, which suffices because TrackPopupMenu doesn't return before the tracker is
  // gone.
  const LeaveMenu& leave_;
  std::vector<std::unique_ptr<MenuWindow>> levels_;
  Timer delay_;
  int32_t chosen_ = 0;
  bool done_ = false;
  std::optional<Point> pressed_;  // with the right button, elsewhere
};
thread_local MenuTracker* MenuTracker::open_ = nullptr;

// Empty at the end of damaged data.
std::vector<MenuItem> ReadItems(std::span<const uint8_t>& data, int depth) {
  // Copies a value out and moves on, or returns false and leaves both value and position as they
  // were. The copy by memcpy is needed as the values may lie unaligned.
  auto take = [&](auto* value) {
    if (data.size() < sizeof(*value)) return false;
    std::memcpy(value, data.data(), sizeof(*value));
    data = data.subspan(sizeof(*value));
    return true;
  };
  std::vector<MenuItem> items;
  uint16_t count = 0, flags = 0, length = 0;
  // If even the count is missing it stays 0 and the list is empty.
  take(&count);
  for (; count > 0; --count) {
    MenuItem item;
    // Data that ends within an item ends the list; the items before it are kept. The length counts
    // UTF-16 units, so a text of 5 takes 10 bytes, checked before anything is allocated for it.
    if (!take(&flags) || !take(&item.id) || !take(&length) || data.size() < length * 2u) break;
    item.flags = flags;
    item.text.resize(length);
    if (length) std::memcpy(item.text.data(), data.data(), length * 2u);
    data = data.subspan(length * 2u);
    // The inner call advances the same span, so the next item is read from behind the inner list.
    // The depth limit bounds the recursion, which the data would otherwise control.
    if ((flags & MF_POPUP) && depth < 8) item.items = ReadItems(data, depth + 1);
    items.push_back(std::move(item));
  }
  return items;
}

MenuItem* FindIn(std::vector<MenuItem>& items, int32_t id) {
  for (MenuItem& item : items) {
    // Separators and submenus are passed over, as their ids are no commands; a separator from
    // AppendSeparator has 0. With duplicates the first in reading order is found. The pointer
    // holds until the list around it changes.
    if (item.id == id && !(item.flags & (MF_SEPARATOR | MF_POPUP))) return &item;
    if (MenuItem* inside = FindIn(item.items, id)) return inside;
  }
  return nullptr;
}

void SetFlag(MenuItem* item, uint32_t flag, bool set) {
  // An id that isn't in the menu gives null here and changes nothing.
  if (item) item->flags = set ? item->flags | flag : item->flags & ~flag;
}

}  // namespace

Menu Menu::Load(int id, const os::Resources& resources) {
  std::span<const uint8_t> data = resources.Entry(os::ResourceKind::Menu, id);
  if (data.empty()) std::fprintf(stderr, "Menu %d is missing from the resources.\n", id);
  return {ReadItems(data, 0)};
}

// A copy: later changes to it don't reach the menu it came from. An index out of range gives an
// empty menu, for which TrackPopupMenu returns 0.
Menu Menu::Popup(std::size_t index) const { return index < items.size() ? Menu{items[index].items} : Menu{}; }
MenuItem* Menu::Find(int32_t id) { return FindIn(items, id); }
// Touches MF_GRAYED alone; an item with MF_DISABLED stays closed to choosing.
void Menu::Enable(int32_t id, bool enable) { SetFlag(Find(id), MF_GRAYED, !enable); }
void Menu::Check(int32_t id, bool check) { SetFlag(Find(id), MF_CHECKED, check); }

// Blocks until the menu ends. As 0 means that nothing was chosen, an item with id 0 can't report
// its choice.
int32_t TrackPopupMenu(const Menu& menu, Point screen, HWND owner, uint32_t flags, const LeaveMenu& leave) {
  if (menu.items.empty()) return 0;
  int32_t chosen = 0;
  {
    // The inner block ends the tracker before the command is posted, so IsMenuOpen no longer
    // counts it by then.
    MenuTracker tracker(menu, owner, flags, leave);
    chosen = tracker.Run(screen);
  }
  if (chosen && !(flags & TPM_RETURNCMD)) PostMessage(owner, WM_COMMAND, static_cast<WPARAM>(chosen));
  UpdateScreen();  // a map posts its drawing then, which may take longer than the command
  return chosen;
}

bool IsMenuOpen() { return MenuTracker::Current() != nullptr; }

std::vector<std::u16string> OpenMenuTexts() {
  std::vector<std::u16string> texts;
  if (const MenuTracker* menu = MenuTracker::Current()) {
    for (const MenuItem& item : menu->Innermost().items()) texts.push_back(item.text);
  }
  return texts;
}

Rect OpenMenuPlace(std::u16string_view text) {
  const MenuTracker* menu = MenuTracker::Current();
  if (!menu) return {};
  MenuWindow& window = menu->Innermost();
  for (int i = 0; i < std::ssize(window.items()); ++i) {
    if (ParsePrefix(Label(window.items()[i])).text == text) {
      // Scrolls first, since Row depends on how far the menu is scrolled.
      window.Reveal(i);
      return ClientToScreen(window.hwnd(), window.Row(i));
    }
  }
  return {};
}

}  // namespace ui
