// The grid's window: its creation, its regions and its focus.
#include "gridworks/ultra_grid.h"

#include "gridworks/drag_effects.h"
#include "gridworks/ui_events.h"

namespace gridworks {

// The forwarder must exist and know its owner before the rows are connected to it, as they are
// handed both it and a callback that uses this object.
HRESULT UltraGrid::FinalConstruct() {
  RETURN_IF_FAILED(com::Create(&forwarder_));
  forwarder_->SetOwner(this);
  // The callback holds a bare pointer to the grid. It stays valid because FinalRelease resets the
  // rows before the grid is gone.
  rows_.Connect(forwarder_, [this](int32_t start, int32_t count, IGridRowContainer* rows) {
    FireRequestRows(start, count, rows);
  });
  return S_OK;
}

// Takes things down from the outside in: first the window, while an open edit still has its rows,
// then the rows, and last the forwarder's way back to the grid.
void UltraGrid::FinalRelease() {
  Destroy();
  rows_.Reset();  // rows may still ask the grid something
  forwarder_->SetOwner(nullptr);
}

// Turns the settings into window styles. With the defaults that is a tab stop with a client edge,
// not disabled; bsFlat gives WS_BORDER instead. Without CS_DBLCLKS the window would get no
// double-click messages.
ui::CreateParams UltraGrid::WindowParams() const {
  return {.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_CLIPSIBLINGS | ui::WS_CLIPCHILDREN |
                   ui::WS_VSCROLL | ui::WS_HSCROLL | ui::FlagIf(settings_.tabStop, ui::WS_TABSTOP) |
                   ui::FlagIf(settings_.borderStyle == bsFlat, ui::WS_BORDER) |
                   ui::FlagIf(!settings_.enabled, ui::WS_DISABLED),
          .exStyle = ui::FlagIf(settings_.borderStyle == bs3D, ui::WS_EX_CLIENTEDGE),
          .classStyle = ui::CS_DBLCLKS};
}

ui::LRESULT UltraGrid::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // Handlers call the client, who may drop the last reference to the grid; this one keeps the
  // object alive until the handler has returned.
  const com::Ref<IUltraGrid> keep(this);
  switch (message) {
    case ui::WM_CREATE:
      for (Region* region : {static_cast<Region*>(&data_), static_cast<Region*>(&corner_),
                             static_cast<Region*>(&header_), static_cast<Region*>(&left_)}) {
        // An answer of -1 to WM_CREATE makes the creation of the whole window fail, so a grid
        // never runs with only some of its regions.
        if (!region->CreateIn(hwnd())) return -1;
      }
      rowsAdded_ = false;
      UpdateScrollBars();
      return 0;
    case ui::WM_DESTROY:
      // Nothing is stored and no refused cell is kept open, since the editor's window goes down
      // with this one.
      editing_.Stop(false, false);
      focused_ = false;
      break;
    case ui::WM_SIZE:
      PlaceRegions();
      return 1;
    case ui::WM_ERASEBKGND:
      return 1;  // regions cover it
    case ui::WM_SETCURSOR:
      // The low word is the hit-test code. Over the border or a scroll bar the message goes on to
      // the default handling, which picks the cursor there.
      if (ui::LowWord(static_cast<ui::WPARAM>(lParam)) != ui::HTCLIENT) break;
      return 1;  // by the region under the mouse
    case ui::WM_GETDLGCODE:
      return DialogCode(reinterpret_cast<const ui::Msg*>(lParam));
    case ui::WM_KEYDOWN:
    case ui::WM_SYSKEYDOWN:
    case ui::WM_CHAR:
      data_.HideTip();
      if (OnKey(message, wParam, lParam)) return 0;
      break;
    case ui::WM_CONTEXTMENU:
      // -1 means the menu was asked for with a key. A real screen point takes its place before the
      // message goes on, so later handlers need no special case.
      if (lParam == -1) lParam = ui::PackPoint(MenuPoint());
      break;
    case ui::WM_SETFOCUS:
      OnFocus();
      break;
    case ui::WM_KILLFOCUS:
      FocusLeft(static_cast<ui::HWND>(wParam));
      break;
    case ui::WM_HSCROLL:
    case ui::WM_VSCROLL:
      OnScroll(message == ui::WM_VSCROLL ? ui::SB_VERT : ui::SB_HORZ,
               static_cast<ui::UINT>(ui::LowWord(wParam)));
      return 0;
    case ui::WM_MOUSEWHEEL:
      // The high word is signed. One notch towards the user is -120, which would read as 65416
      // without the cast.
      OnWheel(static_cast<int16_t>(ui::HighWord(wParam)));
      return 0;
    case ui::EM_CANUNDO:
      return editing_.HoldsTyped();
    case ui::EM_UNDO: {
      // Asked before the edit stops, because the editor that has the focus may be gone afterwards.
      const bool isHere = ui::IsChild(hwnd(), ui::GetFocus());
      if (!editing_.HoldsTyped() || !editing_.Stop(false, false)) return 0;
      // The window is looked at again, as ending the edit may have led the client to destroy it.
      if (isHere && hwnd()) ui::SetFocus(hwnd());
      return 1;
    }
    case kRowsAdded:
      rowsAdded_ = false;
      UpdateScrollBars();
      return 0;
    case kEditorLeft:
      OnEditorLeft();
      return 0;
    default:
      break;
  }
  return Next(message, wParam, lParam);
}

