/*
 * Tells whether a computation's results still match what went into them, finds the computations
 * before and after it through shared points, and deletes the coordinates it owns. SetComputed
 * leaves a mark in memory; the next Store turns it into a time tag in the row by way of
 * BeforeWrite, and AfterStore clears it. IsOutOfDate later compares that tag with the row's own
 * last change and with the tags of the inputs. The computing itself is left to an extension of the
 * class.
 */
#include "fieldstore/objects/computation.h"

#include "common/sql.h"
#include "fieldstore/relations/relation_enumerators.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"

namespace fieldstore {

// ---- computing

HRESULT Computation::CheckState(int32_t, int32_t* State) {
  if (detached()) return E_SDB_OBJECTDELETED;
  return State ? E_NOTIMPL : E_POINTER;
}

HRESULT Computation::Compute(ISurveyObjectSet* ModifiedObjects, voskSurveyComputationStateFlag* State) {
  if (detached()) return E_SDB_OBJECTDELETED;
  if (!State) return E_POINTER;
  com::Ref<IComputationClassExtension> extension;
  // The result isn't checked, since an empty pointer says enough: without an extension there is
  // nothing to compute and the state is reported as valid.
  classInternal_->QueryExtension(IComputationClassExtension::iid, extension.OutVoid());
  if (extension) return extension->Compute(this, ModifiedObjects, State);
  *State = voskSurveyComputationStateValid;
  return S_OK;
}

HRESULT Computation::SetComputed() {
  if (detached()) return E_SDB_OBJECTDELETED;
  RETURN_IF_FAILED(BeginEdit());
  // The mark is the TakenBack value of this moment, not a plain flag. If it is 4 here and an
  // aborted operation has made it 5 by the time of the store, the two differ and the compute isn't
  // recorded.
  computed_ = database().TakenBack();
  valuesChanged_ = true;
  return S_OK;
}

// Another attempt records the compute as well.
HRESULT Computation::Store() {
  if (detached()) return E_SDB_OBJECTDELETED;
  // This has to be asked before storing, because a failed store may itself move TakenBack on. A
  // mark that was good until then is renewed with the new value; one that was already stale stays
  // stale.
  const bool isComputed = computed_ == database().TakenBack();
  const HRESULT stored = SurveyObjectOf::Store();
  if (FAILED(stored) && isComputed) computed_ = database().TakenBack();
  return stored;
}

// When the operation of the compute was aborted, its results are gone.
HRESULT Computation::BeforeWrite(IHostRowBuffer* values) {
  // An empty mark equals no number, so a store without a compute before it leaves the computed tag
  // alone.
  if (computed_ != database().TakenBack()) return S_OK;
  com::Variant tag;
  RETURN_IF_FAILED(values->get_Value(voskSurveyObjectSFLatestModified, tag.Out()));
  // Both fields now hold the same tag, which is what IsOutOfDate requires of a computation that is
  // up to date.
  return values->put_Value(voskSurveyComputationSFLatestComputed, tag);
}

HRESULT Computation::get_LatestComputed(int32_t* LatestComputed) {
  if (!LatestComputed) return E_POINTER;
  *LatestComputed = 0;
  return values() ? ReadInteger(values(), voskSurveyComputationSFLatestComputed, LatestComputed)
                  : E_UNEXPECTED;
}

HRESULT Computation::IsOutOfDate(VARIANT_BOOL* IsOutOfDate) {
  if (!IsOutOfDate) return E_POINTER;
  *IsOutOfDate = VARIANT_TRUE;
  int32_t modified = 0, computed = 0;
  get_LatestModified(&modified);
  get_LatestComputed(&computed);
  // A change of the computation itself that was stored without a compute moves the first tag and
  // not the second. The answer was set to true beforehand, so returning early means out of date.
  if (modified != computed) return S_OK;
  for (const voskSurveyObjectType type :
       {voskSurveySOSurveyPoint, voskSurveySOSimpleMeasurement, voskSurveySOCompositeMeasurement}) {
    com::Ref<IEnumRel> parts;
    if (FAILED(relations_.get_ModRels(type, voskSurveyAllRoles, parts.Out())) || !parts) return E_FAIL;
    com::Ref<ISurveyObject> part;
    int32_t role = -1;
    VARIANT_BOOL active = VARIANT_FALSE;
    while (parts->NextRel(part.Out(), &role, &active) == S_OK && part) {
      // Measurements count in whatever role they have. A point counts if it is active and its role
      // lies from Input up to, but not including, Output; points that come out of the computation
      // don't make it outdated.
      const bool isInput = type != voskSurveySOSurveyPoint ||
                           (active && role >= voskSurveyPointRoleInput && role < voskSurveyPointRoleOutput);
      int32_t changed = 0;
      // With a computed tag of 40, an input changed at 41 makes it out of date, while one changed
      // at 40 doesn't.
      if (isInput && SUCCEEDED(part->get_LatestModified(&changed)) && changed > computed) return S_OK;
    }
  }
  *IsOutOfDate = VARIANT_FALSE;
  return S_OK;
}

// ---- those before and after it

HRESULT Computation::get_ParentComputations(IEnumSurveyObject** ParentComputations) {
  // A parent has as output what this one has as input. The children are found with the two roles
  // exchanged.
  return NeighbourComputations(voskSurveyPointRoleInput, voskSurveyPointRoleOutput, ParentComputations);
}

HRESULT Computation::get_ChildComputations(IEnumSurveyObject** ChildComputations) {
  return NeighbourComputations(voskSurveyPointRoleOutput, voskSurveyPointRoleInput, ChildComputations);
}

// Computations that have one of this one's points of a role in the other role.
HRESULT Computation::NeighbourComputations(int32_t ownRole, int32_t theirRole,
                                           IEnumSurveyObject** computations) {
  if (detached()) return E_SDB_OBJECTDELETED;
  if (!computations) return E_POINTER;
  *computations = nullptr;
  return com::Guard([&]() -> HRESULT {
    RelationRows points;
    RETURN_IF_FAILED(ReadRelations(voskSurveySOSurveyPoint, ownRole, &points));
    const auto pointIDs = com::Make<IDPairList>(), found = com::Make<IDPairList>();
    for (const RelationRow& point : points) pointIDs->Insert(point.objectID, point.classID);
    com::Ref<IRelRowsList> users;
    // From this one's points in ownRole it goes to the relation rows between those points and
    // computations, and keeps the users that have a point in theirRole. Objects are fetched once,
    // after all IDs are collected.
    RETURN_IF_FAILED(database().GetRelatedByRelation(
        voskSurveySOSurveyPoint, pointIDs, FindRelationList(voskSurveySOSurveyPoint, voskSurveySOComputation),
        users.Out()));
    for (com::Ref<IEnumRelRows> rows; users->Next(rows.Out()) == S_OK && rows;) {
      RelationRows usersOfPoint;
      RETURN_IF_FAILED(ReadRelationRows(rows, theirRole, &usersOfPoint));
      for (const RelationRow& user : usersOfPoint) found->Insert(user.objectID, user.classID);
    }
    const auto objects = com::Make<SurveyObjectMap>();
    RETURN_IF_FAILED(database().FetchObjects(found, objects));
    // Rewinds the map, so that the caller's enumeration starts at the first object.
    RETURN_IF_FAILED(objects->Reset());
    return objects.CopyTo(computations);
  });
}

// ---- deleting

HRESULT Computation::DeleteRows() {
  // Those of a whole survey have their turn later.
  if (!dataset_->deferredUpdates().collecting()) RETURN_IF_FAILED(DeleteCoordinates());
  // The own row goes last, so an error among the coordinates leaves it in place.
  return SurveyObjectOf::DeleteRows();
}

HRESULT Computation::DeleteCoordinates() {
  const auto ids = com::Make<IDPairList>();
  RETURN_IF_FAILED(dataset_->deferredUpdates().FindCoordinatesOf({objectID_, classID_}, ids));
  const auto coordinates = com::Make<SurveyObjectMap>();
  RETURN_IF_FAILED(database().FetchObjects(ids, coordinates));
  RETURN_IF_FAILED(coordinates->Reset());
  // Each coordinate is deleted as an object and not as a bare row, because its own DeleteRows also
  // takes it out of its point. The first failure ends the loop, with the earlier ones already
  // deleted.
  for (com::Ref<ISurveyObject> coordinate; coordinates->Next(coordinate.Out()) == S_OK && coordinate;) {
    RETURN_IF_FAILED(coordinate->Delete());
  }
  return S_OK;
}

}  // namespace fieldstore
