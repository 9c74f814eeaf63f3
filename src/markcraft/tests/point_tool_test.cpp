// Points are made, named and moved by typing and by clicks on the map, in the running survey editor.

#include "common/controls/grid_columns.h"
#include "common/controls/testing/grid_text.h"
#include "common/tool_forms/testing/tool_test.h"
#include "fieldpages/testing/survey_database.h"
#include "fieldstore/internal.h"
#include "fieldstore/testing/other_process.h"
#include "geodb/testing/busy_database.h"
#include "idl/fieldstore_private.h"
#include "idl/gridworks.h"
#include "idl/markcraft.h"
#include "markcraft/point_tool/coordinate_table.h"
#include "markcraft/point_tool/point_form.h"
#include "markcraft/resource_ids.h"
#include "markcraft/testing/edited_points.h"
#include "os/locale.h"
#include "os/numbers.h"
#include "ui/controls/list_view.h"
#include "ui/dialogs/hosted_control.h"

namespace markcraft {
namespace {

using namespace package_testing;

TEST(PointForm, DecidesWhatLeavingAFieldDoes) {
  // Each number of a position may be missing. Easting and northing make it whole without a height,
  // and a height alone is enough to create a point.
  const Position none, half{.easting = 1}, whole{1, 2, {}}, height{{}, {}, 3};
  // Next() says what to do when a field is left, State() what the editor shows about the point.
  // The two are independent: in "told, moved" the message about the name has been given, so the
  // new position is stored, while the point stays incorrect because its name is still taken.
  const struct {
    const char* what;
    PointForm form;
    Step step;
    voskSurveyObjectDataState state;
  } cases[] = {
      {"nothing typed", {.position = whole}, Step::kWait, voskSurveyObjectDataValid},
      {"new, half a position",
       {.isNew = true, .positionTyped = true, .position = half},
       Step::kWait,
       voskSurveyObjectDataIncomplete},
      {"new, only named", {.isNew = true, .nameTyped = true}, Step::kWait, voskSurveyObjectDataIncomplete},
      {"new, all", {.isNew = true, .positionTyped = true, .position = whole}, Step::kCreate, {}},
      {"new, a height", {.isNew = true, .positionTyped = true, .position = height}, Step::kCreate, {}},
      {"new, tried again", {.isNew = true, .position = whole}, Step::kCreate, {}},
      {"the next one's", {.positionTyped = true, .overwrites = true, .position = whole}, Step::kKeep, {}},
      {"new, taken name",
       {.isNew = true, .nameUsable = false, .positionTyped = true, .position = whole},
       Step::kRefuseName,
       voskSurveyObjectDataIncorrect},
      {"new, taken name alone",
       {.isNew = true, .nameTyped = true, .nameUsable = false},
       Step::kRefuseName,
       voskSurveyObjectDataIncorrect},
      {"told, half a position",
       {.isNew = true,
        .nameTyped = true,
        .nameUsable = false,
        .nameTold = true,
        .positionTyped = true,
        .position = half},
       Step::kWait,
       voskSurveyObjectDataIncorrect},
      {"told, moved",
       {.hasCoordinate = true,
        .nameTyped = true,
        .nameUsable = false,
        .nameTold = true,
        .positionTyped = true,
        .position = whole},
       Step::kStore,
       voskSurveyObjectDataIncorrect},
      {"moved, another point has its name, too",
       {.hasCoordinate = true, .nameUsable = false, .positionTyped = true, .position = whole},
       Step::kStore,
       voskSurveyObjectDataIncorrect},
      {"easting cleared",
       {.hasCoordinate = true, .positionTyped = true, .position = half},
       Step::kWait,
       voskSurveyObjectDataIncomplete},
      {"renamed meanwhile",
       {.hasCoordinate = true, .nameTyped = true, .positionTyped = true, .position = half},
       Step::kStore,
       voskSurveyObjectDataIncomplete},
      {"renamed without coordinates", {.nameTyped = true}, Step::kStore, voskSurveyObjectDataIncomplete},
      {"moved", {.hasCoordinate = true, .positionTyped = true, .position = whole}, Step::kStore, {}},
  };
  // Both functions are asked about the same form, so a case fails separately for the step and for
  // the state.
  for (const auto& given : cases) {
    EXPECT_EQ(given.form.Next(), given.step) << given.what;
    EXPECT_EQ(given.form.State(false), given.state) << given.what;
  }
}

struct PointsWithFields : PackageDataset {
  // The fields are added while this base is built, so they exist before the derived fixture looks
  // up its tool and opens a form.
  PointsWithFields() { AddCustomFields(); }
  // A date, a code list and a number within limits, as people add them.
  void AddCustomFields() {
    const Ref<IHostDomainKind> codes = New<IHostDomainKind>(CLSID_HostCodedValueDomain);
    int32_t id = 0;
    codes->put_Name(String(u"Surface").get());
    codes->put_FieldType(hostFieldString);
    codes.As<IHostDomain>()->AddCode(Variant(u"A1"), String(u"Asphalt").get());
    codes.As<IHostDomain>()->AddCode(Variant(u"G2"), String(u"Gravel").get());
    EXPECT_EQ(workspace.As<IHostWorkspaceDomains>()->AddDomain(codes, &id), S_OK);
    const Ref<IHostField> surface = NewField(u"Surface", hostFieldString, true, 10);
    surface.As<IHostFieldEdit>()->putref_Domain(codes);
    const Ref<IHostDomainKind> range = New<IHostDomainKind>(CLSID_HostRangeDomain);
    range->put_Name(String(u"Depth").get());
    range->put_FieldType(hostFieldDouble);
    range.As<IHostRangeDomain>()->put_MinValue(Variant(0.0));
    // Later tests rely on these limits: 1.5 is taken and 7 is refused.
    range.As<IHostRangeDomain>()->put_MaxValue(Variant(6.5));
    EXPECT_EQ(workspace.As<IHostWorkspaceDomains>()->AddDomain(range, &id), S_OK);
    const Ref<IHostField> depth = NewField(u"Depth", hostFieldDouble);
    depth.As<IHostFieldEdit>()->putref_Domain(range);
    // The order matters: the fields become rows 0, 1 and 2 of the form's grid, and Custom() finds
    // them by counting on from "Checked".
    for (const auto& field : {NewField(u"Checked", hostFieldDate), surface, depth})
      EXPECT_EQ(Class<ISchema>(u"Point")->AddField(field, nullptr), S_OK);
  }
};

struct PointToolTest : editor_testing::ToolTest<PointsWithFields> {
  PointToolTest() {
    int32_t count = 0;
    EXPECT_EQ(editor->get_ToolCount(&count), S_OK);
    // The loop ends as soon as the map tool is set, so that "tool" still holds the one that was
    // found.
    for (int32_t i = 0; i < count && !map; ++i) {
      EXPECT_EQ(editor->get_Tool(i, tool.Out()), S_OK);
      String name;
      if (SUCCEEDED(tool->get_ObjectName(name.Out())) && name.view() == u"XY-Point")
        map = tool.As<IMapTool>();
    }
    EXPECT_TRUE(map);
  }
  // The row is counted as in the grid: 0 is the date, 1 the code, 2 the depth. Null and what can't
  // be made into text both give an empty text.
  std::u16string Custom(int32_t row) {
    Variant value;
    int32_t first = -1;
    Class<ISchema>(u"Point")->FindField(String(u"Checked").get(), &first);
    Active().As<ISurveyObject>()->get_Value(first + row, value.Out());
    return value.IsNull() || FAILED(value.ChangeType(VT_BSTR)) ? u"" : std::u16string(value.Text());
  }
  // Opens a point that isn't in the database yet. It gets there when enough has been typed.
  void NewInForm() {
    Ref<ISurveyObject> object;
    ASSERT_EQ(tool->CreateNewObject(object.Out()), S_OK);
    Open(object);
  }
  // An empty text types nothing, so its Tab passes the field and leaves what it has.
  void Fill(std::initializer_list<const char16_t*> texts) {
    for (const char16_t* text : texts) {
      driver.Type(text);
      Tab();
    }
  }
  // Presses Tab at least once, so it goes all the way round if the focus is in that field already.
  // It stops when the focus is lost, which would otherwise make it endless.
  void TabRoundTo(int field) {
    do Tab();
    while (ui::GetFocus() && !ui::IsChild(Box(field), ui::GetFocus()));
  }
  void ShowPoints(voskSurveyResultSetViewMode mode) {
    const auto definition = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
    ASSERT_EQ(definition->AddDef(nullptr, Class<ISurveyClass>(u"Point"), nullptr, nullptr, VARIANT_FALSE),
              S_OK);
    ASSERT_EQ(editor->NewResultSet(nullptr, definition, mode, nullptr), S_OK);
    ASSERT_EQ(explorer->Open(), S_OK);
    driver.Idle();
  }
  // The place goes through the document; the mouse event itself says 0, 0 whatever is clicked.
  // Idle() lets the form finish what the click has set off.
  void Click(double x, double y) {
    application->document().SetLocation(x, y);
    EXPECT_EQ(map->OnMouseDown(1, 0, 0, 0), S_OK);
    driver.Idle();
  }
  // Null when nothing is open in the editor.
  Ref<IKVPoint> Active() {
    Ref<ISurveyObject> object;
    editor->get_ActiveObject(object.Out());
    return object.As<IKVPoint>();
  }
  // Name, easting, northing and height as the point itself has them, with six decimals and "nan"
  // for what is missing, so one comparison covers the whole point. These are stored values, not
  // the rounded ones in the form.
  std::string Place() {
    const Ref<IKVPoint> point = Active();
    if (!point) return "none";
    String name;
    point->get_Name(name.Out());
    const auto x = Number(point, &IKVPoint::get_Easting), y = Number(point, &IKVPoint::get_Northing),
               z = Number(point, &IKVPoint::get_Height);
    return os::ToUtf8(name.view()) + " " + std::to_string(x) + " " + std::to_string(y) + " " +
           std::to_string(z);
  }

