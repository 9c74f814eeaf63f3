// Tool bar, class "ToolbarWindow32": a row of small picture buttons. Each sends its command by WM_COMMAND to
// the parent or to another window.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ui/controls/control.h"

namespace ui {

class UI_EXPORT ToolBar : public Control {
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

  void SetImages(HIMAGELIST images);   // the caller's
  void SetCommandTarget(HWND target);  // 0: the parent
  void Add(const ToolButton& button);
  void SetButton(const ToolButton& button);  // replaces the one with its command
  Rect ButtonRect(int command) const;
  Size NeededSize() const;

 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  int ButtonAt(Point at) const;  // -1: none
  Rect RectOf(std::size_t index) const;
  Size ButtonSize() const;
  void SetHot(int index);
  void Paint(Canvas& canvas, const Rect& part) override;

  std::vector<ToolButton> buttons_;
  std::unique_ptr<class ToolTip> tip_;
  HIMAGELIST images_ = 0;
  HWND target_ = 0;
  int hot_ = -1;
  int pressed_ = -1;
};

}  // namespace ui
