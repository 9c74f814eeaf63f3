/*
 * Steps a dialog through the list of conflicts, one at a time. Show makes the window on first use;
 * OnInitDialog opens the view in it, and Restart goes to the first conflict. Step and Solve pick
 * an index, and GoTo shows it with buttons, map and view. count_ must be up to date before GoTo,
 * because ShowButtons reads it; changed_ tells Step to ask whether conflicts remain.
 */
#include "common/conflicts/conflict_window.h"

#include <algorithm>
#include <string>

#include "common/commands/command_bars.h"
#include "common/map/map_document.h"
#include "os/numbers.h"
#include "ui/dialogs/property_page.h"
#include "ui/drawing/resource_picture.h"

namespace common {

using com::Ref;

ConflictWindow::ConflictWindow(const ConflictWindowTexts& texts, ConflictList* list)
    : Dialog(texts.dialog),
      texts_(texts),
      list_(*list),
      view_(texts.menu, list),
      pictures_{ui::LoadBitmap(texts.firstPicture), ui::LoadBitmap(texts.previousPicture),
                ui::LoadBitmap(texts.nextPicture), ui::LoadBitmap(texts.lastPicture)} {}

ConflictWindow::~ConflictWindow() {
  // The window goes first: its buttons still use the pictures, which BM_SETIMAGE doesn't hand over
  // to them, and WM_DESTROY must still reach this class's OnMessage.
  Destroy();
  for (const ui::HBITMAP picture : pictures_) ui::DeleteObject(picture);
}

HRESULT ConflictWindow::Show(IHostApplication* application, int how) {
  if (!hwnd()) {
    const auto map = com::Query<IHostMapApplication>(application);
    Ref<IHostScreenDisplay> display;
    int32_t owner = 0;
    if (!map || FAILED(map->get_Display(display.Out())) || !display || FAILED(display->get_hWnd(&owner)))
      return E_FAIL;
    // Set before Open, since OnInitDialog passes it to the view.
    application_ = application;
    const auto mapWindow = static_cast<ui::HWND>(owner);
    if (!Open(mapWindow)) return E_FAIL;
    application->get_CurrentTool(toolBefore_.Out());
    // In a corner: the map is centred on what the window shows.
    const ui::Rect around = ui::GetWindowRect(mapWindow), own = ui::GetWindowRect(hwnd());
    ui::SetWindowPos(hwnd(), 0, ui::Rect::At({around.right - own.Width(), around.top}, own.GetSize()),
                     ui::SWP_NOZORDER | ui::SWP_NOACTIVATE);
  }
  ui::ShowWindow(hwnd(), how);
  return S_OK;
}

bool ConflictWindow::OnInitDialog() {
  const int buttons[] = {texts_.first, texts_.previous, texts_.next, texts_.last};
  for (int i = 0; i < 4; ++i)
    ui::SendMessage(Item(buttons[i]), ui::BM_SETIMAGE, 0, static_cast<ui::LPARAM>(pictures_[i]));
  const ui::Rect place = ui::GetRectInParent(Item(texts_.allSolved));
  view_.Open(hwnd(), place, application_);
  // Keys go to the control that has the focus, not to the dialog, so a hook picks them up.
  keys_.Install(ui::HookKind::kGetMessage, [this](ui::Msg& msg) {
    Forward(msg);
    return false;
  });
  Restart();
  return true;
}

void ConflictWindow::Restart() {
  // Without a window nothing is lost: OnInitDialog calls this when one is made.
  if (!hwnd()) return;
  changed_ = false;
  count_ = list_.Count();
  // Set here alone in this mode, so it stays the number found while conflicts are solved.
  if (!texts_.goesRound) ui::SetDlgItemText(hwnd(), texts_.count, os::Digits(count_));
  GoTo(count_ > 0 ? 0 : -1);
}

// After a tool has settled something the others may be gone, too.
HRESULT ConflictWindow::Refresh() {
  changed_ = true;
  return view_.Draw();
}

void ConflictWindow::ShowButtons() {
  const bool any = current_ >= 0, round = texts_.goesRound;
  const auto enable = [&](int id, bool on) { ui::EnableWindow(Item(id), any && on); };
  enable(texts_.first, round || current_ > 0);
  enable(texts_.previous, round || current_ > 0);
  enable(texts_.next, round || current_ + 1 < count_);
  enable(texts_.last, round || current_ + 1 < count_);
  enable(texts_.solved, true);
  ui::ShowWindow(Item(texts_.allSolved), any ? ui::SW_HIDE : ui::SW_SHOW);
  ui::ShowWindow(view_.hwnd(), any ? ui::SW_SHOW : ui::SW_HIDE);
  // Index 2 of 7 reads "3 - 7", and an empty list "0 - 0".
  if (round) ui::SetDlgItemText(hwnd(), texts_.count, os::Digits(current_ + 1) + u" - " + os::Digits(count_));
}

void ConflictWindow::GoTo(int conflict) {
  // Tools let go of what was picked at the last one: the next click would merge or link it over any distance.
  list_.Tell({ConflictWindowEvent::kKeyDown, ui::VK_ESCAPE});
  current_ = conflict;
  ShowButtons();
  const Ref<IHostPoint> place = conflict >= 0 ? list_.Place(conflict) : nullptr;
  if (!place) return;
  CenterMap(place);
  view_.Show(place);
}

void ConflictWindow::CenterMap(IHostPoint* place) {
  Ref<IHostMapView> map;
  Ref<IHostEnvelope> extent;
  const auto document = MapDocumentOf(application_);
  if (!document || FAILED(document->get_ActiveView(map.Out())) || !map ||
      FAILED(map->get_Extent(extent.Out())) || !extent || FAILED(extent->CenterAt(place)))
    return;
  map->put_Extent(extent);
  map->Refresh();
}

void ConflictWindow::Step(int by) {
  int next = current_ + by;
  // Adding count_ keeps the remainder from going negative: of 7, from 0 back is (-1 + 7) % 7 = 6,
  // and from 6 on is 0. The 1 prevents a division by zero.
  if (texts_.goesRound) next = (next + count_) % std::max(count_, 1);
  if (next < 0 || next >= count_) return;
  if (changed_) next = FindRemainingConflict(&list_, next, by < 0);
  changed_ = false;
  // The search may have taken conflicts off the list.
  count_ = list_.Count();
  GoTo(next);
}

void ConflictWindow::Solve() {
  if (current_ < 0 || !list_.Resolve(current_)) return;
  const int count = list_.Count();
  // The conflict after the solved one has moved to current_, so the index stays. If the last of 3
  // is solved, 2 is past the end: it becomes 0 when going round, else 1.
  const int next = texts_.goesRound && current_ >= count ? 0 : std::min(current_, count - 1);
  const int found = FindRemainingConflict(&list_, next, false);
  changed_ = true;
  count_ = list_.Count();
  GoTo(found);
}

void ConflictWindow::OnCommand(int id, int) {
  if (id == texts_.first && count_ > 0) GoTo(0);
  if (id == texts_.last && count_ > 0) GoTo(count_ - 1);
  if (id == texts_.previous) Step(-1);
  if (id == texts_.next) Step(1);
  if (id == texts_.solved) Solve();
  // Enter and Escape don't close it: tools get them.
}

// What is typed in this window is meant for the tool that works in it.
void ConflictWindow::Forward(const ui::Msg& key) {
  // The hook also sees keys for other windows, so only those typed while this one is active pass.
  // F1 is left to the help.
  if ((key.message != ui::WM_KEYDOWN && key.message != ui::WM_KEYUP) || ui::GetActiveWindow() != hwnd() ||
      key.wParam == ui::VK_F1)
    return;
  list_.Tell({key.message == ui::WM_KEYDOWN ? ConflictWindowEvent::kKeyDown : ConflictWindowEvent::kKeyUp,
              static_cast<int32_t>(key.wParam)});
}

ui::LRESULT ConflictWindow::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const auto helpFile = [&] { return os::Text(texts_.helpFile); };
  switch (message) {
    case ui::WM_CLOSE:
      // Before Destroy, because WM_DESTROY lets go of toolBefore_. Close() skips this and leaves
      // the tool in hand.
      PutToolAway(application_, texts_.tool, toolBefore_);
      Destroy();
      return 0;
    case ui::WM_DESTROY:
      // No key may reach the list after kDestroyed.
      keys_.Remove();
      toolBefore_.Reset();
      list_.Tell({ConflictWindowEvent::kDestroyed});
      break;
    case ui::WM_HELP:
      return ui::ShowControlHelp(hwnd(), lParam, helpFile());
    case ui::WM_CONTEXTMENU:
      ui::OpenControlHelp(hwnd(), static_cast<ui::HWND>(wParam), helpFile());
      return 0;
    default:
      break;
  }
  return Dialog::OnMessage(message, wParam, lParam);
}

}  // namespace common
