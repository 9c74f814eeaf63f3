// Help topics have their controls' numbers.
#pragma once

namespace layerpages {

// Gives names to the numbers by which the code finds its dialogs (IDD), controls (IDC), texts
// (IDS), bitmaps (IDB) and menus (IDM). Resources are looked up by number at run time, so a number
// changed here has to change in the resources too, and the compiler won't notice if it doesn't.
// The numbers follow no order within a group, so code should name each one and not count on from a
// neighbour. Pages use them in their constructors, to fill and read controls, and to tell commands
// apart.
inline constexpr int IDS_HELP_FILE = 2333;
// Caption of the message box that Refuse shows, whatever the text in it.
inline constexpr int IDS_ERROR = 2104;
// ReadNumber shows this when a field is empty or holds no number, and then puts the focus into
// that field.
inline constexpr int IDS_ENTER_NUMBER = 2320;
inline constexpr int IDS_ENTER_PERCENT = 2427;

// ---- display
inline constexpr int IDD_LAYER_DISPLAY = 2017;
inline constexpr int IDS_LAYER_DISPLAY = 2025;
inline constexpr int IDS_LAYER_DISPLAY_DESCRIPTION = 2030;
// Layers and sublayers have display pages of their own, LayerDisplayPage and SubLayerDisplayPage,
// hence the two sets of dialog, title and description.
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
// Belongs to SymbologyPage, which is registered as a page in its own right beside SubLayersPage.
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

// ---- labels
inline constexpr int IDD_LABELS = 2051;
// A page hands its dialog, title, help file and description to its base class together; the help
// file is the same one for the labels and the links page.
inline constexpr int IDS_LABELS = 2041;
inline constexpr int IDS_LABELS_DESCRIPTION = 2045;
inline constexpr int IDC_METHOD = 2255;
// Added to IDC_METHOD in this order, so that the rows match LabelsPage::Method: 0 is all alike, 1
// is by classes. Swapping the two texts in the list would swap the methods.
inline constexpr int IDS_ALIKE = 2199;
inline constexpr int IDS_BY_CLASS = 2200;
// Shown together with the class list and its buttons when labels go by classes; IDC_ALL_ALIKE
// takes their place otherwise. A new control for classes has to join the list in
// LabelsPage::ListClasses.
inline constexpr int IDC_CLASS_GROUP = 2271;
inline constexpr int IDC_ALL_ALIKE = 2270;
// The box mustn't sort its rows: LabelsPage takes the selected row as the index into its label
// classes, and a sorted list would lead to the wrong one.
inline constexpr int IDC_CLASSES = 2248;
inline constexpr int IDC_ADD_CLASS = 2249;
inline constexpr int IDC_DELETE_CLASS = 2250;
inline constexpr int IDC_RENAME_CLASS = 2252;
inline constexpr int IDC_SQL_QUERY = 2253;
// Written to the label class at the click, not when the page is applied.
inline constexpr int IDC_LABEL_OBJECTS = 2242;
// Each row carries an index as its data, so the order of the rows doesn't matter for finding the
// field again.
inline constexpr int IDC_LABEL_FIELD = 2243;
inline constexpr int IDC_LABEL_EXPRESSION = 2244;
// Owner-drawn. LabelsPage answers WM_DRAWITEM without looking at the control's number, so another
// owner-drawn control on that page would show the label sample as well.
inline constexpr int IDC_LABEL_PREVIEW = 2245;
// Opens the symbol selector, while IDC_LABEL_STYLES opens the one for label styles; both replace
// the symbol of the selected class.
inline constexpr int IDC_LABEL_SYMBOL = 2246;
inline constexpr int IDC_PLACEMENT = 2247;
inline constexpr int IDC_LABEL_SCALES = 2259;
inline constexpr int IDC_LABEL_STYLES = 2254;
// Name of the class made for a renderer that has none, and of the copy that stands for all objects
// alike.
inline constexpr int IDS_DEFAULT_CLASS = 2089;
inline constexpr int IDS_SAMPLE_TEXT = 2069;
// Captions for one and the same prompt: this one for adding, the next for renaming, with
// IDS_CLASS_NAME as the text inside.
inline constexpr int IDS_NEW_CLASS = 2054;
inline constexpr int IDS_RENAME_CLASS = 2088;
inline constexpr int IDS_CLASS_NAME = 2087;
// Shown instead of deleting when only one class is left.
inline constexpr int IDS_LAST_CLASS = 2420;
inline constexpr int IDS_MESSAGE = 2421;
inline constexpr int IDS_QUERY_BUILDER = 2319;
// Caption of the sheet that the labels page opens over the expression page; the page has a title
// of its own in IDS_EXPRESSION.
inline constexpr int IDS_EXPRESSION_PROPERTIES = 2100;

inline constexpr int IDD_EXPRESSION = 2102;
inline constexpr int IDS_EXPRESSION = 2097;
inline constexpr int IDS_EXPRESSION_DESCRIPTION = 2099;
inline constexpr int IDC_FIELD_GROUP = 2175;
inline constexpr int IDC_FIELD_HINT = 2176;
inline constexpr int IDC_LABEL_FIELDS = 2165;
inline constexpr int IDC_FIELD_TYPES = 2163;
inline constexpr int IDC_ADD_FIELD = 2166;
inline constexpr int IDC_SHOW_VALUES = 2167;
inline constexpr int IDC_TEXT_GROUP = 2173;
inline constexpr int IDC_CODE = 2180;
inline constexpr int IDC_HINT = 2181;
inline constexpr int IDC_LABEL_TEXT = 2164;
inline constexpr int IDC_PARSER_LABEL = 2174;
inline constexpr int IDC_PARSERS = 2172;
inline constexpr int IDC_SAVE_LABEL = 2179;
inline constexpr int IDC_LOAD_LABEL = 2178;
inline constexpr int IDC_VERIFY = 2182;
inline constexpr int IDS_CODE_HINT = 2105;
inline constexpr int IDS_SIMPLE_HINT = 2106;
inline constexpr int IDS_FUNCTION = 2111;
inline constexpr int IDS_LABEL_FILES = 2422;
inline constexpr int IDS_NO_SUCH_FIELDS = 2423;
inline constexpr int IDS_BAD_EXPRESSION = 2197;
inline constexpr int IDS_UNKNOWN_FIELD = 2424;
inline constexpr int IDS_NO_LABEL = 2428;
inline constexpr int IDS_NO_OBJECTS = 2425;
inline constexpr int IDS_NO_VALUES = 2426;
inline constexpr int IDS_VALID_EXPRESSION = 2195;
inline constexpr int IDS_SAMPLE = 2196;
inline constexpr int IDM_FIELD_TYPES = 2127;

inline constexpr int IDD_POINT_PLACEMENT = 2110;
// With 2144, 2149 and 2147 for x, y and angle, a loop over the three fields needs a table of
// numbers, not a first number plus an index.
inline constexpr int IDC_X_OFFSET = 2144;
inline constexpr int IDC_Y_OFFSET = 2149;
inline constexpr int IDC_ANGLE = 2147;
inline constexpr int IDD_LABEL_VALUES = 2107;
inline constexpr int IDC_VALUES = 2170;
inline constexpr int IDC_NEXT_VALUES = 2169;
inline constexpr int IDC_ALL_VALUES = 2168;

inline constexpr int IDD_LINE_PLACEMENT = 2109;
inline constexpr int IDC_ABOVE = 2135;
inline constexpr int IDC_CENTRED = 2138;
inline constexpr int IDC_BELOW = 2141;
inline constexpr int IDC_ORIENTATION = 2185;
inline constexpr int IDC_ORIENTATION_PICTURE = 2188;
// LinePlacementDialog keeps its two pictures by the rows of the orientations, so a change in the
// order of the rows has to be made for the pictures too.
inline constexpr int IDB_AS_LINE = 2159;
inline constexpr int IDB_AS_PAGE = 2131;
inline constexpr int IDC_PLACE = 2186;
inline constexpr int IDC_OFFSET_LABEL = 2171;
inline constexpr int IDC_OFFSET = 2187;
inline constexpr int IDC_OFFSET_UNIT = 2177;
inline constexpr int IDC_DIRECTION = 2184;
inline constexpr int IDS_AS_LINE = 2201;
inline constexpr int IDS_AS_PAGE = 2202;
inline constexpr int IDS_MIDDLE = 2203;
inline constexpr int IDS_START = 2204;
inline constexpr int IDS_END = 2205;
inline constexpr int IDS_ALONG = 2206;
inline constexpr int IDS_HORIZONTAL = 2207;
inline constexpr int IDS_PERPENDICULAR = 2208;

// Label scales and link scales have separate dialogs and controls, though ScaleRangeDialog serves
// both pages: EditScales opens it with kLabels, LinkPage with kLinks.
inline constexpr int IDD_LABEL_SCALES = 2086;
inline constexpr int IDC_SAME_SCALES = 2264;
inline constexpr int IDC_OWN_SCALES = 2265;
inline constexpr int IDC_LABEL_MINIMUM_LABEL = 2266;
inline constexpr int IDC_LABEL_MINIMUM = 2263;
inline constexpr int IDC_LABEL_MAXIMUM_LABEL = 2267;
inline constexpr int IDC_LABEL_MAXIMUM = 2262;

// ---- links
inline constexpr int IDD_LINKS = 2033;
inline constexpr int IDS_LINKS = 2022;
inline constexpr int IDS_LINKS_DESCRIPTION = 2040;
inline constexpr int IDC_LINKS_REMARK = 2322;
// These three are owner-drawn buttons, and LinkPage finds a button's symbol through its table
// kButtons. A further button needs an entry there and room for its symbol.
inline constexpr int IDC_LINKED_SYMBOL = 2113;
inline constexpr int IDC_SNAPPED_SYMBOL = 2115;
inline constexpr int IDC_LINE_SYMBOL = 2117;
// LinkPage reads this box and the next only when it applies its settings; a click just marks the
// page dirty.
inline constexpr int IDC_SHOW_VERTICES = 2120;
inline constexpr int IDC_SHOW_LINES = 2122;
// Opens the scale dialog, from which the links page takes only the minimum.
inline constexpr int IDC_LINK_RANGE = 2324;
inline constexpr int IDD_LINK_SCALES = 2325;
inline constexpr int IDC_ALL_SCALES = 2326;
inline constexpr int IDC_SOME_SCALES = 2327;
inline constexpr int IDC_LINK_MINIMUM_LABEL = 2328;
inline constexpr int IDC_LINK_MINIMUM = 2330;
inline constexpr int IDC_LINK_MAXIMUM_LABEL = 2329;
inline constexpr int IDC_LINK_MAXIMUM = 2331;

}  // namespace layerpages
