// What symbols look like, as values. Sizes are points.
#pragma once

#include "ui/drawing/text.h"

namespace map {

enum class SymbolKind { kMarker, kLine, kFill, kText };
enum class MarkerShape { kCircle, kSquare, kCross, kX, kDiamond };
enum class LineDashes { kSolid, kDash, kDot };

struct LineStyle {
  ui::Color color = 0;  // ui::kNoColor: nothing is drawn; so in all colours here
  double width = 1;
  LineDashes dashes = LineDashes::kSolid;
  friend bool operator==(const LineStyle&, const LineStyle&) = default;
};

struct TextStyle {
  ui::FontSpec font{.face = u"Arial"};  // but for its height
  double angle = 0;                     // radians, counter-clockwise
  // Which point of the text lies on its place: 0, 0.5 or 1 of its width from the left.
  double across = 0;
  enum Row { kTop, kMiddle, kBaseline, kBottom } row = kBaseline;
  std::u16string sample;
  friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

struct SymbolStyle {
  SymbolKind kind = SymbolKind::kMarker;
  bool undoable = false;  // drawing the same again restores the picture
  ui::Color color = 0;    // of markers, areas and texts
  double size = 8;        // of markers and letters
  MarkerShape shape = MarkerShape::kCircle;
  bool outlined = false;  // a marker, by one black pixel
  LineStyle line;         // the line itself, or an area's outline
  TextStyle text;
  friend bool operator==(const SymbolStyle&, const SymbolStyle&) = default;
};

}  // namespace map
