/*
 * Plays whole sessions against a test host and checks what the sketch stores, how operations
 * become undo steps, which project is the target, and what the explorer shows. SketchTest makes
 * objects in memory, stores them through the sketch and compares counts and steps. ResultSetTest
 * describes lists by class, gives them to the editor as result sets, and works the explorer's
 * windows through the driver. Many of these tests let the driver idle between a change and the
 * look at the windows. Some add a helper as a first base, which has to be at work before the
 * editor is set up.
 */
#include "common/editing/testing/survey_editor.h"

#include "com/events.h"
#include "common/editing/feature_vertices.h"
#include "geodb/testing/busy_database.h"
#include "idl/calcweb.h"
#include "os/locale.h"
#include "survey_editor/testing/installed_servers.h"
#include "survey_editor/testing/told_events.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tree_view.h"

namespace survey_editor {

using namespace editor_testing;

namespace {

// No object gives an empty name, which the tests read as "nothing is active".
std::u16string NameOf(ISurveyObject* object) {
  String name;
  if (object) com::Query<IKVPoint>(object)->get_Name(name.Out());
  return name.str();
}

struct SketchTest : EditorTest {
  // The point exists in memory only: it isn't counted in its class until the sketch has stored it.
  Ref<ISurveyObject> NewObject(const char16_t* name) {
    Ref<ISurveyPoint> point;
    EXPECT_EQ(Class<ISurveyPointClass>(u"Point")->NewSurveyPoint(survey, point.Out()), S_OK);
    EXPECT_EQ(point.As<IKVPoint>()->put_Name(String(name).get()), S_OK);
    return point;
  }
  IHostEditor& host() { return application->editor(); }
};

TEST_F(SketchTest, AnOperationIsOneStepWithAllThatFollowsFromIt) {
  StartEditing();
  ASSERT_EQ(sketch->StartOperation(), S_OK);
  // S_FALSE says that an operation is open already. Nothing is nested, so the one StopOperation
  // below ends it and a second has nothing to stop.
  EXPECT_EQ(sketch->StartOperation(), S_FALSE);
  const Ref<ISurveyObject> point = NewObject(u"A");
  ASSERT_EQ(sketch->StoreObject(point), S_OK);
  ASSERT_EQ(point.As<IKVPoint>()->AddCoordinate(NewCoordinate(1000, 2000)), S_OK);
  ASSERT_EQ(sketch->AddObject(point), S_OK);
  ASSERT_EQ(sketch->UpdateObjects(), S_OK);
  EXPECT_EQ(Number(point.As<IKVPoint>(), &ISurveyCoordinate::get_Easting), 1000)
      << "the coordinate is current";
  ASSERT_EQ(sketch->StopOperation(String(u"Create point").get()), S_OK);
  EXPECT_EQ(sketch->StopOperation(nullptr), S_FALSE);
  // One step reads "Create point|" and none reads "|", so the point, its coordinate and the
  // updates have become a single step.
  EXPECT_EQ(Steps(), u"Create point|");

  ASSERT_EQ(sketch->UndoOperation(), S_OK);
  // Both counts are added, so one undo must remove the point and the coordinate alike, and one
  // redo bring back both.
  EXPECT_EQ(Count(u"Point") + Count(u"Coordinate"), 0);
  ASSERT_EQ(sketch->RedoOperation(), S_OK);
  EXPECT_EQ(Count(u"Point") + Count(u"Coordinate"), 2);
}

// A point whose name is taken can't be stored; the coordinate that was stored for it mustn't stay alone.
TEST_F(SketchTest, AFailedStoreTakesTheHalfBackThatWasDone) {
  StartEditing();
  ASSERT_EQ(sketch->StoreObject(NewObject(u"A")), S_OK);
  ASSERT_EQ(sketch->StoreObject(NewObject(u"B")), S_OK);
  // Taking B back leaves a step to redo. The failed operation below must not cost the user that
  // step, which the redo at the end proves by bringing the points from 1 to 2.
  ASSERT_EQ(sketch->UndoOperation(), S_OK);
  const std::u16string steps = Steps();
  ASSERT_EQ(sketch->StartOperation(), S_OK);
  NewCoordinate(1, 2);
  EXPECT_EQ(sketch->StoreObject(NewObject(u"A")), E_SDB_DUPLICATEOBJECTNAME);
  // S_OK, not S_FALSE: the failed store hasn't closed the operation, so the caller still has to
  // stop it. Nothing of it is kept, and no step is added.
  EXPECT_EQ(sketch->StopOperation(nullptr), S_OK);
  EXPECT_EQ(Count(u"Point"), 1);
  EXPECT_EQ(Count(u"Coordinate"), 0);
  EXPECT_EQ(Steps(), steps);
  ASSERT_EQ(sketch->RedoOperation(), S_OK);
  EXPECT_EQ(Count(u"Point"), 2);
}

TEST_F(SketchTest, HostAndSketchShareOneOperation) {
  StartEditing();
  // The aborted round comes first, so that the second can store the name A again without meeting a
  // duplicate.
  for (const bool abort : {true, false}) {
    ASSERT_EQ(sketch->StartOperation(), S_OK);
    ASSERT_EQ(host().StartOperation(), S_OK);
    ASSERT_EQ(sketch->StoreObject(NewObject(u"A")), S_OK);
    ASSERT_EQ(sketch->StopOperation(String(u"X").get()), S_OK);
    // The operation was opened from both sides, and the host's side decides here: its abort drops
    // the point although the sketch has stopped already. With StopOperation the step bears the
    // sketch's name X, as the host gives none.
    ASSERT_EQ(abort ? host().AbortOperation() : host().StopOperation(nullptr), S_OK);
    EXPECT_EQ(Count(u"Point"), abort ? 0 : 1);
    EXPECT_EQ(Steps(), abort ? u"|" : u"X|");
  }
  ASSERT_EQ(sketch->StartOperation(), S_OK);
  ASSERT_EQ(host().StartOperation(), S_OK);
  ASSERT_EQ(host().AbortOperation(), S_OK);
  // The host's abort has ended the sketch's operation too, so there is nothing left to abort.
  EXPECT_EQ(sketch->AbortOperation(), S_FALSE);
}

// A tool has failed in the middle and closed nothing.
TEST_F(SketchTest, SavingClosesAnOperationThatWasLeftOpen) {
  StartEditing();
  ASSERT_EQ(sketch->StartOperation(), S_OK);
  ASSERT_EQ(sketch->StoreObject(NewObject(u"A")), S_OK);
  ASSERT_EQ(host().SaveEdits(), S_OK);
  // S_OK instead of S_FALSE shows that saving has closed the operation left open before. Its step
  // is gone as well, so "Next" stands alone at the end.
  ASSERT_EQ(sketch->StartOperation(), S_OK);
  ASSERT_EQ(sketch->StoreObject(NewObject(u"B")), S_OK);
  ASSERT_EQ(sketch->StopOperation(String(u"Next").get()), S_OK);
  EXPECT_EQ(Steps(), u"Next|");
}

TEST_F(SketchTest, UndoTakesBackAnOperationThatWasLeftOpenAndNoMore) {
  StartEditing();
  ASSERT_EQ(sketch->StoreObject(NewObject(u"A")), S_OK);
  // Each round begins with A alone and opens an operation from both sides. The first stores B and
  // C, the second B and then fails at the duplicate A; one undo must lead back to a single point
  // either way.
  for (const bool failed : {false, true}) {
    ASSERT_EQ(sketch->StartOperation(), S_OK);
    ASSERT_EQ(host().StartOperation(), S_OK);
    ASSERT_EQ(sketch->StoreObject(NewObject(u"B")), S_OK);
    EXPECT_EQ(sketch->StoreObject(NewObject(failed ? u"A" : u"C")),
              failed ? E_SDB_DUPLICATEOBJECTNAME : S_OK);
    ASSERT_EQ(application->document().operations().Undo(), S_OK);
    EXPECT_EQ(Count(u"Point"), 1);
    // The undo has closed the operation for both sides, so neither finds one to stop.
    EXPECT_EQ(sketch->StopOperation(nullptr), S_FALSE);
    EXPECT_EQ(host().StopOperation(nullptr), S_FALSE);
  }
  // A's own step must still be there, and be the next: had the undo above taken more than the open
  // operation, A would be gone by now.
  ASSERT_EQ(application->document().operations().Undo(), S_OK);
  EXPECT_EQ(Count(u"Point"), 0);
}

// Else what the user threw away with the session would be kept after all.
TEST_F(SketchTest, StoresNothingOutsideASession) {
  EXPECT_EQ(sketch->StartOperation(), E_FAIL);
  EXPECT_EQ(sketch->StoreObject(NewObject(u"A")), E_FAIL);
  EXPECT_EQ(sketch->AddObject(NewObject(u"A")), E_FAIL);
  // The missing object is reported even outside a session, where a real one gets E_FAIL.
  EXPECT_EQ(sketch->StoreObject(nullptr), E_INVALIDARG);
  EXPECT_EQ(Count(u"Point"), 0);
}

// ---- session

TEST_F(SketchTest, FollowsTheSession) {
  const Ref<Events> events = com::Make<Events>();
  uint32_t cookie = 0;
  ASSERT_EQ(com::AdviseWeakly(editor, events, ISurveyEditorEvents::iid, &cookie), S_OK);
  NewSurvey(u"Bridges");
  EXPECT_EQ(State(), voskSurveyStateNotEditing);
  EXPECT_EQ(Target(), u"");

  StartEditing();
  // The target is told before the start, so a listener that hears of the start can ask for it
  // already.
  EXPECT_EQ(events->Take(), u"target start ");
  EXPECT_EQ(State(), voskSurveyStateEditing);
  EXPECT_EQ(Target(), u"Roads");
  Ref<ISurvey> bridges;
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Bridges").get(), bridges.Out()), S_OK);
  EXPECT_EQ(editor->putref_TargetSurvey(bridges), S_OK);

  application->document().map()->DeleteLayer(layer);
  // Without its layer the project remains the target, and the state alone tells that it can't be
  // worked on now.
  EXPECT_EQ(State(), voskSurveyStateEditingUnfocused);
  EXPECT_EQ(Target(), u"Bridges");
  application->document().map()->AddLayer(layer, 0);
  EXPECT_EQ(State(), voskSurveyStateEditing);
  // One "target " for the whole passage: the change to Bridges is told, while taking the layer
  // away and putting it back is not.
  EXPECT_EQ(events->Take(), u"target ");

  ASSERT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(events->Take(), u"save target saved ");
  // Without edits there is nothing to discard, and the end is told as saved although VARIANT_FALSE
  // was passed. With one edit it is told as discarded, and an undo follows.
  for (const bool edits : {false, true}) {
    StartEditing();
    EXPECT_TRUE(!edits || sketch->StoreObject(NewObject(u"A")) == S_OK);
    // Drops what the start and the store have told, so the next Take holds the end of the session
    // only.
    events->Take();
    ASSERT_EQ(application->editor().StopEditing(VARIANT_FALSE), S_OK);
    EXPECT_EQ(events->Take(), edits ? u"target discarded undo " : u"target saved ");
  }
  EXPECT_EQ(State(), voskSurveyStateNotEditing);
}

// Whoever went on after a break drew and measured in the map's first project.
TEST_F(SketchTest, ANextSessionGoesOnWithTheProjectOfTheLast) {
  const auto restart = [&] {
    EXPECT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
    StartEditing();
    return Target();
  };
  const Ref<ISurvey> bridges = NewSurvey(u"Bridges");
  StartEditing();
  ASSERT_EQ(editor->putref_TargetSurvey(bridges), S_OK);
  EXPECT_EQ(restart(), u"Bridges");
  // Asked twice, since the project has to be remembered again by a session in which nobody chose
  // it.
  EXPECT_EQ(restart(), u"Bridges");
  ASSERT_EQ(editor->putref_TargetSurvey(survey), S_OK);
  EXPECT_EQ(restart(), u"Roads");

  ASSERT_EQ(editor->putref_TargetSurvey(bridges), S_OK);
  ASSERT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  // Between sessions this makes the editor forget Bridges and begin with Roads. During a session
  // the same steps keep the target.
  application->document().map()->DeleteLayer(layer);  // another map
  application->document().map()->AddLayer(layer, 0);
  StartEditing();
  EXPECT_EQ(Target(), u"Roads");
}

// Whoever opened yesterday's map measured in its first project, whatever "Network:" said.
TEST_F(SketchTest, TheFirstSessionBeginsWithTheProjectOfTheNetwork) {
  const Ref<ISurvey> bridges = NewSurvey(u"Bridges");
  // Without this the session would begin with Roads, as it does in FollowsTheSession, where
  // Bridges exists too.
  ASSERT_EQ(Extension<IBenchwise>(CLSID_Benchwise)->putref_NetworkSurvey(bridges), S_OK);
  StartEditing();
  EXPECT_EQ(Target(), u"Bridges");
}

TEST_F(SketchTest, AProjectThatIsGoneIsNoTarget) {
  Ref<IHostTable> projects;
  StartEditing();
  ASSERT_EQ(Target(), u"Roads");
  CHECK_OK(workspace.As<IHostFeatureWorkspace>()->OpenTable(String(u"SDB_1_Surveys").get(), projects.Out()));
  ASSERT_EQ(projects->DeleteSearchedRows(nullptr), S_OK);  // as another program does
  // The rows went without a word to the editor. Once the layer is gone too, the target must be
  // empty and not the Roads it had before.
  application->document().map()->DeleteLayer(layer);
  EXPECT_EQ(Target(), u"");
}

// ---- result sets

struct ResultSetTest : EditorTest {
  // Makes one list for each class, named like the class. The null arguments set no condition, so a
  // list holds all objects of its class.
  Ref<IMultiObjectResultSetDef> Definition(std::initializer_list<const char16_t*> classes) {
    const auto definition = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
    for (const char16_t* name : classes) {
      EXPECT_EQ(
          definition->AddDef(String(name).get(), Class<ISurveyClass>(name), nullptr, nullptr, VARIANT_FALSE),
          S_OK);
    }
    return definition;
  }
  // "Point 3 Coordinate 1 ": names and counts.
  std::u16string Selection() {
    Ref<IResultSetDef> selection;
    int32_t count = 0;
    std::u16string text;
    EXPECT_EQ(explorer->get_Selection(selection.Out()), S_OK);
    const auto lists = selection.As<IMultiObjectResultSetDef>();
    // If the selection offers no lists, the count stays 0 and the text is empty, which the tests
    // read as "nothing is chosen".
    if (lists) lists->get_DefCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      String name;
      Ref<ISurveyClass> surveyClass;
      Ref<IIDSet> ids;
      int32_t objects = 0;
      EXPECT_EQ(lists->GetDef(i, name.Out(), surveyClass.Out(), nullptr, ids.Out(), nullptr), S_OK);
      EXPECT_EQ(surveyClass.get(), Class<ISurveyClass>(name.str().c_str()).get())
          << "callers compare identity";
      ids->get_Count(&objects);
      text += name.str() + u" " + os::UserLocale().FormatNumber(objects) + u" ";
    }
    return text;
  }
  // Having no active object is no failure: the call still succeeds, and the name is empty.
  std::u16string ActiveName() {
    Ref<ISurveyObject> object;
    EXPECT_EQ(editor->get_ActiveObject(object.Out()), S_OK);
    return NameOf(object);
  }
};

TEST_F(ResultSetTest, TheActiveObjectIsReadAgainAfterUndo) {
  NewPoint(u"A");
  ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewDetail, nullptr), S_OK);
  StartEditing();
  {
    // Both references end with this block, before the undo, so the test holds no object of its own
    // while the names are read again.
    Ref<ISurveyObject> active, again;
    ASSERT_EQ(editor->get_ActiveObject(active.Out()), S_OK);
    ASSERT_EQ(editor->get_ActiveObject(again.Out()), S_OK);
    // While the object is held, a second call gives the same one, so changes made through one
    // reference are seen through the other.
    EXPECT_EQ(active.get(), again.get());
    ASSERT_EQ(active.As<IKVPoint>()->put_Name(String(u"B").get()), S_OK);
    ASSERT_EQ(sketch->StoreObject(active), S_OK);
  }
  EXPECT_EQ(ActiveName(), u"B");
  ASSERT_EQ(sketch->UndoOperation(), S_OK);
  EXPECT_EQ(ActiveName(), u"A");
  ASSERT_EQ(sketch->RedoOperation(), S_OK);
  EXPECT_EQ(ActiveName(), u"B");
  ASSERT_EQ(application->editor().StopEditing(VARIANT_FALSE), S_OK);
  // Discarding the session must be noticed like an undo: the stored name B is gone, and the object
  // is read again as A.
  EXPECT_EQ(ActiveName(), u"A");
}

