// Dialogs and texts of this room, in host.rc. The catalog's numbers begin at 1000.
#pragma once

namespace host {

// Resources are found by number and not by name, so a number changed here has to agree with
// host.rc again.
inline constexpr int kTextEditSurveyData = 1;

// The dialog takes 10 and its controls the numbers after it. Windows looks for a control within
// one dialog, so a control's number has to be unique there.
inline constexpr int kCheckListDialog = 10;
inline constexpr int kCheckListRows = 11;
inline constexpr int kCheckListLabel = 12;
inline constexpr int kCheckListNumber = 13;

// These pictures run from 20 to 32 without a gap. The next free number is 33, far below the 1000
// where the catalog begins.
inline constexpr int kPictureZoomIn = 20;
inline constexpr int kPicturePan = 21;
inline constexpr int kPictureFullExtent = 22;
inline constexpr int kPictureIdentify = 23;
inline constexpr int kPictureSelect = 24;
inline constexpr int kPictureDraw = 25;
inline constexpr int kPictureVertex = 26;
inline constexpr int kPicturePointer = 27;
inline constexpr int kPictureUndo = 28;
inline constexpr int kPictureRedo = 29;
inline constexpr int kPictureSave = 30;
inline constexpr int kPictureOpen = 31;
inline constexpr int kPictureAddData = 32;

// ---- the catalog
inline constexpr int kPictureFolder = 1001;
// The step from a small picture to its large one isn't constant: the folders are two apart (1002
// and 1004), the later pairs one apart (1005 and 1006). Name the large picture instead of adding
// to the small one's number.
inline constexpr int kPictureFolderOpen = 1002;
inline constexpr int kPictureFolderLarge = 1003;
inline constexpr int kPictureFolderOpenLarge = 1004;
inline constexpr int kPictureWorkspace = 1005;
inline constexpr int kPictureWorkspaceLarge = 1006;
inline constexpr int kPictureFeatureClass = 1007;
inline constexpr int kPictureFeatureClassLarge = 1008;
inline constexpr int kPictureTable = 1009;
inline constexpr int kPictureTableLarge = 1010;
inline constexpr int kPictureCoordinateSystem = 1011;
inline constexpr int kPictureCoordinateSystemLarge = 1012;
inline constexpr int kPictureLayer = 1013;
inline constexpr int kPictureLayerLarge = 1014;

// Texts begin at 1020, which leaves 1015 to 1019 free after the pictures. They end at 1043, so six
// more fit before the dialog at 1050.
inline constexpr int kTextFolder = 1020;
inline constexpr int kTextFeatureClass = 1021;
inline constexpr int kTextTable = 1022;
inline constexpr int kTextCoordinateSystem = 1023;
inline constexpr int kTextLayer = 1024;
inline constexpr int kTextGeographicDatasets = 1025;
inline constexpr int kTextCoordinateSystems = 1026;
inline constexpr int kTextLayers = 1027;
inline constexpr int kTextReplace = 1028;
inline constexpr int kTextSave = 1029;
inline constexpr int kTextDelete = 1030;
inline constexpr int kTextRename = 1031;
inline constexpr int kTextRefresh = 1032;
inline constexpr int kTextProperties = 1033;
inline constexpr int kTextDeleteOne = 1034;
inline constexpr int kTextDeleteMany = 1035;
inline constexpr int kTextSurveyManager = 1036;
inline constexpr int kTextSurveyManagerMessage = 1037;
inline constexpr int kTextNoNumber = 1038;
inline constexpr int kTextNoPlace = 1039;
inline constexpr int kTextOnlyMoves = 1040;
inline constexpr int kTextBadFileName = 1041;
// Stands apart from the other two deletion texts, 1034 and 1035, so the three can't be used as a
// range.
inline constexpr int kTextDeleteFilled = 1042;
inline constexpr int kTextBadTableName = 1043;

// This dialog has room from 1050 to 1059 and uses the numbers up to 1055. The next dialog begins
// at 1060.
inline constexpr int kBrowseDialog = 1050;
inline constexpr int kBrowseWhat = 1051;
inline constexpr int kBrowseTree = 1052;
inline constexpr int kBrowseNameLabel = 1053;
inline constexpr int kBrowseName = 1054;
inline constexpr int kBrowseFile = 1055;

inline constexpr int kFeatureClassDialog = 1060;
inline constexpr int kFeatureClassNameLabel = 1061;
inline constexpr int kFeatureClassName = 1062;
inline constexpr int kFeatureClassKindLabel = 1063;
// The three kinds have consecutive numbers, so the range 1064 to 1066 covers exactly them. Keep
// them together when adding controls.
inline constexpr int kFeatureClassPoints = 1064;
inline constexpr int kFeatureClassLines = 1065;
inline constexpr int kFeatureClassAreas = 1066;
inline constexpr int kFeatureClassReferenceLabel = 1067;
inline constexpr int kFeatureClassReference = 1068;
inline constexpr int kFeatureClassSelect = 1069;

}  // namespace host
