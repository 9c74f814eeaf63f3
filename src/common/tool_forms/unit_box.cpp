/*
 * Wraps a unit control and keeps apart what a person typed and what the form wrote. Events set
 * typed_, unless filling_ shows that the form itself is writing. shown_ holds the text the form
 * left there; Read compares with it to tell whether there is anything new. After storing, the form
 * calls Fill or Forget, since a successful Read leaves typed_ set.
 */
#include "common/tool_forms/unit_box.h"

#include "common/values/unit_converter.h"
#include "common/values/values.h"
#include "ui/dialogs/hosted_control.h"

namespace common {

void UnitBox::Attach(ui::HWND dialog, int control, Events events) {
  control_ = ui::GetDlgControl<IUOMControl>(dialog, control);
  if (control_) control_->put_BorderStyle(bsFlat);  // as edit fields have it
  listener_.Connect(control_, [this, events = std::move(events)](int32_t event, auto&&...) {
    if (filling_) return;
    if (event == DISPID_IUOMControlEvents_ValueChanged) typed_ = true;
    const auto& call = event == DISPID_IUOMControlEvents_ValueChanged ? events.typed
                       : event == DISPID_IUOMControlEvents_EnterFocus ? events.entered
                                                                      : events.left;
    if (call) call();
  });
}

// With another format the control lets go of what it can't read. An equal one changes nothing: it would undo
// what a person has marked.
void UnitBox::SetFormat(IUOMFormat* format) {
  com::Ref<IUOMFormat> now;
  VARIANT_BOOL isEqual = VARIANT_FALSE;
  if (!control_ || !format) return;
  if (SUCCEEDED(control_->get_Format(now.Out())) && now &&
      (com::SameObject(now, format) || (SUCCEEDED(now->IsEqual(format, &isEqual)) && isEqual)))
    return;
  filling_ = true;
  control_->putref_Format(format);
  if (unreadable_) Forget();
  com::String text;
  // The new format may write the same number differently. Unless a person has typed, that text
  // becomes the one to compare with, or Read would take it for a change.
  if (!typed_ && SUCCEEDED(control_->get_Text(text.Out()))) shown_ = text.str();
  filling_ = false;
}

void UnitBox::SetLeast(std::optional<double> least) {
  com::Variant minimum, maximum;
  if (!control_ || FAILED(control_->GetLimits(&minimum, &maximum))) return;
  // Setting the limits replaces both, so the present maximum is read and handed back.
  control_->SetLimits(least ? com::Variant(*least) : com::Variant(), maximum);
}

void UnitBox::SetReadOnly(bool readOnly) {
  if (!control_) return;
  filling_ = true;
  control_->put_ReadOnly(readOnly ? VARIANT_TRUE : VARIANT_FALSE);
  filling_ = false;
}

void UnitBox::Write(std::optional<double> value) {
  if (!control_) return;
  filling_ = true;
  if (value) {
    control_->put_Value(com::Variant(*value));
  } else {
    control_->put_Text(nullptr);
  }
  filling_ = false;
}

void UnitBox::Fill(std::optional<double> value) {
  com::Variant now;
  com::String text;
  if (!control_) return;
  control_->get_Text(text.Out());
  // After ForgetShown shown_ is empty and equals no text, so the value is written again.
  const bool touched = typed_ || unreadable_ || text != shown_;
  Forget();
  if (touched || FAILED(control_->get_Value(now.Out())) || NumberIn(now) != value) Write(value);
  control_->get_Text(text.Out());
  // The text is read back because the control decides how a number is written: 2.5 may stand there
  // as 2.50.
  shown_ = text.str();
}

void UnitBox::Fill(std::optional<double> value, const com::Ref<IUOMFormat>& format) {
  // The format comes first, so that Fill remembers the text as this format shows it. No value
  // counts as 0 for the decimals.
  SetFormat(WithDecimalsFor(value.value_or(0), format));
  Fill(value);
}

void UnitBox::FillAsTyped(std::optional<double> value) {
  Write(value);
  // With no text to compare with, Read takes the value as new. typed_ is set by hand, since Write
  // keeps the control's events out.
  shown_.reset();
  unreadable_ = false;
  typed_ = true;
}

bool UnitBox::Read(std::optional<double>* value) {
  com::String text;
  com::Variant number;
  if (!typed_ || !control_) return false;
  unreadable_ = false;
  // The assignment is meant: the old text typed again clears typed_ and answers false.
  if (SUCCEEDED(control_->get_Text(text.Out())) && text == shown_) return typed_ = false;
  if (FAILED(control_->get_Value(number.Out()))) {
    // typed_ stays set and *value is untouched, so the next Read tries again.
    unreadable_ = true;
    return false;
  }
  *value = NumberIn(number);
  return true;
}

}  // namespace common
