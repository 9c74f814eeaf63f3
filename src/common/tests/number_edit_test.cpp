#include "common/number_edit.h"

#include <gtest/gtest.h>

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
  driver.Key(ui::VK_END);
  driver.Type(u"7");
  EXPECT_TRUE(field.Read(&value));
  EXPECT_EQ(value, 12.357);
  driver.Type(u"x");
  EXPECT_FALSE(field.Read(&value));
  EXPECT_EQ(value, 12.357);
}

}  // namespace
}  // namespace common
