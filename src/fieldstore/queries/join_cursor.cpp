/*
 * Joins objects of one class with related objects of another type by way of the relation table.
 * Construction works out which side of a relation the origins are on and opens their enumerator;
 * NextPair hands out the pairs of the current batch and has ReadBatch fill the next when they run
 * out. ReadBatch goes from origins to relations to destinations, as each step searches with the
 * IDs that the one before collected, and then matches them in memory. An end or a failure stays in
 * status_ until Reset.
 */
#include "fieldstore/queries/join_cursor.h"

#include <map>

#include "com/module.h"
#include "common/sql.h"
#include "fieldstore/queries/class_id_set_map.h"
#include "fieldstore/relations/connectivity_rules.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

constexpr std::size_t kBatchSize = 500;

struct Relation {
  int32_t objectID, classID, role;
  bool active;
};

// The fields of a relation row as the origin sees them.
struct Sides {
  int32_t originID, originClass, otherID, otherClass;
};
// Chosen by originOwns_: for an origin on the Comp side the Part fields hold the other end, and
// kPart turns this round.
constexpr Sides kOwner = {RelationField::CompOID, RelationField::CompCID, RelationField::PartOID,
                          RelationField::PartCID};
constexpr Sides kPart = {RelationField::PartOID, RelationField::PartCID, RelationField::CompOID,
                         RelationField::CompCID};

}  // namespace

struct JoinSearchCursor::Batch {
  std::vector<std::pair<int32_t, com::Ref<ISurveyObject>>> origins;
  // The batch holds this set until the relation rows are read, because their search may use a
  // sub-select on its rows.
  com::Ref<IIDSet> originIDs;
  std::multimap<int32_t, Relation> relations;  // by origin, in the order of their rows
  ClassIDSetMap destinationIDs;
  // By object ID and class ID, since objects of two classes may have the same ID.
  std::map<std::pair<int32_t, int32_t>, com::Ref<ISurveyObject>> destinations;
};

HRESULT JoinSearchCursor::FinalConstruct(ISurveyClass* originClass, ISurveyObjectJoinFilter* filter) {
  voskSurveyObjectType originType, destinationType;
  class_ = originClass;
  RETURN_IF_FAILED(originClass->get_SurveyDataset(dataset_.Out()));
  RETURN_IF_FAILED(originClass->get_ID(&classID_));
  RETURN_IF_FAILED(originClass->get_SurveyObjectType(&originType));
  RETURN_IF_FAILED(filter->get_DestType(&destinationType));
  RETURN_IF_FAILED(filter->get_JoinType(&type_));
  RETURN_IF_FAILED(filter->get_RelWhereClause(relationClause_.Out()));
  // The clause is later joined with the conditions on origin IDs and class, so one that isn't
  // closed is turned down here, before the search for origins.
  if (!sql::IsClosed(relationClause_)) return E_INVALIDARG;
  // The sign tells the side: above 0 the origin is the owner, below 0 the part, and 0 is refused
  // because there is no side to read from.
  const int32_t direction = NativeConnectability(originType, destinationType);
  if (direction == 0) return E_INVALIDARG;
  originOwns_ = direction > 0;
  relationTable_ = RelationTableFor(originType, destinationType);
  com::Ref<ISurveyObjectFilter> originFilter;
  RETURN_IF_FAILED(filter->get_OriginFilter(originFilter.Out()));
  if (originFilter) RETURN_IF_FAILED(originFilter->get_OutputSpatialReference(output_.Out()));
  return class_->Search(originFilter, VARIANT_FALSE, origins_.Out());
}

HRESULT JoinSearchCursor::NextPair(ISurveyObject** OriginObject, ISurveyObject** DestObject, int32_t* Role,
                                   VARIANT_BOOL* Active) {
  // The loop after this check passes over batches without pairs, such as 500 origins of an inner
  // join that have no relations. At the end or after a failure the outputs come from an empty
  // Pair: no objects, role -1, not active.
  if (!OriginObject || !DestObject) return E_POINTER;
  while (status_ == S_OK && next_ == pairs_.size()) status_ = com::Guard([&] { return ReadBatch(); });
  const Pair pair = status_ == S_OK ? pairs_[next_++] : Pair();
  if (Role) *Role = pair.role;
  if (Active) *Active = pair.active ? VARIANT_TRUE : VARIANT_FALSE;
  pair.origin.CopyTo(OriginObject);
  pair.destination.CopyTo(DestObject);
  return status_;
}

HRESULT JoinSearchCursor::Reset() {
  pairs_.clear();
  next_ = 0;
  status_ = S_OK;
  return origins_->Reset();
}

