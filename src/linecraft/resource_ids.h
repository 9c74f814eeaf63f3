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

}  // namespace linecraft
