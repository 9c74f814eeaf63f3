// Survey points are corrected, merged and deleted, and corners of features dragged. Each time the map marks
// the linked corners that lie beside their points, and "Update Feature Vertices..." moves those alone.
#include <complex>

#include "common/commands/survey_extensions.h"
#include "common/tool_forms/object_edit.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"
#include "linkwright/tests/linked_map.h"
#include "os/text.h"

namespace linkwright {
namespace {

using Spot = std::complex<double>;  // east and north

struct Corrections : LinkedMap {
  struct Corner {
    Corner(const char16_t* name) : point(name) {}
    Corner(double x, double y) : place(x, y) {}
    std::u16string point;  // empty: it has none, and stays at its place
    Spot place;
  };
  struct Shape {
    Ref<IHostTable> table;
    int32_t id;
    std::vector<Corner> corners;
  };
  struct Mark {
    bool isGreen = false;  // on its point; else red
    Spot lineEnd;
  };
  enum { kTree, kFence, kPlot, kNeighbour, kFreePlot };  // in `shapes`

  Corrections() {
    const Ref<IHostTable> trees = NewFeatures(u"Trees", hostGeometryPoint),
                          fences = NewFeatures(u"Fences", hostGeometryPolyline),
                          plots = NewFeatures(u"Plots", hostGeometryPolygon);
    AddPoint(u"A", {0, 0});
    AddPoint(u"A2", {0, -3});
    AddPoint(u"B", {40, 0});
    AddPoint(u"C", {40, 30});
    AddPoint(u"D", {0, 30});
    AddPoint(u"E", {80, 0});
    AddPoint(u"F", {80, 30});
    AddPoint(u"T", {20, 50});
    std::swap(survey, control = NewSurvey(u"Control"));
    AddPoint(u"G", {120, 60});
    std::swap(survey, control);
    const Ref<IKVPoint> shared = Find(u"G");  // this project has a copy of its coordinate
    EXPECT_EQ(shared->AddCoordinate(NewCoordinate(kEast + 120, kNorth + 60)), S_OK);
    Store(shared);

    Draw(trees, At(20, 50), {u"T"});
    Draw(fences, Line({{0, 0}, {40, 0}, {60, 5}, {80, 0}, {120, 60}}), {u"A", u"B", {60, 5}, u"E", u"G"});
    Draw(plots, Area({{{0, 0}, {40, 0}, {40, 30}, {0, 30}}, {{10, 10}, {10, 20}, {20, 20}}}),
         {u"A", u"B", u"C", u"D", {10, 10}, {10, 20}, {20, 20}});
    Draw(plots, Area({{{40, 0}, {80, 0}, {80, 30}, {40, 30}}}), {u"B", u"E", u"F", u"C"});
    Draw(plots, Area({{{100, 0}, {120, 0}, {120, 20}}}), {{100, 0}, {120, 0}, {120, 20}});
    Show(dataset);
    for (const auto& each : {trees, fences, plots}) layers.push_back(Show(each));
    EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
    EXPECT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys),
              S_OK);
    LookAt(50, 20, 200);
  }
  void AddPoint(const char16_t* name, Spot at) {
    NewPoint(name, kEast + at.real(), kNorth + at.imag());
    spots[name] = at;
  }
  void Draw(const Ref<IHostTable>& table, const Ref<IHostGeometry>& shape, std::vector<Corner> corners) {
    const int32_t id = Add(table, u"", 0, shape);
    int32_t point = 0;
    std::vector<common::VertexID> links;
    for (std::size_t i = 0; i < corners.size(); ++i) {
      if (corners[i].point.empty()) continue;
      Find(corners[i].point).As<ISurveyPoint>()->get_UniqueID(&point);
      links.push_back({Vertices(table, id)[i].number, point});
    }
    Link(table, id, links);
    shapes.push_back({table, id, std::move(corners)});
  }

  // ---- what people do

  void Edit(const std::function<HRESULT(ISurveyEditorSketch*)>& edit) {
    EXPECT_EQ(common::EditObjects(surveys, u"Edit", edit), S_OK);
    driver.Idle();
  }
  void Correct(const char16_t* name, Spot by, ISurvey* in = nullptr) {
    const Ref<IKVPoint> point = Find(name);
    const Ref<IKVCoordinate> place = CurrentOf(point, in);
    Edit([&](ISurveyEditorSketch* sketch) -> HRESULT {
      place->put_Easting(Variant(Number(place, &ISurveyCoordinate::get_Easting) + by.real()));
      place->put_Northing(Variant(Number(place, &ISurveyCoordinate::get_Northing) + by.imag()));
      RETURN_IF_FAILED(sketch->StoreObject(place.As<ISurveyObject>()));
      return sketch->StoreObject(point.As<ISurveyObject>());
    });
    spots[name] += by;
  }
  void Merge(const char16_t* from, const char16_t* to) {
    Pick(CLSID_SurveyPointMergeTool);
    for (const char16_t* point : {from, to}) Click(spots[point].real(), spots[point].imag());
    spots[from] = spots[to] = (spots[from] + spots[to]) / 2.;
  }
  void Drag(Spot from, Spot to) {
    for (const auto& layer : layers) Select(layer);
    host::testing::Use(driver, editor, [&] {
      host::testing::Press(driver, editor, u"&Move Vertices");
      driver.Press(editor.mapWindow(), OnMap(from.real(), from.imag()));
      driver.MoveTo(editor.mapWindow(), OnMap(to.real(), to.imag()));
      driver.Release();
    });
  }
  void Update() {
    for (const auto& layer : layers) Select(layer);
    driver.Next([&] { driver.Click(ui::IDOK); });
    EXPECT_EQ(Command(CLSID_UpdateCommand)->OnClick(), S_OK);
  }

