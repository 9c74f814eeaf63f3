#include "stationcraft/tool/station_page.h"

#include <algorithm>

namespace stationcraft {

namespace {

constexpr uint32_t kReadAtOnce = kResults | kActiveSetup | kUnits;

}  // namespace

void StationPage::Changed(uint32_t what) {
  stale_ |= what;
  if ((what & readsOn_ & kReadAtOnce) && ui::IsWindowVisible(hwnd())) Enter();
}

void StationPage::Enter() {
  if (!hwnd() || !session_->parts || !(stale_ & readsOn_)) return;
  stale_ = 0;
  Clear();
  Read();
  loaded_ = true;
  ApplyReadOnly();
}

void StationPage::Detach() {
  loaded_ = false;
  stale_ = kEverything;
  if (hwnd()) Clear();
}

ui::HWND StationPage::OpenIn(ui::HWND parent) {
  if (!hwnd()) Open(parent);
  return hwnd();
}

void FillRest(ui::HWND form, int control) {
  const ui::Rect client = ui::GetClientRect(form), at = ui::GetRectInParent(ui::GetDlgItem(form, control));
  ui::MoveWindow(ui::GetDlgItem(form, control),
                 {at.left, at.top, std::max(client.right - at.left, at.left + 50),
                  std::max(client.bottom - at.left, at.top + 50)});
}

void StationPage::OnCommand(int id, int code) {
  if (id == ui::IDOK) Commit();
  if (id == ui::IDCANCEL) ReadAgain();
}

}  // namespace stationcraft
