/*
 * Names the numbers by which Windows finds dialogs, controls, texts, pictures and menus. A Win32
 * call looks a number up among resources of one type or among the children of one window, so it
 * has to be unique just there; 4647 to 4651 serve both as texts and as controls. Apart from
 * IDC_STATIC the values lie between 4000 and 5204, clear of IDOK (1) and IDCANCEL (2). They have
 * to equal the numbers in the built resources, and the resource compiler skips C++ declarations in
 * a header, so a mismatch goes unnoticed until run time.
 */
#pragma once

namespace linecraft {

// Several controls of one dialog may share this id, and GetDlgItem can't tell them apart. A label
// whose text or state is to change needs an id of its own, as the _LABEL names below have.
inline constexpr int IDC_STATIC = -1;

// ---- the package in the survey editor

inline constexpr int IDD_SETTINGS = 4091;
// Windows stores texts in blocks of 16. The block is the number divided by 16, plus 1: 4027 gives
// 251 + 1 = 252, and place 11 in it, as 251 * 16 is 4016. LoadString returns 0 for a number
// without a text, so a wrong value shows as an empty text, not as a build error.
inline constexpr int IDS_SETTINGS = 4027;
inline constexpr int IDS_SETTINGS_HELP = 4028;
inline constexpr int IDS_SETTINGS_DESCRIPTION = 4029;

// ---- the angle correction

inline constexpr int IDB_CORRECTION = 4580;
inline constexpr int IDD_CORRECTION = 4178;
// A field can't be reached from its label by a fixed distance: it is 12 here (4226 to 4238), 6 for
// the reference and 5 for the correction. Use the names.
inline constexpr int IDC_PROJECT_LABEL = 4226;
inline constexpr int IDC_PROJECT = 4238;
inline constexpr int IDC_REFERENCE_LABEL = 4227;
inline constexpr int IDC_REFERENCE = 4233;
inline constexpr int IDC_RELATIVE_LABEL = 4229;
inline constexpr int IDC_RELATIVE = 4235;
inline constexpr int IDC_CORRECTION_LABEL = 4231;
inline constexpr int IDC_CORRECTION = 4236;
inline constexpr int IDC_APPLY = 4224;
inline constexpr int IDS_CORRECTION = 4613;
inline constexpr int IDS_CORRECTION_TIP = 4614;
inline constexpr int IDS_CORRECTION_MESSAGE = 4615;
// The number skipped before this one, 4616, is IDM_LEG_REMOVE.
inline constexpr int IDS_CORRECTION_SHARED = 4617;
// IDC_TRAVERSE_ERROR is 4651 as well. One is looked up in the string table and the other in a
// window, so they don't meet.
inline constexpr int IDS_SURVEY_EDITOR = 4651;

// ---- all tools

inline constexpr int IDS_HELP_FILE = 4043;
// Numbers of texts and controls are interleaved: 4222, between this group's 4221 and 4223, is
// IDC_LINECIRCLE_DIRECTION. Check a new number against the whole list, not just against its
// neighbours.
inline constexpr int IDS_BASIC_COMPUTATIONS = 4221;
inline constexpr int IDS_INTERSECTIONS = 4223;
inline constexpr int IDS_OTHER_DATASET = 4283;
inline constexpr int IDS_NO_NEW_POINTS = 4965;
inline constexpr int IDS_ERROR_IN = 4642;
inline constexpr int IDS_UNEXPECTED = 4643;
inline constexpr int IDS_RELOAD = 4644;
inline constexpr int IDS_WARNING = 4645;
inline constexpr int IDS_TOOL = 4646;
inline constexpr int IDS_CREATE_COORDINATE = 4474;
inline constexpr int IDS_RESULT_POINT_CHANGED = 4464;
inline constexpr int IDS_PERSIST_FAILED = 4473;
// A caption comes one number before its message, here 4485 and 4486, and 4652 and 4653 for the
// reused point. Both are plain int, so swapping them in a call compiles and shows the message as
// the title.
inline constexpr int IDS_USED_POINT_CAPTION = 4485;
inline constexpr int IDS_USED_POINT = 4486;
inline constexpr int IDS_SAME_POINT = 4490;
inline constexpr int IDS_REUSE_POINT_CAPTION = 4652;
inline constexpr int IDS_REUSE_POINT = 4653;

// Steps of constructions that have no result yet
inline constexpr int IDS_STORE_FROM_POINT = 4547;
inline constexpr int IDS_STORE_DIRECTION = 4548;
inline constexpr int IDS_STORE_DISTANCE = 4549;
inline constexpr int IDS_STORE_RESULT_POINT = 4550;
inline constexpr int IDS_STORE_DELTA_X = 4551;
inline constexpr int IDS_STORE_DELTA_Y = 4552;
inline constexpr int IDS_STORE_OFFSET = 4553;
inline constexpr int IDS_STORE_CONTEXT = 4554;
inline constexpr int IDS_STORE_SOLUTION = 4555;
// Stands apart from the run 4547 to 4555 above. Counting on from 4555 gives 4556, which has no
// name in this list, so a loop over the steps needs the names.
inline constexpr int IDS_STORE_ANGLE = 4562;

// ---- direction and distance

inline constexpr int IDB_DIRECTION_DISTANCE = 4096;
inline constexpr int IDD_DIRECTION_DISTANCE = 4121;
// Fields have labels with ids of their own, which lets code change or disable a label together
// with its field.
inline constexpr int IDC_DIRDIST_FROM_LABEL = 4298;
inline constexpr int IDC_DIRDIST_FROM = 4300;
inline constexpr int IDC_DIRDIST_DIRECTION_LABEL = 4174;
inline constexpr int IDC_DIRDIST_DIRECTION = 4349;
inline constexpr int IDC_DIRDIST_DISTANCE_LABEL = 4301;
inline constexpr int IDC_DIRDIST_DISTANCE = 4352;
inline constexpr int IDC_DIRDIST_RESULT_LABEL = 4305;
inline constexpr int IDC_DIRDIST_RESULT = 4306;
inline constexpr int IDS_DIRECTION_DISTANCE = 4056;
inline constexpr int IDS_DIRECTION_DISTANCE_NAME = 4514;
inline constexpr int IDS_STORE_SEGMENT = 4472;
inline constexpr int IDS_STORE_DIRECTION_DISTANCE = 4463;
// A tool's STORE and COMPUTE texts have no fixed distance. STORE minus COMPUTE is 2 here, 5 for
// the deflection angle, 20 for the coordinate differences and -1 for two lines, so code shared by
// the tools has to be given both numbers.
inline constexpr int IDS_COMPUTE_DIRECTION_DISTANCE = 4461;

// ---- deflection angle and distance

inline constexpr int IDB_DEFLECTION_ANGLE = 4164;
inline constexpr int IDD_DEFLECTION_ANGLE = 4343;
inline constexpr int IDC_DEFLECTION_FROM_LABEL = 4370;
inline constexpr int IDC_DEFLECTION_FROM = 4373;
inline constexpr int IDC_DEFLECTION_REFERENCE_LABEL = 4186;
inline constexpr int IDC_DEFLECTION_REFERENCE = 4363;
inline constexpr int IDC_DEFLECTION_ANGLE_LABEL = 4190;
inline constexpr int IDC_DEFLECTION_ANGLE = 4366;
inline constexpr int IDC_DEFLECTION_DISTANCE_LABEL = 4179;
inline constexpr int IDC_DEFLECTION_DISTANCE = 4369;
inline constexpr int IDC_DEFLECTION_RESULT_LABEL = 4372;
// Far below its label, 4372. This has no effect on the keyboard: the Tab key follows the order of
// controls in the dialog template, not their ids.
inline constexpr int IDC_DEFLECTION_RESULT = 4112;
inline constexpr int IDS_DEFLECTION_ANGLE = 4058;
inline constexpr int IDS_DEFLECTION_ANGLE_NAME = 4493;
inline constexpr int IDS_STORE_DEFLECTION_ANGLE = 4497;
inline constexpr int IDS_COMPUTE_DEFLECTION_ANGLE = 4492;
inline constexpr int IDS_SAME_AS_RESULT = 4491;

// ---- coordinate differences

inline constexpr int IDB_DELTA_XY = 4093;
inline constexpr int IDD_DELTA_XY = 4116;
inline constexpr int IDC_DELTA_FROM_LABEL = 4143;
inline constexpr int IDC_DELTA_FROM = 4150;
inline constexpr int IDC_DELTA_X_LABEL = 4144;
// The X and Y ids are plain int like the rest. Mixing them up, or passing an IDS_ value where a
// control is meant, compiles without complaint and fails or hits the wrong item at run time.
inline constexpr int IDC_DELTA_X = 4356;
inline constexpr int IDC_DELTA_Y_LABEL = 4146;
inline constexpr int IDC_DELTA_Y = 4360;
inline constexpr int IDC_DELTA_RESULT_LABEL = 4268;
inline constexpr int IDC_DELTA_RESULT = 4271;
inline constexpr int IDS_DELTA_XY = 4044;
inline constexpr int IDS_STORE_DELTA_SEGMENT = 4476;
inline constexpr int IDS_STORE_DELTA_XY = 4498;
inline constexpr int IDS_COMPUTE_DELTA_XY = 4478;

// ---- two lines

inline constexpr int IDB_DIRECTION_INTERSECTION = 4191;
inline constexpr int IDD_DIRECTION_INTERSECTION = 4098;
// Code that handles either line can't add a constant to get from the first to the second. The
// distance is 2 for points, directions and offsets, but 3 for this label (4198 to 4201).
inline constexpr int IDC_LINES_FIRST_LABEL = 4198;
inline constexpr int IDC_LINES_FIRST = 4205;
inline constexpr int IDC_LINES_FIRST_DIRECTION_LABEL = 4138;
inline constexpr int IDC_LINES_FIRST_DIRECTION = 4384;
inline constexpr int IDC_LINES_FIRST_OFFSET_LABEL = 4117;
inline constexpr int IDC_LINES_FIRST_OFFSET = 4388;
inline constexpr int IDC_LINES_SECOND_LABEL = 4201;
inline constexpr int IDC_LINES_SECOND = 4207;
inline constexpr int IDC_LINES_SECOND_DIRECTION_LABEL = 4140;
inline constexpr int IDC_LINES_SECOND_DIRECTION = 4386;
inline constexpr int IDC_LINES_SECOND_OFFSET_LABEL = 4119;
inline constexpr int IDC_LINES_SECOND_OFFSET = 4390;
inline constexpr int IDC_LINES_RESULT_LABEL = 4203;
inline constexpr int IDC_LINES_RESULT = 4209;
// Numbered well away from the dialog's other controls, so a range built from their lowest and
// highest ids, 4117 and 4390, leaves it out.
inline constexpr int IDC_LINES_USE_OFFSET = 5137;
inline constexpr int IDS_DIRECTION_INTERSECTION = 4484;
inline constexpr int IDS_DIRECTION_INTERSECTION_NAME = 4513;
inline constexpr int IDS_STORE_DIRECTION_SEGMENTS = 4499;
inline constexpr int IDS_STORE_DIRECTION_INTERSECTION = 4482;
inline constexpr int IDS_COMPUTE_DIRECTION_INTERSECTION = 4483;
inline constexpr int IDS_PERSIST_DIRECTION_INTERSECTION = 4512;

// ---- a line and a circle

inline constexpr int IDB_DIRECTION_DISTANCE_INTERSECTION = 4124;
inline constexpr int IDD_DIRECTION_DISTANCE_INTERSECTION = 4100;
inline constexpr int IDC_LINECIRCLE_FIRST_LABEL = 4211;
inline constexpr int IDC_LINECIRCLE_FIRST = 4217;
inline constexpr int IDC_LINECIRCLE_DIRECTION_LABEL = 4222;
inline constexpr int IDC_LINECIRCLE_DIRECTION = 4380;
inline constexpr int IDC_LINECIRCLE_SECOND_LABEL = 4213;
inline constexpr int IDC_LINECIRCLE_SECOND = 4219;
inline constexpr int IDC_LINECIRCLE_DISTANCE_LABEL = 4225;
inline constexpr int IDC_LINECIRCLE_DISTANCE = 4382;
// A line can cut a circle twice, so points and sizes alone don't settle the result. The line y = 3
// and a radius of 5 around the origin meet at x = -4 and x = 4. Two straight lines that aren't
// parallel meet once, and their dialog has no such control.
inline constexpr int IDC_LINECIRCLE_SOLUTION_LABEL = 4239;
inline constexpr int IDC_LINECIRCLE_SOLUTION = 4230;
inline constexpr int IDC_LINECIRCLE_RESULT_LABEL = 4215;
inline constexpr int IDC_LINECIRCLE_RESULT = 4220;
inline constexpr int IDS_DIRECTION_DISTANCE_INTERSECTION = 4065;
inline constexpr int IDS_DIRECTION_DISTANCE_INTERSECTION_NAME = 4054;
inline constexpr int IDS_STORE_DISTANCE_SEGMENT = 4475;
inline constexpr int IDS_STORE_DIRECTION_DISTANCE_INTERSECTION = 4460;
inline constexpr int IDS_COMPUTE_DIRECTION_DISTANCE_INTERSECTION = 4458;
inline constexpr int IDS_PERSIST_DIRECTION_DISTANCE_INTERSECTION = 4504;
inline constexpr int IDS_SAME_POINTS = 4041;
inline constexpr int IDS_FIRST = 4173;
// IDS_FIRST plus 1 is 4174, which is the control IDC_DIRDIST_DIRECTION_LABEL, not this text.
// Choose between the two by name instead of adding an index.
inline constexpr int IDS_SECOND = 4176;

// ---- two circles

inline constexpr int IDB_DISTANCE_INTERSECTION = 4109;
inline constexpr int IDD_DISTANCE_INTERSECTION = 4095;
inline constexpr int IDC_CIRCLES_FIRST_LABEL = 4250;
inline constexpr int IDC_CIRCLES_FIRST = 4259;
inline constexpr int IDC_CIRCLES_FIRST_DISTANCE_LABEL = 4105;
inline constexpr int IDC_CIRCLES_FIRST_DISTANCE = 4377;
inline constexpr int IDC_CIRCLES_SECOND_LABEL = 4253;
inline constexpr int IDC_CIRCLES_SECOND = 4261;
inline constexpr int IDC_CIRCLES_SECOND_DISTANCE_LABEL = 4110;
inline constexpr int IDC_CIRCLES_SECOND_DISTANCE = 4379;
// Two circles also meet in up to two points. With radii of 5 around (0, 0) and (6, 0) these are
// (3, 4) and (3, -4); with centres 11 apart there are none, as 5 + 5 is less than 11.
inline constexpr int IDC_CIRCLES_SOLUTION_LABEL = 4269;
inline constexpr int IDC_CIRCLES_SOLUTION = 4265;
inline constexpr int IDC_CIRCLES_RESULT_LABEL = 4256;
inline constexpr int IDC_CIRCLES_RESULT = 4263;
inline constexpr int IDS_DISTANCE_INTERSECTION = 4516;
inline constexpr int IDS_STORE_DISTANCE_INTERSECTION = 4503;
inline constexpr int IDS_COMPUTE_DISTANCE_INTERSECTION = 4501;
inline constexpr int IDS_PERSIST_DISTANCE_INTERSECTION = 4515;

// ---- measurements on the map, in lists and in searches

inline constexpr int IDS_MEASUREMENTS = 4050;
inline constexpr int IDS_MEASUREMENT = 4053;
inline constexpr int IDS_LEGEND = 4297;

inline constexpr int IDB_RENDERER = 4130;
inline constexpr int IDD_RENDERER = 4030;
inline constexpr int IDD_RENDERER_LEGEND = 4031;
inline constexpr int IDC_CRITERIA = 4089;
inline constexpr int IDC_QUERY_BUILDER = 4184;
inline constexpr int IDC_SYMBOL = 4454;
inline constexpr int IDC_LENGTHS = 5000;
inline constexpr int IDC_LABEL = 4453;
inline constexpr int IDC_DESCRIPTION = 4455;
inline constexpr int IDC_SHOW_TEXTS = 4158;
// The text IDS_QUERY_BUILDER has the same number. GetDlgItem searches a window and LoadString the
// string table, so both can exist. This button's own wording is under another number, though, and
// loading a text by the control's id would bring up the wrong one instead of failing.
inline constexpr int IDC_TEXT_SETTINGS = 4647;
inline constexpr int IDS_RENDERER = 4047;
inline constexpr int IDS_RENDERER_DESCRIPTION = 4049;
inline constexpr int IDS_LEGEND_DESCRIPTION = 4099;
inline constexpr int IDS_QUERY_BUILDER = 4647;
inline constexpr int IDS_TEXT_SETTINGS = 4312;
inline constexpr int IDS_LENGTH_SETTINGS = 4650;

inline constexpr int IDD_LENGTH = 5204;
// The three ways of giving a length are numbered 5001 to 5003 without a gap. A Win32 call that
// takes a range of controls, such as CheckRadioButton, can cover them by the first and the last;
// the values follow at 5004 and 5005, outside that range.
inline constexpr int IDC_FULL_LENGTH = 5001;
inline constexpr int IDC_IN_PIXELS = 5002;
inline constexpr int IDC_IN_MAP_UNITS = 5003;
inline constexpr int IDC_PIXELS = 5004;
inline constexpr int IDC_MAP_UNITS = 5005;
inline constexpr int IDS_LENGTH = 4648;
inline constexpr int IDS_LENGTH_DESCRIPTION = 4649;

// The four column titles are 4108, 4111, 4114 and 4115, so a column's index can't be added to the
// first. Take them from a table in the order of the columns.
inline constexpr int IDS_COLUMN_TYPE = 4108;
inline constexpr int IDS_COLUMN_DIRECTION = 4111;
inline constexpr int IDS_COLUMN_DISTANCE = 4114;
inline constexpr int IDS_COLUMN_OFFSET = 4115;

inline constexpr int IDD_QUERY = 4141;
inline constexpr int IDS_SEARCH_CRITERIA = 4097;
inline constexpr int IDS_MEASUREMENTS_QUERY = 4107;
inline constexpr int IDB_MEASUREMENTS_QUERY = 4168;
inline constexpr int IDS_DIRECTION_INTERSECTION_QUERY = 4488;
inline constexpr int IDS_DIRECTION_DISTANCE_INTERSECTION_QUERY = 4519;
inline constexpr int IDS_DISTANCE_INTERSECTION_QUERY = 4521;
inline constexpr int IDS_CIRCULAR_CURVE_QUERY = 4522;
inline constexpr int IDS_FILLET_CURVE_QUERY = 4523;

// ---- sizes of arcs

inline constexpr int IDS_ARC_ABOVE_CHORD = 4801;
// For a radius of 10 the whole circle is about 62.83 long, which an arc has to stay below, and the
// longest chord is 20. A chord is shorter than its arc: a quarter of this circle is 15.71 long and
// its chord 14.14.
inline constexpr int IDS_ARC_BELOW_CIRCLE = 4802;
inline constexpr int IDS_CHORD_BELOW_ARC = 4803;
inline constexpr int IDS_CHORD_WITHIN_CIRCLE = 4804;
inline constexpr int IDS_RADIUS_ABOVE_ARC = 4805;
inline constexpr int IDS_RADIUS_ABOVE_CHORD = 4806;
inline constexpr int IDS_LEFT = 4807;
inline constexpr int IDS_RIGHT = 4808;

// ---- traverse

inline constexpr int IDB_TRAVERSE = 4188;
inline constexpr int IDD_TRAVERSE_GENERAL = 4330;
inline constexpr int IDC_TRAVERSE_NAME_LABEL = 4350;
inline constexpr int IDC_TRAVERSE_NAME = 4329;
inline constexpr int IDC_TRAVERSE_DATE = 4333;
inline constexpr int IDC_TRAVERSE_COMMENT_LABEL = 4358;
inline constexpr int IDC_TRAVERSE_COMMENT = 4336;
inline constexpr int IDC_TRAVERSE_FORMAT = 4361;
inline constexpr int IDC_TRAVERSE_BEARING = 4339;
inline constexpr int IDC_TRAVERSE_ANGLE_RIGHT = 4341;
// The four ids from here on, 4648 to 4651, are also texts: IDS_LENGTH, IDS_LENGTH_DESCRIPTION,
// IDS_LENGTH_SETTINGS and IDS_SURVEY_EDITOR. Give them to window calls, since LoadString would
// find an unrelated text.
inline constexpr int IDC_TRAVERSE_CLOSURE_LABEL = 4649;
inline constexpr int IDC_TRAVERSE_CLOSURE = 4648;
inline constexpr int IDC_TRAVERSE_ERROR_LABEL = 4650;
inline constexpr int IDC_TRAVERSE_ERROR = 4651;

inline constexpr int IDD_TRAVERSE_PARAMETERS = 4338;
inline constexpr int IDC_TRAVERSE_START_LABEL = 4418;
inline constexpr int IDC_TRAVERSE_START = 4378;
inline constexpr int IDC_TRAVERSE_END_LABEL = 4374;
inline constexpr int IDC_TRAVERSE_END = 4218;
inline constexpr int IDC_TRAVERSE_BACK_LABEL = 4381;
inline constexpr int IDC_TRAVERSE_BACK = 4383;
inline constexpr int IDC_TRAVERSE_BACK_DIR_LABEL = 4385;
// The lowest positive number in the list. IDC_TRAVERSE_FORE_DIR and the two closure parts follow
// at 4001 to 4003, far from their neighbours in this dialog.
inline constexpr int IDC_TRAVERSE_BACK_DIR = 4000;
inline constexpr int IDC_TRAVERSE_FORE_LABEL = 4387;
inline constexpr int IDC_TRAVERSE_FORE = 4389;
inline constexpr int IDC_TRAVERSE_FORE_DIR_LABEL = 4391;
inline constexpr int IDC_TRAVERSE_FORE_DIR = 4001;
inline constexpr int IDC_TRAVERSE_LEGS = 4416;
inline constexpr int IDC_TRAVERSE_KIND = 4395;
inline constexpr int IDC_TRAVERSE_CLOSURE_EAST = 4002;
inline constexpr int IDC_TRAVERSE_CLOSURE_NORTH = 4003;
inline constexpr int IDC_TRAVERSE_CLOSURE_DIRECTION = 4443;
inline constexpr int IDC_TRAVERSE_CLOSURE_DISTANCE = 4445;
inline constexpr int IDC_TRAVERSE_LENGTH = 4444;
inline constexpr int IDC_TRAVERSE_RATIO = 4446;

inline constexpr int IDD_TRAVERSE_ADJUSTMENT = 4334;
inline constexpr int IDC_TRAVERSE_METHOD_LABEL = 4411;
inline constexpr int IDC_TRAVERSE_METHOD = 4403;
inline constexpr int IDC_TRAVERSE_AREA = 4440;
inline constexpr int IDC_TRAVERSE_RESULTS = 4332;

inline constexpr int IDS_ADVANCED_COMPUTATIONS = 4820;
inline constexpr int IDS_TRAVERSE = 4289;
// The tab titles are numbered in sequence from 4822, but the dialogs are not: general is 4330,
// parameters 4338 and adjustment 4334. Pair titles and dialogs by name.
inline constexpr int IDS_TAB_GENERAL = 4822;
inline constexpr int IDS_TAB_PARAMETERS = 4823;
inline constexpr int IDS_TAB_ADJUSTMENT = 4824;
inline constexpr int IDS_TAB_REPORT = 4825;
inline constexpr int IDS_NO_REPORT = 4826;
inline constexpr int IDS_INFORMATION = 4827;
inline constexpr int IDS_TRAVERSE_EXISTS = 4828;
inline constexpr int IDS_FORMAT_BEARING = 4829;
inline constexpr int IDS_FORMAT_ANGLE_RIGHT = 4830;
inline constexpr int IDS_TRAVERSE_CLOSED = 4831;
inline constexpr int IDS_TRAVERSE_OPEN = 4832;

// Steps
inline constexpr int IDS_MODIFY_TRAVERSE = 4840;
inline constexpr int IDS_START_CHANGED = 4841;
inline constexpr int IDS_END_CHANGED = 4842;
inline constexpr int IDS_BACK_CHANGED = 4843;
inline constexpr int IDS_BACK_DIR_CHANGED = 4844;
inline constexpr int IDS_FORE_CHANGED = 4845;
inline constexpr int IDS_FORE_DIR_CHANGED = 4846;
inline constexpr int IDS_STORE_MEASUREMENT = 4847;
inline constexpr int IDS_METHOD_CHANGED = 4848;
inline constexpr int IDS_REMOVE_MEASUREMENT = 4849;
inline constexpr int IDM_LEGS = 4137;
// A menu command arrives as WM_COMMAND with its number in the low word, as a control's
// notification does, and a button click has the same high word, 0. This number therefore has to
// differ from the control ids of the window that receives the command.
inline constexpr int IDM_LEG_REMOVE = 4616;

// Legs
inline constexpr int IDS_LEG_TYPE = 4850;
// The leg texts fill 4850 to 4869 without a gap, and the next number in use is 4880. Further ones
// fit in between without moving a text that is already stored.
inline constexpr int IDS_LEG_TARGET = 4851;
inline constexpr int IDS_LEG_DIRECTION = 4852;
inline constexpr int IDS_LEG_ANGLE = 4853;
inline constexpr int IDS_COLUMN_VALUE = 4854;
inline constexpr int IDS_LEG_SIZE1 = 4855;
inline constexpr int IDS_LEG_SIZE2 = 4856;
inline constexpr int IDS_LEG_SIDE = 4857;
inline constexpr int IDS_LEG = 4858;
inline constexpr int IDS_SIDESHOT = 4859;
inline constexpr int IDS_LEG_STRAIGHT = 4860;
inline constexpr int IDS_LEG_TANGENT = 4861;
inline constexpr int IDS_LEG_CENTRE = 4862;
inline constexpr int IDS_LEG_CHORD = 4863;
inline constexpr int IDS_SIZE_DISTANCE = 4864;
inline constexpr int IDS_SIZE_ARC = 4865;
inline constexpr int IDS_SIZE_RADIUS = 4866;
inline constexpr int IDS_SIZE_DELTA = 4867;
inline constexpr int IDS_SIZE_HALF = 4868;
inline constexpr int IDS_SIZE_CHORD = 4869;

// Adjustment
inline constexpr int IDS_METHOD_NONE = 4880;
// The methods run from 4880 to 4883. Where an index is added to the first, 2 gives 4882, transit,
// so a changed order would show wrong names without a build error.
inline constexpr int IDS_METHOD_CRANDALL = 4881;
inline constexpr int IDS_METHOD_TRANSIT = 4882;
inline constexpr int IDS_METHOD_COMPASS = 4883;
inline constexpr int IDS_RESULT_POINT = 4884;
inline constexpr int IDS_ADJUSTED_BEARING = 4885;
inline constexpr int IDS_ADJUSTED_DISTANCE = 4886;
inline constexpr int IDS_BEARING_RESIDUAL = 4887;
inline constexpr int IDS_DISTANCE_RESIDUAL = 4888;
inline constexpr int IDS_UNKNOWN_POINT = 4889;
// 4890 has no name in this list, so the run of adjustment texts ends at 4889 and this one stands
// alone.
inline constexpr int IDS_HELD_ON_MAP = 4891;

// ---- stations along a line

inline constexpr int IDB_STATIONING = 4151;
// The icons 4575 to 4577 have the same order as the texts IDS_STRAIGHT_WAY to IDS_POLYLINE_WAY,
// 4913 to 4915: straight, arc, polyline. Keep both in step, so that a way's picture and text
// agree.
inline constexpr int IDI_STRAIGHT_WAY = 4575;
inline constexpr int IDI_ARC_WAY = 4576;
inline constexpr int IDI_POLYLINE_WAY = 4577;
inline constexpr int IDD_STATIONING = 4345;
inline constexpr int IDC_STATIONS_FROM_LABEL = 4586;
inline constexpr int IDC_STATIONS_FROM = 4588;
inline constexpr int IDC_STATIONS_TO_LABEL = 4587;
inline constexpr int IDC_STATIONS_TO = 4589;
inline constexpr int IDC_STATIONS_LENGTH = 4591;
inline constexpr int IDC_STATIONS_WAY_ICON = 4605;
inline constexpr int IDC_STATIONS_WAY = 4604;
inline constexpr int IDC_STATIONS_TYPE_LABEL = 4602;
inline constexpr int IDC_STATIONS_TYPE = 4592;
inline constexpr int IDC_STATIONS_GROUP = 4608;
inline constexpr int IDC_STATIONS_COUNT_LABEL = 4607;
inline constexpr int IDC_STATIONS_COUNT = 4606;
inline constexpr int IDC_STATIONS_PLACE_LABEL = 4593;
inline constexpr int IDC_STATIONS_PLACE = 4594;
inline constexpr int IDC_STATIONS_DISTANCE = 4595;
inline constexpr int IDC_STATIONS_LIST = 4596;
inline constexpr int IDC_STATIONS_ERROR_LABEL = 4598;
inline constexpr int IDC_STATIONS_ERROR = 4600;
inline constexpr int IDC_STATIONS_PROPORTION = 4601;
inline constexpr int IDC_STATIONS_REMAINDER_LABEL = 4597;
inline constexpr int IDC_STATIONS_REMAINDER = 4599;

inline constexpr int IDM_STATIONS = 4134;
// The commands have 4581 to 4585 and 4612, while the stationing dialog's controls lie between 4586
// and 4608. A handler can thus switch on the low word of WM_COMMAND without asking whether a menu
// or a control sent it.
inline constexpr int IDM_STATION_FLASH = 4581;
inline constexpr int IDM_STATION_PAN = 4582;
inline constexpr int IDM_STATION_APPEND = 4584;
inline constexpr int IDM_STATION_INSERT = 4585;
inline constexpr int IDM_STATION_REMOVE = 4612;
inline constexpr int IDM_STATION_COOL_FLASH = 4583;

inline constexpr int IDS_STATION_AND_OFFSET = 4524;
inline constexpr int IDS_STATION_AND_OFFSET_TOOL = 4901;
inline constexpr int IDS_TAB_TOOL = 4902;
inline constexpr int IDS_SPACED_EVENLY = 4903;
inline constexpr int IDS_FIXED_DISTANCES = 4904;
inline constexpr int IDS_VARIABLE_DISTANCES = 4905;
// Headings follow the types in the same order, three numbers on: 4904 for fixed distances has its
// heading at 4907.
inline constexpr int IDS_SPACED_EVENLY_HEAD = 4906;
inline constexpr int IDS_FIXED_DISTANCES_HEAD = 4907;
inline constexpr int IDS_VARIABLE_DISTANCES_HEAD = 4908;
inline constexpr int IDS_SEGMENT_DISTANCE = 4909;
inline constexpr int IDS_SEGMENT_ANGLE = 4910;
inline constexpr int IDS_SEGMENT_CHORD = 4911;
inline constexpr int IDS_SEGMENT_TANGENT = 4912;
inline constexpr int IDS_STRAIGHT_WAY = 4913;
inline constexpr int IDS_ARC_WAY = 4914;
inline constexpr int IDS_POLYLINE_WAY = 4915;
inline constexpr int IDS_COLUMN_SEGMENT = 4916;
inline constexpr int IDS_COLUMN_FITTED = 4917;
inline constexpr int IDS_COLUMN_ALONG = 4918;
// 4919 is left out, so the fourth title isn't the first plus 3: 4916 + 3 gives a number without a
// name here.
inline constexpr int IDS_COLUMN_STATION = 4920;
inline constexpr int IDS_MANY_SEGMENTS_CAPTION = 4921;
// Grouped with its subject, not by number: the caption 4921 and the text 4922 are neighbours,
// while this one lies behind the fillet texts.
inline constexpr int IDS_TOO_MANY_SEGMENTS = 4967;
inline constexpr int IDS_MANY_SEGMENTS = 4922;
inline constexpr int IDS_STORE_TO_POINT = 4923;
inline constexpr int IDS_STORE_TYPE = 4924;
inline constexpr int IDS_STORE_SEGMENT_COUNT = 4925;
inline constexpr int IDS_STORE_SEGMENT_TYPE = 4926;
inline constexpr int IDS_STORE_SEGMENT_VALUE = 4927;
inline constexpr int IDS_STORE_PROPORTION = 4928;
inline constexpr int IDS_REMOVE_SEGMENT = 4929;

// ---- circular curve

inline constexpr int IDB_CIRCULAR_CURVE = 4183;
inline constexpr int IDD_CIRCULAR_CURVE = 4180;
inline constexpr int IDC_CURVE_FROM_LABEL = 4397;
inline constexpr int IDC_CURVE_FROM = 4396;
inline constexpr int IDC_CURVE_REFERENCE_LABEL = 4400;
inline constexpr int IDC_CURVE_REFERENCE = 4401;
inline constexpr int IDC_CURVE_DIRECTION_LABEL = 4404;
inline constexpr int IDC_CURVE_DIRECTION = 4392;
// The two sizes have like controls at unlike distances: 2 for this label and its choice, 7 for the
// value's label and 4 for the value (4353 to 4357).
inline constexpr int IDC_CURVE_FIRST_LABEL = 4407;
inline constexpr int IDC_CURVE_FIRST = 4408;
inline constexpr int IDC_CURVE_FIRST_VALUE_LABEL = 4405;
inline constexpr int IDC_CURVE_FIRST_VALUE = 4353;
inline constexpr int IDC_CURVE_SECOND_LABEL = 4409;
inline constexpr int IDC_CURVE_SECOND = 4410;
inline constexpr int IDC_CURVE_SECOND_VALUE_LABEL = 4412;
inline constexpr int IDC_CURVE_SECOND_VALUE = 4357;
// Two sizes can leave a choice. A chord of 10 on a radius of 10 spans 60 degrees one way round the
// circle and 300 degrees the other.
inline constexpr int IDC_CURVE_SOLUTION_LABEL = 4417;
inline constexpr int IDC_CURVE_SOLUTION = 4394;
inline constexpr int IDC_CURVE_RESULT_LABEL = 4413;
inline constexpr int IDC_CURVE_RESULT = 4415;
inline constexpr int IDC_CURVE_WITH_CENTRE = 4419;
inline constexpr int IDC_CURVE_CENTRE_LABEL = 4421;
inline constexpr int IDC_CURVE_CENTRE = 4424;

inline constexpr int IDS_CURVES = 4940;
inline constexpr int IDS_CIRCULAR_CURVE = 4941;
inline constexpr int IDS_STORE_CIRCULAR_CURVE = 4942;
inline constexpr int IDS_COMPUTE_CIRCULAR_CURVE = 4943;
// The reference decides what a direction means. Where an arc starts, the radius is at 90 degrees
// to the tangent, and the chord turns off the tangent by half the delta, 30 degrees for a delta of
// 60.
inline constexpr int IDS_REFERENCE_CHORD = 4944;
inline constexpr int IDS_REFERENCE_RADIAL = 4945;
inline constexpr int IDS_REFERENCE_TANGENT = 4946;
// A radius of 100 and a delta of 90 degrees give an arc of 157.08 and a chord of 141.42. Delta and
// half delta are one size in two forms, so this pair alone can't determine an arc.
inline constexpr int IDS_ARC_LENGTH = 4947;
inline constexpr int IDS_CHORD = 4948;
inline constexpr int IDS_DELTA = 4949;
inline constexpr int IDS_HALF_DELTA = 4950;
inline constexpr int IDS_RADIUS = 4951;
inline constexpr int IDS_STORE_REFERENCE = 4952;
inline constexpr int IDS_STORE_VALUE = 4953;
inline constexpr int IDS_STORE_OPTION = 4954;

// ---- fillet

inline constexpr int IDB_FILLET_CURVE = 4133;
inline constexpr int IDD_FILLET_CURVE = 4136;
inline constexpr int IDC_FILLET_FIRST_LABEL = 4242;
inline constexpr int IDC_FILLET_FIRST = 4254;
inline constexpr int IDC_FILLET_FIRST_DIRECTION_LABEL = 4240;
inline constexpr int IDC_FILLET_FIRST_DIRECTION = 4428;
inline constexpr int IDC_FILLET_SECOND_LABEL = 4244;
// The second point's id is 3 below the first one's (4254), while the second direction is 1 above
// the first (4428 and 4429). Even the sign of the distance varies, so name both sides.
inline constexpr int IDC_FILLET_SECOND = 4251;
inline constexpr int IDC_FILLET_SECOND_DIRECTION_LABEL = 4257;
inline constexpr int IDC_FILLET_SECOND_DIRECTION = 4429;
inline constexpr int IDC_FILLET_RADIUS_LABEL = 4266;
inline constexpr int IDC_FILLET_RADIUS = 4426;
inline constexpr int IDC_FILLET_FIRST_TANGENT_LABEL = 4246;
inline constexpr int IDC_FILLET_FIRST_TANGENT = 4248;
inline constexpr int IDC_FILLET_SECOND_TANGENT_LABEL = 4273;
inline constexpr int IDC_FILLET_SECOND_TANGENT = 4270;
inline constexpr int IDC_FILLET_WITH_CENTRE = 4430;
inline constexpr int IDC_FILLET_CENTRE_LABEL = 4277;
inline constexpr int IDC_FILLET_CENTRE = 4275;

inline constexpr int IDS_FILLET_CURVE = 4957;
inline constexpr int IDS_STORE_FILLET_CURVE = 4958;
inline constexpr int IDS_COMPUTE_FILLET_CURVE = 4959;
inline constexpr int IDS_STORE_RADIUS = 4960;
inline constexpr int IDS_STORE_TANGENT = 4961;
inline constexpr int IDS_TANGENT_CHANGED = 4962;
inline constexpr int IDS_CENTRE_CHANGED = 4963;
inline constexpr int IDS_PERSIST_TANGENT = 4964;
// The number before this one, 4965, is IDS_NO_NEW_POINTS and belongs to the texts of all tools.
inline constexpr int IDS_PERSIST_CENTRE = 4966;
inline constexpr int IDS_WAY_MISSES_POINT = 4969;
inline constexpr int IDS_STATIONS_BEYOND_END = 4970;
inline constexpr int IDS_WAY_LOST_POINT = 4971;
// The highest number of a text. 4973 to 4999 have no names here, and from 5000 on come the
// controls for lengths.
inline constexpr int IDS_SIGHT_MOVED = 4972;

}  // namespace linecraft
