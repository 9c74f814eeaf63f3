/*
 * Checks which conflict is shown next once one is dealt with, and how large a part of the map is
 * shown around it. Letters is a conflict list made from a string, in which each character is one
 * conflict. FindRemainingConflict asks it whether conflicts remain, and that question may shorten
 * the list during the search. ConflictExtent is checked by the width it returns for a fixed map.
 */
#include <gtest/gtest.h>

#include <string>

#include "common/conflicts/conflict_list.h"

namespace common {
namespace {

// "a.b": b is none any more, and leaves the list when it is asked; "a!b": it stays.
struct Letters final : ConflictList {
  explicit Letters(std::string text) : text(std::move(text)) {}
  int Count() override { return static_cast<int>(text.size()); }
  bool Remains(int index) override {
    // Copied before the erase, after which the next letter stands at this index. A search that
    // goes on forwards must therefore ask for the same index again, and for a new Count.
    const char letter = text[index];
    if (letter == '.') text.erase(static_cast<std::size_t>(index), 1);
    return letter != '.' && letter != '!';
  }
  bool Resolve(int) override { return false; }
  com::Ref<IHostPoint> Place(int) override { return nullptr; }
  double Radius(IHostPoint*) override { return 0; }
  ConflictZoomSettings Zoom() override { return {}; }
  IUnknown* Settings() override { return nullptr; }
  void Tell(const ConflictWindowEvent&) override {}
  std::string text;
};

TEST(Conflicts, TheNearestThatRemainsIsNext) {
  struct {
    const char* list;
    int from;
    bool backwards;
    char found;
  } const cases[] = {
      {"abc", 1, false, 'b'},   {"a.c", 1, false, 'c'},   {"a..", 1, false, 'a'},  {"a!c", 1, false, 'c'},
      {"a!!", 1, false, 'a'},   {"abc", 1, true, 'b'},    {"a..d", 2, true, 'a'},  {"...d", 2, true, 'd'},
      {"!..de", 2, true, 'd'},  {"...", 1, true, 0},      {"!!!", 1, false, 0},    {"", 0, false, 0},
      {"a.c.e", 3, false, 'e'}, {"..c..", 0, false, 'c'}, {"..c..", 4, true, 'c'}, {"a", 7, false, 'a'},
  };
  for (const auto& test : cases) {
    Letters list(test.list);
    const int found = FindRemainingConflict(&list, test.from, test.backwards);
    // The index found counts in the list as the search left it, so the letter is taken from
    // list.text and not from test.list. A negative index means that none remains.
    EXPECT_EQ(found < 0 ? 0 : list.text[found], test.found) << test.list;
  }
}

TEST(Conflicts, AreShownAsNearAsTheSettingsSay) {
  const MapExtent asMap{100, 80};
  const auto width = [&](const ConflictZoomSettings& zoom, double radius = 3) {
    return ConflictExtent(zoom, asMap, radius).width;
  };
  // Twice as near shows half the width: 100 * 100 / 200 = 50. A percentage of 0 can't be divided
  // by and leaves the map's extent as it is.
  EXPECT_EQ(width({.option = ConflictZoom::kPercent, .percent = 200}), 50);
  EXPECT_EQ(width({.option = ConflictZoom::kPercent, .percent = 0}), 100);
  // The circle's diameter times the scale: 2 * 3 * 1.5 = 9. The sign of the scale doesn't matter.
  // A radius of 0 would give an empty extent, so the map's own width is kept.
  EXPECT_EQ(width({.relativeScale = 1.5}), 9);
  EXPECT_EQ(width({.relativeScale = -1.5}), 9);
  EXPECT_EQ(width({.relativeScale = 1.5}, 0), 100) << "without a circle";
}

}  // namespace
}  // namespace common
