/*
 * Numbers the strings (IDS), dialogs (IDD) and controls (IDC) that code and tests look up in the
 * module's resources, which have to use the same values.
 */
#pragma once

constexpr int IDS_CORRECTIONS = 102;
constexpr int IDS_CORRECTIONS_HELP = 103;
constexpr int IDS_CORRECTIONS_DESCRIPTION = 104;
constexpr int IDS_NONE = 105;
constexpr int IDD_CORRECTIONS = 106;
constexpr int IDS_SEA_LEVEL = 108;
constexpr int IDS_SEA_LEVEL_HELP = 109;
constexpr int IDS_SEA_LEVEL_DESCRIPTION = 110;
constexpr int IDS_BAD_HEIGHT = 111;
constexpr int IDS_BAD_RADIUS = 112;
constexpr int IDD_SEA_LEVEL = 205;

/* `SeaLevelPage` attaches its two input fields to IDC_HEIGHT and IDC_RADIUS in the dialog
   IDD_SEA_LEVEL. */
constexpr int IDC_HEIGHT = 1640;
constexpr int IDC_RADIUS = 1643;
constexpr int IDC_PROJECTION_TEXT = 1700;
constexpr int IDC_METEO_TEXT = 1701;
constexpr int IDC_SEA_LEVEL_TEXT = 1702;
constexpr int IDC_PROJECTIONS = 6300;
constexpr int IDC_PROJECTION_PROPERTIES = 6301;
constexpr int IDC_METEOS = 6302;
constexpr int IDC_METEO_PROPERTIES = 6303;
constexpr int IDC_SEA_LEVELS = 6304;
constexpr int IDC_SEA_LEVEL_PROPERTIES = 6305;
