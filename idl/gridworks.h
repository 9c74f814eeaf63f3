// The grid control: rows, columns and cell editors that its clients supply, the grid itself and its events.
#pragma once

#include "idl/control_styles.h"

// Declares the COM contract between a table control and the clients that feed it; apart from
// constants and enums there are only pure virtual members. A client describes columns with formats
// and cell editors, appends them to the grid, and then inserts rows or, in virtual mode, hands
// them over when the grid requests them. The grid asks each row for text, colours and edit
// settings, and an edit passes its value between row and control through the control's `Value`.
// Events go to connected sinks or to a single callback, and a property list can be laid over a
// grid by an adapter. Callers reach members through vtable slots, so the order of members, their
// signatures and the iids have to stay as they are for clients that are already built.
struct IDataObject;
struct IFontDisp;
struct IGridCellEdit;
struct IPropertyGridEvents;
struct ITextFormat;
struct IUltraGrid;
struct IUltraGridEvents;
struct IUltraGridUIEvent;

enum HJustificationType : int32_t { hjLeft = 0, hjCenter = 1, hjRight = 2 };
// `IGridCellEdit::get_CtlType` answers one of these. The settings that belong to a kind are
// reached with QueryInterface on the same object, so the number alone doesn't give access to a
// list or a range.
enum InPlaceCtlType : int32_t {
  ipStatic = 0,
  ipEditBox = 1,
  ipComboBox = 2,
  ipActiveX = 3,
  ipSheetboxColor = 4,
  ipSheetboxFile = 5
};
// Tells apart the editors that share `IGridCellEditBase`: text, integer and decimal.
enum InPlaceEditCtlSubType : int32_t { ipeText = 0, ipeInteger = 1, ipeDecimal = 2 };
// The zero value is rsNew. A state variable that is zeroed and never written therefore reads as a
// new row, not as one in sync.
enum GridRowState : int32_t { rsNew = 0, rsPendingChanges = 1, rsInSync = 2, rsError = 3 };
enum SelectionModeType : int32_t { smSingleRow = 0, smMultiRow = 1 };
enum LeftColumnTextType : int32_t { ltNone = 0, ltAutoNumber = 1, ltCustom = 2 };
// Regions combine by OR: crHeader | crData is 9, which names the header and the data cells but
// neither the left column nor the corner. Functions that answer about one place, such as
// `GetCellFromPos`, use the same values.
enum CtlRegionFlags : int32_t { crHeader = 1, crLeftColumn = 2, crUpperLeftCorner = 4, crData = 8 };  // flags
enum CellResizeMode : int32_t { crSlider = 0, crFull = 1 };
// bcNone is 0, so it can't be found with a bit test; compare the whole value with it.
enum ButtonCodeType : int32_t { bcNone = 0, bcLeft = 1, bcRight = 2, bcMiddle = 4 };  // flags
// Consecutive numbers, not flags, unlike the buttons above. poDown | poUp would be 3, which is
// poDblClick, so an accelerator for two operations has to be registered twice.
enum PointerOperationType : int32_t { poDown = 1, poUp = 2, poDblClick = 3, poDrag = 4, poMove = 5 };
// Not the numbers of OLE, where none is 0, copy 1, move 2 and link 4. Here "none" has a bit of its
// own and the others are twice as large: OLE's copy, 1, would read as deNone. Masks have to be
// translated when they cross between the two.
enum DropEffectType : int32_t { deNone = 1, deCopy = 2, deMove = 4, deLink = 8 };  // flags
// Selects the interface to ask an event for: uiePointer goes with `IUltraGridPointerEvent`, uieKey
// with `IUltraGridKeyEvent`.
enum UIEventType : int32_t { uiePointer = 0, uieKey = 1, uieRowSelection = 2 };
// One drag event carries all three phases, which OLE's IDropTarget has as separate calls:
// DragEnter, DragLeave and DragOver.
enum TransitionStateType : int32_t { tsEnter = 0, tsLeave = 1, tsOver = 2 };
// Shift with Ctrl is 3. These aren't the MK_ bits of Windows mouse messages, where shift is 4 and
// control 8; there 4 is Shift, here it is Alt.
enum ModifierKeyFlags : int32_t { mkShift = 1, mkCtrl = 2, mkAlt = 4 };  // flags

// Rows answer this when a cell has no colour of its own.
inline constexpr uint32_t kGridNoColor = 0xFFFFFFFF;

// ---- what clients supply

// A row of the client. `Col` counts the visible columns; answers
// that aren't written keep what the grid put there.
struct IGridRow : IUnknown {
  using Base = IUnknown;
  // A `Col` differs from a column's ID as soon as a column is hidden. With A visible, B hidden and
  // C visible, the IDs are 0, 1 and 2, but C is `Col` 1 here. A row that keeps its values by ID
  // has to map the number first.
  static constexpr GUID iid = "{40A024BD-5273-11D4-BA21-60D6E2000000}"_guid;
  virtual HRESULT get_State(GridRowState* State) = 0;
  // An implementation that uses `Col` as an array index has to deal with -1 before the lookup. The
  // string is handed over to the caller, who frees it, so a row answers with a fresh BSTR and not
  // with the one it keeps.
  virtual HRESULT get_Text(int32_t Col, BSTR* Text) = 0;                      // Col -1: the row's header
  // Lets a single cell be edited differently from the rest of its column. Null falls back to the
  // column's `CellEditInfo`, so a row whose cells are all alike needs no edit info of its own. An
  // object that is answered carries a reference for the caller.
  virtual HRESULT get_EditInfo(int32_t Col, IGridCellEdit** EditInfo) = 0;    // null: the column's
  virtual HRESULT get_TextFormat(int32_t Col, ITextFormat** TextFormat) = 0;  // null: the column's
  // White is a real colour and differs from kGridNoColor: as a COLORREF it is 0x00FFFFFF, with the
  // top byte 0.
  virtual HRESULT get_TextColor(int32_t Col, uint32_t* TextColor) = 0;        // kGridNoColor: the grid's
  virtual HRESULT get_BgndColor(int32_t Col, uint32_t* BgndColor) = 0;
  virtual HRESULT get_FixedTooltipText(int32_t Col, BSTR* FixedTooltipText) = 0;
};

// Optional for rows, as it is an interface apart from `IGridRow`: it is for rows that need to call
// back into their grid. A row gets the grid in `Startup` and gives it up in `Shutdown`.
struct IGridRowInit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7350A5B1-B23C-11D4-BA7C-FAD3D6000000}"_guid;
  // A row that outlives its grid may still call through `Grid`, but it has to check each result:
  // after the end no answer is written, so an output that wasn't initialised would be read as
  // garbage.
  virtual HRESULT Startup(IUltraGrid* Grid) = 0;  // stays usable: after the grid's end it answers E_FAIL
  // The place to release a reference taken in `Startup`. Grid and row would otherwise keep each
  // other alive if both count their references.
  virtual HRESULT Shutdown() = 0;
};

