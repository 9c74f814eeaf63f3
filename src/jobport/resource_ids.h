/*
 * Numbers that tie the code to the strings, the dialog and the controls in the resources.
 */
#pragma once

// Strings
constexpr int IDS_ANALYZING = 5007;
constexpr int IDS_UNITS_PAGE = 5010;
constexpr int IDS_USUAL_UNITS = 5013;

// Dialogs
constexpr int IDD_UNITS = 106;

// Controls
constexpr int IDC_DISTANCE_LABEL = 5100;
constexpr int IDC_ANGLE_LABEL = 5101;
constexpr int IDC_DISTANCE = 5102;
constexpr int IDC_ANGLE = 5103;
constexpr int IDC_CAPTION = 5104;
