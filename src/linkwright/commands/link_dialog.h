#pragma once

#include "common/controls/unit_field.h"
#include "linkwright/resource_ids.h"
#include "ui/dialogs/dialog.h"

namespace linkwright {

// Asks how a link run shall go.
class LinkDialog final : public ui::Dialog {
 public:
  LinkDialog(double tolerance, bool coincident)
      : Dialog(IDD_LINK), tolerance_(tolerance), coincident_(coincident) {}
  double tolerance() const { return tolerance_; }  // metres
  bool coincident() const { return coincident_; }

 private:
  bool OnInitDialog() override;
  bool Read();  // false: the user was told
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  common::UnitField field_;
  double tolerance_;
  bool coincident_;
};

}  // namespace linkwright
