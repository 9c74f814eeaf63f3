/*
 * Finds the measurements corrected in this edit session and the computations that already take
 * them into account, and writes one new time tag to both. `FindCorrected` yields a subquery of row
 * IDs for each measurement class, and `FindUpToDate` follows the relation tables from those rows
 * to computations stored in the session and asks each for its state. `RenewTimeTags` gathers all
 * of this before it updates a row. That order matters: once measurements had the newer tag,
 * computations made from them would look outdated.
 */
#include "fieldstore/relations/time_tags.h"

#include <map>
#include <set>

#include "common/editing/edit_bracket.h"
#include "common/sql.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"

namespace fieldstore {

namespace {

// As a query. Empty: none. Sights that were only drawn anew have kept their tags.
HRESULT FindCorrected(SurveyDataset& dataset, int32_t classID, std::u16string* ids) {
  IHostTable* const hostTable = dataset.internal().GetClassTable(classID);
  const std::u16string changed = EditedRows(hostTable, &IHostEditedRows::get_Changed);
  int32_t count = 0;
  if (changed.empty()) return S_OK;
  // The first tag of the session divides the changed rows: if it is 40, a changed row with tag 38
  // is left out and one with 43 is taken.
  const std::u16string corrected =
      sql::And(sql::InList(u"SDB_OID", changed),
               u"SDB_LatestMod >= " + sql::Number(dataset.internal().firstTimeTag()));
  // Counted first because callers take an empty text for "none". The text of a query that finds no
  // rows wouldn't be empty.
  RETURN_IF_FAILED(CountRowsWhere(hostTable, corrected, &count));
  return count == 0 ? S_OK : Select(u"SDB_OID", hostTable, corrected, ids);
}

// Of the computations that were stored here: no other one knows the corrections.
HRESULT FindUpToDate(SurveyDataset& dataset, IHostTable* relations, const std::u16string& ofCorrected,
                     std::set<IDPair>* upToDate) {
  // A set, since one computation may use several corrected measurements but needs to be asked only
  // once. The objects are fetched after the searches have ended.
  std::set<IDPair> users;
  for (const auto& [classID, entry] : dataset.registries().classes()) {
    if (entry.type != voskSurveySOComputation) continue;
    const std::u16string stored =
        EditedRows(dataset.internal().GetClassTable(classID), &IHostEditedRows::get_Stored);
    if (stored.empty()) continue;
    const std::u16string ofStored =
        sql::And(sql::Equals(u"CompCID", classID), sql::InList(u"CompOID", stored));
    RETURN_IF_FAILED(ForEachRowWhere(relations, sql::And(ofCorrected, ofStored), [&](IHostRow* row) {
      IDPair user{-1, classID};
      RETURN_IF_FAILED(ReadInteger(row, RelationField::CompOID, &user.first));
      users.insert(user);
      return S_OK;
    }));
  }
  for (const IDPair& user : users) {
    com::Ref<ISurveyObject> object;
    // Both defaults say outdated, so a computation whose state can't be found out isn't given a
    // new tag.
    VARIANT_BOOL outdated = VARIANT_TRUE;
    int32_t state = voskSurveyComputationStateOutOfDate;
    RETURN_IF_FAILED(dataset.internal().GetObject(user.first, user.second, object.Out()));
    const auto computation = object.As<IComputation>();
    if (!computation) continue;
    // Only a computation that doesn't implement `CheckState` is asked through `IsOutOfDate`. Any
    // other failure of `CheckState` leaves it without that second question.
    if (computation->CheckState(voskSurveyComputationStateOutOfDate, &state) == E_NOTIMPL &&
        SUCCEEDED(computation->IsOutOfDate(&outdated)) && !outdated)
      state = 0;
    if (!(state & voskSurveyComputationStateOutOfDate)) upToDate->insert(user);
  }
  return S_OK;
}

}  // namespace

// `renewed` is written only when the updates are about to run. The caller has to set it to false
// beforehand, and finds it true even if an update then fails.
HRESULT RenewTimeTags(SurveyDataset& dataset, bool* renewed) {
  std::map<int32_t, std::u16string> corrected;  // by class
  if (dataset.internal().firstTimeTag() < 0) return S_OK;
  for (const auto& [classID, entry] : dataset.registries().classes()) {
    if (entry.type != voskSurveySOSimpleMeasurement && entry.type != voskSurveySOCompositeMeasurement)
      continue;
    std::u16string ids;
    RETURN_IF_FAILED(FindCorrected(dataset, classID, &ids));
    if (!ids.empty()) corrected.emplace(classID, std::move(ids));
  }
  if (corrected.empty()) return S_OK;
  // Taken only once there are corrections, so a save without any uses up no tag.
  const int32_t tag = dataset.internal().NextTimeTag();
  if (tag < 0 || !dataset.internal().OthersTookTimeTags()) return S_OK;

  const auto& classes = dataset.registries().classes();
  std::set<IDPair> upToDate;
  for (const auto& [classID, ids] : corrected) {
    // Relations to simple and to composite measurements are in different tables, so the type of
    // the class decides where its users are looked up.
    const bool simple = classes.at(classID).type == voskSurveySOSimpleMeasurement;
    RETURN_IF_FAILED(
        FindUpToDate(dataset, dataset.internal().GetSystemTable(simple ? table::CO2SM : table::CO2CM),
                     sql::And(sql::Equals(u"PartCID", classID), sql::InList(u"PartOID", ids)), &upToDate));
  }
  const auto update = [&](int32_t classID, const std::u16string& fields, const std::u16string& where) {
    const std::u16string name = SurveyClassTableName(dataset.tablePrefix(), classes.at(classID).name);
    return dataset.workspace()->ExecuteSQL(
        com::String(u"UPDATE " + name + u" SET " + fields + u" WHERE " + where).get());
  };
  // Measurements get the tag only as their time of change, computations also as their time of
  // computing. With tag 57 in both places, the computation doesn't count as older than the
  // measurement it used.
  const std::u16string modified = u"SDB_LatestMod = " + sql::Number(tag),
                       computed = modified + u", SDB_LatestComp = " + sql::Number(tag);
  *renewed = true;
  return common::StoreTogether(dataset.workspace(), [&]() -> HRESULT {
    for (const auto& [classID, ids] : corrected)
      RETURN_IF_FAILED(update(classID, modified, sql::InList(u"SDB_OID", ids)));
    for (const auto& [id, classID] : upToDate)
      RETURN_IF_FAILED(update(classID, computed, sql::Equals(u"SDB_OID", id)));
    return S_OK;
  });
}

}  // namespace fieldstore
