#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "markcraft/commands/help_dialog.h"

namespace markcraft {

bool HasPosition(ISurveyPoint* point);  // on the map

// Asks how a point gets a coordinate in a survey where it has none.
class CoordinateChoice final : public HelpDialog {
 public:
  enum class Way { kFromSurvey, kPosition, kByHand };
  // The coordinate in `without` is no choice, nor is the place on the map, which may come from it.
  CoordinateChoice(com::Ref<ISurveyPoint> point, com::Ref<ISurvey> without);

  Way way() const { return way_; }
  ISurvey* survey() const { return survey_; }  // for kFromSurvey; null: none was chosen

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void ListSurveys();
  void Choose(Way way);

  com::Ref<ISurveyPoint> point_;
  com::Ref<ISurvey> without_;  // null: all are
  std::vector<com::Ref<ISurvey>> surveys_;
  Way way_ = Way::kFromSurvey;
  com::Ref<ISurvey> survey_;
};

}  // namespace markcraft