  Ref<IMapTool> map;
};

TEST_F(PointToolTest, APointIsTypedInAndTakenBack) {
  NewInForm();
  driver.Picture("new_point");
  Type(IDC_EASTING, u"500");
  Tab();
  driver.Type(u"250.5");
  // An easting alone makes no point. It is created when the northing is left, too.
  EXPECT_EQ(Count(u"Point"), 0);
  Tab();
  driver.Picture("point_created");
  EXPECT_EQ(Steps(), u"Create Point|");
  EXPECT_EQ(Count(u"Coordinate"), 1);
  EXPECT_EQ(Place(), "SP1 500.000000 250.500000 nan");
  driver.Type(u"12.345");
  Tab();
  // The height comes after the creation, so it is a step of its own and is undone by itself.
  EXPECT_EQ(Steps(), u"Store Elevation value|");
  EXPECT_EQ(Place(), "SP1 500.000000 250.500000 12.345000");
  EXPECT_EQ(Shown(IDC_EASTING), u"500.000");
  Undo();
  EXPECT_EQ(Place(), "SP1 500.000000 250.500000 nan");
  EXPECT_EQ(Shown(IDC_ELEVATION), u"");
  Undo();
  // Point and coordinate were created in one step, and one undo must take both.
  EXPECT_EQ(Count(u"Point") + Count(u"Coordinate"), 0);
  EXPECT_EQ(Place(), "none");
  driver.Picture("creation_undone");
  Redo();
  EXPECT_EQ(Count(u"Point"), 1);
}

TEST_F(PointToolTest, FeetAreTypedInAProjectInFeet) {
  const Ref<ISurvey> plat = NewSurvey(u"Plat", ProjectedReference(2227));
  NewInForm();
  Type(IDC_EASTING, u"500");
  Tab();
  // The target changes between easting and northing. The form must keep the units it began with,
  // or the two numbers would belong to different systems.
  ASSERT_EQ(editor->putref_TargetSurvey(plat), S_OK);
  Fill({u"250"});
  EXPECT_EQ(Place(), "SP1 500.000000 250.000000 nan") << "it was begun in a project in metres";
  NewInForm();
  Type(IDC_EASTING, u"6000000");
  Tab();
  Fill({u"2000000", u"12.345"});
  // A point begun after the change is read in feet, so the numbers are stored just as they were
  // typed.
  EXPECT_EQ(Place(), "SP2 6000000.000000 2000000.000000 12.345000");
}

// Easting, then elsewhere, a click that isn't taken, then the northing.
TEST_F(PointToolTest, AHalfPositionWaitsForTheRest) {
  NewInForm();
  Type(IDC_EASTING, u"500");
  // Leaves the easting by a click and passes over the northing, so half a position is waiting.
  driver.Click(Box(IDC_ELEVATION), {30, 8});
  // The focus is in the elevation, where no position is asked for. If the click were taken, the
  // easting would be 7.
  Click(7, 8);
  Type(IDC_NORTHING, u"250");
  Tab();
  EXPECT_EQ(Place(), "SP1 500.000000 250.000000 nan");
  EXPECT_EQ(Count(u"Coordinate"), 1);
}

// As sights leave their targets.
TEST_F(PointToolTest, APointGetsItsFirstPlaceLater) {
  const Ref<IKVPoint> point = PackageDataset::NewPoint(u"7");
  Open(point.As<ISurveyObject>());
  // With the focus in the easting a position is asked for, so the next click on the map is taken.
  driver.Click(Box(IDC_EASTING), {30, 8});
  Click(400, 50);
  EXPECT_EQ(Steps(), u"Digitize Coordinates|");
  // Takes back the clicked coordinate, so that the point has no place again and gets one by
  // typing.
  Undo();
  Type(IDC_EASTING, u"500");
  Tab();
  driver.Type(u"250");
  Tab();
  driver.Type(u"12");
  Tab();
  EXPECT_EQ(Place(), "7 500.000000 250.000000 12.000000");
  // A coordinate left over from the undone click would make two here.
  EXPECT_EQ(Count(u"Coordinate"), 1);
}

// The point had been created with the easting from before the slip.
TEST_F(PointToolTest, ASlipInANewPointWaitsForItsNumber) {
  NewInForm();
  Type(IDC_EASTING, u"500");
  Tab();
  // Typed over the 500 before the northing is known, so the form has a good old number and a bad
  // new text for one field.
  Type(IDC_EASTING, u"51x");
  Tab();
  driver.Type(u"600");
  // Enter asks twice for the point to be stored. It must wait: 51x is no number, and with the 500
  // the point would lie where nobody meant it to.
  for (int i = 0; i < 2; ++i) driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Count(u"Point"), 0);
  Type(IDC_EASTING, u"510");
  Tab();
  EXPECT_EQ(Place(), "SP1 510.000000 600.000000 nan");
  EXPECT_EQ(Count(u"Coordinate"), 1);
}

TEST_F(PointToolTest, SlipsAndLookingAroundStoreNothing) {
  // The form shows 500.000 for this easting. If the shown text were stored, the point would move
  // by a tenth of a millimetre.
  const Ref<IKVPoint> point = NewPoint(u"7", 500.0001, 600);
  Open(point.As<ISurveyObject>());
  int32_t before = 0, after = 0;
  // Compared at the end, because a store that changes no value would show neither in the position
  // nor in the text.
  point.As<ISurveyObject>()->get_LatestModified(&before);
  Type(IDC_EASTING, u"12x");
  Tab();
  driver.Picture("slip");
  for (int i = 0; i < 8; ++i) Tab();
  // The same number as before, typed anew, is no change and must not make a step.
  Type(IDC_NORTHING, u"600.000");
  Tab();
  Click(7, 8);  // on the map, where nothing is needed any more
  EXPECT_EQ(Steps(), u"|");
  EXPECT_EQ(Shown(IDC_EASTING), u"12x");
  driver.Click(Box(IDC_EASTING), {30, 8});
  driver.Key(ui::VK_ESCAPE);
  // Escape brings back the stored value in place of the slip.
  EXPECT_EQ(Shown(IDC_EASTING), u"500.000");
  EXPECT_EQ(Place(), "7 500.000100 600.000000 nan");
  Active().As<ISurveyObject>()->get_LatestModified(&after);
  EXPECT_EQ(after, before);

  driver.Click(Box(IDC_EASTING), {30, 8});
  driver.Key('A', {ui::VK_CONTROL});
  // An emptied easting is not stored as a missing one. The point keeps its position until both
  // numbers are there again.
  driver.Key(ui::VK_DELETE);  // the rest still stands
  Tab();
  EXPECT_EQ(Steps(), u"|");
  driver.Type(u"700");
  Tab();
  EXPECT_EQ(Steps(), u"|") << "there is no easting";
  Type(IDC_EASTING, u"800");
  Tab();
  // The northing from before was waiting for this easting, and both go into the point together.
  EXPECT_EQ(Place(), "7 800.000000 700.000000 nan");
}

TEST_F(PointToolTest, EnterAndEscapeLeaveTheFieldMarked) {
  Open(NewPoint(u"7", 500, 600).As<ISurveyObject>());
  Type(IDC_EASTING, u"510");
  driver.Key(ui::VK_RETURN);
  // Enter has stored 510 and marked it, so this replaces the text and doesn't add to it. Escape
  // then leads back to 510, the value stored last, and marks it again for the 530.
  driver.Type(u"520");
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(Shown(IDC_EASTING), u"510.000");
  driver.Type(u"530");
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Place(), "7 530.000000 600.000000 nan");
  driver.Key('N', {ui::VK_MENU});
  // The second name must replace the first and nothing else; if the prefix were marked with it, it
  // would be typed over, too.
  for (const char16_t* name : {u"8", u"9"}) {
    driver.Type(name);
    driver.Key(ui::VK_RETURN);
  }
  EXPECT_EQ(Place(), "9 530.000000 600.000000 nan") << "the project's prefix isn't part of it";
}

TEST_F(PointToolTest, AnotherUnitChangesNothingButTheNumbers) {
  Open(NewPoint(u"7", 500.0001, 600).As<ISurveyObject>());
  for (const ui::UINT key : {ui::VK_DOWN, ui::VK_UP}) {
    ChooseUnit(voskSurveyUOMPCSCoordinate, key);
    // 500.0001 m are 1640.4203 feet, shown as 1640.420. Read back, that text would be 500.00002 m,
    // so passing through the fields must not store it.
    EXPECT_EQ(Shown(IDC_EASTING), key == ui::VK_DOWN ? u"1640.420" : u"500.000");
    for (int i = 0; i < 6; ++i) Tab();
  }
  EXPECT_EQ(Steps(), u"|");
  EXPECT_EQ(Place(), "7 500.000100 600.000000 nan");
}

TEST_F(PointToolTest, ARefusedPointCanBeCorrected) {
  for (int i = 0; i < 11; ++i) NewInForm();  // as many as the editor goes back to, and one more
  Type(IDC_EASTING, u"500");
  Type(IDC_NORTHING, u"999999999999");  // outside the dataset
  // Queued before the Tab that makes the form store the point.
  driver.Next([&] {
    driver.Picture("refused");
    driver.Click(ui::IDOK);
  });
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // A refused creation must leave nothing behind, neither a point without a coordinate nor a
  // coordinate without its point.
  EXPECT_EQ(Count(u"Point") + Count(u"Coordinate"), 0);
  EXPECT_EQ(Steps(), u"|");
  // The focus is back in the northing with its text marked, so the correction can be typed at
  // once.
  driver.Type(u"600");  // where he was
  Tab();
  EXPECT_EQ(Place(), "SP1 500.000000 600.000000 nan");
  EXPECT_EQ(Count(u"Coordinate"), 1);
}

// Told when its field is left, which gets the focus back with what was typed.
TEST_F(PointToolTest, ATakenNameLeadsBackToItsField) {
  // Queues the answer to one message, so it has to be called just before the key that brings the
  // message up.
  const auto refused = [&] {
    driver.Next([&] {
      EXPECT_NE(driver.Text().find(u"already exists"), std::u16string::npos);
      driver.Click(ui::IDOK);
    });
  };
  NewPoint(u"K7", 1, 2);
  NewInForm();
  // Differs from K7 in case alone, which counts as the same name.
  driver.Type(u"k7");  // in the place of the proposed name
  refused();
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Shown(IDC_NAME), u"P1 k7") << "with the project's prefix";
  driver.Picture("taken_name");
  Type(IDC_EASTING, u"500");  // it waits for the whole point
  Tab();
  driver.Type(u"600");
  // Leaving the easting brought no second message, because half a position can't be stored anyway.
  // Now the point could be created, so the name stands in the way and is told again.
  refused();
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // Replaces the refused name, as the focus has gone back there. Its blanks are dropped, and with
  // a good name the waiting position is stored, too.
  driver.Type(u" 8 ");
  Tab();
  EXPECT_EQ(Place(), "8 500.000000 600.000000 nan");

  driver.Key('N', {ui::VK_MENU});
  driver.Type(u"k7 ");
  refused();
  driver.Key(ui::VK_RETURN);
  Type(IDC_EASTING, u"501");
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // The point exists already, so its new easting is stored although the refused name is still
  // waiting in the form.
  EXPECT_EQ(Place(), "8 501.000000 600.000000 nan");
  EXPECT_EQ(Shown(IDC_NAME), u"P1 k7 ");
  driver.Key('N', {ui::VK_MENU});
  // Gives up the refused name; the field shows the one the point really has.
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(Shown(IDC_NAME), u"P1 8");
}

