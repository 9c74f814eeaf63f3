/*
 * Shows the log on two tabs, one with the lines and one with the chosen cycle, and runs on the
 * log's own thread. Changes arrive as queued calls, taken when kTakeCalls comes in. What the user
 * does goes the other way through LogThread: Cancel sets the flag, Tell posts to the listener.
 * Closing the window only hides it. The follows_ flag, set anew before each batch, decides whether
 * the list scrolls to its end.
 */
#include "calcweb/log/log_window.h"

#include <utility>

#include "calcweb/resource_ids.h"
#include "ui/controls/controls.h"
#include "ui/controls/image_list.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tab_control.h"
#include "ui/drawing/resource_picture.h"

namespace calcweb {

using namespace ui;

LogWindow::LogWindow(LogThread* thread, const LogPlacement& placement)
    : Dialog(IDD_LOG), thread_(thread), placement_(placement) {}

LogWindow::~LogWindow() {
  // The window goes first, as its list still uses the images.
  Destroy();
  DestroyImageList(states_);
}

bool LogWindow::OnInitDialog() {
  constexpr int kLeastTab = 100;
  const auto text = [](int id) { return os::Text(id); };
  SendMessage(Item(IDC_TABS), TCM_SETMINTABWIDTH, 0, kLeastTab);
  for (const int id : {IDS_LOG_TAB, IDS_CYCLES_TAB}) {
    const TabItem tab{.text = std::u16string(text(id))};
    // Each tab is added at the end, so the lines get index 0 and the cycles 1, on which
    // ShowsCycles relies.
    const auto count = SendMessage(Item(IDC_TABS), TCM_GETITEMCOUNT);
    SendMessage(Item(IDC_TABS), TCM_INSERTITEM, static_cast<WPARAM>(count), reinterpret_cast<LPARAM>(&tab));
  }
  // From here on lines_ isn't null, by which OnMessage knows that the controls can be laid out and
  // focused.
  lines_ = FindHandler<ListView>(Item(IDC_LINES));
  cycle_ = FindHandler<ListView>(Item(IDC_CYCLE_ROWS));
  const HBITMAP strip = LoadBitmap(IDB_STATES);
  states_ = CreateImageList(strip, 16);
  DeleteObject(strip);
  lines_->SetImages(states_);
  lines_->SetExtendedStyle(LVS_EX_FULLROWSELECT);
  lines_->InsertColumn(0, u"", 0);
  cycle_->SetExtendedStyle(LVS_EX_FULLROWSELECT);
  cycle_->InsertColumn(0, text(IDS_IN_COLUMN), placement_.inWidth);
  cycle_->InsertColumn(1, text(IDS_COMPUTATION_COLUMN), placement_.computationWidth);
  cycle_->InsertColumn(2, text(IDS_OUT_COLUMN), placement_.outWidth);
  MoveWindow(hwnd(), FitInto(placement_.window, GetWorkArea()));
  Clear();
  ShowPage();
  return false;
}

bool LogWindow::ShowsCycles() const { return SendMessage(Item(IDC_TABS), TCM_GETCURSEL) == 1; }

void LogWindow::ShowPage() {
  const bool cycles = ShowsCycles();
  LayOut();
  ShowWindow(Item(IDC_LINES), cycles ? SW_HIDE : SW_SHOWNA);
  for (const int id : {IDC_CYCLES, IDC_CYCLE_ROWS}) ShowWindow(Item(id), cycles ? SW_SHOWNA : SW_HIDE);
  if (cycles) ChooseCycle();
}

void LogWindow::LayOut() {
  constexpr int kGap = 4, kDropped = 200;
  Rect page = GetClientRect(hwnd()).Deflate(kGap);
  MoveWindow(Item(IDC_TABS), page);
  // Turns the rectangle of the tab control into the area inside it, below the tabs.
  SendMessage(Item(IDC_TABS), TCM_ADJUSTRECT, 0, reinterpret_cast<LPARAM>(&page));
  page = page.Deflate(kGap);
  MoveWindow(Item(IDC_LINES), page);
  // The column fills the list at least: a widest text of 200 in a list of 580 gives 580, one of
  // 750 gives 750 and a scroll bar.
  lines_->SetColumnWidth(0, std::max(widest_, GetClientRect(Item(IDC_LINES)).Width()));
  // The height given to a drop-down box includes its opened list; the closed height is read back
  // for placing the rows below it.
  MoveWindow(Item(IDC_CYCLES), {page.left, page.top, page.right, page.top + kDropped});
  page.top += GetClientRect(Item(IDC_CYCLES)).Height() + kGap;
  MoveWindow(Item(IDC_CYCLE_ROWS), page);
}

void LogWindow::ChooseCycle() {
  const int chosen = Choices(Item(IDC_CYCLES)).Selected();
  if (chosen >= 0) {
    // The rows aren't there yet: the listener is told, and they come back later through ShowCycle.
    thread_->Tell([chosen](LogThread::Listener& listener) { listener.CycleChosen(chosen); });
  }
}

bool LogWindow::HandleKey(const Msg& message) {
  if (message.hwnd != hwnd() && !IsChild(hwnd(), message.hwnd)) return false;
  // Must be caught before IsDialogMessage, which would turn Escape into IDCANCEL, and OnCommand
  // hides the window on that.
  if (message.message == WM_KEYDOWN && (message.wParam == VK_ESCAPE || message.wParam == VK_CANCEL)) {
    thread_->Cancel();
    ReturnKeys();
    return true;  // the window stays
  }
  return IsDialogMessage(hwnd(), message);
}

void LogWindow::OnCommand(int id, int code) {
  if (id == IDCANCEL) {
    thread_->Cancel();
    Show(false);
  } else if (id == IDC_CYCLES && code == CBN_SELCHANGE) {
    ChooseCycle();
  }
}

LRESULT LogWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case kTakeCalls: {
      // A run adds lines faster than anybody reads them: they are shown by the dozen.
      constexpr std::chrono::milliseconds kPause(20);
      // Do posts with 1, while Ask and the start send 0 and aren't kept waiting. What is queued
      // during the pause is taken in the same batch.
      if (wParam) std::this_thread::sleep_for(kPause);
      // New lines come into view as long as the user hasn't scrolled back.
      const int last = lines_->RowCount() - 1;
      // Measured before the new rows are added, as afterwards the last row would lie below the
      // view. With its bottom at 380 in a list of 400 the log follows; at 410 it doesn't. An empty
      // list follows.
      follows_ = last < 0 || lines_->RowRect(last).bottom <= GetClientRect(Item(IDC_LINES)).bottom;
      thread_->TakeCalls(*this);
      // However many calls made the rows stale, they are asked for once. On the other tab nothing
      // is asked, as ShowPage does so when the cycles come up.
      if (std::exchange(isCycleStale_, false) && ShowsCycles()) ChooseCycle();
      // Looked at again after the calls, since Clear sets the flag and LeadTo takes it away.
      if (follows_) lines_->EnsureVisible(lines_->RowCount() - 1);
      return 0;
    }
    case WM_SIZE:
      if (lines_) LayOut();
      break;
    case WM_ACTIVATE:
      if (LowWord(wParam) == WA_INACTIVE || !lines_) break;
      SetFocus(Item(ShowsCycles() ? IDC_CYCLE_ROWS : IDC_LINES));
      return 0;
    case WM_NOTIFY: {
      const auto& header = *reinterpret_cast<const NotifyHeader*>(lParam);
      if (header.hwndFrom == Item(IDC_TABS) && header.code == TCN_SELCHANGE) ShowPage();
      break;
    }
    case WM_CONTEXTMENU: {
      const auto asked = static_cast<HWND>(wParam);
      if (asked != Item(IDC_LINES) && asked != Item(IDC_CYCLE_ROWS)) break;
      // The menu key sends -1 instead of a position; the menu then belongs at the list's upper
      // left corner.
      const Point screen = lParam == -1 ? GetWindowRect(asked).TopLeft() : UnpackPoint(lParam);
      thread_->Tell([screen](LogThread::Listener& listener) { listener.MenuWanted(screen); });
      return 0;
    }
    default:
      break;
  }
  return Dialog::OnMessage(message, wParam, lParam);
}