// Rows without this can't be edited in place.
struct IGridRowInPlaceEdit : IUnknown {
  using Base = IUnknown;
  // Only `StartInPlaceOp` names the cell. `UpdateValue`, `InPlaceEditValueChanged`,
  // `StopInPlaceOp` and `TranslateAccelerator` get neither row nor column nor control, so the row
  // has to remember them from the start of the edit until its stop.
  static constexpr GUID iid = "{1CB723B1-AF0C-11D4-BA7C-FAD3D6000000}"_guid;
  // IBuiltInEditBox, IBuiltInComboBox or a hosted control.
  virtual HRESULT StartInPlaceOp(int32_t Row, int32_t Col, IDispatch* Control) = 0;
  // The row reads `Value` from the control it got in `StartInPlaceOp`. A refusal is told through
  // `Valid` and not through a failing HRESULT, so both have to be looked at. VARIANT_TRUE is -1,
  // not 1: write VARIANT_TRUE or VARIANT_FALSE and test against VARIANT_FALSE.
  virtual HRESULT UpdateValue(VARIANT_BOOL* Valid) = 0;  // take the value from the control
  // Answers with the same `Valid` as `UpdateValue` but is a separate call. Taking over the value
  // belongs in `UpdateValue`, as an edit can still be given up after its text has changed.
  virtual HRESULT InPlaceEditValueChanged(VARIANT_BOOL* Valid) = 0;
  // Release the control here. It comes after edits that were given up as well as after stored
  // ones, so it mustn't be taken as a sign that the value was accepted.
  virtual HRESULT StopInPlaceOp() = 0;
  // `ModifierKeys` is a mask, so Ctrl with Shift arrives as 3; a comparison with mkCtrl alone
  // would miss it.
  virtual HRESULT TranslateAccelerator(int32_t Keycode, int32_t ModifierKeys, VARIANT_BOOL* Handled) = 0;
  // Whether typing it starts an edit.
  virtual HRESULT IsAutoEditChar(int32_t Col, int32_t Char, VARIANT_BOOL* IsAutoEditChar) = 0;
};

// Needed only by rows that show pictures in their cells. The image lists are set on the columns
// with `put_ImageList`, so the number a row answers has to suit the list of the column in
// question.
struct IGridRowImage : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{68486B0C-FABF-4387-9D3B-F8F22C6683DC}"_guid;
  // `IsSelected` lets a row answer another picture on the selection's background.
  virtual HRESULT get_Image(int32_t Col, VARIANT_BOOL IsSelected, int32_t* Image) = 0;
  virtual HRESULT ImageClicked(int32_t Col) = 0;
};

// For clients among themselves; the grid never asks.
struct IGridRowData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C23AD20C-8A0C-4CC6-995E-0DD0598F0131}"_guid;
  // One slot for a client's own object, typed only as IUnknown: whoever reads it back asks for the
  // interface he needs with QueryInterface.
  virtual HRESULT putref_Object(IUnknown* Object) = 0;
  virtual HRESULT get_Object(IUnknown** Object) = 0;
  // `Value` is passed as a plain copy of the struct; a string or object in it still belongs to the
  // caller. An implementation that keeps it needs VariantCopy, and must not clear the argument.
  virtual HRESULT put_Value(int32_t Col, VARIANT Value) = 0;
  virtual HRESULT get_Value(int32_t Col, VARIANT* Value) = 0;
  // Answers for one column, so a client can write back just the cells that were edited rather than
  // the whole row.
  virtual HRESULT get_ValueChanged(int32_t Col, VARIANT_BOOL* ValueChanged) = 0;
};

struct IReadOnlyGridRow : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C629CCE9-5498-4A55-9802-2C80ED2DD398}"_guid;
  virtual HRESULT put_Value(int32_t Col, VARIANT Value) = 0;
  virtual HRESULT get_Value(int32_t Col, VARIANT* Value) = 0;
  // A row created by its class id can't take constructor arguments, so the number of columns has
  // to come through this call, before values are put.
  virtual HRESULT Init(int32_t ColCount) = 0;
};

// What a client fills when rows are requested: the first item becomes the first row that was asked for.
struct IGridRowContainer : IUnknown {
  using Base = IUnknown;
  // Carries rows from the client to the grid during `RequestRows`. Positions in it are relative to
  // the request: asked for 3 rows from row 40, the client appends three items, and items 0, 1 and
  // 2 become rows 40, 41 and 42.
  static constexpr GUID iid = "{B2244B20-7AD6-11D4-AA70-8048854B1742}"_guid;
  virtual HRESULT InsertItem(int32_t Index, IGridRow* GridRow) = 0;  // -1 appends
  virtual HRESULT get_Item(int32_t Index, IGridRow** Item) = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
};

// Holds what all cells below one header have in common. Its format and its edit info are what the
// grid falls back on when a row answers null for them, so a change here reaches every row that has
// none of its own.
struct IGridColumn : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{40A024B8-5273-11D4-BA21-60D6E2000000}"_guid;
  virtual HRESULT put_HeaderText(BSTR HeaderText) = 0;
  virtual HRESULT get_HeaderText(BSTR* HeaderText) = 0;
  virtual HRESULT put_HeaderJustification(HJustificationType HeaderJustification) = 0;
  virtual HRESULT get_HeaderJustification(HJustificationType* HeaderJustification) = 0;
  // With -1 the column follows `IUltraGrid::put_DefaultColumnWidth`; any width set here detaches
  // it from that default.
  virtual HRESULT put_Width(int32_t Width) = 0;  // -1: the grid's default
  virtual HRESULT get_Width(int32_t* Width) = 0;
  virtual HRESULT putref_CellTextFormat(ITextFormat* CellTextFormat) = 0;
  virtual HRESULT get_CellTextFormat(ITextFormat** CellTextFormat) = 0;
  virtual HRESULT get_CellEditInfo(IGridCellEdit** CellEditInfo) = 0;
  // An object set here is shared by the cells of the column. A change to its list or range
  // therefore isn't limited to one row; a cell with other rules needs its own object from
  // `IGridRow::get_EditInfo`.
  virtual HRESULT putref_CellEditInfo(IGridCellEdit* CellEditInfo) = 0;
  virtual HRESULT put_ImageList(int32_t ImageList) = 0;
  virtual HRESULT get_ImageList(int32_t* ImageList) = 0;
  virtual HRESULT put_ImageJustification(HJustificationType ImageJustification) = 0;
  virtual HRESULT get_ImageJustification(HJustificationType* ImageJustification) = 0;
};

struct IGridColumnContainer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{AF8632C0-7836-11D4-B8B8-00508B03EE51}"_guid;
  virtual HRESULT get_Item(int32_t Index, IGridColumn** Item) = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT InsertItem(int32_t Index, IGridColumn* Column) = 0;
};

// Style of a text, apart from the font's face and size, which aren't settable here. Rows and
// columns both hand out such objects.
struct ITextFormat : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{AF5675A1-B1D3-11D4-BA7C-FAD3D6000000}"_guid;
  virtual HRESULT put_HJustification(HJustificationType HJustification) = 0;
  virtual HRESULT get_HJustification(HJustificationType* HJustification) = 0;
  virtual HRESULT put_Bold(VARIANT_BOOL Bold) = 0;
  virtual HRESULT get_Bold(VARIANT_BOOL* Bold) = 0;
  virtual HRESULT put_Italic(VARIANT_BOOL Italic) = 0;
  virtual HRESULT get_Italic(VARIANT_BOOL* Italic) = 0;
  virtual HRESULT put_Underline(VARIANT_BOOL Underline) = 0;
  virtual HRESULT get_Underline(VARIANT_BOOL* Underline) = 0;
  virtual HRESULT put_Strikethrough(VARIANT_BOOL Strikethrough) = 0;
  virtual HRESULT get_Strikethrough(VARIANT_BOOL* Strikethrough) = 0;
  // A font object has bold, italic, underline and strikethrough but no alignment, so
  // `HJustification` can't travel with it and has to be considered separately when the text is
  // drawn.
  virtual HRESULT ConfigureFont(IFontDisp* Font) = 0;
};

