// Keys that belong to the active tool, taken before the host's loop sees them. With the focus in the tool's
// form that is what controls of the form translate, and access keys (Alt and a letter); on the map all keys
// while the editor's map tool is the current one.
//
// Ctrl by itself is a key, too, but only once it is released with nothing in between: else Ctrl+C would be
// one.
#pragma once

#include <functional>

#include "idl/survey_editor.h"
#include "survey_editor/tool_host.h"
#include "ui/windows/queue.h"

namespace survey_editor {

class ToolKeys {
 public:
  struct Places {
    ui::HWND main = 0;  // the application's window; disabled below modal ones
    ui::HWND map = 0;
    ui::HWND explorer = 0;
    ui::HWND detail = 0;  // in it
    bool active = false;  // keys are tracked
  };
  void Open(ToolHost* tools, std::function<Places()> places);
  void Close() { hook_.Remove(); }

 private:
  bool Take(ui::Msg& msg);
  bool TakeInForm(ui::Msg& msg, ui::HWND detail);
  bool TakeAccessKey(const ui::Msg& msg);  // of the form, wherever in the explorer the focus is
  bool TakeOnMap(const ui::Msg& msg);
  bool Translate(int32_t key, int32_t modifiers) const;

  ToolHost* tools_ = nullptr;
  std::function<Places()> places_;
  ui::Hook hook_;
  bool controlAlone_ = false;
};

}  // namespace survey_editor
