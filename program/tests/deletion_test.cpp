// What was measured and computed is deleted in the survey explorer, and the rest stays whole.
#include <set>

#include "common/commands/survey_extensions.h"
#include "common/editing/feature_vertices.h"
#include "idl/stationwork.h"
#include "idl/survey_editor.h"
#include "os/numbers.h"
#include "program/testing/relations.h"
#include "program/tests/end_to_end.h"
#include "program/tests/make_sample.h"

namespace program {
namespace {

// Deletes survey objects through the explorer's list and checks that links, relations and later
// computations stay consistent. Delete opens a list of the objects that meet a condition and
// presses Del on all of them. Refuse queues the answer to a message, so it has to come before the
// Delete that is turned down. Linked gathers the points that features hang on, which lets the
// tests compare the state before, after, undone and redone.
struct Deletion : EndToEnd {
  // Presses Del in a list of these objects.
  void Delete(MapEditor& editor, const char16_t* className, const std::u16string& where) {
    com::Ref<ISurveyClass> objects;
    com::Ref<ISurveyObjectFilter> filter;
    com::Ref<IMultiObjectResultSetDef> definition;
    com::Ref<ISurveyEditor> surveys;
    ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys),
              S_OK);
    // The class is taken from the first object that matches, so the condition has to fit at least
    // one object.
    EXPECT_EQ(First(editor, className, where)->get_SurveyClass(objects.Out()), S_OK);
    EXPECT_EQ(com::CreateObject(CLSID_SurveyObjectFilter, &filter), S_OK);
    EXPECT_EQ(com::CreateObject(CLSID_MultiObjectResultSetDef, &definition), S_OK);
    filter->put_WhereClause(com::String(where).get());
    EXPECT_EQ(definition->AddDef(nullptr, objects, filter, nullptr, VARIANT_FALSE), S_OK);
    EXPECT_EQ(surveys->NewResultSet(nullptr, definition, voskSurveyRSViewList, nullptr), S_OK);
    EXPECT_EQ(surveys.As<ISurveyExplorer>()->Open(), S_OK);
    driver.Idle();
    // The click gives the list the keys. Ctrl+A then takes all rows, so the condition alone
    // decides what is deleted.
    driver.Click(FindIn<ui::ListView>(editor.hwnd())->hwnd(), {30, 30});
    driver.Key('A', {ui::VK_CONTROL});
    driver.Key(ui::VK_DELETE);
    driver.Idle();
  }
  void Refuse(std::u16string_view part) {
    // The step keeps a view and not the text, so the caller's string has to live until the message
    // has come.
    driver.Next([=, this] {
      EXPECT_NE(driver.Text().find(part), std::u16string::npos) << os::ToUtf8(driver.Text());
      driver.Click(ui::IDOK);
    });
  }

  // The survey points to which the vertices of all features are linked.
  std::set<int32_t> Linked(MapEditor& editor) {
    std::set<int32_t> points;
    // Place 0 holds the survey layer that First searches. The features are in the four layers
    // after it.
    constexpr int32_t kFirst = 1, kLast = 4;
    for (int32_t place = kFirst; place <= kLast; ++place) {
      com::Ref<IHostLayer> layer;
      com::Ref<IHostFeatureClass> features;
      com::Ref<IHostFeatureCursor> all;
      EXPECT_EQ(editor.application().document().map()->get_Layer(place, layer.Out()), S_OK);
      EXPECT_EQ(layer.As<IHostRenderedFeatureLayer>()->get_FeatureClass(features.Out()), S_OK);
      EXPECT_EQ(features->Search(nullptr, VARIANT_TRUE, all.Out()), S_OK);
      for (com::Ref<IHostFeature> feature; all->NextFeature(feature.Out()) == S_OK && feature;) {
        com::Ref<IHostGeometry> shape;
        std::vector<common::FeatureVertex> vertices;
        EXPECT_EQ(feature->get_Shape(shape.Out()), S_OK);
        EXPECT_EQ(common::ReadVertices(shape, &vertices), S_OK);
        // A set, so a point shared by several vertices counts once.
        for (const common::FeatureVertex& vertex : vertices) points.insert(vertex.id);
      }
    }
    // An id of 0 means that the vertex has no link.
    points.erase(0);
    return points;
  }
};

