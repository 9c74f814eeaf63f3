// Numbers with units on pages and forms: kept in the engine's unit (metres, radians, ...), shown and typed in
// the user's.
//
//   common::UnitField height_;
//   height_.Attach(hwnd(), IDC_HEIGHT, voskSurveyUOMHeight, [this] { SetDirty(true); });    in OnInitDialog
//   height_.Show(com::Variant(12.5));
#pragma once

#include <functional>

#include "com/events.h"
#include "idl/inputkit.h"
#include "idl/kitbench.h"
#include "idl/survey_editor.h"
#include "ui/types.h"

namespace common {

// How values of this type are written unless a survey editor says otherwise. E_INVALIDARG: no such type.
HRESULT GetDefaultUnitFormat(voskSurveyUOMType type, com::Ref<IUOMFormat>* format);

class UnitField {
 public:
  // `typed` is called when the user changes what stands there; it may be empty. Fails without the control or
  // its format; the field then keeps its value.
  HRESULT Attach(ui::HWND dialog, int control, voskSurveyUOMType type, std::function<void()> typed);
  void Detach();

  void Show(const VARIANT& value);  // VT_R8, or missing
  // What was shown, to the last digit, as long as the user changed nothing. VT_EMPTY: nothing stands there.
  // Fails while something stands there that is no value.
  HRESULT Read(com::Variant* value);
  void SetReadOnly(bool readOnly);
  void Focus();

 private:
  com::Ref<IUOMControl> control_;
  com::Ref<IUOMFormat> format_;
  com::Ref<IUnitManager> units_;
  com::Listener events_;
  voskSurveyUOMType type_ = voskSurveyUOMLength;
  com::Variant value_, shown_;
  bool showing_ = false;
};

}  // namespace common
