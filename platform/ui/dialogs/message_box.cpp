// Message boxes: picture and text on a light ground, the buttons below it.
#include <algorithm>
#include <cstdio>

#include "os/text.h"
#include "ui/dialogs/dialog.h"
#include "ui/drawing/canvas.h"
#include "ui/windows/desktop.h"

namespace ui {

namespace {

constexpr int kTextId = 0xFFFF;
constexpr int kIconId = 20;
constexpr int kTextWidths[] = {440, 700};  // the wider one for texts that would become too high
constexpr int kMaxTextHeight = 500;        // beyond it the text scrolls
constexpr uint32_t kTextFlags = DT_WORDBREAK | DT_EDITCONTROL | DT_NOPREFIX | DT_EXPANDTABS;
constexpr int kMargin = 18;
constexpr int kGap = 8;
constexpr Size kButton{78, 24};

std::vector<int> ButtonsOf(uint32_t flags) {
  switch (flags & 0xF) {
    case MB_OKCANCEL:
      return {IDOK, IDCANCEL};
    case MB_ABORTRETRYIGNORE:
      return {IDABORT, IDRETRY, IDIGNORE};
    case MB_YESNOCANCEL:
      return {IDYES, IDNO, IDCANCEL};
    case MB_YESNO:
      return {IDYES, IDNO};
    case MB_RETRYCANCEL:
      return {IDRETRY, IDCANCEL};
    default:
      return {IDOK};
  }
}

HICON IconOf(uint32_t flags) {
  switch (flags & 0xF0) {
    case MB_ICONERROR:
      return LoadSystemIcon(IDI_ERROR);
    case MB_ICONQUESTION:
      return LoadSystemIcon(IDI_QUESTION);
    case MB_ICONEXCLAMATION:
      return LoadSystemIcon(IDI_WARNING);
    case MB_ICONINFORMATION:
      return LoadSystemIcon(IDI_INFORMATION);
    default:
      return 0;
  }
}

// What Escape and the caption's button answer: the one that changes nothing. 0: they do nothing.
int AnswerOfEscape(const std::vector<int>& buttons) {
  const int last = buttons.back();
  return buttons.size() == 1 || last == IDCANCEL || last == IDNO ? last : 0;
}

DialogTemplate Describe(std::u16string_view title, const std::vector<int>& buttons, bool icon) {
  DialogTemplate box;
  box.caption = title;
  if (!AnswerOfEscape(buttons)) box.style &= ~WS_SYSMENU;
  box.place = {0, 0, 100, 50};  // until the text is measured
  const uint32_t label = WS_CHILD | WS_VISIBLE | SS_NOPREFIX | SS_EDITCONTROL;
  if (icon)
    box.items.push_back({.className = u"Static", .id = kIconId, .style = WS_CHILD | WS_VISIBLE | SS_ICON});
  box.items.push_back({.className = u"Static", .id = kTextId, .style = label});
  for (int id : buttons) {
    box.items.push_back({.className = u"Button",
                         .text = os::Text(id),
                         .id = id,
                         .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP});
  }
  return box;
}

class Box final : public Dialog {
 public:
  Box(std::u16string_view text, std::u16string_view title, uint32_t flags)
      : Dialog(Describe(title, ButtonsOf(flags), IconOf(flags) != 0)),
        text_(text),
        buttons_(ButtonsOf(flags)),
        icon_(IconOf(flags)),
        preferred_(buttons_[std::min<std::size_t>(flags >> 8 & 3, buttons_.size() - 1)]) {}

