// What objects tell that somebody here holds while another program changes the same dataset.
#include "common/objects/others_mark.h"
#include "fieldstore/testing/other_process.h"
#include "fieldstore/testing/survey_objects.h"
#include "geodb/testing/busy_database.h"

namespace {

using namespace survey_testing;

// Moves the first coordinate, deletes the point "Q" and the survey "Rails", and renames the folder.
bool ChangeAll() {
  // Opens a workspace of its own from FilePath() and hands back nothing but a bool, so whatever
  // the tests learn of these changes they have to notice by themselves.
  Ref<IHostWorkspace> workspace;
  if (New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
          ->Open(FilePath().get(), nullptr, workspace.Out()) != S_OK)
    return false;
  const Ref<ISurveyDataset> dataset = OpenDataset(workspace);
  const auto classes = dataset.As<ISurveyClassContainer>();
  Ref<ISurveyClass> points, coordinates;
  Ref<ISurveyObject> coordinate, point;
  Ref<ISurvey> rails;
  Ref<ISurveyFolder> folder;
  // The steps hang together by &&: the first that fails ends the chain and makes the result false.
  // They count on what a test has made before: coordinate 1, folder 0, a survey "Rails", and "Q"
  // as point 2, so a test has to create "P" ahead of "Q".
  return classes->get_SurveyClassByName(String(u"Coords").get(), coordinates.Out()) == S_OK &&
         classes->get_SurveyClassByName(String(u"Points").get(), points.Out()) == S_OK &&
         coordinates->GetSurveyObject(1, coordinate.Out()) == S_OK &&
         coordinate.As<ICoordinate>()->put_X(Variant(150.)) == S_OK && coordinate->Store() == S_OK &&
         points->GetSurveyObject(2, point.Out()) == S_OK && point->Delete() == S_OK &&
         dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Rails").get(), rails.Out()) == S_OK &&
         rails->Delete() == S_OK &&
         dataset.As<ISurveyFolderContainer>()->get_SurveyFolder(0, folder.Out()) == S_OK &&
         folder->Rename(String(u"Old jobs").get()) == S_OK;
}

// A base rather than a member of OthersChanges, because bases are constructed in the order they
// are listed and before any member. That way the other process exists before SurveyObjects is set
// up, and outlives it.
struct Others {
  OtherProcess other{u"Pellion.exe", ChangeAll};
};

struct OthersChanges : Others, SurveyObjects {
  // Uses EXPECT_EQ and not ASSERT_EQ, since the latter returns without a value and so doesn't
  // compile in a function that has to return one.
  template <class I>
  Ref<I> Fetch(ISurveyClass* surveyClass, int32_t id) {
    Ref<ISurveyObject> object;
    EXPECT_EQ(surveyClass->GetSurveyObject(id, object.Out()), S_OK);
    return object.As<I>();
  }
  // What the others change; returns the survey that they delete.
  Ref<ISurvey> MakeAll() {
    // The order gives the numbers that ChangeAll asks for: one folder at index 0, one coordinate
    // with ID 1, and "Q" as the second point.
    Ref<ISurveyFolder> folder;
    EXPECT_EQ(dataset->CreateSurveyFolder(String(u"Jobs").get(), folder.Out()), S_OK);
    const Ref<ISurvey> rails = NewSurvey(u"Rails");
    NewCoordinate(100, 200);
    NewPoint(u"P");
    NewPoint(u"Q");
    return rails;
  }
};

TEST_F(OthersChanges, AreSeenByWhoHoldsAnObject) {
  Ref<ISurveyFolder> folder;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"Jobs").get(), folder.Out()), S_OK);
  NewSurvey(u"Rails");
  {
    // The block ends the test's own references to what it creates; afterwards the objects are
    // fetched again by their IDs.
    const Ref<ISurveyPoint> p = NewPoint(u"P");
    EXPECT_EQ(Relate(p, NewCoordinate(100, 200), 0), S_OK);
    ASSERT_EQ(p->Store(), S_OK);
    NewPoint(u"Q");
  }
  const auto p = Fetch<ISurveyPoint>(points, 1), q = Fetch<ISurveyPoint>(points, 2);
  const auto held = Fetch<ICoordinate>(coordinates, 1);
  Ref<IObjectCache> cache;
  ASSERT_EQ(dataset->get_ObjectCache(cache.Out()), S_OK);
  // The old coordinate is now both held and cached, so an X of 100 further down would mean that
  // its old state was handed out again. The other process stores 150.
  ASSERT_EQ(cache->CacheObject(held.As<ISurveyObject>()), S_OK);
  ASSERT_TRUE(other.Work());

  Ref<IEnumSurveyObject> found;
  Ref<ISurveyObject> coordinate;
  Variant x;
  ASSERT_EQ(p.As<IRelsEdit>()->get_ModRelObjects(voskSurveySOCoordinate, -1, found.Out()), S_OK);
  ASSERT_EQ(found->Next(coordinate.Out()), S_OK);
  EXPECT_EQ(coordinate.As<ICoordinate>()->get_X(x.Out()), S_OK);
  EXPECT_EQ(x.dblVal, 150);

  const Ref<IComputation> computation = NewComputation();
  // q is still held although its row is gone. The same call with p succeeds, so the refusal is due
  // to q and not to the computation or the role.
  EXPECT_EQ(Relate(computation, q.As<ISurveyObject>(), 1000), E_INVALIDARG) << "it is gone";
  EXPECT_EQ(Relate(computation, p.As<ISurveyObject>(), 1000), S_OK);

  Ref<ISurveyFolder> again;
  String name;
  EXPECT_EQ(dataset.As<ISurveyFolderContainer>()->get_SurveyFolder(0, again.Out()), S_OK);
  // Asks the folder held since before the renaming, not the one just read.
  EXPECT_EQ(folder->GetName(name.Out()), S_OK);
  EXPECT_EQ(name, u"Old jobs");
}

