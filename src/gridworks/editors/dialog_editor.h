/*
 * Declares the cell editor that puts a text field and a dialog button into one frame, handing
 * focus and storing on to the field.
 */
#pragma once

#include "gridworks/editors/button_frame.h"
#include "gridworks/editors/text_editor.h"

namespace gridworks {

// A text with a button for the dialog that chooses a colour or a file.
class DialogEditor final : public ButtonFrame {
 public:
  explicit DialogEditor(UltraGrid& grid) : ButtonFrame(grid) {}
  ~DialogEditor() override { Close(); }

  bool Open(const EditRequest& request) override;
  void Enter() override { field_.Enter(); }
  bool Store() override { return field_.Store(); }
  void Close() override;
  bool ShowsDialog() const override { return dialog_; }

 private:
  ui::HWND FieldWindow() const override { return field_.hwnd(); }
  void PressButton() override;
  void DrawFace(ui::Canvas& canvas, const ui::Rect& button) override;
  std::optional<std::u16string> ChooseColor(std::u16string_view text) const;
  std::optional<std::u16string> ChooseFile(std::u16string_view text) const;

  // Has the frame's window as its parent, so it is opened after the frame and closed before it.
  TextEditor field_{grid_};
  // Tells which dialog the button opens; empty while no edit is open.
  com::Ref<IGridCellEdit> edit_;
  // True from the press of the button until the focus is back in the field.
  bool dialog_ = false;
};

}  // namespace gridworks
