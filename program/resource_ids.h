// Texts of the program, in program.rc.
#pragma once

namespace program {

inline constexpr int kTextClassFailed = 1;
inline constexpr int kTextUnitFailed = 2;
inline constexpr int kTextDomainFailed = 3;
inline constexpr int kTextIndexFailed = 4;
inline constexpr int kTextRelationFailed = 5;

}  // namespace program
