/*
 * Tests the manager dialog against real survey databases: a file for one user, a server with
 * locks, and databases that are made to fail. Open creates a new dialog, hands it the dataset and
 * runs a test's steps while the dialog is modal. The steps act through buttons, keys and drags,
 * then compare the tree as text or by its state images. What must last is read from the dataset
 * once the dialog has closed. Derived fixtures exchange the workspace, or add a second process or
 * a failing database before the workspace is opened.
 */
#include <gtest/gtest.h>

#include "fieldpages/resource_ids.h"
#include "fieldpages/state_pictures.h"
#include "fieldpages/testing/survey_database.h"
#include "fieldstore/testing/other_process.h"
#include "geodb/testing/busy_database.h"
#include "os/numbers.h"
#include "ui/controls/tree_view.h"

namespace {

using namespace fieldpages;
using namespace fieldpages::testing;

class Manager : public Sheets {
 protected:
  // The workspace is a parameter so that a derived fixture can hand in one on a server; everything
  // else in the fixture works on either.
  explicit Manager(Ref<IHostWorkspace> file = NewWorkspace()) : workspace(std::move(file)) {}
  // Each call makes a new dialog, so a second Open shows what the database holds and not what the
  // first dialog remembered. It must have a dataset before DoModal succeeds.
  void Open(const std::function<void()>& use) {
    const Ref<ISurveyManager> manager = New<ISurveyManager>(CLSID_SurveyManagerDlg);
    EXPECT_EQ(manager->DoModal(0), E_FAIL) << "nothing to show";
    ASSERT_EQ(manager->AddSurveyDataset(dataset), S_OK);
    if (chosen) {
      ASSERT_EQ(manager->AddSurvey(chosen), S_OK);
    }
    // Queued before DoModal, which returns only after the click on Close at the end.
    driver.Next([&] {
      use();
      driver.Click(IDC_CLOSE);
    });
    EXPECT_EQ(manager->DoModal(0), S_OK);
  }
  ui::TreeView* Tree() const { return ui::FindHandler<ui::TreeView>(driver.Control(IDC_TREE)); }
  // "Demo(North(Bridge) Roads)", as far as the tree is open.
  std::u16string Shown(ui::TreeItem parent = 0) const {
    std::u16string text;
    for (const ui::TreeItem item : Tree()->Children(parent)) {
      text += (text.empty() ? u"" : u" ") + Tree()->Get(item).text;
      if (const std::u16string below = Shown(item); !below.empty()) text += u"(" + below + u")";
    }
    return text;
  }
  // Searches depth first and compares beginnings, so "Bridge" finds the survey with the long name.
  // Items of a folder the tree hasn't read yet aren't found, which is why tests expand it first. 0
  // means there is none.
  ui::TreeItem Find(std::u16string_view text, ui::TreeItem parent = 0) const {
    for (const ui::TreeItem item : Tree()->Children(parent)) {
      if (Tree()->Get(item).text.starts_with(text)) return item;
      if (const ui::TreeItem below = Find(text, item)) return below;
    }
    return 0;
  }
  void Drag(std::u16string_view from, std::u16string_view to) {
    // Both places are taken before the button goes down, while nothing is being dragged.
    const ui::Rect source = Tree()->ItemRect(Find(from), true), target = Tree()->ItemRect(Find(to), true);
    driver.Press(Tree()->hwnd(), {source.left + 4, source.top + 4});
    // A first move of 16 pixels within the item starts the drag; the second goes to the target.
    driver.MoveTo(Tree()->hwnd(), {source.left + 20, source.top + 4});
    driver.MoveTo(Tree()->hwnd(), {target.left + 4, target.top + 4});
    driver.Release();
  }

