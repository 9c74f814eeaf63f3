/*
 * Builds the main window of the host and turns input into commands. Keys and clicks pass through
 * Filter in the message loop, choices in menus and bars come as WM_COMMAND to RunItem, and both
 * end in Run, which hands the item to the application parts. Items are found by number: bars are
 * numbered when they are built, menus anew for each opening. After input a timer is started, and
 * when it ends the bars ask their commands for their state again, unless something is still under
 * way. Open comes before all use of the window, and CloseBars lets go of the commands at the end.
 */
#include "host/window/main_window.h"

#include <algorithm>

#include "ui/dialogs/dialog.h"
#include "ui/windows/menu.h"

namespace host {

namespace {

// The number alone tells the map: below 0x4000 it is looked up in barItems_, from there on in
// menuItems_. Both ranges must fit the 16 bits that WM_COMMAND has for them, which leaves 0x3000
// numbers for bars.
constexpr int32_t kFirstBarItem = 0x1000, kFirstMenuItem = 0x4000;
constexpr int kDeepestMenu = 8;  // menus of servers may contain each other

std::u16string CaptionOf(IHostFrameworkFacet* item) {
  com::String caption;
  item->get_Caption(caption.Out());
  return caption.str();
}

// An item that fails to answer starts no group.
bool StartsGroup(IHostFrameworkFacet* item) {
  VARIANT_BOOL group = VARIANT_FALSE;
  return SUCCEEDED(item->get_Group(&group)) && group;
}

// Callers take null as "not a command" and then treat the item as a menu.
com::Ref<IHostCommand> CommandOf(IHostFrameworkFacet* item) {
  com::Ref<IHostCommand> command;
  item->get_Command(command.Out());
  return command;
}

// Called when a control in a bar is done with the focus.
class Completion final : public com::Object<Completion, IHostCompletion> {
 public:
  HRESULT FinalConstruct(ui::HWND back) {
    back_ = back;
    // Asked now, while `back` surely exists: when the control is done, `back` may be gone and
    // could no longer name its top-level window.
    window_ = ui::GetTopLevel(back);
    return S_OK;
  }
  // Not into a form that was put away in the meantime, as by an undo.
  HRESULT SetComplete() override {
    ui::SetFocus(ui::IsReachable(back_) ? back_ : window_);
    return S_OK;
  }

