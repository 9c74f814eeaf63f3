// The catalog application with a geodatabase that has survey datasets.
#pragma once

#include <gtest/gtest.h>

#include "fieldpages/testing/survey_database.h"
#include "host/catalog/catalog_application.h"
#include "idl/treehost.h"

namespace treehost::testing {

using namespace fieldpages::testing;

// The application with the folder of the test case.
struct Catalog {
  Catalog() {
    EXPECT_EQ(com::Create(&application), S_OK);
    EXPECT_EQ(application->Start({com::testing::CaseFolder()}, [](const std::u16string&) {}), S_OK);
  }
  // The application is stopped while its reference is still held: the members are released after
  // this body, application first and driver last.
  ~Catalog() { application->Stop(); }

  // "" is the workspace, "Demo/Roads" something below it.
  Ref<IHostCatalogObject> At(std::u16string_view path) const {
    // Goes down from the workspace one name at a time. For "Demo/Roads" it looks for "Demo", cuts
    // five characters off the path, then looks for "Roads". A name that isn't found ends the walk
    // with null, and of several namesakes the first is taken.
    Ref<IHostCatalogObject> object = application->catalog().FindFile(FilePath().str());
    while (object && !path.empty()) {
      const std::u16string_view name = path.substr(0, path.find(u'/'));
      // The last name has no slash after it: for "Roads" the path is 5 long and the name with a
      // slash 6, and cutting off more than there is would be undefined.
      path.remove_prefix(std::min(path.size(), name.size() + 1));
      const host::CatalogObjects children = host::ChildrenOf(object);
      const auto found =
          std::ranges::find_if(children, [&](const auto& child) { return host::NameOf(child) == name; });
      object = found == children.end() ? nullptr : *found;
    }
    return object;
  }
  std::u16string Names(std::u16string_view path) const {
    std::u16string names;
    for (const auto& child : host::ChildrenOf(At(path))) {
      names += (names.empty() ? u"" : u", ") + host::NameOf(child);
    }
    return names;
  }
  void Select(std::initializer_list<std::u16string_view> paths) {
    host::CatalogObjects objects;
    for (const std::u16string_view path : paths) objects.push_back(At(path));
    application->catalog().selection().SetSelected(objects);
  }

  Ref<IHostCommand> Command(const CLSID& clsid) const {
    const Ref<IHostCommand> command = New<IHostCommand>(clsid);
    EXPECT_EQ(command->OnCreate(static_cast<IHostApplication*>(application.get())), S_OK);
    return command;
  }
  static bool Enabled(IHostCommand* command) {
    VARIANT_BOOL enabled = VARIANT_FALSE;
    EXPECT_EQ(command->get_Enabled(&enabled), S_OK);
    return enabled != VARIANT_FALSE;
  }
  HRESULT Click(const CLSID& clsid) const { return Command(clsid)->OnClick(); }

  // For people to look at, when they name a folder.
  void Picture(const std::string& name) const { driver.Picture(name, driver.Active()); }
  // The next tab of a sheet.
  void NextTab(ui::UINT key = ui::VK_RIGHT) {
    // The arrow key is meant for the tab control, so that gets the focus before the key is sent.
    for (ui::HWND child : ui::ChildWindows(driver.Active())) {
      if (ui::GetClassName(child) == u"SysTabControl32") ui::SetFocus(child);
    }
    driver.Key(key);
  }

  ui::Driver driver;
  Ref<host::CatalogApplication> application;
};

struct SurveyCatalog : ::testing::Test, Catalog {
  // The workspace is an argument, so it is made before the base Catalog starts the application.
  explicit SurveyCatalog(Ref<IHostWorkspace> file = NewWorkspace()) : workspace(std::move(file)) {}
  Ref<IHostWorkspace> workspace;
};

}  // namespace treehost::testing
