#pragma once

#include <algorithm>
#include <array>

#include "common/tool_forms/unit_box.h"
#include "markcraft/point_tool/custom_properties.h"
#include "markcraft/point_tool/point_page.h"
#include "markcraft/point_tool/typing_round.h"

namespace markcraft {

// Name and position of a point. Each field is stored when it is left.
class GeneralPage final : public PointPage {
 public:
  explicit GeneralPage(PointSession* session);
  ~GeneralPage() override;

  void Start() override;
  void Enter() override {
    round_.Look();
    if (!Waits()) Show();
  }
  void Show() override;
  void Clear() override;
  bool Commit() override { return CommitAs(0); }
  void UnitsChanged() override;
  void ApplyReadOnly() override;
  bool TakesPlace() const override;
  bool TakePlace(IHostPoint* place) override;

 private:
  enum Field { kNowhere = -1, kName, kEasting, kNorthing, kHeight, kCustom };

  bool OnInitDialog() override;
  bool HoldsSlip() const override { return std::ranges::any_of(boxes_, &common::UnitBox::unreadable); }
  bool Waits() override;
  bool GiveUp() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void Entered(int field);
  void TypedHere();
  void OnNameEvent(int32_t event);
  void Left();                // a field
  bool CommitAs(int textId);  // the step's name; 0: by what was typed
  common::UnitBox& box(int field) { return boxes_[field - kEasting]; }
  std::optional<double> Convert(int field, std::optional<double> value, bool toPoint) const;

  void FillName();
  void FillBoxes();  // but for texts that are no numbers
  bool ReadRest();   // of the point; false: there is none any more
  PointForm ReadForm(com::String* name);
  HRESULT PutTyped(ISurveyCoordinate* target, const Position& position);
  bool Store(const PointForm& form, const com::String& name, int textId);
  void RefuseName();
  bool Overwrites(const PointForm& form) const;
  void KeepPoint();
  int Missing() const;  // the field that keeps the position from being stored; kName: none

  com::Ref<CustomProperties> custom_;
  com::Ref<ISurveyObjectIdent> name_;
  com::Listener nameEvents_;
  std::array<common::UnitBox, 3> boxes_;
  com::String given_;  // the name that a new point had before anybody typed one
  bool nameTyped_ = false;
  bool nameTold_ = false;   // what stands there was refused
  int refused_ = kNowhere;  // where the user was when the point was refused; it is shown anew
  TypingRound round_;       // what a new point has isn't typed over by the next one
  bool filling_ = false, committing_ = false, leaving_ = false;
};

}  // namespace markcraft
