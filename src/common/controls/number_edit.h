// Numbers in edit fields, written as the user writes them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "idl/types.h"
#include "ui/types.h"

namespace common {

// One per field, for as long as the field lives: it remembers what it showed.
class NumberEdit {
 public:
  enum class Content {
    Empty,
    Number,
    Begun,  // "-", "1,": no number yet, but one more digit makes it one
    Bad,
  };

  // `isLarge`: such as a map's scale, where "5,000" is plain.
  explicit NumberEdit(ui::HWND edit = 0, bool isLarge = false) : edit_(edit), isLarge_(isLarge) {}

  // VT_R8, VT_I4 and VT_I2; false for others. Below 0 decimals: as many as the value needs. `allowExponent`
  // shows small values that the decimals would round away with an exponent.
  bool SetValue(const VARIANT& value, int decimals = -1, bool allowExponent = false);
  // `value` is set to VT_R8 by a number only.
  Content GetValue(VARIANT* value) const;

  // The same for values that may be missing: NaN stands for the empty field.
  void Show(double value, int decimals = -1, bool allowExponent = false);
  // False when the text is no number: the user hears it and finds the focus there, `value` stays. A text left
  // as shown gives the value shown, with all the digits that the screen hasn't.
  bool Read(double* value) const;

  // For EN_CHANGE. A text that can't become a number gives way to the one before, and the user goes on behind
  // the same digits. Points and commas stay. Whether anything has changed.
  bool Follow();

 private:
  std::optional<double> Parse(std::u16string_view text) const;

  ui::HWND edit_;
  bool isLarge_;
  double shown_ = 0;
  std::u16string shownText_;  // empty: nothing was shown
  std::u16string followed_;
};

}  // namespace common
