// How a relation list gets into its table, and who is told.
#include "common/sql.h"
#include "fieldstore/relations/relation_list.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

// Caps how many parts go into one WHERE clause: `Store` deletes 120 relations with three
// statements, of 50, 50 and 20 parts.
constexpr std::size_t kRowsInCondition = 50;
constexpr int32_t kNoSurvey = -4;  // what events say of relations that belong to no survey

// An object is told apart by its ID together with its class, so both are compared. With the ID
// alone, rows of an owner in another class could match.
std::u16string OfOwner(int32_t relationTable, int32_t ownerID, int32_t ownerClassID) {
  return sql::And(sql::Equals(SystemTableFieldName(relationTable, RelationField::CompOID), ownerID),
                  sql::Equals(SystemTableFieldName(relationTable, RelationField::CompCID), ownerClassID));
}

// The role belongs to the key: when a part is related in roles 1 and 2, deleting the relation in
// role 1 leaves the other row alone.
std::u16string ToPart(int32_t relationTable, const RelationRow& row) {
  return sql::And(sql::Equals(SystemTableFieldName(relationTable, RelationField::PartOID), row.objectID),
                  sql::Equals(SystemTableFieldName(relationTable, RelationField::PartCID), row.classID),
                  sql::Equals(SystemTableFieldName(relationTable, RelationField::PartRole), row.role));
}

}  // namespace

// Where the relation table has no survey field the answer stays `kNoSurvey`. `Store` then leaves
// the field out of its rows, and `FireEvents` hands the value to the listeners.
HRESULT RelationList::ReadSurveyID(int32_t* surveyID) const {
  *surveyID = kNoSurvey;
  return HasSurveyIDField(RelationListOf(list_).table) ? owner_->get_SurveyID(surveyID) : S_OK;
}

// Only rows of relations that were edited are touched: what others did to the rest meanwhile stays.
HRESULT RelationList::Store(IInsertCursorSource* source) {
  if (!IsModified()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    // `gone` starts as the relations of all roles and is then cut down to those whose part
    // `IsGone` reports. They go to `Remove` before the two lists below are filled, because those
    // are read from `edits_` as it stands afterwards.
    RelationRows toDelete, toInsert, gone = edits_.Rows(voskSurveyAllRoles);
    std::erase_if(gone, [&](const RelationRow& row) { return !IsGone(row); });
    Remove(gone);
    edits_.ForEachRemoved([&](const RelationRow& row) { toDelete.push_back(row); });
    edits_.ForEach([&](const EditedRelation& relation) {
      // A changed relation counts twice: its stored row is deleted and its present one inserted.
      // If part 7 goes from role 1 to role 2, the row for role 1 lands in `toDelete` and the one
      // for role 2 in `toInsert`. A new relation is only inserted, and an unchanged one is in
      // neither list.
      if (relation.changed()) toDelete.push_back(*relation.stored);
      if (relation.changed() || !relation.stored) toInsert.push_back(relation.now);
    });

    const int32_t relationTable = RelationListOf(list_).table;
    const com::Ref<IHostTable> hostTable(dataset_->GetSystemTable(relationTable));
    if (!hostTable) return E_UNEXPECTED;
    // At once, also while surveys are deleted: a deletion that ran later would take the new rows as well.
    for (std::size_t first = 0; first < toDelete.size(); first += kRowsInCondition) {
      std::u16string parts;
      for (std::size_t i = first; i < std::min(first + kRowsInCondition, toDelete.size()); ++i) {
        if (!parts.empty()) parts += u" OR ";
        parts += ToPart(relationTable, toDelete[i]);
      }
      RETURN_IF_FAILED(
          DeleteRowsWhere(hostTable, sql::And(OfOwner(relationTable, ownerID_, ownerClassID_), parts)));
    }
    // When relations were only removed, the work ends here: no cursor is asked for and no names
    // are noted.
    if (toInsert.empty()) return S_OK;

    com::Ref<IHostInsertCursor> cursor;
    com::Ref<IHostRowBuffer> buffer;
    RETURN_IF_FAILED(source->SystemTableCursor(relationTable, cursor.Out()));
    RETURN_IF_FAILED(hostTable->CreateRowBuffer(buffer.Out()));
    // One buffer serves all rows. The values that are the same for each, those of the owner and
    // the survey, are put once, and the loop overwrites only what differs from part to part.
    RETURN_IF_FAILED(PutInteger(buffer, RelationField::CompOID, ownerID_));
    RETURN_IF_FAILED(PutInteger(buffer, RelationField::CompCID, ownerClassID_));
    int32_t surveyID = kNoSurvey;
    RETURN_IF_FAILED(ReadSurveyID(&surveyID));
    if (surveyID != kNoSurvey) RETURN_IF_FAILED(PutInteger(buffer, RelationField::SurveyID, surveyID));
    for (const RelationRow& row : toInsert) {
      RETURN_IF_FAILED(PutInteger(buffer, RelationField::PartOID, row.objectID));
      RETURN_IF_FAILED(PutInteger(buffer, RelationField::PartCID, row.classID));
      RETURN_IF_FAILED(PutInteger(buffer, RelationField::PartRole, row.role));
      RETURN_IF_FAILED(buffer->put_Value(RelationField::PartActive, com::Variant(row.active)));
      RETURN_IF_FAILED(cursor->InsertRow(buffer, nullptr));
    }
    dataset_->NoteName(owner_);
    for (ISurveyObject* part : LoadedParts()) dataset_->NoteName(part);
    // An insert cursor may hold rows back, so an insert can still fail at this point. That is why
    // the result of `Flush` is the result of the store.
    return cursor->Flush();
  });
}

