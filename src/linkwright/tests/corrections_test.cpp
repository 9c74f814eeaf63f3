// Survey points are corrected, merged and deleted, and corners of features dragged. Each time the map marks
// the linked corners that lie beside their points, and "Update Feature Vertices..." moves those alone.
// Another correction is one more row below.
#include "common/tool_forms/testing/world.h"
#include "idl/markcraft.h"
#include "linkwright/tests/linked_map.h"

namespace linkwright {
namespace {

using editor_testing::Vec, editor_testing::World;

// Keeps two records side by side, the real map and what `places` and `shapes` expect of it, and
// compares them corner by corner. The constructor draws features from corners that name a known
// point or lie free, and links the named ones. A row of the test hands Try a change that acts on
// the map and also adjusts the expectations. Try looks at the map after the change, after undo and
// redo, after the update and after taking it all back. It then restores the expectations, so a row
// starts from the same map as the one before it.
struct Corrections : LinkedMap, World {
  struct Corner {
    Corner(const char* name) : point(name) {}
    Corner(double x, double y) : place{x, y} {}
    std::string point;  // empty: it has none, and stays at its place
    Vec place;
  };
  struct Shape {
    Ref<IHostTable> table;
    int32_t id;
    std::vector<Corner> corners;
  };
  // The values follow the order of the Draw calls in the constructor, since Draw appends to
  // `shapes`. A new Draw belongs at the end, or the rows below adjust the wrong feature.
  enum { kTree, kFence, kHouse, kField, kFreePlot };  // in `shapes`

  Corrections() : World(*this, {kEast, kNorth}) {
    const Ref<ISurvey> control = NewSurvey(u"Control");
    for (const auto& [name, at] : editor_testing::kCorners) AddKnown(name, at, {survey});
    // Two projects give two coordinates, the one in control first, so Correct with its default
    // project 0 moves the one in control. The known points with a single project have no copy that
    // could lag behind.
    AddKnown("benchmark", {620, 150}, {control, survey});
    AddKnown("tree", {200, 260}, {survey});
    AddKnown("double", {0, -30}, {survey});  // of the southwest corner

    const Ref<IHostTable> trees = NewFeatures(u"Trees", hostGeometryPoint),
                          fences = NewFeatures(u"Fences", hostGeometryPolyline),
                          plots = NewFeatures(u"Plots", hostGeometryPolygon);
    Draw(trees, {"tree"});
    Draw(fences, {"southwest", "south", {400, 50}, "southeast", "benchmark"});
    Draw(plots, {"southwest", "south", "north", "northwest", {100, 50}, {100, 100}, {150, 100}}, 3);
    Draw(plots, {"south", "southeast", "northeast", "north"});
    Draw(plots, {{50, 240}, {110, 240}, {110, 280}});
    Show(dataset);
    for (const auto& each : {trees, fences, plots}) layers.push_back(Show(each));
    // Editing starts after the drawing, so the features and their first links are no steps that
    // Try could take back.
    EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
    LookAt(300, 130, 750);
  }
  // The last `hole` corners are those of a hole.
  void Draw(const Ref<IHostTable>& table, const std::vector<Corner>& corners, int hole = 0) {
    std::vector<common::VertexID> links;
    Places at;
    int32_t type = 0;
    for (const Corner& corner : corners) {
      const Vec place = corner.point.empty() ? corner.place : places[corner.point];
      at.emplace_back(place.x, place.y);
    }
    // With `hole` 0 `inner` is empty and `outer` has all corners. The first plot passes 3 of its 7
    // corners as the hole, which leaves 4 outside.
    const Places outer(at.begin(), at.end() - hole), inner(at.end() - hole, at.end());
    table.As<IHostFeatureClass>()->get_ShapeType(&type);
    const int32_t id = Add(table, u"", 0,
                           type == hostGeometryPoint      ? At(at[0].first, at[0].second).As<IHostGeometry>()
                           : type == hostGeometryPolyline ? Line(at)
                           : hole                         ? Area({outer, inner})
                                                          : Area({outer}));
    for (std::size_t i = 0; i < corners.size(); ++i) {
      if (corners[i].point.empty()) continue;
      // The link takes the vertex number that the feature itself reports, not `i`; Look finds the
      // mark by the same number. The id is filled in on the next line.
      links.push_back({Vertices(table, id)[i].number, 0});
      Named(corners[i].point)->get_UniqueID(&links.back().id);
    }
    Link(table, id, links);
    shapes.push_back({table, id, corners});
  }

