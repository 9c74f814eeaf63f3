// The text of a condition while the user puts it together. Files of expressions (*.exp) hold it and nothing
// else.
//
// Where people read from right to left, a mark behind each operator keeps the parts of a comparison in their
// order on the screen. Databases and other users never see these marks.
#pragma once

#include <string>
#include <string_view>

#include "idl/host_fields.h"

namespace fieldpages {

// `inserted` with the blanks that it needs to stand in the place of the selected part.
std::u16string Spaced(std::u16string_view expression, std::size_t start, std::size_t end,
                      std::u16string_view inserted);

// Above 0: more opening ones.
int OpenParentheses(std::u16string_view expression);

// A value as SQL understands it, from the text that the user reads. A date is its number of days, since a
// date's text would be a division.
std::u16string SqlValue(std::u16string_view text, HostFieldType type);

bool MarksOperators();  // for this user
std::u16string WithMarks(std::u16string_view expression);
std::u16string WithoutMarks(std::u16string_view expression);
inline constexpr char16_t kOrderMark = 0x200E;

}  // namespace fieldpages
