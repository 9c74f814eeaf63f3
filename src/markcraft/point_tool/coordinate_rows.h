// The rows of the coordinate manager. They are made anew after every change.
#pragma once

#include "common/controls/grid_rows.h"
#include "idl/inputkit.h"
#include "markcraft/point_tool/coordinate_table.h"
#include "markcraft/point_tool/point_session.h"

namespace markcraft {

// What rows tell their page: the change is under way, the grids are to be filled again when the cell has been
// closed.
struct CoordinatePageLink {
  PointSession* session;
  std::function<void()> changed;
};

class ProjectRow final : public common::EditableGridRow<ProjectRow> {
 public:
  HRESULT FinalConstruct(const CoordinatePageLink* link, ISurvey* survey, bool makesPosition, bool maySwitch);
  HRESULT get_Text(int32_t column, BSTR* text) override;
  HRESULT get_EditInfo(int32_t column, IGridCellEdit** edit) override;

 private:
  com::Variant CellValue(int32_t column) override;
  bool TakeValue(int32_t column, const com::Variant& value) override;
  const CoordinatePageLink* link_ = nullptr;
  com::Ref<ISurvey> survey_;
  bool makesPosition_ = false, maySwitch_ = false;
};

class CoordinateRow final : public common::EditableGridRow<CoordinateRow> {
 public:
  struct Content {
    com::Ref<ICoordinate> coordinate;
    CoordinateFacts facts;
    bool attached = true;                                       // false: not stored yet
    std::vector<std::pair<CoordinateColumn, int32_t>> columns;  // with their fields, -1: none
  };
  HRESULT FinalConstruct(const CoordinatePageLink* link, Content content);
  HRESULT get_State(GridRowState* state) override;
  HRESULT get_Text(int32_t column, BSTR* text) override;
  HRESULT get_EditInfo(int32_t column, IGridCellEdit** edit) override;
  HRESULT StartInPlaceOp(int32_t row, int32_t column, IDispatch* control) override;
  HRESULT UpdateValue(VARIANT_BOOL* valid) override;

 private:
  com::Variant CellValue(int32_t column) override;
  bool TakeValue(int32_t column, const com::Variant& value) override;
  bool TakePlace();
  std::u16string TextOfCell(int32_t column);
  com::Variant Place(CoordinateColumn column) const;
  std::pair<IUnitbase*, int32_t> UnitOf(CoordinateColumn column) const;
  bool Store(int textId, const std::function<HRESULT()>& change);

  const CoordinatePageLink* link_ = nullptr;
  Content content_;
  com::Ref<ISurveyCoordinate> values_;
  com::Ref<IUnitbase> planar_, height_;  // of the coordinate's own reference
  int32_t planarKind_ = voskSurveyUOMPCSCoordinate;
  com::Ref<IUOMControl> open_;  // the control of the place that is being edited
  CoordinateColumn openColumn_{};
  std::u16string openText_;
};

}  // namespace markcraft