  // ---- what people do

  void Correct(const std::string& name, Vec by, std::size_t project = 0) {
    World::Move(given[name][project], {by});
    // The map shows the mean of a point's coordinates, so moving one of them counts in part: the
    // benchmark has two, and 0.4 in control moves it from 620 to 620.2.
    places[name] = {places[name] + by * (1. / static_cast<double>(given[name].size()))};  // their mean
  }
  void Merge(const std::string& from, const std::string& to) {
    Pick(CLSID_SurveyPointMergeTool);
    for (const std::string& point : {from, to}) Click(places[point].x, places[point].y);
    // Both names now stand for the one point that is left, half way between the two. Corners that
    // were linked to either are expected there, whichever point was merged into the other.
    places[from] = places[to] = {(places[from] + places[to]) * 0.5};
  }
  void Drag(Vec from, Vec to) {
    for (const auto& layer : layers) Select(layer);
    host::testing::Use(driver, editor, [&] {
      host::testing::Press(driver, editor, u"&Move Vertices");
      driver.Press(editor.mapWindow(), OnMap(from.x, from.y));
      driver.MoveTo(editor.mapWindow(), OnMap(to.x, to.y));
      driver.Release();
    });
  }
  void Update() {
    for (const auto& layer : layers) Select(layer);
    // The answer is queued before the command starts, because OnClick shows the dialog and comes
    // back when it has been answered.
    driver.Next([&] { driver.Click(ui::IDOK); });
    EXPECT_EQ(Command(CLSID_UpdateCommand)->OnClick(), S_OK);
  }

  // ---- what they see

  void Look(const std::string& when, bool isUpdated) {
    constexpr double kRounding = 0.0005, kOnPoint = 0.002;
    driver.Advance(1000);
    for (const Shape& shape : shapes) {
      const auto vertices = Vertices(shape.table, shape.id);
      std::map<int32_t, Ref<ILinkInfo>> marks;  // by vertex
      Ref<IEnumLinkInfo> links;
      dataset.As<IFeatureSurveyLinkCache>()->GetLinksByFeature(Feature(shape.table, shape.id), links.Out());
      // `links` may be null for a feature without links, such as the free plot; then `marks` stays
      // empty.
      for (Ref<ILinkInfo> link; links && links->Next(link.Out()) == S_OK && link;) {
        int32_t vertex = -1;
        link->get_VertexIndex(&vertex);
        marks[vertex] = link;
      }
      ASSERT_EQ(vertices.size(), shape.corners.size()) << when;
      for (std::size_t i = 0; i < vertices.size(); ++i) {
        const auto& [point, place] = shape.corners[i];
        const Vec wanted = point.empty() ? place : places.at(point);
        const double off = std::hypot(vertices[i].x - kEast - wanted.x, vertices[i].y - kNorth - wanted.y);
        SCOPED_TRACE(when + ": corner " + std::to_string(i) + " " + point);
        // A free corner has to be at its place at any time. A linked one may be off until the
        // update, and from then on is held to the same 0.5 mm.
        EXPECT_TRUE(off < kRounding || (!point.empty() && !isUpdated)) << off;
        // For a vertex without a link this adds a null entry, which the next line compares with
        // the corner having no point.
        const Ref<ILinkInfo> mark = marks[vertices[i].number];
        ASSERT_EQ(bool(mark), !point.empty());
        if (!mark) continue;
        auto state = voskSurveyVertexStateUnknown;  // green on its point, else red
        Ref<IHostPolyline> line;
        Ref<IHostPoint> end;
        double x = 0, y = 0;
        mark->get_VertexState(&state);
        mark->get_LinkLine(line.Out());
        line->get_ToPoint(end.Out());
        end->QueryCoords(&x, &y);
        EXPECT_EQ(state == voskSurveySnappedVertex, off < kOnPoint);
        // The line of the mark has to end at the point even while the corner is still elsewhere,
        // so this holds before the update too.
        EXPECT_LT(std::hypot(x - kEast - wanted.x, y - kNorth - wanted.y), kRounding);
      }
    }
  }
  void Try(const std::string& what, const std::function<void()>& change) {
    // Copies, taken before `change`, which may alter the places of points as well as the corners
    // of shapes.
    const auto before = std::pair(places, shapes);
    change();
    Look(what, false);
    // TakeBack returns how many steps it undid, and as many are redone, so the change may consist
    // of several operations.
    for (int steps = TakeBack(); steps > 0; --steps) EXPECT_EQ(Undoable()->Redo(), S_OK);
    Look(what + ", undone and redone", false);
    Update();
    Look(what + ", updated", true);
    TakeBack();
    std::tie(places, shapes) = before;
    // Strict again: in the map as drawn, linked corners lie on their points.
    Look(what + ", undone", true);
  }

