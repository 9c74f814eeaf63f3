// Surveys whose points others use, deleted in the project manager.
#include "fieldpages/resource_ids.h"
#include "fieldstore/testing/survey_objects.h"
#include "idl/fieldpages.h"
#include "ui/controls/tree_view.h"
#include "ui/windows/driver.h"

namespace {

// Adds a driver for windows to the fixture that makes the surveys, points and computations.
struct UsedSurveys : survey_testing::SurveyObjects {
  ui::Driver driver;
};

TEST_F(UsedSurveys, TheManagerSaysWhyTheirFolderStays) {
  com::Ref<ISurveyFolder> north;
  ASSERT_EQ(dataset->CreateSurveyFolder(com::String(u"North").get(), north.Out()), S_OK);
  // Deleting North means deleting the survey in it, too.
  ASSERT_EQ(roads->putref_ParentFolder(north), S_OK);
  const auto theirs = NewComputation(NewSurvey(u"Rails"));
  // The computation belongs to Rails and uses a point from outside it. That use is what keeps the
  // folder from going.
  ASSERT_EQ(survey_testing::Relate(theirs, NewPoint(u"P"), 1000), S_OK);
  ASSERT_EQ(theirs->Store(), S_OK);
  com::Ref<ISurveyManager> manager;
  ASSERT_EQ(com::CreateObject(CLSID_SurveyManagerDlg, &manager), S_OK);
  ASSERT_EQ(manager->AddSurveyDataset(dataset), S_OK);
  driver.Next([&] {
    auto& tree = *ui::FindHandler<ui::TreeView>(driver.Control(IDC_TREE));
    const auto selected = [&] { return tree.Get(tree.Selected()).text; };
    driver.Key(ui::VK_DOWN);
    int told = 0;
    // The folder is still there and still selected after the first try, so the second one has to
    // end the same way.
    for (int i = 0; i < 2; ++i) {
      EXPECT_EQ(selected(), u"North");
      // Delete first asks whether to go on and then tells why the folder stays. Both answers are
      // queued in that order before the key is pressed.
      driver.Answer(ui::IDYES);
      driver.Next([&] {
        // Adds 1 when the message gives the reason, so told reaches 2 if both tries are explained.
        told += driver.Text().find(u"flagged as deleted") != std::u16string::npos;
        driver.Click(ui::IDOK);
      });
      driver.Key(ui::VK_DELETE);
    }
    EXPECT_EQ(told, 2);
    driver.Click(IDC_CLOSE);
  });
  EXPECT_EQ(manager->DoModal(0), S_OK);
}

}  // namespace
