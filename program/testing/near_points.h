// Points that lie near each other are listed, and shown where they are.
#pragma once

#include "common/identifiers.h"
#include "idl/calcweb.h"
#include "idl/markcraft.h"
#include "program/testing/conflict_window.h"

namespace program::oracles {

// Checks the command that searches a project for points lying near each other.
// DoubledPointsAreListed picks a distance, has the command search with it, and compares the listed
// numbers with those NearOthers works out from the positions that PointsOf collects. FoundPoints
// reads the command's result, and is asked whether the dialog's other choices fit before its
// numbers are used. When the lists agree, the window is stepped to one conflict, and the map and
// the form must show that point.
struct PlacedPoint {
  com::Ref<ISurveyObject> point;
  common::Vec at;
};
// Which of them have another one near, at least and at most: distances depend a little on where they are
// measured.
inline std::pair<std::set<int32_t>, std::set<int32_t>> NearOthers(const std::vector<PlacedPoint>& points,
                                                                  double limit) {
  // One percent to either side: with a limit of 3, a pair 2.97 apart or less is surely near, and
  // one up to about 3.03 apart is perhaps near.
  constexpr double kUnsure = 0.01;
  std::pair<std::set<int32_t>, std::set<int32_t>> near;
  for (const PlacedPoint& a : points) {
    int32_t id = -1;
    a.point->get_ID(&id);
    for (const PlacedPoint& b : points) {
      const double distance = common::Distance(a.at, b.at);
      // Points are told apart by address and not by place, so two at the same spot, 0 apart, count
      // as near each other while a point never counts as its own neighbour.
      if (&a != &b && distance <= limit * (1 - kUnsure)) near.first.insert(id);
      if (&a != &b && distance <= limit * (1 + kUnsure)) near.second.insert(id);
    }
  }
  return near;
}

// Takes the points of one project that have a position on its plane. Others are left out, so the
// result is only comparable with a search within that project.
inline std::vector<PlacedPoint> PointsOf(Person& person, ISurvey* survey) {
  std::vector<PlacedPoint> points;
  const common::SurveyPlane plane(survey);
  for (const com::Ref<ISurveyObject>& point : actions::AllPoints(person)) {
    com::Ref<ISurvey> own;
    com::Ref<IHostGeometry> shape;
    point->get_Survey(own.Out());
    point.As<IGraphicsObject>()->get_GeometryCopy(shape.Out());
    const auto place = plane.PositionOf(shape.As<IHostPoint>().get());
    if (com::SameObject(own, survey) && place) points.push_back({point, *place});
  }
  return points;
}

// What the command has found: numbers of points, in the order of its window.
class FoundPoints {
 public:
  // Without the extension manager or the extension, found_ stays null. IsWithinProject then
  // answers false, and Numbers, which uses found_ unchecked, must not be called.
  explicit FoundPoints(ISurveyEditor* editor) {
    com::Ref<IHostIdentifier> clsid;
    com::Ref<IHostExtension> extension;
    const auto extensions = com::Query<ISurveyEditorExtensionManager>(editor);
    common::CreateUID(CLSID_SurveyPointInToleranceCommandExtension, &clsid);
    if (extensions) extensions->FindExtension(clsid, extension.Out());
    found_ = extension.As<ISurveyPointInToleranceCommandExtension>();
  }
  // Else somebody has chosen something else in the dialog before.
  bool IsWithinProject() const {
    // Both variables start with values that lead to false, so a getter that fills in nothing
    // counts as another choice.
    double vertical = 0;
    voskSurveyPointInToleranceCriteria among = voskDorovaVovereInSurveyDataset;
    if (!found_) return false;
    found_->get_VTolerance(&vertical);
    found_->get_ToleranceCriteria(&among);
    return vertical < 0 && among == voskDorovaVovereInSurveyProject;
  }
  // Keeps the order and the repetitions of the command, because DoubledPointsAreListed uses a
  // place in this list as a place in the window.
  std::vector<int32_t> Numbers() const {
    std::vector<int32_t> numbers;
    int32_t count = 0, surveyClass = -1;
    found_->get_CountConflicts(&count);
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IToleranceConflict> conflict;
      com::Ref<ISurveyDataset> dataset;
      found_->get_Conflict(i, conflict.Out());
      // The new entry is filled in by the call itself. If the call leaves it alone, -1 stays in
      // the list.
      if (conflict) conflict->GetConflictData(&numbers.emplace_back(-1), &surveyClass, dataset.Out());
    }
    return numbers;
  }

