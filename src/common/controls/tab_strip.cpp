/*
 * Draws a row of overlapping tabs and lets the user pick one with the mouse. A click goes through
 * HitTest() to SetCurSel(), which asks the owner and only then moves the selection and has the
 * strip repainted. TabShape() works out the corners for both drawing and hit testing, so a change
 * there affects both.
 */
#include "common/controls/tab_strip.h"

#include "common/controls/mnemonic.h"
#include "ui/drawing/canvas.h"

namespace common {

using ui::Point;
using ui::Rect;

namespace {

ui::HFONT Font() { return ui::GetStockObject(ui::DEFAULT_GUI_FONT); }

}  // namespace

int OwnerDrawnTabStrip::AddTab(std::u16string_view text) {
  // The width leaves out the prefix marks and the slants. The raw text is stored, as
  // GetTabMnemonic() needs its ampersand.
  tabs_.push_back({std::u16string(text), ui::MeasureText(Font(), ui::ParsePrefix(text).text).cx});
  ui::InvalidateRect(hwnd());
  return static_cast<int>(tabs_.size()) - 1;
}

int OwnerDrawnTabStrip::SetCurSel(int index) {
  if (!IsTab(index)) return -1;
  // The owner is asked even if `index` is selected already, and during the call GetCurSel() still
  // gives the old tab.
  if (owner_->OnSelectTab(hwnd(), index)) {
    selection_ = index;
    ui::InvalidateRect(hwnd());
  }
  return selection_;
}

void OwnerDrawnTabStrip::SetTabFlag(int index, int32_t value) {
  if (!IsTab(index) || GetTabFlag(index) == value) return;
  tabs_[index].flag = value;
  ui::InvalidateRect(hwnd());
}

std::u16string OwnerDrawnTabStrip::GetTabText(int index) const {
  return IsTab(index) ? tabs_[index].text : std::u16string();
}

char16_t OwnerDrawnTabStrip::GetTabMnemonic(int index) const { return GetLabelMnemonic(GetTabText(index)); }

std::array<Point, 4> OwnerDrawnTabStrip::TabShape(int index, const Rect& client) const {
  const int slant = client.Height() / 2;
  int x = client.left;
  // Each tab starts one slant before its neighbour ends. With a height of 20 and widths of 30 and
  // 40 the slant is 10: the first tab spans 0 to 50, the second 40 to 100.
  for (int i = 0; i < index; ++i) x += tabs_[i].width + slant;
  const int end = x + tabs_[index].width + 2 * slant;
  const int foot = client.bottom - 1;
  return {Point{x, foot}, {x + slant, client.top}, {end - slant, client.top}, {end, foot}};
}

// Where two tabs overlap, the later one lies on top. The selected one counts only by itself.
int OwnerDrawnTabStrip::HitTest(Point at) const {
  const Rect client = ui::GetClientRect(hwnd());
  auto hits = [&](int index) {
    // The whole box around the tab counts, corners beside the slants included.
    const auto shape = TabShape(index, client);
    return Rect{shape[0].x, client.top, shape[3].x, shape[0].y}.Contains(at);
  };
  if (IsTab(selection_) && hits(selection_)) return selection_;
  int index = static_cast<int>(tabs_.size()) - 1;
  while (index >= 0 && !hits(index)) --index;
  return index;
}

ui::LRESULT OwnerDrawnTabStrip::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_PAINT) {
    Paint();
    return 0;
  }
  if (message == ui::WM_LBUTTONDOWN) {
    const int tab = HitTest(ui::UnpackPoint(lParam));
    // A click beside the tabs gives -1, which SetCurSel() turns down, so the selection stays.
    if (tab != selection_) SetCurSel(tab);
    return 0;
  }
  return Next(message, wParam, lParam);
}

void OwnerDrawnTabStrip::Paint() {
  ui::PaintDC dc(hwnd());
  const Rect client = ui::GetClientRect(hwnd());
  if (client.Empty()) return;
  ui::OffScreen picture(client.GetSize());
  {
    ui::Canvas canvas(picture);
    canvas.Fill(client, ui::GetSysColor(ui::COLOR_BTNFACE));
    canvas.Line({client.left, client.bottom - 1}, {client.right, client.bottom - 1}, 0);
  }
  // From left to right, so that later tabs cover earlier ones, in keeping with HitTest(). The
  // selected one is drawn once more on top.
  for (int i = 0; i < std::ssize(tabs_); ++i) DrawTab(picture, i, false);
  if (IsTab(selection_)) DrawTab(picture, selection_, true);
  picture.CopyTo(dc, client);
}

void OwnerDrawnTabStrip::DrawTab(ui::HDC dc, int index, bool selected) const {
  const auto shape = TabShape(index, ui::GetClientRect(hwnd()));
  const auto& [foot, left, right, end] = shape;
  ui::Canvas canvas(dc);
  canvas.Pen(0).Brush(ui::GetSysColor(ui::COLOR_BTNFACE));
  ui::Polygon(canvas, shape);
  if (selected) {  // open below: it belongs to the pane
    canvas.Line({foot.x + 1, foot.y}, end, ui::GetSysColor(ui::COLOR_BTNFACE));
  } else {
    const ui::Color light = ui::GetSysColor(ui::COLOR_BTNHIGHLIGHT);
    canvas.Line({right.x - 1, right.y}, {end.x - 1, end.y}, ui::GetSysColor(ui::COLOR_BTNSHADOW));
    canvas.Line({foot.x + 1, foot.y}, {left.x + 1, left.y}, light);
    canvas.Line({left.x + 1, left.y + 1}, {right.x, right.y + 1}, light);
    // The shading runs right beside the outline and can paint over it, so the outline is drawn
    // again. Polyline leaves the foot open, which the last line closes.
    canvas.Pen(0);
    ui::Polyline(canvas, shape);
    canvas.Line(foot, end, 0);
  }
  canvas.Font(Font()).TextColor(ui::GetSysColor(ui::COLOR_BTNTEXT));
  canvas.Text(tabs_[index].text, {left.x, left.y + 1, right.x, foot.y - 1},
              ui::DT_SINGLELINE | ui::DT_VCENTER | ui::DT_CENTER);
}

}  // namespace common
