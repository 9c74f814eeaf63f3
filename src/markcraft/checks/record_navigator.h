#pragma once

#include <array>
#include <functional>

#include "ui/controls/tool_tip.h"
#include "ui/windows/queue.h"
#include "ui/windows/window.h"

namespace markcraft {

// Four arrows with "3 of 12" between them, for a dialog that shows one record at a time. An arrow that is
// held down runs through the numbers, and the record where it is let go is shown.
class RecordNavigator final : public ui::Window {
 public:
  explicit RecordNavigator(std::function<void(int index)> goTo);  // from 0 on
  ~RecordNavigator() override;

  void OpenAt(ui::HWND dialog, const ui::Rect& place);
  void SetPosition(int position, int count);  // from 1 on

 private:
  enum Arrow { kFirst, kPrevious, kNext, kLast, kNone };

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  ui::Rect RectOf(Arrow arrow) const;
  Arrow ArrowAt(ui::Point at) const;
  int TargetOf(Arrow arrow) const;  // the position that it leads to
  void Press(Arrow arrow);
  void Run();
  void LetGo();
  void Paint();

  std::function<void(int)> goTo_;
  std::array<ui::HBITMAP, 4> pictures_;
  ui::ToolTip tips_;
  ui::Timer timer_;
  int position_ = 0, count_ = 0;
  Arrow pressed_ = kNone, hot_ = kNone;
  bool running_ = false;
};

}  // namespace markcraft