// ---- how a cell is edited

struct IGridCellEdit : IUnknown {
  using Base = IUnknown;
  // The root that all edit settings share, and the type in which rows and columns pass them on. It
  // has no setter: the list, hosted control and file dialog settings derive straight from it, so
  // their kind can't be changed through their own interfaces.
  static constexpr GUID iid = "{FAA7C271-AF21-11D4-BA7C-FAD3D6000000}"_guid;
  virtual HRESULT get_CtlType(InPlaceCtlType* CtlType) = 0;
};

struct IGridCellEditBasic : IGridCellEdit {
  using Base = IGridCellEdit;
  // Adds the setter for the kind. The text, integer and decimal settings inherit it, as they
  // derive from this interface through `IGridCellEditBase`.
  static constexpr GUID iid = "{7433F981-AF22-11D4-BA7C-FAD3D6000000}"_guid;
  virtual HRESULT put_CtlType(InPlaceCtlType CtlType) = 0;
};

struct IGridCellEditBase : IGridCellEditBasic {
  using Base = IGridCellEditBasic;
  static constexpr GUID iid = "{CF70D232-415A-4808-AB93-48D247ED5CF7}"_guid;
  // Read only, unlike the control type: whether an editor takes text, integers or decimals goes
  // with the object that was created.
  virtual HRESULT get_CtlSubType(InPlaceEditCtlSubType* CtlSubType) = 0;
};

struct IGridCellEditText : IGridCellEditBase {
  using Base = IGridCellEditBase;
  static constexpr GUID iid = "{369AE250-A9E7-465F-9859-1358049C429C}"_guid;
  virtual HRESULT get_MaxLength(int32_t* MaxLength) = 0;
  virtual HRESULT put_MaxLength(int32_t MaxLength) = 0;
};

struct IGridCellEditInteger : IGridCellEditBase {
  using Base = IGridCellEditBase;
  static constexpr GUID iid = "{4CC0C34F-16FF-4AD9-BE2F-3B529F1DE42B}"_guid;
  // VARIANTs let one signature serve whole numbers and, through the derived decimal interface,
  // fractions. Check the type before reading the number, or convert with VariantChangeType.
  virtual HRESULT SetRange(VARIANT Min, VARIANT Max) = 0;
  virtual HRESULT GetRange(VARIANT* Min, VARIANT* Max) = 0;
};

// Derives from the integer settings to reuse their range. A decimal editor can therefore also
// answer a query for `IGridCellEditInteger`; code that tells the two apart has to ask for this
// interface first or read the sub type.
struct IGridCellEditDecimal : IGridCellEditInteger {
  using Base = IGridCellEditInteger;
  static constexpr GUID iid = "{E7D9B32C-261A-4F5F-849A-F54C480274A3}"_guid;
  virtual HRESULT get_Precision(int32_t* Precision) = 0;
  virtual HRESULT put_Precision(int32_t Precision) = 0;
  virtual HRESULT get_ScientificFormat(VARIANT_BOOL* ScientificFormat) = 0;
  virtual HRESULT put_ScientificFormat(VARIANT_BOOL ScientificFormat) = 0;
};

// Codes with their texts; `Next` answers S_FALSE at the end.
struct IGridCellEditComboBox : IGridCellEdit {
  using Base = IGridCellEdit;
  // The row's value is the code, and the text is what the user sees: after `Add` with code 2 and
  // "Stone", `GetText` for 2 gives "Stone". Keep the two apart when values are compared or stored.
  static constexpr GUID iid = "{E8B518A1-AF23-11D4-BA7C-FAD3D6000000}"_guid;
  virtual HRESULT put_DomainFixed(VARIANT_BOOL DomainFixed) = 0;  // only listed codes, no free text
  virtual HRESULT get_DomainFixed(VARIANT_BOOL* DomainFixed) = 0;
  // Completes what is typed.
  virtual HRESULT GetFirstCode(VARIANT StartCode, BSTR StartText, BSTR EndText, VARIANT_BOOL UseWildcard,
                               VARIANT* Code, BSTR* ExpandedText) = 0;
  // Continues the search begun by `GetFirstCode`. It takes no search text of its own, so the
  // object has to remember the search between the calls, and a second search on the same object
  // replaces the first.
  virtual HRESULT GetNextCode(VARIANT* Code, BSTR* ExpandedText) = 0;
  virtual HRESULT GetText(VARIANT Code, BSTR* Text) = 0;
  virtual HRESULT CodeValid(VARIANT Code, VARIANT_BOOL* CodeValid) = 0;
  // S_FALSE is a success code. A loop that tests with SUCCEEDED would never end; compare with
  // S_OK. Code and text of each step belong to the caller, who clears them before the next one.
  virtual HRESULT Next(VARIANT* Code, BSTR* Text) = 0;
  // The position is kept in the object, not by the caller. Call this before a walk through the
  // list, or it begins where the last one stopped; two walks at once disturb each other.
  virtual HRESULT Reset() = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT put_CompareCase(VARIANT_BOOL CompareCase) = 0;
  // Can't be undone singly: the interface has no member that removes an entry, so another
  // selection of codes needs a new object.
  virtual HRESULT Add(VARIANT Code, BSTR Text) = 0;
  virtual HRESULT put_ListHeight(int32_t ListHeight) = 0;  // in rows
  virtual HRESULT get_ListHeight(int32_t* ListHeight) = 0;
};

struct IGridCellEditActiveX : IGridCellEdit {
  using Base = IGridCellEdit;
  static constexpr GUID iid = "{379E21E1-AF23-11D4-BA7C-FAD3D6000000}"_guid;
  // The control made from it reaches the row as the `Control` of `StartInPlaceOp`, as an
  // IDispatch. Unlike the built-in editors it has no agreed `Value`; the row has to know the
  // control's own members.
  virtual HRESULT put_ControlID(BSTR ControlID) = 0;  // a ProgID or a class id in braces
  virtual HRESULT get_ControlID(BSTR* ControlID) = 0;
};

struct IGridCellEditFileDialog : IGridCellEdit {
  using Base = IGridCellEdit;
  static constexpr GUID iid = "{E81F25E4-0AFE-49C6-821D-DEAC19AE1DFA}"_guid;
  // A boolean in spite of its name. Pass VARIANT_TRUE or VARIANT_FALSE, not a number of a dialog
  // kind.
  virtual HRESULT put_DialogType(VARIANT_BOOL DialogType) = 0;  // true: to open
  virtual HRESULT get_DialogType(VARIANT_BOOL* DialogType) = 0;
  virtual HRESULT put_Title(BSTR Title) = 0;
  virtual HRESULT get_Title(BSTR* Title) = 0;
  virtual HRESULT put_DefaultExtension(BSTR DefaultExtension) = 0;
  virtual HRESULT get_DefaultExtension(BSTR* DefaultExtension) = 0;
  virtual HRESULT put_DefaultFileName(BSTR DefaultFileName) = 0;
  virtual HRESULT get_DefaultFileName(BSTR* DefaultFileName) = 0;
  virtual HRESULT get_FileFilterCount(int32_t* FileFilterCount) = 0;
  // Filters are read by position, from 0 to `FileFilterCount` - 1; both strings are the caller's
  // to free.
  virtual HRESULT GetFileFilter(int32_t Index, BSTR* Description, BSTR* Pattern) = 0;
  // Description and pattern are separate strings, for example "Text files" and "*.txt". The
  // Windows file dialogs take several patterns in one filter with semicolons between them.
  virtual HRESULT AddFileFilter(BSTR Description, BSTR Pattern) = 0;
};

