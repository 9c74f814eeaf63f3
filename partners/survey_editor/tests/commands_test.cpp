/*
 * Commands are looked up in the document's command bars by their class ID, clicked, and judged by
 * what changes elsewhere: the target box, the signs of the units, the map's refreshes, the
 * explorer. CommandTest does the lookup and rests on EditorTest for the editor, the host and the
 * driver that plays mouse and keyboard. Where a command opens a dialog, the test hands its clicks
 * to the driver before it calls OnClick.
 */
#include "common/editing/testing/survey_editor.h"
#include "survey_editor/commands/command_ids.h"
#include "ui/controls/controls.h"

namespace survey_editor {

using namespace editor_testing;

namespace {

struct CommandTest : EditorTest {
  Ref<IHostCommand> Command(const CLSID& clsid) {
    Ref<IHostFrameworkFacet> item;
    Ref<IHostCommand> command;
    Ref<IHostCommandBars> bars;
    EXPECT_EQ(application->document().get_CommandBars(bars.Out()), S_OK);
    EXPECT_EQ(
        bars->Find(Variant(host::testing::Identifier(clsid).get()), VARIANT_TRUE, VARIANT_FALSE, item.Out()),
        S_OK);
    EXPECT_EQ(item->get_Command(command.Out()), S_OK);
    return command;
  }
  // A failing get_Enabled counts as disabled.
  static bool IsEnabled(IHostCommand* command) {
    VARIANT_BOOL enabled = VARIANT_FALSE;
    return SUCCEEDED(command->get_Enabled(&enabled)) && enabled;
  }
};

TEST_F(CommandTest, TheTargetBoxFollowsTheSessionAndSetsTheSurvey) {
  NewSurvey(u"Bridges");
  const Ref<IHostCommand> command = Command(CLSID_TargetSurveyBox);
  int32_t window = 0;
  ASSERT_EQ(command.As<IHostToolControl>()->get_hWnd(&window), S_OK);
  // The test puts the box into the shell's window and shows it itself before the driver clicks
  // there.
  ui::SetParent(static_cast<ui::HWND>(window), static_cast<ui::HWND>(shell.Window()));
  ui::ShowWindow(static_cast<ui::HWND>(window), ui::SW_SHOW);
  const ui::HWND list = ui::GetFirstChild(static_cast<ui::HWND>(window));
  EXPECT_FALSE(IsEnabled(command));
  EXPECT_FALSE(ui::IsWindowEnabled(list));

  StartEditing();
  EXPECT_TRUE(IsEnabled(command));
  EXPECT_EQ(ui::GetWindowText(list), u"Demo - Roads");
  driver.Click(list);
  driver.Key(ui::VK_UP);
  // Home goes to the first entry whatever was chosen before, Down to the second, and Return takes
  // it.
  driver.Key(ui::VK_HOME);
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Target(), u"Bridges");
}

// Feet chosen in the options show everywhere, without a restart.
TEST_F(CommandTest, OptionsChangeTheUnits) {
  const auto units = editor.As<IUOMSupport>();
  const auto length = [&] {
    Ref<IUOMFormat> format;
    String text;
    EXPECT_EQ(units->GetFormat(voskSurveyUOMLength, format.Out()), S_OK);
    EXPECT_EQ(format->ToString(1, -1, text.Out()), S_OK);
    return text.str();
  };
  EXPECT_EQ(length(), u"1.000 m");
  auto* const map = static_cast<host::testing::TestMap*>(application->document().map().get());
  const int before = map->refreshes;
  // This has to be queued before OnClick, since the units are expected to have changed as soon as
  // OnClick returns.
  driver.Next([&] {
    driver.Click(driver.Control(1001));
    driver.Key(ui::VK_DOWN);
    driver.Key(ui::VK_RETURN);
    EXPECT_EQ(driver.Text(1101), u"405.042 ft");
    driver.Click(201);  // OK
  });
  ASSERT_EQ(Command(CLSID_OptionsCommand)->OnClick(), S_OK);
  // The number stays 1 and the sign alone changes: the format doesn't convert what it is given.
  EXPECT_EQ(length(), u"1.000 ft");
  EXPECT_GT(map->refreshes, before) << "labels, too";
}

TEST_F(CommandTest, UnitsAreThoseOfTheProjectUntilOthersAreChosen) {
  // Joins the signs of length, coordinate, height and angle, in this order: " m" three times and
  // "°" make " m m m°".
  const auto signs = [&] {
    std::u16string all;
    for (const auto type :
         {voskSurveyUOMLength, voskSurveyUOMPCSCoordinate, voskSurveyUOMHeight, voskSurveyUOMAngle}) {
      Ref<IUOMFormat> format;
      String sign;
      EXPECT_EQ(editor.As<IUOMSupport>()->GetFormat(type, format.Out()), S_OK);
      EXPECT_EQ(format->get_SubFieldUnitAbbreviation(0, sign.Out()), S_OK);
      all += sign.str();
    }
    return all;
  };
  const Ref<ISurvey> feet = NewSurvey(u"Feet", ProjectedReference(2227));
  StartEditing();
  EXPECT_EQ(signs(), u" m m m°");
  ASSERT_EQ(editor->putref_TargetSurvey(feet), S_OK);
  ASSERT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  // After the session, with another layer added at index 0, the signs must still be those of the
  // project that was the target last.
  ASSERT_EQ(application->document().map()->AddLayer(com::Make<TestSurveyLayer>(dataset.get()), 0), S_OK);
  EXPECT_EQ(signs(), u" ftUS ftUS ftUS°") << "also when it isn't edited any more";
  StartEditing();
  ChooseUnit(voskSurveyUOMLength, ui::VK_UP);
  // A chosen unit wins over the project's for its own type only: lengths stay in ft when the
  // target changes, while coordinates and heights go from ftUS to m.
  EXPECT_EQ(signs(), u" ft ftUS ftUS°");
  ASSERT_EQ(editor->putref_TargetSurvey(survey), S_OK);
  EXPECT_EQ(signs(), u" ft m m°");
}

TEST_F(CommandTest, TheToolbarListsCommandsThatExist) {
  const auto toolbar = New<IHostToolbarDef>(CLSID_SurveyEditorToolbar);
  int32_t count = 0;
  ASSERT_EQ(toolbar->get_ItemCount(&count), S_OK);
  EXPECT_EQ(count, 7);
  const Ref<IHostCommand> explorerCommand = Command(CLSID_ExplorerCommand);
  // Each click turns the explorer over, so the first must leave the command checked and the second
  // unchecked.
  VARIANT_BOOL checked = VARIANT_FALSE;
  ASSERT_EQ(explorerCommand->OnClick(), S_OK);
  EXPECT_EQ(explorerCommand->get_Checked(&checked), S_OK);
  EXPECT_TRUE(checked);
  ASSERT_EQ(explorerCommand->OnClick(), S_OK);
  EXPECT_EQ(explorerCommand->get_Checked(&checked), S_OK);
  EXPECT_FALSE(checked);
}

}  // namespace
}  // namespace survey_editor
