/*
 * Measures text in outline fonts and splits it by the font file that can show each character.
 * Width and Runs walk the text, let FaceWith pick the main or a spare face, and add up the
 * advances cached there. Faces and their caches are shared between fonts, so For, Width and Runs
 * hold Typeface's lock.
 */
#include "ui/drawing/outline_text.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <map>
#include <memory>
#include <unordered_map>

#include "ui/drawing/typeface.h"

namespace ui {

struct OutlineFont::Face {
  std::string file;
  FT_Face face = nullptr;
  mutable std::unordered_map<char32_t, double> advances;  // below 0: the face lacks the character

  double Advance(char32_t character) const {
    // The -1 goes in first and stays if there is no face, no glyph or a failed load, so misses are
    // remembered too. Advances are shares of the em: 1024 units of 2048 give 0.5.
    const auto [known, isNew] = advances.try_emplace(character, -1);
    if (!isNew || !face) return known->second;
    const FT_UInt glyph = FT_Get_Char_Index(face, character);
    if (glyph != 0 && !FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE))
      known->second = static_cast<double>(face->glyph->metrics.horiAdvance) / face->units_per_EM;
    return known->second;
  }
  static Face* Open(const std::string& file) {
    // Entries are never removed and do not move, so the returned pointers stay valid. A file
    // without a usable face is kept as well and not tried again.
    static auto* const open = new std::map<std::string, Face>;
    const auto [face, isNew] = open->try_emplace(file);
    if (isNew) {
      face->second.file = file;
      face->second.face = OpenFontFile(file);
    }
    return &face->second;
  }
};

OutlineFont::OutlineFont(const std::string& file) : face_(Face::Open(file)) {
  for (const std::string& spare : SpareFontFiles(file.find("Bold") != file.npos))
    spares_.push_back(Face::Open(spare));
  if (!face_->face) return;
  ascent_ = static_cast<double>(face_->face->ascender) / face_->face->units_per_EM;
  descent_ = static_cast<double>(-face_->face->descender) / face_->face->units_per_EM;
}

const OutlineFont& OutlineFont::For(const FontSpec& spec) {
  static auto* const known = new std::map<std::string, std::unique_ptr<OutlineFont>>;
  const std::lock_guard lock(Typeface::Lock());
  // Specs that lead to the same file share one font.
  std::unique_ptr<OutlineFont>& font = (*known)[FontFileOf(spec)];
  if (!font) font.reset(new OutlineFont(FontFileOf(spec)));
  return *font;
}

const OutlineFont::Face& OutlineFont::FaceWith(char32_t character) const {
  if (face_->Advance(character) >= 0) return *face_;
  for (const Face* spare : spares_) {
    if (spare->Advance(character) >= 0) return *spare;
  }
  // No face has the character; Advance then gives -1, which the callers count as width 0.
  return *face_;
}

const std::string& OutlineFont::file() const { return face_->file; }

double OutlineFont::Width(std::u16string_view text) const {
  const std::lock_guard lock(Typeface::Lock());
  double width = 0;
  for (std::size_t at = 0; at < text.size();) {
    const char32_t character = NextCharacter(text, &at);
    width += std::max(0.0, FaceWith(character).Advance(character));
  }
  return width;
}

std::vector<OutlineFont::Run> OutlineFont::Runs(std::u16string_view text) const {
  const std::lock_guard lock(Typeface::Lock());
  std::vector<Run> runs;
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t start = at;
    const char32_t character = NextCharacter(text, &at);
    const Face& face = FaceWith(character);
    // Comparing addresses is enough, as Open keeps one Face per file.
    if (runs.empty() || runs.back().file != &face.file) runs.push_back({&face.file, text.substr(start, 0)});
    Run& run = runs.back();
    // The view grows over the caller's text without copying, so that text must outlive the runs.
    run.text = std::u16string_view(run.text.data(), run.text.size() + at - start);
    run.width += std::max(0.0, face.Advance(character));
  }
  return runs;
}

}  // namespace ui