// The value crosses between row and editor as `Value`.
struct IBuiltInEditBox : IDispatch {
  using Base = IDispatch;
  // Derives from IDispatch so that it can be passed as the `Control` of `StartInPlaceOp`, just
  // like a hosted control. The row asks it for this interface, and a failure of that query tells
  // that another kind of editor was opened.
  static constexpr GUID iid = "{EDF3630A-97FD-4A43-8FE1-26C375E40678}"_guid;
  virtual HRESULT put_Value(VARIANT Value) = 0;
  virtual HRESULT get_Value(VARIANT* Value) = 0;
  virtual HRESULT putref_Font(IFontDisp* Font) = 0;
  virtual HRESULT get_Font(IFontDisp** Font) = 0;
  // For the start of the edit.
  virtual HRESULT SetSelection(int32_t StartChar, int32_t EndChar, VARIANT_BOOL Scroll) = 0;
  virtual HRESULT GetSelection(int32_t* StartChar, int32_t* EndChar, VARIANT_BOOL* Scroll) = 0;
};

struct IBuiltInComboBox : IDispatch {
  using Base = IDispatch;
  static constexpr GUID iid = "{7FAF7785-6E4B-40B3-A371-A2597E8C363C}"_guid;
  virtual HRESULT put_Value(VARIANT Value) = 0;
  virtual HRESULT get_Value(VARIANT* Value) = 0;
  virtual HRESULT putref_Font(IFontDisp* Font) = 0;
  virtual HRESULT get_Font(IFontDisp** Font) = 0;
  virtual HRESULT get_ListVisible(VARIANT_BOOL* ListVisible) = 0;
  // Opens and closes the list, depending on `ListVisible`; `InitialValue` has to be supplied in
  // both cases, as COM has no default for it here.
  virtual HRESULT ShowList(VARIANT_BOOL ListVisible, VARIANT InitialValue) = 0;
};

// ---- the grid

