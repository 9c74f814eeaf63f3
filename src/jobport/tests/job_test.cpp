/*
 * Checks how job text becomes labels, angles and sights, and what is told when something doesn't
 * fit. The label and angle tests call LabelReader and ReadSexagesimal directly. The others feed a
 * JobReader in file order, because the meaning of a line depends on the station, point, rod height
 * and units that earlier ones left in the reader. Its callback gets a text and whether data were
 * lost.
 */
#include "jobport/core/job.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

namespace {

using namespace jobport;

std::string Labels(std::string_view line) {
  std::string all;
  LabelReader labels(line);
  for (Label label; labels.Next(&label);) all += std::to_string(label.number) + ":" + label.value + " ";
  return all;
}

TEST(JobLabels, EndWhereTheNextBegins) {
  // A value runs until the next number with an equals sign, and blanks in it are dropped. "7="
  // still counts as a label, with an empty value. In "5=A=B" no number stands before the second
  // sign, so it belongs to the value.
  const std::pair<const char*, const char*> cases[] = {{"5=1001 4=TREE OAK", "5:1001 4:TREEOAK "},
                                                       {"5=P2 7= 5=P3 37=1200", "5:P2 7: 5:P3 37:1200 "},
                                                       {"5=A B 4=TREE", "5:AB 4:TREE "},
                                                       {" 5 = A 7 =1.5 ", "5:A 7:1.5 "},
                                                       {"5=A=B", "5:A=B "},
                                                       {"nothing", ""}};
  for (const auto& [line, labels] : cases) EXPECT_EQ(Labels(line), labels) << line;
}

// As in a picture or a table that somebody took for a job file. Took minutes once.
TEST(JobLabels, LongLinesTakeNoLonger) {
  const std::string line(1'000'000, '=');
  // The first sign ends label 5 and the other 999,999 are its value. With "5:" in front and a
  // blank behind, that makes 1,000,002 characters.
  EXPECT_EQ(Labels("5" + line).size(), line.size() + 2);
}

TEST(JobValues, MinutesAreWhole) {
  EXPECT_NEAR(*ReadSexagesimal("90.3000"), 90.5, 1e-12);
  EXPECT_NEAR(*ReadSexagesimal("-0.3"), -0.5, 1e-12);
  EXPECT_NEAR(*ReadSexagesimal("89.595930"), 89 + 59 / 60.0 + 59.3 / 3600, 1e-12);
  for (int minute = 0; minute < 60; ++minute) {
    // Adding 100 and cutting the first digit pads the minute: 7 becomes 107, then "07". All sixty
    // are tried, because 0.29 times 100 falls just below 29 in binary, and truncating it would
    // lose a minute.
    const std::string text = "123." + std::to_string(100 + minute).substr(1);
    EXPECT_NEAR(*ReadSexagesimal(text), 123 + minute / 60.0, 1e-12) << text;
  }
  EXPECT_NEAR(*ReadSexagesimal("12.5960"), 13, 1e-12);
}

// Gons were taken for degrees with too many minutes, and the directions were plausible.
TEST(Job, RefusesAnglesOfAnotherUnit) {
  // 62.8766 would have 87 minutes, and 98.1575 would have 75 seconds.
  for (const auto& [angle, isRefused] :
       {std::pair{"7=62.5960", false}, {"7=62.8766", true}, {"8=98.1575", true}}) {
    bool lost = false;
    JobReader reader({}, kUSSurveyFoot, {}, [&](std::string_view, bool isLost) { lost |= isLost; });
    reader.ReadLine("23=1112 2=S1 3=1.5 5=P1", 1);
    reader.ReadLine(angle, 2);
    EXPECT_EQ(lost, isRefused) << angle;
  }
}

// The next station gave its height to this one, which had its sights, too.
TEST(Job, TellsWhereANameGotLost) {
  for (const char* damaged : {"=S2 3=1.6", "x=S2 3=1.6", "3=1.6"}) {
    bool lost = false;
    JobReader reader({}, kUSSurveyFoot, {}, [&](std::string_view, bool isLost) { lost |= isLost; });
    reader.ReadLine("2=S1 3=1.5", 1);
    reader.ReadLine("5=P1 7=100 8=100 9=50", 2);
    EXPECT_FALSE(lost);
    reader.ReadLine(damaged, 3);
    EXPECT_TRUE(lost) << damaged;
  }
}

// The rod was changed between two points, and the one before got its new height.
TEST(Job, TellsWhereARodHeightMayBeThatOfTheNextPoint) {
  // In the first case 1.8 comes after P1's distance and before P2's name, so it may belong to
  // either. The second repeats 1.3, which makes no difference. In the third the height stands
  // between name and distance.
  for (const auto& [file, isTold] : {std::pair{"2=S1 6=1.3 5=P1 9=50 6=1.8 5=P2 9=60", true},
                                     {"2=S1 6=1.3 5=P1 9=50 6=1.3 5=P2 9=60", false},
                                     {"2=S1 5=P1 6=1.3 9=50 5=P2 6=1.8 9=60", false},
                                     {"2=S1 5=P1 9=50 6=1.3 5=P2 9=60 6=1.8", false}}) {
    bool lost = false;
    JobReader reader({}, kUSSurveyFoot, {}, [&](std::string_view, bool isLost) { lost |= isLost; });
    reader.ReadLine(file, 1);
    EXPECT_EQ(lost, isTold) << file;
  }
}

TEST(Job, RemembersRodsAndDates) {
  std::string told;
  JobReader reader(
      {}, kUSSurveyFoot, os::DateTime{2020, 1, 2, 3, 4, 5},
      [&](std::string_view text, bool lost) { told += std::string(text) + (lost ? "!\n" : "\n"); });
  std::size_t number = 0;
  // D has no height of its own and takes the 1.5 given with C. Label 51 replaces the date but
  // keeps the time, and so does the refused 25.0000. After the overlong station name there is no
  // station, so E becomes the fifth point but gets no sight.
  for (const char* line :
       {"2=A", "6=1.3", "5=B", "51=2021.0203", "5=C 6=1.5", "52=25.0000", "23=1121", "9=10", "23=1111",
        "9=10", "5=D", "2=NAMEOFASTATIONTOOLONG 37=5", "5=E 9=3", "12345=1", "50=x"}) {
    reader.ReadLine(line, ++number);
  }
  const Job& job = reader.job();
  ASSERT_EQ(job.sights.size(), 3);
  EXPECT_EQ(job.sights[0].rodHeight, 1.3);
  EXPECT_EQ(job.sights[1].rodHeight, 1.5);
  EXPECT_EQ(job.sights[2].rodHeight, 1.5);
  EXPECT_EQ(job.sights[1].slopeDistance, 10);
  EXPECT_EQ(job.dates[job.sights[1].date], (os::DateTime{2021, 2, 3, 3, 4, 5}));
  EXPECT_EQ(job.points.size(), 5);
  EXPECT_EQ(told,
            "Line No: 6, label 52: \"25.0000\" is no time. Skipped.!\n"
            "Line No: 10, label 9: \"C\" had another value. Perhaps the name of the next point is missing.!\n"
            "Line No: 12, label 2: The name has more than 17 characters. The point is skipped.!\n"
            "Line No: 12, label 37: There is no point for it. Skipped.!\n"
            "Line No: 13, label 9: There is no station or no target for it. Skipped.!\n"
            "Line No: 14, label 12345: There is no such label. Skipped.!\n"
            "Line No: 15, label 50: Not supported. Value: x\n");
}

// Whatever stands in a file.
TEST(Job, AnyBytesAreAJob) {
  std::mt19937 random(7);
  constexpr std::string_view kParts = "0123456789=.- \n\r23=112 5=A 37=9=7=2=4=51=2020.0101\0\xFF";
  const char* const rounds = std::getenv("ROUNDS");
  // ROUNDS sets another number of rounds. The seed is fixed, so a failure comes again with the
  // same lines.
  for (int i = rounds ? std::atoi(rounds) : 3000; i > 0; --i) {
    std::string line;
    for (int length = static_cast<int>(random() % 60); length > 0; --length)
      line += kParts[random() % kParts.size()];
    JobReader reader({}, kUSSurveyFoot, {}, [](std::string_view, bool) {});
    reader.FindUnits(line);
    reader.ReadLine(line, 1);
    // The second reading meets the state that the first one left behind.
    reader.ReadLine(line, 2);
  }
}

}  // namespace
