// Points are deleted in the survey explorer.
#include "fieldpages/testing/survey_database.h"
#include "fieldstore/internal.h"
#include "markcraft/testing/edited_points.h"
#include "ui/controls/list_view.h"

namespace markcraft {
namespace {

// Deletes points through the list of the survey explorer and compares Points() before and after.
// Delete opens the list, clicks the rows by name and presses Del, so a test has to call Start
// first. What is checked lies beside the deletion itself: a merge tool that had picked the point,
// another user's lock, and the undo steps.
struct Deletion : EditedPoints {
  using EditedPoints::EditedPoints;

  // Selects these points in the list of all of them, and presses Del.
  void Delete(std::initializer_list<std::u16string_view> names) {
    Ref<ISurveyEditor> surveys;
    const auto all = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
    EXPECT_EQ(all->AddDef(nullptr, Class<ISurveyClass>(u"Point"), nullptr, nullptr, VARIANT_FALSE), S_OK);
    EXPECT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys),
              S_OK);
    EXPECT_EQ(surveys->NewResultSet(nullptr, all, voskSurveyRSViewList, nullptr), S_OK);
    EXPECT_EQ(surveys.As<ISurveyExplorer>()->Open(), S_OK);
    driver.Idle();
    const auto* list = host::testing::FindIn<ui::ListView>(editor.hwnd());
    ASSERT_TRUE(list);
    bool first = true;
    for (int row = 0; row < list->RowCount(); ++row) {
      const bool chosen = std::ranges::count(names, list->Text(row, 0)) ||
                          std::ranges::count(names, list->Text(row, 1));  // behind their surveys, if several
      if (!chosen) continue;
      driver.Click(list->hwnd(), list->CellRect(row, 0).Center());
      // The first click is plain and starts the selection; Ctrl goes down after it, once, so that
      // later clicks add their rows.
      if (std::exchange(first, false)) driver.KeyDown(ui::VK_CONTROL);
    }
    // Ctrl has to be up again, or the next key would arrive as Ctrl+Del.
    driver.KeyUp(ui::VK_CONTROL);
    driver.Key(ui::VK_DELETE);
    driver.Idle();
  }
};

TEST_F(Deletion, LetsTheMergeToolForgetAPoint) {
  for (const auto& [name, x] : {std::pair{u"A", 1000.0}, {u"B", 1010.0}, {u"C", 1020.0}})
    NewPoint(name, x, 2000);
  Start();
  Pick(CLSID_SurveyPointMergeTool);
  ClickMap(1000, 2000);
  Delete({u"A"});
  EXPECT_EQ(Points(), "B 1010.000 2000.000; C 1020.000 2000.000; ");
  ZoomTo(990, 1990, 1030, 2010);
  ClickMap(1010, 2000);  // the first to be merged
  EXPECT_EQ(Points(), "B 1010.000 2000.000; C 1020.000 2000.000; ");
  ClickMap(1020, 2000);
  // B went into C: (1010 + 1020) / 2 = 1015. Had A still been held, the click on B would have
  // merged already.
  EXPECT_EQ(Points(), "C 1015.000 2000.000; ");
}

struct SharedDeletion : Deletion {
  SharedDeletion() : Deletion({CLSID_PointModel}, 26943, fieldpages::testing::NewServerWorkspace()) {}
};

// All or nothing, and who is in the way is said.
TEST_F(SharedDeletion, LeavesAllWhenOneHasACoordinateOfOthers) {
  const Ref<ISurvey> walls = NewSurvey(u"Walls");
  for (const auto& each : {walls, survey}) ASSERT_EQ(each.As<ISurveyLock>()->Lock(), S_OK);
  NewPoint(u"A", 1000, 2000);
  const auto shared = NewPoint(u"B", 1010, 2000);
  ASSERT_EQ(shared->AddCoordinate(NewCoordinate(1030, 2000, {}, walls)), S_OK);
  Store(shared);
  NewPoint(u"C", 1040, 2000);
  // Walls had to be locked while B got its coordinate there; now the lock passes to bob.
  ASSERT_EQ(walls.As<ISurveyLock>()->Unlock(), S_OK);
  ASSERT_EQ(walls.As<ISurveyInternal>()->WriteValue(voskSurveySFLockedBy, Variant(u"bob")), S_OK);
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  Start();
  const std::string before = Points();
  // Queued before Delete, because the message is modal; StepsLeft tells afterwards that it came.
  driver.Next([&] {
    EXPECT_EQ(driver.Text(),
              u"Nothing is deleted, since you haven't locked these projects:\n\nP1.B: Walls (bob)\n");
    driver.Click(ui::IDOK);
  });
  Delete({u"A", u"B", u"C"});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Points(), before);
  EXPECT_EQ(NextUndo(), u"");
  // Without B nothing of Walls is touched, and one undo brings both points back.
  Delete({u"A", u"C"});
  EXPECT_EQ(NextUndo(), u"Delete Survey Objects");
  Undo();
  EXPECT_EQ(Points(), before);
}

}  // namespace
}  // namespace markcraft
