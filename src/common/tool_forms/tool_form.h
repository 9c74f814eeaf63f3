// Pages of editing tools: labels with their controls. The label of the field that was used last is bold; it
// tells where a click on the map goes.
#pragma once

#include <vector>

#include "ui/dialogs/dialog.h"

namespace common {

class ToolForm : public ui::Dialog {
 public:
  struct Field {
    int label, control;
  };
  ToolForm(int id, std::vector<Field> fields, std::u16string_view helpFile)
      : Dialog(id), fields_(std::move(fields)), helpFile_(helpFile) {}
  ~ToolForm() override;

  int context() const { return context_; }
  void SetContext(int field);
  bool FocusContext();
  bool PressAccessKey(char16_t key);  // an upper-case letter
  std::u16string AccessKeys() const;  // by field; 0: it has none

 protected:
  // From the first key in a field until it is left: an undo takes back only that, as Escape does. The field
  // forgets its own steps then: they would take back what has been stored, out of turn.
  void SetTyping(bool typing);
  bool typing() const { return typing_; }
  // Something typed or chosen stays in the form, but isn't stored: an undo takes back only that.
  virtual bool KeepsTyped() const { return WaitingControl() != 0; }

  bool OnInitDialog() override;
  void OnCommand(int, int) override {}  // Enter and Escape don't end a page
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

 private:
  ui::HWND WaitingControl() const;  // 0: none

  std::vector<Field> fields_;
  std::u16string helpFile_;
  ui::HFONT bold_ = 0;
  int context_ = 0;
  bool typing_ = false;
};

}  // namespace common
