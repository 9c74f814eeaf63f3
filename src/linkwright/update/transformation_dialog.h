#pragma once

#include <vector>

#include "linkwright/resource_ids.h"
#include "ui/dialogs/dialog.h"

namespace linkwright {

enum class Transformation { kNone, kSimple, kAffine, kHelmert };

struct TransformationChoice {
  int text;
  Transformation kind;
};
// What so many linked vertices can define, the usual first.
std::vector<TransformationChoice> OfferedTransformations(int linked);

struct UpdateChoice {
  bool setVertices = true;  // onto their survey points
  bool transform = false;   // all vertices, also those that lie right: for maps that are off as a whole
  Transformation kind = Transformation::kNone;
};

// Asks what an update does.
class TransformationDialog final : public ui::Dialog {
 public:
  TransformationDialog(const UpdateChoice& choice, int linked)
      : Dialog(IDD_TRANSFORMATION), choice_(choice), linked_(linked) {}
  const UpdateChoice& choice() const { return choice_; }

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void EnableControls();

  UpdateChoice choice_;
  int linked_;
};

}  // namespace linkwright
