/*
 * Gives names to the numbers under which the module's texts, its dialog and the dialog's controls
 * are found. The prefix tells the kind: IDS_ for strings, IDD_ for the dialog, IDC_ for controls.
 * Each number has to match the module's resources; the compiler cannot check that, so a mismatch
 * shows only at run time, as a wrong or absent text or control. No number occurs twice in the
 * list.
 */
#pragma once

namespace stationwork {

// As constant expressions these names can stand in constexpr tables such as kControls of the
// settings page.
inline constexpr int IDS_MODEL = 6004;
inline constexpr int IDS_MODEL_DESCRIPTION = 6005;
inline constexpr int IDS_SETUP = 6006;
inline constexpr int IDS_MEASUREMENT = 6007;
// A gap such as 6008 does not show that the number is free; look in the resources before giving it
// to a new name.
inline constexpr int IDS_TACHEOMETRY = 6009;
// The settings page passes this as its title, and again with the message that refuses an input.
inline constexpr int IDS_SETTINGS = 6014;
inline constexpr int IDS_SETTINGS_HELP = 6015;
inline constexpr int IDS_SETTINGS_DESCRIPTION = 6016;
// The dialog that holds the controls with the IDC_ numbers at the end of this list.
inline constexpr int IDD_SETTINGS = 6018;
inline constexpr int IDS_ROLE_ORIENTATION = 6020;
inline constexpr int IDS_ROLE_SIDESHOT = 6022;
inline constexpr int IDS_ROLE_STATION = 6024;
inline constexpr int IDS_ROLE_SETUP_POINT = 6025;
inline constexpr int IDS_ROLE_MEASUREMENT = 6026;
inline constexpr int IDS_ROLE_ORIGIN = 6033;
inline constexpr int IDS_ROLE_DESTINATION = 6034;
inline constexpr int IDS_YES = 6036;
inline constexpr int IDS_NO = 6037;
inline constexpr int IDS_YES_NO_DOMAIN = 6038;
inline constexpr int IDS_TRAVERSE = 6039;
inline constexpr int IDS_NADIR = 6040;
inline constexpr int IDS_ZENITH = 6041;
inline constexpr int IDS_HORIZON = 6042;
inline constexpr int IDS_VERTICAL_DOMAIN = 6043;
inline constexpr int IDS_CLOCKWISE = 6044;
inline constexpr int IDS_COUNTER_CLOCKWISE = 6045;
inline constexpr int IDS_HORIZONTAL_DOMAIN = 6046;
inline constexpr int IDS_TRAVERSE_DOMAIN = 6047;
inline constexpr int IDS_MISCLOSURE_ONLY = 6049;
// Crandall, compass and transit are the common rules for distributing the misclosure of a
// traverse.
inline constexpr int IDS_CRANDALL = 6051;
inline constexpr int IDS_COMPASS = 6052;
inline constexpr int IDS_TRANSIT = 6053;
inline constexpr int IDS_ADJUSTMENT = 6055;
inline constexpr int IDS_FREE_STATION = 6056;
inline constexpr int IDS_RESECTION = 6057;
inline constexpr int IDS_ROLE_FIXED_HEIGHT = 6058;
inline constexpr int IDS_ROLE_FIXED_POSITION = 6059;
inline constexpr int IDS_ROLE_FIXED = 6060;
inline constexpr int IDS_ROLE_NEW = 6061;
inline constexpr int IDS_ROLE_NETWORK = 6062;
inline constexpr int IDS_ADJUSTMENT_DOMAIN = 6063;
inline constexpr int IDS_FREE_NETWORK = 6064;
inline constexpr int IDS_CONSTRAINED = 6065;
inline constexpr int IDS_WEIGHTED = 6066;

// Why a computation is incorrect.
inline constexpr int IDS_OUT_OF_LIMITS = 6069;
inline constexpr int IDS_COMPUTATION = 6071;
inline constexpr int IDS_DEVIATION_ORIENTATION = 6073;
inline constexpr int IDS_DEVIATION_POSITION = 6075;
inline constexpr int IDS_DEVIATION_ELEVATION = 6077;
inline constexpr int IDS_LATERAL_MISCLOSURE = 6079;
inline constexpr int IDS_LENGTHWISE_MISCLOSURE = 6081;
inline constexpr int IDS_ANGULAR_MISCLOSURE = 6083;
inline constexpr int IDS_MEASUREMENT_TO = 6085;
inline constexpr int IDS_W_TEST = 6087;
inline constexpr int IDS_GLOBAL_TEST = 6091;
inline constexpr int IDS_SUSPICIOUS_POINTS = 6092;
inline constexpr int IDS_SUSPICIOUS_MEASUREMENTS = 6093;
inline constexpr int IDS_NO_SETUP = 6110;
inline constexpr int IDS_NO_ORDER = 6111;
// The settings page shows this one too, when an accuracy cannot be read or is below zero.
inline constexpr int IDS_BAD_ACCURACY = 6112;
inline constexpr int IDS_CHOOSE_KNOWN = 6113;
inline constexpr int IDS_NO_INSTRUMENT_HEIGHT = 6114;
inline constexpr int IDS_NO_ROD_HEIGHT = 6115;
inline constexpr int IDS_KNOWN_ELSEWHERE = 6116;
inline constexpr int IDS_NAME_REFERENCES = 6117;
inline constexpr int IDS_TARGET_ELSEWHERE = 6118;
inline constexpr int IDS_READINGS_ARE_AZIMUTHS = 6119;
inline constexpr int IDS_KNOWN_POINT_MOVED = 6120;
inline constexpr int IDS_COMPUTED_POINT_MOVED = 6121;
inline constexpr int IDS_TRAVERSE_END_MOVED = 6122;
inline constexpr int IDS_HEIGHTS_CONTRADICT = 6123;
inline constexpr int IDS_DISTANCES_CONTRADICT = 6124;
inline constexpr int IDS_HEIGHT_MISCLOSURE = 6125;
inline constexpr int IDS_AIMS_APART = 6126;
inline constexpr int IDS_NO_COORDINATE = 6127;
inline constexpr int IDS_DIRECTIONS_CONTRADICT = 6128;
inline constexpr int IDS_FACES_CONTRADICT = 6129;
inline constexpr int IDS_POSITION_MISCLOSURE = 6130;
inline constexpr int IDS_DIRECTION_MISCLOSURE = 6131;
inline constexpr int IDS_FITS_WORST = 6132;

// On the page.
inline constexpr int IDC_HORIZONTAL = 6095;
inline constexpr int IDC_VERTICAL = 6096;
inline constexpr int IDC_DISTANCE = 6097;
inline constexpr int IDC_SETUP_CENTRING = 6099;
inline constexpr int IDC_INSTRUMENT_HEIGHT = 6101;
inline constexpr int IDC_TARGET_CENTRING = 6103;
inline constexpr int IDC_ROD_HEIGHT = 6105;
// The only control here without a unit field. The other seven are listed in kControls; another one
// of that sort needs an entry there, a larger fields_ and Values, and a visit in ForEachField at
// the same position.
inline constexpr int IDC_DISTANCE_PPM = 6106;

}  // namespace stationwork