TEST_F(PointToolTest, EscapeTakesBackARefusedName) {
  NewPoint(u"K7", 1, 2);
  NewInForm();
  driver.Type(u"K7");
  driver.Answer(ui::IDOK);
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  driver.Key(ui::VK_ESCAPE);
  // For a point that isn't stored yet, the name to return to is the proposed one.
  EXPECT_EQ(Shown(IDC_NAME), u"P1 SP1");
  // No typed text may be left over, else leaving the form would lead to a question about a name
  // that was given up.
  EXPECT_EQ(ui::FindTyped(ui::GetParent(Box(IDC_NAME))), 0u) << "nobody is asked about it";
}

// The prefix is the project's, and can't be changed here.
TEST_F(PointToolTest, AClickOnThePrefixLeadsToTheName) {
  Open(NewPoint(u"7", 500, 600).As<ISurveyObject>());
  driver.Picture("prefix");
  for (int i = 1; i <= 2; ++i) {  // as the focus comes, and when it is there
    // The x of 20 lies on the prefix. The click has to end up in the name with all of it marked,
    // since the next text is expected to replace the name and leave "P1 " in front.
    driver.Click(Box(IDC_NAME), {20, 8});
    driver.Type(u"B" + os::Digits(i));
    EXPECT_EQ(Shown(IDC_NAME), u"P1 B" + os::Digits(i));
  }
  Tab();
  EXPECT_EQ(Place(), "B2 500.000000 600.000000 nan");
}

TEST_F(PointToolTest, ShiftTabLeavesTheNameAtOnce) {
  NewInForm();
  // The field consists of the prefix and a box for the name. Going backwards from the box must not
  // stop at the prefix on the way out.
  driver.Key(ui::VK_TAB, {ui::VK_SHIFT});
  EXPECT_FALSE(ui::IsChild(Box(IDC_NAME), ui::GetFocus())) << "keys would go nowhere on the prefix";
}

// A file may have brought both.
TEST_F(PointToolTest, ANameStaysBesideOneThatDiffersInCase) {
  const auto points = Class<ISurveyClassInternal>(u"Point");
  // Names are compared without regard to case, so the second point could not be stored with the
  // check on. It is on again before the form stores anything.
  points->SetSkipKeyCheck(VARIANT_TRUE);
  NewPoint(u"a1", 500, 600);
  Open(NewPoint(u"A1", 700, 800).As<ISurveyObject>());
  points->SetSkipKeyCheck(VARIANT_FALSE);
  Type(IDC_ELEVATION, u"12");
  Tab();
  // Storing a height doesn't touch the name, so the old clash must not be held against it.
  EXPECT_EQ(Place(), "A1 700.000000 800.000000 12.000000");
}

TEST_F(PointToolTest, WhatIsRefusedIsExplained) {
  NewInForm();
  // Longer than the 32 characters the field takes. Nothing is said when the name is left; the
  // refusal comes when the point is to be created.
  driver.Type(std::u16string(40, u'x'));
  Type(IDC_EASTING, u"500");
  Tab();
  driver.Type(u"600");
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"The text is too long: 'Name' takes 32 characters.");
    driver.Click(ui::IDOK);
  });
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  driver.Key('N', {ui::VK_MENU});
  driver.Type(u"8");
  Tab();
  // The position had waited in the form, so a shorter name is all it takes to create the point.
  EXPECT_EQ(Place(), "8 500.000000 600.000000 nan");
}

// From the toolbar, which doesn't take the focus.
TEST_F(PointToolTest, UndoTakesBackOnlyWhatIsBeingTyped) {
  Open(NewPoint(u"7", 500, 600).As<ISurveyObject>());
  Type(IDC_EASTING, u"510");
  Tab();
  driver.Type(u"61");
  Undo();
  // The 61 was still being typed, so it is what the undo takes back. The stored easting stays
  // until the last lines of the test.
  EXPECT_EQ(Shown(IDC_NORTHING), u"600.000");
  driver.Key('N', {ui::VK_MENU});
  driver.Type(u"8");
  Undo();
  EXPECT_EQ(Shown(IDC_NAME), u"P1 7");
  Type(IDC_NORTHING, u"61x");
  Tab();
  Undo();
  // A slip that was left behind waits just like a text being typed, and goes first as well.
  EXPECT_EQ(Shown(IDC_NORTHING), u"600.000");
  driver.Key('N', {ui::VK_MENU});
  driver.Key(ui::VK_DELETE);
  driver.Answer(ui::IDOK);  // there is no name
  Tab();
  // To the quality page and back: a refused text has to outlast the change.
  for (const ui::UINT page : {'Q', 'G'}) driver.Key(page, {ui::VK_MENU});
  EXPECT_EQ(Shown(IDC_NAME), u"P1 ") << "it waits while another page is looked at";
  Undo();
  EXPECT_EQ(Shown(IDC_NAME), u"P1 7");
  driver.Key('Q', {ui::VK_MENU});
  Type(IDC_DEVIATION, u"0.05");
  Undo();
  EXPECT_EQ(Shown(IDC_DEVIATION), u"");
  driver.Click(Box(IDC_ADVANCED));
  Type(IDC_M0, u"0.05x");
  driver.Key('G', {ui::VK_MENU});
  // Unlike the name, a slip in an accuracy keeps its page open, and the focus stays with it.
  EXPECT_TRUE(ui::IsWindowVisible(Box(IDC_M0))) << "it would be forgotten";
  EXPECT_TRUE(ui::IsChild(Box(IDC_M0), ui::GetFocus()) || ui::GetFocus() == Box(IDC_M0));
  Undo();
  EXPECT_EQ(Shown(IDC_M0), u"");
  // After all the undos above, the one stored step is still there. This shows that none of them
  // reached the database.
  EXPECT_EQ(Steps(), u"Store Easting value|");
  Undo();
  EXPECT_EQ(Place(), "7 500.000000 600.000000 nan");
}

// What was typed for a new point or refused waits in the form, and goes before any step that is stored.
TEST_F(PointToolTest, UndoTakesBackWhatWaitsBeforeAnyStep) {
  NewInForm();
  for (const char16_t* text : {u"B1", u"100", u"50"}) {
    driver.Type(text);
    Tab();
  }
  // B1 exists now, and the database refuses this number. It waits in the form although the step
  // before it is stored.
  Type(IDC_EASTING, u"999999999999");  // outside the dataset
  driver.Answer(ui::IDOK);
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  Undo();
  EXPECT_EQ(Shown(IDC_EASTING), u"100.000");
  NewInForm();
  for (const char16_t* text : {u"B2", u"200"}) {
    driver.Type(text);
    Tab();
  }
  driver.Key('Q', {ui::VK_MENU});
  // Two texts are waiting, the name and the easting. The one typed last goes first, and the form
  // turns back to the page where it stands.
  Undo();
  EXPECT_EQ(Place(), "B2 nan nan nan");
  EXPECT_TRUE(ui::IsChild(Box(IDC_EASTING), ui::GetFocus()))
      << "people see what is taken back, and go on there";
  Undo();
  // The second undo takes the typed name, which leaves the proposed one. B1 is still stored and
  // goes with the third.
  EXPECT_EQ(Place(), "SP1 nan nan nan");
  EXPECT_EQ(Steps(), u"Create Point|");
  Undo();
  EXPECT_EQ(Count(u"Point"), 0);
}

// Toolbar buttons and menus don't take the focus.
TEST_F(PointToolTest, WhatWasTypedIsStoredBeforeTheNextObject) {
  NewPoint(u"7", 500, 600);
  NewPoint(u"8", 700, 800);
  ShowPoints(voskSurveyRSViewDetail);
  Type(IDC_EASTING, u"501");
  // The easting was neither left nor confirmed. Going to the other point has to store it, or it
  // would be lost without a word.
  ASSERT_EQ(editor->ActivateObject(1), S_OK);
  driver.Idle();
  EXPECT_EQ(Steps(), u"Store Easting value|");
  EXPECT_EQ(Shown(IDC_EASTING), u"700.000");
  Type(IDC_EASTING, u"702");
  // Ends the editing and saves. The text that is still in the field belongs to what is saved.
  ASSERT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  driver.Idle();
  EXPECT_EQ(Place(), "8 702.000000 800.000000 nan") << "saving stores it, too";
  Type(IDC_EASTING, u"703");
  EXPECT_EQ(Shown(IDC_EASTING), u"702.000") << "nothing can be typed now";
}

TEST_F(PointToolTest, OnePointFollowsTheOther) {
  Ref<IHostExtension> extension;
  ASSERT_EQ(editor.As<ISurveyEditorExtensionManager>()->FindExtension(
                host::testing::Identifier(CLSID_MarkcraftSurveyEditorExtension), extension.Out()),
            S_OK);
  ASSERT_TRUE(extension);
  EXPECT_EQ(extension.As<IMarkcraftSurveyEditorExtension>()->put_AutoComplete(VARIANT_TRUE), S_OK);
  NewInForm();
  // With this setting a new point starts in the easting and keeps its proposed name, so the 100 is
  // a number here and not a name.
  driver.Type(u"100");
  Tab();
  driver.Type(u"50");
  Tab();
  // Each click completes a point and opens the next, which is why two clicks make two points
  // without another call.
  for (const double x : {200.0, 300.0}) Click(x, 50);
  EXPECT_EQ(Count(u"Point"), 3);
  EXPECT_EQ(Place(), "SP4 nan nan nan") << "the next one";
  EXPECT_EQ(extension.As<IMarkcraftSurveyEditorExtension>()->put_AutoComplete(VARIANT_FALSE), S_OK);
  NewInForm();
  Click(400, 50);
  // With the setting off the focus is in the name, where a click on the map isn't taken.
  EXPECT_EQ(Count(u"Point"), 3) << "the name has the word";
  driver.Click(Box(IDC_NORTHING), {30, 8});
  Click(400, 50);
  EXPECT_EQ(Place(), "SP4 400.000000 50.000000 nan") << "nobody has got the name yet";
  // After the click the focus stands in the elevation, so the height can follow without the mouse.
  driver.Type(u"3");
  Tab();
  EXPECT_EQ(Place(), "SP4 400.000000 50.000000 3.000000");
}

