// The active cell, selected rows, edits by request, and the keys that move and start them.
#include "gridworks/drag_effects.h"
#include "gridworks/ui_events.h"
#include "gridworks/ultra_grid.h"

namespace gridworks {

// ---- the active cell

// The cell that the client wants instead, as far as there is such a cell.
Cell UltraGrid::Chosen(IUltraGridUIEvent* event, Cell wanted) {
  Cell chosen = wanted;
  FireBeforeChangeCellFocus(event, active_.row, active_.column, &chosen.row, &chosen.column);
  const bool there = (chosen.row == wanted.row || IsRow(chosen.row)) &&
                     (chosen.column == wanted.column || IsColumn(chosen.column));
  return there ? chosen : wanted;
}

HRESULT UltraGrid::ChangeActiveCell(IUltraGridUIEvent* event, Cell to, bool ensureVisible) {
  if (!IsCell(to)) return E_INVALIDARG;
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&] {
    if (settings_.activeCellClearsSel && !selected_.Empty()) {
      ClearRowSelection();
    }
    if (to == active_) {
      if (ensureVisible) EnsureVisible(to.row, to.column);
      return;
    }
    editing_.Stop(settings_.autoStoreCell, event && keepsRefused_);
    if (editing_.Refused()) return;
    if (event) to = Chosen(event, to);
    if (!IsCell(to)) return;  // the client has taken rows away
    const Cell from = std::exchange(active_, to);
    textRefusedAt_.reset();
    RepaintMove(from, to);
    if (ensureVisible) EnsureVisible(to.row, to.column);
    FireCellFocusChanged(from.row, from.column, to.row, to.column);
  });
}

void UltraGrid::RepaintMove(Cell from, Cell to) {
  for (const Cell& cell : {from, to}) {
    if (settings_.fullRowSelect) {
      data_.RepaintRow(cell.row);
    } else {
      data_.RepaintCell(cell.row, cell.column);
    }
  }
}

HRESULT UltraGrid::GetActiveCell(int32_t* row, int32_t* column) {
  if (!row || !column) return E_POINTER;
  *row = active_.row;
  *column = active_.column;
  return S_OK;
}

HRESULT UltraGrid::SetActiveCell(int32_t row, int32_t column, VARIANT_BOOL ensureVisible) {
  return ChangeActiveCell(nullptr, {row, column}, ensureVisible != VARIANT_FALSE);
}

HRESULT UltraGrid::put_ActiveRow(int32_t row) {
  if (row < 0) return E_INVALIDARG;
  if (row == active_.row) return S_OK;
  const com::Ref<IUltraGrid> keep(this);
  const Cell from = active_;
  active_.row = row;
  RepaintMove(from, active_);
  FireCellFocusChanged(from.row, from.column, row, from.column);
  return S_OK;
}

HRESULT UltraGrid::put_ActiveColumn(int32_t column) {
  if (column < 0) return E_INVALIDARG;
  if (column == active_.column) return S_OK;
  const com::Ref<IUltraGrid> keep(this);
  const Cell from = active_;
  active_.column = column;
  RepaintMove(from, active_);
  FireCellFocusChanged(from.row, from.column, from.row, column);
  return S_OK;
}

// ---- selected rows

HRESULT UltraGrid::SelectRow(int32_t row, VARIANT_BOOL select) {
  return ChangeSelection(row, select != VARIANT_FALSE, true);
}

HRESULT UltraGrid::ChangeSelection(int32_t row, bool select, bool fire) {
  const bool all = row == -1, single = settings_.selectionMode != smMultiRow;
  if (!all && !IsRow(row)) return E_INVALIDARG;
  if (all && single) return E_FAIL;
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&] {
    const int32_t first = all ? 0 : row, last = all ? rows_.Count() - 1 : row;
    bool changed;
    if (select) {
      if (single) selected_.Clear();
      changed = selected_.Add(first, last);
    } else {
      // Taking a row out of an empty selection is told as well; clients count on the notice.
      changed = selected_.Remove(first, last) || (!all && selected_.Empty());
    }
    Repaint(crLeftColumn | crData);
    if (!changed) return;
    if (settings_.activeCellClearsSel && !selected_.Empty() && !editing_.Refused()) {
      Cell to{!all && select ? row : selected_.First(), active_.column};
      const Cell from = active_;
      if (to.row != from.row) {
        if (fire) to = Chosen(com::Make<RowSelectionEvent>(), to);
        active_ = to;
        if (fire) FireCellFocusChanged(from.row, from.column, to.row, to.column);
      }
    }
    if (fire) FireRowSelectionStateChanged(row, select);
  });
}