  Ref<IHostWorkspace> workspace;
  // Must stand after workspace: members are initialised in the order of their declaration, and
  // this one needs the workspace.
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurvey> chosen;  // the only one to show; null: all
};

TEST_F(Manager, ChangesWhatItShows) {
  NewSurvey(dataset, u"Roads");
  Open([&] {
    EXPECT_EQ(Shown(), u"Demo(Roads)");
    EXPECT_EQ(Tree()->Get(Find(u"Roads")).stateImage, 0) << "one user needs no locks";
    EXPECT_FALSE(ui::IsWindowVisible(driver.Control(IDC_ABOUT_LOCKS))) << "or to read of them";
    driver.Click(IDC_NEW_FOLDER);
    // The new folder's name is open for typing at once, so no F2 is needed.
    driver.Type(u"North");
    driver.Key(ui::VK_RETURN);
    driver.Key(ui::VK_RETURN);  // once too often
    // The wizard is modal, so its steps wait here for the click on New Survey. North is still
    // selected then, which puts the survey into it.
    driver.Next([&] {
      driver.Type(u"Bridge of a name that is longer than the tree is wide, north of the old harbour");
      driver.Click(kNext);
      Picture("manager_wizard");
      driver.Click(kNext);
    });
    driver.Click(IDC_NEW_SURVEY);
    Drag(u"Roads", u"North");
    Picture("manager");
    EXPECT_EQ(Shown(),
              u"Demo(North(Bridge of a name that is longer than the tree is wide, north of the old "
              u"harbour Roads))");
    // A folder can't go into a survey, least of all one inside itself. The texts below show that
    // nothing moved.
    Drag(u"North", u"Roads");
    Tree()->Select(Find(u"Bridge"));
    // With No the survey stays and remains selected, so the next click asks about the same one.
    driver.Answer(ui::IDNO);
    driver.Click(IDC_DELETE);
    driver.Answer(ui::IDYES);
    driver.Click(IDC_DELETE);
    EXPECT_EQ(Shown(), u"Demo(North(Roads))");
    Tree()->Select(Find(u"North"));
    // One answer covers the folder and the survey in it.
    driver.Answer(ui::IDYES);
    driver.Click(IDC_DELETE);
    EXPECT_EQ(Shown(), u"Demo");
  });
  int32_t surveys = -1, folders = -1;
  // The dataset is asked as well, because an empty tree alone doesn't show that the database is
  // empty.
  EXPECT_EQ(dataset->SurveyCount(nullptr, &surveys), S_OK);
  EXPECT_EQ(dataset->SurveyFolderCount(nullptr, &folders), S_OK);
  EXPECT_EQ(surveys + folders, 0);
}

TEST_F(Manager, KeepsTheOldNameWhenTheNewOneIsTaken) {
  NewSurvey(dataset, u"Roads");
  NewSurvey(dataset, u"Rails");
  Open([&] {
    Tree()->Select(Find(u"Roads"));
    driver.Key(ui::VK_F2);
    driver.Type(u"Rails");
    // Answers the message that the name is taken. It has to be queued before Return, which brings
    // the message up.
    driver.Answer(ui::IDOK);
    driver.Key(ui::VK_RETURN);
    EXPECT_EQ(Shown(), u"Demo(Rails Roads)");
    Tree()->Select(Find(u"Rails"));
    driver.Key(ui::VK_F2);
    driver.Type(u"Streets");
    driver.Key(ui::VK_RETURN);
    EXPECT_EQ(Shown(), u"Demo(Roads Streets)") << "in their order";
  });
}

TEST_F(Manager, OpensFoldersUnderWhatIsDragged) {
  for (const auto& [folder, survey] : {std::pair(u"North", u"Roads"), std::pair(u"South", u"Rails")}) {
    Ref<ISurveyFolder> made;
    ASSERT_EQ(dataset->CreateSurveyFolder(String(folder).get(), made.Out()), S_OK);
    ASSERT_EQ(NewSurvey(dataset, survey)->putref_ParentFolder(made), S_OK);
  }
  Open([&] {
    const ui::Rect north = Tree()->ItemRect(Find(u"North"), true),
                   south = Tree()->ItemRect(Find(u"South"), true);
    driver.Press(Tree()->hwnd(), {north.left + 4, north.top + 4});
    // The drag first waits over North itself, which must not open under its own drag, and then
    // over South, which must.
    for (const ui::Point place :
         {ui::Point{north.left + 20, north.top + 4}, {south.left + 4, south.top + 4}}) {
      driver.MoveTo(Tree()->hwnd(), place);
      // Moves the clock on instead of waiting, so that a folder under the resting mouse has time
      // to open.
      driver.Advance(600);
      driver.Advance(600);
    }
    EXPECT_EQ(Shown(), u"Demo(North South(Rails))");
    driver.Release();
    // North has moved with its survey but is still closed, so Roads isn't in the text.
    EXPECT_EQ(Shown(), u"Demo(South(North Rails))");
  });
}

TEST_F(Manager, ShowsNewSurveysBesideChosenOnes) {
  // With a chosen survey the manager hides the others: Rails exists in the dataset but must not
  // appear, even after the tree has changed.
  chosen = NewSurvey(dataset, u"Roads");
  NewSurvey(dataset, u"Rails");
  Open([&] {
    EXPECT_EQ(Shown(), u"Demo(Roads)");
    driver.Next([&] {
      driver.Type(u"Bridge");
      driver.Click(kNext);
      driver.Click(kNext);
    });
    driver.Click(IDC_NEW_SURVEY);
    EXPECT_EQ(Shown(), u"Demo(Bridge Roads)");
  });
}

// A folder that was open stays so when its neighbours change.
TEST_F(Manager, WhatOthersHaveDeletedGoes) {
  Ref<ISurveyFolder> north;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  ASSERT_EQ(NewSurvey(dataset, u"Bridge")->putref_ParentFolder(north), S_OK);
  // Kept so that the survey can be deleted behind the dialog's back later on.
  const auto rails = NewSurvey(dataset, u"Rails").As<IHostDataset>();
  NewSurvey(dataset, u"Roads");
  Open([&] {
    // Opened so that the later texts show whether it stays open when the tree is read again.
    Tree()->Expand(Find(u"North"));
    Tree()->Select(Find(u"Roads"));
    driver.Answer(ui::IDYES);
    driver.Key(ui::VK_DELETE);
    EXPECT_EQ(Shown(), u"Demo(North(Bridge) Rails)");
    // After Roads has gone, Rails is the selected neighbour. It is deleted here while the tree
    // still shows it, so the new name has nothing to go to.
    EXPECT_EQ(rails->Delete(), S_OK);
    driver.Key(ui::VK_F2);
    driver.Type(u"Streets");
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"It isn't there any more: somebody else has deleted it.");
      driver.Click(ui::IDOK);
    });
    driver.Key(ui::VK_RETURN);
    EXPECT_EQ(Shown(), u"Demo(North(Bridge))");
  });
}

