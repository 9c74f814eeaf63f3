// Vertices of features near survey points are linked, or listed as conflicts.
#pragma once

#include "common/editing/feature_vertices.h"
#include "common/identifiers.h"
#include "common/map/ground_measure.h"
#include "idl/host_clone.h"
#include "idl/linkwright.h"
#include "program/testing/conflict_window.h"

namespace program::oracles {

// The two counts differ only for points close to the limit. The lower one never exceeds the upper
// one, as a point within the tighter limit is also within the wider one. A check demands something
// only by the lower count and forbids something only by the upper one, so a vertex in between
// can't raise a false alarm.
struct LinkableVertex {
  common::FeatureVertex its;    // in the dataset's reference, as all places here
  int surely = 0, perhaps = 0;  // points near it: a rounded distance may be on either side of the limit
};
// Of the selected features in classes that the dataset links.
inline std::vector<LinkableVertex> SelectedVertices(Person& person, double tolerance) {
  // A share of the tolerance, on either side of it. With 6 m, a point up to 5.94 m away adds to
  // both counts, one at 6.03 m only to the upper count, and one beyond 6.06 m to neither.
  constexpr double kUnsure = 0.01;
  const com::Ref<ISurveyDataset> dataset = actions::DatasetOf(person);
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnumFeature> features;
  std::vector<std::pair<double, double>> points;
  std::vector<LinkableVertex> found;
  common::GroundMeasure measure;
  dataset.As<IHostSpatialDataset>()->get_SpatialReference(reference.Out());
  common::GetGroundMeasure(reference, &measure);
  for (const com::Ref<ISurveyObject>& point : actions::AllPoints(person)) {
    com::Ref<IHostGeometry> shape;
    double x = 0, y = 0;
    point.As<IGraphicsObject>()->get_GeometryCopy(shape.Out());
    if (shape.As<IHostPoint>() && SUCCEEDED(shape.As<IHostPoint>()->QueryCoords(&x, &y)))
      points.emplace_back(x, y);
  }
  person.editor().application().editor().get_SelectedFeatures(features.Out());
  for (com::Ref<IHostFeature> feature; features->Next(feature.Out()) == S_OK && feature;) {
    com::Ref<IHostGeometry> shape;
    com::Ref<IHostSpatialReference> own;
    std::vector<common::FeatureVertex> vertices;
    // A feature without a shape has no vertices to judge, so it is passed over and the others
    // still count.
    if (FAILED(feature->get_ShapeCopy(shape.Out())) || !shape) continue;
    shape->get_SpatialReference(own.Out());
    common::ReadVertices(shape, &vertices);
    // Must come before measuring: the vertices arrive in the reference of the feature's own shape,
    // while the points and the measure use the dataset's.
    common::ProjectVertices(own, reference, &vertices);
    for (const common::FeatureVertex& vertex : vertices) {
      // The reference into the vector holds only because nothing is appended until the counting
      // for this vertex is done.
      LinkableVertex& its = found.emplace_back(LinkableVertex{vertex});
      for (const auto& [x, y] : points) {
        const double distance = measure.Distance(vertex.x, vertex.y, x, y);
        its.surely += distance <= tolerance * (1 - kUnsure);
        its.perhaps += distance <= tolerance * (1 + kUnsure);
      }
    }
  }
  return found;
}

// After a run each vertex that has points near it is linked, or the window shows it.
inline std::string VerticesNearPointsAreLinkedOrListed(Person& person) {
  // The text is typed into the command and the number is used for the check, so both must mean the
  // same length.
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
  // An empty answer means that nothing is wrong, which also goes for a state in which the command
  // can't be tried.
  if (!commands || !editor.editing() || !actions::DatasetOf(person)) return {};
  person.Press(u"&Select Features");
  person.driver.Press(person.editor().mapWindow(), actions::AnyPlace(person));
  person.driver.MoveTo(person.editor().mapWindow(), actions::AnyPlace(person));
  person.driver.Release();
  editor.get_SelectionCount(&selected);
  // An empty selection ends the check before the command is started. In the dialog, Ctrl+A selects
  // the text that is there, so that the typed tolerance replaces it instead of being added to it.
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
    // A clone is projected, so the point that the conflict has handed out keeps its own reference
    // and coordinates.
    place.As<IHostClone>()->Clone(copy.Out());
    copy.As<IHostPoint>()->Project(reference);
    copy.As<IHostPoint>()->QueryCoords(&x, &y);
    listed.push_back({x, y});
  }
  // Read after the run, since the ids of the vertices have to tell what the run has linked.
  const std::vector<LinkableVertex> vertices = SelectedVertices(person, tolerance);
  const auto isAt = [](const LinkableVertex& vertex, common::Vec place) {
    // The limit grows with x: at 500000 it is about 0.005, at 10 degrees 0.00000011. The added 1
    // keeps it above zero where x is 0.
    constexpr double kRounding = 1e-8;  // of the coordinates: 0.1 m in degrees
    return common::Distance({vertex.its.x, vertex.its.y}, place) < kRounding * (1 + std::abs(place.x));
  };
  for (const LinkableVertex& vertex : vertices) {
    const bool isListed = std::ranges::any_of(listed, [&](common::Vec place) { return isAt(vertex, place); });
    // With one sure point either a link or a conflict will do; an id of zero or less counts as not
    // linked.
    if (vertex.surely > 0 && vertex.its.id <= 0 && !isListed)
      return "A vertex near a point is neither linked nor listed.";
    // Several sure points leave the choice open, so here a link alone isn't enough. With 1 m and
    // points at 0.5 m and 0.995 m, only one is sure, and this rule stays silent.
    if (vertex.surely > 1 && !isListed) return "A vertex near several points isn't listed.";
    if (vertex.perhaps == 0 && isListed) return "A vertex without a point near it is listed.";
  }
  // The opposite direction: the loop above starts from vertices and would not notice a conflict
  // that lies at none of them.
  for (const common::Vec place : listed) {
    if (std::ranges::none_of(vertices, [&](const LinkableVertex& vertex) { return isAt(vertex, place); }))
      return "A conflict is listed where no selected feature has a vertex.";
  }
  const ConflictWindow window(person, u"Link Conflicts");
  // For three conflicts the window is expected to say "1 - 3". Without conflicts it isn't asked,
  // and the answer is empty.
  return count ? window.Wrong(count, "1 - " + std::to_string(count)) : "";
}

}  // namespace program::oracles