 private:
  ui::HWND back_ = 0, window_ = 0;
};

// Keys in a dialog, or in a page inside a pane, mean what they mean in dialogs.
ui::HWND OutermostDialog(ui::HWND window) {
  // The climb goes on after a match, so the last one found is the outermost. It ends at the first
  // window without WS_CHILD, because the parent of a popup would be its owner, which is another
  // window's business.
  ui::HWND found = 0;
  for (; window; window = ui::GetStyle(window) & ui::WS_CHILD ? ui::GetParent(window) : 0) {
    if (ui::FindHandler<ui::Dialog>(window)) found = window;
  }
  return found;
}

}  // namespace

MainWindow::MainWindow(ApplicationParts* parts) : parts_(parts) {}
// Destroyed here and not in the base class, so that WM_DESTROY still reaches OnMessage of this
// class, which puts the former progress view back.
MainWindow::~MainWindow() { Destroy(); }

bool MainWindow::Open(std::u16string_view title) {
  constexpr uint32_t kChild = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_CLIPCHILDREN;
  // The title bar is that of the user's desktop.
  if (!Create({.style = ui::WS_POPUP | ui::WS_SYSMENU | ui::WS_CLIPCHILDREN,
               .rect = ui::GetWorkArea(),
               .background = ui::GetSysColorBrush(ui::COLOR_BTNFACE)}))
    return false;
  // Comes back as WM_SETTEXT to OnMessage, which passes the title on to the desktop.
  ui::SetWindowText(hwnd(), title);
  menuBar_.Create({.style = kChild, .parent = hwnd()});
  middle_.Create({.style = kChild, .parent = hwnd()});
  status_.Create({.style = kChild, .parent = hwnd()});
  Arrange();
  // The former view is kept until WM_DESTROY and set again there, else progress would be reported
  // to a window that is gone.
  progressBefore_ = map::SetProgressView(this);
  ui::ShowWindow(hwnd(), ui::SW_SHOW);
  return true;
}

// Long work holds the thread: both show at once.
void MainWindow::Show(std::u16string_view message, int percent) {
  status_.SetText(message);
  status_.SetProgress(percent);
}

// Show wrote over the status text without touching help_, told_ or purpose_, so ShowStatus can
// find again what belongs there.
void MainWindow::Hide() {
  ShowStatus();
  status_.SetProgress(-1);
}

// ---- menus

int32_t MainWindow::Offer(const com::Ref<IHostFrameworkFacet>& item) {
  // The size gives the next free number, as items are only added one by one or cleared all
  // together: 0x4000, 0x4001 and so on.
  const int32_t id = kFirstMenuItem + static_cast<int32_t>(menuItems_.size());
  menuItems_[id] = item;
  return id;
}

// Submenus share one numbering with their menu, so menuItems_ is cleared by the callers, before
// the outermost call, and not here.
ui::Menu MainWindow::MenuOf(Bar* menu, int depth) {
  ui::Menu shown;
  // A copy, so that the loop stays valid if a command changes the menu while it is asked for its
  // state.
  for (const com::Ref<IHostFrameworkFacet>& item : std::vector(menu->Items())) {
    // No line at the top, where it would separate nothing.
    if (StartsGroup(item) && !shown.items.empty()) shown.AppendSeparator();
    if (const auto command = CommandOf(item)) {
      const uint32_t flags =
          (IsEnabled(command) ? 0u : ui::MF_GRAYED) | (IsLit(command) ? uint32_t{ui::MF_CHECKED} : 0u);
      shown.Append(CaptionOf(item), Offer(item), flags);
    } else if (auto* inner = dynamic_cast<Bar*>(item.get()); inner && depth < kDeepestMenu) {
      // A menu that contains itself appears at depth 0 and again at 1 to 8. At 8 the test above
      // fails, inner menus are left out and the recursion ends.
      ui::Menu submenu = MenuOf(inner, depth + 1);
      // Values in braces are evaluated in order: the flags ask whether the submenu is empty before
      // its items are moved away.
      shown.items.push_back({.text = CaptionOf(item),
                             .flags = ui::MF_POPUP | (submenu.items.empty() ? uint32_t{ui::MF_GRAYED} : 0u),
                             .items = std::move(submenu.items)});
    }
  }
  return shown;
}

// Captions are read now, contents only when a menu opens. So a changed caption needs another call,
// a changed item doesn't. The functions hold references that keep the menus alive until SetItems
// replaces them.
void MainWindow::ShowMenus() {
  std::vector<ui::MenuBar::Item> items;
  for (const com::Ref<Bar>& menu : menus_) {
    items.push_back({menu->Caption(), [this, menu] {
                       menuItems_.clear();
                       return MenuOf(menu, 0);
                     }});
  }
  menuBar_.SetItems(std::move(items));
}

void MainWindow::OpenShortcutMenu(Bar* menu, ui::Point screen) {
  menuItems_.clear();
  // TPM_RETURNCMD gives the number back instead of sending WM_COMMAND. It is 0 if nothing was
  // chosen, which can't be confused with an item, as these start at 0x4000.
  const int32_t chosen = ui::TrackPopupMenu(MenuOf(menu, 0), screen, hwnd(), ui::TPM_RETURNCMD);
  if (chosen) RunItem(chosen, 0);
}

// ---- bars

bool MainWindow::IsBarWanted(const Bar& bar) const {
  // A bar that the settings don't mention is shown.
  return (parts_->settings / u"Bars").Number(com::GuidText(bar.clsid())).value_or(1) != 0;
}

bool MainWindow::IsShown(Bar* bar) { return IsBarWanted(*bar); }

void MainWindow::ShowBar(Bar* bar, bool show) {
  // Without a change the bars are not built again, which would take all their windows apart.
  if (IsBarWanted(*bar) == show) return;
  (void)(parts_->settings / u"Bars").SetNumber(com::GuidText(bar->clsid()), show ? 1 : 0);
  ShowBars();
}

void MainWindow::RemoveBars() {
  for (const ShownBar& bar : bars_) {  // windows of others go on living with their commands
    for (const ui::CommandBar::Item& item : bar.window->items()) {
      if (!item.window) continue;
      // Windows destroys children along with their parent. Controls must therefore be hidden and
      // moved to the main window before bars_ is cleared below.
      ui::ShowWindow(item.window, ui::SW_HIDE);
      ui::SetParent(item.window, hwnd());
    }
  }
  bars_.clear();
  barItems_.clear();
}

// Builds all bars anew. Numbers run on from bar to bar: if the first has three items, 0x1000 to
// 0x1002, the second starts at 0x1003.
void MainWindow::ShowBars() {
  RemoveBars();
  int32_t next = kFirstBarItem;
  for (const com::Ref<Bar>& bar : parts_->bars->toolbars()) {
    if (!IsBarWanted(*bar)) continue;
    std::vector<ui::CommandBar::Item> items;
    for (const com::Ref<IHostFrameworkFacet>& entry : bar->Items()) {
      ui::CommandBar::Item item{.id = next++, .text = CaptionOf(entry), .gap = StartsGroup(entry)};
      barItems_[item.id] = entry;
      const auto command = CommandOf(entry);
      if (command) {
        item.picture = BitmapOf(command);
        item.tip = TextOf(command, &IHostCommand::get_Tooltip);
        // A command that is also a tool control stands in the bar with its own window. If it can't
        // name one, it is shown like other commands.
        int32_t window = 0;
        if (const auto control = command.As<IHostToolControl>();
            control && SUCCEEDED(control->get_hWnd(&window)))
          item.window = static_cast<ui::HWND>(window);
      } else {
        // Not a command, so a click makes RunItem open it as a menu below its button.
        item.menu = true;
      }
      items.push_back(std::move(item));
    }
    auto window = std::make_unique<ui::CommandBar>();
    // Not WS_CLIPCHILDREN: windows that are taken in may leave their ground to the bar.
    window->Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .parent = hwnd()});
    window->SetItems(std::move(items));
    bars_.push_back({bar, std::move(window)});
  }
  // The items were made without their state, so UpdateBars has to follow. Arrange needs the items
  // to know how wide each bar is.
  Arrange();
  UpdateBars();
}

