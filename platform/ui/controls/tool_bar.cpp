/*
 * Draws a horizontal run of picture buttons from a vector and turns a press into WM_COMMAND for
 * the parent. Places aren't stored: RectOf adds up the widths from the left on each call, and
 * painting, hit testing and the needed size all rest on it. PartAt, CanPress and Pressed name a
 * button by its index in the vector.
 */
#include "ui/controls/tool_bar.h"

#include "ui/controls/image_list.h"
#include "ui/controls/tool_tip.h"

namespace ui {

namespace {
constexpr int kGap = 8;
constexpr int kTipId = 1;
}  // namespace

ToolBar::ToolBar() : tip_(std::make_unique<ToolTip>()) {}
ToolBar::~ToolBar() = default;

void ToolBar::SetImages(HIMAGELIST images) {
  images_ = images;
  Repaint();
}

void ToolBar::Add(const ToolButton& button) {
  buttons_.push_back(button);
  Repaint();
}

// Matches by command, so a button the bar doesn't know changes no entry.
void ToolBar::SetButton(const ToolButton& button) {
  for (ToolButton& known : buttons_) {
    if (known.command == button.command) known = button;
  }
  Repaint();
}

Size ToolBar::ButtonSize() const {
  const Size image = images_ ? GetImageSize(images_) : Size{16, 16};
  return {image.cx + 7, image.cy + 6};
}

// With pictures of 16 by 16 a button is 23 by 22, so button, gap, button start at 0, 23 and 31.
// The index must be below the count of entries.
Rect ToolBar::RectOf(std::size_t index) const {
  int x = 0;
  for (std::size_t i = 0; i < index; ++i) x += buttons_[i].command ? ButtonSize().cx : kGap;
  return Rect::At({x, 0}, {buttons_[index].command ? ButtonSize().cx : kGap, ButtonSize().cy});
}

Size ToolBar::NeededSize() const {
  return buttons_.empty() ? Size{} : Size{RectOf(buttons_.size() - 1).right, ButtonSize().cy};
}

int ToolBar::PartAt(Point at) const {
  // Gaps are passed over, so the mouse on one gives -1 as it does beside the bar.
  for (std::size_t i = 0; i < buttons_.size(); ++i) {
    if (buttons_[i].command && RectOf(i).Contains(at)) return static_cast<int>(i);
  }
  return -1;
}

void ToolBar::Pressed(int part) {
  SendMessage(GetParent(hwnd()), WM_COMMAND, MakeLong(buttons_[part].command, BN_CLICKED), hwnd());
}

void ToolBar::Paint(Canvas& canvas, const Rect&) {
  FillBackground(canvas, Client(), WM_CTLCOLORBTN);
  for (std::size_t i = 0; i < buttons_.size(); ++i) {
    const ToolButton& button = buttons_[i];
    Rect rect = RectOf(i);
    if (!button.command) {
      canvas.Fill({rect.Center().x, rect.top + 3, rect.Center().x + 1, rect.bottom - 3},
                  GetSysColor(COLOR_CONTROLBORDER));
      continue;
    }
    const bool enabled = button.enabled && Enabled(), hot = static_cast<int>(i) == this->hot();
    const bool pushed = IsDown(static_cast<int>(i));
    if (enabled) {
      DrawFrameControl(canvas, rect, DFC_BUTTON,
                       DFCS_BUTTONPUSH | DFCS_FLAT | (pushed ? DFCS_PUSHED : 0) | (hot ? DFCS_HOT : 0) |
                           (button.checked ? DFCS_CHECKED : 0));
    }
    const Size image = GetImageSize(images_);
    DrawImage(canvas, {rect.left + (rect.Width() - image.cx) / 2, rect.top + (rect.Height() - image.cy) / 2},
              images_, button.image, enabled ? DP_NORMAL : DP_DISABLED);
  }
}

LRESULT ToolBar::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  if (message == WM_CREATE) {
    // The whole bar is one tool. Its text is asked for as the mouse moves, so another button under
    // the mouse brings another tip, and a gap gives an empty text, which shows none.
    tip_->Add(hwnd(), kTipId, {}, [this] {
      const int under = PartAt(ScreenToClient(hwnd(), GetCursorPos()));
      return under < 0 ? std::u16string() : buttons_[under].tip;
    });
  }
  return ButtonRow::OnMessage(message, wParam, lParam);
}

static const ControlClass<ToolBar> kRegistered(u"ToolbarWindow32");

}  // namespace ui
