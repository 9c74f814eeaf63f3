/*
 * Keeps several pages in one form, one of them in front, and hands focus, access keys and commands
 * to that one. A turn goes through the tab strip: Select asks the strip, which calls OnSelectTab,
 * and only there current_ changes. Pages must be added before the form opens, since OnInitDialog
 * makes the tabs and the page windows. What is asked about undo is answered here for the hidden
 * pages.
 */
#include "common/tool_forms/tabbed_tool.h"

#include <algorithm>

namespace common {

TabbedTool::TabbedTool() : Dialog(ui::DialogTemplate{.style = ui::WS_POPUP | ui::WS_CLIPCHILDREN}) {}

ui::HWND TabbedTool::OpenIn(ui::HWND parent) {
  if (!hwnd() && Open(parent)) {
    // The dialog opens as a popup. SetParent doesn't change these styles itself, so they are
    // changed before it.
    ui::ModifyStyle(hwnd(), ui::WS_POPUP, ui::WS_CHILD);
    ui::SetParent(hwnd(), parent);
  }
  return hwnd();
}

int TabbedTool::TabHeight() const { return entries_.size() > 1 ? 20 : 0; }

bool TabbedTool::OnInitDialog() {
  tabs_.Create({.style = ui::WS_CHILD | ui::FlagIf(entries_.size() > 1, ui::WS_VISIBLE),
                .rect = {0, 0, 20, 20},
                .parent = hwnd()});
  for (Entry& entry : entries_) {
    tabs_.AddTab(entry.caption);
    entry.window = entry.page->OpenIn(hwnd());
  }
  tabs_.SetCurSel(0);
  LayOut();
  return false;
}

// Width and height are each the largest of any page: 200 by 100 and 150 by 180 need 200 by 180,
// with tabs 200 by 200.
ui::Size TabbedTool::LeastSize() const {
  ui::Size least;
  for (const Entry& entry : entries_) {
    const ui::Size size = entry.page->LeastSize();
    least = {std::max(least.cx, size.cx), std::max(least.cy, size.cy)};
  }
  return {least.cx, least.cy + TabHeight()};
}

void TabbedTool::LayOut() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  const int top = TabHeight();
  ui::MoveWindow(tabs_.hwnd(), {0, 1, client.right, top});
  // Hidden pages are sized too, so they fit when they are turned to. In a form only 10 high, below
  // tabs of 20, the bottom becomes 20 and the page has no height.
  for (const Entry& entry : entries_)
    ui::MoveWindow(entry.window, {0, top, client.right, std::max(client.bottom, top)});
}

// ---- turning pages

bool TabbedTool::Select(int tab) { return tabs_.SetCurSel(tab) == tab; }

void TabbedTool::Enter() {
  if (page()) page()->Enter();
}

bool TabbedTool::OnSelectTab(ui::HWND, int index) {
  if (index == current_) return true;
  if (page()) {
    // This is still the old page. If it refuses, nothing has been changed yet.
    if (!page()->Leave()) return false;
    ui::ShowWindow(entries_[current_].window, ui::SW_HIDE);
  }
  // Before Enter, since page() reads current_. The first page has no predecessor to leave and
  // doesn't take the focus.
  const bool first = std::exchange(current_, index) < 0;
  page()->Enter();
  ui::ShowWindow(entries_[index].window, ui::SW_SHOW);
  if (!first && (!takesFocus || takesFocus())) page()->FocusContext();
  return true;
}

int TabbedTool::HiddenWaiting(bool toUndo) const {
  const auto waits = [&](const Entry& entry) {
    return &entry != &entries_[current_] &&
           (toUndo ? ui::FindTyped(entry.window) != 0 : ui::HoldsTyped(entry.window));
  };
  // As long as no page is in front, entries_[current_] doesn't exist, so nothing is searched.
  const auto found = current_ < 0 ? entries_.end() : std::ranges::find_if(entries_, waits);
  return found == entries_.end() ? -1 : static_cast<int>(found - entries_.begin());
}

bool TabbedTool::PressAccessKey(char16_t key) {
  const ui::HWND before = ui::GetFocus();
  // If G stands for a field and a tab, the first press moves the focus to the field and ends here.
  // At the second the focus stays where it is, and the loop below finds the tab.
  if (pageKeysFirst && page() && page()->PressAccessKey(key) && ui::GetFocus() != before) return true;
  for (int i = 0; key && i < std::ssize(entries_); ++i) {
    if (i != current_ && tabs_.GetTabMnemonic(i) == key) return Select(i);
  }
  return page() && page()->PressAccessKey(key);
}

// ---- messages

// Enter and Escape mean the page's fields, not the form. The field stays marked: what is typed next replaces
// it.
void TabbedTool::OnCommand(int id, int code) {
  if (!page()) return;
  ui::SendMessage(entries_[current_].window, ui::WM_COMMAND, static_cast<ui::WPARAM>(id | code << 16));
  if ((id == ui::IDOK || id == ui::IDCANCEL) && ui::IsChild(hwnd(), ui::GetFocus())) FocusContext();
}

ui::LRESULT TabbedTool::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_SIZE:
      LayOut();
      return 0;
    case ui::WM_CONTEXTMENU:
      // -1 comes from the keyboard: there is no pointer position, so the focused control gives
      // one.
      ShowMenu(lParam == -1 ? ui::GetWindowRect(ui::GetFocus()).Center() : ui::UnpackPoint(lParam));
      return 0;
    case ui::EM_CANUNDO:
      return HiddenWaiting() >= 0;
    case ui::EM_KEEPSTYPED:
      return HiddenWaiting(true) >= 0;
    case ui::EM_SCROLLCARET:
      return HiddenWaiting() >= 0 && Select(HiddenWaiting());
    case ui::EM_UNDO: {  // in sight
      // Found before the turn: once the page is in front, HiddenWaiting passes over it.
      const int waiting = HiddenWaiting(true);
      return waiting >= 0 && Select(waiting) && ui::UndoTyped(ui::FindTyped(entries_[waiting].window));
    }
    case ui::WM_FORWARDMSG: {
      const auto& key = *reinterpret_cast<const ui::Msg*>(lParam);
      if (Dialog::OnMessage(message, wParam, lParam)) return 1;
      return key.message == ui::WM_KEYDOWN && ui::IsDialogMessage(hwnd(), key);
    }
    default:
      return Dialog::OnMessage(message, wParam, lParam);
  }
}

}  // namespace common
