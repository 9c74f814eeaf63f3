/*
 * Passes the editing, storing and deleting of an object's relations on to one list for each type
 * of part. Init chooses the lists by the owner's type; later calls find theirs by the type of the
 * part, which is given, asked of the object or looked up from the class ID. The lists do the
 * actual work, while this class checks arguments and whether the owner still exists. After Detach
 * edits are refused, but questions about modified relations are still answered.
 */
#include "fieldstore/relations/owned_relations.h"

#include <algorithm>

namespace fieldstore {

// Binding again discards the old lists with whatever edits they held, and an object that was
// detached takes edits again.
HRESULT OwnedRelations::Init(voskSurveyObjectType type, ISurveyDatasetInternal* dataset,
                             ISurveyClass* ownerClass, ISurveyObject* owner, int32_t ownerID) {
  return com::Guard([&]() -> HRESULT {
    dataset_ = dataset;
    attached_ = true;
    lists_.clear();
    for (int32_t list = 0; list < kRelationLists; ++list) {
      // The loop runs over the relation lists of all types, and only those this type owns are
      // kept. An owner of lists 2 and 5 has them at places 0 and 1, so a list must be searched for
      // by its number, never used as an index.
      if (!RelationListOf(list).fromOwner || RelationListOf(list).owner != type) continue;
      RETURN_IF_FAILED(lists_.emplace_back().Init(list, dataset, ownerClass, owner, ownerID));
    }
    return S_OK;
  });
}

void OwnedRelations::SetOwnerID(int32_t ownerID) {
  // Each list got its own copy of the ID in Init, so a new one has to reach them all.
  for (RelationList& list : lists_) list.SetOwnerID(ownerID);
}

// The pointer leads into the vector. It must not be kept beyond another Init or a failed AddRels,
// since both replace the elements.
RelationList* OwnedRelations::List(int32_t list) {
  const auto found = std::ranges::find(lists_, list, &RelationList::list);
  return found == lists_.end() ? nullptr : &*found;
}

RelationList* OwnedRelations::OfType(voskSurveyObjectType type) {
  const auto found = std::ranges::find(lists_, type, &RelationList::partType);
  return found == lists_.end() ? nullptr : &*found;
}

// Before Init there is no dataset to ask, hence E_UNEXPECTED. A class whose type isn't a part of
// this owner gives E_INVALIDARG and a null list.
HRESULT OwnedRelations::OfClass(int32_t classID, RelationList** list) {
  if (!dataset_) return E_UNEXPECTED;
  voskSurveyObjectType type = voskSurveySOAny;
  RETURN_IF_FAILED(dataset_->GetClassObjectType(classID, &type));
  *list = OfType(type);
  return *list ? S_OK : E_INVALIDARG;
}

// Deletion is checked before the class, so a detached owner answers E_SDB_OBJECTDELETED even for a
// class it has no list for. The same goes for an owner before Init.
HRESULT OwnedRelations::ToEdit(int32_t classID, RelationList** list) {
  return attached_ ? OfClass(classID, list) : E_SDB_OBJECTDELETED;
}

int32_t OwnedRelations::ModifiedLists() const {
  int32_t bits = 0;
  for (const RelationList& list : lists_) {
    // The bit follows from the number of the list, not from its place in the vector, so it means
    // the same for owners of different types.
    if (list.IsModified()) bits |= RelationListBit(list.list());
  }
  return bits;
}

// ---- steps of the owner's store and deletion

HRESULT OwnedRelations::Store(IInsertCursorSource* source) {
  // Ends at the first failure. Lists before it have been stored by then, and nothing here takes
  // that back.
  for (RelationList& list : lists_) RETURN_IF_FAILED(list.Store(source));
  return S_OK;
}

HRESULT OwnedRelations::DeleteAll() {
  for (RelationList& list : lists_) RETURN_IF_FAILED(list.DeleteAll());
  return S_OK;
}

void OwnedRelations::FireEvents() {
  for (RelationList& list : lists_) list.FireEvents();
}

void OwnedRelations::Reset() {
  for (RelationList& list : lists_) list.Reset();
}

// ---- IRelsEdit

HRESULT OwnedRelations::get_ModRels(voskSurveyObjectType Type, int32_t Role, IEnumRel** ModRels) {
  if (!ModRels) return E_POINTER;
  *ModRels = nullptr;
  // The role goes to the list unchecked, and a type that this owner has no list for is an error,
  // not an empty result.
  RelationList* const list = OfType(Type);
  return list ? list->ModRels(Role, ModRels) : E_INVALIDARG;
}

HRESULT OwnedRelations::get_ModRelsData(voskSurveyObjectType Type, int32_t Role, IEnumRelData** ModRelsData) {
  if (!ModRelsData) return E_POINTER;
  *ModRelsData = nullptr;
  RelationList* const list = OfType(Type);
  return list ? list->ModRelsData(Role, ModRelsData) : E_INVALIDARG;
}

HRESULT OwnedRelations::get_ModRelObjects(voskSurveyObjectType Type, int32_t Role,
                                          IEnumSurveyObject** ModRelObjects) {
  if (!ModRelObjects) return E_POINTER;
  *ModRelObjects = nullptr;
  RelationList* const list = OfType(Type);
  return list ? list->ModRelObjects(Role, ModRelObjects) : E_INVALIDARG;
}

HRESULT OwnedRelations::get_ModRelObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** ModRelObject) {
  if (!ModRelObject) return E_POINTER;
  *ModRelObject = nullptr;
  RelationList* list = nullptr;
  // OfClass, not ToEdit: this only reads, so it also works once the owner was deleted.
  RETURN_IF_FAILED(OfClass(ClassID, &list));
  return list->ModRelObject(ObjectID, ClassID, ModRelObject);
}

