/*
 * Numbers the name texts of predefined quantities and units: the tables in predefined_units.cpp
 * store these IDs, and os::Text turns them into names when an object is made.
 */
#pragma once

namespace unitbase {

// Names of the base units.
inline constexpr int IDS_BASE_METER = 120;
inline constexpr int IDS_BASE_RADIAN = 122;
inline constexpr int IDS_BASE_MILLIBAR = 124;
inline constexpr int IDS_BASE_CELSIUS = 126;

// Names of the units themselves. Their IDs are separate from those above, so the meter as a
// quantity's base and the meter as a unit can have different texts.
inline constexpr int IDS_MILLIMETER = 514;
inline constexpr int IDS_CENTIMETER = 517;
inline constexpr int IDS_METER = 520;
inline constexpr int IDS_KILOMETER = 523;
inline constexpr int IDS_INCH = 526;
inline constexpr int IDS_FOOT = 529;
inline constexpr int IDS_YARD = 532;
inline constexpr int IDS_MILE = 535;
inline constexpr int IDS_NAUTICAL_MILE = 538;
inline constexpr int IDS_RADIANS = 541;
inline constexpr int IDS_DEGREE = 544;
inline constexpr int IDS_GON = 547;
inline constexpr int IDS_CENTIGRADE = 550;
inline constexpr int IDS_FAHRENHEIT = 553;
inline constexpr int IDS_HECTOPASCAL = 556;
inline constexpr int IDS_PASCAL = 559;
inline constexpr int IDS_MILLIBAR = 562;
inline constexpr int IDS_BAR = 565;
inline constexpr int IDS_MM_OF_MERCURY = 568;
inline constexpr int IDS_US_SURVEY_FOOT = 569;
inline constexpr int IDS_ROD = 571;
inline constexpr int IDS_CHAIN = 572;
inline constexpr int IDS_LINK = 573;

}  // namespace unitbase
