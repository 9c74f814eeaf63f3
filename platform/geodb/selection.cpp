#include "geodb/selection.h"

#include <algorithm>
#include <iterator>

#include "geodb/cursors.h"
#include "geodb/enumerations.h"
#include "geodb/result.h"

namespace geodb {

HRESULT FindMatching(DataTable* table, IHostQueryFilter* filter, std::vector<int32_t>* ids) {
  Query query;
  RETURN_IF_FAILED(query.Read(table, filter));
  Database& database = table->database();
  if (!query.spatial.extent() || !query.spatial.exact()) {
    *ids = FindIds(database, table->info(), query.clause, query.spatial.extent());
    return S_OK;
  }
  const int column = query.columns[query.shapeAt];
  RowSearch search(database, table->infoRef(), {column}, query.clause, query.spatial.extent());
  for (RowSearch::Row row; search.Next(&row);) {
    if (query.spatial.Accepts(row.values[0])) ids->push_back(static_cast<int32_t>(row.id));
  }
  return S_OK;
}

HRESULT SelectionSet::FinalConstruct(DataTable* table, std::vector<int32_t> ascendingIds) {
  table_ = table;
  ids_ = std::move(ascendingIds);
  return S_OK;
}

HRESULT SelectionSet::get_Count(int32_t* Count) { return Put(ids_.size(), Count); }
HRESULT SelectionSet::get_Target(IHostTable** Table) { return table_.CopyTo(Table); }
HRESULT SelectionSet::Add(int32_t OID) { return AddList(1, &OID); }
HRESULT SelectionSet::Remove(int32_t OID) { return RemoveList(1, &OID); }

HRESULT SelectionSet::AddList(int32_t Count, const int32_t* OIDs) {
  if (Count < 0 || (Count > 0 && !OIDs)) return E_INVALIDARG;
  return com::Guard([&] {
    ids_.insert(ids_.end(), OIDs, OIDs + Count);
    std::sort(ids_.begin(), ids_.end());
    ids_.erase(std::unique(ids_.begin(), ids_.end()), ids_.end());
  });
}

HRESULT SelectionSet::RemoveList(int32_t Count, const int32_t* OIDs) {
  if (Count < 0 || (Count > 0 && !OIDs)) return E_INVALIDARG;
  return com::Guard([&] {
    std::vector<int32_t> gone(OIDs, OIDs + Count);
    std::sort(gone.begin(), gone.end());
    std::erase_if(ids_, [&](int32_t id) { return std::binary_search(gone.begin(), gone.end(), id); });
  });
}

HRESULT SelectionSet::Combine(IHostSelectionSet* Other, HostSetOperation Operation,
                              IHostSelectionSet** Result) {
  if (!Result) return E_POINTER;
  *Result = nullptr;
  if (!Other) return E_INVALIDARG;
  com::Ref<IHostTable> target;
  RETURN_IF_FAILED(Other->get_Target(target.Out()));
  if (!com::SameObject(target, static_cast<IHostTable*>(table_.get()))) return E_INVALIDARG;
  const std::vector<int32_t>& others = static_cast<SelectionSet*>(Other)->ids_;
  return com::Guard([&]() -> HRESULT {
    std::vector<int32_t> ids;
    const auto combine = [&](auto operation) {
      operation(ids_.begin(), ids_.end(), others.begin(), others.end(), std::back_inserter(ids));
    };
    switch (Operation) {
      case hostSetUnion:
        combine([](auto... range) { std::set_union(range...); });
        break;
      case hostSetIntersection:
        combine([](auto... range) { std::set_intersection(range...); });
        break;
      case hostSetDifference:
        combine([](auto... range) { std::set_difference(range...); });
        break;
      case hostSetSymmetricDifference:
        combine([](auto... range) { std::set_symmetric_difference(range...); });
        break;
      default:
        return E_INVALIDARG;
    }
    com::Ref<SelectionSet> result;
    RETURN_IF_FAILED(com::Create(&result, table_, std::move(ids)));
    return result.CopyTo(Result);
  });
}

HRESULT SelectionSet::Matching(IHostQueryFilter* filter, std::vector<int32_t>* ids) const {
  if (!filter) {
    *ids = ids_;
    return S_OK;
  }
  std::vector<int32_t> found;
  RETURN_IF_FAILED(FindMatching(table_, filter, &found));
  std::set_intersection(ids_.begin(), ids_.end(), found.begin(), found.end(), std::back_inserter(*ids));
  return S_OK;
}

HRESULT SelectionSet::Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostCursor** Cursor) {
  if (!Cursor) return E_POINTER;
  *Cursor = nullptr;
  return Run([&]() -> HRESULT {
    std::vector<int32_t> ids;
    RETURN_IF_FAILED(Matching(Filter, &ids));
    Query query;
    RETURN_IF_FAILED(query.Read(table_, Filter));
    query.spatial = SpatialTest();  // done already
    com::Ref<RowCursor> cursor;
    RETURN_IF_FAILED(
        com::Create(&cursor, table_, std::move(query), Recycling != 0, std::span<const int32_t>(ids)));
    return cursor.CopyTo(Cursor);
  });
}

HRESULT SelectionSet::Select(IHostQueryFilter* Filter, int32_t Type, int32_t Option,
                             IHostWorkspace* Container, IHostSelectionSet** Selection) {
  if (!Selection) return E_POINTER;
  *Selection = nullptr;
  return Run([&]() -> HRESULT {
    std::vector<int32_t> ids;
    RETURN_IF_FAILED(Matching(Filter, &ids));
    com::Ref<SelectionSet> selection;
    RETURN_IF_FAILED(com::Create(&selection, table_, std::move(ids)));
    return selection.CopyTo(Selection);
  });
}

HRESULT SelectionSet::get_IDs(IHostEnumIDs** IDs) {
  if (!IDs) return E_POINTER;
  com::Ref<IdEnumeration> ids;
  RETURN_IF_FAILED(com::Create(&ids, ids_));
  return ids.CopyTo(IDs);
}

HRESULT RowSet::Add(IUnknown* Row) {
  if (!Row) return E_INVALIDARG;
  return com::Guard([&] { rows_.emplace_back(Row); });
}
HRESULT RowSet::get_Count(int32_t* Count) { return Put(rows_.size(), Count); }
HRESULT RowSet::RemoveAll() {
  rows_.clear();
  return S_OK;
}
HRESULT RowSet::get_Row(int32_t Index, IUnknown** Row) {
  if (Index < 0 || static_cast<std::size_t>(Index) >= rows_.size()) return E_INVALIDARG;
  return rows_[Index].CopyTo(Row);
}

}  // namespace geodb
