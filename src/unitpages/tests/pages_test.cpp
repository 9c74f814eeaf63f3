/*
 * Runs the pages in real dialogs and checks both the screen and the objects behind it. Each test
 * first hands driver.Next the user's actions and then calls RunPage, which opens the dialog in
 * which they take place. RunPage returns true when the dialog was confirmed and false when it was
 * left with Escape. The fixture's environment supplies predefined units and known bases.
 */
#include <gtest/gtest.h>

#include "com/module.h"
#include "common/pages/testing/run_page.h"
#include "idl/unitpages.h"
#include "os/locale.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/driver.h"
#include "unitpages/resource_ids.h"

namespace {

using page_testing::RunPage;

class UnitPages : public testing::Test {
 protected:
  void SetUp() override { ASSERT_EQ(com::CreateObject(CLSID_UnitbaseEnvironment, &environment), S_OK); }
  void Picture(const char* name) { driver.Picture(name, driver.Active()); }
  // Types over the whole text as a user would, so that the field checks each character on its way
  // in.
  void Replace(int id, std::u16string_view text) {
    ui::FocusControl(driver.Control(id));
    ui::SelectAllText(driver.Control(id));
    driver.Type(text);
  }
  void PressOK() { driver.Key(ui::VK_RETURN); }
  com::Ref<IUnitbase> Predefined(int32_t code) {
    com::Ref<IUnitbase> unit;
    // This is EXPECT because gtest's ASSERT works only in functions that return void.
    EXPECT_EQ(environment->CreatePredefinedUnitbase(code, unit.Out()), S_OK);
    return unit;
  }
  com::Ref<IUnitbaseBase> BaseOf(const char16_t* typeId) {
    com::Ref<IUnitbaseBase> base;
    EXPECT_EQ(environment->get_BaseByTypeID(com::String(typeId).get(), base.Out()), S_OK);
    return base;
  }
  static double Factor(IUnitbase* unit) {
    double factor = 0;
    EXPECT_EQ(unit->get_BaseUnitsPerUnit(&factor), S_OK);
    return factor;
  }

  ui::Driver driver;
  com::Ref<IUnitbaseEnvironment> environment;
};

// The scale on the screen is rounded: 3.28083989501312 feet in a metre.
TEST_F(UnitPages, OnlyEditedFieldsAreWritten) {
  const auto foot = Predefined(voskSurveySRLengthFoot);
  driver.Next([&] {
    Picture("unit");
    EXPECT_EQ(driver.Text(IDC_SCALE), u"3.28083989501312");
    EXPECT_EQ(driver.Text(IDC_ONE_BASE_UNIT), u"1 Meter");
    EXPECT_EQ(driver.Text(IDC_SCALE_UNIT), u"International Foot");
    // The foot has a base already and offers that one alone, so there is nothing to choose.
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(IDC_TYPES)));
    Replace(IDC_OFFSET, u"2.5");
    PressOK();
  });
  EXPECT_TRUE(RunPage(CLSID_UnitbaseUnitPP, foot, u"International Foot"));
  double offset = 0;
  EXPECT_EQ(foot->get_ValueAtBaseOrigin(&offset), S_OK);
  EXPECT_EQ(offset, 2.5);
  // Writing the shown number back would have stored 1 / 3.28083989501312, which differs from
  // 0.3048 in the last digits.
  EXPECT_EQ(Factor(foot), 0.3048);
}

