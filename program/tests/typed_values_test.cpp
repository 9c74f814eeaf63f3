// What people type into forms, with the slips that they make: what stood there last is stored, to the last
// digit, or nothing is and they are told.
//
// A new field or slip is one more row.
#include "common/controls/tab_strip.h"
#include "program/testing/form_oracles.h"
#include "program/testing/step_log.h"
#include "program/tests/end_to_end.h"
#include "program/tests/make_sample.h"

namespace program {
namespace {

constexpr ui::UINT kOtherObject = 0;

struct Row {
  const char16_t* kind;  // of the object in the form
  int page;
  const char16_t* field;  // its label, or the head of a list's column
  const char16_t* typed;
  const char* column = nullptr;  // null: nothing is stored
  double stored = 0;
  ui::UINT key = ui::VK_TAB;  // that leaves the field
};
constexpr Row kRows[] = {
    {u"Point", 0, u"Elevation:", u"8.88", "SDB_Z", 8.88},
    {u"Point", 0, u"Elevation:", u"8.88", "SDB_Z", 8.88, ui::VK_RETURN},
    {u"Point", 0, u"Elevation:", u"8.88", "SDB_Z", 8.88, kOtherObject},
    {u"Point", 0, u"Elevation:", u"8.88", nullptr, 0, ui::VK_ESCAPE},
    {u"Point", 0, u"Elevation:", u"1,234.5", "SDB_Z", 1234.5},
    {u"Point", 0, u"Elevation:", u"8.88 ft"},
    {u"Point", 0, u"Elevation:", u"8x8"},
    {u"Point", 0, u"Elevation:", u"8,888"},
    {u"Point", 0, u"Easting:", u"999999999999"},
    {u"Point", 2, u"M0", u"8.888", "M0", 8.888},
    {u"Point", 2, u"M0", u"8,888"},
    {u"Tacmo_Traverse", 0, u"Lateral Misclosure:", u"-0.01"},
    {u"Tacmo_Adjustment", 0, u"+", u"-2"},  // the part of the accuracy that grows with the distance
    {u"Tacmo_Tacheometry", 1, u"Setup Name:", u"S1a"},  // all that is measured from there would go
};

struct TypedValues : EndToEnd {
  TypedValues() { EXPECT_TRUE(MakeSample(file)); }

  // A field by its label, or the first cell of a column.
  static bool Enter(Person& person, ui::HWND form, std::u16string_view field) {
    std::vector<ui::HWND> windows;
    Person::Collect(form, &windows);
    for (const ui::HWND window : windows) {
      std::u16string label = ui::GetWindowText(window);
      std::erase(label, u'&');
      if (label == field) {
        const ui::Rect place = ui::GetWindowRect(window);
        person.driver.Click(ui::WindowFromPoint({place.right + 20, place.Center().y}));
        person.driver.Key('A', {ui::VK_CONTROL});
        return true;
      }
      const auto* host = ui::FindHandler<ui::ControlHost>(window);
      const auto list = host ? com::Query<IUltraGrid>(host->control()) : nullptr;
      com::Ref<IGridColumn> column;
      for (int32_t i = 0; list && SUCCEEDED(list->get_Column(i, column.Out())) && column; ++i) {
        com::String head;
        column->get_HeaderText(head.Out());
        if (head != field) continue;
        ui::SetFocus(ui::GetFirstChild(window));
        list->SetActiveCell(0, i, VARIANT_TRUE);
        return true;
      }
    }
    return false;
  }
  static void Turn(ui::Driver& driver, ui::HWND form, int page) {
    for (const ui::HWND window : ui::ChildWindows(form)) {
      const auto* tabs = ui::FindHandler<common::OwnerDrawnTabStrip>(window);
      if (!tabs || tabs->GetCurSel() == page) continue;
      const auto corners = tabs->TabShape(page, ui::GetClientRect(window));
      driver.Click(window, {(corners[0].x + corners[3].x) / 2, (corners[0].y + corners[1].y) / 2});
    }
  }
};

TEST_F(TypedValues, AreStoredOrTold) {
  MapEditor editor;
  Person person(driver, editor, document);
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  Use(editor, [&] {
    Form form(person);
    com::Ref<IHostWorkspace> workspace;
    Choose(editor, 3, {u"Start Editing"}, [] {});
    editor.application().editor().get_EditWorkspace(workspace.Out());
    const StepLog log(workspace);
    for (const Row& row : kRows) {
      SCOPED_TRACE(os::ToUtf8(std::u16string(row.field) + u" " + row.typed));
      std::u16string told;
      const std::size_t edits = log.Edits(), steps = log.Steps();
      form.Show(First(editor, row.kind, u""));
      Turn(driver, form.hwnd(), row.page);
      ASSERT_TRUE(Enter(person, form.hwnd(), row.field));
      person.Then([&] {
        told = driver.Text();
        driver.Control(ui::IDNO) ? driver.Click(ui::IDNO) : driver.Key(ui::VK_RETURN);
      });
      driver.Type(row.typed);
      row.key == kOtherObject ? form.Show(First(editor, u"COGO_Traverse", u"")) : driver.Key(row.key);
      ui::SetFocus(editor.mapWindow());
      driver.Idle();
      person.DropPlans();
      if (row.column) {
        EXPECT_EQ(log.Steps(), steps + 1);
        const auto changes = log.Changes();
        EXPECT_TRUE(std::ranges::any_of(changes, [&](const ChangedRow& changed) {
          const auto value = changed.after.find(row.column);
          const double* number = value == changed.after.end() ? nullptr : std::get_if<double>(&value->second);
          return number && *number == row.stored;
        }));
        driver.Key('Z', {ui::VK_CONTROL});
      } else {
        EXPECT_TRUE(!told.empty() || oracles::HoldsTyped(form.hwnd()) || row.key == ui::VK_ESCAPE);
      }
      EXPECT_EQ(log.Edits(), edits);
    }
    editor.application().editor().StopEditing(VARIANT_FALSE);
    driver.Idle();
  });
  editor.Stop();
}

}  // namespace
}  // namespace program
