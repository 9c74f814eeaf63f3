// Help topics have their controls' numbers.
#pragma once

namespace layerpages {

inline constexpr int IDS_HELP_FILE = 2333;
inline constexpr int IDS_ERROR = 2104;
inline constexpr int IDS_ENTER_NUMBER = 2320;

// ---- display
inline constexpr int IDD_LAYER_DISPLAY = 2017;
inline constexpr int IDS_LAYER_DISPLAY = 2025;
inline constexpr int IDS_LAYER_DISPLAY_DESCRIPTION = 2030;
inline constexpr int IDD_SUBLAYER_DISPLAY = 2083;
inline constexpr int IDS_SUBLAYER_DISPLAY = 2047;
inline constexpr int IDS_SUBLAYER_DISPLAY_DESCRIPTION = 2052;
inline constexpr int IDC_TIPS = 2123;
inline constexpr int IDC_SCALE_SYMBOLS = 2256;
inline constexpr int IDC_TRANSPARENCY_LABEL = 2136;
inline constexpr int IDC_TRANSPARENCY = 2268;
inline constexpr int IDC_PERCENT = 2139;

// ---- surveys
inline constexpr int IDD_SURVEYS = 2071;
inline constexpr int IDS_SURVEYS = 2072;
inline constexpr int IDS_SURVEYS_DESCRIPTION = 2074;
inline constexpr int IDC_SURVEYS_LABEL = 2334;
inline constexpr int IDC_SURVEYS = 2140;
inline constexpr int IDC_SELECT_ALL = 2258;
inline constexpr int IDC_CLEAR_ALL = 2321;

// ---- data source
inline constexpr int IDD_SOURCE = 2096;
inline constexpr int IDS_SOURCE = 2092;
inline constexpr int IDS_SOURCE_DESCRIPTION = 2094;
inline constexpr int IDC_EXTENT = 2142;
inline constexpr int IDC_LEFT_LABEL = 2145;
inline constexpr int IDC_LEFT = 2189;
inline constexpr int IDC_TOP_LABEL = 2148;
inline constexpr int IDC_TOP = 2192;
inline constexpr int IDC_RIGHT_LABEL = 2150;
inline constexpr int IDC_RIGHT = 2193;
inline constexpr int IDC_BOTTOM_LABEL = 2151;
inline constexpr int IDC_BOTTOM = 2190;
inline constexpr int IDC_SOURCE_GROUP = 2152;
inline constexpr int IDC_DESCRIPTION = 2191;
inline constexpr int IDC_SET_SOURCE = 2260;
inline constexpr int IDS_CHOOSE_SOURCE = 2231;
inline constexpr int IDS_SOURCE_REFUSED = 2232;
inline constexpr int IDS_SERVER_DATA = 2302;
inline constexpr int IDS_LOCAL_DATA = 2233;
inline constexpr int IDS_SERVER = 2310;
inline constexpr int IDS_USER = 2312;
inline constexpr int IDS_INSTANCE = 2313;
inline constexpr int IDS_DATABASE = 2214;
inline constexpr int IDS_VERSION = 2314;
inline constexpr int IDS_VERSION_DESCRIPTION = 2315;
inline constexpr int IDS_DATASET = 2216;
inline constexpr int IDS_COORDINATE_SYSTEM = 2226;
inline constexpr int IDS_UNDEFINED = 2222;
inline constexpr int IDS_NAME = 2400;
inline constexpr int IDS_ALIAS = 2401;
inline constexpr int IDS_ABBREVIATION = 2402;
inline constexpr int IDS_REMARKS = 2403;
inline constexpr int IDS_ANGULAR_UNIT = 2404;
inline constexpr int IDS_PRIME_MERIDIAN = 2405;
inline constexpr int IDS_DATUM = 2406;
inline constexpr int IDS_SPHEROID = 2407;
inline constexpr int IDS_SEMIMAJOR_AXIS = 2408;
inline constexpr int IDS_SEMIMINOR_AXIS = 2409;
inline constexpr int IDS_INVERSE_FLATTENING = 2410;
inline constexpr int IDS_PROJECTION = 2411;
inline constexpr int IDS_PARAMETERS = 2412;
inline constexpr int IDS_LINEAR_UNIT = 2413;
inline constexpr int IDS_GEOGRAPHIC_SYSTEM = 2414;

// ---- sublayers
inline constexpr int IDD_SUBLAYERS = 2012;
inline constexpr int IDS_SUBLAYERS = 2009;
inline constexpr int IDS_SUBLAYERS_DESCRIPTION = 2016;
inline constexpr int IDC_SUBLAYERS_LABEL = 2238;
inline constexpr int IDC_SUBLAYERS = 2114;
inline constexpr int IDC_ADD = 2235;
inline constexpr int IDC_REMOVE = 2236;
inline constexpr int IDC_UP = 2116;
inline constexpr int IDC_DOWN = 2118;
inline constexpr int IDC_DETAILS = 2153;
inline constexpr int IDC_SUBLAYER_NAME_LABEL = 2154;
inline constexpr int IDC_SUBLAYER_NAME = 2155;
inline constexpr int IDC_SUBLAYER_TYPE_LABEL = 2157;
inline constexpr int IDC_SUBLAYER_TYPE = 2156;
inline constexpr int IDC_PROPERTIES = 2261;
inline constexpr int IDC_PREVIEW = 2237;
inline constexpr int IDB_UP = 2119;
inline constexpr int IDB_DOWN = 2121;
inline constexpr int IDS_SUBLAYER_PROPERTIES = 2317;
inline constexpr int IDD_ADD_SUBLAYER = 2077;
inline constexpr int IDC_RENDERERS = 2133;
inline constexpr int IDC_ADD_CHOSEN = 2000;
inline constexpr int IDD_SYMBOLOGY = 2080;
inline constexpr int IDS_SYMBOLOGY = 2076;
inline constexpr int IDS_SYMBOLOGY_DESCRIPTION = 2082;

// ---- identify
inline constexpr int IDD_IDENTIFY = 2020;
inline constexpr int IDC_FIELDS = 2124;
inline constexpr int IDS_PROPERTY = 2032;
inline constexpr int IDS_VALUE = 2035;
inline constexpr int IDS_PROJECT = 2085;
inline constexpr int IDS_OBJECT_ID = 2036;

}  // namespace layerpages
