// Messages: a posted one's round trip as a multiple of a sent one, how both grow with the number of windows,
// and the repainting of many small windows as a multiple of painting the same rectangles in one.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <memory>
#include <vector>

#include "ui/drawing/canvas.h"
#include "ui/windows/driver.h"

namespace {

// Times sent and posted messages with 10 and then 2,000 child windows, and then the repainting of
// all of them against filling their rectangles directly. BestNanoseconds takes the mean per call
// of each batch and keeps the lowest, which leaves out batches that other work on the machine
// slowed down; count must be above zero. Child answers WM_USER at once and fills itself only when
// paints is set, which happens after the message timings.
template <class Work>
double BestNanoseconds(int times, int count, Work work) {
  double best = 1e12;
  for (int i = 0; i < times; ++i) {
    auto start = std::chrono::steady_clock::now();
    for (int j = 0; j < count; ++j) work();
    const std::chrono::duration<double, std::nano> spent = std::chrono::steady_clock::now() - start;
    best = std::min(best, spent.count() / count);
  }
  return best;
}

struct Child : ui::Window {
  bool paints = false;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message == ui::WM_USER) return 1;
    if (message != ui::WM_PAINT || !paints) return Next(message, wParam, lParam);
    ui::PaintDC dc(hwnd());
    ui::FillSolid(dc, ui::GetClientRect(hwnd()), 0x808080);
    return 0;
  }
};

}  // namespace

int main() {
  ui::Driver driver;
  ui::Window frame;
  frame.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE | ui::WS_CLIPCHILDREN, .rect = {0, 0, 1600, 1000}});
  std::vector<std::unique_ptr<Child>> children;
  double posted[2], sent[2];
  for (int round = 0; round < 2; ++round) {
    // The second round keeps the first ten windows and adds 1,990.
    for (std::size_t wanted = round == 0 ? 10 : 2000; children.size() < wanted;) {
      const int i = static_cast<int>(children.size());
      children.push_back(std::make_unique<Child>());
      // Forty to a row: window 85 lies at 200, 40. All 2,000 make 50 rows and cover the frame's
      // 1600 by 1000 exactly.
      children.back()->Create({.style = ui::WS_CHILD | ui::WS_VISIBLE,
                               .rect = ui::Rect::At({i % 40 * 40, i / 40 * 20}, {40, 20}),
                               .parent = frame.hwnd()});
    }
    driver.Idle();
    const ui::HWND target = children.back()->hwnd();
    sent[round] = BestNanoseconds(20, 10'000, [&] { ui::SendMessage(target, ui::WM_USER); });
    posted[round] = BestNanoseconds(20, 10'000, [&] {
      ui::PostMessage(target, ui::WM_USER);
      // Handled within the measured call, so that each post is a full round trip and the queue
      // doesn't grow.
      ui::HandlePendingMessages();
    });
  }
  std::printf("posted message: %.1f times a sent one (%.0f ns; sent %.0f ns)\n", posted[0] / sent[0],
              posted[0], sent[0]);
  std::printf("with 200 times the windows: posted %.1f times, sent %.1f times as long\n",
              posted[1] / posted[0], sent[1] / sent[0]);

  for (auto& child : children) child->paints = true;
  const double windows = BestNanoseconds(20, 1, [&] {
    // This only marks the windows as needing paint; the painting follows in Idle, which therefore
    // belongs inside the timing.
    ui::RedrawWindow(frame.hwnd(), nullptr, ui::RDW_INVALIDATE | ui::RDW_ALLCHILDREN);
    driver.Idle();
  });
  const double fills = BestNanoseconds(20, 1, [&] {
    // A null window gives the whole screen's DC, whose coordinates are those that GetWindowRect
    // returns.
    ui::ClientDC dc(0);
    for (auto& child : children) ui::FillSolid(dc, ui::GetWindowRect(child->hwnd()), 0x808080);
  });
  std::printf("repaint of 2,000 windows: %.1f times their rectangles alone (%.2f ms)\n", windows / fills,
              windows / 1e6);
}
