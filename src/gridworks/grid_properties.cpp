// The grid's properties. Each change asks the container first, and tells it afterwards.
#include "gridworks/ultra_grid.h"

namespace gridworks {

namespace {

constexpr int32_t kAllRegions = crHeader | crLeftColumn | crUpperLeftCorner | crData;
constexpr auto kNothing = [] {};

}  // namespace

template <class T, class Effect>
HRESULT UltraGrid::Set(int32_t property, T* member, T value, Effect effect) {
  const com::Ref<IUltraGrid> keep(this);
  if (!MayChange(property)) return S_FALSE;
  *member = value;
  effect();
  dirty_ = true;
  Changed(property);
  return S_OK;
}

template <class Effect>
HRESULT UltraGrid::SetFlag(int32_t property, bool* member, VARIANT_BOOL value, Effect effect) {
  const bool on = value != VARIANT_FALSE;
  return on == *member ? S_FALSE : Set(property, member, on, effect);
}

HRESULT UltraGrid::SetFlag(int32_t property, bool* member, VARIANT_BOOL value) {
  return SetFlag(property, member, value, kNothing);
}

HRESULT UltraGrid::get_Window(int32_t* window) { return Get(static_cast<int32_t>(hwnd()), window); }

// ---- switches without an effect at once

HRESULT UltraGrid::put_TabStop(VARIANT_BOOL on) {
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
  return SetFlag(DISPID_IUltraGrid_FullRowSelect, &settings_.fullRowSelect, on, [&] { Repaint(crData); });
}
HRESULT UltraGrid::put_ShowSelAlways(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_ShowSelAlways, &settings_.showSelAlways, on, [&] { Repaint(crData); });
}
HRESULT UltraGrid::put_GridLines(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_GridLines, &settings_.gridLines, on, [&] { Repaint(crData); });
}
HRESULT UltraGrid::put_StateImage(VARIANT_BOOL on) {
  return Set(DISPID_IUltraGrid_StateImage, &settings_.stateImage, on != VARIANT_FALSE,
             [&] { Repaint(crLeftColumn); });
}
HRESULT UltraGrid::put_AutoFillArea(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_AutoFillArea, &settings_.autoFillArea, on, [&] { PlaceRegions(); });
}
HRESULT UltraGrid::put_HeaderVisible(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_HeaderVisible, &settings_.headerVisible, on, [&] { PlaceRegions(); });
}
HRESULT UltraGrid::put_LeftColumnVisible(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_LeftColumnVisible, &settings_.leftColumnVisible, on,
                 [&] { PlaceRegions(); });
}
HRESULT UltraGrid::put_EatEscRet(VARIANT_BOOL on) {
  const HRESULT result = SetFlag(DISPID_IUltraGrid_EatEscRet, &settings_.eatEscRet, on);
  if (result == S_OK && hwnd() && site()) site()->OnControlInfoChanged();
  return result;
}
HRESULT UltraGrid::put_KeepFocusCell(VARIANT_BOOL on) {
  return SetFlag(DISPID_IUltraGrid_KeepFocusCell, &settings_.keepFocusCell, on, [&] {
    if (settings_.keepFocusCell || focused_) return;
    active_ = {};
    Repaint(crData);
  });
}
HRESULT UltraGrid::put_Enabled(VARIANT_BOOL on) {
  return Set(DISPID_IUltraGrid_Enabled, &settings_.enabled, on != VARIANT_FALSE, [&] {
    if (hwnd()) ui::EnableWindow(hwnd(), settings_.enabled);
    Repaint(kAllRegions);
  });
}
HRESULT UltraGrid::put_ReadOnly(VARIANT_BOOL on) {
  return Set(DISPID_IUltraGrid_ReadOnly, &settings_.readOnly, on != VARIANT_FALSE,
             [&] { Repaint(kAllRegions); });
}

// ---- choices