TEST_F(ResultSetTest, SelectionsHoldTheObjectsOfEachList) {
  for (const char16_t* name : {u"A", u"B", u"C"}) NewPoint(name);
  NewCoordinate(1, 2);
  int32_t id = 0, index = 0, size = 0;
  ASSERT_EQ(editor->get_ActiveResultSetIndex(&index), S_OK);
  voskSurveyResultSetViewMode mode{};
  // There is no result set yet, so even the index that the editor gives for the active one is
  // refused.
  EXPECT_EQ(editor->get_ResultSetViewMode(index, &mode), E_INVALIDARG);
  EXPECT_EQ(mode, voskSurveyRSViewList);
  ASSERT_EQ(editor->NewResultSet(String(u"Both").get(), Definition({u"Point", u"Coordinate"}),
                                 voskSurveyRSViewList, &id),
            S_OK);
  EXPECT_EQ(editor->get_ActiveResultSetSize(&size), S_OK);
  // Three points and one coordinate: the size counts the objects of all lists together.
  EXPECT_EQ(size, 4);
  ASSERT_EQ(explorer->Open(), S_OK);
  driver.Idle();
  EXPECT_EQ(Selection(), u"");
  driver.Click(Visible(u"SysListView32"), {20, 40});
  // Control+A takes the rows of the list in sight only, here the three points.
  driver.Key('A', {ui::VK_CONTROL});
  EXPECT_EQ(Selection(), u"Point 3 ");
  driver.Click(Visible(u"SysTreeView32"), {60, 25});  // the other list
  driver.Click(Visible(u"SysListView32"), {20, 25});
  // Choosing in the second list keeps what was chosen in the first. The double click below ends
  // this: it opens one object, and the selection shrinks to that one.
  EXPECT_EQ(Selection(), u"Point 3 Coordinate 1 ");

  driver.DoubleClick(Visible(u"SysListView32"), {20, 25});
  EXPECT_EQ(editor->get_ResultSetViewMode(0, &mode), S_OK);
  EXPECT_EQ(mode, voskSurveyRSViewDetail);
  EXPECT_EQ(Selection(), u"Coordinate 1 ");
  const auto* values = ui::FindHandler<ui::ListView>(Visible(u"SysListView32"));
  ASSERT_TRUE(values);
  EXPECT_EQ(values->Text(0, 0), u"M0");
}

