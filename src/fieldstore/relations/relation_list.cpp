/*
 * Manages one list of an owner's related parts, for reading and editing. Until something is
 * edited, reads go to the dataset; afterwards they come from the edits, which Load fills from the
 * stored rows. Edits check the new part, locks and role in varying order, and change the relations
 * last. Objects that were passed in are held by their IDs, so that later reads hand out the same
 * ones. Where a survey point is the owner, the locks of the parts count instead of its own in most
 * edits, and a part has just one role.
 */
#include "fieldstore/relations/relation_list.h"

#include <algorithm>

#include "fieldstore/relations/connectivity_rules.h"
#include "fieldstore/relations/relation_enumerators.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

HRESULT CheckUnlocked(ISurveyObject* object) {
  // Starts as locked, and a failing call counts as locked too, so an edit goes ahead only after a
  // clear answer.
  VARIANT_BOOL locked = VARIANT_TRUE;
  return SUCCEEDED(object->IsLocked(&locked)) && !locked ? S_OK : E_SDB_OBJECTREADONLY;
}

}  // namespace

HRESULT RelationList::Init(int32_t list, ISurveyDatasetInternal* dataset, ISurveyClass* ownerClass,
                           ISurveyObject* owner, int32_t ownerID) {
  const RelationListSpec& spec = RelationListOf(list);
  list_ = list;
  dataset_ = dataset;
  ownerClass_ = ownerClass;
  owner_ = owner;
  ownerID_ = ownerID;
  // For points, relations are told apart by the part alone: a part related with role 1 can't be
  // added again with role 2.
  edits_ = RelationEdits(spec.owner == voskSurveySOSurveyPoint);
  parts_.clear();
  takenBack_ = dataset->TakenBack();
  return ownerClass->get_ID(&ownerClassID_);
}

std::vector<com::Ref<ISurveyObject>> RelationList::LoadedParts() const {
  std::vector<com::Ref<ISurveyObject>> parts;
  edits_.ForEach([&](const EditedRelation& relation) {
    // Parts known only by their row are passed over; nothing is fetched for them.
    const auto part = parts_.find(relation.now.ids());
    if (part != parts_.end()) parts.push_back(part->second);
  });
  return parts;
}

void RelationList::Reset() {
  edits_.Clear();
  const auto released = std::move(parts_);  // may lead back here
  // A map that was moved from may still hold something, so it is emptied explicitly. The parts
  // themselves are released at the end of the function, when the list is already empty.
  parts_.clear();
}

// ---- what is there

HRESULT RelationList::Load() {
  // Reading the stored rows again would overwrite the edits.
  if (edited()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    RelationRows rows;
    // The owner is told before anything is read; if it refuses, the list stays as it was. Owners
    // without this interface are edited without it.
    if (const auto owner = com::Query<ISurveyObjectInternal>(owner_)) RETURN_IF_FAILED(owner->BeginEdit());
    RETURN_IF_FAILED(ReadRows(voskSurveyAllRoles, &rows));
    edits_.Load(rows);
    // Kept for ReadRows, which compares it to see whether something was taken back since.
    takenBack_ = dataset_->TakenBack();
    return S_OK;
  });
}

HRESULT RelationList::ReadRows(int32_t role, RelationRows* rows) {
  if (edited()) {
    return com::Guard([&] {
      *rows = edits_.Rows(role);
      // With the same value as at Load, the rows are given out unchecked. Otherwise those whose
      // held part is gone are left out of the answer, but they stay in the edits.
      if (takenBack_ == dataset_->TakenBack()) return;
      std::erase_if(*rows, [&](const RelationRow& row) { return IsGone(row); });
    });
  }
  if (!dataset_) return E_UNEXPECTED;
  com::Ref<IEnumRelRows> stored;
  RETURN_IF_FAILED(dataset_->GetRelated(owner_, list_, stored.Out()));
  return ReadRelationRows(stored, role, rows);
}

