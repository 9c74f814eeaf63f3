/*
 * Gives names to the numbers of the pictures and texts in the module's resources, for menus,
 * commands, entries and messages. The values must agree with the resources built into the module,
 * so renumbering one here alone makes a lookup fail or find something else. Being constexpr at
 * namespace scope, the constants can be included in many source files without clashing. Pictures
 * and texts are separate resource types, so a number may occur in both: 1058 is
 * IDB_FOLDER_HIDDEN_OPEN and also IDS_SURVEY_DATABASE.
 */
#pragma once

// ---- pictures, 16 and 32 pixels wide
constexpr int IDB_SURVEY = 1032;
constexpr int IDB_SURVEY_LARGE = 1033;
// The large picture's number cannot be computed from the small one's: here it is one lower (1055
// and 1054), for the plain survey one higher (1032 and 1033).
constexpr int IDB_SURVEY_HIDDEN = 1055;
constexpr int IDB_SURVEY_HIDDEN_LARGE = 1054;
// For folders the large picture is two above the small one, 1049 and 1051, and the open state is
// one below the closed one.
constexpr int IDB_FOLDER = 1049;
constexpr int IDB_FOLDER_OPEN = 1048;
constexpr int IDB_FOLDER_LARGE = 1051;
constexpr int IDB_FOLDER_OPEN_LARGE = 1050;
constexpr int IDB_FOLDER_HIDDEN = 1057;
constexpr int IDB_FOLDER_HIDDEN_OPEN = 1058;
// The hidden folder has no large open picture, unlike the plain folder.
constexpr int IDB_FOLDER_HIDDEN_LARGE = 1056;
constexpr int IDB_DATASET = 1046;
constexpr int IDB_DATASET_LARGE = 1047;
// Here large is one below small: 1039 and 1038 closed, 1037 and 1036 open.
constexpr int IDB_UNITS = 1039;
constexpr int IDB_UNITS_OPEN = 1037;
constexpr int IDB_UNITS_LARGE = 1038;
constexpr int IDB_UNITS_OPEN_LARGE = 1036;
constexpr int IDB_QUANTITY = 1043;
constexpr int IDB_QUANTITY_OPEN = 1042;
constexpr int IDB_QUANTITY_LARGE = 1045;
constexpr int IDB_QUANTITY_OPEN_LARGE = 1044;
constexpr int IDB_UNIT = 1041;
constexpr int IDB_UNIT_LARGE = 1040;
constexpr int IDB_UNDELETE = 1059;

// ---- commands: what menus, tips and the status bar say
constexpr int IDS_HELP_FILE = 1007;
constexpr int IDS_NEW_OBJECT = 1130;
constexpr int IDS_PRODUCT = 1155;
constexpr int IDS_NEW_SURVEY = 1003;
// The message comes before the tip here, 1004 and 1005, while for units, datasets and the rest the
// tip has the lower number.
constexpr int IDS_NEW_SURVEY_MESSAGE = 1004;
constexpr int IDS_NEW_SURVEY_TIP = 1005;
constexpr int IDS_NEW_UNIT = 1078;
constexpr int IDS_NEW_UNIT_TIP = 1079;
constexpr int IDS_NEW_UNIT_MESSAGE = 1080;
constexpr int IDS_NEW_DATASET = 1105;
constexpr int IDS_NEW_DATASET_TIP = 1107;
constexpr int IDS_NEW_DATASET_MESSAGE = 1108;
constexpr int IDS_NEW_FOLDER = 1111;
constexpr int IDS_NEW_FOLDER_TIP = 1112;
constexpr int IDS_NEW_FOLDER_MESSAGE = 1113;
constexpr int IDS_LINK = 1124;
constexpr int IDS_LINK_TIP = 1125;
constexpr int IDS_LINK_MESSAGE = 1126;
constexpr int IDS_REGISTER = 1149;
constexpr int IDS_REGISTER_TIP = 1150;
constexpr int IDS_REGISTER_MESSAGE = 1151;
constexpr int IDS_LOCK = 1156;
constexpr int IDS_LOCK_TIP = 1157;
constexpr int IDS_LOCK_MESSAGE = 1158;
constexpr int IDS_UNDELETE = 1177;
constexpr int IDS_UNDELETE_TIP = 1178;
constexpr int IDS_UNDELETE_MESSAGE = 1179;

