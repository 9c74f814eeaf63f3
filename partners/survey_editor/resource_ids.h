#pragma once

namespace survey_editor {

// Kinds of values.
inline constexpr int IDS_LENGTH = 101;
inline constexpr int IDS_ANGLE = 102;
inline constexpr int IDS_DIRECTION = 103;
inline constexpr int IDS_TEMPERATURE = 104;
inline constexpr int IDS_PRESSURE = 105;
inline constexpr int IDS_GEOGRAPHIC = 106;
inline constexpr int IDS_PLANE = 107;
inline constexpr int IDS_HEIGHT = 108;

// Ways of writing them.
inline constexpr int IDS_METRES = 121;
inline constexpr int IDS_FEET = 122;
inline constexpr int IDS_SURVEY_FEET = 123;
inline constexpr int IDS_SEXAGESIMAL = 124;
inline constexpr int IDS_GON = 125;
inline constexpr int IDS_DEGREES = 126;
inline constexpr int IDS_CELSIUS = 127;
inline constexpr int IDS_FAHRENHEIT = 128;
inline constexpr int IDS_HECTOPASCAL = 129;
inline constexpr int IDS_MERCURY = 130;

}  // namespace survey_editor
