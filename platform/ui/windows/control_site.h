// What a control knows of the place where it is shown.
#pragma once

#include "ui/windows/window.h"

namespace ui {

class UI_EXPORT ControlSite {
 public:
  virtual ~ControlSite() = default;
  virtual void OnFocus(bool gained) {}  // the focus came into the control or left it, whatever it holds
  // A key that the control has no use for; modifiers: 1 Shift, 2 Ctrl, 4 Alt. True: used here.
  virtual bool TranslateKey(const Msg& msg, uint32_t modifiers) { return false; }
  virtual void OnControlInfoChanged() {}
  virtual bool UserMode() const { return true; }  // false in a designer
  virtual Color BackColor() const { return kNoColor; }
  // Before and after a property changes, by its number.
  virtual bool MayChange(int32_t property) { return true; }
  virtual void OnChanged(int32_t property) {}
};

}  // namespace ui
