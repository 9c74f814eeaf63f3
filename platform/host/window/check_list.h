// A dialog with a list of things to switch on and off, and where it is asked for, a number below.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "ui/types.h"

namespace host {

struct CheckList {
  struct Row {
    std::u16string text;
    bool checked;
  };
  std::u16string title;
  std::vector<Row> rows;
  std::u16string numberLabel = {};
  std::optional<double> number = {};
};

bool EditCheckList(ui::HWND owner, CheckList* list);  // false: cancelled, nothing has changed

}  // namespace host
