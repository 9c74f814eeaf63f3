// The log of the runs, as the application sees it. It keeps its lines also while no window shows them.
#pragma once

#include "calcweb/log/log_lines.h"
#include "calcweb/log/log_thread.h"

namespace calcweb {

class ComputationLog {
 public:
  explicit ComputationLog(LogThread::Listener* listener) : thread_(listener, &cancel_) {}

  void Open(ui::HWND owner);
  void Close();          // gives up the run
  void LeadToFailure();  // the first one, however much has gone well after it
  void ReturnKeys();     // to the application, after a run
  void End();
  bool IsOpen() const { return thread_.IsRunning(); }

  // Set by the user, at any time. Until the next Clear, lines are dropped.
  VARIANT_BOOL* cancel() { return &cancel_; }
  void Clear();
  void AddInfo(std::optional<std::u16string_view> text);
  void AddComputation(int picture, const LogObject& computation, std::u16string_view text);
  void AddCycle(std::u16string_view text);
  void CycleChanged();  // the rows of the chosen one are to be read again
  void ShowCycle(std::vector<CycleRow> rows);
  const std::vector<LogLine>& lines() const { return lines_.lines(); }

  std::vector<LogObject> Selected();

  LogPlacement Placement();
  void SetPlacement(const LogPlacement& placement) { placement_ = placement; }  // of the next window

 private:
  bool IsCancelled();
  void Show(std::size_t line);

  VARIANT_BOOL cancel_ = VARIANT_FALSE;
  LogLines lines_;
  std::vector<std::u16string> cycles_;
  LogPlacement placement_;
  LogThread thread_;
};

}  // namespace calcweb