HRESULT OwnedRelations::AddRel(ISurveyObject* Object, int32_t Role, VARIANT_BOOL Active) {
  if (!attached_) return E_SDB_OBJECTDELETED;
  if (!Object || Role < 0) return E_INVALIDARG;
  voskSurveyObjectType type = voskSurveySOAny;
  // The object itself tells its type, so unlike the calls that get a class ID this one doesn't ask
  // the dataset.
  RETURN_IF_FAILED(Object->get_SurveyObjectType(&type));
  RelationList* const list = OfType(type);
  return list ? list->AddRel(Object, Role, Active) : E_INVALIDARG;
}

HRESULT OwnedRelations::AddRels(IEnumRel* Rels) {
  if (!attached_) return E_SDB_OBJECTDELETED;
  if (!Rels) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    // All lists are offered the same relations, and either all succeed or none keeps a change. If
    // the second of three fails, the first has already taken its part, so the copies made
    // beforehand replace all three. Swapping needs no memory and can't fail.
    std::vector<RelationList> before = lists_;
    for (RelationList& list : lists_) {
      const HRESULT result = list.AddRels(Rels);
      if (SUCCEEDED(result)) continue;
      lists_.swap(before);
      return result;
    }
    return S_OK;
  });
}

HRESULT OwnedRelations::ModifyRelRole(int32_t ObjectID, int32_t ClassID, int32_t Role, int32_t NewRole) {
  RelationList* list = nullptr;
  RETURN_IF_FAILED(ToEdit(ClassID, &list));
  // Roles are checked after the lookup, so a deleted owner or an unsuitable class is reported
  // before a negative role.
  return Role >= 0 && NewRole >= 0 ? list->ModifyRelRole(ObjectID, ClassID, Role, NewRole) : E_INVALIDARG;
}

HRESULT OwnedRelations::ModifyRelObject(int32_t ObjectID, int32_t ClassID, int32_t Role,
                                        ISurveyObject* NewObject) {
  RelationList* list = nullptr;
  // The list is chosen by the class of the present part, not by that of the new object, whose type
  // isn't looked at here.
  RETURN_IF_FAILED(ToEdit(ClassID, &list));
  return Role >= 0 && NewObject ? list->ModifyRelObject(ObjectID, ClassID, Role, NewObject) : E_INVALIDARG;
}

HRESULT OwnedRelations::ModifyRelActive(int32_t ObjectID, int32_t ClassID, int32_t Role,
                                        VARIANT_BOOL NewActive) {
  RelationList* list = nullptr;
  RETURN_IF_FAILED(ToEdit(ClassID, &list));
  return Role >= 0 ? list->ModifyRelActive(ObjectID, ClassID, Role, NewActive) : E_INVALIDARG;
}

HRESULT OwnedRelations::RemoveRels(voskSurveyObjectType Type, int32_t Role) {
  if (!attached_) return E_SDB_OBJECTDELETED;
  RelationList* const list = OfType(Type);
  // A negative role isn't refused here, unlike in AddRel and the Modify methods; the list decides
  // what it means.
  return list ? list->RemoveRels(Role) : E_INVALIDARG;
}

HRESULT OwnedRelations::RemoveRel(int32_t ObjectID, int32_t ClassID, int32_t Role) {
  RelationList* list = nullptr;
  RETURN_IF_FAILED(ToEdit(ClassID, &list));
  return list->RemoveRel(ObjectID, ClassID, Role);
}

HRESULT OwnedRelations::IsRelDirty(int32_t ObjectID, int32_t ClassID, int32_t Role, VARIANT_BOOL* IsDirty) {
  if (!IsDirty) return E_POINTER;
  RelationList* list = nullptr;
  RETURN_IF_FAILED(OfClass(ClassID, &list));
  return list->IsRelDirty(ObjectID, ClassID, Role, IsDirty);
}

HRESULT OwnedRelations::RelsModified(voskSurveyObjectType Type, VARIANT_BOOL* Modified) {
  if (!Modified) return E_POINTER;
  *Modified = VARIANT_FALSE;
  const RelationList* const list = OfType(Type);
  // Without a list of its own, voskSurveySOAny stands for all lists together, and any other type
  // is an error.
  if (Type != voskSurveySOAny && !list) return E_INVALIDARG;
  *Modified = (list ? list->IsModified() : ModifiedLists() != 0) ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT OwnedRelations::ResetRels(voskSurveyObjectType Type) {
  if (!attached_) return E_SDB_OBJECTDELETED;
  RelationList* const list = OfType(Type);
  if (Type != voskSurveySOAny && !list) return E_INVALIDARG;
  // As in RelsModified, one list is reset if the type has one, otherwise all of them.
  if (list) {
    list->Reset();
  } else {
    Reset();
  }
  return S_OK;
}

}  // namespace fieldstore
