#pragma once

namespace markcraft {

inline constexpr int IDD_COORDINATE_CHOICE = 1626;
inline constexpr int IDS_POINTS = 1503;
inline constexpr int IDS_SURVEY_POINTS = 1521;
inline constexpr int IDS_XY_POINT = 1523;
inline constexpr int IDS_POINT = 1749;
inline constexpr int IDS_ERROR_ELLIPSE = 1750;

inline constexpr int IDD_POINT_TOOL = 1550;
inline constexpr int IDD_POINT_GENERAL = 1557;
inline constexpr int IDC_NAME_LABEL = 1598;
inline constexpr int IDC_NAME = 1719;
inline constexpr int IDC_EASTING_LABEL = 1601;
inline constexpr int IDC_EASTING = 1721;
inline constexpr int IDC_NORTHING_LABEL = 1610;
inline constexpr int IDC_NORTHING = 1723;
inline constexpr int IDC_ELEVATION_LABEL = 1613;
inline constexpr int IDC_ELEVATION = 1725;
inline constexpr int IDM_POINT = 1608;
inline constexpr int IDM_FLASH = 1738;
inline constexpr int IDM_PAN = 1740;
inline constexpr int IDM_COOL_FLASH = 1744;
inline constexpr int IDM_AUTO_COMPLETE = 1747;
inline constexpr int IDS_GENERAL = 1543;
inline constexpr int IDS_CREATE_POINT = 1545;
inline constexpr int IDS_MAP_TOOLS = 1547;
inline constexpr int IDS_STORE_FAILED = 1753;
inline constexpr int IDS_INVALID_NAME_CAPTION = 1856;
inline constexpr int IDS_INVALID_NAME = 1857;
inline constexpr int IDS_STORE_POINT = 1858;
inline constexpr int IDS_STORE_EASTING = 1859;
inline constexpr int IDS_STORE_NORTHING = 1860;
inline constexpr int IDS_STORE_ELEVATION = 1861;
inline constexpr int IDS_HELP_FILE = 1928;

inline constexpr int IDC_SURVEYS = 1615;
inline constexpr int IDC_FROM_POSITION = 1618;
inline constexpr int IDC_FROM_SURVEY = 1622;
inline constexpr int IDC_BY_HAND = 1624;

}  // namespace markcraft