 private:
  bool OnInitDialog() override {
    Size text = Measure(kTextWidths[0]);
    if (text.cy > kMaxTextHeight) text = Measure(kTextWidths[1]);
    if (text.cy > kMaxTextHeight) {
      text = {text.cx + GetSystemMetrics(SM_CXVSCROLL) + 8, kMaxTextHeight};
      DestroyWindow(Item(kTextId));
      CreateWindow({.base = u"Edit",
                    .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_VSCROLL | ES_MULTILINE | ES_READONLY,
                    .parent = hwnd(),
                    .id = kTextId});
      SendMessage(Item(kTextId), WM_SETFONT, font());
    }
    const int textLeft = icon_ ? kMargin + GetSystemMetrics(SM_CXICON) + 14 : kMargin;
    const int content = std::max(text.cy, icon_ ? GetSystemMetrics(SM_CYICON) : 0);
    const int count = static_cast<int>(buttons_.size());
    const int row = count * kButton.cx + (count - 1) * kGap;
    const int width = std::max({textLeft + text.cx + kMargin + 6, row + 2 * kMargin, 220});
    ground_ = kMargin + content + kMargin;
    const int height = ground_ + 10 + kButton.cy + 10;

    MoveWindow(Item(kTextId), Rect::At({textLeft, kMargin + (content - text.cy) / 2}, text));
    SetWindowText(Item(kTextId), text_);
    if (icon_) {
      SendMessage(Item(kIconId), STM_SETICON, icon_);
      MoveWindow(Item(kIconId), Rect::At({kMargin, kMargin}, GetIconSize(icon_)));
    }
    int x = width - 12 - row;
    for (int id : buttons_) {
      MoveWindow(Item(id), Rect::At({x, ground_ + 10}, kButton));
      x += kButton.cx + kGap;
    }
    // Around the middle that the dialog has already.
    const Rect frame = AdjustWindowRect({0, 0, width, height}, GetStyle(hwnd()), GetExStyle(hwnd()));
    const Point middle = GetWindowRect(hwnd()).Center();
    const Point corner = middle - Point{frame.Width() / 2, frame.Height() / 2};
    MoveWindow(hwnd(), FitInto(Rect::At(corner, frame.GetSize()), GetWorkArea()));
    SetDefaultButton(preferred_);
    SetFocus(Item(preferred_));
    return false;
  }

  Size Measure(int width) const {
    ClientDC dc(hwnd());
    Canvas canvas(dc);
    canvas.Font(font());
    Rect rect{0, 0, width, 0};
    DrawText(canvas, text_, rect, kTextFlags | DT_CALCRECT);
    return {std::min(rect.Width() + 2, width), rect.Height() + 1};
  }

  void OnCommand(int id, int) override {
    const bool known = std::find(buttons_.begin(), buttons_.end(), id) != buttons_.end();
    if (known) {
      EndDialog(id);
    } else if (const int answer = AnswerOfEscape(buttons_); id == IDCANCEL && answer) {
      EndDialog(answer);
    }
  }

  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    if (message == WM_ERASEBKGND) {
      Canvas canvas(static_cast<HDC>(wParam));
      const Rect client = GetClientRect(hwnd());
      canvas.Fill({0, 0, client.right, ground_}, GetSysColor(COLOR_WINDOW));
      canvas.Fill({0, ground_, client.right, ground_ + 1}, GetSysColor(COLOR_3DLIGHT));
      canvas.Fill({0, ground_ + 1, client.right, client.bottom}, GetSysColor(COLOR_BTNFACE));
      return 1;
    }
    if (message == WM_CTLCOLORSTATIC) {
      SetBkColor(static_cast<HDC>(wParam), GetSysColor(COLOR_WINDOW));
      return static_cast<LRESULT>(GetSysColorBrush(COLOR_WINDOW));
    }
    return Dialog::OnMessage(message, wParam, lParam);
  }

  std::u16string text_;
  std::vector<int> buttons_;
  HICON icon_;
  int preferred_;
  int ground_ = 0;  // where the row of buttons begins
};

}  // namespace

int32_t MessageBox(HWND owner, std::u16string_view text, std::u16string_view title, uint32_t flags) {
  if (!HasScreen()) {
    std::fprintf(stderr, "%s: %s\n", os::ToUtf8(title).c_str(), os::ToUtf8(text).c_str());
    return 0;
  }
  // What was pressed while the program worked is no answer to what nobody has read yet.
  TakeWaiting([](const Input& one) { return one.kind == Input::kKeyDown || one.kind == Input::kPress; });
  return Box(text, title, flags).DoModal(owner);
}

}  // namespace ui
