// The grid's rows and columns.
#include "gridworks/ultra_grid.h"

namespace gridworks {

namespace {

// Returns row numbers as an array of VT_I4 in a VARIANT that the caller then owns. No rows give
// S_FALSE and an empty VARIANT, not an array of length 0.
HRESULT ListRows(const std::vector<int32_t>& rows, VARIANT* out) {
  if (!out) return E_INVALIDARG;
  *out = VARIANT();
  if (rows.empty()) return S_FALSE;
  com::Array<int32_t> array(VT_I4, static_cast<uint32_t>(rows.size()));
  if (!array.get()) return E_OUTOFMEMORY;
  std::copy(rows.begin(), rows.end(), array.items().begin());
  *out = array.ToVariant().Detach();
  return S_OK;
}

}  // namespace

// ---- rows

HRESULT UltraGrid::get_RowCount(int32_t* count) {
  if (!count) return E_INVALIDARG;
  *count = rows_.Count();
  return S_OK;
}

HRESULT UltraGrid::get_Row(int32_t index, IGridRow** row) {
  if (!row) return E_POINTER;
  *row = nullptr;
  if (!IsRow(index)) return E_INVALIDARG;
  // A row object already held wins. Only a virtual grid can fetch a missing one; otherwise there
  // is nothing to return.
  if (const com::Ref<IGridRow> kept = rows_.Row(index)) return kept.CopyTo(row);
  return rows_.Virtual() ? rows_.FetchOne(index, row) : E_FAIL;
}

HRESULT UltraGrid::get_Index(IGridRow* row, int32_t* index) {
  if (!index) return E_POINTER;
  if (!row) return E_INVALIDARG;
  *index = rows_.IndexOf(row);
  return S_OK;
}

HRESULT UltraGrid::get_ReadOnlyRow(int32_t row, VARIANT_BOOL* readOnly) {
  if (row >= rows_.Count()) return E_INVALIDARG;
  return Get(readOnly_.Contains(row), readOnly);
}

HRESULT UltraGrid::put_ReadOnlyRow(int32_t row, VARIANT_BOOL readOnly) {
  if (row >= rows_.Count()) return E_INVALIDARG;
  return com::Guard([&] {
    // Add and Remove tell whether the row's state changed, so setting the same state twice paints
    // nothing.
    if (readOnly ? readOnly_.Add(row) : readOnly_.Remove(row)) Repaint(crData | crLeftColumn);
  });
}

HRESULT UltraGrid::get_ReadOnlyRowsIndex(VARIANT* rows) {
  return com::Guard([&] { return ListRows(readOnly_.Rows(), rows); });
}
HRESULT UltraGrid::get_SelectedRowsIndex(VARIANT* rows) {
  return com::Guard([&] { return ListRows(selected_.Rows(), rows); });
}
HRESULT UltraGrid::get_CachedRowsIndex(VARIANT* rows) {
  return com::Guard([&] { return ListRows(rows_.KeptRows(), rows); });
}

HRESULT UltraGrid::InsertRow(int32_t index, IGridRow* row) {
  if (rows_.Virtual()) return E_FAIL;
  if (!row) return E_INVALIDARG;
  // Held because calls out of the grid may release the last outside reference before the method is
  // done.
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&] {
    if (!rows_.Insert(index, row)) return;
    selected_.RowInserted(index);
    readOnly_.RowInserted(index);
    // To the editor an insertion is a move from past the end: in a table grown from 5 to 6 rows, a
    // new row 2 is RowMoved(6, 2). Appending shifts nothing.
    if (index >= 0) editing_.RowMoved(rows_.Count(), index);
    if (!hwnd()) return;
    // Many insertions in a row post a single message; no other follows while rowsAdded_ stays set.
    if (!std::exchange(rowsAdded_, true)) ui::PostMessage(hwnd(), kRowsAdded);
    if (index < 0) {
      RepaintRow(rows_.Count() - 1);
    } else {
      Repaint(crLeftColumn | crData);
    }
  });
}

HRESULT UltraGrid::RemoveRow(int32_t index, VARIANT_BOOL refresh) {
  if (!IsRow(index)) return E_INVALIDARG;
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&]() -> HRESULT {
    // The client may refuse, and nothing has been touched by then.
    if (!FireCanRemoveRow(index)) return S_FALSE;
    if (editing_.IsRow(index)) editing_.Stop(false, false);
    if (!IsRow(index)) return S_OK;  // the client has removed it itself
    // Keeps the same row at the top: with topRow_ 10, removing row 4 makes it 9.
    if (index < topRow_) --topRow_;
    selected_.RowRemoved(index);
    readOnly_.RowRemoved(index);
    // The counterpart of the insertion: a move to past the end, told while Count() still includes
    // the row.
    editing_.RowMoved(index, rows_.Count());
    rows_.Remove(index);
    if (refresh) Refresh();
    // Comes last, so the client finds the table already without the row.
    FireRowRemoved(index);
    return S_OK;
  });
}

HRESULT UltraGrid::RemoveSelectedRows() {
  if (selected_.Empty()) return S_FALSE;
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&] {
    const ui::WaitCursor wait;
    // A copy, since each RemoveRow changes selected_.
    const std::vector<int32_t> rows = selected_.Rows();
    // From the back, so that numbers still to come stay valid: with rows 2 and 5, removing 2 first
    // would turn 5 into 4. This relies on Rows() being in ascending order.
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) RemoveRow(*row, VARIANT_FALSE);
    // With active row 7 and 5 rows left this gives 4. An empty table gives -1, which resets the
    // cell.
    active_.row = std::min(active_.row, rows_.Count() - 1);
    if (active_.row < 0) active_ = {};
    Refresh();
  });
}

