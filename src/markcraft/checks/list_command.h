#pragma once

#include "com/answer.h"
#include "common/host_link.h"
#include "markcraft/checks/network_points.h"

namespace markcraft {

// Lists points in a `Window`: one list at a time, and none of a map that is closed, whose data would stay
// open.
template <class Self, class Window>
class ListCommand : public common::Command<Self>, private common::HostLink::Listener {
 public:
  explicit ListCommand(const common::CommandTexts& texts) : common::Command<Self>(texts) {}
  void* FindFace(const GUID& iid) { return host_.Find(iid); }
  void FinalRelease() { host_.Disconnect(); }

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override {
    return com::Answer(!results_.hwnd() && points_.AreEditable(), Enabled);
  }
  HRESULT OnCreate(IUnknown* Hook) override {
    RETURN_IF_FAILED(points_.Find(Hook));
    host_.Connect(points_.parts.application);
    return S_OK;
  }

 protected:
  NetworkPoints points_;
  Window results_{&points_};

 private:
  void DocumentCloses() override { results_.Close(); }

  common::HostLink host_{this->Unknown(), this};
};

}  // namespace markcraft
