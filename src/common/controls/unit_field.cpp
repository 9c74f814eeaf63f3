/*
 * Shows a stored value in the user's unit in a dialog's hosted control and turns what is typed
 * back into the stored unit. Attach() comes first and gets the format, the converter and the
 * events. Show() and Read() then work on a pair: the stored value and what the control showed for
 * it. Without a control, Read() just returns the value held.
 */
#include "common/controls/unit_field.h"

#include "com/module.h"
#include "common/identifiers.h"
#include "common/raised.h"
#include "common/values/unit_converter.h"
#include "common/values/values.h"
#include "ui/dialogs/dialog.h"
#include "ui/dialogs/hosted_control.h"

namespace common {

HRESULT GetDefaultUnitFormat(voskSurveyUOMType type, com::Ref<IUOMFormat>* format) {
  // In the order of voskSurveyUOMType, counted from voskSurveyUOMLength. A new type needs its
  // entry at the same place and a wider range check.
  static constexpr GUID kCategories[] = {
      UOMCategory_Length,   UOMCategory_Angle,         UOMCategory_Direction,     UOMCategory_Temperature,
      UOMCategory_Pressure, UOMCategory_GCSCoordinate, UOMCategory_PCSCoordinate, UOMCategory_Height};
  if (type < voskSurveyUOMLength || type > voskSurveyUOMHeight) return E_INVALIDARG;
  com::Ref<IUOMFormatEnvironment> formats;
  com::Ref<IHostIdentifier> category;
  RETURN_IF_FAILED(com::CreateObject(CLSID_UOMFormatEnvironment, &formats));
  RETURN_IF_FAILED(CreateUID(kCategories[type - voskSurveyUOMLength], &category));
  RETURN_IF_FAILED(formats->GetDefaultFormat(category, format->Out()));
  return *format ? S_OK : E_FAIL;
}

HRESULT UnitField::Attach(ui::HWND dialog, int control, voskSurveyUOMType type, std::function<void()> typed) {
  Detach();
  type_ = type;
  const auto found = ui::GetDlgControl<IUOMControl>(dialog, control);
  if (!found) return E_FAIL;
  RETURN_IF_FAILED(GetDefaultUnitFormat(type, &format_));
  RETURN_IF_FAILED(com::CreateObject(CLSID_UnitManager, &units_));
  RETURN_IF_FAILED(found->putref_Format(format_));
  found->put_BorderStyle(bsFlat);  // as an edit field has it
  // Set only once format and converter are there, so the other methods need to test nothing but
  // `control_`.
  control_ = found;
  return events_.Connect(control_,
                         [this, typed = std::move(typed)](int32_t event, const com::Arguments&, VARIANT*) {
                           if (event == DISPID_IUOMControlEvents_ValueChanged && !showing_ && typed) typed();
                         });
}

void UnitField::Detach() {
  events_.Disconnect();
  control_.Reset();
}

void UnitField::Show(const VARIANT& value) {
  value_ = com::Variant(value);
  if (!control_ || FAILED(units_->ConvertUI2SI(value, type_, shown_.Out(), VARIANT_TRUE))) return;
  // While this is raised, a ValueChanged that the calls below cause isn't taken for typing.
  const Raised showing(&showing_);
  if (shown_.vt == VT_R8) control_->putref_Format(WithDecimalsFor(shown_.dblVal, format_));
  // If the control refuses the value, what it holds instead counts as shown, so Read() sees no
  // input and returns the original.
  if (FAILED(control_->put_Value(shown_))) control_->get_Value(shown_.Out());
}

HRESULT UnitField::Read(com::Variant* value) {
  com::Variant typed;
  if (control_) {
    RETURN_IF_FAILED(control_->get_Value(typed.Out()));
    // An untouched field skips the conversion, so the stored value comes back without rounding.
    if (!SameValue(typed, shown_)) {
      RETURN_IF_FAILED(units_->ConvertUI2SI(typed, type_, value_.Out(), VARIANT_FALSE));
      // Now the pair matches again, and another Read() has nothing to convert.
      shown_ = typed;
    }
  }
  *value = value_;
  return S_OK;
}

void UnitField::SetReadOnly(bool readOnly) {
  if (control_) control_->put_ReadOnly(readOnly ? VARIANT_TRUE : VARIANT_FALSE);
}

void UnitField::Focus() {
  int32_t window = 0;
  if (control_ && SUCCEEDED(control_->get_Window(&window))) ui::FocusControl(static_cast<ui::HWND>(window));
}

}  // namespace common
