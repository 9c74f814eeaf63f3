// A dataset and its survey classes: creating them, finding them again, and what undo does to them.
#include "com/errors.h"
#include "common/errors.h"
#include "fieldstore/relations/internal_enumerators.h"
#include "fieldstore/testing/other_process.h"
#include "fieldstore/testing/survey_workspace.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// The new class is let go on return, so a class made this way is in the dataset but not held open
// by the test.
HRESULT Create(ISurveyDataset* dataset, std::u16string_view name, voskSurveyObjectType type) {
  Ref<ISurveyClass> created;
  return dataset->CreateSurveyClass(String(name).get(), type, nullptr, nullptr, nullptr, nullptr, nullptr,
                                    nullptr, created.Out());
}

TEST(DatasetClasses, HaveNamesThatTablesCanHave) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  // An empty name, one with a semicolon and spaces, and one of 129 characters.
  for (const std::u16string& name :
       {std::u16string(), std::u16string(u"a; DROP TABLE b"), std::u16string(129, u'a')})
    EXPECT_EQ(Create(dataset, name, voskSurveySOSurveyPoint), E_SDB_INVALIDOBJECTNAME);
  // The name is fine here, but Any stands for all types and is not one a class can have.
  EXPECT_EQ(Create(dataset, u"Any", voskSurveySOAny), E_UNEXPECTED);
  // The refused calls must leave no row behind. The good one after them shows that it was their
  // arguments that were refused.
  EXPECT_EQ(Rows(workspace, u"SDB_SurveyClasses"), "");
  EXPECT_EQ(Create(dataset, u"Points", voskSurveySOSurveyPoint), S_OK);
}

TEST(DatasetClasses, RelationsFollowUndo) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurveyClass> points = NewClass(dataset, u"Points", voskSurveySOSurveyPoint);
  const Ref<ISurveyClass> computations = NewClass(dataset, u"Comps", voskSurveySOComputation);
  const auto connectivity = computations.As<ISurveyClassConnectivity>();
  // Asks again at each call through the same object, so an answer kept from before an undo would
  // show.
  const auto related = [&] {
    VARIANT_BOOL is = VARIANT_FALSE;
    EXPECT_EQ(connectivity->IsRelatedClass(points, &is), S_OK);
    return is != VARIANT_FALSE;
  };
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  // Done inside an edit operation, so that it can be undone. The classes themselves were made
  // before editing began and stay throughout.
  EXPECT_EQ(connectivity->Add(points, nullptr), S_OK);
  ASSERT_EQ(edit->StopEditOperation(), S_OK);
  EXPECT_TRUE(related());
  Ref<IEnumSurveyClassRel> relations;
  Ref<ISurveyClass> other;
  Ref<IRoleDomain> roles;
  ASSERT_EQ(connectivity->get_ClassRels(voskSurveySOSurveyPoint, relations.Out()), S_OK);
  EXPECT_EQ(relations->NextRel(other.Out(), roles.Out()), S_OK);
  EXPECT_EQ(other.get(), points.get());
  EXPECT_EQ(relations->NextRel(other.Out(), roles.Out()), S_FALSE);
  // The relation was added from the side of the computations, and the points have to know of it as
  // well.
  ASSERT_EQ(points.As<ISurveyClassConnectivity>()->get_ClassRels(voskSurveySOComputation, relations.Out()),
            S_OK);
  EXPECT_EQ(relations->NextRel(other.Out(), roles.Out()), S_OK);
  EXPECT_EQ(other.get(), computations.get());

  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_FALSE(related());
  ASSERT_EQ(edit->RedoEditOperation(), S_OK);
  EXPECT_TRUE(related());
  // The relation is in place again after the redo. Ending the session without saving has to take
  // it away, just as the undo did.
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_FALSE(related());
}

TEST(DatasetClasses, RelationsComeBackWithTheirRoles) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<IRoleDomain> roles;
  ASSERT_EQ(New<IConnectivityEnvironment>(CLSID_FieldstoreEnvironment)
                ->CreateNativeRoleDomain(voskSurveySOComputation, voskSurveySOSurveyPoint, roles.Out()),
            S_OK);
  {
    // This block lets go of the dataset and its classes, so that the dataset opened below has to
    // read the roles back and cannot take them from objects still in memory.
    const Ref<ISurveyDataset> dataset = NewDataset(workspace);
    const Ref<ISurveyClass> points = NewClass(dataset, u"Points", voskSurveySOSurveyPoint);
    const Ref<ISurveyClass> computations = NewClass(dataset, u"Comps", voskSurveySOComputation);
    ASSERT_EQ(computations.As<ISurveyClassConnectivity>()->Add(points, roles), S_OK);
  }
  Ref<ISurveyClass> computations, other;
  Ref<IEnumSurveyClassRel> relations;
  int32_t count = 0;
  const Ref<ISurveyDataset> dataset = OpenDataset(workspace);
  ASSERT_TRUE(dataset);
  dataset.As<ISurveyClassContainer>()->get_SurveyClassByName(String(u"Comps").get(), computations.Out());
  computations.As<ISurveyClassConnectivity>()->get_ClassRels(voskSurveySOSurveyPoint, relations.Out());
  // The same variable is used again, so what is counted below is the domain that came back with
  // the relation, not the one it was added with.
  ASSERT_EQ(relations->NextRel(other.Out(), roles.Out()), S_OK);
  ASSERT_TRUE(roles);
  EXPECT_EQ(roles->get_CodeCount(&count), S_OK);
  EXPECT_EQ(count, 2);
}

