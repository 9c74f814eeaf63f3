// A control on a dialog, between a field and a button, driven by keys and mouse; its events are written down.
#pragma once

#include "com/events.h"
#include "ui/dialogs/dialog.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/windows/driver.h"

namespace inputkit::testing {

class ControlForm {
 public:
  static constexpr int kBefore = 10, kControl = 11, kAfter = 12;

  // `place` in dialog units.
  ControlForm(std::u16string progId, ui::Rect place, const GUID& events) {
    ui::DialogTemplate form{.caption = u"Form", .place = {0, 0, 200, place.bottom + 24}};
    const uint32_t stop = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP;
    form.items.push_back({.className = u"Edit", .id = kBefore, .style = stop, .place = {5, 3, 60, 15}});
    form.items.push_back({.className = u"HostedControl",
                          .text = std::move(progId),
                          .id = kControl,
                          .style = stop,
                          .place = place});
    form.items.push_back({.className = u"Button",
                          .text = u"Close",
                          .id = kAfter,
                          .style = stop,
                          .place = {5, place.bottom + 4, 55, place.bottom + 18}});
    dialog_ = std::make_unique<ui::Dialog>(form);
    EXPECT_TRUE(dialog_->Open(0));
    ui::ShowWindow(dialog_->hwnd(), ui::SW_SHOW);
    ui::SetFocus(dialog_->Item(kBefore));
    listener_.Connect(
        control(),
        [this](int32_t event, const com::Arguments& arguments, VARIANT*) {
          log_ += std::to_string(event);
          if (arguments.size() > 0) log_ += "(" + std::to_string(arguments[0].lVal) + ")";
          log_ += ' ';
        },
        events);
    driver.Idle();
  }
  ~ControlForm() { listener_.Disconnect(); }

  IHostedControl* control() { return ui::FindControl(dialog_->hwnd(), kControl); }
  template <class I>
  com::Ref<I> As() {
    return com::Query<I>(control());
  }
  ui::HWND window() {
    ui::HWND window = 0;
    control()->GetControlWindow(&window);
    return window;
  }
  // Which of the form's items has the focus, or holds the window that has it.
  int Focused() {
    for (const int id : {kBefore, kControl, kAfter}) {
      const ui::HWND item = dialog_->Item(id);
      if (item == ui::GetFocus() || ui::IsChild(item, ui::GetFocus())) return id;
    }
    return 0;
  }

  // As the dialog's own loop does: the control, then the dialog get each key first.
  void Key(ui::UINT key, std::initializer_list<ui::UINT> modifiers = {}) {
    ui::MessageLoop loop([this](const ui::Msg& msg) {
      const bool isKey = msg.message >= ui::WM_KEYFIRST && msg.message <= ui::WM_KEYLAST;
      if (isKey && ui::SendMessage(dialog_->hwnd(), ui::WM_FORWARDMSG, 0, reinterpret_cast<ui::LPARAM>(&msg)))
        return true;
      return ui::IsDialogMessage(dialog_->hwnd(), msg);
    });
    driver.Key(key, modifiers);
  }
  std::string TakeLog() { return std::exchange(log_, {}); }
  void Save(const char* name) {
    driver.Idle();
    driver.Picture(name, dialog_->hwnd());
  }

  ui::Driver driver;

 private:
  std::unique_ptr<ui::Dialog> dialog_;
  com::Listener listener_;
  std::string log_;
};

}  // namespace inputkit::testing
