/*
 * Declares one grid row and the page that holds the rows. A row keeps its point, type and
 * coordinate along with the point last stored, and reaches the page only through a small Owner
 * interface. The page answers from its own list and session, and decides when a row's Store runs.
 * Rows are reference counted and can outlive their place in the list, but not the page and session
 * they point to.
 */
#pragma once

#include "com/answer.h"
#include "com/events.h"
#include "common/tool_forms/edited_row.h"
#include "common/tool_forms/field_cell.h"
#include "reports/values.h"
#include "stationcraft/tool/station_page.h"

namespace stationcraft {

// A point that an adjustment holds fixed: its height, its position or both.
class ReferenceRow final : public common::EditedRow<ReferenceRow, IGridRowImage> {
 public:
  // What a row needs from its page: the check for duplicates, the extra fields, whether editing is
  // allowed, and a call when something was typed. The destructor is protected, so a row can't
  // delete its owner through this.
  struct Owner {
    virtual bool IsListed(ISurveyObject* point, const ReferenceRow* besides) const = 0;
    virtual const std::vector<common::FieldCell>& Fields() const = 0;
    virtual bool IsReadOnly() const = 0;
    virtual void RowChanged() = 0;

   protected:
    ~Owner() = default;
  };
  HRESULT FinalConstruct(StationSession* session, Owner* owner, ISurveyObject* point, ICoordinate* coordinate,
                         voskSurveyPointUsageType usage);

  const com::Ref<ISurveyObject>& point() const { return point_; }
  bool SetPoint(ISurveyObject* point);                   // false: refused
  bool IsChanged() const { return changed_ && point_; }  // a type alone can't be stored
  bool Store();

  HRESULT get_State(GridRowState* state) override;
  HRESULT get_Text(int32_t column, BSTR* text) override;
  HRESULT get_Image(int32_t, VARIANT_BOOL, int32_t* image) override { return com::Answer(0, image); }
  HRESULT ImageClicked(int32_t) override { return S_OK; }

 private:
  HRESULT Open(int32_t column, IDispatch* control) override;
  bool Take(int32_t column, IDispatch* control) override;
  std::u16string TextOfCell(int32_t column);
  void Touch();

  // Neither pointer is counted, so both must outlive the row.
  StationSession* session_ = nullptr;
  Owner* owner_ = nullptr;
  com::Ref<ISurveyObject> point_, stored_;  // and the one that the computation holds fixed now
  com::Ref<ICoordinate> coordinate_;
  // Unknown until a type is chosen or SetPoint fills in Fixed.
  voskSurveyPointUsageType usage_ = voskSurveyPointUsageUnknown;
  // Set by Touch and cleared only by a successful Store.
  bool changed_ = false;
};

// How an adjustment is held: the method, and the points that are fixed.
class ReferencePage final : public StationPage, private ReferenceRow::Owner {
 public:
  explicit ReferencePage(StationSession* session);
  ~ReferencePage() override;

  void InitNew(ISurveyObject* computation) override;
  void ApplyReadOnly() override;
  ui::Size LeastSize() const override { return {460, 200}; }
  bool TakesPoint() const override;
  void TakePoint(ISurveyObject* point) override;
  bool ShowMenu(ui::Point screen) override;

 private:
  void Read() override;
  void Clear() override;
  bool Store() override;
  bool HasTypedRow() const override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void OnGridEvent(int32_t event, const com::Arguments& arguments);
  void AddColumns();
  void AppendRow(ISurveyObject* point, ICoordinate* coordinate, voskSurveyPointUsageType usage);
  void AddNewRow();
  bool StoreRow(int32_t row);
  void Remove(const std::vector<int32_t>& rows);
  // From 1 to 3, the number that is stored; 1 if no button is checked.
  int Method() const;  // as chosen

  bool IsListed(ISurveyObject* point, const ReferenceRow* besides) const override;
  const std::vector<common::FieldCell>& Fields() const override { return fields_; }
  bool IsReadOnly() const override { return session_->readOnly; }
  void RowChanged() override;

  com::Ref<IUltraGrid> grid_;
  com::Listener gridEvents_;
  common::EscapeWatch escape_;
  std::vector<common::FieldCell> fields_;  // of coordinates
  // In the grid's order; AppendRow adds to both, Clear empties both.
  std::vector<com::Ref<ReferenceRow>> rows_;
  GridPlace place_;
  int32_t computation_ = -1;  // that the place belongs to
};

}  // namespace stationcraft
