// What rows know of their grid. The grid itself goes when its owner lets it go; rows that keep this object
// longer than that get E_FAIL.
#pragma once

#include "com/object.h"
#include "idl/gridworks.h"

namespace gridworks {

// Gives rows an IUltraGrid that reaches the real grid without keeping it alive. Each interface
// method is a single call that gives Pass the matching member pointer and the arguments as they
// came; Pass looks at grid_, holds the grid for the length of the call and returns the grid's own
// result. grid_ is the only state, and SetOwner has to fill it before a call can get through. A
// method added to IUltraGrid needs its counterpart here. This is a COM object of its own, so its
// pointer never equals the grid's.
class GridForwarder final : public com::Object<GridForwarder, IUltraGrid> {
 public:
  // Nothing else here changes grid_, so all the forwarding methods follow the pointer given last.
  // Whoever calls this must go on holding the grid by other means.
  void SetOwner(IUltraGrid* grid) { grid_.Set(grid); }

  // Late-bound calls go to the grid's own Invoke too, so a script that holds this object uses the
  // same member numbers and gets the same results as one that holds the grid. Nothing is
  // dispatched to the methods of this class.
  HRESULT Invoke(int32_t member, uint16_t flags, DISPPARAMS* arguments, VARIANT* result) override {
    return Pass(&IUltraGrid::Invoke, member, flags, arguments, result);
  }
  HRESULT get_Window(int32_t* Window) override { return Pass(&IUltraGrid::get_Window, Window); }
  // The value goes on unnormalised. UltraGrid compares it with VARIANT_FALSE, so 1 switches on
  // just as VARIANT_TRUE (-1) does.
  HRESULT put_TabStop(VARIANT_BOOL TabStop) override { return Pass(&IUltraGrid::put_TabStop, TabStop); }
  HRESULT get_TabStop(VARIANT_BOOL* TabStop) override { return Pass(&IUltraGrid::get_TabStop, TabStop); }
  HRESULT put_Enabled(VARIANT_BOOL Enabled) override { return Pass(&IUltraGrid::put_Enabled, Enabled); }
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override { return Pass(&IUltraGrid::get_Enabled, Enabled); }
  // put and putref stay two separate calls, so the grid still learns which kind of assignment the
  // client made.
  HRESULT put_Font(IFontDisp* Font) override { return Pass(&IUltraGrid::put_Font, Font); }
  HRESULT putref_Font(IFontDisp* Font) override { return Pass(&IUltraGrid::putref_Font, Font); }
  // A font that comes back carries a reference that the caller has to release, as COM asks of out
  // parameters. Nothing is added or released on the way through.
  HRESULT get_Font(IFontDisp** Font) override { return Pass(&IUltraGrid::get_Font, Font); }
  HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) override { return Pass(&IUltraGrid::put_ReadOnly, ReadOnly); }
  HRESULT get_ReadOnly(VARIANT_BOOL* ReadOnly) override { return Pass(&IUltraGrid::get_ReadOnly, ReadOnly); }
  HRESULT get_ReadOnlyRowColor(uint32_t* ReadOnlyRowColor) override {
    return Pass(&IUltraGrid::get_ReadOnlyRowColor, ReadOnlyRowColor);
  }
  HRESULT put_ReadOnlyRowColor(uint32_t ReadOnlyRowColor) override {
    return Pass(&IUltraGrid::put_ReadOnlyRowColor, ReadOnlyRowColor);
  }
  HRESULT get_GridLines(VARIANT_BOOL* GridLines) override {
    return Pass(&IUltraGrid::get_GridLines, GridLines);
  }
  // Success codes come back unchanged as well: UltraGrid answers S_FALSE when the switch already
  // has this value, so a caller should test with SUCCEEDED and not compare with S_OK.
  HRESULT put_GridLines(VARIANT_BOOL GridLines) override {
    return Pass(&IUltraGrid::put_GridLines, GridLines);
  }
  HRESULT get_CellTip(VARIANT_BOOL* CellTip) override { return Pass(&IUltraGrid::get_CellTip, CellTip); }
  HRESULT put_CellTip(VARIANT_BOOL CellTip) override { return Pass(&IUltraGrid::put_CellTip, CellTip); }
  HRESULT get_BorderStyle(BorderStyleSettings* BorderStyle) override {
    return Pass(&IUltraGrid::get_BorderStyle, BorderStyle);
  }
  // Unlike most switches, the grid's enumerated choices answer S_OK when the value is already set.
  HRESULT put_BorderStyle(BorderStyleSettings BorderStyle) override {
    return Pass(&IUltraGrid::put_BorderStyle, BorderStyle);
  }
  HRESULT get_EatTabKey(VARIANT_BOOL* EatTabKey) override {
    return Pass(&IUltraGrid::get_EatTabKey, EatTabKey);
  }
  HRESULT put_EatTabKey(VARIANT_BOOL EatTabKey) override {
    return Pass(&IUltraGrid::put_EatTabKey, EatTabKey);
  }
  HRESULT get_AutoFillArea(VARIANT_BOOL* AutoFillArea) override {
    return Pass(&IUltraGrid::get_AutoFillArea, AutoFillArea);
  }
  HRESULT put_AutoFillArea(VARIANT_BOOL AutoFillArea) override {
    return Pass(&IUltraGrid::put_AutoFillArea, AutoFillArea);
  }
  HRESULT get_StateImage(VARIANT_BOOL* StateImage) override {
    return Pass(&IUltraGrid::get_StateImage, StateImage);
  }
  HRESULT put_StateImage(VARIANT_BOOL StateImage) override {
    return Pass(&IUltraGrid::put_StateImage, StateImage);
  }
  HRESULT get_EatEscRet(VARIANT_BOOL* EatEscRet) override {
    return Pass(&IUltraGrid::get_EatEscRet, EatEscRet);
  }
  HRESULT put_EatEscRet(VARIANT_BOOL EatEscRet) override {
    return Pass(&IUltraGrid::put_EatEscRet, EatEscRet);
  }
  HRESULT get_DelegateLastRet(VARIANT_BOOL* DelegateLastRet) override {
    return Pass(&IUltraGrid::get_DelegateLastRet, DelegateLastRet);
  }
  HRESULT put_DelegateLastRet(VARIANT_BOOL DelegateLastRet) override {
    return Pass(&IUltraGrid::put_DelegateLastRet, DelegateLastRet);
  }
  HRESULT get_SelectionMode(SelectionModeType* SelectionMode) override {
    return Pass(&IUltraGrid::get_SelectionMode, SelectionMode);
  }
  HRESULT put_SelectionMode(SelectionModeType SelectionMode) override {
    return Pass(&IUltraGrid::put_SelectionMode, SelectionMode);
  }
  HRESULT get_FullRowSelect(VARIANT_BOOL* FullRowSelect) override {
    return Pass(&IUltraGrid::get_FullRowSelect, FullRowSelect);
  }
  HRESULT put_FullRowSelect(VARIANT_BOOL FullRowSelect) override {
    return Pass(&IUltraGrid::put_FullRowSelect, FullRowSelect);
  }
  HRESULT get_KeepSelAlways(VARIANT_BOOL* KeepSelAlways) override {
    return Pass(&IUltraGrid::get_KeepSelAlways, KeepSelAlways);
  }
  HRESULT put_KeepSelAlways(VARIANT_BOOL KeepSelAlways) override {
    return Pass(&IUltraGrid::put_KeepSelAlways, KeepSelAlways);
  }
  HRESULT get_ActiveCellClearsSel(VARIANT_BOOL* ActiveCellClearsSel) override {
    return Pass(&IUltraGrid::get_ActiveCellClearsSel, ActiveCellClearsSel);
  }
  HRESULT put_ActiveCellClearsSel(VARIANT_BOOL ActiveCellClearsSel) override {
    return Pass(&IUltraGrid::put_ActiveCellClearsSel, ActiveCellClearsSel);
  }
  HRESULT get_ShowSelAlways(VARIANT_BOOL* ShowSelAlways) override {
    return Pass(&IUltraGrid::get_ShowSelAlways, ShowSelAlways);
  }
  HRESULT put_ShowSelAlways(VARIANT_BOOL ShowSelAlways) override {
    return Pass(&IUltraGrid::put_ShowSelAlways, ShowSelAlways);
  }
  HRESULT get_KeepFocusCell(VARIANT_BOOL* KeepFocusCell) override {
    return Pass(&IUltraGrid::get_KeepFocusCell, KeepFocusCell);
  }
  HRESULT put_KeepFocusCell(VARIANT_BOOL KeepFocusCell) override {
    return Pass(&IUltraGrid::put_KeepFocusCell, KeepFocusCell);
  }
  HRESULT get_AutoStoreCell(VARIANT_BOOL* AutoStoreCell) override {
    return Pass(&IUltraGrid::get_AutoStoreCell, AutoStoreCell);
  }
  HRESULT put_AutoStoreCell(VARIANT_BOOL AutoStoreCell) override {
    return Pass(&IUltraGrid::put_AutoStoreCell, AutoStoreCell);
  }
  HRESULT get_RowCount(int32_t* RowCount) override { return Pass(&IUltraGrid::get_RowCount, RowCount); }
  // E_FAIL has two meanings here: the grid is gone, or the grid is not virtual and holds no row
  // object at this index. An index outside the table gives E_INVALIDARG instead.
  HRESULT get_Row(int32_t Index, IGridRow** Row) override { return Pass(&IUltraGrid::get_Row, Index, Row); }
  // The grid searches for this very row object, so the pointer must go on as it is and not be
  // wrapped.
  HRESULT get_Index(IGridRow* Row, int32_t* Index) override {
    return Pass(&IUltraGrid::get_Index, Row, Index);
  }
  // With nothing selected UltraGrid returns S_FALSE and an empty VARIANT, so look at the type
  // before reading an array from it. A filled VARIANT belongs to the caller, who clears it.
  HRESULT get_SelectedRowsIndex(VARIANT* SelectedRowsIndex) override {
    return Pass(&IUltraGrid::get_SelectedRowsIndex, SelectedRowsIndex);
  }
  HRESULT get_SelectedRowCount(int32_t* SelectedRowCount) override {
    return Pass(&IUltraGrid::get_SelectedRowCount, SelectedRowCount);
  }
  HRESULT get_ReadOnlyRow(int32_t Row, VARIANT_BOOL* ReadOnlyRow) override {
    return Pass(&IUltraGrid::get_ReadOnlyRow, Row, ReadOnlyRow);
  }
  // Row and flag go on unchecked. The grid does the comparison with its row count, and repaints
  // only if the row's state really changes.
  HRESULT put_ReadOnlyRow(int32_t Row, VARIANT_BOOL ReadOnlyRow) override {
    return Pass(&IUltraGrid::put_ReadOnlyRow, Row, ReadOnlyRow);
  }
  HRESULT get_ReadOnlyRowsIndex(VARIANT* ReadOnlyRowsIndex) override {
    return Pass(&IUltraGrid::get_ReadOnlyRowsIndex, ReadOnlyRowsIndex);
  }
  // Offset is a distance and not a target: Row 3 with Offset -2 ends at row 1. An Offset of 0 is
  // refused with E_INVALIDARG, and a virtual grid answers E_FAIL.
  HRESULT MoveRow(int32_t Row, int32_t Offset, VARIANT_BOOL RefreshDisplay) override {
    return Pass(&IUltraGrid::MoveRow, Row, Offset, RefreshDisplay);
  }
  HRESULT SelectRow(int32_t Row, VARIANT_BOOL Select) override {
    return Pass(&IUltraGrid::SelectRow, Row, Select);
  }
  HRESULT RowSelected(int32_t Row, VARIANT_BOOL* IsSelected) override {
    return Pass(&IUltraGrid::RowSelected, Row, IsSelected);
  }
  // Gives S_FALSE when no row is selected. A client that refuses single rows does not make the
  // whole call fail.
  HRESULT RemoveSelectedRows() override { return Pass(&IUltraGrid::RemoveSelectedRows); }
  HRESULT ClearRowSelection() override { return Pass(&IUltraGrid::ClearRowSelection); }
  // The grid asks its client before it removes the row and tells it afterwards. Client code can
  // therefore run, and even drop the grid, before this returns; the reference held in Pass covers
  // that.
  HRESULT RemoveRow(int32_t Index, VARIANT_BOOL RefreshDisplay) override {
    return Pass(&IUltraGrid::RemoveRow, Index, RefreshDisplay);
  }
  // A negative Index appends. A virtual grid has no rows to insert and answers E_FAIL, the same
  // code as for a grid that is gone.
  HRESULT InsertRow(int32_t Index, IGridRow* Row) override {
    return Pass(&IUltraGrid::InsertRow, Index, Row);
  }
  HRESULT Clear() override { return Pass(&IUltraGrid::Clear); }
  HRESULT Refresh() override { return Pass(&IUltraGrid::Refresh); }
  HRESULT RefreshEx(int32_t RegionFlags, int32_t Left, int32_t Top, int32_t Right, int32_t Bottom) override {
    return Pass(&IUltraGrid::RefreshEx, RegionFlags, Left, Top, Right, Bottom);
  }
  // Makes sense only after put_VirtualMode has switched virtual mode on; before that the grid
  // answers E_FAIL.
  HRESULT put_VMRowCount(int32_t VMRowCount) override {
    return Pass(&IUltraGrid::put_VMRowCount, VMRowCount);
  }
  HRESULT get_VirtualMode(VARIANT_BOOL* VirtualMode) override {
    return Pass(&IUltraGrid::get_VirtualMode, VirtualMode);
  }
  // S_FALSE means that the container refused the change, so the mode is still the old one.
  HRESULT put_VirtualMode(VARIANT_BOOL VirtualMode) override {
    return Pass(&IUltraGrid::put_VirtualMode, VirtualMode);
  }
  // ID is the number stored with the column and not its position on screen. Hidden columns are
  // found too, and an unknown ID gives E_INVALIDARG.
  HRESULT get_Column(int32_t ID, IGridColumn** Column) override {
    return Pass(&IUltraGrid::get_Column, ID, Column);
  }
  HRESULT get_ColumnCount(int32_t* ColumnCount) override {
    return Pass(&IUltraGrid::get_ColumnCount, ColumnCount);
  }
  // Appending also clears the grid's rows, so columns have to be set up before the rows are filled
  // in.
  HRESULT AppendColumn(IGridColumn* Column, VARIANT_BOOL IsVisible) override {
    return Pass(&IUltraGrid::AppendColumn, Column, IsVisible);
  }
  HRESULT RemoveColumn(int32_t ID) override { return Pass(&IUltraGrid::RemoveColumn, ID); }
  HRESULT RemoveAllColumns() override { return Pass(&IUltraGrid::RemoveAllColumns); }
  HRESULT get_HeaderVisible(VARIANT_BOOL* HeaderVisible) override {
    return Pass(&IUltraGrid::get_HeaderVisible, HeaderVisible);
  }
  HRESULT put_HeaderVisible(VARIANT_BOOL HeaderVisible) override {
    return Pass(&IUltraGrid::put_HeaderVisible, HeaderVisible);
  }
  HRESULT get_LeftColumnVisible(VARIANT_BOOL* LeftColumnVisible) override {
    return Pass(&IUltraGrid::get_LeftColumnVisible, LeftColumnVisible);
  }
  HRESULT put_LeftColumnVisible(VARIANT_BOOL LeftColumnVisible) override {
    return Pass(&IUltraGrid::put_LeftColumnVisible, LeftColumnVisible);
  }
  HRESULT get_HeaderHeight(int32_t* HeaderHeight) override {
    return Pass(&IUltraGrid::get_HeaderHeight, HeaderHeight);
  }
  // Too small a height is refused by the grid with E_INVALIDARG and the old one stays. Row height
  // and left column width share that lower limit.
  HRESULT put_HeaderHeight(int32_t HeaderHeight) override {
    return Pass(&IUltraGrid::put_HeaderHeight, HeaderHeight);
  }
  HRESULT get_LeftColumnWidth(int32_t* LeftColumnWidth) override {
    return Pass(&IUltraGrid::get_LeftColumnWidth, LeftColumnWidth);
  }
  HRESULT put_LeftColumnWidth(int32_t LeftColumnWidth) override {
    return Pass(&IUltraGrid::put_LeftColumnWidth, LeftColumnWidth);
  }
  HRESULT get_DefaultColumnWidth(int32_t* DefaultColumnWidth) override {
    return Pass(&IUltraGrid::get_DefaultColumnWidth, DefaultColumnWidth);
  }
  // Here zero is accepted and only a negative width is refused.
  HRESULT put_DefaultColumnWidth(int32_t DefaultColumnWidth) override {
    return Pass(&IUltraGrid::put_DefaultColumnWidth, DefaultColumnWidth);
  }
  HRESULT get_LeftColumnText(LeftColumnTextType* LeftColumnText) override {
    return Pass(&IUltraGrid::get_LeftColumnText, LeftColumnText);
  }
  HRESULT put_LeftColumnText(LeftColumnTextType LeftColumnText) override {
    return Pass(&IUltraGrid::put_LeftColumnText, LeftColumnText);
  }
  HRESULT get_ActiveRow(int32_t* ActiveRow) override { return Pass(&IUltraGrid::get_ActiveRow, ActiveRow); }
  HRESULT put_ActiveRow(int32_t ActiveRow) override { return Pass(&IUltraGrid::put_ActiveRow, ActiveRow); }
  HRESULT get_ActiveColumn(int32_t* ActiveColumn) override {
    return Pass(&IUltraGrid::get_ActiveColumn, ActiveColumn);
  }
  HRESULT put_ActiveColumn(int32_t ActiveColumn) override {
    return Pass(&IUltraGrid::put_ActiveColumn, ActiveColumn);
  }
  HRESULT get_RowHeight(int32_t* RowHeight) override { return Pass(&IUltraGrid::get_RowHeight, RowHeight); }
  HRESULT put_RowHeight(int32_t RowHeight) override { return Pass(&IUltraGrid::put_RowHeight, RowHeight); }
  // Row and Column have the same type, so the compiler would not notice if they were swapped. Keep
  // the order of the interface, here and in the other cell methods.
  HRESULT GetActiveCell(int32_t* Row, int32_t* Column) override {
    return Pass(&IUltraGrid::GetActiveCell, Row, Column);
  }
  // The parameter EnsureVisible hides the method of that name inside this body. That does no harm,
  // as the member pointers are written with IUltraGrid:: in front.
  HRESULT SetActiveCell(int32_t Row, int32_t Column, VARIANT_BOOL EnsureVisible) override {
    return Pass(&IUltraGrid::SetActiveCell, Row, Column, EnsureVisible);
  }
  HRESULT GetTopLeftCell(int32_t* Row, int32_t* Column) override {
    return Pass(&IUltraGrid::GetTopLeftCell, Row, Column);
  }
  HRESULT SetTopLeftCell(int32_t Row, int32_t Column) override {
    return Pass(&IUltraGrid::SetTopLeftCell, Row, Column);
  }
  HRESULT EnsureVisible(int32_t Row, int32_t Column) override {
    return Pass(&IUltraGrid::EnsureVisible, Row, Column);
  }
  // Three results come back through pointers, and the grid writes straight into the caller's
  // variables because Pass copies only the pointers.
  HRESULT GetCellFromPos(int32_t X, int32_t Y, CtlRegionFlags* Region, int32_t* Row,
                         int32_t* Column) override {
    return Pass(&IUltraGrid::GetCellFromPos, X, Y, Region, Row, Column);
  }
  HRESULT get_RegionHwnd(CtlRegionFlags Region, int32_t* RegionHwnd) override {
    return Pass(&IUltraGrid::get_RegionHwnd, Region, RegionHwnd);
  }
  HRESULT get_ResizeLeftColumn(VARIANT_BOOL* ResizeLeftColumn) override {
    return Pass(&IUltraGrid::get_ResizeLeftColumn, ResizeLeftColumn);
  }
  HRESULT put_ResizeLeftColumn(VARIANT_BOOL ResizeLeftColumn) override {
    return Pass(&IUltraGrid::put_ResizeLeftColumn, ResizeLeftColumn);
  }
  HRESULT get_ResizeColumns(VARIANT_BOOL* ResizeColumns) override {
    return Pass(&IUltraGrid::get_ResizeColumns, ResizeColumns);
  }
  HRESULT put_ResizeColumns(VARIANT_BOOL ResizeColumns) override {
    return Pass(&IUltraGrid::put_ResizeColumns, ResizeColumns);
  }
  HRESULT get_ResizeHeader(VARIANT_BOOL* ResizeHeader) override {
    return Pass(&IUltraGrid::get_ResizeHeader, ResizeHeader);
  }
  HRESULT put_ResizeHeader(VARIANT_BOOL ResizeHeader) override {
    return Pass(&IUltraGrid::put_ResizeHeader, ResizeHeader);
  }
  HRESULT get_ResizeRows(VARIANT_BOOL* ResizeRows) override {
    return Pass(&IUltraGrid::get_ResizeRows, ResizeRows);
  }
  HRESULT put_ResizeRows(VARIANT_BOOL ResizeRows) override {
    return Pass(&IUltraGrid::put_ResizeRows, ResizeRows);
  }
  HRESULT get_Appearance(AppearanceType* Appearance) override {
    return Pass(&IUltraGrid::get_Appearance, Appearance);
  }
  HRESULT put_Appearance(AppearanceType Appearance) override {
    return Pass(&IUltraGrid::put_Appearance, Appearance);
  }
  // The parameter hides the type of the same name within the body, so the type cannot be named
  // there without qualification.
  HRESULT get_CellResizeMode(CellResizeMode* CellResizeMode) override {
    return Pass(&IUltraGrid::get_CellResizeMode, CellResizeMode);
  }
  HRESULT put_CellResizeMode(CellResizeMode CellResizeMode) override {
    return Pass(&IUltraGrid::put_CellResizeMode, CellResizeMode);
  }
  HRESULT StartEdit() override { return Pass(&IUltraGrid::StartEdit); }
  // DoStore and ResumeOnError are both VARIANT_BOOL, so a swap would compile and change what
  // happens to the edited text.
  HRESULT StopEdit(VARIANT_BOOL DoStore, VARIANT_BOOL ResumeOnError, VARIANT_BOOL* Success) override {
    return Pass(&IUltraGrid::StopEdit, DoStore, ResumeOnError, Success);
  }
  HRESULT IsBeingEdited(VARIANT_BOOL* IsBeingEdited) override {
    return Pass(&IUltraGrid::IsBeingEdited, IsBeingEdited);
  }
  HRESULT AddKeyAccelerator(int32_t ID, int32_t Keycode, int32_t Modifiers) override {
    return Pass(&IUltraGrid::AddKeyAccelerator, ID, Keycode, Modifiers);
  }
  // All but Button and Operation are plain int32_t, so only their order tells ID, Modifiers and
  // Regions apart.
  HRESULT AddPointerAccelerator(int32_t ID, ButtonCodeType Button, PointerOperationType Operation,
                                int32_t Modifiers, int32_t Regions) override {
    return Pass(&IUltraGrid::AddPointerAccelerator, ID, Button, Operation, Modifiers, Regions);
  }
  HRESULT RemoveKeyAccelerator(int32_t ID) override { return Pass(&IUltraGrid::RemoveKeyAccelerator, ID); }
  HRESULT RemovePointerAccelerator(int32_t ID) override {
    return Pass(&IUltraGrid::RemovePointerAccelerator, ID);
  }
  HRESULT DoDragDrop(IDataObject* DataObject, int32_t AllowedEffects, ButtonCodeType ActingButton,
                     int32_t ActingKeyModifier, int32_t* DroppedEffect) override {
    return Pass(&IUltraGrid::DoDragDrop, DataObject, AllowedEffects, ActingButton, ActingKeyModifier,
                DroppedEffect);
  }
  // Answers in the same form as get_SelectedRowsIndex, from the row objects that the grid holds at
  // the moment.
  HRESULT get_CachedRowsIndex(VARIANT* CachedRowsIndex) override {
    return Pass(&IUltraGrid::get_CachedRowsIndex, CachedRowsIndex);
  }
  // Text stays the caller's string; it is neither copied nor freed here.
  HRESULT GetTextExtent(BSTR Text, int32_t* Width, int32_t* Height) override {
    return Pass(&IUltraGrid::GetTextExtent, Text, Width, Height);
  }

 private:
  // The one path to the grid. Face is deduced apart from IUltraGrid because the address of an
  // inherited method has the type of the base that declares it. Parameters and Values are two
  // packs so that an argument may differ from the declared type and still convert; with one pack
  // both deductions would have to agree exactly.
  template <class Face, class... Parameters, class... Values>
  HRESULT Pass(HRESULT (Face::*member)(Parameters...), Values... values) {
    // The out parameters are left as they were in this case, so callers must go by the HRESULT and
    // not by what their variables hold.
    if (!grid_) return E_FAIL;
    const com::Ref<IUltraGrid> grid(grid_.get());  // it may let go of the last reference meanwhile
    // The result is taken before grid is released. If that was the last reference the grid is
    // destroyed on the way out, so nothing may touch it after this line.
    return (grid.get()->*member)(values...);
  }
  // Must not become a counted reference: a grid whose rows hold this object would then be kept
  // alive by its own rows.
  com::WeakBack<IUltraGrid> grid_;
};

}  // namespace gridworks
