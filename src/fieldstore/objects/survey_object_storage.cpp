// How survey objects get into their tables and out of them.
#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "fieldstore/objects/object_store.h"
#include "fieldstore/objects/survey_object.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"

namespace fieldstore {

// ---- storing

HRESULT SurveyObjectBase::AttachStoreCursors(IInsertCursorSource* Source) {
  // From here on StoreRows writes through these cursors and opens no transaction of its own; a
  // null source brings back the transaction.
  storeCursors_ = com::Ref(Source);
  return S_OK;
}

// A stored object whose key hasn't changed skips the query. New objects and changed keys ask the
// class, and a failed query stops the store as a duplicate does.
HRESULT SurveyObjectBase::CheckKey() {
  if (objectID_ != kNew && !keyChanged_) return S_OK;
  VARIANT_BOOL unique = VARIANT_FALSE;
  RETURN_IF_FAILED(classInternal_->IsKeyUnique(Controlling(), &unique));
  return unique ? S_OK
                : common::ReportErrorWithProgID(E_SDB_DUPLICATEOBJECTNAME, GUID_NULL, ISurveyObject::iid,
                                                IDS_DUPLICATE_KEY);
}

// Checks come first, then the rows, then the object's own state, and the notifications last. The
// change flags are cleared after the rows are written, so a failed store can be repeated with the
// same changes.
HRESULT SurveyObjectBase::Store() {
  if (detached()) return E_SDB_OBJECTDELETED;
  const bool isNew = objectID_ == kNew;
  if (isNew) RETURN_IF_FAILED(dataset_->registries().FollowOthers());  // its survey may be gone
  // A stored point may get coordinates of other surveys while its own is locked.
  if (isNew || ObjectType() != voskSurveySOSurveyPoint) {
    // Starts as locked: when the lock can't be found out, the object counts as read-only.
    VARIANT_BOOL locked = VARIANT_TRUE;
    if (FAILED(IsLocked(&locked)) || locked) return E_SDB_OBJECTREADONLY;
  }
  RETURN_IF_FAILED(CheckKey());

  const com::Ref<ISurveyObject> object = Controlling();
  // Read before the rows are written, since the notifications below still need to tell which lists
  // changed.
  const int32_t changedLists = relations_.ModifiedLists();
  // A copy, because StoreRows chooses between insert and update by objectID_, which has to stay
  // kNew until everything is written.
  int32_t id = objectID_;
  const HRESULT result = com::Guard([&] { return StoreRows(com::Ref(storeCursors_), &id); });
  if (FAILED(result)) {
    // InsertRow has given the relations the new row's ID by the time they are stored; that row
    // doesn't count any more.
    if (isNew) relations_.SetOwnerID(kNew);
    return result;
  }

  valuesChanged_ = shapeChanged_ = keyChanged_ = false;
  AfterStore();
  // The ID is set before anyone is told, so listeners already see a stored object.
  if (isNew) {
    objectID_ = id;
    database().RememberStored(classID_, id, this);
    database().ObjectAdded(ObjectType(), object, changedLists);
  } else {
    database().ObjectChanged(ObjectType(), object, changedLists);
  }
  relations_.FireEvents();
  relations_.Reset();
  if (isNew) {
    classInternal_->FireOnCreate(object);
  } else {
    classInternal_->FireOnChange(object);
  }
  return S_OK;
}

// Whole or not at all. Who attached cursors takes back what they wrote.
HRESULT SurveyObjectBase::StoreRows(IInsertCursorSource* source, int32_t* id) {
  const auto write = [&](IInsertCursorSource* cursors) {
    return objectID_ == kNew ? InsertRow(cursors, id) : UpdateRow(cursors);
  };
  if (source) return write(source);

  com::Ref<DirectInsertCursorSource> cursors;
  RETURN_IF_FAILED(com::Create(&cursors, &database()));
  // With its transaction a row also loses what it thinks is stored.
  std::vector<int32_t> changed;
  // Runs parallel to `changed`: put[i] is the value of field changed[i], kept for the way back.
  std::vector<com::Variant> put;
  RETURN_IF_FAILED(ChangedFields(&changed));
  for (const int32_t field : changed) RETURN_IF_FAILED(row_->get_Value(field, put.emplace_back().Out()));
  // UpdateObjectRow overwrites the tag in the row, so the old one is kept as well.
  int32_t tag = 0;
  if (objectID_ != kNew) RETURN_IF_FAILED(get_LatestModified(&tag));
  VARIANT_BOOL started = VARIANT_FALSE;
  // `started` tells whether this call opened the transaction, and so which way of undoing applies
  // below.
  RETURN_IF_FAILED(database().BeginEditOperation(&started));
  HRESULT result = com::Guard([&] { return write(cursors); });
  // A failed end is undone like a failed write.
  if (SUCCEEDED(result)) result = database().EndEditOperation(started);
  if (SUCCEEDED(result)) return S_OK;
  if (started) {
    database().AbortEditOperation(started);
  } else {
    cursors->TakeBack();  // whoever opened the transaction may commit it
  }
  // A new object needs no old tag: InsertRow puts a fresh one at each attempt. Failures while
  // putting back are ignored, so the caller gets the error that started it.
  if (row_ && objectID_ != kNew) PutInteger(row_, voskSurveyObjectSFLatestModified, tag);
  for (std::size_t i = 0; i < put.size(); ++i) row_->put_Value(changed[i], put[i]);
  return result;
}

// The object's row goes in before its relations, because they need the ID that the cursor hands
// out.
HRESULT SurveyObjectBase::InsertRow(IInsertCursorSource* source, int32_t* id) {
  const int32_t tag = database().NextTimeTag();
  if (!buffer_ || tag < 0) return E_UNEXPECTED;
  RETURN_IF_FAILED(PutInteger(buffer_, voskSurveyObjectSFLatestModified, tag));
  RETURN_IF_FAILED(BeforeWrite(buffer_));
  com::Ref<IHostInsertCursor> cursor;
  com::Variant inserted;
  RETURN_IF_FAILED(source->ClassTableCursor(classID_, cursor.Out()));
  RETURN_IF_FAILED(cursor->InsertRow(buffer_, inserted.Out()));
  // Flushed here so that an error of the row shows before relations refer to it.
  RETURN_IF_FAILED(cursor->Flush());
  if (inserted.vt != VT_I4) return E_UNEXPECTED;
  *id = inserted.lVal;
  relations_.SetOwnerID(*id);
  return relations_.Store(source);
}

HRESULT SurveyObjectBase::UpdateRow(IInsertCursorSource* source) {
  // Asked before the relations are stored, as the answer decides afterwards whether the row is
  // written too.
  const bool relationsChanged = relations_.ModifiedLists() != 0;
  RETURN_IF_FAILED(relations_.Store(source));
  return UpdateObjectRow(relationsChanged);
}

HRESULT SurveyObjectBase::UpdateObjectRow(bool relationsChanged) {
  if (!valuesChanged_ && !shapeChanged_ && !relationsChanged) return S_OK;
  RETURN_IF_FAILED(EnsureRow());
  // A new tag marks changed values. If just the shape changed, the row is stored with its old tag;
  // if just relations changed, it gets a new one where RelationsAreValues() says so.
  if (valuesChanged_ || (relationsChanged && RelationsAreValues())) {
    const int32_t tag = database().NextTimeTag();
    if (tag < 0) return E_UNEXPECTED;
    RETURN_IF_FAILED(PutInteger(row_, voskSurveyObjectSFLatestModified, tag));
    RETURN_IF_FAILED(BeforeWrite(row_));
  }
  return row_->Store();  // fails when there is none any more
}

// For derived classes: called once the tag is in the buffer or row and before that is written. An
// error here stops the store.
HRESULT SurveyObjectBase::BeforeWrite(IHostRowBuffer*) { return S_OK; }

// ---- deleting

// What others are built on stays.
HRESULT SurveyObjectBase::CheckDelete() {
  VARIANT_BOOL locked = VARIANT_TRUE;
  RETURN_IF_FAILED(IsLocked(&locked));
  if (locked) return E_FAIL;
  // A new object has no row that others could relate to, and coordinates may go although points
  // use them.
  if (objectID_ == kNew || ObjectType() == voskSurveySOCoordinate) return S_OK;
  for (int32_t list = 0; list < kRelationLists; ++list) {
    const RelationListSpec& spec = RelationListOf(list);
    // Leaves the lists in which this type is the part and others are the owners; a single owner
    // found there is enough to refuse.
    if (spec.fromOwner || spec.part != ObjectType()) continue;
    com::Ref<IEnumRelRows> owners;
    int32_t objectID = -1, classID = -1;
    RETURN_IF_FAILED(database().GetRelated(AsSurveyObject(), list, owners.Out()));
    if (owners->NextIDs(&objectID, &classID) == S_OK) return E_FAIL;
  }
  return S_OK;
}

// Another process may have come to use it before the operation began. While surveys are deleted, all checks
// come after that.
HRESULT SurveyObjectBase::CheckDeleteAgain() {
  if (dataset_->deferredUpdates().collecting()) return S_OK;
  return CheckDelete();
}

HRESULT SurveyObjectBase::Delete() {
  if (detached()) return E_SDB_OBJECTDELETED;
  RETURN_IF_FAILED(CheckDelete());
  const com::Ref<ISurveyObject> object = Controlling();
  // A new object has no rows, so it skips the edit and just loses its state in memory.
  const bool wasStored = objectID_ != kNew;
  if (wasStored) {
    const auto workspace = com::Query<IHostWorkspaceEdit>(dataset_->workspace());
    common::EditBracket bracket;
    RETURN_IF_FAILED(common::BeginWorkspaceEdit(workspace, &bracket));
    // What others store meanwhile isn't seen: relations that nobody has checked would go with the object's.
    const HRESULT deleted = common::StoreTogether(dataset_->workspace(), [&]() -> HRESULT {
      RETURN_IF_FAILED(CheckDeleteAgain());
      return DeleteRows();
    });
    // Gets the outcome too, so the edit is also ended when deleting failed. Up to here a failure
    // leaves the object attached and usable.
    RETURN_IF_FAILED(common::EndWorkspaceEdit(workspace, bracket, deleted));
    database().ObjectRemoved(ObjectType(), object);
    AfterDelete();
  }
  relations_.Reset();
  relations_.Detach();
  // Needs the old ID, so it comes before objectID_ turns into kDetached.
  if (buffer_) database().ForgetStored(classID_, objectID_, this);
  objectID_ = kDetached;
  classInternal_->FireOnDelete(object);  // of new ones, too: lists may hold them already
  if (const auto drawn = com::Query<IGraphicsObject>(object); drawn && wasStored)
    drawn->get_Extent(lastExtent_.Out());
  LetGoOfRow();  // after an undo it stands for a new object
  return S_OK;
}

// Relations go while the object still has its row and ID.
HRESULT SurveyObjectBase::DeleteRows() {
  RETURN_IF_FAILED(relations_.DeleteAll());
  return DeleteObjectRow();
}

HRESULT SurveyObjectBase::DeleteObjectRow() {
  // While surveys are deleted, S_OK means the deletion is recorded and the row needs no handling
  // here. Any other answer, errors included, leads to the row itself.
  if (dataset_->deferredUpdates().RecordObjectDeletion(ObjectType(), objectID_, classID_) == S_OK)
    return S_OK;
  RETURN_IF_FAILED(EnsureRow());
  return classInternal_->SubmitRow(row_);
}

}  // namespace fieldstore
