#include "ui/dialogs/property_page.h"

namespace ui {

PageDialog::PageDialog(const PageResources& texts, const os::Resources& resources)
    : Dialog(texts.dialog, resources), texts_(texts), strings_(&resources) {}

HRESULT PageDialog::TakeSite(IPropertyPageSite* site) {
  if (site && site_) return E_UNEXPECTED;
  site_ = site;
  return S_OK;
}

HRESULT PageDialog::TakeObjects(uint32_t count, IUnknown** objects) {
  if (!objects && count > 0) return E_POINTER;
  return com::Guard([&] { objects_.assign(objects, objects + count); });
}

HRESULT PageDialog::OpenIn(HWND parent, const Rect* rect) {
  if (!rect) return E_POINTER;
  if (!Open(parent)) return E_FAIL;
  MoveWindow(hwnd(), *rect);
  return S_OK;
}

HRESULT PageDialog::ShowPage(uint32_t how) {
  if (!hwnd()) return E_UNEXPECTED;
  ShowWindow(hwnd(), static_cast<int>(how));
  return S_OK;
}

HRESULT PageDialog::MovePage(const Rect* rect) {
  if (!hwnd()) return E_UNEXPECTED;
  if (!rect) return E_POINTER;
  MoveWindow(hwnd(), *rect);
  return S_OK;
}

HRESULT PageDialog::DescribePage(PROPPAGEINFO* info) {
  if (!info) return E_POINTER;
  if (description().items.empty() && description().place.Empty()) return E_UNEXPECTED;
  *info = {};
  info->size = {units().X(description().place.Width()), units().Y(description().place.Height())};
  info->pszTitle = com::AllocateText(strings_->String(texts_.title));
  info->pszDocString = com::AllocateText(strings_->String(texts_.description));
  info->pszHelpFile = com::AllocateText(HelpFile());
  return S_OK;
}

HRESULT PageDialog::TranslateKey(const Msg* msg) {
  if (!msg) return E_POINTER;
  const bool key = msg->message >= WM_KEYFIRST && msg->message <= WM_KEYLAST;
  return key && IsDialogMessage(hwnd(), *msg) ? S_OK : S_FALSE;
}

HRESULT PageDialog::OpenHelp(const char16_t* folder) {
  return com::Guard([&] {
    std::u16string file = folder ? folder : u"";
    if (!file.empty()) file += u'/';
    WinHelp({.window = hwnd(), .file = file + HelpFile(), .command = HELP_CONTEXTPOPUP});
  });
}

void PageDialog::SetDirty(bool dirty) {
  if (dirty_ == dirty) return;
  dirty_ = dirty;
  if (site_) site_->OnStatusChange(dirty ? PROPPAGESTATUS_DIRTY | PROPPAGESTATUS_VALIDATE : 0);
}

LRESULT PageDialog::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  if (message == WM_HELP) return ShowControlHelp(hwnd(), lParam, HelpFile());
  return Dialog::OnMessage(message, wParam, lParam);
}

LRESULT ShowControlHelp(HWND dialog, LPARAM helpInfo, std::u16string file) {
  const int id = HelpControl(dialog, *reinterpret_cast<const HelpInfo*>(helpInfo));
  if (id != IDC_STATIC) {
    WinHelp({.window = dialog,
             .file = std::move(file),
             .command = HELP_CONTEXTPOPUP,
             .contextId = static_cast<uint32_t>(id)});
  }
  return 1;
}

int HelpControl(HWND dialog, const HelpInfo& info) {
  HWND window = info.hwnd;
  // Labels and disabled controls leave the mouse to the dialog.
  if (window == dialog) window = ChildWindowFromPoint(dialog, ScreenToClient(dialog, info.mouse));
  if (!window || window == dialog) return IDC_STATIC;
  if (!IsChild(dialog, window)) return info.id;
  while (GetParent(window) != dialog) window = GetParent(window);
  return GetDlgCtrlID(window);
}

void OpenControlHelp(HWND dialog, HWND clicked, std::u16string_view helpFile) {
  if (!GetDlgCtrlID(clicked)) return;
  HelpRequest request{.window = clicked, .file = std::u16string(helpFile), .command = HELP_CONTEXTMENU};
  for (HWND control : ChildWindows(dialog)) {
    if (const int id = GetDlgCtrlID(control)) request.ids.emplace_back(id, static_cast<uint32_t>(id));
  }
  WinHelp(std::move(request));
}

}  // namespace ui
