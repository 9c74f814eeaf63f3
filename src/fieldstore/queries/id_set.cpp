/*
 * Keeps object IDs in memory and turns them into the text of an IN condition. A short set becomes
 * a list of numbers; when the list would reach a limit of the dataset, Store brings the set's
 * table rows up to date and the text becomes a sub-select on them. The set takes its number at the
 * first store and keeps it, so a text given out earlier goes on naming the same rows. The final
 * release deletes them.
 */
#include "fieldstore/queries/id_set.h"

#include <optional>

#include "com/answer.h"
#include "com/module.h"
#include "common/sql.h"
#include "fieldstore/queries/query_preparation.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

namespace {

constexpr int32_t kLongestList = 32767;

// "3,7,12"; nothing when the IDs are too many or the text too long. Both limits are never reached.
std::optional<std::u16string> List(const std::set<int32_t>& ids, int32_t maxLength, int32_t maxIDs) {
  const std::size_t length = static_cast<std::size_t>(maxLength < 0 ? kLongestList : maxLength);
  // A negative maxIDs means no limit on the count. With maxIDs 3, two IDs may still be listed and
  // three go to the table; a single ID is listed whatever the limits are.
  if (ids.size() > 1 && maxIDs >= 0 && ids.size() >= static_cast<std::size_t>(maxIDs)) return std::nullopt;
  std::u16string list;
  for (const int32_t id : ids) {
    if (!list.empty()) list += u',';
    list += sql::Number(id);
    // With a length limit of 6, the list 3,7,12 reaches it at its last ID and is refused, while
    // 1,3,7 with its 5 characters passes.
    if (ids.size() > 1 && list.size() >= length) return std::nullopt;
  }
  return list;
}

// Walks the set itself, which may grow meanwhile.
class IDEnumerator final : public com::Object<IDEnumerator, IHostEnumIDs> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(IDSet* set) {
    set_ = set;
    return S_OK;
  }

  HRESULT Next(int32_t* ID) override {
    if (!ID) return E_POINTER;
    // Goes on from the last value rather than from a stored iterator, so the set may change
    // between calls: after 7 from {3,7,12}, removing 7 still leads to 12. IDs added below the last
    // one are passed over until Reset.
    const auto next = last_ ? set_->ids().upper_bound(*last_) : set_->ids().begin();
    if (next == set_->ids().end()) {
      *ID = -1;
      return S_FALSE;
    }
    last_ = *ID = *next;
    return S_OK;
  }
  HRESULT Reset() override {
    last_.reset();
    return S_OK;
  }

 private:
  com::Ref<IDSet> set_;
  std::optional<int32_t> last_;
};

}  // namespace

HRESULT IDSet::Init(ISurveyDatasetInternal* dataset) {
  dataset_ = dataset;
  RETURN_IF_FAILED(dataset_->GetMaxQueryLength(&maxLength_));
  return dataset_->GetMaxInListIDs(&maxIDs_);
}

void IDSet::FinalRelease() {
  com::Guard([&] { return DeleteRows(); });
}

// ---- members

HRESULT IDSet::put_CacheSize(int32_t CacheSize) {
  if (CacheSize < 0) return E_INVALIDARG;
  if (static_cast<std::size_t>(CacheSize) >= ids_.size()) cacheSize_ = CacheSize;
  return S_FALSE;
}

HRESULT IDSet::get_CacheSize(int32_t* CacheSize) { return com::Answer(cacheSize_, CacheSize); }

HRESULT IDSet::get_Count(int32_t* Count) { return com::Answer(ids_.size(), Count); }

HRESULT IDSet::get_IDs(IHostEnumIDs** IDs) {
  if (!IDs) return S_OK;
  *IDs = nullptr;
  com::Ref<IDEnumerator> enumerator;
  RETURN_IF_FAILED(com::Create(&enumerator, this));
  return enumerator.CopyTo(IDs);
}

HRESULT IDSet::AddID(int32_t ID, VARIANT_BOOL* Success) {
  return com::Guard([&] {
    const bool added = ids_.insert(ID).second;
    // Before the first store nothing needs tracking, since Store then writes the whole set.
    if (added && number_ >= 0) unwritten_.insert(ID);
    if (Success) *Success = added ? VARIANT_TRUE : VARIANT_FALSE;
  });
}

HRESULT IDSet::RemoveID(int32_t ID) {
  // An ID still in unwritten_ has no row yet, so taking it out there is enough. Otherwise a row
  // may be left, and the next Store has to write the rows anew.
  if (ids_.erase(ID) && !unwritten_.erase(ID)) removed_ = true;
  return S_OK;
}

HRESULT IDSet::AddOIDsByFilter(ISurveyClass* Class, ISurveyObjectFilter* Filter) {
  const auto internal = com::Query<ISurveyClassInternal>(Class);
  com::Ref<IHostQueryFilter> query;
  // Held through the loop, as the query's condition may select from its rows.
  com::Ref<IIDSet> keepAlive;
  com::Ref<IHostCursor> rows;
  if (!internal) return E_INVALIDARG;
  RETURN_IF_FAILED(PrepareSurveyClassQuery(Class, Filter, &query, &keepAlive));
  RETURN_IF_FAILED(query->put_SubFields(com::String(u"SDB_OID").get()));
  if (!internal->GetClassTable()) return E_UNEXPECTED;
  RETURN_IF_FAILED(internal->GetClassTable()->Search(query, VARIANT_TRUE, rows.Out()));
  for (com::Ref<IHostRow> row;;) {
    int32_t id = 0;
    RETURN_IF_FAILED(rows->NextRow(row.Out()));
    if (!row) return S_OK;
    RETURN_IF_FAILED(row->get_OID(&id));
    RETURN_IF_FAILED(AddID(id, nullptr));
  }
}

