/*
 * Draws one page on a device context at a zoom. `PaintOnScreen` makes a painter for a single call
 * and hands it to `Paint`, which calls back for fills, images and words. Each position is scaled
 * and rounded to whole pixels on its own. Fonts are created when a word first needs them and kept
 * until the painter goes.
 */
#include <algorithm>
#include <cmath>

#include "html/painters.h"
#include "ui/drawing/canvas.h"
#include "ui/drawing/outline_text.h"
#include "ui/drawing/scaled_picture.h"

namespace html {
namespace {

class ScreenPainter final : public Painter {
 public:
  ScreenPainter(ui::HDC dc, double zoom) : canvas_(dc), zoom_(zoom) {
    ui::SetBkMode(canvas_, ui::TRANSPARENT);
  }
  ~ScreenPainter() {
    // A font must not be deleted while it is selected into a device context, so a stock font takes
    // its place first.
    canvas_.Font(ui::GetStockObject(ui::DEFAULT_GUI_FONT));
    for (const auto& [spec, font] : fonts_) ui::DeleteObject(font);
  }

  void Paint(const Fill& fill) override {
    ui::Rect place = Scaled(fill.place);
    place.right = std::max(place.right, place.left + 1);  // thin lines stay visible
    place.bottom = std::max(place.bottom, place.top + 1);
    canvas_.Fill(place, fill.color);
  }
  void Paint(const Image& image) override { ui::DrawScaled(canvas_, Scaled(image.place), *image.picture); }
  void Paint(const Word& word, const ui::FontSpec& spec) override {
    const ui::HFONT font = FontFor(spec);
    if (!font) return;
    canvas_.Font(font).TextColor(word.color);
    // Words are placed by their baseline but drawn from their top edge, hence the ascent comes
    // off.
    const int ascent = ui::GetTextMetrics(font).ascent;
    const ui::Point at = {Scaled(word.place.left), Scaled(word.baseline) - ascent};
    // Letters of whole pixels may need so much more room than on paper that the gap to the next word is gone.
    const int room = Scaled(word.place.right) - Scaled(word.place.left) + Scaled(spec.height) / 8;
    // Combining marks start at 0x300, and right-to-left scripts and surrogates lie above it. Such
    // letters can't be placed one by one, so these words go out whole.
    const bool simple = std::all_of(word.text.begin(), word.text.end(), [](char16_t c) { return c < 0x300; });
    if (!simple || ui::MeasureText(font, word.text).cx <= room)
      return void(ui::TextOut(canvas_, at, word.text));
    const ui::OutlineFont& outline = ui::OutlineFont::For(spec);
    double x = 0;
    for (const char16_t& letter : word.text) {
      const std::u16string_view text(&letter, 1);
      ui::TextOut(canvas_, {at.x + static_cast<int>(std::lround(x)), at.y}, text);
      // The sum stays unrounded, or errors would add up: widths of 5.4 put letters at 0, 5, 11 and
      // 16.
      x += outline.Width(text) * spec.height * zoom_;
    }
  }

 private:
  int Scaled(int length) const { return static_cast<int>(std::lround(length * zoom_)); }
  ui::Rect Scaled(const ui::Rect& rect) const {
    return {Scaled(rect.left), Scaled(rect.top), Scaled(rect.right), Scaled(rect.bottom)};
  }
  ui::HFONT FontFor(const ui::FontSpec& spec) {
    const auto known =
        std::find_if(fonts_.begin(), fonts_.end(), [&](const auto& font) { return font.first == spec; });
    if (known != fonts_.end()) return known->second;
    ui::FontSpec scaled = spec;
    scaled.height = -Scaled(spec.height);
    const ui::HFONT font = scaled.height == 0 ? 0 : ui::CreateFont(scaled);  // too small to be seen
    // A null font is remembered as well, so tiny text is skipped without another try.
    fonts_.emplace_back(spec, font);
    return font;
  }

  ui::Canvas canvas_;
  double zoom_;
  std::vector<std::pair<ui::FontSpec, ui::HFONT>> fonts_;
};

}  // namespace

void PaintOnScreen(const Page& page, ui::HDC dc, double zoom) {
  ScreenPainter painter(dc, zoom);
  Paint(page, &painter);
}

}  // namespace html
