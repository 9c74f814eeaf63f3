// Constructing as surveyors do, in the map editor: one point after the other, with keys or the mouse alone.
#include "common/editing/running_editor.h"
#include "common/objects/survey_objects.h"
#include "fieldpages/testing/survey_database.h"
#include "host/testing/map_steps.h"
#include "host/testing/test_server.h"
#include "idl/host_names.h"
#include "idl/layerhost.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"
#include "linecraft/resource_ids.h"
#include "linework/testing/cogo_dataset.h"
#include "os/locale.h"
#include "ui/controls/tool_bar.h"
#include "ui/windows/menu.h"

namespace linecraft {
namespace {

using namespace package_testing;
using host::testing::At;
using host::testing::Press;

// Every test starts in a running map editor with the points A and B, an edit session and the whole
// data in view. Places are given in map coordinates, so a test that changes the size of the map
// has to press Full Extent again before it clicks.
struct MapTest : CogoDataset {
  explicit MapTest(const Ref<IHostWorkspace>& in = NewWorkspace()) : CogoDataset(26943, in) {
    os::SetUserLocale(os::Locale::Of("en-GB"));
    EXPECT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
    NewPoint(u"A", 1000, 1000);
    NewPoint(u"B", 1100, 1080);
    // A workspace without versions gives a null reference here. Registration comes before the edit
    // session is started, as a dataset has to be versioned before it can be edited in one.
    if (const auto versions = dataset.As<IHostVersionRegistration>()) {  // where others work, too
      EXPECT_EQ(versions->RegisterAsVersioned(VARIANT_TRUE), S_OK);
    }
    Ref<IHostName> name;
    EXPECT_EQ(editor.Start(), S_OK);
    EXPECT_EQ(dataset->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(editor.AddData(name), S_OK);
    EXPECT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
    GoOnByItself(VARIANT_TRUE);
    driver.Idle();
    Press(driver, editor, u"Full Extent");
  }
  ~MapTest() override { editor.Stop(); }
  // Decides whether a finished computation is stored at once and a new form follows. Tests that
  // look at a finished form have to turn this off first.
  void GoOnByItself(VARIANT_BOOL goesOn) {
    Ref<IHostExtension> naming;
    EXPECT_EQ(common::RunningSurveyEditor().As<ISurveyEditorExtensionManager>()->FindExtension(
                  host::testing::Identifier(CLSID_MarkcraftSurveyEditorExtension), naming.Out()),
              S_OK);
    EXPECT_EQ(naming.As<IMarkcraftSurveyEditorExtension>()->put_AutoComplete(goesOn), S_OK);
  }

  // Keys go through the program's own loop.
  void Use(const std::function<void()>& person) {
    // The person's steps are queued and run inside the editor's loop. The quit message at their
    // end lets Run return, so whatever the steps hold by reference outlives them, and results can
    // be checked after Use.
    driver.Next([&] {
      person();
      ui::PostQuitMessage(0);
    });
    editor.Run();
  }
  void Tab(int times = 1) {
    while (times--) driver.Key(ui::VK_TAB);
  }
  // At A, in its first leg.
  void BeginTraverse() {
    // An open menu holds up the input, so the choice is queued before the button that opens the
    // menu is pressed. The other tests follow the same order for menus and messages.
    driver.Next([&] {  // the name may be followed by its package
      const std::vector<std::u16string> tools = ui::OpenMenuTexts();
      driver.ClickMenuItem(
          *std::ranges::find_if(tools, [](const auto& tool) { return tool.starts_with(u"Traverse"); }));
    });
    Press(driver, editor, u"New");
    driver.Key('P', {ui::VK_MENU});
    driver.Type(u"A");
    Tab(2);
  }
  void Click(double x, double y) { driver.Click(editor.mapWindow(), At(editor, x, y)); }

  // The pointer makes a single move between press and release, and no click is sent.
  void Drag(double x, double y, double toX, double toY) {
    driver.Press(editor.mapWindow(), At(editor, x, y));
    driver.MoveTo(editor.mapWindow(), At(editor, toX, toY));
    driver.Release();
  }

  // Looks at the 5 by 5 pixels around the place and takes any that isn't white for a drawing. It
  // can't tell what was drawn, so a test has to pick places that nothing else touches.
  bool IsDrawn(double x, double y) {
    const ui::ClientDC dc(editor.mapWindow());
    const ui::Point at = At(editor, x, y);
    for (int i = 0; i < 25; ++i) {
      if (ui::GetPixel(dc, {at.x + i % 5 - 2, at.y + i / 5 - 2}) != ui::Rgb(255, 255, 255)) return true;
    }
    return false;
  }

  ui::Driver driver;
  host::MapEditor editor;
};

TEST_F(MapTest, ATraverseIsTypedFromPointToPoint) {
  Use([&] {
    // These keys are for the menu that Alt+Y opens further down. Alt is released first, so that
    // the letters arrive as plain ones, and the second D moves on from Delta XY to the next entry
    // with that letter.
    driver.Next([&] {
      driver.KeyUp(ui::VK_MENU);
      driver.Key('N');
      driver.Key('D');  // Delta XY
      driver.Key('D');
      driver.Key(ui::VK_RETURN);
    });
    driver.Key('Y', {ui::VK_MENU});
    driver.Type(u"A");
    // Each leg of 20 starts where the last one ended: north to 1000, 1020, east to 1020, 1020 and
    // south to 1020, 1000.
    for (const char16_t* direction : {u"0", u"90", u"180"}) {
      Tab();
      driver.Type(direction);
      Tab(3);  // over minutes and seconds
      driver.Type(u"20");
      Tab(2);  // the proposed name stays
    }
    // Undo and redo of the last leg must leave its point as it was.
    driver.Key('Z', {ui::VK_CONTROL});
    driver.Key('Y', {ui::VK_CONTROL});
  });
  ExpectAt(Find(u"SP1"), 1000, 1020);
  ExpectAt(Find(u"SP2"), 1020, 1020);
  ExpectAt(Find(u"SP3"), 1020, 1000);
}

// As an import does, for which the form waits.
TEST_F(MapTest, APointMayComeAfterItsNameWasTyped) {
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    driver.Type(u"Q");
    Tab();
    driver.Type(u"90");
    Tab(3);
    // Q is stored while the form is already half filled. Its coordinate has to be looked up when
    // the point is computed, giving 1010 + 20 = 1030.
    NewPoint(u"Q", 1010, 1010);
    driver.Type(u"20");
    Tab(2);  // the proposed name stays
  });
  ExpectAt(Find(u"SP1"), 1030, 1010);
}

TEST_F(MapTest, PointsAreClickedOneAfterTheOther) {
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");  // the explorer has taken a part of the map
    for (const double x : {1020, 1040}) {
      Click(1000, 1000);
      // One place serves three times: for the direction, for the distance and to accept the
      // result. The form that follows then takes a new start.
      for (int value = 0; value < 3; ++value) Click(x, 1040);  // direction, distance, the result
    }
  });
  // A click hits whole pixels, so the points can't be met more exactly than this.
  const double pixel = 0.5;
  ExpectAt(Find(u"SP1"), 1020, 1040, pixel);
  ExpectAt(Find(u"SP2"), 1040, 1040, pixel);
}

