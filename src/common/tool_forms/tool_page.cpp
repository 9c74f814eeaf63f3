#include "common/tool_forms/tool_page.h"

namespace common {

void ToolPage::Changed(uint32_t what) {
  stale_ |= what;
  if ((what & readsOn_ & atOnce_) && ui::IsWindowVisible(hwnd())) Enter();
}

void ToolPage::Enter() {
  if (!hwnd() || !HasComputation() || !(stale_ & readsOn_)) return;
  stale_ = 0;
  Clear();
  Read();
  loaded_ = true;
  ApplyReadOnly();
}

void ToolPage::Detach() {
  loaded_ = false;
  stale_ = kEverything;
  if (!hwnd()) return;
  Clear();
  SetTyping(false);  // what waited there has gone
}

bool ToolPage::Commit() {
  SetTyping(false);
  if (!loaded_ || IsReadOnly()) return true;
  const bool stored = Store();
  if (stored) Committed();
  return stored;
}

ui::HWND ToolPage::OpenIn(ui::HWND parent) {
  if (!hwnd()) Open(parent);
  return hwnd();
}

void ToolPage::OnCommand(int id, int /*code*/) {
  if (id == ui::IDOK) Commit();
  if (id == ui::IDCANCEL) TakeBack();
}

ui::LRESULT ToolPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = ToolForm::OnMessage(message, wParam, lParam);
  if (message == ui::EM_CANUNDO) return result || HasTypedRow();
  if (message == ui::EM_UNDO) return result || (HasTypedRow() && UndoTypedRow());
  return result;
}

}  // namespace common
