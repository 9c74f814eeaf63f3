/*
 * Drives the link tool with simulated clicks on a map and reads back the point numbers stored in
 * the vertices. The fixture stores one fence and two points, starts editing and then picks the
 * tool. A link takes two clicks, one on a vertex and one on a point, in either order, and the
 * first stays pending in between. Much of what is checked here is what happens to that pending
 * click: Escape, an undo or a deletion drops it, and a refusal doesn't start one.
 */
#include "linkwright/tests/linked_map.h"

namespace linkwright {
namespace {

struct LinkToolTest : LinkedMap {
  LinkToolTest() {
    AddPoints({{0, 0}, {40, 10}});
    Add(fences, u"", 0, Line({{0, 10}, {30, 10}, {60, 10}}));
    Show(dataset);
    layer = Show(fences);
    EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
    LookAt(30, 5, 100);
    Pick(CLSID_LinkTool);
  }
  // Must be called before the click that brings up the message, because the queued step answers
  // it. The text is copied since the step runs after this call has returned. StepsLeft() being 0
  // afterwards proves that the message came.
  void ExpectRefusal(std::u16string_view beginning) {
    driver.Next([this, text = std::u16string(beginning)] {
      EXPECT_TRUE(driver.Text().starts_with(text));
      driver.Key(ui::VK_ESCAPE);
    });
  }

  const Ref<IHostTable> fences = NewFeatures(u"Fences", hostGeometryPolyline);
  Ref<IHostRenderedFeatureLayer> layer;
};

TEST_F(LinkToolTest, LinksAVertexAndAPointByTwoClicks) {
  Click(30, 10);
  driver.MoveTo(editor.mapWindow(), OnMap(38, 14));
  driver.Picture("link_band");
  Click(40, 10);
  EXPECT_EQ(Links(fences, 1), "0 2 0");
  EXPECT_EQ(LastStep(), u"Link Feature Vertex <-> Survey Point");
  driver.Idle();
  driver.Picture("link_done");

  Click(0, 0);  // the point first
  Click(0, 10);
  EXPECT_EQ(Links(fences, 1), "1 2 0");
  Undo();
  Undo();
  EXPECT_EQ(Links(fences, 1), "0 0 0");
}

TEST_F(LinkToolTest, TwoQuickClicksLinkAVertexToThePointOnIt) {
  AddPoints({{30, 10}});
  for (int click = 0; click < 2; ++click) driver.QuickClick(editor.mapWindow(), OnMap(30, 10));
  EXPECT_EQ(Links(fences, 1), "0 3 0");
  driver.Advance(1000);
  Click(60, 10);
  // The first of these clicks completes the link of (60, 10) to point 2. The second must not start
  // a new pair, or the click on (0, 10) below would link that vertex too.
  for (int click = 0; click < 2; ++click) driver.QuickClick(editor.mapWindow(), OnMap(40, 10));
  EXPECT_EQ(Links(fences, 1), "0 3 2");
  driver.Advance(1000);
  Click(0, 10);
  EXPECT_EQ(Links(fences, 1), "0 3 2") << "the second click on the point has picked nothing";
}

TEST_F(LinkToolTest, EscapeAndOtherButtonsLinkNothing) {
  Click(30, 10);
  driver.Key(ui::VK_ESCAPE);
  Click(40, 10);  // the first click again
  driver.RightClick(editor.mapWindow(), OnMap(60, 10));
  driver.Key(ui::VK_ESCAPE);  // the menu
  EXPECT_EQ(Links(fences, 1), "0 0 0");
}

// In the survey explorer, or by an undo.
TEST_F(LinkToolTest, ForgetsAPointThatIsDeleted) {
  Ref<ISurveyObject> point;
  Click(0, 0);
  ASSERT_EQ(Class<ISurveyClass>(u"Point")->GetSurveyObject(1, point.Out()), S_OK);
  ASSERT_EQ(point->Delete(), S_OK);
  // Point 1 was the pending click. With it gone, this click starts a new pair, which the click on
  // point 2 completes.
  Click(0, 10);
  EXPECT_EQ(Links(fences, 1), "0 0 0");
  Click(40, 10);
  EXPECT_EQ(Links(fences, 1), "2 0 0");
}

// The last stored step went with it, out of sight.
TEST_F(LinkToolTest, AnUndoTakesBackTheFirstClickAlone) {
  Click(30, 10);
  Click(40, 10);
  Click(60, 10);
  Undo();
  EXPECT_EQ(Links(fences, 1), "0 2 0");
  Click(0, 0);
  EXPECT_EQ(Links(fences, 1), "0 2 0");
  Click(0, 10);
  EXPECT_EQ(Links(fences, 1), "1 2 0");
}

// As a colleague does: no step of one's own tells of it.
TEST_F(LinkToolTest, LinksTheVertexThatWasClickedWhateverOthersDoMeanwhile) {
  Click(30, 10);
  // The new vertex at (15, 10) moves the clicked one from index 1 to 2, and the link must land
  // there.
  EXPECT_EQ(common::StoreShape(Feature(fences, 1), Line({{0, 10}, {15, 10}, {30, 10}, {60, 10}})), S_OK);
  Click(40, 10);
  EXPECT_EQ(Links(fences, 1), "0 0 2 0");
  Click(60, 10);
  Link(fences, 1, {{3, 1}});
  ExpectRefusal(u"This feature vertex is already linked");
  Click(40, 10);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Links(fences, 1), "0 0 2 1");
}

TEST_F(LinkToolTest, RefusesWhatCantBeLinked) {
  Click(30, 10);
  Click(40, 10);
  ExpectRefusal(u"This feature vertex is already linked");
  Click(30, 10);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Links(fences, 1), "0 2 0");
}

