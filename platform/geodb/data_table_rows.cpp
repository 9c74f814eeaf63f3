// The rows of a table: live objects, searches, changes and who is told of them.
#include <algorithm>

#include "com/module.h"
#include "geodb/cursors.h"
#include "geodb/data_table.h"
#include "geodb/result.h"
#include "geodb/selection.h"

namespace geodb {

// ---- live objects

HRESULT DataTable::NewRowObject(int32_t id, bool registered, com::Ref<IRowInside>* row) {
  // A row class given as a GUID is created through COM and must offer `IRowInside`, since `Self`
  // is used to bind it to this table; without a GUID a plain `Row` serves. Binding comes before
  // the object is handed back, so callers never see one without its table.
  CLSID clsid;
  if (com::ParseGuid(ToText(info_->rowClass), &clsid)) {
    RETURN_IF_FAILED(com::CreateObject(clsid, row));
  } else {
    com::Ref<Row> plain;
    RETURN_IF_FAILED(com::Create(&plain));
    *row = plain;
  }
  (*row)->Self()->Bind(this, id, registered);
  return S_OK;
}

HRESULT DataTable::RowOf(int32_t id, std::span<const int> columns, std::vector<Value>* values,
                         com::Ref<IRowInside>* row) {
  // Looking here first keeps one object for each registered ID. If the host holds row 7 and a
  // search finds it again, the same object comes back and `Take` is given the newly read values.
  const auto found = rows_.find(id);
  if (found != rows_.end()) {
    *row = com::Ref<IRowInside>(found->second.get());
  } else {
    // The `true` marks the row as one to be registered; nothing in this method writes to `rows_`.
    RETURN_IF_FAILED(NewRowObject(id, true, row));
  }
  (*row)->Self()->Take(columns, values);
  return S_OK;
}

HRESULT DataTable::Fetch(int32_t id, com::Ref<IRowInside>* row) {
  // The span points at the parameter `id`, which lives as long as the search does. All columns are
  // read, so a row fetched this way is complete.
  RowSearch search(database(), info_, allColumns(), std::span<const int32_t>(&id, 1));
  RowSearch::Row found;
  // A missing row is thrown and not returned as a code, so checking the result is not enough for a
  // caller outside `Run`.
  if (!search.Next(&found)) {
    throw DatabaseError(Fault::kMissing, "The table '" + info_->name + "' has no row " + std::to_string(id) +
                                             ". Somebody may have deleted it.");
  }
  RETURN_IF_FAILED(RowOf(id, allColumns(), &found.values, row));
  (*row)->Self()->PutOutputReference(nullptr);  // an earlier search may have asked for another
  return S_OK;
}

void DataTable::Forget(int32_t id, Row* row) {
  const auto found = rows_.find(id);
  // Another object may have been registered under this ID in the meantime. Comparing the pointers
  // keeps a row that goes away from removing the entry of its successor.
  if (found != rows_.end() && found->second.get() == row) rows_.erase(found);
}

void DataTable::RowsChanged() {
  for (const auto& [id, row] : rows_) row->PutStale();
}

void DataTable::RowChanged(int32_t id, Row* by) {
  const auto found = rows_.find(id);
  // The object that made the change is left out, and a row without a live object needs nothing.
  // With null for `by` the live object is marked whichever it is.
  if (found != rows_.end() && found->second.get() != by) found->second->PutStale();
}

// ---- events

void DataTable::Announce(Event event, Row* row) {
  // The order must follow `Event`, whose value is the index: `kCreated` is 0 and gives `OnCreate`,
  // `kDeleted` is 1, `kChanged` is 2.
  constexpr HRESULT (IHostFeatureClassEvents::*events[])(IHostRow*) = {&IHostFeatureClassEvents::OnCreate,
                                                                       &IHostFeatureClassEvents::OnDelete,
                                                                       &IHostFeatureClassEvents::OnChange};
  Fire(events[event], static_cast<IHostRow*>(row));
}

void DataTable::Announce(Event event, int32_t id) {
  com::Ref<IRowInside> row;
  // Listeners are asked first, which saves reading the row when nobody would hear of it. The row
  // must still be found, because `Fetch` throws otherwise; a deletion has to be announced before
  // the row is gone.
  if (HasListeners() && SUCCEEDED(Fetch(id, &row))) Announce(event, row->Self());
}

bool DataTable::HasListeners() {
  com::Ref<IConnectionPoint> point;
  // A missing connection point counts as nobody listening.
  if (FAILED(FindConnectionPoint(IHostFeatureClassEvents::iid, point.Out()))) return false;
  bool any = false;
  // The cast holds because the point comes from this object's own event source.
  static_cast<com::ConnectionPoint*>(point.get())->ForEach([&](IUnknown*) { any = true; });
  return any;
}

HRESULT DataTable::DeleteIds(const std::vector<int32_t>& ids) {
  // With nobody to tell, the IDs go to the database in one call and no row objects are made.
  if (!HasListeners()) {
    database().Delete(*info_, ids);
    return S_OK;
  }
  // Each row is deleted through its own object, and the first failure ends the loop. With the IDs
  // 4, 9 and 12, if 9 is missing, 4 has been deleted, 12 is not reached, and nothing here takes
  // the first step back.
  for (const int32_t id : ids) {
    com::Ref<IRowInside> row;
    RETURN_IF_FAILED(Fetch(id, &row));
    RETURN_IF_FAILED(row->Self()->Delete());
  }
  return S_OK;
}

// ---- single rows

template <class I>
HRESULT HandOut(const com::Ref<IRowInside>& row, I** out) {
  // Asks the object itself, as it may be of a foreign row class. One that lacks the wanted
  // interface makes the call fail with the error of `QueryInterface`.
  return row->QueryInterface(I::iid, reinterpret_cast<void**>(out));
}

HRESULT DataTable::GetRow(int32_t OID, IHostRow** Row) {
  if (!Row) return E_POINTER;
  *Row = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<IRowInside> row;
    RETURN_IF_FAILED(Fetch(OID, &row));
    return HandOut(row, Row);
  });
}

