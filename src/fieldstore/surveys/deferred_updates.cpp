/*
 * Gathers deletions between `BeginDeferredUpdates` and `EndDeferredUpdates`, grouped by table and
 * class, and then carries them out with conditions that name many IDs at once. The record methods
 * only fill `collected_` and fail outside that span. Separately, `BeginDeletion` reads the
 * coordinates of many computations into `placed_`, from which `FindCoordinatesOf` answers until
 * `EndDeletion` or a new coordinate clears it.
 */
#include "fieldstore/surveys/deferred_updates.h"

#include "common/editing/feature_vertices.h"
#include "common/sql.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

// Upper limit of IDs in one condition: 2000 IDs are split into 996, 996 and 8.
constexpr std::size_t kIDsInCondition = 996;

// Calls `useSome` with conditions that together name all IDs.
template <class UseSome>
HRESULT ForConditions(std::u16string_view field, const std::set<int32_t>& ids, UseSome useSome) {
  // An empty set never calls `useSome`, so no statement with an empty list arises. The first
  // failure stops the remaining parts.
  for (auto next = ids.begin(); next != ids.end();) {
    std::vector<int32_t> some;
    for (; next != ids.end() && some.size() < kIDsInCondition; ++next) some.push_back(*next);
    RETURN_IF_FAILED(useSome(sql::In(field, some)));
  }
  return S_OK;
}

}  // namespace

DeferredUpdates::DeferredUpdates(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

// ---- coordinates of computations

HRESULT DeferredUpdates::FindCoordinatesOf(IDPair computation, IDPairList* coordinates) {
  // Declared outside the branch because `found` may point into it until the end of the method.
  Placed own;
  auto found = placed_.find(computation);
  if (found == placed_.end()) {
    RETURN_IF_FAILED(ReadPlaced({{computation.second, {computation.first}}}, &own));
    // Certain to find an entry, since `ReadPlaced` makes one for every computation it is asked
    // about.
    found = own.find(computation);
  }
  for (const auto& [id, classID] : found->second) coordinates->Insert(id, classID);
  return S_OK;
}

// Also those whose point is no longer related to the computation.
HRESULT DeferredUpdates::ReadPlaced(const ObjectsByClass& computations, Placed* placed) {
  for (const auto& [computationClass, ids] : computations) {
    const int32_t ownerClass = computationClass;
    // Makes an empty entry even for a computation without coordinates, so that "has none" differs
    // from "was not read" and needs no further search.
    for (const int32_t id : ids) (*placed)[{id, ownerClass}];
    for (const auto& [coordinateClass, entry] : dataset_.registries().classes()) {
      if (entry.type != voskSurveySOCoordinate) continue;
      const int32_t classID = coordinateClass;
      const auto note = [&](IHostRow* row) -> HRESULT {
        int32_t id = -1, owner = -1;
        RETURN_IF_FAILED(row->get_OID(&id));
        RETURN_IF_FAILED(ReadInteger(row, voskSurveyCoordinateSFComputationObjID, &owner));
        (*placed)[{owner, ownerClass}].emplace_back(id, classID);
        return S_OK;
      };
      RETURN_IF_FAILED(ForConditions(u"SDB_CompuOID", ids, [&](std::u16string_view condition) {
        // The class is part of the condition because object IDs are unique only within a class.
        // Two computation classes and three coordinate classes with few IDs take six searches,
        // however many computations there are.
        return ForEachRowWhere(dataset_.internal().GetClassTable(classID),
                               sql::And(sql::Equals(u"SDB_CompuCID", ownerClass), condition), note);
      }));
    }
  }
  return S_OK;
}

// Any element that isn't a computation refuses the whole array. `placed_` is replaced only after
// everything was read, so a failure leaves its earlier content.
HRESULT DeferredUpdates::BeginDeletion(IHostArray* Computations) {
  if (!Computations) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    ObjectsByClass chosen;
    Placed placed;
    int32_t count = 0;
    RETURN_IF_FAILED(Computations->get_Count(&count));
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IUnknown> element;
      int32_t id = -1, classID = -1;
      RETURN_IF_FAILED(Computations->get_Element(i, element.Out()));
      const auto computation = element.As<IComputation>();
      if (!computation) return E_INVALIDARG;
      RETURN_IF_FAILED(computation->get_ID(&id));
      RETURN_IF_FAILED(computation->get_SurveyClassID(&classID));
      chosen[classID].insert(id);
    }
    RETURN_IF_FAILED(ReadPlaced(chosen, &placed));
    placed_ = std::move(placed);
    return S_OK;
  });
}

HRESULT DeferredUpdates::EndDeletion() {
  placed_.clear();
  return S_OK;
}

// ---- deletions of surveys

HRESULT DeferredUpdates::RecordRelationDeletion(int32_t Table, int32_t ObjectID, int32_t ClassID) {
  if (!collecting_) return E_FAIL;
  // Relies on the relation tables being numbered without gaps between these two constants.
  if (Table < table::SM2SP || Table > table::SP2CR) return E_INVALIDARG;
  return com::Guard([&] { collected_.relationsOf[Table][ClassID].insert(ObjectID); });
}

