// The log's window has a thread of its own, so that it can be read, and a run be cancelled, while the
// application computes. Nothing that belongs to the application crosses over, only texts and numbers.
//
// The window never waits for the application; what it has to tell is posted.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

#include "calcweb/log/log_lines.h"
#include "common/later.h"
#include "idl/types.h"
#include "ui/types.h"

namespace calcweb {

class LogWindow;

struct LogPlacement {
  ui::Rect window{300, 300, 600, 600};
  int32_t inWidth = 80, outWidth = 80, computationWidth = 160;
};

class LogThread {
 public:
  // On the application's thread, after what is under way there.
  struct Listener {
    virtual void MenuWanted(ui::Point screen) = 0;
    virtual void CycleChosen(int cycle) = 0;
    virtual void KeysReturned() = 0;  // the log had them during the run

   protected:
    ~Listener() = default;
  };
  // `cancel` becomes true when the user gives up the run.
  LogThread(Listener* listener, VARIANT_BOOL* cancel) : listener_(listener), cancel_(cancel) {}
  ~LogThread() { End(); }
  LogThread(const LogThread&) = delete;
  LogThread& operator=(const LogThread&) = delete;

  void Start(ui::HWND owner, const LogPlacement& placement);
  void End();  // the window is gone when it comes back
  bool IsRunning() const { return thread_.joinable() && !ended_; }

  using Call = std::function<void(LogWindow&)>;
  void Do(Call call);   // on the window's thread, in the order of the calls
  bool Ask(Call call);  // and waits for it; false: there is no window yet

  // ---- on the window's thread
  void TakeCalls(LogWindow& window);
  void Cancel();
  void Tell(std::function<void(Listener&)> call);

 private:
  void Run(ui::HWND owner, const LogPlacement& placement);

  Listener* listener_;
  VARIANT_BOOL* cancel_;
  common::Later later_;
  std::thread thread_;
  std::atomic<bool> ended_ = false;
  std::mutex mutex_;  // for the rest
  std::vector<Call> calls_;
  ui::HWND window_ = 0;
  bool woken_ = false;
};

}  // namespace calcweb
