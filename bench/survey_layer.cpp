// Survey layers on the map: what layer and sublayer add to their renderer's drawing, links of many features,
// read once and then drawn and hidden, and a small place among a million points.
#include <cstdio>

#include "bench/measure.h"
#include "common/commands/survey_extensions.h"
#include "idl/survey_renderer.h"
#include "layerhost/testing/edited_map.h"
#include "os/numbers.h"

namespace {

using namespace layerhost::testing;

// Draws surveys of different sizes and times it. Two tests draw straight to a sheet: one compares
// the layer with its renderer alone, the other looks at a small window among a million points. The
// third goes through the map editor and needs its order: it looks up the highest ID in use, adds
// points, adds lines whose first vertices carry the IDs of those points, and then redraws without
// links, with them and with the survey removed.
struct Bench : EditedMap {
  // Each point is 10 metres from the next one.
  void AddPoints(int count) {
    const auto points = Class<ISurveyPointClass>(u"Point");
    Ref<IStoreSurveyObjects> store;
    CHECK_OK(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
    for (int i = 0; i < count; ++i) {
      Ref<ISurveyPoint> point;
      CHECK_OK(points->NewSurveyPoint(a, point.Out()));
      CHECK_OK(point.As<IKVPoint>()->put_Name(String(u"P" + os::Digits(i)).get()));
      // Rows of 250 points: i = 251 lies at 10, 10. So 20,000 points make 80 rows, 2,490 metres
      // wide and 790 high.
      const auto place = geodb::testing::NewPoint(i % 250 * 10, i / 250 * 10);
      CHECK_OK(point.As<IGraphicsObject>()->putref_Geometry(place.As<IHostGeometry>()));
      CHECK_OK(store->Store(point));
    }
    CHECK_OK(store->Flush());
  }
  // From each point 3 metres to the side, linked to it.
  void AddLinkedLines(int count) {
    const auto reference = ProjectedReference(26943);
    lines = geodb::testing::NewTable(workspace, u"Lines", hostGeometryPolyline, GUID_NULL, u"", reference)
                .As<IHostFeatureClass>();
    CHECK_OK(dataset.As<IFeatureClassConnectivity>()->Add(lines));
    const auto edit = workspace.As<IHostWorkspaceEdit>();
    CHECK_OK(edit->StartEditing(VARIANT_FALSE));
    for (int i = 0; i < count; ++i) {
      Ref<IHostFeature> line;
      const auto shape = New<IHostGeometry>(CLSID_HostPolyline);
      shape.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
      // Two vertices, 3 and 8 metres to the right of the point; the first one alone gets an ID.
      for (const double dx : {3.0, 8.0}) {
        const auto vertex = geodb::testing::NewPoint(i % 250 * 10 + dx, i / 250 * 10);
        vertex.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
        // Counts on the new points having got consecutive IDs from firstID on, so that point i has
        // firstID + i.
        if (dx == 3) vertex->put_ID(firstID + i);
        shape.As<IHostPointCollection>()->AddPoint(vertex);
      }
      CHECK_OK(lines->CreateFeature(line.Out()));
      line->put_Value(1, Variant(u"L"));
      CHECK_OK(line->putref_Shape(shape));
      CHECK_OK(line->Store());
    }
    CHECK_OK(edit->StopEditing(VARIANT_TRUE));
  }
  void Redraw() {
    editor.view()->Refresh();
    // Waits for idle, so that a timed redraw takes in drawing that the refresh put off.
    driver.Idle();
  }
  Ref<IHostFeatureClass> lines;
  // The test sets it before the points are added; AddLinkedLines builds on it.
  int32_t firstID = 0;
};

TEST_F(Bench, LayerAroundItsRenderer) {
  AddPoints(20'000);
  map::testing::Sheet sheet(1600, 1000);
  // The window covers the whole field of 80 rows, so the renderer has all the added points to
  // draw.
  sheet.Show(0, 0, 2500, 800, ProjectedReference(26943));
  Ref<ISurveySubLayer> sub;
  Ref<ISurveyRenderer> renderer;
  VARIANT_BOOL shown = VARIANT_FALSE;
  const auto layer = Layer().As<IHostLayer>();
  Layer()->GetSubLayer(0, sub.Out(), &shown);
  sub->get_Renderer(renderer.Out());
  // One StartDrawing serves both timings, so its cost falls on neither.
  CHECK_OK(sheet.display->StartDrawing(sheet.DC(), 0));
  const double alone = BestSeconds([&] { renderer->Draw(0, hostDrawGeography, sheet.display, nullptr); });
  const double whole = BestSeconds([&] { layer->Draw(hostDrawGeography, sheet.display, nullptr); });
  CHECK_OK(sheet.display->FinishDrawing());
  std::printf("20,000 points through layer and sublayer: %.2f times the renderer alone (%.3f s)\n",
              whole / alone, alone);
}

// The layer lists all surveys, then the small one alone.
TEST_F(Bench, SmallPlaceAmongManyPoints) {
  AddPoints(1'000'000);
  map::testing::Sheet sheet(1600, 1000);
  // A corner of the field with 17 columns and 11 rows, which is 187 of the added points, counting
  // those on the edge.
  sheet.Show(0, 0, 160, 100, ProjectedReference(26943));
  const auto layer = Layer().As<IHostLayer>();
  CHECK_OK(sheet.display->StartDrawing(sheet.DC(), 0));
  const auto draw = [&] { layer->Draw(hostDrawGeography, sheet.display, nullptr); };
  const double all = BestSeconds(draw);
  CHECK_OK(Layer()->RemoveSurvey(a));
  const double small = BestSeconds(draw);
  CHECK_OK(sheet.display->FinishDrawing());
  std::printf("some 190 of 1,000,000 points: %.2f ms; 3 points beside them: %.2f ms\n", 1000 * all,
              1000 * small);
}

TEST_F(Bench, LinksOfManyFeatures) {
  constexpr int kFeatures = 50'000;
  Ref<IEnumSurveyObject> all;
  int32_t last = 0;
  CHECK_OK(Class<ISurveyClass>(u"Point")->Search(nullptr, VARIANT_TRUE, all.Out()));
  // The loop ends on a result other than S_OK as well as on an empty object.
  for (Ref<ISurveyObject> point; all->Next(point.Out()) == S_OK && point;) {
    int32_t id = 0;
    point.As<ISurveyPoint>()->get_UniqueID(&id);
    last = std::max(last, id);
  }
  firstID = last + 1;
  AddPoints(kFeatures);
  AddLinkedLines(kFeatures);
  Ref<IHostName> name;
  CHECK_OK(lines.As<IHostDataset>()->GetFullName(name.Out()));
  Ref<IFeatureVertexRenderer> links;
  CHECK_OK(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyLinkExtension, &links));
  links->put_MinScale(Variant(int32_t{0}));
  links->put_ShowLinkLine(VARIANT_FALSE);
  links->put_ShowVertexState(VARIANT_FALSE);
  CHECK_OK(editor.AddData(name));
  CHECK_OK(editor.ZoomToAll());
  // Drawn once before the timing, so that the map without links is not charged for its first
  // drawing.
  Redraw();
  const double without = BestSeconds([&] { Redraw(); });
  links->put_ShowLinkLine(VARIANT_TRUE);
  // Timed as a single run, since repeating it would hide the cost of the first drawing with links.
  const double first = Seconds([&] { Redraw(); });
  const double with = BestSeconds([&] { Redraw(); });
  Ref<IHostLayer> surveys;
  editor.application().document().map()->get_Layer(1, surveys.Out());
  // The links are hidden by taking their survey out of the layer; the lines themselves stay on the
  // map.
  CHECK_OK(surveys.As<ISurveyLayer>()->RemoveSurvey(a));
  const double hidden = Seconds([&] { Redraw(); });
  std::printf(
      "50,000 linked features: map without links %.2f s, first with them %.2f s, then %.2f s; hidden %.2f "
      "s\n",
      without, first, with, hidden);
}

}  // namespace
