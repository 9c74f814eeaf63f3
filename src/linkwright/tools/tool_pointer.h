#pragma once

#include <functional>
#include <memory>

#include "com/object.h"
#include "common/map/tool_figures.h"
#include "idl/host_application.h"
#include "idl/linkwright.h"
#include "ui/types.h"

namespace linkwright {

// The pointer of a tool that works on the map and in the conflicts window: where it is, snapped, and what is
// shown there. Both windows are treated alike, each at its own scale.
class ToolPointer final : public com::Face<ILinkConflictWindowEvents> {
 public:
  struct Tool {
    virtual HRESULT Picked(IHostPoint* place, double radius) = 0;  // radius in map units
    virtual void KeyPressed(int32_t /*key*/) {}

   protected:
    ~Tool() = default;
  };
  // `object` is the tool's identity; both end after this part of it.
  ToolPointer(IUnknown* object, Tool* tool) : Face(object), object_(object), tool_(*tool) {}

  // The conflicts window takes part if it is open now, until it is closed.
  HRESULT Activate(IHostEditor* editor);
  void Deactivate();
  common::ToolFigures* figures() const { return figures_.get(); }  // null: not active

  HRESULT MoveOnMap(int32_t x, int32_t y);
  HRESULT ClickOnMap(int32_t button, int32_t x, int32_t y);
  HRESULT ClickAgain() { return Click(map_, 1, clicked_.x, clicked_.y); }

  HRESULT OnWindowCreated() override { return S_OK; }
  HRESULT OnWindowDestroyed() override;
  HRESULT OnWindowRefreshed() override;
  HRESULT OnMouseMove(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnMouseDown(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnMouseUp(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT OnKeyDown(int32_t Key, int32_t Shift) override;
  HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }

 private:
  // Null: the window shows no map there.
  com::Ref<IHostPoint> Track(IHostScreenDisplay* display, int32_t x, int32_t y, double* radius);
  HRESULT Click(IHostScreenDisplay* display, int32_t button, int32_t x, int32_t y);

  IUnknown* object_;
  Tool& tool_;
  com::Ref<IHostEditor> editor_;
  com::Ref<IHostScreenDisplay> map_, window_;
  com::Ref<ILinkCommandExtension> source_;
  uint32_t cookie_ = 0;
  ui::Point clicked_;  // on the map
  std::unique_ptr<common::ToolFigures> figures_;
};

}  // namespace linkwright
