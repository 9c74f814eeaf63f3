// Whether this computer is set up for the host suite: facts, environment variables and installed programs, as
// a text for people.
#pragma once

#include <string>
#include <string_view>

namespace setupaid {

// "%NAME%" and "$NAME", which ends at a separator, by the environment; unset ones stay as they are.
std::u16string ExpandReferences(std::u16string_view text);

std::u16string CheckEnvironment(std::u16string_view product);  // "Desktop", "Workstation" or any other

}  // namespace setupaid
