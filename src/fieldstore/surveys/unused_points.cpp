/*
 * Picks out survey points that nothing needs any more and records them, with their relations and
 * coordinates, as deferred deletions. For each point class, a condition first rules out points by
 * their relations; the points it finds are then checked against the link cache and against objects
 * somebody holds. What is left is recorded, all between one BeginDeferredUpdates() and one
 * EndDeferredUpdates(). Find() has to run before Record(), which works on the list that Find()
 * leaves.
 */
#include "fieldstore/surveys/unused_points.h"

#include <algorithm>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "common/sql.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/host_held_rows.h"

namespace fieldstore {

namespace {

// The most points that one search of the relations asks for by ID.
constexpr std::size_t kAtOnce = 499;

// Each pair in coordinates is an object's ID first and its class ID second. isHeld is set if the
// point or one of its coordinates is held, and keeps all of them from being deleted.
struct UnusedPoint {
  int32_t id = -1;
  std::vector<IDPair> coordinates = {};
  bool isHeld = false;
};

using SurveyIDs = std::span<const int32_t>;

// Relations to coordinates that can go with their point: entered in these surveys, for this point alone.
HRESULT OwnCoordinates(SurveyDataset* dataset, SurveyIDs surveys, std::u16string* condition) {
  IHostTable* const relations = dataset->internal().GetSystemTable(table::SP2CR);
  for (const auto& [classID, entry] : dataset->registries().classes()) {
    if (entry.type != voskSurveySOCoordinate) continue;
    const std::u16string ofClass = sql::Equals(u"PartCID", classID);
    std::u16string entered, shared;
    // A negative SDB_CompuOID picks the coordinates that no computation has produced.
    RETURN_IF_FAILED(Select(u"SDB_OID", dataset->internal().GetClassTable(classID),
                            sql::And(sql::In(u"SDB_SurveyID", surveys), u"SDB_CompuOID < 0"), &entered));
    // The grouping is appended to the condition, so it has to stay at its end. If coordinate 8
    // stands in two relations, it counts as shared, and neither relation is one that may go.
    RETURN_IF_FAILED(
        Select(u"PartOID", relations, ofClass + u" GROUP BY PartOID HAVING count(*) > 1", &shared));
    *condition = sql::Or(*condition, sql::And(ofClass, sql::InList(u"PartOID", entered),
                                              u"NOT " + sql::InList(u"PartOID", shared)));
  }
  return S_OK;
}

// Starts with all points of the surveys and takes away those used as a part in one of three
// relation tables, then those with a coordinate that has to stay.
HRESULT Unused(SurveyDataset* dataset, SurveyIDs surveys, int32_t classID, std::u16string* condition) {
  *condition = sql::In(u"SDB_SurveyID", surveys);
  for (const int32_t relations : {table::SM2SP, table::CM2SP, table::CO2SP}) {
    std::u16string used;
    RETURN_IF_FAILED(Select(u"PartOID", dataset->internal().GetSystemTable(relations),
                            sql::Equals(u"PartCID", classID), &used));
    *condition = sql::And(*condition, u"NOT " + sql::InList(u"SDB_OID", used));
  }
  std::u16string own, kept;
  RETURN_IF_FAILED(OwnCoordinates(dataset, surveys, &own));
  // One relation outside of the own ones is enough to keep a point: with coordinate 8 of its own
  // and 9 shared with another point, it is selected here because of 9. A point without coordinates
  // isn't selected and can go. If own is empty, each relation keeps its point; the case is split
  // off since NOT () isn't valid SQL.
  RETURN_IF_FAILED(Select(u"CompOID", dataset->internal().GetSystemTable(table::SP2CR),
                          own.empty() ? sql::Equals(u"CompCID", classID)
                                      : sql::And(sql::Equals(u"CompCID", classID), u"NOT (" + own + u")"),
                          &kept));
  *condition = sql::And(*condition, u"NOT " + sql::InList(u"SDB_OID", kept));
  return S_OK;
}

HRESULT HeldRows(IHostTable* hostTable, std::unordered_set<int32_t>* held) {
  const auto rows = com::Query<IHostHeldRows>(hostTable);
  com::Ref<IHostEnumIDs> ids;
  // Without the list of held rows nobody could tell which points are free, so this is an error and
  // not an empty answer.
  if (!rows) return E_UNEXPECTED;
  RETURN_IF_FAILED(rows->get_HeldRows(ids.Out()));
  for (int32_t id = -1; ids->Next(&id) == S_OK;) held->insert(id);
  return S_OK;
}

// Handles one point class. The surveys are a span, so the caller's IDs have to outlive this
// object.
class UnusedPoints {
 public:
  UnusedPoints(SurveyDataset* dataset, SurveyIDs surveys, int32_t classID)
      : dataset_(dataset), surveys_(surveys), classID_(classID) {}

