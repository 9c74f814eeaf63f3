/*
 * Tests the measurement corrections from storage to dialogs. One test checks the stored bytes and
 * which height a computation gets after changes, saving and loading. The others drive the property
 * page with simulated keys and clicks, then look at the result through `HeightOf`. Steps for a
 * nested window are queued before the key that opens it, because that window runs modally.
 */
#include "com/stream.h"
#include "common/packages/testing/package_dataset.h"
#include "common/pages/testing/run_page.h"
#include "idl/kitbench.h"
#include "kitbench/resource_ids.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/driver.h"

namespace {

using namespace package_testing;

// Fills an engine correction and hands it to `Update`, the same way in which an edited page gives
// its values back.
Ref<ICustomCorrection> SeaLevel(double height) {
  const Ref<ICustomCorrection> custom = New<ICustomCorrection>(CLSID_SeaLevelCorrectionBW);
  const Ref<ISeaLevelCorrection> values = New<ISeaLevelCorrection>(CLSID_SeaLevelCorrection);
  EXPECT_EQ(values->put_MeanHeight(height), S_OK);
  EXPECT_EQ(values->put_MeanRadius(6371000), S_OK);
  EXPECT_EQ(custom->Update(values.As<ICorrection>()), S_OK);
  return custom;
}

// Gives -1 if the container has no sea-level correction, so tests can tell "none" from any height
// they use.
double HeightOf(const Ref<ISurveyExtensionMeasCorr>& corrections) {
  Ref<ICorrectionContainer> container;
  Ref<ICorrection> correction;
  double height = -1;
  EXPECT_EQ(corrections->get_CorrectionContainer(container.Out()), S_OK);
  container->get_Correction(voskSurveyCorrectionSeaLevel, correction.Out());
  if (correction) {
    EXPECT_EQ(correction.As<ISeaLevelCorrection>()->get_MeanHeight(&height), S_OK);
  }
  return height;
}

// Saves with clearing, so the list is no longer dirty afterwards.
std::vector<std::byte> Saved(const Ref<ISurveyExtensionMeasCorr>& corrections) {
  const Ref<IStream> stream = com::NewMemoryStream();
  std::vector<std::byte> bytes;
  EXPECT_EQ(corrections.As<IPersistStream>()->Save(stream, true), S_OK);
  EXPECT_EQ(com::ReadAll(stream, &bytes), S_OK);
  return bytes;
}

TEST(SurveyCorrections, ComputeWithWhatIsStored) {
  const Ref<ISurveyExtensionMeasCorr> corrections =
      New<ISurveyExtensionMeasCorr>(CLSID_SurveyExtensionMeasCorr);
  // An empty list is only its header: two bytes of version and four of count.
  EXPECT_EQ(Saved(corrections).size(), 6u);
  ASSERT_EQ(corrections->AddCustomCorrection(SeaLevel(1000)), S_OK);
  const std::vector<std::byte> bytes = Saved(corrections);
  // The header takes 6 bytes, which leaves 38 for the one correction.
  ASSERT_EQ(bytes.size(), 44u);
  // Bytes 0 and 2 are the low bytes of version and count, both 1, so the sum is 2.
  EXPECT_EQ(static_cast<int>(bytes[0]) + static_cast<int>(bytes[2]), 2);
  EXPECT_EQ(HeightOf(corrections), 1000);

  // The next computation takes the new height, also when it was saved in between.
  EXPECT_EQ(corrections->putref_CustomCorrection(0, SeaLevel(2000)), S_OK);
  // Clears the dirty state before the height is read, so a container kept from the earlier call
  // would show up as 1000.
  Saved(corrections);
  EXPECT_EQ(HeightOf(corrections), 2000);
  EXPECT_EQ(corrections.As<IPersistStream>()->Load(com::NewMemoryStream(bytes)), S_OK);
  EXPECT_EQ(HeightOf(corrections), 1000);

  // A class that isn't there: nothing is lost.
  std::vector<std::byte> unknown = bytes;
  // Byte 8 lies behind the 6-byte header, within the stored object. Changing it makes the load
  // fail, and the height loaded before has to survive.
  unknown[8] ^= std::byte{0xFF};
  EXPECT_TRUE(FAILED(corrections.As<IPersistStream>()->Load(com::NewMemoryStream(unknown))));
  EXPECT_EQ(HeightOf(corrections), 1000);
}

struct CorrectionsPage : testing::Test {
  bool Run(const std::function<void()>& steps) {
    driver.Next(steps);
    return page_testing::RunPage(CLSID_SurveyExtensionMeasCorrPP, corrections);
  }
  std::u16string Chosen() {
    ui::Choices list(driver.Control(IDC_SEA_LEVELS));
    return list.Text(list.Selected());
  }
  // Moves the selection by one row only, up for 0 and down for anything else. That is enough here,
  // as the tests start from the row next to the one they want.
  void Choose(int row) {
    ui::FocusControl(driver.Control(IDC_SEA_LEVELS));
    driver.Key(row ? ui::VK_DOWN : ui::VK_UP);
  }