TEST_F(MapTest, AClickDoesntLeadOnFromARefusedName) {
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    Click(1000, 1000);
    for (int value = 0; value < 2; ++value) Click(1020, 1040);
    // B exists already, and the question about it is answered with No. The click that follows must
    // not leave the result's field, else C would be typed into another one.
    driver.Type(u"B");
    driver.Next([&] { driver.Click(ui::IDNO); });
    Click(1020, 1040);
    driver.Type(u"C");
    Click(1020, 1040);
  });
  ExpectAt(Find(u"C"), 1020, 1040, 0.5);
}

// It would look like a point on empty ground.
TEST_F(MapTest, TheSnappingMarkLeavesTheMapWithThePointer) {
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    const ui::Point at = At(editor, 1020, 1050);
    // The second visit shows that the mark is drawn again after it has been wiped out.
    for (int visit = 0; visit < 2; ++visit) {
      driver.MoveTo(editor.mapWindow(), at);
      EXPECT_TRUE(IsDrawn(1020, 1050)) << visit;
      // A place above the map's window. Idle lets the editor notice that the pointer is gone
      // before the pixels are read.
      driver.MoveTo(editor.mapWindow(), {at.x, -20});
      driver.Idle();
      EXPECT_FALSE(IsDrawn(1020, 1050)) << visit;
    }
  });
}

// A place is clicked twice, for direction and distance, by people who are quick and whose hands aren't still.
// What they type between the clicks goes into the form.
TEST_F(MapTest, ClicksLeadBackIntoTheForm) {
  const auto start = [&](const char16_t* name) {
    driver.Next([&, name] { driver.ClickMenuItem(name); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
  };
  Use([&] {
    start(u"Defl-Ang");
    driver.DoubleClick(editor.mapWindow(), At(editor, 1000, 1000));
    // The angle of 90 is turned from the clicked leg, which leads north, so 20 along it ends at
    // 1020, 1000.
    driver.DoubleClick(editor.mapWindow(), At(editor, 1000, 1080));  // the reference direction, and a leg
    driver.Type(u"90");
    Tab(3);
    driver.Type(u"20");
    Tab(2);
    start(u"Dir-Dist");
    Click(1000, 1000);
    const ui::Point at = At(editor, 1040, 1040);
    driver.Press(editor.mapWindow(), at);
    // A slip of two pixels between press and release still counts as a click. The second click
    // follows at once and must give the distance, after which the name can be typed.
    driver.MoveTo(editor.mapWindow(), {at.x + 2, at.y});
    driver.Release();
    driver.Press(editor.mapWindow(), at);
    driver.Release();
    driver.Type(u"Gate");
    Tab();
    start(u"Dist-Dist-Inter");
    driver.DoubleClick(editor.mapWindow(), At(editor, 1000, 1000));  // no distance of 0
    driver.Type(u"80");
    Tab();
    // The same point can't serve for both circles. The answer is queued, and B is then typed in
    // its place.
    driver.Answer(ui::IDOK);
    Click(1000, 1000);  // the same point
    driver.Type(u"B");
    Tab();
    driver.Type(u"80");
    Tab(2);
    driver.Type(u"Post");
    Tab();
  });
  ExpectAt(Find(u"SP1"), 1020, 1000, 0.5);
  ExpectAt(Find(u"Gate"), 1040, 1040, 0.5);
  // The circles of 80 around A and B meet at two places. A to B measures 128.06, so they lie 47.96
  // to either side of the midpoint 1050, 1040, and the one on the right is 1079.96, 1002.55.
  ExpectAt(Find(u"Post"), 1079.96, 1002.55, 0.01);
}

TEST_F(MapTest, LinesShowWhatIsTyped) {
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Defl-Ang"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    driver.Type(u"A");
    Tab();
    driver.Type(u"90");
    Tab(3);
    driver.Type(u"90");
    Tab(3);
    // A negative distance still gives a circle with a radius of 40. It is looked for at 45
    // degrees, away from the directions that were typed.
    driver.Type(u"-40");
    EXPECT_TRUE(IsDrawn(1000 + 40 * std::sqrt(0.5), 1000 + 40 * std::sqrt(0.5))) << "the circle";
    driver.Key('A', {ui::VK_MENU});
    // The double click fixes the first leg northwards, and 45 degrees from it the second leg
    // passes through 1050, 1050.
    driver.DoubleClick(editor.mapWindow(), At(editor, 1000, 1080));
    driver.Type(u"45");
    EXPECT_TRUE(IsDrawn(1050, 1050)) << "the second leg";
    driver.Next([&] { driver.ClickMenuItem(u"Delta XY"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    driver.Type(u"A");
    // The text alone draws nothing. A becomes the start when its field is left, and then the line
    // through it appears.
    EXPECT_FALSE(IsDrawn(1000, 1040));
    Tab();
    EXPECT_TRUE(IsDrawn(1000, 1040)) << "where X counts from";
  });
}

TEST_F(MapTest, AMeasurementWithoutItsStartLeavesTheMapAtOnce) {
  GoOnByItself(VARIANT_FALSE);
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Delta XY"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    for (const char16_t* text : {u"A", u"60", u"50", u"C"}) {
      driver.Type(text);
      Tab();
    }
    // Time is moved on so that drawing which waits for a timer has happened before the pixels are
    // read.
    driver.Advance(1000);
    // Halfway along the 60 in X that is measured from A. When the start is emptied this line must
    // vanish, though the other values are still there.
    EXPECT_TRUE(IsDrawn(1030, 1000));
    driver.Key('F', {ui::VK_MENU});
    driver.Key(ui::VK_DELETE);
    Tab();
    driver.Advance(1000);
    EXPECT_FALSE(IsDrawn(1030, 1000));
  });
}

