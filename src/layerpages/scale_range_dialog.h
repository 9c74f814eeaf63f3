#pragma once

#include "common/controls/number_edit.h"
#include "ui/dialogs/dialog.h"

namespace layerpages {

// Denominators; 0: no limit.
struct ScaleRange {
  double minimum = 0, maximum = 0;
};

// Lets the user say at which scales something shows: at all, or in a range of its own.
class ScaleRangeDialog final : public ui::Dialog {
 public:
  struct Controls {
    int dialog, all, own, minimumLabel, minimum, maximumLabel, maximum;
    bool hasMaximum;  // else it can't be changed
  };
  static const Controls kLabels, kLinks;
  ScaleRangeDialog(const Controls& controls, const ScaleRange& range);
  const ScaleRange& range() const { return range_; }

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void EnableFields();
  bool Read(const common::NumberEdit& field, double* scale);

  const Controls& controls_;
  ScaleRange range_;
  common::NumberEdit minimum_, maximum_;
};

}  // namespace layerpages
