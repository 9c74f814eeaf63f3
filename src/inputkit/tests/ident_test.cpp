// Objects named in one line.
#include "common/controls/testing/grid_text.h"
#include "common/packages/point_prefix.h"
#include "common/packages/testing/package_dataset.h"
#include "idl/fieldstore_private.h"
#include "idl/inputkit.h"
#include "inputkit/ident/ident_line.h"
#include "inputkit/tests/control_form.h"
#include "os/numbers.h"
#include "ui/controls/rich_line.h"

namespace inputkit::testing {
namespace {

using namespace package_testing;

// The second field is hidden and takes no room, so the text is "Point" at 0 to 4, "P1" at 6 and 7
// and "1001" from 9 on. The place right after a field still belongs to it, as 5 does to "Point"; a
// place past the end goes to the last field, and a negative one to none.
TEST(IdentLine, PlacesBelongToFields) {
  const IdentLine line({{u"Point"}, {u"x", false}, {u"P1"}, {u"1001"}}, u" ");
  EXPECT_EQ(line.Text(), u"Point P1 1001");
  const std::pair<int, int> places[] = {{0, 0}, {5, 0},  {6, 2},  {8, 2},
                                        {9, 3}, {13, 3}, {99, 3}, {-1, kNoField}};
  for (const auto& [position, field] : places) EXPECT_EQ(line.FieldAt(position), field) << position;
  // Going forward passes over the hidden field 1; going back from the first field finds nothing.
  EXPECT_EQ(line.NextField(0, false), 2);
  EXPECT_EQ(line.NextField(0, true), kNoField);
  // In "a--b" place 1 is the end of "a" and 3 the start of "b". Place 2 lies inside the gap and
  // belongs to neither, so the caret has to go from 1 straight to 3.
  EXPECT_EQ(IdentLine({{u"a"}, {u"b"}}, u"--").FieldAt(2), kNoField);
  EXPECT_EQ(IdentLine({{u"a"}, {u"b"}}, u"--").NextPlace(1, false), 3);
}

// `from` and `to` are the selection within the text "12"; where they are equal they are the caret.
// An edit asks for completion when a character was typed and the caret ends up behind the last
// one. Deleting never does, or the text just removed could come right back.
TEST(IdentLine, KeysChangeOneField) {
  const struct {
    std::size_t from, to;
    EditKey key;
    const char16_t* result;  // with the caret; null: nothing happens
    bool completes;
  } cases[] = {{0, 0, EditKey::kBackspace, nullptr, false}, {2, 2, EditKey::kDelete, nullptr, false},
               {2, 2, EditKey::kBackspace, u"1|", false},   {0, 0, EditKey::kDelete, u"|2", false},
               {1, 2, EditKey::kDelete, u"1|", false},      {1, 2, EditKey::kCharacter, u"1x|", true},
               {1, 1, EditKey::kCharacter, u"1x|2", false}, {0, 2, EditKey::kCharacter, u"x|", true}};
  for (const auto& given : cases) {
    FieldEdit edit;
    // False means that the key has nothing to act on within the field: Backspace at its start or
    // Delete at its end. `edit` isn't looked at then.
    ASSERT_EQ(EditField(u"12", given.from, given.to, given.key, u'x', &edit), given.result != nullptr);
    if (!given.result) continue;
    EXPECT_EQ(edit.before + u"|" + edit.after, given.result);
    EXPECT_EQ(edit.completes, given.completes);
  }
}

// Twelve surveys are needed: with P1 to P12 as their prefixes, "P1" is both a prefix of its own
// and the beginning of P10, P11 and P12. `last` ends as survey 12, and points are mostly put
// there, so that the short match alone doesn't find them.
struct Identification : PackageDataset {
  void SetUp() override {
    ASSERT_TRUE(ident);
    points = Class<ISurveyClass>(u"Point");
    for (int i = 2; i <= 12; ++i) last = NewSurvey((u"S" + os::Digits(i)).c_str());
  }
  // As tools do: the survey's prefix and the point's name.
  void Prepare(FieldStyleSettings className = fsHidden) {
    int32_t name = -1;
    EXPECT_EQ(points.As<ISchema>()->FindField(String(u"Name").get(), &name), S_OK);
    EXPECT_EQ(ident->AddClass(points, 2, VARIANT_FALSE, className), S_OK);
    EXPECT_EQ(ident->SetFieldDef(points, 0, ftSurveyID, -1, nullptr, fsEdit), S_OK);
    EXPECT_EQ(ident->SetFieldDef(points, 1, ftCustom, name, nullptr, fsEdit), S_OK);
    EXPECT_EQ(ident->InitByClass(points), S_OK);
    // Setting up may send events as well; the tests compare the log exactly, so it starts empty.
    form.TakeLog();
  }
  ui::HWND text() { return ui::GetDlgItem(form.window(), 5518); }
  std::u16string Line() { return ui::GetWindowText(text()); }
  std::u16string Selected() { return ui::FindHandler<ui::RichLine>(text())->Content().SelectedText(); }
  // Starts from a value of its own, so a failed call doesn't leave the state undefined.
  IdentStateSettings State() {
    IdentStateSettings state = issError;
    EXPECT_EQ(ident->get_IdentState(&state), S_OK);
    return state;
  }
  int32_t Found() {
    int32_t id = 0;
    EXPECT_EQ(ident->get_IdentObjectID(&id), S_OK);
    return id;
  }
  static int32_t IdOf(const Ref<IKVPoint>& point) {
    int32_t id = 0;
    EXPECT_EQ(point.As<ISurveyObject>()->get_ID(&id), S_OK);
    return id;
  }

