// Short ways for what dialogs do with their controls all the time. The control's own messages do the same.
//
//   ui::Choices units(Item(IDC_UNIT));
//   for (const Unit& unit : all) units.Add(unit.name, unit.code);
//   units.SelectData(current);
#pragma once

#include <string>
#include <string_view>

#include "ui/windows/window.h"

namespace ui {

inline bool IsChecked(HWND button) { return SendMessage(button, BM_GETCHECK) == BST_CHECKED; }
inline void Check(HWND button, bool checked = true) { SendMessage(button, BM_SETCHECK, checked); }

inline void SelectAllText(HWND edit) { SendMessage(edit, EM_SETSEL, 0, -1); }
inline void LimitText(HWND edit, int length) { SendMessage(edit, EM_LIMITTEXT, static_cast<WPARAM>(length)); }

// The rows of a combo box or list box. Changes made here are not reported to the parent.
class UI_EXPORT Choices {
 public:
  explicit Choices(HWND control);

  int Add(std::u16string_view text, LPARAM data = 0);
  void Clear();
  int Count() const;
  std::u16string Text(int row) const;
  LPARAM Data(int row) const;
  // The row with this text, else the first one that differs in case alone; -1: there is none.
  int Find(std::u16string_view text) const;
  int FindData(LPARAM data) const;

  int Selected() const;  // -1: none
  void Select(int row);
  bool SelectData(LPARAM data);  // false: there is no such row, the selection stays
  LPARAM SelectedData(LPARAM none = 0) const;

 private:
  LRESULT Ask(UINT combo, UINT list, WPARAM wParam = 0, LPARAM lParam = 0) const;
  HWND control_;
  bool combo_;
};

}  // namespace ui
