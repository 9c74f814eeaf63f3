// Commands that others offer for what is selected in the explorer: buttons of its bar, and its context menu.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/host_commands.h"
#include "ui/controls/tool_bar.h"
#include "ui/windows/menu.h"

struct IHostApplication;

namespace survey_editor {

class CommandButtons {
 public:
  ~CommandButtons() { Close(); }
  // Buttons get numbers from `firstId` on. Commands without a picture show `plainImage` of the list.
  void Open(IHostApplication* application, ui::HIMAGELIST images, int plainImage, int firstId);
  void Close();

  void AddTo(ui::ToolBar* bar) const;
  void Update(ui::ToolBar* bar) const;  // asks which are enabled
  ui::Menu MakeMenu() const;
  bool Click(int id) const;  // false: no command of these

 private:
  struct Item {
    com::Ref<IHostCommand> command;
    int image;
    bool group;  // the first of its category
  };
  ui::ToolBar::ToolButton ButtonOf(std::size_t index) const;

  std::vector<Item> items_;
  int firstId_ = 0;
};

}  // namespace survey_editor