HRESULT RelationList::FillParts(const RelationRows& rows, com::Ref<SurveyObjectMap>* parts) {
  return com::Guard([&]() -> HRESULT {
    *parts = com::Make<SurveyObjectMap>();
    (*parts)->SetSource(owner_);
    // Held parts go in first, so LoadParts fetches only the others and callers get the very
    // objects that were related.
    for (const RelationRow& row : rows) {
      const auto held = parts_.find(row.ids());
      if (held != parts_.end()) RETURN_IF_FAILED((*parts)->Add(held->second));
    }
    RETURN_IF_FAILED(LoadParts(dataset_, rows, *parts));
    // Callers may get the map itself as the enumerator, and it has to start at its first object.
    return (*parts)->Reset();
  });
}

HRESULT RelationList::ModRelsData(int32_t role, IEnumRelData** data) {
  RelationRows rows;
  RETURN_IF_FAILED(ReadRows(role, &rows));
  return EnumerateRelationData(std::move(rows), data);
}

HRESULT RelationList::ModRels(int32_t role, IEnumRel** rels) {
  RelationRows rows;
  com::Ref<SurveyObjectMap> parts;
  RETURN_IF_FAILED(ReadRows(role, &rows));
  RETURN_IF_FAILED(FillParts(rows, &parts));
  return EnumerateRelations(std::move(rows), std::move(parts), rels);
}

HRESULT RelationList::ModRelObjects(int32_t role, IEnumSurveyObject** objects) {
  RelationRows rows;
  com::Ref<SurveyObjectMap> parts;
  RETURN_IF_FAILED(ReadRows(role, &rows));
  RETURN_IF_FAILED(FillParts(rows, &parts));
  return parts.CopyTo(objects);
}

HRESULT RelationList::ModRelObject(int32_t objectID, int32_t classID, ISurveyObject** object) {
  if (objectID < 0) return E_INVALIDARG;
  const IDPair ids(objectID, classID);
  RelationRows rows;
  RETURN_IF_FAILED(ReadRows(voskSurveyAllRoles, &rows));
  // Only parts of this list are given out, whatever else the dataset has under these IDs.
  if (std::ranges::none_of(rows, [&](const RelationRow& row) { return row.ids() == ids; }))
    return E_INVALIDARG;
  const auto held = parts_.find(ids);
  if (held != parts_.end()) return held->second.CopyTo(object);
  RETURN_IF_FAILED(dataset_->GetObject(objectID, classID, object));
  // The dataset may succeed without an object, which is a failure here because the relation
  // exists.
  return *object ? S_OK : E_FAIL;
}

HRESULT RelationList::IsRelDirty(int32_t objectID, int32_t classID, int32_t role, VARIANT_BOOL* isDirty) {
  *isDirty = VARIANT_FALSE;
  // Without edits nothing differs from the store, so the answer is no for any IDs, even unrelated
  // ones.
  if (!edited()) return S_OK;
  const IDPair part(objectID, classID);
  if (const EditedRelation* const relation = edits_.Find(part, role)) {
    *isDirty = relation->changed() ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }
  // Neither there nor removed: the caller names a relation that this list doesn't know.
  if (!edits_.WasRemoved(part, role)) return E_INVALIDARG;
  *isDirty = VARIANT_TRUE;
  return S_OK;
}

// ---- what may be edited

HRESULT RelationList::CheckRole(int32_t role) const {
  const RelationListSpec& spec = RelationListOf(list_);
  const bool restricted = spec.table == table::CO2SP || spec.table == table::SP2CR;
  // Negative roles are refused for every table, because in reads they stand for all roles. The
  // rules for native roles apply to these two tables only.
  return role >= 0 && (!restricted || IsValidNativeRole(role, spec.owner, spec.part)) ? S_OK : E_INVALIDARG;
}

