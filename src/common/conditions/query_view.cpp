/*
 * Shows a condition and opens the dialog that changes it. The classes come from the dataset
 * through the table's finders and decide whether the button can be used. The condition is kept in
 * `clause_` and goes into the window's text when the window opens and after each accepted change.
 * The dataset may be set before or after the window opens.
 */
#include "common/conditions/query_view.h"

#include <algorithm>

#include "common/conditions/condition_dialog.h"
#include "ui/dialogs/property_page.h"
#include "ui/drawing/gdi.h"
#include "ui/drawing/resource_picture.h"

namespace common {

SurveyClasses QueryViewSpec::FindClasses(IUnknown* dataset) const {
  SurveyClasses found = {findClass(dataset)};
  if (findSecondClass) found.push_back(findSecondClass(dataset));
  // All or nothing: if one of two finders gives null, the result is empty, so the form never works
  // on half the classes.
  return std::count(found.begin(), found.end(), nullptr) ? SurveyClasses() : found;
}

QueryForm::~QueryForm() {
  // The window goes first, while this class's members and overrides still exist for messages sent
  // on its way out.
  Destroy();
  if (bitmap_) ui::DeleteObject(bitmap_);
}

ui::HBITMAP QueryForm::Bitmap() {
  if (!bitmap_ && spec_.bitmap) bitmap_ = ui::LoadBitmap(spec_.bitmap, resources_);
  return bitmap_;
}

void QueryForm::SetDataset(ISurveyDataset* dataset) {
  classes_ = spec_.FindClasses(dataset);
  if (hwnd()) ui::EnableWindow(Item(spec_.button), !classes_.empty());
}

bool QueryForm::OnInitDialog() {
  ui::SetWindowText(Item(spec_.text), clause_);
  // Makes up for a SetDataset that came before there was a button to enable.
  ui::EnableWindow(Item(spec_.button), !classes_.empty());
  return true;
}

void QueryForm::OnCommand(int id, int code) {
  if (id != spec_.button || code != ui::BN_CLICKED) return;
  const std::u16string name(resources_.String(spec_.name));
  const std::u16string title = name + u" " + std::u16string(resources_.String(spec_.title));
  // Gets the present clause and changes it only on true, so after a cancel the text and the clause
  // still agree.
  if (AskForCondition(ui::GetParent(hwnd()), title, name, classes_, &clause_))
    ui::SetWindowText(Item(spec_.text), clause_);
}

ui::LRESULT QueryForm::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_SIZE) LayOut();
  if (message == ui::WM_HELP)
    return ui::ShowControlHelp(hwnd(), lParam, std::u16string(resources_.String(spec_.helpFile)));
  return Dialog::OnMessage(message, wParam, lParam);
}

void QueryForm::LayOut() {
  constexpr int kGap = 5;
  const ui::Rect client = ui::GetClientRect(hwnd());
  const ui::Rect button = ui::GetWindowRect(Item(spec_.button));
  // In a client area 200 high with a button of 25, the text gets 200 - 25 - 10 = 165 and the
  // button stands from 170 to 195. In a very low one the text shrinks to 0 instead of going
  // negative.
  const int height = std::max(client.bottom - button.Height() - 2 * kGap, 0);
  ui::MoveWindow(Item(spec_.text), {0, 0, client.right, height});
  ui::MoveWindow(Item(spec_.button), {0, height + kGap, button.Width(), height + kGap + button.Height()});
}

}  // namespace common
