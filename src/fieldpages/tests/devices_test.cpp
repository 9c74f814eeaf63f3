/*
 * Tests a grid row on its own, then the page of devices inside a real property sheet, worked by
 * simulated clicks and keys. The fixture offers the doubles as COM classes, so the page creates
 * and stores objects whose fields the tests can read. Work for a dialog is queued with driver.Next
 * before the call that opens it, since that call returns only when the dialog has closed. What is
 * typed goes from the grids into the devices, and on OK through StoreDevices into the dataset,
 * where Stored() reads it. The list and the dataset last for a whole test, so a second Open sees
 * what the first one left.
 */
#include <gtest/gtest.h>

#include "common/controls/testing/grid_text.h"
#include "fieldpages/devices/value_grid_row.h"
#include "fieldpages/resource_ids.h"
#include "fieldpages/tests/device_doubles.h"
#include "os/files.h"
#include "os/numbers.h"
#include "os/registry.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/dialogs/property_page.h"

namespace {

using namespace fieldpages;
using namespace fieldpages::testing;

// ---- rows

TEST(ValueGridRow, TellsWhatHasChanged) {
  const auto row = com::Make<ValueGridRow>();
  const auto changed = [&](int32_t column) {
    VARIANT_BOOL is = VARIANT_FALSE;
    EXPECT_EQ(row->get_ValueChanged(column, &is), S_OK);
    return is != VARIANT_FALSE;
  };
  String text;
  // A new row has no columns yet, so even the first is out of range.
  EXPECT_EQ(row->get_Text(0, text.Out()), E_INVALIDARG);
  // A column before the first must leave the row as it is, which the texts below confirm.
  row->SetValue(-1, Variant(u"nowhere"));
  // Giving column 2 a value makes the row three columns long: column 1 reads as empty, while 3 is
  // still refused.
  row->put_Value(2, Variant(1.5));
  EXPECT_EQ(row->get_Text(2, text.Out()), S_OK);
  EXPECT_EQ(text, u"1.5");
  EXPECT_EQ(row->get_Text(1, text.Out()), S_OK);
  EXPECT_EQ(text, u"");
  EXPECT_EQ(row->get_Text(3, text.Out()), E_INVALIDARG);
  EXPECT_FALSE(changed(2));
  // The text looks the same as the number 1.5 given before, yet it counts as a change: a value set
  // as text isn't the number that was given.
  row->SetValue(2, Variant(u"1.5"));
  EXPECT_TRUE(changed(2));
  // SetValue lengthens the row as well. Column 3 had no value given to it, so there is nothing it
  // could be equal to.
  row->SetValue(3, Variant(true));
  EXPECT_TRUE(changed(3)) << "nothing was given";
  EXPECT_EQ(row->get_Text(3, text.Out()), S_OK);
  EXPECT_EQ(text, u"True");
}

TEST(ValueGridRow, ItsFirstColumnCanBeABox) {
  const auto row = com::Make<ValueGridRow>();
  const auto images = [&] {
    int32_t plain = -1, selected = -1, other = -1;
    row->get_Image(0, VARIANT_FALSE, &plain);
    row->get_Image(0, VARIANT_TRUE, &selected);
    row->get_Image(1, VARIANT_TRUE, &other);
    return std::tuple(plain, selected, other);
  };
  // Text in the first column is no box, so the click must leave it alone. Being selected adds 2 to
  // the image and a true value adds 1: 0 and 2 here, 1 and 3 below.
  row->put_Value(0, Variant(u"A"));
  row->ImageClicked(0);
  EXPECT_EQ(images(), std::tuple(0, 2, 3));
  row->put_Value(0, Variant(true));
  EXPECT_EQ(images(), std::tuple(1, 3, 3));
  Variant value;
  VARIANT_BOOL changed = VARIANT_FALSE;
  // The first click turns the given true into false, which is a change. The second brings true
  // back, and the row counts as unchanged again: it compares with the given value and doesn't
  // count clicks.
  for (const bool now : {false, true}) {
    row->ImageClicked(0);
    EXPECT_EQ(row->get_Value(0, &value), S_OK);
    EXPECT_EQ(value.vt, VT_BOOL);
    EXPECT_EQ(value.boolVal != VARIANT_FALSE, now);
    EXPECT_EQ(row->get_ValueChanged(0, &changed), S_OK);
    EXPECT_EQ(changed != VARIANT_FALSE, !now);
  }
}

// ---- the page

class Devices : public Sheets {
 protected:
  // The page creates devices and lists by class id. With the doubles offered under these ids it
  // gets DeviceDouble and DeviceList, on which the casts in StoreDevices and Stored rely. The
  // library is static, so its identifier is made once for all tests of the run.
  void SetUp() override {
    Sheets::SetUp();
    static const com::Library library = {
        .libid = com::NewGuid(),
        .name = u"Devices",
        .classes = {com::Class<DeviceDouble>(CLSID_SurveyDevice, u"Fieldstore.SurveyDevice.1"),
                    com::Class<DeviceList>(CLSID_EnumSurveyDevices, u"Fieldstore.EnumSurveyDevices.1")}};
    com::OfferClasses(library);
  }
  // The static list would otherwise bring its devices into the next test.
  void TearDown() override { DeviceList::ofOthers.clear(); }

