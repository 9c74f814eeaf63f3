/*
 * Numbers the strings, the dialog and the controls that the settings page and its test refer to by
 * name. The resources must use the same values, so change a number in both places.
 */
#pragma once

// Strings
constexpr int IDS_NAME = 4802;
constexpr int IDS_DESCRIPTION = 4803;
constexpr int IDS_OBJECT_CODES = 4804;
constexpr int IDS_FEATURE_CODES = 4805;
constexpr int IDS_PAGE = 4806;
constexpr int IDS_HELP_FILE = 4807;
constexpr int IDS_PAGE_DOCUMENT = 4808;
constexpr int IDS_SETTINGS = 4810;

// Dialogs
constexpr int IDD_SETTINGS = 4811;

// Controls
constexpr int IDC_AT_END = 4812;
constexpr int IDC_FEATURE_ARROWS = 4813;
constexpr int IDC_LINE_ARROWS = 4814;
constexpr int IDC_PREVIEW = 4815;
constexpr int IDC_NO_LINE_ID = 4816;
constexpr int IDC_FEATURE_COUNT = 4817;
constexpr int IDC_LINE_COUNT = 4818;
