#pragma once

#include <functional>

#include "common/controls/number_edit.h"
#include "common/pages/page_dialog.h"
#include "common/pages/property_page.h"
#include "common/renderers/line_lengths.h"
#include "common/tool_forms/unit_box.h"
#include "common/values/unit_converter.h"

namespace common {

// The controls of a page on which people choose how long lines are drawn.
class LengthForm {
 public:
  // Numbers of the dialog's controls; a button for each type.
  struct Parts {
    int types[3];
    int pixels, mapUnits;
  };
  LengthForm(const Parts& parts, std::function<void()> changed)
      : parts_(parts), changed_(std::move(changed)) {}
  ~LengthForm() { mapUnits_.Detach(); }

  void Show(const ui::Dialog& page, const LineLengths& lengths);
  void OnCommand(int id, int code);
  // What can't be a length stays as it was; the user hears it.
  void Read(LineLengths* lengths);

 private:
  void ShowType();
  double Convert(double length, bool toMap);  // from or to the user's unit

  const Parts parts_;
  std::function<void()> changed_;
  const ui::Dialog* page_ = nullptr;
  int32_t type_ = 0;
  NumberEdit pixels_;
  UnitBox mapUnits_;  // in the user's unit
  UnitConverter units_;
  com::Ref<IUnitbase> mapUnit_;
  bool filling_ = false;
};

// Lets the user change a renderer's lengths on such a page, which edits an `Edited`. False: he cancelled, and
// had applied nothing.
template <class Edited, class I, class Unit>
bool AskForLengths(ui::HWND owner, std::u16string_view title, const CLSID& page, IUnknown* renderer,
                   const LengthMembers<I, Unit>& members) {
  const auto settings = com::Query<I>(renderer);
  com::Ref<Edited> edited;
  if (!settings || FAILED(com::Create(&edited, members.Read(settings.get())))) return false;
  const LineLengths before = edited->lengths();
  if (!AskOnPage(owner, title, page, {edited}, voskSurveyPropertyDlgTabbed) && edited->lengths() == before)
    return false;
  members.Write(edited->lengths(), settings.get());
  return true;
}

// A page with these controls. `members` are those of the object that it changes.
template <class Self, class I, class Unit, const LengthMembers<I, Unit>& members>
class LengthPageBase : public PropertyPage<Self> {
 public:
  LengthPageBase(const ui::PageResources& texts, const LengthForm::Parts& parts)
      : PropertyPage<Self>(texts), form_(parts, [this] { this->SetDirty(true); }) {}

  HRESULT Apply() override {
    if (!settings_ || !this->hwnd()) return S_OK;
    LineLengths lengths = members.Read(settings_.get());
    form_.Read(&lengths);
    members.Write(lengths, settings_.get());
    this->SetDirty(false);
    return S_OK;
  }

 private:
  bool OnInitDialog() override {
    settings_ = this->template FirstObject<I>();
    form_.Show(*this, settings_ ? members.Read(settings_.get()) : LineLengths());
    return true;
  }
  void OnCommand(int id, int code) override { form_.OnCommand(id, code); }

  com::Ref<I> settings_;
  LengthForm form_;
};

}  // namespace common
