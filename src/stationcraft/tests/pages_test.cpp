/*
 * Works the property pages of the sight renderer like a user, then checks the renderer's settings
 * and a map drawn with them; a second test checks how lengths are worded in labels. Each window is
 * served by a step that is queued before the click that opens it, so the steps are nested as the
 * windows are.
 */
#include "common/renderers/testing/drawn_map.h"
#include "common/renderers/unit_texts.h"
#include "idl/stationcraft.h"
#include "sheetbox/resource_ids.h"
#include "stationcraft/testing/station_tool_test.h"

namespace stationcraft {
namespace {

using editor_testing::kCancel, editor_testing::kOK;

struct Pages : StationToolTest<StationDataset> {
  void Type(int id, std::u16string_view text) {
    driver.Click(driver.Control(id));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(text);
  }
};

TEST_F(Pages, SymbolsAndLengthsOfTheRendererAreEdited) {
  const auto renderer = New<ITacmoMeasurementRenderer>(CLSID_TacmoMeasurementRenderer);
  Measure(NewSetup(Known(u"S", 0, 0)), Known(u"T", 200, 0), {0, 200, 100});
  ASSERT_EQ(renderer->Init(dataset, VARIANT_TRUE, nullptr), S_OK);
  const auto length = [&] {
    const auto settings = renderer.As<ITacmoMeasurementRendererSettings>();
    voskSurveyTacmoRenderingUnit type{};
    Variant pixels;
    settings->get_LengthType(&type);
    settings->GetMeasurementLength(voskSurveyTacmoRenderingUnitMapUnits, pixels.Out());
    // Packs both settings into one number: 1300 is type 1 with 300 pixels.
    return type * 1000 + pixels.lVal;
  };
  driver.Next([&] {
    Type(IDC_SETUP_LEGEND, u"Stations");
    Save("renderer_setups");
    driver.Click(driver.Control(IDC_TABS), {70, 8});
    driver.Click(IDC_SHOW_TEXTS);
    driver.Next([&] {
      driver.Click(IDC_IN_PIXELS);
      Type(IDC_PIXELS, u"250");
      Save("renderer_length");
      driver.Click(kOK);
    });
    driver.Click(IDC_LENGTHS);
    Save("renderer_sights");
    for (const bool applied : {true, false}) {
      driver.Next([&] {
        Type(IDC_PIXELS, applied ? u"300" : u"400");
        // Apply hands over the 300 at once, and Cancel doesn't take them back. In the second round
        // 400 is typed and only cancelled, so 300 must remain.
        if (applied) driver.Click(sheetbox::IDC_APPLY);
        driver.Click(kCancel);
      });
      driver.Click(IDC_LENGTHS);
      EXPECT_EQ(length(), 1300);
    }
    driver.Click(kOK);
  });
  EXPECT_TRUE(ShowPage(CLSID_TacmoMeasurementRendererGeneralPP, {renderer}));
  String label;
  Ref<ISurveyTextRendererProperties> texts;
  VARIANT_BOOL shown = VARIANT_FALSE;
  renderer->get_SetupLabel(label.Out());
  renderer->get_MeasurementTextRendererProperties(texts.Out());
  texts->get_DisplayText(&shown);
  EXPECT_EQ(label, u"Stations");
  EXPECT_TRUE(shown);
  EXPECT_EQ(length(), 1300);

  map::testing::Sheet sheet(1000, 200);
  sheet.Show(-100, -50, 400, 50, ProjectedReference(26943));
  DrawMap(&sheet, renderer, "new_labels");
  // The sheet has 2 pixels per unit and begins at -100, so pixel 590 is at 195, on the sight from
  // 0 to 200 and just short of its target.
  EXPECT_EQ(sheet.At(590, 100), 0x00FF00u);
  EXPECT_TRUE(HasText(sheet));
}

TEST_F(Pages, LabelsHaveTheUsersUnits) {
  common::UnitTexts texts(Class<ISurveyClass>(u"TacmoMeasurement"));
  // One value is a double and the other a float, and both must be worded alike.
  for (const auto& [field, stored] : {std::pair(voskSurveyTacmoMeasurementSlopeDistance, Variant(0.5)),
                                      {voskSurveyTacmoMeasurementOffsetUp, Variant(0.5f)}}) {
    Variant value(stored);
    texts.Word(field, &value);
    EXPECT_EQ(value.Text(), u"0.500 m") << field;
  }
}

}  // namespace
}  // namespace stationcraft
