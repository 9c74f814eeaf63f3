// Text measured without regard to pixels, for pages that have the same words on each line at any size and on
// paper. Widths count in letter sizes: 12 pixels high, a text of width 2.5 is 30 pixels long.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "ui/drawing/text.h"

namespace ui {

class UI_EXPORT OutlineFont {
 public:
  // Size, underline and the like don't matter. The font lives as long as the process.
  static const OutlineFont& For(const FontSpec& spec);

  const std::string& file() const;
  double ascent() const { return ascent_; }
  double descent() const { return descent_; }
  double Width(std::u16string_view text) const;

  // The pieces of a line whose characters one font file has.
  struct Run {
    const std::string* file;
    std::u16string_view text;
    double width = 0;
  };
  std::vector<Run> Runs(std::u16string_view text) const;

 private:
  struct Face;
  explicit OutlineFont(const std::string& file);
  const Face& FaceWith(char32_t character) const;
  Face* face_;  // these are shared by all fonts and never freed
  std::vector<Face*> spares_;
  double ascent_ = 0, descent_ = 0;
};

}  // namespace ui
