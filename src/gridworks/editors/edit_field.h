// The text field of a cell editor, and the object by which the row and the field exchange the value.
#pragma once

#include <optional>

#include "com/object.h"
#include "com/variant.h"
#include "gridworks/editors/cell_editor.h"
#include "ui/drawing/font_object.h"

namespace gridworks {

inline constexpr int kFieldId = 143;

// What the row sees of an editor. It outlives the editor when the row keeps it.
struct EditorState {
  com::Variant value;
  com::Ref<IFontDisp> font;
};

template <class Self, class Interface>
class EditorObject : public com::Object<Self, Interface> {
 public:
  HRESULT put_Value(VARIANT value) override {
    return com::Guard([&] { state_.value = com::Variant(value); });
  }
  HRESULT get_Value(VARIANT* value) override { return state_.value.CopyTo(value); }
  HRESULT putref_Font(IFontDisp* font) override {
    state_.font = font;
    return S_OK;
  }
  HRESULT get_Font(IFontDisp** font) override { return state_.font.CopyTo(font); }

  // The value and the font by their numbers; methods are called through the interface only.
  HRESULT Invoke(int32_t member, uint16_t flags, DISPPARAMS* arguments, VARIANT* result) override {
    const bool put = flags & (DISPATCH_PROPERTYPUT | DISPATCH_PROPERTYPUTREF);
    if (put && (!arguments || arguments->cArgs != 1)) return DISP_E_PARAMNOTFOUND;
    if (!put && !result) return E_POINTER;
    if (member == DISPID_IBuiltInEditBox_Value)
      return put ? put_Value(*arguments->rgvarg) : state_.value.CopyTo(result);
    if (member != DISPID_IBuiltInEditBox_Font) return DISP_E_MEMBERNOTFOUND;
    if (!put) return com::Variant::Dispatch(state_.font).CopyTo(result);
    const auto font = com::Variant(*arguments->rgvarg).template Object<IFontDisp>();
    return font ? putref_Font(font) : DISP_E_TYPEMISMATCH;
  }

  EditorState* state() { return &state_; }

 private:
  EditorState state_;
};

class EditField : public ui::Window {
 public:
  explicit EditField(UltraGrid& grid) : grid_(grid) {}
  ~EditField() override { Destroy(); }

  void Enter();
  bool Store();
  void Close();

 protected:
  // Opens the field for a row, which gets `control`; its value is shown by `Show`.
  bool Begin(const EditRequest& request, const ui::Rect& place, uint32_t style, IDispatch* control,
             EditorState* state);
  virtual bool Show(const com::Variant& value) = 0;  // false: the field can't
  virtual std::optional<com::Variant> Edited() = 0;  // nothing: the text is no value
  virtual bool PressKey(ui::UINT, ui::LPARAM) { return false; }
  virtual bool KeepsFocusFrom(ui::HWND) { return false; }
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  EditorState* state() const { return state_; }
  IGridRowInPlaceEdit* row() const { return row_; }
  std::u16string Text() const { return ui::GetWindowText(hwnd()); }
  void SelectAll() { ui::SendMessage(hwnd(), ui::EM_SETSEL, 0, -1); }

  UltraGrid& grid_;

 private:
  com::Ref<IGridRowInPlaceEdit> row_;  // while it takes part
  com::Ref<IDispatch> control_;
  com::Borrowed<EditorState> state_;  // of the control
  bool closing_ = false;
};

// Whether the row has a use of its own for a key.
bool RowTakesKey(IGridRowInPlaceEdit* row, ui::UINT key);

}  // namespace gridworks
