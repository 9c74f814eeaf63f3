// Cursors that read and change rows, and those that insert.
#pragma once

#include "com/object.h"
#include "geodb/core/search.h"
#include "geodb/query_filter.h"
#include "geodb/row.h"

namespace geodb {

class RowCursor final : public com::Object<RowCursor, IHostCursor, IHostFeatureCursor> {
 public:
  HRESULT FinalConstruct(DataTable* table, Query&& query, bool recycling);
  HRESULT FinalConstruct(DataTable* table, Query&& query, bool recycling,
                         std::span<const int32_t> ascendingIds);

  HRESULT FindField(BSTR Name, int32_t* Index) override;
  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT Flush() override;
  HRESULT NextRow(IHostRow** Row) override;
  HRESULT UpdateRow(IHostRow* Row) override;
  HRESULT DeleteRow() override;
  HRESULT NextFeature(IHostFeature** Feature) override;
  HRESULT UpdateFeature(IHostFeature* Feature) override;
  HRESULT DeleteFeature() override;

 private:
  HRESULT Next(const GUID& iid, void** row);

  com::Ref<DataTable> table_;
  Query query_;
  bool recycling_ = false;
  std::unique_ptr<RowSearch> search_;
  RowSearch::Row found_;  // may lie beside the asked area
  int32_t readId_ = 0;
  com::Ref<IRowInside> recycled_;
};

// Without buffering a row is written by `InsertRow`. With it, its ID is taken and the row waits for the next
// flush, which writes all in one transaction.
class InsertCursor final : public com::Object<InsertCursor, IHostInsertCursor> {
 public:
  HRESULT FinalConstruct(DataTable* table, bool buffering);
  void FinalRelease();

  HRESULT InsertRow(IHostRowBuffer* Buffer, VARIANT* ID) override;
  HRESULT Flush() override;

  void Write();         // throws what the database throws; refused rows are gone
  void Drop(bool all);  // or only what belongs to an edit session

 private:
  com::Ref<DataTable> table_;
  bool buffering_ = false;
  std::vector<Database::NewRow> rows_;
};

}  // namespace geodb