// Keys go to the row with the focus: no other one may look as if it were meant.
TEST_F(ResultSetTest, ARowIsChosenInItsOwnListOnly) {
  constexpr int kList = 3;
  for (const char16_t* name : {u"A", u"B", u"C"}) NewPoint(name);
  const Ref<Events> events = com::Make<Events>();
  // Asks for the selection in the middle of the notification, so it must be right at that moment
  // already and not be remembered wrongly afterwards.
  events->objectChanged = [&] { Selection(); };  // as commands do that need one
  uint32_t cookie = 0;
  ASSERT_EQ(com::AdviseWeakly(editor, events, ISurveyEditorEvents::iid, &cookie), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  // C is chosen by a click in the first round and opened by a double click in the second. The
  // second round also shows that a new result set begins without the row chosen in the last.
  for (const bool open : {false, true}) {
    ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewList, nullptr), S_OK);
    driver.Idle();
    EXPECT_EQ(Selection(), u"");
    const ui::HWND list = Visible(u"SysListView32");
    open ? driver.DoubleClick(list, {20, 60}) : driver.Click(list, {20, 60});
    EXPECT_EQ(ActiveName(), u"C");
  }
  // The form goes on from C to A without a row being clicked. Back in the list, A is active, but
  // neither it nor the C of before may count as chosen.
  ASSERT_EQ(editor->ActivateObject(0), S_OK);
  ui::SendMessage(ui::GetParent(Visible(u"SysTreeView32")), ui::WM_COMMAND, kList);
  driver.Idle();
  EXPECT_EQ(ActiveName(), u"A");
  EXPECT_EQ(Selection(), u"");
}