bool MainWindow::IsLit(IHostCommand* command) const {
  const com::Ref<IHostTool> tool = parts_->tool.tool();
  // The tool and the command are different interfaces of one object, so their pointers can't
  // simply be compared.
  return IsChecked(command) || (tool && com::SameObject(tool, command));
}

// Some tools stand on no bar: the status bar tells which one is in hand.
void MainWindow::ShowTool() {
  const auto tool = parts_->tool.tool().As<IHostCommand>();
  std::u16string purpose = tool ? TextOf(tool, &IHostCommand::get_Message) : std::u16string();
  // This runs with every refresh: without this line, a message would be written over though the
  // tool is the same.
  if (purpose == purpose_) return;
  // ShowStatus prefers told_ to purpose_, so the old message must go for the new tool to be seen.
  // A tool without a text leaves the message standing.
  if (!purpose.empty()) told_.clear();
  purpose_ = std::move(purpose);
  ShowStatus();
}

void MainWindow::UpdateBars() {
  // InputHandled counts its half second from here.
  updated_ = ui::TickCount();
  ShowTool();
  for (const ShownBar& bar : bars_) {
    for (const ui::CommandBar::Item& item : std::vector(bar.window->items())) {
      const auto entry = barItems_.find(item.id);
      const auto command = entry == barItems_.end() ? nullptr : CommandOf(entry->second);
      // Menus in bars have no state to show.
      if (!command) continue;
      bar.window->Update(item.id, IsEnabled(command), IsLit(command));
    }
  }
}

