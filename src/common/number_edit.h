// Numbers in edit fields, written as the user writes them.
#pragma once

#include <string>

#include "idl/types.h"
#include "ui/types.h"

namespace common {

class NumberEdit {
 public:
  enum class Content {
    Empty,
    Number,
    Begun,  // "-", "1,": no number yet, but one more digit makes it one
    Bad,
  };

  explicit NumberEdit(ui::HWND edit) : edit_(edit) {}

  // VT_R8, VT_I4 and VT_I2; false for others. Below 0 decimals: as many as the value needs. `allowExponent`
  // shows small values that the decimals would round away with an exponent.
  bool SetValue(const VARIANT& value, int decimals = -1, bool allowExponent = false);
  // `value` is set to VT_R8 by a number only.
  Content GetValue(VARIANT* value) const;

  // The same for values that may be missing: NaN stands for the empty field.
  void Show(double value, int decimals = -1, bool allowExponent = false);
  // False when the text is no number: the user hears it and finds the focus there, `value` stays. It also
  // stays where the field still shows it: the screen has 15 digits of it, a double up to 17.
  bool Read(double* value) const;

  // For EN_CHANGE. `text` is the field's text so far. One that can't become a number gives way to it, and the
  // user goes on behind the same digits; any other takes its place. Whether the user changed anything.
  bool Follow(std::u16string* text);

 private:
  ui::HWND edit_;
};

}  // namespace common
