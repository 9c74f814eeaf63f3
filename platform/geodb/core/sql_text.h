// Clauses and statements that come from outside, made fit for the database.
//
// They are plain SQL with two liberties: a table's name may have three parts (database.owner.table, the name
// under which a shared workspace keeps it), and DELETE may say `DELETE * FROM`. Comments, parameters, several
// statements and brackets that don't match are refused, so that a clause can't reach out of the place where
// it is put. What a text may do when it runs is watched by the database (see Database::Permit).
#pragma once

#include <string>
#include <string_view>

#include "geodb/export.h"

namespace geodb {

// A condition to stand behind WHERE; "" for a blank one.
GEODB_EXPORT std::string NormalClause(std::string_view clause);

// DELETE FROM t [WHERE c], INSERT INTO t (a, b) SELECT ..., UPDATE t SET ... [WHERE c].
struct NormalStatement {
  enum Kind { kDelete, kInsert, kUpdate } kind;
  std::string table;  // the one that is written
  std::string sql;
};
GEODB_EXPORT NormalStatement Normalize(std::string_view statement);

}  // namespace geodb