com::Ref<IHostToolControl> MainWindow::ControlAt(ui::HWND window) const {
  for (const ShownBar& bar : bars_) {
    for (const ui::CommandBar::Item& item : bar.window->items()) {
      // The click may hit a part deep inside the control, such as the field of a combo box, so
      // descendants count too. Only entries with a tool control have a window here.
      if (item.window && (item.window == window || ui::IsChild(item.window, window)))
        return CommandOf(barItems_.at(item.id)).As<IHostToolControl>();
    }
  }
  return nullptr;
}

// ---- commands

void MainWindow::RunItem(int32_t id, ui::HWND from) {
  const auto& items = id < kFirstMenuItem ? barItems_ : menuItems_;
  const auto found = items.find(id);
  if (found == items.end()) return;
  // A reference of its own: the command may rebuild menus or bars and so clear the map that
  // `found` points into.
  const com::Ref<IHostFrameworkFacet> item = found->second;
  if (auto* menu = dynamic_cast<Bar*>(item.get())) {
    for (const ShownBar& bar : bars_) {
      if (bar.window->hwnd() != from) continue;
      // The window that sent the click tells the bar, and the menu opens at the lower left corner
      // of the button. With no such bar nothing happens.
      const ui::Rect place = ui::ClientToScreen(from, bar.window->ItemRect(id));
      return OpenShortcutMenu(menu, {place.left, place.bottom});
    }
    return;
  }
  Run(item);
}

void MainWindow::Run(const com::Ref<IHostFrameworkFacet>& item) {
  // Counted, not flagged, as a command may run another before it returns: from 2 back to 1 the
  // window is still not at rest. Commands with message loops of their own are thus not disturbed
  // by a refresh.
  ++running_;
  parts_->Run(item);
  --running_;
  InputHandled();
}

// ---- panes

HRESULT MainWindow::AddPane(std::u16string_view title, int32_t window, HostPaneSide side,
                            IHostPaneOwner* owner) {
  const auto pane = static_cast<ui::HWND>(window);
  if (!ui::IsWindow(pane)) return E_INVALIDARG;
  std::function<void()> closed;
  // The function keeps the bare pointer and no reference: `owner` has to live as long as the pane
  // can be closed.
  if (owner) closed = [owner, window] { owner->OnPaneClosed(window); };
  // The side is carried over by its number, so both enumerations must keep the same values.
  middle_.Add(pane, title, static_cast<ui::PaneFrame::Side>(side), std::move(closed));
  return S_OK;
}

// Removing a window that is no pane is no error, only S_FALSE. The window itself stays alive,
// hidden, as a child of the main window, and can be added again.
HRESULT MainWindow::RemovePane(int32_t window) {
  if (!middle_.Has(static_cast<ui::HWND>(window))) return S_FALSE;
  middle_.Remove(static_cast<ui::HWND>(window));
  ui::ShowWindow(static_cast<ui::HWND>(window), ui::SW_HIDE);
  ui::SetParent(static_cast<ui::HWND>(window), hwnd());
  return S_OK;
}

HRESULT MainWindow::ShowPane(int32_t window, bool show) {
  if (!middle_.Has(static_cast<ui::HWND>(window))) return E_INVALIDARG;
  middle_.Show(static_cast<ui::HWND>(window), show);
  return S_OK;
}

bool MainWindow::IsPaneShown(int32_t window) const { return middle_.IsShown(static_cast<ui::HWND>(window)); }

// ---- messages to the user

void MainWindow::ShowMessage(std::u16string_view text) {
  told_ = text;
  // Help comes first in ShowStatus and would cover the new message.
  help_.reset();
  ShowStatus();
}

