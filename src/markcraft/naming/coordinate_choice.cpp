/*
 * Runs a dialog that offers three ways to get a coordinate and keeps the answer for the caller to
 * read afterwards. On opening it gathers the surveys that can supply one, then enables and
 * preselects what is possible. Clicks go through Choose, which keeps the way, the buttons and the
 * list in step; OK turns the selected row into a survey.
 */
#include "markcraft/naming/coordinate_choice.h"

#include "com/variant.h"
#include "common/layers/survey_layers.h"
#include "common/values/values.h"
#include "idl/markwork.h"
#include "markcraft/resource_ids.h"
#include "ui/controls/controls.h"

namespace markcraft {

namespace {

// The index of a button is the value of its Way: 0 for kFromSurvey, 1 for kPosition, 2 for
// kByHand. Choose and OnCommand cast between the two, so the order here and in the enum must
// change together.
constexpr int kButtons[] = {IDC_FROM_SURVEY, IDC_FROM_POSITION, IDC_BY_HAND};  // as the ways

}  // namespace

bool HasPosition(ISurveyPoint* point) {
  com::Variant x, y;
  return point && SUCCEEDED(point->get_Value(voskSurveyKVPointX, x.Out())) &&
         SUCCEEDED(point->get_Value(voskSurveyKVPointY, y.Out())) && !common::IsMissing(x) &&
         !common::IsMissing(y);
}

CoordinateChoice::CoordinateChoice(com::Ref<ISurveyPoint> point, com::Ref<ISurvey> without)
    : HelpDialog(IDD_COORDINATE_CHOICE), point_(std::move(point)), without_(std::move(without)) {}

// Surveys with a coordinate that is current by itself.
void CoordinateChoice::ListSurveys() {
  com::Ref<IEnumSurveyObject> coordinates;
  point_->get_RelObjects(voskSurveySOCoordinate, voskSurveyKVPointRoleCurrentCoordAutomatic,
                         coordinates.Out());
  ui::Choices list(Item(IDC_SURVEYS));
  for (com::Ref<ISurveyObject> one; coordinates && coordinates->Next(one.Out()) == S_OK && one;) {
    com::Ref<ISurvey> survey;
    com::String name;
    if (FAILED(one->get_Survey(survey.Out())) || !survey || FAILED(survey->GetName(name.Out()))) continue;
    if (without_ && common::IsSameSurvey(survey, without_)) continue;
    // The row carries its index in surveys_, taken before the push, so the first gets 0 and
    // skipped surveys leave no gaps.
    list.Add(name, std::ssize(surveys_));
    surveys_.push_back(std::move(survey));
  }
  com::Ref<ISurvey> own;
  com::String name;
  if (SUCCEEDED(point_->get_Survey(own.Out())) && own) own->GetName(name.Out());
  // A negative result of Find, when the point's own survey isn't listed, becomes row 0.
  list.Select(std::max(list.Find(name), 0));
}

bool CoordinateChoice::OnInitDialog() {
  ListSurveys();
  const bool hasPosition = HasPosition(point_), isChoice = hasPosition && !without_;
  ui::EnableWindow(Item(IDC_FROM_SURVEY), !surveys_.empty());
  ui::EnableWindow(Item(IDC_FROM_POSITION), isChoice);
  // Needs the list filled first. A point on the map with no survey to copy from starts at
  // kPosition, or at kByHand if without_ is set.
  Choose(hasPosition && !surveys_.empty() ? Way::kFromSurvey : isChoice ? Way::kPosition : Way::kByHand);
  return true;
}

void CoordinateChoice::Choose(Way way) {
  way_ = way;
  for (std::size_t i = 0; i < std::size(kButtons); ++i)
    ui::Check(Item(kButtons[i]), i == static_cast<std::size_t>(way));
  ui::EnableWindow(Item(IDC_SURVEYS), way == Way::kFromSurvey);
}

void CoordinateChoice::OnCommand(int id, int code) {
  for (std::size_t i = 0; i < std::size(kButtons); ++i) {
    if (id == kButtons[i] && code == ui::BN_CLICKED) Choose(static_cast<Way>(i));
  }
  if (id == ui::IDOK && way_ == Way::kFromSurvey) {
    // With nothing selected, -1 turns into the largest size_t, fails the test below and leaves
    // survey_ null.
    const auto place = static_cast<std::size_t>(ui::Choices(Item(IDC_SURVEYS)).SelectedData(-1));
    if (place < surveys_.size()) survey_ = surveys_[place];
  }
  HelpDialog::OnCommand(id, code);
}

}  // namespace markcraft