HRESULT UltraGrid::put_BorderStyle(BorderStyleSettings style) {
  if (style == settings_.borderStyle) return S_OK;
  return Set(DISPID_IUltraGrid_BorderStyle, &settings_.borderStyle, style, [&] { ApplyBorder(); });
}
HRESULT UltraGrid::put_SelectionMode(SelectionModeType mode) {
  if (mode == settings_.selectionMode) return S_OK;
  return Set(DISPID_IUltraGrid_SelectionMode, &settings_.selectionMode, mode, kNothing);
}
HRESULT UltraGrid::put_Appearance(AppearanceType appearance) {
  if (appearance == settings_.appearance) return S_OK;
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

void UltraGrid::ApplyBorder() {
  if (!hwnd()) return;
  ui::ModifyStyle(hwnd(), ui::WS_BORDER, ui::FlagIf(settings_.borderStyle == bsFlat, ui::WS_BORDER));
  ui::SetExStyle(hwnd(), (ui::GetExStyle(hwnd()) & ~uint32_t{ui::WS_EX_CLIENTEDGE}) |
                             ui::FlagIf(settings_.borderStyle == bs3D, ui::WS_EX_CLIENTEDGE));
  ui::SetWindowPos(
      hwnd(), 0, {},
      ui::SWP_NOSIZE | ui::SWP_NOMOVE | ui::SWP_NOZORDER | ui::SWP_NOACTIVATE | ui::SWP_FRAMECHANGED);
}

// ---- sizes and colours

HRESULT UltraGrid::put_DefaultColumnWidth(int32_t width) {
  if (width < 0) return E_INVALIDARG;
  return Set(DISPID_IUltraGrid_DefaultColumnWidth, &settings_.defaultColumnWidth, width, kNothing);
}
HRESULT UltraGrid::put_RowHeight(int32_t height) {
  if (height < kSmallestSize) return E_INVALIDARG;
  return Set(DISPID_IUltraGrid_RowHeight, &settings_.rowHeight, height, [&] {
    UpdateScrollBars();
    Repaint(crLeftColumn | crData);
    editing_.PlaceEditor();
  });
}
HRESULT UltraGrid::put_HeaderHeight(int32_t height) {
  if (height < kSmallestSize) return E_INVALIDARG;
  return Set(DISPID_IUltraGrid_HeaderHeight, &settings_.headerHeight, height, [&] { PlaceRegions(); });
}
HRESULT UltraGrid::put_LeftColumnWidth(int32_t width) {
  if (width < kSmallestSize) return E_INVALIDARG;
  return Set(DISPID_IUltraGrid_LeftColumnWidth, &settings_.leftColumnWidth, width, [&] { PlaceRegions(); });
}
HRESULT UltraGrid::put_ReadOnlyRowColor(uint32_t color) {
  return Set(DISPID_IUltraGrid_ReadOnlyRowColor, &settings_.readOnlyRowColor, color,
             [&] { Repaint(crData); });
}

HRESULT UltraGrid::SetFont(com::Ref<IFontDisp> font) {
  return Set(DISPID_IUltraGrid_Font, &font_, std::move(font), [&] { Repaint(kAllRegions); });
}
HRESULT UltraGrid::putref_Font(IFontDisp* font) { return SetFont(font); }
HRESULT UltraGrid::put_Font(IFontDisp* font) {
  com::Ref<IFont> copy;
  if (const auto original = com::Query<IFont>(font)) RETURN_IF_FAILED(original->Clone(copy.Out()));
  return SetFont(copy.As<IFontDisp>());
}

// ---- by number

namespace {

template <class T>
HRESULT FromVariant(const VARIANT& given, T* value) {
  com::Variant converted;
  if constexpr (std::is_same_v<T, VARIANT_BOOL>) {
    RETURN_IF_FAILED(com::ChangeType(&converted, &given, VT_BOOL));
    *value = converted.boolVal;
  } else {
    RETURN_IF_FAILED(com::ChangeType(&converted, &given, std::is_same_v<T, uint32_t> ? VT_UI4 : VT_I4));
    *value = static_cast<T>(converted.lVal);
  }
  return S_OK;
}

template <class T>
com::Variant ToVariant(T value) {
  if constexpr (std::is_same_v<T, VARIANT_BOOL>) return com::Variant(value != VARIANT_FALSE);
  com::Variant number(static_cast<int32_t>(value));
  if constexpr (std::is_same_v<T, uint32_t>) number.vt = VT_UI4;
  return number;
}

struct Property {
  int32_t number;
  HRESULT (*put)(IUltraGrid& grid, const VARIANT& value);
  HRESULT (*get)(IUltraGrid& grid, VARIANT* value);
};

template <auto put, auto get, class T>
constexpr Property Describe(int32_t number, HRESULT (IUltraGrid::*)(T)) {
  return {number,
          [](IUltraGrid& grid, const VARIANT& given) {
            T value{};
            RETURN_IF_FAILED(FromVariant(given, &value));
            return (grid.*put)(value);
          },
          [](IUltraGrid& grid, VARIANT* out) {
            T value{};
            RETURN_IF_FAILED((grid.*get)(&value));
            return ToVariant(value).CopyTo(out);
          }};
}

template <auto put, auto get>
constexpr Property Describe(int32_t number) {
  return Describe<put, get>(number, put);
}

using G = IUltraGrid;
constexpr Property kProperties[] = {
    Describe<&G::put_TabStop, &G::get_TabStop>(DISPID_IUltraGrid_TabStop),
    Describe<&G::put_Enabled, &G::get_Enabled>(DISPID_IUltraGrid_Enabled),
    Describe<&G::put_ReadOnly, &G::get_ReadOnly>(DISPID_IUltraGrid_ReadOnly),
    Describe<&G::put_ReadOnlyRowColor, &G::get_ReadOnlyRowColor>(DISPID_IUltraGrid_ReadOnlyRowColor),
    Describe<&G::put_GridLines, &G::get_GridLines>(DISPID_IUltraGrid_GridLines),
    Describe<&G::put_CellTip, &G::get_CellTip>(DISPID_IUltraGrid_CellTip),
    Describe<&G::put_BorderStyle, &G::get_BorderStyle>(DISPID_IUltraGrid_BorderStyle),
    Describe<&G::put_EatTabKey, &G::get_EatTabKey>(DISPID_IUltraGrid_EatTabKey),
    Describe<&G::put_AutoFillArea, &G::get_AutoFillArea>(DISPID_IUltraGrid_AutoFillArea),
    Describe<&G::put_SelectionMode, &G::get_SelectionMode>(DISPID_IUltraGrid_SelectionMode),
    Describe<&G::put_FullRowSelect, &G::get_FullRowSelect>(DISPID_IUltraGrid_FullRowSelect),
    Describe<&G::put_KeepSelAlways, &G::get_KeepSelAlways>(DISPID_IUltraGrid_KeepSelAlways),
    Describe<&G::put_ShowSelAlways, &G::get_ShowSelAlways>(DISPID_IUltraGrid_ShowSelAlways),
    Describe<&G::put_KeepFocusCell, &G::get_KeepFocusCell>(DISPID_IUltraGrid_KeepFocusCell),
    Describe<&G::put_AutoStoreCell, &G::get_AutoStoreCell>(DISPID_IUltraGrid_AutoStoreCell),
    Describe<&G::put_HeaderVisible, &G::get_HeaderVisible>(DISPID_IUltraGrid_HeaderVisible),
    Describe<&G::put_LeftColumnVisible, &G::get_LeftColumnVisible>(DISPID_IUltraGrid_LeftColumnVisible),
    Describe<&G::put_HeaderHeight, &G::get_HeaderHeight>(DISPID_IUltraGrid_HeaderHeight),
    Describe<&G::put_LeftColumnWidth, &G::get_LeftColumnWidth>(DISPID_IUltraGrid_LeftColumnWidth),
    Describe<&G::put_DefaultColumnWidth, &G::get_DefaultColumnWidth>(DISPID_IUltraGrid_DefaultColumnWidth),
    Describe<&G::put_LeftColumnText, &G::get_LeftColumnText>(DISPID_IUltraGrid_LeftColumnText),
    Describe<&G::put_VirtualMode, &G::get_VirtualMode>(DISPID_IUltraGrid_VirtualMode),
    Describe<&G::put_RowHeight, &G::get_RowHeight>(DISPID_IUltraGrid_RowHeight),
    Describe<&G::put_ResizeLeftColumn, &G::get_ResizeLeftColumn>(DISPID_IUltraGrid_ResizeLeftColumn),
    Describe<&G::put_ResizeColumns, &G::get_ResizeColumns>(DISPID_IUltraGrid_ResizeColumns),
    Describe<&G::put_ResizeHeader, &G::get_ResizeHeader>(DISPID_IUltraGrid_ResizeHeader),
    Describe<&G::put_ResizeRows, &G::get_ResizeRows>(DISPID_IUltraGrid_ResizeRows),
    Describe<&G::put_Appearance, &G::get_Appearance>(DISPID_IUltraGrid_Appearance),
    Describe<&G::put_CellResizeMode, &G::get_CellResizeMode>(DISPID_IUltraGrid_CellResizeMode),
    Describe<&G::put_EatEscRet, &G::get_EatEscRet>(DISPID_IUltraGrid_EatEscRet),
    Describe<&G::put_StateImage, &G::get_StateImage>(DISPID_IUltraGrid_StateImage),
    Describe<&G::put_DelegateLastRet, &G::get_DelegateLastRet>(DISPID_IUltraGrid_DelegateLastRet),
    Describe<&G::put_ActiveCellClearsSel, &G::get_ActiveCellClearsSel>(DISPID_IUltraGrid_ActiveCellClearsSel),
    Describe<&G::put_ActiveRow, &G::get_ActiveRow>(DISPID_IUltraGrid_ActiveRow),
    Describe<&G::put_ActiveColumn, &G::get_ActiveColumn>(DISPID_IUltraGrid_ActiveColumn),
};

}  // namespace

HRESULT UltraGrid::Invoke(int32_t member, uint16_t flags, DISPPARAMS* arguments, VARIANT* result) {
  const bool put = flags & (DISPATCH_PROPERTYPUT | DISPATCH_PROPERTYPUTREF);
  if (put && (!arguments || arguments->cArgs != 1)) return DISP_E_PARAMNOTFOUND;
  if (!put && !result) return E_POINTER;
  if (member == DISPID_IUltraGrid_Font) {
    if (!put) return com::Variant::Dispatch(font_).CopyTo(result);
    const auto font = com::Variant(*arguments->rgvarg).Object<IFontDisp>();
    return flags & DISPATCH_PROPERTYPUTREF ? putref_Font(font) : put_Font(font);
  }
  for (const Property& property : kProperties) {
    if (property.number == member)
      return put ? property.put(*this, *arguments->rgvarg) : property.get(*this, result);
  }
  return DISP_E_MEMBERNOTFOUND;
}

}  // namespace gridworks
