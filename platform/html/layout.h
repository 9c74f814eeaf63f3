// A document laid out as one long strip of a given width. Places are whole pixels of which an inch has 96,
// whatever shows them in the end, so the same words stand on each line at any zoom and on paper.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "html/export.h"
#include "os/paths.h"
#include "ui/drawing/gdi.h"
#include "ui/drawing/text.h"

namespace html {

inline constexpr int kPixelsPerInch = 96;

struct Word {
  ui::Rect place;  // of its line's height
  int baseline = 0;
  int font = 0;  // in Layout::fonts
  ui::Color color = 0;
  std::u16string text;
};
struct Fill {  // backgrounds, and borders side by side
  ui::Rect place;
  ui::Color color = 0;
};
struct Image {
  ui::Rect place;
  std::shared_ptr<const ui::Bitmap> picture;
};

// What pages shouldn't cut.
struct Part {
  enum Kind { kLine, kRow, kParagraph } kind = kLine;
  int top = 0, bottom = 0;
  int table = -1;       // of a row: in Layout::tables
  bool header = false;  // a row with heads, which stands on each page where its table goes on
  bool title = false;   // a heading, which stays with what it is above
};

// Finds things by their height in the strip, so that painting a page costs the same in a long document.
class HTML_EXPORT Shelves {
 public:
  void Add(int index, int top, int bottom);
  std::vector<int> Between(int top, int bottom) const;  // ascending; some may lie just beside

 private:
  std::vector<std::vector<int>> shelves_;
};

struct HTML_EXPORT Layout {
  std::u16string title;
  int width = 0, height = 0;        // wider than asked for when something can't be wrapped
  std::vector<ui::FontSpec> fonts;  // `height` is the letters' size, above 0
  std::vector<Fill> fills;
  std::vector<Word> words;
  std::vector<Image> images;
  std::vector<Part> parts;  // by their tops
  std::vector<int> breaks;  // where the document wants a new page, ascending
  struct Table {
    std::vector<int> headers;  // in `parts`
  };
  std::vector<Table> tables;
  Shelves fillPlaces, wordPlaces, imagePlaces;
};

HTML_EXPORT Layout LayOut(const std::string& bytes, const os::Path& folder, int width);

}  // namespace html
