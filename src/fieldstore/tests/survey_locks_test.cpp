// Who may change a survey of a shared workspace.
#include "fieldstore/tables/table_names.h"
#include "fieldstore/testing/other_process.h"
#include "fieldstore/testing/survey_workspace.h"
#include "idl/host_array.h"
#include "os/process.h"
#include "os/text.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// Checks who may lock, edit, rename and delete surveys of a server workspace. The lock lives in
// two values of the survey's row, the owner's text and the number of the editing process, and the
// tests either reach them through ISurveyLock or overwrite them directly. The first test plays
// other users, processes and computers by writing such values, the second applies the rule to a
// folder and what is nested in it, and the last uses real processes that open the same workspace.
// An owner is a bare user name, or user and computer joined by a backslash while an editing lock
// is held.
constexpr int32_t kEndedProcess = 0x3FFFFFFF;

// Uses EXPECT because a function that returns a value can't use ASSERT; after a failed creation
// the caller gets an empty Ref.
Ref<ISurvey> NewSurvey(ISurveyDataset* dataset) {
  Ref<ISurvey> survey;
  EXPECT_EQ(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, survey.Out()), S_OK);
  return survey;
}

TEST(SurveyLocks, AreTakenAndGivenBack) {
  const Ref<IHostWorkspace> workspace = NewServerWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  ASSERT_TRUE(dataset);
  const Ref<ISurvey> survey = NewSurvey(dataset);
  const Ref<ISurveyLock> lock = survey.As<ISurveyLock>();
  const Ref<ISurveyInternal> row = survey.As<ISurveyInternal>();
  const std::u16string user = GetConnectionUser(workspace), editor = user + u'\\' + os::ComputerName();
  // Refreshes before it reads, since held() changes the row without the lock object taking part.
  const auto state = [&] {
    voskSurveyLockState now = voskSurveyLockStateUnknown;
    EXPECT_EQ(lock->RefreshLockState(), S_OK);
    EXPECT_EQ(lock->get_LockState(&now), S_OK);
    return now;
  };
  // Puts a lock of any owner in place without Lock(). A process of 0 means that nobody is editing.
  const auto held = [&](std::u16string_view owner, int32_t process) {
    EXPECT_EQ(row->WriteValue(voskSurveySFLockedBy, Variant(owner)), S_OK);
    EXPECT_EQ(row->WriteValue(voskSurveysSFLockEditing, Variant(process)), S_OK);
  };

  EXPECT_EQ(state(), voskSurveyLockStateNone);
  // The same call succeeds a few lines below, once the user holds the lock.
  EXPECT_EQ(survey->put_Extent(nullptr), E_SDB_OBJECTREADONLY);
  EXPECT_EQ(lock->Lock(), S_OK);
  // Locking again is no error for the user who has the lock, unlike StartEditingLock, which fails
  // the second time even in the same process.
  EXPECT_EQ(lock->Lock(), S_OK);
  EXPECT_EQ(state(), voskSurveyLockStateCurrentUser);
  EXPECT_EQ(survey->put_Extent(nullptr), S_OK);
  const auto points = NewClass(dataset, u"Points", voskSurveySOSurveyPoint).As<ISurveyPointClass>();
  // Points at (100,100) and (400,400) give the extent whose width is checked below: 400 - 100 =
  // 300.
  for (const double x : {100., 400.}) {
    Ref<ISurveyPoint> point;
    const auto place = New<IHostPoint>(CLSID_HostPoint);
    EXPECT_EQ(place->PutCoords(x, x), S_OK);
    ASSERT_EQ(points->NewSurveyPoint(survey, point.Out()), S_OK);
    EXPECT_EQ(point.As<IGraphicsObject>()->putref_Geometry(place.As<IHostGeometry>()), S_OK);
    EXPECT_EQ(point->Store(), S_OK);
  }
  EXPECT_EQ(lock->StartEditingLock(), S_OK);
  EXPECT_EQ(lock->StartEditingLock(), E_FAIL);
  String owner;
  EXPECT_EQ(lock->get_LockedBy(owner.Out()), S_OK);
  EXPECT_EQ(owner, editor);
  // The editing lock is this process's own, so the state is still that of the current user;
  // another process's number would give CurrentUserEditLock.
  EXPECT_EQ(state(), voskSurveyLockStateCurrentUser);
  // The survey lock can't go while an editing lock rests on it; StopEditingLock has to come first.
  EXPECT_EQ(lock->Unlock(), E_FAIL);
  EXPECT_EQ(lock->StopEditingLock(), S_OK);

  // It changed hands since it was last looked at.
  held(editor, 1);
  // User and computer match, but the stored process is 1 and not this one, so it isn't this
  // process's lock to end.
  EXPECT_EQ(lock->StopEditingLock(), E_FAIL);
  // No refresh follows, so the next calls must read the row themselves instead of trusting what
  // they last saw.
  held(u"bob", 0);
  EXPECT_EQ(lock->StartEditingLock(), E_FAIL);
  EXPECT_EQ(lock->Unlock(), E_FAIL);
  EXPECT_EQ(lock->get_LockedBy(owner.Out()), S_OK);
  EXPECT_EQ(owner, u"bob");
  // Back to the bare user with no process, the form in which Unlock accepts the lock.
  held(user, 0);

  EXPECT_EQ(lock->Unlock(), S_OK);
  EXPECT_EQ(state(), voskSurveyLockStateNone);
  // Who may not store the extent can still ask for it.
  Ref<IHostEnvelope> extent;
  double width = 0;
  ASSERT_EQ(survey->get_Extent(extent.Out()), S_OK);
  EXPECT_EQ(extent->get_Width(&width), S_OK);
  EXPECT_EQ(width, 300);

  // The apostrophe would end a quoted text early if the name were put into a condition unescaped.
  held(u"o'bob", 0);
  EXPECT_EQ(state(), voskSurveyLockStateDifferentUser);
  EXPECT_EQ(lock->Lock(), E_FAIL);
  EXPECT_EQ(survey->Rename(String(u"Rails").get()), E_SDB_NOACCESS);

  // Another application of this user, which then dies.
  VARIANT_BOOL corrected = VARIANT_TRUE;
  held(editor, 1);
  EXPECT_EQ(state(), voskSurveyLockStateCurrentUserEditLock);
  // With a process number that is taken to belong to no running process, validation removes the
  // editing lock and says so. The survey lock beneath it stays, hence CurrentUser afterwards.
  held(editor, kEndedProcess);
  EXPECT_EQ(lock->ValidateEditLock(&corrected), S_OK);
  EXPECT_TRUE(corrected);
  EXPECT_EQ(state(), voskSurveyLockStateCurrentUser);
  // The dead number is back, and this time nobody validates: Rename itself has to see past it.
  held(editor, kEndedProcess);
  EXPECT_EQ(survey->Rename(String(u"Rails").get()), S_OK);

  // Another computer of this user, which may be broken.
  const Ref<ILockElsewhere> elsewhere = survey.As<ILockElsewhere>();
  String computer;
  // Same user, other computer: the lock holds until EndEditing breaks it explicitly.
  held(user + u"\\attic", 1);
  EXPECT_EQ(lock->StartEditingLock(), E_FAIL);
  EXPECT_EQ(elsewhere->get_Computer(computer.Out()), S_OK);
  EXPECT_EQ(computer, u"attic");
  EXPECT_EQ(elsewhere->EndEditing(), S_OK);
  EXPECT_EQ(lock->StartEditingLock(), S_OK);
  // None of these is an editing lock of this user elsewhere: this computer, no computer, another
  // user whose name merely begins with this one's, and no owner. Comparing only the start of the
  // text would let the third through.
  for (const std::u16string& owner : {editor, user, user + u"2\\attic", std::u16string()}) {
    held(owner, 1);
    EXPECT_EQ(elsewhere->get_Computer(computer.Out()), S_OK);
    EXPECT_TRUE(computer.empty()) << os::ToUtf8(owner);
    EXPECT_EQ(elsewhere->EndEditing(), E_FAIL);
  }
}

