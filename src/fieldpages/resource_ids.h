// The numbers of controls are also the topics of their help.
#pragma once

// ---- dialogs
constexpr int IDD_MANAGER = 6007;
// Windows looks up dialogs, pictures and texts separately, so a number may recur between kinds:
// 6031 is this dialog and also the text IDS_ONLY_OWNER. Within one kind it must be unique.
constexpr int IDD_DATASET_GENERAL = 6031;
constexpr int IDD_CONDITION = 6044;
constexpr int IDD_DATASET_CLASSES = 6070;
constexpr int IDD_SURVEY_GENERAL = 6073;
constexpr int IDD_FOLDER_GENERAL = 6076;
// The template of SurveyReferencePage, whose constructor joins it with IDS_SURVEY_REFERENCE and
// the help and description texts that go with it.
constexpr int IDD_SURVEY_REFERENCE = 6091;
constexpr int IDD_DATASET_REFERENCE = 6096;
constexpr int IDD_STORAGE = 6102;
constexpr int IDD_CLASS_DATASET = 6119;
constexpr int IDD_PACKAGES = 6160;
constexpr int IDD_CLASS_GENERAL = 6167;
constexpr int IDD_LOCKING = 6215;
// Opened by IDC_ZOOM_EXTENT as a modal dialog, run by ZoomExtentDialog.
constexpr int IDD_ZOOM_EXTENT = 6216;
constexpr int IDD_SQL_INFO = 6247;
// The same number as IDC_FIELDS: a template is looked up among dialogs, a control among the
// children of its window.
constexpr int IDD_DEVICES = 6248;

// ---- pictures
constexpr int IDB_TREE = 6036;    // closed folder, open folder, survey, dataset
// One strip, cut into pictures 16 wide by LoadStatePictures. State images count from 1, so the
// order here fixes the values of BoxState: checked is second and kChecked is 2, clear is fifth and
// kClear is 5. A picture inserted in between would shift all that follow.
constexpr int IDB_STATES = 6103;  // blank, checked, fixed, blank, clear

// ---- general pages
constexpr int IDC_NAME_LABEL = 6107;
constexpr int IDC_NAME = 6108;
constexpr int IDC_ALIAS_LABEL = 6111;
constexpr int IDC_ALIAS = 6154;

// ---- spatial references
constexpr int IDC_REFERENCE = 6115;
constexpr int IDC_DETAILS = 6117;
constexpr int IDC_SELECT = 6135;
constexpr int IDC_UNKNOWN = 6137;
constexpr int IDC_IMPORT = 6143;
// SurveyReferencePage returns this number to its base class from UnknownButton.
constexpr int IDC_RESET = 6177;
// Disabled only when the page is read-only, so it also works for an existing survey, whose system
// can't be changed there.
constexpr int IDC_ZOOM_EXTENT = 6185;
// The four bounds are numbered 6120, 6122, 6124 and 6125, so one can't be reached from another by
// counting up in even steps.
constexpr int IDC_XMIN = 6120;
constexpr int IDC_YMIN = 6122;
constexpr int IDC_XMAX = 6124;
constexpr int IDC_YMAX = 6125;
constexpr int IDC_X_UNIT = 6128;
constexpr int IDC_X_LABEL = 6129;
constexpr int IDC_Y_UNIT = 6131;
constexpr int IDC_Y_LABEL = 6133;
// Hidden when the dialog was given no survey. Disabled when the survey is locked or has no points,
// and again once a fit has run.
constexpr int IDC_FIT = 6141;
constexpr int IDC_ZOOM_GROUP = 6184;
constexpr int IDC_ZOOM_REMARK = 6183;

// ---- packages
constexpr int IDC_PACKAGES = 6169;
constexpr int IDC_PACKAGE_DESCRIPTION = 6173;
constexpr int IDC_PACKAGE_GROUP = 6175;

// ---- feature classes
constexpr int IDC_CLASSES = 6146;
constexpr int IDC_SURVEY_AWARE = 6156;
constexpr int IDC_DATASETS = 6158;
// Also the number of the text IDS_LOCKED_BY_OTHERS, as 6605 below is that of IDS_FILTER_NAME;
// controls and texts are looked up apart.
constexpr int IDC_REMARK = 6604;
constexpr int IDC_REMARK_LABEL = 6605;

