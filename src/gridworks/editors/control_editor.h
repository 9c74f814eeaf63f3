#pragma once

#include "gridworks/editors/cell_editor.h"
#include "ui/dialogs/hosted_control.h"

namespace gridworks {

// Edits a cell in any hosted control; the row reads and sets its value by the control's own interface.
class ControlEditor final : public ui::ControlHost, public CellEditor {
 public:
  explicit ControlEditor(UltraGrid& grid) : grid_(grid) {}
  ~ControlEditor() override { Destroy(); }

  bool Open(const EditRequest& request) override;
  void Enter() override { ui::SetFocus(hwnd()); }  // goes on to the control, which marks what it shows
  bool Store() override;
  void Close() override;
  ui::HWND Frame() const override { return hwnd(); }
  // The control's own keys, then those that end the edit.
  bool TranslateAccelerator(const ui::Msg& msg);

 private:
  void OnFocus(bool gained) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  UltraGrid& grid_;
  com::Ref<IGridRowInPlaceEdit> row_;
};

}  // namespace gridworks