  ui::Driver driver;
  Ref<ISurveyExtensionMeasCorr> corrections = New<ISurveyExtensionMeasCorr>(CLSID_SurveyExtensionMeasCorr);
};

TEST_F(CorrectionsPage, ChoosesOneOfEachType) {
  EXPECT_TRUE(Run([&] {
    EXPECT_EQ(Chosen(), u"<none>");
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(IDC_SEA_LEVEL_PROPERTIES)));
    Choose(1);
    EXPECT_NE(driver.Text(IDC_SEA_LEVEL_TEXT).find(u"enter the mean height"), std::u16string::npos);
    driver.Picture("corrections", driver.Active());
    driver.Key(ui::VK_RETURN);
  }));
  EXPECT_GE(HeightOf(corrections), 0);
  EXPECT_TRUE(Run([&] {
    EXPECT_NE(Chosen(), u"<none>");
    Choose(0);
    driver.Key(ui::VK_RETURN);
  }));
  // Choosing the empty row and accepting takes the correction out of the container.
  EXPECT_EQ(HeightOf(corrections), -1);
}

TEST_F(CorrectionsPage, ChangesNothingWhenCancelled) {
  ASSERT_EQ(corrections->AddCustomCorrection(SeaLevel(2000)), S_OK);
  const auto change = [&](std::u16string_view text, int field = IDC_HEIGHT) {
    driver.Click(field);
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(text);
    driver.Key(ui::VK_RETURN);
  };
  const auto openProperties = [&](const std::function<void()>& steps) {
    driver.Next(steps);
    ui::FocusControl(driver.Control(IDC_SEA_LEVEL_PROPERTIES));
    driver.Key(ui::VK_SPACE);
  };
  // The inner sheet is accepted with 2500, but the outer page is then cancelled, so the 2000 must
  // stay. Accepting the inner sheet alone mustn't reach the survey's corrections.
  EXPECT_FALSE(Run([&] {
    openProperties([&] {
      driver.Picture("sea-level", driver.Active());
      change(u"2500");
    });
    driver.Key(ui::VK_ESCAPE);
  }));
  EXPECT_EQ(HeightOf(corrections), 2000);
  EXPECT_TRUE(Run([&] {
    openProperties([&] {
      // The answer to the message box is queued before the bad value is entered. No steps left
      // afterwards proves that the box did appear.
      driver.Answer(ui::IDOK);
      change(u"6371", IDC_RADIUS);  // kilometres
      EXPECT_EQ(driver.StepsLeft(), 0u);
      // The refused radius has the focus again, so it can be overtyped without a click. Return
      // isn't pressed yet; the new radius is checked together with the next height.
      driver.Key('A', {ui::VK_CONTROL});
      driver.Type(u"6371000");
      driver.Answer(ui::IDOK);
      change(u"high");
      EXPECT_EQ(driver.StepsLeft(), 0u);
      // With the radius now in range, this height lets the sheet close, and accepting the outer
      // page keeps it.
      change(u"1500");
    });
    ui::FocusControl(driver.Control(IDC_SEA_LEVELS));
    driver.Key(ui::VK_RETURN);
  }));
  EXPECT_EQ(HeightOf(corrections), 1500);
}

}  // namespace