// Null ends the help, and what was told comes back. A command without a message still sets help_,
// to an empty text, so the status bar is blank while it is pointed at.
void MainWindow::ShowHelp(const com::Ref<IHostCommand>& command) {
  pointed_ = command;
  help_.reset();
  if (command) help_ = TextOf(command, &IHostCommand::get_Message);
  ShowStatus();
}

// The mouse crosses the bars on its way to everything: what was told stands there again afterwards.
void MainWindow::ShowStatus() { status_.SetText(help_ ? *help_ : told_.empty() ? purpose_ : told_); }

void MainWindow::Report(std::u16string_view text) {
  ui::MessageBox(hwnd(), text, ui::GetWindowText(hwnd()), ui::MB_OK | ui::MB_ICONWARNING);
}

// ---- the loop

int MainWindow::Run() {
  if (!ui::GetFocus()) ui::SetFocus(hwnd());  // else keys go nowhere before the first click
  InputHandled();                             // a document was opened, for instance
  // Menus and dialogs have loops of their own: the filter doesn't see what is chosen there.
  const ui::Hook input(ui::HookKind::kGetMessage, [this](const ui::Msg& msg) {
    // The hook sees the message before its window does. So nothing is asked here: only the timer
    // is started.
    if (msg.message == ui::WM_LBUTTONUP || msg.message == ui::WM_RBUTTONUP || msg.message == ui::WM_KEYUP)
      InputHandled();
    return false;
  });
  ui::MessageLoop loop([this](const ui::Msg& msg) { return Filter(msg); });
  return loop.Run();
}

bool MainWindow::Resting() const {
  // A modal dialog disables its owner, which is how an open one is noticed here.
  return running_ == 0 && ui::IsWindowEnabled(hwnd()) && ui::OpenMenuTexts().empty();
}

// If the last refresh was 100 ms ago, the wait is 400; if it was 2000 ms ago, the shortest, 30.
// More input at 300 ms gives 200 and so the same end: steady input doesn't put the refresh off on
// and on.
void MainWindow::InputHandled() {
  constexpr int kShortest = 30, kBetween = 500;
  const int64_t since = ui::TickCount() - updated_;
  const auto wait = static_cast<int>(std::max<int64_t>(kShortest, kBetween - since));
  updates_.Start(wait, [this] {
    updates_.Stop();
    // The refresh is dropped, not delayed: the end of Run or WM_ENABLE starts a new one.
    if (!Resting()) return;
    // Before UpdateBars, so that the bars show the tool as it is after the check.
    parts_->tool.CheckEnabled();
    UpdateBars();
  });
}

// Text fields have editing keys of their own. With nothing typed to undo or redo there, Ctrl+Z and Ctrl+Y are
// the program's.
static bool IsOfField(ui::HWND window, ui::UINT key) {
  // True leaves the key to the field. Edit controls answer with this flag, and for other windows
  // no key is held back.
  if (!(ui::SendMessage(window, ui::WM_GETDLGCODE) & ui::DLGC_HASSETSEL)) return false;
  // Not those of forms. But a name that is typed into a tree or a list would be lost.
  if (key >= ui::VK_F1 && key <= ui::VK_F12) return !OutermostDialog(window);
  // Plain typing belongs to the field, and Delete does with or without Ctrl.
  if (!ui::IsKeyDown(ui::VK_CONTROL) || key == ui::VK_DELETE) return true;
  if (key == 'Z') return ui::SendMessage(window, ui::EM_CANUNDO) != 0;
  if (key == 'Y') return ui::SendMessage(window, ui::EM_CANREDO) != 0;
  return key == 'A' || key == 'C' || key == 'V' || key == 'X';
}

