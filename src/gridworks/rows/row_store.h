// The rows of a grid. Normally all that its client inserted; in virtual mode the client only tells how many
// there are, and a few around the visible ones are kept and requested as they are needed:
//
//   rows      0 ... first [ kept rows ] end ... virtual count
//   slots     row r lies in slot r mod (number of slots), so that scrolling moves nothing
//
// Rows are the client's objects: whatever is called on them may come back and change the store.
#pragma once

#include <functional>
#include <vector>

#include "com/answer.h"
#include "com/object.h"
#include "com/variant.h"
#include "idl/gridworks.h"

namespace gridworks {

// What a client fills with the rows that it was asked for.
class RowContainer final : public com::Object<RowContainer, IGridRowContainer> {
 public:
  HRESULT InsertItem(int32_t index, IGridRow* row) override;
  HRESULT get_Item(int32_t index, IGridRow** row) override;
  HRESULT get_Count(int32_t* count) override { return com::Answer(rows_.size(), count); }
  const std::vector<com::Ref<IGridRow>>& rows() const { return rows_; }

 private:
  std::vector<com::Ref<IGridRow>> rows_;
};

class RowStore {
 public:
  using RequestRows = std::function<void(int32_t start, int32_t count, IGridRowContainer* rows)>;

  // `grid` is what rows get to know.
  void Connect(com::Ref<IUltraGrid> grid, RequestRows request);
  ~RowStore() { Reset(); }

  bool Virtual() const { return virtual_; }
  bool SetVirtual(bool on);  // false: it was so already
  void SetVirtualCount(int32_t count);

  int32_t Count() const { return virtual_ ? virtualCount_ : static_cast<int32_t>(rows_.size()); }
  int32_t KeptEnd() const { return virtual_ ? end_ : Count(); }  // rows from here on can't be shown yet
  com::Ref<IGridRow> Row(int32_t index) const;                   // null: not kept, or not supplied
  int32_t IndexOf(IGridRow* row) const;
  std::vector<int32_t> KeptRows() const;

  bool Insert(int32_t index, IGridRow* row);  // negative appends; false: there is no such place
  void Remove(int32_t index);
  void Move(int32_t from, int32_t to);
  void Reset();  // drops all rows

  // Virtual mode: sees to it that the rows from `top` on are there, `room` of them.
  void Fetch(int32_t top, int32_t room);
  // One row that isn't kept.
  HRESULT FetchOne(int32_t index, IGridRow** row);

 private:
  com::Ref<IUltraGrid> grid_;
  RequestRows request_;
  std::vector<com::Ref<IGridRow>> rows_;  // all, or the slots
  bool virtual_ = false;
  int32_t virtualCount_ = 0;
  int32_t first_ = 0;
  int32_t end_ = 0;
  uint32_t resets_ = 0;
};

}  // namespace gridworks
