// Dialogs and texts of this room, in ui.rc.
#pragma once

namespace ui {

// The values are those of Win32's IDOK to IDNO in the same order, so the number of a standard
// button is also the number of its caption. Keep both in step.
inline constexpr int kTextOk = 1;
inline constexpr int kTextCancel = 2;
inline constexpr int kTextAbort = 3;
inline constexpr int kTextRetry = 4;
inline constexpr int kTextIgnore = 5;
inline constexpr int kTextYes = 6;
inline constexpr int kTextNo = 7;

// No number occurs twice in this header, although dialogs, controls, texts and menu entries share
// it. A new id can take a gap, such as 16 to 19 or 35.
inline constexpr int kFileDialog = 10;
inline constexpr int kFileFolders = 11;
inline constexpr int kFileUp = 12;
inline constexpr int kFileList = 13;
inline constexpr int kFileName = 14;
inline constexpr int kFileTypes = 15;
inline constexpr int kTextOpen = 20;
inline constexpr int kTextSave = 21;
inline constexpr int kTextSaveAs = 22;
inline constexpr int kTextNotFound = 23;
inline constexpr int kTextReplace = 24;
inline constexpr int kTextBadName = 25;
inline constexpr int kTextNoFolder = 26;
inline constexpr int kTextHelp = 27;
inline constexpr int kTextNoHelp = 28;
inline constexpr int kTextIsWorkspace = 29;

inline constexpr int kColorDialog = 30;
inline constexpr int kColorRed = 31;
inline constexpr int kColorGreen = 32;
inline constexpr int kColorBlue = 33;
inline constexpr int kColorKeep = 34;
// A field of many colors, like the next one: the place of the click decides which color is taken,
// so the single colors have no ids.
inline constexpr int kColorBasic = 36;
inline constexpr int kColorOwn = 37;

inline constexpr int kPageSetupDialog = 40;
// The index of an entry in this list has to equal its constant in PageSetup: choosing A3 means
// sending PageSetup::kA3 as the selection.
inline constexpr int kPageFormats = 41;
inline constexpr int kPageUpright = 42;
inline constexpr int kPageAcross = 43;
inline constexpr int kPageLeft = 44;
inline constexpr int kPageRight = 45;
inline constexpr int kPageTop = 46;
inline constexpr int kPageBottom = 47;
inline constexpr int kPageHeader = 48;
inline constexpr int kPageFooter = 49;
inline constexpr int kPageMargins = 50;
inline constexpr int kTextMillimetres = 51;
inline constexpr int kTextInches = 52;
inline constexpr int kTextBadMargin = 53;
inline constexpr int kPageExample = 54;

inline constexpr int kPrintDialog = 60;
inline constexpr int kPrintAll = 61;
inline constexpr int kPrintRange = 62;
inline constexpr int kPrintFrom = 63;
inline constexpr int kPrintTo = 64;
inline constexpr int kPrintTargets = 65;
inline constexpr int kTextPdfFile = 66;
inline constexpr int kTextPdfFilter = 67;
inline constexpr int kTextBadPages = 68;

inline constexpr int kEditMenu = 100;
inline constexpr int kEditUndo = 101;
inline constexpr int kEditCut = 102;
inline constexpr int kEditCopy = 103;
inline constexpr int kEditPaste = 104;
inline constexpr int kEditDelete = 105;
inline constexpr int kEditSelectAll = 106;

}  // namespace ui
