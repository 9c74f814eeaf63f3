#pragma once

#include "com/events.h"
#include "common/controls/grid_columns.h"
#include "common/controls/grid_rows.h"
#include "common/editing/running_editor.h"
#include "common/tool_forms/field_cell.h"
#include "stationcraft/tool/station_session.h"

namespace stationcraft {

// The point of a setup and its own values, in a grid. Each is stored when its cell is left.
class SetupDetails final : public common::PropertyGridClient<SetupDetails> {
 public:
  struct Owner {
    virtual com::Ref<ISurveyObject> SelectedPoint() = 0;  // there may be no setup on it yet
    virtual com::Ref<ISurveyObject> SelectedSetup() = 0;
    // False: the user has been told why the setup can't go there.
    virtual bool MayMoveSetup(ISurveyObject* point) = 0;
    virtual void SetupRenamed() = 0;
    virtual void SetupMoved() = 0;  // to another point

   protected:
    ~Owner() = default;
  };
  HRESULT FinalConstruct(StationSession* session, Owner* owner);
  void Connect(IUltraGrid* grid);
  void Disconnect();

  void Show();
  void Clear();
  bool IsOpen() const { return common::HasOpenCell(grid_); }  // a cell
  bool Commit();                                              // what is typed there; false: refused

  HRESULT get_RightColumnText(int32_t Index, BSTR* Text) override;
  HRESULT get_EditInfo(int32_t Index, IGridCellEdit** EditInfo) override;
  HRESULT StartInPlaceOp(int32_t Index, IDispatch* Control) override;
  HRESULT UpdateValue(VARIANT_BOOL* Valid) override;
  HRESULT StopInPlaceOp() override;
  HRESULT IsAutoEditChar(int32_t Char, VARIANT_BOOL* IsAutoEditChar) override;

 private:
  void ClearGrid();
  bool TakeValue();
  bool TakePoint();
  common::FieldCell* CellAt(int32_t row) {
    return row > 0 && row <= std::ssize(cells_) ? &cells_[row - 1] : nullptr;
  }

  StationSession* session_ = nullptr;
  Owner* owner_ = nullptr;
  com::Ref<IUltraGrid> grid_;
  com::Listener events_;
  com::Ref<IPropertyGridAdapter> list_;
  std::vector<common::FieldCell> cells_;  // below the row of the point
  com::Ref<IDispatch> control_;           // of the open cell
  int32_t open_ = -1;
  int32_t shown_ = -1, row_ = -1;  // the setup, and where the user was when its rows went
  bool asking_ = false;
  common::StatusNote note_;  // why nothing can be typed
};

}  // namespace stationcraft
