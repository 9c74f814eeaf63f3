// The rows of the coordinate manager. They are made anew after every change.
#pragma once

#include <map>

#include "common/tool_forms/edited_row.h"
#include "common/tool_forms/number_cell.h"
#include "markcraft/point_tool/coordinate_table.h"
#include "markcraft/point_tool/point_session.h"

namespace markcraft {

// What rows tell their page: the change is under way, the grids are to be filled again when the cell has been
// closed.
struct CoordinatePageLink {
  PointSession* session;
  std::function<void()> changed;
  // By the coordinate's id: half a position that waits for the other half, longer than its row.
  std::map<int32_t, std::map<CoordinateColumn, com::Variant>> halves = {};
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

class CoordinateRow final : public common::EditedRow<CoordinateRow> {
 public:
  struct Content {
    PointCoordinate coordinate;
    bool attached = true;                                       // false: not stored yet
    std::vector<std::pair<CoordinateColumn, int32_t>> columns;  // with their fields, -1: none
  };
  HRESULT FinalConstruct(CoordinatePageLink* link, Content content);
  HRESULT get_State(GridRowState* state) override;
  HRESULT get_Text(int32_t column, BSTR* text) override;
  HRESULT get_EditInfo(int32_t column, IGridCellEdit** edit) override;

 private:
  HRESULT Open(int32_t column, IDispatch* control) override;
  bool Take(int32_t column, IDispatch* control) override;
  bool TakePlace(CoordinateColumn column, com::Variant value);
  bool TakeCurrent();
  bool TakeInMean(int32_t field, const com::Variant& value);
  bool TakeText(int32_t column, com::Variant value);

  const std::pair<CoordinateColumn, int32_t>& At(int32_t column) const {
    return content_.columns.at(static_cast<std::size_t>(column));
  }
  std::u16string TextOfCell(int32_t column) const;
  com::Variant Place(CoordinateColumn column) const;
  HRESULT PutPlace(CoordinateColumn column, const com::Variant& value);
  Position position() const;
  std::pair<IUnitbase*, int32_t> UnitOf(CoordinateColumn column) const;
  bool Store(int textId, const std::function<HRESULT()>& change);

  CoordinatePageLink* link_ = nullptr;
  Content content_;
  int32_t id_ = -1;
  com::Ref<ISurveyCoordinate> values_;
  com::Ref<IUnitbase> planar_, height_;  // of the coordinate's own reference
  int32_t planarKind_ = voskSurveyUOMPCSCoordinate;
  common::NumberCell number_;
};

}  // namespace markcraft