TEST(SurveyLocks, KeepTheWholeFolder) {
  const Ref<ISurveyDataset> dataset = NewDataset(NewServerWorkspace());
  Ref<ISurveyFolder> north, year;
  Ref<ISurvey> locked, free;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  ASSERT_EQ(north->CreateSurveyFolder(String(u"2001").get(), year.Out()), S_OK);
  ASSERT_EQ(north->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, locked.Out()), S_OK);
  ASSERT_EQ(year->CreateSurvey(String(u"Rails").get(), nullptr, nullptr, free.Out()), S_OK);
  EXPECT_EQ(locked.As<ISurveyLock>()->Lock(), S_OK);
  // Roads is locked but Rails, one folder deeper, is not. The refusal must come before anything is
  // deleted, so Roads still has its ID below.
  EXPECT_EQ(north->Delete(), E_SDB_NOACCESS);
  int32_t id = 0;
  EXPECT_EQ(locked->get_ID(&id), S_OK);
  EXPECT_EQ(free.As<ISurveyLock>()->Lock(), S_OK);
  // Taken properly first, so that the owner's text names this computer; then the process number is
  // replaced by a dead one, which must not stop the deletion.
  EXPECT_EQ(locked.As<ISurveyLock>()->StartEditingLock(), S_OK);
  EXPECT_EQ(locked.As<ISurveyInternal>()->WriteValue(voskSurveysSFLockEditing, Variant(kEndedProcess)), S_OK);
  EXPECT_EQ(north->Delete(), S_OK);
  EXPECT_EQ(locked->get_ID(&id), E_SDB_OBJECTDELETED);
}

// ---- several users and processes

