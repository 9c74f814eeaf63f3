#pragma once

#include "com/answer.h"
#include "com/events.h"
#include "com/object.h"
#include "idl/gridworks.h"
#include "idl/survey_editor.h"
#include "transferdesk/transformation/methods.h"

namespace transferdesk {

// The parameters of a method by name. They are kept in metres and radians, shown and typed in the user's
// units.
class ParameterGrid final : public com::Object<ParameterGrid, IPropertyGridEvents> {
 public:
  HRESULT FinalConstruct(com::Ref<IUOMFormat> length, com::Ref<IUOMFormat> angle);
  void Connect(com::Ref<IUltraGrid> grid, int width);
  void Disconnect();
  void Show(const TransformationMethod* method, const Parameters& parameters);  // null: none
  bool Commit();  // takes what is being typed; false: it is no value
  const Parameters& parameters() const { return parameters_; }

  HRESULT get_LeftColumnFormat(int32_t, ITextFormat**) override { return S_OK; }
  HRESULT get_RightColumnText(int32_t Index, BSTR* RightColumnText) override;
  HRESULT get_RightColumnFormat(int32_t, ITextFormat**) override { return S_OK; }
  HRESULT get_RightColumnTextValid(int32_t, VARIANT_BOOL* RightColumnTextValid) override {
    return com::Answer(VARIANT_TRUE, RightColumnTextValid);
  }
  HRESULT get_EditInfo(int32_t Index, IGridCellEdit** EditInfo) override;
  HRESULT StartInPlaceOp(int32_t Index, IDispatch* Control) override;
  HRESULT UpdateValue(VARIANT_BOOL* Valid) override;
  HRESULT InPlaceEditValueChanged(VARIANT_BOOL* Valid) override { return com::Answer(VARIANT_TRUE, Valid); }
  HRESULT StopInPlaceOp() override;
  HRESULT TranslateAccelerator(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT IsAutoEditChar(int32_t, VARIANT_BOOL* IsAutoEditChar) override {
    return com::Answer(VARIANT_TRUE, IsAutoEditChar);
  }

 private:
  IUOMFormat* FormatOf(int32_t row) const;  // null: a plain number
  double Shown(int32_t row) const;
  void Take(int32_t row, double shown);

  com::Ref<IUOMFormat> length_, angle_;
  com::Ref<IUltraGrid> grid_;
  com::Ref<IPropertyGridAdapter> adapter_;
  com::Listener events_;
  Parameters parameters_{};
  bool hasFactors_ = false;     // instead of a difference of the scale
  com::Ref<IDispatch> editor_;  // of the cell that is being edited
  int32_t edited_ = -1;
};

}  // namespace transferdesk