// Rows are counted from 0. Columns have an ID, the number of columns before they were appended; a `Column` of
// a cell is a place among the visible ones. -1 is none.
struct IUltraGrid : IDispatch {
  using Base = IDispatch;
  // Setup has an order: columns first, then rows, because `AppendColumn` empties the grid. In
  // virtual mode the row count is set by the client, and the rows themselves follow through
  // `RequestRows`.
  static constexpr GUID iid = "{18CE3221-5391-11D4-BA21-60D6E2000000}"_guid;
  // A handle fits into 32 bits on 64-bit Windows too, as only its lower half is significant.
  // Convert back with LongToHandle, which extends the sign.
  virtual HRESULT get_Window(int32_t* Window) = 0;  // a window handle
  virtual HRESULT put_TabStop(VARIANT_BOOL TabStop) = 0;
  virtual HRESULT get_TabStop(VARIANT_BOOL* TabStop) = 0;
  virtual HRESULT put_Enabled(VARIANT_BOOL Enabled) = 0;
  virtual HRESULT get_Enabled(VARIANT_BOOL* Enabled) = 0;
  // Automation tells plain assignment from assignment by reference: Visual Basic's `Set` calls
  // putref, an assignment without it calls put. Having both lets clients use either form.
  virtual HRESULT put_Font(IFontDisp* Font) = 0;
  virtual HRESULT putref_Font(IFontDisp* Font) = 0;
  virtual HRESULT get_Font(IFontDisp** Font) = 0;
  virtual HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) = 0;
  virtual HRESULT get_ReadOnly(VARIANT_BOOL* ReadOnly) = 0;
  virtual HRESULT get_ReadOnlyRowColor(uint32_t* ReadOnlyRowColor) = 0;
  virtual HRESULT put_ReadOnlyRowColor(uint32_t ReadOnlyRowColor) = 0;
  virtual HRESULT get_GridLines(VARIANT_BOOL* GridLines) = 0;
  virtual HRESULT put_GridLines(VARIANT_BOOL GridLines) = 0;
  virtual HRESULT get_CellTip(VARIANT_BOOL* CellTip) = 0;  // shows texts that don't fit
  virtual HRESULT put_CellTip(VARIANT_BOOL CellTip) = 0;
  virtual HRESULT get_BorderStyle(BorderStyleSettings* BorderStyle) = 0;
  virtual HRESULT put_BorderStyle(BorderStyleSettings BorderStyle) = 0;
  virtual HRESULT get_EatTabKey(VARIANT_BOOL* EatTabKey) = 0;  // Tab moves between cells
  virtual HRESULT put_EatTabKey(VARIANT_BOOL EatTabKey) = 0;
  virtual HRESULT get_AutoFillArea(VARIANT_BOOL* AutoFillArea) = 0;  // columns share the width
  virtual HRESULT put_AutoFillArea(VARIANT_BOOL AutoFillArea) = 0;
  virtual HRESULT get_StateImage(VARIANT_BOOL* StateImage) = 0;
  virtual HRESULT put_StateImage(VARIANT_BOOL StateImage) = 0;
  virtual HRESULT get_EatEscRet(VARIANT_BOOL* EatEscRet) = 0;
  virtual HRESULT put_EatEscRet(VARIANT_BOOL EatEscRet) = 0;
  // Return on the last cell goes to the dialog.
  virtual HRESULT get_DelegateLastRet(VARIANT_BOOL* DelegateLastRet) = 0;
  virtual HRESULT put_DelegateLastRet(VARIANT_BOOL DelegateLastRet) = 0;
  virtual HRESULT get_SelectionMode(SelectionModeType* SelectionMode) = 0;
  virtual HRESULT put_SelectionMode(SelectionModeType SelectionMode) = 0;
  virtual HRESULT get_FullRowSelect(VARIANT_BOOL* FullRowSelect) = 0;
  virtual HRESULT put_FullRowSelect(VARIANT_BOOL FullRowSelect) = 0;
  virtual HRESULT get_KeepSelAlways(VARIANT_BOOL* KeepSelAlways) = 0;  // a plain click keeps the selection
  virtual HRESULT put_KeepSelAlways(VARIANT_BOOL KeepSelAlways) = 0;
  virtual HRESULT get_ActiveCellClearsSel(VARIANT_BOOL* ActiveCellClearsSel) = 0;
  virtual HRESULT put_ActiveCellClearsSel(VARIANT_BOOL ActiveCellClearsSel) = 0;
  virtual HRESULT get_ShowSelAlways(VARIANT_BOOL* ShowSelAlways) = 0;  // also without the focus
  virtual HRESULT put_ShowSelAlways(VARIANT_BOOL ShowSelAlways) = 0;
  virtual HRESULT get_KeepFocusCell(VARIANT_BOOL* KeepFocusCell) = 0;  // the active cell outlives the focus
  virtual HRESULT put_KeepFocusCell(VARIANT_BOOL KeepFocusCell) = 0;
  virtual HRESULT get_AutoStoreCell(VARIANT_BOOL* AutoStoreCell) = 0;  // leaving a cell stores it
  virtual HRESULT put_AutoStoreCell(VARIANT_BOOL AutoStoreCell) = 0;
  virtual HRESULT get_RowCount(int32_t* RowCount) = 0;
  virtual HRESULT get_Row(int32_t Index, IGridRow** Row) = 0;
  virtual HRESULT get_Index(IGridRow* Row, int32_t* Index) = 0;
  // An array of VT_I4, or VT_EMPTY and S_FALSE.
  virtual HRESULT get_SelectedRowsIndex(VARIANT* SelectedRowsIndex) = 0;
  // Cheaper to test for an empty selection than the index array, which has to be cleared and, when
  // nothing is selected, comes as VT_EMPTY with a success code.
  virtual HRESULT get_SelectedRowCount(int32_t* SelectedRowCount) = 0;
  virtual HRESULT get_ReadOnlyRow(int32_t Row, VARIANT_BOOL* ReadOnlyRow) = 0;
  virtual HRESULT put_ReadOnlyRow(int32_t Row, VARIANT_BOOL ReadOnlyRow) = 0;
  virtual HRESULT get_ReadOnlyRowsIndex(VARIANT* ReadOnlyRowsIndex) = 0;
  virtual HRESULT MoveRow(int32_t Row, int32_t Offset, VARIANT_BOOL RefreshDisplay) = 0;
  virtual HRESULT SelectRow(int32_t Row, VARIANT_BOOL Select) = 0;
  virtual HRESULT RowSelected(int32_t Row, VARIANT_BOOL* IsSelected) = 0;
  virtual HRESULT RemoveSelectedRows() = 0;
  virtual HRESULT ClearRowSelection() = 0;
  // Rows behind the removed one move up. To remove rows 2 and 5, take 5 first; after removing 2,
  // the old row 5 is row 4. When many are removed, pass VARIANT_FALSE for `RefreshDisplay` and
  // refresh once at the end.
  virtual HRESULT RemoveRow(int32_t Index, VARIANT_BOOL RefreshDisplay) = 0;
  virtual HRESULT InsertRow(int32_t Index, IGridRow* Row) = 0;  // -1 appends
  virtual HRESULT Clear() = 0;
  virtual HRESULT Refresh() = 0;
  // CtlRegionFlags; columns and rows, -1: open.
  virtual HRESULT RefreshEx(int32_t RegionFlags, int32_t Left, int32_t Top, int32_t Right,
                            int32_t Bottom) = 0;
  // Belongs to virtual mode, where the grid can't count rows it hasn't been given yet.
  virtual HRESULT put_VMRowCount(int32_t VMRowCount) = 0;          // virtual mode: how many rows there are
  virtual HRESULT get_VirtualMode(VARIANT_BOOL* VirtualMode) = 0;  // rows are requested when they are shown
  virtual HRESULT put_VirtualMode(VARIANT_BOOL VirtualMode) = 0;
  virtual HRESULT get_Column(int32_t ID, IGridColumn** Column) = 0;
  virtual HRESULT get_ColumnCount(int32_t* ColumnCount) = 0;
  // Clients that add a column later have to insert their rows again. An invisible column still
  // takes an ID, though it has no place among the visible ones, so IDs and cell columns drift
  // apart from there on.
  virtual HRESULT AppendColumn(IGridColumn* Column, VARIANT_BOOL IsVisible) = 0;  // removes all rows
  // Takes the ID, not the place that events and `GetActiveCell` report.
  virtual HRESULT RemoveColumn(int32_t ID) = 0;
  virtual HRESULT RemoveAllColumns() = 0;
  virtual HRESULT get_HeaderVisible(VARIANT_BOOL* HeaderVisible) = 0;
  virtual HRESULT put_HeaderVisible(VARIANT_BOOL HeaderVisible) = 0;
  virtual HRESULT get_LeftColumnVisible(VARIANT_BOOL* LeftColumnVisible) = 0;
  virtual HRESULT put_LeftColumnVisible(VARIANT_BOOL LeftColumnVisible) = 0;
  virtual HRESULT get_HeaderHeight(int32_t* HeaderHeight) = 0;
  virtual HRESULT put_HeaderHeight(int32_t HeaderHeight) = 0;
  virtual HRESULT get_LeftColumnWidth(int32_t* LeftColumnWidth) = 0;
  virtual HRESULT put_LeftColumnWidth(int32_t LeftColumnWidth) = 0;
  virtual HRESULT get_DefaultColumnWidth(int32_t* DefaultColumnWidth) = 0;
  virtual HRESULT put_DefaultColumnWidth(int32_t DefaultColumnWidth) = 0;
  virtual HRESULT get_LeftColumnText(LeftColumnTextType* LeftColumnText) = 0;
  virtual HRESULT put_LeftColumnText(LeftColumnTextType LeftColumnText) = 0;
  virtual HRESULT get_ActiveRow(int32_t* ActiveRow) = 0;
  virtual HRESULT put_ActiveRow(int32_t ActiveRow) = 0;
  virtual HRESULT get_ActiveColumn(int32_t* ActiveColumn) = 0;
  virtual HRESULT put_ActiveColumn(int32_t ActiveColumn) = 0;
  virtual HRESULT get_RowHeight(int32_t* RowHeight) = 0;
  virtual HRESULT put_RowHeight(int32_t RowHeight) = 0;
  virtual HRESULT GetActiveCell(int32_t* Row, int32_t* Column) = 0;
  // Row and column in one call. Setting them one after the other with `put_ActiveRow` and
  // `put_ActiveColumn` passes through a cell in between, which may be one that nobody wanted to
  // enter.
  virtual HRESULT SetActiveCell(int32_t Row, int32_t Column, VARIANT_BOOL EnsureVisible) = 0;
  virtual HRESULT GetTopLeftCell(int32_t* Row, int32_t* Column) = 0;
  virtual HRESULT SetTopLeftCell(int32_t Row, int32_t Column) = 0;
  virtual HRESULT EnsureVisible(int32_t Row, int32_t Column) = 0;
  // Look at `Region` before using the cell: over the header there is no row and over the left
  // column no data column, and -1 stands for none.
  virtual HRESULT GetCellFromPos(int32_t X, int32_t Y, CtlRegionFlags* Region, int32_t* Row,
                                 int32_t* Column) = 0;
  virtual HRESULT get_RegionHwnd(CtlRegionFlags Region, int32_t* RegionHwnd) = 0;
  virtual HRESULT get_ResizeLeftColumn(VARIANT_BOOL* ResizeLeftColumn) = 0;
  virtual HRESULT put_ResizeLeftColumn(VARIANT_BOOL ResizeLeftColumn) = 0;
  virtual HRESULT get_ResizeColumns(VARIANT_BOOL* ResizeColumns) = 0;
  virtual HRESULT put_ResizeColumns(VARIANT_BOOL ResizeColumns) = 0;
  virtual HRESULT get_ResizeHeader(VARIANT_BOOL* ResizeHeader) = 0;
  virtual HRESULT put_ResizeHeader(VARIANT_BOOL ResizeHeader) = 0;
  virtual HRESULT get_ResizeRows(VARIANT_BOOL* ResizeRows) = 0;
  virtual HRESULT put_ResizeRows(VARIANT_BOOL ResizeRows) = 0;
  virtual HRESULT get_Appearance(AppearanceType* Appearance) = 0;
  virtual HRESULT put_Appearance(AppearanceType Appearance) = 0;
  virtual HRESULT get_CellResizeMode(CellResizeMode* CellResizeMode) = 0;
  virtual HRESULT put_CellResizeMode(CellResizeMode CellResizeMode) = 0;
  virtual HRESULT StartEdit() = 0;
  // `Success` and the HRESULT are separate answers: a value that the row refuses isn't a failed
  // call. Code that goes on to use the stored value has to check both.
  virtual HRESULT StopEdit(VARIANT_BOOL DoStore, VARIANT_BOOL ResumeOnError, VARIANT_BOOL* Success) = 0;
  virtual HRESULT IsBeingEdited(VARIANT_BOOL* IsBeingEdited) = 0;
  // The client chooses `ID` and gets it back in `AccelerateKey`, so one handler can tell its keys
  // apart; `RemoveKeyAccelerator` takes the same number.
  virtual HRESULT AddKeyAccelerator(int32_t ID, int32_t Keycode, int32_t Modifiers) = 0;
  // `Button` and `Operation` describe the gesture, while `Modifiers` and `Regions` are masks. For
  // a double click with the left button on a data cell pass bcLeft, poDblClick, 0 and crData; the
  // hit arrives in `AcceleratePointer` with this `ID`.
  virtual HRESULT AddPointerAccelerator(int32_t ID, ButtonCodeType Button, PointerOperationType Operation,
                                        int32_t Modifiers, int32_t Regions) = 0;
  virtual HRESULT RemoveKeyAccelerator(int32_t ID) = 0;
  virtual HRESULT RemovePointerAccelerator(int32_t ID) = 0;
  virtual HRESULT DoDragDrop(IDataObject* DataObject, int32_t AllowedEffects, ButtonCodeType ActingButton,
                             int32_t ActingKeyModifier, int32_t* DroppedEffect) = 0;
  virtual HRESULT get_CachedRowsIndex(VARIANT* CachedRowsIndex) = 0;
  virtual HRESULT GetTextExtent(BSTR Text, int32_t* Width, int32_t* Height) = 0;
};