// In rhythm, without a look at the screen.
TEST_F(PointToolTest, TheNextPointDoesNotOverwriteTheLast) {
  const auto type = [&](std::initializer_list<const char16_t*> texts) {
    for (const char16_t* text : texts) {
      driver.Type(text);
      Tab();
    }
  };
  // Types a whole point and goes on with Tab through the custom fields until the name has the
  // focus again. From there a person who doesn't look up begins the next point over the last one.
  const auto typePoint = [&](const char16_t* name) {
    NewInForm();
    type({name, u"100", u"50", u"7"});
    while (ui::GetFocus() && !ui::IsChild(Box(IDC_NAME), ui::GetFocus())) Tab();  // custom fields
  };
  typePoint(u"B1");
  // The first round types a name over B1, the second an easting over its 100. Each must bring a
  // message and change nothing.
  for (const char16_t* next : {u"B2", u"200"}) {
    // The message opens in the middle of the typing and gets the keys that follow. A y and a blank
    // may close it, but they must not be taken as consent to overwrite.
    driver.Next([&] { driver.Type(u"y "); });  // of the next name
    type({next});
    EXPECT_EQ(driver.StepsLeft(), 0u);
    EXPECT_EQ(Place(), "B1 100.000000 50.000000 7.000000");
    // The refused text is gone. If it were waiting, the point would not be valid.
    EXPECT_EQ(State(), voskSurveyObjectDataValid);
  }
  driver.Type(u"60");
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Place(), "B1 100.000000 60.000000 7.000000") << "Enter means this point";
  Type(IDC_ELEVATION, u"9");
  Tab();
  EXPECT_EQ(Place(), "B1 100.000000 60.000000 9.000000") << "and so does a click";
  typePoint(u"B2");
  const auto second = Active().As<ISurveyObject>();
  driver.Type(u"B3");
  driver.Answer(ui::IDOK);
  // The name typed last is still in the field of the second point, so its message comes up while
  // the next one is being opened.
  NewInForm();  // who looks up now begins the next one
  EXPECT_EQ(driver.StepsLeft(), 0u);
  Open(second);
  EXPECT_EQ(Place(), "B2 100.000000 50.000000 7.000000");
}

TEST_F(PointToolTest, TheNextNameDoesNotOverwriteTheLastCustomValue) {
  NewInForm();
  // The two empty texts pass the date and the code, so 1.5 goes into the depth.
  Fill({u"B1", u"100", u"50", u"7", u"", u"", u"1.5"});
  driver.Answer(ui::IDOK);
  Fill({u"2"});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Custom(2), u"1.5");
  EXPECT_EQ(Place(), "B1 100.000000 50.000000 7.000000");
  // The first row of the grid lies at y = 26 and each row is 17 high, so this is row 2, the depth.
  driver.Click(Box(IDC_CUSTOM), {200, 26 + 17 * 2});
  // Above the limit of 6.5. The value is refused, and Tab must not leave the cell.
  Fill({u"7"});
  EXPECT_TRUE(ui::IsChild(Box(IDC_CUSTOM), ui::GetFocus()))
      << "none leads away from a value that was refused";
}

// In other orders, and with slips. Tab comes after each text, and leads past the custom fields.
TEST_F(PointToolTest, WhatATypedPointHasStaysWhenTabComesRound) {
  const struct {
    const char* what;
    char16_t begin;  // the access key of the field
    std::initializer_list<const char16_t*> first, next;
    // How many texts are refused, each with a message of its own.
    int messages;
    std::string name;
  } cases[] = {
      {"a slip", 'N', {u"B1", u"100", u"50o", u"7"}, {u"B2", u"50"}, 1, "B1"},
      {"a gap", 'N', {u"B1", u"100", u"", u"7"}, {u"B2", u"50"}, 1, "B1"},
      {"without names", 'N', {u"", u"100", u"", u"7"}, {u"", u"200", u"50"}, 1, "SP1"},
      {"the name behind the height", 'N', {u"", u"100", u"50", u"7"}, {u"B1", u"200"}, 1, "B1"},
      {"the name last", 'E', {u"100", u"50", u"7"}, {u"B1", u"200"}, 1, "B1"},
      {"the height last", 'N', {u"B1", u"100", u"50"}, {u"", u"", u"", u"7"}, 0, "B1"},
  };
  for (const auto& given : cases) {
    NewInForm();
    driver.Key(given.begin, {ui::VK_MENU});
    Fill(given.first);
    // Passes the rest of the form, custom fields included, until the name has the focus for the
    // second time.
    TabRoundTo(IDC_NAME);
    // The answers are queued before the texts that cause the messages. One left over or one too
    // few shows up in StepsLeft() or in the place.
    for (int i = 0; i < given.messages; ++i) driver.Answer(ui::IDOK);
    Fill(given.next);
    EXPECT_EQ(driver.StepsLeft(), 0u) << given.what;
    EXPECT_EQ(Place(), given.name + " 100.000000 50.000000 7.000000") << given.what;
    while (Count(u"Point") > 0) Undo();
  }
}

// Named before the click or after it.
TEST_F(PointToolTest, APointFromTheMapStaysWhenTabComesRound) {
  for (const bool nameFirst : {true, false}) {
    NewInForm();
    if (nameFirst) driver.Type(u"B1");
    Tab();
    // The click fills in easting and northing and leads on to the elevation, where the 7 goes.
    Click(400, 50);
    Fill({u"7"});
    TabRoundTo(IDC_NAME);
    // The name had been passed over, so this one is a first name and no replacement. It is taken
    // without a message.
    if (!nameFirst) Fill({u"B1"});
    driver.Answer(ui::IDOK);
    if (nameFirst) {
      Fill({u"B2"});
    } else {
      ui::SetFocus(static_cast<ui::HWND>(shell.Window()));  // as the press does
      // Everything has been given by now, so a click on the map would move the point. It gets the
      // message, and the focus goes back to the easting.
      Click(500, 60);
      EXPECT_TRUE(ui::IsChild(Box(IDC_EASTING), ui::GetFocus()));
    }
    EXPECT_EQ(driver.StepsLeft(), 0u);
    EXPECT_EQ(Place(), "B1 400.000000 50.000000 7.000000");
    while (Count(u"Point") > 0) Undo();
  }
}

// After a number that the database refuses, or an undo.
TEST_F(PointToolTest, ACorrectedPointStaysWhenTabComesRound) {
  for (const bool refused : {true, false}) {
    NewInForm();
    Fill({u"B1", u"100"});
    // Both ways lead to the same four values, but one field is visited twice on the way. That must
    // not count as having come round, or the correction itself would be refused.
    if (refused) {
      driver.Answer(ui::IDOK);
      Fill({u"999999999999"});  // outside the dataset
    } else {
      // Takes back the waiting easting and puts the focus there again, so the 100 is typed a
      // second time.
      Undo();
      Fill({u"100"});
    }
    Fill({u"50", u"7"});
    TabRoundTo(IDC_NAME);
    driver.Answer(ui::IDOK);
    Fill({u"B2"});
    EXPECT_EQ(driver.StepsLeft(), 0u);
    EXPECT_EQ(Place(), "B1 100.000000 50.000000 7.000000");
    while (Count(u"Point") > 0) Undo();
  }
}

TEST_F(PointToolTest, WhoClicksWhereTabHasComeRoundMeansThisPoint) {
  NewInForm();
  driver.Key('N', {ui::VK_MENU});
  Fill({u"B1", u"100", u"50", u"7"});
  TabRoundTo(IDC_NAME);
  // A click into the field, even where the focus is already, shows that somebody is looking. From
  // then on the point may be changed, and B2 is a new name for it.
  driver.Click(ui::GetFocus());
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"B2");
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Place(), "B2 100.000000 50.000000 7.000000");
}

// The height was left out and comes later.
TEST_F(PointToolTest, AClickBehindWhatWasLeftOutMeansThisPoint) {
  NewInForm();
  driver.Key('N', {ui::VK_MENU});
  Fill({u"B1", u"100", u"50"});
  TabRoundTo(IDC_NAME);
  // The way leads past name and position without typing, up to the height, which is still missing
  // and may be filled in.
  TabRoundTo(IDC_ELEVATION);
  driver.Type(u"7");
  // Type() begins with a click, and that click allows the easting to be replaced.
  Type(IDC_EASTING, u"200");
  Tab();
  EXPECT_EQ(Place(), "B1 200.000000 50.000000 7.000000");
}

TEST_F(PointToolTest, WhoLooksAtAnotherPageMeansThisPoint) {
  NewInForm();
  driver.Key('N', {ui::VK_MENU});
  Fill({u"B1", u"100", u"50", u"7"});
  TabRoundTo(IDC_NAME);
  // To the second page by its tab and back to the first. The name field exists just while its page
  // is shown, which the check below uses.
  for (const int tab : {75, 20}) {
    driver.Click(ui::ChildWindows(Form()).front(), {tab, 10});
    EXPECT_EQ(Box(IDC_NAME) != 0, tab == 20);
  }
  // Back on the page the focus is in the name, and typing renames the point without a message.
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"B2");
  Tab();
  EXPECT_EQ(Place(), "B2 100.000000 50.000000 7.000000");
}

TEST_F(PointToolTest, AClickBehindTheNextNameDoesNotOverwriteTheLastPoint) {
  NewInForm();
  driver.Key('N', {ui::VK_MENU});
  Fill({u"B1", u"100", u"50", u"7"});
  TabRoundTo(IDC_NAME);
  driver.Type(u"B2");
  // Queued before the click, because the name is refused at the moment its field is left.
  driver.Answer(ui::IDOK);
  driver.Click(Box(IDC_EASTING), {30, 8});
  driver.Type(u"200");
  // This click doesn't mean the old point: it comes straight after a name for the next one. So the
  // 200 is refused, too, with a second message.
  driver.Answer(ui::IDOK);
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Place(), "B1 100.000000 50.000000 7.000000");
}

TEST_F(PointToolTest, ANewPointThatWasTakenBackIsTypedAsAnyOther) {
  NewInForm();
  driver.Key('E', {ui::VK_MENU});
  driver.Type(u"100");
  TabRoundTo(IDC_EASTING);
  // Takes back the easting that had waited for its northing. The field is then as if nothing had
  // been typed, and the 200 is no replacement.
  Undo();
  Fill({u"200", u"60", u"7"});
  TabRoundTo(IDC_NAME);
  driver.Type(u"B1");
  // The name comes last here. It hasn't been given before, so it is taken at once.
  Tab();
  EXPECT_EQ(Place(), "B1 200.000000 60.000000 7.000000");
}

TEST_F(PointToolTest, WhoClicksOnTheMapWhenTabHasComeRoundMeansThisPoint) {
  NewInForm();
  driver.Key('E', {ui::VK_MENU});
  driver.Type(u"100");
  TabRoundTo(IDC_EASTING);
  // The point has an easting and no northing, so it doesn't exist yet. The click gives the whole
  // position and replaces the waiting 100.
  Click(400, 50);
  EXPECT_EQ(Place(), "SP1 400.000000 50.000000 nan");
}

TEST_F(PointToolTest, AClickOnTheMapWhenTabHasComeRoundDoesNotMoveTheLastPoint) {
  NewInForm();
  driver.Key('E', {ui::VK_MENU});
  Fill({u"100", u"50", u"7"});
  TabRoundTo(IDC_EASTING);
  // All three values were typed this time, so the point exists. The click is refused with a
  // message and doesn't move it.
  driver.Answer(ui::IDOK);
  Click(400, 60);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Place(), "SP1 100.000000 50.000000 7.000000");
}

