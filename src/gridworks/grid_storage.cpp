// The stored form of a grid; see the class.

#include "com/persist.h"
#include "common/stream_items.h"
#include "gridworks/ultra_grid.h"

namespace gridworks {

namespace {

// In the order in which they are stored.
constexpr int32_t kStored[] = {
    DISPID_IUltraGrid_TabStop,
    DISPID_IUltraGrid_Enabled,
    DISPID_IUltraGrid_Font,
    DISPID_IUltraGrid_ReadOnly,
    DISPID_IUltraGrid_ReadOnlyRowColor,
    DISPID_IUltraGrid_GridLines,
    DISPID_IUltraGrid_CellTip,
    DISPID_IUltraGrid_BorderStyle,
    DISPID_IUltraGrid_EatTabKey,
    DISPID_IUltraGrid_AutoFillArea,
    DISPID_IUltraGrid_SelectionMode,
    DISPID_IUltraGrid_FullRowSelect,
    DISPID_IUltraGrid_KeepSelAlways,
    DISPID_IUltraGrid_ShowSelAlways,
    DISPID_IUltraGrid_KeepFocusCell,
    DISPID_IUltraGrid_AutoStoreCell,
    DISPID_IUltraGrid_HeaderVisible,
    DISPID_IUltraGrid_LeftColumnVisible,
    DISPID_IUltraGrid_HeaderHeight,
    DISPID_IUltraGrid_LeftColumnWidth,
    DISPID_IUltraGrid_DefaultColumnWidth,
    DISPID_IUltraGrid_LeftColumnText,
    DISPID_IUltraGrid_VirtualMode,
    DISPID_IUltraGrid_RowHeight,
    DISPID_IUltraGrid_ResizeLeftColumn,
    DISPID_IUltraGrid_ResizeColumns,
    DISPID_IUltraGrid_ResizeHeader,
    DISPID_IUltraGrid_ResizeRows,
    DISPID_IUltraGrid_Appearance,
    DISPID_IUltraGrid_CellResizeMode,
    DISPID_IUltraGrid_EatEscRet,
    DISPID_IUltraGrid_StateImage,
    DISPID_IUltraGrid_DelegateLastRet,
    DISPID_IUltraGrid_ActiveCellClearsSel,
};
// Writes a 32-bit count, then for each column its id followed by the column object. ReadColumns
// depends on exactly this order. An empty list is just a count of 0.
HRESULT WriteColumns(IStream* stream, const std::vector<GridColumnEntry>& columns, bool clearDirty) {
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<uint32_t>(columns.size())));
  for (const GridColumnEntry& entry : columns) {
    RETURN_IF_FAILED(com::WriteValue(stream, entry.id));
    RETURN_IF_FAILED(common::WriteObjectToStream(stream, clearDirty, entry.column));
  }
  return S_OK;
}

// Appends to *columns, so the caller passes an empty list. The first failure ends the reading.
HRESULT ReadColumns(IStream* stream, std::vector<GridColumnEntry>* columns) {
  uint32_t count = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  for (; count > 0; --count) {
    GridColumnEntry entry;
    RETURN_IF_FAILED(com::ReadValue(stream, &entry.id));
    RETURN_IF_FAILED(common::ReadObjectFromStream(stream, &entry.column));
    // The stream can hold an empty object, but a column entry without a column would break code
    // that uses it unchecked.
    if (!entry.column) return E_FAIL;
    columns->push_back(std::move(entry));
  }
  return S_OK;
}

}  // namespace

// Decides what is saved and in which order. Reordering the list changes the stored form.
std::span<const int32_t> UltraGrid::StoredProperties() { return kStored; }

// The stream holds the properties, then the visible columns, then the hidden ones. Load reads in
// the same order.
HRESULT UltraGrid::Save(IStream* stream, bool clearDirty) {
  // Passes false so that the base does not mark the grid as saved while the columns can still
  // fail.
  RETURN_IF_FAILED(PropertyControl::Save(stream, false));
  RETURN_IF_FAILED(WriteColumns(stream, visible_, clearDirty));
  RETURN_IF_FAILED(WriteColumns(stream, hidden_, clearDirty));
  if (clearDirty) dirty_ = false;
  return S_OK;
}

HRESULT UltraGrid::Load(IStream* stream) {
  RETURN_IF_FAILED(PropertyControl::Load(stream));
  std::vector<GridColumnEntry> visible, hidden;
  const HRESULT result = com::Guard([&] {
    const HRESULT first = ReadColumns(stream, &visible);
    // The hidden list starts where the visible one ends, so it cannot be read once the first has
    // failed.
    return FAILED(first) ? first : ReadColumns(stream, &hidden);
  });
  // After the swaps the locals hold the old columns, which are let go on return, when the members
  // are already replaced.
  visible_.swap(visible);
  hidden_.swap(hidden);
  return result;
}

// Must keep pace with Save: the 8 is two 4-byte counts, one for each list. Three columns make
// kPropertyRoom + 8 + 3 * 4 plus the columns' own sizes.
HRESULT UltraGrid::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  *size = kPropertyRoom + 8;
  for (const auto* list : {&visible_, &hidden_}) {
    for (const GridColumnEntry& entry : *list) {
      uint64_t own = 0;
      RETURN_IF_FAILED(common::GetObjectStreamSizeMax(entry.column, &own));
      *size += 4 + own;
    }
  }
  return S_OK;
}

}  // namespace gridworks
