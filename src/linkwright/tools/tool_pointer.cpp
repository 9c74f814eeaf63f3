/*
 * Turns mouse events of the map and the conflicts window into snapped places for a tool. Both
 * windows go through Track, which snaps the place and moves the figures there, and Click hands the
 * result to the tool's Picked. Activate sets up the displays, figures and event subscription that
 * these rely on; Deactivate releases them and may be called repeatedly.
 */
#include "linkwright/tools/tool_pointer.h"

#include "com/events.h"
#include "common/map/snapping.h"
#include "host/editor/nearest_snap.h"
#include "linkwright/commands/feature_command.h"

namespace linkwright {

using com::Ref;

HRESULT ToolPointer::Activate(IHostEditor* editor) {
  // Ends an earlier activation, whose subscription would otherwise be lost when cookie_ is
  // overwritten.
  Deactivate();
  if (!editor) return E_FAIL;
  Ref<ILinkConflictDlg> dialog;
  VARIANT_BOOL open = VARIANT_FALSE;
  editor_ = editor;
  source_ = FindLinkCommands(editor);
  RETURN_IF_FAILED(editor->get_Display(map_.Out()));
  if (!source_ || !map_) return E_FAIL;
  figures_ = std::make_unique<common::ToolFigures>(editor);
  RETURN_IF_FAILED(figures_->Add(map_));
  // A window that opens later tells, too, when it goes to another conflict.
  RETURN_IF_FAILED(com::AdviseWeakly(source_, object_, ILinkConflictWindowEvents::iid, &cookie_));
  // Without an open conflicts window the tool still works, on the map alone.
  if (FAILED(source_->get_LinkConflictDialog(dialog.Out())) || FAILED(dialog->get_IsVisible(&open)) ||
      !open || FAILED(dialog->get_ScreenDisplay(window_.Out())) || !window_)
    return S_OK;
  return figures_->Add(window_);
}

void ToolPointer::Deactivate() {
  // Needs source_, so it precedes the resets.
  if (source_) com::Unadvise(source_, ILinkConflictWindowEvents::iid, &cookie_);
  figures_.reset();
  source_.Reset();
  window_.Reset();
  map_.Reset();
  editor_.Reset();
}

Ref<IHostPoint> ToolPointer::Track(IHostScreenDisplay* display, int32_t x, int32_t y, double* radius) {
  const Ref<IHostPoint> place = common::PlaceOnMap(display, x, y);
  if (!place || !figures_) return nullptr;
  *radius = common::SnappingTolerance(editor_, display);
  // Snapping comes before the figures move, so that they show the same place that Picked receives.
  host::SnapToNearest(com::Query<IHostEditorSnapping>(editor_), place, *radius);
  figures_->MoveTo(place);
  return place;
}

HRESULT ToolPointer::Click(IHostScreenDisplay* display, int32_t button, int32_t x, int32_t y) {
  if (button != 1) return S_OK;
  return com::Guard([&]() -> HRESULT {
    double radius = 0;
    const Ref<IHostPoint> place = Track(display, x, y, &radius);
    return place ? tool_.Picked(place, radius) : S_OK;
  });
}

HRESULT ToolPointer::MoveOnMap(int32_t x, int32_t y) {
  return com::Guard([&] {
    double radius = 0;
    Track(map_, x, y, &radius);
  });
}
HRESULT ToolPointer::ClickOnMap(int32_t button, int32_t x, int32_t y) {
  // Kept for ClickAgain, which repeats the click on the map as button 1; clicks in the conflicts
  // window don't change it.
  clicked_ = {x, y};
  return Click(map_, button, x, y);
}

HRESULT ToolPointer::OnWindowDestroyed() {
  // The figures must let go of the display while window_ still names it.
  if (figures_) figures_->Remove(window_);
  window_.Reset();
  return S_OK;
}
HRESULT ToolPointer::OnWindowRefreshed() {
  if (figures_) figures_->Redraw();
  return S_OK;
}
HRESULT ToolPointer::OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) {
  return com::Guard([&] {
    double radius = 0;
    if (window_) Track(window_, X, Y, &radius);
  });
}
HRESULT ToolPointer::OnMouseDown(int32_t Button, int32_t, int32_t X, int32_t Y) {
  return window_ ? Click(window_, Button, X, Y) : S_OK;
}
HRESULT ToolPointer::OnKeyDown(int32_t Key, int32_t) {
  tool_.KeyPressed(Key);
  return S_OK;
}

}  // namespace linkwright
