// A value with its unit in a tool's form. Tells apart what a person has typed from what the form has filled
// in.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "com/events.h"
#include "idl/inputkit.h"
#include "idl/survey_editor.h"
#include "ui/types.h"

namespace common {

class UnitBox {
 public:
  struct Events {
    std::function<void()> entered = {}, typed = {}, left = {};
  };
  void Attach(ui::HWND dialog, int control, Events events);
  void Detach() { listener_.Disconnect(); }

  void SetFormat(IUOMFormat* format);
  void SetLeast(std::optional<double> least);  // what may be typed, in the format's unit
  void SetReadOnly(bool readOnly);
  // In the format's unit. A number that nobody has typed over isn't written again: that would undo what a
  // person has marked.
  void Fill(std::optional<double> value);
  // The same for accuracies: the format gets the decimals that they need.
  void Fill(std::optional<double> value, const com::Ref<IUOMFormat>& format);
  void FillAsTyped(std::optional<double> value);

  bool typed() const { return typed_; }
  bool unreadable() const { return unreadable_; }  // what stands there is left as it is
  // False: nothing new. The same text as before is nothing new: storing it would put everything that was
  // computed from the value out of date.
  bool Read(std::optional<double>* value);
  void Forget() { typed_ = unreadable_ = false; }
  // The form has let go of the value that was shown: it is new when it is typed again.
  void ForgetShown() { shown_.reset(); }

 private:
  void Write(std::optional<double> value);
  com::Ref<IUOMControl> control_;
  com::Listener listener_;
  bool filling_ = false, typed_ = false, unreadable_ = false;
  std::optional<std::u16string> shown_ = u"";
};

}  // namespace common
