// The windows that step through conflicts show those that there are, and where they are.
#pragma once

#include "common/editing/feature_vertices.h"
#include "common/identifiers.h"
#include "common/map/ground_measure.h"
#include "idl/host_clone.h"
#include "idl/linkwright.h"
#include "idl/markcraft.h"
#include "program/testing/form_oracles.h"

namespace program::oracles {

// Chooses a command of the menu "Survey" and fills in its dialog. False: nobody can do that now.
inline bool RunSurveyCommand(Person& person, std::initializer_list<const char16_t*> items,
                             const std::function<void()>& fillIn) {
  constexpr std::size_t kSurvey = 4;
  bool isOpen = false;
  // The steps are planned before the menu is opened: one for each item, then one that looks at
  // what came of them. DropPlans afterwards clears what is left.
  for (const char16_t* item : items) person.Then([&person, item] { person.ChooseItem(item); });
  person.Then([&] {
    // If no menu is open any more, the last item was chosen and its dialog can be filled in. A
    // menu that still shows means that the command couldn't be reached, and it is left again. If
    // this step doesn't run at all, isOpen stays false.
    isOpen = ui::OpenMenuTexts().empty();
    isOpen ? fillIn() : person.LeaveMenu();
  });
  person.OpenMenu(kSurvey);
  person.DropPlans();
  return isOpen && !person.answers();
}

// Its text, the buttons' pictures, and the map around the conflict.
class ConflictWindow {
 public:
  // Gathers the buttons that show pictures, recognised by having no text. They are kept in the
  // order of the child windows, which StepTo relies on.
  ConflictWindow(Person& person, std::u16string_view title)
      : person_(person), window_(person.driver.Find(title)) {
    for (const ui::HWND child : ui::ChildWindows(window_)) {
      // The control is asked what it is, which also works for buttons whose window class has
      // another name.
      const bool isButton = ui::SendMessage(child, ui::WM_GETDLGCODE) & ui::DLGC_BUTTON;
      if (isButton && ui::GetWindowText(child).empty()) steps_.push_back(child);
    }
  }
  // What it says of so many conflicts; empty: the right thing.
  std::string Wrong(int32_t count, const std::string& countText) const {
    Lines texts;
    Read(window_, "", &texts);
    // Texts are compared by their ends, so that what stands before them, such as a label, doesn't
    // matter.
    const auto has = [&](const std::string& end) {
      return std::ranges::any_of(texts, [&](const std::string& text) { return text.ends_with(end); });
    };
    const bool saysNone = has("All conflicts solved") || has("All conflicts solved!");
    // With no conflicts the window has to say that all are solved, show the count and have a text
    // ending in " (off): Solved". With 3 it has to show the count and neither of the other two. A
    // window that isn't there is wrong in both cases.
    if (window_ && saysNone == (count == 0) && has(": " + countText) && has(" (off): Solved") == saysNone)
      return {};
    return "A window of conflicts doesn't say that there are " + std::to_string(count) + ":" +
           Difference(texts, {});
  }
  // Starts from the first conflict, wherever the window stood before: index 2 is one click on
  // first and two on next. With fewer than four picture buttons nothing is clicked.
  void StepTo(int32_t index) {
    constexpr std::size_t kFirst = 0, kNext = 2;
    if (steps_.size() < 4) return;
    person_.driver.Click(steps_[kFirst]);
    for (; index > 0; --index) person_.driver.Click(steps_[kNext]);
  }

 private:
  Person& person_;
  ui::HWND window_;
  std::vector<ui::HWND> steps_;
};

// Where a window of conflicts takes it. The map's pixels aren't square to the metre.
inline bool IsInTheMiddle(Person& person, const com::Ref<ISurveyObject>& point) {
  constexpr double kNear = 3;  // pixels
  // A point without a place on the map isn't in the middle.
  const auto place = actions::PlaceOf(person, point);
  return place && Distance(*place, ui::GetClientRect(person.editor().mapWindow()).Center()) < kNear;
}

// ---- points that lie near each other

struct PlacedPoint {
  com::Ref<ISurveyObject> point;
  // In the plane of the survey, so that distances can be compared with a limit in metres.
  common::Vec at;
};
// Which of them have another one near, at least and at most: distances depend a little on where they are
// measured.
inline std::pair<std::set<int32_t>, std::set<int32_t>> NearOthers(const std::vector<PlacedPoint>& points,
                                                                  double limit) {
  // One part in a hundred to either side: for 3 m, points up to 2.97 m apart surely count, and
  // those up to 3.03 m perhaps. The first set is therefore always part of the second.
  constexpr double kUnsure = 0.01;
  std::pair<std::set<int32_t>, std::set<int32_t>> near;
  for (const PlacedPoint& a : points) {
    int32_t id = -1;
    a.point->get_ID(&id);
    for (const PlacedPoint& b : points) {
      const double distance = common::Distance(a.at, b.at);
      // Addresses are compared, not places, so two points at the same spot count as near each
      // other. Both loops run over all points, and each of a pair is entered on its own turn.
      if (&a != &b && distance <= limit * (1 - kUnsure)) near.first.insert(id);
      if (&a != &b && distance <= limit * (1 + kUnsure)) near.second.insert(id);
    }
  }
  return near;
}

// Runs the command with one of three limits, works out for itself which points lie near each
// other, and compares the two. Then it steps the window to a conflict chosen by chance and looks
// at map, form and list there.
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
  if (!editor || FAILED(editor->get_TargetSurvey(survey.Out())) || !survey) return {};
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
  // The distances below are taken in the plane and among points of one survey. With a vertical
  // tolerance or another criterion the command would rightly list others.
  if (vertical >= 0 || among != voskDorovaVovereInSurveyProject) return {};  // somebody has chosen so before