// Selects by owner alone and doesn't look at `edits_`, so relations in all roles go, whether they
// were edited or not.
HRESULT RelationList::DeleteAll() {
  VARIANT_BOOL locked = VARIANT_TRUE;
  // A lock that can't be determined counts as a lock, so the deletion is refused in that case too.
  if (FAILED(owner_->IsLocked(&locked)) || locked) return E_SDB_OBJECTREADONLY;
  const int32_t relationTable = RelationListOf(list_).table;
  const auto deferred = com::Query<ISurveyDatasetDeferredUpdates>(dataset_);
  // Only S_OK means that the deletion was recorded for later. Any other answer, even another
  // success code, leads on to deleting the rows at once.
  if (deferred && deferred->RecordRelationDeletion(relationTable, ownerID_, ownerClassID_) == S_OK) {
    return S_OK;
  }
  IHostTable* const hostTable = dataset_->GetSystemTable(relationTable);
  if (!hostTable) return E_UNEXPECTED;
  return com::Guard(
      [&] { return DeleteRowsWhere(hostTable, OfOwner(relationTable, ownerID_, ownerClassID_)); });
}

HRESULT RelationList::FireEvents() {
  if (!IsModified()) return S_OK;
  const auto events = com::Query<ISurveyClassInternal>(ownerClass_);
  if (!events) return E_UNEXPECTED;
  int32_t surveyID = kNoSurvey;
  RETURN_IF_FAILED(ReadSurveyID(&surveyID));
  const RelationEdits edits = edits_;  // listeners may edit
  const voskSurveyObjectType type = partType();
  // Runs through the same edits as `Store`, so it has to come before `Reset` empties them.
  // Removals are told first, then creations and changes in the order in which `ForEach` gives
  // them.
  edits.ForEachRemoved([&](const RelationRow& row) {
    events->FireOnDeleteRel(surveyID, type, ownerID_, ownerClassID_, row.objectID, row.classID, row.role);
  });
  // What `Store` writes as a deletion and an insertion is told here as one change, with the old
  // part and role beside the new ones. Relations that are stored and unchanged cause no event.
  edits.ForEach([&](const EditedRelation& relation) {
    const RelationRow& now = relation.now;
    if (!relation.stored) {
      events->FireOnCreateRel(surveyID, type, ownerID_, ownerClassID_, now.objectID, now.classID, now.role,
                              now.active);
    } else if (relation.changed()) {
      const RelationRow& old = *relation.stored;
      events->FireOnChangeRel(surveyID, type, ownerID_, ownerClassID_, old.objectID, old.classID, old.role,
                              now.objectID, now.classID, now.role, now.active);
    }
  });
  return S_OK;
}

}  // namespace fieldstore
