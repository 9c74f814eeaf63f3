/*
 * Drives the import and export commands of the catalog through their real windows. The first tests
 * watch the lock that the import wizard takes on a survey: who holds it while the wizard is open,
 * and who afterwards. The last one starts the whole catalog program and sends a point in and out
 * again by the context menu. A handler for a window must be given to the driver before the action
 * that opens it, because the action returns only when the window is closed.
 */
#include "fieldstore/internal.h"
#include "host/catalog_window/catalog_window.h"
#include "idl/transferdesk.h"
#include "os/registry.h"
#include "transferdesk/resource_ids.h"
#include "transferdesk/tests/exchange_map.h"
#include "treehost/testing/survey_catalog.h"

namespace transferdesk {
namespace {

using namespace treehost::testing;

// A server workspace with the survey Harbour, selected in the catalog. The lock is kept as a
// member so that the tests can look at it from outside the command.
struct CatalogImport : SurveyCatalog {
  CatalogImport() : SurveyCatalog(NewServerWorkspace()) {
    workspace.Reset();  // the catalog opens it under the user's own name
    EXPECT_EQ(At(u"").As<IHostCatalogWorkspace>()->get_Workspace(workspace.Out()), S_OK);
    lock = NewSurvey(NewDataset(workspace), u"Harbour").As<ISurveyLock>();
    Select({Names(u"") + u"/Harbour"});
  }
  // Refreshes first, so that the answer is not a state this object has read earlier.
  std::u16string Holder() {
    String holder;
    lock->RefreshLockState();
    lock->get_LockedBy(holder.Out());
    return holder.str();
  }
  Ref<ISurveyLock> lock;
};

TEST_F(CatalogImport, HoldsTheSurveyWhileTheWizardIsOpen) {
  EXPECT_EQ(Holder(), u"");
  driver.Next([&] {
    Picture("catalog_import");
    EXPECT_NE(Holder(), u"");
    driver.Click(kCancel);
  });
  // The wizard opens and is cancelled within this call. Holder is therefore asked three times:
  // before it, in the handler while the wizard is up, and after it, when the lock must be gone.
  EXPECT_EQ(Click(CLSID_PellionImportCommand), S_OK);
  EXPECT_EQ(Holder(), u"");

  // Whoever has locked it before keeps it.
  ASSERT_EQ(lock->Lock(), S_OK);
  const std::u16string holder = Holder();
  driver.Next([&] { driver.Click(kCancel); });
  EXPECT_EQ(Click(CLSID_PellionImportCommand), S_OK);
  EXPECT_EQ(Holder(), holder);
}

// He has never locked it himself.
TEST_F(CatalogImport, TheNextOneEndsTheLockOfOneThatWasKilled) {
  // Holder and comment are noted while a wizard is open and written back once it has closed. That
  // leaves the survey as a killed program would. The next import is cancelled as well, yet it must
  // leave the survey free.
  const auto row = lock.As<ISurveyInternal>();
  Variant left;
  String why;
  driver.Next([&] {
    EXPECT_EQ(row->ReadValue(voskSurveySFLockedBy, left.Out()), S_OK);
    EXPECT_EQ(lock->get_Comment(why.Out()), S_OK);
    driver.Click(kCancel);
  });
  EXPECT_EQ(Click(CLSID_PellionImportCommand), S_OK);
  EXPECT_TRUE(why.view().starts_with(u"Locked while data are imported.")) << os::ToUtf8(why.view());
  EXPECT_EQ(row->WriteValue(voskSurveySFLockedBy, left), S_OK);
  EXPECT_EQ(row->WriteValue(voskSurveysSFLockEditing, Variant(int32_t{1 << 30})), S_OK);  // nobody's number
  EXPECT_EQ(lock->put_Comment(why.get()), S_OK);
  driver.Next([&] { driver.Click(kCancel); });
  EXPECT_EQ(Click(CLSID_PellionImportCommand), S_OK);
  EXPECT_EQ(Holder(), u"");
}

// Without its class in the registry a page of the wizard can't be created. The command must fail
// and still give back the lock it had taken.
TEST_F(CatalogImport, AWizardThatDoesNotOpenLetsTheSurveyGo) {
  const os::RegistryKey page(HKEY_CLASSES_ROOT, u"CLSID\\" + com::GuidText(CLSID_SpatialReferencePP));
  ASSERT_TRUE(page.DeleteTree().ok());
  EXPECT_LT(Click(CLSID_PellionImportCommand), 0);
  EXPECT_EQ(Holder(), u"");
}

// The name goes straight into the table, so the lock belongs to a user who isn't there. The
// command must refuse with a message in place of the wizard and leave that lock alone.
TEST_F(CatalogImport, TellsWhoElseHasTheSurvey) {
  ASSERT_EQ(lock.As<ISurveyInternal>()->WriteValue(voskSurveySFLockedBy, Variant(u"bob")), S_OK);
  lock->RefreshLockState();
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"Importing to this project is not available because it is locked by bob.");
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(Click(CLSID_PellionImportCommand), E_FAIL);
  EXPECT_EQ(Holder(), u"bob");
}

// The program itself, from the menu of a survey.
struct CatalogProgram : transferdesk::testing::Files {
  CatalogProgram() { AddImportTemplate(); }
  void Choose(const char16_t* command, std::function<void()> person) {
    Ref<IHostCatalogView> view;
    int32_t contents = 0;
    // Two handlers are queued in the order in which their windows come up: this one answers the
    // menu, the next one the wizard that the menu item opens.
    driver.Next([=, this] {
      driver.Picture("catalog_menu", driver.Active());
      driver.ClickMenuItem(command);
    });
    driver.Next(std::move(person));
    window.application().get_ActiveView(view.Out());
    view->get_Window(&contents);
    const auto* list = ui::FindHandler<ui::ListView>(static_cast<ui::HWND>(contents));
    // The click goes to the first row of the list, so the survey has to be the first thing shown
    // there.
    driver.RightClick(list->hwnd(), list->CellRect(0, 0).Center());
    driver.Idle();
  }
  ui::Driver driver;
  host::CatalogWindow window;
};

TEST_F(CatalogProgram, ImportsAndExportsASurvey) {
  const std::u16string in = Write(u"in.txt", "1001 400000 5500000 10\n"), out = PathTo(u"out.txt").text();
  ASSERT_EQ(window.Start({com::testing::CaseFolder()}), S_OK);
  // Queued before Run, which keeps the message loop until PostQuitMessage at the end of this
  // handler. Without that call the test would never come back.
  driver.Next([&] {
    host::Catalog& catalog = window.application().catalog();
    catalog.selection().Select(host::ChildrenOf(catalog.FindFile(FilePath().str())).at(0), 0);
    driver.Idle();
    const auto finish = [&](int pages, const char16_t* told) {
      for (int page = 0; page < pages; ++page) driver.Click(kNext);
      // The handler for the closing message has to be in place before kOk is clicked, since that
      // click starts the run.
      driver.Next([=, this] {
        EXPECT_EQ(driver.Text(), told);
        driver.Click(ui::IDOK);
      });
      driver.Click(kOk);
    };
    const auto type = [&](const std::u16string& path) {
      driver.Click(IDC_FILE);
      driver.Type(path);
    };
    Choose(u"Import Survey Data...", [&] {
      driver.Picture("catalog_import", driver.Active());
      type(in);
      finish(3, u"The data have been imported successfully.");
    });
    Choose(u"Export Survey Data...", [&] {
      // The export has one page before that of the file, so it takes one more click than the
      // import.
      driver.Click(kNext);
      type(out);
      finish(3, u"The data have been exported successfully.");
    });
    ui::PostQuitMessage(0);
  });
  window.Run();
  window.Stop();
  EXPECT_EQ(PlaceOf(u"1001"), "400000.000 5500000.000 10.000 Roads");
  EXPECT_NE(Read(u"out.txt").find("1001\t400000.000\t5500000.000\t10.000"), std::string::npos);
}

}  // namespace
}  // namespace transferdesk
