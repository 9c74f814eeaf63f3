/*
 * Opens the insert cursors through which survey objects write their rows, either a new one for
 * each request or one kept for each table. Store lends itself to the object as its cursor source
 * for the length of one call, notes the rows that go through the kept cursors, and deletes them
 * again if the object fails. With buffering, the first Store also starts a transaction, which
 * stays open over later calls until Flush commits it or the store is released.
 */
#include "fieldstore/object_store.h"

#include "com/variant.h"

namespace {

HRESULT OpenCursor(IHostTable* hostTable, IHostInsertCursor** cursor) {
  const com::Ref<IHostTableWrite> writer = com::Query<IHostTableWrite>(hostTable);
  return writer ? writer->Insert(VARIANT_FALSE, cursor) : E_UNEXPECTED;
}

// Notes what is inserted. Rows are written at once, so there is nothing to flush.
class NotingCursor final : public com::Object<NotingCursor, IHostInsertCursor> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(IHostTable* hostTable, std::vector<SurveyObjectStore::InsertedRow>* inserted) {
    table_ = com::Ref(hostTable);
    inserted_ = inserted;
    return OpenCursor(hostTable, cursor_.Out());
  }

  HRESULT InsertRow(IHostRowBuffer* Buffer, VARIANT* ID) override {
    // The ID goes into a local variant first, so the row is noted even if the caller passes null
    // for ID. It must be noted before Detach, which empties the variant.
    com::Variant id;
    RETURN_IF_FAILED(cursor_->InsertRow(Buffer, id.Out()));
    return com::Guard([&]() -> HRESULT {
      if (inserted_ && id.vt == VT_I4) inserted_->push_back({table_.get(), id.lVal});
      if (ID) *ID = id.Detach();
      return S_OK;
    });
  }
  HRESULT Flush() override { return S_OK; }

  // Rows still get inserted after this, but are no longer noted. Whoever holds the cursor longer
  // than the store would otherwise write into a list that is gone.
  void Detach() { inserted_ = nullptr; }

 private:
  com::Ref<IHostTable> table_;
  com::Ref<IHostInsertCursor> cursor_;
  std::vector<SurveyObjectStore::InsertedRow>* inserted_ = nullptr;  // the store's, until it ends
};

}  // namespace

HRESULT DirectInsertCursorSource::SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) {
  return Cursor ? OpenCursor(dataset_->GetSystemTable(Table), Cursor) : E_POINTER;
}

HRESULT DirectInsertCursorSource::ClassTableCursor(int32_t ClassID, IHostInsertCursor** Cursor) {
  return Cursor ? OpenCursor(dataset_->GetClassTable(ClassID), Cursor) : E_POINTER;
}

HRESULT SurveyObjectStore::FinalConstruct(ISurveyDataset* dataset, bool buffering) {
  dataset_ = com::Ref(dataset);
  internal_ = dataset_.As<ISurveyDatasetInternal>();
  buffering_ = buffering;
  return internal_ ? S_OK : E_UNEXPECTED;
}

void SurveyObjectStore::FinalRelease() {
  // The cast holds because CursorOn puts nothing but NotingCursor into the map.
  for (const auto& [key, cursor] : cursors_) static_cast<NotingCursor*>(cursor.get())->Detach();
  Flush();
}

HRESULT SurveyObjectStore::get_SurveyDataset(ISurveyDataset** SurveyDataset) {
  return dataset_.CopyTo(SurveyDataset);
}

HRESULT SurveyObjectStore::BeginTransaction() {
  if (!buffering_ || inTransaction_) return S_OK;
  const com::Ref<IHostWorkspace> workspace(internal_->GetWorkspace());
  const com::Ref<IHostWorkspaceEditOperation> transactions = workspace.As<IHostWorkspaceEditOperation>();
  const com::Ref<IHostWorkspaceEdit> sessions = workspace.As<IHostWorkspaceEdit>();
  VARIANT_BOOL open = VARIANT_FALSE, editing = VARIANT_FALSE;
  // If somebody else's transaction is open, or that can't be found out, inTransaction_ stays false
  // and the rows simply join what is there. Flush then leaves the commit to the other owner.
  if (!transactions || FAILED(transactions->InTransaction(&open)) || open) return S_OK;  // another one's
  if (sessions && SUCCEEDED(sessions->IsBeingEdited(&editing)) && editing) return S_OK;
  RETURN_IF_FAILED(transactions->StartTransaction());
  inTransaction_ = true;
  return S_OK;
}

HRESULT SurveyObjectStore::Store(ISurveyObject* Object) {
  if (!Object) return E_INVALIDARG;
  const com::Ref<ISurveyObjectInternal> object = com::Query<ISurveyObjectInternal>(Object);
  if (!object) return E_UNEXPECTED;
  RETURN_IF_FAILED(BeginTransaction());
  // The list must be empty here, so that a failure takes back the rows of this object and not
  // those of earlier ones.
  inserted_.clear();
  object->AttachStoreCursors(this);
  const HRESULT result = Object->Store();
  object->AttachStoreCursors(nullptr);
  if (FAILED(result)) {
    // Last row first: after inserts 7, 8 and 9 it deletes 9, 8, 7. Failures to delete are passed
    // over, and the caller gets the error of the object's own Store. A buffering transaction stays
    // open with the objects stored before.
    for (auto row = inserted_.rbegin(); row != inserted_.rend(); ++row) {
      com::Ref<IHostRow> written;
      if (SUCCEEDED(row->table->GetRow(row->id, written.Out())) && written) written->Delete();
    }
  }
  inserted_.clear();
  return result;
}

HRESULT SurveyObjectStore::Flush() {
  if (!inTransaction_) return S_OK;
  const com::Ref<IHostWorkspaceEditOperation> transactions =
      com::Query<IHostWorkspaceEditOperation>(internal_->GetWorkspace());
  if (!transactions) return E_UNEXPECTED;
  const HRESULT result = transactions->CommitTransaction();
  VARIANT_BOOL open = VARIANT_FALSE;
  // The flag stays set if the commit failed and the transaction is still open, so that Flush can
  // be called again.
  if (SUCCEEDED(result) || FAILED(transactions->InTransaction(&open)) || !open) inTransaction_ = false;
  return result;
}

HRESULT SurveyObjectStore::SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) {
  // System and class tables share one map. Table 0 becomes key -1 and table 5 becomes -6, which
  // keeps them apart from class IDs as long as neither number is negative.
  return CursorOn(-1 - Table, internal_->GetSystemTable(Table), Cursor);
}

HRESULT SurveyObjectStore::ClassTableCursor(int32_t ClassID, IHostInsertCursor** Cursor) {
  return CursorOn(ClassID, internal_->GetClassTable(ClassID), Cursor);
}

HRESULT SurveyObjectStore::CursorOn(int32_t key, IHostTable* hostTable, IHostInsertCursor** cursor) {
  if (!cursor) return E_POINTER;
  *cursor = nullptr;
  if (!hostTable) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    // This makes an empty entry for a new key. If opening fails, the entry stays empty and the
    // next request tries again.
    com::Ref<IHostInsertCursor>& kept = cursors_[key];
    if (!kept) {
      com::Ref<NotingCursor> opened;
      RETURN_IF_FAILED(com::Create(&opened, hostTable, &inserted_));
      kept = std::move(opened);
    }
    return kept.CopyTo(cursor);
  });
}
