/*
 * Checks how a number field turns the text of an edit window into a double. Show writes a rounded
 * text but keeps the value, which Read returns until the text is changed. Follow is called after
 * each change and takes out signs that can't be part of a number, and the user's locale decides
 * what point and comma mean.
 */
#include "common/controls/number_edit.h"

#include <gtest/gtest.h>

#include "os/locale.h"
#include "ui/windows/driver.h"

namespace common {
namespace {

// The field shows fewer digits than the value has.
TEST(NumberEditTest, WhatNobodyTouchedKeepsItsDigits) {
  ui::Driver driver;
  ui::Window form;
  form.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 100, 30}});
  const ui::HWND edit = ui::CreateWindow({.base = u"EDIT",
                                          .style = ui::WS_CHILD | ui::WS_VISIBLE,
                                          .rect = {0, 0, 80, 20},
                                          .parent = form.hwnd()});
  NumberEdit field(edit);
  field.Show(12.3456, 2);
  EXPECT_EQ(ui::GetWindowText(edit), u"12.35");
  double value = 0;
  EXPECT_TRUE(field.Read(&value));
  EXPECT_EQ(value, 12.3456);
  ui::SetFocus(edit);
  // The 7 has to land behind 12.35. From then on the text counts, not the 12.3456 kept from Show.
  driver.Key(ui::VK_END);
  driver.Type(u"7");
  EXPECT_TRUE(field.Read(&value));
  EXPECT_EQ(value, 12.357);
  driver.Type(u"x");
  // Reading 12.357x fails and leaves value alone.
  EXPECT_FALSE(field.Read(&value));
  EXPECT_EQ(value, 12.357);
}

// Dropped while it is typed, a point that means nothing here would turn 0.005 into 5.
TEST(NumberEditTest, ForeignDecimalSignsAreRefusedNotDropped) {
  const os::Locale before = os::UserLocale();
  // Outlives the test unless it is put back at the end. The checks are EXPECT and not ASSERT, so a
  // failed one doesn't skip that.
  os::SetUserLocale(os::Locale::Of("de-DE"));
  ui::Driver driver;
  ui::Window form;
  form.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 100, 30}});
  const ui::HWND edit = ui::CreateWindow({.base = u"EDIT",
                                          .style = ui::WS_CHILD | ui::WS_VISIBLE,
                                          .rect = {0, 0, 80, 20},
                                          .parent = form.hwnd()});
  NumberEdit field(edit);
  const auto type = [&](std::u16string_view text) {
    ui::SetWindowText(edit, u"");
    field.Follow();
    ui::SetFocus(edit);
    for (const char16_t sign : text) {
      driver.Type(std::u16string(1, sign));
      field.Follow();
    }
  };
  double value = 0;
  type(u"0.005x");
  EXPECT_EQ(ui::GetWindowText(edit), u"0.005");
  EXPECT_FALSE(field.Read(&value));
  // Here the point groups and the comma is the decimal sign, which gives 1234.5.
  type(u"1.234,5x");
  EXPECT_TRUE(field.Read(&value));
  EXPECT_EQ(value, 1234.5);
  // The scale of a project, typed as elsewhere, would make everything a thousand times larger.
  type(u"1.004");
  EXPECT_FALSE(field.Read(&value));
  // Takes over the same window with 1.004 still in it; with true, the point passes as grouping.
  NumberEdit scale(edit, true);
  EXPECT_TRUE(scale.Read(&value));
  EXPECT_EQ(value, 1004);
  os::SetUserLocale(before);
}

}  // namespace
}  // namespace common
