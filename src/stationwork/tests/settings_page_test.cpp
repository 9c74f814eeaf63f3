#include <cmath>

#include "common/packages/testing/package_dataset.h"
#include "common/pages/testing/run_page.h"
#include "idl/stationwork.h"
#include "stationwork/resource_ids.h"
#include "ui/dialogs/dialog.h"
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
  const auto run = [&](const std::function<void()>& steps) {
    driver.Next(steps);
    EXPECT_TRUE(page_testing::RunPage(CLSID_SurveyExtensionTacmoPkgPP, settings));
  };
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
  run([&] {
    ui::SetWindowText(driver.Control(IDC_DISTANCE_PPM), u"");
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_TRUE(std::isnan(relative()));
}

}  // namespace
