/*
 * Numbers by which the code finds its strings, bitmaps, dialogs and dialog controls, so each must
 * match the number in the module's resources.
 */
#pragma once

namespace inputkit {

inline constexpr int IDS_CLASS_NAME = 5503;
inline constexpr int IDS_NUMERIC = 5505;
inline constexpr int IDS_TEXT = 5506;
inline constexpr int IDS_NEW_OBJECT = 5509;
inline constexpr int IDS_EXISTING_OBJECT = 5510;
inline constexpr int IDS_SYNTAX_ERROR = 5511;
inline constexpr int IDS_NO_CLASSES = 5512;
inline constexpr int IDS_VALID_VALUES = 5515;
inline constexpr int IDS_TYPE = 5516;
inline constexpr int IDS_UNREADABLE = 5535;
inline constexpr int IDS_OUT_OF_RANGE = 5536;
inline constexpr int IDS_UNREADABLE_ANGLE = 5537;

inline constexpr int IDB_TREE = 5517;
// SurveyTree loads this strip as its state images, where the marked and unmarked pictures are
// picked by position, so their order matters.
inline constexpr int IDB_CHECK_STATES = 5528;
inline constexpr int IDB_IDENT_STATES = 5534;  // new, existing, wrong

inline constexpr int IDB_BROWSE = 5530;
inline constexpr int IDC_LOCKED = 5533;

inline constexpr int IDD_BROWSE = 5532;
inline constexpr int IDC_PROPERTIES = 5525;
inline constexpr int IDC_OBJECTS = 5526;

}  // namespace inputkit
