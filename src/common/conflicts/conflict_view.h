#pragma once

#include "common/conflicts/conflict_list.h"
#include "idl/host_application.h"
#include "idl/host_editor.h"
#include "idl/host_map.h"
#include "ui/windows/window.h"

namespace common {

// Numbers in the calling deliverable's resources.
struct ConflictMenu {
  int menu = 0;  // its first popup is shown
  int flashVertex = 0, flashLocation = 0, properties = 0;
  int propertiesTitle = 0;
  CLSID page;  // with the zoom settings
};

// The map around one conflict, with the circle around its place. Tools work in it as on the map.
class ConflictView final : public ui::Window {
 public:
  ConflictView(const ConflictMenu& menu, ConflictList* list) : menu_(menu), list_(*list) {}
  ~ConflictView() override { Destroy(); }

  bool Open(ui::HWND parent, const ui::Rect& place, IHostApplication* application);
  HRESULT Show(IHostPoint* place);
  HRESULT Draw();  // anew
  IHostScreenDisplay* display() const { return display_; }

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  HRESULT CreateDisplay();
  int64_t ReadOthersMark() const;
  HRESULT Frame(double radius, HostDeviceRect* frame, com::Ref<IHostEnvelope>* extent);
  HRESULT DrawInto(uint32_t dc, double radius, const HostDeviceRect& frame, IHostEnvelope* extent);
  void CopyTo(ui::HDC dc);
  void FlashVertex();
  void FlashLocation();
  void EditProperties();

  const ConflictMenu& menu_;
  ConflictList& list_;
  com::Ref<IHostMapView> map_;
  com::Ref<IHostEditor> editor_;
  int64_t othersMark_ = 0;  // when it was drawn
  com::Ref<IHostScreenDisplay> display_;
  int16_t cache_ = kHostNoCache;
  com::Ref<IHostPoint> place_;
  ui::Timer flash_;
};

}  // namespace common