void UltraGrid::ChangeRange(RowSet::Run former, RowSet::Run range) {
  const com::Ref<IUltraGrid> keep(this);
  selected_.Remove(former.first, former.last);
  selected_.Add(range.first, std::min(range.last, rows_.Count() - 1));
  if (settings_.activeCellClearsSel && !editing_.Refused()) active_.row = range.last;
  Repaint(crLeftColumn | crData);
  FireRowSelectionStateChanged(-1, true);
}

HRESULT UltraGrid::RowSelected(int32_t row, VARIANT_BOOL* selected) {
  if (!selected) return E_POINTER;
  return IsRow(row) ? Get(selected_.Contains(row), selected) : E_INVALIDARG;
}

HRESULT UltraGrid::ClearRowSelection() {
  const com::Ref<IUltraGrid> keep(this);
  if (selected_.Clear()) Repaint(crLeftColumn | crData);
  FireRowSelectionStateChanged(-1, false);
  return S_OK;
}

// ---- editing

HRESULT UltraGrid::StartEdit() {
  const com::Ref<IUltraGrid> keep(this);
  if (!focused_ || editing_.Active()) return E_FAIL;
  return com::Guard([&] { return EditActiveCell({}) ? S_OK : E_FAIL; });
}

// Wherever the table was scrolled meanwhile, the user sees what is typed.
bool UltraGrid::EditActiveCell(TypedKey typed) {
  if (!IsCell(active_)) return false;
  EnsureVisible(active_.row, active_.column);
  FetchVisibleRows();
  return editing_.Start(active_.row, active_.column, typed);
}

HRESULT UltraGrid::StopEdit(VARIANT_BOOL store, VARIANT_BOOL resumeOnError, VARIANT_BOOL* success) {
  const com::Ref<IUltraGrid> keep(this);
  if (!editing_.Active()) return E_FAIL;
  if (!success) return E_POINTER;
  return com::Guard([&] {
    bool accepted = false;
    const bool ended = editing_.Stop(store != VARIANT_FALSE, resumeOnError != VARIANT_FALSE, &accepted);
    callsBack_ = !ended && !focused_ && !ui::IsChild(ui::GetFocus(), hwnd());  // else he is on his way here
    if (ended && hwnd()) ui::SetFocus(hwnd());
    *success = accepted ? VARIANT_TRUE : VARIANT_FALSE;
  });
}

// ---- keys

namespace {

// But for a space, which chooses things.
bool TypesText(ui::UINT key, int32_t modifiers) {
  return !(modifiers & (mkCtrl | mkAlt)) &&
         ((key >= '0' && key <= 'Z') || (key >= ui::VK_NUMPAD0 && key <= ui::VK_DIVIDE) ||
          key >= ui::VK_OEM_1);
}

}  // namespace

bool UltraGrid::AtLastCell() const {
  return active_ == Cell{rows_.Count() - 1, static_cast<int32_t>(visible_.size()) - 1};
}

