// The grid's properties. Each change asks the container first, and tells it afterwards.
#include "gridworks/ultra_grid.h"

namespace gridworks {

namespace {

// For changes that alter the look of the whole control, such as put_Enabled and put_ReadOnly.
constexpr int32_t kAllRegions = crHeader | crLeftColumn | crUpperLeftCorner | crData;
// The effect for properties that are merely read later on, so that nothing has to be redrawn or
// laid out when they change.
constexpr auto kNothing = [] {};

}  // namespace

// Turns a VARIANT_BOOL into a plain bool first, so that 1 and VARIANT_TRUE (-1) count as the same
// value. If the switch already stands that way the answer is S_FALSE: the container is not asked
// and effect does not run. Otherwise Set does the work, and effect may rely on *member holding the
// new value.
template <class Effect>
HRESULT UltraGrid::SetFlag(int32_t property, bool* member, VARIANT_BOOL value, Effect effect) {
  const bool on = value != VARIANT_FALSE;
  return on == *member ? S_FALSE : Set(property, member, on, effect);
}

// For switches that need no effect; the answer for an unchanged value is the same S_FALSE.
HRESULT UltraGrid::SetFlag(int32_t property, bool* member, VARIANT_BOOL value) {
  return SetFlag(property, member, value, kNothing);
}

// ---- switches without an effect at once

HRESULT UltraGrid::put_TabStop(VARIANT_BOOL on) {
  // Goes to Set directly, so setting the same value again does not end in SetFlag's S_FALSE.
  // StateImage, Enabled and ReadOnly do likewise.
  return Set(DISPID_IUltraGrid_TabStop, &settings_.tabStop, on != VARIANT_FALSE, kNothing);
}
HRESULT UltraGrid::put_CellTip(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_CellTip, &settings_.cellTip, on);
}
HRESULT UltraGrid::put_EatTabKey(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_EatTabKey, &settings_.eatTabKey, on);
}
HRESULT UltraGrid::put_DelegateLastRet(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_DelegateLastRet, &settings_.delegateLastRet, on);
}
HRESULT UltraGrid::put_KeepSelAlways(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_KeepSelAlways, &settings_.keepSelAlways, on);
}
HRESULT UltraGrid::put_ActiveCellClearsSel(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_ActiveCellClearsSel, &settings_.activeCellClearsSel, on);
}
HRESULT UltraGrid::put_AutoStoreCell(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_AutoStoreCell, &settings_.autoStoreCell, on);
}
HRESULT UltraGrid::put_ResizeLeftColumn(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_ResizeLeftColumn, &settings_.resizeLeftColumn, on);
}
HRESULT UltraGrid::put_ResizeColumns(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_ResizeColumns, &settings_.resizeColumns, on);
}
HRESULT UltraGrid::put_ResizeHeader(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_ResizeHeader, &settings_.resizeHeader, on);
}
HRESULT UltraGrid::put_ResizeRows(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_ResizeRows, &settings_.resizeRows, on);
}

// ---- switches that show

