// Surveys in the window of the catalog.
#include "host/catalog_window/catalog_window.h"
#include "os/text.h"
#include "treehost/testing/survey_catalog.h"
#include "ui/windows/menu.h"

namespace treehost::testing {
namespace {

// Each test starts with a workspace, a dataset in it with two surveys, and the window opened on
// the case folder. The members are built in the order of their declaration and before the
// constructor's body, so the dataset is filled before Start lets the window look at it.
struct SurveyWindow : ::testing::Test {
  SurveyWindow() {
    NewSurvey(dataset, u"Roads");
    NewSurvey(dataset,
              u"Bridge with a name that is far longer than the window leaves room for, north of town");
    EXPECT_EQ(window.Start({com::testing::CaseFolder()}), S_OK);
  }
  ~SurveyWindow() override { window.Stop(); }

  // The steps are handed to the driver first and run from within the window's message loop, which
  // the quit message then ends. A failed ASSERT_ leaves just the lambda of the test, so the quit
  // message is still posted and Run can return.
  void Use(const std::function<void()>& person) {
    driver.Next([&] {
      person();
      ui::PostQuitMessage(0);
    });
    window.Run();
  }
  // Searches depth first: a child window is tried itself, then what is below it, before its next
  // sibling. Null means that there is no tree view.
  static const ui::TreeView* Tree(ui::HWND within) {
    for (const ui::HWND child : ui::ChildWindows(within)) {
      if (const auto* tree = ui::FindHandler<ui::TreeView>(child)) return tree;
      if (const auto* tree = Tree(child)) return tree;
    }
    return nullptr;
  }
  // The first item in tree order whose text matches exactly. As parent, 0 stands for the top of
  // the tree; as result, it means not found.
  static ui::TreeItem Find(const ui::TreeView& tree, std::u16string_view text, ui::TreeItem parent = 0) {
    for (const ui::TreeItem item : tree.Children(parent)) {
      if (tree.Get(item).text == text) return item;
      if (const ui::TreeItem below = Find(tree, text, item)) return below;
    }
    return 0;
  }
  // Asks for the active view anew at each call, so the tests let the window catch up with a
  // selection through Idle before they call it.
  const ui::ListView* Contents() {
    Ref<IHostCatalogView> view;
    int32_t contents = 0;
    window.application().get_ActiveView(view.Out());
    view->get_Window(&contents);
    return ui::FindHandler<ui::ListView>(static_cast<ui::HWND>(contents));
  }
  host::Catalog& catalog() { return window.application().catalog(); }
  Ref<IHostCatalogObject> Workspace() { return catalog().FindFile(FilePath().str()); }

