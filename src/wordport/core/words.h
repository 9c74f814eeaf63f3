// JEX files, as total stations write them: a record in each line, made of words.
//
//   110001+00000ST1 84...0+02000000 88...0+00001550
//   |  |  ||        |    | the last character tells the unit
//   |  |  |value, 8 characters wide, filled with zeros on the left
//   |  |  sign
//   |  number of the record, in its first word only
//   what the word says
//
// In files with 16 characters each record begins with "*". A record begins with word 11, a point, or word 41,
// a code. Zeros and points at the start of a value don't count, in names neither.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace wordport {

enum WordIndex : int {
  kPoint = 11,
  kDirection = 21,
  kZenith = 22,
  kSlopeDistance = 31,
  kHorizontalDistance = 32,
  kHeightDifference = 33,
  kCode = 41,
  kFirstInfo = 42,
  kLastInfo = 49,
  kFirstRemark = 71,
  kLastRemark = 79,
  kEasting = 81,
  kStationEasting = 84,
  kRodHeight = 87,
  kInstrumentHeight = 88,
};

inline constexpr double kUSSurveyFoot = 1200.0 / 3937;  // in metres

struct Word {
  int index = 0;
  char unit = '.';
  bool negative = false;
  std::string_view data;  // the whole field, in its line
  std::string text;
  double number = 0;  // of words with numbers: with the sign, not divided yet
};

enum class WordResult { kWord, kEnd, kCorrupt, kNoNumber };

// The words of one line.
class WordReader {
 public:
  // `width`: 8 or 16. `line` without its end.
  WordReader(std::string_view line, std::size_t width) : rest_(line), width_(width) {}
  WordResult First(Word* word);
  WordResult Next(Word* word);

 private:
  WordResult ReadData(Word* word);

  std::string_view rest_;
  std::size_t width_;
};

// What a number means, by its unit digit. Numbers without a unit that fits are only divided.
double Metres(const Word& word);
double Gons(const Word& word);  // from 0 up to 400
// For coordinates, which keep their unit: the number divided, and the metres of a unit, 0 when it tells none.
double Divided(const Word& word, double* metres);

// One line on its way into a file.
class RecordText {
 public:
  // `name` fits into `width`.
  RecordText(std::size_t width, int index, std::size_t number, std::u16string_view name);
  // `value` in units of the last digit. False: it has more digits than there is room for.
  bool AddNumber(int index, char16_t unit, double value);
  void AddText(int index, std::u16string_view text);  // fits, too
  std::u16string Line() const { return text_ + u"\r\n"; }

 private:
  void AddFilled(std::u16string_view text);

  std::size_t width_;
  std::u16string text_;
};

// Whether a reader makes another text of it: "01" comes back as "1".
bool LosesItsStart(std::u16string_view text);

// With blanks for characters that would end a line.
std::u16string PlainText(std::u16string_view text);
// A text as it can stand in a word. Numbers are rounded until they fit, other texts cut, which `cut` tells.
std::u16string FittedText(std::u16string_view text, std::size_t width, bool* cut);

}  // namespace wordport
