// One font file at one size: its glyphs as small pictures, rendered when first needed and kept.
#pragma once

#include <array>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "ui/drawing/text.h"

struct FT_FaceRec_;

namespace ui {

// The face of a font file; null when the file is missing. Under Typeface::Lock.
FT_FaceRec_* OpenFontFile(const std::string& file);
std::string FontFileOf(const FontSpec& spec);
// With characters that the others lack, in the order in which they are asked.
std::array<std::string, 2> SpareFontFiles(bool bold);

struct Glyph {
  int left = 0;  // from the pen's place to the picture's corner; `top` counts upwards from the base line
  int top = 0;
  int width = 0;
  int rows = 0;
  int advance = 0;

  // Of each pixel twice, 0 to 255 in 16 bits; in one-bit glyphs 0 or 255. Rows are filled up to whole steps.
  std::vector<uint32_t> coverage;
  static constexpr int kStep = 8;

  std::size_t Stride() const { return static_cast<std::size_t>((width + kStep - 1) / kStep * kStep); }
  const uint32_t* Row(int y) const { return coverage.data() + static_cast<std::size_t>(y) * Stride(); }
};

class Typeface {
 public:
  // The face that stands for a description; shared by all fonts that look alike.
  static std::shared_ptr<Typeface> For(const FontSpec& spec);

  const TextMetrics& Metrics() const { return metrics_; }
  int UnderlineTop() const { return metrics_.ascent + 1; }

  // Glyphs and advances are read with this lock held: two threads may draw.
  static std::mutex& Lock();
  const Glyph& Smooth(char32_t character) { return Find(character, false); }
  const Glyph& OneBit(char32_t character) { return Find(character, true); }
  int Advance(char32_t character) {
    return character < kDirect ? DirectAdvance(character) : Smooth(character).advance;
  }

 private:
  static constexpr char32_t kDirect = 256;

  Typeface(FT_FaceRec_* face, int pixels, double angle);
  const Glyph& Find(char32_t character, bool oneBit);
  Glyph Render(char32_t character, bool oneBit);
  FT_FaceRec_* FaceWith(char32_t character) const;
  int DirectAdvance(char32_t character);

  FT_FaceRec_* face_;  // shared
  int pixels_;
  double angle_;
  TextMetrics metrics_;
  std::unique_ptr<Glyph> direct_[2][kDirect];
  std::unordered_map<char32_t, std::unique_ptr<Glyph>> others_[2];
};

// The character at `at`, moving it on; lone halves of a pair count as replacement characters.
inline char32_t NextCharacter(std::u16string_view text, std::size_t* at) {
  char32_t unit = text[(*at)++];
  if (unit < 0xD800 || unit > 0xDFFF) return unit;
  if (unit < 0xDC00 && *at < text.size() && text[*at] >= 0xDC00 && text[*at] <= 0xDFFF) {
    return 0x10000 + ((unit - 0xD800) << 10) + (text[(*at)++] - 0xDC00);
  }
  return 0xFFFD;
}

}  // namespace ui