TEST_F(PointToolTest, APointHasAMenu) {
  Open(NewPoint(u"7", 500, 600).As<ISurveyObject>());
  const auto naming = EditorExtension<IMarkcraftSurveyEditorExtension>(CLSID_MarkcraftSurveyEditorExtension);
  // Flashing and panning must do no harm without a map. The third item is a switch, and clicking
  // it once leaves it off.
  for (const char16_t* item : {u"Flash", u"Pan To", u"Cool Flash"}) {  // no map is shown
    driver.Next([=, this] { driver.ClickMenuItem(item); });
    driver.RightClick(ui::GetParent(Box(IDC_EASTING)), {5, 5});
    EXPECT_EQ(driver.StepsLeft(), 0u);
  }
  VARIANT_BOOL animated = VARIANT_TRUE;
  EXPECT_EQ(naming->get_CoolFlash(&animated), S_OK);
  EXPECT_FALSE(animated);
}

// Also before its form was ever open.
TEST_F(PointToolTest, APointInAListHasItsMenu) {
  NewPoint(u"7", 500, 600);
  ShowPoints(voskSurveyRSViewList);
  driver.Next([&] {
    driver.Key(ui::VK_DOWN);
    // The first item is highlighted by the key, and its description appears in the shell's message
    // line while the menu is open.
    EXPECT_EQ(shell.message, u"Flashes the Point in the map");
    driver.ClickMenuItem(u"Cool Flash");
  });
  driver.RightClick(Visible(u"SysListView32"), {150, 25});
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(PointToolTest, SelectedPointsHaveOneMenuWhereverItIsOpened) {
  for (const char16_t* name : {u"7", u"8", u"9"}) NewPoint(name, 500, 600);
  ShowPoints(voskSurveyRSViewList);
  driver.Click(Visible(u"SysListView32"), {5, 25});
  // The click at the left edge marks the first row, and Shift with Down adds the second.
  driver.Key(ui::VK_DOWN, {ui::VK_SHIFT});
  driver.Next([&] { driver.ClickMenuItem(u"Delete"); });
  // Opened over another column than the one clicked before. The menu must not reduce the selection
  // to one row: two of the three points are deleted.
  driver.RightClick(Visible(u"SysListView32"), {150, 25});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Count(u"Point"), 1);
}

TEST_F(PointToolTest, HeightsOfAllProjectsAreSortedTogether) {
  const Ref<ISurvey> feet = NewSurvey(u"Feet", ProjectedReference(2227));
  // 200 US feet are 60.960 m. By the stored numbers A would come first, by the heights in metres B
  // does.
  for (const auto& [name, owner, height] : {std::tuple(u"A", survey, 100.0), {u"B", feet, 200.0}}) {
    const Ref<IKVPoint> point = NewPoint(name, owner);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(2000000, 500000, height, owner)), S_OK);
    Store(point);
  }
  ShowPoints(voskSurveyRSViewList);
  auto* list = ui::FindHandler<ui::ListView>(Visible(u"SysListView32"));
  ASSERT_TRUE(list);
  // x adds up the widths of the columns passed, so that the click on the header falls into the
  // column with the heights. The search gives up after nine columns.
  int column = 0, x = 10;
  while (column < 9 && list->Text(0, column) != u"100.000 m") x += list->ColumnWidth(column++);
  driver.Click(list->hwnd(), {x, 8});
  EXPECT_EQ(list->Text(0, column), u"60.960 m");
}

TEST_F(PointToolTest, ListsShowLongitudesAsFormsDo) {
  const Ref<IHostSpatialReference> degrees = GeographicReference(4269);
  const Ref<ISurvey> globe = NewSurvey(u"Globe", degrees);
  const Ref<IKVPoint> point = NewPoint(u"G", globe);
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(-120.5, 36.5, {}, globe)), S_OK);
  Store(point);
  ShowPoints(voskSurveyRSViewList);
  const auto* list = ui::FindHandler<ui::ListView>(Visible(u"SysListView32"));
  ASSERT_TRUE(list);
  // Half a degree is 30 minutes, and the sign belongs to the whole of -120.5. In plain decimals
  // the list would differ from what the form shows.
  EXPECT_EQ(list->Text(0, 2), u"-120\u00B030'00.00000''");
}

TEST_F(PointToolTest, PointsAreDeletedOneAfterTheOther) {
  for (const char16_t* name : {u"7", u"8", u"9"}) NewPoint(name, 500, 600);
  ShowPoints(voskSurveyRSViewDetail);
  driver.Click(Visible(u"SysTreeView32"), {60, 25});
  for (const int left : {2, 1}) {
    // Down twice without an up is what a held key sends. The second must not delete the point that
    // has just taken the place of the first.
    driver.KeyDown(ui::VK_DELETE);
    driver.KeyDown(ui::VK_DELETE);
    driver.KeyUp(ui::VK_DELETE);
    // The next point is opened in idle time, and the next key has to find it there.
    driver.Idle();
    EXPECT_EQ(Count(u"Point"), left) << "a key that is held deletes once";
  }
}

TEST_F(PointToolTest, ALetterOnTheMapLeadsIntoTheForm) {
  Open(NewPoint(u"7", 500, 600).As<ISurveyObject>());
  VARIANT_BOOL handled = VARIANT_FALSE;
  // The focus is outside the form, so the letter reaches the tool by this call and not through the
  // window that has the focus.
  ui::SetFocus(static_cast<ui::HWND>(shell.Window()));
  EXPECT_EQ(tool.As<ISurveyExplorerDetailView>()->TranslateMnemonic('Q', 0, &handled), S_OK);
  // Tells the caller that the letter has been used up.
  EXPECT_TRUE(handled);
  EXPECT_TRUE(ui::IsChild(Form(), ui::GetFocus()));
  EXPECT_TRUE(ui::IsWindowVisible(Box(IDC_DEVIATION)));
}

// Deviations in feet become M0 and cofactors in metres, and back.
TEST_F(PointToolTest, AccuraciesAreTypedInEitherWay) {
  const Ref<IKVPoint> point = NewPoint(u"7", 500, 600);
  Open(point.As<ISurveyObject>());
  driver.Key('Q', {ui::VK_MENU});
  Type(IDC_DEVIATION, u"0.05");
  Tab();
  driver.Picture("quality");
  EXPECT_EQ(Steps(), u"Store Std. Dev. Position|");
  const auto accuracy = CurrentOf(Active()).As<IStdDevSurveyCoordinate>();
  EXPECT_NEAR(Number(accuracy, &IStdDevSurveyCoordinate::get_M0), 0.05, 1e-12);
  // The deviation of a position is M0 times the root of Qxx + Qyy. With 0.5 for both the root is
  // 1, so M0 is the 0.05 that was typed.
  EXPECT_NEAR(Number(accuracy, &IStdDevSurveyCoordinate::get_Qxx), 0.5, 1e-12);
  EXPECT_EQ(Shown(IDC_M0), u"0.050");
  driver.Type(u"0.07");
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Steps(), u"Store Std. Dev. Elevation|");
  // Enter has stored the 0.07 and left it marked, so the 0.08 replaces it.
  driver.Type(u"0.08");
  driver.Key(ui::VK_RETURN);
  EXPECT_NEAR(Number(Active(), &IKVPoint::get_StdDevHeight), 0.08, 1e-12);
  // Kept to show that neither looking at the numbers nor a refused one adds a step.
  const std::u16string steps = Steps();

  driver.Key('A', {ui::VK_MENU});
  EXPECT_TRUE(ui::IsChecked(Box(IDC_ADVANCED)));
  for (int i = 0; i < 8; ++i) Tab();  // looking at numbers stores none
  EXPECT_EQ(Steps(), steps);
  // A number, but M0 can't be negative. It stays in the field to be corrected, and nothing is
  // stored.
  Type(IDC_M0, u"-1");
  Tab();
  EXPECT_EQ(Shown(IDC_M0), u"-1");
  EXPECT_EQ(Steps(), steps);
  Type(IDC_M0, u"0.1");
  Tab();
  EXPECT_EQ(Steps(), u"Store M0 value|");
  EXPECT_EQ(Shown(IDC_DEVIATION), u"0.100");
  Undo();
  EXPECT_EQ(Shown(IDC_M0), u"0.050");
  Type(IDC_M0, u"0.0003");
  Tab();
  // Three decimals would make 0.000 of it, which reads as no deviation at all, so a fourth is
  // shown.
  EXPECT_EQ(Shown(IDC_DEVIATION), u"0.0003");
}

TEST_F(PointToolTest, ASlipInAnAccuracyStaysAsLongAsItCanBeMended) {
  Open(NewPoint(u"7", 500, 600).As<ISurveyObject>());
  driver.Key('Q', {ui::VK_MENU});
  Type(IDC_DEVIATION, u"0.05x");
  // This view is shown already, so the click changes nothing and the slip has to stay.
  driver.Click(Box(IDC_BASIC));
  Click(7, 8);  // on the map
  EXPECT_EQ(Shown(IDC_DEVIATION), u"0.05x");
  // Now the fields for M0 and cofactors take over. The slip can't be mended there, so it is
  // dropped, and the field shows the stored value: none.
  driver.Click(Box(IDC_ADVANCED));
  EXPECT_EQ(Shown(IDC_DEVIATION), u"");
  Type(IDC_M0, u"0.05x");
  driver.Click(Box(IDC_BASIC));
  EXPECT_EQ(State(), voskSurveyObjectDataValid) << "nothing waits";
  // The slip in M0 went in the same way, so nothing keeps the page from being left.
  driver.Key('G', {ui::VK_MENU});
  EXPECT_TRUE(ui::IsWindowVisible(Box(IDC_EASTING)));
}