HRESULT UltraGrid::put_FullRowSelect(VARIANT_BOOL on) {
  // Only the data region is repainted, as the header and left column do not depend on this switch.
  return SetFlag(DISPID_IUltraGrid_FullRowSelect, &settings_.fullRowSelect, on, [&] { Repaint(crData); });
}
HRESULT UltraGrid::put_ShowSelAlways(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_ShowSelAlways, &settings_.showSelAlways, on, [&] { Repaint(crData); });
}
HRESULT UltraGrid::put_GridLines(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_GridLines, &settings_.gridLines, on, [&] { Repaint(crData); });
}
HRESULT UltraGrid::put_StateImage(VARIANT_BOOL on) {
  // The left column alone is repainted; the cells stay as they are.
  return Set(DISPID_IUltraGrid_StateImage, &settings_.stateImage, on != VARIANT_FALSE,
             [&] { Repaint(crLeftColumn); });
}
HRESULT UltraGrid::put_AutoFillArea(VARIANT_BOOL on) {
  // This changes how the regions share the window, so they are placed anew and not just repainted.
  return SetFlag(DISPID_IUltraGrid_AutoFillArea, &settings_.autoFillArea, on, [&] { PlaceRegions(); });
}
HRESULT UltraGrid::put_HeaderVisible(VARIANT_BOOL on) {
  // Showing or hiding the header moves the other regions, which a repaint alone would leave where
  // they were.
  return SetFlag(DISPID_IUltraGrid_HeaderVisible, &settings_.headerVisible, on, [&] { PlaceRegions(); });
}
HRESULT UltraGrid::put_LeftColumnVisible(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_LeftColumnVisible, &settings_.leftColumnVisible, on,
                 [&] { PlaceRegions(); });
}
// The container keeps what a control has told it about Return and Escape, so it has to be told to
// ask again.
HRESULT UltraGrid::put_EatEscRet(VARIANT_BOOL on) {
  const HRESULT result = SetFlag(DISPID_IUltraGrid_EatEscRet, &settings_.eatEscRet, on);
  // Only a real change counts: S_FALSE for an unchanged switch is skipped. Without a window or a
  // site there is nobody to notify yet.
  if (result == S_OK && hwnd() && site()) site()->OnControlInfoChanged();
  return result;
}
HRESULT UltraGrid::put_KeepFocusCell(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_KeepFocusCell, &settings_.keepFocusCell, on, [&] {
    // Reads the new value. Switching on needs nothing, and a grid with the focus keeps its active
    // cell either way. Only switching off without the focus goes on to drop the cell.
    if (settings_.keepFocusCell || focused_) return;
    active_ = {};
    Repaint(crData);
  });
}
// The setting is stored with or without a window; the window, if there is one, is brought into
// line by the effect.
HRESULT UltraGrid::put_Enabled(VARIANT_BOOL on) {
  return Set(DISPID_IUltraGrid_Enabled, &settings_.enabled, on != VARIANT_FALSE, [&] {
    if (hwnd()) ui::EnableWindow(hwnd(), settings_.enabled);
    Repaint(kAllRegions);
  });
}
HRESULT UltraGrid::put_ReadOnly(VARIANT_BOOL on) {
  return Set(DISPID_IUltraGrid_ReadOnly, &settings_.readOnly, on != VARIANT_FALSE, [&] {
    // Only a switch to read-only can end an edit, and only one that editing_ now reports as
    // refused. This comes before the repaint, so the regions are drawn without that edit.
    if (settings_.readOnly && editing_.Refused()) editing_.Stop(false, false);
    Repaint(kAllRegions);
  });
}

// ---- choices

HRESULT UltraGrid::put_BorderStyle(BorderStyleSettings style) {
  // The choices return S_OK for an unchanged value, where SetFlag gives S_FALSE. Either way the
  // container is not bothered.
  if (style == settings_.borderStyle) return S_OK;
  return Set(DISPID_IUltraGrid_BorderStyle, &settings_.borderStyle, style,
             [&] { common::ApplyControlBorder(hwnd(), style); });
}
HRESULT UltraGrid::put_SelectionMode(SelectionModeType mode) {
  // An existing selection is left alone; the new mode is just stored.
  if (mode == settings_.selectionMode) return S_OK;
  return Set(DISPID_IUltraGrid_SelectionMode, &settings_.selectionMode, mode, kNothing);
}
HRESULT UltraGrid::put_Appearance(AppearanceType appearance) {
  if (appearance == settings_.appearance) return S_OK;
  // The data region is left out, so cells are not redrawn for a new look of the header, left
  // column and corner.
  return Set(DISPID_IUltraGrid_Appearance, &settings_.appearance, appearance,
             [&] { Repaint(crHeader | crLeftColumn | crUpperLeftCorner); });
}
HRESULT UltraGrid::put_LeftColumnText(LeftColumnTextType text) {
  if (text == settings_.leftColumnText) return S_OK;
  return Set(DISPID_IUltraGrid_LeftColumnText, &settings_.leftColumnText, text,
             [&] { Repaint(crLeftColumn); });
}
HRESULT UltraGrid::put_CellResizeMode(CellResizeMode mode) {
  if (mode == settings_.cellResizeMode) return S_OK;
  return Set(DISPID_IUltraGrid_CellResizeMode, &settings_.cellResizeMode, mode, kNothing);
}

