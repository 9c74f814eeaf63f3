#pragma once

namespace survey_engine {

inline constexpr int IDS_SEA_LEVEL = 100;
inline constexpr int IDS_SEA_LEVEL_DESCRIPTION = 101;
inline constexpr int IDS_SEA_LEVEL_HEIGHT_MISSING = 102;

inline constexpr int IDS_TACHEOMETRY = 110;
inline constexpr int IDS_FREE_STATION = 111;
inline constexpr int IDS_RESECTION = 112;
inline constexpr int IDS_TRAVERSE = 113;
inline constexpr int IDS_ADJUSTMENT = 114;

inline constexpr int IDS_DOUBTFUL_DISTANCES = 195;
inline constexpr int IDS_ORDINARY_CONTROL = 196;

// Sentences with the name of a point. Those from IDS_PROBLEM on belong to the values of `Problem`.
inline constexpr int IDS_CONTRADICTORY = 197;
inline constexpr int IDS_FAILED = 198;
inline constexpr int IDS_OUTLIERS = 199;
inline constexpr int IDS_PROBLEM = 200;

}  // namespace survey_engine
