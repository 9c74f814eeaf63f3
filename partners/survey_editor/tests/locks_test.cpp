// Editing in a workspace that others use as well: only what this user has locked, and nobody else meanwhile.
#include "common/editing/testing/survey_editor.h"
#include "fieldstore/testing/survey_workspace.h"
#include "idl/calcweb.h"
#include "survey_editor/commands/command_ids.h"
#include "survey_editor/testing/told_events.h"

namespace survey_editor {

using namespace editor_testing;

namespace {

// Makes a server workspace in a file of the test and adds those system tables whose scope has the
// workspace-wide bit. Failures are reported with EXPECT, because ASSERT can't be used in a
// function that returns a value.
Ref<IHostWorkspace> NewSharedWorkspace() {
  Ref<IHostWorkspace> workspace;
  EXPECT_EQ(New<IHostWorkspaceFactory>(CLSID_HostServerWorkspaceFactory)
                ->Create(FilePath(u"shared.gdb").get(), nullptr, workspace.Out()),
            S_OK);
  for (int32_t i = 0; i < table::Count; ++i) {
    Ref<IHostTable> made;
    if (!(SystemTable(i).scope & kWorkspaceWide)) continue;
    EXPECT_EQ(CreateSystemTable(workspace, GetSystemTablePrefix(workspace), i, nullptr, {}, &made), S_OK);
  }
  return workspace;
}

// Adds to the editor's fixture a look at the survey that the Benchwise extension would compute in,
// which has to follow the editor's target.
struct LocksTest : EditorTest {
  // The survey whose computations can be computed.
  std::u16string Network() {
    // Gives an empty text if there is no such survey, so tests can compare the name without
    // looking at the pointer first.
    Ref<ISurvey> found;
    String name;
    EXPECT_EQ(Extension<IBenchwise>(CLSID_Benchwise)->get_NetworkSurvey(found.Out()), S_OK);
    if (found) found->GetName(name.Out());
    return name.str();
  }
};

TEST_F(LocksTest, EditsLockedSurveysOfASharedWorkspace) {
  // The fixture's own layer goes, so that the editor's choice of a survey can't fall on that one.
  application->document().map()->DeleteLayer(layer);
  const Ref<IHostWorkspace> shared = NewSharedWorkspace();
  const Ref<ISurveyDataset> town = survey_testing::NewDataset(shared, u"Town");
  Ref<ISurvey> open, locked;
  ASSERT_EQ(town->CreateSurvey(String(u"Open").get(), nullptr, nullptr, open.Out()), S_OK);
  ASSERT_EQ(town->CreateSurvey(String(u"Locked").get(), nullptr, nullptr, locked.Out()), S_OK);
  const Ref<TestSurveyLayer> shown = com::Make<TestSurveyLayer>(town.get());
  ASSERT_EQ(application->document().map()->AddLayer(shown, 0), S_OK);

  // Neither survey is locked yet. The session starts all the same, but in the locked state,
  // without a survey to compute in, and the command for new objects tells the user where to get a
  // lock.
  ASSERT_EQ(application->editor().StartEditing(shared), S_OK);
  driver.Idle();
  EXPECT_EQ(State(), voskSurveyStateEditingLocked);
  EXPECT_EQ(Network(), u"");
  Ref<IHostCommand> newObject;
  String why;
  ASSERT_EQ(com::CreateObject(CLSID_NewObjectCommand, &newObject), S_OK);
  EXPECT_EQ(newObject->OnCreate(static_cast<IHostApplication*>(application.get())), S_OK);
  EXPECT_EQ(newObject->get_Message(why.Out()), S_OK);
  EXPECT_NE(why.view().find(u"lock it in the catalog"), why.view().npos);

  // A lock taken during the session is enough to make the survey the target, and the computations
  // follow at once.
  const Ref<ISurveyLock> lock = locked.As<ISurveyLock>();
  ASSERT_EQ(lock->Lock(), S_OK);
  ASSERT_EQ(editor->putref_TargetSurvey(locked), S_OK);
  EXPECT_EQ(Network(), u"Locked");
  ASSERT_EQ(application->editor().StopEditing(VARIANT_FALSE), S_OK);
  // Starting anew with one locked survey needs no choice by the user: it becomes the target by
  // itself. The network survey is read after the idle step, in which the extension can catch up.
  ASSERT_EQ(application->editor().StartEditing(shared), S_OK);
  EXPECT_EQ(State(), voskSurveyStateEditing);
  EXPECT_EQ(Target(), u"Locked");
  driver.Idle();
  EXPECT_EQ(Network(), u"Locked");
  EXPECT_EQ(lock->StartEditingLock(), E_FAIL) << "the session has it";
  ASSERT_EQ(application->editor().StopEditing(VARIANT_FALSE), S_OK);
  // The session has given its editing lock back, so it can be taken here. It is deliberately not
  // ended: the next session must start although the survey still carries a lock.
  EXPECT_EQ(lock->StartEditingLock(), S_OK);

  // So it looks when a program with this one's number has crashed.
  ASSERT_EQ(application->editor().StartEditing(shared), S_OK);
  EXPECT_EQ(Target(), u"Locked");
  ASSERT_EQ(application->editor().StopEditing(VARIANT_FALSE), S_OK);
}

// Plays two users with one program. A point is stored in a project that is then unlocked, the
// session starts without that lock, and the lock comes back while the point is on show. From then
// on form and map must show what is stored, since somebody else may have changed it in between.
TEST_F(LocksTest, FormAndMapShowWhatTheLastHolderOfAProjectHasStored) {
  application->document().map()->DeleteLayer(layer);
  const Ref<IHostWorkspace> shared = NewSharedWorkspace();
  const Ref<ISurveyDataset> town = survey_testing::NewDataset(shared, u"Town");
  Ref<ISurvey> mine, others;
  Ref<ISurveyClass> points;
  Ref<ISurveyPoint> point;
  ASSERT_EQ(town->CreateSurvey(String(u"Mine").get(), nullptr, nullptr, mine.Out()), S_OK);
  ASSERT_EQ(town->CreateSurvey(String(u"Others").get(), nullptr, nullptr, others.Out()), S_OK);
  ASSERT_EQ(town->CreateSurveyClass(String(u"Points").get(), voskSurveySOSurveyPoint, nullptr, nullptr,
                                    nullptr, nullptr, nullptr, nullptr, points.Out()),
            S_OK);
  // Both surveys are locked while the data are made, since the point is stored in the second one.
  // Just this one keeps its lock, so it alone can be edited when the session starts.
  ASSERT_EQ(mine.As<ISurveyLock>()->Lock(), S_OK);
  ASSERT_EQ(others.As<ISurveyLock>()->Lock(), S_OK);
  ASSERT_EQ(points.As<ISurveyPointClass>()->NewSurveyPoint(others, point.Out()), S_OK);
  ASSERT_EQ(point->Store(), S_OK);
  ASSERT_EQ(others.As<ISurveyLock>()->Unlock(), S_OK);
  ASSERT_EQ(application->document().map()->AddLayer(com::Make<TestSurveyLayer>(town.get()), 0), S_OK);
  ASSERT_EQ(application->editor().StartEditing(shared), S_OK);
  const auto definition = New<ISingleObjectResultSetDef>(CLSID_SingleObjectResultSetDef);
  ASSERT_EQ(definition->SetObject(String(u"Point").get(), point), S_OK);
  ASSERT_EQ(editor->NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  driver.Idle();

  // Listens from here on, after the idle step, so the events of opening and starting aren't in the
  // record.
  const Ref<Events> events = com::Make<Events>();
  uint32_t cookie = 0;
  ASSERT_EQ(com::AdviseWeakly(editor, events, ISurveyEditorEvents::iid, &cookie), S_OK);
  // The lock is taken past the editor, which learns of it when the list of projects drops down
  // below.
  ASSERT_EQ(others.As<ISurveyLock>()->Lock(), S_OK);
  const auto& map = dynamic_cast<host::testing::TestMap&>(*application->document().map());
  // Counted before the list opens, so that the refresh it causes can be told from earlier ones.
  const int drawn = map.refreshes;
  Ref<IHostCommand> projects;
  int32_t list = 0;
  ASSERT_EQ(com::CreateObject(CLSID_TargetSurveyBox, &projects), S_OK);
  EXPECT_EQ(projects->OnCreate(static_cast<IHostApplication*>(application.get())), S_OK);
  EXPECT_EQ(projects.As<IHostToolControl>()->get_hWnd(&list), S_OK);
  // Sends what a combo box sends its parent on opening: the control's number, 1, in the low word
  // and the notification in the high word. The shift binds tighter than the bar.
  ui::SendMessage(static_cast<ui::HWND>(list), ui::WM_COMMAND,
                  static_cast<ui::WPARAM>(1 | ui::CBN_DROPDOWN << 16));
  driver.Idle();
  EXPECT_EQ(events->Take(), u"undo ");
  EXPECT_EQ(map.refreshes, drawn + 1) << "it can be edited, whatever is chosen";
  // The data were already read again when the lock was noticed. Choosing the project therefore
  // brings the target event alone, and so does the way back, without another refresh of the map.
  ASSERT_EQ(editor->putref_TargetSurvey(others), S_OK);
  EXPECT_EQ(events->Take(), u"target ");
  ASSERT_EQ(editor->putref_TargetSurvey(mine), S_OK);
  EXPECT_EQ(events->Take(), u"target ") << "it may hold what was typed";
  EXPECT_EQ(map.refreshes, drawn + 1);
  ASSERT_EQ(application->editor().StopEditing(VARIANT_FALSE), S_OK);
}

}  // namespace
}  // namespace survey_editor