  // ---- what they see

  std::map<int32_t, Mark> MarksOf(const Shape& shape) {
    std::map<int32_t, Mark> marks;  // by vertex
    Ref<IEnumLinkInfo> links;
    dataset.As<IFeatureSurveyLinkCache>()->GetLinksByFeature(Feature(shape.table, shape.id), links.Out());
    for (Ref<ILinkInfo> link; links && links->Next(link.Out()) == S_OK && link;) {
      int32_t vertex = -1;
      auto state = voskSurveyVertexStateUnknown;
      Ref<IHostPolyline> line;
      Ref<IHostPoint> end;
      double x = 0, y = 0;
      link->get_VertexIndex(&vertex);
      link->get_VertexState(&state);
      link->get_LinkLine(line.Out());
      line->get_ToPoint(end.Out());
      end->QueryCoords(&x, &y);
      marks[vertex] = {state == voskSurveySnappedVertex, {x - kEast, y - kNorth}};
    }
    return marks;
  }
  void Look(const std::string& when, bool isUpdated) {
    constexpr double kRounding = 0.0005, kOnPoint = 0.002;
    driver.Advance(1000);
    for (const Shape& shape : shapes) {
      const std::map<int32_t, Mark> marks = MarksOf(shape);
      const auto vertices = Vertices(shape.table, shape.id);
      ASSERT_EQ(vertices.size(), shape.corners.size()) << when;
      for (std::size_t i = 0; i < vertices.size(); ++i) {
        const auto& [point, place] = shape.corners[i];
        const bool isLinked = !point.empty();
        const Spot wanted = isLinked ? spots.at(point) : place;
        const double off = std::abs(Spot(vertices[i].x - kEast, vertices[i].y - kNorth) - wanted);
        const auto mark = marks.find(vertices[i].number);
        SCOPED_TRACE(when + ": corner " + std::to_string(i) + " " + os::ToUtf8(point));
        EXPECT_TRUE(off < kRounding || (isLinked && !isUpdated)) << off;
        ASSERT_EQ(mark != marks.end(), isLinked);
        if (!isLinked) continue;
        EXPECT_EQ(mark->second.isGreen, off < kOnPoint);
        EXPECT_LT(std::abs(mark->second.lineEnd - wanted), kRounding);
      }
    }
  }
  void Try(const std::string& what, const std::function<void()>& change) {
    const auto before = std::pair(spots, shapes);
    int steps = 0;
    change();
    Look(what, false);
    for (; !LastStep().empty(); ++steps) Undo();
    for (; steps > 0; --steps) EXPECT_EQ(editor.application().document().operations().Redo(), S_OK);
    Look(what + ", undone and redone", false);
    Update();
    Look(what + ", updated", true);
    while (!LastStep().empty()) Undo();
    std::tie(spots, shapes) = before;
    Look(what + ", undone", true);
  }

  std::map<std::u16string, Spot> spots;  // of the points
  std::vector<Shape> shapes;
  std::vector<Ref<IHostRenderedFeatureLayer>> layers;
  Ref<ISurveyEditor> surveys;
  Ref<ISurvey> control;
};

TEST_F(Corrections, MoveLinkedCornersAlone) {
  Try("a shared corner corrected", [&] { Correct(u"B", {0.3, -0.2}); });
  Try("a tree corrected by far", [&] { Correct(u"T", {12, 0}); });
  Try("a double merged into a corner", [&] { Merge(u"A2", u"A"); });
  Try("a corner merged into its double", [&] { Merge(u"A", u"A2"); });
  Try("two corners of a plot merged", [&] { Merge(u"A", u"B"); });
  Try("control corrected, its copy not", [&] {
    Correct(u"G", {0.4, 0}, control);
    spots[u"G"] -= 0.2;  // the mean
  });
  Try("control corrected, its copy taken from the map", [&] {
    const Ref<IKVPoint> shared = Find(u"G");
    Correct(u"G", {0.4, 0}, control);
    Edit([&](ISurveyEditorSketch* sketch) -> HRESULT {
      RETURN_IF_FAILED(shared->put_UseForGIS(survey, VARIANT_FALSE));
      return sketch->StoreObject(shared.As<ISurveyObject>());
    });
  });
  Try("a point deleted", [&] {
    Edit([&](ISurveyEditorSketch* sketch) {
      return common::DeleteObject(sketch, Find(u"D").As<ISurveyObject>());
    });
    shapes[kPlot].corners[3] = {0, 30};
  });
  Try("a corner dragged onto another point", [&] {
    Drag(spots[u"F"], spots[u"T"]);
    shapes[kNeighbour].corners[2] = u"T";
  });
  Try("a corner dragged beside its point", [&] { Drag(spots[u"F"], {90, 45}); });
  Try("a free corner dragged onto a point", [&] {
    Drag({120, 20}, spots[u"F"]);
    shapes[kFreePlot].corners[2] = u"F";
  });
}

}  // namespace
}  // namespace linkwright
