// A line of text whose parts have colours of their own, class "RichEdit20A". It reports every change of its
// text (EN_UPDATE, EN_CHANGE) and when it scrolls to the side (EN_HSCROLL).
//
//   auto* line = ui::FindHandler<ui::RichLine>(window);
//   line->Append(u"Parcel", {.text = ui::Rgb(0, 0, 160)});
//   line->Append(u" | ", kSeparatorColors);
//
// What a program sets can't be undone by the user; what he types takes the colours of the text before it.
#pragma once

#include <optional>
#include <vector>

#include "ui/controls/edit_view.h"

namespace ui {

struct TextColors {
  Color text = kNoColor;  // kNoColor: the window's
  Color back = kNoColor;
  friend bool operator==(const TextColors&, const TextColors&) = default;
};

class UI_EXPORT RichLine : public EditView {
 public:
  TextColors ColorsAt(std::size_t position) const;
  // For all of the text, and for what comes into an empty field.
  void SetDefaultColors(const TextColors& colors);
  void SetBackground(Color color);  // kNoColor: as the system has it

  void Append(std::u16string_view text, const TextColors& colors);
  void Replace(std::size_t from, std::size_t to, std::u16string_view text, const TextColors& colors);

 protected:
  void DrawPiece(Canvas& canvas, Point at, std::size_t start, std::u16string_view piece) override;
  void TextChanged(const EditText::Change& change) override;
  void DrawBack(Canvas& canvas, const Rect& rect) override;
  void Scrolled() override { Notify(EN_HSCROLL); }

 private:
  std::vector<TextColors> colors_;  // one for each character
  TextColors default_;
  std::optional<TextColors> next_;  // for the text being inserted
  Color background_ = kNoColor;
};

}  // namespace ui