TEST_F(LinkToolTest, PicksNoPointBelowARefusedVertex) {
  Add(fences, u"", 0, Line({{40, 10}, {40, 30}}));
  EXPECT_EQ(Links(fences, 2), "2 0") << "new features are linked at once";
  ExpectRefusal(u"This feature vertex is already linked");
  Click(40, 10);
  // Had the refused click picked point 2 below the vertex, this one would have linked vertex 1 to
  // it.
  Click(30, 10);
  EXPECT_EQ(Links(fences, 1), "0 0 0");
  Click(0, 0);
  EXPECT_EQ(Links(fences, 1), "0 1 0");
}

// Other features may have free vertices at the same place.
TEST_F(LinkToolTest, AClickMeansWhatIsSelectedThere) {
  const Ref<IHostTable> walls = NewFeatures(u"Walls", hostGeometryPolyline);
  Add(walls, u"", 0, Line({{30, 10}, {30, 30}}));
  Link(fences, 1, {{1, 2}});
  Show(walls);
  for (const bool selected : {false, true}) {
    if (selected) {
      Select(layer);
      ExpectRefusal(u"This feature vertex is already linked");
    }
    Click(30, 10);
    Click(0, 0);
    EXPECT_EQ(driver.StepsLeft(), 0u);
    EXPECT_EQ(Links(walls, 1), selected ? "0 0" : "1 0");
    EXPECT_EQ(Links(fences, 1), "0 2 0");
    if (!selected) Undo();
  }
}

// The radius is that of the moment, not that of when the tool was picked.
TEST_F(LinkToolTest, ReachesAsFarAsTheMapShowsIt) {
  LookAt(30, 5, 20000);
  Pick(CLSID_LinkTool);
  LookAt(30, 5, 100);
  // This is 20 m from the nearest vertex. A radius kept from the wide view would pick one, and the
  // next click would link it.
  Click(30, 30);
  Click(40, 10);
  EXPECT_EQ(Links(fences, 1), "0 0 0");
  Click(30, 10);
  EXPECT_EQ(Links(fences, 1), "0 2 0");
}

}  // namespace
}  // namespace linkwright
