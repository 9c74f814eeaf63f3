/*
 * Walks the objects of a class that pass a filter, opening the host's cursor at the first Next
 * rather than at construction. Next hands out the object that Read gets for a row; once a call
 * meets the end or fails, later ones repeat that result until Reset.
 */
#include "fieldstore/queries/search_cursor.h"

#include "fieldstore/queries/query_preparation.h"

namespace fieldstore {

HRESULT ClassSearchCursor::FinalConstruct(ISurveyClass* surveyClass, ISurveyObjectFilter* filter,
                                          bool recycling, IHostSelectionSet* among) {
  among_ = among;
  class_ = com::Query<ISurveyClassInternal>(surveyClass);
  recycling_ = recycling;
  table_ = class_ ? class_->GetClassTable() : nullptr;
  if (!table_) return E_UNEXPECTED;
  RETURN_IF_FAILED(PrepareSurveyClassQuery(surveyClass, filter, &query_, &keepAlive_));
  // Other rows than recycled ones are shared by all who use them, and need all their values.
  return recycling ? S_OK : query_->put_SubFields(nullptr);
}

HRESULT ClassSearchCursor::Next(ISurveyObject** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  if (status_ != S_OK) return status_;
  com::Ref<ISurveyObject> object;
  status_ = Read(&object);
  if (status_ != S_OK) {
    // Lets go of the host's cursor right away, though this object may live on.
    rows_.Reset();
    return status_;
  }
  if (recycling_) recycled_ = object;
  return object.CopyTo(Object);
}

HRESULT ClassSearchCursor::Read(com::Ref<ISurveyObject>* object) {
  if (!rows_) {
    // The query may be much older than this call, or run again after Reset, and a transaction may
    // have been aborted meanwhile.
    RETURN_IF_FAILED(RestoreIDSetRows(keepAlive_));
    const VARIANT_BOOL recycling = recycling_ ? VARIANT_TRUE : VARIANT_FALSE;
    RETURN_IF_FAILED(among_ ? among_->Search(query_, recycling, rows_.Out())
                            : table_->Search(query_, recycling, rows_.Out()));
  }
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(rows_->NextRow(row.Out()));
  if (!row) return S_FALSE;
  // An object that a session holds has its shape in the class's own system.
  return recycling_ && !recycled_ ? class_->NewObjectForRow(row, object->Out())
                                  : class_->GetObjectForRow(row, object->Out());
}

HRESULT ClassSearchCursor::Reset() {
  rows_.Reset();
  // Makes the next pass begin with NewObjectForRow again instead of the object of the last row.
  recycled_.Reset();
  status_ = S_OK;
  return S_OK;
}

}  // namespace fieldstore
