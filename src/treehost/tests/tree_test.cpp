/*
 * Builds a small survey dataset and checks how the catalog shows, renames, moves and deletes what
 * is in it, and what the user is told when that fails. The tests change things in two ways:
 * through the application, as the user does, and through the survey objects themselves, as others
 * would, which the catalog learns of when it is refreshed. Boxes are answered by steps queued
 * before the call that brings them. The last test stands apart and reads the menus through an item
 * that records what they write.
 */
#include "host/catalog/item_commands.h"
#include "idl/host_commands.h"
#include "treehost/testing/survey_catalog.h"

namespace treehost::testing {
namespace {

// The folder is made first, as Bridge lies in it; Roads lies directly in the dataset. The folder
// and Bridge are kept as objects, so tests can change them behind the catalog's back.
struct SurveyTree : SurveyCatalog {
  SurveyTree() {
    EXPECT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), folder.Out()), S_OK);
    EXPECT_EQ(folder->CreateSurvey(String(u"Bridge").get(), nullptr, nullptr, bridge.Out()), S_OK);
    NewSurvey(dataset, u"Roads");
  }
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurveyFolder> folder;
  Ref<ISurvey> bridge;
};

TEST_F(SurveyTree, ShowsDatasetsFoldersAndSurveys) {
  EXPECT_EQ(Names(u""), u"Demo");
  // Projects stand before folders, though Roads was made last and sorts after North;
  // AFolderIsntTakenForTheProjectOfItsName relies on this order.
  EXPECT_EQ(Names(u"Demo"), u"Roads, North");
  EXPECT_EQ(Names(u"Demo/North"), u"Bridge");
  String fullName;
  EXPECT_EQ(At(u"Demo/North/Bridge")->get_FullName(fullName.Out()), S_OK);
  EXPECT_TRUE(fullName.view().ends_with(u"Demo/North/Bridge"));
}

// What lies below opens by a name that leads through the folder.
TEST_F(SurveyTree, RenamedFoldersKeepTheirSurveys) {
  Ref<IHostDataset> opened;
  application->Rename(At(u"Demo/North"), u"South");
  EXPECT_EQ(Names(u"Demo"), u"Roads, South");
  ASSERT_TRUE(At(u"Demo/South/Bridge"));
  EXPECT_EQ(At(u"Demo/South/Bridge").As<IHostCatalogDataset>()->get_Dataset(opened.Out()), S_OK);
  // With the folder renamed already, the path to Bridge now leads through two new names.
  application->Rename(At(u"Demo"), u"Town");
  ASSERT_TRUE(At(u"Town/South/Bridge"));
  EXPECT_EQ(At(u"Town/South/Bridge").As<IHostCatalogDataset>()->get_Dataset(opened.Out()), S_OK);
}

TEST_F(SurveyTree, RefusedNamesSayWhy) {
  const std::pair<std::u16string, std::u16string_view> cases[] = {
      {std::u16string(300, u'x'), u"The name is too long."},
      {u"20\\01", u"The name of a folder can't contain a backslash."}};
  for (const auto& [name, reason] : cases) {
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), reason);
      driver.Click(ui::IDOK);
    });
    application->Rename(At(u"Demo/North"), name);
  }
  EXPECT_EQ(Names(u"Demo"), u"Roads, North");
}

TEST_F(SurveyTree, FoldersDontMoveToANamesake) {
  Ref<ISurveyFolder> inner;
  // This folder shares its name with its parent, which is also what it would meet in Demo.
  ASSERT_EQ(folder->CreateSurveyFolder(String(u"North").get(), inner.Out()), S_OK);
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"This folder already exists");
    driver.Click(ui::IDOK);
  });
  application->Put({At(u"Demo/North/North")}, At(u"Demo"));
  EXPECT_EQ(Names(u"Demo/North"), u"Bridge, North");
}

