#pragma once

#include <string>

#include "ui/windows/window.h"

namespace gridworks {

// Lies over a cell and shows its whole text. The mouse goes through to what lies beneath.
class CellTip final : public ui::Window {
 public:
  void CreateFor(ui::HWND region);
  // `cell` in the region, and what it has for a text. Unless it is `forced`, only a text that the cell can't
  // show gets a tip.
  void Show(std::u16string_view text, ui::HFONT font, const ui::Rect& cell, const ui::Rect& textRoom,
            bool forced);
  void Hide();
  bool ShownFor(ui::Point screen) const { return shown_ && over_.Contains(screen); }

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  ui::HWND region_ = 0;
  std::u16string text_;
  ui::HFONT font_ = 0;
  ui::Rect over_;  // the visible part of the cell, on the screen
  bool shown_ = false;
  ui::Point hiddenAt_{-100, -100};
};

}  // namespace gridworks
