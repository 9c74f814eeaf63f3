#pragma once

#include "common/surveys/survey_prefix.h"
#include "common/tool_forms/edited_row.h"
#include "common/tool_forms/number_cell.h"
#include "idl/inputkit.h"
#include "linecraft/stationing/stationing.h"

namespace linecraft {

// A segment and its station. What is typed goes into the segment; the list stores it when the cell is left.
class StationRow final : public common::EditedRow<StationRow> {
 public:
  enum Column { kType, kValue, kFitted, kAlong, kOffset, kPoint, kColumnCount };
  // What the rows of a list share.
  struct List {
    ToolSession* session;
    Stationing* stationing;
    std::vector<Column> columns;  // that are shown
    int changed = 0;              // names the step that stores what was typed; 0: there is nothing
    common::ModelSurveyFieldValue label;
  };

  HRESULT FinalConstruct(List* list, Stationing::Segment segment) {
    list_ = list;
    segment_ = std::move(segment);
    return S_OK;
  }
  const Stationing::Segment& segment() const { return segment_; }
  bool LacksValue() const { return next_ || segment_->LacksValue(); }

  HRESULT get_State(GridRowState* state) override;
  HRESULT get_Text(int32_t column, BSTR* text) override;
  HRESULT get_EditInfo(int32_t column, IGridCellEdit** edit) override;
  HRESULT get_BgndColor(int32_t column, uint32_t* color) override;

 private:
  HRESULT Open(int32_t column, IDispatch* control) override;
  bool Take(int32_t column, IDispatch* control) override;
  bool TakePoint(ISurveyObjectIdent* field);
  void Changed(int step);

  SegmentType type() const { return next_.value_or(segment_->type); }
  Column At(int32_t column) const { return list_->columns[column]; }
  bool IsEditable(Column column) const;
  std::u16string NumberText(const com::Variant& inUI, voskSurveyUOMType kind) const;

  List* list_ = nullptr;
  Stationing::Segment segment_;
  // Chosen for a value in another unit: 30 degrees aren't 30 metres. The segment stays as it is until it has
  // the new value.
  std::optional<SegmentType> next_;
  common::NumberCell number_;
};

}  // namespace linecraft
