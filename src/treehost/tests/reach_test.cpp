// What servers register for the catalog stands in the menus of its objects, and deleting as a person does it.
#include <set>

#include "com/categories.h"
#include "common/categories.h"
#include "fieldstore/testing/survey_objects.h"
#include "host/catalog_window/catalog_window.h"
#include "idl/unitbase.h"
#include "os/files.h"
#include "os/text.h"
#include "treehost/testing/survey_catalog.h"
#include "ui/windows/menu.h"

namespace treehost::testing {
namespace {

// The survey "Used" can only be hidden, as "User" needs its points.
struct CatalogReach : survey_testing::SurveyObjects {
  CatalogReach() {
    const Ref<ISurvey> used = NewSurvey(u"Used"), user = NewSurvey(u"User");
    const Ref<IComputation> computation = NewComputation(user);
    // A computation of User relates to a point of Used. Roads, which the base brings along, is
    // used by nobody here and can be deleted for good.
    EXPECT_EQ(survey_testing::Relate(computation, NewPoint(u"P", used), 1000), S_OK);
    EXPECT_EQ(computation->Store(), S_OK);
    EXPECT_EQ(window.Start({com::testing::CaseFolder()}), S_OK);
  }
  // The window is stopped in the body, while window and driver, which are destroyed after it,
  // still exist.
  ~CatalogReach() override { window.Stop(); }

  // Runs the person's steps inside the message loop of the window. They are queued first, as Run
  // returns only after the quit message that is posted behind them. Steps that the person queues
  // in turn are meant for menus and dialogs that open meanwhile.
  void Use(const std::function<void()>& person) {
    driver.Next([&] {
      person();
      ui::PostQuitMessage(0);
    });
    window.Run();
  }
  host::Catalog& catalog() { return window.application().catalog(); }
  // Asks for the active view at each call instead of keeping a list, since another view may have
  // become active.
  ui::ListView& Contents() {
    Ref<IHostCatalogView> view;
    int32_t list = 0;
    window.application().get_ActiveView(view.Out());
    view->get_Window(&list);
    return *ui::FindHandler<ui::ListView>(static_cast<ui::HWND>(list));
  }
  // Lets the window catch up before it reads the rows. A blank follows each name, so a result such
  // as "Used User " ends with one.
  std::u16string Names() {
    driver.Idle();
    std::u16string names;
    for (int row = 0; row < Contents().RowCount(); ++row) names += Contents().Text(row, 0) + u" ";
    return names;
  }
  void ShowSurveys() {
    for (const Ref<IHostCatalogObject>& child :
         host::ChildrenOf(catalog().FindFile(os::Path(FilePath().str())))) {
      // Found by what it can do and not by its name. Selecting it makes the list show its surveys.
      if (child.As<IGxSurveyDataset>()) catalog().selection().Select(child, 0);
    }
    driver.Idle();
  }
  void ClickRow(int row) { driver.Click(Contents().hwnd(), Contents().CellRect(row, 0).Center()); }
  // One question and one message, however many are selected.
  void DeleteSelected() {
    driver.Answer(ui::IDYES);
    driver.Next([this] {
      EXPECT_NE(driver.Text().find(u"flagged as deleted"), std::u16string::npos);
      driver.Click(ui::IDOK);
    });
    driver.Key(ui::VK_DELETE);
    // Both steps must be used up: one left over would mean that the question or the message never
    // came, and it would answer some later dialog.
    EXPECT_EQ(driver.StepsLeft(), 0u);
  }

  // Notes a menu and its commands, and goes into the menus inside it. Items without a command are
  // passed over.
  void Walk(host::Bar* menu) {
    menus.insert(menu->clsid());
    // Goes over a copy, so that the loop doesn't depend on the menu keeping its list unchanged
    // meanwhile.
    for (const Ref<IHostFrameworkFacet>& item : std::vector(menu->Items())) {
      Ref<IHostCommand> command;
      item->get_Command(command.Out());
      // COM gives the same IUnknown for the same object whatever interface one comes from, so
      // these pointers can be compared later.
      if (command) commands.insert(command.As<IUnknown>().get());
      if (auto* inner = dynamic_cast<host::Bar*>(item.get())) Walk(inner);
    }
  }
  // Selects the object before its menus are read, then walks its own menu, the menus of the window
  // and its children, depth first.
  void WalkTree(const Ref<IHostCatalogObject>& object) {
    catalog().selection().Select(object, 0);
    Walk(window.MenuOf(object));
    for (const Ref<host::Bar>& menu : window.menus()) Walk(menu);
    for (const Ref<IHostCatalogObject>& child : host::ChildrenOf(object)) WalkTree(child);
  }

