#pragma once

#include "markcraft/commands/help_dialog.h"
#include "markcraft/merge/merge_report.h"

namespace markcraft {

// Lists the surveys that two points can't be merged for, and who has them. Stays open while the user goes on;
// the next refusal takes the place of this one.
class MergeRefusal final : public HelpDialog {
 public:
  MergeRefusal();
  ~MergeRefusal() override { Destroy(); }

  void Show(MergeConflict conflict);

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void Fill();
  void WriteReport();

  MergeConflict conflict_;
};

}  // namespace markcraft