// ---- locking
constexpr int IDC_LOCK_DATE = 6157;
constexpr int IDC_LOCKED = 6180;
constexpr int IDC_LOCK_COMMENT = 6181;
constexpr int IDC_LOCKED_BY = 6182;

// ---- storage
constexpr int IDC_DEFAULT_STORAGE = 6150;
constexpr int IDC_KEYWORD_STORAGE = 6152;

// ---- the manager
constexpr int IDC_CLOSE = 6000;
constexpr int IDC_NEW_FOLDER = 6001;
constexpr int IDC_NEW_SURVEY = 6002;
constexpr int IDC_DELETE = 6004;
constexpr int IDC_ABOUT_LOCKS = 6005;
constexpr int IDC_TREE = 6104;

// ---- conditions
constexpr int IDC_FIELDS = 6248;
// Inserts its sign at the caret of IDC_EXPRESSION with blanks where they are needed: with the
// caret after the H, H1.5 becomes H = 1.5.
constexpr int IDC_EQUAL = 6249;
constexpr int IDC_UNEQUAL = 6250;
constexpr int IDC_LIKE = 6251;
constexpr int IDC_GREATER = 6252;
constexpr int IDC_NOT_LESS = 6253;
// Goes on at the end of an expression that was just loaded: H > 1 becomes H > 1 AND.
constexpr int IDC_AND = 6254;
constexpr int IDC_LESS = 6255;
constexpr int IDC_NOT_GREATER = 6256;
constexpr int IDC_OR = 6257;
// Encloses the selected part of IDC_EXPRESSION: H > 1 becomes (H > 1).
constexpr int IDC_PARENTHESES = 6258;
constexpr int IDC_NOT = 6259;
// Values of the field chosen in IDC_FIELDS, sorted and without repeats. A double click inserts one
// into the expression in the form that the database reads.
constexpr int IDC_VALUES = 6260;
constexpr int IDC_CLEAR = 6261;
// Disabled while the expression is empty and after it was verified, until the text changes.
constexpr int IDC_VERIFY = 6262;
constexpr int IDC_ONE_CHARACTER = 6263;
constexpr int IDC_MANY_CHARACTERS = 6264;
// Fetches further values, and is disabled when there are no more. Of 121 values the list first
// shows 50, and two clicks bring the rest.
constexpr int IDC_COMPLETE_LIST = 6265;
constexpr int IDC_EXPRESSION = 6266;
constexpr int IDC_LOAD = 6267;
constexpr int IDC_SAVE = 6268;
// Says that the values are samples when the list opens with its first portion.
constexpr int IDC_VALUES_LABEL = 6270;
constexpr int IDC_EXPRESSION_LABEL = 6271;
// Opens a dialog of its own, where IDC_SQL_INFO holds the text about keywords.
constexpr int IDC_SQL_INFO_BUTTON = 6272;
constexpr int IDC_SQL_INFO = 6273;
constexpr int IDC_HELP = 6600;

// ---- devices
constexpr int IDC_IMPORT_DEVICES = 6612;
constexpr int IDC_IMPORT_DEVICE_FILE = 6613;
constexpr int IDC_DEVICES = 6619;
constexpr int IDC_DEVICE_PARAMETERS = 6620;
constexpr int IDM_DEVICE = 6278;
// Menu commands reach a window through WM_COMMAND as clicks on controls do, so a command must not
// share its number with a control of the same window.
constexpr int IDM_DELETE_DEVICE = 6400;