// Keys that the container must leave to the grid. None leads away from a text that was refused.
bool UltraGrid::WantsKey(const ui::Msg& msg) const {
  if (msg.message != ui::WM_KEYDOWN && msg.message != ui::WM_SYSKEYDOWN) return false;
  const bool empty = rows_.Count() == 0 || visible_.empty(), refused = editing_.Refused();
  switch (msg.wParam) {
    case ui::VK_TAB:  // leaves the grid at its ends
      return refused || (settings_.eatTabKey && !empty &&
                         !(ui::IsKeyDown(ui::VK_SHIFT) ? active_ == Cell{0, 0} : AtLastCell()));
    case ui::VK_RETURN:
      return refused || (settings_.eatEscRet && !(settings_.delegateLastRet && (empty || AtLastCell())));
    case ui::VK_ESCAPE:
      return refused || settings_.eatEscRet;
    case ui::VK_LEFT:
    case ui::VK_RIGHT:
    case ui::VK_UP:
    case ui::VK_DOWN:
    case ui::VK_F2:
      return true;
    case 'A':  // the host may have a command for them
    case 'V':
      return refused && ui::IsKeyDown(ui::VK_CONTROL);
    default:
      return false;
  }
}

ui::LRESULT UltraGrid::DialogCode(const ui::Msg* msg) const {
  if (!msg) return 0;
  if (msg->message == ui::WM_CHAR) return ui::DLGC_WANTCHARS;
  return ui::FlagIf(WantsKey(*msg), ui::DLGC_WANTALLKEYS);
}

HRESULT UltraGrid::TranslateAccelerator(const ui::Msg* msg) {
  if (!msg) return E_POINTER;
  const com::Ref<IUltraGrid> keep(this);
  if (editing_.TranslateAccelerator(*msg)) return S_OK;
  if (!WantsKey(*msg)) return LeadsOnByTab(*msg) ? S_OK : S_FALSE;
  ui::SendMessage(msg->hwnd, msg->message, msg->wParam, msg->lParam);
  return S_OK;
}

// Behind the last cell, Tab is the client's before it leaves the grid.
bool UltraGrid::LeadsOnByTab(const ui::Msg& msg) {
  if (msg.message != ui::WM_KEYDOWN || msg.wParam != ui::VK_TAB || !settings_.eatTabKey) return false;
  const int32_t modifiers = PressedModifiers();
  return keys_.Dispatch({ui::VK_TAB, modifiers},
                        [&](int32_t id) { return FireAccelerateKey(id, modifiers); });
}

HRESULT UltraGrid::GetControlInfo(uint32_t* info) {
  if (!info) return E_POINTER;
  *info = ui::FlagIf(settings_.eatEscRet, ui::CTRLINFO_EATS_RETURN | ui::CTRLINFO_EATS_ESCAPE);
  return S_OK;
}

// Who typed on without looking up means the next cell with these keys. None of them may become a part of this
// one's text.
bool UltraGrid::OnKeyAtRefused(ui::UINT message, ui::WPARAM key) {
  editing_.Reveal();
  if (message == ui::WM_CHAR) {
    if (key >= 32) ui::MessageBeep();
    return true;
  }
  switch (key) {
    case ui::VK_BACK:
    case ui::VK_DELETE:
      editing_.GoBack();
      ui::SendMessage(ui::GetFocus(), ui::WM_KEYDOWN, ui::VK_DELETE);
      return true;
    case ui::VK_F2:
      editing_.GoBack();
      return true;
    case 'A':
      if (!ui::IsKeyDown(ui::VK_CONTROL)) return false;
      editing_.GoBack();
      return true;
    case 'V':
      if (!ui::IsKeyDown(ui::VK_CONTROL)) return false;
      editing_.GoBack();
      ui::SendMessage(ui::GetFocus(), ui::WM_PASTE);
      return true;
    case ui::VK_TAB:
    case ui::VK_RETURN:
    case ui::VK_LEFT:
    case ui::VK_UP:
    case ui::VK_RIGHT:
    case ui::VK_DOWN:
    case ui::VK_HOME:
    case ui::VK_END:
      return true;
    default:
      return false;
  }
}

// A name that is typed where only numbers count is refused as a whole: its digits would be taken for one.
bool UltraGrid::IsInRefusedText() const {
  constexpr int64_t kPauseMs = 1000;
  return textRefusedAt_ && ui::TickCount() - *textRefusedAt_ <= kPauseMs;
}

