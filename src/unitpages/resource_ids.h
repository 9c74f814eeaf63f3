/*
 * Numbers the texts (IDS), dialogs (IDD) and controls (IDC) that the pages use. The general page
 * and the base page share control numbers, so one number finds the base's name on both. A
 * control's number is also sent as its help topic, so a new number asks for another topic.
 */
#pragma once

constexpr int IDS_UNIT = 11109;
constexpr int IDS_UNIT_HELP = 11110;
constexpr int IDS_UNIT_DESCRIPTION = 11111;
constexpr int IDD_UNIT = 11112;
constexpr int IDS_GENERAL = 11115;
constexpr int IDS_GENERAL_HELP = 11116;
constexpr int IDS_GENERAL_DESCRIPTION = 11117;
constexpr int IDS_BASE = 11118;
constexpr int IDD_GENERAL = 11119;
constexpr int IDD_BASE = 11122;
constexpr int IDS_BASE_HELP = 11125;
constexpr int IDS_INVALID_NAME = 11127;
constexpr int IDS_NAME_TAKEN = 11128;
constexpr int IDS_BASE_DESCRIPTION = 11131;
constexpr int IDS_INVALID_BASE = 11132;
constexpr int IDS_INVALID_HAS_CYCLES = 11133;
constexpr int IDS_INVALID_CYCLE_LENGTH = 11134;
// Refuses a scale that is no number, is zero or has no finite reciprocal.
constexpr int IDS_INVALID_SCALE = 11136;
constexpr int IDS_INVALID_OFFSET = 11138;
constexpr int IDS_ERROR = 11141;

// of a base: general page and base page
constexpr int IDC_NAME_LABEL = 20000;
constexpr int IDC_BASE_NAME = 20002;
constexpr int IDC_TYPE_ID = 20004;
constexpr int IDC_BASES = 20016;
constexpr int IDC_HAS_CYCLES = 20017;
constexpr int IDC_HAS_CYCLES_LABEL = 20018;
constexpr int IDC_CYCLE_LENGTH = 20019;
constexpr int IDC_CYCLE_LENGTH_LABEL = 20020;
constexpr int IDC_BASES_LABEL = 20031;

// of a unit
constexpr int IDC_SCALE = 20006;
// Holds "1 " and the name of the base unit, such as "1 Meter"; IDC_NO_BASE_UNITS does the same
// with "0 ".
constexpr int IDC_ONE_BASE_UNIT = 20009;
constexpr int IDC_NO_BASE_UNITS = 20013;
constexpr int IDC_OFFSET = 20014;
constexpr int IDC_TYPE_HAS_CYCLES = 20022;
constexpr int IDC_TYPES = 20024;
constexpr int IDC_TYPE_CYCLE_LENGTH = 20028;
constexpr int IDC_TYPE_UNIT = 20032;
constexpr int IDC_UNIT_NAME = 20033;
// Repeats the unit's name, as IDC_OFFSET_UNIT does, and changes while the name is typed.
constexpr int IDC_SCALE_UNIT = 20034;
constexpr int IDC_OFFSET_UNIT = 20035;