// ---- texts
constexpr int IDS_INVALID_NAME = 6006;
constexpr int IDS_PRIME_MERIDIAN = 6011;
constexpr int IDS_DATUM = 6012;
constexpr int IDS_SPHEROID = 6013;
constexpr int IDS_SEMIMAJOR_AXIS = 6014;
constexpr int IDS_SEMIMINOR_AXIS = 6015;
constexpr int IDS_INVERSE_FLATTENING = 6016;
constexpr int IDS_PROJECTION = 6018;
constexpr int IDS_PARAMETERS = 6020;
constexpr int IDS_LINEAR_UNIT = 6022;
constexpr int IDS_GEOGRAPHIC_SYSTEM = 6024;
constexpr int IDS_ALIAS = 6025;
constexpr int IDS_DATASET_GENERAL = 6026;
constexpr int IDS_DATASET_GENERAL_HELP = 6027;
constexpr int IDS_DATASET_GENERAL_DESCRIPTION = 6028;
constexpr int IDS_NAME = 6030;
constexpr int IDS_ONLY_OWNER = 6031;
constexpr int IDS_ANGULAR_UNIT = 6032;
constexpr int IDS_ABBREVIATION = 6042;
constexpr int IDS_REMARKS = 6043;
// SurveyReferencePage reports this when putting the extent fails, be it into a definition or an
// existing survey.
constexpr int IDS_INVALID_EXTENT = 6047;
constexpr int IDS_EASTING = 6049;
constexpr int IDS_NORTHING = 6050;
constexpr int IDS_LONGITUDE = 6051;
constexpr int IDS_LATITUDE = 6052;
constexpr int IDS_SELECT_REFERENCE = 6053;
constexpr int IDS_BROWSE_FAILED = 6054;
constexpr int IDS_NOTHING_SELECTED = 6055;
constexpr int IDS_NO_REFERENCE_FILE = 6056;
constexpr int IDS_NO_REFERENCE = 6057;
constexpr int IDS_SELECT_DATASET = 6058;
constexpr int IDS_FEATURE_CLASS = 6059;
constexpr int IDS_TARGET_DATASET = 6061;
constexpr int IDS_MODELS_FAILED = 6064;
constexpr int IDS_DATASET_CLASSES = 6065;
constexpr int IDS_DATASET_CLASSES_HELP = 6066;
constexpr int IDS_DATASET_CLASSES_DESCRIPTION = 6067;
constexpr int IDS_SURVEY_GENERAL = 6069;
constexpr int IDS_DEVICES = 6070;
constexpr int IDS_SURVEY_GENERAL_HELP = 6071;
constexpr int IDS_DEVICES_HELP = 6072;
constexpr int IDS_SURVEY_GENERAL_DESCRIPTION = 6074;
constexpr int IDS_DEVICES_DESCRIPTION = 6075;
constexpr int IDS_FOLDER_GENERAL = 6077;
constexpr int IDS_FOLDER_GENERAL_HELP = 6078;
constexpr int IDS_FOLDER_GENERAL_DESCRIPTION = 6079;
// On the survey's page this can only come up with a definition, since the system of an existing
// survey isn't written.
constexpr int IDS_INVALID_REFERENCE = 6080;
constexpr int IDS_SURVEY_REFERENCE = 6086;
// Goes into the page's helpFile, so the text names a help file and isn't shown as a label.
constexpr int IDS_SURVEY_REFERENCE_HELP = 6087;
constexpr int IDS_SURVEY_REFERENCE_DESCRIPTION = 6088;
constexpr int IDS_DATASET_REFERENCE = 6092;
constexpr int IDS_DATASET_REFERENCE_HELP = 6093;
constexpr int IDS_DATASET_REFERENCE_DESCRIPTION = 6094;
constexpr int IDS_STORAGE = 6097;
constexpr int IDS_STORAGE_HELP = 6098;
constexpr int IDS_STORAGE_DESCRIPTION = 6099;
constexpr int IDS_ERROR = 6101;
constexpr int IDS_CLASS_DATASET = 6105;
constexpr int IDS_CLASS_DATASET_HELP = 6109;
constexpr int IDS_CLASS_DATASET_DESCRIPTION = 6110;
constexpr int IDS_NO_ACCESS = 6113;
constexpr int IDS_CLASS_GENERAL = 6148;
constexpr int IDS_CLASS_GENERAL_HELP = 6161;
constexpr int IDS_CLASS_GENERAL_DESCRIPTION = 6163;
constexpr int IDS_CLASS_FAILED = 6178;
constexpr int IDS_UNEXPECTED = 6189;
constexpr int IDS_PACKAGE = 6191;
constexpr int IDS_IMPORT_REFERENCE = 6194;
constexpr int IDS_NO_DATASET = 6195;
constexpr int IDS_PACKAGES = 6196;
constexpr int IDS_PACKAGES_HELP = 6197;
constexpr int IDS_PACKAGES_DESCRIPTION = 6198;
constexpr int IDS_CONDITION = 6199;
constexpr int IDS_CONDITION_HELP = 6200;
constexpr int IDS_CONDITION_DESCRIPTION = 6201;
constexpr int IDS_SQL_KEYWORDS = 6202;
constexpr int IDS_SQL_SPECIAL = 6203;
constexpr int IDS_SQL_INVALID = 6204;
constexpr int IDS_SQL_INVALID_START = 6205;
constexpr int IDS_SQL_TEXTS_WITH_CASE = 6206;
constexpr int IDS_SQL_TEXTS_WITHOUT_CASE = 6207;
constexpr int IDS_SQL_NAMES_WITH_CASE = 6208;
constexpr int IDS_SQL_NAMES_WITHOUT_CASE = 6209;
constexpr int IDS_LOCKING = 6212;
constexpr int IDS_LOCKING_HELP = 6213;
constexpr int IDS_LOCKING_DESCRIPTION = 6214;
constexpr int IDS_VERIFYING = 6217;
constexpr int IDS_WRONG_PARENTHESES = 6218;
constexpr int IDS_WRONG_EXPRESSION = 6219;
constexpr int IDS_VERIFIED = 6221;
constexpr int IDS_VALUES = 6222;
constexpr int IDS_SAMPLE_VALUES = 6223;
constexpr int IDS_EXPRESSION_FILES = 6224;
constexpr int IDS_EXPRESSION_FILE = 6225;
constexpr int IDS_VERIFY_FAILED = 6226;
constexpr int IDS_MANAGER = 6231;
constexpr int IDS_NEW_FOLDER = 6233;
constexpr int IDS_NEW_SURVEY = 6234;
constexpr int IDS_NAME_TAKEN = 6235;
constexpr int IDS_DELETE = 6236;
constexpr int IDS_DELETE_FULL_FOLDER = 6237;
constexpr int IDS_DELETE_FOLDER = 6238;
constexpr int IDS_DELETE_SURVEY = 6239;
constexpr int IDS_UNIT_FAILED = 6243;
constexpr int IDS_DOMAIN_FAILED = 6244;
constexpr int IDS_INDEX_FAILED = 6245;
constexpr int IDS_RELATION_FAILED = 6246;
constexpr int IDS_FEATURE_DATASET = 6247;
constexpr int IDS_NO_SURVEY_NAME = 6249;
// Caption of the message whose text is IDS_FITS, shown when fitting would leave the bounds as they
// are.
constexpr int IDS_FIT = 6250;
constexpr int IDS_FITS = 6251;
constexpr int IDS_NO_NUMBER = 6252;
constexpr int IDS_CATALOG = 6253;
constexpr int IDS_UNLINK = 6254;
constexpr int IDS_WARNING = 6255;
constexpr int IDS_CHANGE_LINK = 6256;
constexpr int IDS_LOCKED_BY = 6257;
constexpr int IDS_HELP = 6601;
constexpr int IDS_NOTES_HELP = 6602;
constexpr int IDS_SURVEY_LOCKING = 6603;
constexpr int IDS_LOCKED_BY_OTHERS = 6604;
constexpr int IDS_FILTER_NAME = 6605;
constexpr int IDS_FILTER_DESCRIPTION = 6606;
constexpr int IDS_DEVICE = 6801;
constexpr int IDS_DEVICE_TYPE = 6802;
constexpr int IDS_DEVICE_NAME = 6803;
constexpr int IDS_DEVICE_SERIAL = 6804;
constexpr int IDS_DEVICE_COMMENT = 6805;
constexpr int IDS_DEVICE_ARGUMENT = 6806;
constexpr int IDS_DEVICE_VALUE = 6807;
// of this program's own
constexpr int IDS_NOT_SAVED = 6900;
// The program's own texts run on from 6900, above the others, which end at 6807. The next free
// number is 6909.
constexpr int IDS_NO_DATASET_NAME = 6901;
constexpr int IDS_LOCK_FIRST = 6902;
constexpr int IDS_DATASET_BUSY = 6903;
constexpr int IDS_BAD_DATASET_NAME = 6904;
constexpr int IDS_LINKS_GO = 6905;
constexpr int IDS_DELETED_BY_OTHERS = 6906;
constexpr int IDS_HIDDEN_SURVEYS = 6907;
constexpr int IDS_FOR_WEB_MAPS = 6908;
