// The window that shows a map and turns the mouse and keys into calls of the current tool.
//
//   map::MapWindow window({.tool = [&] { return CurrentTool(); }});
//   window.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {...}, .parent = frame});
//   window.SetMap(view);
//
// Whenever the picture is shown, all of it is copied and the tool draws its figure again, whole: undoable
// figures can't be mended in part. The wheel zooms about the pointer, the middle button drags the map.
#pragma once

#include <functional>
#include <optional>

#include "com/ref.h"
#include "idl/host_commands.h"
#include "idl/host_map.h"
#include "map/export.h"
#include "map/map/surface.h"
#include "ui/controls/tool_tip.h"
#include "ui/windows/window.h"

namespace map {

class MAP_EXPORT MapWindow final : public ui::Window, private IMapSurface::Listener {
 public:
  struct Host {
    std::function<com::Ref<IHostTool>()> tool;               // the current one; null: none
    std::function<void(ui::Point client)> contextMenu = {};  // when the tool leaves it to the host
    std::function<void()> moved = {};                        // the pointer, or the map below it
    std::function<void()> clicked = {};                      // the tool has answered already
    std::function<void(ui::HDC dc)> drawAbove = {};          // the map, whatever the tool is
  };
  explicit MapWindow(Host host);
  ~MapWindow() override;

  bool Create(const ui::CreateParams& params);
  void SetMap(IHostMapView* view);  // null: none
  // Where the pointer was at the last mouse event: always the same object, in the map's reference.
  IHostPoint* Location() const { return location_; }

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

 private:
  // IMapSurface::Listener
  void PictureChanged() override { ui::InvalidateRect(hwnd(), nullptr, false); }
  void ShowNow() override { Show(false); }

  void Show(bool complete);
  void FitFrame();
  void SetLocation(ui::Point client);
  void ReleaseMouse();
  void EndDrag();
  bool OnMouse(ui::UINT message, ui::WPARAM wParam, ui::Point client);
  void OnRightUp(IHostTool* tool, ui::Point client);
  bool ToolWaits() const;          // for another click
  std::u16string TipText() const;  // of the topmost layer that has one for the place

  Host host_;
  com::Ref<IMapSurface> map_;
  com::Ref<IHostPoint> location_;
  std::optional<ui::Point> dragFrom_;  // by the middle button
  std::optional<ui::Point> clicked_;   // while the tool answers
  int32_t pressed_ = 0;                // buttons whose press the map has seen, as tools number them
  ui::Point lastMove_{-1, -1};
  ui::ToolTip tip_;
};

}  // namespace map
