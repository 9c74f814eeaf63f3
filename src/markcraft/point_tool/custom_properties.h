#pragma once

#include "com/object.h"
#include "common/tool_forms/field_cell.h"
#include "markcraft/point_tool/point_session.h"

namespace markcraft {

// The fields that people have added to points, in a grid. Each value is stored when its cell is left.
class CustomProperties final : public com::Object<CustomProperties, IPropertyGridEvents> {
 public:
  HRESULT FinalConstruct(PointSession* session) { return session_ = session, S_OK; }
  void Connect(IUltraGrid* grid);
  void Disconnect();

  bool Show();  // false: there are none
  void Clear();
  void SetReadOnly(bool readOnly);
  void Commit();  // the open cell

  HRESULT get_LeftColumnFormat(int32_t, ITextFormat**) override { return S_OK; }
  HRESULT get_RightColumnText(int32_t Index, BSTR* Text) override;
  HRESULT get_RightColumnFormat(int32_t, ITextFormat**) override { return S_OK; }
  HRESULT get_RightColumnTextValid(int32_t, VARIANT_BOOL* Valid) override { return Yes(Valid); }
  HRESULT get_EditInfo(int32_t Index, IGridCellEdit** EditInfo) override;
  HRESULT StartInPlaceOp(int32_t Index, IDispatch* Control) override;
  HRESULT UpdateValue(VARIANT_BOOL* Valid) override;
  HRESULT InPlaceEditValueChanged(VARIANT_BOOL* Valid) override { return Yes(Valid); }
  HRESULT StopInPlaceOp() override;
  HRESULT TranslateAccelerator(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT IsAutoEditChar(int32_t, VARIANT_BOOL* IsAutoEditChar) override { return Yes(IsAutoEditChar); }

 private:
  static HRESULT Yes(VARIANT_BOOL* answer) { return answer ? (*answer = VARIANT_TRUE, S_OK) : E_POINTER; }
  common::FieldCell* CellAt(int32_t index);

  PointSession* session_ = nullptr;
  com::Ref<IUltraGrid> grid_;
  com::Ref<IPropertyGridAdapter> list_;
  com::Ref<ISurveyClass> class_;  // whose fields these are
  std::vector<common::FieldCell> cells_;
  com::Ref<IDispatch> control_;  // of the open cell
  int32_t open_ = -1;
};

}  // namespace markcraft