TEST_F(UnitPages, NewUnitGetsItsBase) {
  // German numbers have a decimal comma, so the scale below is typed as "0,5".
  os::SetUserLocale(os::Locale::Of("de-DE"));
  com::Ref<IUnitbase> unit;
  ASSERT_EQ(com::CreateObject(CLSID_Unitbase, &unit), S_OK);
  driver.Next([&] {
    ui::Choices types(driver.Control(IDC_TYPES));
    // The new unit has no base yet, so every base that the environment knows is offered.
    ASSERT_EQ(types.Count(), 4);
    EXPECT_EQ(types.Text(0), u"Angle");
    Replace(IDC_SCALE, u"0,5");
    Replace(IDC_UNIT_NAME, u"Klafter");
    EXPECT_EQ(driver.Text(IDC_OFFSET_UNIT), u"Klafter");
    ui::FocusControl(driver.Control(IDC_TYPES));
    driver.Key(ui::VK_DOWN);
    // One row below Angle is Length, and its base unit is shown at once.
    EXPECT_EQ(driver.Text(IDC_TYPE_UNIT), u"Meter");
    Picture("unit_new");
    PressOK();
  });
  EXPECT_TRUE(RunPage(CLSID_UnitbaseUnitPP, unit, u"New Unit"));
  com::Ref<IUnitbaseBase> base;
  VARIANT_BOOL same = VARIANT_FALSE;
  EXPECT_EQ(unit->get_Base(base.Out()), S_OK);
  ASSERT_TRUE(base);
  EXPECT_EQ(base->IsSameBase(BaseOf(u"Length"), &same), S_OK);
  EXPECT_TRUE(same);
  // Half a Klafter to the metre makes 1 / 0.5 = 2 metres to the Klafter.
  EXPECT_EQ(Factor(unit), 2);
}

// Nobody could tell them apart: an export in one's own links was written in the built-in ones.
TEST_F(UnitPages, NewUnitHasNoNameOfABuiltInOne) {
  com::Ref<IUnitbase> unit;
  com::String name;
  ASSERT_EQ(com::CreateObject(CLSID_Unitbase, &unit), S_OK);
  driver.Next([&] {
    Replace(IDC_UNIT_NAME, u"link");
    // The actions for the message box are set before OK is pressed, because the box opens while
    // that key is still being handled.
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"Another unit has this name already. Use another one.");
      driver.Click(ui::IDOK);
    });
    PressOK();
    // The refusal puts the focus back into the name without selecting it, so the typing continues
    // after "link".
    driver.Type(u" of ours");
    PressOK();
  });
  EXPECT_TRUE(RunPage(CLSID_UnitbaseUnitPP, unit, u"New Unit"));
  EXPECT_EQ(unit->get_Name(name.Out()), S_OK);
  EXPECT_EQ(name, u"link of ours");
}

// Units that come from texts have no identity either, but values.
TEST_F(UnitPages, NewUnitKeepsWhatItHas) {
  const com::String text(u"SCALARREF[BASE[\"Length\",\"Meter\",nocycles],\"Rod&Ell\",0.7,0.0]");
  com::Ref<IUnitbase> unit;
  ASSERT_EQ(environment->CreateUnitbaseFromWKT(text.get(), unit.Out()), S_OK);
  driver.Next([&] {
    EXPECT_EQ(driver.Text(IDC_UNIT_NAME), u"Rod&Ell");
    ui::FocusControl(driver.Control(IDC_SCALE));
    // This is Alt+E. In a label that took "&" as a prefix, "Rod&Ell" would make E an access key,
    // and the focus could move away.
    driver.Key('E', {ui::VK_MENU});
    EXPECT_EQ(ui::GetFocus(), driver.Control(IDC_SCALE)) << "a name holds no access keys";
    Replace(IDC_OFFSET, u"1");
    PressOK();
  });
  EXPECT_TRUE(RunPage(CLSID_UnitbaseUnitPP, unit, u"Unit"));
  com::String name;
  EXPECT_EQ(unit->get_Name(name.Out()), S_OK);
  EXPECT_EQ(name, u"Rod&Ell");
  // Only the offset was edited. Had the scale gone back as shown, the factor would be the
  // reciprocal of a rounded 1.42857142857143 and not exactly 0.7.
  EXPECT_EQ(Factor(unit), 0.7);
}