  std::vector<Shape> shapes;
  std::vector<Ref<IHostRenderedFeatureLayer>> layers;
};

TEST_F(Corrections, MoveLinkedCornersAlone) {
  Try("a shared corner corrected", [&] { Correct("south", {0.3, -0.2}); });
  Try("a tree corrected by far", [&] { Correct("tree", {12, 0}); });
  Try("a double merged into a corner", [&] { Merge("double", "southwest"); });
  Try("a corner merged into its double", [&] { Merge("southwest", "double"); });
  // Two neighbouring corners come to lie on one place. The plot keeps both, as Look counts the
  // vertices.
  Try("two corners of a plot merged", [&] { Merge("southwest", "south"); });
  Try("control corrected, its copy not", [&] { Correct("benchmark", {0.4, 0}); });
  Try("control corrected, its copy taken from the map", [&] {
    Correct("benchmark", {0.4, 0});
    // With the copy in the survey no longer used for the map, control alone decides: 620.4 instead
    // of the mean 620.2 that Correct has just noted.
    places["benchmark"] = PlaceOf(given["benchmark"][0]);
    Edit([&](ISurveyEditorSketch* sketch) -> HRESULT {
      RETURN_IF_FAILED(Mark("benchmark")->put_UseForGIS(survey, VARIANT_FALSE));
      return sketch->StoreObject(Mark("benchmark").As<ISurveyObject>());
    });
  });
  Try("a point deleted", [&] {
    Edit([&](ISurveyEditorSketch* sketch) {
      return common::DeleteObject(sketch, Mark("northwest").As<ISurveyObject>());
    });
    // The house is the one shape with this point. Its corner becomes a free one that has no mark
    // and that the update leaves where it was.
    shapes[kHouse].corners[3] = {0, 200};
  });
  Try("a corner dragged onto another point", [&] {
    Drag(places["northeast"], places["tree"]);
    // The drag changes the link itself: the corner belongs to the tree now, and the update must
    // not bring it back.
    shapes[kField].corners[2] = "tree";
  });
  // No expectation changes here. Beside its point the corner keeps its link, is marked as off, and
  // returns with the update.
  Try("a corner dragged beside its point", [&] { Drag(places["northeast"], {560, 250}); });
  Try("a free corner dragged onto a point", [&] {
    Drag({110, 280}, places["northeast"]);
    shapes[kFreePlot].corners[2] = "northeast";
  });
}

}  // namespace
}  // namespace linkwright
