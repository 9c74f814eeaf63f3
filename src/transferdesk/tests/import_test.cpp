#include "transferdesk/tests/exchange_map.h"

namespace transferdesk::testing {
namespace {

struct Import : ExchangeMap {
  Import() {
    AddImportTemplate();
    NewSurvey(u"Station", ProjectedReference(kZone33));
  }
};

TEST_F(Import, FromTheMenuToTheMap) {
  Open();
  host::HostEditor& session = editor.application().editor();
  ASSERT_EQ(session.StartEditing(workspace), S_OK);
  const std::u16string file = Write(u"points.txt", "1001 400000 5500000 10\n1002 400010 5500000 11\n");
  EXPECT_EQ(Click(CLSID_CorvaneImportCommand,
                  [&] {
                    Picture("1_survey");
                    driver.Key(ui::VK_DOWN);
                    driver.Click(kNext);
                    TypeFile(file);
                    Picture("2_general");
                    driver.Click(kNext);
                    Picture("3_reference");
                    EXPECT_EQ(driver.Text(IDC_DESCRIPTION), u"Name: WGS 84 / UTM zone 33N");
                    driver.Click(kNext);
                    Picture("4_quality");
                    driver.Click(kNext);
                    Picture("5_log");
                    driver.Next([&] {
                      EXPECT_EQ(driver.Text(), u"The data have been imported successfully.");
                      driver.Click(ui::IDOK);
                    });
                    driver.Click(kFinish);
                  }),
            S_OK);
  EXPECT_EQ(PlaceOf(u"1001"), "400000.000 5500000.000 10.000 Station");
  EXPECT_EQ(editor.application().document().operations().Undo(), S_OK);
  EXPECT_EQ(PlaceOf(u"1001"), "none");
  EXPECT_EQ(PlaceOf(u"1002"), "none");
  EXPECT_EQ(session.StopEditing(VARIANT_FALSE), S_OK);
}

}  // namespace
}  // namespace transferdesk::testing