// With the default sizes and a client area of 200 by 100, the data get {35, 17, 200, 100}, the
// header {35, 0, 200, 17}, the left column {0, 17, 35, 100} and the corner {0, 0, 35, 17}. A
// hidden header or left column counts as 0, so the data move up to the edge.
void UltraGrid::PlaceRegions() {
  if (!hwnd()) return;
  const GridSettings& now = settings_;
  if (now.headerVisible) header_.FitColumns();
  const ui::Rect client = ui::GetClientRect(hwnd());
  const int32_t left = now.leftColumnVisible ? now.leftColumnWidth : 0;
  const int32_t top = now.headerVisible ? now.headerHeight : 0;
  // The maximum keeps the rectangle from turning inside out: 20 pixels of client width beside a
  // left column of 35 give a width of 0, not -15.
  data_.Place({left, top, std::max(left, client.right), std::max(top, client.bottom)}, true);
  corner_.Place({0, 0, left, top}, now.headerVisible && now.leftColumnVisible);
  header_.Place({left, 0, std::max(left, client.right), top}, now.headerVisible);
  left_.Place({0, top, left, std::max(top, client.bottom)}, now.leftColumnVisible);
  Repaint(crHeader | crLeftColumn | crUpperLeftCorner | crData);
  UpdateScrollBars();
  editing_.PlaceEditor();
}

void UltraGrid::Repaint(int32_t regions) {
  if (regions & crHeader) header_.Repaint();
  if (regions & crLeftColumn) left_.Repaint();
  if (regions & crUpperLeftCorner) corner_.Repaint();
  if (regions & crData) data_.Repaint();
}

// A row lies in two windows, so both must be told or its two parts would look different.
void UltraGrid::RepaintRow(int32_t row) {
  data_.RepaintRow(row);
  left_.RepaintRow(row);
}

void UltraGrid::RowStateChanged(int32_t row, GridRowState state) {
  if (settings_.stateImage) left_.RepaintRow(row);
  FireRowStateChanged(row, state);
}

// Where a menu opens that was asked for with a key: on the active cell, else beside all rows.
ui::Point UltraGrid::MenuPoint() const {
  const GridLayout layout = Layout();
  const ui::Rect room = ui::Rect::At({}, layout.room);
  // Clipped to the visible room, so the menu opens on a part that can be seen: a cell from 80 to
  // 180 in a room 100 wide gives 90. A cell scrolled out of view leaves an empty rectangle.
  const ui::Rect cell =
      IsCell(active_) ? layout.CellRect(active_.row, active_.column).Intersect(room) : ui::Rect();
  return ui::ClientToScreen(data_.hwnd(), cell.Empty() ? ui::Point{-1, -1} : cell.Center());
}

// ---- focus

void UltraGrid::OnFocus() {
  if (std::exchange(focused_, true)) return;  // it moved inside the grid
  // Read and cleared at once, so that being called back counts for this entry only.
  const bool calledBack = std::exchange(callsBack_, false);
  if (active_ == Cell{}) {
    // Shift means the user came backwards, so he enters at the last cell instead of the first one
    // in view.
    const bool back = ui::IsKeyDown(ui::VK_SHIFT);
    const GridLayout layout = Layout();
    const Cell entry = back ? Cell{layout.LastRow(), layout.LastColumn()} : Cell{topRow_, firstColumn_};
    ChangeActiveCell(com::Make<KeyEvent>(ui::VK_TAB, back ? mkShift : 0), entry, false);
  }
  ui::RedrawWindow(hwnd(), nullptr, ui::RDW_INVALIDATE | ui::RDW_FRAME | ui::RDW_ALLCHILDREN);
  FireEnterFocus();
  // Who comes with Tab means to type here; who is called back had gone on to another field.
  if (editing_.Refused() && !calledBack && ui::IsKeyDown(ui::VK_TAB)) editing_.GoBack();
}