TEST_F(OthersChanges, SurveysThatAreGoneTakeNothing) {
  Ref<ISurveyPoint> lost;
  const Ref<ISurvey> rails = MakeAll();
  ASSERT_TRUE(other.Work());
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  // In a session the survey is already refused when the point is created, not only when it is
  // stored.
  EXPECT_EQ(points.As<ISurveyPointClass>()->NewSurveyPoint(rails, lost.Out()), E_SDB_OBJECTDELETED);
  EXPECT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
}

// As in an import, whose project was chosen before.
TEST_F(OthersChanges, SurveysThatAreGoneTakeNothingWithoutASessionEither) {
  // The point is created while its survey still exists, so only Store can refuse it.
  const Ref<ISurveyPoint> lost = NewPoint(nullptr, MakeAll());
  ASSERT_TRUE(other.Work());
  EXPECT_EQ(lost->Store(), E_SDB_OBJECTREADONLY);
  // One row is left of two: the others deleted "Q", and the refused point adds none.
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P,NULL");
}

struct BusyOthers : geodb::testing::BusyDatabase, OthersChanges {};

TEST_F(BusyOthers, SurveysTakeNothingBeforeTheyAreKnownToBeThere) {
  const Ref<ISurveyPoint> lost = NewPoint(nullptr, MakeAll());
  ASSERT_TRUE(other.Work());
  constexpr int kMany = 1000;
  failAfter = kMany;
  common::OthersMark(workspace);
  // failAfter counts down as the database works, so kMany - failAfter is what one look at the mark
  // has cost. Had it cost 3, this would set 1000 - 997 + 10 = 13: enough for the look itself, with
  // 10 to spare before reading fails.
  failAfter = kMany - failAfter + 10;  // it sees that there are changes, and can't read them
  EXPECT_TRUE(FAILED(lost->Store()));
  failAfter = 0;
  // The failed attempt must not count the changes as read. If it did, this second Store would take
  // the survey for existing and write the point.
  EXPECT_EQ(lost->Store(), E_SDB_OBJECTREADONLY);
  EXPECT_EQ(Rows(workspace, u"SDB_1__Points", 5), "P,NULL");
}

bool DeleteFolder() {
  Ref<IHostWorkspace> workspace;
  if (New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
          ->Open(FilePath().get(), nullptr, workspace.Out()) != S_OK)
    return false;
  Ref<ISurveyFolder> folder;
  // The test makes a single folder, so index 0 is "Jobs".
  return OpenDataset(workspace).As<ISurveyFolderContainer>()->get_SurveyFolder(0, folder.Out()) == S_OK &&
         folder->Delete() == S_OK;
}

struct WithDeletedFolder {
  OtherProcess other{u"Pellion.exe", DeleteFolder};
};
struct DeletedFolders : WithDeletedFolder, SurveyObjects {};

// There it would be lost: nothing lists it.
TEST_F(DeletedFolders, TakeNothing) {
  Ref<ISurveyFolder> folder, below;
  Ref<ISurvey> lost;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"Jobs").get(), folder.Out()), S_OK);
  ASSERT_TRUE(other.Work());
  EXPECT_EQ(folder->CreateSurvey(String(u"Rails").get(), nullptr, nullptr, lost.Out()), E_SDB_OBJECTDELETED);
  EXPECT_EQ(LastError(), u"Somebody has deleted this folder.");
  EXPECT_EQ(folder->CreateSurveyFolder(String(u"2001").get(), below.Out()), E_SDB_OBJECTDELETED);
  // Moving an existing survey is another way into the folder, and has to be closed like the two
  // that create something in it.
  EXPECT_EQ(roads->putref_ParentFolder(folder), E_SDB_OBJECTDELETED);
  EXPECT_EQ(Rows(workspace, u"SDB_1_SurveyFolders"), "");
  EXPECT_TRUE(Rows(workspace, u"SDB_1_Surveys", 1).starts_with("-1,Roads,")) << "and no other";
}

}  // namespace