  std::vector<PlacedPoint> points;
  const common::SurveyPlane plane(survey);
  for (const com::Ref<ISurveyObject>& point : actions::AllPoints(person)) {
    com::Ref<ISurvey> own;
    com::Ref<IHostGeometry> shape;
    point->get_Survey(own.Out());
    point.As<IGraphicsObject>()->get_GeometryCopy(shape.Out());
    const auto place = plane.PositionOf(shape.As<IHostPoint>().get());
    // Points of other surveys and those without a position can't be in the expected sets.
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
    // If there is no conflict object for an index, the id stays -1. That is no point's number in
    // perhaps, so the comparison below reports it.
    listed.insert(id);
  }
  // Listed has to contain all that are surely near and nothing beyond those that are perhaps near.
  // With a limit of 3 m, a pair 3.01 m apart may be listed or not. The sets are sorted, as
  // std::ranges::includes needs.
  if (!std::ranges::includes(listed, surely) || !std::ranges::includes(perhaps, listed))
    return "Other points are listed than those that lie near each other: " + std::to_string(listed.size()) +
           ", " + std::to_string(surely.size());

  ConflictWindow window(person, u"Point in Tolerance");
  // Without conflicts the check ends here, as there is nothing to step to.
  if (const std::string wrong = window.Wrong(count, std::to_string(count)); !wrong.empty() || count == 0)
    return wrong;
  const int32_t index = person.chance.Below(count);
  window.StepTo(index);
  com::Ref<IToleranceConflict> conflict;
  com::Ref<ISurveyDataset> dataset;
  int32_t id = -1, surveyClass = -1;
  // The window and get_Conflict have to count conflicts in the same order, since the same index is
  // used for both.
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

// ---- features whose vertices lie near points

struct LinkableVertex {
  common::FeatureVertex its;    // in the dataset's reference, as all places here
  int surely = 0, perhaps = 0;  // points near it: a rounded distance may be on either side of the limit
};
// Of the selected features in classes that the dataset links.
inline std::vector<LinkableVertex> SelectedVertices(Person& person, double tolerance) {
  constexpr double kUnsure = 0.01;
  const com::Ref<ISurveyDataset> dataset = actions::DatasetOf(person);
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnumFeature> features;
  std::vector<std::pair<double, double>> points;
  std::vector<LinkableVertex> found;
  common::GroundMeasure measure;
  // The reference is needed first: the measure is made from it, and the vertices are projected
  // into it further down.
  dataset.As<IHostSpatialDataset>()->get_SpatialReference(reference.Out());
  common::GetGroundMeasure(reference, &measure);
  for (const com::Ref<ISurveyObject>& point : actions::AllPoints(person)) {
    com::Ref<IHostGeometry> shape;
    double x = 0, y = 0;
    point.As<IGraphicsObject>()->get_GeometryCopy(shape.Out());
    // A geometry that isn't a point, or whose coordinates can't be read, is left out.
    if (shape.As<IHostPoint>() && SUCCEEDED(shape.As<IHostPoint>()->QueryCoords(&x, &y)))
      points.emplace_back(x, y);
  }
  person.editor().application().editor().get_SelectedFeatures(features.Out());
  for (com::Ref<IHostFeature> feature; features->Next(feature.Out()) == S_OK && feature;) {
    com::Ref<IHostGeometry> shape;
    com::Ref<IHostSpatialReference> own;
    std::vector<common::FeatureVertex> vertices;
    if (FAILED(feature->get_ShapeCopy(shape.Out())) || !shape) continue;
    shape->get_SpatialReference(own.Out());
    common::ReadVertices(shape, &vertices);
    // A feature class may have a reference of its own. The vertices are read in that one and
    // compared with points after they were brought into the dataset's.
    common::ProjectVertices(own, reference, &vertices);
    for (const common::FeatureVertex& vertex : vertices) {
      LinkableVertex& its = found.emplace_back(LinkableVertex{vertex});
      for (const auto& [x, y] : points) {
        const double distance = measure.Distance(vertex.x, vertex.y, x, y);
        // A comparison adds 1 if it holds, so these count points. With a tolerance of 1 m, a point
        // at 1.005 m raises perhaps but not surely.
        its.surely += distance <= tolerance * (1 - kUnsure);
        its.perhaps += distance <= tolerance * (1 + kUnsure);
      }
    }
  }
  return found;
}

// After a run each vertex that has points near it is linked, or the window shows it.
inline std::string VerticesNearPointsAreLinkedOrListed(Person& person) {
  // The typed text and the number stand together, so that the dialog and the calculation here use
  // the same tolerance.
  constexpr std::pair<const char16_t*, double> kTolerances[] = {{u"0.1 m", 0.1}, {u"1 m", 1}, {u"6 m", 6}};
  const auto& [text, tolerance] = person.chance.Of(kTolerances);
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> extension;
  com::Ref<IHostSpatialReference> reference;
  int32_t count = 0, selected = 0;
  host::HostEditor& editor = person.editor().application().editor();
  common::CreateUID(CLSID_LinkCommandExtension, &clsid);
  editor.FindExtension(com::Variant(clsid.As<IUnknown>()), extension.Out());
  const auto commands = extension.As<ILinkCommandExtension>();
  if (!commands || !editor.editing()) return {};
  person.Press(u"&Select Features");
  // Drags a rectangle between two places chosen by chance. If it selects nothing, there is nothing
  // to link and the check ends.
  person.driver.Press(person.editor().mapWindow(), actions::AnyPlace(person));
  person.driver.MoveTo(person.editor().mapWindow(), actions::AnyPlace(person));
  person.driver.Release();
  editor.get_SelectionCount(&selected);
  if (selected == 0 || !RunSurveyCommand(person, {u"Survey Feature Tools", u"Link..."}, [&, typed = text] {
        person.Key('A', {ui::VK_CONTROL});
        person.Type(typed);
        person.Key(ui::VK_RETURN);
      }))
    return {};
  commands->get_CountConflicts(&count);
  actions::DatasetOf(person).As<IHostSpatialDataset>()->get_SpatialReference(reference.Out());
  std::vector<common::Vec> listed;
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ILinkConflict> conflict;
    com::Ref<IHostPoint> place;
    com::Ref<IHostClone> copy;
    double x = 0, y = 0;
    commands->get_Conflict(i, conflict.Out());
    conflict->get_Position(place.Out());
    // Project changes the point that it is called on, so a copy is taken and the conflict keeps
    // its own position.
    place.As<IHostClone>()->Clone(copy.Out());
    copy.As<IHostPoint>()->Project(reference);
    copy.As<IHostPoint>()->QueryCoords(&x, &y);
    listed.push_back({x, y});
  }
  // Read after the command has run, because the ids looked at below are what tells whether a
  // vertex was linked.
  const std::vector<LinkableVertex> vertices = SelectedVertices(person, tolerance);
  const auto isAt = [](const LinkableVertex& vertex, common::Vec place) {
    // The allowance grows with x: at 10 it is 0.000011, at 500000 about 0.5.
    constexpr double kRounding = 1e-6;  // of the coordinates, which may be degrees
    return common::Distance({vertex.its.x, vertex.its.y}, place) < kRounding * (1 + std::abs(place.x));
  };
  for (const LinkableVertex& vertex : vertices) {
    const bool isListed = std::ranges::any_of(listed, [&](common::Vec place) { return isAt(vertex, place); });
    // An id above 0 counts as linked. With one point surely near, either linked or listed will do;
    // with several, the vertex has to be listed even if it has an id. Vertices whose points are
    // just perhaps near pass either way.
    if (vertex.surely > 0 && vertex.its.id <= 0 && !isListed)
      return "A vertex near a point is neither linked nor listed.";
    if (vertex.surely > 1 && !isListed) return "A vertex near several points isn't listed.";
    if (vertex.perhaps == 0 && isListed) return "A vertex without a point near it is listed.";
  }
  // The other direction: each listed place has to belong to a vertex of the selection.
  for (const common::Vec place : listed) {
    if (std::ranges::none_of(vertices, [&](const LinkableVertex& vertex) { return isAt(vertex, place); }))
      return "A conflict is listed where no selected feature has a vertex.";
  }
  const ConflictWindow window(person, u"Link Conflicts");
  // This window shows a range, "1 - 3" for three conflicts. With none, its text isn't looked at.
  return count ? window.Wrong(count, "1 - " + std::to_string(count)) : "";
}

}  // namespace program::oracles