// ---- sizes and colours

HRESULT UltraGrid::put_DefaultColumnWidth(int32_t width) {
  // Zero is allowed, unlike for the sizes below. Nothing is repainted or placed anew, so columns
  // on screen do not move because of this call.
  if (width < 0) return E_INVALIDARG;
  return Set(DISPID_IUltraGrid_DefaultColumnWidth, &settings_.defaultColumnWidth, width, kNothing);
}
HRESULT UltraGrid::put_RowHeight(int32_t height) {
  // The lower limit is checked before Set, so a refused height reaches neither the container nor
  // settings_.
  if (height < kSmallestSize) return E_INVALIDARG;
  return Set(DISPID_IUltraGrid_RowHeight, &settings_.rowHeight, height, [&] {
    // Another height changes how many rows fit, so the scroll range comes first. The open editor
    // is moved last, to where its cell now lies.
    UpdateScrollBars();
    Repaint(crLeftColumn | crData);
    editing_.PlaceEditor();
  });
}
HRESULT UltraGrid::put_HeaderHeight(int32_t height) {
  if (height < kSmallestSize) return E_INVALIDARG;
  // The header's height decides where the regions below it begin, hence the new placement.
  return Set(DISPID_IUltraGrid_HeaderHeight, &settings_.headerHeight, height, [&] { PlaceRegions(); });
}
HRESULT UltraGrid::put_LeftColumnWidth(int32_t width) {
  if (width < kSmallestSize) return E_INVALIDARG;
  // As with the header's height, the neighbouring regions move along.
  return Set(DISPID_IUltraGrid_LeftColumnWidth, &settings_.leftColumnWidth, width, [&] { PlaceRegions(); });
}
HRESULT UltraGrid::put_ReadOnlyRowColor(uint32_t color) {
  // Any 32-bit value is taken as it is. Only the data region shows this colour.
  return Set(DISPID_IUltraGrid_ReadOnlyRowColor, &settings_.readOnlyRowColor, color,
             [&] { Repaint(crData); });
}

// ---- by number

