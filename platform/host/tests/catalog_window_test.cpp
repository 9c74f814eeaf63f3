// The catalog as a person uses it: with mouse and keys.
#include "host/catalog_window/catalog_window.h"

#include <gtest/gtest.h>

#include <set>

#include "com/categories.h"
#include "com/module.h"
#include "com/testing/host.h"
#include "os/files.h"
#include "os/text.h"
#include "ui/windows/driver.h"
#include "ui/windows/menu.h"

namespace host {
namespace {

// Each test gets a started window over a folder with one subfolder and one empty file. The setup
// stands in the constructor, where gtest's ASSERT macros can't be used, so failures there are only
// recorded and the test body still runs.
struct CatalogWindowTest : ::testing::Test {
  CatalogWindowTest() {
    EXPECT_TRUE(os::CreateFolder(folder).ok());
    EXPECT_TRUE(os::CreateFolder(folder / u"maps").ok());
    EXPECT_TRUE(os::WriteFile(folder / u"UTM.prj", "").ok());
    EXPECT_EQ(window.Start({folder}), S_OK);
    driver.Idle();
  }
  ~CatalogWindowTest() override { window.Stop(); }

  // Keys go through the program's own loop.
  void Use(const std::function<void()>& person) {
    // The step is queued first and runs once Run has its loop going. The quit message comes after
    // the person's last action; without it Run wouldn't return to the test.
    driver.Next([&] {
      person();
      ui::PostQuitMessage(0);
    });
    window.Run();
  }
  // Asks for the active view on every call, because another place can bring another list. A
  // reference kept from here is good only as long as that view stays.
  ui::ListView& Contents() {
    com::Ref<IHostCatalogView> view;
    int32_t list = 0;
    window.application().get_ActiveView(view.Out());
    view->get_Window(&list);
    return *ui::FindHandler<ui::ListView>(static_cast<ui::HWND>(list));
  }
  // Gives the first column in the order of the rows, with a space after every name, the last one
  // too: "maps UTM.prj ". An empty list gives an empty string.
  std::string Names() {
    std::u16string names;
    for (int row = 0; row < Contents().RowCount(); ++row) names += Contents().Text(row, 0) + u" ";
    return os::ToUtf8(names);
  }