TEST_F(UnitPages, BadValuesAreRefusedBeforeAnythingIsWritten) {
  const auto meter = Predefined(voskSurveySRLengthMeter);
  driver.Next([&] {
    Replace(IDC_SCALE, u"x");
    EXPECT_EQ(driver.Beeps(), 1);
    EXPECT_EQ(driver.Text(IDC_SCALE), u"1") << "the last number comes back";
    // The characters arrive one by one: "-", "1" and "." are taken, "x" beeps and is dropped, and
    // "5" goes in behind the point.
    Replace(IDC_SCALE, u"-1.x5");
    EXPECT_EQ(driver.Beeps(), 2);
    EXPECT_EQ(driver.Text(IDC_SCALE), u"-1.5") << "and the user goes on where he was";
    Replace(IDC_OFFSET, u"7");
    // Both can be typed, as "0" may begin 0.5 and "-" may begin -1, so it takes OK to refuse them.
    for (const char16_t* scale : {u"0", u"-"}) {
      Replace(IDC_SCALE, scale);
      // Moves the focus away first; otherwise the check after the message box couldn't show that
      // the refusal brings it back.
      ui::FocusControl(driver.Control(IDC_OFFSET));
      driver.Next([&] {
        EXPECT_EQ(driver.Text(), u"Invalid 'Scale' value.");
        driver.Click(ui::IDOK);
      });
      PressOK();
      EXPECT_EQ(ui::GetFocus(), driver.Control(IDC_SCALE));
    }
    // The 7 typed as offset was valid, yet the unit still has 0, because the bad scale stopped
    // Apply before its first write.
    double offset = -1;
    EXPECT_EQ(meter->get_ValueAtBaseOrigin(&offset), S_OK);
    EXPECT_EQ(offset, 0);
    driver.Key(ui::VK_ESCAPE);
  });
  EXPECT_FALSE(RunPage(CLSID_UnitbaseUnitPP, meter, u"Meter"));
  EXPECT_EQ(Factor(meter), 1);
}

// Every control's number is its topic.
TEST_F(UnitPages, HelpIsAboutControls) {
  const auto meter = Predefined(voskSurveySRLengthMeter);
  // This viewer does nothing, so no help window gets in the way; the requests are still counted.
  ui::SetHelpViewer([](const ui::HelpRequest&) {});
  driver.Next([&] {
    // Clicks the caption's help button and then a point on the page, and returns the number of
    // requests so far. An unchanged number means that the click asked for no help.
    const auto ask = [&](ui::Point at) {
      driver.ClickCaptionButton(driver.Active(), ui::HTHELP);
      driver.Click(ui::GetParent(driver.Control(IDC_SCALE)), at);
      return ui::HelpRequests().size();
    };
    ui::FocusControl(driver.Control(IDC_SCALE));
    driver.Key(ui::VK_F1);
    ASSERT_EQ(ui::HelpRequests().size(), 1u);
    EXPECT_EQ(ui::HelpRequests().back().file, u"Quarto_WT.hlp");
    EXPECT_EQ(ui::HelpRequests().back().contextId, uint32_t{IDC_SCALE});
    EXPECT_EQ(ask({10, 10}), 2u);
    EXPECT_EQ(ui::HelpRequests().back().contextId, uint32_t{IDC_NAME_LABEL});
    EXPECT_EQ(ask({15, 40}), 2u) << "a label without a number";
    EXPECT_EQ(ask({2, 2}), 2u) << "the page itself";
    driver.Key(ui::VK_ESCAPE);
  });
  EXPECT_FALSE(RunPage(CLSID_UnitbaseUnitPP, meter, u"Meter"));
}

