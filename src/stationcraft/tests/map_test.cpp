// A tacheometry in the whole map editor: keys go through its loop, points are clicked on the map.
#include "common/editing/running_editor.h"
#include "common/objects/survey_objects.h"
#include "host/testing/map_steps.h"
#include "idl/markcraft.h"
#include "stationcraft/testing/station_tool_test.h"

namespace stationcraft {
namespace {

// Puts three points into a dataset and works the Tacheometry form in an editor that has loaded it.
// Start comes first, then the steps inside Use, then Stop. Members are destroyed in reverse order,
// so the editor goes before the driver and the points.
struct WholeEditor : StationDataset {
  void Start() {
    Ref<IHostName> name;
    // The geometry is stored before the editor loads the data, so that the map has something to
    // show and to hit at these places.
    for (const auto& point : {s, k1, k2}) {
      EXPECT_EQ(point.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
      EXPECT_EQ(point.As<ISurveyObject>()->Store(), S_OK);
    }
    ASSERT_EQ(editor.Start(), S_OK);
    ASSERT_EQ(dataset->GetFullName(name.Out()), S_OK);
    ASSERT_EQ(editor.AddData(name), S_OK);
  }
  void Choose(std::size_t menu, const char16_t* item) {
    // The click is queued first, because an open menu keeps control until an item is chosen. The
    // item is captured by value, since the step runs later.
    driver.Next([=, this] { driver.ClickMenuItem(item); });
    host::testing::OpenMenu(driver, editor, menu);
  }
  void Press(const char16_t* button) { host::testing::Press(driver, editor, button); }
  void ClickPoint(double x, double y) { driver.Click(editor.mapWindow(), host::testing::At(editor, x, y)); }
  void Turn(char16_t page) { driver.Key(page, {ui::VK_MENU}); }
  void Enter(const char16_t* text) {
    driver.Type(text);
    driver.Key(ui::VK_TAB);
  }
  // Everything is clicked but the numbers. The sight isn't stored yet.
  void MeasureFirst() {
    Choose(3, u"Start Editing");
    driver.Advance(1000);
    // Waits for the menu that New opens, so it has to be queued before the button is pressed.
    driver.Next([&] { driver.ClickMenuItem(u"Tacheometry"); });
    Press(u"New");
    Press(u"Full Extent");
    driver.Type(u"T1");
    Turn('S');
    Press(u"Edit on Map");
    ClickPoint(1000, 1000);
    for (const char16_t* text : {u"S1", u"1.6"}) Enter(text);
    Turn('M');
    ClickPoint(1000, 1100);
    // The blank makes K1 known. 315 degrees are 350 gon, and since K1 lies due north of S, the
    // zero of the circle points 45 degrees east of north.
    for (const char16_t* text : {u" ", u"315", u"0", u"0"}) Enter(text);
  }
  // Computes the object in the form without touching its buttons. The computation and the points
  // it has changed are added within one operation, so that they belong to the same edit.
  void ComputeShown() {
    const auto running = common::RunningSurveyEditor().As<ISurveyEditor>();
    const auto sketch = running.As<ISurveyEditorSketch>();
    Ref<ISurveyObject> shown;
    Ref<IEnumSurveyObject> points;
    voskSurveyComputationStateFlag state{};
    running->get_ActiveObject(shown.Out());
    EXPECT_EQ(sketch->StartOperation(), S_OK);
    shown.As<IComputation>()->Compute(nullptr, &state);
    EXPECT_EQ(state, voskSurveyComputationStateValid);
    EXPECT_EQ(sketch->AddObject(shown), S_OK);
    shown.As<IRelsEdit>()->get_ModRelObjects(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out());
    for (Ref<ISurveyObject> point; points->Next(point.Out()) == S_OK && point;) sketch->AddObject(point);
    EXPECT_EQ(sketch->StopOperation(String(u"Compute").get()), S_OK);
  }
  // "K1: 350.00 K2: 50.00 ", in gon, as stored.
  std::string Sights() {
    Ref<IEnumSurveyObject> sights;
    std::string found;
    // Asks the table and not the form, so a sight that is typed but not stored yet is missing from
    // the result.
    EXPECT_EQ(Class<ISurveyClass>(u"TacmoMeasurement")->Search(nullptr, VARIANT_FALSE, sights.Out()), S_OK);
    for (Ref<ISurveyObject> sight; sights->Next(sight.Out()) == S_OK && sight;) {
      Ref<ISurveyPoint> target;
      String name;
      char number[20];
      sight.As<ITacmoMeasurement>()->get_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.Out());
      target.As<IKVPoint>()->get_Name(name.Out());
      std::snprintf(number, sizeof number, ": %.2f ",
                    Number(sight.As<IPolarMeasurement>(), &IPolarMeasurement::get_HzAngle));
      found += os::ToUtf8(name.view()) + number;
    }
    return found;
  }