// For forms whose rows tell why they refuse a value: whoever leaves the cell finds it open, with his text,
// until he has mended it or given it up. Else the cell closes, and the text is lost. Not stored with the
// grid.
struct IRefusedCells : IUnknown {
  using Base = IUnknown;
  // Apart from `IUltraGrid` because a published COM interface can't get a new member without a new
  // iid. Ask the grid for it with QueryInterface.
  static constexpr GUID iid = "{441231A8-BC78-42A1-8026-FF125FDCF798}"_guid;
  // Concerns cells whose row answers VARIANT_FALSE in `UpdateValue`. There is no getter, so a
  // client that switches it for a while has to know the former setting itself.
  virtual HRESULT put_KeepRefusedCells(VARIANT_BOOL Keep) = 0;
};

// One client that gets all events instead of the connected sinks.
struct IEventCallback : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8F1C82D0-7E5D-11D4-B8BE-00508B03EE51}"_guid;
  // While one is connected, another is ignored.
  virtual HRESULT Connect(IUltraGridEvents* EventCallback) = 0;
  // Needed before another client can connect, since a second `Connect` doesn't replace the first.
  // Afterwards the connected sinks get the events again.
  virtual HRESULT Disconnect() = 0;
};

// The vtable form of the events, for `IEventCallback`. Connected sinks get the same events by
// number through IDispatch, under DIID_IUltraGridEvents; a new event has to be added to both.
struct IUltraGridEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9BDB09C0-7E75-11D4-B8BE-00508B03EE51}"_guid;
  virtual HRESULT RowStateChanged(int32_t Row, GridRowState NewState) = 0;
  virtual HRESULT BeforeModifyCell(int32_t Row, int32_t Column) = 0;
  // Asked before a row goes, while `RowRemoved` only reports. A row that must stay has to be
  // defended here.
  virtual HRESULT CanRemoveRow(int32_t Row, VARIANT_BOOL* CanRemove) = 0;
  virtual HRESULT RowRemoved(int32_t Row) = 0;
  // The new cell comes by pointer, so a handler can see and overwrite the target before the move.
  // In `CellFocusChanged` it comes by value: by then it can only be noted.
  virtual HRESULT BeforeChangeCellFocus(IUltraGridUIEvent* Event, int32_t OldRow, int32_t OldColumn,
                                        int32_t* NewRow, int32_t* NewColumn) = 0;
  virtual HRESULT CellFocusChanged(int32_t OldRow, int32_t OldColumn, int32_t NewRow, int32_t NewColumn) = 0;
  // A handler that keeps state per row has to treat -1 as a loop over all of them, not as an
  // index.
  virtual HRESULT RowSelectionStateChanged(int32_t Row, VARIANT_BOOL Selected) = 0;  // -1: all rows
  // Fill the container within the call, in row order and without gaps: a row left out would shift
  // those after it to wrong positions.
  virtual HRESULT RequestRows(int32_t StartRow, int32_t Count, IGridRowContainer* GridRowContainer) = 0;
  // `Updated` tells an edit that changed the cell from one that was given up; this event alone is
  // no sign of a new value.
  virtual HRESULT AfterModifyCell(int32_t Row, int32_t Column, VARIANT_BOOL Updated) = 0;
  virtual HRESULT AccelerateKey(int32_t ID, int32_t Modifiers, VARIANT_BOOL* Handled) = 0;
  virtual HRESULT AcceleratePointer(int32_t ID, int32_t Modifiers, int32_t X, int32_t Y,
                                    VARIANT_BOOL* Handled) = 0;
  virtual HRESULT EnterFocus() = 0;
  virtual HRESULT KillFocus() = 0;
  // `Effects` goes both ways, as in OLE drag and drop: it brings what the source permits and takes
  // what the target would do. OLE's own leave call has neither data nor position, so handle
  // tsLeave without relying on them.
  virtual HRESULT DTDragOver(IDataObject* Data, int32_t* Effects, int32_t Buttons, int32_t KeyModifiers,
                             int32_t X, int32_t Y, TransitionStateType State) = 0;
  virtual HRESULT DTDragDrop(IDataObject* Data, int32_t* Effects, int32_t Buttons, int32_t KeyModifiers,
                             int32_t X, int32_t Y) = 0;
  // Concerns the source of a drag, while the two events before it concern the target. Leave the
  // default cursor on unless the handler sets one itself.
  virtual HRESULT DSDragFeedback(DropEffectType DropEffect, VARIANT_BOOL* UseDefaultCursor) = 0;
};

// What made the active cell move.
struct IUltraGridUIEvent : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8899DEBA-5E22-443A-80F4-B303B497D9AA}"_guid;
  // Read this first, then query for the pointer or key interface. The base tells only the kind,
  // not the position or the key.
  virtual HRESULT get_EventType(UIEventType* EventType) = 0;
};

struct IUltraGridPointerEvent : IUltraGridUIEvent {
  using Base = IUltraGridUIEvent;
  static constexpr GUID iid = "{0526E699-C9FB-4DC5-9C62-A74A5F81BC88}"_guid;
  virtual HRESULT get_Button(ButtonCodeType* Button) = 0;
  virtual HRESULT get_Operation(PointerOperationType* Operation) = 0;
  // Screen coordinates; convert them with ScreenToClient before comparing them with places in a
  // window.
  virtual HRESULT GetPosition(int32_t* X, int32_t* Y) = 0;  // on the screen
};

struct IUltraGridKeyEvent : IUltraGridUIEvent {
  using Base = IUltraGridUIEvent;
  static constexpr GUID iid = "{EB09B123-68FE-445B-9A18-C9F9197D8210}"_guid;
  virtual HRESULT get_Keycode(int32_t* Keycode) = 0;
  virtual HRESULT get_Modifiers(int32_t* Modifiers) = 0;
};

// A text to try dragging with; it also answers IDataObject.
struct IUltraGridDataObject : IDispatch {
  using Base = IDispatch;
  static constexpr GUID iid = "{755FE56B-B58E-11D4-BA85-60AA26000000}"_guid;
};