  HRESULT Find() {
    IHostTable* const points = dataset_->internal().GetClassTable(classID_);
    std::u16string condition;
    com::Ref<IHostQueryFilter> filter;
    com::Ref<IHostCursor> rows;
    com::Ref<IHostFields> fields;
    int32_t uniqueIDField = -1;
    if (!points) return E_UNEXPECTED;
    RETURN_IF_FAILED(points->get_Fields(fields.Out()));
    RETURN_IF_FAILED(fields->FindField(com::String(u"SDB_UniqueID").get(), &uniqueIDField));
    RETURN_IF_FAILED(Unused(dataset_, surveys_, classID_, &condition));
    RETURN_IF_FAILED(CreateFilter(condition, &filter));
    // The callback below reads both columns, so both have to be named here.
    RETURN_IF_FAILED(filter->put_SubFields(com::String(u"SDB_OID,SDB_UniqueID").get()));
    RETURN_IF_FAILED(points->Search(filter, VARIANT_TRUE, rows.Out()));
    RETURN_IF_FAILED(ForEachRow(rows, [&](IHostRow* row) -> HRESULT {
      int32_t id = -1, uniqueID = -1;
      RETURN_IF_FAILED(row->get_OID(&id));
      // A point whose unique ID can't be read is left out, just like a linked one, and so stays.
      if (SUCCEEDED(ReadInteger(row, uniqueIDField, &uniqueID)) && !dataset_->linkCache().IsLinked(uniqueID))
        found_.push_back({.id = id});
      return S_OK;
    }));
    // The cursor is released before LeaveHeldOnes() starts searches of its own.
    rows.Reset();
    return LeaveHeldOnes();
  }

  HRESULT Record() const {
    DeferredUpdates& updates = dataset_->deferredUpdates();
    for (const UnusedPoint& point : found_) {
      RETURN_IF_FAILED(updates.RecordRelationDeletion(table::SP2CR, point.id, classID_));
      RETURN_IF_FAILED(updates.RecordObjectDeletion(voskSurveySOSurveyPoint, point.id, classID_));
      // These are all coordinates of the point: Unused() lets a point through just if each of its
      // relations leads to a coordinate of its own, so no other point loses one here.
      for (const auto& [id, classID] : point.coordinates)
        RETURN_IF_FAILED(updates.RecordObjectDeletion(voskSurveySOCoordinate, id, classID));
    }
    return S_OK;
  }

 private:
  // Whoever holds an object has to learn that it is gone.
  bool IsHeld(IDPair object) {
    // The held rows of a class are fetched when its first object is asked for, and kept for the
    // rest. A failure has to be thrown, as the return value has no room for it; the Guard in
    // DeleteUnusedPoints() encloses this call.
    const auto [known, isNew] = held_.try_emplace(object.second);
    if (isNew)
      com::ThrowIfFailed(HeldRows(dataset_->internal().GetClassTable(object.second), &known->second));
    return known->second.contains(object.first) ||
           dataset_->internal().FindStored(object.second, object.first);
  }

  HRESULT LeaveHeldOnes() {
    // The order by ID is what the binary search below relies on.
    std::ranges::sort(found_, {}, &UnusedPoint::id);
    // Of points 3, 5 and 9, the last one, 9, is taken off the list. If just one was found, nothing
    // is left to delete here.
    if (!found_.empty()) found_.pop_back();  // whoever listens hears of this one
    IHostTable* const relations = dataset_->internal().GetSystemTable(table::SP2CR);
    // 1200 points make three rounds, of 499, 499 and 202.
    for (std::size_t first = 0; first < found_.size(); first += kAtOnce) {
      const auto some = std::span(found_).subspan(first, std::min(kAtOnce, found_.size() - first));
      std::vector<int32_t> ids;
      for (UnusedPoint& point : some) {
        point.isHeld = IsHeld({point.id, classID_});
        ids.push_back(point.id);
      }
      RETURN_IF_FAILED(
          ForEachRowWhere(relations, sql::And(sql::Equals(u"CompCID", classID_), sql::In(u"CompOID", ids)),
                          [&](IHostRow* row) -> HRESULT {
                            int32_t owner = -1;
                            IDPair coordinate;
                            RETURN_IF_FAILED(ReadInteger(row, RelationField::CompOID, &owner));
                            RETURN_IF_FAILED(ReadInteger(row, RelationField::PartOID, &coordinate.first));
                            RETURN_IF_FAILED(ReadInteger(row, RelationField::PartCID, &coordinate.second));
                            // Dereferenced without a test: the search asked for the IDs in this
                            // part of the list and no others, so the owner is among them.
                            UnusedPoint& point = *std::ranges::lower_bound(some, owner, {}, &UnusedPoint::id);
                            point.coordinates.push_back(coordinate);
                            // One held coordinate keeps the whole point, with its other
                            // coordinates.
                            point.isHeld = point.isHeld || IsHeld(coordinate);
                            return S_OK;
                          }));
    }
    // Erased after the last round, since the spans above point into the vector. The remaining
    // points keep their order.
    std::erase_if(found_, [](const UnusedPoint& point) { return point.isHeld; });
    return S_OK;
  }

  SurveyDataset* const dataset_;
  const SurveyIDs surveys_;
  const int32_t classID_;
  std::vector<UnusedPoint> found_;                                 // by ID
  std::unordered_map<int32_t, std::unordered_set<int32_t>> held_;  // by class
};

}  // namespace

HRESULT DeleteUnusedPoints(SurveyDataset* dataset, SurveyIDs surveys) {
  RETURN_IF_FAILED(dataset->deferredUpdates().BeginDeferredUpdates());
  // Exceptions have to end here, or EndDeferredUpdates() would be skipped.
  const HRESULT result = com::Guard([&]() -> HRESULT {
    for (const auto& [classID, entry] : dataset->registries().classes()) {
      if (entry.type != voskSurveySOSurveyPoint) continue;
      UnusedPoints points(dataset, surveys, classID);
      RETURN_IF_FAILED(points.Find());
      RETURN_IF_FAILED(points.Record());
    }
    return S_OK;
  });
  // Called after a failure, too, so that each successful begin has its end. The earlier failure is
  // the one reported.
  const HRESULT deleted = dataset->deferredUpdates().EndDeferredUpdates();
  return FAILED(result) ? result : deleted;
}

}  // namespace fieldstore