// True means that the message is done with and goes no further. The order decides who gets a key:
// dialogs, the menu bar and help, the text field, commands of the menus, and last OnKey of the
// derived class.
bool MainWindow::Filter(const ui::Msg& msg) {
  const bool key = msg.message == ui::WM_KEYDOWN || msg.message == ui::WM_SYSKEYDOWN;
  if (msg.message == ui::WM_LBUTTONDOWN) {
    // The click has not reached the control yet, so the focus is still where it has to return to
    // afterwards.
    if (const auto control = ControlAt(msg.hwnd))
      control->OnFocus(com::Make<Completion>(ui::GetFocus() ? ui::GetFocus() : hwnd()));
  }
  if (msg.message >= ui::WM_KEYFIRST && msg.message <= ui::WM_KEYLAST) {
    const ui::HWND dialog = OutermostDialog(msg.hwnd);
    // As in modal dialogs: Tab may lead from degrees to minutes.
    if (dialog && ui::GetTopLevel(dialog) == dialog &&
        ui::SendMessage(dialog, ui::WM_FORWARDMSG, 0, reinterpret_cast<ui::LPARAM>(&msg)))
      return true;
    // IsDialogMessage has already dispatched what it takes: passing it on would handle the key
    // twice.
    if (dialog && ui::IsDialogMessage(dialog, msg)) return true;
  }
  if (!key) return false;
  const auto code = static_cast<ui::UINT>(msg.wParam);
  const bool control = ui::IsKeyDown(ui::VK_CONTROL), alt = ui::IsKeyDown(ui::VK_MENU);
  if (const ui::HWND top = ui::GetTopLevel(msg.hwnd); top != hwnd()) {
    // What was done in a window beside this one can be taken back there.
    const ui::HWND owner = ui::GetOwner(top);
    // Other keys stay with that window, and so do these two while its text field has something to
    // undo or redo.
    return control && !alt && (code == 'Z' || code == 'Y') && owner && ui::GetTopLevel(owner) == hwnd() &&
           Resting() && !IsOfField(msg.hwnd, code) && RunByKey(code);
  }
  // Ctrl and Alt together are AltGr on many keyboards and type characters, so they don't open
  // menus.
  if (alt && !control) return menuBar_.OpenByKey(static_cast<char16_t>(code));
  if (code == ui::VK_F1 && pointed_) {
    int32_t context = 0;
    pointed_->get_HelpContextID(&context);
    ui::WinHelp({.window = hwnd(),
                 .file = TextOf(pointed_, &IHostCommand::get_HelpFile),
                 .command = ui::HELP_CONTEXT,
                 .contextId = static_cast<uint32_t>(context)});
    return true;
  }
  if (code == ui::VK_F10 && !ui::IsKeyDown(ui::VK_SHIFT)) {  // else a context menu is wanted
    menuBar_.Open(0);
    return true;
  }
  return !IsOfField(msg.hwnd, code) && ((IsForMenus(code) && RunByKey(code)) || OnKey(code));
}

