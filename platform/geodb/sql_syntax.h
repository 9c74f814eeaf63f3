// What the database understands, for those who write SQL for it.
#pragma once

#include "idl/host_workspace.h"

namespace geodb {

class SqlSyntax : public IHostSqlSyntax {
 public:
  HRESULT ParseTableName(BSTR FullName, BSTR* Database, BSTR* Owner, BSTR* Table) final;
  HRESULT QualifyTableName(BSTR Database, BSTR Owner, BSTR Table, BSTR* FullName) final;
  HRESULT get_IdentifierCase(VARIANT_BOOL* CaseSensitive) final;
  HRESULT get_StringComparisonCase(VARIANT_BOOL* CaseSensitive) final;
  HRESULT GetFunctionName(HostSqlFunction Function, BSTR* Name) final;
  HRESULT GetSpecialCharacter(HostSqlSpecialCharacter Character, BSTR* Text) final;
  HRESULT get_Keywords(IHostEnumStrings** Keywords) final;
  HRESULT get_InvalidCharacters(BSTR* Characters) final;
  HRESULT get_InvalidStartingCharacters(BSTR* Characters) final;
  HRESULT get_SupportedPredicates(int32_t* Bits) final;
  HRESULT get_SupportedClauses(int32_t* Bits) final;
};

}  // namespace geodb