HRESULT JoinSearchCursor::ReadBatch() {
  pairs_.clear();
  next_ = 0;
  Batch batch;
  RETURN_IF_FAILED(ReadOrigins(&batch));
  if (batch.origins.empty()) return S_FALSE;
  RETURN_IF_FAILED(ReadRelations(&batch));
  RETURN_IF_FAILED(ReadDestinations(&batch));
  for (const auto& [id, origin] : batch.origins) {
    bool paired = false;
    // An origin with relations to 9 and 11 gives two pairs that share one origin object; the
    // multimap keeps equal keys in the order they were added.
    const auto [first, last] = batch.relations.equal_range(id);
    for (auto relation = first; relation != last; ++relation) {
      const Relation& its = relation->second;
      // Relations may outlive the class at their other end.
      const auto destination = batch.destinations.find({its.objectID, its.classID});
      if (destination == batch.destinations.end()) continue;
      pairs_.push_back({origin, destination->second, its.role, its.active});
      paired = true;
    }
    // Also reached when an origin has relations but none of their objects was found. Role and
    // activity keep their defaults, -1 and false.
    if (!paired && type_ == voskSurveyJoinLeft) pairs_.push_back({origin, nullptr});
  }
  if (type_ != voskSurveyJoinInner && type_ != voskSurveyJoinLeft) pairs_.clear();
  return S_OK;
}

HRESULT JoinSearchCursor::ReadOrigins(Batch* batch) {
  RETURN_IF_FAILED(dataset_->CreateIDSet(batch->originIDs.Out()));
  while (batch->origins.size() < kBatchSize) {
    com::Ref<ISurveyObject> origin;
    int32_t id = 0;
    RETURN_IF_FAILED(origins_->Next(origin.Out()));
    // The missing object marks the end. A short last batch is still paired; the one after it comes
    // back empty and ends the walk.
    if (!origin) break;
    RETURN_IF_FAILED(origin->get_ID(&id));
    RETURN_IF_FAILED(batch->originIDs->AddID(id, nullptr));
    batch->origins.emplace_back(id, std::move(origin));
  }
  return S_OK;
}

HRESULT JoinSearchCursor::ReadRelations(Batch* batch) {
  const Sides& sides = originOwns_ ? kOwner : kPart;
  const auto name = [&](int32_t field) { return SystemTableFieldName(relationTable_, field); };
  const auto internal = com::Query<ISurveyDatasetInternal>(dataset_);
  com::String list;
  com::Ref<IHostCursor> rows;
  if (!internal) return E_UNEXPECTED;
  RETURN_IF_FAILED(batch->originIDs->get_QueryString(-1, list.Out()));
  // The class is asked for too, because the ID alone may belong to an object of another class in
  // the same table.
  const std::u16string where = sql::And(sql::InList(name(sides.originID), list),
                                        sql::Equals(name(sides.originClass), classID_), relationClause_);
  IHostTable* const relations = internal->GetSystemTable(relationTable_);
  if (!relations) return E_UNEXPECTED;
  RETURN_IF_FAILED(SearchRowsWhere(relations, where, true, &rows));
  batch->destinationIDs.SetSource(dataset_, kBatchSize);
  for (;;) {
    com::Ref<IHostRow> row;
    int32_t originID = 0;
    Relation relation;
    com::Variant role, active;
    RETURN_IF_FAILED(rows->NextRow(row.Out()));
    if (!row) return S_OK;
    RETURN_IF_FAILED(ReadInteger(row, sides.originID, &originID));
    RETURN_IF_FAILED(ReadInteger(row, sides.otherID, &relation.objectID));
    RETURN_IF_FAILED(ReadInteger(row, sides.otherClass, &relation.classID));
    RETURN_IF_FAILED(row->get_Value(RelationField::PartRole, role.Out()));
    RETURN_IF_FAILED(row->get_Value(RelationField::PartActive, active.Out()));
    // A role that is not a 32-bit integer, such as null, reads as -1, like that of an origin
    // without relations.
    relation.role = role.vt == VT_I4 ? role.lVal : -1;
    relation.active = active.vt == VT_I2 && active.iVal != 0;
    RETURN_IF_FAILED(batch->destinationIDs.AddID(relation.objectID, relation.classID));
    batch->relations.emplace(originID, relation);
  }
}

HRESULT JoinSearchCursor::ReadDestinations(Batch* batch) {
  const auto classes = com::Query<ISurveyClassContainer>(dataset_);
  if (!classes) return E_UNEXPECTED;
  for (const auto& [classID, ids] : batch->destinationIDs) {
    com::Ref<ISurveyClass> destinationClass;
    com::Ref<ISurveyObjectFilter> filter;
    com::Ref<IEnumSurveyObject> objects;
    com::String list;
    RETURN_IF_FAILED(classes->get_SurveyClassByID(classID, destinationClass.Out()));
    // Without the class its relations find no destination in ReadBatch and count as none.
    if (!destinationClass) continue;
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
    RETURN_IF_FAILED(ids->get_QueryString(-1, list.Out()));
    RETURN_IF_FAILED(filter->put_WhereClause(com::String(sql::InList(u"SDB_OID", list)).get()));
    // The origins' reference, so that both objects of a pair are asked for in the same system.
    RETURN_IF_FAILED(filter->putref_OutputSpatialReference(output_));
    RETURN_IF_FAILED(destinationClass->Search(filter, VARIANT_FALSE, objects.Out()));
    for (;;) {
      com::Ref<ISurveyObject> object;
      int32_t id = 0;
      RETURN_IF_FAILED(objects->Next(object.Out()));
      if (!object) break;
      RETURN_IF_FAILED(object->get_ID(&id));
      batch->destinations.emplace(std::pair(id, classID), std::move(object));
    }
  }
  return S_OK;
}

}  // namespace fieldstore