  // The work is queued first, because Show doesn't return before the sheet is closed. The same
  // list and dataset are handed over at each call, but the sheet is new.
  bool Open(std::function<void()> work) {
    sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
    driver.Next(std::move(work));
    return Show({CLSID_SurveyDatasetSetupDevicePP}, {list.As<IUnknown>(), dataset.As<IUnknown>()});
  }
  std::string Rows(int grid = IDC_DEVICES) {
    // The grids are children of the page and not of the sheet, so the page is found as the parent
    // of a button that stands on it.
    const ui::HWND page = ui::GetParent(driver.Control(IDC_IMPORT_DEVICES));
    return gridworks::testing::TextOf(ui::GetDlgControl<IUltraGrid>(page, grid));
  }
  std::string Parameters() { return Rows(IDC_DEVICE_PARAMETERS); }
  // Rows count from 0. A height of 26 lies in the first one and each further row is 17 lower, so
  // row 2 is clicked at 60.
  void ClickCell(int grid, int row, int x) { driver.Click(driver.Control(grid), {x, 26 + 17 * row}); }
  // "5 Theo 0 SN | 0.1 2": what was stored.
  std::string Stored() {
    // An empty serial number and comment still leave their blanks, which is why expected texts
    // have three of them between the type and the bar, as in "1   |".
    std::string text;
    for (const auto& one : dataset->stored) {
      const auto* device = static_cast<DeviceDouble*>(one.get());
      text += std::to_string(device->number) + " " + os::ToUtf8(device->name.view()) + " " +
              std::to_string(device->type) + " " + os::ToUtf8(device->serial.view()) + " " +
              os::ToUtf8(device->comment.view()) + " |";
      for (const double value : device->parameters) text += " " + os::NumberText(value);
      text += "\n";
    }
    return text;
  }

