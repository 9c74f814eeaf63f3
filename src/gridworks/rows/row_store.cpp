/*
 * Holds the row objects of a grid: all of them in normal mode, or a window from first_ up to end_
 * in virtual mode. Fetch moves that window, keeps what overlaps and has request_ fill a
 * RowContainer with the rest. Startup and Shutdown run code of the client that may call back into
 * the store. Hence members are brought into order before Shutdown, and the state is tested again
 * after Startup. Connect must come before rows are requested.
 */
#include "gridworks/rows/row_store.h"

#include <algorithm>

namespace gridworks {

// ---- the container

HRESULT RowContainer::InsertItem(int32_t index, IGridRow* row) {
  return com::Guard([&] {
    // An index outside the present items appends instead of failing.
    const bool inside = index >= 0 && index < std::ssize(rows_);
    rows_.insert(inside ? rows_.begin() + index : rows_.end(), row);
  });
}

HRESULT RowContainer::get_Item(int32_t index, IGridRow** row) {
  if (!row) return E_POINTER;
  *row = nullptr;
  if (index < 0 || index >= std::ssize(rows_)) return E_INVALIDARG;
  const com::Ref<IGridRow>& item = rows_[index];
  return item ? item.CopyTo(row) : E_FAIL;
}

// ---- the store

void RowStore::Connect(com::Ref<IUltraGrid> grid, RequestRows request) {
  grid_ = std::move(grid);
  request_ = std::move(request);
}

bool RowStore::SetVirtual(bool on) {
  if (on == virtual_) return false;
  Reset();
  virtual_ = on;
  virtualCount_ = 0;
  return true;
}

void RowStore::SetVirtualCount(int32_t count) {
  if (!virtual_) return;
  Reset();
  virtualCount_ = count;
}

com::Ref<IGridRow> RowStore::Row(int32_t index) const {
  if (index < 0 || rows_.empty()) return nullptr;
  const auto place = static_cast<std::size_t>(index);
  // The window is tested first because rows share slots: with 10 slots, rows 3 and 13 both belong
  // to slot 3.
  if (virtual_) return index >= first_ && index < end_ ? rows_[place % rows_.size()] : nullptr;
  return place < rows_.size() ? rows_[place] : nullptr;
}

int32_t RowStore::IndexOf(IGridRow* row) const {
  if (!row) return -1;
  auto find = [&](auto same) {
    const auto found = std::find_if(rows_.begin(), rows_.end(), same);
    return found == rows_.end() ? -1 : static_cast<int32_t>(found - rows_.begin());
  };
  int32_t place = find([&](const com::Ref<IGridRow>& own) { return own.get() == row; });
  // One COM object may be reached through different pointers, so identity is compared when no
  // pointer matches.
  if (place < 0) place = find([&](const com::Ref<IGridRow>& own) { return com::SameObject(own, row); });
  if (place < 0 || !virtual_) return place;
  const auto slots = static_cast<int32_t>(rows_.size());
  // Turns a slot back into a row: with 10 slots and first_ 13, slot 2 gives 13 + (2 - 3 + 10) % 10
  // = 22.
  const int32_t index = first_ + (place - first_ % slots + slots) % slots;
  return index < end_ ? index : -1;
}

std::vector<int32_t> RowStore::KeptRows() const {
  std::vector<int32_t> rows;
  for (int32_t row = virtual_ ? first_ : 0; row < KeptEnd(); ++row) rows.push_back(row);
  return rows;
}

bool RowStore::Insert(int32_t index, IGridRow* row) {
  if (!row || virtual_ || (index > 0 && index >= Count())) return false;
  const com::Ref<IGridRow> kept(row);
  if (const auto init = com::Query<IGridRowInit>(row)) init->Startup(grid_);
  // Startup may have switched the mode or changed the number of rows, so both are looked at anew.
  if (virtual_) return false;
  const bool inside = index >= 0 && index < Count();
  rows_.insert(inside ? rows_.begin() + index : rows_.end(), kept);
  return true;
}

void RowStore::Remove(int32_t index) {
  if (virtual_) {
    // Later rows would change their slots, so all kept ones are dropped, whichever row goes.
    // Shutdown may end virtual mode meanwhile, hence the second test.
    const int32_t count = virtualCount_;
    Reset();
    if (virtual_) virtualCount_ = std::max(0, count - 1);
    return;
  }
  if (index < 0 || index >= Count()) return;
  const com::Ref<IGridRow> row = rows_[index];
  rows_.erase(rows_.begin() + index);
  if (const auto init = row.As<IGridRowInit>()) init->Shutdown();
}

void RowStore::Move(int32_t from, int32_t to) {
  const auto first = rows_.begin() + from, target = rows_.begin() + to;
  if (from < to) {
    // `to` is the final place: moving 1 to 3 turns A B C D into A C D B.
    std::rotate(first, first + 1, target + 1);
  } else {
    std::rotate(target, first, first + 1);
  }
}

void RowStore::Reset() {
  // The store is empty before the first Shutdown, so a call back finds nothing half removed. The
  // raised resets_ tells a Fetch under way to stop.
  const std::vector<com::Ref<IGridRow>> rows = std::move(rows_);
  rows_.clear();
  first_ = end_ = 0;
  ++resets_;
  for (const com::Ref<IGridRow>& row : rows) {
    if (const auto init = row.As<IGridRowInit>()) init->Shutdown();
  }
}

void RowStore::Fetch(int32_t top, int32_t room) {
  if (!virtual_ || room < 1) return;
  // Slots are row modulo `room`, so with another number of them the kept rows would lie in wrong
  // places.
  if (room != std::ssize(rows_)) {
    Reset();
    if (!virtual_) return;
    rows_.resize(static_cast<std::size_t>(room));
  }
  const int32_t start = std::clamp(top, 0, virtualCount_);
  const auto end = static_cast<int32_t>(std::min<int64_t>(int64_t{start} + room, virtualCount_));
  if (first_ <= start && end <= end_) return;

  // What of the old window is still seen stays; the rest is asked for in one piece.
  int32_t from = start, to = end;
  // Scrolling from rows 10-19 to 13-22 requests only 20 to 22, which take the slots of 10 to 12.
  if (start >= first_ && start < end_) {
    from = end_;
  } else if (start < first_ && end > first_) {
    to = first_;
  }
  first_ = start;
  end_ = end;
  if (from >= to) return;
  // Rows that the client doesn't supply stay empty; they must not show what lay there before.
  std::vector<com::Ref<IGridRow>> dropped;
  // References move out first and are released together, when the slots are empty already, as a
  // release can run client code too.
  for (int32_t row = from; row < to; ++row) dropped.push_back(std::move(rows_[row % room]));
  dropped.clear();

  const uint32_t resets = resets_;
  const com::Ref<RowContainer> container = com::Make<RowContainer>();
  request_(from, to - from, container);
  const std::vector<com::Ref<IGridRow>> supplied = container->rows();
  for (int32_t row = from; row < to && row - from < std::ssize(supplied); ++row) {
    const com::Ref<IGridRow>& own = supplied[row - from];
    if (!own) continue;
    if (const auto init = own.As<IGridRowInit>()) init->Startup(grid_);
    // The client may have emptied the grid, or scrolled it, while it was asked.
    if (resets != resets_) return;
    // `room` is still the number of slots here, since changing that goes through Reset.
    if (row >= first_ && row < end_) rows_[row % room] = own;
  }
}

HRESULT RowStore::FetchOne(int32_t index, IGridRow** row) {
  // The row goes straight to the caller; it is neither stored nor given a Startup.
  com::Ref<RowContainer> container;
  RETURN_IF_FAILED(com::Create(&container));
  request_(index, 1, container);
  return container->rows().empty() ? E_FAIL : container->get_Item(0, row);
}

}  // namespace gridworks
