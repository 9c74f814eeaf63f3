// Texts of this room, in ui.rc.
#pragma once

namespace ui {

inline constexpr int kTextOk = 1;
inline constexpr int kTextCancel = 2;
inline constexpr int kTextAbort = 3;
inline constexpr int kTextRetry = 4;
inline constexpr int kTextIgnore = 5;
inline constexpr int kTextYes = 6;
inline constexpr int kTextNo = 7;

}  // namespace ui
