/*
 * Runs the log's window on a thread of its own and carries calls to it and messages back. Do
 * queues a call and returns, Ask waits until the queue is taken, and Tell posts to the listener.
 * The mutex guards the queue, the window's handle and the wake-up flag.
 */
#include "calcweb/log/log_thread.h"

#include <chrono>

#include "calcweb/log/log_window.h"

namespace calcweb {

void LogThread::Start(ui::HWND owner, const LogPlacement& placement) {
  // A thread object that is still joinable must not be assigned to, so the former one is joined
  // first.
  End();
  ended_ = false;
  thread_ = std::thread([this, owner, placement] {
    Run(owner, placement);
    ended_ = true;
  });
}

void LogThread::End() {
  if (!thread_.joinable()) return;
  Do([](LogWindow&) { ui::PostQuitMessage(0); });
  // The window hands the activation back to this thread's windows, which must answer.
  while (!ended_) {
    ui::Msg message;
    ui::PeekMessage(message, false);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  thread_.join();
  later_.DropAll();
  calls_.clear();
}

void LogThread::Run(ui::HWND owner, const LogPlacement& placement) {
  LogWindow window(this, placement);
  if (!window.Open(owner)) return;
  {
    const std::lock_guard lock(mutex_);
    window_ = window.hwnd();
  }
  // Takes what was queued before the window existed, for which Do posted nothing.
  ui::SendMessage(window.hwnd(), LogWindow::kTakeCalls);
  ui::MessageLoop loop([&](const ui::Msg& message) { return window.HandleKey(message); });
  loop.Run();
  const std::lock_guard lock(mutex_);
  window_ = 0;
}

void LogThread::Do(Call call) {
  const std::lock_guard lock(mutex_);
  calls_.push_back(std::move(call));
  // One posted message serves all calls queued until it is handled. If posting fails, woken_ stays
  // false and the next Do tries again.
  if (!window_ || woken_) return;
  woken_ = ui::PostMessage(window_, LogWindow::kTakeCalls, 1);
}

bool LogThread::Ask(Call call) {
  ui::HWND window = 0;
  {
    const std::lock_guard lock(mutex_);
    if (!window_) return false;
    window = window_;
    calls_.push_back(std::move(call));
  }
  ui::SendMessage(window, LogWindow::kTakeCalls);
  return true;
}

void LogThread::TakeCalls(LogWindow& window) {
  // The calls are run without the lock, so the application can queue more meanwhile.
  std::vector<Call> calls;
  {
    const std::lock_guard lock(mutex_);
    calls.swap(calls_);
    woken_ = false;
  }
  for (const Call& call : calls) call(window);
}

void LogThread::Cancel() { std::atomic_ref(*cancel_).store(VARIANT_TRUE); }

void LogThread::Tell(std::function<void(Listener&)> call) {
  later_.Post([this, call = std::move(call)] { call(*listener_); });
}

}  // namespace calcweb
