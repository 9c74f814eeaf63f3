// Header of a list: column titles whose dividers can be dragged. Its parent is told by WM_NOTIFY with a
// HeaderNotice: HDN_ITEMCLICK, HDN_BEGINTRACK (non-zero refuses), HDN_TRACK, HDN_ENDTRACK,
// HDN_DIVIDERDBLCLICK.
#pragma once

#include <string>
#include <vector>

#include "ui/controls/control.h"

namespace ui {

struct HeaderNotice {
  NotifyHeader header;
  int32_t item = -1;
  int32_t width = 0;
};

class UI_EXPORT HeaderControl : public Control {
 public:
  struct Column {
    std::u16string text;
    int width = 60;
    uint32_t align = DT_LEFT;  // DT_LEFT, DT_CENTER, DT_RIGHT
  };
  enum class Part { kNowhere, kItem, kDivider };
  struct Hit {
    Part part = Part::kNowhere;
    int item = -1;  // of a divider the column that it ends
  };

  std::vector<Column>& Columns() { return columns_; }  // Refresh() after changes
  const std::vector<Column>& Columns() const { return columns_; }
  void Refresh() { Repaint(); }
  Hit HitTest(Point client) const;
  int Left(int column) const;  // of a column, scrolled
  int TotalWidth() const;
  void SetScroll(int x);
  void SetClickable(bool clickable) { clickable_ = clickable; }
  int Height() const { return GetTextMetrics(Font()).height + 8; }

 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  bool Tell(int32_t code, int item, int width = 0);
  void Paint(Canvas& canvas, const Rect& part) override;

  std::vector<Column> columns_;
  int scroll_ = 0;
  bool clickable_ = true;
  int tracked_ = -1;
  int grip_ = 0;  // from the divider to the mouse
  int pressed_ = -1;
  int hot_ = -1;
};

}  // namespace ui
