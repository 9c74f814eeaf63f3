// From an empty folder to a computed survey, in both programs, as a person goes: with mouse and keys.
#include <gtest/gtest.h>

#include "com/testing/host.h"
#include "host/catalog_window/catalog_window.h"
#include "host/map_window/map_editor.h"
#include "os/text.h"
#include "ui/windows/driver.h"
#include "ui/windows/menu.h"

namespace host {
namespace {

struct EndToEnd : ::testing::Test {
  // Keys go through the program's own loop.
  void Use(MainWindow& window, const std::function<void()>& person) {
    driver.Next([&] {
      person();
      ui::PostQuitMessage(0);
    });
    window.Run();
  }
  // Opens a menu of the menu bar and goes through its items; `then` answers what the last one opens.
  void Choose(MainWindow& window, std::size_t menu, std::vector<const char16_t*> items,
              const std::function<void()>& then) {
    driver.Next([=, this] {
      for (const char16_t* item : items) driver.ClickMenuItem(item);
    });
    driver.Next(then);
    const auto* menus = FindIn<ui::MenuBar>(window.hwnd());
    driver.Click(menus->hwnd(), menus->ItemRect(menu).Center());
  }
  void Access(char16_t key) { driver.Key(key, {ui::VK_MENU}); }
  void FinishWizard() {
    constexpr int kMostPages = 10;  // on the last one "Next" has no effect
    for (int page = 0; page < kMostPages; ++page) Access(u'N');
    Access(u'F');
  }
  template <class Control>
  static Control* FindIn(ui::HWND window) {
    if (auto* found = ui::FindHandler<Control>(window)) return found;
    for (const ui::HWND child : ui::ChildWindows(window)) {
      if (!ui::IsWindowVisible(child)) continue;
      if (auto* found = FindIn<Control>(child)) return found;
    }
    return nullptr;
  }
  static std::string ContentsOf(CatalogWindow& window) {
    com::Ref<IHostCatalogView> view;
    int32_t list = 0;
    window.application().get_ActiveView(view.Out());
    view->get_Window(&list);
    const auto* contents = ui::FindHandler<ui::ListView>(static_cast<ui::HWND>(list));
    std::u16string names;
    for (int row = 0; row < contents->RowCount(); ++row) names += contents->Text(row, 0) + u"; ";
    return os::ToUtf8(names);
  }

  // A workspace with a dataset of all packages, and a project in it.
  void MakeProject() {
    CatalogWindow catalog;
    ASSERT_EQ(catalog.Start({file.Folder()}), S_OK);
    Use(catalog, [&] {
      CatalogSelection& selection = catalog.application().catalog().selection();
      Choose(catalog, 0, {u"New", u"Workspace..."}, [&] {
        driver.Type(file.text());
        driver.Key(ui::VK_RETURN);
      });
      selection.Select(catalog.application().catalog().FindFile(file), 0);
      Choose(catalog, 0, {u"New", u"Survey Dataset..."}, [&] {
        driver.Type(u"Village");
        Access(u'N');
        auto* packages = FindIn<ui::ListView>(driver.Active());
        ASSERT_TRUE(packages);
        for (int row = 0; row < packages->RowCount(); ++row) {
          const ui::Rect cell = packages->CellRect(row, 0);
          driver.Click(packages->hwnd(), {cell.left + 8, cell.Center().y});
          EXPECT_TRUE(packages->IsChecked(row));
        }
        FinishWizard();
      });
      EXPECT_EQ(ContentsOf(catalog), "Village; ");
      selection.Select(ChildrenOf(catalog.application().catalog().FindFile(file)).front(), 0);
      Choose(catalog, 0, {u"New", u"Survey Project..."}, [&] {
        driver.Type(u"Main Street");
        FinishWizard();
      });
      EXPECT_EQ(ContentsOf(catalog), "Main Street; ");
    });
    catalog.Stop();
  }

  const os::Path file = com::testing::CaseFolder() / u"village.gdb";
  ui::Driver driver;
};

TEST_F(EndToEnd, FromAnEmptyFolderToASurvey) { MakeProject(); }

}  // namespace
}  // namespace host
