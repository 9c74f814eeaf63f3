#pragma once

#include <algorithm>
#include <array>

#include "common/tool_forms/point_field.h"
#include "markcraft/point_tool/custom_properties.h"
#include "markcraft/point_tool/point_page.h"

namespace markcraft {

// Name and position of a point. Each field is stored when it is left.
class GeneralPage final : public PointPage {
 public:
  explicit GeneralPage(PointSession* session);
  ~GeneralPage() override;

  void Start() override;
  void Enter() override {
    comesRound_ = false;
    if (!Waits()) Show();
  }
  void Show() override;
  void Clear() override;
  bool Commit() override {
    if (!session_->readOnly) custom_->Commit();
    return StoreTyped();
  }
  void UnitsChanged() override;
  void ApplyReadOnly() override;
  bool TakesPlace() const override;
  bool TakePlace(IHostPoint* place) override;

 private:
  enum Field { kName, kEasting, kNorthing, kHeight, kCustom };

  bool OnInitDialog() override;
  bool HoldsSlip() const override { return std::ranges::any_of(boxes_, &common::UnitBox::unreadable); }
  bool Waits() override;
  bool GiveUp() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void Entered(int field);
  std::optional<double> Convert(int box, std::optional<double> value, bool toPoint) const;

  void FillName();
  void FillBoxes();  // but for texts that are no numbers
  bool ReadRest();   // of the point; false: there is none any more
  PointForm ReadForm();
  bool StoreTyped(int textId = 0);  // the step's name; 0: by what was typed
  bool Store(const PointForm& form, int textId);
  HRESULT PutTyped(ISurveyCoordinate* target, const Position& position);
  void KeepPoint();
  int Missing() const;  // the field that keeps the position from being stored; kName: none
  void LeadBackTo(int field);

  com::Ref<CustomProperties> custom_;
  common::PointBox name_;
  std::array<common::UnitBox, 3> boxes_;
  // The name that a new point had before anybody typed one. None: it was stored when it was shown.
  std::optional<std::u16string> given_;
  // Who types point after point, without a look at the screen, comes round by Tab and goes on with the next
  // one. Whoever clicks, turns a page, or presses Enter, Shift+Tab or an access key looks at the point that
  // is there, and means it.
  bool comesRound_ = false;
};

}  // namespace markcraft
