// Named values in a grid: a number, and a choice of two.
#include <gtest/gtest.h>

#include "idl/inputkit.h"
#include "inputkit/tests/control_form.h"

namespace inputkit {
namespace {

// The members, the form first and the control from it, are ready before the constructor's body
// uses them.
struct PropertyEditTest : ::testing::Test {
  PropertyEditTest() {
    com::CreateObject(CLSID_SimpleValueDomain, &number);
    com::CreateObject(CLSID_SimpleListValueDomain, &choice);
    number->put_VarType(VT_I4);
    choice->put_VarType(VT_I4);
    choice->put_DomainFixed(VARIANT_TRUE);
    choice->Add(com::Variant(1), com::String(u"One").get());
    choice->Add(com::Variant(2), com::String(u"Two").get());
    properties->put_LeftColumnWidth(80);
    properties->put_EatEscRet(VARIANT_TRUE);
  }
  HRESULT Add(const char16_t* name, IValueDomain* domain, com::Variant value) {
    int32_t index = -1;
    return properties->AddProperty(com::String(name).get(), domain, value, VARIANT_TRUE, &index);
  }
  // Returns -1 for whatever is no integer, a missing property included, so the tests use positive
  // values.
  int32_t Value(const com::Variant& index) {
    com::Variant value;
    properties->get_Value(index, value.Out());
    return value.vt == VT_I4 ? value.lVal : -1;
  }
  // Rows are 17 pixels apart: row 0 is clicked at 26 and row 1 at 43. The 100 lies to the right of
  // the name column, which is 80 wide.
  void Edit(int row, std::u16string_view text) {
    form.driver.Click(form.window(), {100, 26 + 17 * row});
    form.driver.Type(text);
    form.Key(ui::VK_RETURN);
  }

  testing::ControlForm form{u"voskQuarto.Kelvar.PropertyEdit", {5, 20, 135, 101}, DIID_IPropertyEditEvents};
  com::Ref<IPropertyEdit> properties = form.As<IPropertyEdit>();
  com::Ref<ISimpleValueDomain> number;
  com::Ref<ISimpleListValueDomain> choice;
};

TEST_F(PropertyEditTest, DomainsDecideWhatIsTaken) {
  // A value must have the domain's type already; the string "5" isn't converted here, unlike text
  // typed into the grid.
  EXPECT_EQ(Add(u"Count", number, com::Variant(u"5")), E_INVALIDARG);
  EXPECT_EQ(Add(u"Count", number, com::Variant(5)), S_OK);
  EXPECT_EQ(Add(u"Kind", choice, com::Variant(1)), S_OK);
  EXPECT_EQ(Add(u"Other", choice, com::Variant(3)), E_INVALIDARG);
  com::String text;
  EXPECT_EQ(properties->get_Text(com::Variant(1), text.Out()), S_OK);
  EXPECT_EQ(text, u"One");
  // The refused property left no row behind, so index 2 doesn't exist.
  EXPECT_EQ(properties->get_Text(com::Variant(2), text.Out()), E_INVALIDARG);
  form.TakeLog();
  Edit(0, u"42");
  EXPECT_EQ(Value(com::Variant(u"Count")), 42);
  EXPECT_EQ(form.TakeLog(), "2(0) 1(0) ");
  // Text that is no number leaves 42 in place; Escape then gives up the edit before the next row
  // is clicked.
  Edit(0, u"abc");
  form.Save("property_edit");
  EXPECT_EQ(Value(com::Variant(0)), 42);
  form.Key(ui::VK_ESCAPE);
  form.driver.Click(form.window(), {100, 43});
  // F2 opens the edit, and Down goes from One to Two.
  form.Key(ui::VK_F2);
  form.Key(ui::VK_DOWN);
  form.Key(ui::VK_RETURN);
  EXPECT_EQ(Value(com::Variant(u"Kind")), 2);
  EXPECT_EQ(properties->Clear(), S_OK);
  EXPECT_EQ(Value(com::Variant(0)), -1);
}

// "2.5" had become 2, and "2026" a day in 1905.
TEST_F(PropertyEditTest, AnOpenListTakesOtherValuesAsTheyAreTyped) {
  choice->put_DomainFixed(VARIANT_FALSE);
  EXPECT_EQ(Add(u"Kind", choice, com::Variant(1)), S_OK);
  // 7 isn't listed but is an integer, so the open list takes it. 2.5 is none and must be refused
  // whole, not cut to 2, so the 7 stays.
  Edit(0, u"7");
  EXPECT_EQ(Value(com::Variant(0)), 7);
  Edit(0, u"2.5");
  EXPECT_EQ(Value(com::Variant(0)), 7);
}

}  // namespace
}  // namespace inputkit
