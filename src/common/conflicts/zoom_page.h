#pragma once

#include <cmath>

#include "common/conflicts/conflict_list.h"
#include "common/controls/number_edit.h"
#include "common/pages/property_page.h"

namespace common {

template <class Settings, class Option>
ConflictZoom ZoomOptionOf(Settings* extension, HRESULT (Settings::*get)(Option*)) {
  auto option = static_cast<Option>(ConflictZoom::kRelative);
  (extension->*get)(&option);
  return static_cast<ConflictZoom>(option);
}

template <class Settings>
ConflictZoomSettings ZoomSettingsOf(Settings* extension) {
  ConflictZoomSettings settings;
  settings.option = ZoomOptionOf(extension, &Settings::get_ZoomOption);
  extension->get_ZoomPercent(&settings.percent);
  extension->get_FixedScale(&settings.fixedScale);
  double factor = settings.relativeScale;
  extension->get_RelativeScale(&factor);
  if (!std::isnan(factor)) settings.relativeScale = factor;  // older maps may have none
  return settings;
}

// Controls in the calling deliverable's resources.
struct ZoomPageControls {
  int byPercent = 0, percent = 0;
  int byScale = 0, scale = 0;
  int byFactor = 0, factor = 0;
};

// What the page does with its controls.
class ZoomForm {
 public:
  explicit ZoomForm(const ZoomPageControls& controls) : controls_(controls) {}
  void Show(ui::HWND page, const ConflictZoomSettings& settings);
  // Only the value that belongs to the option is read. False: no option is chosen.
  bool Read(ConflictZoomSettings* settings);
  bool OnCommand(int id, int code);  // true: something has changed

 private:
  void EnableInputs();
  void ReadFactor();
  bool Checked(int id) const;

  const ZoomPageControls& controls_;
  ui::HWND page_ = 0;
  NumberEdit factor_;
  double typedFactor_ = 1;
};

// The page on which the user chooses how near a conflict window shows its conflicts. `Settings` is the
// interface of the extension that keeps it.
template <class Self, class Settings>
class ZoomPage : public EditablePage<Self> {
 public:
  ZoomPage(const ui::PageResources& texts, const ZoomPageControls& controls)
      : EditablePage<Self>(texts), form_(controls) {}

  HRESULT Apply() override {
    const auto extension = this->template FirstObject<Settings>();
    ConflictZoomSettings settings;
    if (!extension) return E_FAIL;
    if (!form_.Read(&settings)) return S_OK;
    RETURN_IF_FAILED(Put(extension, &Settings::put_ZoomOption, settings.option));
    switch (settings.option) {
      case ConflictZoom::kPercent:
        RETURN_IF_FAILED(extension->put_ZoomPercent(settings.percent));
        break;
      case ConflictZoom::kFixedScale:
        RETURN_IF_FAILED(extension->put_FixedScale(settings.fixedScale));
        break;
      case ConflictZoom::kRelative:
        RETURN_IF_FAILED(extension->put_RelativeScale(settings.relativeScale));
        break;
    }
    this->SetDirty(false);
    return S_OK;
  }

 private:
  void Load() override {
    if (const auto extension = this->template FirstObject<Settings>())
      form_.Show(this->hwnd(), ZoomSettingsOf(extension.get()));
  }
  void OnCommand(int id, int code) override {
    if (form_.OnCommand(id, code)) this->SetDirty(true);
  }
  template <class Option>
  static HRESULT Put(Settings* extension, HRESULT (Settings::*put)(Option), ConflictZoom option) {
    return (extension->*put)(static_cast<Option>(option));
  }

  ZoomForm form_;
};

}  // namespace common
