/*
 * Drives the catalog application over a real folder and checks what its tree lists, how renames
 * and deletes reach files and tables, and where the selection goes. The fixture fills the folder
 * before it starts the application, and the expected listings are compared with that content.
 * Tests look an object up by its path again after a change, because a refresh or a rename can
 * replace it. Dialogs hold up the call that opens them, so each answer is queued with driver.Next
 * before that call.
 */
#include <gtest/gtest.h>

#include "com/testing/host.h"
#include "geodb/testing/workspace.h"
#include "host/catalog/catalog_application.h"
#include "host/resource_ids.h"
#include "os/files.h"
#include "ui/controls/tree_view.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/driver.h"

namespace {

using namespace host;
using geodb::testing::New;

constexpr char kUtm[] =
    R"(PROJCS["WGS 84 / UTM zone 32N",GEOGCS["WGS 84",DATUM["World Geodetic System 1984",)"
    R"(SPHEROID["WGS 84",6378137,298.257223563]],PRIMEM["Greenwich",0],)"
    R"(UNIT["degree",0.0174532925199433]],PROJECTION["Transverse_Mercator"],)"
    R"(PARAMETER["latitude_of_origin",0],PARAMETER["central_meridian",9],)"
    R"(PARAMETER["scale_factor",0.9996],PARAMETER["false_easting",500000],)"
    R"(PARAMETER["false_northing",0],UNIT["metre",1]])";

class CatalogTest : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(os::CreateFolder(folder).ok());
    com::Ref<IHostWorkspace> workspace;
    ASSERT_EQ(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                  ->Create(com::String((folder / u"survey.gdb").text()).get(), nullptr, workspace.Out()),
              S_OK);
    geodb::testing::NewTable(workspace, u"Owners");
    geodb::testing::NewTable(workspace, u"Houses", hostGeometryPolygon);
    ASSERT_TRUE(os::CreateFolder(folder / u"maps").ok());
    // The content matters as well as the name: BrowsingFindsCoordinateSystems reads the reference
    // back and expects the name that stands in kUtm.
    ASSERT_TRUE(os::WriteFile(folder / u"UTM 32.prj", kUtm).ok());
    // Expected in no listing, so it shows that the catalog leaves out files it has no use for.
    ASSERT_TRUE(os::WriteFile(folder / u"notes.txt", "").ok());
    ASSERT_EQ(com::Create(&application), S_OK);
    ASSERT_EQ(application->Start({folder}, [](const std::u16string&) {}), S_OK);
  }
  void TearDown() override { application->Stop(); }

  // A slash leads on from a file into its contents, so survey.gdb/Houses is the table in the
  // workspace. Each call searches again and keeps nothing from before.
  com::Ref<IHostCatalogObject> At(const char16_t* name) {
    return application->catalog().Find((folder / name).text());
  }
  static std::u16string Names(IHostCatalogObject* object) {
    std::u16string names;
    // The separator goes in front of every name but the first, so an object without children gives
    // an empty string and no stray comma.
    for (const auto& child : ChildrenOf(object)) names += (names.empty() ? u"" : u", ") + NameOf(child);
    return names;
  }

  ui::Driver driver;
  // Declared before the application, so the application's reference is released before the path
  // and the driver go.
  os::Path folder = com::testing::CaseFolder() / u"data";
  com::Ref<CatalogApplication> application;
};

TEST_F(CatalogTest, ShowsWhatCanBeOpened) {
  // The order ignores case: by character codes the capital U of UTM 32.prj would come before the m
  // of maps.
  EXPECT_EQ(Names(application->catalog().FindFile(folder)), u"maps, survey.gdb, UTM 32.prj");
  // They were made as Owners, then Houses, so the list is sorted and doesn't follow the order of
  // making.
  EXPECT_EQ(Names(At(u"survey.gdb")), u"Houses, Owners");
  com::String name;
  EXPECT_EQ(At(u"survey.gdb/Houses")->get_FullName(name.Out()), S_OK);
  EXPECT_EQ(name, (folder / u"survey.gdb").text() + u"/Houses");
}

// What "Select..." offers wherever a coordinate system is asked for.
TEST_F(CatalogTest, ProgramsComeWithCoordinateSystems) {
  const os::RegistryKey host(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Quorin\\Desktop\\8.0");
  const os::Path systems = os::Path(host.Text(u"InstallDir").value_or(u"")) / u"Coordinate Systems";
  const auto file =
      application->catalog().FindFile(systems / u"UTM Europe (ETRS89)" / u"ETRS89 - UTM zone 32N.prj");
  ASSERT_TRUE(file);
  com::Ref<IHostSpatialReference> reference;
  com::String name;
  EXPECT_EQ(file.As<IHostCoordinateSystemFile>()->get_SpatialReference(reference.Out()), S_OK);
  EXPECT_EQ(reference->get_Name(name.Out()), S_OK);
  // The file's name has a hyphen where this has a slash, so the name must come from the content
  // and not from the path.
  EXPECT_EQ(name, u"ETRS89 / UTM zone 32N");
}

// Commands look at the location when nothing is selected, and never at something that is gone.
TEST_F(CatalogTest, SelectionFollowsTheTree) {
  CatalogSelection& selection = application->catalog().selection();
  const auto houses = At(u"survey.gdb/Houses");
  // This sets the location only. With nothing selected in a view, Target falls back to it.
  selection.Select(At(u"survey.gdb"), 0);
  EXPECT_EQ(NameOf(selection.Target()), u"survey.gdb");
  selection.SelectInView(houses, 0, 0);
  EXPECT_EQ(NameOf(selection.Target()), u"Houses");
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().ends_with(u"Houses"));
    driver.Click(ui::IDYES);
  });
  application->DeleteSelected();
  EXPECT_EQ(Names(At(u"survey.gdb")), u"Owners");
  // The houses variable still keeps the deleted object alive, yet the selection must drop it and
  // go back to the location.
  EXPECT_EQ(NameOf(selection.Target()), u"survey.gdb");
  // Reading the folder again replaces the objects below it, the workspace that was the location
  // included. The selection then moves up to the folder, whose name as a connected folder is its
  // whole path.
  application->catalog().FindFile(folder)->Refresh();
  EXPECT_EQ(NameOf(selection.Target()), folder.text());
}

