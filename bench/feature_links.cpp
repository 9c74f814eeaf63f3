// Features that follow their survey points: reading them, moving them and storing them, as the update command
// does while the map is open.
#include <chrono>
#include <cstdio>

#include "idl/linkwright.h"
#include "layerhost/testing/edited_map.h"
#include "linkwright/resource_ids.h"
#include "os/numbers.h"

namespace {

using namespace layerhost::testing;

// AddLinkedLines prepares and saves the data in an edit session of its own. Update then opens the
// lines in the editor and times nothing but the click on the command, including the dialog it
// shows.
struct Bench : EditedMap {
  // Lines of two vertices; the first one is linked to a point of its own, 3 metres away.
  void AddLinkedLines(int count) {
    const auto points = Class<ISurveyPointClass>(u"Point");
    const auto reference = ProjectedReference(26943);
    Ref<IStoreSurveyObjects> store;
    const auto table =
        geodb::testing::NewTable(workspace, u"Lines", hostGeometryPolyline, GUID_NULL, u"", reference);
    CHECK_OK(dataset.As<IFeatureClassConnectivity>()->Add(table.As<IHostFeatureClass>()));
    CHECK_OK(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
    const auto edit = workspace.As<IHostWorkspaceEdit>();
    CHECK_OK(edit->StartEditing(VARIANT_FALSE));
    for (int i = 0; i < count; ++i) {
      Ref<ISurveyPoint> point;
      int32_t id = 0;
      // 250 points stand in a row, 10 apart: number 501 is at x = 10, y = 20. Its line runs from x
      // = 13 to 18, so it ends before the next point at 20.
      const double x = i % 250 * 10, y = i / 250 * 10;
      CHECK_OK(points->NewSurveyPoint(a, point.Out()));
      CHECK_OK(point.As<IKVPoint>()->put_Name(String(u"P" + os::Digits(i)).get()));
      CHECK_OK(point.As<IGraphicsObject>()->putref_Geometry(geodb::testing::NewPoint(x, y)));
      CHECK_OK(store->Store(point));
      // The ID is read only after Store, since the first vertex has to carry the ID of a point
      // that has one. The flush can wait until after the loop.
      CHECK_OK(point->get_UniqueID(&id));
      const auto shape = New<IHostGeometry>(CLSID_HostPolyline);
      // Vertex IDs have to be switched on for the line as well as for each of its vertices.
      shape.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
      for (const double dx : {3.0, 8.0}) {
        const auto vertex = geodb::testing::NewPoint(x + dx, y);
        vertex.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
        // The comparison is exact because dx is the very literal 3.0. The second vertex, at 8,
        // gets no ID and so is linked to no point.
        if (dx == 3) vertex->put_ID(id);
        shape.As<IHostPointCollection>()->AddPoint(vertex);
      }
      geodb::testing::Add(table, u"L", 0, shape);
    }
    // Buffered points must be written before the session ends and saves.
    CHECK_OK(store->Flush());
    CHECK_OK(edit->StopEditing(VARIANT_TRUE));
    lines = table.As<IHostFeatureClass>();
  }
  double Update(int count) {
    AddLinkedLines(count);
    Ref<IHostName> name;
    Ref<IHostLayer> layer;
    Ref<IHostCommand> command;
    lines.As<IHostDataset>()->GetFullName(name.Out());
    EXPECT_EQ(editor.AddData(name), S_OK);
    EXPECT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
    editor.application().document().map()->get_Layer(0, layer.Out());
    // Without a filter all features are selected, so the command has each of the lines to work on.
    EXPECT_EQ(layer.As<IHostRenderedFeatureLayer>()->SelectFeatures(nullptr, hostSelectNew), S_OK);
    EXPECT_EQ(com::CreateObject(CLSID_UpdateCommand, &command), S_OK);
    EXPECT_EQ(command->OnCreate(editor.application().Unknown()), S_OK);
    // OnClick returns only when its dialog is closed, so the clicks must be lined up before it is
    // called.
    driver.Next([this] {
      driver.Click(linkwright::IDC_SET_VERTICES);
      driver.Click(ui::IDOK);
    });
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(command->OnClick(), S_OK);
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    // The changes are dropped, as only the time of the update is wanted.
    EXPECT_EQ(editor.application().editor().StopEditing(VARIANT_FALSE), S_OK);
    return seconds;
  }
  Ref<IHostFeatureClass> lines;
};

// This stands outside the fixture because GoogleTest makes a new Bench for each test. UpdateOfFew
// has to run first, which the order of definition ensures, since UpdateOfMany divides by its
// result.
double few = 0;

TEST_F(Bench, UpdateOfFew) { few = Update(5'000); }
TEST_F(Bench, UpdateOfMany) {
  const double many = Update(50'000);
  std::printf("50,000 linked features are updated in %.1f s, 5,000 in %.2f s: %.1f times (limit 12)\n", many,
              few, many / few);
}

}  // namespace
