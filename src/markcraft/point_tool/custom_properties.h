#pragma once

#include <functional>

#include "com/events.h"
#include "common/controls/grid_rows.h"
#include "common/tool_forms/field_cell.h"
#include "markcraft/point_tool/point_session.h"
#include "markcraft/resource_ids.h"

namespace markcraft {

// The fields that people have added to points, in a grid. Each value is stored when its cell is left.
class CustomProperties final : public common::PropertyGridClient<CustomProperties> {
 public:
  HRESULT FinalConstruct(PointSession* session) {
    session_ = session;
    return S_OK;
  }
  // `onEnd`: Tab leads on behind the last value. The grid itself stays there when something was typed.
  void Connect(IUltraGrid* grid, std::function<void()> onFocus, std::function<void()> onEnd);
  void Disconnect();

  bool Show();  // false: there are none
  void Clear();
  void SetReadOnly(bool readOnly);
  void Commit();  // the open cell
  void GiveUp();

  HRESULT get_RightColumnText(int32_t Index, BSTR* Text) override;
  HRESULT get_EditInfo(int32_t Index, IGridCellEdit** EditInfo) override;
  HRESULT StartInPlaceOp(int32_t Index, IDispatch* Control) override;
  HRESULT UpdateValue(VARIANT_BOOL* Valid) override;
  HRESULT StopInPlaceOp() override;

 private:
  common::FieldCell* CellAt(int32_t index);
  bool IsAtEnd() const;

  PointSession* session_ = nullptr;
  com::Ref<IUltraGrid> grid_;
  com::Ref<IPropertyGridAdapter> list_;
  com::Listener events_;
  com::Ref<ISurveyClass> class_;  // whose fields these are
  std::vector<common::FieldCell> cells_;
  com::Ref<IDispatch> control_;  // of the open cell
  int32_t open_ = -1;
  common::CellRefusal refusal_{IDS_CUSTOM_REFUSED, IDS_CUSTOM_LIMITS};
};

}  // namespace markcraft
