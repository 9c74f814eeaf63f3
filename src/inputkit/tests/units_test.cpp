// Values typed with their units.
#include <gtest/gtest.h>

#include <limits>

#include "com/persist.h"
#include "idl/inputkit.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"
#include "inputkit/tests/control_form.h"
#include "inputkit/units/unit_fields.h"
#include "os/text.h"
#include "ui/controls/rich_line.h"

namespace inputkit::testing {
namespace {

using com::Ref;
using com::String;
using com::Variant;

// A VT_R8 that is no number: put_Value has to refuse it like text that can't be converted.
constexpr double kNone = std::numeric_limits<double>::quiet_NaN();

// Fields are texts, not numbers: the sign of "-0" would be lost in a number, and with it the
// direction of an angle between 0 and -1 degrees.
TEST(UnitFields, TextsAreTakenApartAtTheirUnits) {
  const std::vector<std::u16string> units = {u"\u00B0", u"'", u"''"};
  const std::vector<std::u16string> parts = {u"-0", u"30", u"15.5"};
  EXPECT_EQ(SplitByUnits(u"-0\u00B030'15.5''", units), parts);
  EXPECT_EQ(JoinWithUnits(parts, units), u"-0\u00B030'15.5''");
  // The degree sign is found and the apostrophe isn't, so only "12" comes back and the 30 is
  // dropped.
  EXPECT_EQ(SplitByUnits(u"12\u00B030", units).size(), 1u);
  EXPECT_EQ(JoinWithUnits(std::vector<std::u16string>(3), units), u"");
}

// The units take 20, so a width of 60 leaves 40 for boxes that need 80: they get 10, 10 and 20. At
// 181 rounding makes them 40, 40 and 81, hence the tolerance of 2.
TEST(UnitFields, BoxesFillWhatTheUnitsLeave) {
  const FieldPlace needed[] = {{.box = 20, .unit = 5}, {.box = 20, .unit = 5}, {.box = 40, .unit = 10}};
  for (const int width : {60, 100, 181}) {
    const auto places = PlaceFields(needed, width);
    EXPECT_EQ(places[2].left + places[2].box + 10, width);
    EXPECT_NEAR(places[2].box, 2 * places[0].box, 2);
  }
}

// The control starts with degrees, minutes and seconds and with limits of -360 and 360. Tests of
// other units replace the format first.
struct Units : ::testing::Test {
  // Each pair is a unit's sign and how many of that unit make one master unit. A blank in the sign
  // belongs to it and shows up in the text, as in "4.921 ft".
  Ref<IUOMFormat> Format(voskSurveyUnitbaseFactoryCodes unit,
                         std::initializer_list<std::pair<const char16_t*, double>> fields,
                         int32_t precision) {
    Ref<ISimpleUOMFormat> format;
    Ref<IUnitbaseEnvironment> environment;
    Ref<IUnitbase> reference;
    EXPECT_EQ(com::CreateObject(CLSID_SimpleUOMFormat, &format), S_OK);
    EXPECT_EQ(com::CreateObject(CLSID_UnitbaseEnvironment, &environment), S_OK);
    EXPECT_EQ(environment->CreatePredefinedUnitbase(unit, reference.Out()), S_OK);
    format->putref_Unitbase(reference);
    format->put_Precision(precision);
    format->put_SubFieldCount(static_cast<int32_t>(fields.size()));
    int32_t i = 0;
    for (const auto& [sign, perMaster] : fields) {
      format->put_SubFieldUnitAbbreviation(i, String(sign).get());
      // The index moves on here, after both calls for the field have used it.
      format->put_SubFieldUnitsPerMasterUnit(i++, perMaster);
    }
    return format.As<IUOMFormat>();
  }
  // Gives -1 for whatever isn't a VT_R8, be it an empty value or a refused one. The result tells
  // these two apart, and no test uses -1 as a real value.
  HRESULT Read(double* value) {
    Variant read;
    const HRESULT result = control->get_Value(read.Out());
    *value = read.vt == VT_R8 ? read.dblVal : -1;
    return result;
  }
  std::u16string Text() {
    String text;
    EXPECT_EQ(control->get_Text(text.Out()), S_OK);
    return text.str();
  }
  // The first box is enough, since the control colours its boxes alike.
  ui::TextColors Colors() {
    return ui::FindHandler<ui::RichLine>(ui::GetFirstChild(form.window()))->ColorsAt(0);
  }

