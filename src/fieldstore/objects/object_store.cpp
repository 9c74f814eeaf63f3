/*
 * Writes survey objects in groups and undoes the inserts of one that fails. `Store` opens a
 * transaction or joins an edit session, lends the object this store as its source of insert
 * cursors, and has it store itself. The cursors note each inserted row in a shared list, from
 * which `TakeBack` deletes them if the object fails. `Flush` ends the group; the final release
 * does so too and aborts what couldn't be committed.
 */
#include "fieldstore/objects/object_store.h"

#include <utility>

#include "com/errors.h"
#include "com/variant.h"

namespace fieldstore {

namespace {

// Notes what is inserted. Rows are written at once, so there is nothing to flush.
class NotingCursor final : public com::Object<NotingCursor, IHostInsertCursor> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(IHostTable* hostTable, std::shared_ptr<InsertedRows> inserted) {
    table_ = com::Ref(hostTable);
    inserted_ = std::move(inserted);
    const auto writer = com::Query<IHostTableWrite>(hostTable);
    return writer ? writer->Insert(VARIANT_FALSE, cursor_.Out()) : E_UNEXPECTED;
  }

  HRESULT InsertRow(IHostRowBuffer* Buffer, VARIANT* ID) override {
    com::Variant id;
    RETURN_IF_FAILED(cursor_->InsertRow(Buffer, id.Out()));
    return com::Guard([&]() -> HRESULT {
      // The number must be read before `Detach` below empties the variant. Rows with another kind
      // of ID aren't noted, so they can't be taken back.
      if (id.vt == VT_I4) inserted_->rows.push_back({table_, id.lVal});
      if (ID) *ID = id.Detach();
      return S_OK;
    });
  }
  HRESULT Flush() override { return S_OK; }

 private:
  com::Ref<IHostTable> table_;
  com::Ref<IHostInsertCursor> cursor_;
  std::shared_ptr<InsertedRows> inserted_;
};

HRESULT OpenCursor(IHostTable* hostTable, const std::shared_ptr<InsertedRows>& inserted,
                   IHostInsertCursor** cursor) {
  if (!cursor) return E_POINTER;
  *cursor = nullptr;
  com::Ref<NotingCursor> opened;
  RETURN_IF_FAILED(com::Create(&opened, hostTable, inserted));
  return opened.CopyTo(cursor);
}

}  // namespace

void InsertedRows::TakeBack() {
  // Goes from the newest row to the oldest. A row that can't be read any more is passed over, and
  // the list is empty at the end.
  for (; !rows.empty(); rows.pop_back()) {
    com::Ref<IHostRow> written;
    if (SUCCEEDED(rows.back().table->GetRow(rows.back().id, written.Out())) && written) written->Delete();
  }
}

HRESULT DirectInsertCursorSource::SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) {
  // Opens a new cursor on each call, unlike `SurveyObjectStore`, which keeps one per table.
  return OpenCursor(dataset_->GetSystemTable(Table), inserted_, Cursor);
}

HRESULT DirectInsertCursorSource::ClassTableCursor(int32_t ClassID, IHostInsertCursor** Cursor) {
  return OpenCursor(dataset_->GetClassTable(ClassID), inserted_, Cursor);
}

HRESULT SurveyObjectStore::FinalConstruct(ISurveyDataset* dataset, bool buffering) {
  dataset_ = com::Ref(dataset);
  internal_ = dataset_.As<ISurveyDatasetInternal>();
  buffering_ = buffering;
  if (!internal_) return E_UNEXPECTED;
  edits_.emplace(internal_->GetWorkspace());
  return S_OK;
}

// Nobody is left to try again, and a transaction that stays open would keep all later changes out of the
// file.
void SurveyObjectStore::FinalRelease() {
  Flush();
  // Still set only if the commit failed and left the transaction open.
  if (inTransaction_) com::Query<IHostWorkspaceEditOperation>(internal_->GetWorkspace())->AbortTransaction();
}

HRESULT SurveyObjectStore::get_SurveyDataset(ISurveyDataset** SurveyDataset) {
  return dataset_.CopyTo(SurveyDataset);
}

