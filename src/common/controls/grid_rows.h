// Rows and clients of a grid with the answers that most give. A page's row says only what is its own:
//
//   class PointRow final : public common::EditableGridRow<PointRow> {
//    public:
//     HRESULT get_Text(int32_t column, BSTR* text) override { return com::CopyText(fields_[column], text); }
//    private:
//     com::Variant CellValue(int32_t column) override { return com::Variant(fields_[column]); }
//     bool TakeValue(int32_t column, const com::Variant& value) override { ... }   // false: refused
//   };
//   grid->InsertRow(-1, com::Make<PointRow>());
//
// `column` counts the visible columns, in get_Text it is the column's ID; both are the same as long as no
// column is hidden or removed. The columns tell how their cells are edited (IGridColumn::CellEditInfo),
// unless a row has an answer of its own (get_EditInfo).
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/variant.h"
#include "idl/gridworks.h"

namespace common {

template <class Self, class... More>
class GridRow : public com::Object<Self, IGridRow, More...> {
 public:
  HRESULT get_State(GridRowState* state) override { return com::Answer(rsInSync, state); }
  HRESULT get_EditInfo(int32_t, IGridCellEdit** edit) override { return com::Answer(nullptr, edit); }
  HRESULT get_TextFormat(int32_t, ITextFormat** format) override { return com::Answer(nullptr, format); }
  HRESULT get_TextColor(int32_t, uint32_t* color) override { return com::Answer(kGridNoColor, color); }
  HRESULT get_BgndColor(int32_t, uint32_t* color) override { return com::Answer(kGridNoColor, color); }
  HRESULT get_FixedTooltipText(int32_t, BSTR* text) override { return com::Answer(nullptr, text); }
};

// With cells edited in the grid's own fields and lists. For hosted controls StartInPlaceOp and UpdateValue
// are the row's own.
template <class Self, class... More>
class EditableGridRow : public GridRow<Self, IGridRowInPlaceEdit, More...> {
 public:
  HRESULT StartInPlaceOp(int32_t, int32_t column, IDispatch* control) override {
    return com::Guard([&] {
      com::Variant value = CellValue(column);
      DISPPARAMS arguments{.rgvarg = &value, .cArgs = 1};
      column_ = column;
      control_ = control;
      return control->Invoke(DISPID_IBuiltInEditBox_Value, DISPATCH_PROPERTYPUT, &arguments, nullptr);
    });
  }
  HRESULT UpdateValue(VARIANT_BOOL* valid) override {
    return com::Guard([&]() -> HRESULT {
      if (!control_) return E_UNEXPECTED;
      com::Variant value;
      DISPPARAMS none;
      RETURN_IF_FAILED(
          control_->Invoke(DISPID_IBuiltInEditBox_Value, DISPATCH_PROPERTYGET, &none, value.Out()));
      return com::Answer(TakeValue(column_, value), valid);
    });
  }
  HRESULT InPlaceEditValueChanged(VARIANT_BOOL* valid) override { return com::Answer(VARIANT_TRUE, valid); }
  HRESULT StopInPlaceOp() override {
    control_.Reset();
    return S_OK;
  }
  HRESULT TranslateAccelerator(int32_t, int32_t, VARIANT_BOOL* handled) override {
    return com::Answer(VARIANT_FALSE, handled);
  }
  HRESULT IsAutoEditChar(int32_t, int32_t, VARIANT_BOOL* starts) override {
    return com::Answer(VARIANT_TRUE, starts);
  }

 protected:
  virtual com::Variant CellValue(int32_t column) = 0;
  virtual bool TakeValue(int32_t column, const com::Variant& value) = 0;
  IDispatch* control() const { return control_; }  // the editor, while there is one

 private:
  com::Ref<IDispatch> control_;
  int32_t column_ = -1;
};

// A client of a grid as a list of properties (IPropertyGridAdapter::Advise) without formats of its own.
template <class Self, class... More>
class PropertyGridClient : public com::Object<Self, IPropertyGridEvents, More...> {
 public:
  HRESULT get_LeftColumnFormat(int32_t, ITextFormat**) override { return S_OK; }
  HRESULT get_RightColumnFormat(int32_t, ITextFormat**) override { return S_OK; }
  HRESULT get_RightColumnTextValid(int32_t, VARIANT_BOOL* valid) override { return Yes(valid); }
  HRESULT InPlaceEditValueChanged(VARIANT_BOOL* valid) override { return Yes(valid); }
  HRESULT TranslateAccelerator(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT IsAutoEditChar(int32_t, VARIANT_BOOL* starts) override { return Yes(starts); }

 private:
  static HRESULT Yes(VARIANT_BOOL* answer) { return com::Answer(VARIANT_TRUE, answer); }
};

}  // namespace common
