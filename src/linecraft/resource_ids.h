#pragma once

namespace linecraft {

inline constexpr int IDC_STATIC = -1;

// ---- the package in the survey editor

inline constexpr int IDD_SETTINGS = 4091;
inline constexpr int IDS_SETTINGS = 4027;
inline constexpr int IDS_SETTINGS_HELP = 4028;
inline constexpr int IDS_SETTINGS_DESCRIPTION = 4029;

// ---- all tools

inline constexpr int IDS_HELP_FILE = 4043;
inline constexpr int IDS_BASIC_COMPUTATIONS = 4221;
inline constexpr int IDS_INTERSECTIONS = 4223;
inline constexpr int IDS_OTHER_DATASET = 4283;
inline constexpr int IDS_ERROR_IN = 4642;
inline constexpr int IDS_UNEXPECTED = 4643;
inline constexpr int IDS_RELOAD = 4644;
inline constexpr int IDS_WARNING = 4645;
inline constexpr int IDS_TOOL = 4646;
inline constexpr int IDS_CREATE_COORDINATE = 4474;
inline constexpr int IDS_RESULT_POINT_CHANGED = 4464;
inline constexpr int IDS_PERSIST_FAILED = 4473;
inline constexpr int IDS_USED_POINT_CAPTION = 4485;
inline constexpr int IDS_USED_POINT = 4486;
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
inline constexpr int IDS_STORE_ANGLE = 4562;

// ---- direction and distance

inline constexpr int IDB_DIRECTION_DISTANCE = 4096;
inline constexpr int IDD_DIRECTION_DISTANCE = 4121;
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
inline constexpr int IDS_COMPUTE_DIRECTION_DISTANCE = 4461;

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
inline constexpr int IDC_TEXT_SETTINGS = 4647;
inline constexpr int IDS_RENDERER = 4047;
inline constexpr int IDS_RENDERER_DESCRIPTION = 4049;
inline constexpr int IDS_LEGEND_DESCRIPTION = 4099;
inline constexpr int IDS_QUERY_BUILDER = 4647;
inline constexpr int IDS_TEXT_SETTINGS = 4312;
inline constexpr int IDS_LENGTH_SETTINGS = 4650;

inline constexpr int IDD_LENGTH = 5204;
inline constexpr int IDC_FULL_LENGTH = 5001;
inline constexpr int IDC_IN_PIXELS = 5002;
inline constexpr int IDC_IN_MAP_UNITS = 5003;
inline constexpr int IDC_PIXELS = 5004;
inline constexpr int IDC_MAP_UNITS = 5005;
inline constexpr int IDS_LENGTH = 4648;
inline constexpr int IDS_LENGTH_DESCRIPTION = 4649;

inline constexpr int IDS_COLUMN_TYPE = 4108;
inline constexpr int IDS_COLUMN_DIRECTION = 4111;
inline constexpr int IDS_COLUMN_DISTANCE = 4114;
inline constexpr int IDS_COLUMN_OFFSET = 4115;

inline constexpr int IDD_QUERY = 4141;
inline constexpr int IDS_SEARCH_CRITERIA = 4097;
inline constexpr int IDS_MEASUREMENTS_QUERY = 4107;
inline constexpr int IDB_MEASUREMENTS_QUERY = 4168;

}  // namespace linecraft
