/*
 * Keeps a list of colours in step with the text of an EditView. Append and Replace leave their
 * colours in next_ and change the text; TextChanged then updates the list, and DrawPiece reads it
 * to draw runs of equal colours.
 */
#include "ui/controls/rich_line.h"

namespace ui {

TextColors RichLine::ColorsAt(std::size_t position) const {
  return position < colors_.size() ? colors_[position] : default_;
}

void RichLine::SetDefaultColors(const TextColors& colors) {
  default_ = colors;
  std::fill(colors_.begin(), colors_.end(), colors);
  Repaint();
}

void RichLine::SetBackground(Color color) {
  background_ = color;
  RepaintFrame();
}

void RichLine::Append(std::u16string_view text, const TextColors& colors) {
  Replace(Content().Length(), Content().Length(), text, colors);
}

void RichLine::Replace(std::size_t from, std::size_t to, std::u16string_view text, const TextColors& colors) {
  edit_.Select(from, to);
  // Must be set before the text changes, as TextChanged reads it, and cleared afterwards, or typed
  // text would take these colours too.
  next_ = colors;
  ReplaceSelection(text, EditText::Undoable::kNo);
  next_.reset();
}

void RichLine::TextChanged(const EditText::Change& change) {
  const auto at = static_cast<std::ptrdiff_t>(change.at);
  // Read before the erasing below, which may remove the entry. Text put at the very start in place
  // of other text takes the colours of the first character removed.
  const TextColors before = change.at > 0        ? colors_[change.at - 1]
                            : change.removed > 0 ? colors_[0]
                                                 : default_;
  const TextColors colors = next_.value_or(before);
  colors_.erase(colors_.begin() + at, colors_.begin() + at + static_cast<std::ptrdiff_t>(change.removed));
  colors_.insert(colors_.begin() + at, change.inserted, colors);
}

void RichLine::DrawBack(Canvas& canvas, const Rect& rect) {
  if (background_ == kNoColor) return EditView::DrawBack(canvas, rect);
  canvas.Fill(rect, background_);
  canvas.TextColor(GetSysColor(Enabled() ? COLOR_WINDOWTEXT : COLOR_GRAYTEXT));
}

void RichLine::DrawPiece(Canvas& canvas, Point at, std::size_t start, std::u16string_view piece) {
  // Kept because the loop changes the canvas colour; runs without a colour of their own need it,
  // and so does the caller afterwards.
  const Color plain = GetTextColor(canvas);
  for (std::size_t from = 0; from < piece.size();) {
    const TextColors colors = ColorsAt(start + from);
    std::size_t to = from + 1;
    while (to < piece.size() && ColorsAt(start + to) == colors) ++to;
    const std::u16string_view run = piece.substr(from, to - from);
    const Size size = MeasureText(Font(), run);
    if (colors.back != kNoColor) canvas.Fill(Rect::At(at, size), colors.back);
    canvas.TextColor(colors.text == kNoColor ? plain : colors.text);
    TextOut(canvas, at, run);
    at.x += size.cx;
    from = to;
  }
  canvas.TextColor(plain);
}

static const ControlClass<RichLine> kRegistered(u"RichEdit20A");

}  // namespace ui
