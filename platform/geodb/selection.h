// Sets of rows: a selection, which keeps identifiers of one table, and a list of row objects to be deleted.
#pragma once

#include "com/object.h"
#include "geodb/data_table.h"

namespace geodb {

class SelectionSet final : public com::Object<SelectionSet, IHostSelectionSet> {
 public:
  HRESULT FinalConstruct(DataTable* table, std::vector<int32_t> ascendingIds);

  HRESULT get_Count(int32_t* Count) override;
  HRESULT Add(int32_t OID) override;
  HRESULT get_Target(IHostTable** Table) override;
  HRESULT Remove(int32_t OID) override;
  HRESULT AddList(int32_t Count, const int32_t* OIDs) override;
  HRESULT Combine(IHostSelectionSet* Other, HostSetOperation Operation, IHostSelectionSet** Result) override;
  HRESULT RemoveList(int32_t Count, const int32_t* OIDs) override;
  HRESULT Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostCursor** Cursor) override;
  HRESULT Select(IHostQueryFilter* Filter, int32_t Type, int32_t Option, IHostWorkspace* Container,
                 IHostSelectionSet** Selection) override;
  HRESULT get_IDs(IHostEnumIDs** IDs) override;

 private:
  HRESULT Matching(IHostQueryFilter* filter, std::vector<int32_t>* ids) const;

  com::Ref<DataTable> table_;
  std::vector<int32_t> ids_;  // ascending
};

class RowSet final : public com::Object<RowSet, IHostRowSet> {
 public:
  HRESULT Add(IUnknown* Row) override;
  HRESULT get_Count(int32_t* Count) override;
  HRESULT RemoveAll() override;
  HRESULT get_Row(int32_t Index, IUnknown** Row) override;

 private:
  std::vector<com::Ref<IUnknown>> rows_;
};

// All identifiers that a filter finds, tested exactly.
HRESULT FindMatching(DataTable* table, IHostQueryFilter* filter, std::vector<int32_t>* ids);

}  // namespace geodb