// A server can have several users, so here surveys have boxes for their locks, which the file
// workspace doesn't show.
struct SharedManager : Manager {
  SharedManager() : Manager(NewServerWorkspace()) {}
};
TEST_F(SharedManager, BoxesAreLocks) {
  const auto lock = NewSurvey(dataset, u"Roads").As<ISurveyLock>();
  Open([&] {
    const ui::TreeItem roads = Find(u"Roads");
    Tree()->Select(roads);
    EXPECT_EQ(Tree()->Get(roads).stateImage, kClear);
    driver.Key(ui::VK_SPACE);
    EXPECT_EQ(Tree()->Get(roads).stateImage, kChecked);
    Picture("manager_locks");
  });
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  // The manager took the lock through an object of its own, so this one has to read the state
  // anew. It also shows that closing the manager keeps the lock.
  lock->RefreshLockState();
  EXPECT_EQ(lock->get_LockState(&state), S_OK);
  EXPECT_EQ(state, voskSurveyLockStateCurrentUser);
}

// Runs in the other process, which can't use the fixture's objects: it opens the server, takes the
// first dataset and finds the survey by name. The result is true only if both the lock and the
// editing lock are given, in that order.
bool EditRoads() {
  const Ref<IHostWorkspace> workspace = OpenServerWorkspace();
  Ref<IHostEnumDataset> datasets;
  Ref<IHostDataset> opened;
  Ref<ISurvey> roads;
  ExtensionOf(workspace)->get_SurveyDatasets(datasets.Out());
  datasets->Next(opened.Out());
  opened.As<ISurveyContainer>()->get_SurveyByName(String(u"Roads").get(), roads.Out());
  return roads.As<ISurveyLock>()->Lock() == S_OK && roads.As<ISurveyLock>()->StartEditingLock() == S_OK;
}
struct MapEditor {
  survey_testing::OtherProcess editor{u"Corvane.exe", EditRoads};
};
// Bases are built from left to right, so the other process is set up before this one opens its
// workspace, and is destroyed after it.
struct ManagerBesideEditor : MapEditor, SharedManager {};