HRESULT UltraGrid::MoveRow(int32_t row, int32_t offset, VARIANT_BOOL refresh) {
  if (rows_.Virtual()) return E_FAIL;
  // Added in 64 bits, because two large int32_t values could overflow before the range check.
  const int64_t target = int64_t{row} + offset;
  if (offset == 0 || !IsRow(row) || target < 0 || target >= rows_.Count()) return E_INVALIDARG;
  return com::Guard([&] {
    const auto to = static_cast<int32_t>(target);
    rows_.Move(row, to);
    selected_.RowMoved(row, to);
    readOnly_.RowMoved(row, to);
    editing_.RowMoved(row, to);
    if (active_.row == row) active_.row = to;
    if (refresh) Repaint(crLeftColumn | crData);
  });
}

HRESULT UltraGrid::Clear() {
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&] {
    // Editing ends first, while its row and column still exist.
    editing_.Stop(false, false);
    selected_.Clear();
    readOnly_.Clear();
    topRow_ = firstColumn_ = 0;
    active_ = {};
    rows_.Reset();
    Repaint(crHeader | crLeftColumn | crUpperLeftCorner | crData);
  });
}

HRESULT UltraGrid::put_VirtualMode(VARIANT_BOOL on) {
  const com::Ref<IUltraGrid> keep(this);
  // The mode lives in rows_ and not in settings_, so this does by hand what the other properties
  // leave to Set: ask, change, mark dirty, notify.
  if ((on != VARIANT_FALSE) == rows_.Virtual()) return S_OK;
  if (!MayChange(DISPID_IUltraGrid_VirtualMode)) return S_FALSE;
  return com::Guard([&] {
    editing_.Stop(false, false);
    rows_.SetVirtual(on != VARIANT_FALSE);
    Repaint(crLeftColumn | crData);
    dirty_ = true;
    Changed(DISPID_IUltraGrid_VirtualMode);
  });
}

HRESULT UltraGrid::put_VMRowCount(int32_t count) {
  if (!rows_.Virtual()) return E_FAIL;
  if (count < 0) return S_FALSE;
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&] {
    editing_.Stop(false, false);
    rows_.SetVirtualCount(count);
    // Drops marks on rows that no longer exist: with a count of 100, rows 0 to 99 keep theirs.
    selected_.Remove(count, INT32_MAX);
    readOnly_.Remove(count, INT32_MAX);
    UpdateScrollBars();
    Repaint(crLeftColumn | crData);
  });
}

void UltraGrid::FetchVisibleRows() {
  if (!rows_.Virtual() || visible_.empty()) return;
  const GridLayout layout = Layout();
  // One more than fits, for the row cut off at the lower edge: if 10 fit, 11 are fetched from
  // topRow_.
  rows_.Fetch(topRow_, layout.RowsThatFit() + 1);
}

// ---- columns

HRESULT UltraGrid::get_ColumnCount(int32_t* count) {
  return Get(static_cast<int32_t>(visible_.size() + hidden_.size()), count);
}

// Searches the visible columns, then the hidden ones, and sets *list to the one that holds the
// result. If nothing matches, *list is hidden_ and the result its end, so callers can compare with
// (*list)->end() in both cases.
std::vector<GridColumnEntry>::iterator UltraGrid::FindColumn(int32_t id,
                                                             std::vector<GridColumnEntry>** list) {
  for (auto* columns : {&visible_, &hidden_}) {
    *list = columns;
    const auto found = std::find_if(columns->begin(), columns->end(),
                                    [&](const GridColumnEntry& entry) { return entry.id == id; });
    if (found != columns->end()) return found;
  }
  return hidden_.end();
}

HRESULT UltraGrid::get_Column(int32_t id, IGridColumn** column) {
  if (!column) return E_POINTER;
  *column = nullptr;
  std::vector<GridColumnEntry>* list = nullptr;
  const auto found = FindColumn(id, &list);
  return found == list->end() ? E_INVALIDARG : found->column.CopyTo(column);
}

HRESULT UltraGrid::AppendColumn(IGridColumn* column, VARIANT_BOOL visible) {
  if (!column) return E_INVALIDARG;
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&] {
    const auto id = static_cast<int32_t>(visible_.size() + hidden_.size());
    (visible ? visible_ : hidden_).push_back({id, column});
    // A new column empties the table: rows, selection, read-only marks and scroll position all go.
    Clear();
    UpdateScrollBars();
  });
}

HRESULT UltraGrid::RemoveColumn(int32_t id) {
  std::vector<GridColumnEntry>* list = nullptr;
  const auto found = FindColumn(id, &list);
  if (found == list->end()) return E_INVALIDARG;
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&] {
    // Keeps the column alive past the erase, so it is released only when the list is in order
    // again.
    const GridColumnEntry gone = *found;
    const bool shown = list == &visible_;
    list->erase(found);
    if (shown) editing_.Stop(false, false);
  });
}

HRESULT UltraGrid::RemoveAllColumns() {
  const com::Ref<IUltraGrid> keep(this);
  return com::Guard([&] {
    Clear();
    // The columns move into locals and are released at the end, when the grid's own lists are
    // already empty.
    std::vector<GridColumnEntry> visible, hidden;
    visible.swap(visible_);
    hidden.swap(hidden_);
    UpdateScrollBars();
    Repaint(crHeader | crLeftColumn | crUpperLeftCorner | crData);
  });
}

}  // namespace gridworks