HRESULT SurveyObjectStore::BeginTransaction() {
  constexpr int kMost = 250;  // others' changes aren't seen meanwhile
  if (!buffering_ || inTransaction_) return S_OK;
  // The 250th call closes the group of the 249 before it, and that object begins the next one.
  // Calls within an own transaction return above and don't count.
  if (++together_ % kMost == 0) EndEdits();
  const com::Ref<IHostWorkspace> workspace(internal_->GetWorkspace());
  const com::Ref<IHostWorkspaceEditOperation> transactions = workspace.As<IHostWorkspaceEditOperation>();
  const com::Ref<IHostWorkspaceEdit> sessions = workspace.As<IHostWorkspaceEdit>();
  VARIANT_BOOL open = VARIANT_FALSE, editing = VARIANT_FALSE;
  // `inTransaction_` stays false, so `Flush` won't commit a transaction that somebody else
  // started.
  if (!transactions || FAILED(transactions->InTransaction(&open)) || open) return S_OK;  // another one's
  // In an edit session the changes are grouped as edits and no transaction is started; `EndEdits`
  // closes them.
  if (sessions && SUCCEEDED(sessions->IsBeingEdited(&editing)) && editing) {
    edits_->Begin();
    return S_OK;
  }
  RETURN_IF_FAILED(transactions->StartTransaction());
  inTransaction_ = true;
  return S_OK;
}

HRESULT SurveyObjectStore::Store(ISurveyObject* Object) {
  if (!Object) return E_INVALIDARG;
  const com::Ref<ISurveyObjectInternal> object = com::Query<ISurveyObjectInternal>(Object);
  if (!object) return E_UNEXPECTED;
  RETURN_IF_FAILED(BeginTransaction());
  object->AttachStoreCursors(this);
  const HRESULT result = Object->Store();
  // Runs after a failure as well: the object must not keep a pointer to this store beyond the
  // call.
  object->AttachStoreCursors(nullptr);
  if (FAILED(result)) inserted_->TakeBack();
  // Empties the list after a success too. Otherwise a later object that fails would take the rows
  // of this one with it.
  inserted_->rows.clear();
  return result;
}

void SurveyObjectStore::EndEdits() {
  // Groups may end in the middle of a `BeginTransaction`, which doesn't report it. The failure is
  // kept until `Flush` returns it, once, and a later success doesn't hide it.
  if (const HRESULT ended = edits_->End(); FAILED(ended)) lost_ = ended;
}

HRESULT SurveyObjectStore::Flush() {
  if (!inTransaction_) {
    EndEdits();
    return std::exchange(lost_, S_OK);
  }
  const com::Ref<IHostWorkspaceEditOperation> transactions =
      com::Query<IHostWorkspaceEditOperation>(internal_->GetWorkspace());
  if (!transactions) return E_UNEXPECTED;
  const HRESULT result = transactions->CommitTransaction();
  VARIANT_BOOL open = VARIANT_FALSE;
  // The transaction counts as over if it was committed, is closed, or can't be asked about. After
  // a failure other than E_FAIL it stays open, and a later `Flush` can try again.
  if (SUCCEEDED(result) || FAILED(transactions->InTransaction(&open)) || !open) {
    inTransaction_ = false;
  } else if (result == E_FAIL) {  // it can't be committed any more
    const com::ExpectedFailure keepTheReason;
    transactions->AbortTransaction();
    inTransaction_ = false;
  }
  return result;
}

HRESULT SurveyObjectStore::SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) {
  // System tables get negative keys, 0 becoming -1 and 3 becoming -4, so they share the map with
  // class IDs from 0 up without meeting them.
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
    // If opening fails the entry stays null, and the next call tries again.
    com::Ref<IHostInsertCursor>& kept = cursors_[key];
    if (!kept) RETURN_IF_FAILED(OpenCursor(hostTable, inserted_, kept.Out()));
    return kept.CopyTo(cursor);
  });
}

}  // namespace fieldstore
