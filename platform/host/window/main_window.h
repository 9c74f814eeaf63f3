// The main window of both host applications: menu bar, command bars, a middle with panes around it, status
// bar, and the message loop.
//
// Derived classes fill the menus and the middle. What stands in bars is asked for its state after input, at
// most twice a second, and never while a menu or a dialog is open: these questions read the database.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/application/application.h"
#include "host/application/shell.h"
#include "host/export.h"
#include "map/display/cancel_tracker.h"
#include "ui/controls/command_bar.h"
#include "ui/controls/menu_bar.h"
#include "ui/controls/pane_frame.h"
#include "ui/controls/status_bar.h"

namespace host {

class HOST_EXPORT MainWindow : public ui::Window, public Shell, private map::ProgressView {
 public:
  explicit MainWindow(ApplicationParts* parts);
  ~MainWindow() override;

  bool Open(std::u16string_view title);  // fills the screen
  int Run();                             // until the window is closed

  // The menu bar, from the left. Menus are read each time they open.
  void AddMenu(com::Ref<Bar> menu) { menus_.push_back(std::move(menu)); }
  const std::vector<com::Ref<Bar>>& menus() const { return menus_; }
  // Builds menu bar and command bars; again whenever they change.
  void ShowMenus();
  void ShowBars();
  void UpdateBars();  // whether their commands are enabled and checked
  // Opens a menu at a point of the screen and runs what is chosen.
  void OpenShortcutMenu(Bar* menu, ui::Point screen);

  ui::PaneFrame& middle() { return middle_; }
  ui::StatusBar& statusBar() { return status_; }

  // Shell
  int32_t Window() const override { return static_cast<int32_t>(hwnd()); }
  void ShowMessage(std::u16string_view text) override;
  void Report(std::u16string_view text) override;
  void ShowBar(Bar* bar, bool show) override;
  bool IsShown(Bar* bar) override;
  HRESULT AddPane(std::u16string_view title, int32_t window, HostPaneSide side,
                  IHostPaneOwner* owner) override;
  HRESULT RemovePane(int32_t window) override;
  HRESULT ShowPane(int32_t window, bool show) override;
  bool IsPaneShown(int32_t window) const override;
  void ToolChanged() override { UpdateBars(); }
  com::Ref<IHostContentsView> ContentsView() override { return nullptr; }

 protected:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  // Lets go of all commands, before the application ends.
  void CloseBars();
  virtual bool MayClose() { return true; }
  // A key that no dialog, menu or command has taken; true: it is done.
  virtual bool OnKey(ui::UINT key) { return false; }
  // Whether a key runs the command that names it, where the focus is now.
  virtual bool IsForMenus(ui::UINT key) { return true; }
  ApplicationParts& parts() { return *parts_; }

 private:
  struct ShownBar {
    com::Ref<Bar> bar;
    std::unique_ptr<ui::CommandBar> window;
  };
  bool Filter(const ui::Msg& msg);
  // Runs the command of the host's menus whose caption ends in this key; false: there is none.
  bool RunByKey(ui::UINT key);
  ui::Menu MenuOf(Bar* menu, int depth);
  int32_t Offer(const com::Ref<IHostFrameworkFacet>& item);
  void RunItem(int32_t id, ui::HWND from);
  void Run(const com::Ref<IHostFrameworkFacet>& item);
  void RemoveBars();
  void Arrange();
  bool Resting() const;  // no menu and no dialog is open
  void InputHandled();
  bool IsBarWanted(const Bar& bar) const;
  bool IsLit(IHostCommand* command) const;  // checked, or the tool in hand
  void ShowTool();
  com::Ref<IHostToolControl> ControlAt(ui::HWND window) const;

  // ProgressView
  void Show(std::u16string_view message, int percent) override;
  void Hide() override;
  void ShowHelp(const com::Ref<IHostCommand>& command);
  void ShowStatus();

  com::Borrowed<ApplicationParts> parts_;
  std::vector<com::Ref<Bar>> menus_;
  ui::MenuBar menuBar_;
  std::vector<ShownBar> bars_;
  ui::PaneFrame middle_;
  ui::StatusBar status_;
  map::ProgressView* progressBefore_ = nullptr;
  // What menus and bars offer, by the numbers of their commands: those of bars stay, those of menus end with
  // the next menu.
  std::map<int32_t, com::Ref<IHostFrameworkFacet>> barItems_, menuItems_;
  ui::Timer updates_;
  int64_t updated_ = 0;
  std::u16string purpose_;              // of the tool in hand
  int running_ = 0;                     // depth of commands under way
  com::Ref<IHostCommand> pointed_;      // by the mouse, for its help
  std::optional<std::u16string> help_;  // shown for it
  std::u16string told_;                 // by the last command, or a form
};

}  // namespace host
