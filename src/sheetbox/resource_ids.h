/*
 * Numbers the dialog templates, controls and texts in the module's resources, which must use the
 * same values. Numbers need to differ only within a kind: IDD_SHEET and IDC_NEXT are both 204.
 */
#pragma once

namespace sheetbox {

inline constexpr int IDD_SHEET = 204;
inline constexpr int IDC_FINISH = 201;  // "OK" except in a wizard
inline constexpr int IDC_CANCEL = 202;
inline constexpr int IDC_BACK = 203;
inline constexpr int IDC_NEXT = 204;
inline constexpr int IDC_APPLY = 209;

inline constexpr int IDD_EDIT = 3071;
inline constexpr int IDC_TEXT = 3113;

inline constexpr int IDS_FINISH = 103;
inline constexpr int IDS_OK = 108;
inline constexpr int IDS_ERROR = 110;
inline constexpr int IDS_CLOSE = 111;

}  // namespace sheetbox
