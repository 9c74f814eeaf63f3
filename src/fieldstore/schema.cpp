/*
 * Answers each request for fields, indexes or units with E_NOTIMPL and each lookup of a table
 * position with -1. The class has no data members, so no call affects a later one and `Init` and
 * `Reset` leave nothing behind.
 */
#include "fieldstore/schema.h"

HRESULT Schema::Init(ISurveyDataset* dataset, SchemaKind kind, voskSurveyObjectType type, int32_t schemaID,
                     IHostTable* hostTable, IHostTable* fieldSpecs) {
  return E_NOTIMPL;
}

void Schema::Reset() {}

// -1 is the value for "no such field" and must not be used as a position in a row.
int32_t Schema::TableFieldOfUserField(int32_t index) const { return -1; }

int32_t Schema::TableFieldOfSystemField(int32_t key) const { return -1; }

HRESULT Schema::get_Fields(IHostFields** Fields) { return E_NOTIMPL; }

HRESULT Schema::get_Indexes(IHostIndexes** Indexes) { return E_NOTIMPL; }

HRESULT Schema::get_SystemFields(IHostFields** SystemFields) { return E_NOTIMPL; }

HRESULT Schema::GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) {
  return E_NOTIMPL;
}

HRESULT Schema::SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) {
  return E_NOTIMPL;
}

// `Index` isn't written, so only the result tells that no position was found.
HRESULT Schema::FindField(BSTR Name, int32_t* Index) { return E_NOTIMPL; }

HRESULT Schema::FindFieldByAliasName(BSTR AliasName, int32_t* Index) { return E_NOTIMPL; }

HRESULT Schema::FindSystemField(int32_t Field, int32_t* Index) { return E_NOTIMPL; }

HRESULT Schema::AddField(IHostField* Field, int32_t* Index) { return E_NOTIMPL; }

HRESULT Schema::AddIndex(IHostIndex* Index) { return E_NOTIMPL; }

HRESULT Schema::DeleteIndex(IHostIndex* Index) { return E_NOTIMPL; }
