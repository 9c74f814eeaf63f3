// A control with parts that the mouse points at and presses: tool bars, command bars, menu bars.
#pragma once

#include "ui/controls/control.h"

namespace ui {

class UI_EXPORT ButtonRow : public Control {
 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

  virtual int PartAt(Point at) const = 0;  // -1: none
  virtual bool CanPress(int part) const { return true; }
  virtual void Pressed(int part) = 0;  // and released on the same part
  // Acts as soon as the button goes down, as menus do.
  virtual bool ActsAtOnce(int part) const { return false; }
  virtual void HotChanged() {}

  int hot() const { return hot_; }  // under the mouse, or -1
  bool IsDown(int part) const { return part == pressed_ && part == hot_; }
  void ForgetParts() { hot_ = pressed_ = -1; }

 private:
  void SetHot(int part);
  int hot_ = -1;
  int pressed_ = -1;
};

}  // namespace ui