bool UltraGrid::OnKey(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (editing_.Refused()) {
    if (message != ui::WM_KEYDOWN || wParam != ui::VK_ESCAPE) return OnKeyAtRefused(message, wParam);
    editing_.Stop(false, false);
    if (!hwnd()) return true;
  }
  if (message == ui::WM_CHAR) {
    if (wParam < 32) return false;
    if (IsInRefusedText() || (!EditActiveCell({wParam, lParam}) && !keyTaken_)) {
      ui::MessageBeep();
      textRefusedAt_ = ui::TickCount();
    }
    return true;
  }
  const auto key = static_cast<ui::UINT>(wParam);
  const int32_t modifiers = PressedModifiers();
  if (IsInRefusedText() && (key == ui::VK_SHIFT || TypesText(key, modifiers))) {
    keyTaken_ = false;
    return false;
  }
  textRefusedAt_.reset();
  keyTaken_ = true;  // its character comes next, perhaps while the client still asks something
  keyTaken_ = keys_.Dispatch({static_cast<int32_t>(key), modifiers},
                             [&](int32_t id) { return FireAccelerateKey(id, modifiers); });
  if (keyTaken_) return true;
  switch (key) {
    case ui::VK_ESCAPE:
      return true;
    case ui::VK_PRIOR:
    case ui::VK_NEXT:
      ui::SendMessage(hwnd(), ui::WM_VSCROLL, key == ui::VK_PRIOR ? ui::SB_PAGEUP : ui::SB_PAGEDOWN);
      return true;
    case ui::VK_F2:
      EditActiveCell({});
      return true;
    case ui::VK_LEFT:
    case ui::VK_UP:
    case ui::VK_RIGHT:
    case ui::VK_DOWN:
      editing_.Stop(settings_.autoStoreCell, keepsRefused_);
      if (editing_.Refused()) return true;
      if (hwnd()) ui::SetFocus(hwnd());
      break;
    case ui::VK_TAB:
    case ui::VK_RETURN:
    case ui::VK_HOME:
    case ui::VK_END:
      break;
    default:
      return false;
  }
  MoveByKey(key, modifiers);
  return true;
}

void UltraGrid::MoveByKey(ui::UINT key, int32_t modifiers) {
  const int32_t lastRow = rows_.Count() - 1, lastColumn = static_cast<int32_t>(visible_.size()) - 1;
  if (lastRow < 0 || lastColumn < 0) return;
  const bool control = modifiers & mkCtrl;
  const com::Ref<KeyEvent> event = com::Make<KeyEvent>(static_cast<int32_t>(key), modifiers);
  // Rows may have gone and come since a cell was active: then the first step leads to the nearest.
  Cell to{std::clamp(active_.row, 0, lastRow), std::clamp(active_.column, 0, lastColumn)};
  if (to != active_ && key != ui::VK_HOME && key != ui::VK_END) {
    ChangeActiveCell(event, to, true);
    return;
  }
  if (key == ui::VK_TAB || key == ui::VK_RETURN) key = modifiers & mkShift ? ui::VK_LEFT : ui::VK_RIGHT;
  switch (key) {
    case ui::VK_HOME:
      to = {control ? 0 : to.row, 0};
      break;
    case ui::VK_END:
      to = {control ? lastRow : to.row, lastColumn};
      break;
    case ui::VK_UP:
      to.row = control ? 0 : to.row - 1;
      break;
    case ui::VK_DOWN:
      to.row = control ? lastRow : std::min(to.row + 1, lastRow);
      break;
    case ui::VK_LEFT:  // on from the end of the row above
      if (control) {
        to.column = 0;
      } else if (to.column > 0) {
        --to.column;
      } else {
        to = {to.row - 1, lastColumn};
      }
      break;
    case ui::VK_RIGHT:
      if (control) {
        to.column = lastColumn;
      } else if (to.column < lastColumn) {
        ++to.column;
      } else if (to.row < lastRow) {
        to = {to.row + 1, 0};
      }
      break;
    default:
      return;
  }
  ChangeActiveCell(event, to, true);
}

}  // namespace gridworks