// Parts are stored objects of the list's type and of the same dataset.
HRESULT RelationList::CheckNewPart(ISurveyObject* object, RelationRow* row) const {
  if (!object) return E_INVALIDARG;
  VARIANT_BOOL isNew = VARIANT_FALSE;
  voskSurveyObjectType type = voskSurveySOAny;
  com::Ref<ISurveyClass> partClass;
  com::Ref<ISurveyDataset> dataset;
  RETURN_IF_FAILED(object->IsNew(&isNew));
  RETURN_IF_FAILED(object->get_SurveyObjectType(&type));
  // The checks fill in the row's IDs on the way, and callers go on with them; role and active are
  // left to the callers.
  RETURN_IF_FAILED(object->get_ID(&row->objectID));
  RETURN_IF_FAILED(object->get_SurveyClassID(&row->classID));
  if (isNew || row->objectID < 0 || type != partType()) return E_INVALIDARG;
  RETURN_IF_FAILED(object->get_SurveyClass(partClass.Out()));
  if (partClass) RETURN_IF_FAILED(partClass->get_SurveyDataset(dataset.Out()));
  return com::SameObject(dataset, dataset_) && Exists(object, row->ids()) ? S_OK : E_INVALIDARG;
}

bool RelationList::Exists(ISurveyObject* part, IDPair ids) const {
  VARIANT_BOOL deleted = VARIANT_FALSE;
  // Both must agree: the object isn't marked as deleted, and the dataset still has its row. If the
  // object can't tell, it counts as not there.
  return SUCCEEDED(part->IsDeleted(&deleted)) && !deleted && dataset_->HasRow(ids.first, ids.second);
}

// Parts can be deleted, or their creation undone, as long as their relations aren't stored.
bool RelationList::IsGone(const RelationRow& row) const {
  const auto part = parts_.find(row.ids());
  // Only held parts can be found gone; a part that is known just by its row is taken as there.
  return part != parts_.end() && !Exists(part->second, row.ids());
}

// The object that stands for the part's row now is about to be related, and would take over these relations.
void RelationList::ForgetGone(const RelationRow& part) {
  if (!IsGone(part)) return;
  // Works on a copy of the rows, so removing while going through them does no harm. The part loses
  // its relations in every role.
  for (const RelationRow& row : edits_.Rows(voskSurveyAllRoles)) {
    if (row.ids() == part.ids()) edits_.Remove(row.ids(), row.role);
  }
}

// Points are shared by surveys; what matters there are the coordinates' own surveys.
HRESULT RelationList::CheckOwnerLock() const { return ownedByPoint() ? S_OK : CheckUnlocked(owner_); }

HRESULT RelationList::CheckLock(IDPair part) {
  if (!ownedByPoint()) return CheckUnlocked(owner_);
  com::Ref<ISurveyObject> object;
  // For a point the part has to be loaded to ask it for its lock, which works only while it is
  // related.
  if (FAILED(ModRelObject(part.first, part.second, object.Out()))) return E_FAIL;
  return CheckUnlocked(object);
}

// ---- edits

HRESULT RelationList::AddRel(ISurveyObject* object, int32_t role, VARIANT_BOOL active) {
  RelationRow row{.role = role, .active = active ? VARIANT_TRUE : VARIANT_FALSE};
  RETURN_IF_FAILED(CheckNewPart(object, &row));
  RETURN_IF_FAILED(CheckUnlocked(ownedByPoint() ? object : owner_.get()));
  RETURN_IF_FAILED(CheckRole(role));
  // Comes after the checks, so that a refused part doesn't start an edit of the owner.
  RETURN_IF_FAILED(Load());
  return com::Guard([&]() -> HRESULT {
    // Has to come before the search for a duplicate, or the relation of a part that is gone would
    // block the new one.
    ForgetGone(row);
    if (edits_.Find(row.ids(), role)) return E_INVALIDARG;
    parts_.insert_or_assign(row.ids(), object);
    edits_.Add(row);
    return S_OK;
  });
}

HRESULT RelationList::AddRels(IEnumRel* rels) {
  RETURN_IF_FAILED(CheckOwnerLock());
  RETURN_IF_FAILED(rels->Reset());
  com::Ref<ISurveyObject> object;
  int32_t role = -1;
  VARIANT_BOOL active = VARIANT_FALSE;
  // Parts of other types are skipped. The first failure ends the loop, and relations added before
  // it stay.
  while (rels->NextRel(object.Out(), &role, &active) == S_OK && object) {
    voskSurveyObjectType type = voskSurveySOAny;
    RETURN_IF_FAILED(object->get_SurveyObjectType(&type));
    if (type == partType()) RETURN_IF_FAILED(AddRel(object, role, active));
  }
  return S_OK;
}

