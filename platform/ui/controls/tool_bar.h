// Tool bar, class "ToolbarWindow32": a row of small picture buttons. Each sends its command to the parent
// by WM_COMMAND.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ui/controls/button_row.h"

namespace ui {

class UI_EXPORT ToolBar : public ButtonRow {
 public:
  struct ToolButton {
    int command = 0;  // 0: a gap
    int image = -1;
    std::u16string tip = {};
    bool enabled = true;
    bool checked = false;
  };

  ToolBar();
  ~ToolBar() override;

  void SetImages(HIMAGELIST images);  // the caller's
  void Add(const ToolButton& button);
  void SetButton(const ToolButton& button);  // replaces the one with its command
  Size NeededSize() const;

 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  int PartAt(Point at) const override;
  bool CanPress(int part) const override { return buttons_[part].enabled; }
  void Pressed(int part) override;
  Rect RectOf(std::size_t index) const;
  Size ButtonSize() const;
  void Paint(Canvas& canvas, const Rect& part) override;

  std::vector<ToolButton> buttons_;
  std::unique_ptr<class ToolTip> tip_;
  HIMAGELIST images_ = 0;
};

}  // namespace ui
