// How long something takes.
#pragma once

#include <algorithm>
#include <chrono>

inline double Seconds(auto&& action) {
  const auto start = std::chrono::steady_clock::now();
  action();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The shortest of several: other programs run on the machine as well.
inline double BestSeconds(auto&& action, int times = 5) {
  double best = Seconds(action);
  for (int i = 1; i < times; ++i) best = std::min(best, Seconds(action));
  return best;
}
