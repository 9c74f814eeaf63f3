// Where survey objects put their rows: at once, or many together.
#pragma once

#include <map>

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/internal.h"

// A store of single objects.
class DirectInsertCursorSource final : public com::Object<DirectInsertCursorSource, IInsertCursorSource> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ISurveyDatasetInternal* dataset);

  // IInsertCursorSource
  HRESULT SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) override;
  HRESULT ClassTableCursor(int32_t ClassID, IHostInsertCursor** Cursor) override;

 private:
  com::Ref<ISurveyDatasetInternal> dataset_;
};

// Stores many objects: cursors are kept, and with buffering all goes into one transaction until `Flush`.
class SurveyObjectStore final
    : public com::Object<SurveyObjectStore, IStoreSurveyObjects, IInsertCursorSource, com::ReportsErrors<>> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(ISurveyDataset* dataset, bool buffering);
  void FinalRelease();

  // IStoreSurveyObjects
  HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) override;
  HRESULT Store(ISurveyObject* Object) override;
  HRESULT Flush() override;
  // IInsertCursorSource
  HRESULT SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) override;
  HRESULT ClassTableCursor(int32_t ClassID, IHostInsertCursor** Cursor) override;
};
