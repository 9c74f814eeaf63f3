/*
 * Finds and mends what no longer fits together when edits made here meet those of others:
 * relations that lack an end, points without an entry in SPID, and features linked to lost points.
 * Find notes the trouble in the members and already brings some rows back. Mend then works through
 * these notes: what others deleted loses its relations and links, and what was deleted here but is
 * still used comes back with what it owns. Text is for after Mend, which adds names and lost links
 * to what is told.
 */
#include "fieldstore/relations/edit_check.h"

#include <algorithm>

#include "common/editing/feature_vertices.h"
#include "common/objects/survey_fields.h"
#include "common/sql.h"
#include "fieldstore/classes/fieldstore_environment.h"
#include "fieldstore/objects/coordinate.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"
#include "os/numbers.h"
#include "os/resources.h"

namespace fieldstore {

namespace {

// `use` gets the relation's ID, its owner and its part.
template <class Use>
HRESULT ForRelations(IHostTable* relations, std::u16string_view where, Use use) {
  return ForEachRowWhere(relations, where, [&](IHostRow* row) -> HRESULT {
    int32_t id = -1;
    // In these pairs `first` is the object's ID and `second` its class, as everywhere in the
    // check.
    IDPair owner, part;
    RETURN_IF_FAILED(row->get_OID(&id));
    RETURN_IF_FAILED(ReadInteger(row, RelationField::CompOID, &owner.first));
    RETURN_IF_FAILED(ReadInteger(row, RelationField::CompCID, &owner.second));
    RETURN_IF_FAILED(ReadInteger(row, RelationField::PartOID, &part.first));
    RETURN_IF_FAILED(ReadInteger(row, RelationField::PartCID, &part.second));
    use(id, owner, part);
    return S_OK;
  });
}

HRESULT BringRowsBack(IHostTable* hostTable, const std::u16string& where, std::vector<int32_t>* ids) {
  com::Ref<IHostEnumIDs> found;
  const auto rows = com::Query<IHostEditedRows>(hostTable);
  if (!rows) return E_UNEXPECTED;
  RETURN_IF_FAILED(rows->BringBack(com::String(where).get(), found.Out()));
  // Cleared here, so that a caller can use one vector for several calls and finds only the rows of
  // the last.
  ids->clear();
  // The end of the list is a success code other than S_OK, so the loop has to compare with S_OK
  // itself.
  for (int32_t id = -1; found->Next(&id) == S_OK;) ids->push_back(id);
  return S_OK;
}

}  // namespace

// One of the two columns of a relation table.
struct EditCheck::End {
  int32_t table;
  voskSurveyObjectType type;
  bool owns;
  // Derived from `owns`, which must therefore stay declared before them: members are initialized
  // in the order of declaration. Find leaves both out of its initializer, so the owner's end gets
  // CompOID and CompCID, the part's end PartOID and PartCID.
  std::u16string_view id = owns ? u"CompOID" : u"PartOID", classID = owns ? u"CompCID" : u"PartCID";
};

// ---- finding

// Points lose all their relations when they are deleted, also to coordinates that others store just then.
HRESULT EditCheck::BringBackUnseen(const std::u16string& ofDeletedPoints) {
  IHostTable* const relations = dataset_.internal().GetSystemTable(table::SP2CR);
  for (const auto& [classID, entry] : dataset_.registries().classes()) {
    if (entry.type != voskSurveySOCoordinate) continue;
    const std::u16string ofClass = sql::Equals(u"PartCID", classID);
    std::u16string points, lost;
    std::vector<int32_t> back;
    // The queries are nested, and a column belongs to the innermost table that has it. In
    // `points`, PartOID is that of a relation still there and SDB_OID that of the coordinate
    // around it; in `lost`, PartOID is that of the deleted relation outside. Together they pick
    // deleted relations whose coordinate exists but has no relation left.
    RETURN_IF_FAILED(Select(u"PartOID", relations, sql::And(ofClass, u"PartOID = SDB_OID"), &points));
    RETURN_IF_FAILED(Select(u"SDB_OID", dataset_.internal().GetClassTable(classID),
                            u"SDB_OID = PartOID AND NOT EXISTS (" + points + u")", &lost));
    RETURN_IF_FAILED(
        BringRowsBack(relations, sql::And(ofDeletedPoints, ofClass, u"EXISTS (" + lost + u")"), &back));
  }
  return S_OK;
}

HRESULT EditCheck::Find() {
  for (int32_t list = 0; list < kRelationLists; ++list) {
    const RelationListSpec& relations = RelationListOf(list);  // each table has two
    RETURN_IF_FAILED(
        Find({.table = relations.table, .type = relations.source(), .owns = relations.fromOwner}));
  }
  for (const auto& [classID, entry] : dataset_.registries().classes()) {
    if (entry.type == voskSurveySOSurveyPoint) RETURN_IF_FAILED(FindUnlisted(classID));
  }
  return FindLinks();
}

// A point that was changed here and deleted there is stored again, but others have deleted its entry in SPID.
HRESULT EditCheck::FindUnlisted(int32_t classID) {
  IHostTable* const points = dataset_.internal().GetClassTable(classID);
  // The points stored in these edits; if there are none, no entry can be missing on their account.
  const std::u16string stored = EditedRows(points, &IHostEditedRows::get_Stored);
  std::u16string listed;
  int32_t count = 0;
  if (stored.empty()) return S_OK;
  RETURN_IF_FAILED(Select(u"UniqueID", dataset_.internal().GetSystemTable(table::SPID),
                          u"UniqueID = SDB_UniqueID", &listed));
  const std::u16string unlisted = sql::And(sql::InList(u"SDB_OID", stored), u"NOT EXISTS (" + listed + u")");
  RETURN_IF_FAILED(CountRowsWhere(points, unlisted, &count));
  // Only the text of the query is kept, and Mend runs it as the source of an INSERT. Its columns
  // must stay in the order UniqueID, ClassID, ObjectID: for class 12 it selects `SDB_UniqueID, 12,
  // SDB_OID`. Without the count, classes with nothing to add would get a statement, too.
  return count == 0 ? S_OK
                    : Select(u"SDB_UniqueID, " + sql::Number(classID) + u", SDB_OID", points, unlisted,
                             &unlisted_.emplace_back());
}

// Others may have linked any feature to a point that was deleted here.
HRESULT EditCheck::FindLinks() {
  IHostTable* const points = dataset_.internal().GetSystemTable(table::SPID);
  LostLinks all;
  std::vector<int32_t> back;
  RETURN_IF_FAILED(FindLostLinks(dataset_, true, &links_));
  // If no point was deleted here, there is none to bring back, and the second, separate search is
  // spared.
  if (EditedRows(points, &IHostEditedRows::get_Deleted).empty()) return S_OK;
  RETURN_IF_FAILED(FindLostLinks(dataset_, false, &all));
  if (all.empty()) return S_OK;
  RETURN_IF_FAILED(BringRowsBack(points, sql::In(u"UniqueID", PointsOf(all)), &back));
  // `back` has the IDs of rows in SPID, not of points, hence RowIdent. Each row gives both names
  // of its point: UniqueID leads to the linked features in `all`, and ObjectID with ClassID is the
  // key in `kept_`, from which Mend brings the point itself back.
  return ForEachRowWhere(points, sql::In(u"RowIdent", back), [&](IHostRow* row) -> HRESULT {
    int32_t id = -1;
    IDPair point;
    RETURN_IF_FAILED(ReadInteger(row, SPIDField::UniqueID, &id));
    RETURN_IF_FAILED(ReadInteger(row, SPIDField::ObjectID, &point.first));
    RETURN_IF_FAILED(ReadInteger(row, SPIDField::ClassID, &point.second));
    for (const LinkedFeature& feature : all[id]) kept_[point].push_back(Named(feature));
    return S_OK;
  });
}

// Features have no place among the dataset's objects, so their classes count from below.
IDPair EditCheck::Named(const LinkedFeature& feature) {
  int32_t classID = 0;
  com::String name;
  feature.featureClass->get_ObjectClassID(&classID);
  feature.featureClass.As<IHostDataset>()->GetName(name.Out());
  // The complement is below 0 for class IDs from 0 on: feature 17 of class 5 becomes {17, -6} and
  // can't be taken for object 17 of survey class 5. Its name is noted at once, since the dataset
  // couldn't look it up by such a key.
  const IDPair ids = {feature.id, ~classID};
  names_[ids] = name.str() + u' ' + os::Digits(feature.id);
  return ids;
}

HRESULT EditCheck::Find(const End& end) {
  IHostTable* const relations = dataset_.internal().GetSystemTable(end.table);
  // Asked once for the whole relation table, while the deleted objects are asked for in each class
  // below.
  const std::u16string stored = EditedRows(relations, &IHostEditedRows::get_Stored);
  for (const auto& [classID, entry] : dataset_.registries().classes()) {
    if (entry.type != end.type) continue;
    IHostTable* const objects = dataset_.internal().GetClassTable(classID);
    const std::u16string ofClass = sql::Equals(end.classID, classID),
                         deleted = EditedRows(objects, &IHostEditedRows::get_Deleted);
    if (!stored.empty()) {
      std::u16string there;
      // For the part's end this reads `SDB_OID = PartOID`, with PartOID from the relation outside.
      // NOT EXISTS then leaves those relations stored here whose object has no row, since others
      // have deleted it.
      RETURN_IF_FAILED(Select(u"SDB_OID", objects, u"SDB_OID = " + std::u16string(end.id), &there));
      RETURN_IF_FAILED(ForRelations(
          relations, sql::And(sql::InList(u"ObjectID", stored), ofClass, u"NOT EXISTS (" + there + u")"),
          [&](int32_t id, IDPair owner, IDPair part) { Take(end, id, owner, part, false); }));
    }
    if (!deleted.empty()) {
      const std::u16string ofDeleted = sql::And(ofClass, sql::InList(end.id, deleted));
      // Must come before the next query: relations that are brought back here are then found by it
      // and taken like those that others have stored.
      if (end.table == table::SP2CR && end.owns) RETURN_IF_FAILED(BringBackUnseen(ofDeleted));
      RETURN_IF_FAILED(ForRelations(relations, ofDeleted, [&](int32_t id, IDPair owner, IDPair part) {
        Take(end, id, owner, part, true);
      }));
    }
  }
  return S_OK;
}

// Deleting an object takes its relations, too: those that are there have been stored by others since.
// Coordinates can always be deleted, and relations without any end mean nothing.
void EditCheck::Take(const End& end, int32_t relation, IDPair owner, IDPair part, bool deletedHere) {
  // `object` is the end that has gone, `other` the opposite one. If computation {3, 20} owns a
  // relation to the missing point {404, 12}, the part's end gives `object` {404, 12} and `other`
  // {3, 20}.
  const auto [object, other] = end.owns ? std::pair(owner, part) : std::pair(part, owner);
  // If relation 31 has lost both ends, `other` has no row whichever end is checked; the relation
  // is then deleted without being told to anyone.
  const bool matters =
      end.type != voskSurveySOCoordinate && dataset_.internal().HasRow(other.first, other.second);
  if (matters) {
    std::vector<IDPair>& users = (deletedHere ? kept_ : missing_)[object];
    // Only an owner counts as a user of its part. If the owner itself is gone, the lookup above
    // has still made an entry for it, so it is told without users.
    if (!end.owns) users.push_back(other);
    // The relation stays, because Mend brings `object` back.
    if (deletedHere) return;
    // Coordinates were ruled out as `object`, so this is a lost point and `other` is its
    // coordinate, which DeleteLost removes unless another point has it.
    if (end.table == table::SP2CR) coordinates_[other.second].push_back(other.first);
  }
  relations_[end.table].push_back(relation);
}

// ---- mending

HRESULT EditCheck::Mend() {
  // Both this loop and PutUsersOutOfDate must run before DeleteLostLinks, which adds points and
  // features to `missing_` under negative class IDs: the loop would replace their names, and the
  // lookup of the class would throw.
  for (const auto& [object, users] : missing_) names_[object] = NameOfMissing(object);
  RETURN_IF_FAILED(PutUsersOutOfDate());
  RETURN_IF_FAILED(DeleteLost());
  for (const std::u16string& points : unlisted_) {
    com::String places;
    RETURN_IF_FAILED(dataset_.internal().GetSystemTableName(table::SPID, places.Out()));
    // `points` is the query from FindUnlisted. The entries are there again before DeleteLostLinks
    // asks which points are still missing.
    const std::u16string insert =
        u"INSERT INTO " + places.str() + u" (UniqueID, ClassID, ObjectID) " + points;
    RETURN_IF_FAILED(dataset_.workspace()->ExecuteSQL(com::String(insert).get()));
  }
  RETURN_IF_FAILED(DeleteLostLinks());
  Objects objects;
  // Groups the objects by class: {404, 12} and {405, 12} become 12 with 404 and 405, so that one
  // call can bring back both.
  for (const auto& [object, users] : kept_) objects[object.second].push_back(object.first);
  return BringBack(std::move(objects));
}

// Its row has gone, but whoever worked with it may still hold it.
std::u16string EditCheck::NameOfMissing(IDPair ids) const {
  com::Ref<ISurveyObject> held;
  com::String name;
  voskSurveyObjectType type = voskSurveySOAny;
  dataset_.internal().FindCachedObject(ids.first, ids.second, held.Out());
  // The name is looked for in the cached object first, then among the noted names; the last resort
  // is the text for the type.
  if (const auto named = held.As<ISurveyObjectName>()) named->get_ObjectName(name.Out());
  if (!name.empty()) return name.str();
  const std::u16string noted = dataset_.internal().NotedName(ids.first, ids.second);
  dataset_.internal().GetClassObjectType(ids.second, &type);
  return noted.empty() ? os::Text(TypeTextID(type)) : noted;
}

// Without the relation nothing else tells that they were computed with more than they have.
HRESULT EditCheck::PutUsersOutOfDate() {
  Objects users;
  for (const auto& [object, its] : missing_) {
    // Turns the uses round: if {404, 12} is missing and {3, 20} used it, `users` gets 3 under
    // class 20, and one UPDATE serves all the computations of that class.
    for (const auto& [id, classID] : its) users[classID].push_back(id);
  }
  for (const auto& [classID, ids] : users) {
    const auto& entry = dataset_.registries().classes().at(classID);
    if (entry.type != voskSurveySOComputation) continue;
    const std::u16string update = u"UPDATE " + SurveyClassTableName(dataset_.tablePrefix(), entry.name) +
                                  u" SET SDB_LatestComp = NULL WHERE " + sql::In(u"SDB_OID", ids);
    RETURN_IF_FAILED(dataset_.workspace()->ExecuteSQL(com::String(update).get()));
  }
  return S_OK;
}

HRESULT EditCheck::DeleteLost() {
  // Relations go first. The query for coordinates below spares those that still have a relation,
  // so a lost relation that was still there would keep its coordinate alive.
  for (const auto& [relationTable, ids] : relations_) {
    RETURN_IF_FAILED(
        DeleteRowsWhere(dataset_.internal().GetSystemTable(relationTable), sql::In(u"ObjectID", ids)));
  }
  for (const auto& [classID, ids] : coordinates_) {
    std::u16string ofPoints;
    RETURN_IF_FAILED(Select(u"PartOID", dataset_.internal().GetSystemTable(table::SP2CR),
                            sql::And(sql::Equals(u"PartCID", classID), u"PartOID = SDB_OID"), &ofPoints));
    RETURN_IF_FAILED(DeleteRowsWhere(dataset_.internal().GetClassTable(classID),
                                     sql::And(sql::In(u"SDB_OID", ids), u"NOT EXISTS (" + ofPoints + u")")));
  }
  return S_OK;
}

// Each feature is stored once: a long line may have lost thousands.
HRESULT EditCheck::DeleteLostLinks() {
  std::map<IDPair, std::pair<LinkedFeature, std::vector<int32_t>>> features;  // with the points
  RETURN_IF_FAILED(ForgetFound(dataset_, &links_));                           // stored or brought back
  for (const auto& [id, linked] : links_) {
    // Of a lost point only the unique ID is known, so -1 stands in the place of its class, and its
    // name is a general one.
    const IDPair point = {id, -1};
    names_[point] = os::Text(IDS_SURVEY_POINT);
    for (const LinkedFeature& each : linked) {
      const IDPair ids = missing_[point].emplace_back(Named(each));
      // The first point of a feature makes the entry, later ones find it, and each adds its ID.
      // With points 7 and 9 lost on feature {17, -6}, there is one entry with both, and the
      // feature is fetched and changed once.
      features.try_emplace(ids, each, std::vector<int32_t>()).first->second.second.push_back(id);
    }
  }
  for (const auto& [ids, lost] : features) {
    const auto& [its, points] = lost;
    com::Ref<IHostFeature> feature;
    RETURN_IF_FAILED(its.featureClass->GetFeature(its.id, feature.Out()));
    RETURN_IF_FAILED(common::UnlinkVertices(dataset_.workspace(), feature, points));
  }
  return S_OK;
}

// What a user may have deleted with them comes back, too: relations that they own, and the parts of these.
HRESULT EditCheck::BringBack(Objects objects) {
  Objects coordinates;
  while (!objects.empty()) {
    // Copied and taken out before the work starts, since the parts found below may be added under
    // the same class again and need a new entry.
    const auto [classID, wanted] = *objects.begin();
    objects.erase(objects.begin());
    std::vector<int32_t> back, rows;
    voskSurveyObjectType type = voskSurveySOAny;
    RETURN_IF_FAILED(dataset_.internal().GetClassObjectType(classID, &type));
    RETURN_IF_FAILED(
        BringRowsBack(dataset_.internal().GetClassTable(classID), sql::In(u"SDB_OID", wanted), &back));
    // Only objects that came back lead on to their relations and parts; where none did, the class
    // adds no more work.
    if (back.empty()) continue;
    // Just noted here: the computation of a coordinate may come back in a later turn, so only
    // after the loop is it clear which ones are lost.
    if (type == voskSurveySOCoordinate) std::ranges::copy(back, std::back_inserter(coordinates[classID]));
    // The point's entry in SPID is a row of its own and has to come back with it.
    if (type == voskSurveySOSurveyPoint) {
      RETURN_IF_FAILED(BringRowsBack(dataset_.internal().GetSystemTable(table::SPID),
                                     sql::And(sql::Equals(u"ClassID", classID), sql::In(u"ObjectID", back)),
                                     &rows));
    }
    for (int32_t list = 0; list < kRelationLists; ++list) {
      const RelationListSpec& relations = RelationListOf(list);
      // Followed from owner to part only. Lists that lead from a part to its owners are passed
      // over, so an object that comes back doesn't bring its users along.
      if (!relations.fromOwner || relations.owner != type) continue;
      IHostTable* const hostTable = dataset_.internal().GetSystemTable(relations.table);
      RETURN_IF_FAILED(BringRowsBack(
          hostTable, sql::And(sql::Equals(u"CompCID", classID), sql::In(u"CompOID", back)), &rows));
      RETURN_IF_FAILED(ForRelations(hostTable, sql::In(u"ObjectID", rows), [&](int32_t, IDPair, IDPair part) {
        objects[part.second].push_back(part.first);
      }));
    }
  }
  for (const auto& [classID, ids] : coordinates) RETURN_IF_FAILED(ForgetLostComputations(classID, ids));
  return S_OK;
}

// A computation that stays deleted hasn't made them, nor has one that works with another point since a merge:
// they count as entered, as when surveys are deleted.
HRESULT EditCheck::ForgetLostComputations(int32_t classID, const std::vector<int32_t>& coordinates) {
  std::u16string points, makers;
  std::vector<int32_t> lost;
  // `points` finds the point of a coordinate, `makers` a relation from the computation noted in
  // the coordinate to that point. If coordinate 55 of point 404 names computation 8, it keeps it
  // as long as 8 is related to 404; if 8 is now related to 405 only, 55 is among the lost.
  RETURN_IF_FAILED(Select(u"CompOID", dataset_.internal().GetSystemTable(table::SP2CR),
                          sql::And(sql::Equals(u"PartCID", classID), u"PartOID = SDB_OID"), &points));
  RETURN_IF_FAILED(
      Select(u"CompOID", dataset_.internal().GetSystemTable(table::CO2SP),
             sql::And(u"CompOID = SDB_CompuOID AND CompCID = SDB_CompuCID", sql::InList(u"PartOID", points)),
             &makers));
  RETURN_IF_FAILED(ForEachRowWhere(
      dataset_.internal().GetClassTable(classID),
      sql::And(sql::In(u"SDB_OID", coordinates), u"SDB_CompuOID >= 0 AND NOT EXISTS (" + makers + u")"),
      [&](IHostRow* row) { return row->get_OID(&lost.emplace_back()); }));
  // The IDs are collected first, so the rows are changed only after reading them has ended.
  for (const int32_t id : lost) RETURN_IF_FAILED(ForgetComputation(&dataset_, {id, classID}));
  return S_OK;
}

// ---- telling

std::u16string EditCheck::Text() const {
  std::u16string text;
  // Relations that were merely cleared away and entries added to SPID aren't told: if both maps
  // are empty, the text is empty and there is no request to save again.
  for (const auto& [uses, title] : {std::pair{&missing_, IDS_MISSING_PARTS}, {&kept_, IDS_KEPT_PARTS}}) {
    if (!uses->empty()) text += os::Text(title) + u"\n" + Lines(*uses) + u"\n";
  }
  return text.empty() ? text : text + os::Text(IDS_SAVE_AGAIN);
}

// "404: Traverse 3, Setup S2", as where nothing can be deleted since it is used.
std::u16string EditCheck::Lines(const Uses& uses) const {
  constexpr std::size_t kMostLines = 10, kMostNames = 5;
  std::u16string text;
  std::vector<std::u16string> lines;
  for (const auto& [object, users] : uses) {
    std::vector<std::u16string> names;
    for (const IDPair& user : users) {
      const std::u16string name = NameOf(user);
      if (std::ranges::count(names, name)) continue;
      // With seven different names, five are listed, the sixth becomes "..." and the loop ends.
      // Equal names count once.
      names.push_back(names.size() < kMostNames ? name : u"...");
      if (names.size() > kMostNames) break;
    }
    voskSurveyObjectType type = voskSurveySOAny;
    dataset_.internal().GetClassObjectType(object.second, &type);
    // Sights have no names, so those with the same users are told once.
    std::u16string line = type == voskSurveySOSimpleMeasurement ? os::Text(IDS_SIGHTS) : NameOf(object);
    for (std::size_t i = 0; i < names.size(); ++i) line += (i == 0 ? u": " : u", ") + names[i];
    // Tested before the limit, so a repeated line doesn't use up a place; the eleventh different
    // one ends the text with "...".
    if (std::ranges::count(lines, line)) continue;
    if (lines.size() == kMostLines) return text + u"...\n";
    text += lines.emplace_back(std::move(line)) + u'\n';
  }
  return text;
}

std::u16string EditCheck::NameOf(IDPair ids) const {
  com::Ref<ISurveyObject> object;
  // Noted names go first: missing objects have no row to load, and features and lost points have
  // keys that the dataset doesn't know.
  if (const auto known = names_.find(ids); known != names_.end()) return known->second;
  dataset_.internal().GetObject(ids.first, ids.second, object.Out());
  // Sights have no names of their own.
  for (const auto type : {voskSurveySOComputation, voskSurveySOCompositeMeasurement}) {
    com::Ref<IEnumSurveyObject> users;
    com::Ref<ISurveyObject> user;
    // Once a user has taken the sight's place, `object` is no simple measurement any more and the
    // next turn leaves it alone. So a computation is preferred, and a composite measurement gives
    // the name only if there is none.
    if (object.As<ISimpleMeasurement>() &&
        SUCCEEDED(object->get_RelObjects(type, voskSurveyAllRoles, users.Out())) &&
        users->Next(user.Out()) == S_OK)
      object = user;
  }
  return common::TitleOf(object);
}

}  // namespace fieldstore