TEST_F(Deletion, OfASetupWithItsPointsLeavesTheRestWhole) {
  const std::u16string details = u"Name = 'Details from S2'", corner = u"Name = '204'",
                       seen = u"Name LIKE '21%'";
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  Use(editor, [&] {
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    // Read now, because the point can't be asked for its id once it is deleted.
    int32_t linked = 0;
    EXPECT_EQ(Point(editor, u"204").As<ISurveyPoint>()->get_UniqueID(&linked), S_OK);
    const std::set<int32_t> before = Linked(editor);
    EXPECT_TRUE(before.contains(linked));
    // Point 204 is held twice, by the computation and by the setup. Each refusal names the one in
    // the way, and only when both are deleted does the point go.
    Refuse(u".204: Details from S2");
    Delete(editor, u"Point", corner);
    Delete(editor, u"Tacmo_Tacheometry", details);
    Refuse(u".204: S2");
    Delete(editor, u"Point", corner);
    // The height narrows the condition, so a setup S2 with a lower instrument would stay.
    Delete(editor, u"TacmoSetup", u"Name = 'S2' AND InstrumentHeight > 1.555");
    Delete(editor, u"Point", corner);
    Delete(editor, u"Point", seen);
    // Both refusals were really shown.
    EXPECT_EQ(driver.StepsLeft(), 0u);
    const std::set<int32_t> after = Linked(editor);
    EXPECT_FALSE(after.contains(linked));
    // More than five linked points have gone, not just 204.
    EXPECT_LT(after.size(), before.size() - 5);
    driver.Picture("deleted");
    // Four deletions went through: the computation, the setup, point 204 and the points 21 and up.
    // The two refused ones leave nothing to undo, so four steps lead back to the start.
    for (int i = 0; i < 4; ++i) driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(Linked(editor), before);
    EXPECT_GT(Easting(editor, u"204"), 0);
    for (int i = 0; i < 4; ++i) driver.Key('Y', {ui::VK_CONTROL});
    EXPECT_EQ(Linked(editor), after);
    Choose(editor, 3, {u"Stop Editing"}, [&] { driver.Click(ui::IDYES); });
    driver.Advance(1000);
  });
  editor.Stop();
  EXPECT_EQ(BrokenRelations(file), "");
  EXPECT_EQ(
      ReadColumn(file, "SELECT count(*) FROM SDB_1__Point WHERE Name = '204' OR Name LIKE '21%'").front(),
      "0");

  // A second program opens what was saved, to see that the remaining network can still be
  // computed.
  MapEditor next;
  ASSERT_EQ(next.Start(), S_OK);
  ASSERT_EQ(next.application().document().Open(document), S_OK);
  Use(next, [&] {
    Choose(next, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    // The move gives the network something to compute, and the traverse is told to ignore its
    // limits so that the shift doesn't stop it.
    MoveEast(next, u"CP1", 0.02);
    AcceptMisclosures(next, u"Main street");
    Press(driver, next, u"Compute Survey Network");
    const std::string log = LogOfARun();
    for (const char* line : {"Main street: Computed Successfully", "Details from S1: Computed Successfully"})
      EXPECT_NE(log.find(line), log.npos) << log;
    EXPECT_EQ(log.find("Details from S2"), log.npos) << log;
    CloseLog();
    Choose(next, 3, {u"Stop Editing"}, [&] { driver.Click(ui::IDYES); });
    driver.Advance(1000);
  });
  next.Stop();
  EXPECT_EQ(BrokenRelations(file), "");
}

// Stations have no names unless somebody types them.
TEST_F(Deletion, TellsWhichComputationWithoutANameIsInTheWay) {
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  Use(editor, [&] {
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    host::HostEditor& session = editor.application().editor();
    // Fetched while it still has its name. Afterwards only its id can tell it apart.
    const auto station = First(editor, u"Tacmo_Tacheometry", u"Name = 'Details from S2'");
    int32_t id = -1;
    EXPECT_EQ(station->get_ID(&id), S_OK);
    EXPECT_EQ(session.StartOperation(), S_OK);
    EXPECT_EQ(station.As<ITacmoObjectName>()->put_Name(com::String(u"").get()), S_OK);
    EXPECT_EQ(station->Store(), S_OK);
    EXPECT_EQ(session.StopOperation(com::String(u"Name").get()), S_OK);
    // Without a name, the message falls back on the class and the id. The text is a variable
    // because Refuse keeps only a view of it.
    const std::u16string told = u".204: Tacmo_Tacheometry " + os::Digits(id) + u"\n";
    Refuse(told);
    Delete(editor, u"Point", u"Name = '204'");
    EXPECT_EQ(driver.StepsLeft(), 0u);
  });
  editor.application().editor().StopEditing(VARIANT_FALSE);
  editor.Stop();
}

}  // namespace
}  // namespace program
