// Draws shapes with a symbol.
//
// A marker is drawn once into a small picture and then stamped row by row, forty times faster than an ellipse
// at a time; a million points depend on it. Only pictures of our own with a plain clip box can be written so.
//
// What is drawn doesn't depend on the clip box, so that pieces drawn one by one join without a seam. Arcs
// become short chords.
#pragma once

#include <string_view>

#include "geometry/core/shape.h"
#include "map/core/symbol_style.h"
#include "map/core/view_transform.h"

namespace map {

class MAP_EXPORT SymbolPainter {
 public:
  SymbolPainter() = default;
  SymbolPainter(const SymbolPainter&) = delete;
  ~SymbolPainter();

  // For what is drawn from now on. `ownPicture`: the context's pixels may be written directly.
  void Prepare(const SymbolStyle& style, const ViewTransform& view, ui::HDC dc, bool ownPicture);
  void Stop() { dc_ = 0; }

  void DrawPoint(geometry::Vec place);  // markers only
  // Markers on points, lines along lines and borders, fills on areas (and their outlines along lines), and
  // sample texts.
  void Draw(const geometry::Shape& shape);
  // At a point, or along the line from the shape's first vertex to its last.
  void DrawText(const geometry::Shape& place, std::u16string_view text);

  // How far the farthest pixel drawn since the construction lay outside its shape.
  int Reach() const { return reach_; }

  // The area on the map that a shape takes when it is drawn.
  static geometry::Box Footprint(const SymbolStyle& style, const ViewTransform& view,
                                 const geometry::Shape& shape);

 private:
  struct Run {  // of the stamp's pixels in one colour
    int32_t y, left, right;
    ui::Color color;
  };
  const std::vector<Run>& FindStamp();
  void Stamp(ui::Point at);
  void DrawMarker(ui::HDC dc, ui::Point at) const;
  void DrawLines(const geometry::Shape& shape);
  void DrawArea(const geometry::Shape& shape);
  void Dot(ui::Point at, ui::Color color, int width);
  void NoteReach(double pixels);

  SymbolStyle style_;
  ViewTransform view_;
  ui::HDC dc_ = 0;
  bool ownPicture_ = false;
  int reach_ = 0;

  int diameter_ = 0;
  struct Picture {
    SymbolStyle style;
    int diameter;
    std::vector<Run> runs;
  };
  std::vector<Picture> stamps_;  // a few: symbols alternate
  const std::vector<Run>* stamp_ = nullptr;
  ui::Bitmap* picture_ = nullptr;
  ui::Point zero_;
  ui::Rect clip_;  // of the picture

  ui::HFONT font_ = 0;
  ui::FontSpec fontSpec_;
};

}  // namespace map