HRESULT DeferredUpdates::RecordObjectDeletion(voskSurveyObjectType Type, int32_t ObjectID, int32_t ClassID) {
  if (!collecting_) return E_FAIL;
  if (Type < voskSurveySOSurveyPoint || Type >= voskSurveySOAny) return E_UNEXPECTED;
  return com::Guard([&] { collected_.objects[Type][ClassID].insert(ObjectID); });
}

HRESULT DeferredUpdates::RecordVertexUnlink(IHostFeature* Feature, int32_t PointID) {
  if (!collecting_) return E_FAIL;
  if (!Feature) return E_INVALIDARG;
  com::Ref<IHostObjectClass> objectClass;
  int32_t id = -1;
  RETURN_IF_FAILED(Feature->get_Class(objectClass.Out()));
  const auto featureClass = objectClass.As<IHostFeatureClass>();
  if (!featureClass) return E_UNEXPECTED;
  RETURN_IF_FAILED(Feature->get_OID(&id));
  // Grouped by feature, so that `UnlinkVertices` fetches each one once for all its points. The key
  // keeps the feature class referenced until the collection is dropped.
  return com::Guard([&] { collected_.links[featureClass][id].push_back(PointID); });
}

HRESULT DeferredUpdates::IsRelationDeletionRecorded(int32_t Table, int32_t ObjectID, int32_t ClassID,
                                                    VARIANT_BOOL* IsRecorded) {
  if (!IsRecorded) return E_POINTER;
  *IsRecorded = VARIANT_FALSE;
  // Needs no check of `collecting_`: outside the span the collection is empty, and the answer is
  // false.
  const auto owners = collected_.relationsOf.find(Table);
  if (owners == collected_.relationsOf.end()) return S_OK;
  const auto ids = owners->second.find(ClassID);
  if (ids != owners->second.end() && ids->second.contains(ObjectID)) *IsRecorded = VARIANT_TRUE;
  return S_OK;
}

HRESULT DeferredUpdates::BeginDeferredUpdates() {
  // Spans don't nest. A second begin fails and leaves the running one and what it has collected
  // untouched.
  if (collecting_) return E_FAIL;
  collecting_ = true;
  return S_OK;
}

HRESULT DeferredUpdates::EndDeferredUpdates() {
  collecting_ = false;
  // Emptied before the work starts, so a failure leaves nothing behind for the next span. During
  // the work `IsRelationDeletionRecorded` already answers false, and new records are refused.
  const Collected collected = std::exchange(collected_, {});
  const HRESULT result = com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(DeleteRelations(collected));
    RETURN_IF_FAILED(DeleteObjects(collected));
    return UnlinkVertices(collected);
  });
  // Also done after a failure, because some rows may already be gone by then and the graph could
  // still show them.
  dataset_.graph().Clear();
  return result;
}

HRESULT DeferredUpdates::DeleteRelations(const Collected& collected) {
  for (const auto& [Table, owners] : collected.relationsOf) {
    IHostTable* const relations = dataset_.internal().GetSystemTable(Table);
    if (!relations) return E_UNEXPECTED;
    for (const auto& [classID, ids] : owners) {
      // One statement deletes the relations of up to 996 owners of a class from this table.
      RETURN_IF_FAILED(ForConditions(u"CompOID", ids, [&](std::u16string_view condition) {
        return DeleteRowsWhere(relations, sql::And(sql::Equals(u"CompCID", classID), condition));
      }));
    }
  }
  return S_OK;
}

HRESULT DeferredUpdates::DeleteObjects(const Collected& collected) {
  IHostTable* const uniqueIDs = dataset_.internal().GetSystemTable(table::SPID);
  if (!uniqueIDs) return E_UNEXPECTED;
  for (const auto& [type, classes] : collected.objects) {
    for (const auto& [classID, ids] : classes) {
      IHostTable* const objects = dataset_.internal().GetClassTable(classID);
      if (!objects) return E_UNEXPECTED;
      com::String name;
      RETURN_IF_FAILED(com::Query<IHostDataset>(objects)->GetName(name.Out()));
      RETURN_IF_FAILED(ForConditions(u"SDB_OID", ids, [&](std::u16string_view condition) {
        // These rows must go first: the inner SELECT takes the unique IDs from the points
        // themselves and would find none once the points were deleted.
        if (type == voskSurveySOSurveyPoint) {  // by their unique IDs, which have an index
          std::u16string points = u"SELECT SDB_UniqueID FROM ";
          points.append(name).append(u" WHERE ").append(condition);
          RETURN_IF_FAILED(DeleteRowsWhere(uniqueIDs, sql::InList(u"UniqueID", points)));
        }
        return DeleteRowsWhere(objects, condition);
      }));
    }
  }
  return S_OK;
}

// Features are changed one at a time, not by a condition. One that can't be fetched ends the loop,
// and those after it keep their links.
HRESULT DeferredUpdates::UnlinkVertices(const Collected& collected) {
  for (const auto& [featureClass, features] : collected.links) {
    for (const auto& [id, points] : features) {
      com::Ref<IHostFeature> feature;
      RETURN_IF_FAILED(featureClass->GetFeature(id, feature.Out()));
      RETURN_IF_FAILED(common::UnlinkVertices(dataset_.workspace(), feature, points));
    }
  }
  return S_OK;
}

}  // namespace fieldstore
