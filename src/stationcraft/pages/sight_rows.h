// The rows of the grid of measurements. What is typed waits in its row and is stored when the row is left.
#pragma once

#include <map>
#include <optional>

#include "common/tool_forms/edited_row.h"
#include "common/tool_forms/field_cell.h"
#include "stationcraft/tool/station_page.h"

namespace stationcraft {

class SightRow;

// What the rows of a grid share.
struct SightTable {
  StationSession* session = nullptr;
  com::Ref<ISurveyObject> setup, station;                 // and the point it stands on
  std::vector<com::Ref<ISurveyObject>> given;             // stations that nobody has to mark
  std::vector<common::FieldCell> cells;                   // by field
  const std::vector<com::Ref<SightRow>>* rows = nullptr;  // as in the grid
  bool showsUse = true;                                   // a column tells which targets are known
  bool readOnly = false;
  std::function<void()> changed;  // a row has something to store

  int FirstField() const { return showsUse ? 2 : 1; }
};

class SightRow final : public common::EditedRow<SightRow, IGridRowImage> {
 public:
  // `sight` null: a new one to `target`, which may be null.
  HRESULT FinalConstruct(SightTable* table, ISurveyObject* sight, ISurveyObject* target, bool active);

  const com::Ref<ISurveyObject>& sight() const { return sight_; }
  const com::Ref<ISurveyObject>& target() const { return target_; }
  bool active() const { return active_; }
  void SetActive(bool active) { active_ = active; }
  bool IsChanged() const { return changed_; }
  com::Variant Value(int32_t field) const;  // as typed
  void SetDefault(int32_t field, const com::Variant& value) { typed_[field] = value; }

  // False: refused, with a reason.
  bool SetTarget(ISurveyObject* point);
  HRESULT CopyTo(IPolarMeasurement** measurement) const;  // with what is typed
  HRESULT Assign(IPolarMeasurement* measurement);         // as if it was typed
  bool IsMarked() const;                                  // the target as known
  bool ToggleUse();                                       // false: the target can't be known
  bool Store();                                           // false: refused

  HRESULT get_State(GridRowState* state) override;
  HRESULT get_Text(int32_t column, BSTR* text) override;
  HRESULT get_TextColor(int32_t column, uint32_t* color) override;
  HRESULT get_BgndColor(int32_t column, uint32_t* color) override;
  HRESULT get_Image(int32_t column, VARIANT_BOOL isSelected, int32_t* image) override;
  HRESULT ImageClicked(int32_t column) override;
  HRESULT StopInPlaceOp() override;

 private:
  com::Ref<ISimpleMeasurement> NewCopy() const;
  bool IsGiven() const;
  voskSurveyPointUsageType UseOf(ISurveyObject* point) const;
  HRESULT Open(int32_t column, IDispatch* control) override;
  bool Take(int32_t column, IDispatch* control) override;
  void Touch();
  HRESULT StoreNew(ISurveyEditorSketch* sketch);
  HRESULT StoreChanges(ISurveyEditorSketch* sketch);

  SightTable* table_ = nullptr;
  com::Ref<ISurveyObject> sight_, target_;
  int32_t storedTarget_ = -1;
  std::map<int32_t, com::Variant> typed_;          // by field
  std::optional<voskSurveyPointUsageType> usage_;  // chosen for the target, and so for all sights to it
  bool active_ = true, changed_ = false;
};

}  // namespace stationcraft
