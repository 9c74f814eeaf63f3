/*
 * Answers which objects are related to a given one, from rows kept in memory by object type and
 * read from the relation tables when they aren't known. Queries first note the wanted objects as
 * asked for, then Load reads the rows for those of a class that lack them, and HandOut gives a
 * copy. Stores and deletions make both ends of a relation forget their rows, because each end
 * keeps its own list. Queries first check for changes by others, which empty everything.
 */
#include "fieldstore/relations/relation_graph.h"

#include <algorithm>
#include <limits>
#include <span>

#include "common/objects/others_mark.h"
#include "common/sql.h"
#include "fieldstore/relations/relation_enumerators.h"
#include "fieldstore/relations/relation_list.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

// Load splits longer lists of IDs by this: 1200 IDs take three queries, with 499, 499 and 202 of
// them.
constexpr std::size_t kIDsInCondition = 499;
constexpr std::size_t kReadAhead = 200;

// Both directions of a table are neighbours.
constexpr int32_t Reverse(int32_t list) { return list ^ 1; }

HRESULT IDsOf(ISurveyObject* object, IDPair* ids) {
  RETURN_IF_FAILED(object->get_ID(&ids->first));
  return object->get_SurveyClassID(&ids->second);
}

// The relations as the object has just stored them.
HRESULT StoredRows(ISurveyObjectInternal* object, int32_t list, RelationRows* rows) {
  RelationList* relations = nullptr;
  RETURN_IF_FAILED(object->GetRelationList(list, &relations));
  // An object without this list can't have stored relations in it, so the caller's bits don't fit
  // the object.
  if (!relations) return E_UNEXPECTED;
  com::Ref<IEnumRelData> data;
  RETURN_IF_FAILED(relations->ModRelsData(voskSurveyAllRoles, data.Out()));
  for (RelationRow row;;) {
    const HRESULT result = data->NextRelData(&row.objectID, &row.classID, &row.role, &row.active);
    if (result != S_OK) return FAILED(result) ? result : S_OK;
    rows->push_back(row);
  }
}

}  // namespace

HRESULT RelationGraph::Init(ISurveyDatasetInternal* dataset) {
  dataset_ = dataset;
  deferred_ = com::Query<ISurveyDatasetDeferredUpdates>(dataset).get();
  known_[voskSurveySOSurveyPoint].SetLimits(300, 500);
  known_[voskSurveySOSimpleMeasurement].SetLimits(600, 800);
  known_[voskSurveySOCompositeMeasurement].SetLimits(300, 500);
  known_[voskSurveySOCoordinate].SetLimits(700, 1000);
  known_[voskSurveySOComputation].SetLimits(70, 100);
  // Without deferred updates the graph can't work: HandOut asks them about every row.
  return deferred_ ? S_OK : E_UNEXPECTED;
}

void RelationGraph::SetLimits(int32_t size, int32_t threshold) {
  // Replaces the limits that Init set for single types, so a call before Init would be lost for
  // those.
  for (KnownRelations& known : known_) known.SetLimits(size, threshold);
}

KnownRelations& RelationGraph::Sources(int32_t list) { return known_[RelationListOf(list).source()]; }

HRESULT RelationGraph::AddObject(voskSurveyObjectType, ISurveyObject* object, int32_t lists) {
  return Store(object, lists, true);
}

HRESULT RelationGraph::UpdateObject(voskSurveyObjectType, ISurveyObject* object, int32_t lists) {
  return Store(object, lists, false);
}

HRESULT RelationGraph::Store(ISurveyObject* object, int32_t lists, bool isNew) {
  // Counted before anything can fail, so that whoever compares the number reads again even after a
  // failed store.
  if (lists) ++changes_;
  return com::Guard([&]() -> HRESULT {
    IDPair ids;
    RETURN_IF_FAILED(IDsOf(object, &ids));
    const com::Ref<ISurveyObjectInternal> internal = com::Query<ISurveyObjectInternal>(object);
    if (!internal) return E_UNEXPECTED;
    if (ids.first < 0) return E_FAIL;
    for (int32_t list = 0; list < kRelationLists; ++list) {
      if (!(lists & RelationListBit(list))) continue;
      // Must come before the new rows are looked at. If the object had parts A and B and now has B
      // and C, this makes A forget it; the loop below reaches only B and C.
      if (!isNew) Unlink(ids, list);
      RelationRows rows;
      RETURN_IF_FAILED(StoredRows(internal, list, &rows));
      for (const RelationRow& row : rows) Sources(Reverse(list)).Forget(row.ids(), Reverse(list));
      if (!isNew) continue;  // the file may have others than those that the object was read with
      Sources(list).Touch(ids);
      Sources(list).Put(ids, list, std::move(rows));
      Sources(list).Trim();
    }
    return S_OK;
  });
}

