/*
 * Puts a component control into a window of a dialog and passes size, focus and keys on to it.
 * When the window is created, its text names the class; Load creates the object, gives it its site
 * and its stored properties, and then activates it. Unload goes the other way and serves failed
 * loads, destruction and replacement alike. If loading by name fails, the window stays and paints
 * the reason.
 */
#include "ui/dialogs/hosted_control.h"

#include <cstring>

#include "ui/controls/control.h"
#include "ui/dialogs/dialog_template.h"
#include "ui/drawing/canvas.h"

namespace ui {

namespace {

const ControlClass<ControlHost> kRegistered(u"HostedControl", CS_DBLCLKS);

// Number, type and value of each property, as the resource compiler writes them.
HRESULT SetProperties(IHostedControl* control, std::span<const uint8_t> data) {
  com::Ref<IDispatch> properties = com::Query<IDispatch>(control);
  auto take = [&](auto* value) {
    if (data.size() < sizeof(*value)) return false;
    std::memcpy(value, data.data(), sizeof(*value));
    data = data.subspan(sizeof(*value));
    return true;
  };
  while (!data.empty()) {
    int32_t number = 0;
    uint16_t type = 0, length = 0;
    com::Variant value;
    if (!take(&number) || !take(&type)) return E_UNEXPECTED;
    if (type == VT_BSTR) {
      if (!take(&length) || data.size() < length * 2u) return E_UNEXPECTED;
      std::u16string text(length, u'\0');
      std::memcpy(text.data(), data.data(), length * 2u);
      data = data.subspan(length * 2u);
      value = com::Variant(text);
    } else if (type == VT_BOOL) {
      // This gives the variant its type; the stored value is then copied over its content.
      value = com::Variant(false);
      if (!take(&value.boolVal)) return E_UNEXPECTED;
    } else {
      value = com::Variant(int32_t{0});
      if (type != VT_I4 || !take(&value.lVal)) return E_UNEXPECTED;
    }
    // Asked only once there is a property, so a control without IDispatch loads if none are
    // stored.
    if (!properties) return E_NOINTERFACE;
    DISPPARAMS arguments{.rgvarg = &value, .cArgs = 1};
    properties->Invoke(number, DISPATCH_PROPERTYPUT, &arguments, nullptr);
  }
  return S_OK;
}

}  // namespace

ControlHost::~ControlHost() {
  // The control goes while its host window still exists, and the window while this class can still
  // handle its messages.
  Unload();
  Destroy();
}

HRESULT ControlHost::Load(std::u16string_view classText, std::span<const uint8_t> properties) {
  CLSID clsid;
  HRESULT result = com::CLSIDFromText(classText, &clsid);
  com::Ref<IHostedControl> control;
  if (SUCCEEDED(result)) result = com::CreateObject(clsid, &control);
  if (SUCCEEDED(result)) result = Load(control, properties);
  if (FAILED(result)) {
    // Kept for WM_PAINT, whichever step failed.
    fault_ = std::u16string(classText) + u" isn't available";
    InvalidateRect(hwnd());
  }
  return result;
}

HRESULT ControlHost::Load(com::Ref<IHostedControl> control, std::span<const uint8_t> properties) {
  // The order counts: the site comes first, the properties before the control shows, and control_
  // is set before the steps whose failure Unload has to undo.
  Unload();
  RETURN_IF_FAILED(control->SetControlSite(this));
  control_ = std::move(control);
  HRESULT result = SetProperties(control_, properties);
  const Rect rect = GetClientRect(hwnd());
  if (SUCCEEDED(result)) result = control_->Activate(hwnd(), &rect);
  if (FAILED(result)) Unload();
  return result;
}

void ControlHost::Unload() {
  if (!control_) return;
  // Taken out of control_ first, so that messages reaching the host during Deactivate aren't
  // passed to a control that is going. The local reference keeps it alive to the end.
  const com::Ref<IHostedControl> control = std::move(control_);
  control->Deactivate();
  control->SetControlSite(nullptr);
}

Color ControlHost::BackColor() const {
  ClientDC dc(hwnd());
  // The parent sets its colours for static controls in this DC, and the background is read back
  // from it.
  SendMessage(GetParent(hwnd()), WM_CTLCOLORSTATIC, dc, hwnd());
  return GetBkColor(dc);
}

LRESULT ControlHost::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_CREATE: {
      const auto* params = reinterpret_cast<const CreateParams*>(lParam);
      // Null for a host that wasn't created from a template; it then loads without properties.
      const auto* item = static_cast<const DialogItem*>(params->parameter);
      // A form opens without a control that can't be created; its place says so.
      if (!params->text.empty())
        Load(params->text, item ? std::span(item->properties) : std::span<const uint8_t>());
      return 0;
    }
    case WM_SIZE:
      if (control_) {
        const Rect rect = GetClientRect(hwnd());
        control_->SetObjectRect(&rect);
      }
      return 0;
    case WM_SETFOCUS: {
      HWND inner = 0;
      if (control_) control_->GetControlWindow(&inner);
      if (inner) SetFocus(inner);
      return 0;
    }
    case WM_GETDLGCODE: {
      uint32_t info = 0;
      if (control_) control_->GetControlInfo(&info);
      // The dialog keeps Return and Escape for its buttons unless the control claims the key.
      const bool eaten = (wParam == VK_RETURN && (info & CTRLINFO_EATS_RETURN)) ||
                         (wParam == VK_ESCAPE && (info & CTRLINFO_EATS_ESCAPE));
      return eaten ? LRESULT{DLGC_WANTALLKEYS} : 0;
    }
    case WM_FORWARDMSG:
      return control_ && control_->TranslateAccelerator(reinterpret_cast<const Msg*>(lParam)) == S_OK;
    case WM_DESTROY:
      // A second reference that outlasts Unload and keeps the object until the host itself goes.
      leaving_ = control_;
      Unload();
      return 0;
    case WM_PAINT: {
      // Needed even with nothing to draw: without it the window stays invalid and WM_PAINT keeps
      // coming.
      PaintDC dc(hwnd());
      if (fault_.empty()) return 0;
      Canvas canvas(dc);
      const Rect client = GetClientRect(hwnd());
      canvas.Fill(client, GetSysColor(COLOR_DISABLEDFILL));
      canvas.Frame(client, GetSysColor(COLOR_CONTROLBORDER));
      canvas.Font(GetStockObject(DEFAULT_GUI_FONT)).TextColor(GetSysColor(COLOR_GRAYTEXT));
      canvas.Text(fault_, client.Inflate(-3, 0), DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
      return 0;
    }
    default:
      return Next(message, wParam, lParam);
  }
}

// Null also when the window with this number is no host. The pointer carries no reference of its
// own.
IHostedControl* FindControl(HWND dialog, int id) {
  const auto* host = FindHandler<ControlHost>(GetDlgItem(dialog, id));
  return host ? host->control() : nullptr;
}

}  // namespace ui