TEST_F(ManagerBesideEditor, WhoseEndFreesWhatItEdited) {
  // The survey has to exist before the editor starts to work, as EditRoads looks it up by name.
  NewSurvey(dataset, u"Roads");
  ASSERT_TRUE(editor.Work());
  Open([&] {
    const ui::TreeItem roads = Find(u"Roads");
    // While the other process edits, the box is fixed and can't be cleared.
    EXPECT_EQ(Tree()->Get(roads).stateImage, kFixed);
    // The process ends without giving anything back. Its editing lock goes with it, but the user's
    // lock on the survey stays.
    editor.Kill();
    Tree()->Select(roads);
    driver.Key(ui::VK_SPACE);  // the lock isn't given back
    // The tree still had the old fixed image when the key came, so the key brings the box up to
    // date rather than clearing it.
    EXPECT_EQ(Tree()->Get(roads).stateImage, kChecked);
  });
  // A new dialog reads the state from the database, so the lock must really be kept there.
  Open([&] {
    EXPECT_EQ(Tree()->Get(Find(u"Roads")).stateImage, kChecked);
    EXPECT_TRUE(Shown().ends_with(u"Demo(Roads)"));
  });
}

// Else who locks it now, and tries again, deletes its neighbour.
TEST_F(SharedManager, WhatCantBeDeletedStaysSelected) {
  for (const char16_t* name : {u"Rails", u"Roads"}) NewSurvey(dataset, name);
  Open([&] {
    Tree()->Select(Find(u"Rails"));
    // Two dialogs follow one key: the question whether to delete, then the refusal.
    driver.Answer(ui::IDYES).Answer(ui::IDOK);  // "Lock the project first."
    driver.Key(ui::VK_DELETE);
    // This locks whatever is selected. Had the selection moved on to Roads, Roads would be locked
    // and then deleted, and the last text would show Rails.
    driver.Key(ui::VK_SPACE);
    driver.Answer(ui::IDYES);
    driver.Key(ui::VK_DELETE);
    EXPECT_TRUE(Shown().ends_with(u"Demo(Roads)"));
  });
}

TEST_F(SharedManager, FoldersAreDeletedWholeOrNotAtAll) {
  Ref<ISurveyFolder> north;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  for (const char16_t* name : {u"Rails", u"Roads"}) {
    ASSERT_EQ(NewSurvey(dataset, name)->putref_ParentFolder(north), S_OK);
  }
  Open([&] {
    Tree()->Expand(Find(u"North"));
    Tree()->Select(Find(u"Rails"));
    // Only one of the two surveys is locked, so the folder can't go. Rails could be deleted by
    // itself but must still be there after the refusal.
    driver.Key(ui::VK_SPACE);
    Tree()->Select(Find(u"North"));
    driver.Answer(ui::IDYES).Answer(ui::IDOK);  // "Lock the project first."
    driver.Key(ui::VK_DELETE);
    EXPECT_TRUE(Shown().ends_with(u"Demo(North(Rails Roads))"));
    Tree()->Select(Find(u"Roads"));
    driver.Key(ui::VK_SPACE);
    Tree()->Select(Find(u"North"));
    // With both surveys locked no refusal follows, so one answer is enough.
    driver.Answer(ui::IDYES);
    driver.Key(ui::VK_DELETE);
    EXPECT_TRUE(Shown().ends_with(u"Demo"));
  });
}

// The failing database comes first among the bases, so it is in place before Manager opens its
// workspace.
struct BusyManager : geodb::testing::BusyDatabase, Manager {
  // The database's instructions; one of them fails.
  static int Count(const std::function<void()>& work, int failing) {
    // Zero or less means that nothing should fail: the limit is then far above what the work
    // needs, and the call just counts.
    if (failing <= 0) failing = 1 << 30;
    failAfter = failing;
    work();
    // failAfter is counted down, so the difference is what the work has used: from 100 with 30
    // left it is 70. Setting it to 0 lets later instructions through.
    return failing - std::exchange(failAfter, 0);
  }
};