// ---- the text for queries

// The dataset's limits hold, whatever size the caller asks for. An empty set leaves the text as it is.
HRESULT IDSet::get_QueryString(int32_t, BSTR* QueryString) {
  if (!QueryString) return E_POINTER;
  if (ids_.empty()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    if (const auto list = List(ids_, maxLength_, maxIDs_)) return com::CopyText(*list, QueryString);
    com::String name;
    // Has to come before OwnRows, which needs the number that the first Store takes.
    RETURN_IF_FAILED(Store());
    RETURN_IF_FAILED(dataset_->GetSystemTableName(table::IDSetIDs, name.Out()));
    return com::CopyText(u"SELECT ID FROM " + name.str() + u" WHERE " + OwnRows(), QueryString);
  });
}

// ---- stored rows

std::u16string IDSet::OwnRows() const { return sql::Equals(u"SetID", number_); }

// Rows that were written in a transaction are gone when that was aborted, so they are counted.
HRESULT IDSet::Store() {
  int32_t rows = 0;
  if (!dataset_) return E_UNEXPECTED;
  if (number_ < 0) {
    RETURN_IF_FAILED(TakeNumber());
    return WriteRows(ids_);
  }
  if (!removed_) {
    IHostTable* const hostTable = dataset_->GetSystemTable(table::IDSetIDs);
    if (!hostTable) return E_UNEXPECTED;
    RETURN_IF_FAILED(CountRowsWhere(hostTable, OwnRows(), &rows));
    // With five members, two of them unwritten, three counted rows mean that two inserts will do.
    // No rows after an abort give 0 + 2, not 5, and the whole set is written again.
    if (static_cast<std::size_t>(rows) + unwritten_.size() == ids_.size()) return WriteRows(unwritten_);
  }
  // Read before WriteRows clears removed_. If {3} became {9} and the transaction is aborted, the
  // row for 3 is back, and one row for one member would pass the count; so the flag stays up and
  // the next Store rewrites the rows.
  const bool mayComeBack = removed_ && dataset_->IsInEditOperation() == S_OK;
  RETURN_IF_FAILED(DeleteRowsWhere(dataset_->GetSystemTable(table::IDSetIDs), OwnRows()));
  RETURN_IF_FAILED(WriteRows(ids_));
  removed_ = mayComeBack;  // with an abort, which the count needn't show
  return S_OK;
}

HRESULT IDSet::TakeNumber() {
  IHostTable* const numbers = dataset_->GetSystemTable(table::IDSetDefs);
  com::Ref<IHostRowBuffer> row;
  if (!numbers) return E_UNEXPECTED;
  RETURN_IF_FAILED(numbers->CreateRowBuffer(row.Out()));
  return InsertSystemRow(numbers, row, &number_);
}

HRESULT IDSet::WriteRows(const std::set<int32_t>& ids) {
  if (!ids.empty()) {
    const auto writer = com::Query<IHostTableWrite>(dataset_->GetSystemTable(table::IDSetIDs));
    com::Ref<IHostInsertCursor> cursor;
    com::Ref<IHostRowBuffer> row;
    if (!writer) return E_UNEXPECTED;
    RETURN_IF_FAILED(writer->Insert(VARIANT_TRUE, cursor.Out()));
    RETURN_IF_FAILED(dataset_->GetSystemTable(table::IDSetIDs)->CreateRowBuffer(row.Out()));
    RETURN_IF_FAILED(PutInteger(row, IDSetIDsField::SetID, number_));
    for (const int32_t id : ids) {
      RETURN_IF_FAILED(PutInteger(row, IDSetIDsField::ID, id));
      RETURN_IF_FAILED(cursor->InsertRow(row, nullptr));
    }
    RETURN_IF_FAILED(cursor->Flush());
  }
  // Comes after the loop because ids may be unwritten_ itself, and after Flush so that a failed
  // write leaves the additions marked.
  unwritten_.clear();
  removed_ = false;
  return S_OK;
}

HRESULT IDSet::DeleteRows() {
  if (number_ < 0) return S_OK;  // nothing was written
  IHostTable* const rows = dataset_->GetSystemTable(table::IDSetIDs);
  IHostTable* const numbers = dataset_->GetSystemTable(table::IDSetDefs);
  if (!rows || !numbers) return S_OK;  // the dataset was deleted, and its tables with it
  // Member rows go first, so a failure in between leaves a number without rows rather than rows
  // without a number.
  RETURN_IF_FAILED(DeleteRowsWhere(rows, OwnRows()));
  return DeleteRowsWhere(numbers, sql::Equals(u"ObjectID", number_));
}

}  // namespace fieldstore
