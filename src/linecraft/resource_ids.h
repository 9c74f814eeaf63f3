#pragma once

namespace linecraft {

// ---- the package in the survey editor

inline constexpr int IDD_SETTINGS = 4091;
inline constexpr int IDS_SETTINGS = 4027;
inline constexpr int IDS_SETTINGS_HELP = 4028;
inline constexpr int IDS_SETTINGS_DESCRIPTION = 4029;

inline constexpr int IDC_STATIC = -1;

}  // namespace linecraft
