/*
 * Checks how single lines are split into words and turned into records, without a converter or a
 * survey. A WordReader hands out the first word, and ReadPoint or ReadCode takes the rest from the
 * same reader; kEnd means that the line was read to its end, so it is the good result here. One
 * table covers angles, distances and damaged words, another the texts of codes. The last test
 * damages a good line at random and demands finite numbers from whatever still passes.
 */
#include "wordport/core/records.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <random>

namespace {

using namespace wordport;

// The 8 is the number of characters in a value. When the first word already fails, its result is
// passed on and the record stays as it was.
WordResult Read(std::string_view line, PointRecord* record) {
  WordReader words(line, 8);
  Word first;
  const WordResult result = words.First(&first);
  return result == WordResult::kWord ? ReadPoint(first, &words, record) : result;
}

TEST(JexRecords, WordsAreCheckedAndCompleted) {
  const struct {
    const char* line;
    WordResult result;
    std::optional<double> direction, zenith, slope;
  } cases[] = {
      {"110001+00000A12", WordResult::kEnd},
      {"110001+00000A12 21...4+12345067", WordResult::kEnd, 123.7518611 / 0.9},
      {"110001+00000A12 21...4+00001000", WordResult::kEnd, 1 / 54.0},
      {"110001+00000A12 21...2-10000000", WordResult::kEnd, 300},
      {"110001+00000A12 31...9+00000012", WordResult::kEnd, {}, {}, 12},
      {"110001+00000A12 22...2+30000000 32...0+00010000", WordResult::kEnd, {}, 300, 10},  // second face
      {"110001+00000A12 21...2+29000000 22...2+31000000 32...0+00010000 33...0+00001584", WordResult::kEnd,
       290, 310.000966, 10.124676},  // that, too
      {"110001+00000A12 22...2+00000000 32...0+00010000", WordResult::kEnd, {}, 0, {}},
      {"110001+00000A12 31...0+00001000 33...0+00002000", WordResult::kEnd, {}, {}, 1},
      {"110001+00000A12 31...0+00012345 58..16+00000034 99....+00000000", WordResult::kEnd, {}, {}, 12.345},
      {"110001+00000A12 31...0+00012345X", WordResult::kCorrupt},
      {"110001+00000A12 31...0+0001234", WordResult::kCorrupt},
      {"110001+00000A12 31...0+0001234 ", WordResult::kCorrupt},
      {"110001+00000A12 31...0 00012345", WordResult::kCorrupt},
      {"110001+00000A12 110002+00012345", WordResult::kCorrupt},
      {"110001+00000A12 31...0+0001E999", WordResult::kNoNumber},
      {"110001+00000A12 31...0+00000nan", WordResult::kNoNumber},
      {"210001+00000A12", WordResult::kCorrupt},
  };
  for (const auto& each : cases) {
    PointRecord record;
    ASSERT_EQ(Read(each.line, &record), each.result) << each.line;
    if (each.result != WordResult::kEnd) continue;
    EXPECT_EQ(record.name, "A12");
    for (const auto& [value, wanted] :
         {std::pair(record.direction, each.direction), std::pair(record.zenith, each.zenith),
          std::pair(record.slopeDistance, each.slope)}) {
      // Presence is compared first, since value_or(0) would let a missing value pass for a true 0.
      EXPECT_EQ(value.has_value(), wanted.has_value()) << each.line;
      EXPECT_NEAR(value.value_or(0), wanted.value_or(0), 1e-6) << each.line;
    }
  }
}

TEST(JexRecords, OnlyAttributesOfFeaturesKeepTheirPoint) {
  const struct {
    const char *line, *info;
  } cases[] = {
      {"410001+00000027 42....+0000TREE 43....+00000.35", "0.35"},
      {"410001+00000005 42....+0000TREE 43....-00000.35", "-0.35"},
      {"410001+00000027 42....+0000TREE 43....+00001.35", "1.35"},
      {"410001+00000027 42....+0000TREE 43....+000+0.35", "0.35"},  // as it is exported
      {"410001+00000027 42....+0000TREE 43....+00000,35", "0,35"},
      {"410001+00000027 42....+0000TREE 43....-000.35 m", "-0.35 m"},
      {"410001+00000027 42....+0000TREE 43....+0000.A.5", "A.5"},
      {"410001+00000027 42....+0000TREE 43....+00000.00", "0"},
      {"410001+00000006 42....+00000100 43....+0000.350", "350"},  // millimetres
  };
  for (const auto& each : cases) {
    WordReader words(each.line, 8);
    Word first;
    CodeRecord record;
    ASSERT_EQ(words.First(&first), WordResult::kWord);
    ASSERT_EQ(ReadCode(first, &words, &record), WordResult::kEnd);
    // infos[1] is the text of word 43. For codes 27 and 5 "00000.35" keeps its point and one zero
    // before it, and a minus survives; with code 6 the fill and the point go, so ".350" becomes
    // 350. Text that isn't a number, such as "A.5", only loses its fill.
    EXPECT_EQ(record.infos[1], each.info) << each.line;
  }
}

// Whatever a damaged file makes of a line.
TEST(JexRecords, AnyBytesAreAnswered) {
  // With a fixed seed each run damages the line in the same ways, so a failure can be repeated;
  // more rounds extend the same sequence.
  std::mt19937 random(7);
  const std::string line =
      "110004+0000000C 21...2+10000000 22...4+09876540 32...1+00010000 33...0+00001000 71....+0000TREE "
      "81...0+02003000 84...0+02000000 87...0+00001300 88...0+00001550";
  const char* const rounds = std::getenv("ROUNDS");
  for (int i = rounds ? std::atoi(rounds) : 5000; i > 0; --i) {
    // About one line in four is cut short, perhaps to nothing, and up to three bytes are then
    // overwritten. An empty line must skip that loop, as its size is the divisor there.
    std::string damaged = line.substr(0, random() % 4 ? line.size() : random() % line.size());
    for (unsigned count = random() % 4; count > 0 && !damaged.empty(); --count) {
      damaged[random() % damaged.size()] = static_cast<char>(random());
    }
    PointRecord record;
    // Refusing a line is a fine answer; only lines that were accepted have numbers to check.
    if (Read(damaged, &record) != WordResult::kEnd) continue;
    for (const auto& value : {record.direction, record.zenith, record.slopeDistance}) {
      EXPECT_TRUE(!value || std::isfinite(*value)) << damaged;
    }
  }
}

}  // namespace
