/*
 * Writes numbers into an edit field and reads them back without losing digits. Show() remembers
 * the value and the text it became, and Read() returns that value while the text is the same.
 * Follow() keeps a separate copy of the last text it accepted and goes back to it when typing
 * leads nowhere.
 */
#include "common/controls/number_edit.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "com/variant.h"
#include "common/values/number_text.h"
#include "os/locale.h"
#include "ui/windows/window.h"

namespace common {

bool NumberEdit::SetValue(const VARIANT& value, int decimals, bool allowExponent) {
  if (value.vt != VT_R8 && value.vt != VT_I4 && value.vt != VT_I2) return false;
  com::Variant number(value);
  if (FAILED(number.ChangeType(VT_R8))) return false;
  ui::SetWindowText(edit_, FormatLocaleNumber(number.dblVal, decimals, allowExponent));
  return true;
}

std::optional<double> NumberEdit::Parse(std::u16string_view text) const {
  return isLarge_ ? os::UserLocale().ParseNumber(text) : ReadMeasure(text);
}

NumberEdit::Content NumberEdit::GetValue(VARIANT* value) const {
  const std::u16string text = ui::GetWindowText(edit_);
  if (text.empty()) return Content::Empty;
  // `value` is overwritten without being cleared, so it must own nothing beforehand.
  if (const auto number = Parse(text)) {
    *value = com::Variant(*number).Detach();
    return Content::Number;
  }
  return Parse(text + u'0') ? Content::Begun : Content::Bad;
}

void NumberEdit::Show(double value, int decimals, bool allowExponent) {
  if (std::isnan(value)) {
    ui::SetWindowText(edit_, u"");
  } else {
    SetValue(com::Variant(value), decimals, allowExponent);
  }
  shown_ = value;
  shownText_ = ui::GetWindowText(edit_);
}

bool NumberEdit::Read(double* value) const {
  // 1.23456 shown with two decimals is "1.23" and still reads as 1.23456.
  if (!shownText_.empty() && ui::GetWindowText(edit_) == shownText_) {
    *value = shown_;
    return true;
  }
  com::Variant read;
  switch (GetValue(&read)) {
    case Content::Empty:
      *value = std::numeric_limits<double>::quiet_NaN();
      return true;
    case Content::Number:
      *value = read.dblVal;
      return true;
    // Begun text such as "-" is refused here, though Follow() lets it pass.
    default:
      ui::MessageBeep();
      ui::SetFocus(edit_);
      return false;
  }
}

bool NumberEdit::Follow() {
  std::u16string typed = ui::GetWindowText(edit_);
  if (typed == followed_) return false;
  // Another language's decimal sign stays, for Read() to refuse: "0.005" without it would become "0005".
  const bool signs =
      typed.find_first_not_of(u"0123456789+-.,") == typed.npos && typed.find_first_of(u".,") != typed.npos;
  com::Variant ignored;
  if (signs || GetValue(&ignored) != Content::Bad) {
    followed_ = std::move(typed);
    return true;
  }
  uint32_t caret = 0;
  ui::SendMessage(edit_, ui::EM_GETSEL, 0, reinterpret_cast<ui::LPARAM>(&caret));
  // The caret is kept by its distance from the end: "12" mistyped as "1x2" has the caret at 2 with
  // one character behind it, so it returns to 2 - 1 = 1.
  const std::size_t behind = std::min(typed.size() - caret, followed_.size());
  ui::MessageBeep();
  // An EN_CHANGE that this causes finds the text equal to `followed_` and ends at the first test.
  ui::SetWindowText(edit_, followed_);
  const std::size_t at = followed_.size() - behind;
  ui::SendMessage(edit_, ui::EM_SETSEL, at, static_cast<ui::LPARAM>(at));
  ui::SetFocus(edit_);
  return false;
}

}  // namespace common