TEST_F(MapTest, APointThatIsNoLongerTheResultIsSeenAtItsOwnPlace) {
  GoOnByItself(VARIANT_FALSE);
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Delta XY"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    // B exists at 1100, 1080, and the question about it comes when its name is entered at the end
    // of the loop. The answer Yes makes B the result at 1010, 1010.
    driver.Next([&] { driver.Click(ui::IDYES); });
    for (const char16_t* text : {u"A", u"10", u"10", u"B"}) {
      driver.Type(text);
      Tab();
    }
    driver.Advance(1000);
    EXPECT_FALSE(IsDrawn(1100, 1080));
    // The result gets the name C, so B is free of the computation and appears at its old
    // coordinate again.
    driver.Key('R', {ui::VK_MENU});
    driver.Type(u"C");
    Tab();
    driver.Advance(1000);
    EXPECT_TRUE(IsDrawn(1100, 1080));
  });
}

// Of an angle both legs are clicked.
TEST_F(MapTest, LinesShowWhatAClickWouldGive) {
  const auto point = [&](double x, double y) { driver.MoveTo(editor.mapWindow(), At(editor, x, y)); };
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Defl-Ang"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    // The press already chooses B as the start. While the button is held, moving on must not draw
    // a line.
    driver.Press(editor.mapWindow(), At(editor, 1100, 1080));
    point(1040, 1080);
    EXPECT_FALSE(IsDrawn(1070, 1080)) << "a point is no line";
    driver.Release();
    point(1100, 1020);
    EXPECT_TRUE(IsDrawn(1100, 1050));
    // Ctrl turns the direction by half a circle, so the line leaves the side where the pointer is.
    // Pressed again, it brings the line back.
    driver.Key(ui::VK_CONTROL);
    EXPECT_FALSE(IsDrawn(1100, 1050)) << "turned round at once";
    driver.Key(ui::VK_CONTROL);
    Click(1100, 1020);
    point(1020, 1080);
    EXPECT_TRUE(IsDrawn(1060, 1080));
    driver.Key('D', {ui::VK_MENU});
    EXPECT_FALSE(IsDrawn(1060, 1080)) << "the distance has no legs";
    driver.Key('A', {ui::VK_MENU});
    Click(1020, 1080);
    point(1050, 1030);
    // After the first leg is clicked both can be seen: 1060, 1080 lies on the fixed one, and 1075,
    // 1055 is halfway along the one that follows the pointer.
    EXPECT_TRUE(IsDrawn(1060, 1080));
    EXPECT_TRUE(IsDrawn(1075, 1055));
    Click(1050, 1030);
    EXPECT_FALSE(IsDrawn(1075, 1055));
  });
}

// The click into the next field brings up a dialog, and that another form.
TEST_F(MapTest, ACoordinateIsTypedForAPointThatHasNone) {
  const Ref<IKVPoint> point = NewPoint(u"Q");
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    driver.Type(u"Q");
    const ui::Rect from = ui::GetWindowRect(ui::GetFocus());
    driver.Next([&] { driver.Key(ui::VK_RETURN); });  // "manually enter a new coordinate"
    // The click goes to the screen just below the field, where the next one lies, as the position
    // comes from the window's rectangle on the screen. The answer is queued already, because this
    // click brings up the question.
    driver.Click(ui::GetDesktopWindow(), {from.left + 40, from.bottom + 12});
    driver.Type(u"1007");
    Tab();
    driver.Type(u"1008");
    Press(driver, editor, u"Full Extent");
    Tab();
  });
  ExpectAt(point, 1007, 1008);
}