  // The order matters: `ident` is asked from the control that `form` has opened. Members go in
  // reverse order, so the references are released before the form closes.
  ControlForm form{u"voskQuarto.Kelvar.SurveyObjectIdent", {5, 20, 90, 32}, DIID_ISurveyObjectIdentEvents};
  Ref<ISurveyObjectIdent> ident = form.As<ISurveyObjectIdent>();
  Ref<ISurveyClass> points;
  Ref<ISurvey> last;
};

// The name is typed as " 7 " and still has to find the point called "7".
TEST_F(Identification, BlanksAroundANameMakeNoOtherOne) {
  const Ref<IKVPoint> seven = NewPoint(u"7", last);
  Prepare();
  // The focus starts in the field before the control. This Tab enters the line at the survey, and
  // the next one moves on to the point's name within the control.
  form.Key(ui::VK_TAB);
  form.driver.Type(u"p12");
  form.Key(ui::VK_TAB);
  form.driver.Type(u" 7 ");
  EXPECT_EQ(Found(), IdOf(seven));
}

// Others begin so, or differ in case.
TEST_F(Identification, WhatIsTypedWholeIsMeant) {
  Class<ISurveyClassInternal>(u"Point")->SetSkipKeyCheck(VARIANT_TRUE);  // as imports do
  // Two names that differ in case alone are normally refused as duplicates; the check is off so
  // that both can exist.
  NewPoint(u"a1", last);
  const Ref<IKVPoint> point = NewPoint(u"A1", last);
  ASSERT_EQ(common::PutPointPrefix(survey, u"T2"), S_OK);
  ASSERT_EQ(common::PutPointPrefix(last, u"T"), S_OK);
  Prepare();
  form.Key(ui::VK_TAB);
  // "T" is also the beginning of survey 1's prefix T2, but as a whole it is the prefix of `last`,
  // and that one has to win. In the same way "A1" must find the point of exactly that case.
  form.driver.Type(u"T");
  form.Key(ui::VK_TAB);
  form.driver.Type(u"A1");
  EXPECT_EQ(Line(), u"T A1");
  EXPECT_EQ(Found(), IdOf(point));
}

// Follows the line through one entry, key by key. The state goes from error while no survey is
// named, to existing when survey and name lead to a point, and to new when the survey is known but
// the name is free.
TEST_F(Identification, APointIsNamedByTyping) {
  const Ref<IKVPoint> seven = NewPoint(u"7", last);
  Prepare();
  EXPECT_EQ(State(), issError) << "no survey yet";
  form.Key(ui::VK_TAB);
  // One letter is completed to the first prefix that fits, in its own case, and the added "1" is
  // selected.
  form.driver.Type(u"p");
  EXPECT_EQ(Line(), u"P1 ");
  EXPECT_EQ(Selected(), u"1") << "what was added gives way to the next key";
  // This "1" replaces the selected one: the text stays the same, but now it is typed and the caret
  // is behind it. Therefore the "2" that follows is appended and gives P12.
  form.driver.Type(u"1");
  EXPECT_EQ(Line(), u"P1 ");
  form.driver.Type(u"2");
  EXPECT_EQ(Line(), u"P12 ");
  form.Key(ui::VK_TAB);
  form.driver.Type(u"7");
  EXPECT_EQ(State(), issExisting);
  EXPECT_EQ(Found(), IdOf(seven));
  form.Save("ident_existing");
  // There is a point 7 but none called 78 in survey 12, so the same line changes from an existing
  // point to a new one.
  form.driver.Type(u"8");
  EXPECT_EQ(Line(), u"P12 78");
  EXPECT_EQ(State(), issNew);
  form.Save("ident_new");
  form.driver.Type(u"\x01");  // Ctrl+A
  EXPECT_EQ(Selected(), u"78") << "the field, not the whole line";
  form.Key(ui::VK_HOME);
  ui::FocusControl(text());  // as forms do after an undo
  EXPECT_EQ(Selected(), u"78");
  // Home goes to the start of the name, not of the line, and Backspace there must not eat the gap
  // or the survey before it.
  form.Key(ui::VK_HOME);
  form.Key(ui::VK_BACK);
  EXPECT_EQ(Line(), u"P12 78") << "fields end at their gaps";
  // Event 3 comes on entering. Then `2` carries the number of the changed field: P1 and P12 for
  // field 0, "7" and "78" for field 1. The "1" typed over the selected "1" sends nothing, as the
  // value was P1 already.
  EXPECT_EQ(form.TakeLog(), "3 2(0) 2(0) 2(1) 2(1) ");
  // Back in the survey field a "2" makes P122, which no survey has. The whole line is wrong then,
  // although the name is untouched; taking the "2" away makes it a new point again.
  form.Key(ui::VK_TAB, {ui::VK_SHIFT});
  form.Key(ui::VK_END);
  form.driver.Type(u"2");
  EXPECT_EQ(Line(), u"P122 78");
  EXPECT_EQ(State(), issError);
  form.Save("ident_wrong");
  VARIANT_BOOL valid = VARIANT_TRUE;
  EXPECT_EQ(ident->get_FieldTextValid(0, &valid), S_OK);
  EXPECT_FALSE(valid);
  form.Key(ui::VK_BACK);
  EXPECT_EQ(State(), issNew);
  // The caret is behind P12. Right takes it over the gap to the start of "78", so Delete removes
  // the "7" and not the gap.
  form.Key(ui::VK_RIGHT);
  form.Key(ui::VK_DELETE);
  EXPECT_EQ(Line(), u"P12 8") << "Right goes over the gap";
  form.TakeLog();
  // From the last field Tab leaves the control, which sends event 4.
  form.Key(ui::VK_TAB);
  EXPECT_EQ(form.Focused(), ControlForm::kAfter);
  EXPECT_EQ(form.TakeLog(), "4 ");
  form.driver.RightClick(text(), {70, 5});
  form.driver.Type(u"9");
  EXPECT_EQ(Line(), u"P12 89");
}

// People call fields of their own as they like.
TEST_F(Identification, AFieldMayBeCalledLikeAWordOfTheDatabase) {
  // ORDER is a reserved word in SQL. Searching by this field works only if its name reaches the
  // database as a name.
  const Ref<ISchema> schema = points.As<ISchema>();
  int32_t order = -1;
  ASSERT_EQ(schema->AddField(NewField(u"Order", hostFieldInteger), nullptr), S_OK);
  ASSERT_EQ(schema->FindField(String(u"Order").get(), &order), S_OK);
  const Ref<IKVPoint> point = NewPoint(u"1");
  ASSERT_EQ(point.As<ISurveyObject>()->put_Value(order, Variant(17)), S_OK);
  ASSERT_EQ(point.As<ISurveyObject>()->Store(), S_OK);
  // The class gets just one field here, the new one, so what is typed is looked up by its value 17
  // alone.
  EXPECT_EQ(ident->AddClass(points, 1, VARIANT_FALSE, fsHidden), S_OK);
  EXPECT_EQ(ident->SetFieldDef(points, 0, ftCustom, order, nullptr, fsEdit), S_OK);
  EXPECT_EQ(ident->InitByClass(points), S_OK);
  form.Key(ui::VK_TAB);
  form.driver.Type(u"17");
  EXPECT_EQ(Found(), IdOf(point));
}

TEST_F(Identification, ASurveyWithoutPrefixIsPassedOver) {
  Ref<IHostIdentifier> package;
  Ref<ISurveyExtension> prefix;
  int32_t id = 0;
  ASSERT_EQ(common::CreateUID(CLSID_SurveyExtensionPointPkg, &package), S_OK);
  ASSERT_EQ(last.As<ISurveyExtensionManager>()->FindExtension(package, prefix.Out()), S_OK);
  ASSERT_EQ(prefix.As<ISurveyExtensionPointPkg>()->put_Prefix(String(u"").get()), S_OK);
  // The survey is given by its id below, since there is no prefix to type. With the survey set,
  // one Tab is enough: the "7" goes into the name.
  const Ref<IKVPoint> seven = NewPoint(u"7", last);
  Prepare();
  ASSERT_EQ(last->get_ID(&id), S_OK);
  ASSERT_EQ(ident->put_FieldData(0, Variant(id)), S_OK);
  form.Key(ui::VK_TAB);
  form.driver.Type(u"7");
  EXPECT_EQ(Found(), IdOf(seven));
}

// A deleted survey stays while others use its points, and its prefix is free again.
TEST_F(Identification, WhatIsTypedFindsNoDeletedSurvey) {
  const Ref<ISurvey> gone = NewSurvey(u"Two"), next = NewSurvey(u"Three");
  const Ref<IKVPoint> used = NewPoint(u"1", gone), seven = NewPoint(u"7", next);
  for (const auto& one : {gone, next}) ASSERT_EQ(common::PutPointPrefix(one, u"Q"), S_OK);
  // The coordinate makes the point one that is in use, so deleting its survey answers S_FALSE and
  // leaves it in the database.
  ASSERT_EQ(used->AddCoordinate(NewCoordinate(500, 600)), S_OK);
  Store(used);
  ASSERT_EQ(gone->Delete(), S_FALSE);
  Prepare();
  form.Key(ui::VK_TAB);
  // Both surveys have the prefix Q; typing must lead to the one that isn't deleted.
  form.driver.Type(u"q");
  form.Key(ui::VK_TAB);
  form.driver.Type(u"7");
  EXPECT_EQ(Line(), u"Q 7");
  EXPECT_EQ(Found(), IdOf(seven));
  // An object handed over directly is shown even if its survey is deleted: the rule holds for
  // typed text, not for what is there already.
  EXPECT_EQ(ident->InitByObject(used.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(Line(), u"Q 1") << "still named";
  EXPECT_EQ(State(), issExisting);
  form.Key(ui::VK_TAB, {ui::VK_SHIFT});
  form.TakeLog();
  // The text stays "Q", but its value changes from the deleted survey to the other, so the event
  // has to come. That survey has no point 1, hence the new state.
  form.driver.Type(u"q");
  EXPECT_EQ(form.TakeLog(), "2(0) ") << "another survey, though the text is the same";
  EXPECT_EQ(State(), issNew);
}

// An import may bring them while the form is open.
TEST_F(Identification, ANewSurveyCanBeTyped) {
  Prepare();
  // The survey is added after the line was set up and becomes number 13. Prefixes read during
  // `Prepare` would not contain it.
  const Ref<IKVPoint> seven = NewPoint(u"7", NewSurvey(u"Later"));
  form.Key(ui::VK_TAB);
  form.driver.Type(u"p13");
  form.Key(ui::VK_TAB);
  form.driver.Type(u"7");
  EXPECT_EQ(Found(), IdOf(seven));
}

// Two surveys share the prefix Q, so the text alone doesn't tell which is meant. The value from
// `InitByObject` must survive when the same text is typed once more; a fresh search could switch
// to the other survey, and the point would be lost.
TEST_F(Identification, ATextTypedAgainKeepsItsValue) {
  const Ref<ISurvey> second = NewSurvey(u"Second");
  const Ref<IKVPoint> point = NewPoint(u"1", second);
  for (const auto& one : {last, second}) ASSERT_EQ(common::PutPointPrefix(one, u"Q"), S_OK);
  Prepare();
  EXPECT_EQ(ident->InitByObject(point.As<ISurveyObject>()), S_OK);
  form.Key(ui::VK_TAB);
  form.Key(ui::VK_TAB, {ui::VK_SHIFT});
  EXPECT_EQ(Selected(), u"Q");
  form.TakeLog();
  form.driver.Type(u"Q");
  EXPECT_EQ(form.TakeLog(), "");
  EXPECT_EQ(Found(), IdOf(point));
}

TEST_F(Identification, ObjectsAndValuesAreShownAsTheyAre) {
  // The name has a quote, which could end a string in a query, and a blank, which is also what
  // separates the fields.
  const Ref<IKVPoint> point = NewPoint(u"O'Hara 5", last);
  Prepare(fsLocked);
  EXPECT_EQ(ident->InitByObject(point.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(Line(), u"Point P12 O'Hara 5");
  EXPECT_EQ(Found(), IdOf(point));
  // With the locked style the class's name is part of the line but can't be edited, and the cursor
  // tells the two kinds of field apart.
  form.driver.MoveTo(text(), {5, 5});
  EXPECT_EQ(ui::GetHotSpot(ui::GetCursor()), (ui::Point{4, 9})) << "a padlock over the class's name";
  form.driver.MoveTo(text(), {70, 5});
  EXPECT_EQ(ui::GetCursor(), ui::LoadSystemCursor(ui::IDC_IBEAM));
  // The data of a survey field is the survey's id, 12, and not the prefix shown.
  Variant survey;
  EXPECT_EQ(ident->get_FieldData(0, survey.Out()), S_OK);
  EXPECT_EQ(survey.lVal, 12);
  // Survey 1 has no point of this name, so the line means a new one until survey 12 is put back.
  EXPECT_EQ(ident->put_FieldData(0, Variant(1)), S_OK);
  EXPECT_EQ(State(), issNew);
  EXPECT_EQ(ident->put_FieldData(0, Variant(12)), S_OK);
  EXPECT_EQ(Found(), IdOf(point)) << "found again, quote and all";

  // The point is renamed behind the control's back; the line follows when it is told to refresh.
  EXPECT_EQ(point->put_Name(String(u"6").get()), S_OK);
  EXPECT_EQ(point.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(ident->RefreshText(), S_OK);
  EXPECT_EQ(Line(), u"Point P12 6");

  // Neither a missing object nor one of a class that wasn't added may disturb what the line
  // already holds.
  EXPECT_EQ(ident->InitByObject(nullptr), E_INVALIDARG);
  EXPECT_EQ(ident->InitByObject(NewCoordinate(1, 2).As<ISurveyObject>()), E_INVALIDARG);
  EXPECT_EQ(Line(), u"Point P12 6");
  EXPECT_EQ(Found(), IdOf(point)) << "as the line says";
  // Locking stops the keyboard, but `Clear` from the program still works.
  EXPECT_EQ(ident->put_Locked(VARIANT_TRUE), S_OK);
  form.Key(ui::VK_TAB);
  form.driver.Type(u"9");
  EXPECT_EQ(Line(), u"Point P12 6");
  form.Save("ident_locked");
  EXPECT_EQ(ident->Clear(), S_OK);
  EXPECT_EQ(Line(), u"");
  EXPECT_EQ(State(), issError);
}

// ---- the list of objects

struct Browsing : Identification {
  // The names are added out of order, so a sorted list is the control's doing. 7a goes to another
  // survey and must stay out of lists for survey 12. As the survey is set, the Tab leads right to
  // the name.
  void SetUp() override {
    Identification::SetUp();
    for (const char16_t* name : {u"8", u"70", u"7", u"71"}) NewPoint(name, last);
    NewPoint(u"7a");
    Prepare();
    EXPECT_EQ(ident->put_MiniBrowser(VARIANT_TRUE), S_OK);
    PutSurvey(12);
    form.Key(ui::VK_TAB);
    form.TakeLog();
  }
  void PutSurvey(int32_t id) { EXPECT_EQ(ident->put_FieldData(0, Variant(id)), S_OK); }
  ui::HWND button() { return ui::GetDlgItem(form.window(), 5519); }
  // Looks at the active window and returns 0 unless it holds the grid, which the tests read as the
  // list being closed.
  ui::HWND list() {
    const ui::HWND active = form.driver.Active();
    return ui::GetDlgItem(active, 5526) ? active : 0;
  }
  Ref<IUltraGrid> Objects() { return ui::GetDlgControl<IUltraGrid>(list(), 5526); }
  Ref<IPropertyEdit> Properties() { return ui::GetDlgControl<IPropertyEdit>(list(), 5525); }
  std::string Listed() { return gridworks::testing::TextOf(Objects()); }
  // Clicks on objects are given relative to this window, the grid's data region, so its other
  // regions don't shift them.
  ui::HWND Cells() {
    int32_t cells = 0;
    EXPECT_EQ(Objects()->get_RegionHwnd(crData, &cells), S_OK);
    return static_cast<ui::HWND>(cells);
  }
};

TEST_F(Browsing, TheButtonListsWhatFitsAndADoubleClickTakesIt) {
  // What is in the line narrows the list: of survey 12 the points 7, 70 and 71 begin with "7",
  // while 8 doesn't.
  form.driver.Type(u"7");
  form.Save("browse_button");
  form.TakeLog();
  form.driver.Click(button());
  ASSERT_NE(list(), 0u);
  EXPECT_EQ(Listed(), "P12|7\nP12|70\nP12|71\n");
  form.driver.Picture("browse_window");
  com::String text;
  EXPECT_EQ(Properties()->get_Text(Variant(1), text.Out()), S_OK);
  EXPECT_EQ(text, u"7");
  // The first place lies below the three rows, and a double click there neither takes anything nor
  // closes the list. The second hits the row of 70.
  form.driver.DoubleClick(Cells(), {20, 150});
  ASSERT_NE(list(), 0u) << "no object lies there";
  form.driver.DoubleClick(Cells(), {20, 25});
  EXPECT_EQ(list(), 0u);
  EXPECT_EQ(Line(), u"P12 70");
  EXPECT_EQ(State(), issExisting);
  EXPECT_EQ(form.TakeLog(), "2(1) ");
  form.driver.Type(u"1");
  EXPECT_EQ(Line(), u"P12 701") << "typing goes on in the line";

  // The button opens the list and closes it again; a click into another field closes it too and
  // counts as leaving the control, once.
  form.driver.Click(button());
  EXPECT_NE(list(), 0u);
  form.driver.Click(button());
  EXPECT_EQ(list(), 0u);
  form.driver.Click(button());
  form.TakeLog();
  form.driver.Click(ui::GetDlgItem(ui::GetTopLevel(form.window()), ControlForm::kBefore));
  EXPECT_EQ(list(), 0u);
  EXPECT_EQ(form.TakeLog(), "4 ");
}

TEST_F(Browsing, KeysOpenItGoThroughItAndTakeOne) {
  form.Key(ui::VK_F4);
  // Names are sorted as texts, which puts 70 and 71 before 8.
  EXPECT_EQ(Listed(), "P12|7\nP12|70\nP12|71\nP12|8\n");
  // Five steps through four rows: the selection stops at the last one instead of starting over.
  for (int i = 0; i < 5; ++i) form.Key(ui::VK_DOWN);
  form.driver.Picture("browse_by_keys");
  form.Key(ui::VK_RETURN);
  EXPECT_EQ(list(), 0u);
  EXPECT_EQ(Line(), u"P12 8");
  EXPECT_EQ(form.TakeLog(), "2(1) ") << "the focus has never left";
  // A modifier of 0 means the key alone. Each of these four closes what Alt+Down has opened, and
  // afterwards the line is unchanged and no event was sent.
  for (const auto& [key, modifier] :
       {std::pair{ui::VK_ESCAPE, 0}, {ui::VK_RETURN, 0}, {ui::VK_F4, 0}, {ui::VK_UP, ui::VK_MENU}}) {
    form.Key(ui::VK_DOWN, {ui::VK_MENU});
    EXPECT_NE(list(), 0u);
    if (modifier) {
      form.Key(key, {static_cast<ui::UINT>(modifier)});
    } else {
      form.Key(key);
    }
    EXPECT_EQ(list(), 0u) << key;
  }
  EXPECT_EQ(Line(), u"P12 8");
  EXPECT_EQ(form.TakeLog(), "");
}

// Texts fit by their beginning, whatever their case; deleted surveys can't be typed, so they aren't listed.
TEST_F(Browsing, FieldsWithoutAValueLeaveAll) {
  // This survey is deleted but kept because its point is in use. Its point 7gone must be missing
  // from each list below.
  const Ref<ISurvey> gone = NewSurvey(u"Gone");
  const Ref<IKVPoint> used = NewPoint(u"7gone", gone);
  ASSERT_EQ(used->AddCoordinate(NewCoordinate(500, 600)), S_OK);
  Store(used);
  ASSERT_EQ(gone->Delete(), S_FALSE);
  NewPoint(u"A1", last);
  NewPoint(u"a%2", last);
  EXPECT_EQ(ident->put_FieldData(0, Variant::Null()), S_OK);
  // Null and a text of blanks both count as no value, so neither field limits the list. It is
  // sorted by survey first and then by name, without regard to case.
  for (const Variant& none : {Variant::Null(), Variant(u" ")}) {
    EXPECT_EQ(ident->put_FieldData(1, none), S_OK);
    form.Key(ui::VK_F4);
    EXPECT_EQ(Listed(), "P1|7a\nP12|7\nP12|70\nP12|71\nP12|8\nP12|a%2\nP12|A1\n");
    form.Key(ui::VK_ESCAPE);
  }
  // "A" fits a%2 and A1 but not 7a, which merely contains the letter.
  EXPECT_EQ(ident->put_FieldData(1, Variant(u"A")), S_OK);
  form.Key(ui::VK_F4);
  EXPECT_EQ(Listed(), "P12|a%2\nP12|A1\n");
  form.Key(ui::VK_ESCAPE);
  EXPECT_EQ(ident->put_MaxListItems(1), S_OK);
  form.Key(ui::VK_F4);
  EXPECT_EQ(Listed(), "P12|a%2\n");
}

// Escape and Return belong first to the edit that is open in the window. Only without one do they
// close it, as the test before shows. Ending an edit changes the list but not the line, and the
// form hears nothing until an object is taken.
TEST_F(Browsing, TypingInTheWindowNarrowsTheListAndLeavesTheLine) {
  form.Key(ui::VK_F4);
  form.Key(ui::VK_DOWN);
  form.driver.Type(u"x");
  form.Key(ui::VK_ESCAPE);
  ASSERT_NE(list(), 0u) << "it was the edit that ended";
  form.driver.Type(u"7");
  form.Key(ui::VK_RETURN);
  ASSERT_NE(list(), 0u);
  EXPECT_EQ(Listed(), "P12|7\nP12|70\nP12|71\n");
  EXPECT_EQ(Line(), u"P12 ");
  EXPECT_EQ(form.TakeLog(), "");
}

TEST_F(Browsing, AnotherClassIsChosenInTheWindow) {
  const Ref<ISurveyClass> coordinates = Class<ISurveyClass>(u"Coordinate");
  ASSERT_EQ(NewCoordinate(1, 2).As<ISurveyObject>()->Store(), S_OK);
  // `SetUp` has prepared the line with the class hidden. It is cleared and prepared anew with a
  // class field that can be edited, as a second class is to be chosen there.
  EXPECT_EQ(ident->Clear(), S_OK);
  Prepare(fsEdit);
  EXPECT_EQ(ident->AddClass(coordinates, 1, VARIANT_FALSE, fsEdit), S_OK);
  // A coordinate has no name to type, so its one field is its id.
  EXPECT_EQ(ident->SetFieldDef(coordinates, 0, ftID, -1, nullptr, fsEdit), S_OK);
  form.Key(ui::VK_F4);
  form.driver.Type(u"c");
  form.Key(ui::VK_RETURN);
  EXPECT_EQ(Listed(), "1\n");
  // Choosing the class in the window is still no change of the line. Taking the object is: event 1
  // comes first, then 2 for the first field of the new class.
  EXPECT_EQ(form.TakeLog(), "");
  form.driver.DoubleClick(Cells(), {20, 5});
  EXPECT_EQ(Line(), u"Coordinate 1");
  EXPECT_EQ(form.TakeLog(), "1 2(0) ");
}

TEST_F(Browsing, ItReadsAsFarAsSomebodyLooks) {
  // These 60 and the four from `SetUp` make the 64 expected at the end. At first fewer than ten
  // are read for five visible rows; scrolling fetches the rest.
  for (int i = 100; i < 160; ++i) NewPoint(os::Digits(i).c_str(), last);
  EXPECT_EQ(ident->put_VisibleListItems(5), S_OK);
  form.Key(ui::VK_F4);
  int32_t count = 0;
  EXPECT_EQ(Objects()->get_RowCount(&count), S_OK);
  EXPECT_LT(count, 10);
  for (int i = 0; i < 40; ++i) form.driver.Wheel(Cells(), {20, 25}, -1);
  EXPECT_EQ(Objects()->get_RowCount(&count), S_OK);
  EXPECT_EQ(count, 64);
  EXPECT_TRUE(Listed().ends_with("P12|159\nP12|7\nP12|70\nP12|71\nP12|8\n"));
}

TEST_F(Browsing, ItGoesWithTheLineAndStaysOnTheScreen) {
  const ui::HWND dialog = ui::GetTopLevel(form.window());
  const ui::Rect area = ui::GetWorkArea(), own = ui::GetWindowRect(dialog);
  // In the lower right corner there is no room below the line, so the list has to open above it:
  // its bottom meets the line's top, and the left edges agree.
  ui::SetWindowPos(dialog, 0,
                   ui::Rect::At({area.right - own.Width(), area.bottom - own.Height()}, own.GetSize()),
                   ui::SWP_NOZORDER);
  form.Key(ui::VK_F4);
  form.driver.Picture("browse_at_the_edge");
  const ui::Rect line = ui::GetWindowRect(form.window());
  EXPECT_EQ(ui::GetWindowRect(list()).bottom, line.top);
  EXPECT_EQ(ui::GetWindowRect(list()).left, line.left);
  // A new start of the line, locking, and deactivating the control each close an open list, which
  // would otherwise offer objects for a line that can't take them.
  EXPECT_EQ(ident->InitByClass(points), S_OK);
  EXPECT_EQ(list(), 0u);
  form.Key(ui::VK_F4);
  EXPECT_NE(list(), 0u);
  EXPECT_EQ(ident->put_Locked(VARIANT_TRUE), S_OK);
  EXPECT_EQ(list(), 0u);
  form.Key(ui::VK_F4);
  form.driver.Click(button());
  EXPECT_EQ(list(), 0u);
  form.Save("browse_locked");
  EXPECT_EQ(ident->put_Locked(VARIANT_FALSE), S_OK);
  // Without the browser the button is gone altogether and F4 does nothing; switching it on again
  // brings the list back.
  EXPECT_EQ(ident->put_MiniBrowser(VARIANT_FALSE), S_OK);
  EXPECT_EQ(button(), 0u);
  form.Key(ui::VK_F4);
  EXPECT_EQ(list(), 0u);
  EXPECT_EQ(ident->put_MiniBrowser(VARIANT_TRUE), S_OK);
  form.Key(ui::VK_F4);
  EXPECT_NE(list(), 0u);
  EXPECT_EQ(form.control()->Deactivate(), S_OK);
  EXPECT_EQ(list(), 0u);
}

TEST_F(Browsing, AFormMayCloseWhenItHasItsObject) {
  com::Listener closes;
  // The handler destroys the whole form while the control is still sending its event, so the
  // control must not rely on its windows once the call returns.
  closes.Connect(
      ident,
      [&](int32_t, const com::Arguments&, VARIANT*) { ui::DestroyWindow(ui::GetTopLevel(form.window())); },
      DIID_ISurveyObjectIdentEvents);
  form.Key(ui::VK_F4);
  // Fetched in advance, since `Cells` needs the open list. Giving up `ident` then makes sure that
  // this reference doesn't keep the control alive through the closing.
  const ui::HWND cells = Cells();
  ident.Reset();
  form.driver.DoubleClick(cells, {20, 25});
  EXPECT_FALSE(ui::IsWindow(cells));
}

}  // namespace
}  // namespace inputkit::testing
