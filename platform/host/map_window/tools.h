// The map editor's own tools: navigating, identifying, selecting, drawing and moving vertices.
#pragma once

#include <optional>

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "host/application/map_application.h"
#include "idl/host_commands.h"
#include "ui/types.h"

namespace host {

class MapEditor;

// A tool of the host: each says what it does with the mouse, all else is answered here.
template <class Self>
class MapTool : public com::Object<Self, IHostCommand, IHostTool, IHostPointerTool> {
 public:
  HRESULT FinalConstruct(MapEditor* editor);
  void FinalRelease();

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override {
    return com::Answer(static_cast<Self*>(this)->IsUsable(), Enabled);
  }
  HRESULT get_Checked(VARIANT_BOOL* Checked) override { return com::Answer(VARIANT_FALSE, Checked); }
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(Self::kCaption, Name); }
  HRESULT get_Caption(BSTR* Caption) override { return com::CopyText(Self::kCaption, Caption); }
  HRESULT get_Tooltip(BSTR* Tooltip) override { return com::CopyText(Self::kMessage, Tooltip); }
  HRESULT get_Message(BSTR* Message) override { return com::CopyText(Self::kMessage, Message); }
  HRESULT get_HelpFile(BSTR* HelpFile) override { return com::CopyText(u"", HelpFile); }
  HRESULT get_HelpContextID(int32_t* ID) override { return com::Answer(0, ID); }
  HRESULT get_Bitmap(uint32_t* Bitmap) override { return com::Answer(bitmap_, Bitmap); }
  HRESULT get_Category(BSTR* Category) override { return com::CopyText(u"", Category); }
  HRESULT OnCreate(IUnknown* Hook) override { return S_OK; }
  HRESULT OnClick() override { return S_OK; }

  HRESULT get_Cursor(uint32_t* Cursor) override;
  HRESULT OnMouseDown(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override { return S_OK; }
  HRESULT OnMouseMove(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override { return S_OK; }
  HRESULT OnMouseUp(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override { return S_OK; }
  HRESULT OnDblClick() override { return S_OK; }
  HRESULT OnKeyDown(int32_t KeyCode, int32_t Shift) override { return S_OK; }
  HRESULT OnKeyUp(int32_t KeyCode, int32_t Shift) override { return S_OK; }
  HRESULT OnContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) override { return S_OK; }
  HRESULT Refresh(uint32_t hDC) override { return S_OK; }
  HRESULT Deactivate(VARIANT_BOOL* Complete) override { return S_OK; }
  HRESULT OnMouseLeave() override { return S_OK; }

  bool IsUsable() const { return true; }

 protected:
  com::Borrowed<MapEditor> editor_;

 private:
  uint32_t bitmap_ = 0;
};

// A box that is drawn over the map while the left button is down.
class DragBox {
 public:
  void Begin(ui::HWND window, ui::Point at);
  void MoveTo(ui::Point at);
  std::optional<ui::Rect> End();  // none: it hadn't begun
  void Show(ui::HDC dc) const;    // again after the map was shown; twice restores the picture

 private:
  void Flip() const;
  ui::HWND window_ = 0;
  ui::Point from_, to_;
};

com::Ref<IHostCommand> NewZoomTool(MapEditor* editor);
com::Ref<IHostCommand> NewPanTool(MapEditor* editor);
com::Ref<IHostCommand> NewIdentifyTool(MapEditor* editor);
com::Ref<IHostCommand> NewSelectTool(MapEditor* editor);
com::Ref<IHostCommand> NewSketchTool(MapEditor* editor);
com::Ref<IHostCommand> NewVertexTool(MapEditor* editor);

}  // namespace host