// Cut, the number would be taken for a smaller one.
TEST_F(ResultSetTest, TheNumberOfObjectsStandsWholeBesideTheirList) {
  NewPoint(u"A");
  // Built by hand, since Definition names a list like its class and a long name is needed here.
  const auto definition = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
  ASSERT_EQ(definition->AddDef(String(u"Points of the whole town").get(), Class<ISurveyClass>(u"Point"),
                               nullptr, nullptr, VARIANT_FALSE),
            S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  ASSERT_EQ(editor->NewResultSet(nullptr, definition, voskSurveyRSViewList, nullptr), S_OK);
  driver.Idle();
  const ui::HWND window = Visible(u"SysTreeView32");
  const auto* tree = ui::FindHandler<ui::TreeView>(window);
  ASSERT_TRUE(tree);
  const ui::TreeItem list = tree->FirstChild(0);
  EXPECT_EQ(tree->Get(list).text, u"Points of the whole town (1)");
  // The text must end within the tree's window; further to the right its last digits would be cut
  // off.
  EXPECT_LE(tree->ItemRect(list, true).right, ui::GetClientRect(window).right);
}

TEST_F(ResultSetTest, NextListsHaveTheWidthThatTheyNeed) {
  for (const char16_t* name : {u"P10", u"P9"}) NewPoint(name);
  const auto show = [&] {
    EXPECT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewList, nullptr), S_OK);
    EXPECT_EQ(explorer->Open(), S_OK);
    driver.Idle();
    return ui::FindHandler<ui::ListView>(Visible(u"SysListView32"));
  };
  ui::ListView* list = show();
  ASSERT_TRUE(list);
  // Column 0 is left as the explorer made it, column 1 is made 7 wider as if by the user. The next
  // list may widen the first for a longer name but has to keep the second.
  const int width = list->ColumnWidth(0), dragged = list->ColumnWidth(1) + 7;
  list->SetColumnWidth(1, dragged);
  // This hits the header and sorts by name: P9 comes before P10, though compared letter by letter
  // it would come after.
  driver.Click(list->hwnd(), {10, 8});
  EXPECT_EQ(list->Text(0, 0), u"P9") << "sorted as people count";
  NewPoint(u"The church's tower");
  list = show();
  EXPECT_GT(list->ColumnWidth(0), width);
  EXPECT_EQ(list->ColumnWidth(1), dragged);
}