TEST_F(BusyManager, WhatCantBeReadNowIsntGone) {
  Ref<ISurveyFolder> north;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  ASSERT_EQ(NewSurvey(dataset, u"Bridge")->putref_ParentFolder(north), S_OK);
  Open([&] {
    // From here on the database can't be read, so expanding North brings up nothing although
    // Bridge is in it.
    busy = true;
    Tree()->Select(Find(u"North"));
    Tree()->Expand(Find(u"North"));
    driver.Next([&] {
      // A failed reading must not pass for an empty folder: the warning still comes, and No keeps
      // the folder.
      EXPECT_TRUE(driver.Text().starts_with(u"Project folder is not empty!"));
      driver.Click(ui::IDNO);
    });
    driver.Key(ui::VK_DELETE);
    busy = false;
    // Read again now that the database answers. The failed attempt must not be remembered as "no
    // children".
    Tree()->Expand(Find(u"North"));
    EXPECT_EQ(Shown(), u"Demo(North(Bridge))");
  });
}

// The folder above is selected when the tree can't be read again: the name isn't typed into that.
TEST_F(BusyManager, NamesOfNewFoldersAreTheirs) {
  int all = 0;
  // The first round fails nowhere and finds out how many instructions are needed. The others fail
  // 20, 40, 60 and 80 before that end: with 200 needed, at 180, 160, 140 and 120.
  for (int before = 0; before <= 80; before += 20) {  // the last instructions are those of the tree
    Ref<ISurveyFolder> north;
    ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
    Open([&] {
      Tree()->Select(Find(u"North"));
      const int needed = Count([&] { driver.Click(IDC_NEW_FOLDER); }, all - before);
      if (!all) all = needed;
      // Typed whether or not the new folder's name is open. If it isn't, the keys must not rename
      // North, which is still selected.
      driver.Type(u"East");
      driver.Key(ui::VK_RETURN);
    });
    EXPECT_EQ(NameOf(north), u"North");
    // Takes away North, so that the next round starts from the same state.
    EXPECT_EQ(north->Delete(), S_OK);
  }
}

struct BusySharedManager : geodb::testing::BusyDatabase, SharedManager {};

TEST_F(BusySharedManager, NewSurveysComeWithTheNextAttempt) {
  // Nine rounds, with the failure at 300, 600 and so on up to 2700 instructions, so that it meets
  // different stages of making a survey.
  for (int instructions = 300; instructions < 3000; instructions += 300) {
    SCOPED_TRACE(instructions);
    const auto surveys = dataset.As<ISurveyContainer>();
    // A name for each round, because the surveys of earlier rounds are still in the dataset.
    const std::u16string name = u"Site" + os::Digits(instructions);
    Open([&] {
      driver.Next([&] {
        driver.Type(name);
        driver.Click(kNext);
        bool refused = false;
        // Whichever dialog comes next runs this: the error message if the attempt failed, or the
        // manager itself if it succeeded. The manager has a Close button, which tells them apart.
        driver.Next([&] {
          refused = !driver.Control(IDC_CLOSE);  // or the manager waits again
          if (refused) driver.Click(ui::IDOK);
        });
        // Set just before the click, so that only the making of the survey is counted, and taken
        // back right after it, so that the second attempt can succeed.
        failAfter = instructions;
        driver.Click(kOk);
        failAfter = 0;
        // After a refusal the wizard is still open with its name, and one more click must do.
        // Without one it has already closed.
        if (refused) driver.Click(kOk);
      });
      driver.Click(IDC_NEW_SURVEY);
    });
    Ref<ISurvey> made;
    voskSurveyLockState state = voskSurveyLockStateUnknown;
    ASSERT_EQ(surveys->get_SurveyByName(String(name).get(), made.Out()), S_OK);
    ASSERT_TRUE(made);
    // The lock was taken through another object, so the state is read anew. A new survey must be
    // locked by its maker, also when the first attempt broke off.
    made.As<ISurveyLock>()->RefreshLockState();
    EXPECT_EQ(made.As<ISurveyLock>()->get_LockState(&state), S_OK);
    EXPECT_EQ(state, voskSurveyLockStateCurrentUser);
  }
}

}  // namespace
