/*
 * Reads and writes field values and finds, counts, inserts, changes and deletes rows through the
 * host's COM interfaces. Conditions arrive as text and become query filters in CreateFilter;
 * FindFirstRowWhere builds on SearchRowsWhere and in turn serves ReadRowValue and ChangeRowWhere.
 * Work that has to be an edit operation passes through InEdit, which runs it between the begin and
 * the end of the operation. No state is kept between calls.
 */
#include "fieldstore/tables/rows.h"

#include "com/module.h"
#include "common/editing/edit_bracket.h"

namespace fieldstore {

// ---- values of rows

HRESULT ReadInteger(IHostRowBuffer* row, int32_t field, int32_t* value) {
  com::Variant read;
  RETURN_IF_FAILED(row->get_Value(field, read.Out()));
  // Both widths are accepted because the system tables have small integer fields, such as SOType,
  // beside the integer ones. With any other type `value` keeps what it had.
  if (read.vt == VT_I2) {
    *value = read.iVal;
  } else if (read.vt == VT_I4) {
    *value = read.lVal;
  } else {
    return E_UNEXPECTED;
  }
  return S_OK;
}

HRESULT ReadText(IHostRowBuffer* row, int32_t field, std::u16string* text) {
  com::Variant read;
  RETURN_IF_FAILED(row->get_Value(field, read.Out()));
  *text = read.Text();
  return S_OK;
}

HRESULT PutInteger(IHostRowBuffer* row, int32_t field, int32_t value) {
  return row->put_Value(field, com::Variant(value));
}

HRESULT PutText(IHostRowBuffer* row, int32_t field, std::u16string_view text) {
  // Empty text and null become the same in the table, and ReadText gives back empty text for both.
  return row->put_Value(field, text.empty() ? com::Variant::Null() : com::Variant(text));
}

// ---- rows

HRESULT CreateFilter(std::u16string_view where, com::Ref<IHostQueryFilter>* filter) {
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostQueryFilter, filter));
  // Without a condition the new filter stays as it was created, which is how an empty `where`
  // comes to take all rows.
  return where.empty() ? S_OK : (*filter)->put_WhereClause(com::String(where).get());
}

HRESULT InsertSystemRow(IHostTable* hostTable, IHostRowBuffer* buffer, int32_t* id) {
  const com::Ref<IHostTableWrite> writer = com::Query<IHostTableWrite>(hostTable);
  if (!writer) return E_UNEXPECTED;
  com::Ref<IHostInsertCursor> cursor;
  RETURN_IF_FAILED(writer->Insert(VARIANT_FALSE, cursor.Out()));
  com::Variant inserted;
  RETURN_IF_FAILED(cursor->InsertRow(buffer, inserted.Out()));
  // The returned value is checked only when the caller wants the ID. A value that isn't a VT_I4 of
  // at least 1 gives E_UNEXPECTED, although InsertRow has succeeded by then.
  if (!id) return S_OK;
  if (inserted.vt != VT_I4 || inserted.lVal < 1) return E_UNEXPECTED;
  *id = inserted.lVal;
  return S_OK;
}

HRESULT FindFirstRowWhere(IHostTable* hostTable, std::u16string_view where, com::Ref<IHostRow>* row) {
  row->Reset();
  com::Ref<IHostCursor> cursor;
  // Not recycling, since the row outlives this cursor: ChangeRowWhere still changes and stores it.
  RETURN_IF_FAILED(SearchRowsWhere(hostTable, where, false, &cursor));
  const HRESULT result = cursor->NextRow(row->Out());
  // Success codes other than S_OK, as at the end of the rows, are turned into S_OK. Callers
  // therefore have to test `row` and not the result.
  return FAILED(result) ? result : S_OK;
}

HRESULT SearchRowsWhere(IHostTable* hostTable, std::u16string_view where, bool recycling,
                        com::Ref<IHostCursor>* cursor) {
  if (!hostTable) return E_UNEXPECTED;
  com::Ref<IHostQueryFilter> filter;
  RETURN_IF_FAILED(CreateFilter(where, &filter));
  return hostTable->Search(filter, recycling ? VARIANT_TRUE : VARIANT_FALSE, cursor->Out());
}

HRESULT CountRowsWhere(IHostTable* hostTable, std::u16string_view where, int32_t* count) {
  if (!hostTable) return E_UNEXPECTED;
  com::Ref<IHostQueryFilter> filter;
  RETURN_IF_FAILED(CreateFilter(where, &filter));
  return hostTable->RowCount(filter, count);
}

HRESULT ReadRowValue(IHostTable* hostTable, int32_t field, std::u16string_view where, com::Variant* value) {
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindFirstRowWhere(hostTable, where, &row));
  return row ? row->get_Value(field, value->Out()) : E_FAIL;
}

HRESULT Select(std::u16string_view field, IHostTable* hostTable, std::u16string_view condition,
               std::u16string* text) {
  const auto named = com::Query<IHostDataset>(hostTable);
  com::String name;
  if (!named) return E_UNEXPECTED;
  RETURN_IF_FAILED(named->GetName(name.Out()));
  // `condition` is appended as it stands and WHERE is always written, so an empty condition
  // doesn't mean all rows here.
  text->assign(u"SELECT ").append(field).append(u" FROM ").append(name).append(u" WHERE ").append(condition);
  return S_OK;
}

// `get` chooses which list of the edited rows is fetched. A table that doesn't offer
// IHostEditedRows gives empty text, the same as a table without such rows.
std::u16string EditedRows(IHostTable* hostTable, HRESULT (IHostEditedRows::*get)(BSTR*)) {
  com::String list;
  if (const auto rows = com::Query<IHostEditedRows>(hostTable)) (rows.get()->*get)(list.Out());
  return list.str();
}

HRESULT DeleteRowsWhere(IHostTable* hostTable, std::u16string_view where) {
  if (!hostTable) return E_UNEXPECTED;
  com::Ref<IHostQueryFilter> filter;
  RETURN_IF_FAILED(CreateFilter(where, &filter));
  return hostTable->DeleteSearchedRows(filter);
}

namespace {

template <class Work>
HRESULT InEdit(IHostWorkspace* workspace, Work work) {
  const com::Ref<IHostWorkspaceEdit> edit = com::Query<IHostWorkspaceEdit>(workspace);
  if (!edit) return E_UNEXPECTED;
  common::EditBracket bracket;
  RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
  // The work is an argument of the call, so it has finished before EndWorkspaceEdit starts. That
  // function gets the result of the work together with the bracket that BeginWorkspaceEdit filled.
  return common::EndWorkspaceEdit(edit, bracket, com::Guard(work));
}

}  // namespace

HRESULT InsertRowInEdit(IHostWorkspace* workspace, IHostTable* hostTable, IHostRowBuffer* buffer,
                        int32_t* id) {
  return InEdit(workspace, [&] { return InsertSystemRow(hostTable, buffer, id); });
}

HRESULT ChangeRowWhere(IHostWorkspace* workspace, IHostTable* hostTable, std::u16string_view where,
                       const std::function<HRESULT(IHostRow*)>& change) {
  // Search, change and Store share one operation. If `change` fails, Store isn't reached, and the
  // failure goes to EndWorkspaceEdit as the result of the work.
  return InEdit(workspace, [&]() -> HRESULT {
    com::Ref<IHostRow> row;
    RETURN_IF_FAILED(FindFirstRowWhere(hostTable, where, &row));
    if (!row) return E_UNEXPECTED;
    RETURN_IF_FAILED(change(row));
    return row->Store();
  });
}

}  // namespace fieldstore