TEST_F(PointToolTest, CustomValuesStayWhatTheyAre) {
  const Ref<ISurveyObject> point = NewPoint(u"7", 500, 600).As<ISurveyObject>();
  int32_t first = -1;
  Class<ISchema>(u"Point")->FindField(String(u"Checked").get(), &first);
  point->put_Value(first, Variant::Date(46054));  // 1 February 2026
  point->put_Value(first + 1, Variant(u"A1"));
  // Has more digits than a cell shows. If opening and closing the cell stored its text, the value
  // would be rounded.
  point->put_Value(first + 2, Variant(1.0 / 3));
  EXPECT_EQ(point->Store(), S_OK);
  Open(point);
  driver.Picture("custom_fields");
  const ui::HWND grid = Box(IDC_CUSTOM);
  for (int row = 0; row < 3; ++row) {
    driver.Click(grid, {200, 26 + 17 * row});
    driver.Key(ui::VK_F2);
    VARIANT_BOOL edited = VARIANT_FALSE;
    ui::GetDlgControl<IUltraGrid>(ui::GetParent(grid), IDC_CUSTOM)->IsBeingEdited(&edited);
    // Makes sure the cell was really open. Otherwise the check for no steps below would hold for
    // the wrong reason.
    EXPECT_TRUE(edited) << row;
    driver.Key(ui::VK_RETURN);
  }
  EXPECT_EQ(Steps(), u"|");
  driver.Click(grid, {200, 26});
  driver.Type(u"2026");  // had been a day in 1905
  driver.Key(ui::VK_TAB);
  EXPECT_EQ(Steps(), u"|");
  // The refused 2026 is still open in its cell, so it can be replaced there.
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"3/2/2026");
  driver.Key(ui::VK_TAB);
  driver.Picture("custom_typed");
  EXPECT_EQ(Custom(0), u"03/02/2026");
  EXPECT_EQ(Custom(1), u"A1");
  EXPECT_EQ(Steps(), u"Change custom value|");

  driver.Key('N', {ui::VK_MENU});
  driver.Key('P', {ui::VK_MENU});
  driver.Type(u"4/2/2026");
  // The first Enter stores the date and goes to the code, the second passes the code unchanged, so
  // that 1.5 is typed into the depth.
  for (int i = 0; i < 2; ++i) driver.Key(ui::VK_RETURN);  // over the code
  driver.Type(u"1.5");
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Custom(0), u"04/02/2026") << "the keys alone go from value to value";
  EXPECT_EQ(Custom(1), u"A1");
  EXPECT_EQ(Custom(2), u"1.5");
}

TEST_F(PointToolTest, WhoLeavesARefusedCustomValueTypesWhereHeHasGone) {
  Open(NewPoint(u"7", 500, 600).As<ISurveyObject>());
  driver.Click(Box(IDC_CUSTOM), {200, 26});
  driver.Type(u"2026");  // no date
  // Clicking away gives up the refused value. If the grid took the focus back, these digits would
  // go into the date.
  Type(IDC_EASTING, u"501");
  Type(IDC_NORTHING, u"601");
  EXPECT_EQ(Shown(IDC_EASTING), u"501.000");
  // Still being typed, so it is shown as it is, while the easting has been stored and has its
  // three decimals.
  EXPECT_EQ(Shown(IDC_NORTHING), u"601");
}

TEST_F(PointToolTest, ARefusedCustomValueIsExplained) {
  Open(NewPoint(u"7", 500, 600).As<ISurveyObject>());
  driver.Click(Box(IDC_CUSTOM), {200, 26});
  driver.Type(u"2026");
  driver.Key(ui::VK_RETURN);
  // The refusal appears in the message line and not in a box, so the cell stays open for the
  // correction. Escape clears both.
  EXPECT_EQ(shell.message, u"This is no value for 'Checked'.");
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(shell.message, u"");
  driver.Click(Box(IDC_CUSTOM), {200, 26 + 17 * 2});
  driver.Type(u"7");
  driver.Key(ui::VK_RETURN);
  // The limits come from the range domain of the fixture, and the 7 lies above them.
  EXPECT_EQ(shell.message, u"'Depth' takes values from 0 to 6.5.");
}

// The first project has the sole coordinate in use, so it can't be switched off, or the point
// would have no position. The second may be switched on. With two in use either may go, as the
// last case shows.
TEST(CoordinateTable, OneProjectAtLeastMakesThePosition) {
  const PointCoordinate used{.role = voskSurveyKVPointRoleCurrentCoordAutomatic, .active = true};
  const PointCoordinate unused{.role = voskSurveyKVPointRoleCurrentCoordFixed};
  const std::vector<PointProject> projects = {{{}, {used}}, {{}, {unused}}, {}};
  EXPECT_FALSE(MaySwitchPosition(projects, 0));
  EXPECT_TRUE(MaySwitchPosition(projects, 1));
  EXPECT_FALSE(MaySwitchPosition(projects, 2)) << "it has no coordinate";
  EXPECT_TRUE(MaySwitchPosition({{{}, {used}}, {{}, {used}}}, 0));
}

struct CoordinateManagerTest : PointToolTest {
  CoordinateManagerTest() {
    // Both coordinates are in one project, so the position is their mean: 505 and 600. The point
    // is stored before it is opened, so that the form finds both.
    const Ref<IKVPoint> point = NewPoint(u"7", 510, 600);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(500, 600)), S_OK);
    Store(point);
    Open(point.As<ISurveyObject>());
    driver.Key('M', {ui::VK_MENU});
  }
  // Rows are counted from 0, each 17 high, and the first lies at y = 26.
  void ClickRow(int row, int x) { driver.Click(Box(IDC_COORDINATES), {x, 26 + 17 * row}); }
  // The item is copied into the step, which runs when the menu is open. The check at the end shows
  // that the menu did come.
  void ChooseAt(int row, std::u16string_view item) {
    driver.Next([=, this] { driver.ClickMenuItem(item); });
    driver.RightClick(Box(IDC_COORDINATES), {120, 26 + 17 * row});
    driver.Idle();
    EXPECT_EQ(driver.StepsLeft(), 0u);
  }
  // "kind|current|in mean|easting|northing|elevation"
  std::string Rows() {
    const ui::HWND page = ui::GetParent(Box(IDC_COORDINATES));
    return gridworks::testing::TextOf(ui::GetDlgControl<IUltraGrid>(page, IDC_COORDINATES), 6);
  }
  // The x of a click into the column of eastings, not a value.
  static constexpr int kEasting = 270;
};

// Who doesn't see the sign would type it again, or leave it out.
TEST_F(CoordinateManagerTest, WesternLongitudesFitTheirCell) {
  const Ref<IHostSpatialReference> degrees = GeographicReference(4269);
  const Ref<ISurvey> globe = NewSurvey(u"Globe", degrees);
  const Ref<IKVPoint> point = NewPoint(u"G", globe);
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(-120.5, 36.5, {}, globe)), S_OK);
  Store(point);
  Open(point.As<ISurveyObject>());
  driver.Key('M', {ui::VK_MENU});
  ClickRow(0, kEasting);
  driver.Key(ui::VK_F2);
  driver.Picture("coordinate_west");
  const ui::HWND box = ui::GetFocus();
  // An angle is typed in parts, and the first box holds the degrees with their sign.
  ASSERT_EQ(ui::GetWindowText(box), u"-120");
  const auto font = static_cast<ui::HFONT>(ui::SendMessage(box, ui::WM_GETFONT));
  // The text has to be narrower than the box. If it were as wide or wider, it would scroll and
  // hide the minus.
  EXPECT_GT(ui::GetClientRect(box).Width(), ui::MeasureText(font, u"-120").cx);
}

TEST_F(CoordinateManagerTest, AMenuIsAboutTheRowUnderThePointer) {
  driver.Picture("coordinate_manager");
  ClickRow(0, 120);
  // Row 0 was clicked and has the focus, but the pointer is on row 1. The one with 500 has to go
  // and the 510 has to stay.
  ChooseAt(1, u"Delete");
  EXPECT_EQ(Rows(), "Imported|yes|yes|510.000 m|600.000 m|\n");
  EXPECT_EQ(Steps(), u"Delete coordinate|");
  driver.Next([&] {
    driver.ClickMenuItem(u"Delete");  // grey: there is nothing below the rows
    driver.Key(ui::VK_ESCAPE);
  });
  // There is no row 3, so "Delete" is grey. A click on it does nothing and leaves the menu open,
  // which is why Escape follows.
  driver.RightClick(Box(IDC_COORDINATES), {120, 26 + 17 * 3});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Rows(), "Imported|yes|yes|510.000 m|600.000 m|\n");
}

TEST_F(CoordinateManagerTest, ValuesAreTypedOneAfterTheOther) {
  ClickRow(0, kEasting);
  driver.Type(u"511");
  Tab();
  driver.Type(u"611");
  Tab();
  EXPECT_EQ(Steps(), u"Store Northing value|");
  // The mean follows each value: (511 + 500) / 2 is 505.5 and (611 + 600) / 2 is 605.5.
  EXPECT_EQ(Rows(),
            "Imported|no|yes|511.000 m|611.000 m|\n"
            "Imported|no|yes|500.000 m|600.000 m|\n"
            "Mean|yes|-|505.500 m|605.500 m|\n");
  ChooseAt(0, u"Append");
  // The new row has its easting open at once, and each Tab leads on to the next cell. It is stored
  // as soon as easting and northing are there; the height is a step of its own.
  for (const char16_t* value : {u"520", u"620"}) {
    driver.Type(value);
    Tab();
  }
  driver.Type(u"12");
  Tab();
  driver.Picture("coordinate_appended");
  const std::string rows = Rows();
  EXPECT_TRUE(rows.ends_with("\nImported|no|yes|520.000 m|620.000 m|12.000 m\n")) << rows;
  ChooseAt(0, u"Append");
  driver.Type(u"530");
  Tab();
  Click(7, 8);  // on the map
  // Half a coordinate stays in the table as a row without a northing. A click on the map neither
  // completes nor removes it.
  EXPECT_EQ(Rows(), rows + "Imported|no|yes|530.000 m||\n");
  // Rows 0 to 2 are the two old coordinates and the mean, row 3 is the one with 520, so row 4 is
  // the half one. It was not stored, and deleting it just removes the row.
  ChooseAt(4, u"Delete");
  EXPECT_EQ(Rows(), rows);
  ChooseAt(0, u"Append");
  driver.Type(u"530");
  Tab();
  Undo();
  EXPECT_EQ(Rows(), rows) << "and no step is taken back";
  EXPECT_EQ(Steps(), u"Store Elevation value|");
  ChooseAt(0, u"Append");  // by a slip
  // Even a row in which nothing was typed is taken back before the last stored step.
  Undo();
  EXPECT_EQ(Rows(), rows);
  EXPECT_EQ(Steps(), u"Store Elevation value|");
}

