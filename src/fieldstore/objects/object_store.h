// Where survey objects put their rows: one object at a time, or many together.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "com/errors.h"
#include "com/object.h"
#include "common/editing/edit_bracket.h"
#include "fieldstore/internal.h"

namespace fieldstore {

// The rows of an object whose store is under way. They are taken back when it fails.
struct InsertedRows {
  struct Row {
    com::Ref<IHostTable> table;
    int32_t id;
  };
  std::vector<Row> rows;
  void TakeBack();
};

// For a single object: a new cursor for each row.
class DirectInsertCursorSource final : public com::Object<DirectInsertCursorSource, IInsertCursorSource> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ISurveyDatasetInternal* dataset) {
    dataset_ = com::Ref(dataset);
    return S_OK;
  }

  HRESULT SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) override;
  HRESULT ClassTableCursor(int32_t ClassID, IHostInsertCursor** Cursor) override;
  void TakeBack() { inserted_->TakeBack(); }

 private:
  com::Ref<ISurveyDatasetInternal> dataset_;
  std::shared_ptr<InsertedRows> inserted_ = std::make_shared<InsertedRows>();
};

// For many: cursors are kept. With buffering all rows go into one transaction, which `Flush` commits; they
// are seen in this process at once. Inside an edit session nothing is written to the file, and who saves it
// needn't flush first.
class SurveyObjectStore final
    : public com::Object<SurveyObjectStore, IStoreSurveyObjects, IInsertCursorSource, com::ReportsErrors<>> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ISurveyDataset* dataset, bool buffering);
  void FinalRelease();

  HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) override;
  HRESULT Store(ISurveyObject* Object) override;
  HRESULT Flush() override;

  HRESULT SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) override;
  HRESULT ClassTableCursor(int32_t ClassID, IHostInsertCursor** Cursor) override;

 private:
  HRESULT CursorOn(int32_t key, IHostTable* hostTable, IHostInsertCursor** cursor);
  HRESULT BeginTransaction();
  void EndEdits();

  com::Ref<ISurveyDataset> dataset_;
  com::Ref<ISurveyDatasetInternal> internal_;
  bool buffering_ = false, inTransaction_ = false;
  std::optional<common::Together> edits_;
  int together_ = 0;
  HRESULT lost_ = S_OK;  // why objects that were stored are gone again; whoever flushes must know
  std::map<int32_t, com::Ref<IHostInsertCursor>> cursors_;  // system tables below 0, classes by ID
  std::shared_ptr<InsertedRows> inserted_ = std::make_shared<InsertedRows>();
};

}  // namespace fieldstore