// ---- a grid as a list of properties

struct IPropertyGridAdapter : IUnknown {
  using Base = IUnknown;
  // Turns a grid into two columns, names on the left and values on the right. The `Index` answered
  // when a property is added is the key under which `IPropertyGridEvents` asks for its text,
  // format and editor.
  static constexpr GUID iid = "{2EA57736-6C62-11D5-BB3D-24634E000000}"_guid;
  // The caller has to keep grid and handler alive until `Unadvise`; released earlier, they leave
  // the adapter with dangling pointers. Not counting them also avoids a cycle when the handler
  // owns the adapter.
  virtual HRESULT Advise(IUltraGrid* Grid, IPropertyGridEvents* EventHandler) = 0;  // neither is counted
  virtual HRESULT Unadvise() = 0;
  virtual HRESULT put_LeftColumnWidth(int32_t LeftColumnWidth) = 0;
  virtual HRESULT get_LeftColumnWidth(int32_t* LeftColumnWidth) = 0;
  virtual HRESULT put_RightColumnWidth(int32_t RightColumnWidth) = 0;
  virtual HRESULT get_RightColumnWidth(int32_t* RightColumnWidth) = 0;
  virtual HRESULT put_LeftColumnCaption(BSTR LeftColumnCaption) = 0;
  virtual HRESULT get_LeftColumnCaption(BSTR* LeftColumnCaption) = 0;
  virtual HRESULT put_RightColumnCaption(BSTR RightColumnCaption) = 0;
  virtual HRESULT get_RightColumnCaption(BSTR* RightColumnCaption) = 0;
  virtual HRESULT put_Locked(VARIANT_BOOL Locked) = 0;
  virtual HRESULT get_Locked(VARIANT_BOOL* Locked) = 0;
  virtual HRESULT put_SyntaxColoring(VARIANT_BOOL SyntaxColoring) = 0;
  virtual HRESULT get_SyntaxColoring(VARIANT_BOOL* SyntaxColoring) = 0;
  virtual HRESULT put_LockedColor(uint32_t LockedColor) = 0;
  virtual HRESULT get_LockedColor(uint32_t* LockedColor) = 0;
  virtual HRESULT put_ErrorColor(uint32_t ErrorColor) = 0;
  virtual HRESULT get_ErrorColor(uint32_t* ErrorColor) = 0;
  virtual HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) = 0;
  virtual HRESULT get_ReadOnly(VARIANT_BOOL* ReadOnly) = 0;
  // Gives only the name. The value is asked for through `get_RightColumnText`, so the handler has
  // to be able to answer for the new index; `RefreshProperty` is for values that have changed
  // since.
  virtual HRESULT AddProperty(BSTR Name, VARIANT_BOOL Locked, int32_t* Index) = 0;
  // Here the value is handed over at once, together with its format, for texts that need no answer
  // from the handler.
  virtual HRESULT AddStaticProperty(BSTR Name, BSTR Value, ITextFormat* TextFormat, VARIANT_BOOL Locked,
                                    int32_t* Index) = 0;
  virtual HRESULT RefreshProperty(int32_t Index) = 0;
};

// A row's questions, reduced to one index: the column is settled by the member's name, left or
// right, and editing concerns the value.
struct IPropertyGridEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{91B94D21-6C74-11D5-BB3D-24634E000000}"_guid;
  virtual HRESULT get_LeftColumnFormat(int32_t Index, ITextFormat** LeftColumnFormat) = 0;
  virtual HRESULT get_RightColumnText(int32_t Index, BSTR* RightColumnText) = 0;
  virtual HRESULT get_RightColumnFormat(int32_t Index, ITextFormat** RightColumnFormat) = 0;
  virtual HRESULT get_RightColumnTextValid(int32_t Index, VARIANT_BOOL* RightColumnTextValid) = 0;
  virtual HRESULT get_EditInfo(int32_t Index, IGridCellEdit** EditInfo) = 0;
  // As with rows, the index is named only here. The handler keeps it and the control until
  // `StopInPlaceOp`, because `UpdateValue` and the key members don't repeat them.
  virtual HRESULT StartInPlaceOp(int32_t Index, IDispatch* Control) = 0;
  virtual HRESULT UpdateValue(VARIANT_BOOL* Valid) = 0;
  virtual HRESULT InPlaceEditValueChanged(VARIANT_BOOL* Valid) = 0;
  virtual HRESULT StopInPlaceOp() = 0;
  virtual HRESULT TranslateAccelerator(int32_t Keycode, int32_t ModifierKeys, VARIANT_BOOL* Handled) = 0;
  // Gets no index, unlike the row's version with its column, so the arguments alone don't tell
  // which property is meant.
  virtual HRESULT IsAutoEditChar(int32_t Char, VARIANT_BOOL* IsAutoEditChar) = 0;
};

// Class ids, for CoCreateInstance; the iids above name interfaces. Some pairs differ by a single
// digit, such as 755FE56C here and 755FE56B for the data object's interface, so a mix-up is easy
// to overlook and ends in a failed creation or query.
inline constexpr GUID CLSID_UltraGrid = "{604E0540-8E39-11D4-B8CD-00508B03EE51}"_guid;
inline constexpr GUID CLSID_UltraGridDataObject = "{755FE56C-B58E-11D4-BA85-60AA26000000}"_guid;
inline constexpr GUID CLSID_GridColumn = "{40A024C1-5273-11D4-BA21-60D6E2000000}"_guid;
inline constexpr GUID CLSID_TextFormat = "{7C612588-B1AF-11D4-BA7C-FAD3D6000000}"_guid;
inline constexpr GUID CLSID_ReadOnlyGridRow = "{1AD29407-9FCC-4198-B633-DEFB6AE500A7}"_guid;
inline constexpr GUID CLSID_PropertyGridAdapter = "{2EA57737-6C62-11D5-BB3D-24634E000000}"_guid;
inline constexpr GUID CLSID_GridCellEditBasic = "{7C947AD0-ADF1-11D4-BA7C-FAD3D6000000}"_guid;
inline constexpr GUID CLSID_GridCellEditText = "{B9FC9FB7-77F4-41F9-9DEF-B85E363E27FC}"_guid;
inline constexpr GUID CLSID_GridCellEditInteger = "{3B4F36EF-FC1E-481C-834F-21702E2CF5A2}"_guid;
inline constexpr GUID CLSID_GridCellEditDecimal = "{AB2E86A7-2821-42CC-BBEC-377A8430CC1F}"_guid;
inline constexpr GUID CLSID_GridCellEditComboBox = "{7C947AD2-ADF1-11D4-BA7C-FAD3D6000000}"_guid;
inline constexpr GUID CLSID_GridCellEditActiveX = "{7C947AD4-ADF1-11D4-BA7C-FAD3D6000000}"_guid;
inline constexpr GUID CLSID_GridCellEditFileDialog = "{9B33F684-FCC5-4465-9769-1C56A315C34E}"_guid;

// ---- members by number, for stored properties and connected sinks

