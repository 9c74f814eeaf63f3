// A full repaint of a window of 1600 x 1000 pixels with 2,000 text cells, as a multiple of filling its
// picture once.
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "ui/drawing/canvas.h"

namespace {

constexpr int kColumns = 20, kRows = 100, kWidth = 80, kHeight = 10;

// The best of many: what the machine can do when nothing else runs.
template <class Work>
double BestMilliseconds(int times, Work work) {
  double best = 1e9;
  for (int i = 0; i < times; ++i) {
    auto start = std::chrono::steady_clock::now();
    work();
    best = std::min(
        best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
  }
  return best;
}

void Repaint(ui::HDC dc) {
  ui::Canvas canvas(dc);
  canvas.Fill({0, 0, kColumns * kWidth, kRows * kHeight}, ui::GetSysColor(ui::COLOR_WINDOW));
  char16_t text[] = u"4711.125 m";
  for (int row = 0; row < kRows; ++row) {
    canvas.Line({0, row * kHeight}, {kColumns * kWidth, row * kHeight}, ui::GetSysColor(ui::COLOR_GRIDLINE));
    for (int column = 0; column < kColumns; ++column) {
      text[0] = static_cast<char16_t>(u'0' + (row + column) % 10);
      ui::Rect cell = ui::Rect::At({column * kWidth, row * kHeight}, {kWidth, kHeight});
      canvas.Text(text, cell, ui::DT_SINGLELINE | ui::DT_VCENTER | ui::DT_RIGHT);
    }
  }
}

}  // namespace

int main() {
  ui::OffScreen window({kColumns * kWidth, kRows * kHeight});
  double fill = BestMilliseconds(50, [&] { ui::FillSolid(window, {0, 0, 1600, 1000}, 0x808080); });
  double repaint = BestMilliseconds(50, [&] { Repaint(window); });
  std::printf("repaint of 2,000 text cells: %.1f times one fill (%.2f ms; one fill %.2f ms)\n",
              repaint / fill, repaint, fill);
}
