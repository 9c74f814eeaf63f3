/*
 * Creates the commands registered in two component categories and offers them as tool buttons and
 * menu entries. Open fills one vector, and a command's place in it plus firstId_ is its number in
 * the bar, in the menu and in Click, so the three agree while the vector stays as it is. Whether a
 * command is enabled is asked anew for each button, menu or click.
 */
#include "survey_editor/explorer/command_buttons.h"

#include "com/text.h"
#include "common/categories.h"
#include "idl/host_application.h"
#include "idl/survey_editor.h"
#include "ui/controls/image_list.h"

namespace survey_editor {
namespace {

bool IsEnabled(IHostCommand* command) {
  VARIANT_BOOL enabled = VARIANT_FALSE;
  return SUCCEEDED(command->get_Enabled(&enabled)) && enabled;
}

std::u16string Without(std::u16string text, char16_t sign) {
  std::erase(text, sign);
  return text;
}

}  // namespace

void CommandButtons::Open(IHostApplication* application, ui::HIMAGELIST images, int plainImage, int firstId) {
  Close();
  firstId_ = firstId;
  for (const CATID& category : {CATID_SurveyComputeCommands, CATID_SurveyExplorerCommands}) {
    common::CategoryEnumerator members(category);
    com::Ref<IHostCommand> command;
    // Starts as true for each category, so the first member of either one begins a group.
    for (bool first = true; members.Next(&command); first = false) {
      uint32_t bitmap = 0;
      command->OnCreate(application);
      command->get_Bitmap(&bitmap);
      const int image = bitmap ? ui::AddImages(images, bitmap) : -1;
      items_.push_back({command, image < 0 ? plainImage : image, first});
    }
  }
}

void CommandButtons::Close() { items_.clear(); }

ui::ToolBar::ToolButton CommandButtons::ButtonOf(std::size_t index) const {
  com::String tip;
  IHostCommand* const command = items_[index].command;
  // A command without a tooltip shows its caption, where & marks an access key.
  if (FAILED(command->get_Tooltip(tip.Out())) || tip.empty()) command->get_Caption(tip.Out());
  return {.command = firstId_ + static_cast<int>(index),
          .image = items_[index].image,
          .tip = Without(tip.str(), u'&'),
          .enabled = IsEnabled(command)};
}

void CommandButtons::AddTo(ui::ToolBar* bar) const {
  for (std::size_t i = 0; i < items_.size(); ++i) {
    // Unlike in the menu, a separator also goes before the first group: the bar may hold other
    // buttons already.
    if (items_[i].group) bar->Add({});
    bar->Add(ButtonOf(i));
  }
}

void CommandButtons::Update(ui::ToolBar* bar) const {
  for (std::size_t i = 0; i < items_.size(); ++i) bar->SetButton(ButtonOf(i));
}

ui::Menu CommandButtons::MakeMenu() const {
  ui::Menu menu;
  for (std::size_t i = 0; i < items_.size(); ++i) {
    com::String caption;
    if (items_[i].group && !menu.items.empty()) menu.AppendSeparator();
    items_[i].command->get_Caption(caption.Out());
    menu.Append(caption, firstId_ + static_cast<int>(i),
                IsEnabled(items_[i].command) ? 0u : uint32_t{ui::MF_GRAYED});
  }
  return menu;
}

bool CommandButtons::Click(int id) const {
  if (id < firstId_ || id >= firstId_ + std::ssize(items_)) return false;
  // Holds a reference of its own: should OnClick lead to Close, items_ is cleared while the
  // command still runs.
  const com::Ref<IHostCommand> command = items_[id - firstId_].command;
  if (IsEnabled(command)) command->OnClick();
  return true;
}

}  // namespace survey_editor
