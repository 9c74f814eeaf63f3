// A bar of commands: buttons with a picture or a text, menus, and windows of others. A click goes to the
// parent by WM_COMMAND; what the mouse points at by WM_MENUSELECT, as in menus (id 0: nothing).
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ui/controls/button_row.h"

namespace ui {

class UI_EXPORT CommandBar : public ButtonRow {
 public:
  struct Item {
    int32_t id = 0;
    std::u16string text = {};  // shown where there is no picture
    std::u16string tip = {};
    HBITMAP picture = 0;  // 16 x 16, the caller's
    bool menu = false;    // with an arrow; it opens below ItemRect
    HWND window = 0;      // taken in, at its width
    bool gap = false;     // a line before it
    bool enabled = true;
    bool checked = false;
  };
  static constexpr int kHeight = 28;

  CommandBar();
  ~CommandBar() override;

  void SetItems(std::vector<Item> items);
  void Update(int32_t id, bool enabled, bool checked);
  const std::vector<Item>& items() const { return items_; }
  Rect ItemRect(int32_t id) const;
  int NeededWidth() const;

 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  void Paint(Canvas& canvas, const Rect& part) override;
  int WidthOf(const Item& item) const;
  Rect RectOf(std::size_t index) const;
  int PartAt(Point at) const override;
  bool CanPress(int part) const override { return At(part).enabled; }
  bool ActsAtOnce(int part) const override { return At(part).menu; }
  void Pressed(int part) override;
  void HotChanged() override;
  const Item& At(int part) const { return items_[part]; }

  std::vector<Item> items_;
  std::unique_ptr<class ToolTip> tip_;
};

// Draws a picture of a command: its upper left pixel is the transparent colour, as such pictures have none of
// their own.
UI_EXPORT void DrawCommandPicture(HDC dc, Point at, HBITMAP picture, bool enabled);

}  // namespace ui
