// The grid with the parameters of a section: names on the left, values on the right, each with the editor
// that its type needs. A new value stands in the style at once.
#pragma once

#include "com/events.h"
#include "com/object.h"
#include "idl/gridworks.h"
#include "reporter/styles.h"

namespace reporter {

class StyleGrid final : public com::Object<StyleGrid, IPropertyGridEvents> {
 public:
  // `onFocus` hears that the grid has got the focus.
  HRESULT Connect(com::Ref<IUltraGrid> grid, int width, std::function<void()> onFocus);
  void Disconnect();
  void Show(const StylesFile& file, const xml::Node& section);
  void Clear();
  IUltraGrid* grid() const { return grid_.get(); }

  HRESULT get_LeftColumnFormat(int32_t, ITextFormat**) override { return S_OK; }
  HRESULT get_RightColumnText(int32_t Index, BSTR* RightColumnText) override;
  HRESULT get_RightColumnFormat(int32_t, ITextFormat**) override { return S_OK; }
  HRESULT get_RightColumnTextValid(int32_t Index, VARIANT_BOOL* RightColumnTextValid) override;
  HRESULT get_EditInfo(int32_t Index, IGridCellEdit** EditInfo) override;
  HRESULT StartInPlaceOp(int32_t Index, IDispatch* Control) override;
  HRESULT UpdateValue(VARIANT_BOOL* Valid) override;
  HRESULT InPlaceEditValueChanged(VARIANT_BOOL* Valid) override;
  HRESULT StopInPlaceOp() override;
  HRESULT TranslateAccelerator(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT IsAutoEditChar(int32_t Char, VARIANT_BOOL* IsAutoEditChar) override;

 private:
  const xml::Node* Parameter(int32_t index) const;
  com::Variant ValueOf(const xml::Node& parameter) const;  // colours as numbers

  com::Ref<IUltraGrid> grid_;
  com::Ref<IPropertyGridAdapter> adapter_;
  com::Listener events_;
  StylesFile file_;
  std::vector<xml::Node> parameters_;
  com::Ref<IDispatch> editor_;  // of the cell that is being edited
  int32_t edited_ = -1;
};

}  // namespace reporter
