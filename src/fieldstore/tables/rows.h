// Rows of a workspace's tables. What isn't found is S_OK and null; failures of the host are passed on.
#pragma once

#include <functional>
#include <string_view>

#include "com/variant.h"
#include "fieldstore/internal.h"
#include "idl/host_edited_rows.h"

namespace fieldstore {

// ---- values of rows

// E_UNEXPECTED: another type, or null.
HRESULT ReadInteger(IHostRowBuffer* row, int32_t field, int32_t* value);
// Empty when the field is null.
HRESULT ReadText(IHostRowBuffer* row, int32_t field, std::u16string* text);
HRESULT PutInteger(IHostRowBuffer* row, int32_t field, int32_t value);
HRESULT PutText(IHostRowBuffer* row, int32_t field, std::u16string_view text);  // empty: null

// ---- rows. An empty `where` takes all.

HRESULT CreateFilter(std::u16string_view where, com::Ref<IHostQueryFilter>* filter);
HRESULT InsertSystemRow(IHostTable* hostTable, IHostRowBuffer* buffer, int32_t* id);  // `id` may be null
HRESULT FindFirstRowWhere(IHostTable* hostTable, std::u16string_view where, com::Ref<IHostRow>* row);
HRESULT SearchRowsWhere(IHostTable* hostTable, std::u16string_view where, bool recycling,
                        com::Ref<IHostCursor>* cursor);
// Calls `read` with each row until one fails. The row object may be the same each time.
template <class Read>
HRESULT ForEachRow(IHostCursor* rows, Read read) {
  for (com::Ref<IHostRow> row;;) {
    const HRESULT result = rows->NextRow(row.Out());
    if (result != S_OK || !row) return FAILED(result) ? result : S_OK;
    RETURN_IF_FAILED(read(row.get()));
  }
}
template <class Read>
HRESULT ForEachRowWhere(IHostTable* hostTable, std::u16string_view where, Read read) {
  com::Ref<IHostCursor> rows;
  RETURN_IF_FAILED(SearchRowsWhere(hostTable, where, true, &rows));
  return ForEachRow(rows, read);
}
// "SELECT field FROM table WHERE condition", to stand in another condition.
HRESULT Select(std::u16string_view field, IHostTable* hostTable, std::u16string_view condition,
               std::u16string* text);
HRESULT CountRowsWhere(IHostTable* hostTable, std::u16string_view where, int32_t* count);
HRESULT ReadRowValue(IHostTable* hostTable, int32_t field, std::u16string_view where,
                     com::Variant* value);  // no row: E_FAIL
// Such rows of the edit session as a query for their IDs; empty: there are none.
std::u16string EditedRows(IHostTable* hostTable, HRESULT (IHostEditedRows::*get)(BSTR*));
HRESULT DeleteRowsWhere(IHostTable* hostTable, std::u16string_view where);
// The same insertion as an edit operation, when none is open.
HRESULT InsertRowInEdit(IHostWorkspace* workspace, IHostTable* hostTable, IHostRowBuffer* buffer,
                        int32_t* id);
// Changes one row, in an edit operation of its own when none is open. No such row: E_UNEXPECTED.
HRESULT ChangeRowWhere(IHostWorkspace* workspace, IHostTable* hostTable, std::u16string_view where,
                       const std::function<HRESULT(IHostRow*)>& change);

}  // namespace fieldstore
