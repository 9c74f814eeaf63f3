#pragma once

#include "common/tool_forms/edited_row.h"
#include "stationcraft/tool/station_page.h"

namespace stationcraft {

// A station of a traverse or an adjustment: a point and a setup on it, either perhaps still missing.
class StationRow final : public common::EditedRow<StationRow, IGridRowImage> {
 public:
  struct Owner {
    virtual bool MayUse(ISurveyObject* point, StationRow* by) = 0;  // tells why not
    virtual bool IsUsed(ISurveyObject* setup, const StationRow* besides) const = 0;
    virtual bool IsFirst(const StationRow* row) const = 0;
    virtual bool IsLast(const StationRow* row) const = 0;
    virtual bool IsReadOnly() const = 0;
    virtual void RowChanged() = 0;
    virtual HRESULT PutStations(ISurveyEditorSketch* sketch) = 0;  // as they stand in the rows
    virtual void StationsStored() = 0;

   protected:
    ~Owner() = default;
  };
  HRESULT FinalConstruct(StationSession* session, Owner* owner, ISurveyObject* point, ISurveyObject* setup,
                         bool known);

  const com::Ref<ISurveyObject>& point() const { return point_; }
  const com::Ref<ISurveyObject>& setup() const { return setup_; }
  bool known() const { return known_; }
  bool lacksSetup() const { return !setup_ && !isProposed_; }
  bool hasNewSetup() const { return hasNewSetup_; }  // of a name that was typed here
  void Forget(ISurveyObject* setup);                 // it is deleted
  void FollowSetup();                                // to its point, which is another one now

  bool SetPoint(ISurveyObject* point);  // with a free setup on it; false: refused
  bool ToggleKnown();

  HRESULT get_Text(int32_t column, BSTR* text) override;
  HRESULT get_EditInfo(int32_t column, IGridCellEdit** edit) override;
  HRESULT get_Image(int32_t column, VARIANT_BOOL isSelected, int32_t* image) override;
  HRESULT ImageClicked(int32_t) override {
    return com::Guard([&] { ToggleKnown(); });
  }

 private:
  HRESULT Open(int32_t column, IDispatch* control) override;
  bool Take(int32_t column, IDispatch* control) override;
  com::Ref<ISurveyObject> PointNow() const;
  bool TakeSetup(std::u16string_view name);
  void SetSetup(ISurveyObject* setup);

  StationSession* session_ = nullptr;
  Owner* owner_ = nullptr;
  com::Ref<ISurveyObject> point_, setup_;
  bool known_ = false, hasNewSetup_ = false;
  bool isProposed_ = false;  // the point; nobody has named it
};

}  // namespace stationcraft
