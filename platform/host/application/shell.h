// What an application asks of its window.
#pragma once

#include <string_view>

#include "host/application/command_bars.h"
#include "idl/host_application.h"

namespace host {

class Shell : public CommandBars::View {
 public:
  virtual int32_t Window() const = 0;
  virtual void ShowMessage(std::u16string_view text) = 0;  // in the status bar
  virtual void Report(std::u16string_view text) = 0;       // in a message box

  // IHostPanes
  virtual HRESULT AddPane(std::u16string_view title, int32_t window, HostPaneSide side,
                          IHostPaneOwner* owner) = 0;
  virtual HRESULT RemovePane(int32_t window) = 0;
  virtual HRESULT ShowPane(int32_t window, bool show) = 0;
  virtual bool IsPaneShown(int32_t window) const = 0;

  virtual void ToolChanged() = 0;
  virtual com::Ref<IHostContentsView> ContentsView() = 0;  // of the map editor
};

}  // namespace host