TEST_F(MapTest, AClickOnACurvesEndLeavesItsStart) {
  Ref<ISurveyObject> curve;
  Ref<ISurveyPoint> from;
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Circular Curve"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    Click(1000, 1000);
    driver.Key('E', {ui::VK_MENU});
    driver.Type(u"B");
    driver.Next([&] { driver.Click(ui::IDYES); });
    Tab();
    driver.Key('F', {ui::VK_MENU});
    // B is the curve's end by now. Clicked for the start, it must not be taken, and the stored
    // curve has to keep A.
    Click(1100, 1080);
    common::RunningSurveyEditor().As<ISurveyEditor>()->get_ActiveObject(curve.Out());
  });
  EXPECT_EQ(curve.As<ICOGOCircularCurve>()->get_FromPoint(from.Out()), S_OK);
  EXPECT_TRUE(common::IsSameSurveyObject(from, Find(u"A").As<ISurveyObject>()));
}

TEST_F(MapTest, UndoTakesBackOnlyWhatIsBeingTyped) {
  // Finds the visible control with this number below the main window, since hidden forms may use
  // the same numbers. It then goes down to the innermost first child, which holds the text when
  // the control is built of several windows.
  const auto shown = [&](int id) {
    ui::HWND field = 0;
    const std::function<void(ui::HWND)> find = [&](ui::HWND in) {
      for (const ui::HWND child : ui::ChildWindows(in))
        ui::GetDlgCtrlID(child) == id&& ui::IsWindowVisible(child) ? void(field = child) : find(child);
    };
    find(editor.hwnd());
    while (ui::GetFirstChild(field)) field = ui::GetFirstChild(field);
    return ui::GetWindowText(field);
  };
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Circular Curve"); });
    Press(driver, editor, u"New");
    for (const char16_t* text : {u"A", u"Chord"}) {
      driver.Type(text);
      Tab();
    }
    driver.Type(u"100");
    driver.Key('L', {ui::VK_MENU});
    driver.Type(u"50");
    // Just the 50 in the field that is being typed in goes, while the direction of 100, stored
    // earlier, stays.
    Press(driver, editor, u"Undo");
    EXPECT_EQ(shown(IDC_CURVE_FIRST_VALUE), u"");
    driver.Key('F', {ui::VK_MENU});
    driver.Type(u"B");
    Press(driver, editor, u"Undo");
    EXPECT_EQ(shown(IDC_CURVE_FROM), u"P1 A");
    EXPECT_EQ(shown(IDC_CURVE_DIRECTION), u"100");
    // What can't be taken stays in its field when that is left.
    for (const auto& [key, text] : {std::pair{u'F', u"Nobody"}, {u'L', u"5o"}}) {
      driver.Key(key, {ui::VK_MENU});
      driver.Type(text);
      // The focus leaves the form with a text that can't be taken. Undo on the map must remove
      // this text first and leave the stored values alone.
      ui::SetFocus(editor.mapWindow());
      driver.Key('Z', {ui::VK_CONTROL});
      EXPECT_EQ(shown(IDC_CURVE_FROM), u"P1 A");
      EXPECT_EQ(shown(IDC_CURVE_FIRST_VALUE), u"");
      EXPECT_EQ(shown(IDC_CURVE_DIRECTION), u"100");
    }
    driver.Key('L', {ui::VK_MENU});
    driver.Type(u"7");
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(shown(IDC_CURVE_FIRST_VALUE), u"");
    driver.Key('Y', {ui::VK_CONTROL});
    EXPECT_EQ(shown(IDC_CURVE_FIRST_VALUE), u"7");
    driver.Key('Z', {ui::VK_CONTROL});
    driver.Type(u"5");
    // The field is as empty as it was before the 5, so Undo goes on to the last stored step, which
    // is the direction.
    driver.Key(ui::VK_BACK);  // nothing is left to take back here
    Press(driver, editor, u"Undo");
    EXPECT_EQ(shown(IDC_CURVE_DIRECTION), u"");
    driver.Key('V', {ui::VK_MENU});
    driver.Type(u"90");
    driver.Key('F', {ui::VK_MENU});
    driver.Type(u"Nobody");
    driver.Key('E', {ui::VK_MENU});
    EXPECT_EQ(shown(IDC_CURVE_RESULT), u"P1 SP1") << "proposed";
    // The focus has moved on to the result, but the refused name is still in the start's field.
    // Undo brings A back there and doesn't touch the direction of 90, which was stored before it.
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(shown(IDC_CURVE_FROM), u"P1 A");
    EXPECT_EQ(shown(IDC_CURVE_DIRECTION), u"90");
  });
}

// Also a leg whose length is still being typed.
TEST_F(MapTest, ALegIsTakenBackOrStoredAsATraverseIsLeft) {
  Ref<ISurveyObject> traverse;
  Ref<ICOGOTraverseMeasurementSequence> legs;
  int32_t count = 0;
  Use([&] {
    BeginTraverse();
    for (const char16_t* text : {u"90", u"", u"20", u"0", u""}) {
      driver.Type(text);
      driver.Key(ui::VK_RETURN);
    }
    common::RunningSurveyEditor().As<ISurveyEditor>()->get_ActiveObject(traverse.Out());
    driver.Type(u"33");
    // The 33 is still text in its field, so Undo removes it without touching the stored first leg.
    Press(driver, editor, u"Undo");
    driver.Type(u"30");
    driver.Next([&] { driver.ClickMenuItem(u"Circular Curve"); });
    // Opening another form ends the traverse and stores the 30. Two legs remain: 20 to the east
    // and 30 to the north, ending at 1020, 1030.
    Press(driver, editor, u"New");
  });
  EXPECT_EQ(traverse.As<ICOGOTraverse>()->get_MeasSequence(legs.Out()), S_OK);
  EXPECT_EQ(legs->get_Count(&count), S_OK);
  EXPECT_EQ(count, 2);
  ExpectAt(Find(u"SP2"), 1020, 1030);
}