// The page that was used last may show another project's, or a computed one that nobody can change.
TEST_F(CoordinateManagerTest, AMissingCoordinateIsTypedInTheProjectThatNeedsIt) {
  const Ref<ISurvey> walls = NewSurvey(u"Walls");
  Ref<IHostExtension> naming;
  Ref<ICoordinate> made;
  ASSERT_EQ(editor.As<ISurveyEditorExtensionManager>()->FindExtension(
                host::testing::Identifier(CLSID_MarkcraftSurveyEditorExtension), naming.Out()),
            S_OK);
  // Leaves the page with the coordinates, so that the form has to turn to it by itself.
  driver.Key('G', {ui::VK_MENU});
  driver.Next([&] {
    // Choosing to type by hand makes the form show the project without a coordinate, with an empty
    // row open in its easting.
    driver.Click(IDC_BY_HAND);
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(naming.As<IMarkcraftSurveyEditorExtension>()->ManageSurveyPoint(Active().As<ISurveyPoint>(),
                                                                            walls, nullptr, made.Out()),
            S_OK);
  driver.Idle();
  driver.Type(u"520");
  Tab();
  driver.Type(u"620");
  Tab();
  // Had the numbers gone to the project shown before, its two old coordinates and a mean would be
  // listed here, too.
  EXPECT_EQ(Rows(), "Imported|yes|yes|520.000 m|620.000 m|\n");
}

TEST_F(CoordinateManagerTest, HalfACoordinateIsAskedAbout) {
  const Ref<ISurveyObject> point = Active().As<ISurveyObject>();
  NewPoint(u"8", 700, 800);
  ShowPoints(voskSurveyRSViewDetail);
  ChooseAt(0, u"Append");
  driver.Type(u"520");
  Tab();
  driver.Key('G', {ui::VK_MENU});
  // The answer to the question that comes when another point is chosen. "No" keeps this one open.
  driver.Answer(ui::IDNO);
  // The second point in the tree. The half coordinate is out of sight by then, as another page is
  // shown.
  driver.Click(Visible(u"SysTreeView32"), {60, 47});
  driver.Idle();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_TRUE(com::SameObject(Active(), point));
  // The form has gone back to the page with the coordinates and opened the missing northing, so
  // typing can go on at once.
  driver.Type(u"620");  // where it goes on
  Tab();
  EXPECT_TRUE(Rows().ends_with("Imported|no|yes|520.000 m|620.000 m|\n")) << Rows();
}

// One that doesn't make the place of the point.
TEST_F(CoordinateManagerTest, ACoordinateBesideTheCurrentOneLeavesThePointUpToDate) {
  ClickRow(0, kEasting);
  // Goes to the last column of the row, the description.
  driver.Key(ui::VK_END);
  driver.Type(u"by tape");
  Tab();
  EXPECT_EQ(Steps(), u"Store coordinates description|");
  // The position is the mean, and a text beside one of its coordinates doesn't change it. The
  // point must not be marked as something to be computed again.
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
}

TEST_F(CoordinateManagerTest, ProjectsAreIncludedOneAfterTheOther) {
  const Ref<ISurvey> bridge = NewSurvey(u"Bridge"), canal = NewSurvey(u"Canal");
  const ui::HWND projects = Box(IDC_PROJECTS);
  const auto grid = ui::GetDlgControl<IUltraGrid>(ui::GetParent(projects), IDC_PROJECTS);
  for (int i = 0; i < 2; ++i) {
    // Two steps in the order in which they are needed: the menu, then the dialog that its item
    // opens.
    driver.Next([&] { driver.ClickMenuItem(u"Include Project"); });
    driver.Next([&] {
      // The same keys choose Bridge in the first round and Canal in the second, since a project
      // that was included is no longer offered.
      driver.Key(ui::VK_HOME);
      driver.Key(ui::VK_DOWN);
      driver.Click(ui::IDOK);
    });
    driver.RightClick(projects, {60, 26});
    driver.Idle();
    EXPECT_EQ(driver.StepsLeft(), 0u);
  }
  EXPECT_EQ(gridworks::testing::TextOf(grid, 2), "Roads|yes\nBridge|yes\nCanal|yes\n");
}

TEST_F(CoordinateManagerTest, ARefusedTextStays) {
  ClickRow(0, kEasting);
  // A comma and a unit make this no number, so the cell stays open with the text in it.
  driver.Type(u"50,25 m");
  Tab();
  driver.Type(u"7");  // no other value
  driver.Picture("coordinate_refused");
  Click(7, 8);  // on the map
  driver.Key('G', {ui::VK_MENU});
  // The text has to outlast a click on the map and another page, and nothing may be stored on the
  // way.
  driver.Key('M', {ui::VK_MENU});
  EXPECT_EQ(Steps(), u"|");
  // The refused text is marked when the page comes back, so one key clears all of it.
  driver.Key(ui::VK_BACK);
  driver.Type(u"511");
  Tab();
  driver.Type(u"611");
  Tab();
  EXPECT_EQ(Rows(),
            "Imported|no|yes|511.000 m|611.000 m|\n"
            "Imported|no|yes|500.000 m|600.000 m|\n"
            "Mean|yes|-|505.500 m|605.500 m|\n");
  // Outside the dataset: refused with a message, and to be mended.
  ClickRow(1, kEasting);
  driver.Type(u"999999999999");
  // This text is a number, and the refusal comes from the database when it is stored. So there is
  // a message, unlike with the 50,25 m.
  driver.Answer(ui::IDOK);
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  driver.Key(ui::VK_BACK);
  driver.Type(u"501");
  Tab();
  EXPECT_EQ(Rows(),
            "Imported|no|yes|511.000 m|611.000 m|\n"
            "Imported|no|yes|501.000 m|600.000 m|\n"
            "Mean|yes|-|506.000 m|605.500 m|\n");
  // Given up, it isn't stored with the next value.
  ClickRow(1, kEasting);
  driver.Type(u"999999999999");
  driver.Answer(ui::IDOK);
  Tab();
  // Brings back 501. If the refused easting were still waiting, it would be sent again along with
  // the northing 601, which would then be refused, too.
  driver.Key(ui::VK_ESCAPE);
  Tab();
  driver.Type(u"601");
  Tab();
  EXPECT_EQ(Rows(),
            "Imported|no|yes|511.000 m|611.000 m|\n"
            "Imported|no|yes|501.000 m|601.000 m|\n"
            "Mean|yes|-|506.000 m|606.000 m|\n");
  // In another unit the text would be another number.
  driver.Type(u"60x");
  Tab();
  ChooseUnit(voskSurveyUOMPCSCoordinate, ui::VK_DOWN);
  // The open text was typed in the old unit. Changing the unit has to close the cell and drop the
  // 60x.
  EXPECT_FALSE(common::HasOpenCell(
      ui::GetDlgControl<IUltraGrid>(ui::GetParent(Box(IDC_COORDINATES)), IDC_COORDINATES)));
}

TEST_F(PointToolTest, HalfAPositionWaitsBesideAHeight) {
  const Ref<IKVPoint> point = NewPoint(u"7");
  Ref<ICoordinate> height;
  ASSERT_EQ(Class<ICoordinateClass>(u"Coordinate")->NewCoordinate(survey, height.Out()), S_OK);
  // A coordinate with a height alone, so the point has 12 m and no place.
  ASSERT_EQ(height->SetPosition(Variant(), Variant(), Variant(12.0)), S_OK);
  ASSERT_EQ(height->Store(), S_OK);
  ASSERT_EQ(point->AddCoordinate(height.As<IKVCoordinate>()), S_OK);
  Store(point);
  Open(point.As<ISurveyObject>());
  driver.Key('M', {ui::VK_MENU});
  driver.Click(Box(IDC_COORDINATES), {270, 26});
  driver.Type(u"500");
  Tab();
  // The easting waits for its northing, although the coordinate exists already and could be stored
  // with half a position.
  EXPECT_EQ(Steps(), u"|");
  driver.Type(u"600");
  Tab();
  EXPECT_EQ(Place(), "7 500.000000 600.000000 12.000000");
  // Takes back the position, so the row has its height alone again for the second part.
  Undo();
  driver.Click(Box(IDC_COORDINATES), {270, 26});
  driver.Type(u"500");
  // The second Tab passes the northing and leaves the easting waiting, while the height behind it
  // is whole in itself.
  for (int i = 0; i < 2; ++i) Tab();
  driver.Type(u"13");
  Tab();
  EXPECT_EQ(Place(), "7 nan nan 13.000000") << "a new height is stored by itself";

  const auto rows = [&] {
    return gridworks::testing::TextOf(
        ui::GetDlgControl<IUltraGrid>(ui::GetParent(Box(IDC_COORDINATES)), IDC_COORDINATES), 6);
  };
  EXPECT_EQ(rows(), "Imported|yes|yes|500.000 m||13.000 m\n") << "the easting still waits";
  Click(7, 8);  // on the map
  // The waiting easting is not in the database, so it has to be kept by the form while the page is
  // changed.
  for (const ui::UINT page : {'G', 'M'}) driver.Key(page, {ui::VK_MENU});
  EXPECT_EQ(rows(), "Imported|yes|yes|500.000 m||13.000 m\n");
  Undo();
  // The waiting text goes first, and the stored height 13 stays.
  EXPECT_EQ(rows(), "Imported|yes|yes|||13.000 m\n");
  EXPECT_EQ(Steps(), u"Store Elevation value|") << "no step is taken back";
}

// Earlier versions took points into projects that somebody had just deleted.
TEST_F(PointToolTest, APointMayHaveLostItsProject) {
  Ref<ISurvey> annex = NewSurvey(u"Annex");
  Ref<IHostTable> projects;
  const auto annexOnly = New<IHostQueryFilter>(CLSID_HostQueryFilter);
  const Ref<IKVPoint> point = NewPoint(u"8", annex);
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(510, 600, {}, annex)), S_OK);
  Store(point);
  // Lets go of the project before its row is removed, so the test itself holds nothing of it any
  // more.
  annex.Reset();
  annexOnly->put_WhereClause(String(u"SDB_Name = 'Annex'").get());
  CHECK_OK(workspace.As<IHostFeatureWorkspace>()->OpenTable(String(u"SDB_1_Surveys").get(), projects.Out()));
  // Removes the row from the table directly and not by way of the dataset, so the point and its
  // coordinate stay behind without their project.
  ASSERT_EQ(projects->DeleteSearchedRows(annexOnly), S_OK);
  Open(point.As<ISurveyObject>());
  driver.Key('M', {ui::VK_MENU});
  // The page with the coordinates has to open nevertheless, and the point keeps its position.
  EXPECT_EQ(Place(), "8 510.000000 600.000000 nan");
}

