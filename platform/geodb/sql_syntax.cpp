#include "geodb/sql_syntax.h"

#include "geodb/enumerations.h"
#include "geodb/result.h"

namespace geodb {

// "database.owner.table"; what is missing in front is empty.
HRESULT SqlSyntax::ParseTableName(BSTR FullName, BSTR* Database, BSTR* Owner, BSTR* Table) {
  if (!Database || !Owner || !Table) return E_POINTER;
  *Database = *Owner = *Table = nullptr;
  const std::u16string_view name = com::View(FullName);
  const std::size_t last = name.rfind(u'.');
  if (last == name.npos || last == 0) return com::CopyText(name, Table);
  const std::size_t first = name.rfind(u'.', last - 1);
  const std::size_t owner = first == name.npos ? 0 : first + 1;
  RETURN_IF_FAILED(com::CopyText(name.substr(last + 1), Table));
  RETURN_IF_FAILED(com::CopyText(name.substr(owner, last - owner), Owner));
  return first == name.npos ? S_OK : com::CopyText(name.substr(0, first), Database);
}

HRESULT SqlSyntax::QualifyTableName(BSTR Database, BSTR Owner, BSTR Table, BSTR* FullName) {
  return com::Guard([&] {
    std::u16string name;
    for (const BSTR part : {Database, Owner}) {
      if (!com::View(part).empty()) name.append(com::View(part)).append(u".");
    }
    return com::CopyText(name.append(com::View(Table)), FullName);
  });
}

HRESULT SqlSyntax::get_IdentifierCase(VARIANT_BOOL* CaseSensitive) { return PutBool(false, CaseSensitive); }
HRESULT SqlSyntax::get_StringComparisonCase(VARIANT_BOOL* CaseSensitive) {
  return PutBool(false, CaseSensitive);
}

HRESULT SqlSyntax::GetFunctionName(HostSqlFunction Function, BSTR* Name) {
  return com::CopyText(Function == hostSqlSum ? u"SUM" : Function == hostSqlUpper ? u"UPPER" : u"", Name);
}

HRESULT SqlSyntax::GetSpecialCharacter(HostSqlSpecialCharacter Character, BSTR* Text) {
  constexpr std::u16string_view characters[] = {u"%", u"_", u"\"", u"\"", u"", u""};
  if (Character < hostSqlManyCharacters || Character > hostSqlEscapeSuffix) return E_INVALIDARG;
  return com::CopyText(characters[Character - 1], Text);
}

HRESULT SqlSyntax::get_Keywords(IHostEnumStrings** Keywords) {
  return com::Guard([&] {
    return Enumerate<TextEnumeration>(
        std::vector<com::String>{
            u"ALL",      u"AND",    u"AS",     u"BETWEEN", u"BY",     u"CASE",  u"CREATE", u"DELETE",
            u"DISTINCT", u"DROP",   u"ELSE",   u"EXISTS",  u"FROM",   u"GROUP", u"HAVING", u"IN",
            u"INDEX",    u"INSERT", u"INTO",   u"IS",      u"JOIN",   u"LIKE",  u"LIMIT",  u"NOT",
            u"NULL",     u"ON",     u"OR",     u"ORDER",   u"SELECT", u"SET",   u"TABLE",  u"THEN",
            u"UNION",    u"UNIQUE", u"UPDATE", u"VALUES",  u"WHEN",   u"WHERE"},
        Keywords);
  });
}

HRESULT SqlSyntax::get_InvalidCharacters(BSTR* Characters) {
  return com::CopyText(u" \t\r\n'\"`.,;:()[]{}<>=+-*/\\|&%!?^~@#$", Characters);
}
HRESULT SqlSyntax::get_InvalidStartingCharacters(BSTR* Characters) {
  return com::CopyText(u"0123456789_$", Characters);
}
HRESULT SqlSyntax::get_SupportedPredicates(int32_t* Bits) { return Put(-1, Bits); }
HRESULT SqlSyntax::get_SupportedClauses(int32_t* Bits) { return Put(-1, Bits); }

}  // namespace geodb
