#include "ui/controls/up_down.h"

#include "os/locale.h"
#include "os/numbers.h"
#include "os/text.h"
#include "ui/controls/control.h"

namespace ui {

namespace {

constexpr int kWidth = 16;
constexpr int kRepeatMs = 50;
constexpr int kFastAfter = 20;  // steps while held, then five at a time

class UpDown final : public Control {
  // Arrow keys in the buddy count as well.
  class BuddyKeys final : public Window {
   public:
    explicit BuddyKeys(UpDown& owner) : owner_(owner) {}

   private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
      if (message == WM_KEYDOWN && owner_.Style() & UDS_ARROWKEYS && (wParam == VK_UP || wParam == VK_DOWN)) {
        owner_.Step(wParam == VK_UP ? 1 : -1);
        return 0;
      }
      return Next(message, wParam, lParam);
    }
    UpDown& owner_;
  };

  bool Horizontal() const { return Style() & UDS_HORZ; }

  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    switch (message) {
      case WM_CREATE:
        if (Style() & UDS_AUTOBUDDY) SetBuddy(GetPreviousWindow(hwnd()));
        return 0;
      case UDM_SETBUDDY: {
        HWND former = buddy_;
        SetBuddy(static_cast<HWND>(wParam));
        return former;
      }
      case UDM_GETBUDDY:
        return buddy_;
      case UDM_SETRANGE:
        max_ = static_cast<int16_t>(LowWord(static_cast<WPARAM>(lParam)));
        min_ = static_cast<int16_t>(HighWord(static_cast<WPARAM>(lParam)));
        return 0;
      case UDM_SETRANGE32:
        min_ = static_cast<int32_t>(wParam);
        max_ = static_cast<int32_t>(lParam);
        return 0;
      case UDM_GETRANGE:
        return static_cast<LRESULT>(MakeLong(max_, min_));
      case UDM_SETPOS: {
        int32_t former = pos_;
        pos_ = Limited(static_cast<int32_t>(lParam));
        ShowInBuddy();
        return former;
      }
      case UDM_GETPOS:
        ReadBuddy();
        return pos_;
      case WM_LBUTTONDOWN:
      case WM_LBUTTONDBLCLK:
        Press(UnpackPoint(lParam));
        return 0;
      case WM_LBUTTONUP:
        if (pressed_) ReleaseCapture();
        [[fallthrough]];
      case WM_CAPTURECHANGED:
        pressed_ = 0;
        timer_.Stop();
        Repaint();
        return 0;
      default:
        return Control::OnMessage(message, wParam, lParam);
    }
  }

  // The arrows stand inside the buddy's frame; the field gives way.
  void SetBuddy(HWND buddy) {
    if (buddy == buddy_ && IsWindow(buddy)) return;  // it has given way
    keys_.Detach();
    buddy_ = buddy;
    if (!IsWindow(buddy)) return;
    keys_.Attach(buddy);
    if (!(Style() & (UDS_ALIGNLEFT | UDS_ALIGNRIGHT))) return;
    Rect field = GetRectInParent(buddy), own = field;
    if (Style() & UDS_ALIGNRIGHT) {
      own.left = own.right - kWidth;
      field.right = own.left + 1;
    } else {
      own.right = own.left + kWidth;
      field.left = own.right - 1;
    }
    MoveWindow(buddy, field);
    MoveWindow(hwnd(), own);
  }

  int32_t Limited(int64_t pos) const {
    return static_cast<int32_t>(std::clamp<int64_t>(pos, std::min(min_, max_), std::max(min_, max_)));
  }

  void ReadBuddy() {
    if (!(Style() & UDS_SETBUDDYINT) || !IsWindow(buddy_)) return;
    if (auto typed = os::UserLocale().ParseInteger(os::Trim(GetWindowText(buddy_)))) pos_ = Limited(*typed);
  }

  void ShowInBuddy() {
    if (Style() & UDS_SETBUDDYINT && IsWindow(buddy_)) SetWindowText(buddy_, os::Digits(pos_));
  }

  void Step(int by) {
    ReadBuddy();
    if (max_ < min_) by = -by;
    HWND self = hwnd(), parent = GetParent(self);
    UpDownNotice notice{{0, 0, UDN_DELTAPOS}, pos_, by};
    if (NotifyParent(self, &notice.header) || !IsWindow(self)) return;
    int64_t next = int64_t{pos_} + notice.delta;
    int32_t least = std::min(min_, max_), greatest = std::max(min_, max_);
    if (Style() & UDS_WRAP) next = next > greatest ? least : next < least ? greatest : next;
    if (Limited(next) == pos_) return;
    pos_ = Limited(next);
    ShowInBuddy();
    SendMessage(parent, Horizontal() ? WM_HSCROLL : WM_VSCROLL, MakeLong(SB_THUMBPOSITION, pos_), self);
    if (IsWindow(self))
      SendMessage(parent, Horizontal() ? WM_HSCROLL : WM_VSCROLL, MakeLong(SB_ENDSCROLL, pos_), self);
  }

  void Press(Point at) {
    HWND self = hwnd();
    if (IsWindow(buddy_)) SetFocus(buddy_);
    if (!IsWindow(self)) return;
    const Rect box = Client();
    const bool first = Horizontal() ? at.x < box.Width() / 2 : at.y < box.Height() / 2;
    pressed_ = first != Horizontal() ? 1 : -1;
    held_ = 0;
    SetCapture(self);
    Repaint();
    Repeat(kKeyboardDelayMs);
    Step(pressed_);
  }

  void Repeat(int milliseconds) {
    timer_.Start(milliseconds, [this] {
      Repeat(kRepeatMs);
      Step(pressed_ * (++held_ > kFastAfter ? 5 : 1));
    });
  }

  void Paint(Canvas& canvas, const Rect&) override {
    const Rect box = Client();
    canvas.Fill(box, GetSysColor(COLOR_BUTTONFILL));
    DrawBoxBorder(canvas, box, false, Enabled());
    const Color ink = Enabled() ? Rgb(80, 84, 88) : Rgb(180, 180, 180);
    const int middle = Horizontal() ? box.Width() / 2 : box.Height() / 2;
    Rect first = box.Deflate(1), second = first;
    (Horizontal() ? first.right : first.bottom) = middle;
    (Horizontal() ? second.left : second.top) = middle;
    const int upper = Horizontal() ? -1 : 1;
    if (pressed_) canvas.Fill(pressed_ == upper ? first : second, GetSysColor(COLOR_BUTTONPRESSED));
    DrawArrow(canvas, first, Horizontal() ? Direction::kLeft : Direction::kUp, ink);
    DrawArrow(canvas, second, Horizontal() ? Direction::kRight : Direction::kDown, ink);
  }

  BuddyKeys keys_{*this};
  HWND buddy_ = 0;
  int32_t min_ = 0;
  int32_t max_ = 100;
  int32_t pos_ = 0;
  int pressed_ = 0;  // 1: the arrow that counts up
  int held_ = 0;
  Timer timer_;
};

const ControlClass<UpDown> kRegistered(u"msctls_updown32");

}  // namespace

}  // namespace ui
