/*
 * Drives the settings page as a user would, by keys and typed text, and compares what the settings
 * object holds afterwards. Two tests open the page through RunPage with their steps handed to the
 * driver beforehand. The last one hosts the page in a bare window and calls IPropertyPage itself,
 * to see what it answers when it is to be hidden.
 */
#include <cmath>

#include "common/packages/testing/package_dataset.h"
#include "common/pages/testing/run_page.h"
#include "idl/inputkit.h"
#include "idl/stationwork.h"
#include "stationwork/resource_ids.h"
#include "ui/dialogs/dialog.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/windows/driver.h"

namespace {

using namespace package_testing;
using namespace stationwork;

TEST(SettingsPage, ChangesOnlyWhatWasTyped) {
  ui::Driver driver;
  const auto settings = New<ISurveyExtensionTacmoPkg>(CLSID_SurveyExtensionTacmoPkg);
  const auto sights = settings.As<IStdDevPolarMeasurement>();
  const auto relative = [&] { return Number(sights, &IStdDevPolarMeasurement::get_RelStdDevSlopeDistance); };
  const double angle = Number(sights, &IStdDevPolarMeasurement::get_AbsStdDevHzAngle);
  // The steps have to be handed over first, since they act on the page that RunPage opens.
  const auto run = [&](const std::function<void()>& steps) {
    driver.Next(steps);
    EXPECT_TRUE(page_testing::RunPage(CLSID_SurveyExtensionTacmoPkgPP, settings));
  };
  // Nothing is typed in the first run, so all four decimals have to come back. A page that stored
  // a rounded text would fail here.
  EXPECT_EQ(sights->put_RelStdDevSlopeDistance(Variant(1.2345)), S_OK);
  run([&] {
    driver.Picture("total_station", driver.Active());
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_EQ(relative(), 1.2345);
  EXPECT_EQ(Number(sights, &IStdDevPolarMeasurement::get_AbsStdDevHzAngle), angle);

  run([&] {
    ui::SetWindowText(driver.Control(IDC_DISTANCE_PPM), u"3");
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_EQ(relative(), 3);
  // The message about the wrong text is answered with OK. Then the same sheet has to be active,
  // with the focus in the field and the old 3 still stored, so that typing can go on at once.
  run([&] {
    const ui::HWND sheet = driver.Active();
    ui::SetWindowText(driver.Control(IDC_DISTANCE_PPM), u"5x");
    driver.Answer(ui::IDOK);
    driver.Key(ui::VK_RETURN);
    EXPECT_EQ(driver.StepsLeft(), 0u);
    EXPECT_EQ(driver.Active(), sheet);
    EXPECT_EQ(ui::GetFocus(), driver.Control(IDC_DISTANCE_PPM));
    EXPECT_EQ(relative(), 3);
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"5");
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_EQ(relative(), 5);
  // An empty field is a valid entry: it stores NaN, for no value, rather than 0 or the former 5.
  run([&] {
    ui::SetWindowText(driver.Control(IDC_DISTANCE_PPM), u"");
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_TRUE(std::isnan(relative()));
}

TEST(SettingsPage, ShowsHalfAMillimetre) {
  ui::Driver driver;
  const auto settings = New<ISurveyExtensionTacmoPkg>(CLSID_SurveyExtensionTacmoPkg);
  EXPECT_EQ(settings.As<IStdDevInstrumentSetup>()->put_StdDevCentering(Variant(0.0005)), S_OK);
  driver.Next([&] {
    const ui::HWND page = ui::GetParent(driver.Control(IDC_SETUP_CENTRING));
    String text;
    EXPECT_EQ(ui::GetDlgControl<IUOMControl>(page, IDC_SETUP_CENTRING)->get_Text(text.Out()), S_OK);
    // Shown to whole millimetres, the value would look like 0 or 0.001.
    EXPECT_EQ(text, u"0.0005 m");
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_TRUE(page_testing::RunPage(CLSID_SurveyExtensionTacmoPkgPP, settings));
}

// Else a wizard would tell it at its end, with another page in sight.
TEST(SettingsPage, StaysWithAWrongValue) {
  ui::Driver driver;
  ui::Window sheet;
  sheet.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 500, 400}});
  const auto settings = New<ISurveyExtensionTacmoPkg>(CLSID_SurveyExtensionTacmoPkg);
  const auto page = New<IPropertyPage>(CLSID_SurveyExtensionTacmoPkgPP);
  IUnknown* objects[] = {settings};
  const ui::Rect place{0, 0, 400, 300};
  EXPECT_EQ(page->SetObjects(1, objects), S_OK);
  EXPECT_EQ(page->Activate(sheet.hwnd(), &place, false), S_OK);
  EXPECT_EQ(page->Show(ui::SW_SHOW), S_OK);
  EXPECT_TRUE(ui::IsChild(driver.Control(IDC_HORIZONTAL), ui::GetFocus()));
  ui::SetWindowText(driver.Control(IDC_DISTANCE_PPM), u"5x");
  driver.Answer(ui::IDOK);
  // S_FALSE is the page's refusal to be hidden. The refresh after it must not put the stored value
  // over the wrong text, which the user still has to correct.
  EXPECT_EQ(page->Show(ui::SW_HIDE), S_FALSE);
  EXPECT_EQ(page.As<IPropertyPageEx>()->RefreshPage(), S_OK);  // as wizards do then
  EXPECT_EQ(driver.Text(IDC_DISTANCE_PPM), u"5x");
  driver.Type(u"5");
  EXPECT_EQ(driver.Text(IDC_DISTANCE_PPM), u"5") << "it has the focus, with all of its text";
  EXPECT_EQ(page->Show(ui::SW_HIDE), S_OK);
  EXPECT_EQ(page->Deactivate(), S_OK);
}

}  // namespace
