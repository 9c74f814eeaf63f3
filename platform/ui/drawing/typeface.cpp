/*
 * Finds font files for descriptions, opens them with FreeType and turns characters into glyph
 * pictures that are kept for reuse. Typeface::For is the way in: it picks file and pixel size and
 * returns a shared typeface per file, height and direction. Glyphs are rendered when first asked
 * for, from the typeface's own face or a spare one. Open faces are shared between typefaces and
 * each holds one working glyph at a time, so this work has to run under Typeface::Lock.
 */
#include "ui/drawing/typeface.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

#include <unistd.h>

#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <stdexcept>
#include <string>
#include <tuple>

#include "os/text.h"

namespace ui {

namespace {

// In order of preference; the first folder also supplies the path that is named when the file is
// in neither.
constexpr const char* kFolders[] = {"/usr/share/fonts/truetype/liberation2/",
                                    "/usr/share/fonts/truetype/liberation/"};

FT_Library Library() {
  // Started once, at first use. If it throws, the static stays unset and the next call tries
  // again.
  static const FT_Library library = [] {
    FT_Library created = nullptr;
    if (FT_Init_FreeType(&created)) throw std::runtime_error("the font library can't be started");
    // The older interpreter lets the fonts' own instructions put stems on whole pixels.
    FT_UInt version = 35;
    FT_Property_Set(created, "truetype", "interpreter-version", &version);
    return created;
  }();
  return library;
}

// Looks for parts of names in lower case, fixed ones before serif ones, and takes Sans if none
// fits. "Times New Roman" at weight 700 becomes LiberationSerif-Bold.ttf, while "MS Sans Serif"
// contains none of the parts and stays Sans.
std::string NameOf(const FontSpec& spec) {
  static constexpr std::u16string_view kFixed[] = {u"courier", u"fixed",    u"terminal",
                                                   u"console", u"consolas", u"mono"};
  static constexpr std::u16string_view kSerif[] = {u"times", u"ms serif", u"georgia",
                                                   u"roman", u"garamond", u"liberation serif"};
  std::u16string face = os::Lower(spec.face);
  auto oneOf = [&](const auto& names) {
    for (std::u16string_view name : names) {
      if (face.find(name) != std::u16string::npos) return true;
    }
    return false;
  };
  std::string family = spec.fixedPitch || oneOf(kFixed) ? "Mono" : oneOf(kSerif) ? "Serif" : "Sans";
  bool bold = spec.weight >= 600;
  std::string style = bold ? (spec.italic ? "BoldItalic" : "Bold") : spec.italic ? "Italic" : "Regular";
  return "Liberation" + family + "-" + style + ".ttf";
}

// The face of a file at one size, shared by texts of all directions and kept for good; null when the file is
// missing.
FT_Face FaceAt(const std::string& file, int pixels) {
  // The size belongs to the key because a face has one current size. The map has no lock of its
  // own and relies on the caller holding Typeface::Lock. A failed opening is kept as null and not
  // tried again.
  static auto* const open = new std::map<std::pair<std::string, int>, FT_Face>;
  const auto [entry, isNew] = open->try_emplace({file, pixels});
  FT_Face& face = entry->second;
  if (isNew) face = OpenFontFile(file);
  if (isNew && face) FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixels));
  return face;
}

FT_Face KnownFaceAt(const std::string& file, int pixels) {
  if (const FT_Face face = FaceAt(file, pixels)) return face;
  throw std::runtime_error("the font file " + file + " is missing (package fonts-liberation2)");
}

// The letters' size for a description: a positive height is that of the whole line.
int PixelsOf(const FontSpec& spec, const std::string& file) {
  constexpr int kUsual = 11, kLargest = 2000;
  if (spec.height == 0) return kUsual;
  // Limited before the sign is turned, as the smallest int has no positive counterpart: -12 gives
  // 12, -5000 gives 2000.
  if (spec.height < 0) return std::min(-std::max(spec.height, -kLargest), kLargest);
  const FT_Face face = KnownFaceAt(file, kUsual);
  // Line height per unit of letter size, from the font's unscaled measures. At a share of 1.15 a
  // line of 23 pixels gets letters of 20.
  double lineShare = static_cast<double>(face->ascender - face->descender) / face->units_per_EM;
  return std::clamp(static_cast<int>(std::lround(spec.height / lineShare)), 1, kLargest);
}

}  // namespace