  Ref<DeviceList> list = com::Make<DeviceList>();
  Ref<DeviceDataset> dataset = com::Make<DeviceDataset>();
};

// kValue belongs to the grid of parameters, the others to that of devices. A click at kHeader
// selects whole rows.
constexpr int kHeader = 15, kNumber = 60, kName = 110, kType = 235, kValue = 200;  // where columns stand

TEST_F(Devices, AreEnteredChangedDeletedAndReadAgain) {
  EXPECT_TRUE(Open([&] {
    Picture("devices_none");
    EXPECT_EQ(Rows(), "||||\n");
    ClickCell(IDC_DEVICES, 0, kName);
    // Typing into the empty last row makes a device of it, and the page gives it its number. "T"
    // is enough to choose "Total station".
    for (const char16_t* text : {u"Theo", u"T", u"SN 7", u"old one"}) {
      driver.Type(text);
      driver.Key(ui::VK_TAB);
    }
    // The tab after the comment led to the number in the next row; this one goes on to the name.
    driver.Key(ui::VK_TAB);
    driver.Type(u"Dumpy");
    driver.Key(ui::VK_TAB);
    driver.Type(u"G");
    driver.Key(ui::VK_RETURN);
    EXPECT_EQ(Rows(), "1|Theo|Total station|SN 7|old one\n2|Dumpy|GPS receiver||\n||||\n");
    EXPECT_EQ(Parameters(), "1|0\n2|0\n3|0\n");
    ClickCell(IDC_DEVICE_PARAMETERS, 0, kValue);
    driver.Type(u"0.1");
    // The grid has two columns, so four tabs lead from the value in the first row to the value in
    // the third.
    for (int key = 0; key < 4; ++key) driver.Key(ui::VK_TAB);
    driver.Type(u"250");
    // Going to another device also ends the open cell: the 250 must be there when the second
    // device is shown again.
    ClickCell(IDC_DEVICES, 0, kName);
    EXPECT_EQ(Parameters(), "1|0\n2|0\n");
    ClickCell(IDC_DEVICES, 2, kName);
    EXPECT_EQ(Parameters(), "");
    ClickCell(IDC_DEVICES, 1, kName);
    EXPECT_EQ(Parameters(), "1|0.1\n2|0\n3|250\n");
    // One column to the right of the name is the type. Making a GPS receiver a Level leaves one
    // parameter of three, so the 250 goes.
    driver.Key(ui::VK_RIGHT);
    driver.Type(u"L");
    ClickCell(IDC_DEVICES, 1, kName);
    EXPECT_EQ(Parameters(), "1|0.1\n");
    Picture("devices");
    driver.Click(kOk);
  }));
  // Parameters are of single precision, and as many as the type has.
  const std::string dumpy = "2 Dumpy 1   | 0.10000000149011612\n";
  EXPECT_EQ(Stored(), "1 Theo 0 SN 7 old one | 0 0\n" + dumpy);

  // The devices now come from the list, so OK must have changed the list as well as the dataset.
  EXPECT_TRUE(Open([&] {
    EXPECT_EQ(Rows(), "1|Theo|Total station|SN 7|old one\n2|Dumpy|Level||\n||||\n");
    EXPECT_EQ(Parameters(), "");
    // The menu is modal too, so its keys are queued before the right click. Choosing a disabled
    // item doesn't close the menu; hence the Escape.
    driver.Next([&] {
      driver.ClickMenuItem(u"Delete Device");
      driver.Key(ui::VK_ESCAPE);  // the empty row can't be deleted
    });
    driver.RightClick(driver.Control(IDC_DEVICES), {kName, 26 + 2 * 17});
    EXPECT_EQ(Rows(), "1|Theo|Total station|SN 7|old one\n2|Dumpy|Level||\n||||\n");
    driver.Next([&] {
      Picture("devices_menu");
      driver.ClickMenuItem(u"Delete Device");
    });
    driver.RightClick(driver.Control(IDC_DEVICES), {kName, 26});
    EXPECT_EQ(Rows(), "2|Dumpy|Level||\n||||\n");
    EXPECT_EQ(Parameters(), "1|0.1\n") << "those of the device that stands there now";
    driver.Click(kOk);
  }));
  EXPECT_EQ(Stored(), dumpy);
}

TEST_F(Devices, SelectedOnesAreDeletedTogether) {
  for (const int32_t number : {1, 2, 3, 4}) list->Add(com::Make<DeviceDouble>(number, u"Theo", 1));
  Open([&] {
    ClickCell(IDC_DEVICES, 1, kHeader);
    driver.KeyDown(ui::VK_SHIFT);
    ClickCell(IDC_DEVICES, 4, kHeader);  // with the empty row
    driver.KeyUp(ui::VK_SHIFT);
    Picture("devices_selected");
    driver.Next([&] { driver.ClickMenuItem(u"Delete Device"); });
    // The click falls inside the selection and must not reduce it to one row. Devices 2 to 4 go,
    // and the empty row among them stays.
    driver.RightClick(driver.Control(IDC_DEVICES), {kName, 26 + 2 * 17});
    EXPECT_EQ(Rows(), "1|Theo|Level||\n||||\n");
    ClickCell(IDC_DEVICES, 1, kName);
    // The new device becomes 5 and not 2: numbers of deleted devices aren't given again. Its type
    // was not typed, so it is 0, with two parameters of 0.
    driver.Type(u"Next");
    driver.Click(kOk);
  });
  EXPECT_EQ(Stored(), "1 Theo 1   | 0\n5 Next 0   | 0 0\n");
}

TEST_F(Devices, NewNumbersFollowTheLargest) {
  // A device with -1 has no number yet and gets one above the largest, here 7; the one typed
  // afterwards gets 8. Numbers that are there stay, whatever their order.
  for (const int32_t number : {5, 2, -1}) list->Add(com::Make<DeviceDouble>(number, u"Theo", 1));
  Open([&] {
    EXPECT_EQ(Rows(), "5|Theo|Level||\n2|Theo|Level||\n7|Theo|Level||\n||||\n");
    ClickCell(IDC_DEVICES, 3, kName);
    driver.Type(u"Next");
    driver.Key(ui::VK_RETURN);
    EXPECT_TRUE(Rows().ends_with("8|Next|||\n||||\n")) << Rows();
    driver.Click(kCancel);
  });
}

// What is only looked at, or can't be shown, is stored as it was.
TEST_F(Devices, KeepWhatIsNotTyped) {
  // As a float a third would come back as 0.3333333432674408, so the stored text shows whether a
  // value that was only opened has been rounded.
  const double third = 1.0 / 3;
  list->Add(com::Make<DeviceDouble>(1, u"Theo", 0, std::vector{third, 1e-7}));
  // Type 77 isn't in the table: the page can show neither its name nor its parameters, but the
  // three values must still be stored.
  list->Add(com::Make<DeviceDouble>(2, u"Drone", 77, std::vector{1.0, 2.0, 3.0}));
  const std::string thirdText = os::NumberText(third);
  const auto value = [&](int row, std::u16string_view typed) {
    ClickCell(IDC_DEVICE_PARAMETERS, row, kValue);
    // F2 opens the cell with the text it has, where typing would replace that text.
    if (typed.empty()) driver.Key(ui::VK_F2);
    driver.Type(typed);
  };
  EXPECT_TRUE(Open([&] {
    ClickCell(IDC_DEVICES, 1, kName);
    EXPECT_EQ(Parameters(), "");
    ClickCell(IDC_DEVICES, 0, kName);
    EXPECT_EQ(Parameters(), "1|0.333333\n2|1E-07\n");
    value(0, u"");
    Picture("devices_value");
    driver.Key(ui::VK_RETURN);
    // An emptied cell counts as 0. So does 1e300, which is beyond the largest float of about
    // 3.4e38.
    for (const char16_t* typed : {u"5", u"0", u"", u"1e300"}) {  // the last two are none
      value(1, typed);
      if (!*typed) driver.Key(ui::VK_DELETE);
      driver.Key(ui::VK_RETURN);
      EXPECT_EQ(Parameters(), *typed == u'5' ? "1|0.333333\n2|5\n" : "1|0.333333\n2|0\n");
    }
    ClickCell(IDC_DEVICES, 2, kName);
    driver.Key(ui::VK_F2);
    driver.Key(ui::VK_RETURN);
    EXPECT_TRUE(Rows().ends_with("2|Drone|||\n||||\n")) << "nothing was typed into the last row";
    ClickCell(IDC_DEVICES, 0, kName);
    driver.Type(u"Theodolite");
    driver.Click(kOk);  // out of the open cell
  }));
  EXPECT_EQ(Stored(), "1 Theodolite 0   | " + thirdText + " 0\n2 Drone 77   | 1 2 3\n");
}

TEST_F(Devices, WhatIsNoNumberStaysInSight) {
  for (const int32_t number : {1, 2})
    list->Add(com::Make<DeviceDouble>(number, u"Theo", 1, std::vector{0.5}));
  EXPECT_TRUE(Open([&] {
    ClickCell(IDC_DEVICES, 0, kName);
    ClickCell(IDC_DEVICE_PARAMETERS, 0, kValue);
    driver.Type(u"abc");
    // The page doesn't go on to the second device while the cell is refused. The 7 typed later
    // therefore reaches the first one, and the second keeps its 0.5.
    ClickCell(IDC_DEVICES, 1, kName);
    Picture("devices_refused");
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"Please enter a number.");
      driver.Click(ui::IDOK);
    });
    // The first OK brings up the message and leaves the sheet open, with the refused cell ready
    // for keys; the second one closes it.
    driver.Click(kOk);
    driver.Key(ui::VK_DELETE);
    driver.Type(u"7");
    driver.Click(kOk);
  }));
  EXPECT_EQ(Stored(), "1 Theo 1   | 7\n2 Theo 1   | 0.5\n");
}