// A project in US feet, shown in metres as everything else.
TEST_F(PointToolTest, CoordinatesGoFromProjectToProject) {
  const Ref<ISurvey> feet = NewSurvey(u"Feet", ProjectedReference(2227));
  Open(NewPoint(u"7", 1.85e6, 6e5).As<ISurveyObject>());
  driver.Key('M', {ui::VK_MENU});
  const ui::HWND projects = Box(IDC_PROJECTS), coordinates = Box(IDC_COORDINATES);
  driver.Picture("coordinates");
  // Menu and dialog follow each other after one right click, so both steps are queued before it.
  driver.Next([&] { driver.ClickMenuItem(u"Send To ..."); });
  driver.Next([&] {
    driver.Key(ui::VK_HOME);
    driver.Key(ui::VK_DOWN);
    driver.Picture("select_project");
    driver.Click(ui::IDOK);
  });
  // The row is chosen first, as it is the coordinate that will be sent.
  driver.Click(coordinates, {120, 26});
  driver.RightClick(coordinates, {120, 26});
  driver.Idle();
  driver.Picture("sent");
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Steps(), u"Create new coordinate|");
  driver.Click(projects, {30, 26 + 17});
  driver.Click(coordinates, {270, 26});
  // Typed in metres, the unit of the form, into a project whose coordinates are kept in feet.
  driver.Type(u"1850001");
  for (const int row : {0, 1}) driver.Click(projects, {30, 26 + 17 * row});  // stores it
  driver.Idle();
  driver.Picture("feet");
  EXPECT_EQ(Steps(), u"Store Easting value|");
  const Ref<IKVCoordinate> inFeet = CurrentOf(Active(), feet), inMetres = CurrentOf(Active());
  ASSERT_TRUE(inFeet && inMetres);
  // The stored number is in US feet, 3937 to 1200 metres. The northing was not typed and must be
  // the converted 600000 m, not a rounded text.
  EXPECT_NEAR(Number(inFeet, &IKVCoordinate::get_Easting), 1850001 * 3937.0 / 1200, 1e-3);
  EXPECT_NEAR(Number(inFeet, &IKVCoordinate::get_Northing), 6e5 * 3937.0 / 1200, 1e-3);
  EXPECT_EQ(Number(inMetres, &IKVCoordinate::get_Easting), 1.85e6);
  // The coordinates of both projects make the position: (1850000 + 1850001) / 2.
  EXPECT_NEAR(Number(Active(), &IKVPoint::get_Easting), 1850000.5, 1e-6) << "between both";

  // The column at the right edge says whether a project counts for the map. Without the second
  // one, the first alone makes the position again.
  driver.Click(projects, {300, 26 + 17});  // no longer for the map
  driver.Key(ui::VK_F2);
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_RETURN);
  driver.Idle();
  driver.Picture("not_for_map");
  EXPECT_EQ(Steps(), u"Store use for GIS coordinate|");
  EXPECT_NEAR(Number(Active(), &IKVPoint::get_Easting), 1850000, 1e-6);
  // The cell still has the focus after Enter, so no click is needed to open it again.
  driver.Key(ui::VK_F2);
  driver.Key(ui::VK_UP);
  driver.Key(ui::VK_RETURN);
  driver.Idle();
  EXPECT_NEAR(Number(Active(), &IKVPoint::get_Easting), 1850000.5, 1e-6) << "and back, with the same keys";
}

// As in the naming tests, the database that can fail has to be built first and to go last.
struct PointToolWhileBusy : geodb::testing::BusyDatabase, PointToolTest {};

// Opened while its coordinate couldn't be read, it had got a second one and lay in the middle between both.
TEST_F(PointToolWhileBusy, APointKeepsItsOnlyCoordinate) {
  int32_t id = -1;
  // The ID is enough to fetch the point again in each round.
  NewPoint(u"7", 500, 600).As<ISurveyObject>()->get_ID(&id);
  bool failed = true;
  // The failure moves on by 70 per round until opening the form ends before it is due. By then
  // each stretch of the way has had its turn.
  for (int instruction = 40; failed; instruction += 70) {
    const auto shown = New<ISingleObjectResultSetDef>(CLSID_SingleObjectResultSetDef);
    // Closes the point and begins a new edit session, so that a round doesn't find it open from
    // the one before.
    editor->ClearResultSets();
    ASSERT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
    StartEditing();
    {
      Ref<ISurveyObject> point;
      ASSERT_EQ(Class<ISurveyClass>(u"Point")->GetSurveyObject(id, point.Out()), S_OK);
      ASSERT_EQ(shown->SetObject(String(u"XY-Point").get(), point), S_OK);
    }
    // Set last, so that the failure falls into opening the form and not into fetching the point.
    failAfter = instruction;
    ASSERT_EQ(editor->NewResultSet(nullptr, shown, voskSurveyRSViewDetail, nullptr), S_OK);
    explorer->Open();
    driver.Idle();
    // Also switches the failure off: the typing below must meet a database that works, as that is
    // when a second coordinate could be made.
    failed = std::exchange(failAfter, 0) == 0;
    Type(IDC_EASTING, u"501");
    Tab();
    // Whether the form took the easting or not is left open. There must be one coordinate in
    // either case.
    EXPECT_EQ(Count(u"Coordinate"), 1) << instruction;
    // Brings the point back to 500 for the next round, if anything was stored in this one.
    if (Steps() != u"|") Undo();
  }
}

// As after "The disk is full", when there is room again.
TEST_F(PointToolWhileBusy, EnterTriesARefusedPointAgain) {
  NewInForm();
  Type(IDC_EASTING, u"500");
  Type(IDC_NORTHING, u"600");
  // Late enough for the storing to have begun, so something may have been written and has to be
  // taken back.
  failAfter = 1000;
  driver.Next([&] { driver.Click(ui::IDOK); });
  driver.Key(ui::VK_RETURN);
  driver.Idle();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // The failed attempt must leave no point behind, else the second Enter would find its name
  // taken.
  ASSERT_EQ(Count(u"Point"), 0);
  // Nothing new has been typed since the failure, but Enter has to try again with what is waiting.
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Place(), "SP1 500.000000 600.000000 nan");
  EXPECT_EQ(Count(u"Coordinate"), 1);
}

// Runs in the other process on the same file. It changes the northing and M0 of each coordinate
// and leaves the easting, so a test can tell what was read again.
bool ChangeElsewhere() {
  Ref<IHostWorkspace> workspace;
  return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                 ->Open(geodb::testing::FilePath().get(), nullptr, workspace.Out()) == S_OK &&
         workspace->ExecuteSQL(String(u"UPDATE SDB_1__Coordinate SET SDB_Y = 601, M0 = 0.5").get()) == S_OK;
}
struct Colleague {
  survey_testing::OtherProcess colleague{u"Pellion.exe", ChangeElsewhere};
};
// The other process is a base before the fixture, so it is there before the database is opened.
struct PointToolBesideColleague : Colleague, PointToolTest {};

TEST_F(PointToolBesideColleague, StoresOnlyWhatWasTyped) {
  Open(NewPoint(u"7", 500, 600).As<ISurveyObject>());
  // Ends the edit session, so that the point is in the file before the other process changes it.
  ASSERT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  StartEditing();
  Type(IDC_EASTING, u"51");
  // Comes between two digits of one number, when the form has long read the point.
  ASSERT_TRUE(colleague.Work());
  driver.Type(u"0");
  Tab();
  // The 510 is the typed easting, the 601 the colleague's northing. Had the form stored all it
  // showed, the northing would be 600 again.
  EXPECT_EQ(Place(), "7 510.000000 601.000000 nan");
  EXPECT_EQ(Shown(IDC_NORTHING), u"601.000");
}

// M0 and cofactors are made of both deviations.
TEST_F(PointToolBesideColleague, OneDeviationLeavesTheOther) {
  Open(NewPoint(u"7", 500, 600).As<ISurveyObject>());
  driver.Key('Q', {ui::VK_MENU});
  Type(IDC_DEVIATION, u"0.05");
  Tab();
  ASSERT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  StartEditing();
  ASSERT_TRUE(colleague.Work());
  Type(IDC_HEIGHT_DEVIATION, u"0.07");
  Tab();
  // The colleague's M0 of 0.5 with the cofactors of 0.5 each makes a deviation of 0.500. The
  // height's deviation is worked into these values, so they have to be read again first; with the
  // old ones, 0.050 would come back.
  EXPECT_EQ(Shown(IDC_DEVIATION), u"0.500");
  EXPECT_EQ(Shown(IDC_HEIGHT_DEVIATION), u"0.070");
}

// Needs a server workspace, because projects are locked here and the dataset is registered as
// versioned.
struct SharedPoint : EditedPoints {
  SharedPoint() : EditedPoints({CLSID_PointModel}, 26943, fieldpages::testing::NewServerWorkspace()) {}
};

// A colleague has locked the point's project.
TEST_F(SharedPoint, TakesCoordinatesOfOnesOwnProject) {
  const Ref<ISurvey> walls = NewSurvey(u"Walls");
  // Both projects are locked by the user at first, as the point and its coordinates still have to
  // be made in them.
  for (const auto& each : {walls, survey}) ASSERT_EQ(each.As<ISurveyLock>()->Lock(), S_OK);
  const Ref<IKVPoint> point = NewPoint(u"A", 1000, 2000);
  ASSERT_EQ(point->AddCoordinate(NewCoordinate(1030, 2000, {}, walls)), S_OK);
  Store(point);
  ASSERT_EQ(survey.As<ISurveyLock>()->Unlock(), S_OK);
  // Writes another name into the lock directly, in place of a second user. From here the point's
  // project is the colleague's, while "Walls" is still locked by this one.
  ASSERT_EQ(survey.As<ISurveyInternal>()->WriteValue(voskSurveySFLockedBy, Variant(u"bob")), S_OK);
  // Comes after the preparation and before Start(), which begins the editing.
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  Start();
  Ref<ISurveyEditor> surveys;
  const auto shown = New<ISingleObjectResultSetDef>(CLSID_SingleObjectResultSetDef);
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  ASSERT_EQ(shown->SetObject(String(u"XY-Point").get(), point.As<ISurveyObject>()), S_OK);
  ASSERT_EQ(surveys->NewResultSet(nullptr, shown, voskSurveyRSViewDetail, nullptr), S_OK);
  ASSERT_EQ(surveys.As<ISurveyExplorer>()->Open(), S_OK);
  driver.Idle();
  driver.Key('M', {ui::VK_MENU});
  const ui::HWND projects = driver.Control(IDC_PROJECTS), coordinates = driver.Control(IDC_COORDINATES);
  // Chooses a project, types over the easting in its first row and gives the table as text,
  // whether the number was taken or not.
  const auto correct = [&](int project, std::u16string_view easting) {
    driver.Click(projects, {30, 26 + 17 * project});
    driver.Click(coordinates, {270, 26});
    driver.Type(easting);
    driver.Key(ui::VK_TAB);
    return Rows(ui::GetParent(coordinates), IDC_COORDINATES);
  };
  driver.Picture("shared_point");
  // "Imported|yes|yes|" has 17 characters and the number 8, so 25 leave out the unit and the
  // northing. The 1001 had no effect, as the project belongs to the colleague.
  EXPECT_EQ(correct(0, u"1001").substr(0, 25), "Imported|yes|yes|1000.000");
  EXPECT_EQ(NextUndo(), u"");
  // The same point can be changed in the other project: the lock of the coordinate's project
  // decides, not that of the point's.
  EXPECT_EQ(correct(1, u"1031").substr(0, 25), "Imported|yes|yes|1031.000");
  driver.Picture("shared_point_corrected");
  EXPECT_EQ(NextUndo(), u"Store Easting value");
}

}  // namespace
}  // namespace markcraft