HRESULT DataTable::GetFeature(int32_t ID, IHostFeature** Feature) {
  if (!Feature) return E_POINTER;
  *Feature = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<IRowInside> row;
    RETURN_IF_FAILED(Fetch(ID, &row));
    return HandOut(row, Feature);
  });
}

HRESULT DataTable::CreateRow(IHostRow** Row) {
  if (!Row) return E_POINTER;
  *Row = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<IRowInside> row;
    // A new row has no ID yet and so is not registered, and nothing is written here. The parameter
    // `Row` hides the class of that name, hence the qualifier.
    RETURN_IF_FAILED(NewRowObject(geodb::Row::kNew, false, &row));
    return HandOut(row, Row);
  });
}

HRESULT DataTable::CreateFeature(IHostFeature** Feature) {
  if (!Feature) return E_POINTER;
  *Feature = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<IRowInside> row;
    RETURN_IF_FAILED(NewRowObject(Row::kNew, false, &row));
    return HandOut(row, Feature);
  });
}

HRESULT DataTable::CreateRowBuffer(IHostRowBuffer** Buffer) {
  if (!Buffer) return E_POINTER;
  *Buffer = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<RowBuffer> buffer;
    RETURN_IF_FAILED(com::Create(&buffer, this));
    return buffer.CopyTo(Buffer);
  });
}
HRESULT DataTable::CreateFeatureBuffer(IHostRowBuffer** Buffer) { return CreateRowBuffer(Buffer); }

// ---- searches

HRESULT DataTable::RowCount(IHostQueryFilter* Filter, int32_t* Count) {
  if (!Count) return E_POINTER;
  return Run([&]() -> HRESULT {
    Query query;
    RETURN_IF_FAILED(query.Read(this, Filter));
    // Clause and extent are enough for the database to count by itself. When the area has to be
    // met exactly, the matching rows are collected first and then counted.
    if (!query.spatial.extent() || !query.spatial.exact())
      return Put(database().Count(*info_, query.clause, query.spatial.extent()), Count);
    std::vector<int32_t> ids;
    RETURN_IF_FAILED(FindMatching(this, Filter, &ids));
    return Put(ids.size(), Count);
  });
}
HRESULT DataTable::FeatureCount(IHostQueryFilter* Filter, int32_t* Count) { return RowCount(Filter, Count); }

namespace {

// Serves both kinds of cursor, and `Search` as well as `Update`: a `RowCursor` reads and changes
// rows alike, and the type of `out` decides which interface is handed over.
template <class I>
HRESULT OpenCursor(DataTable* table, IHostQueryFilter* filter, VARIANT_BOOL recycling, I** out) {
  if (!out) return E_POINTER;
  *out = nullptr;
  return Run([&]() -> HRESULT {
    Query query;
    com::Ref<RowCursor> cursor;
    RETURN_IF_FAILED(query.Read(table, filter));
    // `VARIANT_TRUE` is -1, so the flag is compared with zero and not with 1.
    RETURN_IF_FAILED(com::Create(&cursor, table, std::move(query), recycling != 0));
    return cursor.CopyTo(out);
  });
}

}  // namespace

