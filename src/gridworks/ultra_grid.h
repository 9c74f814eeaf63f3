// The grid control: a table of the client's rows and columns, drawn and edited in place.
//
//   +--------+----------------------+
//   | corner | header               |   Four regions, each a window inside the control's own, which has the
//   +--------+----------------------+   focus, the keys and the scroll bars. Cell editors lie in the data
//   | left   | data                 |   region.
//   | column |                      |
//   +--------+----------------------+
//
// The grid owns no data: it asks its rows while it paints and edits. Every call of a row, a column or a
// client may come back into the grid, remove rows or end it. So whoever makes one holds what it still needs
// and looks anew at counts and windows afterwards.
//
// Stored: its properties (com/persist.h), then the visible and the hidden columns, each list with its u32
// count; a column is its u32 ID and the object.
#pragma once

#include <optional>
#include <vector>

#include "common/controls/property_control.h"
#include "gridworks/accelerators.h"
#include "gridworks/editors/cell_editing.h"
#include "gridworks/grid_events.h"
#include "gridworks/grid_forwarder.h"
#include "gridworks/regions/corner_region.h"
#include "gridworks/regions/data_region.h"
#include "gridworks/regions/header_region.h"
#include "gridworks/regions/left_column_region.h"
#include "gridworks/regions/sizer.h"
#include "gridworks/rows/grid_layout.h"
#include "gridworks/rows/row_set.h"
#include "gridworks/rows/row_store.h"

