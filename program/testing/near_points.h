// Points that lie near each other are listed, and shown where they are.
#pragma once

#include "common/identifiers.h"
#include "idl/markcraft.h"
#include "program/testing/conflict_window.h"

namespace program::oracles {

struct PlacedPoint {
  com::Ref<ISurveyObject> point;
  common::Vec at;
};
// Which of them have another one near, at least and at most: distances depend a little on where they are
// measured.
inline std::pair<std::set<int32_t>, std::set<int32_t>> NearOthers(const std::vector<PlacedPoint>& points,
                                                                  double limit) {
  constexpr double kUnsure = 0.01;
  std::pair<std::set<int32_t>, std::set<int32_t>> near;
  for (const PlacedPoint& a : points) {
    int32_t id = -1;
    a.point->get_ID(&id);
    for (const PlacedPoint& b : points) {
      const double distance = common::Distance(a.at, b.at);
      if (&a != &b && distance <= limit * (1 - kUnsure)) near.first.insert(id);
      if (&a != &b && distance <= limit * (1 + kUnsure)) near.second.insert(id);
    }
  }
  return near;
}

inline std::string DoubledPointsAreListed(Person& person) {
  constexpr std::pair<const char16_t*, double> kLimits[] = {{u"0.5 m", 0.5}, {u"3 m", 3}, {u"8 m", 8}};
  const auto& [text, limit] = person.chance.Of(kLimits);
  com::Ref<ISurveyEditor> editor;
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> extension;
  com::Ref<ISurvey> survey;
  int32_t count = 0;
  double vertical = -1;
  voskSurveyPointInToleranceCriteria among = voskDorovaVovereInSurveyProject;
  common::FindSurveyExtension(person.editor().application().Unknown(), CLSID_SurveyEditor, &editor);
  common::CreateUID(CLSID_SurveyPointInToleranceCommandExtension, &clsid);
  if (!editor || FAILED(editor->get_TargetSurvey(survey.Out())) || !survey || !actions::DatasetOf(person))
    return {};
  editor.As<ISurveyEditorExtensionManager>()->FindExtension(clsid, extension.Out());
  const auto doubles = extension.As<ISurveyPointInToleranceCommandExtension>();
  if (!doubles || !RunSurveyCommand(person, {u"Benchwise", u"Point In Tolerance..."}, [&, typed = text] {
        person.Key('A', {ui::VK_CONTROL});
        person.Type(typed);
        person.Key(ui::VK_RETURN);
      }))
    return {};
  doubles->get_VTolerance(&vertical);
  doubles->get_ToleranceCriteria(&among);
  if (vertical >= 0 || among != voskDorovaVovereInSurveyProject) return {};  // somebody has chosen so before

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
  const auto [surely, perhaps] = NearOthers(points, limit);
  std::set<int32_t> listed;
  doubles->get_CountConflicts(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IToleranceConflict> conflict;
    com::Ref<ISurveyDataset> dataset;
    int32_t id = -1, surveyClass = -1;
    doubles->get_Conflict(i, conflict.Out());
    if (conflict) conflict->GetConflictData(&id, &surveyClass, dataset.Out());
    listed.insert(id);
  }
  if (!std::ranges::includes(listed, surely) || !std::ranges::includes(perhaps, listed))
    return "Other points are listed than those that lie near each other: " + std::to_string(listed.size()) +
           ", " + std::to_string(surely.size());

  ConflictWindow window(person, u"Point in Tolerance");
  if (const std::string wrong = window.Wrong(count, std::to_string(count)); !wrong.empty() || count == 0)
    return wrong;
  const int32_t index = person.chance.Below(count);
  window.StepTo(index);
  com::Ref<IToleranceConflict> conflict;
  com::Ref<ISurveyDataset> dataset;
  int32_t id = -1, surveyClass = -1;
  doubles->get_Conflict(index, conflict.Out());
  conflict->GetConflictData(&id, &surveyClass, dataset.Out());
  for (const PlacedPoint& point : points) {
    int32_t its = -1;
    point.point->get_ID(&its);
    if (its != id) continue;
    if (!IsInTheMiddle(person, point.point)) return "The map isn't centred on the conflict that is shown.";
    return ListFormAndMapAgree(person, point.point);
  }
  return "A point in conflict isn't there.";
}

}  // namespace program::oracles