TEST_F(Devices, ComeFromAnotherDataset) {
  const os::Path folder = com::testing::CaseFolder() / u"Coordinate Systems";  // where the dialog opens
  ASSERT_TRUE(os::CreateFolders(folder).ok());
  // The page looks for the folder below InstallDir, so both have to be there before the import
  // dialog opens.
  ASSERT_TRUE(os::RegistryKey(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Quorin\\Desktop\\8.0")
                  .SetText(u"InstallDir", com::testing::CaseFolder().text())
                  .ok());
  Ref<IHostWorkspace> workspace;
  // The dialog needs a real database to choose from. The devices don't come from it, though:
  // DeviceList::Load takes them from ofOthers.
  ASSERT_EQ(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                ->Create(String((folder / u"others.gdb").text()).get(), nullptr, workspace.Out()),
            S_OK);
  NewDataset(workspace);
  // Both have number 1, so they can't keep it side by side. After the 3 in the list they become 4
  // and 5, in their order.
  for (const char16_t* name : {u"Mill", u"Lane"})
    DeviceList::ofOthers.push_back(com::Make<DeviceDouble>(1, name, 1, std::vector{0.5}));
  list->Add(com::Make<DeviceDouble>(3, u"Theo", 1, std::vector{0.25}));
  EXPECT_TRUE(Open([&] {
    // A cancelled import must not mark the page as changed, which the disabled Apply button shows.
    driver.Answer(ui::IDCANCEL);
    driver.Click(IDC_IMPORT_DEVICES);
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(kApply)));
    driver.Next([&] {
      for (int key = 0; key < 5; ++key) driver.Key(ui::VK_RIGHT);
      Picture("devices_import");
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_IMPORT_DEVICES);
    EXPECT_EQ(Rows(), "3|Theo|Level||\n4|Mill|Level||\n5|Lane|Level||\n||||\n");
    ClickCell(IDC_DEVICES, 1, kName);
    EXPECT_EQ(Parameters(), "1|0.5\n");
    driver.Click(kOk);
  }));
  EXPECT_EQ(Stored(), "3 Theo 1   | 0.25\n4 Mill 1   | 0.5\n5 Lane 1   | 0.5\n");
}

