// A row of trapezoid tabs above the panes of a tool. The owner creates it as a child window, selects the
// first tab itself and switches the panes when it is asked.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "ui/windows/window.h"

namespace common {

class TabSelectionCallback {
 public:
  virtual bool OnSelectTab(ui::HWND strip, int index) = 0;  // before the selection changes; false refuses

 protected:
  ~TabSelectionCallback() = default;
};

class OwnerDrawnTabStrip final : public ui::Window {
 public:
  explicit OwnerDrawnTabStrip(TabSelectionCallback* owner) : owner_(owner) {}
  ~OwnerDrawnTabStrip() override { Destroy(); }

  int AddTab(std::u16string_view text);  // its index
  int SetCurSel(int index);              // the selection afterwards; -1 for an index that isn't there
  int GetCurSel() const { return selection_; }
  // A value that belongs to the owner, 1 at first; 0 for an index that isn't there.
  void SetTabFlag(int index, int32_t value);
  int32_t GetTabFlag(int index) const { return IsTab(index) ? tabs_[index].flag : 0; }
  std::u16string GetTabText(int index) const;
  char16_t GetTabMnemonic(int index) const;  // 0: none

  // The corners of a tab: lower left, upper left, upper right, lower right. Neighbours share a slant.
  std::array<ui::Point, 4> TabShape(int index, const ui::Rect& client) const;

 private:
  struct Tab {
    std::u16string text;
    int width;
    int32_t flag = 1;
  };

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  bool IsTab(int index) const { return index >= 0 && index < std::ssize(tabs_); }
  int HitTest(ui::Point at) const;
  void Paint();
  void DrawTab(ui::HDC dc, int index, bool selected) const;

  TabSelectionCallback* owner_;
  std::vector<Tab> tabs_;
  int selection_ = -1;
};

}  // namespace common