// Forgets what an object and those at the other end know of each other.
void RelationGraph::Unlink(IDPair object, int32_t list) {
  // Known rows name exactly the objects at the other end that have to forget. Without them, all
  // that is kept for the other direction has to be searched for the object.
  if (const RelationRows* rows = Sources(list).Find(object, list)) {
    for (const RelationRow& row : *rows) Sources(Reverse(list)).Forget(row.ids(), Reverse(list));
    // Comes after the loop, because the rows being read belong to what is forgotten here.
    Sources(list).Forget(object, list);
  } else {
    Sources(Reverse(list)).ForgetThoseNaming(object, Reverse(list));
  }
}

HRESULT RelationGraph::RemoveObject(voskSurveyObjectType type, int32_t objectID, int32_t classID) {
  // The array has places only for the types below this one.
  if (type >= voskSurveySOAny) return E_INVALIDARG;
  ++changes_;
  for (int32_t list = 0; list < kRelationLists; ++list) {
    // Lists that start from other types can't have this object as their source; Unlink takes care
    // of the rows at the other end.
    if (RelationListOf(list).source() == type) Unlink({objectID, classID}, list);
  }
  known_[type].Forget({objectID, classID});
  return S_OK;
}

void RelationGraph::Clear() {
  ++changes_;
  for (KnownRelations& known : known_) known.Clear();
}

void RelationGraph::FollowOthers() {
  const int64_t mark = common::OthersMark(dataset_->GetWorkspace());
  // The new mark is kept at once, so one change by others empties the graph once: going from 7 to
  // 9 clears it, and the next call with 9 doesn't.
  if (std::exchange(othersMark_, mark) != mark) Clear();
}

uint32_t RelationGraph::changes() {
  // Changes by others have to be noticed first, or the number would stay the same although
  // relations may differ.
  FollowOthers();
  return changes_;
}

HRESULT RelationGraph::GetRelated(ISurveyObject* object, int32_t list, IEnumRelRows** rows) {
  if (!rows) return E_POINTER;
  *rows = nullptr;
  if (!object || list < 0 || list >= kRelationLists) return E_INVALIDARG;
  FollowOthers();
  return com::Guard([&]() -> HRESULT {
    IDPair ids;
    RETURN_IF_FAILED(IDsOf(object, &ids));
    if (ids.first < 0) return E_FAIL;
    KnownRelations& known = Sources(list);
    if (!known.Find(ids, list)) {
      // The number of IDs left above this one. It keeps the sum below from overflowing: three
      // below the largest ID, at most three are read ahead.
      const auto above = static_cast<std::size_t>(std::numeric_limits<int32_t>::max() - ids.first);
      // At most half the threshold, so that objects nobody asked for yet don't fill it: with a
      // threshold of 500 up to 200 are read ahead, with 100 up to 50.
      const std::size_t ahead = readAhead_ ? std::min({kReadAhead, known.threshold() / 2, above}) : 0;
      // Goes from the farthest ID to the nearest, and the object itself follows last: for ID 10
      // with three ahead, the order is 13, 12, 11, 10.
      for (std::size_t i = ahead; i > 0; --i) known.Touch({ids.first + static_cast<int32_t>(i), ids.second});
      known.Touch(ids);
      known.Trim();
      RETURN_IF_FAILED(Load(list, ids.second));
    }
    known.Touch(ids);
    return HandOut(ids, list).CopyTo(rows);
  });
}

