/*
 * Numbers by which the code finds dialogs, controls, menu commands and texts in the module's
 * Windows resources. Each must equal the number in the resource script, so a change here needs the
 * same change there. The prefixes follow Windows custom: IDD for dialogs, IDC for controls, IDM
 * for commands and IDS for strings.
 */
#pragma once

namespace markcraft {

inline constexpr int IDD_COORDINATE_CHOICE = 1626;
inline constexpr int IDS_POINTS = 1503;
// The renderer takes its own name from IDS_POINTS and that of its objects from IDS_XY_POINT; the
// next two are the first labels of its legend groups.
inline constexpr int IDS_SURVEY_POINTS = 1521;
inline constexpr int IDS_XY_POINT = 1523;
inline constexpr int IDS_POINT = 1749;
inline constexpr int IDS_ERROR_ELLIPSE = 1750;

inline constexpr int IDD_POINT_TOOL = 1550;
inline constexpr int IDD_POINT_GENERAL = 1557;
// A field and its label have separate numbers with no fixed distance between them: 1598 and 1719
// here, 1601 and 1721 for the easting.
inline constexpr int IDC_NAME_LABEL = 1598;
inline constexpr int IDC_NAME = 1719;
inline constexpr int IDC_EASTING_LABEL = 1601;
inline constexpr int IDC_EASTING = 1721;
inline constexpr int IDC_NORTHING_LABEL = 1610;
inline constexpr int IDC_NORTHING = 1723;
inline constexpr int IDC_ELEVATION_LABEL = 1613;
inline constexpr int IDC_ELEVATION = 1725;
inline constexpr int IDC_CUSTOM_LABEL = 1925;
inline constexpr int IDC_CUSTOM = 1924;
inline constexpr int IDD_POINT_QUALITY = 1670;
inline constexpr int IDC_BASIC = 1716;
inline constexpr int IDC_ADVANCED = 1717;
inline constexpr int IDC_DEVIATION_LABEL = 1713;
inline constexpr int IDC_DEVIATION = 1708;
inline constexpr int IDC_HEIGHT_DEVIATION_LABEL = 1715;
inline constexpr int IDC_HEIGHT_DEVIATION = 1709;
inline constexpr int IDC_M0_LABEL = 1710;
inline constexpr int IDC_M0 = 1566;
// The cofactors' numbers don't rise in step with their names: QXZ is 1580, but QYY after it is
// 1576. Code that goes through them needs a list, not a sum.
inline constexpr int IDC_QXX_LABEL = 1702;
inline constexpr int IDC_QXX = 1570;
inline constexpr int IDC_QXY_LABEL = 1704;
inline constexpr int IDC_QXY = 1573;
inline constexpr int IDC_QXZ_LABEL = 1707;
inline constexpr int IDC_QXZ = 1580;
inline constexpr int IDC_QYY_LABEL = 1703;
inline constexpr int IDC_QYY = 1576;
inline constexpr int IDC_QYZ_LABEL = 1706;
inline constexpr int IDC_QYZ = 1583;
inline constexpr int IDC_QZZ_LABEL = 1705;
inline constexpr int IDC_QZZ = 1585;
inline constexpr int IDM_POINT = 1608;
inline constexpr int IDM_FLASH = 1738;
inline constexpr int IDM_PAN = 1740;
inline constexpr int IDM_COOL_FLASH = 1744;
inline constexpr int IDM_AUTO_COMPLETE = 1747;
inline constexpr int IDS_GENERAL = 1543;
inline constexpr int IDS_CREATE_POINT = 1545;
inline constexpr int IDS_MAP_TOOLS = 1547;
inline constexpr int IDS_STORE_FAILED = 1753;
inline constexpr int IDS_QUALITY = 1841;
// The same holds for these texts, where QYY with 1842 comes before QXX with 1845.
inline constexpr int IDS_STORE_QXX = 1845;
inline constexpr int IDS_STORE_QXY = 1847;
inline constexpr int IDS_STORE_QXZ = 1849;
inline constexpr int IDS_STORE_QYY = 1842;
inline constexpr int IDS_STORE_QYZ = 1851;
inline constexpr int IDS_STORE_QZZ = 1852;
inline constexpr int IDS_STORE_M0 = 1853;
inline constexpr int IDS_STORE_DEVIATION = 1854;
inline constexpr int IDS_STORE_HEIGHT_DEVIATION = 1855;
inline constexpr int IDS_INVALID_NAME_CAPTION = 1856;
inline constexpr int IDS_INVALID_NAME = 1857;
inline constexpr int IDS_STORE_POINT = 1858;
inline constexpr int IDS_STORE_EASTING = 1859;
inline constexpr int IDS_STORE_NORTHING = 1860;
inline constexpr int IDS_STORE_ELEVATION = 1861;
inline constexpr int IDS_CHANGE_CUSTOM = 1921;
inline constexpr int IDS_CUSTOM_ATTRIBUTE = 1922;
inline constexpr int IDS_CUSTOM_VALUE = 1923;
inline constexpr int IDS_HELP_FILE = 1928;

// Control numbers here differ from those of the other dialogs, so each names one control
// throughout.
inline constexpr int IDC_SURVEYS = 1615;
inline constexpr int IDC_FROM_POSITION = 1618;
inline constexpr int IDC_FROM_SURVEY = 1622;
inline constexpr int IDC_BY_HAND = 1624;

}  // namespace markcraft