// By the buttons, which don't take it themselves.
TEST_F(ResultSetTest, TheFocusFollowsWhatIsShown) {
  constexpr int kBack = 1, kForward = 2, kList = 3;
  NewPoint(u"A");
  // Two sets are needed, so that there is one to go back to; the one with the form is added last
  // and is shown first.
  for (const voskSurveyResultSetViewMode mode : {voskSurveyRSViewList, voskSurveyRSViewDetail})
    ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), mode, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  driver.Idle();
  const ui::HWND pane = ui::GetParent(Visible(u"SysTreeView32"));
  // Back leads to the first set's list, forward to the second set's form, the list button turns
  // that form into a list, and back ends at the first set again. Each step replaces the window
  // that could have had the focus.
  for (const int button : {kBack, kForward, kList, kBack}) {
    ui::SendMessage(pane, ui::WM_COMMAND, button);
    driver.Idle();
    EXPECT_TRUE(ui::GetFocus() && ui::IsWindowVisible(ui::GetFocus())) << button;
    EXPECT_TRUE(ui::IsChild(pane, ui::GetFocus())) << button;
  }
}

// Commands of a form lead to other objects, and the form that had the focus goes.
TEST_F(ResultSetTest, TheFocusGoesOnToTheNextList) {
  NewPoint(u"A");
  ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewDetail, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  // Puts the focus into the form, which the next result set removes.
  driver.Click(Visible(u"SysListView32"), {20, 25});
  ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewList, nullptr), S_OK);
  // Checked without idling first: the focus must have moved by the time NewResultSet returns.
  EXPECT_EQ(ui::GetFocus(), Visible(u"SysListView32"));
}

