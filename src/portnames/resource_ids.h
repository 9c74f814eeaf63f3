/*
 * Numbers by which os::Text finds the strings of the converter names, five for each of the six
 * converters; they must agree with the string resources of the module.
 */
#pragma once

// Strings: name and description of the converter; name, description and file filter of its format.
constexpr int IDS_ASCII_CONVERTER = 3007;
constexpr int IDS_ASCII_CONVERTER_DESCRIPTION = 3009;
// The ASCII format has lower numbers than its converter, so its strings can't be found by counting
// on from the first one.
constexpr int IDS_ASCII_FORMAT = 3001;
constexpr int IDS_ASCII_FORMAT_DESCRIPTION = 3003;
constexpr int IDS_ASCII_FILES = 3005;
constexpr int IDS_GEODIMETER_CONVERTER = 3011;
constexpr int IDS_GEODIMETER_CONVERTER_DESCRIPTION = 3013;
constexpr int IDS_GEODIMETER_FORMAT = 3014;
constexpr int IDS_GEODIMETER_FORMAT_DESCRIPTION = 3015;
constexpr int IDS_GEODIMETER_FILES = 3016;
// From here on the five strings of a converter have consecutive numbers, here 3017 to 3021; the
// group before skips 3012.
constexpr int IDS_JEX_CONVERTER = 3017;
constexpr int IDS_JEX_CONVERTER_DESCRIPTION = 3018;
constexpr int IDS_JEX_FORMAT = 3019;
constexpr int IDS_JEX_FORMAT_DESCRIPTION = 3020;
constexpr int IDS_JEX_FILES = 3021;
constexpr int IDS_SDR_CONVERTER = 3022;
constexpr int IDS_SDR_CONVERTER_DESCRIPTION = 3023;
constexpr int IDS_SDR_FORMAT = 3024;
constexpr int IDS_SDR_FORMAT_DESCRIPTION = 3025;
constexpr int IDS_SDR_FILES = 3026;
constexpr int IDS_TDS_COORD_CONVERTER = 3027;
constexpr int IDS_TDS_COORD_CONVERTER_DESCRIPTION = 3028;
constexpr int IDS_TDS_COORD_FORMAT = 3029;
constexpr int IDS_TDS_COORD_FORMAT_DESCRIPTION = 3030;
constexpr int IDS_TDS_COORD_FILES = 3031;
constexpr int IDS_TDS_RAW_CONVERTER = 3032;
constexpr int IDS_TDS_RAW_CONVERTER_DESCRIPTION = 3033;
constexpr int IDS_TDS_RAW_FORMAT = 3034;
constexpr int IDS_TDS_RAW_FORMAT_DESCRIPTION = 3035;
constexpr int IDS_TDS_RAW_FILES = 3036;
