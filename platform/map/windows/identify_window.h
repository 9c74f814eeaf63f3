// What lies at a place of the map: the objects by layers, and the chosen one with its values.
#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/host_map.h"
#include "map/export.h"
#include "ui/controls/tree_view.h"

namespace map {

class MAP_EXPORT IdentifyWindow final : public ui::Window {
 public:
  IdentifyWindow() = default;
  ~IdentifyWindow() override { Destroy(); }
  bool Create(const ui::CreateParams& params);

  // Asks all visible layers for what lies within three pixels, and shows the first object.
  HRESULT Identify(IHostMapView* view, IHostPoint* place);
  void DataChanged();  // what lies there now is shown soon, the same row chosen

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

 private:
  void AddObjects(IHostLayer* layer, IHostGeometry* area, double scale);
  HRESULT ReadObjects();
  void ReadAgain();
  void Show(ui::TreeItem item);
  void LayOut();

  ui::TreeView* tree_ = nullptr;
  std::vector<com::Ref<IHostIdentifyView>> found_;  // of the items, by their data from 1
  com::Ref<IHostMapView> view_;
  com::Ref<IHostScreenDisplay> display_;
  com::Ref<IHostEnvelope> area_;
  ui::HWND shown_ = 0;
  bool filling_ = false;
  bool isOld_ = false;  // until it is read again
};

}  // namespace map