  const Ref<IKVPoint> s = Known(u"S", 1000, 1000, 100), k1 = Known(u"K1", 1000, 1100),
                      k2 = Known(u"K2", 1030, 1000);
  ui::Driver driver;
  host::MapEditor editor;
};

TEST_F(WholeEditor, StationAndTargetsAreClicked) {
  Start();
  host::testing::Use(driver, editor, [&] {
    MeasureFirst();
    ClickPoint(1015, 1050);  // nothing is there, and typing goes on
    driver.Key(ui::VK_DOWN);
    ClickPoint(1030, 1000);
    // K2 lies due east, at 45 + 45 = 90 degrees. The 45 typed here are stored as 50 gon.
    for (const char16_t* text : {u" ", u"45", u"0", u"0"}) Enter(text);
    // No Down has ended the row of K2, so saving must take in the sight that is still being typed.
    Choose(3, u"Save Edits");
  });
  EXPECT_EQ(Sights(), "K1: 350.00 K2: 50.00 ");
  editor.Stop();
}

// To a point that has no place yet.
TEST_F(WholeEditor, NoLinesStayBehindWhereASetupWasTakenAway) {
  Start();
  host::testing::Use(driver, editor, [&] {
    MeasureFirst();
    // Stores the sight, so that there is a line from S to K1 which can be left behind.
    driver.Key(ui::VK_DOWN);
    Turn('S');
    // Leads to the instrument height. Two steps up from there, past the setup, is the point.
    Turn('D');
    for (int i = 0; i < 2; ++i) driver.Key(ui::VK_UP);
    driver.Type(u"NEW");
    // Answers the window that the next Return brings up, and therefore has to be queued before it.
    driver.Next([&] { driver.Key(ui::VK_RETURN); });
    driver.Key(ui::VK_RETURN);
    driver.Idle();
    const auto moved = host::testing::PictureOf(editor.mapWindow());
    // Draws the whole map anew. A line that was left behind would be in the first picture and not
    // in the second, so the two must be equal. Both wait for Idle, or unfinished drawing would
    // make them differ.
    editor.view()->Refresh();
    driver.Idle();
    EXPECT_TRUE(moved == host::testing::PictureOf(editor.mapWindow()));
    driver.Picture("moved");
  });
  editor.Stop();
}

// Its former target loses the place that was computed.
TEST_F(WholeEditor, NoLineStaysBehindWhereASightLedBefore) {
  Start();
  host::testing::Use(driver, editor, [&] {
    MeasureFirst();
    driver.Key(ui::VK_DOWN);
    driver.Key(ui::VK_HOME);
    // P is not made known: the empty text only tabs past that column. 45 degrees on the circle are
    // due east, the sight is level and 30 m long, so P is computed at 1030, 1000.
    for (const char16_t* text : {u"P", u"", u"45", u"0", u"0", u"90", u"0", u"0", u"30", u"1.6"}) Enter(text);
    driver.Key(ui::VK_DOWN);
    ComputeShown();
    // Back to the row of P, and to the column with its name.
    for (const ui::UINT key : {ui::VK_UP, ui::VK_HOME}) driver.Key(key);
    Enter(u"NEW");
    driver.Key(ui::VK_DOWN);
    driver.Idle();
    EXPECT_EQ(Sights(), "K1: 350.00 NEW: 50.00 ");
    const auto led = host::testing::PictureOf(editor.mapWindow());
    editor.view()->Refresh();
    driver.Idle();
    EXPECT_TRUE(led == host::testing::PictureOf(editor.mapWindow()));
  });
  editor.Stop();
}

TEST_F(WholeEditor, WhatWasMergedIsShownAtOnce) {
  Start();
  host::testing::Use(driver, editor, [&] {
    MeasureFirst();

    Ref<IHostCommandBars> bars;
    Ref<IHostFrameworkFacet> merging;
    editor.application().document().get_CommandBars(bars.Out());
    bars->Find(Variant(host::testing::Identifier(CLSID_SurveyPointMergeTool).get()), VARIANT_TRUE,
               VARIANT_FALSE, merging.Out());
    EXPECT_EQ(editor.application().put_CurrentTool(merging), S_OK);
    ClickPoint(1000, 1100);
    driver.Advance(1000);
    ClickPoint(1030, 1000);
    // The first point clicked goes into the second: the sight keeps its direction and now leads to
    // K2.
    EXPECT_EQ(Sights(), "K2: 350.00 ");
    Ref<ISurveyEditorTool> form;
    Ref<IPolarMeasurement> sight;
    Ref<ISurveyPoint> target;
    common::RunningSurveyEditor().As<ISurveyEditor>()->get_ActiveTool(form.Out());
    EXPECT_EQ(form.As<ITacmoToolMeasurementPage>()->GetActiveMeasurement(sight.Out(), target.Out()), S_OK);
    // The form must know the new target too, without having been opened again.
    EXPECT_TRUE(common::IsSameSurveyObject(target, k2.As<ISurveyObject>()));
  });
  editor.Stop();
}

// The list of projects gives the focus back when it closes. By then an undo may have closed the form.
TEST_F(WholeEditor, KeysDontGoIntoAFormThatIsGone) {
  Start();
  host::testing::Use(driver, editor, [&] {
    Choose(3, u"Start Editing");
    driver.Advance(1000);
    driver.Next([&] { driver.ClickMenuItem(u"Tacheometry"); });
    Press(u"New");
    Enter(u"T1");
    Press(u"Survey:");
    driver.Key('Z', {ui::VK_CONTROL});
    Press(u"Full Extent");
    // The focus must not have gone back to a window of the closed form, where keys would be lost.
    EXPECT_TRUE(ui::IsReachable(ui::GetFocus()));
  });
  editor.Stop();
}

}  // namespace
}  // namespace stationcraft
