/*
 * Checks the files of units that the catalog shows below one entry, grouped by quantity. The
 * fixture points both the environment that reads units and the catalog's entry at the same folder
 * of the test case. Tests then make units through the dialog or write files directly, and compare
 * the folder's file names with what is expected. As others may change or delete the files, the
 * properties have to come from the file as it is now.
 */
#include "idl/unitbase.h"
#include "os/files.h"
#include "treehost/testing/survey_catalog.h"
#include "unitpages/resource_ids.h"

namespace treehost::testing {
namespace {

struct Units : ::testing::Test, Catalog {
  Units() {
    const auto units = New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment);
    EXPECT_EQ(units->put_UnitbaseDirectoryPath(String(folder.text()).get()), S_OK);
    // The entry is recognised by its interface, not its name. Its path is set apart from the
    // environment's, as the two can differ.
    for (const auto& child : host::ChildrenOf(application->catalog().root())) {
      if (child.As<IGxUnitbasesFolder>()) entry = child;
    }
    EXPECT_EQ(entry.As<IGxUnitbasesFolder>()->put_Path(String(folder.text()).get()), S_OK);
  }
  // Sorts the names, so the order of the listing doesn't matter, and puts a blank after each one;
  // an empty folder gives an empty text.
  std::u16string Files() const {
    std::vector<os::FileInfo> entries;
    std::vector<std::u16string> names;
    std::u16string text;
    EXPECT_TRUE(os::ListFolder(folder, &entries).ok());
    for (const auto& file : entries) names.emplace_back(file.path.Name());
    std::ranges::sort(names);
    for (const auto& name : names) text += name + u" ";
    return text;
  }

  static void WriteUnit(const os::Path& file) {
    const auto units = New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment);
    Ref<IUnitbase> metre;
    EXPECT_TRUE(os::CreateFolders(file.Folder()).ok());
    EXPECT_EQ(units->CreatePredefinedUnitbase(voskSurveySRLengthMeter, metre.Out()), S_OK);
    EXPECT_EQ(units->ExportUnitbaseToFile(String(file.text()).get(), metre), S_OK);
  }
  void MakeUnit(std::u16string_view name) {
    application->catalog().selection().SetSelected({entry});
    driver.Next([&] {
      ui::FocusControl(driver.Control(IDC_UNIT_NAME));
      driver.Type(name);
      ui::FocusControl(driver.Control(IDC_SCALE));
      // Typing replaces the selected text, so whatever scale the box starts with gives way to 2.
      ui::SelectAllText(driver.Control(IDC_SCALE));
      driver.Type(u"2");
      Picture("new_unit");
      driver.Click(kOk);
    });
    EXPECT_EQ(Click(CLSID_NewUnitbaseCmd), S_OK);
  }
  // Needs a unit in the folder: the quantity goes with its last unit, and at(0) throws without
  // one.
  Ref<IHostCatalogObject> Quantity() const { return host::ChildrenOf(entry).at(0); }

  os::Path folder = com::testing::CaseFolder() / u"units";
  Ref<IHostCatalogObject> entry;
};

TEST_F(Units, NewOnesStandBelowTheirQuantity) {
  for (const std::u16string_view name : {u"pace", u"m/s", u"m:s"}) MakeUnit(name);
  // The slash and the colon both become an underscore, so the second m_s gets (1). It sorts first
  // because a parenthesis comes before a dot.
  EXPECT_EQ(Files(), u"m_s(1).srs m_s.srs pace.srs ");
  EXPECT_EQ(host::ChildrenOf(entry).size(), 1u);
  EXPECT_EQ(host::ChildrenOf(Quantity()).size(), 3u);
}

// Exports offer one of each name: a corrected factor would never be used.
TEST_F(Units, NewOnesHaveNoNameOfAnother) {
  MakeUnit(u"pace");
  application->catalog().selection().SetSelected({entry});
  driver.Next([&] {
    ui::FocusControl(driver.Control(IDC_UNIT_NAME));
    // Differs from pace in a capital and a blank at the end, and still counts as the same name.
    // The box is answered, the dialog stays open, and "Cancel" leaves it.
    driver.Type(u"Pace ");
    driver.Answer(ui::IDOK);
    driver.Click(kOk);
    driver.Click(kCancel);
  });
  EXPECT_EQ(Click(CLSID_NewUnitbaseCmd), S_OK);
  EXPECT_EQ(Files(), u"pace.srs ");
}