// Others have renamed one and deleted the other.
TEST_F(SurveyTree, WhatIsGoneSaysSo) {
  // Reading the names fills the catalog before the others' changes, so its entries go stale
  // instead of being missing.
  EXPECT_EQ(Names(u"Demo/North"), u"Bridge");
  for (const char16_t* path : {u"Demo/North", u"Demo/North/Bridge"}) {  // also when they had been opened
    Ref<IHostDataset> opened;
    EXPECT_EQ(At(path).As<IHostCatalogDataset>()->get_Dataset(opened.Out()), S_OK);
  }
  // The fixture's object renames the survey past the catalog, so At still finds the entry under
  // its former name.
  EXPECT_EQ(bridge->Rename(String(u"Ferry").get()), S_OK);
  const auto entry = At(u"Demo/North/Bridge");
  // Queues the answer, runs the action and checks that the step was used: an action that brings no
  // box fails here.
  const auto refuses = [&](std::u16string_view name, const std::function<void()>& what) {
    driver.Next([&] {
      EXPECT_TRUE(driver.Text().starts_with(u"'" + std::u16string(name) + u"' isn't there any more."));
      driver.Click(ui::IDOK);
    });
    what();
    EXPECT_EQ(driver.StepsLeft(), 0u);
  };
  refuses(u"Bridge", [&] { application->Rename(entry, u"Span"); });
  Select({u"Demo/North/Bridge"});
  refuses(u"Bridge", [&] { application->ShowProperties(); });
  EXPECT_EQ(folder->Delete(), S_OK);
  Select({u"Demo/North"});
  refuses(u"North", [&] { application->ShowProperties(); });
  application->RefreshSelected();
  EXPECT_EQ(Names(u"Demo"), u"Roads");
  Select({u"Demo"});
  EXPECT_EQ(dataset->Delete(), S_OK);
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"The Survey Dataset does not exist.");
    driver.Click(ui::IDOK);
  });
  Click(host::CLSID_SurveyManagerCommand);
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(SurveyTree, FeatureClassesThatAreGoneSaySo) {
  const Ref<IHostTable> houses = NewTable(workspace, u"Houses", hostGeometryPolygon);
  At(u"")->Refresh();
  // Taken before the table is renamed, this entry goes on naming Houses.
  const auto entry = At(u"Houses");
  EXPECT_EQ(houses.As<IHostDataset>()->Rename(String(u"Barns").get()), S_OK);
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"There is no table 'Houses'.");
    driver.Click(ui::IDOK);
  });
  application->Rename(entry, u"Sheds");
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(SurveyTree, DatasetNamesAreUnique) {
  NewDataset(workspace, u"Town");
  At(u"")->Refresh();
  driver.Next([&] {
    EXPECT_NE(driver.Text().find(u"already exists"), std::u16string::npos);
    driver.Click(ui::IDOK);
  });
  application->Rename(At(u"Demo"), u"Town");
  EXPECT_EQ(Names(u""), u"Demo, Town");
}

TEST_F(SurveyTree, DatasetNamesHaveNoBlanksAndDots) {
  for (const char16_t* name : {u"My Data", u"Old.Town", u".Town"}) {
    driver.Next([&] {
      EXPECT_NE(driver.Text().find(u"letters, digits and underscores only"), std::u16string::npos);
      driver.Click(ui::IDOK);
    });
    application->Rename(At(u"Demo"), name);
    EXPECT_EQ(Names(u""), u"Demo");
    // Checked for each name, so that a box that fails to come isn't hidden by the next one.
    EXPECT_EQ(driver.StepsLeft(), 0u);
  }
}

// Everything that is selected goes together, whatever holds it.
TEST_F(SurveyTree, DeletesTheWholeSelection) {
  const Ref<ISurveyDataset> other = NewDataset(workspace, u"Town");
  NewSurvey(other, u"Mill");
  NewSurvey(other, u"Stays");
  At(u"")->Refresh();
  // The answer is No both times. Both must still be there afterwards, as the selection below names
  // them again.
  for (const std::u16string name : {u"North", u"Roads"}) {  // a folder and a project
    Select({u"Demo/" + name});
    driver.Next([&] {
      EXPECT_EQ(driver.Text(),
                u"Do you want to delete this and all that is in it? This can't be undone.\n" + name);
      driver.Click(ui::IDNO);
    });
    application->DeleteSelected();
  }
  Select({u"Demo/Roads", u"Demo/North", u"Town/Mill"});
  // One Yes covers three things from two datasets.
  driver.Answer(ui::IDYES);
  application->DeleteSelected();
  EXPECT_EQ(Names(u"Demo"), u"");
  EXPECT_EQ(Names(u"Town"), u"Stays");
  // Counts in the dataset itself: 0 shows that Bridge went with its folder and wasn't left where
  // the tree doesn't show it.
  int32_t count = -1;
  dataset->SurveyCount(nullptr, &count);
  EXPECT_EQ(count, 0);
}

