// Storing many objects together.
#include "fieldstore/testing/survey_workspace.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// A table that doesn't exist gives -1, so it can't be taken for an empty one.
int32_t Count(IHostWorkspace* workspace, const char16_t* name) {
  int32_t count = -1;
  if (const Ref<IHostTable> table = TableOf(workspace, name)) table->RowCount(nullptr, &count);
  return count;
}

struct ObjectStore : testing::Test {
  // The members are made in this order, and each needs the one before: the dataset its workspace,
  // the class its dataset.
  Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurveyPointClass> points = NewClass(dataset, u"Points", voskSurveySOSurveyPoint,
                                           FieldsOf({NewField(u"Name", hostFieldString, true, 20)}))
                                      .As<ISurveyPointClass>();
  Ref<ISurvey> survey;
  // The survey is made here and not with the members, because ASSERT_EQ returns from the function
  // and can't be used in a constructor.
  void SetUp() override {
    ASSERT_EQ(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, survey.Out()), S_OK);
  }

  Ref<ISurveyPoint> NewPoint() {
    Ref<ISurveyPoint> point;
    EXPECT_EQ(points->NewSurveyPoint(survey, point.Out()), S_OK);
    return point;
  }
  bool InTransaction() {
    VARIANT_BOOL open = VARIANT_FALSE;
    workspace.As<IHostWorkspaceEditOperation>()->InTransaction(&open);
    return open;
  }
};

TEST_F(ObjectStore, WritesInOneTransactionAndFindsWhatIsUnderWay) {
  Ref<IStoreSurveyObjects> store;
  // The first argument turns buffering on.
  ASSERT_EQ(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()), S_OK);
  Ref<ISurveyPoint> last;
  for (int i = 0; i < 120; ++i) {
    last = NewPoint();
    ASSERT_EQ(store->Store(last), S_OK);
  }
  // The store has opened the transaction itself and keeps it open until it is flushed.
  EXPECT_TRUE(InTransaction());
  int32_t uniqueID = 0;
  Ref<ISurveyPoint> found;
  EXPECT_EQ(last->get_UniqueID(&uniqueID), S_OK);
  // The point has to be found by its unique ID before the flush, and as the very object that was
  // stored, not as a copy.
  EXPECT_EQ(dataset.As<ISurveyPointContainer>()->get_Point(uniqueID, found.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(found, last));
  EXPECT_EQ(store->Flush(), S_OK);
  EXPECT_FALSE(InTransaction());
  EXPECT_EQ(Count(workspace, u"SDB_1__Points"), 120);
  EXPECT_EQ(Count(workspace, u"SDB_1_SPID"), 120);

  // The store goes on; what it has at its end is written.
  ASSERT_EQ(store->Store(NewPoint()), S_OK);
  // Letting go of the last reference writes what is pending and closes the transaction, as Flush
  // does.
  store.Reset();
  EXPECT_FALSE(InTransaction());
  EXPECT_EQ(Count(workspace, u"SDB_1__Points"), 121);

  Ref<IIDSet> ids;
  Ref<IEnumSurveyObject> list;
  ASSERT_EQ(dataset->CreateIDSet(ids.Out()), S_OK);
  // Only 121 of these 1000 IDs exist. The others are passed over in the list and neither end it
  // nor make it fail.
  for (int32_t id = 1; id <= 1000; ++id) ids->AddID(id, nullptr);
  ASSERT_EQ(dataset.As<ISurveyPointContainer>()->get_Points(ids, VARIANT_FALSE, list.Out()), S_OK);
  int count = 0;
  for (Ref<ISurveyObject> object; list && list->Next(object.Out()) == S_OK && object;) ++count;
  EXPECT_EQ(count, 121);
}

// Nobody else writes into a session, so it takes what was stored without a flush.
TEST_F(ObjectStore, WhatIsStoredInASessionIsSavedWithIt) {
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  Ref<IStoreSurveyObjects> store;
  ASSERT_EQ(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()), S_OK);
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  for (int i = 0; i < 3; ++i) ASSERT_EQ(store->Store(NewPoint()), S_OK);
  EXPECT_TRUE(InTransaction());
  // The end of the operation has to take the three points with it, though nobody called Flush.
  // That is why a single undo brings the table back to 0 rows.
  ASSERT_EQ(edit->StopEditOperation(), S_OK);
  EXPECT_FALSE(InTransaction());
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_EQ(Count(workspace, u"SDB_1__Points"), 0);
  ASSERT_EQ(edit->RedoEditOperation(), S_OK);
  // Redo has brought back three points, and this one is stored outside an operation but within the
  // session. Saving the session makes it four.
  ASSERT_EQ(store->Store(NewPoint()), S_OK);
  ASSERT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);
  EXPECT_FALSE(InTransaction());
  EXPECT_EQ(Count(workspace, u"SDB_1__Points"), 4);
  // With nothing pending a flush simply succeeds.
  EXPECT_EQ(store->Flush(), S_OK);
  ASSERT_EQ(store->Store(NewPoint()), S_OK);
  // After the session the same store goes back to a transaction of its own, which stays open until
  // the flush.
  EXPECT_TRUE(InTransaction());
  EXPECT_EQ(store->Flush(), S_OK);
  EXPECT_EQ(Count(workspace, u"SDB_1__Points"), 5);
}

TEST_F(ObjectStore, LeavesNoHalfObject) {
  // One point is stored in each mode while all tables are there. These two rows are what must be
  // left at the end.
  for (const VARIANT_BOOL buffering : {VARIANT_FALSE, VARIANT_TRUE}) {
    Ref<IStoreSurveyObjects> store;
    ASSERT_EQ(dataset->StoreSurveyObjects(buffering, store.Out()), S_OK);
    ASSERT_EQ(store->Store(NewPoint()), S_OK);
    ASSERT_EQ(store->Flush(), S_OK);
  }
  // The row in SPID is written after the point's own.
  ASSERT_EQ(TableOf(workspace, u"SDB_1_SPID").As<IHostDataset>()->Delete(), S_OK);
  for (const VARIANT_BOOL buffering : {VARIANT_FALSE, VARIANT_TRUE}) {
    Ref<IStoreSurveyObjects> store;
    ASSERT_EQ(dataset->StoreSurveyObjects(buffering, store.Out()), S_OK);
    const Ref<ISurveyPoint> point = NewPoint();
    // A failing HRESULT is negative, and which one it is doesn't matter here.
    EXPECT_LT(store->Store(point), 0);
    int32_t id = 0;
    EXPECT_EQ(point->get_ID(&id), S_OK);
    // The point must look as if it had never been stored, or it would name a row that isn't there.
    EXPECT_EQ(id, -1);
    // The failed point has left nothing behind for the flush to write, and the count stays at 2
    // with buffering and without.
    EXPECT_EQ(store->Flush(), S_OK);
    EXPECT_EQ(Count(workspace, u"SDB_1__Points"), 2);
  }
}

}  // namespace
