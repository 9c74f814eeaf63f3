// Conditions for searches and deletions. Every text and number that goes into one passes here: texts are
// quoted, numbers are written as SQL wants them, whatever the user's language.
//
//   sql::And(sql::Equals(u"PFID", parent), sql::Equals(u"Name", name))
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "idl/types.h"

namespace sql {

std::u16string Number(int32_t value);
std::u16string Literal(std::u16string_view text);
std::u16string Name(std::u16string_view field);  // of the user's fields, which may be words of SQL

std::u16string Equals(std::u16string_view field, int32_t value);
std::u16string Equals(std::u16string_view field, std::u16string_view text);
std::u16string IsNull(std::u16string_view field);
std::u16string In(std::u16string_view field, std::span<const int32_t> ids);  // no IDs: nothing matches
// `list` is what an ID set gives: numbers or a sub-select.
std::u16string InList(std::u16string_view field, std::u16string_view list);

// An empty condition is none, and so are blanks.
std::u16string And(std::u16string_view a, std::u16string_view b);
template <class... More>
std::u16string And(std::u16string_view a, std::u16string_view b, const More&... more) {
  return And(And(a, b), more...);
}
std::u16string Or(std::u16string_view a, std::u16string_view b);

// Whether a clause of somebody else's can be joined to others without changing what they mean: its brackets
// and quotation marks have their partners within it.
bool IsClosed(std::u16string_view clause);

}  // namespace sql