// ---- for the application

void LogWindow::Show(bool show) {
  ShowWindow(hwnd(), show ? SW_SHOW : SW_HIDE);
  if (show) SetActiveWindow(hwnd());
}

// Unless the user has gone elsewhere meanwhile. Who has looked at cycles that are solved now wants to see how
// the run went.
void LogWindow::ReturnKeys() {
  if (ShowsCycles() && Choices(Item(IDC_CYCLES)).Count() == 0) {
    // Setting the tab by message sends no TCN_SELCHANGE, so the page has to be changed here.
    SendMessage(Item(IDC_TABS), TCM_SETCURSEL, 0);
    ShowPage();
  }
  if (GetActiveWindow() == hwnd())
    thread_->Tell([](LogThread::Listener& listener) { listener.KeysReturned(); });
}

void LogWindow::LeadTo(int line) {
  // Does nothing if the user has scrolled back. Taking the flag away keeps the end of the batch
  // from scrolling down again.
  if (!std::exchange(follows_, false)) return;
  // Going to the end first makes the list scroll up to the line, which then stands at the top with
  // the following ones in view.
  lines_->EnsureVisible(lines_->RowCount() - 1);
  lines_->EnsureVisible(line);  // with its reasons, which stand below
}

void LogWindow::Clear() {
  widest_ = 0;
  follows_ = true;
  lines_->DeleteAllRows();
  lines_->SetColumnWidth(0, GetClientRect(Item(IDC_LINES)).Width());
  cycle_->DeleteAllRows();
  Choices(Item(IDC_CYCLES)).Clear();
  EnableWindow(Item(IDC_CYCLES), false);
}