 private:
  com::Ref<ISurveyPointInToleranceCommandExtension> found_;
};

// An empty answer means either that nothing is wrong or that nothing could be compared, for
// instance without a project or when the command didn't run.
inline std::string DoubledPointsAreListed(Person& person) {
  constexpr std::pair<const char16_t*, double> kLimits[] = {{u"0.5 m", 0.5}, {u"3 m", 3}, {u"8 m", 8}};
  constexpr int32_t kMostSteps = 10;
  // The text that is typed and the number that is compared come from the same pair, so they can't
  // drift apart.
  const auto& [text, limit] = person.chance.Of(kLimits);
  com::Ref<ISurveyEditor> editor;
  com::Ref<IComputationNetworkAnalyst> network;
  com::Ref<ISurvey> survey;
  common::FindSurveyExtension(person.editor().application().Unknown(), CLSID_SurveyEditor, &editor);
  common::FindSurveyExtension(person.editor().application().Unknown(), CLSID_Benchwise, &network);
  if (network) network->get_NetworkSurvey(survey.Out());
  if (!survey || !actions::DatasetOf(person) ||
      !RunSurveyCommand(person, {u"Benchwise", u"Point In Tolerance..."}, [&, typed = text] {
        // Selects what the field holds, so that the typed distance replaces it.
        person.Key('A', {ui::VK_CONTROL});
        person.Type(typed);
        person.Key(ui::VK_RETURN);
      }))
    return {};
  const FoundPoints found(editor);
  if (!found.IsWithinProject()) return {};
  const std::vector<PlacedPoint> points = PointsOf(person, survey);
  const auto [surely, perhaps] = NearOthers(points, limit);
  const std::vector<int32_t> numbers = found.Numbers();
  const std::set<int32_t> listed(numbers.begin(), numbers.end());
  // What is surely near must be listed, and what is listed must at least perhaps be near. With 3
  // m, a point whose nearest neighbour is 2.5 m away must be there, one with 3.5 m must not, and
  // one with 2.99 m may be either. Both calls need sorted ranges, which the sets are.
  if (!std::ranges::includes(listed, surely) || !std::ranges::includes(perhaps, listed))
    return "Other points are listed than those that lie near each other: " + std::to_string(listed.size()) +
           ", " + std::to_string(surely.size());

  // Counts the list and not the set: a number that is listed twice takes two places in the window.
  const auto count = static_cast<int32_t>(numbers.size());
  ConflictWindow window(person, u"Point in Tolerance");
  const std::string wrong = window.Wrong(count, std::to_string(count));
  if (!wrong.empty() || count == 0) return wrong;
  const int32_t index = person.chance.Below(std::min(count, kMostSteps));
  window.StepTo(index);
  // This finds a point: each listed number is in perhaps by now, and perhaps holds only numbers of
  // these points. Without the comparison above, shown might be the end and must not be followed.
  const auto shown = std::ranges::find_if(points, [&](const PlacedPoint& point) {
    int32_t id = -1;
    point.point->get_ID(&id);
    return id == numbers[static_cast<std::size_t>(index)];
  });
  if (!IsInTheMiddle(person, shown->point)) return "The map isn't centred on the conflict that is shown.";
  return ListFormAndMapAgree(person, shown->point);
}

}  // namespace program::oracles
