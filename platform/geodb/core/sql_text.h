// Clauses and statements that come from outside, made fit for the database.
//
// They are plain SQL with two liberties: a table's name may have three parts (database.owner.table, the name
// under which a shared workspace keeps it), and DELETE may say `DELETE * FROM`. Comments, parameters, several
// statements and brackets that don't match are refused, so that a clause can't reach out of the place where
// it is put. What a text may do when it runs is watched by the database (see Database::Permit).
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "geodb/core/schema.h"

namespace geodb {

// A condition to stand behind WHERE; "" for a blank one.
GEODB_EXPORT std::string NormalClause(std::string_view clause);

// The same with day numbers in place of the texts that the table's dates are compared with. SQLite takes
// every text for more than every number, so no date would come after '1999-12-31'. `dayOf` reads one of them.
GEODB_EXPORT std::string WithDayNumbers(std::string_view clause, const TableInfo& table,
                                        std::optional<double> (*dayOf)(const std::string& text));

// The same condition with parameters, numbered from `first` on, in place of the values it compares: clauses
// that differ in these alone are one statement, which needs preparing once.
struct ClauseForm {
  std::string sql;
  std::vector<Value> values;
  bool isWhole = true;  // no value stands in the text any more
};
GEODB_EXPORT ClauseForm FormOf(std::string_view clause, int first);

// What a clause that only names rows names: `key = 5`, `key IN (5, 7)`. Nothing for all others.
GEODB_EXPORT std::optional<std::vector<int64_t>> NamedRows(std::string_view clause, std::string_view key);

// DELETE FROM t [WHERE c], INSERT INTO t (a, b) SELECT ..., UPDATE t SET ... [WHERE c].
struct NormalStatement {
  enum Kind { kDelete, kInsert, kUpdate } kind;
  std::string table;  // the one that is written
  std::string sql;
};
GEODB_EXPORT NormalStatement Normalize(std::string_view statement);

}  // namespace geodb
