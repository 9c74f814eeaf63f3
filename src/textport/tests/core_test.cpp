/*
 * Tests the way from the bytes of a file to its numbers, without the wizard or the converter.
 * DecodeText makes text of bytes, ReadLines picks the numbered lines, SplitLine cuts them by
 * separators or widths, and ReadNumber reads a value. The column functions are tested on a plain
 * vector. Most tests run a table of cases; the last one sends random bytes through the whole
 * chain.
 */
#include <gtest/gtest.h>

#include <random>

#include "common/field_files/decode_text.h"
#include "common/field_files/read_number.h"
#include "os/text.h"
#include "textport/core/column_layout.h"
#include "textport/core/line_values.h"
#include "textport/core/text_lines.h"

namespace {

using namespace textport;
using Values = std::vector<std::u16string_view>;

TEST(TextLines, CountWhatHasContent) {
  const struct {
    std::u16string_view text, keyword;
    std::vector<std::pair<std::size_t, std::u16string_view>> lines;
  } cases[] = {
      {u"A\r\n\r\n   \r\nB", u"", {{1, u"A"}, {4, u"B"}}},
      {u"head\n# 1 2\nx\n# 3 # 4\n#", u"#", {{2, u" 1 2"}, {4, u" 3 # 4"}}},
      {u"\n\n", u"", {}},
      {std::u16string_view(u"A\n\x1A\n\0\0\0", 7), u"", {{1, u"A"}}},
  };
  for (const auto& [text, keyword, wanted] : cases) {
    std::vector<std::pair<std::size_t, std::u16string_view>> lines;
    for (const TextLine& line : ReadLines(text, keyword)) lines.emplace_back(line.number, line.text);
    EXPECT_EQ(lines, wanted);
  }
  // The range is half open: of five lines, two ignored at the top and one at the bottom leave the
  // indices 2 and 3.
  EXPECT_EQ(WithoutIgnored(5, 2, 1).begin, 2);
  EXPECT_EQ(WithoutIgnored(5, 2, 1).end, 4);
  // 3 + 2 ignored lines use up all five, which gives an empty range ending at 0.
  EXPECT_EQ(WithoutIgnored(5, 3, 2).end, 0);
}

// By their mark, or else by what they can be.
TEST(TextLines, AreDecoded) {
  // The two UTF-16 cases need their length, since their zero bytes would end a plain literal.
  for (const std::string_view bytes :
       {std::string_view("\xEF\xBB\xBFP\xC3\xBC"), std::string_view("\xFF\xFEP\0\xFC\0", 6),
        std::string_view("\xFE\xFF\0P\0\xFC", 6), std::string_view("P\xFC"), std::string_view("P\xC3\xBC")}) {
    EXPECT_EQ(common::DecodeText(bytes), u"P\u00FC");
  }
  // The mark doesn't settle every byte: a lone FC or F6 isn't valid UTF-8 and is read as a
  // single-byte character, while C3 BC beside it stays one letter.
  EXPECT_EQ(common::DecodeText("\xEF\xBB\xBF\xC3\xBC\n\xFC\n\xF6"), u"\u00FC\n\u00FC\n\u00F6");
}

// A separator at the end adds no value, one at the start does, even when joining. Without
// separators the line is one value, blanks included.
TEST(LineValues, AreSplitAtSeparators) {
  const struct {
    std::u16string_view line, separators;
    bool join;
    Values values;
  } cases[] = {
      {u"A;B;C", u";", false, {u"A", u"B", u"C"}},
      {u"A;B;", u";", false, {u"A", u"B"}},
      {u";A", u";", true, {u"", u"A"}},
      {u"A;;B", u";", false, {u"A", u"", u"B"}},
      {u"A;;B;;", u";", true, {u"A", u"B"}},
      {u"P1|10.5\t20", u"\t|", false, {u"P1", u"10.5", u"20"}},
      {u" a b", u"", false, {u" a b"}},
  };
  for (const auto& [line, separators, join, wanted] : cases) {
    Values values;
    SplitLine(line, {.separators = std::u16string(separators), .joinSeparators = join}, &values);
    EXPECT_EQ(values, wanted);
  }
}

TEST(LineValues, AreCutAtPositions) {
  const LineLayout layout = {.fixed = true, .widths = {3, 4}};
  Values values;
  EXPECT_TRUE(SplitLine(u"ABCDEFGHIJ", layout, &values));
  EXPECT_EQ(values, (Values{u"ABC", u"DEFGHIJ"}));  // the last one takes a longer word
  // Characters 3 to 6 are "12.5"; the blank behind them ends the word, so 7.5 is left out.
  EXPECT_TRUE(SplitLine(u"P  12.5 7.5", layout, &values));
  EXPECT_EQ(values, (Values{u"P", u"12.5"}));  // but no other
  EXPECT_TRUE(SplitLine(u"P   1.5", layout, &values));
  EXPECT_EQ(values, (Values{u"P", u"1.5"}));
  EXPECT_FALSE(SplitLine(u"AB", layout, &values));  // the second one is missing
  EXPECT_EQ(values, (Values{u"AB"}));
}

// The second argument of ReadNumber is the decimal sign. With a comma, "1.234" is still 1.234 and
// not 1234, and "1.234,5" is missing rather than guessed.
TEST(LineValues, AreNumbersOrMissing) {
  const struct {
    std::u16string_view text;
    std::optional<double> number, german;
  } cases[] = {
      {u"+5", 5, 5},
      {u"1e3", 1000, 1000},
      {u" 12.5 m", 12.5, 12.5},
      {u"1000.500,", 1000.5, 1000.5},
      {u"1.234", 1.234, 1.234},
      {u"12,5", {}, 12.5},
      {u"1.234,5", {}, {}},
      {u"nan", {}, {}},
      {u"-.5", -0.5, -0.5},
      {u"1 234", {}, {}},
      {u"1'234", {}, {}},
      {u"5.", 5, 5},
      {u"", {}, {}},
      {u"1e999", {}, {}},
      {u"7e", 7, 7},
      {u"12.5m2", 12.5, 12.5},
      // A part of these would be another place.
      {u"9\u00B0 30' 15\"", {}, {}},
      {u"48\u00B0 12'", {}, {}},
      {u"5' 6\"", {}, {}},
      {u"1  234", {}, {}},
      {u"1.5D+03", {}, {}},
      {u"1.5d3", {}, {}},
      {u"100-", {}, {}},
      {u"9.5 W", {}, {}},
      {u"9.5 E", 9.5, 9.5},
      {u"100.05 oak 12", 100.05, 100.05},
  };
  for (const auto& [text, number, german] : cases) {
    EXPECT_EQ(common::ReadNumber(text, u"."), number) << os::ToUtf8(text);
    EXPECT_EQ(common::ReadNumber(text, u","), german) << os::ToUtf8(text);
  }
}

TEST(ColumnLayout, SplitsAndJoinsColumns) {
  std::vector<Column> columns = {{0, 0, 10}, {0, 10, 5}};
  // The column from 0 to 10 is split at 4: it keeps 4, and the new one gets the remaining 6 in
  // place of -1.
  EXPECT_TRUE(InsertColumn({2, 4, -1}, &columns));
  EXPECT_EQ(columns, (std::vector<Column>{{0, 0, 4}, {2, 4, 6}, {0, 10, 5}}));
  // A column already starts at 10.
  EXPECT_FALSE(InsertColumn({0, 10, -1}, &columns));
  // Behind the last column there is nothing to split, so the width stays -1.
  EXPECT_TRUE(InsertColumn({0, 20, -1}, &columns));
  EXPECT_EQ(columns.back(), (Column{0, 20, -1}));
  // The left neighbour takes over the width: 4 + 6 = 10.
  RemoveColumn(1, &columns);
  EXPECT_EQ(columns[0], (Column{0, 0, 10}));
}

// Whatever stands in a file, it is lines with values.
TEST(LineValues, AnyBytesAreLines) {
  // A fixed seed, so a failure comes back in each run.
  std::mt19937 random(30);
  const std::string_view pieces[] = {
      "P1", "12.5", ",", "1e9999999999", "\xFF\xFE", "\xEF\xBB\xBF", "\r", "\n", "\0", " ", "-"};
  for (int file = 0; file < 2000; ++file) {
    std::string bytes;
    for (unsigned i = random() % 40; i > 0; --i) {
      random() % 3 ? bytes += pieces[random() % std::size(pieces)] : bytes += static_cast<char>(random());
    }
    const std::u16string text = common::DecodeText(bytes);
    // The widths -1 and 2147483647 test that adding them up does no harm.
    const LineLayout layouts[] = {{.separators = u",", .joinSeparators = true},
                                  {.fixed = true, .widths = {2, -1, 2147483647, 3}}};
    for (const TextLine& line : ReadLines(text, file % 2 ? u"P" : u"")) {
      for (const LineLayout& layout : layouts) {
        Values values;
        SplitLine(line.text, layout, &values);
        // A line of n characters has at most n separators and so at most n + 1 values.
        EXPECT_LE(values.size(), line.text.size() + 1);
        // The numbers aren't compared with anything; reading them just has to end normally.
        for (const std::u16string_view value : values) common::ReadNumber(value, u",");
      }
    }
  }
}

}  // namespace
