
/*
 * Drives the property page of the scale and angle corrections by keyboard and checks what reaches
 * the settings object. The dialogs are modal, so their steps are queued with the driver first and
 * run while the opening call waits. The fixture owns the settings, which therefore carry over from
 * one dialog to the next within a test.
 */
#include "common/pages/testing/run_page.h"
#include "idl/kitbench.h"
#include "linework/resource_ids.h"
#include "linework/testing/cogo_dataset.h"
#include "ui/windows/driver.h"

namespace {

using namespace package_testing;

struct SettingsPage : testing::Test {
  SettingsPage() {
    EXPECT_EQ(settings->put_ScaleCorrection(Variant(0.9996)), S_OK);
    EXPECT_EQ(settings->SetAngleCorrection(Variant(0.0123456789012)), S_OK);
  }
  // True when the page was confirmed with Return, false when it was left with Escape.
  bool Run(const std::function<void()>& steps) {
    driver.Next(steps);
    return page_testing::RunPage(CLSID_SurveyExtensionCOGOPkgPP, settings);
  }
  double Scale() { return Number(settings, &ISurveyExtensionCOGOPkg::get_ScaleCorrection); }
  double Angle() {
    Variant angle;
    EXPECT_EQ(settings->GetAngleCorrection(&angle, nullptr), S_OK);
    // kNone is not a number, so it equals nothing and a missing correction fails the caller's
    // comparison.
    return angle.vt == VT_R8 ? angle.dblVal : kNone;
  }

  ui::Driver driver;
  Ref<ISurveyExtensionCOGOPkg> settings = New<ISurveyExtensionCOGOPkg>(CLSID_SurveyExtensionCOGOPkg);
};

TEST_F(SettingsPage, KeepsWhatIsNotTouched) {
  EXPECT_TRUE(Run([&] {
    EXPECT_EQ(driver.Text(IDC_SCALE), u"0.9996");
    driver.Picture("cogo-settings", driver.Active());
    driver.Key(ui::VK_RETURN);
  }));
  // Compared exactly, since a page that wrote back shortened text would lose digits of the angle.
  EXPECT_EQ(Scale(), 0.9996);
  EXPECT_EQ(Angle(), 0.0123456789012);
}

TEST_F(SettingsPage, BeginsInTheScale) {
  const Ref<IPropertyDlg> sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
  VARIANT_BOOL ok = VARIANT_FALSE;
  EXPECT_EQ(sheet->AddObject(settings), S_OK);
  for (const CLSID& page : {CLSID_SurveyExtensionMeasCorrPP, CLSID_SurveyExtensionCOGOPkgPP})
    EXPECT_EQ(sheet->AppendPage(page, VARIANT_FALSE), S_OK);
  driver.Next([&] {
    for (int i = 0; i < 3; ++i) driver.Key(ui::VK_TAB);  // from "OK" to the tabs
    // The page under test was appended second, so one step to the right selects it.
    driver.Key(ui::VK_RIGHT);
    EXPECT_EQ(ui::GetFocus(), driver.Control(IDC_SCALE));
    driver.Key(ui::VK_ESCAPE);
  });
  EXPECT_EQ(sheet->DoModal(voskSurveyPropertyDlgTabbed, 0, String(u"Survey").get(),
                           voskSurveyDlgStartupCenterScreen, 0, 0, &ok),
            S_OK);
}

TEST_F(SettingsPage, RefusesANegativeScale) {
  const auto type = [&](std::u16string_view text) {
    ui::SetWindowText(driver.Control(IDC_SCALE), text);
    driver.Key(ui::VK_RETURN);
  };
  EXPECT_FALSE(Run([&] {
    // Queued before type is called, because its Return key opens the message and waits there.
    driver.Next([&] { driver.Key(ui::VK_RETURN); });  // the message
    type(u"-2");
    EXPECT_EQ(Scale(), 0.9996);
    driver.Key(ui::VK_ESCAPE);
  }));
  EXPECT_TRUE(Run([&] { type(u"1.00025"); }));
  EXPECT_EQ(Scale(), 1.00025);
}

}  // namespace
