#pragma once

#include <algorithm>
#include <array>

#include "common/controls/number_edit.h"
#include "common/tool_forms/unit_box.h"
#include "markcraft/point_tool/point_page.h"

namespace markcraft {

// How accurate a point's position is: by deviations, or by M0 and cofactors.
class QualityPage final : public PointPage {
 public:
  explicit QualityPage(PointSession* session);
  ~QualityPage() override;

  void Show() override;
  void Clear() override;
  bool Commit() override;
  void ApplyReadOnly() override;
  void UnitsChanged() override;

 private:
  bool OnInitDialog() override;
  bool HoldsSlip() const override {
    return slip_ || std::ranges::any_of(deviations_, &common::UnitBox::unreadable);
  }
  void OnCommand(int id, int code) override;
  bool MayEdit() const;
  std::optional<double> Convert(std::size_t box, std::optional<double> value, bool toPoint) const;
  bool StoreDeviations();
  bool StoreNumbers();

  std::array<common::UnitBox, 2> deviations_;  // of the position, of the height
  std::array<common::NumberEdit, 7> numbers_;  // M0 and the cofactors
  std::array<bool, 7> typed_{};
  bool slip_ = false;  // in one of them
  bool basic_ = true, filling_ = false;
};

}  // namespace markcraft
