// Dialogs and texts of this room, in map.rc.
#pragma once

namespace map {

// The resource compiler doesn't understand constexpr, so map.rc can't take the numbers from here:
// one that changes must change in both places.
inline constexpr int kTextField = 1;
inline constexpr int kTextValue = 2;
inline constexpr int kTextNoData = 3;
inline constexpr int kTextUnreadable = 4;
inline constexpr int kTextNothingFound = 5;
// Ten numbers, 10 to 19, are there for marker styles before the line styles begin.
inline constexpr int kTextCircle = 10;  // the marker styles, in their order
// Likewise 20 to 29, up to kTextFont.
inline constexpr int kTextSolid = 20;   // the line styles, in their order
inline constexpr int kTextFont = 30;
inline constexpr int kTextPresentStyle = 40;
inline constexpr int kTextSmall = 41;
inline constexpr int kTextNormal = 42;
inline constexpr int kTextLarge = 43;
inline constexpr int kTextBold = 44;
inline constexpr int kTextRed = 45;
inline constexpr int kTextBlue = 46;

// Each dialog's number is followed by those of its controls: 100 has 101 and 102, 110 has 111 to
// 119.
inline constexpr int kPromptDialog = 100;
inline constexpr int kPromptLabel = 101;
inline constexpr int kPromptText = 102;

inline constexpr int kSymbolDialog = 110;
inline constexpr int kSymbolPreview = 111;
inline constexpr int kSymbolColour = 112;
inline constexpr int kSymbolNoColour = 113;
inline constexpr int kSymbolSizeLabel = 114;
inline constexpr int kSymbolSize = 115;
inline constexpr int kSymbolStyleLabel = 116;
inline constexpr int kSymbolStyle = 117;
inline constexpr int kSymbolOutline = 118;
inline constexpr int kSymbolOutlineColour = 119;

inline constexpr int kStyleDialog = 130;
inline constexpr int kStyleList = 131;
inline constexpr int kStylePreview = 132;

}  // namespace map