  ControlForm form{u"voskQuarto.Kelvar.UOMControl", {5, 20, 90, 32}, DIID_IUOMControlEvents};
  Ref<IUOMControl> control = form.As<IUOMControl>();
  double value = 0;
};

TEST_F(Units, AnAngleIsTypedFieldByField) {
  ASSERT_TRUE(control);
  control->put_BorderStyle(bs3D);
  EXPECT_EQ(Read(&value), S_OK);
  EXPECT_EQ(Text(), u"");
  // The first Tab enters the control; those in the loop go from field to field, and the third of
  // them leaves it.
  form.Key(ui::VK_TAB);
  for (const char16_t* field : {u"12", u"30", u"15"}) {
    form.driver.Type(field);
    form.Key(ui::VK_TAB);
  }
  EXPECT_EQ(form.Focused(), ControlForm::kAfter);
  // Six digits give six changes. Going from one field to the next logs nothing, as the focus stays
  // within the control.
  EXPECT_EQ(form.TakeLog(), "2 1 1 1 1 1 1 3 ") << "in, a key each, out";
  EXPECT_EQ(Read(&value), S_OK);
  // 12 + 30/60 + 15/3600.
  EXPECT_NEAR(value, 12.5041667, 1e-7);
  form.Save("angle");

  // Backwards, by arrows and over the borders of fields.
  form.Key(ui::VK_TAB, {ui::VK_SHIFT});
  EXPECT_EQ(form.TakeLog(), "2 ");
  form.Key(ui::VK_HOME);
  form.Key(ui::VK_BACK);
  EXPECT_EQ(Text(), u"12\u00B030'15''") << "nothing before the first digit";
  form.Key(ui::VK_END);
  // At the end of the degrees this steps in front of the 30, where a 4 makes 430 minutes.
  form.Key(ui::VK_RIGHT);
  form.driver.Type(u"4");
  EXPECT_EQ(Text(), u"12\u00B0430'15''");
  form.Key(ui::VK_BACK);
  form.Key(ui::VK_BACK);
  EXPECT_EQ(Text(), u"12\u00B030'15''") << "into the degrees, whose end is reached without deleting";
  // The caret stands behind the 12, so this makes 12.25 degrees and empties the fields behind.
  form.driver.Type(u".25");
  EXPECT_EQ(Read(&value), S_OK);
  EXPECT_EQ(value, 12.25) << "a fraction replaces minutes and seconds";
  form.Key(ui::VK_TAB);
  EXPECT_EQ(form.Focused(), ControlForm::kAfter) << "nothing is added to it";
}

// As when edits are saved while someone types: the next number had been put in front of the stored one.
TEST_F(Units, ANumberTypedAfterTheFieldWasFilledReplacesIt) {
  control->putref_Format(Format(voskSurveySRLengthMeter, {{u" m", 1}}, 3));
  form.Key(ui::VK_TAB);
  form.driver.Type(u"214");
  // Stores the number while the caret is still in the field. PutTexts selects the new text;
  // without that, 215 would be inserted into "214.000" instead of replacing it.
  control->put_Value(Variant(214.0));
  form.driver.Type(u"215");
  EXPECT_EQ(Read(&value), S_OK);
  EXPECT_EQ(value, 215);
}

// The window that had the focus gives it back to the box itself.
TEST_F(Units, ANumberTypedAfterOtherUnitsWereChosenReplacesTheConvertedOne) {
  control->putref_Format(Format(voskSurveySRLengthMeter, {{u" m", 1}}, 3));
  form.Key(ui::VK_TAB);
  form.driver.Type(u"1.5");
  // Changing the format keeps existing boxes, so this window is still there when it gets the focus
  // back.
  const ui::HWND box = ui::GetFocus();
  form.Key(ui::VK_TAB);
  control->putref_Format(Format(voskSurveySRLengthFoot, {{u" ft", 1}}, 3));
  EXPECT_EQ(Text(), u"4.921 ft");
  // Goes past FocusBox, which would select the text itself: here the selection has to come from
  // PutTexts.
  ui::SetFocus(box);
  form.driver.Type(u"2");
  EXPECT_EQ(Text(), u"2 ft");
}

// Else the field that was used before takes what is typed.
TEST_F(Units, AClickOnAUnitIsOneIntoItsField) {
  control->put_Value(Variant(12.5));
  // Just right of the first box, on the degree sign, while the next line aims at the sign of the
  // seconds at the far end.
  const int degrees = ui::GetClientRect(ui::GetFirstChild(form.window())).right + 1;
  const int seconds = ui::GetClientRect(form.window()).right - 2;
  // The value isn't set again between the two clicks, so the second text still has the 121 from
  // the first.
  for (const auto& [x, text] :
       {std::pair(degrees, u"121\u00B030'00.0000''"), {seconds, u"121\u00B030'00.00001''"}}) {
    form.driver.Click(ControlForm::kAfter);
    form.driver.Click(form.window(), {x, 5});
    form.driver.Type(u"1");
    EXPECT_EQ(Text(), text);
  }
}

// 45 degrees would become 45 minutes.
TEST_F(Units, AClickIntoAnEmptyAngleBeginsWithTheDegrees) {
  const int width = ui::GetClientRect(form.window()).right;
  // Empties the control and takes the focus away, so each click starts from outside. The kind of
  // click is a parameter because single, double and right clicks take different ways through the
  // code.
  const auto typed = [&](auto click, int x) {
    control->put_Value(Variant());
    form.driver.Click(ControlForm::kAfter);
    (form.driver.*click)(form.window(), {x, 5});
    form.driver.Type(u"45");
    EXPECT_EQ(Read(&value), S_OK);
    return value;
  };
  for (const int x : {width / 3, width / 2, width - 20, width - 2}) {
    // The cast picks the overload that takes a window and a point.
    EXPECT_EQ(typed(static_cast<void (ui::Driver::*)(ui::HWND, ui::Point)>(&ui::Driver::Click), x), 45) << x;
    EXPECT_EQ(typed(&ui::Driver::DoubleClick, x), 45) << x;
  }
  // Has to be set up before the right click, because the menu runs until it is closed.
  form.driver.Next([&] { form.driver.Key(ui::VK_ESCAPE); });  // the menu with "Paste"
  EXPECT_EQ(typed(&ui::Driver::RightClick, width / 2), 45);
}

// In a cell or a small field the first digits had been out of sight.
TEST_F(Units, WhatIsTypedInPlaceOfMinutesCanBeReadWhole) {
  const ui::HWND degrees = ui::GetFirstChild(form.window());
  // The width with all fields in use, which has to come back once the minutes are filled again.
  const int usual = ui::GetClientRect(degrees).Width();
  form.Key(ui::VK_TAB);
  for (const char16_t* text : {u"120.12345", u"258\u00B024'36''"}) {
    control->put_Value(Variant());
    form.driver.Type(text);
    // A negative position would mean that the first digit is scrolled out to the left.
    EXPECT_GE(ui::FindHandler<ui::RichLine>(degrees)->PointOf(0).x, 0) << os::ToUtf8(text);
  }
  form.Save("fraction");
  control->put_Value(Variant(120.5));
  EXPECT_EQ(ui::GetClientRect(degrees).Width(), usual);
}

TEST_F(Units, WhatIsNoValueIsRedOnceTheFieldIsLeft) {
  form.Key(ui::VK_TAB);
  // Above the limit of 360, though it can be read as a number.
  form.driver.Type(u"400");
  EXPECT_EQ(Read(&value), E_UOMCTRL_OUTOFLIMITS);
  EXPECT_NE(Colors().text, ui::Rgb(255, 0, 0)) << "not while it is typed";
  form.driver.Click(ControlForm::kAfter);
  EXPECT_EQ(Colors().text, ui::Rgb(255, 0, 0));
  form.Save("refused");
  form.driver.Click(ControlForm::kBefore);
  form.Key(ui::VK_TAB);
  form.driver.Type(u"4x");
  EXPECT_EQ(Read(&value), E_UOMCTRL_SYNTAXERROR);
  // Leaves the 4, which is fine again; the red goes when the field is left.
  form.Key(ui::VK_BACK);
  form.driver.Click(ControlForm::kAfter);
  EXPECT_EQ(Read(&value), S_OK);
  EXPECT_EQ(value, 4);
  EXPECT_NE(Colors().text, ui::Rgb(255, 0, 0));

  EXPECT_EQ(control->put_Value(Variant(400.)), S_OK) << "programs aren't limited";
  EXPECT_EQ(Read(&value), S_OK);
  EXPECT_EQ(value, 400);
  for (const Variant& none : {Variant(u"abc"), Variant(kNone)}) {
    EXPECT_EQ(control->put_Value(Variant(5.)), S_OK);
    EXPECT_NE(control->put_Value(none), S_OK);
    // The 5 set before must not survive a refused value: reading succeeds and finds the control
    // empty.
    EXPECT_EQ(Read(&value), S_OK);
    EXPECT_EQ(value, -1) << "nothing stands there";
  }
}

// A direction without its degrees led somewhere else.
TEST_F(Units, AnAngleWhoseDegreesWereDeletedIsNotItsMinutes) {
  control->put_Value(Variant(45.5));
  form.Key(ui::VK_TAB);
  // The Tab selected the 45, so this empties the degrees while 30 minutes are still there.
  form.Key(ui::VK_DELETE);
  EXPECT_EQ(Read(&value), E_UOMCTRL_SYNTAXERROR);
  form.driver.Type(u"46");
  EXPECT_EQ(Read(&value), S_OK);
  EXPECT_EQ(value, 46.5);
  control->put_Value(Variant());
  // Goes on from the empty degrees to the minutes. Without a value from before, 30 minutes alone
  // are a proper angle, 0.5 degrees.
  form.Key(ui::VK_TAB);
  form.driver.Type(u"30");
  EXPECT_EQ(Read(&value), S_OK);
  EXPECT_EQ(value, 0.5);
}

TEST_F(Units, ValuesArePastedWithTheirUnits) {
  form.Key(ui::VK_TAB);
  form.driver.Type(u"12\u00B0 30' 15''");
  EXPECT_EQ(Read(&value), S_OK);
  EXPECT_NEAR(value, 12.5041667, 1e-7);
  form.Key(ui::VK_TAB);
  EXPECT_EQ(form.Focused(), ControlForm::kAfter) << "the next value doesn't become its minutes";
  form.Key(ui::VK_TAB, {ui::VK_SHIFT});
  EXPECT_EQ(control->putref_Format(Format(voskSurveySRLengthMeter, {{u" m", 1}}, 3)), S_OK);
  for (const char16_t* text : {u" 10.5 m", u"10.5m ", u"10.5"}) {
    EXPECT_EQ(control->put_Value(Variant()), S_OK);
    form.driver.Type(text);
    EXPECT_EQ(Read(&value), S_OK);
    EXPECT_EQ(value, 10.5);
  }
  // Added to "10.5", this makes "10.5 mm", which contains the sign "m" but has more behind it.
  form.driver.Type(u" mm");
  EXPECT_EQ(Read(&value), E_UOMCTRL_SYNTAXERROR);
}

// What was there before is no part of it.
TEST_F(Units, AValuePastedOverAnotherReplacesItsMinutesToo) {
  const struct {
    int box;
    const char16_t* text;
    double value;
  } cases[] = {
      {0, u"12\u00B030'", 12.5},
      {0, u"12\u00B03", 12.05},
      {0, u"12\u00B0", 12 + 45 / 60.0 + 9 / 3600.0},
      {1, u"30'36''", 1.51},
      {1, u"30'", 1.5 + 9 / 3600.0},
      {0, u"12\u00B030'36\"", 12.51},
      {0, u"12\u00B0 30\u2032 36\u2033", 12.51},
      {0, u"12\u00B030\u201936\u201D", 12.51},
      {0, u"12\u00B030\u201836\u201C", 12.51},
      {1, u"30'36\"", 1.51},
      {2, u"36\"", 1.76},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(os::ToUtf8(c.text));
    EXPECT_EQ(control->put_Value(Variant(1 + 45 / 60.0 + 9 / 3600.0)), S_OK);
    form.driver.Click(ControlForm::kBefore);
    // One Tab enters the degrees, so field n needs n + 1 of them.
    for (int i = 0; i <= c.box; ++i) form.Key(ui::VK_TAB);
    form.driver.Type(c.text);
    EXPECT_EQ(Read(&value), S_OK);
    EXPECT_NEAR(value, c.value, 1e-7);
  }
}

TEST_F(Units, AnotherFormatKeepsTheExactValue) {
  const auto metres = Format(voskSurveySRLengthMeter, {{u" m", 1}}, 3);
  const auto feet = Format(voskSurveySRLengthFoot, {{u" ft", 1}}, 3);
  EXPECT_EQ(control->putref_Format(metres), S_OK);
  Variant minimum, maximum;
  EXPECT_EQ(control->GetLimits(minimum.Out(), maximum.Out()), S_OK);
  EXPECT_TRUE(minimum.IsEmpty() && maximum.IsEmpty()) << "of angles";
  // Shown as 12.346 m. Conversion starts from the stored number, so 12.3456 and not the rounded
  // text comes back at the end.
  EXPECT_EQ(control->put_Value(Variant(12.3456)), S_OK);
  EXPECT_EQ(control->SetLimits(Variant(0.), Variant(100.)), S_OK);
  EXPECT_EQ(control->putref_Format(feet), S_OK);
  EXPECT_EQ(Text(), u"40.504 ft");
  EXPECT_EQ(control->GetLimits(minimum.Out(), maximum.Out()), S_OK);
  EXPECT_NEAR(maximum.dblVal, 328.084, 0.001);
  EXPECT_EQ(control->putref_Format(metres), S_OK);
  EXPECT_EQ(Read(&value), S_OK);
  EXPECT_DOUBLE_EQ(value, 12.3456);
  form.Save("length");

  const auto gon = Format(voskSurveySRSurveyAngleGon, {{u" gon", 1}}, 4);
  EXPECT_EQ(control->putref_Format(Format(voskSurveySRSurveyAngleDegree, {{u"\u00B0", 1}}, 4)), S_OK);
  EXPECT_EQ(Text(), u"") << "a length is no angle";
  EXPECT_EQ(control->SetLimits(Variant(-360.), Variant(360.)), S_OK);
  // No plain number, so this counts as typed: the next format has to read the text with the old
  // one before it converts 45 degrees to 50 gon.
  EXPECT_EQ(control->put_Text(String(u"45\u00B0").get()), S_OK);
  EXPECT_EQ(control->putref_Format(gon), S_OK);
  EXPECT_EQ(Text(), u"50.0000 gon");
  EXPECT_EQ(control->GetLimits(minimum.Out(), maximum.Out()), S_OK);
  EXPECT_DOUBLE_EQ(maximum.dblVal, 400);
}

TEST_F(Units, ItsLookIsStored) {
  control->put_BorderStyle(bsFlat);
  control->put_ReadOnly(VARIANT_TRUE);
  const Ref<IStream> stream = com::NewMemoryStream();
  EXPECT_EQ(com::SaveObject(stream, control), S_OK);
  // Loading reads from the current position, which saving has left at the end.
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  Ref<IUOMControl> copy;
  ASSERT_EQ(com::CreateObject(CLSID_UOMControl, &copy), S_OK);
  EXPECT_EQ(com::LoadObject(stream, copy), S_OK);
  BorderStyleSettings border = bsNone;
  VARIANT_BOOL readOnly = VARIANT_FALSE;
  EXPECT_EQ(copy->get_BorderStyle(&border), S_OK);
  EXPECT_EQ(copy->get_ReadOnly(&readOnly), S_OK);
  EXPECT_EQ(border, bsFlat);
  EXPECT_TRUE(readOnly);
  EXPECT_EQ(copy->put_Value(Variant(1.)), S_OK) << "no window is needed";
}

}  // namespace
}  // namespace inputkit::testing