// Where nothing was shown, since somebody has deleted it, and over the search.
TEST_F(ResultSetTest, AnObjectChosenInTheTreeShowsItsForm) {
  ForgetServers(CATID_SurveyEditorTools);  // its values are its form
  const Ref<ISurveyObject> gone = NewPoint(u"A").As<ISurveyObject>();
  NewPoint(u"B");
  NewPoint(u"C");
  ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewDetail, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  driver.Idle();
  ASSERT_EQ(gone->Delete(), S_OK);
  const ui::HWND window = Visible(u"SysTreeView32");
  const auto* tree = ui::FindHandler<ui::TreeView>(window);
  // In the first round the form is missing because its object was deleted, in the second because
  // the search lies over it.
  for (const bool searches : {false, true}) {
    if (searches) {
      ui::SendMessage(ui::GetParent(window), ui::WM_COMMAND, 5);  // the button with the lens
    } else {
      ASSERT_EQ(explorer->Refresh(), S_OK);
      driver.Idle();
    }
    EXPECT_FALSE(Visible(u"SysListView32"));
    // The flag serves as index: false takes the first object of the list, true the second, so each
    // round clicks one that wasn't chosen before.
    const ui::TreeItem other = tree->Children(tree->Children(0).front())[searches];
    driver.Click(window, tree->ItemRect(other, true).Center());
    driver.Idle();
    EXPECT_TRUE(Visible(u"SysListView32"));
  }
  ui::SendMessage(ui::GetParent(window), ui::WM_COMMAND, 5);
  EXPECT_FALSE(Visible(u"SysListView32"));
  // Here the click changes no selection in the tree, so the form has to come back for the click
  // itself.
  driver.Click(window, tree->ItemRect(tree->Selected(), true).Center());
  driver.Idle();
  EXPECT_TRUE(Visible(u"SysListView32")) << "the same one";
}

// Bases are built in this order and destroyed in reverse, so BusyDatabase is in place before the
// editor's fixture is built and outlives it.
struct BusyDatabaseTest : geodb::testing::BusyDatabase, ResultSetTest {};

