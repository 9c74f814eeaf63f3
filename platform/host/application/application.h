// What both host applications have: extensions, commands, bars, a current tool, and a window that shows them.
//
//   class MapApplication final : public Application<MapApplication, IHostMapApplication> { ... };
//
// The order of a start: extensions, which look for each other and for the application's own; then
// OpenCommands, since commands look for extensions and fail for good without them.
#pragma once

#include <string_view>

#include "com/object.h"
#include "com/text.h"
#include "host/application/command_bars.h"
#include "host/application/command_pool.h"
#include "host/application/current_tool.h"
#include "host/application/extension_list.h"
#include "host/application/shell.h"
#include "host/export.h"

namespace host {

class HOST_EXPORT ApplicationParts {
 public:
  // `product` names the place of the user's settings.
  ApplicationParts(IUnknown* application, std::u16string_view product);

  void OpenCommands(const CATID& bars);
  void CloseCommands();

  // Clicks a command or chooses a tool. A failure shows in the status bar: commands tell of theirs by a
  // result only.
  HRESULT Run(IHostFrameworkFacet* item);
  HRESULT PutTool(IHostFrameworkFacet* item);
  void Report(std::u16string_view text);  // to the user, else to the error output

  const os::RegistryKey settings;
  ExtensionList extensions;
  CommandPool pool;
  const com::Ref<CommandBars> bars;
  CurrentTool tool;
  com::Borrowed<Shell> shell;  // null: without a window
};

template <class Self, class... More>
class Application : public com::Object<Self, IHostApplication, IHostStatusBar, IHostPanes, More...> {
 public:
  static constexpr bool kAggregatable = false;
  ApplicationParts& parts() { return parts_; }

  HRESULT get_hWnd(int32_t* hWnd) override {
    if (!hWnd) return E_POINTER;
    *hWnd = parts_.shell ? parts_.shell->Window() : 0;
    return S_OK;
  }
  HRESULT FindExtension(IHostIdentifier* Identifier, IHostExtension** Extension) override {
    if (!Extension) return E_POINTER;
    *Extension = nullptr;
    CLSID clsid;
    RETURN_IF_FAILED(ClassOf(Identifier, &clsid));
    return static_cast<Self*>(this)->ExtensionOf(clsid).CopyTo(Extension);
  }
  com::Ref<IHostExtension> ExtensionOf(const CLSID& clsid) { return parts_.extensions.Find(clsid); }
  HRESULT get_CurrentTool(IHostFrameworkFacet** Item) override { return parts_.tool.item().CopyTo(Item); }
  HRESULT put_CurrentTool(IHostFrameworkFacet* Item) override { return parts_.PutTool(Item); }
  HRESULT get_StatusBar(IHostStatusBar** StatusBar) override {
    return com::Ref<IHostStatusBar>(this).CopyTo(StatusBar);
  }
  HRESULT put_Message(int32_t Pane, BSTR Text) override {
    if (parts_.shell && Pane == 0) parts_.shell->ShowMessage(com::View(Text));
    return S_OK;
  }

  // Without a window there is no place beside anything.
  HRESULT Add(BSTR Title, int32_t hWnd, HostPaneSide Side, IHostPaneOwner* Owner) override {
    return parts_.shell ? parts_.shell->AddPane(com::View(Title), hWnd, Side, Owner) : E_UNEXPECTED;
  }
  HRESULT Remove(int32_t hWnd) override {
    return parts_.shell ? parts_.shell->RemovePane(hWnd) : E_UNEXPECTED;
  }
  HRESULT Show(int32_t hWnd) override {
    return parts_.shell ? parts_.shell->ShowPane(hWnd, true) : E_UNEXPECTED;
  }
  HRESULT Hide(int32_t hWnd) override {
    return parts_.shell ? parts_.shell->ShowPane(hWnd, false) : E_UNEXPECTED;
  }
  HRESULT IsVisible(int32_t hWnd, VARIANT_BOOL* Visible) override {
    if (!Visible) return E_POINTER;
    *Visible = parts_.shell && parts_.shell->IsPaneShown(hWnd) ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }

 protected:
  explicit Application(std::u16string_view product) : parts_(this->Unknown(), product) {}

 private:
  ApplicationParts parts_;
};

}  // namespace host