void LogWindow::SetLine(std::size_t index, const std::u16string& text, int picture) {
  const int row = static_cast<int>(index);
  // A row that exists gets only a new picture, its text stays. Any other index is appended, so
  // lines must arrive in their order.
  if (row < lines_->RowCount()) {
    lines_->SetImage(row, picture);
  } else {
    constexpr int kBesideText = 32;  // picture and gaps
    lines_->InsertRow(-1, text, picture);
    // A text 300 wide needs 332. The width only grows until Clear, and LayOut uses it again when
    // the window is resized.
    widest_ = std::max(widest_, lines_->TextWidth(text) + kBesideText);
    if (widest_ > lines_->ColumnWidth(0)) lines_->SetColumnWidth(0, widest_);
  }
}

void LogWindow::AddCycle(const std::u16string& text) {
  Choices cycles(Item(IDC_CYCLES));
  // The latest cycle becomes the chosen one. Its rows are asked for at the end of the batch, not
  // for each cycle added.
  cycles.Select(cycles.Add(text));
  CycleChanged();
  EnableWindow(Item(IDC_CYCLES), true);
}

void LogWindow::ShowCycle(const std::vector<CycleRow>& rows) {
  cycle_->DeleteAllRows();
  for (const CycleRow& row : rows) {
    const int at = cycle_->InsertRow(-1, row.in);
    cycle_->SetText(at, 1, row.computation);
    cycle_->SetText(at, 2, row.out);
  }
}

LogSelection LogWindow::Selection() const {
  LogSelection selection{.cycles = ShowsCycles(), .rows = {}};
  const ListView& list = selection.cycles ? *cycle_ : *lines_;
  // Starts before the first row and goes on from each one found, until a negative answer ends it.
  for (int row = -1; (row = list.NextSelected(row)) >= 0;) selection.rows.push_back(row);
  return selection;
}

LogPlacement LogWindow::Placement() const {
  // The columns stand as in, computation, out, so the width of the computation is that of column
  // 1.
  return {.window = GetWindowRect(hwnd()),
          .inWidth = cycle_->ColumnWidth(0),
          .outWidth = cycle_->ColumnWidth(2),
          .computationWidth = cycle_->ColumnWidth(1)};
}

}  // namespace calcweb