// A program may have the entry show another folder than the one that units are read from.
TEST_F(Units, NewOnesGoIntoTheFolderThatIsShown) {
  // Files reads this member, so from here on it looks into the new folder; the environment keeps
  // the former one.
  folder = com::testing::CaseFolder() / u"gallery";
  EXPECT_EQ(entry.As<IGxUnitbasesFolder>()->put_Path(String(folder.text()).get()), S_OK);
  MakeUnit(u"pace");
  EXPECT_EQ(Files(), u"pace.srs ");
  EXPECT_EQ(host::ChildrenOf(Quantity()).size(), 1u);
}

TEST_F(Units, FilesAreRenamedAndDeleted) {
  const os::Path file = folder / u"metre.srs";
  WriteUnit(file);
  const Ref<IHostCatalogObject> unit = host::ChildrenOf(Quantity()).at(0);
  for (int i = 0; i < 2; ++i) application->Rename(unit, u"meter");  // the second is its own name
  EXPECT_EQ(Files(), u"meter.srs ");
  driver.Answer(ui::IDNO);
  application->Rename(unit, u"meter.txt");
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"A file can't have this name.");
    driver.Click(ui::IDOK);
  });
  // This name would lead out of the folder. It is refused outright, while the other ending above
  // brought a question.
  application->Rename(unit, u"../meter");
  EXPECT_EQ(Files(), u"meter.srs ");
  // Deleting the quantity deletes the files of the units below it.
  application->catalog().selection().SetSelected({Quantity()});
  driver.Answer(ui::IDYES);
  application->DeleteSelected();
  EXPECT_EQ(Files(), u"");
  EXPECT_TRUE(host::ChildrenOf(entry).empty());
}

TEST_F(Units, DroppedFilesReplaceNone) {
  WriteUnit(folder / u"metre.srs");
  const os::Path source = com::testing::CaseFolder() / u"metre.srs";
  WriteUnit(source);
  // The name is taken, so the copy becomes metre(1).srs; the source stays where it was.
  application->Put({application->catalog().FindFile(source)}, Quantity());
  EXPECT_TRUE(os::FileExists(source));
  EXPECT_EQ(Files(), u"metre(1).srs metre.srs ");
}

// Others change and delete the files, too.
TEST_F(Units, PropertiesAreThoseOfTheFile) {
  const os::Path file = folder / u"pace.srs";
  MakeUnit(u"pace");
  const Ref<IHostCatalogObject> unit = host::ChildrenOf(Quantity()).at(0);
  const auto units = New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment);
  const auto stored = [&] {
    Ref<IUnitbase> read;
    double factor = 0;
    EXPECT_EQ(units->CreateUnitbaseFromFile(String(file.text()).get(), read.Out()), S_OK);
    EXPECT_EQ(read->get_BaseUnitsPerUnit(&factor), S_OK);
    return std::pair(read, factor);
  };
  const auto theirs = stored().first;
  EXPECT_EQ(theirs.As<IUnitbaseEdit>()->put_BaseUnitsPerUnit(0.25), S_OK);
  EXPECT_EQ(units->ExportUnitbaseToFile(String(file.text()).get(), theirs), S_OK);
  application->catalog().selection().SetSelected({unit});
  driver.Next([&] {
    // The dialog shows the inverse: 0.25 base units per unit appear as 1 / 0.25 = 4. MakeUnit
    // typed 2, so a 4 proves that the sheet reads the file.
    EXPECT_EQ(ui::GetWindowText(driver.Control(IDC_SCALE)), u"4");
    driver.Click(kOk);
  });
  application->ShowProperties();
  EXPECT_EQ(stored().second, 0.25);

  // The unit is still selected though its file is gone. The sheet must say so and not write the
  // file again.
  EXPECT_TRUE(os::DeleteFile(file).ok());
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().starts_with(u"'pace.srs' isn't there any more."));
    driver.Click(ui::IDOK);
  });
  application->ShowProperties();
  EXPECT_EQ(Files(), u"");
}

}  // namespace
}  // namespace treehost::testing