HRESULT RelationGraph::GetRelatedByRelation(voskSurveyObjectType type, IEnumIDPair* sources, int32_t list,
                                            IRelRowsList** rows) {
  if (!rows) return E_POINTER;
  *rows = nullptr;
  if (!sources || list < 0 || list >= kRelationLists || RelationListOf(list).source() != type) {
    return E_INVALIDARG;
  }
  FollowOthers();
  return com::Guard([&]() -> HRESULT {
    KnownRelations& known = Sources(list);
    const com::Ref<RelRowsList> answer = com::Make<RelRowsList>();
    std::vector<int32_t> classes;
    RETURN_IF_FAILED(sources->Reset());
    // The sources are gone through twice: here to note them and find the classes to read, later to
    // answer in the same order. That is why they are reset in between.
    for (IDPair ids; sources->Next(&ids.first, &ids.second) == S_OK;) {
      if (ids.first < 0) return E_FAIL;
      known.Touch(ids);
      if (!known.Find(ids, list)) classes.push_back(ids.second);
    }
    // Sorted because unique only drops equal neighbours: 7, 3, 7 becomes 3, 7, and each class is
    // loaded once.
    std::ranges::sort(classes);
    classes.erase(std::unique(classes.begin(), classes.end()), classes.end());
    for (const int32_t classID : classes) RETURN_IF_FAILED(Load(list, classID));
    RETURN_IF_FAILED(sources->Reset());
    for (IDPair ids; sources->Next(&ids.first, &ids.second) == S_OK;) answer->Append(HandOut(ids, list));
    // Only after the answers are made. HandOut needs the rows of every source, and trimming
    // earlier could drop some of them when many are asked for.
    known.Trim();
    return answer.CopyTo(rows);
  });
}

HRESULT RelationGraph::Load(int32_t list, int32_t classID) {
  const RelationListSpec& spec = RelationListOf(list);
  IHostTable* const hostTable = dataset_->GetSystemTable(spec.table);
  if (!hostTable) return E_UNEXPECTED;
  // The table has one row per relation, with the owner in the Comp columns and the part in the
  // Part columns. Which of them is searched depends on the end the list starts from; the class is
  // in the column after the object ID.
  const int32_t sourceOID = spec.fromOwner ? RelationField::CompOID : RelationField::PartOID;
  const int32_t targetOID = spec.fromOwner ? RelationField::PartOID : RelationField::CompOID;
  const std::vector<int32_t> ids = Sources(list).Without(list, classID);
  for (std::size_t first = 0; first < ids.size(); first += kIDsInCondition) {
    const auto some = std::span(ids).subspan(first, std::min(kIDsInCondition, ids.size() - first));
    std::map<int32_t, RelationRows> found;
    // Every ID gets an entry, even without a row in the table. Objects without relations are thus
    // known to have none, and HandOut finds an empty list for them.
    for (const int32_t id : some) found[id];
    const std::u16string where =
        sql::And(sql::Equals(SystemTableFieldName(spec.table, sourceOID + 1), classID),
                 sql::In(SystemTableFieldName(spec.table, sourceOID), some));
    RETURN_IF_FAILED(ForEachRowWhere(hostTable, where, [&](IHostRow* row) {
      int32_t source = -1;
      RelationRow related;
      RETURN_IF_FAILED(ReadInteger(row, sourceOID, &source));
      RETURN_IF_FAILED(ReadInteger(row, targetOID, &related.objectID));
      RETURN_IF_FAILED(ReadInteger(row, targetOID + 1, &related.classID));
      RETURN_IF_FAILED(ReadInteger(row, RelationField::PartRole, &related.role));
      com::Variant active;
      RETURN_IF_FAILED(row->get_Value(RelationField::PartActive, active.Out()));
      // A value of another type, such as null, counts as active.
      related.active = active.vt == VT_I2 ? active.iVal : VARIANT_TRUE;
      found[source].push_back(related);
      return S_OK;
    }));
    for (auto& [id, rows] : found) Sources(list).Put({id, classID}, list, std::move(rows));
  }
  return S_OK;
}

// Without relations that a deletion under way will take.
com::Ref<IEnumRelRows> RelationGraph::HandOut(IDPair source, int32_t list) const {
  const RelationListSpec& spec = RelationListOf(list);
  // The rows must be known already, since the result of Find isn't checked. They are copied, so
  // leaving some out below doesn't change what is kept.
  RelationRows rows = *known_[spec.source()].Find(source, list);
  std::erase_if(rows, [&](const RelationRow& row) {
    // Deletions are recorded by owner. In a list that starts from the part, the owner is the
    // object that the row names.
    const IDPair owner = spec.fromOwner ? source : row.ids();
    VARIANT_BOOL recorded = VARIANT_FALSE;
    deferred_->IsRelationDeletionRecorded(spec.table, owner.first, owner.second, &recorded);
    return recorded != VARIANT_FALSE;
  });
  return EnumerateRelationRows(std::move(rows));
}

}  // namespace fieldstore
