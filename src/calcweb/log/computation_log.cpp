/*
 * Keeps the lines and cycles of a run on the application's side and passes each change to the
 * window as a call on the window's thread. While no window is open, changes are only kept, and
 * Open plays them back into the new one. The cancel flag is shared with that thread; once it is
 * set, added lines and cycles are dropped until Clear resets it.
 */
#include "calcweb/log/computation_log.h"

#include "calcweb/log/log_window.h"

namespace calcweb {

void ComputationLog::Open(ui::HWND owner) {
  if (!IsOpen()) {
    thread_.Start(owner, placement_);
    // A new window starts empty. The calls run in this order, so the rows exist by the time
    // LeadToFailure scrolls to one.
    for (std::size_t line = 0; line < lines().size(); ++line) Show(line);
    for (const std::u16string& cycle : cycles_) {
      thread_.Do([cycle](LogWindow& window) { window.AddCycle(cycle); });
    }
    LeadToFailure();  // of a form, which computes without opening it
  }
  thread_.Do([](LogWindow& window) { window.Show(true); });
}

void ComputationLog::Close() {
  std::atomic_ref(cancel_).store(VARIANT_TRUE);
  if (IsOpen()) thread_.Do([](LogWindow& window) { window.Show(false); });
}

void ComputationLog::LeadToFailure() {
  const auto line = lines_.FirstFailure();
  if (line && IsOpen()) thread_.Do([line](LogWindow& window) { window.LeadTo(static_cast<int>(*line)); });
}

void ComputationLog::ReturnKeys() {
  if (IsOpen()) thread_.Do([](LogWindow& window) { window.ReturnKeys(); });
}

void ComputationLog::End() {
  // Must come before the thread ends, as it asks the window; the answer stays in placement_ for
  // the next Open.
  Placement();
  thread_.End();
}

bool ComputationLog::IsCancelled() { return std::atomic_ref(cancel_).load() != VARIANT_FALSE; }

void ComputationLog::Clear() {
  std::atomic_ref(cancel_).store(VARIANT_FALSE);
  lines_.Clear();
  cycles_.clear();
  if (IsOpen()) thread_.Do([](LogWindow& window) { window.Clear(); });
}

void ComputationLog::Show(std::size_t line) {
  if (!IsOpen()) return;
  // Text and picture are copied into the call, since lines_ may grow or be cleared before the
  // window's thread gets to it.
  thread_.Do([line, text = lines()[line].text, picture = lines()[line].picture](LogWindow& window) {
    window.SetLine(line, text, picture);
  });
}

void ComputationLog::AddInfo(std::optional<std::u16string_view> text) {
  if (!IsCancelled()) Show(lines_.AddInfo(text));
}
void ComputationLog::AddComputation(int picture, const LogObject& computation, std::u16string_view text) {
  if (!IsCancelled()) Show(lines_.AddComputation(picture, computation, text));
}

void ComputationLog::AddCycle(std::u16string_view text) {
  if (IsCancelled()) return;
  cycles_.emplace_back(text);
  if (IsOpen()) {
    thread_.Do([text = std::u16string(text)](LogWindow& window) { window.AddCycle(text); });
  }
}

void ComputationLog::CycleChanged() {
  if (IsOpen()) thread_.Do([](LogWindow& window) { window.CycleChanged(); });
}

void ComputationLog::ShowCycle(std::vector<CycleRow> rows) {
  // Kept here, too: Selected turns the row numbers of the window into objects with it.
  lines_.cycle = rows;
  if (IsOpen()) thread_.Do([rows = std::move(rows)](LogWindow& window) { window.ShowCycle(rows); });
}

std::vector<LogObject> ComputationLog::Selected() {
  // Stays empty if there is no window to ask, and then no objects are found.
  LogSelection selection;
  thread_.Ask([&](LogWindow& window) { selection = window.Selection(); });
  return lines_.Selected(selection);
}

LogPlacement ComputationLog::Placement() {
  thread_.Ask([&](LogWindow& window) { placement_ = window.Placement(); });
  return placement_;
}

}  // namespace calcweb