TEST_F(MapTest, ALegIsntDrawnAnyMoreWhereItWas) {
  Use([&] {
    BeginTraverse();
    for (const char16_t* text : {u"90", u"", u"20"}) {
      driver.Type(text);
      driver.Key(ui::VK_RETURN);
    }
    Press(driver, editor, u"Full Extent");
    driver.Idle();
    EXPECT_TRUE(IsDrawn(1020, 1000));
    // The cursor goes back to the first leg, whose direction changes from 90 to 0. Its end moves
    // from 1020, 1000 to 1000, 1020, and the old line has to be wiped out.
    driver.Key(ui::VK_UP);
    driver.Key(ui::VK_HOME);
    for (int i = 0; i < 3; ++i) driver.Key(ui::VK_RIGHT);
    driver.Type(u"0");
    driver.Key(ui::VK_RETURN);
    driver.Key(ui::VK_DOWN);
    driver.Idle();
    EXPECT_TRUE(IsDrawn(1000, 1020));
    EXPECT_FALSE(IsDrawn(1020, 1000));
  });
}

// The question for its coordinate must not take the release of the button, which leads to the next field.
TEST_F(MapTest, APointOfAnotherProjectIsClicked) {
  const Ref<ISurvey> other = NewSurvey(u"Gardens");
  const auto point = NewPoint(u"G1", other);
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(1050, 1000, {}, other)), S_OK);
  Store(point);
  Ref<IHostLayer> layer;
  EXPECT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
  // Without this the layer shows just the current project, and the point of the other one couldn't
  // be clicked.
  EXPECT_EQ(layer.As<ISurveyLayer>()->put_ShowAllSurveys(VARIANT_TRUE), S_OK);
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Station and Offset"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    // The question is answered in two ways. The first answer leads to the point's own form, the
    // second, further down, takes what is preselected and goes on in the Dir-Dist form.
    driver.Next([&] {
      driver.Key('M', {ui::VK_MENU});  // "manually enter a new coordinate"
      driver.Key(ui::VK_RETURN);
    });
    Click(1050, 1000);
    driver.Key('G', {ui::VK_MENU});
    driver.Type(u"G2");  // in the point's own form
    Tab();
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    driver.Next([&] { driver.Key(ui::VK_RETURN); });
    Click(1050, 1000);
    driver.Type(u"90");
    Tab(3);
    driver.Type(u"20");
    Tab(2);
  });
  EXPECT_TRUE(Find(u"G2"));
  // The start at 1050, 1000 is the coordinate from the other project, and 20 to the east makes
  // 1070.
  ExpectAt(Find(u"SP1"), 1070, 1000);
}

TEST_F(MapTest, ToolsSnapToWhatTheMapShows) {
  Ref<IHostLayer> surveys;
  ASSERT_EQ(editor.application().document().map()->get_Layer(0, surveys.Out()), S_OK);
  // Hiding the layer must end the snapping, and showing it again must bring it back. The pointer
  // half a unit beside A either moves to 1000 or keeps its 1000.5.
  for (const VARIANT_BOOL visible : {VARIANT_TRUE, VARIANT_FALSE, VARIANT_TRUE}) {
    surveys->put_Visible(visible);
    editor.view()->Refresh();
    driver.Idle();
    const Ref<IHostPoint> pointer = geodb::testing::NewPoint(1000.5, 1000);
    double x = 0, y = 0;
    editor.application().editor().snapping().SnapPoint(pointer, nullptr);
    pointer->QueryCoords(&x, &y);
    EXPECT_EQ(x, visible ? 1000 : 1000.5);
  }
}

// Web Mercator, where circles are none.
TEST_F(MapTest, OnAMapOfAnotherSystemArcsHaveNoMoreCorners) {
  const Ref<IHostSpatialReference> own = ProjectedReference(26943), web = ProjectedReference(3857);
  const auto kerbs = geodb::testing::NewTable(workspace, u"Kerbs", hostGeometryPolyline, GUID_NULL, u"", own);
  const auto kerb = New<IHostPolyline>(CLSID_HostPolyline);
  const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  const auto corners = kerb.As<IHostPointCollection>();
  Ref<IHostName> name;
  // Places are given in the data's own system and projected into the map's before they are turned
  // into pixels. The parameters are overwritten with the projected values.
  const auto click = [&](double x, double y) {
    const Ref<IHostPoint> place = geodb::testing::NewPoint(x, y);
    place->put_SpatialReference(own);
    EXPECT_EQ(place->Project(web), S_OK);
    place->QueryCoords(&x, &y);
    return At(editor, x, y);
  };
  kerb->put_SpatialReference(own);
  corners->AddPoint(geodb::testing::NewPoint(1000, 1060));
  corners->AddPoint(geodb::testing::NewPoint(1040, 1060));
  // The upper half of a circle around 1060, 1060 with a radius of 20. It measures 20 * pi, which
  // is the distance that the click at its top gives.
  arc->PutCoords(geodb::testing::NewPoint(1060, 1060), geodb::testing::NewPoint(1040, 1060),
                 geodb::testing::NewPoint(1080, 1060), VARIANT_FALSE);
  ASSERT_EQ(kerb.As<IHostCurve>()->AddSegment(arc), S_OK);
  corners->AddPoint(geodb::testing::NewPoint(1095, 1060));
  const int32_t id = geodb::testing::Add(kerbs, u"", 0, kerb.As<IHostGeometry>());
  ASSERT_EQ(kerbs.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  ASSERT_EQ(editor.application().document().map()->putref_SpatialReference(web), S_OK);
  host::Snapping& snapping = editor.application().editor().snapping();
  for (std::size_t i = 0; i < snapping.agents().size(); ++i) snapping.Switch(i, true);
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");
    driver.Type(u"A");
    Tab();
    driver.Type(u"90");
    Tab(3);
    driver.Click(editor.mapWindow(), click(1060, 1080));  // its length
    Tab();
    Press(driver, editor, u"&Select Features");
    driver.Click(editor.mapWindow(), click(1020, 1060));
    Press(driver, editor, u"&Move Vertices");
    driver.Press(editor.mapWindow(), click(1095, 1060));
    driver.MoveTo(editor.mapWindow(), click(1095, 1030));
    driver.Release();
  });
  ExpectAt(Find(u"SP1"), 1000 + 20 * std::numbers::pi, 1000, 1e-3);
  Ref<IHostFeature> stored;
  Ref<IHostGeometry> shape;
  Ref<IHostPoint> last;
  double y = 0;
  ASSERT_EQ(kerbs.As<IHostFeatureClass>()->GetFeature(id, stored.Out()), S_OK);
  ASSERT_EQ(stored->get_ShapeCopy(shape.Out()), S_OK);
  // The kerb has four points, and the last has the index 3. Had the arc been stored as a chain of
  // corners, this index would fall on one of them, and y would not be 1030.
  ASSERT_EQ(shape.As<IHostPointCollection>()->get_Point(3, last.Out()), S_OK);
  last->get_Y(&y);
  EXPECT_NEAR(y, 1030, 1);
}

