// Buttons of the property sheet that pages need to know.
#pragma once

namespace transferdesk {

inline constexpr int kSheetFinish = 201;  // shown on the last page only, but it does the same everywhere
inline constexpr int kSheetBack = 203;

}  // namespace transferdesk