  ui::Driver driver;
  Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  host::CatalogWindow window;
};

TEST_F(SurveyWindow, NewFoldersWaitForTheirName) {
  Use([&] {
    const Ref<IHostCatalogObject> entry = host::ChildrenOf(Workspace()).at(0);
    catalog().selection().Select(entry, 0);
    driver.Idle();
    driver.Picture("catalog");
    const Ref<IHostCommand> command = New<IHostCommand>(CLSID_NewSurveyFolderCmd);
    command->OnCreate(static_cast<IHostApplication*>(&window.application()));
    EXPECT_EQ(command->OnClick(), S_OK);
    driver.Picture("catalog_folder");
    driver.Type(u"North");
    driver.Key(ui::VK_RETURN);
    const host::CatalogObjects entries = host::ChildrenOf(entry);
    ASSERT_EQ(entries.size(), 3u);
    EXPECT_EQ(host::NameOf(entries.back()), u"North");
  });
}

// Not the folder around them, which was selected in the list.
TEST_F(SurveyWindow, NewFoldersInFoldersGetTheTypedName) {
  Ref<ISurveyFolder> north;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  Use([&] {
    const Ref<IHostCatalogObject> entry = host::ChildrenOf(Workspace()).at(0);
    const Ref<IHostCatalogObject> folder = host::ChildrenOf(entry).back();
    catalog().selection().Select(entry, 0);
    driver.Idle();
    catalog().selection().SelectInView(folder, 0, 0);
    const Ref<IHostCommand> command = New<IHostCommand>(CLSID_NewSurveyFolderCmd);
    command->OnCreate(static_cast<IHostApplication*>(&window.application()));
    EXPECT_EQ(command->OnClick(), S_OK);
    driver.Type(u"2001");
    driver.Key(ui::VK_RETURN);
    // The typed name must reach the new folder: had it gone to the one around it, "North" would
    // now read "2001".
    EXPECT_EQ(host::NameOf(folder), u"North");
    EXPECT_EQ(host::NameOf(host::ChildrenOf(folder).at(0)), u"2001");
  });
}

TEST_F(SurveyWindow, KeysGoOnFromARenamedSurvey) {
  // A third survey, so that there is a row below the renamed one: rows count from 0, and Down has
  // to lead from row 1 to row 2.
  NewSurvey(dataset, u"Station");
  Use([&] {
    catalog().selection().Select(host::ChildrenOf(Workspace()).at(0), 0);
    driver.Idle();
    const ui::ListView* list = Contents();
    driver.Click(list->hwnd(), list->CellRect(1, 0).Center());
    driver.Key(ui::VK_F2);
    driver.Type(u"Bridge");
    driver.Key(ui::VK_RETURN);
    EXPECT_EQ(list->Text(1, 0), u"Bridge");
    driver.Key(ui::VK_DOWN);
    EXPECT_EQ(list->NextSelected(), 2);
  });
}

TEST_F(SurveyWindow, CommandsAreAboutThePaneInWhichTheUserIs) {
  Use([&] {
    catalog().selection().Select(host::ChildrenOf(Workspace()).at(0), 0);
    driver.Idle();
    driver.Key(ui::VK_TAB);
    driver.Key(ui::VK_DOWN);  // a survey in the list
    driver.Key(ui::VK_TAB);
    driver.Key(ui::VK_F2);  // its dataset in the tree
    driver.Type(u"Town");
    driver.Key(ui::VK_RETURN);
    // A survey was selected in the list before, yet F2 has to rename the dataset, because the
    // second Tab moved the focus back to the tree.
    EXPECT_EQ(host::NameOf(host::ChildrenOf(Workspace()).at(0)), u"Town");
  });
}

// From the list of contents into a folder of the tree.
TEST_F(SurveyWindow, SurveysAreDraggedIntoFolders) {
  Ref<ISurveyFolder> folder;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), folder.Out()), S_OK);
  Use([&] {
    const Ref<IHostCatalogObject> entry = host::ChildrenOf(Workspace()).at(0);
    catalog().selection().Select(host::ChildrenOf(entry).back(), 0);
    catalog().selection().Select(entry, 0);
    driver.Idle();
    const ui::ListView* list = Contents();
    const auto* tree = Tree(window.hwnd());
    const ui::Point from = list->CellRect(0, 0).Center();
    const auto dragToFolder = [&] {
      driver.Press(list->hwnd(), from);
      // A short move with the button down inside the list comes first, so that the drag begins
      // there before the pointer crosses into the tree.
      driver.MoveTo(list->hwnd(), {from.x + 20, from.y});
      driver.MoveTo(tree->hwnd(), tree->ItemRect(Find(*tree, u"North"), true).Center());
    };
    dragToFolder();
    // Escape comes before the button is released, so the drop must not happen: two surveys and the
    // folder remain, 3 in all.
    driver.Key(ui::VK_ESCAPE);
    driver.Release();
    EXPECT_EQ(host::ChildrenOf(entry).size(), 3u);
    driver.Advance(1000);  // no double click
    driver.KeyDown(ui::VK_CONTROL);
    // Adds row 1 to the selection that the press on row 0 left behind. The second drag starts on
    // row 0 and takes both, which leaves 3 - 2 = 1 entry in the dataset.
    driver.Click(list->hwnd(), list->CellRect(1, 0).Center());
    driver.KeyUp(ui::VK_CONTROL);
    driver.Advance(1000);
    dragToFolder();
    driver.Picture("catalog_drag");
    driver.Release();
    ASSERT_EQ(host::ChildrenOf(entry).size(), 1u) << "all that was selected is dragged";
    EXPECT_EQ(host::ChildrenOf(host::ChildrenOf(entry).at(0)).size(), 2u);
  });
}

TEST_F(SurveyWindow, SurveysAreDraggedOntoTheFolderBesideThem) {
  Ref<ISurveyFolder> folder;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), folder.Out()), S_OK);
  Use([&] {
    const Ref<IHostCatalogObject> entry = host::ChildrenOf(Workspace()).at(0);
    catalog().selection().Select(entry, 0);
    driver.Idle();
    const ui::ListView* list = Contents();
    // Both numbers are rows of the list. The last step lets time pass, so that the next press on
    // the same row does not count as a double click.
    const auto drag = [&](int from, int to) {
      const ui::Point start = list->CellRect(from, 0).Center();
      driver.Press(list->hwnd(), start);
      driver.MoveTo(list->hwnd(), {start.x + 20, start.y});
      driver.MoveTo(list->hwnd(), list->CellRect(to, 0).Center());
      driver.Picture("catalog_drag_" + std::to_string(to));
      driver.Release();
      driver.Idle();
      driver.Advance(1000);
    };
    drag(0, 1);  // a survey takes nothing in
    EXPECT_EQ(host::ChildrenOf(entry).size(), 3u);
    // Row 2 is the folder, created after the two surveys. Row 0 moves into it, so 2 entries remain
    // and the folder is now at index 1.
    drag(0, 2);
    ASSERT_EQ(host::ChildrenOf(entry).size(), 2u);
    EXPECT_EQ(host::NameOf(host::ChildrenOf(host::ChildrenOf(entry).at(1)).at(0)), u"Roads");
  });
}

}  // namespace
}  // namespace treehost::testing