  ui::Driver driver;
  host::CatalogWindow window;
  // Bare pointers that hold no reference. They serve only for comparison, so the objects have to
  // be kept alive elsewhere.
  std::set<IUnknown*> commands;  // met
  std::set<CLSID> menus;
};

TEST_F(CatalogReach, SurveysThatOthersUseAreHiddenAndComeBack) {
  Use([&] {
    ShowSurveys();
    EXPECT_EQ(Names(), u"Roads Used User ");
    ClickRow(0);
    driver.KeyDown(ui::VK_CONTROL);
    ClickRow(1);
    driver.KeyUp(ui::VK_CONTROL);
    // Roads and Used are selected together. Roads disappears, Used stays as hidden and moves up to
    // row 0.
    DeleteSelected();
    EXPECT_EQ(Names(), u"Used User ");
    driver.Next([&] {
      // The menu of a hidden survey has a single item.
      EXPECT_EQ(ui::OpenMenuTexts().size(), 1u);
      driver.ClickMenuItem(u"Undelete Survey Project");
    });
    // The steps for the menu are queued above, as the menu opens during this click.
    driver.RightClick(Contents().hwnd(), Contents().CellRect(0, 0).Center());
    driver.Idle();
    EXPECT_EQ(Contents().NextSelected(), 0) << "keys go on from it";
    driver.Next([&] {
      EXPECT_GT(ui::OpenMenuTexts().size(), 1u) << "as it was before";
      driver.Key(ui::VK_ESCAPE);
    });
    driver.RightClick(Contents().hwnd(), Contents().CellRect(0, 0).Center());
  });
}

TEST_F(CatalogReach, CommandsAndMenus) {
  // An object of each kind: hidden, in a folder, units, features.
  Ref<ISurveyFolder> folder;
  // North, Streets and the units file below give the walk a folder, a feature class and a
  // unitbase, whose menus it would not meet otherwise.
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), folder.Out()), S_OK);
  NewTable(workspace, u"Streets", hostGeometryPolyline);
  const os::Path units = com::testing::CaseFolder() / u"units";
  const auto environment = New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment);
  Ref<IUnitbase> metre;
  ASSERT_TRUE(os::CreateFolder(units).ok());
  ASSERT_EQ(environment->put_UnitbaseDirectoryPath(String(units.text()).get()), S_OK);
  ASSERT_EQ(environment->CreatePredefinedUnitbase(voskSurveySRLengthMeter, metre.Out()), S_OK);
  ASSERT_EQ(environment->ExportUnitbaseToFile(String((units / u"metre.srs").text()).get(), metre), S_OK);
  Use([&] {
    ShowSurveys();
    // Row 1 is Used. Hiding it brings in the menu for deleted surveys, while Roads and User still
    // show the one for live surveys.
    ClickRow(1);
    DeleteSelected();
  });
  std::set<CLSID> roots;
  for (const Ref<IHostCatalogObject>& root : host::ChildrenOf(catalog().root())) {
    Ref<IHostIdentifier> clsid;
    // Roots that give no class are walked all the same, but not noted.
    if (root->get_ClassID(clsid.Out()) == S_OK && clsid) roots.insert(common::GuidFromUID(clsid));
    if (const auto gallery = root.As<IGxUnitbasesFolder>()) {
      // The gallery is pointed at the folder with metre.srs and refreshed before the walk, so that
      // it has a unitbase to show.
      EXPECT_EQ(gallery->put_Path(String(units.text()).get()), S_OK);
      root->Refresh();
    }
    WalkTree(root);
  }
  // For the messages of failed checks: the ProgID, or the GUID as text when the class has none.
  const auto nameOf = [](const CLSID& clsid) {
    String name;
    com::ProgIDFromCLSID(clsid, &name);
    return os::ToUtf8(name.empty() ? com::GuidText(clsid) : name.str());
  };
  for (const CATID& category :
       {CATID_HostCatalogCommands, CATID_HostCatalogNewItems, CATID_HostCatalogClassCommandsA,
        CATID_HostCatalogClassCommandsB, CATID_HostCatalogClassCommandsC, CATID_HostCatalogClassCommandsD,
        CATID_GxDatasetMenuItems, CATID_GxProjectMenuItems, CATID_GxProjectDeletedMenuItems,
        CATID_GxProjectFolderMenuItems, CATID_GxUnitbaseFolderMenuItems, CATID_GxUnitbaseRootMenuItems,
        CATID_GxUnitbaseMenuItems}) {
    for (const CLSID& clsid : com::ClassesOf(category)) {
      // The check rests on the pool handing out the very object that the menus use: a separate
      // instance would have another pointer and count as not met. So a command that is registered
      // but stands in no walked menu fails here.
      const Ref<IUnknown> command = window.application().parts().pool.Object({clsid});
      ASSERT_TRUE(command) << nameOf(clsid) << " can't be created";
      EXPECT_TRUE(commands.contains(command.As<IUnknown>().get())) << nameOf(clsid);
    }
  }
  // Likewise for whole menus and root objects: what is registered must have turned up in the walk.
  for (const CLSID& clsid : com::ClassesOf(CATID_HostCatalogMenus))
    EXPECT_TRUE(menus.contains(clsid)) << nameOf(clsid);
  for (const CLSID& clsid : com::ClassesOf(CATID_HostCatalogRootObjects))
    EXPECT_TRUE(roots.contains(clsid)) << nameOf(clsid);
}

}  // namespace
}  // namespace treehost::testing
