#pragma once

namespace survey_engine {

inline constexpr int IDS_SEA_LEVEL = 100;
inline constexpr int IDS_SEA_LEVEL_DESCRIPTION = 101;

}  // namespace survey_engine