// Ctrl by itself turns a direction round, but only where somebody sees it.
TEST_F(MapTest, KeysOnTheMapDontReachACoveredForm) {
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Defl-Ang"); });
    Press(driver, editor, u"New");
    driver.Type(u"A");
    Tab();
    driver.Type(u"90");
    driver.Key(ui::VK_RETURN);
    const ui::HWND direction = ui::GetFocus();
    const ui::HWND explorer = ui::GetParent(host::testing::FindIn<ui::ToolBar>(editor.hwnd())->hwnd());
    for (const bool searches : {true, false}) {
      // The first press covers the form with the search, the second uncovers it. Ctrl on the map
      // leaves the hidden direction at 90 and turns the visible one to 270.
      ui::SendMessage(explorer, ui::WM_COMMAND, 5);  // the button with the lens
      EXPECT_EQ(ui::IsWindowVisible(direction), !searches);
      ui::SetFocus(editor.mapWindow());
      driver.Key(ui::VK_CONTROL);
      EXPECT_EQ(ui::GetWindowText(direction), searches ? u"90" : u"270");
    }
    // Press and release are sent apart, so that the wheel turns while Ctrl is held. Such a use
    // must not turn the direction.
    driver.KeyDown(ui::VK_CONTROL);
    driver.Wheel(editor.mapWindow(), {100, 100}, 1);
    driver.KeyUp(ui::VK_CONTROL);
    EXPECT_EQ(ui::GetWindowText(direction), u"270") << "the key belongs to the wheel";
  });
}

// Where a degree of longitude is shorter than one of latitude.
TEST_F(MapTest, ThePointerMeetsEdgesInDegreesAtItsFoot) {
  const Ref<IHostSpatialReference> metres = ProjectedReference(26943);
  const Ref<IHostSpatialReference> degrees = GeographicReference(4269);
  Ref<IHostName> name;
  const auto place = [&](double x, double y) {
    const Ref<IHostPoint> point = geodb::testing::NewPoint(x, y);
    point->put_SpatialReference(metres);
    return point;
  };
  const auto kerbs =
      geodb::testing::NewTable(workspace, u"Kerbs", hostGeometryPolyline, GUID_NULL, u"", degrees);
  const auto kerb = New<IHostPolyline>(CLSID_HostPolyline);
  kerb->put_SpatialReference(metres);
  kerb.As<IHostPointCollection>()->AddPoint(place(2000000, 500000));
  kerb.As<IHostPointCollection>()->AddPoint(place(2000100, 500100));
  geodb::testing::Add(kerbs, u"", 0, kerb.As<IHostGeometry>());
  ASSERT_EQ(kerbs.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  host::Snapping& snapping = editor.application().editor().snapping();
  for (std::size_t i = 0; i < snapping.agents().size(); ++i) snapping.Switch(i, true);
  snapping.put_SnapToleranceUnits(hostSnapMapUnits);
  snapping.put_SnapTolerance(3);
  // The line runs at 45 degrees, so its nearest point on the ground is 2000050, 500050, at a
  // distance of 2.83 and just within the tolerance of 3. A perpendicular drawn in plain degrees
  // would meet the line elsewhere.
  const Ref<IHostPoint> pointer = place(2000052, 500048);
  VARIANT_BOOL snapped = VARIANT_FALSE;
  double x = 0, y = 0;
  EXPECT_EQ(snapping.SnapPoint(pointer, &snapped), S_OK);
  EXPECT_TRUE(snapped);
  pointer->QueryCoords(&x, &y);
  EXPECT_NEAR(x, 2000050, 0.01);
  EXPECT_NEAR(y, 500050, 0.01);
}

TEST_F(MapTest, APointOfAnotherDatasetIsRefusedWithAWord) {
  OtherDataset other;
  Ref<IHostName> name;
  other.NewPoint(u"X", 1050, 1050);
  EXPECT_EQ(other.dataset->GetFullName(name.Out()), S_OK);
  EXPECT_EQ(editor.AddData(name), S_OK);
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    Press(driver, editor, u"Full Extent");  // the explorer has taken a part of the map
    Click(1000, 1000);
    driver.Key('F', {ui::VK_MENU});
    driver.Next([&] {
      EXPECT_NE(driver.Text().find(u"not in the same survey dataset"), std::u16string::npos);
      driver.Click(ui::IDOK);
    });
    Click(1050, 1050);
    // No step left over proves that the refusal was shown. A is still the start, and the clicks
    // that follow complete the computation from it.
    EXPECT_EQ(driver.StepsLeft(), 0u);
    driver.Key('D', {ui::VK_MENU});
    for (int value = 0; value < 3; ++value) Click(1020, 1040);
  });
  ExpectAt(Find(u"SP1"), 1020, 1040, 0.5);
}

