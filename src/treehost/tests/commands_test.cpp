/*
 * Runs the catalog's commands as a person would, through their wizards and messages, and checks
 * what they leave in the catalog and the geodatabase. A test selects entries by their paths,
 * queues with the driver what will be done in the dialogs, and then starts the command. The queue
 * has to be filled first, as the dialogs come up while the command runs. One fixture works on a
 * workspace of its own, the other on a server, where datasets are registered and surveys are
 * locked.
 */
#include "fieldpages/resource_ids.h"
#include "os/text.h"
#include "treehost/testing/survey_catalog.h"

namespace treehost::testing {
namespace {

struct Commands : SurveyCatalog {
  using SurveyCatalog::SurveyCatalog;
  // In the list of packages. They are chosen with what they build on.
  void ChoosePackage(int row) {
    // Clicks 20 in from the left edge of the row and halfway down, by the place the list itself
    // gives for it.
    const auto* list = ui::FindHandler<ui::ListView>(driver.Control(IDC_PACKAGES));
    const ui::Rect place = list->RowRect(row);
    driver.Click(list->hwnd(), {place.left + 20, (place.top + place.bottom) / 2});
  }
  // The wizard's pages one after the other, to the last.
  void PassPages(const std::string& picture, int count) {
    // The picture is taken before the page is left, so "new_dataset" with 3 gives new_dataset1 to
    // new_dataset3. When the last of these is the wizard's last page, its click finishes the
    // wizard.
    for (int page = 1; page <= count; ++page) {
      Picture(picture + std::to_string(page));
      driver.Click(kNext);
    }
  }
  template <class T>
  Ref<T> Open(std::u16string_view path) {
    Ref<IHostDataset> object;
    EXPECT_EQ(At(path).As<IHostCatalogDataset>()->get_Dataset(object.Out()), S_OK);
    return object.As<T>();
  }
  // Classes and their relations.
  std::pair<int32_t, int32_t> Content(std::u16string_view path) {
    std::pair<int32_t, int32_t> content;
    Ref<IHostTable> relations;
    EXPECT_EQ(Open<ISurveyClassContainer>(path)->get_SurveyClassCount(voskSurveySOAny, &content.first), S_OK);
    // The relations are counted in the table of the whole workspace without a filter, whatever the
    // path is, so the numbers hold for a workspace with one dataset.
    EXPECT_EQ(workspace.As<IHostFeatureWorkspace>()->OpenTable(String(u"SDB_SCConn").get(), relations.Out()),
              S_OK);
    EXPECT_EQ(relations->RowCount(nullptr, &content.second), S_OK);
    return content;
  }
};

TEST_F(Commands, NewDatasetsGetTheirPackages) {
  Select({u""});
  driver.Next([&] {
    EXPECT_EQ(driver.Text(IDC_NAME), u"SurveyDataset1");
    // The name page is passed by hand, since the packages have to be chosen on the second. With
    // the three of PassPages that makes four clicks, the last of which creates the dataset.
    driver.Click(kNext);
    ChoosePackage(1);
    ChoosePackage(2);
    PassPages("new_dataset", 3);
  });
  EXPECT_EQ(Click(CLSID_NewSurveyDatasetCmd), S_OK);
  // Checked before the refresh, so the command itself has to show the new entry.
  ASSERT_EQ(Names(u""), u"SurveyDataset1");
  At(u"")->Refresh();
  // Starts at -1, so that a call that leaves it alone can't pass for the expected 0.
  int32_t names = -1;
  Ref<ISchema> surveys;
  const auto dataset = Open<ISurveyDataset>(u"SurveyDataset1");
  EXPECT_EQ(Content(u"SurveyDataset1"), std::pair(21, 32));
  EXPECT_EQ(dataset.As<ISurveyContainer>()->get_SurveySchema(surveys.Out()), S_OK);
  EXPECT_EQ(surveys->FindField(String(u"NamePrefix").get(), &names), S_OK);
  EXPECT_EQ(names, 0);
}

// A refused name keeps the wizard open, and a dataset that can't be completed leaves no trace.
TEST_F(Commands, RefusedDatasetsCanBeTriedAgain) {
  NewDataset(workspace);
  Select({u""});
  driver.Next([&] {
    // The name is clicked and selected as a whole, so that typing replaces the proposal. "demo"
    // differs from the existing "Demo" in case alone and is refused all the same.
    driver.Click(driver.Control(IDC_NAME));
    ui::SelectAllText(driver.Control(IDC_NAME));
    driver.Type(u"demo");
    PassPages("refused", 3);
    // The refusal comes with the fourth click, after the three of PassPages, so its answer is
    // queued just before that.
    driver.Next([&] {
      EXPECT_NE(driver.Text().find(u"already exists"), std::u16string::npos);
      driver.Click(ui::IDOK);
    });
    driver.Click(kNext);
    // Three steps back lead from the fourth page to the name on the first, and four forward finish
    // the wizard.
    for (int page = 0; page < 3; ++page) driver.Click(kBack);
    ui::SelectAllText(driver.Control(IDC_NAME));
    driver.Type(u"Town");
    for (int page = 0; page < 4; ++page) driver.Click(kNext);
  });
  EXPECT_EQ(Click(CLSID_NewSurveyDatasetCmd), S_OK);
  EXPECT_EQ(Names(u""), u"Demo, Town");
}

TEST_F(Commands, DatasetsThatCannotBeCompletedGo) {
  NewTable(workspace, u"SDB_1__Point");  // where the package wants a table of its own
  Select({u""});
  driver.Next([&] {
    driver.Click(kNext);
    ChoosePackage(0);
    PassPages("incomplete", 2);
    // Both messages come from the one click that follows, and the wizard is still open after them,
    // so it has to be cancelled.
    driver.Answer(ui::IDOK);  // the class
    driver.Answer(ui::IDOK);  // the dataset
    driver.Click(kNext);
    driver.Click(kCancel);
  });
  // A cancelled wizard counts as success too, so the catalog has to tell what became of the
  // dataset.
  EXPECT_EQ(Click(CLSID_NewSurveyDatasetCmd), S_OK);
  // Read anew, so that the database answers and not a list from before the command.
  At(u"")->Refresh();
  EXPECT_EQ(Names(u""), u"SDB_1__Point");
}

// Properties offer what was left out at first, and it is as well connected then.
TEST_F(Commands, DatasetsGetPackagesLater) {
  Select({u""});
  driver.Next([&] {
    driver.Click(kNext);
    ChoosePackage(1);
    for (int page = 1; page < 4; ++page) driver.Click(kNext);
  });
  EXPECT_EQ(Click(CLSID_NewSurveyDatasetCmd), S_OK);
  // The package in row 1 alone makes 14 classes and 14 relations. With row 2 added below, they
  // become the 21 and 32 of a dataset that had both from the start.
  EXPECT_EQ(Content(u"SurveyDataset1"), std::pair(14, 14));
  Select({u"SurveyDataset1"});
  driver.Next([&] {
    Picture("dataset_properties1");
    // The packages are on the second tab of the sheet.
    NextTab();
    ChoosePackage(2);
    Picture("dataset_properties2");
    driver.Click(kOk);
  });
  application->ShowProperties();
  EXPECT_EQ(Content(u"SurveyDataset1"), std::pair(21, 32));
}

TEST_F(Commands, NewSurveysAreNamedByTheirOrder) {
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  NewSurvey(dataset, u"Project2");
  Select({u"Demo"});
  driver.Next([&] {
    // "Project2" is the one survey there, and the proposal goes on after it instead of filling the
    // free "Project1".
    EXPECT_EQ(driver.Text(IDC_NAME), u"Project3");
    PassPages("new_survey", 2);
  });
  EXPECT_EQ(Click(CLSID_NewSurveyCmd), S_OK);
  // What is typed last counts, also when only Enter follows.
  driver.Next([&] {
    EXPECT_EQ(driver.Text(IDC_NAME), u"Project4");
    // Nothing is selected by hand here: the text takes the place of the proposal, or the result
    // would be "Project4Harbour".
    driver.Type(u"Harbour");
    // One Enter for each of the two pages.
    driver.Key(ui::VK_RETURN);
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_EQ(Click(CLSID_NewSurveyCmd), S_OK);
  EXPECT_EQ(Names(u"Demo"), u"Project2, Project3, Harbour");
}

TEST_F(Commands, FoldersNestAndHaveFreeNames) {
  NewDataset(workspace);
  Select({u"Demo"});
  EXPECT_EQ(Click(CLSID_NewSurveyFolderCmd), S_OK);
  // The selection is still the dataset, so the second folder lands beside the first and gets a
  // "(1)".
  EXPECT_EQ(Click(CLSID_NewSurveyFolderCmd), S_OK);
  EXPECT_EQ(Names(u"Demo"), u"New Survey Project Folder, New Survey Project Folder(1)");
  Select({u"Demo/New Survey Project Folder"});
  EXPECT_EQ(Click(CLSID_NewSurveyFolderCmd), S_OK);
  // Names have to be free among neighbours only: inside the first folder the plain name can be
  // used again.
  EXPECT_EQ(Names(u"Demo/New Survey Project Folder"), u"New Survey Project Folder");
}

TEST_F(Commands, AreEnabledForWhatTheyWorkOn) {
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  NewSurvey(dataset, u"Roads");
  NewTable(workspace, u"Houses", hostGeometryPolygon);
  struct Case {
    CLSID command;
    std::u16string_view selected;
  };
  // Each command with the one path that enables it. Against the four paths below that gives 16
  // checks, of which 4 expect true.
  const Case cases[] = {{CLSID_NewSurveyDatasetCmd, u""},
                        {CLSID_NewSurveyCmd, u"Demo"},
                        {CLSID_NewSurveyFolderCmd, u"Demo"},
                        {CLSID_FC2SDSLinkCmd, u"Houses"}};
  for (const auto& [clsid, selected] : cases) {
    const Ref<IHostCommand> command = Command(clsid);
    for (const std::u16string_view path : {u"", u"Demo", u"Demo/Roads", u"Houses"}) {
      Select({path});
      EXPECT_EQ(Enabled(command), path == selected) << os::ToUtf8(path);
    }
    // "Demo/Roads" is the right choice for none of the commands, so this is two different entries
    // in each case.
    Select({selected, u"Demo/Roads"});
    EXPECT_FALSE(Enabled(command)) << "several";
    // This one never had OnCreate, so it knows no application to ask for a selection.
    EXPECT_FALSE(Enabled(New<IHostCommand>(clsid))) << "without the catalog";
  }
}

// Where others work on the same surveys.
struct SharedCommands : Commands {
  SharedCommands() : Commands(NewServerWorkspace()) {
    workspace.Reset();  // the catalog opens it under the user's own name
    EXPECT_EQ(At(u"").As<IHostCatalogWorkspace>()->get_Workspace(workspace.Out()), S_OK);
  }
};

TEST_F(SharedCommands, DatasetsAreRegisteredForEditSessions) {
  NewDataset(workspace);
  // The dataset is the only entry, so Names gives its name just as the server writes it, with what
  // stands before "Demo".
  Select({Names(u"")});
  const Ref<IHostCommand> command = Command(CLSID_RegisterAsVersionedCmd);
  EXPECT_TRUE(Enabled(command));
  EXPECT_EQ(command->OnClick(), S_OK);
  EXPECT_FALSE(Enabled(command));
}

TEST_F(SharedCommands, LocksAreTakenAndReleased) {
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const auto lock = NewSurvey(dataset, u"Roads").As<ISurveyLock>();
  // Refreshes before it reads, as the SQL below changes the lock behind this object's back.
  const auto state = [&] {
    voskSurveyLockState now = voskSurveyLockStateUnknown;
    lock->RefreshLockState();
    EXPECT_EQ(lock->get_LockState(&now), S_OK);
    return now;
  };
  Select({Names(u"") + u"/Roads"});
  driver.Next([&] {
    EXPECT_EQ(ui::GetWindowText(driver.Active()), u"Survey Project Properties (not locked)");
    driver.Key(ui::VK_ESCAPE);
  });
  application->ShowProperties();
  // The same command locks and unlocks, and asks each time: No leaves the survey as it was, Yes
  // locks it, and the next Yes releases it.
  driver.Answer(ui::IDNO);
  EXPECT_EQ(Click(CLSID_LockSurveyCmd), S_OK);
  EXPECT_EQ(state(), voskSurveyLockStateNone);
  driver.Answer(ui::IDYES);
  EXPECT_EQ(Click(CLSID_LockSurveyCmd), S_OK);
  EXPECT_EQ(state(), voskSurveyLockStateCurrentUser);
  driver.Answer(ui::IDYES);
  EXPECT_EQ(Click(CLSID_LockSurveyCmd), S_OK);
  EXPECT_EQ(state(), voskSurveyLockStateNone);

  // Another computer of this user will never end its lock: it is broken.
  EXPECT_EQ(lock->Lock(), S_OK);
  const std::u16string demo = Names(u"");
  // Takes the part before the dataset's own name: "a.b.Demo" gives "a.b.". Without a dot rfind
  // gives npos, which wraps to 0 with the 1 added, and the prefix is empty. No WHERE is needed, as
  // Roads is the only survey the test makes.
  EXPECT_EQ(workspace->ExecuteSQL(String(u"UPDATE " + demo.substr(0, demo.rfind(u'.') + 1) +
                                         u"SDB_1_Surveys SET SDB_LockedBy = SDB_LockedBy || '\\attic', "
                                         u"SDB_LockEditing = 1")
                                      .get()),
            S_OK);
  driver.Next([&] {
    EXPECT_NE(driver.Text().find(u"on the computer 'attic'"), std::u16string::npos);
    driver.Click(ui::IDNO);
  });
  EXPECT_EQ(Click(CLSID_LockSurveyCmd), S_OK);
  // The user is the same, but the other computer makes it the lock of somebody else.
  EXPECT_EQ(state(), voskSurveyLockStateDifferentUser);
  // One Yes both breaks the old lock and takes a new one.
  driver.Answer(ui::IDYES);
  EXPECT_EQ(Click(CLSID_LockSurveyCmd), S_OK);
  EXPECT_EQ(state(), voskSurveyLockStateCurrentUser);
}

// Only what the user has locked can be deleted.
TEST_F(SharedCommands, DeletionsTellEverySurveyThatStays) {
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurveyFolder> north;
  Ref<ISurvey> bridge;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  ASSERT_EQ(north->CreateSurvey(String(u"Bridge").get(), nullptr, nullptr, bridge.Out()), S_OK);
  NewSurvey(dataset, u"A");
  EXPECT_EQ(NewSurvey(dataset, u"B").As<ISurveyLock>()->Lock(), S_OK);
  NewSurvey(dataset, u"C");
  const std::u16string demo = Names(u"");
  // B is locked and can go. North has no lock of its own, but is held back by Bridge inside it.
  Select({demo + u"/A", demo + u"/B", demo + u"/C", demo + u"/North"});
  driver.Answer(ui::IDYES);
  driver.Next([&] {
    Picture("refused_deletions");
    // One message names each survey that was refused, in the order of the selection, and Bridge in
    // place of its folder.
    EXPECT_EQ(driver.Text(),
              u"A: Lock the project first.\nC: Lock the project first.\nBridge: Lock the project first.");
    driver.Click(ui::IDOK);
  });
  application->DeleteSelected();
  EXPECT_EQ(Names(demo), u"A, C, North");
}

}  // namespace
}  // namespace treehost::testing
