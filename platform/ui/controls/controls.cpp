#include "ui/controls/controls.h"

#include "ui/controls/combo_box.h"

namespace ui {

namespace {

constexpr WPARAM kFromStart = static_cast<WPARAM>(-1);

LPARAM Address(const std::u16string& text) { return reinterpret_cast<LPARAM>(text.c_str()); }

}  // namespace

Choices::Choices(HWND control) : control_(control), combo_(GetComboList(control) != 0) {}

LRESULT Choices::Ask(UINT combo, UINT list, WPARAM wParam, LPARAM lParam) const {
  return SendMessage(control_, combo_ ? combo : list, wParam, lParam);
}

int Choices::Add(std::u16string_view text, LPARAM data) {
  const std::u16string ended(text);
  const LRESULT row = Ask(CB_ADDSTRING, LB_ADDSTRING, 0, Address(ended));
  if (row >= 0) Ask(CB_SETITEMDATA, LB_SETITEMDATA, static_cast<WPARAM>(row), data);
  return static_cast<int>(row);
}

void Choices::Clear() { Ask(CB_RESETCONTENT, LB_RESETCONTENT); }
int Choices::Count() const { return static_cast<int>(Ask(CB_GETCOUNT, LB_GETCOUNT)); }

std::u16string Choices::Text(int row) const {
  const LRESULT length = Ask(CB_GETLBTEXTLEN, LB_GETTEXTLEN, static_cast<WPARAM>(row));
  if (length <= 0) return {};
  std::u16string text(static_cast<std::size_t>(length), u'\0');
  Ask(CB_GETLBTEXT, LB_GETTEXT, static_cast<WPARAM>(row), reinterpret_cast<LPARAM>(text.data()));
  return text;
}

LPARAM Choices::Data(int row) const {
  return row >= 0 && row < Count() ? Ask(CB_GETITEMDATA, LB_GETITEMDATA, static_cast<WPARAM>(row)) : 0;
}

int Choices::Find(std::u16string_view text) const {
  const std::u16string ended(text);
  const auto next = [&](WPARAM after) {
    return static_cast<int>(Ask(CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT, after, Address(ended)));
  };
  const int first = next(kFromStart);
  int row = first;
  while (row >= 0 && Text(row) != text) {
    row = next(static_cast<WPARAM>(row));
    if (row == first) break;  // it goes on from the start
  }
  return row;
}

int Choices::FindData(LPARAM data) const {
  for (int row = 0; row < Count(); ++row) {
    if (Data(row) == data) return row;
  }
  return -1;
}

int Choices::Selected() const { return static_cast<int>(Ask(CB_GETCURSEL, LB_GETCURSEL)); }
void Choices::Select(int row) { Ask(CB_SETCURSEL, LB_SETCURSEL, static_cast<WPARAM>(row)); }

bool Choices::SelectData(LPARAM data) {
  const int row = FindData(data);
  if (row >= 0) Select(row);
  return row >= 0;
}

LPARAM Choices::SelectedData(LPARAM none) const {
  const int row = Selected();
  return row >= 0 ? Data(row) : none;
}

}  // namespace ui
