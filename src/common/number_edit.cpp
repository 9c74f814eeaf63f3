/*
 * Moves numbers between an edit field and VARIANTs or doubles, in the user's locale. Show goes
 * through SetValue and Read through GetValue, which parses the window's text anew on each call;
 * the object itself holds just the handle. Follow uses GetValue too, to tell text that may still
 * become a number from text it has to put back.
 */
#include "common/number_edit.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "com/variant.h"
#include "common/number_text.h"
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

NumberEdit::Content NumberEdit::GetValue(VARIANT* value) const {
  const std::u16string text = ui::GetWindowText(edit_);
  if (text.empty()) return Content::Empty;
  if (const auto number = os::UserLocale().ParseNumber(text)) {
    *value = com::Variant(*number).Detach();
    return Content::Number;
  }
  // A zero stands for the digit still to come: "-" becomes "-0", which parses, so the number has
  // begun; "x" becomes "x0" and is bad.
  return os::UserLocale().ParseNumber(text + u'0') ? Content::Begun : Content::Bad;
}

void NumberEdit::Show(double value, int decimals, bool allowExponent) {
  if (std::isnan(value)) {
    ui::SetWindowText(edit_, u"");
  } else {
    SetValue(com::Variant(value), decimals, allowExponent);
  }
}

bool NumberEdit::Read(double* value) const {
  if (ui::GetWindowText(edit_) == FormatLocaleNumber(*value, -1)) return true;
  com::Variant read;
  switch (GetValue(&read)) {
    case Content::Empty:
      *value = std::numeric_limits<double>::quiet_NaN();
      return true;
    case Content::Number:
      *value = read.dblVal;
      return true;
    default:
      ui::MessageBeep();
      ui::SetFocus(edit_);
      return false;
  }
}

bool NumberEdit::Follow(std::u16string* text) {
  std::u16string typed = ui::GetWindowText(edit_);
  if (typed == *text) return false;
  com::Variant ignored;
  if (GetValue(&ignored) != Content::Bad) {
    *text = std::move(typed);
    return true;
  }
  uint32_t caret = 0;
  ui::SendMessage(edit_, ui::EM_GETSEL, 0, reinterpret_cast<ui::LPARAM>(&caret));
  // Counted from the end, as the text before the caret has changed: "12.5" with an x typed after
  // the 2 is "12x.5", caret 3, 2 characters behind it, so the caret goes to 4 - 2 = 2. The minimum
  // keeps the subtraction below from wrapping around when the old text is shorter than what is
  // behind.
  const std::size_t behind = std::min(typed.size() - caret, text->size());
  ui::MessageBeep();
  ui::SetWindowText(edit_, *text);
  const std::size_t at = text->size() - behind;
  ui::SendMessage(edit_, ui::EM_SETSEL, at, static_cast<ui::LPARAM>(at));
  ui::SetFocus(edit_);
  return false;
}

}  // namespace common