TEST_F(Devices, RefusedOnesStayInTheListAndOnThePage) {
  const auto old = com::Make<DeviceDouble>(1, u"Theo", 1, std::vector{0.5});
  list->Add(old);
  // StoreDevices now fails, as on a dataset that can't be written, and leaves stored as it is.
  dataset->result = E_ACCESSDENIED;
  Open([&] {
    ClickCell(IDC_DEVICES, 0, kName);
    driver.Type(u"Dumpy");
    driver.Key(ui::VK_RETURN);
    driver.Next([&] {
      EXPECT_TRUE(driver.Text().starts_with(u"Unexpected error (")) << os::ToUtf8(driver.Text());
      driver.Click(ui::IDOK);
    });
    driver.Click(kOk);
    EXPECT_EQ(Rows(), "1|Dumpy|Level||\n||||\n");
    // The second OK stores the same edit without its being typed again, so the page must still
    // count as changed after the failure.
    dataset->result = S_OK;
    driver.Click(kOk);
  });
  EXPECT_EQ(Stored(), "1 Dumpy 1   | 0.5\n");
}

TEST_F(Devices, AreOnlyShownOnReadOnlyPages) {
  list->Add(com::Make<DeviceDouble>(1, u"Theo", 1, std::vector{0.5}));
  // The page is appended by hand because Open has no way to ask for a read-only one. Show
  // therefore gets no pages below, just the objects.
  sheet->AppendPage(CLSID_SurveyDatasetSetupDevicePP, VARIANT_TRUE);
  driver.Next([&] {
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(IDC_IMPORT_DEVICES)));
    ClickCell(IDC_DEVICES, 0, kName);
    driver.Type(u"X");
    EXPECT_EQ(Rows(), "1|Theo|Level||\n||||\n");
    EXPECT_EQ(Parameters(), "1|0.5\n");
    driver.Next([&] {
      driver.ClickMenuItem(u"Delete Device");
      driver.Key(ui::VK_ESCAPE);
    });
    driver.RightClick(driver.Control(IDC_DEVICES), {kName, 26});
    EXPECT_EQ(Rows(), "1|Theo|Level||\n||||\n");
    Picture("devices_read_only");
    driver.Click(kCancel);
  });
  Show({}, {list.As<IUnknown>(), dataset.As<IUnknown>()});
}

// As the survey database has none itself.
TEST_F(Devices, NeedSomebodyWhoKnowsTypes) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  // A real dataset in a real workspace takes the place of the doubles, so nobody answers for the
  // types of devices.
  const Ref<ISurveyDataset> real = NewDataset(workspace);
  driver.Next([&] {
    Picture("devices_unknown");
    EXPECT_EQ(Rows(), "");
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(IDC_IMPORT_DEVICES)));
    Ref<IPropertyPage> page;
    EXPECT_EQ(sheet->get_Page(0, page.Out()), S_OK);
    // Asked directly, the page refuses to apply. OK still closes the sheet with success, as
    // nothing on the page was changed.
    EXPECT_EQ(page->Apply(), E_FAIL);
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show({CLSID_SurveyDatasetSetupDevicePP}, {real.As<IUnknown>()}));
}

}  // namespace