Ref<ISurvey> RoadsAs(const char16_t* user) {
  const Ref<IHostPropertySet> connection = New<IHostPropertySet>(CLSID_HostPropertySet);
  connection->SetProperty(String(u"USER").get(), Variant(user));
  Ref<IHostWorkspace> workspace;
  Ref<ISurvey> survey;
  EXPECT_EQ(New<IHostWorkspaceFactory>(CLSID_HostServerWorkspaceFactory)
                ->Open(FilePath().get(), connection, workspace.Out()),
            S_OK);
  Ref<IHostEnumDataset> datasets;
  Ref<IHostDataset> dataset;
  EXPECT_EQ(ExtensionOf(workspace)->get_SurveyDatasets(datasets.Out()), S_OK);
  // Takes the first dataset and its survey 0, which suits a workspace that holds just one survey.
  EXPECT_EQ(datasets->Next(dataset.Out()), S_OK);
  EXPECT_EQ(dataset.As<ISurveyContainer>()->get_Survey(0, survey.Out()), S_OK);
  return survey;
}

int32_t StateOf(ISurvey* survey) {
  const auto lock = com::Query<ISurveyLock>(survey);
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  EXPECT_EQ(lock->RefreshLockState(), S_OK);
  EXPECT_EQ(lock->get_LockState(&state), S_OK);
  return state;
}

// Runs in the other process. DeleteSurveys succeeds as a call even when it refuses a survey; the
// refusal is in that survey's own code and in the last error.
bool BobIsKeptOut() {
  const Ref<ISurvey> survey = RoadsAs(u"bob");
  Ref<ISurveyDataset> dataset;
  const Ref<IHostArray> surveys = New<IHostArray>(CLSID_HostArray);
  Variant codes;
  return StateOf(survey) == voskSurveyLockStateDifferentUser && survey.As<ISurveyLock>()->Lock() == E_FAIL &&
         survey->get_SurveyDataset(dataset.Out()) == S_OK && surveys->Add(survey) == S_OK &&
         dataset->DeleteSurveys(surveys, codes.Out()) == S_OK &&
         com::ArrayItems<int32_t>(codes, VT_I4).front() == E_SDB_NOACCESS &&
         LastError() == u"The survey is locked.";
}

TEST(SurveyLocks, LapseWithTheirProcessOnly) {
  // These functions open Roads for themselves, so Work() may be called only after the survey has
  // been created below.
  OtherProcess bob(u"Pellion.exe", BobIsKeptOut);
  OtherProcess other(u"Corvane.exe",
                     [] { return RoadsAs(u"anna").As<ISurveyLock>()->StartEditingLock() == S_OK; });
  OtherProcess stranger(u"Notes.exe",
                        [] { return RoadsAs(u"anna").As<ISurveyLock>()->StartEditingLock() == S_OK; });
  NewSurvey(NewDataset(NewServerWorkspace()));
  // Opened anew because the lock's owner comes from the connection, and this one is to be anna's.
  const Ref<ISurvey> survey = RoadsAs(u"anna");
  const Ref<ISurveyLock> lock = survey.As<ISurveyLock>();
  Variant process;
  String owner;
  EXPECT_EQ(lock->Lock(), S_OK);
  EXPECT_EQ(lock->get_LockedBy(owner.Out()), S_OK);
  EXPECT_EQ(owner, u"anna");
  EXPECT_TRUE(bob.Work());

  ASSERT_TRUE(other.Work());
  EXPECT_EQ(lock->get_LockedBy(owner.Out()), S_OK);
  EXPECT_EQ(owner, u"anna\\" + os::ComputerName());
  EXPECT_EQ(survey.As<ISurveyInternal>()->ReadValue(voskSurveysSFLockEditing, process.Out()), S_OK);
  EXPECT_EQ(process.lVal, other.id);
  EXPECT_EQ(StateOf(survey), voskSurveyLockStateCurrentUserEditLock);
  // Starts as true, so the check for false shows that the call really wrote its answer.
  VARIANT_BOOL corrected = VARIANT_TRUE;
  EXPECT_EQ(lock->ValidateEditLock(&corrected), S_OK);
  EXPECT_FALSE(corrected);
  // While the other process lives, even the same user can't take over its editing lock.
  EXPECT_EQ(lock->StartEditingLock(), E_FAIL);
  EXPECT_EQ(StateOf(survey), voskSurveyLockStateCurrentUserEditLock);

  other.Kill();
  EXPECT_EQ(lock->ValidateEditLock(&corrected), S_OK);
  EXPECT_TRUE(corrected);
  EXPECT_EQ(StateOf(survey), voskSurveyLockStateCurrentUser);
  EXPECT_EQ(lock->StartEditingLock(), S_OK);
  EXPECT_EQ(lock->StopEditingLock(), S_OK);

  // What is neither of the two applications can't hold it: its number was another process's before.
  ASSERT_TRUE(stranger.Work());
  // The stranger wasn't killed, yet its lock is dropped: that the process exists isn't enough.
  EXPECT_EQ(lock->ValidateEditLock(&corrected), S_OK);
  EXPECT_TRUE(corrected);
}

}  // namespace