TEST_F(BusyDatabaseTest, AnObjectThatCantBeReadNowStaysInTheExplorer) {
  NewPoint(u"A");
  ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewDetail, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  StartEditing();
  {
    Ref<ISurveyObject> active;
    ASSERT_EQ(editor->get_ActiveObject(active.Out()), S_OK);
    ASSERT_EQ(active.As<IKVPoint>()->put_Name(String(u"B").get()), S_OK);
    ASSERT_EQ(sketch->StoreObject(active), S_OK);
  }
  // The explorer gets its idle time while the database is busy. A failed read then must not be
  // taken for a deleted object, so B is still active afterwards.
  busy = true;
  driver.Idle();
  busy = false;
  EXPECT_EQ(ActiveName(), u"B");
}

// Searches of coordinates by their computation, which read all of the dataset.
struct CoordinateSearches {
  // Static because the trace callback is a plain function pointer without captures, and no context
  // is passed to it.
  static inline int count = 0;
  // SQLite runs an automatic extension for each connection opened after this, so it must be
  // registered before the fixture opens the database.
  CoordinateSearches() { sqlite3_auto_extension(reinterpret_cast<void (*)()>(&Follow)); }
  // Removes all automatic extensions of the process, not just this one.
  ~CoordinateSearches() { sqlite3_reset_auto_extension(); }
  static int Follow(sqlite3* connection, const char**, const void*) {
    // For SQLITE_TRACE_STMT the last argument is the SQL text of a statement that begins to run.
    const auto note = [](unsigned, void*, void*, void* text) {
      const std::string_view statement = static_cast<const char*>(text);
      // Both forms count, so five single searches would give 5 where one search with a list gives
      // 1.
      for (const char* condition : {"SDB_CompuOID IN ", "SDB_CompuOID = "})
        if (statement.find(condition) != statement.npos) ++count;
      return 0;
    };
    // The result is also that of the extension: anything but SQLITE_OK would make opening the
    // connection fail.
    return sqlite3_trace_v2(connection, SQLITE_TRACE_STMT, note, nullptr);
  }
};
// CoordinateSearches comes first, as its constructor has to run before the database is opened.
struct ManyComputations : CoordinateSearches, ResultSetTest {};

TEST_F(ManyComputations, AreDeletedWithOneSearchForTheirCoordinates) {
  {
    Ref<ISurveyClass> made;
    ASSERT_EQ(dataset->CreateSurveyClass(String(u"Made").get(), voskSurveySOComputation, nullptr, nullptr,
                                         nullptr, nullptr, nullptr, nullptr, made.Out()),
              S_OK);
    // Five computations with a coordinate each; the coordinate made after the loop belongs to none
    // of them and has to survive.
    for (int i = 0; i < 5; ++i) {
      Ref<IComputation> computation;
      Ref<ICoordinate> coordinate;
      ASSERT_EQ(made.As<IComputationClass>()->NewComputation(survey, computation.Out()), S_OK);
      ASSERT_EQ(computation->Store(), S_OK);
      ASSERT_EQ(Class<ICoordinateClass>(u"Coordinate")->NewCoordinate(computation, coordinate.Out()), S_OK);
      ASSERT_EQ(coordinate->Store(), S_OK);
    }
  }
  NewCoordinate(1, 2);
  ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Made"}), voskSurveyRSViewList, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  StartEditing();
  driver.Click(Visible(u"SysListView32"), {20, 25});
  driver.Key('A', {ui::VK_CONTROL});
  // Set back just before the deletion, so that searches made while the explorer opened don't
  // count.
  count = 0;
  driver.Key(ui::VK_DELETE);
  driver.Idle();
  EXPECT_EQ(count, 1);
  EXPECT_EQ(Count(u"Made"), 0);
  EXPECT_EQ(Count(u"Coordinate"), 1);
}

TEST_F(ResultSetTest, DeletedPointsOfFeaturesAreTold) {
  const Ref<IHostTable> trees = geodb::testing::NewTable(workspace, u"Trees", hostGeometryPoint, GUID_NULL,
                                                         u"", ProjectedReference(26943));
  const Ref<IHostPoint> place = geodb::testing::NewPoint(1, 2);
  int32_t id = 0;
  EXPECT_EQ(NewPoint(u"A").As<ISurveyPoint>()->get_UniqueID(&id), S_OK);
  // The tree's vertex carries the ID of the point, and this is the link that the deletion cuts.
  EXPECT_EQ(common::PutVertexIDs(place, std::vector<common::VertexID>{{0, id}}), S_OK);
  geodb::testing::Add(trees, u"", 0, place);
  ASSERT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(trees.As<IHostFeatureClass>()), S_OK);
  ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewList, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  StartEditing();
  driver.Click(Visible(u"SysListView32"), {20, 25});
  driver.Key(ui::VK_DELETE);
  driver.Idle();
  EXPECT_EQ(Count(u"Point"), 0);
  // The deletion goes through in spite of the link, and the user learns of it from the shell's
  // message.
  EXPECT_EQ(shell.message, u"Features are no longer linked to P1.A");
}