TEST_F(UnitPages, ABaseIsChosenAndEdited) {
  com::Ref<IUnitbaseDef> choice;
  com::Ref<IUnitbaseBaseEdit> turns;
  com::Ref<IEnumUnitbaseBase> known;
  ASSERT_EQ(com::CreateObject(CLSID_UnitbaseDef, &choice), S_OK);
  ASSERT_EQ(com::CreateObject(CLSID_UnitbaseBase, &turns), S_OK);
  // The list tells bases apart by type ID, so the new base needs its own before others join it.
  ASSERT_EQ(turns->put_TypeID(com::String(u"Turns").get()), S_OK);
  ASSERT_EQ(choice->putref_ReadWriteBase(turns), S_OK);
  ASSERT_EQ(environment->get_Bases(known.Out()), S_OK);
  ASSERT_EQ(choice->AddReadOnlyBases(known), S_OK);
  EXPECT_EQ(choice->AddReadOnlyBase(BaseOf(u"Length")), E_INVALIDARG) << "it is there already";
  driver.Next([&] {
    Replace(IDC_BASE_NAME, u"Turn");
    // The box is checked while the length is still empty, so the first OK has to be refused.
    driver.Click(IDC_HAS_CYCLES);
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"Invalid value for 'Cycle Length'.");
      driver.Click(ui::IDOK);
    });
    PressOK();
    Replace(IDC_CYCLE_LENGTH, u"1");
    Picture("base");
    PressOK();
  });
  EXPECT_TRUE(RunPage(CLSID_UnitbaseBasePP, choice, u"New Base"));
  com::Ref<IUnitbaseBase> selected;
  double cycle = 0;
  EXPECT_EQ(choice->get_SelectedBase(selected.Out()), S_OK);
  // Nothing was chosen before, so the page opened on its first row, the editable base.
  EXPECT_TRUE(com::SameObject(selected, turns));
  EXPECT_EQ(turns->get_CycleLength(&cycle), S_OK);
  EXPECT_EQ(cycle, 1);

  // The screen shows a rounded number, which isn't written when nobody touched it.
  ASSERT_EQ(turns->put_CycleLength(6.283185307179586), S_OK);
  // The page opens on the base chosen above, whose 6.283185307179586 is shown with 15 digits.
  driver.Next([&] {
    EXPECT_EQ(driver.Text(IDC_CYCLE_LENGTH), u"6.28318530717959");
    PressOK();
  });
  EXPECT_TRUE(RunPage(CLSID_UnitbaseBasePP, choice, u"Base"));
  EXPECT_EQ(turns->get_CycleLength(&cycle), S_OK);
  EXPECT_EQ(cycle, 6.283185307179586);
}

TEST_F(UnitPages, AnotherBaseIsOnlyShown) {
  com::Ref<IUnitbaseDef> choice;
  ASSERT_EQ(com::CreateObject(CLSID_UnitbaseDef, &choice), S_OK);
  ASSERT_EQ(choice->AddReadOnlyBase(BaseOf(u"Angle")), S_OK);
  ASSERT_EQ(choice->AddReadOnlyBase(BaseOf(u"Length")), S_OK);
  driver.Next([&] {
    // There are only read-only bases here, so even the first row can't be edited.
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(IDC_BASE_NAME)));
    EXPECT_EQ(driver.Text(IDC_CYCLE_LENGTH), u"6.28318530717959");
    ui::FocusControl(driver.Control(IDC_BASES));
    driver.Key(ui::VK_DOWN);
    // Length has no cycles, and its NaN shows as an empty field.
    EXPECT_EQ(driver.Text(IDC_CYCLE_LENGTH), u"");
    PressOK();
  });
  EXPECT_TRUE(RunPage(CLSID_UnitbaseBasePP, choice, u"Base"));
  com::String typeId;
  EXPECT_EQ(choice->get_SelectedBaseTypeID(typeId.Out()), S_OK);
  // The type ID comes from the row that was selected last, not from the one that the page opened
  // on.
  EXPECT_EQ(typeId, u"Length");

  driver.Next([&] {
    Picture("base_general");
    EXPECT_EQ(driver.Text(IDC_TYPE_ID), u"Angle");
    EXPECT_TRUE(ui::IsChecked(driver.Control(IDC_HAS_CYCLES)));
    PressOK();
  });
  // The general page takes the base itself, without a definition object around it.
  RunPage(CLSID_UnitbaseBaseGeneralPP, BaseOf(u"Angle"), u"Angle");
}

}  // namespace
