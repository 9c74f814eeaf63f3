/*
 * Takes lines apart into words and puts lines together from them. First has to be called once, for
 * the word with the record's number, then Next until it tells kEnd; both skip blanks and leave the
 * checks of the field to ReadData. Numbers stay undivided in Word until Metres, Gons or Divided
 * apply the unit digit. RecordText writes the same layout the other way round, while FittedText
 * and LosesItsStart deal with what the reader drops at the start of a value.
 */
#include "wordport/core/words.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "common/field_files/read_number.h"
#include "os/numbers.h"
#include "os/text.h"

namespace wordport {
namespace {

constexpr std::size_t kHead = 7;  // characters before the value

bool IsDigit(char character) { return character >= '0' && character <= '9'; }
bool IsBlank(char character) { return character == ' ' || (character >= '\t' && character <= '\r'); }

bool IsNumeric(int index) {
  return index == kDirection || index == kZenith || (index >= kSlopeDistance && index <= kHeightDifference) ||
         index == 58 || (index >= kEasting && index <= kInstrumentHeight);
}

double Divisor(char unit) {
  switch (unit) {
    case '0':
    case '1':
    case '5':
      return 1000;
    case '6':
    case '7':
      return 10000;
    case '2':
    case '3':
    case '4':
    case '8':
      return 100000;
    default:
      return 1;
  }
}

// DDDMMSSs. Taken apart as a whole number: a fraction of a degree would lose whole minutes.
double Degrees(double number) {
  // 12345300 is 123 degrees, 45 minutes and 30.0 seconds: 45300 / 1000 gives the 45, and the last
  // three digits, 300, are tenths of a second, 36000 to a degree. trunc and fmod keep the sign, so
  // the parts of a negative angle add up.
  const double minutes = std::trunc(std::fmod(number, 100000) / 1000);
  return std::trunc(number / 100000) + minutes / 60 + std::fmod(number, 1000) / 36000;
}

}  // namespace

WordResult WordReader::First(Word* word) {
  *word = {};
  rest_.remove_prefix(std::min(rest_.find_first_not_of(' '), rest_.size()));
  if (rest_.empty()) return WordResult::kEnd;
  if (width_ == 16) {
    if (rest_[0] != '*') return WordResult::kCorrupt;
    rest_.remove_prefix(1);
  }
  if (!rest_.starts_with("11") && !rest_.starts_with("41")) return WordResult::kCorrupt;
  return ReadData(word);
}

WordResult WordReader::Next(Word* word) {
  *word = {};
  rest_.remove_prefix(std::min(rest_.find_first_not_of(' '), rest_.size()));
  if (rest_.empty()) return WordResult::kEnd;
  // A digit in third place belongs to a record's number, which only the first word of a line has.
  // The size is tested first because the unit is read before ReadData checks the length.
  if (rest_.size() < kHead || IsDigit(rest_[2])) return WordResult::kCorrupt;
  word->unit = rest_[5];
  return ReadData(word);
}

WordResult WordReader::ReadData(Word* word) {
  const std::size_t length = kHead + width_;
  if (rest_.size() < length || !IsDigit(rest_[0]) || !IsDigit(rest_[1])) return WordResult::kCorrupt;
  if (rest_[6] != '+' && rest_[6] != '-') return WordResult::kCorrupt;
  if (rest_.size() > length && !IsBlank(rest_[length])) return WordResult::kCorrupt;
  word->index = (rest_[0] - '0') * 10 + (rest_[1] - '0');
  word->negative = rest_[6] == '-';
  std::string_view data = rest_.substr(kHead, width_);
  // The cast keeps bytes above 127, which can be negative as char, from counting as control
  // characters.
  if (std::ranges::any_of(data, [](char character) { return static_cast<unsigned char>(character) < ' '; })) {
    return WordResult::kCorrupt;
  }
  // A digit got lost on the way, and the blank behind the word took its place.
  if (IsNumeric(word->index) && data[0] == '0' && data.find(' ') == width_ - 1) return WordResult::kCorrupt;
  word->data = data;
  // 00000ST1 becomes ST1 and 00000.35 becomes 35; nothing but zeros and points becomes "0".
  data.remove_prefix(std::min(data.find_first_not_of("0."), data.size()));
  word->text = data.empty() ? "0" : data;
  // From here on the word counts as read: kNoNumber leaves the reader behind it, kCorrupt in front
  // of it.
  rest_.remove_prefix(std::min(length + 1, rest_.size()));
  if (!IsNumeric(word->index)) {
    // Of offsets and other texts that are numbers; names have none.
    const bool signedText = word->index == kCode || (word->index >= kFirstInfo && word->index <= kLastInfo);
    if (word->negative && signedText && !data.empty()) word->text.insert(0, 1, '-');
    return WordResult::kWord;
  }
  const auto number = os::ParseNumber(word->text);
  if (!number || !std::isfinite(*number)) return WordResult::kNoNumber;
  word->number = word->negative ? -*number : *number;
  return WordResult::kWord;
}

// ---- units

double Divided(const Word& word, double* metres) {
  switch (word.unit) {
    case '0':
    case '6':
    case '8':
      *metres = 1;
      break;
    case '1':
    case '7':
      *metres = kUSSurveyFoot;
      break;
    default:
      *metres = 0;
  }
  return word.number / Divisor(word.unit);
}

double Metres(const Word& word) {
  double metres = 0;
  const double value = Divided(word, &metres);
  // 3937 with unit 1 is 3.937 feet, and times 1200 / 3937 that makes 1.2 m.
  return metres > 0 ? value * metres : value;
}

double Gons(const Word& word) {
  double angle = word.number / Divisor(word.unit);
  if (word.unit == '3') angle /= 0.9;
  // Unit 4 starts again from the undivided number, since Degrees needs its digits in place.
  if (word.unit == '4') angle = Degrees(word.number) / 0.9;
  angle = std::fmod(angle, 400);
  return angle < 0 ? angle + 400 : angle;
}

// ---- writing

RecordText::RecordText(std::size_t width, int index, std::size_t number, std::u16string_view name)
    : width_(width) {
  char head[16];
  // Four digits keep the head at the length that the reader expects, so 0000 follows 9999.
  std::snprintf(head, sizeof(head), "%s%d%04d+", width == 16 ? "*" : "", index,
                static_cast<int>(number % 10000));
  text_ = os::FromUtf8(head);
  AddFilled(name);
}

void RecordText::AddFilled(std::u16string_view text) {
  // A longer text is neither cut nor refused and would push the words behind it out of place, so
  // callers check the length before.
  text_.append(width_ - std::min(width_, text.size()), u'0').append(text) += u' ';
}

bool RecordText::AddNumber(int index, char16_t unit, double value) {
  const std::string digits = os::FixedNumberText(std::round(std::fabs(value)), 0);
  // Tested before anything is added, so the line is unchanged when this fails.
  if (digits.size() > width_) return false;
  text_ += os::Digits(index) + u"..." + unit + (std::signbit(value) ? u'-' : u'+');
  AddFilled(os::FromUtf8(digits));
  return true;
}

void RecordText::AddText(int index, std::u16string_view text) {
  // The sign is a plus even for "-125": its minus stays in the field, 0000-125, where ReadData
  // keeps it.
  text_ += os::Digits(index) + u"....+";
  AddFilled(text);
}

bool LosesItsStart(std::u16string_view text) {
  return text.size() > 1 && (text.front() == u'0' || text.front() == u'.');
}

std::u16string PlainText(std::u16string_view text) {
  std::u16string plain(text);
  std::ranges::replace_if(
      plain, [](char16_t character) { return character < u' '; }, u' ');
  return plain;
}

std::u16string FittedText(std::u16string_view text, std::size_t width, bool* cut) {
  std::u16string fitted = PlainText(text);
  // Whoever reads it drops zeros and points at the start: 0.5 would be 5.
  if (fitted.starts_with(u"0.") || fitted.starts_with(u"0,")) fitted.insert(0, 1, u'+');
  const std::size_t point = fitted.find_first_of(u".,");
  if (fitted.size() > width && point != fitted.npos && point <= width) {
    const bool isNumber = os::IsDigit(fitted.back()) &&
                          fitted.find_first_not_of(u"0123456789+-.,eE") == fitted.npos;  // and nothing else
    if (const auto number = common::ReadNumber(fitted, u","); number && isNumber) {
      // 1234.56789 has its point at 4, which leaves 8 - 5 = 3 decimals in a field of 8: 1234.568.
      // For +0.123456789 there are 5, and the plus, put back in front, makes it +0.12346.
      const auto decimals = static_cast<int>(width - std::min(point + 1, width));
      const std::u16string sign(fitted.starts_with(u'+') ? 1 : 0, u'+');
      const char16_t decimalSign = fitted[point];
      fitted = sign + os::FromUtf8(os::FixedNumberText(*number, decimals));
      std::ranges::replace(fitted, u'.', decimalSign);
    }
  }
  *cut = fitted.size() > width;
  return fitted.substr(0, width);
}

}  // namespace wordport