TEST(DatasetClasses, GoWithTheirDataset) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  // One class is held open and the next is made and let go, so Delete has to deal with both kinds.
  const Ref<ISurveyClass> open = NewClass(dataset, u"Points", voskSurveySOSurveyPoint);
  EXPECT_EQ(Create(dataset, u"Coords", voskSurveySOCoordinate), S_OK);
  EXPECT_EQ(dataset->Delete(), S_OK);
  EXPECT_FALSE(TableOf(workspace, u"SDB_1__Points"));
  EXPECT_FALSE(TableOf(workspace, u"SDB_1__Coords"));
  EXPECT_EQ(Rows(workspace, u"SDB_SurveyClasses"), "");
  int32_t id = 0;
  // The object outlives its class. It still answers, and the ID -1 tells that there is nothing
  // behind it.
  EXPECT_EQ(open->get_ID(&id), S_OK);
  EXPECT_EQ(id, -1);
}

// Relation rows of older files name classes that are gone.
TEST(DatasetClasses, MissingOnesArePassedOver) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const auto internal = dataset.As<ISurveyDatasetInternal>();
  Ref<ISurveyObject> object;
  // The dataset has no classes at all, so nothing can be found. That is S_OK with no object and
  // not an error, or one stale row would stop whoever reads relations.
  EXPECT_EQ(internal->GetObject(1, 77, object.Out()), S_OK);
  EXPECT_FALSE(object);
  const Ref<IDPairList> ids = com::Make<IDPairList>();
  const Ref<SurveyObjectMap> found = com::Make<SurveyObjectMap>();
  ids->Insert(1, 77);
  // Fetching many at once has to pass over them in the same way: the call succeeds and the map
  // stays empty.
  EXPECT_EQ(internal->FetchObjects(ids, found), S_OK);
  EXPECT_EQ(found->Next(object.Out()), S_FALSE);
}

TEST(DatasetClasses, OfOtherProcessesAreFound) {
  // The work is only set up here. It opens a file that NewWorkspace makes further down, so Work
  // has to be called after that.
  OtherProcess other(u"Pellion.exe", [] {
    Ref<IHostWorkspace> workspace;
    return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                   ->Open(FilePath().get(), nullptr, workspace.Out()) == S_OK &&
           Create(OpenDataset(workspace), u"Later", voskSurveySOSurveyPoint) == S_OK;
  });
  const Ref<ISurveyDataset> dataset = NewDataset(NewWorkspace());
  ASSERT_TRUE(other.Work());
  Ref<ISurveyClass> later;
  int32_t count = -1;
  // This dataset was open before the other process added the class. A list of classes read at
  // opening would not have it, so the name has to be looked for again.
  ASSERT_EQ(dataset.As<ISurveyClassContainer>()->get_SurveyClassByName(String(u"Later").get(), later.Out()),
            S_OK);
  EXPECT_EQ(later->ObjectCount(nullptr, &count), S_OK);
  // The count began as -1, so 0 means that the table of the class was opened and found empty.
  EXPECT_EQ(count, 0);
}

TEST(DatasetClasses, SurveysAreRenamedWhenNobodyElseShowsThem) {
  OtherProcess other(u"Corvane.exe", [] {
    // Static, so that the dataset stays open in the other process after the work has returned,
    // until that process ends.
    static Ref<ISurveyDataset> shown;
    Ref<IHostWorkspace> workspace;
    New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
        ->Open(FilePath().get(), nullptr, workspace.Out());
    shown = OpenDataset(workspace);
    return static_cast<bool>(shown);
  });
  const Ref<ISurveyDataset> dataset = NewDataset(NewWorkspace());
  Ref<ISurvey> survey;
  ASSERT_EQ(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, survey.Out()), S_OK);
  ASSERT_TRUE(other.Work());
  EXPECT_TRUE(FAILED(survey->Rename(String(u"Rails").get())));
  Ref<IErrorInfo> error;
  // Read right after the refusal, before another call can put its own error in place of this one.
  com::GetErrorInfo(&error);
  EXPECT_EQ(common::DescribeErrorInfo(error),
            u"The survey dataset is open in another program. Close it there, then try again.");
  // The process ends without closing its dataset. Whatever tells that the dataset is open
  // elsewhere has to end with it, or the rename would still be refused.
  other.Kill();
  EXPECT_EQ(survey->Rename(String(u"Rails").get()), S_OK);
}

}  // namespace
