#pragma once

namespace markcraft {

inline constexpr int IDD_COORDINATE_CHOICE = 1626;
inline constexpr int IDS_POINTS = 1503;
inline constexpr int IDS_XY_POINT = 1523;
inline constexpr int IDS_POINT = 1749;
inline constexpr int IDS_ERROR_ELLIPSE = 1750;
inline constexpr int IDC_SURVEYS = 1615;
inline constexpr int IDC_FROM_POSITION = 1618;
inline constexpr int IDC_FROM_SURVEY = 1622;
inline constexpr int IDC_BY_HAND = 1624;

}  // namespace markcraft