HRESULT RelationList::ModifyRelRole(int32_t objectID, int32_t classID, int32_t role, int32_t newRole) {
  if (role == newRole) return S_OK;
  const IDPair part(objectID, classID);
  RETURN_IF_FAILED(CheckRole(newRole));
  RETURN_IF_FAILED(Load());
  const EditedRelation* const relation = edits_.Find(part, role);
  if (!relation) return E_INVALIDARG;
  RETURN_IF_FAILED(CheckLock(part));
  // A copy, because Replace overwrites or erases the entry that the pointer leads to.
  RelationRow row = relation->now;
  row.role = newRole;
  // Refused when the part already has the new role in another relation: with roles 1 and 2
  // present, 1 can't become 2.
  return com::Guard([&] { return edits_.Replace(part, role, row) ? S_OK : E_INVALIDARG; });
}

HRESULT RelationList::ModifyRelObject(int32_t objectID, int32_t classID, int32_t role,
                                      ISurveyObject* newObject) {
  const IDPair part(objectID, classID);
  RelationRow row;
  RETURN_IF_FAILED(CheckNewPart(newObject, &row));
  if (row.ids() == part) return S_OK;
  RETURN_IF_FAILED(Load());
  const EditedRelation* const relation = edits_.Find(part, role);
  if (!relation) return E_INVALIDARG;
  RETURN_IF_FAILED(CheckLock(part));
  // The relation moves from one part to another, so for a point both have to be unlocked.
  if (ownedByPoint()) RETURN_IF_FAILED(CheckUnlocked(newObject));
  // Taken from the relation found, not from the argument: where roles don't tell relations apart,
  // the two may differ.
  row.role = relation->now.role;
  row.active = relation->now.active;
  return com::Guard([&]() -> HRESULT {
    ForgetGone(row);
    if (edits_.Find(row.ids(), row.role)) return E_INVALIDARG;
    parts_.insert_or_assign(row.ids(), newObject);
    edits_.Replace(part, role, row);
    return S_OK;
  });
}

HRESULT RelationList::ModifyRelActive(int32_t objectID, int32_t classID, int32_t role,
                                      VARIANT_BOOL newActive) {
  const IDPair part(objectID, classID);
  RETURN_IF_FAILED(Load());
  const EditedRelation* const relation = edits_.Find(part, role);
  if (!relation) return E_INVALIDARG;
  RETURN_IF_FAILED(CheckUnlocked(owner_));
  RelationRow row = relation->now;
  // Brought to one of two values, so that the comparison below works: a caller's 1 becomes
  // VARIANT_TRUE, which is -1.
  row.active = newActive ? VARIANT_TRUE : VARIANT_FALSE;
  // Setting the value that is already there doesn't mark the relation as changed.
  if (row != relation->now) edits_.Replace(part, role, row);
  return S_OK;
}

HRESULT RelationList::RemoveRel(int32_t objectID, int32_t classID, int32_t role) {
  const IDPair part(objectID, classID);
  RETURN_IF_FAILED(Load());
  if (!edits_.Find(part, role)) return E_INVALIDARG;
  RETURN_IF_FAILED(CheckLock(part));
  return com::Guard([&] { Remove({edits_.Find(part, role)->now}); });
}

HRESULT RelationList::RemoveRels(int32_t role) {
  RETURN_IF_FAILED(CheckOwnerLock());
  RETURN_IF_FAILED(Load());
  return com::Guard([&]() -> HRESULT {
    const RelationRows rows = edits_.Rows(role);
    if (ownedByPoint()) {
      // All locks are checked before the first removal, so one locked part leaves all relations in
      // place.
      for (const RelationRow& row : rows) RETURN_IF_FAILED(CheckLock(row.ids()));
    }
    Remove(rows);
    return S_OK;
  });
}

// When there is nothing left to store, the stored relations count again, with the parts that are there then.
void RelationList::Remove(const RelationRows& rows) {
  for (const RelationRow& row : rows) edits_.Remove(row.ids(), row.role);
  // Resetting also lets go of the held parts, and the next read asks the dataset again.
  if (!edited()) Reset();
}

}  // namespace fieldstore