HRESULT DataTable::Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostCursor** Cursor) {
  return OpenCursor(this, Filter, Recycling, Cursor);
}
HRESULT DataTable::Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) {
  return OpenCursor(this, Filter, Recycling, Cursor);
}
HRESULT DataTable::Update(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostCursor** Cursor) {
  return OpenCursor(this, Filter, Recycling, Cursor);
}
HRESULT DataTable::Update(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) {
  return OpenCursor(this, Filter, Recycling, Cursor);
}

HRESULT DataTable::GetFeatures(VARIANT IDs, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) {
  if (!Cursor) return E_POINTER;
  *Cursor = nullptr;
  // Only an array of 32-bit integers passed by value is taken; the test stands before anything
  // reads the array.
  if (IDs.vt != (VT_ARRAY | VT_I4)) return E_INVALIDARG;
  return Run([&]() -> HRESULT {
    const std::span<int32_t> given = com::ArrayItems<int32_t>(IDs, VT_I4);
    // A copy, since sorting in place would reorder the host's own array. The cursor wants
    // ascending IDs, and repeated ones are dropped: 9, 4, 9 becomes 4, 9.
    std::vector<int32_t> ids(given.begin(), given.end());
    std::sort(ids.begin(), ids.end());
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    Query query;
    com::Ref<RowCursor> cursor;
    RETURN_IF_FAILED(query.Read(this, nullptr));
    // The span looks into the local `ids`, which ends with this block, so the cursor must not hold
    // on to the span itself.
    RETURN_IF_FAILED(
        com::Create(&cursor, this, std::move(query), Recycling != 0, std::span<const int32_t>(ids)));
    return cursor.CopyTo(Cursor);
  });
}

HRESULT DataTable::Select(IHostQueryFilter* Filter, int32_t Type, int32_t Option, IHostWorkspace* Container,
                          IHostSelectionSet** Selection) {
  if (!Selection) return E_POINTER;
  *Selection = nullptr;
  return Run([&]() -> HRESULT {
    std::vector<int32_t> ids;
    com::Ref<SelectionSet> selection;
    // The search is done now and not when the selection is first used; the set receives finished
    // IDs.
    RETURN_IF_FAILED(FindMatching(this, Filter, &ids));
    RETURN_IF_FAILED(com::Create(&selection, this, std::move(ids)));
    return selection.CopyTo(Selection);
  });
}

// ---- changes

HRESULT DataTable::Insert(VARIANT_BOOL Buffering, IHostInsertCursor** Cursor) {
  if (!Cursor) return E_POINTER;
  *Cursor = nullptr;
  return Run([&]() -> HRESULT {
    com::Ref<InsertCursor> cursor;
    RETURN_IF_FAILED(com::Create(&cursor, this, Buffering != 0));
    return cursor.CopyTo(Cursor);
  });
}

HRESULT DataTable::DeleteSearchedRows(IHostQueryFilter* Filter) {
  return Run([&]() -> HRESULT {
    Query query;
    RETURN_IF_FAILED(query.Read(this, Filter));
    // The short way needs both conditions: the clause alone cannot express an area, and listeners
    // have to be told of each row. Otherwise the IDs are collected first, so no search is still
    // running while rows are deleted.
    if (!query.spatial.extent() && !HasListeners()) {
      database().DeleteWhere(*info_, query.clause);
      return S_OK;
    }
    std::vector<int32_t> ids;
    RETURN_IF_FAILED(FindMatching(this, Filter, &ids));
    return DeleteIds(ids);
  });
}

HRESULT DataTable::DeleteRows(IHostRowSet* Rows) {
  int32_t count = 0;
  if (!Rows) return E_INVALIDARG;
  RETURN_IF_FAILED(Rows->get_Count(&count));
  return Run([&]() -> HRESULT {
    std::vector<int32_t> ids;
    // The whole set is checked before the first row is deleted, so one unsuitable row refuses the
    // call and leaves the table as it was.
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IUnknown> row;
      RETURN_IF_FAILED(Rows->get_Row(i, row.Out()));
      const com::Ref<IRowInside> inside = row.As<IRowInside>();
      // Comparing pointers is enough, because a table has one live object, which its rows share.
      if (!inside || inside->Self()->table() != this) return E_INVALIDARG;
      ids.push_back(inside->Self()->id());
    }
    return DeleteIds(ids);
  });
}

}  // namespace geodb