  // The window is declared last and so destroyed first, while the driver and the folder are still
  // there.
  const os::Path folder = com::testing::CaseFolder() / u"data";
  ui::Driver driver;
  CatalogWindow window;
};

TEST_F(CatalogWindowTest, OpenedWorkspacesBringTheirFolder) {
  const os::Path other = com::testing::CaseFolder() / u"other";
  ASSERT_TRUE(os::CreateFolder(other).ok());
  com::Ref<IHostWorkspaceFactory> factory;
  com::Ref<IHostWorkspace> workspace;
  ASSERT_EQ(com::CreateObject(CLSID_HostLocalWorkspaceFactory, &factory), S_OK);
  ASSERT_EQ(factory->Create(com::String((other / u"old town.gdb").text()).get(), nullptr, workspace.Out()),
            S_OK);
  Use([&] {
    // The file dialog opens inside the key press, so its answer has to be waiting already.
    driver.AnswerFile((other / u"old town.gdb").text());
    driver.Key('O', {ui::VK_CONTROL});
    com::Ref<IHostCatalogObject> location;
    window.application().catalog().selection().get_Location(location.Out());
    EXPECT_EQ(NameOf(location), u"old town.gdb");
  });
  // Opening a workspace outside the connected folders connects the folder it lies in, behind the
  // others.
  EXPECT_EQ(ConnectedFolders().back(), other);
  Use([&] {
    const com::Ref<IHostCatalogObject> root = window.application().catalog().root();
    window.application().catalog().selection().Select(ChildrenOf(root).back(), 0);
    driver.Next([this] { driver.ClickMenuItem(u"Disconnect Folder"); });
    // The point lies below the rows, so the menu is that of the location, the folder just
    // selected, and not that of an item.
    driver.RightClick(Contents().hwnd(), {200, 200});
    EXPECT_EQ(NameOf(ChildrenOf(root).back()), folder.text());
  });
  EXPECT_NE(ConnectedFolders().back(), other);
  // Disconnecting takes the folder off the list and leaves it on the disk.
  EXPECT_TRUE(os::FolderExists(other));
}

// Their folder was listed before.
TEST_F(CatalogWindowTest, FilesThatCameSinceAreOpenedOrToldWhyNot) {
  // Lies outside the connected folder and only supplies the bytes of a real workspace for the
  // copies below.
  const os::Path town = com::testing::CaseFolder() / u"town.gdb";
  com::Ref<IHostWorkspaceFactory> factory;
  com::Ref<IHostWorkspace> workspace;
  std::string bytes;
  ASSERT_EQ(com::CreateObject(CLSID_HostLocalWorkspaceFactory, &factory), S_OK);
  ASSERT_EQ(factory->Create(com::String(town.text()).get(), nullptr, workspace.Out()), S_OK);
  // The workspace is let go before its file is read, so that the bytes are those of a closed one.
  workspace.Reset();
  ASSERT_TRUE(os::ReadFile(town, &bytes).ok());
  Use([&] {
    std::u16string told;
    // Writes the file without a refresh, opens it by Ctrl+O and returns the name of the location
    // that results. For a refused file the message box needs a second answer, queued behind the
    // file name because the steps are used up in order.
    auto open = [&](std::u16string_view name, std::string_view content, bool isRefused = false) {
      EXPECT_TRUE(os::WriteFile(folder / name, content).ok());
      driver.AnswerFile((folder / name).text());
      if (isRefused) {
        driver.Next([&] {
          told = driver.Text();
          driver.Key(ui::VK_RETURN);
        });
      }
      driver.Key('O', {ui::VK_CONTROL});
      com::Ref<IHostCatalogObject> location;
      window.application().catalog().selection().get_Location(location.Out());
      return os::ToUtf8(NameOf(location));
    };
    EXPECT_EQ(open(u"copy.gdb", bytes), "copy.gdb");
    // Half a workspace is still opened, and the damage is told in the status bar. No message box
    // is expected, so none is answered.
    EXPECT_EQ(open(u"broken off.gdb", bytes.substr(0, bytes.size() / 2)), "broken off.gdb");
    EXPECT_NE(window.statusBar().text().find(u"its end is missing"), std::u16string::npos);
    // Text that was never a workspace is refused in a message box, unlike the broken file before
    // it.
    open(u"letter.gdb", "Dear Sirs", true);
    EXPECT_NE(told.find(u"is not a workspace"), std::u16string::npos);
  });
}

TEST_F(CatalogWindowTest, WorkspacesAreMadeAndFilesDeletedAfterAQuestion) {
  Use([this] {
    EXPECT_EQ(Names(), "maps UTM.prj ");
    driver.Next([this] {  // File > New
      driver.ClickMenuItem(u"New");
      driver.ClickMenuItem(u"Workspace...");
    });
    // The name is given without an extension; the listing below shows that .gdb was added.
    driver.AnswerFile((folder / u"town").text());
    driver.Key('F', {ui::VK_MENU});
    driver.Idle();
    EXPECT_EQ(Names(), "") << "the new workspace is open, for what is made next";
    driver.Key(ui::VK_TAB);
    // Backspace in the list goes up from the new workspace to its folder.
    driver.Key(ui::VK_BACK);
    EXPECT_EQ(Names(), "maps town.gdb UTM.prj ");

    ui::ListView& list = Contents();
    // The first click on the header sorts upwards, which looks the same as the order at the start,
    // and the second turns it round.
    for (const char* sorted : {"maps town.gdb UTM.prj ", "UTM.prj town.gdb maps "}) {
      driver.Click(list.Header().hwnd(), {20, 5});
      EXPECT_EQ(Names(), sorted);
    }
    // A third click sorts upwards again, so that row 2 is UTM.prj in the steps below.
    driver.Click(list.Header().hwnd(), {20, 5});
    driver.Next([this] {
      const std::vector<std::u16string> texts = ui::OpenMenuTexts();
      EXPECT_NE(std::find(texts.begin(), texts.end(), u"&Delete"), texts.end());
      driver.Key(ui::VK_ESCAPE);
    });
    driver.RightClick(list.hwnd(), list.CellRect(2, 0).Center());

    driver.Key('A', {ui::VK_CONTROL});
    EXPECT_EQ(list.SelectedCount(), 3);
    // A click below the rows clears the selection, so Delete then finds only the location as its
    // target. No answer is queued, so a question here would be left without one.
    driver.Click(list.hwnd(), {200, 200});
    driver.Key(ui::VK_DELETE);  // the folder itself stays, without a question
    driver.Click(list.hwnd(), list.CellRect(2, 0).Center());
    // Enter presses the default button, which must not be the one that deletes.
    driver.Next([this] { driver.Key(ui::VK_RETURN); });
    driver.Key(ui::VK_DELETE);
    EXPECT_EQ(Names(), "maps town.gdb UTM.prj ") << "nothing goes by a careless Enter";
    driver.Answer(ui::IDYES);
    driver.Key(ui::VK_DELETE);
    EXPECT_EQ(Names(), "maps town.gdb ");
    EXPECT_FALSE(os::FileExists(folder / u"UTM.prj"));
  });
}

TEST_F(CatalogWindowTest, LongWorkIsShownAndCancelled) {
  com::Ref<IHostCancelTracker> tracker;
  com::Ref<IUnknown> progress;
  VARIANT_BOOL goesOn = VARIANT_FALSE;
  // This message must come back at the end, after the progress has used the same status bar.
  window.ShowMessage(u"B has moved.");
  ASSERT_EQ(com::CreateObject(CLSID_HostCancelTracker, &tracker), S_OK);
  tracker->get_Progressor(progress.Out());
  progress.As<IHostStepProgressor>()->put_Message(com::String(u"Storing points").get());
  EXPECT_EQ(window.statusBar().text(), u"Storing points");
  EXPECT_EQ(tracker->Continue(&goesOn), S_OK);
  EXPECT_TRUE(goesOn);
  // No message loop runs in this test. Continue has to notice the waiting Escape by itself, as it
  // must during long work.
  ui::InjectInput({.kind = ui::Input::kKeyDown, .key = ui::VK_ESCAPE});
  EXPECT_EQ(tracker->Continue(&goesOn), S_OK);
  EXPECT_FALSE(goesOn);
  // The status bar gets its former message back only when the work's objects are released, so both
  // references go before the check.
  progress.Reset();
  tracker.Reset();
  EXPECT_EQ(window.statusBar().text(), u"B has moved.");
}

// On a disk with room for `size` blocks.
TEST_F(CatalogWindowTest, SharedWorkspacesAreWholeOrNotMade) {
  const std::string file = (folder / u"office.gdb").Native();
  bool made = false;
  // The limit on file size grows by 160 blocks a round, 40, 200, 360 and so on, until the program
  // succeeds. The small limits break it off at different points of its work.
  for (int size = 40; !made; size += 160) {
    const std::string program = " " CREATE_SERVER_WORKSPACE " '" + file + "' > /dev/null 2>&1";
    // With XFSZ ignored, a write beyond the limit fails with an error instead of killing the
    // program, which can then clean up. The program inherits both the ignored signal and the limit
    // from the shell.
    made = std::system(("trap '' XFSZ; ulimit -f " + std::to_string(size) + ";" + program).c_str()) == 0;
    // Checked in every round: a failed run leaves no file behind, and the successful one does.
    EXPECT_EQ(os::FileExists(folder / u"office.gdb"), made) << size;
  }
}

TEST_F(CatalogWindowTest, SharedWorkspacesAreMade) {
  const os::Path file = folder / u"office.gdb";
  Use([&] {
    // The second round asks for the same name, and the file from the first must be reported and
    // not replaced.
    for (const bool again : {false, true}) {
      driver.Next([this] {
        driver.ClickMenuItem(u"New");
        driver.ClickMenuItem(u"Shared Workspace...");
      });
      driver.AnswerFile(file.text());
      if (again)
        driver.Next([this] {
          EXPECT_EQ(driver.Text(), u"'office.gdb' exists already.");
          driver.Click(ui::IDOK);
        });
      driver.Key('F', {ui::VK_MENU});
      driver.Idle();
      driver.Key(ui::VK_TAB);
      driver.Key(ui::VK_BACK);
    }
  });
  com::Ref<IHostWorkspaceFactory> factory;
  VARIANT_BOOL shared = VARIANT_FALSE;
  ASSERT_EQ(com::CreateObject(CLSID_HostServerWorkspaceFactory, &factory), S_OK);
  EXPECT_EQ(factory->IsWorkspace(com::String(file.text()).get(), &shared), S_OK);
  EXPECT_TRUE(shared);
}

TEST_F(CatalogWindowTest, MenusOpenByKeys) {
  std::vector<std::u16string> texts;
  // Clearing first means that a menu that doesn't open leaves nothing from the one before. Escape
  // closes the menu, so that the key press can return.
  const auto open = [&] {
    texts.clear();
    driver.Next([&] {
      texts = ui::OpenMenuTexts();
      driver.Key(ui::VK_ESCAPE);
    });
    driver.Key(ui::VK_F10, {ui::VK_SHIFT});
  };
  const auto has = [&](const char16_t* text) { return std::ranges::find(texts, text) != texts.end(); };
  Use([&] {
    open();  // the tree's folder
    // Compared with the raw text, in which the ampersand marks the access key; ClickMenuItem is
    // given the text without it.
    EXPECT_TRUE(has(u"Disconnec&t Folder"));
    driver.Key(ui::VK_TAB);
    driver.Key(ui::VK_DOWN);
    open();
    EXPECT_TRUE(has(u"&Delete"));
  });
}

TEST_F(CatalogWindowTest, AClosedTreeComesBackByItsMenu) {
  const ui::HWND tree = ui::GetFocus(), middle = window.middle().hwnd();
  // Taken while the pane is still visible. The click ten units above its top and ten in from its
  // right edge hits the button that closes it.
  const ui::Rect pane = ui::GetRectInParent(ui::GetParent(tree));
  Use([&] {
    driver.Click(middle, {pane.right - 10, pane.top - 10});
    EXPECT_FALSE(ui::IsWindowVisible(tree));
    // The first round checks that closing the tree hands the focus to the list, the second that
    // Tab doesn't lead back into the hidden tree.
    for (int i = 0; i < 2; ++i) {
      EXPECT_EQ(ui::GetFocus(), Contents().hwnd());
      driver.Key(ui::VK_TAB);
    }
    driver.Next([&] { driver.ClickMenuItem(u"Catalog"); });
    driver.Key('V', {ui::VK_MENU});
    EXPECT_TRUE(ui::IsWindowVisible(tree));
  });
}

TEST_F(CatalogWindowTest, WhatIsOpenStaysSoWhenItIsReadAgain) {
  ASSERT_TRUE(os::CreateFolders(folder / u"maps" / u"town" / u"old").ok());
  const auto* tree = ui::FindHandler<ui::TreeView>(ui::GetFocus());
  // Goes down from the selected item by first children: depth 1 from the folder is maps. It stops
  // early where there is no child.
  const auto isOpen = [&](int depth) {
    ui::TreeItem item = tree->Selected();
    for (; depth > 0 && item; --depth) item = tree->FirstChild(item);
    return tree->IsExpanded(item);
  };
  Use([&] {
    // The folder starts open, so the keys go to maps, open it, go to town and open that. Of the
    // two Left keys, the first closes town and the second goes up to maps, which stays open.
    for (int i = 0; i < 4; ++i) driver.Key(ui::VK_RIGHT);  // into maps, town
    driver.Key(ui::VK_LEFT);
    driver.Key(ui::VK_LEFT);
    // Makes the folder the selected item, so that F5 reads it again and isOpen counts from it.
    window.application().catalog().selection().Select(window.application().catalog().FindFile(folder), 0);
    EXPECT_TRUE(isOpen(1));
    driver.Key(ui::VK_F5);
    EXPECT_TRUE(isOpen(1));
  });
}

// What is selected in it stays so.
TEST_F(CatalogWindowTest, RefreshReadsThePlaceThatIsOpen) {
  Use([&] {
    driver.Click(Contents().hwnd(), Contents().CellRect(1, 0).Center());
    ASSERT_TRUE(os::CreateFolder(folder / u"new").ok());
    ASSERT_TRUE(os::DeleteFolderTree(folder / u"maps").ok());
    driver.Key(ui::VK_F5);
    EXPECT_EQ(Names(), "new UTM.prj ");
    // The new folder takes row 0 from maps, so UTM.prj is still row 1 and must still be selected.
    EXPECT_EQ(Contents().NextSelected(), 1);
    ASSERT_TRUE(os::DeleteFile(folder / u"UTM.prj").ok());
    driver.Key(ui::VK_F5);
    EXPECT_EQ(Names(), "new ");
    // Once the selected file is gone nothing is selected; the selection doesn't pass to a
    // neighbour.
    EXPECT_EQ(Contents().NextSelected(), -1);
  });
}

TEST_F(CatalogWindowTest, LongContentsStayWhereTheyWereScrolledTo) {
  for (char name = 'A'; name <= 'Z'; ++name)
    for (const char16_t* end : {u"1.prj", u"2.prj", u"3.prj"})
      ASSERT_TRUE(os::WriteFile(folder / (std::u16string(1, name) + end), "").ok());
  Use([&] {
    driver.Key(ui::VK_F5);
    // There are 80 rows: 78 files from the loop, maps and UTM.prj. ZZ.prj sorts behind Z3.prj, so
    // it doesn't shift the rows above and the top row should still be 20.
    Contents().Scroll(0, 20);
    ASSERT_TRUE(os::WriteFile(folder / u"ZZ.prj", "").ok());
    driver.Key(ui::VK_F5);
    EXPECT_EQ(Contents().TopRow(), 20);
    EXPECT_NE(Names().find("ZZ"), std::string::npos);
  });
}

// What stays alive keeps workspaces open.
TEST_F(CatalogWindowTest, LetsGoOfAPlaceWhenAFolderAboveIsReadAgain) {
  const os::Path town = folder / u"maps" / u"town";
  ASSERT_TRUE(os::CreateFolders(town / u"old").ok());
  Catalog& catalog = window.application().catalog();
  catalog.selection().Select(catalog.FindFile(town), 0);
  catalog.FindFile(folder)->Refresh();
  EXPECT_EQ(NameOf(catalog.selection().Target()), folder.text());
}

TEST_F(CatalogWindowTest, AFolderThatCantBeReadIsntShownAsEmpty) {
  // The window listed maps before this, so the catalog still has an object for a folder that is
  // gone.
  ASSERT_TRUE(os::DeleteFolderTree(folder / u"maps").ok());
  Use([this] {
    const CatalogObjects folders = ChildrenOf(window.application().catalog().FindFile(folder));
    window.application().catalog().selection().Select(folders.front(), 0);
    driver.Key(ui::VK_F5);
    EXPECT_NE(window.statusBar().text().find(u"maps"), std::u16string::npos);
    window.application().catalog().selection().Select(window.application().catalog().FindFile(folder), 0);
    // The message belongs to the place that couldn't be read and goes when another is opened.
    EXPECT_EQ(window.statusBar().text(), u"");
  });
}

// As commands do with what they have changed.
TEST_F(CatalogWindowTest, WhatHasNoContentsIsSelectedWhereItLies) {
  Use([this] {
    Catalog& catalog = window.application().catalog();
    // A file can't be opened as a place, so its folder becomes the location and the file is
    // selected in the list.
    catalog.selection().Select(catalog.FindFile(folder / u"UTM.prj"), 0);
    EXPECT_EQ(Names(), "maps UTM.prj ");
    EXPECT_TRUE(Contents().IsSelected(1));
  });
}

// The list ends the typing when it goes.
TEST_F(CatalogWindowTest, IsClosedWhileANameIsTyped) {
  Use([this] {
    driver.Key(ui::VK_TAB);
    driver.Key(ui::VK_DOWN);
    driver.Key(ui::VK_F2);
    driver.Type(u"plans");
    // The test ends with the edit box still open, so the fixture's destructor stops the window in
    // the middle of the typing.
    EXPECT_EQ(ui::GetWindowText(ui::GetFocus()), u"plans");
  });
}

// Menus that objects name, and "New" of workspaces: a command that stands in none of them can't be reached.
TEST_F(CatalogWindowTest, EveryCommandStandsInAMenu) {
  ApplicationParts& parts = window.application().parts();
  // Holds raw pointers as identities only: COM gives the same IUnknown for an object however it is
  // asked for. This relies on the pool and the menus sharing one object for each class.
  std::set<IUnknown*> met;
  std::function<void(Bar*)> walk = [&](Bar* menu) {
    // Goes over a copy of the items, which holds its own references while inner menus are walked.
    // An entry can carry a command, be a menu itself, or both.
    for (const com::Ref<IHostFrameworkFacet>& item : std::vector(menu->Items())) {
      com::Ref<IHostCommand> command;
      item->get_Command(command.Out());
      if (command) met.insert(command.As<IUnknown>().get());
      if (auto* inner = dynamic_cast<Bar*>(item.get())) walk(inner);
    }
  };
  for (const CLSID& clsid : com::ClassesOf(CATID_HostCatalogMenus)) {
    if (const com::Ref<Bar> menu = parts.bars->Open(clsid)) walk(menu);
  }
  for (const CLSID& clsid : com::ClassesOf(CATID_HostCatalogNewItems)) met.insert(parts.pool.Object({clsid}));
  for (const CLSID& clsid : com::ClassesOf(CATID_HostCatalogCommands)) {
    com::String name;
    com::ProgIDFromCLSID(clsid, &name);
    const com::Ref<IUnknown> command = parts.pool.Object({clsid});
    // Classes the pool gives no object for are passed over; the others must have been met on the
    // way.
    EXPECT_TRUE(!command || met.contains(command.As<IUnknown>().get())) << os::ToUtf8(name);
  }
}

}  // namespace
}  // namespace host
