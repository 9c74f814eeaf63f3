#pragma once

#include "gridworks/editors/cell_text.h"
#include "gridworks/editors/edit_field.h"

namespace gridworks {

class EditBoxObject final : public EditorObject<EditBoxObject, IBuiltInEditBox> {
 public:
  struct Selection {
    int32_t start = 0, end = 0;
    VARIANT_BOOL scroll = VARIANT_FALSE;
  };
  HRESULT SetSelection(int32_t start, int32_t end, VARIANT_BOOL scroll) override {
    selection_ = Selection{start, end, scroll};
    return S_OK;
  }
  HRESULT GetSelection(int32_t* start, int32_t* end, VARIANT_BOOL* scroll) override;
  std::optional<Selection> TakeSelection() { return std::exchange(selection_, std::nullopt); }

 private:
  std::optional<Selection> selection_;  // until the field takes it over
  Selection last_;
};

// Texts and numbers. The row judges every change while the user types and may put another value in its place.
class TextEditor final : public EditField, public CellEditor {
 public:
  using EditField::EditField;
  bool Open(const EditRequest& request) override;
  void Enter() override { EditField::Enter(); }
  bool Store() override { return EditField::Store(); }
  void Close() override { EditField::Close(); }
  ui::HWND Frame() const override { return hwnd(); }

  void OnTextChanged();
  std::u16string FieldText() const { return Text(); }

 private:
  bool Show(const com::Variant& value) override;
  std::optional<com::Variant> Edited() override { return ValueOfText(Text(), limits_); }
  bool ApplySelection();

  CellLimits limits_;
  com::Ref<EditBoxObject> object_;
  std::u16string shown_;  // the last text that was accepted
  bool changing_ = false;
};

}  // namespace gridworks
