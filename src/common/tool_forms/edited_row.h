#pragma once

#include "com/answer.h"
#include "common/grid_rows.h"
#include "common/raised.h"

namespace common {

// A row whose cells have controls of their own. What is typed is taken when the cell is left.
template <class Self, class... More>
class EditedRow : public GridRow<Self, IGridRowInPlaceEdit, More...> {
 public:
  HRESULT StartInPlaceOp(int32_t, int32_t column, IDispatch* control) final {
    control_ = control;
    open_ = column;
    return com::Guard([&] { return Open(column, control); });
  }
  HRESULT UpdateValue(VARIANT_BOOL* valid) final {
    if (!valid) return E_POINTER;
    *valid = VARIANT_TRUE;
    if (taking_ || !control_) return S_OK;  // a message has taken the focus
    const com::Ref<IGridRow> keep(this);
    const com::Ref<IDispatch> control = control_;
    return com::Guard([&] {
      const Raised taking(&taking_);
      *valid = Take(open_, control) ? VARIANT_TRUE : VARIANT_FALSE;
    });
  }
  HRESULT InPlaceEditValueChanged(VARIANT_BOOL* valid) override { return com::Answer(VARIANT_TRUE, valid); }
  HRESULT StopInPlaceOp() override {
    control_.Reset();
    open_ = -1;
    return S_OK;
  }
  HRESULT TranslateAccelerator(int32_t, int32_t, VARIANT_BOOL* handled) override {
    return com::Answer(VARIANT_FALSE, handled);
  }
  HRESULT IsAutoEditChar(int32_t, int32_t, VARIANT_BOOL* starts) override {
    return com::Answer(VARIANT_TRUE, starts);
  }

 protected:
  virtual HRESULT Open(int32_t column, IDispatch* control) = 0;
  virtual bool Take(int32_t column, IDispatch* control) = 0;  // false: refused

 private:
  com::Ref<IDispatch> control_;  // of the open cell
  int32_t open_ = -1;
  bool taking_ = false;
};

}  // namespace common
