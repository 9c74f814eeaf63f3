/*
 * Stores the texts of a search unchecked and uses them only in Evaluate, which opens the table by
 * name and hands it a new filter.
 */
#include "geodb/query_def.h"

#include "geodb/query_filter.h"

namespace geodb {

HRESULT QueryDef::put_SubFields(BSTR SubFields) {
  subFields_ = com::View(SubFields);
  return S_OK;
}
HRESULT QueryDef::put_Tables(BSTR Tables) {
  table_ = com::View(Tables);
  return S_OK;
}
HRESULT QueryDef::put_WhereClause(BSTR WhereClause) {
  clause_ = com::View(WhereClause);
  return S_OK;
}

HRESULT QueryDef::Evaluate(IHostCursor** Cursor) {
  if (!Cursor) return E_POINTER;
  *Cursor = nullptr;
  com::Ref<IHostTable> table;
  com::Ref<QueryFilter> filter;
  // The table is opened anew by each call, so texts put since the last one take effect.
  RETURN_IF_FAILED(workspace_->OpenTable(table_.get(), table.Out()));
  RETURN_IF_FAILED(com::Create(&filter));
  RETURN_IF_FAILED(filter->put_SubFields(subFields_.get()));
  RETURN_IF_FAILED(filter->put_WhereClause(clause_.get()));
  return table->Search(filter, VARIANT_FALSE, Cursor);
}

}  // namespace geodb