enum DISPID_IUltraGrid : int32_t {
  // The negative numbers are OLE's stock ids for tab stop, window, enabled and font. Containers
  // look for these, so the properties can't be numbered along with the others.
  DISPID_IUltraGrid_TabStop = -516,
  DISPID_IUltraGrid_Window = -515,
  DISPID_IUltraGrid_Enabled = -514,
  DISPID_IUltraGrid_Font = -512,
  // One number serves getter and setter; the flags of IDispatch::Invoke tell which is meant. Forms
  // and scripts that are already built keep the numbers, so a new member takes a new one at the
  // end.
  DISPID_IUltraGrid_GridLines = 1,
  DISPID_IUltraGrid_CellTip = 2,
  DISPID_IUltraGrid_BorderStyle = 3,
  DISPID_IUltraGrid_EatTabKey = 4,
  DISPID_IUltraGrid_AutoFillArea = 5,
  DISPID_IUltraGrid_SelectionMode = 6,
  DISPID_IUltraGrid_FullRowSelect = 7,
  DISPID_IUltraGrid_KeepSelAlways = 8,
  DISPID_IUltraGrid_ActiveCellClearsSel = 9,
  DISPID_IUltraGrid_ShowSelAlways = 10,
  DISPID_IUltraGrid_KeepFocusCell = 11,
  DISPID_IUltraGrid_AutoStoreCell = 12,
  DISPID_IUltraGrid_ReadOnlyRowColor = 13,
  DISPID_IUltraGrid_RowCount = 14,
  DISPID_IUltraGrid_Row = 15,
  DISPID_IUltraGrid_Index = 16,
  DISPID_IUltraGrid_InsertRow = 17,
  DISPID_IUltraGrid_Clear = 18,
  DISPID_IUltraGrid_Refresh = 19,
  DISPID_IUltraGrid_SelectRow = 20,
  DISPID_IUltraGrid_SelectedRowCount = 21,
  DISPID_IUltraGrid_SelectAllRows = 22,
  DISPID_IUltraGrid_SelectedRowsIndex = 23,
  DISPID_IUltraGrid_RemoveSelectedRows = 24,
  DISPID_IUltraGrid_ReadOnlyRow = 25,
  DISPID_IUltraGrid_ReadOnlyRowsIndex = 26,
  DISPID_IUltraGrid_MoveRow = 27,
  DISPID_IUltraGrid_RemoveRow = 28,
  DISPID_IUltraGrid_Column = 29,
  DISPID_IUltraGrid_ColumnCount = 30,
  DISPID_IUltraGrid_AppendColumn = 31,
  DISPID_IUltraGrid_RemoveColumn = 32,
  DISPID_IUltraGrid_RemoveAllColumns = 33,
  DISPID_IUltraGrid_HeaderVisible = 34,
  DISPID_IUltraGrid_LeftColumnVisible = 35,
  DISPID_IUltraGrid_HeaderHeight = 36,
  DISPID_IUltraGrid_LeftColumnWidth = 37,
  DISPID_IUltraGrid_DefaultColumnWidth = 38,
  DISPID_IUltraGrid_LeftColumnText = 39,
  DISPID_IUltraGrid_VMRowCount = 40,
  DISPID_IUltraGrid_VMRequestedRows = 41,
  DISPID_IUltraGrid_VirtualMode = 42,
  DISPID_IUltraGrid_ActiveRow = 43,
  DISPID_IUltraGrid_ActiveColumn = 44,
  DISPID_IUltraGrid_RowHeight = 45,
  DISPID_IUltraGrid_GetActiveCell = 46,
  DISPID_IUltraGrid_SetActiveCell = 47,
  DISPID_IUltraGrid_ResizeLeftColumn = 48,
  DISPID_IUltraGrid_ResizeColumns = 49,
  DISPID_IUltraGrid_ResizeHeader = 50,
  DISPID_IUltraGrid_ResizeRows = 51,
  DISPID_IUltraGrid_Appearance = 52,
  DISPID_IUltraGrid_CellResizeMode = 53,
  DISPID_IUltraGrid_ReadOnly = 54,
  DISPID_IUltraGrid_EatEscRet = 55,
  DISPID_IUltraGrid_StartEdit = 56,
  DISPID_IUltraGrid_StopEdit = 57,
  DISPID_IUltraGrid_IsBeingEdited = 58,
  DISPID_IUltraGrid_StateImage = 59,
  DISPID_IUltraGrid_RefreshEx = 60,
  DISPID_IUltraGrid_AddKeyAccelerator = 61,
  DISPID_IUltraGrid_AddPointerAccelerator = 62,
  DISPID_IUltraGrid_EnsureVisible = 63,
  DISPID_IUltraGrid_GetTopLeftCell = 64,
  DISPID_IUltraGrid_GetCellFromPos = 65,
  DISPID_IUltraGrid_RegionHwnd = 66,
  DISPID_IUltraGrid_RemoveKeyAccelerator = 67,
  DISPID_IUltraGrid_RemovePointerAccelerator = 68,
  DISPID_IUltraGrid_DoDragDrop = 69,
  DISPID_IUltraGrid_CachedRowsIndex = 70,
  DISPID_IUltraGrid_RowSelected = 71,
  DISPID_IUltraGrid_GetTextExtent = 72,
  DISPID_IUltraGrid_SetTopLeftCell = 73,
  DISPID_IUltraGrid_ClearRowSelection = 74,
  DISPID_IUltraGrid_DelegateLastRet = 75,
};

// Differs from `IUltraGridEvents::iid`: this one is for finding the connection point of dispatch
// sinks, the other for the vtable interface.
inline constexpr GUID DIID_IUltraGridEvents = "{40A024BF-5273-11D4-BA21-60D6E2000000}"_guid;
enum DISPID_IUltraGridEvents : int32_t {
  DISPID_IUltraGridEvents_RowStateChanged = 1,
  DISPID_IUltraGridEvents_BeforeModifyCell = 2,
  DISPID_IUltraGridEvents_CanRemoveRow = 3,
  DISPID_IUltraGridEvents_RowRemoved = 4,
  // The numbers don't follow the order of the members of `IUltraGridEvents`:
  // `BeforeChangeCellFocus` stands fifth there but has number 16, and 5 is `CellFocusChanged`.
  // Never derive one from the other.
  DISPID_IUltraGridEvents_CellFocusChanged = 5,
  DISPID_IUltraGridEvents_RowSelectionStateChanged = 6,
  DISPID_IUltraGridEvents_RequestRows = 7,
  DISPID_IUltraGridEvents_AfterModifyCell = 8,
  DISPID_IUltraGridEvents_AccelerateKey = 9,
  DISPID_IUltraGridEvents_AcceleratePointer = 10,
  DISPID_IUltraGridEvents_EnterFocus = 11,
  DISPID_IUltraGridEvents_KillFocus = 12,
  DISPID_IUltraGridEvents_DTDragOver = 13,
  DISPID_IUltraGridEvents_DTDragDrop = 14,
  DISPID_IUltraGridEvents_DSDragFeedback = 15,
  DISPID_IUltraGridEvents_BeforeChangeCellFocus = 16,
};

// `Value` is 1 and not 0, the number of a default member in Automation, so late-bound clients have
// to name it.
enum DISPID_IBuiltInEditBox : int32_t {
  DISPID_IBuiltInEditBox_Value = 1,
  DISPID_IBuiltInEditBox_Font = 2,
  DISPID_IBuiltInEditBox_SetSelection = 3,
  DISPID_IBuiltInEditBox_GetSelection = 4,
};
enum DISPID_IBuiltInComboBox : int32_t {
  DISPID_IBuiltInComboBox_Value = 1,
  DISPID_IBuiltInComboBox_Font = 2,
  DISPID_IBuiltInComboBox_ListVisible = 3,
  DISPID_IBuiltInComboBox_ShowList = 4,
};