// ---- menus
constexpr int IDS_NEW_MENU = 1082;
constexpr int IDS_SURVEY_MENU = 1001;
// Hidden surveys have a caption of their own, used by kHiddenSurveyMenu.
constexpr int IDS_HIDDEN_SURVEY_MENU = 1009;
constexpr int IDS_UNITS_MENU = 1065;
constexpr int IDS_QUANTITY_MENU = 1075;
constexpr int IDS_UNIT_MENU = 1093;
constexpr int IDS_DATASET_MENU = 1104;
constexpr int IDS_FOLDER_MENU = 1121;

// ---- titles of sheets and wizards
constexpr int IDS_SURVEY_PROPERTIES = 1002;
constexpr int IDS_SURVEY_WIZARD = 1008;
constexpr int IDS_QUANTITY_PROPERTIES = 1076;
constexpr int IDS_UNIT_WIZARD = 1081;
constexpr int IDS_UNIT_PROPERTIES = 1095;
constexpr int IDS_DATASET_WIZARD = 1116;
constexpr int IDS_DATASET_PROPERTIES = 1117;
constexpr int IDS_FOLDER_PROPERTIES = 1120;
constexpr int IDS_LINK_PROPERTIES = 1129;

// ---- survey datasets, surveys and folders
constexpr int IDS_SURVEY_DATABASE = 1058;
constexpr int IDS_UNEXPECTED = 1083;
constexpr int IDS_NOT_ENABLED = 1109;
constexpr int IDS_NEW_FOLDER_NAME = 1118;
constexpr int IDS_ERROR = 1119;
constexpr int IDS_CLASS_FAILED = 1122;
constexpr int IDS_LINK_FAILED = 1123;
constexpr int IDS_RELATION_FAILED = 1139;
constexpr int IDS_DOMAIN_FAILED = 1143;
constexpr int IDS_UNIT_FAILED = 1144;
constexpr int IDS_INDEX_FAILED = 1145;
constexpr int IDS_DATASET_EXISTS = 1153;
constexpr int IDS_BAD_DATASET_NAME = 1182;
constexpr int IDS_BAD_FILE_NAME = 1183;
constexpr int IDS_SURVEY_EXTENSION = 1167;
constexpr int IDS_HIDDEN_SURVEYS = 1180;
constexpr int IDS_SURVEY_DELETION = 1181;
// From here on this group uses a second range, above 5100; look in both ranges before choosing a
// new number.
constexpr int IDS_FOLDER_EXISTS = 5101;
constexpr int IDS_LOCK_FIRST = 5110;
constexpr int IDS_LOCKED_BY_OTHERS = 5111;
constexpr int IDS_NOT_DELETED = 5112;
constexpr int IDS_NAME_IN_USE = 5113;
constexpr int IDS_IN_USE_TITLE = 5116;
constexpr int IDS_UNLOCKED_TITLE = 5117;
constexpr int IDS_READ_ONLY_TITLE = 5118;
// Used by DatabaseEntry::Open when the name opens no dataset. ExplainAbsence fills in one value,
// the entry's name.
constexpr int IDS_NOT_THERE = 5119;
// Also filled with the entry's name; Open gives this reason before it tries to open anything.
constexpr int IDS_SURVEY_IS_HIDDEN = 5120;

// ---- locks
constexpr int IDS_LOCKED_BY = 1168;
constexpr int IDS_EDIT_LOCK_CORRECTED = 1170;
constexpr int IDS_EDIT_LOCK_HELD = 1171;
constexpr int IDS_LOCKING = 1174;
constexpr int IDS_ASK_UNLOCK = 1175;
constexpr int IDS_ASK_LOCK = 1176;
constexpr int IDS_ASK_END_ELSEWHERE = 5121;
constexpr int IDS_NO_LOCKS = 5093;
constexpr int IDS_NOT_UNLOCKED = 5114;
constexpr int IDS_NO_SURVEY = 5115;

// ---- units
constexpr int IDS_UNITS_CATEGORY = 1063;
constexpr int IDS_QUANTITY_CATEGORY = 1064;
constexpr int IDS_UNIT_EXISTS = 1084;
constexpr int IDS_UNIT_NOT_WRITTEN = 1085;
constexpr int IDS_INVALID_NAME = 1086;
constexpr int IDS_ASK_EXTENSION = 1088;
constexpr int IDS_UNIT_FILTER = 1091;
constexpr int IDS_RENAME = 1092;
constexpr int IDS_NO_UNIT_FOLDER = 5100;

// ---- the extension
constexpr int IDS_EXTENSION_PRODUCT = 1162;
constexpr int IDS_EXTENSION_DESCRIPTION = 1163;
