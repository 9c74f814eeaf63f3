#pragma once

#define IDS_READY 101
inline constexpr int IDS_COUNT = IDS_READY + 1;  // "%d points"
enum {
  IDS_ONLY_HERE = 103,
};
constexpr int IDB_DOT = 7;
constexpr int MY_KIND = 255;
