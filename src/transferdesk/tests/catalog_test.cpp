#include "fieldstore/internal.h"
#include "idl/transferdesk.h"
#include "os/registry.h"
#include "transferdesk/resource_ids.h"
#include "treehost/tests/survey_catalog.h"

namespace transferdesk {
namespace {

using namespace treehost::testing;

struct CatalogImport : SurveyCatalog {
  CatalogImport() : SurveyCatalog(NewServerWorkspace()) {
    workspace.Reset();  // the catalog opens it under the user's own name
    EXPECT_EQ(At(u"").As<IHostCatalogWorkspace>()->get_Workspace(workspace.Out()), S_OK);
    lock = NewSurvey(NewDataset(workspace), u"Harbour").As<ISurveyLock>();
    Select({Names(u"") + u"/Harbour"});
  }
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
  EXPECT_EQ(Click(CLSID_PellionImportCommand), S_OK);
  EXPECT_EQ(Holder(), u"");

  // Whoever has locked it before keeps it.
  ASSERT_EQ(lock->Lock(), S_OK);
  const std::u16string holder = Holder();
  driver.Next([&] { driver.Click(kCancel); });
  EXPECT_EQ(Click(CLSID_PellionImportCommand), S_OK);
  EXPECT_EQ(Holder(), holder);
}

TEST_F(CatalogImport, AWizardThatDoesNotOpenLetsTheSurveyGo) {
  const os::RegistryKey page(HKEY_CLASSES_ROOT, u"CLSID\\" + com::GuidText(CLSID_SpatialReferencePP));
  ASSERT_TRUE(page.DeleteTree().ok());
  EXPECT_LT(Click(CLSID_PellionImportCommand), 0);
  EXPECT_EQ(Holder(), u"");
}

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

}  // namespace
}  // namespace transferdesk