// Null when the file can't be opened; otherwise the caller decides how long the face lives.
FT_FaceRec_* OpenFontFile(const std::string& file) {
  FT_Face face = nullptr;
  return FT_New_Face(Library(), file.c_str(), 0, &face) ? nullptr : face;
}

std::string FontFileOf(const FontSpec& spec) {
  // Asked for at each word that is measured, and files don't move.
  static auto* const found = new std::map<std::string, std::string>;
  // A separate lock, because Typeface::For calls in here while holding its own, and taking that
  // one again would hang.
  static auto* const lock = new std::mutex;
  const std::string name = NameOf(spec);
  const std::lock_guard guard(*lock);
  std::string& file = (*found)[name];
  for (const char* folder : kFolders) {
    // The first readable hit ends the search. A name not found stays empty and is looked for again
    // at the next call.
    if (file.empty() && access((folder + name).c_str(), R_OK) == 0) file = folder + name;
  }
  return file.empty() ? kFolders[0] + name : file;
}

std::array<std::string, 2> SpareFontFiles(bool bold) {
  const std::string folder = "/usr/share/fonts/truetype/";
  return {folder + (bold ? "dejavu/DejaVuSans-Bold.ttf" : "dejavu/DejaVuSans.ttf"),
          folder + "droid/DroidSansFallbackFull.ttf"};  // Chinese and Japanese
}

// One lock for all typefaces, since they share the library, the open faces and the caches.
std::mutex& Typeface::Lock() {
  static auto* lock = new std::mutex;
  return *lock;
}

std::shared_ptr<Typeface> Typeface::For(const FontSpec& spec) {
  using Key = std::tuple<std::string, int, int>;
  static auto* known = new std::map<Key, std::shared_ptr<Typeface>>;
  std::lock_guard lock(Lock());
  // Brings the direction into 0 to 3599, so equal directions share an entry: -900 becomes 2700 and
  // 3600 becomes 0. The second remainder is needed because the first can be negative.
  int escapement = (spec.escapement % 3600 + 3600) % 3600;
  Key key{FontFileOf(spec), spec.height, escapement};
  // Labels along lines have thousands of directions: beyond these only typefaces in use are kept.
  constexpr std::size_t kMostKept = 5000;
  if (known->size() > kMostKept) {
    // A count of 1 means that only this map still holds the typeface. The one being asked for is
    // spared, and those in use stay even above the limit.
    std::erase_if(*known,
                  [&](const auto& entry) { return entry.first != key && entry.second.use_count() == 1; });
  }
  std::shared_ptr<Typeface>& typeface = (*known)[key];
  // Also true for an entry left empty by an earlier call that threw.
  if (!typeface) {
    const std::string& file = std::get<0>(key);
    const int pixels = PixelsOf(spec, file);
    typeface.reset(new Typeface(KnownFaceAt(file, pixels), pixels, escapement * std::numbers::pi / 1800));
  }
  return typeface;
}

Typeface::Typeface(FT_FaceRec_* face, int pixels, double angle)
    : face_(face), pixels_(pixels), angle_(angle) {
  auto scaled = [&](int units) { return static_cast<double>(units) * pixels_ / face_->units_per_EM; };
  // The 0.05 keeps a tiny excess from costing a whole row: 10.04 gives 10, 10.06 gives 11.
  metrics_.ascent = static_cast<int>(std::ceil(scaled(face_->ascender) - 0.05));
  metrics_.descent = static_cast<int>(std::ceil(scaled(-face_->descender) - 0.05));
  metrics_.height = metrics_.ascent + metrics_.descent;
  metrics_.internalLeading = std::max(0, metrics_.height - pixels_);
  metrics_.maxWidth = static_cast<int>(std::ceil(scaled(face_->max_advance_width)));
  auto* os2 = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face_, FT_SFNT_OS2));
  metrics_.averageWidth = std::max(1, static_cast<int>(std::lround(scaled(os2 ? os2->xAvgCharWidth : 1000))));
}

