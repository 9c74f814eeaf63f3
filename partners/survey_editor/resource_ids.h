/*
 * Numbers the strings, dialog, controls and bitmaps by which the editor's code finds its
 * resources. The numbers are grouped by use, with gaps between the groups. They are C++ constants,
 * while a resource compiler takes in preprocessor definitions alone, so a number changed here has
 * to be changed in the resources as well. The control ids are the exception to plain numbering,
 * since code computes with them.
 */
#pragma once

namespace survey_editor {

// Kinds of values.
inline constexpr int IDS_LENGTH = 101;
// The kinds end at 108 and the ways of writing start at 121, which leaves 109 to 120 for further
// kinds.
inline constexpr int IDS_ANGLE = 102;
inline constexpr int IDS_DIRECTION = 103;
inline constexpr int IDS_TEMPERATURE = 104;
inline constexpr int IDS_PRESSURE = 105;
inline constexpr int IDS_GEOGRAPHIC = 106;
inline constexpr int IDS_PLANE = 107;
inline constexpr int IDS_HEIGHT = 108;

// Ways of writing them.
inline constexpr int IDS_METRES = 121;
// Metres, feet and survey feet have a name each, as a format is listed under its own string and
// two rows with the same text couldn't be told apart.
inline constexpr int IDS_FEET = 122;
inline constexpr int IDS_SURVEY_FEET = 123;
inline constexpr int IDS_SEXAGESIMAL = 124;
inline constexpr int IDS_GON = 125;
inline constexpr int IDS_DEGREES = 126;
inline constexpr int IDS_CELSIUS = 127;
inline constexpr int IDS_FAHRENHEIT = 128;
inline constexpr int IDS_HECTOPASCAL = 129;
inline constexpr int IDS_MERCURY = 130;

// The page "Units". IDC_FORMAT and IDC_EXAMPLE plus the type of values.
inline constexpr int IDD_UNITS = 150;
// The title of the page whose dialog is IDD_UNITS; the constructor of UnitsPage passes both.
inline constexpr int IDS_UNITS = 151;
// A base, not a control of its own: type 3 has its choices at 1003 and its example at 1103.
// UnitsPage subtracts the base again to learn the type from a command.
inline constexpr int IDC_FORMAT = 1000;
// Lies 100 above IDC_FORMAT, so types up to 99 fit before the two ranges would meet.
inline constexpr int IDC_EXAMPLE = 1100;

// The explorer.
inline constexpr int IDS_EXPLORER = 201;
inline constexpr int IDS_SURVEY = 202;
inline constexpr int IDS_FIELD = 203;
inline constexpr int IDS_VALUE = 204;
inline constexpr int IDS_BACK = 205;
inline constexpr int IDS_FORWARD = 206;
inline constexpr int IDS_SHOW_LIST = 207;
inline constexpr int IDS_SHOW_FORM = 208;
inline constexpr int IDS_FIND = 209;
inline constexpr int IDS_NOTHING_FOUND = 210;
inline constexpr int IDS_MORE_IN_LIST = 211;
inline constexpr int IDS_CANT_CREATE = 212;
inline constexpr int IDS_TOOLS_MISSING = 213;
inline constexpr int IDS_SEARCH_IN = 214;
inline constexpr int IDS_SEARCH_FOR = 215;
inline constexpr int IDS_SEARCH = 216;
inline constexpr int IDS_NAME = 217;
inline constexpr int IDS_NOTHING_SHOWN = 218;
inline constexpr int IDS_SEARCH_FAILED = 219;

// The state of an object, by voskSurveyObjectEditingState and voskSurveyObjectDataState.
inline constexpr int IDS_EDITING_NEW = 221;
// Editing states take up 221 to 224 and data states start at 231, so either group can grow without
// renumbering the other.
inline constexpr int IDS_EDITING_PENDING = 222;
inline constexpr int IDS_EDITING_IN_SYNC = 223;
inline constexpr int IDS_EDITING_ERROR = 224;
inline constexpr int IDS_DATA_VALID = 231;
inline constexpr int IDS_DATA_OUT_OF_DATE = 232;
inline constexpr int IDS_DATA_INCOMPLETE = 233;
inline constexpr int IDS_DATA_INCORRECT = 234;
inline constexpr int IDS_DATA_DELETED = 235;

// Commands.
inline constexpr int IDS_COMMANDS = 251;
inline constexpr int IDS_EXPLORER_TIP = 252;
inline constexpr int IDS_TARGET_SURVEY = 253;
inline constexpr int IDS_TARGET_SURVEY_TIP = 254;
inline constexpr int IDS_LOCK_SURVEY_TIP = 255;
inline constexpr int IDS_SELECT_TOOL = 256;
inline constexpr int IDS_SELECT_TOOL_TIP = 257;
inline constexpr int IDS_MAP_TOOL = 258;
inline constexpr int IDS_MAP_TOOL_TIP = 259;
inline constexpr int IDS_NEW_OBJECT = 260;
inline constexpr int IDS_NEW_OBJECT_TIP = 261;
inline constexpr int IDS_CREATE_FEATURES = 262;
inline constexpr int IDS_CREATE_FEATURES_TIP = 263;
inline constexpr int IDS_OPTIONS = 264;
inline constexpr int IDS_OPTIONS_TIP = 265;
inline constexpr int IDS_OPTIONS_TITLE = 266;
inline constexpr int IDS_DELETE = 267;
inline constexpr int IDS_DELETE_STEP = 268;
inline constexpr int IDS_IN_USE = 269;
inline constexpr int IDS_NOT_DELETED = 270;
inline constexpr int IDS_NOT_LOCKED = 271;
inline constexpr int IDS_INCOMPLETE = 272;
inline constexpr int IDS_IN_DEGREES_TIP = 273;
inline constexpr int IDS_NOT_EDITING_TIP = 274;
inline constexpr int IDS_CANT_CREATE_TIP = 275;
inline constexpr int IDS_LINKS_LOST = 276;

// Pictures.
inline constexpr int IDB_EXPLORER_BAR = 301;
// Windows counts resources of different types apart, so a bitmap could share its number with a
// string; the separate range merely keeps them easy to tell.
inline constexpr int IDB_EXPLORER = 302;
inline constexpr int IDB_SELECT = 303;
inline constexpr int IDB_MAP_TOOL = 304;
inline constexpr int IDB_FEATURES = 305;
inline constexpr int IDB_OPTIONS = 306;

}  // namespace survey_editor
