/*
 * Hosts a report viewer control and a notice in one tab page and shows one of the two. The report
 * may be set before or after the window exists: it is kept and handed to the viewer once that is
 * created. Enter decides what is visible, and StateChanged repeats that decision while the page is
 * in view.
 */
#include "common/tool_forms/report_tab.h"

#include "com/module.h"

namespace common {

namespace {

ui::DialogTemplate PageWith(std::u16string_view notice) {
  return {.style = ui::WS_CHILD | ui::WS_CLIPCHILDREN | ui::DS_CONTROL,
          .place = {0, 0, 226, 155},
          .items = {{.className = u"Static",
                     .text = std::u16string(notice),
                     .id = ReportTab::kNotice,
                     .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::SS_CENTER,
                     .place = {4, 47, 222, 107}}}};
}

}  // namespace

ReportTab::ReportTab(std::u16string_view notice, std::function<bool()> isValid)
    : Dialog(PageWith(notice)), isValid_(std::move(isValid)) {}

ReportTab::~ReportTab() {
  // The viewer lets go of the report before its window is destroyed.
  if (viewer_) viewer_->put_ReportInfo(nullptr);
  Destroy();
}

void ReportTab::SetReport(IReportInfo* report) {
  report_ = report;
  if (viewer_) viewer_->put_ReportInfo(report);
}

ui::HWND ReportTab::OpenIn(ui::HWND parent) {
  // The window is created on the first call; later calls return the same one and ignore `parent`.
  if (!hwnd()) Open(parent);
  return hwnd();
}

bool ReportTab::OnInitDialog() {
  int32_t window = 0;
  // Without a viewer the page still opens: viewerWindow_ stays 0, and Enter then shows the notice.
  if (FAILED(com::CreateObject(CLSID_ReportPage, &viewer_))) return true;
  viewer_->put_Appearance(rapSlim3D);
  viewer_->put_ReportInfo(report_);
  if (SUCCEEDED(viewer_->get_hWnd(&window))) viewerWindow_ = static_cast<ui::HWND>(window);
  ui::SetParent(viewerWindow_, hwnd());
  LayOut();
  return true;
}

void ReportTab::Enter() {
  // isValid_ is asked last, when there is both a viewer and a report.
  const bool valid = viewerWindow_ && report_ && isValid_();
  ui::ShowWindow(viewerWindow_, valid ? ui::SW_SHOWNA : ui::SW_HIDE);
  ui::ShowWindow(Item(kNotice), valid ? ui::SW_HIDE : ui::SW_SHOWNA);
}

// A report takes the focus as it opens: out of sight, it would catch what is typed next.
void ReportTab::StateChanged() {
  // A hidden page needs nothing now, as Enter decides afresh when it is entered.
  if (ui::IsWindowVisible(hwnd())) Enter();
}

void ReportTab::LayOut() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  ui::MoveWindow(viewerWindow_, client);
  // The notice starts a third of the way down: at 100 in a page 300 high.
  ui::MoveWindow(Item(kNotice), {4, client.Height() / 3, client.right - 4, client.bottom});
}

ui::LRESULT ReportTab::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = Dialog::OnMessage(message, wParam, lParam);
  if (message == ui::WM_SIZE) LayOut();
  return result;
}

}  // namespace common
