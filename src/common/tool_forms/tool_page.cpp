/*
 * Moves values between a computation and the controls of a page. Changed gathers flags in stale_,
 * Enter reads if one of them matters, and Commit stores only if loaded_ says that the page has
 * read. While busy_ is raised, Commit stores nothing.
 */
#include "common/tool_forms/tool_page.h"

#include "common/raised.h"

namespace common {

void ToolPage::Changed(uint32_t what) {
  stale_ |= what;
  // Flags the page doesn't rest on, or can wait with, are only remembered until the next Enter.
  if ((what & readsOn_ & atOnce_) && ui::IsWindowVisible(hwnd())) Enter();
}

void ToolPage::Enter() {
  if (!hwnd() || !HasComputation() || (loaded_ && !(stale_ & readsOn_))) return;
  const Raised busy(&busy_);
  stale_ = 0;
  // Set before Read, which may call ReadLater to take it back; set afterwards, it would hide that
  // failure.
  loaded_ = true;
  Clear();
  Read();
  ApplyReadOnly();
}

void ToolPage::Detach() {
  loaded_ = false;
  if (!hwnd()) return;
  const Raised busy(&busy_);
  Clear();
  SetTyping(false);  // what waited there has gone
}

bool ToolPage::Commit() {
  SetTyping(false);
  if (busy_ || !loaded_ || IsReadOnly()) return true;
  const Raised busy(&busy_);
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