// "Ctrl+Z", "F5", "Del": as captions write it. Empty for keys that are never commands: Ctrl+Shift+Z and
// Ctrl+Shift+S mean something else in other programs, Redo and Save As.
static std::u16string KeyName(ui::UINT key) {
  const bool control = ui::IsKeyDown(ui::VK_CONTROL), shift = ui::IsKeyDown(ui::VK_SHIFT);
  std::u16string name;
  if (key >= ui::VK_F1 && key <= ui::VK_F12) {
    const ui::UINT number = key - ui::VK_F1 + 1;
    // F5 gives no first digit and "5"; F10 gives "1" and "0"; F12 gives "1" and "2".
    name = u"F" + (number < 10 ? std::u16string() : std::u16string(u"1")) +
           static_cast<char16_t>(u'0' + number % 10);
  } else if (key == ui::VK_DELETE) {
    name = u"Del";
  } else if (control && !shift && ((key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9'))) {
    // The key codes of letters and digits are those of the characters, with letters in upper case.
    name = static_cast<char16_t>(key);
  } else if (control && (key == ui::VK_ADD || key == ui::VK_OEM_PLUS)) {
    name = u"+";
  } else if (control && (key == ui::VK_SUBTRACT || key == ui::VK_OEM_MINUS)) {
    name = u"-";
  }
  return name.empty() || !control ? name : u"Ctrl+" + name;
}

bool MainWindow::RunByKey(ui::UINT key) {
  const std::u16string name = KeyName(key);
  if (name.empty()) return false;
  for (const com::Ref<Bar>& menu : menus_) {
    for (const com::Ref<IHostFrameworkFacet>& item : std::vector(menu->Items())) {
      const auto command = CommandOf(item);
      // The tab makes the whole key count: without it, "F4" would also match a caption that ends
      // in "Ctrl+F4". Items inside submenus are not searched.
      if (!command || !CaptionOf(item).ends_with(u"\t" + name)) continue;
      if (IsEnabled(command)) Run(item);
      // The key is used up even if its command is disabled, so that OnKey doesn't give it another
      // meaning.
      return true;
    }
  }
  return false;
}

// The timer stops first, so that no refresh asks commands that are being let go. SetItems drops
// the functions that hold the menus, which clearing menus_ alone would not release.
void MainWindow::CloseBars() {
  updates_.Stop();
  menuBar_.SetItems({});
  menus_.clear();
  menuItems_.clear();
  pointed_.Reset();
  RemoveBars();
  Arrange();
}

void MainWindow::Arrange() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  int y = ui::MenuBar::kHeight;
  ui::MoveWindow(menuBar_.hwnd(), {0, 0, client.right, y});
  int x = 0;
  for (const ShownBar& bar : bars_) {
    const int width = bar.window->NeededWidth();
    // In a window 1000 wide, bars of 600 and 300 share a row and one of 200 starts the next. A bar
    // wider than the window stays in its row if it is the first there, so no row is left empty.
    if (x > 0 && x + width > client.right) {
      x = 0;
      y += ui::CommandBar::kHeight;
    }
    ui::MoveWindow(bar.window->hwnd(), ui::Rect::At({x, y}, {width, ui::CommandBar::kHeight}));
    x += width;
  }
  // y is still the top of the last row here. Without bars, the middle begins right below the menu
  // bar.
  if (!bars_.empty()) y += ui::CommandBar::kHeight;
  const int bottom = client.bottom - ui::StatusBar::kHeight;
  ui::MoveWindow(middle_.hwnd(), {0, y, client.right, bottom});
  ui::MoveWindow(status_.hwnd(), {0, bottom, client.right, client.bottom});
}

ui::LRESULT MainWindow::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_SIZE:
      Arrange();
      return 0;
    case ui::WM_DISPLAYCHANGE:
      ui::MoveWindow(hwnd(), ui::GetWorkArea());
      return 0;
    case ui::WM_ENABLE:
      if (wParam) InputHandled();  // of a dialog that is closed now
      return Next(message, wParam, lParam);
    case ui::WM_SETTEXT:
      // Next keeps the text in this window as well, where Report reads it for its title.
      ui::SendMessage(ui::GetDesktopWindow(), message, wParam, lParam);
      return Next(message, wParam, lParam);
    case ui::WM_COMMAND:
      RunItem(static_cast<int32_t>(ui::LowWord(wParam)), static_cast<ui::HWND>(lParam));
      return 0;
    case ui::WM_MENUSELECT: {
      const auto id = static_cast<int32_t>(ui::LowWord(wParam));
      const auto& items = id < kFirstMenuItem ? barItems_ : menuItems_;
      // A submenu comes with its position instead of a number, such as 2. That is below 0x1000, so
      // nothing is found and the help ends.
      const auto item = items.find(id);
      const auto command = item == items.end() ? nullptr : CommandOf(item->second);
      ShowHelp(command);
      return 0;
    }
    case ui::WM_CLOSE:
      // This only ends the loop in Run. The window still exists afterwards, until it is destroyed.
      if (MayClose()) ui::PostQuitMessage(0);
      return 0;
    case ui::WM_DESTROY:
      map::SetProgressView(progressBefore_);
      return Next(message, wParam, lParam);
    default:
      return Next(message, wParam, lParam);
  }
}

}  // namespace host
