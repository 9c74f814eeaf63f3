/*
 * Numbers by which the code finds its texts, dialogs, controls, bitmaps and embedded files in the
 * resources of the module. The resources have to use the same numbers, and no number occurs twice
 * here.
 */
#pragma once

constexpr int IDS_REPORT = 101;
constexpr int IDS_HELP_FILE = 102;
constexpr int IDS_DESCRIPTION = 103;
constexpr int IDS_ERROR = 104;
constexpr int IDS_SECTIONS = 106;
constexpr int IDS_INFORMATION = 107;
constexpr int IDS_STYLE_EXISTS = 108;
constexpr int IDS_DELETE_STYLE = 109;
constexpr int IDS_DEFAULT_STAYS = 110;
constexpr int IDS_NOT_VALID = 111;
constexpr int IDS_WRONG_TYPE = 113;
constexpr int IDS_NOT_LOADED = 114;
constexpr int IDS_XML_VERSION = 115;
constexpr int IDS_XML_STYLE_SHEET = 116;
constexpr int IDS_NOT_WRITTEN = 117;
// With IDS_VALUE, the captions of the two columns in the grid of parameters.
constexpr int IDS_PROPERTY = 118;
constexpr int IDS_UNTITLED = 121;
// The grid's file editor appends " (*.htm)" to this text, so the pattern doesn't belong in it.
constexpr int IDS_HTML_FILES = 122;
constexpr int IDS_XML_FILES = 123;
constexpr int IDS_XSL_FILES = 124;
constexpr int IDS_VALUE = 125;
constexpr int IDS_NO_REPORT = 126;
constexpr int IDS_WRONG_EXTENSION = 127;
constexpr int IDS_NO_DOCUMENT = 128;
constexpr int IDS_NO_SCHEMA = 129;

// The page.
constexpr int IDB_STATES = 202;
constexpr int IDC_PREVIEW = 203;
constexpr int IDD_STYLE_NAME = 204;
constexpr int IDC_SAVE_REPORT = 205;
constexpr int IDC_SHEETS = 206;
constexpr int IDC_BROWSE = 208;
constexpr int IDC_STYLES = 210;
constexpr int IDC_SAVE_STYLE = 211;
constexpr int IDC_CLEAR_ALL = 212;
constexpr int IDC_SELECT_ALL = 213;
constexpr int IDD_REPORT = 214;
constexpr int IDC_SECTIONS = 215;
constexpr int IDC_AUTO_PAGE_BREAK = 217;
constexpr int IDC_PARAMETERS = 218;
constexpr int IDC_STYLE_NAME = 219;
constexpr int IDC_SHEETS_LABEL = 220;
constexpr int IDC_STYLES_LABEL = 221;

// The preview.
constexpr int IDD_PREVIEW = 209;
constexpr int IDB_PREVIEW = 230;
constexpr int IDC_TOOLBAR = 231;
constexpr int IDC_ZOOM = 232;
constexpr int IDC_PAGES = 233;
constexpr int IDC_PRINT = 234;
constexpr int IDC_PAGE_SETUP = 235;
constexpr int IDC_ZOOM_OUT = 236;
constexpr int IDC_ZOOM_IN = 237;
// This and the next three are each 6 above the control of the same name: 234 and 240, up to 237
// and 243.
constexpr int IDS_PRINT = 240;
constexpr int IDS_PAGE_SETUP = 241;
constexpr int IDS_ZOOM_OUT = 242;
constexpr int IDS_ZOOM_IN = 243;
// This text and the next are filled with the path of the file that could not be read; the two
// after them are filled with nothing.
constexpr int IDS_PART_MISSING = 244;
constexpr int IDS_REPORT_MISSING = 245;
constexpr int IDS_PARTS_TOO_HIGH = 246;
constexpr int IDS_NO_ROOM = 247;
constexpr int IDS_START_BEHIND_END = 248;
constexpr int IDS_START_BEHIND_LAST = 249;
constexpr int IDS_END_BEHIND_LAST = 250;
constexpr int IDS_NOT_PRINTED = 251;

// Files of the style sheets.
constexpr int IDF_COMMON_SHEET = 300;
// From here on, a sheet is followed by its styles. A new pair also needs two rows in the table of
// sheet_folder.cpp, or it is neither copied nor found by its type.
constexpr int IDF_STYLES_SCHEMA = 301;
constexpr int IDF_TACHEOMETRY_SHEET = 302;
constexpr int IDF_TACHEOMETRY_STYLES = 303;
constexpr int IDF_FREE_STATION_SHEET = 304;
constexpr int IDF_FREE_STATION_STYLES = 305;
constexpr int IDF_RESECTION_SHEET = 306;
constexpr int IDF_RESECTION_STYLES = 307;
constexpr int IDF_TRAVERSE_SHEET = 308;
constexpr int IDF_TRAVERSE_STYLES = 309;
constexpr int IDF_ADJUSTMENT_SHEET = 310;
constexpr int IDF_ADJUSTMENT_STYLES = 311;
constexpr int IDF_STATIONING_SHEET = 312;
constexpr int IDF_STATIONING_STYLES = 313;
constexpr int IDF_COGO_TRAVERSE_SHEET = 314;
constexpr int IDF_COGO_TRAVERSE_STYLES = 315;