// Undoing the creation of the object that is shown leaves an empty place; the redo brings it back.
TEST_F(ResultSetTest, AnUndoneObjectIsGoneFromTheExplorer) {
  StartEditing();
  const auto definition = New<ISingleObjectResultSetDef>(CLSID_SingleObjectResultSetDef);
  {
    Ref<ISurveyPoint> point;
    ASSERT_EQ(Class<ISurveyPointClass>(u"Point")->NewSurveyPoint(survey, point.Out()), S_OK);
    ASSERT_EQ(definition->SetObject(String(u"Point").get(), point), S_OK);
    // The point is shown before it is stored, so the explorer first holds an object that no table
    // has.
    ASSERT_EQ(editor->NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr), S_OK);
    ASSERT_EQ(explorer->Open(), S_OK);
    ASSERT_EQ(point.As<IKVPoint>()->put_Name(String(u"New").get()), S_OK);
    ASSERT_EQ(sketch->StoreObject(point), S_OK);
    // Together with the end of the block this lets go of the test's hold on the point, so after
    // undo and redo the editor has to find it on its own.
    ASSERT_EQ(definition->SetObject(nullptr, nullptr), S_OK);
  }
  EXPECT_EQ(ActiveName(), u"New");
  // Puts the focus into the form. The undo takes the form away, and the focus must land in the
  // tree and not be lost.
  driver.Click(Visible(u"SysListView32"), {20, 25});
  ASSERT_EQ(sketch->UndoOperation(), S_OK);
  EXPECT_EQ(ActiveName(), u"");
  EXPECT_FALSE(Visible(u"SysListView32"));
  EXPECT_EQ(ui::GetFocus(), Visible(u"SysTreeView32"));
  ASSERT_EQ(sketch->RedoOperation(), S_OK);
  EXPECT_EQ(ActiveName(), u"New");
}

TEST_F(ResultSetTest, WhatIsChosenStaysSoWhenTheListIsReadAgain) {
  NewPoint(u"A");
  ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewList, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  StartEditing();
  {
    Ref<ISurveyPoint> point;
    ASSERT_EQ(Class<ISurveyPointClass>(u"Point")->NewSurveyPoint(survey, point.Out()), S_OK);
    ASSERT_EQ(sketch->StoreObject(point.As<ISurveyObject>()), S_OK);
  }
  driver.Idle();
  auto* list = ui::FindHandler<ui::ListView>(Visible(u"SysListView32"));
  ASSERT_TRUE(list);
  // Row 0 is chosen while there are two rows; the undo removes the second point, and the list that
  // is read again must keep the choice.
  list->Select(0);
  ASSERT_EQ(sketch->UndoOperation(), S_OK);
  EXPECT_TRUE(list->IsSelected(0));
}

TEST_F(ResultSetTest, AnImportIsShownAlsoWhenTheExplorerWasClosedMeanwhile) {
  NewPoint(u"A");
  ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewList, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  driver.Idle();
  ASSERT_EQ(explorer->Close(), S_OK);
  NewPoint(u"B");
  // With the explorer closed the refresh still succeeds, and what it would have shown has to
  // appear at the next opening: both points instead of the one read before.
  EXPECT_EQ(explorer->Refresh(), S_OK);
  driver.Idle();
  ASSERT_EQ(explorer->Open(), S_OK);
  driver.Idle();
  EXPECT_EQ(ui::FindHandler<ui::ListView>(Visible(u"SysListView32"))->RowCount(), 2);
}

TEST_F(ResultSetTest, ASessionBeginsWithWhatOthersHaveLeft) {
  const Ref<ISurveyObject> gone = NewPoint(u"A").As<ISurveyObject>();
  NewPoint(u"B");
  ASSERT_EQ(editor->NewResultSet(nullptr, Definition({u"Point"}), voskSurveyRSViewList, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  driver.Idle();
  ASSERT_EQ(gone->Delete(), S_OK);  // as in another program: the editor isn't told
  StartEditing();
  driver.Idle();
  const auto* list = ui::FindHandler<ui::ListView>(Visible(u"SysListView32"));
  // The start of the session alone must bring the list up to date, as nobody calls Refresh here.
  ASSERT_EQ(list->RowCount(), 1);
  EXPECT_EQ(list->Text(0, 0), u"B");
}

}  // namespace
}  // namespace survey_editor
