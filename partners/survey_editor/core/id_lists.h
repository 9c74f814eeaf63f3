// Lists of object IDs. Those read from the database are ascending; a person may have sorted them otherwise.
#pragma once

#include <cstdint>
#include <vector>

namespace survey_editor {

using IDs = std::vector<int32_t>;

// All three take and give ascending lists.
IDs Union(const IDs& a, const IDs& b);
IDs Intersection(const IDs& a, const IDs& b);
IDs Without(const IDs& a, const IDs& b);

// What `fresh` (ascending) holds, in the order that `before` had; what is new comes last.
IDs InOrderOf(const IDs& before, const IDs& fresh);

}  // namespace survey_editor