TEST_F(CatalogTest, FilesStayInTheirFolder) {
  const auto file = At(u"UTM 32.prj");
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"A file can't have this name.");
    driver.Click(ui::IDOK);
  });
  application->Rename(file, u"../elsewhere");
  EXPECT_TRUE(os::FileExists(folder / u"UTM 32.prj"));
  // Neither round has an answer queued, so neither may ask. The extension isn't typed but stays:
  // UTM gives UTM.prj. In the second round the space at the end is dropped, which leaves the name
  // the file already has.
  for (const char16_t* name : {u"UTM", u"UTM "})
    application->Rename(file, name);  // the second is its own name
  EXPECT_TRUE(os::FileExists(folder / u"UTM.prj"));
}

// Field files would have "George" for the code of "St. George".
TEST_F(CatalogTest, TablesHaveNamesThatAreReadWhole) {
  for (const char16_t* name : {u"St. George", u"Old barns", u"2 barns", u" "}) {
    driver.Next([&] {
      EXPECT_TRUE(driver.Text().ends_with(u"letters, digits and underscores only."));
      driver.Click(ui::IDOK);
    });
    // Finding Houses again in each round also shows that the refused name before it changed
    // nothing.
    application->Rename(At(u"survey.gdb/Houses"), name);
    // An answer still waiting would mean that the name was accepted without a message.
    EXPECT_EQ(driver.StepsLeft(), 0u) << os::ToUtf8(name);
  }
  // Letters beyond ASCII are allowed, and the space at the end is dropped before the name is
  // checked.
  application->Rename(At(u"survey.gdb/Houses"), u"Gebäude_2 ");
  EXPECT_EQ(Names(At(u"survey.gdb")), u"Gebäude_2, Owners");
}

TEST_F(CatalogTest, OwnersStayInFrontOfSharedTables) {
  com::Ref<IHostWorkspace> workspace;
  ASSERT_EQ(New<IHostWorkspaceFactory>(CLSID_HostServerWorkspaceFactory)
                ->Create(com::String((folder / u"shared.gdb").text()).get(), nullptr, workspace.Out()),
            S_OK);
  geodb::testing::NewTable(workspace, u"Barns");
  // The folder was listed when the application started, so the new workspace appears only after a
  // refresh.
  application->catalog().FindFile(folder)->Refresh();
  const std::u16string former = Names(At(u"shared.gdb"));
  // Keeps everything up to the last dot, so a.b.Barns would give "a.b.". Without a dot, rfind
  // gives npos, adding one wraps to zero and the owner is empty, which the next line catches.
  const std::u16string owner = former.substr(0, former.rfind(u'.') + 1);
  ASSERT_FALSE(owner.empty());
  application->Rename(ChildrenOf(At(u"shared.gdb")).at(0), u"Sheds");
  EXPECT_EQ(Names(At(u"shared.gdb")), owner + u"Sheds");
  // Here the owner is typed too, with XDB as its first three characters. The result must equal the
  // former name, so a typed owner is neither doubled nor taken as part of the table's name.
  application->Rename(ChildrenOf(At(u"shared.gdb")).at(0), u"XDB" + owner.substr(3) + u"Barns");
  EXPECT_EQ(Names(At(u"shared.gdb")), former);
}

TEST_F(CatalogTest, BrowsingFindsCoordinateSystems) {
  const auto dialog = New<IHostCatalogDialog>(CLSID_HostCatalogDialog);
  dialog->put_Title(com::String(u"Select").get());
  dialog->put_StartingLocation(com::Variant(folder.text()));
  dialog->putref_ObjectFilter(New<IHostCatalogFilter>(CLSID_HostCoordinateSystemFileFilter));
  // Runs while DoModalOpen below is waiting, so it has to be queued first.
  driver.Next([&] {
    auto* tree = ui::FindHandler<ui::TreeView>(driver.Control(kBrowseTree));
    const std::vector<ui::TreeItem> items = tree->Children(tree->Selected());
    // The filter limits what can be chosen, not what can be walked through: maps and survey.gdb
    // are listed beside the file. The file sorts last, which is why items.back() picks it below.
    ASSERT_EQ(items.size(), 3u);
    driver.Click(ui::IDOK);  // a folder can't be chosen
    EXPECT_TRUE(ui::IsWindow(tree->hwnd()));
    tree->Select(items.back());
    driver.Picture("browse", driver.Active());
    driver.Click(ui::IDOK);
  });
  com::Ref<IHostCatalogObjectContainer> chosen;
  com::Ref<IHostCatalogObject> object;
  com::Ref<IHostSpatialReference> reference;
  com::String name;
  ASSERT_EQ(dialog->DoModalOpen(0, chosen.Out()), S_OK);
  ASSERT_EQ(chosen->Next(object.Out()), S_OK);
  ASSERT_EQ(object.As<IHostCoordinateSystemFile>()->get_SpatialReference(reference.Out()), S_OK);
  EXPECT_EQ(reference->get_Name(name.Out()), S_OK);
  EXPECT_EQ(name, u"WGS 84 / UTM zone 32N");
}

}  // namespace
