/*
 * Runs the fields of one page: which of them was used last, the access keys in their labels, and
 * what an undo means while something typed isn't stored. SetContext remembers the field and makes
 * its label bold; FocusContext goes back to it. For undo, typing_ covers the field being typed in,
 * and WaitingControl finds controls that still hold something when nobody is typing.
 */
#include "common/tool_forms/tool_form.h"

#include "common/controls/mnemonic.h"
#include "common/controls/shown_texts.h"
#include "ui/dialogs/property_page.h"
#include "ui/drawing/gdi.h"
#include "ui/drawing/text.h"

namespace common {

ToolForm::~ToolForm() {
  // The labels use the bold font, so their windows go before it does.
  Destroy();
  if (bold_) ui::DeleteObject(bold_);
}

bool ToolForm::OnInitDialog() {
  ui::FontSpec spec = ui::DescribeFont(font());
  spec.weight = 700;
  if (!bold_) bold_ = ui::CreateFont(spec);  // it may open again
  // context_ outlives the window: a form that opens again marks the same field.
  SetContext(context_);
  return true;
}

void ToolForm::SetContext(int field) {
  context_ = field;
  // All labels are set, so the one that was bold before becomes plain. An index outside the
  // fields, such as -1, leaves none bold.
  for (int i = 0; i < std::ssize(fields_); ++i) {
    const ui::HFONT font = i == field ? bold_ : Dialog::font();
    ui::SendMessage(Item(fields_[i].label), ui::WM_SETFONT, font, 1);
  }
}

bool ToolForm::FocusContext() {
  if (!hwnd() || context_ < 0 || context_ >= std::ssize(fields_)) return false;
  ui::FocusControl(Item(fields_[context_].control));
  return true;
}

bool ToolForm::PressAccessKey(char16_t key) {
  for (const Field& field : fields_) {
    if (GetLabelMnemonic(ui::GetWindowText(Item(field.label))) != key) continue;
    // The first label with the letter decides; a later field with the same one isn't tried.
    if (!ui::IsWindowVisible(Item(field.control))) return false;
    const ui::HWND control = Item(field.control);
    ui::FocusControl(control);
    // The key of a frame around several only leads there.
    if (field.label == field.control && (ui::SendMessage(control, ui::WM_GETDLGCODE) & ui::DLGC_RADIOBUTTON))
      ui::SendMessage(control, ui::BM_CLICK);
    return true;
  }
  return false;
}

std::u16string ToolForm::AccessKeys() const {
  std::u16string keys;
  // One character for each field, even without a window, so that positions match the fields: three
  // fields of a closed form give three zeros.
  for (const Field& field : fields_)
    keys += hwnd() ? GetLabelMnemonic(ui::GetWindowText(Item(field.label))) : u'\0';
  return keys;
}

static void ForgetSteps(ui::HWND window) {
  const bool isField = ui::SendMessage(window, ui::WM_GETDLGCODE) & ui::DLGC_HASSETSEL;
  if (isField) ui::SendMessage(window, ui::EM_EMPTYUNDOBUFFER);
  // Edit fields may lie inside other controls, so the children are searched at every depth.
  for (const ui::HWND child : ui::ChildWindows(window)) ForgetSteps(child);
}

// A number that can't be read is red, but can't take itself back as lists do.
ui::HWND ToolForm::WaitingControl() const {
  for (const ui::HWND control : ui::ChildWindows(hwnd())) {
    // The control's own style is looked at, not IsWindowVisible: that would be false for all
    // controls of a page behind another tab, and what waits there would be missed.
    const ui::HWND waiting = ui::GetStyle(control) & ui::WS_VISIBLE ? ui::FindTyped(control) : 0;
    if (waiting) return waiting;
  }
  return 0;
}

void ToolForm::SetTyping(bool typing) {
  // Only the change from typing to not typing clears the steps; further calls with false do
  // nothing.
  if (std::exchange(typing_, typing) && !typing) ForgetSteps(hwnd());
}

ui::LRESULT ToolForm::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_HELP) return ui::ShowControlHelp(hwnd(), lParam, helpFile_);
  if (message == ui::EM_CANUNDO) return typing_;
  if (message == ui::EM_KEEPSTYPED) return KeepsTyped();
  if (message == ui::EM_UNDO && !typing_ && ui::SendMessage(WaitingControl(), ui::EM_UNDO)) return 1;
  if (message == ui::EM_UNDO && (typing_ || KeepsTyped())) {
    // Taken before the cancel, which may fill the fields anew; the comparison below tells whether
    // it took anything back.
    const std::u16string typed = TextsIn(hwnd());
    SetTyping(false);
    // By way of the parent: a TabbedTool passes it to the page in front and then gives the focus
    // back to the field used last.
    ui::SendMessage(ui::GetParent(hwnd()), ui::WM_COMMAND, ui::IDCANCEL);
    return TextsIn(hwnd()) != typed;  // else the user has taken it back himself, and means the step before
  }
  return Dialog::OnMessage(message, wParam, lParam);
}

}  // namespace common