TEST_F(SurveyTree, SurveysMoveWithinTheirDataset) {
  Select({u"Demo/Roads"});
  application->Copy();
  At(u"Demo")->Refresh();  // it has another entry now
  Select({u"Demo"});
  EXPECT_FALSE(application->CanPaste()) << "it is there";
  Select({u"Demo/North"});
  driver.Answer(ui::IDNO);  // a copy was wanted
  application->Paste();
  EXPECT_EQ(Names(u"Demo/North"), u"Bridge");
  // What was copied survives the No, so the second Paste needs no other Copy. This time Yes moves
  // the survey.
  driver.Answer(ui::IDYES);
  application->catalog().selection().Select(At(u"Demo/North"), 0);
  application->Paste();
  Ref<IHostCatalogObject> location;
  application->catalog().selection().get_Location(location.Out());
  EXPECT_EQ(host::NameOf(location), u"North") << "who renames it next means this one";
  EXPECT_EQ(Names(u"Demo"), u"North");
  EXPECT_EQ(Names(u"Demo/North"), u"Bridge, Roads");
  Select({u"Demo/North"});
  application->Copy();
  EXPECT_FALSE(application->CanPaste()) << "into itself";
  // Town is another dataset, and a folder stays within its own.
  NewDataset(workspace, u"Town");
  At(u"")->Refresh();
  EXPECT_FALSE(application->CanPut({At(u"Demo/North")}, At(u"Town")));
}

// That was selected, and "Delete" or "Rename" meant it next.
TEST_F(SurveyTree, AFolderIsntTakenForTheProjectOfItsName) {
  NewSurvey(dataset, u"North");
  At(u"Demo")->Refresh();
  // A path wouldn't tell the folder from the project, as both are called North. Folders come after
  // projects, so the last child is the folder.
  const Ref<IHostCatalogObject> folder = host::ChildrenOf(At(u"Demo")).back();
  application->Put({At(u"Demo/Roads")}, folder);
  // With the project selected, the conversion to a folder's interface would give null.
  EXPECT_TRUE(application->catalog().selection().Target().As<IGxSurveyFolder>());
}

TEST_F(SurveyTree, DeletingSeveralTellsWhichAreGone) {
  NewSurvey(dataset, u"Rails");
  At(u"Demo")->Refresh();
  Select({u"Demo/Rails", u"Demo/Roads"});
  Ref<ISurvey> roads;
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Roads").get(), roads.Out()), S_OK);
  EXPECT_EQ(roads->Delete(), S_OK);
  driver.Answer(ui::IDYES);
  driver.Next([&] {
    // With several selected, the name stands before the reason. Rails is deleted all the same,
    // which leaves North alone.
    EXPECT_TRUE(driver.Text().starts_with(u"Roads: 'Roads' isn't there any more."));
    driver.Click(ui::IDOK);
  });
  application->DeleteSelected();
  application->RefreshSelected();
  EXPECT_EQ(Names(u"Demo"), u"North");
}

// What can't all move stays where it is.
TEST_F(SurveyTree, SurveysOfSeveralDatasetsStay) {
  Ref<ISurveyFolder> east;
  Ref<ISurvey> mill;
  ASSERT_EQ(NewDataset(workspace, u"Town")->CreateSurveyFolder(String(u"East").get(), east.Out()), S_OK);
  ASSERT_EQ(east->CreateSurvey(String(u"Mill").get(), nullptr, nullptr, mill.Out()), S_OK);
  At(u"")->Refresh();
  // Bridge could move within Demo, but Mill comes from another dataset. Neither moves, so the
  // selection isn't torn apart.
  application->Put({At(u"Demo/North/Bridge"), At(u"Town/East/Mill")}, At(u"Demo"));
  EXPECT_EQ(Names(u"Demo/North"), u"Bridge");
  EXPECT_EQ(Names(u"Town/East"), u"Mill");
}