// Spare faces are opened at the same pixel size, and a spare file that is missing is passed over.
// If no face has the character, the own face draws its sign for missing glyphs.
FT_FaceRec_* Typeface::FaceWith(char32_t character) const {
  if (FT_Get_Char_Index(face_, character) != 0) return face_;
  for (const std::string& file : SpareFontFiles(face_->style_flags & FT_STYLE_FLAG_BOLD)) {
    const FT_Face spare = FaceAt(file, pixels_);
    if (spare && FT_Get_Char_Index(spare, character) != 0) return spare;
  }
  return face_;
}

// Indexes the array unchecked, so the character must be below kDirect.
int Typeface::DirectAdvance(char32_t character) {
  const std::unique_ptr<Glyph>& known = direct_[0][character];
  return known ? known->advance : Find(character, false).advance;
}

// Glyphs sit behind pointers, so a returned reference stays valid when others are added, for as
// long as the typeface lives.
const Glyph& Typeface::Find(char32_t character, bool oneBit) {
  std::unique_ptr<Glyph>& glyph =
      character < kDirect ? direct_[oneBit][character] : others_[oneBit][character];
  if (!glyph) {
    glyph = std::make_unique<Glyph>(Render(character, oneBit));
    // Both kinds stand in the same places.
    if (oneBit) glyph->advance = Find(character, false).advance;
  }
  return *glyph;
}

Glyph Typeface::Render(char32_t character, bool oneBit) {
  Glyph glyph;
  // Control characters such as tabs and line ends take no room and have no pixels.
  if (character < 32 || character == 0x7F) return glyph;
  FT_Int32 how = oneBit ? FT_LOAD_TARGET_MONO : FT_LOAD_TARGET_NORMAL;
  const FT_Face face = FaceWith(character);
  if (FT_Load_Glyph(face, FT_Get_Char_Index(face, character), how)) return glyph;
  FT_GlyphSlot slot = face->glyph;
  // FreeType counts in 64ths of a pixel; adding 32 rounds: 469 gives 7. Taken before the turn, it
  // is the distance along the text, which TextOut turns itself.
  glyph.advance = static_cast<int>(slot->advance.x + 32) >> 6;
  if (angle_ != 0) {
    auto fixed = [](double value) { return static_cast<FT_Fixed>(std::lround(value * 0x10000)); };
    FT_Matrix turn{fixed(std::cos(angle_)), fixed(-std::sin(angle_)), fixed(std::sin(angle_)),
                   fixed(std::cos(angle_))};
    // Turns around the glyph's origin on the baseline. FreeType's y points up, so positive angles
    // go counter-clockwise.
    FT_Outline_Transform(&slot->outline, &turn);
  }
  // On failure the advance is already set, so the text keeps a gap of the right width.
  if (FT_Render_Glyph(slot, oneBit ? FT_RENDER_MODE_MONO : FT_RENDER_MODE_NORMAL)) return glyph;
  const FT_Bitmap& bitmap = slot->bitmap;
  glyph.left = slot->bitmap_left;
  glyph.top = slot->bitmap_top;
  glyph.width = static_cast<int>(bitmap.width);
  glyph.rows = static_cast<int>(bitmap.rows);
  // Filled with zeros, so the padding at the end of each row changes no pixel when it is blended.
  glyph.coverage.resize(glyph.Stride() * static_cast<std::size_t>(glyph.rows));
  for (int y = 0; y < glyph.rows; ++y) {
    const uint8_t* row = bitmap.buffer + static_cast<std::ptrdiff_t>(y) * bitmap.pitch;
    for (int x = 0; x < glyph.width; ++x) {
      // One-bit rows hold eight pixels per byte, leftmost in the highest bit: x = 10 is bit 5 of
      // byte 1.
      const uint32_t cover = oneBit ? (row[x >> 3] >> (7 - (x & 7)) & 1 ? 255 : 0) : row[x];
      // Puts the cover in both 16-bit halves, as Blend expects: 128 becomes 0x00800080.
      glyph.coverage[static_cast<std::size_t>(y) * glyph.Stride() + static_cast<std::size_t>(x)] =
          cover * 0x10001;
    }
  }
  return glyph;
}

}  // namespace ui
