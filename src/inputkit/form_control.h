// What all controls of this library have: border, look, Tab and whether they take input.
#pragma once

#include "com/events.h"
#include "common/controls/property_control.h"
#include "idl/inputkit.h"

namespace inputkit {

// The listeners to a control's events; `id` is the name that they know them by.
template <const GUID& id>
struct Sink : IDispatch {
  using Base = IDispatch;
  static constexpr GUID iid = id;
};

// `Self` has the numbers of its properties: kFontProperty, kBorderProperty and kAppearanceProperty.
template <class Self, class I, class Events>
class FormControl : public common::PropertyControl<Self, I, com::EventSource<Events>> {
 public:
  HRESULT put_TabStop(VARIANT_BOOL on) override {
    return this->Set(common::DISPID_TABSTOP, &tabStop_, on != VARIANT_FALSE, [&] {
      ui::ModifyStyle(this->hwnd(), ui::WS_TABSTOP, ui::FlagIf(tabStop_, ui::WS_TABSTOP));
    });
  }
  HRESULT get_TabStop(VARIANT_BOOL* on) override { return this->Get(tabStop_, on); }
  HRESULT put_Enabled(VARIANT_BOOL on) override {
    if ((on != VARIANT_FALSE) == enabled_) return S_OK;
    return this->Set(common::DISPID_ENABLED, &enabled_, on != VARIANT_FALSE, [&] {
      ui::EnableWindow(this->hwnd(), enabled_);
      EnabledChanged();
    });
  }
  HRESULT get_Enabled(VARIANT_BOOL* on) override { return this->Get(enabled_, on); }
  HRESULT put_BorderStyle(BorderStyleSettings style) override {
    if (style == border_) return S_OK;
    return this->Set(Self::kBorderProperty, &border_, style,
                     [&] { common::ApplyControlBorder(this->hwnd(), border_); });
  }
  HRESULT get_BorderStyle(BorderStyleSettings* style) override { return this->Get(border_, style); }
  HRESULT put_Appearance(AppearanceSettings appearance) override {
    if (appearance == appearance_) return S_OK;
    return this->Set(Self::kAppearanceProperty, &appearance_, appearance, [&] { AppearanceChanged(); });
  }
  HRESULT get_Appearance(AppearanceSettings* appearance) override {
    return this->Get(appearance_, appearance);
  }

 protected:
  explicit FormControl(AppearanceSettings appearance = ap3D) : appearance_(appearance) {}

  virtual void EnabledChanged() {}
  virtual void AppearanceChanged() {}

  ui::CreateParams WindowParams() const override {
    ui::CreateParams params = common::PropertyControl<Self, I, com::EventSource<Events>>::WindowParams();
    params.style |= ui::FlagIf(tabStop_, ui::WS_TABSTOP) | ui::FlagIf(border_ == bsFlat, ui::WS_BORDER) |
                    ui::FlagIf(!enabled_, ui::WS_DISABLED);
    params.exStyle = ui::FlagIf(border_ == bs3D, ui::WS_EX_CLIENTEDGE);
    return params;
  }

  // Whether the focus is in the control, or is about to go there.
  bool Holds(ui::HWND window) const {
    return window && this->hwnd() && (window == this->hwnd() || ui::IsChild(this->hwnd(), window));
  }

  bool tabStop_ = true;
  bool enabled_ = true;
  BorderStyleSettings border_ = bsNone;
  AppearanceSettings appearance_;
};

}  // namespace inputkit