// What the browse dialog lets choose where a survey dataset is wanted.
TEST_F(SurveyTree, DatasetsAreFoundByBrowsing) {
  const auto filter = New<IHostCatalogFilter>(CLSID_GxFilterSurveyDatasets);
  NewTable(workspace, u"Houses", hostGeometryPolygon);
  At(u"")->Refresh();
  // Shown and accepted are different things: the first case is shown but can't be chosen, Demo is
  // both, a survey and a table are neither.
  struct Case {
    const char16_t* path;
    bool shown, accepted;
  };
  for (const Case& expected : {Case{u"", true, false}, Case{u"Demo", true, true},
                               Case{u"Demo/Roads", false, false}, Case{u"Houses", false, false}}) {
    VARIANT_BOOL shown = VARIANT_FALSE, accepted = VARIANT_FALSE;
    int32_t doubleClick = 0;
    EXPECT_EQ(filter->ShowsObject(At(expected.path), &shown), S_OK);
    EXPECT_EQ(filter->AcceptsObject(At(expected.path), &doubleClick, &accepted), S_OK);
    // VARIANT_TRUE is -1, so the flags are compared with VARIANT_FALSE before they meet a bool.
    EXPECT_EQ(shown != VARIANT_FALSE, expected.shown) << os::ToUtf8(expected.path);
    EXPECT_EQ(accepted != VARIANT_FALSE, expected.accepted) << os::ToUtf8(expected.path);
  }
}

// Records what a menu writes about an item. The same object serves for a whole menu, so a flag
// that isn't set again keeps its value from the item before.
struct Items final : com::Object<Items, IHostItemDef> {
  HRESULT put_ID(BSTR ClassID) override {
    id = com::View(ClassID);
    return S_OK;
  }
  HRESULT put_Group(VARIANT_BOOL Group) override {
    group = Group != VARIANT_FALSE;
    return S_OK;
  }
  HRESULT put_SubType(int32_t) override { return S_OK; }
  std::u16string id;
  bool group = false;
};

// Commands of others stand in some of them, among them the host's survey manager.
TEST(SurveyMenus, ListTheirItems) {
  // Here groups is the number of items that begin one: 3 among the 7 items of the survey menu.
  struct Case {
    CLSID menu;
    int items, groups;
  };
  for (const Case& expected : {Case{CLSID_GxSurveyMenu, 7, 3}, Case{CLSID_GxSurveyDatasetMenu, 7, 2},
                               Case{CLSID_GxSurveyDeletedMenu, 1, 0}, Case{CLSID_GxSurveyFolderMenu, 5, 2},
                               Case{CLSID_GxSurveyDatasetNewMenu, 2, 0},
                               Case{CLSID_GxUnitbasesFolderMenu, 3, 2}, Case{CLSID_GxUnitbaseMenu, 2, 1}}) {
    const Ref<IHostMenuDef> menu = New<IHostMenuDef>(expected.menu);
    String name;
    Ref<Items> item;
    int32_t count = 0;
    int groups = 0;
    ASSERT_EQ(com::Create(&item), S_OK);
    ASSERT_EQ(menu->get_ItemCount(&count), S_OK);
    ASSERT_EQ(menu->get_Caption(name.Out()), S_OK);
    for (int32_t i = 0; i < count; ++i) {
      GUID clsid;
      EXPECT_EQ(menu->GetItemInfo(i, item), S_OK);
      // The text has to be a well-formed GUID; no command is created from it here.
      EXPECT_TRUE(com::ParseGuid(item->id, &clsid));
      groups += item->group;
    }
    EXPECT_EQ(count, expected.items) << os::ToUtf8(name);
    EXPECT_EQ(groups, expected.groups) << os::ToUtf8(name);
  }
}

}  // namespace
}  // namespace treehost::testing
