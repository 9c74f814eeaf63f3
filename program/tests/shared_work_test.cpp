// Two people work in a shared workspace, each in a program and a project of his own.
#include "common/identifiers.h"
#include "fieldstore/testing/other_process.h"
#include "program/testing/relations.h"
#include "program/testing/rounds.h"
#include "program/testing/workspace_contents.h"
#include "program/tests/end_to_end.h"

namespace program {
namespace {

// The site, as a user has it open.
struct Opened {
  // Signs in with the user's name as a connection property. The dataset comes from the extension
  // that the workspace finds, so the workspace has to be open first.
  explicit Opened(const char16_t* user) {
    Ref<IHostIdentifier> clsid;
    Ref<IUnknown> extension;
    const auto connection = geodb::testing::New<IHostPropertySet>(CLSID_HostPropertySet);
    connection->SetProperty(String(u"USER").get(), Variant(user));
    EXPECT_EQ(geodb::testing::New<IHostWorkspaceFactory>(CLSID_HostServerWorkspaceFactory)
                  ->Open(geodb::testing::FilePath(u"village.gdb").get(), connection, workspace.Out()),
              S_OK);
    EXPECT_EQ(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid), S_OK);
    workspace.As<IHostWorkspaceExtensions>()->FindExtension(clsid, extension.Out());
    EXPECT_EQ(extension.As<ISurveyDatasetExtension>()->OpenSurveyDataset(String(u"xdb.root.Site").get(),
                                                                         dataset.Out()),
              S_OK);
  }
  Ref<IHostWorkspace> workspace;
  Ref<ISurveyDataset> dataset;
};

// Bob, who has "Main Street". CP4 is a corner of the house.
bool DeletePoints() {
  Opened bob(u"bob");
  Ref<ISurveyClass> points;
  Ref<IEnumSurveyObject> found;
  Ref<ISurveyObject> point;
  const auto filter = geodb::testing::New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  // CP8 is the point that the first test types into a new computation; CP4 matters to the second
  // test, which moves the house.
  filter->put_WhereClause(String(u"Name IN ('CP4', 'CP8')").get());
  bob.dataset.As<ISurveyClassContainer>()->get_SurveyClassByName(String(u"Point").get(), points.Out());
  points->Search(filter, VARIANT_FALSE, found.Out());
  // The loop ends at the first deletion that fails, so the result is true for exactly two deleted
  // points and false if one of them is missing or can't be deleted.
  int deleted = 0;
  while (found->Next(point.Out()) == S_OK && point && point->Delete() == S_OK) ++deleted;
  return deleted == 2;
}

// A base class of its own rather than a member of SharedWork: as the first base it is constructed
// before EndToEnd and destroyed after it.
struct Colleague {
  survey_testing::OtherProcess colleague{u"Pellion.exe", DeletePoints};
};

// Prepares the site for both tests. The update puts bob's name on the surveys that exist by then.
// Lane is created afterwards, so this statement doesn't touch it and the first test can lock it
// for its own user.
struct SharedWork : Colleague, EndToEnd {
  SharedWork() {
    EXPECT_EQ(StartAgain("SITE=6 DOCUMENT='" + document.Native() + "'", file.Folder() / u"site.txt"), 0);
    const Opened site(u"bob");
    Ref<ISurvey> lane;
    EXPECT_EQ(
        site.workspace->ExecuteSQL(String(u"UPDATE xdb.root.SDB_1_Surveys SET SDB_LockedBy = 'bob'").get()),
        S_OK);
    EXPECT_EQ(site.dataset->CreateSurvey(String(u"Lane").get(), nullptr, nullptr, lane.Out()), S_OK);
  }
  // A point of another project needs a coordinate in this one, too, which a dialog proposes.
  void TypePoint(const char16_t* name) {
    // The answer to the dialog is queued before the Tab key, because leaving the field is what
    // brings the dialog up.
    driver.Type(name);
    driver.Next([&] { driver.Click(ui::IDOK); });
    driver.Key(ui::VK_TAB);
  }
  void Save(MapEditor& editor, const std::function<void()>& told = {}) {
    // The steps are nested in the order in which things appear: opening the menu runs the outer
    // step, which queues the answer to the message, if there is one, and then clicks the item that
    // brings the message up.
    driver.Next([&] {
      if (told) driver.Next(told);
      driver.ClickMenuItem(u"Save Edits");
    });
    OpenMenu(driver, editor, 3);
  }
  // Its second corner.
  void ChangeHouse(host::HostEditor& session) {
    // The point and the shape are copies, so a change has to travel back the whole way: point into
    // shape, shape into feature, feature into the table. It is wrapped in an operation so that it
    // can be undone as one step.
    const Opened own(u"");
    Ref<IHostEnumFeatureClass> related;
    Ref<IHostFeatureClass> houses;
    Ref<IHostFeature> house;
    Ref<IHostGeometry> shape;
    Ref<IHostPoint> corner;
    double x = 0, y = 0;
    EXPECT_EQ(own.dataset.As<IFeatureClassConnectivity>()->get_RelatedClasses(related.Out()), S_OK);
    EXPECT_EQ(related->Next(houses.Out()), S_OK);
    EXPECT_EQ(session.StartOperation(), S_OK);
    EXPECT_EQ(houses->GetFeature(1, house.Out()), S_OK);
    EXPECT_EQ(house->get_ShapeCopy(shape.Out()), S_OK);
    EXPECT_EQ(shape.As<IHostPointCollection>()->get_Point(1, corner.Out()), S_OK);
    EXPECT_EQ(corner->QueryCoords(&x, &y), S_OK);
    EXPECT_EQ(corner->PutCoords(x + 3, y), S_OK);
    EXPECT_EQ(shape.As<IHostPointCollection>()->UpdatePoint(1, corner), S_OK);
    EXPECT_EQ(house->putref_Shape(shape), S_OK);
    EXPECT_EQ(house->Store(), S_OK);
    EXPECT_EQ(session.StopOperation(String(u"Move").get()), S_OK);
  }
};

TEST_F(SharedWork, WhoUsesADeletedPointChoosesAnother) {
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  {
    // Main Street is bob's, so the new computation goes into Lane, which has to be locked first.
    // The references of this block are released before editing starts.
    Ref<IHostName> surveys;
    Ref<ISurvey> lane;
    const Opened own(u"");
    EXPECT_EQ(own.dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Lane").get(), lane.Out()), S_OK);
    EXPECT_EQ(lane.As<ISurveyLock>()->Lock(), S_OK);
    EXPECT_EQ(own.dataset->GetFullName(surveys.Out()), S_OK);
    EXPECT_EQ(editor.AddData(surveys), S_OK);
  }
  Use(editor, [&] {
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    TypePoint(u"P1.CP8");
    driver.Type(u"90");
    for (int i = 0; i < 3; ++i) driver.Key(ui::VK_TAB);  // over minutes and seconds
    driver.Type(u"20");
    for (int i = 0; i < 2; ++i) driver.Key(ui::VK_TAB);  // the proposed name stays
    // The colleague deletes CP8 after it has been typed here and before anything is saved, so the
    // conflict shows up at the save.
    ASSERT_TRUE(colleague.Work());
    // The message has to name both the deleted point and the computation that uses it, or the user
    // wouldn't know where to choose another.
    Save(editor, [&] {
      EXPECT_NE(driver.Text().find(u"\nP1.CP8: Dir-Dist 1\n"), std::u16string::npos);
      driver.Picture("told");
      driver.Click(ui::IDOK);
    });
    TypePoint(u"P1.CP7");  // the field is empty, and has the keys
    Save(editor);
    driver.Picture("saved");
    EXPECT_EQ(driver.StepsLeft(), 0u);
  });
  editor.application().editor().StopEditing(VARIANT_FALSE);
  editor.Stop();
  EXPECT_EQ(BrokenRelations(file), "");
  // The rows come sorted as numbers, 8 before 10, although they are compared as text.
  EXPECT_EQ(ReadColumn(file, "SELECT PartOID FROM \"xdb.root.SDB_1_CO2SP\" ORDER BY 1"),
            (std::vector<std::string>{"8", "10"}));
}

// His corner has lost its point, too, which the same message tells.
TEST_F(SharedWork, WhoHasMovedAFeatureSavesAtTheSecondAttempt) {
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  host::HostEditor& session = editor.application().editor();
  host::OperationStack& steps = editor.application().document().operations();
  Use(editor, [&] {
    VARIANT_BOOL edits = VARIANT_FALSE;
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    ChangeHouse(session);
    ChangeHouse(session);
    // Two changes and one undo leave one step done and one that could be redone, so the refused
    // save below can be checked for its effect on both.
    EXPECT_EQ(steps.Undo(), S_OK);
    ASSERT_TRUE(colleague.Work());
    Save(editor, [&] {
      EXPECT_TRUE(driver.Text().starts_with(u"Somebody else has changed the same rows"));
      EXPECT_NE(driver.Text().find(u"Buildings 1\n"), std::u16string::npos);
      driver.Picture("told");
      driver.Click(ui::IDOK);
    });
    // The refused save must keep the edits, as the second attempt is to save them.
    EXPECT_EQ(session.HasEdits(&edits), S_OK);
    EXPECT_TRUE(edits);
    Ref<IHostOperation> redo;
    // The call succeeds even when there is nothing to redo; the empty reference is what tells it.
    EXPECT_EQ(steps.get_RedoOperation(redo.Out()), S_OK);
    EXPECT_FALSE(redo) << "the edits aren't as they were when it was taken back";
    // No answer is queued this time: the second attempt is expected to go through without a
    // message.
    Save(editor);
    EXPECT_EQ(session.HasEdits(&edits), S_OK);
    EXPECT_FALSE(edits);
    EXPECT_EQ(driver.StepsLeft(), 0u);
  });
  editor.application().editor().StopEditing(VARIANT_FALSE);
  editor.Stop();
}

}  // namespace
}  // namespace program