void UltraGrid::FocusLeft(ui::HWND winner) {
  // A move between the grid and its own child windows is no leaving. A null winner, when no window
  // of this thread gets the focus, is one.
  if (winner && (winner == hwnd() || ui::IsChild(hwnd(), winner))) return;
  // Both WM_KILLFOCUS and OnEditorLeft can end up here; the exchange lets the client hear of one
  // leaving only once.
  if (!std::exchange(focused_, false)) return;
  // An open edit still needs its cell. Once the cell is forgotten, the next OnFocus chooses one
  // anew.
  if (!settings_.keepFocusCell && !editing_.Active()) active_ = {};
  data_.HideTip();
  ui::RedrawWindow(hwnd(), nullptr, ui::RDW_INVALIDATE | ui::RDW_FRAME | ui::RDW_ALLCHILDREN);
  FireKillFocus();
}

void UltraGrid::OnEditorLeft() {
  if (!editing_.Active() || editing_.Busy()) return;
  editing_.Stop(settings_.autoStoreCell, keepsRefused_);
  // Asked after the edit has stopped, which may itself move the focus. The grid's own window gets
  // no WM_KILLFOCUS when an editor loses the focus, so leaving the grid is noticed here.
  const ui::HWND focus = ui::GetFocus();
  if (hwnd() && focus != hwnd() && !ui::IsChild(hwnd(), focus)) FocusLeft(focus);
}

// The user may come from another field: a cell that refused his text has stayed open.
void UltraGrid::EditorEntered() {
  editing_.Resumed();
  OnFocus();
}

void UltraGrid::TakeKeyFromEditor(ui::UINT message, ui::WPARAM key, ui::LPARAM lParam) {
  // Return stores, Escape drops the text, and other keys follow autoStoreCell: Tab drops it while
  // that is false.
  const bool store = key == ui::VK_RETURN || (key != ui::VK_ESCAPE && settings_.autoStoreCell);
  editing_.Stop(store, keepsRefused_);
  // A refused cell stays open and the key ends here; otherwise it could lead away from text that
  // still needs mending.
  if (!hwnd() || editing_.Refused()) return;
  ui::SetFocus(hwnd());
  ui::SendMessage(hwnd(), message, key, lParam);
}

// ---- clients

HRESULT UltraGrid::Connect(IUltraGridEvents* client) {
  if (!client) return E_INVALIDARG;
  if (!client_) client_ = client;
  return S_OK;
}

HRESULT UltraGrid::AddKeyAccelerator(int32_t id, int32_t key, int32_t modifiers) {
  return com::Guard([&] { return keys_.Add(id, {key, modifiers}) ? S_OK : E_FAIL; });
}

HRESULT UltraGrid::AddPointerAccelerator(int32_t id, ButtonCodeType button, PointerOperationType operation,
                                         int32_t modifiers, int32_t regions) {
  return com::Guard([&] {
    return pointers_.Add(id, {button, operation, modifiers, regions}) ? S_OK : E_FAIL;
  });
}

// The client gets the point relative to the whole grid, not to the region hit: with the client
// area at (100, 50) on the screen, (140, 80) becomes (40, 30).
bool UltraGrid::Accelerates(const PointerAccelerator& used, ui::Point screen) {
  const ui::Point at = ui::ScreenToClient(hwnd(), screen);
  return pointers_.Dispatch(
      used, [&](int32_t id) { return FireAcceleratePointer(id, used.modifiers, at.x, at.y); });
}

// Modifiers aren't compared, so an accelerator that asks for one counts here even while no such
// key is down.
bool UltraGrid::WantsDrags(ButtonCodeType button, CtlRegionFlags region) const {
  return pointers_.Has([&](const PointerAccelerator& wanted) {
    return wanted.button == button && wanted.operation == poDrag && (wanted.regions & region);
  });
}

HRESULT UltraGrid::DoDragDrop(IDataObject* data, int32_t allowed, ButtonCodeType button, int32_t modifiers,
                              int32_t* effect) {
  if (!effect) return E_POINTER;
  *effect = deNone;
  // At least one of copy, move and link has to be allowed, and deNone must not be mixed in.
  if (!data || !(allowed & (deCopy | deMove | deLink)) || (allowed & deNone)) return E_INVALIDARG;
  const com::Ref<IUltraGrid> keep(this);
  GridDropSource source(*this, allowed, button, modifiers);
  uint32_t dropped = ui::DROPEFFECT_NONE;
  const HRESULT result = ui::DoDragDrop(data, &source, SystemEffects(allowed), &dropped);
  // A cancelled drag is no error; the caller knows it by the deNone left in effect.
  if (result == DRAGDROP_S_CANCEL) return S_OK;
  if (result != DRAGDROP_S_DROP) return result;
  *effect = MainEffect(GridEffects(dropped));
  return S_OK;
}

}  // namespace gridworks
