// Controls that are component classes, on any dialog. In a dialog's template they are named by ProgID or
// class id:
//
//   CONTROL "voskQuarto.Utility.Scale", IDC_SCALE, "HostedControl", WS_TABSTOP, 50, 25, 60, 12
//     BEGIN 1, 2  5, TRUE END                                      properties by number, set before it shows
//
//   auto scale = ui::GetDlgControl<IScale>(hwnd(), IDC_SCALE);     in OnInitDialog
//
// Three windows lie in each other: the host, which has the control's number in the dialog, the control's own,
// and what that holds. Help and keys are passed along exactly these levels.
#pragma once

#include "com/answer.h"
#include "com/module.h"
#include "com/object.h"
#include "com/variant.h"
#include "ui/windows/control_site.h"
#include "ui/windows/window.h"

namespace ui {

enum : uint32_t { CTRLINFO_EATS_RETURN = 1, CTRLINFO_EATS_ESCAPE = 2 };

}  // namespace ui

struct IHostedControl : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6B0E7F0C-2D5B-4A57-9C1E-5D3A5E0B7A41}"_guid;
  virtual HRESULT SetControlSite(ui::ControlSite* site) = 0;  // first, and null at the end; not counted
  virtual HRESULT Activate(ui::HWND parent, const ui::Rect* rect) = 0;  // creates its window
  virtual HRESULT Deactivate() = 0;
  virtual HRESULT SetObjectRect(const ui::Rect* rect) = 0;
  virtual HRESULT GetControlWindow(ui::HWND* window) = 0;
  virtual HRESULT TranslateAccelerator(const ui::Msg* msg) = 0;  // S_OK: used, S_FALSE: not
  virtual HRESULT GetControlInfo(uint32_t* info) = 0;            // CTRLINFO_...
};

namespace ui {

// The window that holds a control. Registered as "HostedControl"; cell editors and others derive from it.
class UI_EXPORT ControlHost : public Window, public ControlSite {
 public:
  ~ControlHost() override;

  // ProgID or class id in braces. The window exists already.
  HRESULT Load(std::u16string_view classText, std::span<const uint8_t> properties = {});
  HRESULT Load(com::Ref<IHostedControl> control, std::span<const uint8_t> properties = {});
  IHostedControl* control() const { return control_; }

  bool TranslateKey(const Msg& msg, uint32_t modifiers) override { return false; }
  Color BackColor() const override;

 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  void Unload();
  com::Ref<IHostedControl> control_;
  com::Ref<IHostedControl> leaving_;  // it may be in the middle of the event that closes its form
  std::u16string fault_;
};

// The control with a number in a dialog, by one of its interfaces; null: there is none.
UI_EXPORT IHostedControl* FindControl(HWND dialog, int id);
template <class I>
com::Ref<I> GetDlgControl(HWND dialog, int id) {
  return com::Query<I>(FindControl(dialog, id));
}

// The base of control classes; `More` are the interfaces of their own. The object handles its window's
// messages.
template <class Self, class... More>
class HostedControl : public com::Object<Self, IHostedControl, More...>, public Window {
 public:
  HRESULT SetControlSite(ControlSite* site) override {
    site_ = site;
    return S_OK;
  }
  HRESULT Activate(HWND parent, const Rect* rect) override {
    if (!rect) return E_POINTER;
    CreateParams params = WindowParams();
    params.parent = parent;
    params.rect = *rect;
    return Create(params) ? S_OK : E_FAIL;
  }
  HRESULT Deactivate() override {
    Destroy();
    return S_OK;
  }
  HRESULT SetObjectRect(const Rect* rect) override {
    if (!rect) return E_POINTER;
    if (hwnd()) MoveWindow(hwnd(), *rect);
    return S_OK;
  }
  HRESULT GetControlWindow(HWND* window) override { return com::Answer(hwnd(), window); }
  HRESULT TranslateAccelerator(const Msg*) override { return S_FALSE; }
  HRESULT GetControlInfo(uint32_t* info) override { return com::Answer(0, info); }

  void FinalRelease() { Destroy(); }  // its handlers still exist

 protected:
  virtual CreateParams WindowParams() const {
    return {.style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, .classStyle = CS_DBLCLKS};
  }
  ControlSite* site() const { return site_; }  // null while the control isn't on a form
  bool MayChange(int32_t property) const { return !site_ || site_->MayChange(property); }
  void Changed(int32_t property) const {
    if (site_) site_->OnChanged(property);
  }

 private:
  ControlSite* site_ = nullptr;
};

}  // namespace ui
