// A value as the database keeps it, and why a database call failed.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

#include "geodb/export.h"

namespace geodb {

using Blob = std::shared_ptr<const std::vector<std::byte>>;  // never null inside a Value
using Null = std::monostate;
using Value = std::variant<Null, int64_t, double, std::string, Blob>;  // texts are UTF-8

inline bool IsNull(const Value& value) { return std::holds_alternative<Null>(value); }

// Equal as stored: blobs by content, texts with case.
inline bool SameValue(const Value& a, const Value& b) {
  const Blob* blob = std::get_if<Blob>(&a);
  const Blob* other = std::get_if<Blob>(&b);
  return blob && other ? *blob == *other || **blob == **other : a == b;
}

enum class Fault {
  kFailed,
  kBusy,          // another process holds the file or the table
  kReadOnly,      // the file or its folder can't be written
  kMissing,       // no such file, table, field or row
  kExists,        // a file or table of that name is there already
  kForeign,       // the file is none of ours, or of a later version
  kDamaged,       // the file's content makes no sense
  kSyntax,        // a clause or statement that isn't understood or isn't allowed
  kValue,         // a value that doesn't fit its field, or breaks a rule of the table
  kState,         // not now: no session, no operation, one running already
  kConflict,      // a row was changed by somebody else as well
  kVersionMoved,  // others saved since the session began or was reconciled
  kNotVersioned,  // the table takes no part in edit sessions
};

// The text is made for people and comes in UTF-8.
class GEODB_EXPORT DatabaseError : public std::runtime_error {
 public:
  DatabaseError(Fault fault, const std::string& text) : std::runtime_error(text), fault_(fault) {}
  Fault fault() const { return fault_; }

 private:
  Fault fault_;
};

}  // namespace geodb