namespace gridworks {

// An editor that lost the focus tells the grid's window so, sent or posted.
inline constexpr ui::UINT kEditorLeft = ui::WM_USER + 103;
// Posted to itself: rows were added, the scroll bars follow once.
inline constexpr ui::UINT kRowsAdded = ui::WM_USER + 104;

// The place of an entry in its list and its ID are two things: cells count columns by place in the
// visible list, while get_Column and RemoveColumn take the ID.
struct GridColumnEntry {
  int32_t id = 0;  // stays when others are removed
  com::Ref<IGridColumn> column;
};

// Row and column count from 0, the column by its place among the visible ones. A default Cell, -1
// in both, stands for no cell, and the comparison is what tests for it, as in OnFocus.
struct Cell {
  int32_t row = -1;
  int32_t column = -1;
  friend bool operator==(const Cell&, const Cell&) = default;
};

// Holds the values behind most of the properties below. The defaults are those of a new grid, and
// regions and editors read the same struct through settings().
struct GridSettings {
  bool tabStop = true, enabled = true, readOnly = false;
  bool eatTabKey = true, eatEscRet = true, delegateLastRet = false;
  bool autoFillArea = false, gridLines = true, cellTip = true, stateImage = true;
  bool fullRowSelect = false, keepSelAlways = false, activeCellClearsSel = true, showSelAlways = false;
  // While keepFocusCell is off, the active cell is forgotten when the focus leaves, unless an edit
  // is open. While autoStoreCell is off, text left behind by a change of focus is dropped, not
  // stored.
  bool keepFocusCell = false, autoStoreCell = false;
  // PlaceRegions takes a hidden part as 0 wide or high, but its size below is kept for when it is
  // shown again.
  bool headerVisible = true, leftColumnVisible = true;
  bool resizeLeftColumn = true, resizeColumns = true, resizeHeader = true, resizeRows = true;
  // WindowParams gives bs3D a client edge and bsFlat a thin border; neither style is set for other
  // values.
  BorderStyleSettings borderStyle = bs3D;
  AppearanceType appearance = ap3D;
  SelectionModeType selectionMode = smSingleRow;
  LeftColumnTextType leftColumnText = ltAutoNumber;
  CellResizeMode cellResizeMode = crFull;
  // In pixels. The last two also place the data region, whose upper left corner lies at (35, 17)
  // by default.
  int32_t defaultColumnWidth = 100, rowHeight = 17, headerHeight = 17, leftColumnWidth = 35;
  // Read from the system when the settings are made, so a later change of the system colours
  // doesn't reach a grid that exists already.
  uint32_t readOnlyRowColor = ui::GetSysColor(ui::COLOR_GRAYTEXT);
};

// One object is the COM control, its outer window and the owner of all shared state. Regions and
// editors hold only a reference back to it and ask it for settings, columns, rows and the active
// cell. Changes go through its methods, which also repaint and tell the client.
class UltraGrid final
    : public common::PropertyControl<UltraGrid, IUltraGrid, IRefusedCells, IEventCallback, GridEvents> {
 public:
  static constexpr CLSID kClsid = CLSID_UltraGrid;
  // The font has an ID here but no place in GridSettings: the base keeps it and reports a new one
  // through FontChanged.
  static constexpr int32_t kFontProperty = DISPID_IUltraGrid_Font;
  static std::span<const common::ControlProperty<IUltraGrid>> Properties();
  static std::span<const int32_t> StoredProperties();

  HRESULT FinalConstruct();
  void FinalRelease();

  // ---- properties
  HRESULT put_TabStop(VARIANT_BOOL on) override;
  // Like the other getters of this group it reads settings_ and not the window, so it answers
  // before a window exists and after it is gone.
  HRESULT get_TabStop(VARIANT_BOOL* on) override { return Get(settings_.tabStop, on); }
  HRESULT put_Enabled(VARIANT_BOOL on) override;
  HRESULT get_Enabled(VARIANT_BOOL* on) override { return Get(settings_.enabled, on); }
  HRESULT put_ReadOnly(VARIANT_BOOL on) override;
  HRESULT get_ReadOnly(VARIANT_BOOL* on) override { return Get(settings_.readOnly, on); }
  HRESULT get_ReadOnlyRowColor(uint32_t* color) override { return Get(settings_.readOnlyRowColor, color); }
  HRESULT put_ReadOnlyRowColor(uint32_t color) override;
  HRESULT get_GridLines(VARIANT_BOOL* on) override { return Get(settings_.gridLines, on); }
  HRESULT put_GridLines(VARIANT_BOOL on) override;
  HRESULT get_CellTip(VARIANT_BOOL* on) override { return Get(settings_.cellTip, on); }
  HRESULT put_CellTip(VARIANT_BOOL on) override;
  HRESULT get_BorderStyle(BorderStyleSettings* style) override { return Get(settings_.borderStyle, style); }
  HRESULT put_BorderStyle(BorderStyleSettings style) override;
  HRESULT get_EatTabKey(VARIANT_BOOL* on) override { return Get(settings_.eatTabKey, on); }
  HRESULT put_EatTabKey(VARIANT_BOOL on) override;
  HRESULT get_AutoFillArea(VARIANT_BOOL* on) override { return Get(settings_.autoFillArea, on); }
  HRESULT put_AutoFillArea(VARIANT_BOOL on) override;
  HRESULT get_StateImage(VARIANT_BOOL* on) override { return Get(settings_.stateImage, on); }
  HRESULT put_StateImage(VARIANT_BOOL on) override;
  HRESULT get_EatEscRet(VARIANT_BOOL* on) override { return Get(settings_.eatEscRet, on); }
  HRESULT put_EatEscRet(VARIANT_BOOL on) override;
  HRESULT get_DelegateLastRet(VARIANT_BOOL* on) override { return Get(settings_.delegateLastRet, on); }
  HRESULT put_DelegateLastRet(VARIANT_BOOL on) override;
  HRESULT get_SelectionMode(SelectionModeType* mode) override { return Get(settings_.selectionMode, mode); }
  HRESULT put_SelectionMode(SelectionModeType mode) override;
  HRESULT get_FullRowSelect(VARIANT_BOOL* on) override { return Get(settings_.fullRowSelect, on); }
  HRESULT put_FullRowSelect(VARIANT_BOOL on) override;
  HRESULT get_KeepSelAlways(VARIANT_BOOL* on) override { return Get(settings_.keepSelAlways, on); }
  HRESULT put_KeepSelAlways(VARIANT_BOOL on) override;
  HRESULT get_ActiveCellClearsSel(VARIANT_BOOL* on) override {
    return Get(settings_.activeCellClearsSel, on);
  }
  HRESULT put_ActiveCellClearsSel(VARIANT_BOOL on) override;
  HRESULT get_ShowSelAlways(VARIANT_BOOL* on) override { return Get(settings_.showSelAlways, on); }
  HRESULT put_ShowSelAlways(VARIANT_BOOL on) override;
  HRESULT get_KeepFocusCell(VARIANT_BOOL* on) override { return Get(settings_.keepFocusCell, on); }
  HRESULT put_KeepFocusCell(VARIANT_BOOL on) override;
  HRESULT get_AutoStoreCell(VARIANT_BOOL* on) override { return Get(settings_.autoStoreCell, on); }
  HRESULT put_AutoStoreCell(VARIANT_BOOL on) override;
  HRESULT get_HeaderVisible(VARIANT_BOOL* on) override { return Get(settings_.headerVisible, on); }
  HRESULT put_HeaderVisible(VARIANT_BOOL on) override;
  HRESULT get_LeftColumnVisible(VARIANT_BOOL* on) override { return Get(settings_.leftColumnVisible, on); }
  HRESULT put_LeftColumnVisible(VARIANT_BOOL on) override;
  HRESULT get_HeaderHeight(int32_t* height) override { return Get(settings_.headerHeight, height); }
  HRESULT put_HeaderHeight(int32_t height) override;
  HRESULT get_LeftColumnWidth(int32_t* width) override { return Get(settings_.leftColumnWidth, width); }
  HRESULT put_LeftColumnWidth(int32_t width) override;
  HRESULT get_DefaultColumnWidth(int32_t* width) override { return Get(settings_.defaultColumnWidth, width); }
  HRESULT put_DefaultColumnWidth(int32_t width) override;
  HRESULT get_LeftColumnText(LeftColumnTextType* text) override {
    return Get(settings_.leftColumnText, text);
  }
  HRESULT put_LeftColumnText(LeftColumnTextType text) override;
  HRESULT get_RowHeight(int32_t* height) override { return Get(settings_.rowHeight, height); }
  HRESULT put_RowHeight(int32_t height) override;
  HRESULT get_ResizeLeftColumn(VARIANT_BOOL* on) override { return Get(settings_.resizeLeftColumn, on); }
  HRESULT put_ResizeLeftColumn(VARIANT_BOOL on) override;
  HRESULT get_ResizeColumns(VARIANT_BOOL* on) override { return Get(settings_.resizeColumns, on); }
  HRESULT put_ResizeColumns(VARIANT_BOOL on) override;
  HRESULT get_ResizeHeader(VARIANT_BOOL* on) override { return Get(settings_.resizeHeader, on); }
  HRESULT put_ResizeHeader(VARIANT_BOOL on) override;
  HRESULT get_ResizeRows(VARIANT_BOOL* on) override { return Get(settings_.resizeRows, on); }
  HRESULT put_ResizeRows(VARIANT_BOOL on) override;
  HRESULT get_Appearance(AppearanceType* appearance) override {
    return Get(settings_.appearance, appearance);
  }
  HRESULT put_Appearance(AppearanceType appearance) override;
  HRESULT get_CellResizeMode(CellResizeMode* mode) override { return Get(settings_.cellResizeMode, mode); }
  HRESULT put_CellResizeMode(CellResizeMode mode) override;

  // ---- rows and columns
  HRESULT get_RowCount(int32_t* count) override;
  HRESULT get_Row(int32_t index, IGridRow** row) override;
  HRESULT get_Index(IGridRow* row, int32_t* index) override;
  HRESULT get_ReadOnlyRow(int32_t row, VARIANT_BOOL* readOnly) override;
  HRESULT put_ReadOnlyRow(int32_t row, VARIANT_BOOL readOnly) override;
  HRESULT get_ReadOnlyRowsIndex(VARIANT* rows) override;
  HRESULT MoveRow(int32_t row, int32_t offset, VARIANT_BOOL refresh) override;
  HRESULT RemoveSelectedRows() override;
  HRESULT RemoveRow(int32_t index, VARIANT_BOOL refresh) override;
  HRESULT InsertRow(int32_t index, IGridRow* row) override;
  HRESULT Clear() override;
  HRESULT put_VMRowCount(int32_t count) override;
  // Kept by the row store and not in settings_, because it decides how rows are held.
  HRESULT get_VirtualMode(VARIANT_BOOL* on) override { return Get(rows_.Virtual(), on); }
  HRESULT put_VirtualMode(VARIANT_BOOL on) override;
  HRESULT get_CachedRowsIndex(VARIANT* rows) override;
  HRESULT get_Column(int32_t id, IGridColumn** column) override;
  HRESULT get_ColumnCount(int32_t* count) override;
  HRESULT AppendColumn(IGridColumn* column, VARIANT_BOOL visible) override;
  HRESULT RemoveColumn(int32_t id) override;
  HRESULT RemoveAllColumns() override;

  // ---- view
  HRESULT Refresh() override;
  HRESULT RefreshEx(int32_t regions, int32_t left, int32_t top, int32_t right, int32_t bottom) override;
  HRESULT GetTopLeftCell(int32_t* row, int32_t* column) override;
  HRESULT SetTopLeftCell(int32_t row, int32_t column) override;
  HRESULT EnsureVisible(int32_t row, int32_t column) override;
  HRESULT GetCellFromPos(int32_t x, int32_t y, CtlRegionFlags* region, int32_t* row,
                         int32_t* column) override;
  HRESULT get_RegionHwnd(CtlRegionFlags region, int32_t* window) override;
  HRESULT GetTextExtent(BSTR text, int32_t* width, int32_t* height) override;

  // ---- active cell, selection, editing
  HRESULT get_ActiveRow(int32_t* row) override { return Get(active_.row, row); }
  HRESULT put_ActiveRow(int32_t row) override;
  HRESULT get_ActiveColumn(int32_t* column) override { return Get(active_.column, column); }
  HRESULT put_ActiveColumn(int32_t column) override;
  HRESULT GetActiveCell(int32_t* row, int32_t* column) override;
  HRESULT SetActiveCell(int32_t row, int32_t column, VARIANT_BOOL ensureVisible) override;
  HRESULT get_SelectedRowsIndex(VARIANT* rows) override;
  HRESULT get_SelectedRowCount(int32_t* count) override { return Get(selected_.Count(), count); }
  HRESULT SelectRow(int32_t row, VARIANT_BOOL select) override;
  HRESULT RowSelected(int32_t row, VARIANT_BOOL* selected) override;
  HRESULT ClearRowSelection() override;
  HRESULT StartEdit() override;
  HRESULT StopEdit(VARIANT_BOOL store, VARIANT_BOOL resumeOnError, VARIANT_BOOL* success) override;
  HRESULT IsBeingEdited(VARIANT_BOOL* edited) override { return Get(editing_.Active(), edited); }

  // Whatever isn't VARIANT_FALSE turns it on, so a caller who passes 1 instead of VARIANT_TRUE,
  // which is -1, is understood too. An edit looks at the value when it ends, so a change also
  // counts for one that is open.
  HRESULT put_KeepRefusedCells(VARIANT_BOOL keep) override {
    keepsRefused_ = keep != VARIANT_FALSE;
    return S_OK;
  }

  // ---- clients
  HRESULT AddKeyAccelerator(int32_t id, int32_t key, int32_t modifiers) override;
  HRESULT AddPointerAccelerator(int32_t id, ButtonCodeType button, PointerOperationType operation,
                                int32_t modifiers, int32_t regions) override;
  // Answers S_OK whether or not the ID was known, so a client may remove without keeping track.
  // The pointer version does the same.
  HRESULT RemoveKeyAccelerator(int32_t id) override {
    keys_.Remove(id);
    return S_OK;
  }
  HRESULT RemovePointerAccelerator(int32_t id) override {
    pointers_.Remove(id);
    return S_OK;
  }
  HRESULT DoDragDrop(IDataObject* data, int32_t allowed, ButtonCodeType button, int32_t modifiers,
                     int32_t* effect) override;
  HRESULT Connect(IUltraGridEvents* client) override;
  // Makes room for another client, since Connect doesn't replace one that is there. Calling it
  // again does nothing and succeeds.
  HRESULT Disconnect() override {
    client_.Reset();
    return S_OK;
  }

  // ---- hosting and storing
  HRESULT TranslateAccelerator(const ui::Msg* msg) override;
  HRESULT GetControlInfo(uint32_t* info) override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

  // ---- for regions and editors
  const GridSettings& settings() const { return settings_; }
  // The visible columns only, in the order in which cells count them. A client's call may remove
  // some, so no iterator or reference into the list may be held over one; copy the com::Ref
  // instead.
  const std::vector<GridColumnEntry>& columns() const { return visible_; }
  RowStore& rows() { return rows_; }
  const RowSet& selected() const { return selected_; }
  const RowSet& readOnlyRows() const { return readOnly_; }
  // A copy, which doesn't follow when the active cell moves. It may be Cell{}, so test it before
  // using it as an index.
  Cell active() const { return active_; }
  // Also true while the focus is in a region or an editor, not just in the grid's own window.
  bool focused() const { return focused_; }
  bool keepsRefused() const { return keepsRefused_; }
  CellEditing& editing() { return editing_; }
  DataRegion& data() { return data_; }
  Sizer& sizer() { return sizer_; }
  using PropertyControl::font;
  int32_t ColumnWidth(IGridColumn* column) const;
  // Worked out for the moment and returned by value. Ask for a new one after scrolling, resizing
  // or a call to the client, as the old one keeps describing the former state.
  GridLayout Layout() const;
  void FetchVisibleRows();

  // Moves the active cell as far as the rules and the client allow; `event` is what made it move.
  HRESULT ChangeActiveCell(IUltraGridUIEvent* event, Cell to, bool ensureVisible);
  // Row -1: all.
  HRESULT ChangeSelection(int32_t row, bool select, bool fire);
  // A range that replaces another one, told as one change.
  void ChangeRange(RowSet::Run former, RowSet::Run range);
  // Only empties the set: it repaints nothing, and the caller sees to that. Where the client
  // should hear of it, ChangeSelection with row -1 is the way.
  void ForgetSelection() { selected_.Clear(); }  // untold
  // Takes a screen point and passes it on to the client relative to the grid's own window.
  bool Accelerates(const PointerAccelerator& used, ui::Point screen);
  // Tells whether the client has asked for drags with this button in this region. The regions of
  // an accelerator are a mask, so one shared bit is enough.
  bool WantsDrags(ButtonCodeType button, CtlRegionFlags region) const;

  // Flags may be joined, as in crHeader | crData; regions not named keep their picture.
  void Repaint(int32_t regions);  // CtlRegionFlags
  void RepaintRow(int32_t row);
  // The client is told in every case, but the left column is repainted only while state images are
  // on.
  void RowStateChanged(int32_t row, GridRowState state);
  void UpdateScrollBars();
  // Takes the window that gets the focus. Calling it for a move inside the grid or a second time
  // for the same leaving has no effect.
  void FocusLeft(ui::HWND winner);
  // Needed because WM_SETFOCUS goes to the editor's window alone, so the grid's own window
  // wouldn't know that the focus has come in.
  void EditorEntered();
  // Sends a key that ends the edit on to the grid's own window, which takes the focus.
  void TakeKeyFromEditor(ui::UINT message, ui::WPARAM key, ui::LPARAM lParam);

 private:
  // Only repaints; the row and header heights stay as they were set, whatever the size of the new
  // font.
  void FontChanged() override { Repaint(crHeader | crLeftColumn | crUpperLeftCorner | crData); }
  HRESULT SetFlag(int32_t property, bool* member, VARIANT_BOOL value);
  template <class Effect>
  HRESULT SetFlag(int32_t property, bool* member, VARIANT_BOOL value, Effect effect);

  // Gets the messages of the outer window alone, as regions and editors have windows of their own.
  // Messages it doesn't finish itself go on to Next.
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  // Looks at the settings at the moment it is called, so values set before the window exists go
  // into its creation.
  ui::CreateParams WindowParams() const override;
  // Does nothing without a window, so callers needn't ask first. It also repaints the regions,
  // renews the scroll bars and moves an open editor.
  void PlaceRegions();

  // Asks the store each time, because the count may change with every call to the client. With 5
  // rows, 0 to 4 pass and -1 and 5 don't.
  bool IsRow(int32_t row) const { return row >= 0 && row < rows_.Count(); }
  // Tests a place in visible_, not a column ID. std::ssize keeps the comparison signed.
  bool IsColumn(int32_t column) const { return column >= 0 && column < std::ssize(visible_); }
  // False for Cell{} and also for a half-set cell such as {3, -1}, so it can guard every use of a
  // cell as an index.
  bool IsCell(Cell cell) const { return IsRow(cell.row) && IsColumn(cell.column); }
  bool AtLastCell() const;
  Cell Chosen(IUltraGridUIEvent* event, Cell wanted);
  void RepaintMove(Cell from, Cell to);

  // Gives back the list as well, since an iterator alone doesn't tell whether it belongs to
  // visible_ or hidden_, and erasing or comparing with the end needs the right one. It holds only
  // until that list changes.
  std::vector<GridColumnEntry>::iterator FindColumn(int32_t id, std::vector<GridColumnEntry>** list);
  void ScrollTo(int32_t row, int32_t column);
  // The bar is SB_VERT or SB_HORZ, and the code is the low word of the scroll message. The thumb
  // position in the high word isn't handed over, as it has only 16 bits.
  void OnScroll(int bar, ui::UINT code);
  // Signed, in the units of WM_MOUSEWHEEL: 120 for a notch away from the user, -120 for one
  // towards him.
  void OnWheel(int distance);

  // The message may be null: WM_GETDLGCODE is also sent to ask in general and not about one key.
  ui::LRESULT DialogCode(const ui::Msg* msg) const;
  bool LeadsOnByTab(const ui::Msg& msg);
  bool WantsKey(const ui::Msg& msg) const;
  // True means the key is used up, and OnMessage then keeps it from the default handling.
  bool OnKey(ui::UINT message, ui::WPARAM key, ui::LPARAM lParam);
  bool OnKeyAtRefused(ui::UINT message, ui::WPARAM key);
  bool IsInRefusedText() const;
  void MoveByKey(ui::UINT key, int32_t modifiers);
  bool EditActiveCell(TypedKey typed);
  ui::Point MenuPoint() const;
  // Reached from WM_SETFOCUS and from EditorEntered; focused_ sees to it that only the first of
  // several calls counts as entering.
  void OnFocus();
  void OnEditorLeft();

  GridSettings settings_;
  // The order of visible_ gives the column numbers that cells use, so adding or removing there
  // shifts the numbers behind it. Columns in hidden_ have no number, only their ID.
  std::vector<GridColumnEntry> visible_, hidden_;
  RowStore rows_;
  // Kept here and not in the row objects, so a row need not be loaded to know whether it is
  // selected or read-only.
  RowSet selected_, readOnly_;
  // Not proof that the cell exists, as rows and columns can go; MenuPoint, for one, asks IsCell
  // first.
  Cell active_;
  // With firstColumn_ this is the scroll position, counted in rows and columns and not in pixels.
  // It is also where the focus enters a grid without an active cell.
  int32_t topRow_ = 0;
  int32_t firstColumn_ = 0;
  bool focused_ = false;  // the focus is in the control's window or in one inside it
  // Set while a kRowsAdded is on its way, so a thousand rows added in a row cost one update of the
  // scroll bars. WM_CREATE clears it, because a message posted to a former window never arrives.
  bool rowsAdded_ = false;
  // Handed to editing_.Stop when an edit ends by a key or by a loss of focus. It decides whether a
  // cell whose text was refused stays open.
  bool keepsRefused_ = false;
  bool callsBack_ = false;  // the client, who has just heard of a refused cell elsewhere
  bool keyTaken_ = false;   // the last one, by the client
  // When a character came that nothing begins with here, until a key leads on.
  std::optional<int64_t> textRefusedAt_;
  AcceleratorTable<KeyAccelerator> keys_;
  AcceleratorTable<PointerAccelerator> pointers_;
  // What the rows know of the grid. FinalRelease clears its owner, so a row or client that holds
  // the forwarder longer doesn't reach a grid that is gone.
  com::Ref<GridForwarder> forwarder_;

  // These members get the grid while it is still being built, so their constructors may keep the
  // reference but not yet call through it. They stand after the state above because members are
  // built in this order and destroyed in reverse: settings and rows are there for as long as the
  // regions and editors are.
  DataRegion data_{*this};
  HeaderRegion header_{*this};
  LeftColumnRegion left_{*this};
  CornerRegion corner_{*this};
  CellEditing editing_{*this};
  Sizer sizer_{*this};
};

}  // namespace gridworks