namespace {

using G = IUltraGrid;
// Ties each property number to its put and get, so that generic code can reach a property without
// knowing its method. Changes made through this table run the same checks and effects as a direct
// call. ActiveRow and ActiveColumn stand here but not among StoredProperties, so they can be
// reached by number without being saved. A new property needs an entry here and, if it is to be
// saved, one in that list too.
constexpr common::ControlProperty<G> kProperties[] = {
    common::DescribeProperty<&G::put_TabStop, &G::get_TabStop>(DISPID_IUltraGrid_TabStop),
    common::DescribeProperty<&G::put_Enabled, &G::get_Enabled>(DISPID_IUltraGrid_Enabled),
    common::DescribeFont<G>(DISPID_IUltraGrid_Font),
    common::DescribeProperty<&G::put_ReadOnly, &G::get_ReadOnly>(DISPID_IUltraGrid_ReadOnly),
    common::DescribeProperty<&G::put_ReadOnlyRowColor, &G::get_ReadOnlyRowColor>(
        DISPID_IUltraGrid_ReadOnlyRowColor),
    common::DescribeProperty<&G::put_GridLines, &G::get_GridLines>(DISPID_IUltraGrid_GridLines),
    common::DescribeProperty<&G::put_CellTip, &G::get_CellTip>(DISPID_IUltraGrid_CellTip),
    common::DescribeProperty<&G::put_BorderStyle, &G::get_BorderStyle>(DISPID_IUltraGrid_BorderStyle),
    common::DescribeProperty<&G::put_EatTabKey, &G::get_EatTabKey>(DISPID_IUltraGrid_EatTabKey),
    common::DescribeProperty<&G::put_AutoFillArea, &G::get_AutoFillArea>(DISPID_IUltraGrid_AutoFillArea),
    common::DescribeProperty<&G::put_SelectionMode, &G::get_SelectionMode>(DISPID_IUltraGrid_SelectionMode),
    common::DescribeProperty<&G::put_FullRowSelect, &G::get_FullRowSelect>(DISPID_IUltraGrid_FullRowSelect),
    common::DescribeProperty<&G::put_KeepSelAlways, &G::get_KeepSelAlways>(DISPID_IUltraGrid_KeepSelAlways),
    common::DescribeProperty<&G::put_ShowSelAlways, &G::get_ShowSelAlways>(DISPID_IUltraGrid_ShowSelAlways),
    common::DescribeProperty<&G::put_KeepFocusCell, &G::get_KeepFocusCell>(DISPID_IUltraGrid_KeepFocusCell),
    common::DescribeProperty<&G::put_AutoStoreCell, &G::get_AutoStoreCell>(DISPID_IUltraGrid_AutoStoreCell),
    common::DescribeProperty<&G::put_HeaderVisible, &G::get_HeaderVisible>(DISPID_IUltraGrid_HeaderVisible),
    common::DescribeProperty<&G::put_LeftColumnVisible, &G::get_LeftColumnVisible>(
        DISPID_IUltraGrid_LeftColumnVisible),
    common::DescribeProperty<&G::put_HeaderHeight, &G::get_HeaderHeight>(DISPID_IUltraGrid_HeaderHeight),
    common::DescribeProperty<&G::put_LeftColumnWidth, &G::get_LeftColumnWidth>(
        DISPID_IUltraGrid_LeftColumnWidth),
    common::DescribeProperty<&G::put_DefaultColumnWidth, &G::get_DefaultColumnWidth>(
        DISPID_IUltraGrid_DefaultColumnWidth),
    common::DescribeProperty<&G::put_LeftColumnText, &G::get_LeftColumnText>(
        DISPID_IUltraGrid_LeftColumnText),
    common::DescribeProperty<&G::put_VirtualMode, &G::get_VirtualMode>(DISPID_IUltraGrid_VirtualMode),
    common::DescribeProperty<&G::put_RowHeight, &G::get_RowHeight>(DISPID_IUltraGrid_RowHeight),
    common::DescribeProperty<&G::put_ResizeLeftColumn, &G::get_ResizeLeftColumn>(
        DISPID_IUltraGrid_ResizeLeftColumn),
    common::DescribeProperty<&G::put_ResizeColumns, &G::get_ResizeColumns>(DISPID_IUltraGrid_ResizeColumns),
    common::DescribeProperty<&G::put_ResizeHeader, &G::get_ResizeHeader>(DISPID_IUltraGrid_ResizeHeader),
    common::DescribeProperty<&G::put_ResizeRows, &G::get_ResizeRows>(DISPID_IUltraGrid_ResizeRows),
    common::DescribeProperty<&G::put_Appearance, &G::get_Appearance>(DISPID_IUltraGrid_Appearance),
    common::DescribeProperty<&G::put_CellResizeMode, &G::get_CellResizeMode>(
        DISPID_IUltraGrid_CellResizeMode),
    common::DescribeProperty<&G::put_EatEscRet, &G::get_EatEscRet>(DISPID_IUltraGrid_EatEscRet),
    common::DescribeProperty<&G::put_StateImage, &G::get_StateImage>(DISPID_IUltraGrid_StateImage),
    common::DescribeProperty<&G::put_DelegateLastRet, &G::get_DelegateLastRet>(
        DISPID_IUltraGrid_DelegateLastRet),
    common::DescribeProperty<&G::put_ActiveCellClearsSel, &G::get_ActiveCellClearsSel>(
        DISPID_IUltraGrid_ActiveCellClearsSel),
    common::DescribeProperty<&G::put_ActiveRow, &G::get_ActiveRow>(DISPID_IUltraGrid_ActiveRow),
    common::DescribeProperty<&G::put_ActiveColumn, &G::get_ActiveColumn>(DISPID_IUltraGrid_ActiveColumn),
};

}  // namespace

// The span points into a constant array that lasts as long as the program, so callers may keep it.
std::span<const common::ControlProperty<IUltraGrid>> UltraGrid::Properties() { return kProperties; }

}  // namespace gridworks