// A slip, found when it has long been stored.
TEST_F(MapTest, WhatNobodyUsesCanBeDeleted) {
  // The click selects the entry in the explorer's tree, so the right set of results has to be open
  // before this is called.
  const auto remove = [&] {
    constexpr int kExplorersTree = 11;
    driver.Click(driver.Control(kExplorersTree), {60, 25});
    driver.Key(ui::VK_DELETE);
    driver.Idle();
  };
  const auto count = [&] {  // of computations and measurements
    int objects = 0;
    for (const char16_t* name : {u"COGO_DirDist", u"COGOSimpleMeas"}) {
      Ref<IEnumSurveyObject> found;
      EXPECT_EQ(Class<ISurveyClass>(name)->Search(nullptr, VARIANT_TRUE, found.Out()), S_OK);
      for (Ref<ISurveyObject> one; found->Next(one.Out()) == S_OK && one;) ++objects;
    }
    return objects;
  };
  Use([&] {
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    driver.Type(u"A");
    Tab();
    driver.Type(u"90");
    Tab(3);
    driver.Type(u"20");
    Tab(2);
    // The finished computation has already led to an empty form. Its results are opened again so
    // that they can be selected in the tree.
    EXPECT_EQ(common::RunningSurveyEditor().As<ISurveyEditor>()->OpenResultSet(0),
              S_OK);  // back from the next one
    remove();
    EXPECT_EQ(count(), 0);
    EXPECT_FALSE(CurrentOf(Find(u"SP1")));
    driver.Key('Z', {ui::VK_CONTROL});
    // One computation and one measurement come back together, and with them the coordinate of SP1.
    EXPECT_EQ(count(), 2);
  });
  ExpectAt(Find(u"SP1"), 1020, 1000);
}

struct CorrectionTest : MapTest {
  using MapTest::MapTest;
  // Reads the correction from the survey itself and turns radians into degrees. A value that isn't
  // a double means that no correction is set and counts as 0.
  double Correction() {
    Ref<IHostIdentifier> clsid;
    Ref<ISurveyExtension> extension;
    Variant angle;
    EXPECT_EQ(common::CreateUID(CLSID_SurveyExtensionCOGOPkg, &clsid), S_OK);
    EXPECT_EQ(survey.As<ISurveyExtensionManager>()->FindExtension(clsid, extension.Out()), S_OK);
    EXPECT_EQ(extension.As<ISurveyExtensionCOGOPkg>()->GetAngleCorrection(&angle, nullptr), S_OK);
    return angle.vt == VT_R8 ? angle.dblVal * 180 / std::numbers::pi : 0;
  }
  // The clicks are queued first, because Alt+Y opens the menu and waits there for a choice.
  void Open() {
    driver.Next([&] {
      driver.ClickMenuItem(u"Survey Editor");
      driver.ClickMenuItem(u"Direction Angle Correction");
    });
    driver.Key('Y', {ui::VK_MENU});
  }
};

TEST_F(CorrectionTest, TwoDirectionsCorrectTheSurvey) {
  const Ref<ISurvey> bridges = NewSurvey(u"Bridges");
  Ref<IHostLayer> layer;
  ASSERT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
  layer.As<ISurveyLayer>()->put_ShowAllSurveys(VARIANT_TRUE);
  Use([&] {
    Open();
    driver.Type(u"9");  // by a slip
    Tab(3);
    driver.Key('Z', {ui::VK_CONTROL});
    driver.Type(u"90");
    Tab(3);
    driver.Key('A', {ui::VK_MENU});  // grey: one direction is missing
    EXPECT_EQ(Correction(), 0);
    driver.Type(u"45");
    driver.Key('A', {ui::VK_MENU});
    // The correction is the first direction less the second: 90 - 45 = 45.
    EXPECT_NEAR(Correction(), 45, 1e-9);
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(Correction(), 0);
    Open();
    const auto project = [&] { return driver.Text(IDC_PROJECT); };
    const auto surveys = common::RunningSurveyEditor().As<ISurveyEditor>();
    EXPECT_EQ(project(), u"Demo - Roads");
    EXPECT_EQ(surveys->putref_TargetSurvey(bridges), S_OK);
    EXPECT_EQ(project(), u"Demo - Bridges");
    EXPECT_EQ(surveys->putref_TargetSurvey(survey), S_OK);
    Drag(1000, 1000, 1000, 1040);
    // Without the pause the next press could count as the second half of a double click.
    driver.Advance(1000);  // no double click
    Press(driver, editor, u"&Pan");
    Open();
    Drag(1000, 1000, 1040, 1000);
    driver.Click(ui::GetDlgItem(driver.Find(u"Direction Angle Correction Tool"), IDC_APPLY));
    // The line northwards was drawn before Pan was chosen and still counts as the first direction
    // after the tool is opened again. With the second one eastwards this makes 0 - 90.
    EXPECT_NEAR(Correction(), -90, 1);
    const int objects = ui::CountObjects();
    Open();
    driver.Key(ui::VK_ESCAPE);
    // Opening and closing the dialog must give back every window object it made, else they would
    // pile up during a long session.
    EXPECT_EQ(ui::CountObjects(), objects) << "it opens again and again";
  });
}

