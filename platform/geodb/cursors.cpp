/*
 * Gives out the rows of a table as COM objects and takes in new ones. RowCursor draws on a
 * RowSearch: Next fetches a row, tests its shape where that is asked for and wraps it, and
 * DeleteRow works on the row read last. InsertCursor inserts at once or collects rows and writes
 * them together; a full buffer, Flush and the release of the cursor all lead to Write.
 */
#include "geodb/cursors.h"

#include <algorithm>

#include "geodb/data_table.h"
#include "geodb/result.h"

namespace geodb {
namespace {

constexpr std::size_t kMostBuffered = 5000;

}  // namespace

// ---- RowCursor

HRESULT RowCursor::FinalConstruct(DataTable* table, Query&& query, bool recycling) {
  table_ = table;
  query_ = std::move(query);
  recycling_ = recycling;
  return Run([&] {
    // Reads from query_, since query has been moved from. The extent narrows the search, and the
    // exact test of shapes is left to Next.
    search_ = std::make_unique<RowSearch>(table->database(), table->infoRef(), query_.columns, query_.clause,
                                          table->Narrowing(query_.spatial.extent()));
  });
}

HRESULT RowCursor::FinalConstruct(DataTable* table, Query&& query, bool recycling,
                                  std::span<const int32_t> ids) {
  table_ = table;
  query_ = std::move(query);
  recycling_ = recycling;
  // The ids choose the rows, and the clause isn't passed on. Next still makes the exact spatial
  // test if the query asks for it.
  search_ = std::make_unique<RowSearch>(table->database(), table->infoRef(), query_.columns, ids);
  return S_OK;
}

HRESULT RowCursor::Next(const GUID& iid, void** row) {
  if (!row) return E_POINTER;
  *row = nullptr;
  return Run([&]() -> HRESULT {
    const bool exact = query_.spatial.extent() && query_.spatial.exact();
    do {
      if (!search_->Next(&found_)) return S_FALSE;
    } while (exact && !query_.spatial.Accepts(found_.values[query_.shapeAt]));

    const auto id = static_cast<int32_t>(found_.id);
    // Stays at the last row when the search has ended, so DeleteRow after S_FALSE still means that
    // row.
    readId_ = id;
    if (recycling_) {
      // One object serves the whole search and is refilled for each row, so a row that the caller
      // kept from an earlier call shows the new values.
      if (!recycled_) {
        RETURN_IF_FAILED(table_->NewRowObject(id, false, &recycled_));
        recycled_->Self()->PutOutputReference(query_.output);
      }
      recycled_->Self()->Refill(id, query_.columns, &found_.values);
      return recycled_->QueryInterface(iid, row);
    }
    com::Ref<IRowInside> found;
    RETURN_IF_FAILED(table_->RowOf(id, query_.columns, &found_.values, &found));
    found->Self()->PutOutputReference(query_.output);
    return found->QueryInterface(iid, row);
  });
}

HRESULT RowCursor::FindField(BSTR Name, int32_t* Index) { return table_->FindField(Name, Index); }
HRESULT RowCursor::get_Fields(IHostFields** Fields) { return table_->get_Fields(Fields); }
HRESULT RowCursor::Flush() { return S_OK; }  // every change is written at once
HRESULT RowCursor::NextRow(IHostRow** Row) { return Next(IHostRow::iid, reinterpret_cast<void**>(Row)); }
HRESULT RowCursor::NextFeature(IHostFeature** Feature) {
  return Next(IHostFeature::iid, reinterpret_cast<void**>(Feature));
}

HRESULT RowCursor::UpdateRow(IHostRow* Row) {
  const com::Ref<IRowInside> inside = com::Query<IRowInside>(Row);
  // A row of this table will do even if this cursor didn't read it; rows of other tables are
  // refused.
  return inside && inside->Self()->table() == table_.get() ? inside->Self()->Store() : E_INVALIDARG;
}
HRESULT RowCursor::UpdateFeature(IHostFeature* Feature) { return UpdateRow(Feature); }

HRESULT RowCursor::DeleteRow() {
  // An id of 0 means that no row has been read.
  if (readId_ == 0) return E_UNEXPECTED;
  return Run([&] { return table_->DeleteIds({readId_}); });
}
HRESULT RowCursor::DeleteFeature() { return DeleteRow(); }

// ---- InsertCursor

HRESULT InsertCursor::FinalConstruct(DataTable* table, bool buffering) {
  table_ = table;
  buffering_ = buffering;
  return S_OK;
}

void InsertCursor::FinalRelease() {
  if (!rows_.empty()) Flush();  // nobody is left to hear of a failure
  // The table's state lists the cursors that buffer, and this one must not stay there once it is
  // gone.
  std::erase_if(table_->state()->buffering, [&](const auto& cursor) { return cursor.get() == this; });
}

HRESULT InsertCursor::InsertRow(IHostRowBuffer* Buffer, VARIANT* ID) {
  const com::Ref<IRecordInside> record = com::Query<IRecordInside>(Buffer);
  if (!record) return E_INVALIDARG;
  return Run([&] {
    const std::vector<Value>& values = record->Values().ToInsert();
    if (values.size() != table_->info().columns.size())
      throw DatabaseError(Fault::kValue, "The row belongs to another table.");
    Database& database = table_->database();
    int64_t id = 0;
    if (buffering_) {
      // The id is taken now, so that the caller learns it although the row is written later.
      id = database.TakeId(table_->info());
      if (rows_.empty()) {
        rows_.reserve(kMostBuffered);
        // Enters the cursor in the list when a batch begins. It stays there after a write, hence
        // the search before it is added.
        auto& buffering = table_->state()->buffering;
        if (std::find(buffering.begin(), buffering.end(), this) == buffering.end()) buffering.push_back(this);
      }
      rows_.push_back({id, values});
      if (rows_.size() >= kMostBuffered) Write();
    } else {
      id = database.Insert(table_->info(), values);
      // Buffered rows are announced by Write, once they are in the database.
      table_->Announce(DataTable::kCreated, static_cast<int32_t>(id));
    }
    if (ID) *ID = com::Variant(static_cast<int32_t>(id)).Detach();
  });
}

HRESULT InsertCursor::Flush() {
  return Run([&] { Write(); });
}

void InsertCursor::Drop(bool all) {
  // Without `all`, rows for a table marked direct stay in the buffer.
  if (all || !table_->info().direct) rows_.clear();
}

void InsertCursor::Write() {
  if (rows_.empty()) return;
  std::vector<Database::NewRow> written;
  // Leaves rows_ empty: a failure other than kBusy drops the batch, and a listener that inserts
  // through this cursor during the announcements starts a new batch without disturbing the loop.
  written.swap(rows_);
  try {
    table_->database().Insert(table_->info(), written);
  } catch (const DatabaseError& error) {
    if (error.fault() == Fault::kBusy) rows_ = std::move(written);  // the next flush may succeed
    throw;
  }
  if (!table_->HasListeners()) return;
  for (const Database::NewRow& row : written)
    table_->Announce(DataTable::kCreated, static_cast<int32_t>(row.id));
}

}  // namespace geodb
