// Pages of paper: a document cut into pieces, with header, remarks and footer around it.
#pragma once

#include "html/layout.h"

namespace html {

// A stretch of a layout, shown with its upper left corner at `at`.
struct Piece {
  const Layout* layout = nullptr;
  int top = 0, bottom = 0;
  ui::Point at;
};
using Page = std::vector<Piece>;

// In pixels (see layout.h).
struct Paper {
  ui::Size size;
  ui::Rect margins;   // widths, not places
  double shrink = 1;  // how many of these pixels stand in one on paper
  int Width() const { return size.cx - margins.left - margins.right; }
  int Height() const { return size.cy - margins.top - margins.bottom; }
};

// The same sheet of paper, on which everything becomes so small that `width` fits between the margins.
HTML_EXPORT Paper Shrunk(const Paper& paper, int width);

struct Content {
  const Layout* data = nullptr;
  // Each may be null. The remarks stand on the first page, below the header.
  const Layout *header = nullptr, *remarks = nullptr, *footer = nullptr;
  bool headerEverywhere = false, footerEverywhere = false;  // else on the first page
  // Keeps paragraphs whole and repeats the heads of tables that go on.
  bool automaticBreaks = false;
};

HTML_EXPORT bool PartsFit(const Content& content, const Paper& paper);  // with half an inch left for the data
HTML_EXPORT std::vector<Page> MakePages(const Content& content, const Paper& paper);

// What is seen of a page, in the order in which it has to be painted. Places are on the page.
class Painter {
 public:
  virtual void Paint(const Fill& fill) = 0;
  virtual void Paint(const Image& image) = 0;
  virtual void Paint(const Word& word, const ui::FontSpec& font) = 0;

 protected:
  ~Painter() = default;
};
HTML_EXPORT void Paint(const Page& page, Painter* painter);

}  // namespace html