// A click beside all lines gives no direction, nor does the slip of a hand while it clicks.
TEST_F(CorrectionTest, ASlipIsNoDirection) {
  Use([&] {
    Open();
    const ui::Point at = At(editor, 1020, 1000);  // beside the dialog
    driver.Press(editor.mapWindow(), at);
    driver.MoveTo(editor.mapWindow(), {at.x + 2, at.y});
    driver.Release();
    Drag(1000, 1040, 1020, 1040);
    Drag(1000, 1000, 1000, 1040);
    driver.Click(ui::GetDlgItem(driver.Find(u"Direction Angle Correction Tool"), IDC_APPLY));
    // The first real line leads east and the second north, which makes 90 - 0. This holds only if
    // the slip before them has not been taken for the first direction.
    EXPECT_NEAR(Correction(), 90, 1);
  });
}

// It took back the last stored step, or the other direction.
TEST_F(CorrectionTest, AnUndoOnTheMapTakesBackTheDirectionThatWasDrawnLast) {
  Use([&] {
    Open();
    Drag(1000, 1000, 1000, 1040);
    Drag(1000, 1020, 1040, 1020);  // by a slip
    driver.Key('Z', {ui::VK_CONTROL});
    // The line eastwards is gone, and the one southwards takes its place as the second direction:
    // 0 - 180 = -180. The first line must have survived the Undo.
    Drag(1000, 1040, 1000, 1000);
    driver.Click(ui::GetDlgItem(driver.Find(u"Direction Angle Correction Tool"), IDC_APPLY));
    EXPECT_NEAR(Correction(), -180, 1);
  });
}

// It took the other direction, and the line went on.
TEST_F(CorrectionTest, EscapeEndsTheLineThatIsBeingDrawn) {
  Use([&] {
    Open();
    Drag(1000, 1000, 1000, 1040);
    driver.Press(editor.mapWindow(), At(editor, 1000, 1020));
    driver.MoveTo(editor.mapWindow(), At(editor, 1040, 1020));
    driver.Key(ui::VK_ESCAPE);
    // The button is released after Escape, and this must not finish the line that was given up.
    // The second direction is still free for the line southwards.
    driver.Release();
    Drag(1000, 1040, 1000, 1000);
    driver.Click(ui::GetDlgItem(driver.Find(u"Direction Angle Correction Tool"), IDC_APPLY));
    EXPECT_NEAR(Correction(), -180, 1);
  });
}

TEST_F(CorrectionTest, OutdatesWhatIsShown) {
  Ref<IHostExtension> naming;
  const auto surveys = common::RunningSurveyEditor().As<ISurveyEditor>();
  EXPECT_EQ(surveys.As<ISurveyEditorExtensionManager>()->FindExtension(
                host::testing::Identifier(CLSID_MarkcraftSurveyEditorExtension), naming.Out()),
            S_OK);
  EXPECT_EQ(naming.As<IMarkcraftSurveyEditorExtension>()->put_AutoComplete(VARIANT_FALSE), S_OK);
  Use([&] {
    // The active form is asked for anew each time, so the state is that of whatever form is open
    // at that moment.
    const auto state = [&] {
      Ref<ISurveyEditorTool> form;
      voskSurveyObjectDataState state{};
      surveys->get_ActiveTool(form.Out());
      EXPECT_EQ(form.As<IActiveObjectDataState>()->get_DataState(&state), S_OK);
      return state;
    };
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    driver.Type(u"A");
    Tab();
    driver.Type(u"45");
    Tab(3);
    driver.Type(u"20");
    Tab(3);
    EXPECT_EQ(state(), voskSurveyObjectDataValid);
    // The focus goes back to the main window before the menu is opened with its key.
    ui::SetFocus(editor.hwnd());
    Open();
    driver.Type(u"90");
    Tab(3);
    driver.Type(u"45");
    driver.Key('A', {ui::VK_MENU});
    EXPECT_EQ(state(), voskSurveyObjectDataOutOfDate);
    driver.Key('Z', {ui::VK_CONTROL});
    // Undoing the correction must also restore the state, since the stored result fits the survey
    // again.
    EXPECT_EQ(state(), voskSurveyObjectDataValid);
  });
}

struct SharedCorrectionTest : CorrectionTest {
  SharedCorrectionTest() : CorrectionTest(fieldpages::testing::NewServerWorkspace()) {}
};

TEST_F(SharedCorrectionTest, CountsAtOnceWithAllEdits) {
  VARIANT_BOOL edits = VARIANT_TRUE;
  Use([&] {
    Open();
    driver.Type(u"90");
    Tab(3);
    driver.Type(u"45");
    // The first answer is No and must leave the survey uncorrected, which the check at the start
    // of the second pass shows. Yes then applies the correction.
    for (const int answer : {ui::IDNO, ui::IDYES}) {
      EXPECT_EQ(Correction(), 0);
      driver.Next([&] {
        driver.Picture("shared_correction");
        driver.Click(answer);
      });
      driver.Key('A', {ui::VK_MENU});
    }
    // A correction that is shared with others is saved at once together with all edits. Therefore
    // Undo can't take it back, and the session has no unsaved edits afterwards.
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_NEAR(Correction(), 45, 1e-9);
  });
  EXPECT_EQ(editor.application().editor().HasEdits(&edits), S_OK);
  EXPECT_FALSE(edits);
}

}  // namespace
}  // namespace linecraft
