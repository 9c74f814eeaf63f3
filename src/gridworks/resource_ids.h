/*
 * Numbers of the strings, cursors and bitmaps among the resources, such as the border cursors that
 * Sizer::ShowPointer loads; the resource script must agree.
 */
#pragma once

namespace gridworks {

inline constexpr int IDS_NAME = 129;
inline constexpr int IDS_VALUE = 130;

inline constexpr int IDC_COLUMN_BORDER = 217;
inline constexpr int IDC_ROW_BORDER = 218;
inline constexpr int IDC_TO_RIGHT = 220;
inline constexpr int IDC_CROSS_OUTLINE = 221;
inline constexpr int IDC_TO_BOTTOM = 222;
inline constexpr int IDB_TOOLBOX = 223;
inline constexpr int IDB_ROW_NEW = 224;
inline constexpr int IDB_ROW_CHANGED = 225;

}  // namespace gridworks
