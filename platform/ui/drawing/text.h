// Text: fonts by description, measuring and drawing. Glyphs are smoothed, except under drawing modes that
// must undo themselves (see SetROP2), where they are one-bit shapes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "ui/drawing/gdi.h"
#include "ui/types.h"

namespace ui {

struct FontSpec {
  std::u16string face = u"MS Sans Serif";  // unknown names get a face of the same kind: sans, serif or fixed
  int height = -11;  // pixels: negative the letters' size, positive the line's, 0 the default
  int weight = 400;  // from 600 on bold
  bool italic = false;
  bool underline = false;
  bool strikeOut = false;
  bool fixedPitch = false;
  int escapement = 0;  // tenths of a degree, counter-clockwise
  friend bool operator==(const FontSpec&, const FontSpec&) = default;
};

UI_EXPORT HFONT CreateFont(const FontSpec& spec);
UI_EXPORT HFONT CreatePointFont(std::u16string_view face, double points, bool bold = false);
UI_EXPORT FontSpec DescribeFont(HFONT font);
UI_EXPORT std::vector<std::u16string> FontFamilies();
// Letter size in pixels for points, at 96 pixels per inch.
constexpr int PixelsOfPoints(double points) { return static_cast<int>(points * 96 / 72 + 0.5); }

struct TextMetrics {
  int height = 0;  // ascent + descent
  int ascent = 0;
  int descent = 0;
  int internalLeading = 0;
  int externalLeading = 0;
  int averageWidth = 0;
  int maxWidth = 0;
};
UI_EXPORT TextMetrics GetTextMetrics(HFONT font);

// A line's extent; tabs and line ends are ordinary (invisible) characters here.
UI_EXPORT Size MeasureText(HFONT font, std::u16string_view text);
// Where each character ends, from the text's start; for carets and hit tests.
UI_EXPORT std::vector<int> MeasureCharacters(HFONT font, std::u16string_view text);

// Horizontal and vertical base units of dialogs: 1 dialog unit is a quarter and an eighth of them.
UI_EXPORT Size DialogBaseUnits(HFONT font);

// Draws at the upper left corner of the line, with the context's font and colours. An opaque background mode
// fills the line's box first.
UI_EXPORT void TextOut(HDC dc, Point at, std::u16string_view text);

enum DrawTextFlags : uint32_t {
  DT_LEFT = 0,
  DT_TOP = 0,
  DT_CENTER = 1,
  DT_RIGHT = 2,
  DT_VCENTER = 4,
  DT_BOTTOM = 8,
  DT_WORDBREAK = 0x10,
  DT_SINGLELINE = 0x20,
  DT_EXPANDTABS = 0x40,
  DT_NOCLIP = 0x100,
  DT_EXTERNALLEADING = 0x200,
  DT_CALCRECT = 0x400,      // only fits the rectangle to the text
  DT_NOPREFIX = 0x800,      // "&" is a character, not an underline
  DT_EDITCONTROL = 0x2000,  // with DT_WORDBREAK: breaks words, too, that are wider than the line
  DT_PATH_ELLIPSIS = 0x4000,
  DT_END_ELLIPSIS = 0x8000,
  DT_RTLREADING = 0x20000,  // the lines run from right to left
  DT_WORD_ELLIPSIS = 0x40000,
  DT_HIDEPREFIX = 0x100000,
};
// The height of the text.
UI_EXPORT int DrawText(HDC dc, std::u16string_view text, Rect& rect, uint32_t flags);
UI_EXPORT int DrawText(HDC dc, std::u16string_view text, const Rect& rect, uint32_t flags);

// The text without its "&" marks, and the access key behind the last single one (0: none), in upper case.
struct PrefixedText {
  std::u16string text;
  int underlined = -1;  // index in `text`
  char16_t key = 0;
};
UI_EXPORT PrefixedText ParsePrefix(std::u16string_view text);

}  // namespace ui
