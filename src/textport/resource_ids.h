/*
 * Gives the numbers by which the code and the module's resources name the same string, dialog,
 * menu, icon, control or command. Strings, dialogs and controls are looked up separately, so a
 * number may stand in more than one group: 4086 is both a string and a dialog, 4088 both a string
 * and a control. Within a group the numbers have to stay different. They aren't sorted, so search
 * the whole group before taking a new one.
 */
#pragma once

// Strings
constexpr int IDS_FORMAT_PAGE = 4012;
constexpr int IDS_SEPARATORS_PAGE = 4019;
constexpr int IDS_COLUMNS_PAGE = 4024;
constexpr int IDS_ROW = 4033;
constexpr int IDS_SETTINGS_PAGE = 4045;
constexpr int IDS_TABULATOR = 4046;
constexpr int IDS_COMMA = 4047;
constexpr int IDS_POINT = 4048;
constexpr int IDS_SPACE = 4049;
constexpr int IDS_ATTRIBUTES_PAGE = 4051;
constexpr int IDS_HEADER_PAGE = 4052;
// Loaded as the name of the export template that the container makes when there is none. The text
// becomes the name of a registry value, so changing it leaves a template stored under the former
// text as it is.
constexpr int IDS_DEFAULT_TEMPLATE = 4058;
constexpr int IDS_DEFAULT_DESCRIPTION = 4059;
constexpr int IDS_WIZARD = 4060;
// The stem of the names for new templates: number 1 is the text alone, number 2 the text with " 2"
// behind it.
constexpr int IDS_NEW_TEMPLATE = 4061;
constexpr int IDS_GENERAL_PAGE = 4062;
constexpr int IDS_HELP_FILE = 4063;
constexpr int IDS_GENERAL_DOCUMENT = 4064;
constexpr int IDS_TEMPLATE_EXISTS = 4066;
constexpr int IDS_TEMPLATE_CAPTION = 4068;
constexpr int IDS_NO_POINT_COLUMN = 4070;
constexpr int IDS_TEMPLATE_ERROR = 4071;
constexpr int IDS_NO_ATTRIBUTES = 4086;
constexpr int IDS_EXPORT_WIZARD = 4088;
constexpr int IDS_TEMPLATES_PAGE = 4039;
constexpr int IDS_ADD_TEMPLATE = 4040;
constexpr int IDS_TEMPLATE_NAME_PROMPT = 4041;
constexpr int IDS_TEMPLATES_CAPTION = 4042;
constexpr int IDS_LAST_TEMPLATE = 4043;
constexpr int IDS_RENAME_TEMPLATE = 4044;
constexpr int IDS_COLUMNS_READ = 4300;
constexpr int IDS_REMARKS_LEFT_OUT = 4301;
constexpr int IDS_LINES_LEFT_OUT = 4302;
constexpr int IDS_LENGTHS_READ = 4303;
constexpr int IDS_OTHER_LENGTHS = 4304;

// Dialogs
constexpr int IDD_GENERAL = 4067;
constexpr int IDD_FORMAT = 4016;
constexpr int IDD_SEPARATORS = 4023;
constexpr int IDD_COLUMNS = 4028;
constexpr int IDD_SETTINGS = 4074;
constexpr int IDD_ATTRIBUTES = 4076;
constexpr int IDD_HEADER = 4086;
constexpr int IDD_TEMPLATES = 4073;
constexpr int IDM_COLUMNS = 4072;

// Icons
constexpr int IDI_ADD = 4078;
constexpr int IDI_ADD_ALL = 4080;
constexpr int IDI_REMOVE = 4082;
constexpr int IDI_REMOVE_ALL = 4084;

// Controls; they are the topics of the help file, too
constexpr int IDC_NAME = 4157;
// 4158 is the highest number of a control, and 4159 is already a command. Windows reports both in
// the low word of WM_COMMAND's wParam, so a control must not take a command's number where one
// window gets both.
constexpr int IDC_DESCRIPTION = 4158;
constexpr int IDC_PREVIEW = 4113;
constexpr int IDC_FREE = 4070;
constexpr int IDC_POSITION = 4071;
constexpr int IDC_TOP = 4075;
constexpr int IDC_TOP_ARROWS = 4127;
constexpr int IDC_BOTTOM = 4077;
constexpr int IDC_BOTTOM_ARROWS = 4128;
constexpr int IDC_KEYWORD = 4079;
constexpr int IDC_TAB = 4081;
constexpr int IDC_SEMICOLON = 4083;
constexpr int IDC_COMMA = 4085;
constexpr int IDC_SPACE = 4087;
constexpr int IDC_OTHER = 4088;
constexpr int IDC_OTHER_TEXT = 4089;
constexpr int IDC_JOIN = 4090;
constexpr int IDC_SEPARATORS_HELP = 4114;
constexpr int IDC_SEPARATORS_LABEL = 4115;
constexpr int IDC_POSITIONS_HELP = 4116;
constexpr int IDC_POSITIONS_LABEL = 4117;
constexpr int IDC_POSITIONS_INSERT = 4118;
constexpr int IDC_POSITIONS_DELETE = 4119;
constexpr int IDC_UNIT = 4092;
constexpr int IDC_TITLES = 4137;
constexpr int IDC_SETTINGS_GROUP = 4138;
constexpr int IDC_FRAME = 4139;
constexpr int IDC_SORT_LABEL = 4140;
constexpr int IDC_SORT = 4141;
constexpr int IDC_DELIMITER_LABEL = 4142;
constexpr int IDC_DELIMITER = 4143;
constexpr int IDC_AVAILABLE_LABEL = 4144;
constexpr int IDC_ADD = 4145;
constexpr int IDC_ADD_ALL = 4146;
constexpr int IDC_REMOVE = 4147;
constexpr int IDC_REMOVE_ALL = 4148;
constexpr int IDC_DEFAULT = 4150;
constexpr int IDC_AVAILABLE = 4151;
constexpr int IDC_SELECTED = 4152;
constexpr int IDC_HEADER_LABEL = 4153;
constexpr int IDC_HEADER = 4154;
constexpr int IDC_FOOTER_LABEL = 4155;
constexpr int IDC_FOOTER = 4156;

constexpr int IDC_TEMPLATES_GROUP = 4130;
constexpr int IDC_TEMPLATES = 4131;
constexpr int IDC_ADD_TEMPLATE = 4132;
constexpr int IDC_DELETE_TEMPLATE = 4133;
constexpr int IDC_RENAME_TEMPLATE = 4134;
constexpr int IDC_TEMPLATE_DESCRIPTION_LABEL = 4135;
constexpr int IDC_TEMPLATE_DESCRIPTION = 4136;

// Commands of the columns' menu
constexpr int ID_POINT = 4175;
constexpr int ID_EASTING = 4172;
constexpr int ID_NORTHING = 4173;
constexpr int ID_HEIGHT = 4174;
constexpr int ID_DATE = 4159;
constexpr int ID_COMMENT = 4160;
// Lies outside the run of the other commands, 4159 to 4177. A test for that range would miss it
// and let in 4167 to 4171, which no command has.
constexpr int ID_M0 = 4250;
constexpr int ID_QXX = 4161;
constexpr int ID_QXY = 4162;
constexpr int ID_QXZ = 4163;
constexpr int ID_QYY = 4164;
constexpr int ID_QYZ = 4165;
constexpr int ID_QZZ = 4166;
constexpr int ID_REMOVE = 4176;
constexpr int ID_REMOVE_ALL = 4177;
