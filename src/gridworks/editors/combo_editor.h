// Edits a cell by a list of codes and their texts. A fixed list takes nothing else: typing finds an entry. A
// free one completes what is typed and takes any text.
#pragma once

#include <vector>

#include "gridworks/editors/button_frame.h"
#include "gridworks/editors/edit_field.h"
#include "ui/controls/list_box.h"

namespace gridworks {

class ComboEditor;

class ComboObject final : public EditorObject<ComboObject, IBuiltInComboBox> {
 public:
  HRESULT get_ListVisible(VARIANT_BOOL* visible) override;
  HRESULT ShowList(VARIANT_BOOL visible, VARIANT initialValue) override;
  void SetOwner(ComboEditor* editor) { editor_.Set(editor); }

 private:
  com::WeakBack<ComboEditor> editor_;  // while it is open
};

struct Choice {
  com::Variant code;
  std::u16string text;
};

class ComboField final : public EditField {
 public:
  ComboField(UltraGrid& grid, ComboEditor& frame) : EditField(grid), frame_(frame) {}
  bool Open(const EditRequest& request, const ui::Rect& place, com::Ref<IGridCellEditComboBox> list);
  void Take(const Choice& choice);
  // The chosen code, or the text where the user has changed it since.
  com::Variant Value() const;

 private:
  bool Show(const com::Variant& value) override;
  std::optional<com::Variant> Edited() override { return Value(); }
  bool PressKey(ui::UINT key, ui::LPARAM lParam) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void Put(const Choice& choice);
  bool Type(ui::WPARAM character, ui::LPARAM lParam);
  void Step(ui::UINT key);

  ComboEditor& frame_;
  com::Ref<IGridCellEditComboBox> list_;
  Choice chosen_;        // with its text as the field shows it
  std::u16string word_;  // typed so far, in a list without free text
  int64_t typedAt_ = 0;
  bool free_ = true;
};

// Holds the mouse while it is open; the focus stays in the field.
class DropList final : public ui::ListBox {
 public:
  explicit DropList(ComboEditor& editor) : editor_(editor) {}
  ~DropList() override { Destroy(); }
  using ListBox::PressKey;

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void Report(uint32_t) override {}
  ComboEditor& editor_;
};

class ComboEditor final : public ButtonFrame {
 public:
  explicit ComboEditor(UltraGrid& grid) : ButtonFrame(grid) {}
  ~ComboEditor() override { Close(); }

  bool Open(const EditRequest& request) override;
  void Enter() override { field_.Enter(); }
  bool Store() override { return field_.Store(); }
  void Close() override;

  bool ListOpen() const { return !choices_.empty(); }
  bool OpenList(const com::Variant& selected);
  void CloseList(bool take);
  void PressListKey(ui::UINT key) { list_.PressKey(key); }
  void ShowInList(const com::Variant& code);
  std::vector<Choice> Choices() const;
  int32_t VisibleRows() const { return rows_; }

 private:
  ui::HWND FieldWindow() const override { return field_.hwnd(); }
  void PressButton() override;
  void DrawFace(ui::Canvas& canvas, const ui::Rect& button) override;
  bool ButtonDown() const override { return ListOpen(); }

  ComboField field_{grid_, *this};
  DropList list_{*this};
  std::vector<Choice> choices_;  // of the open list
  com::Ref<IGridCellEditComboBox> edit_;
  com::Ref<ComboObject> object_;
  int32_t rows_ = 5;
  friend class ComboField;
};

}  // namespace gridworks
