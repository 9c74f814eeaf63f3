// The editor's two tools on the map: one hands everything on to the active object's tool, the other opens the
// survey object that is clicked on.
#pragma once

#include "survey_editor/commands/editor_command.h"

namespace survey_editor {

// Stands in for whichever map tool is active. The tool is looked up anew for each call and not
// stored here, so a change of the active object needs no notice to this class. OnClick and
// Deactivate only switch the editor's map tool on and off.
class MapToolCommand final : public EditorCommand<MapToolCommand, IHostTool, IHostPointerTool> {
 public:
  MapToolCommand();
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnClick() override;

  HRESULT get_Cursor(uint32_t* Cursor) override;
  HRESULT OnMouseDown(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnMouseMove(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnMouseUp(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnDblClick() override;
  HRESULT OnKeyDown(int32_t KeyCode, int32_t Shift) override;
  HRESULT OnKeyUp(int32_t KeyCode, int32_t Shift) override;
  HRESULT OnContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) override;
  HRESULT Refresh(uint32_t hDC) override;
  HRESULT Deactivate(VARIANT_BOOL* Complete) override;
  HRESULT OnMouseLeave() override;

 private:
  // Null without an editor or a map tool. Called directly where covering the form must make no
  // difference: get_Enabled, OnMouseLeave and Refresh.
  com::Ref<IMapTool> Active() const;
  com::Ref<IMapTool> Tool() const;  // null while its form is covered
};

// Opens the object under the pointer when the button is released. The other input handlers do
// nothing and succeed, and nothing is kept between calls, so Deactivate can agree at once.
class SelectTool final : public EditorCommand<SelectTool, IHostTool> {
 public:
  SelectTool();

  HRESULT get_Cursor(uint32_t* Cursor) override;
  HRESULT OnMouseUp(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnMouseDown(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT OnMouseMove(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT OnDblClick() override { return S_OK; }
  HRESULT OnKeyDown(int32_t, int32_t) override { return S_OK; }
  HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL* Handled) override {
    return com::Answer(false, Handled);
  }
  HRESULT Refresh(uint32_t) override { return S_OK; }
  HRESULT Deactivate(VARIANT_BOOL* Complete) override { return com::Answer(true, Complete); }
};

}  // namespace survey_editor
