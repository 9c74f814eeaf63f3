// The fields that a label's text names: [Name] outside of quotes.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace layerpages {

// Each once, in the order in which they come first, with the separator between them. Nothing: a bracket or a
// quote isn't closed.
std::optional<std::u16string> JoinTerms(std::u16string_view text, std::u16string_view separator);

}  // namespace layerpages
