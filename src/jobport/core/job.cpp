/*
 * Turns the labels of a survey file into a Job whose items refer to each other by index. ReadLine
 * takes a line apart; a name label moves the current point, setup and sight, and the values behind
 * it go to these until the next name. Units, date and rod height run along the same way, a record
 * changing them for what follows. FindUnits has to come before the first ReadLine if values ahead
 * of the units record are to be read in its units. Trouble goes to the report through Tell and
 * doesn't stop the reading.
 */
#include "jobport/core/job.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "common/field_files/lines.h"
#include "common/field_files/read_number.h"
#include "os/numbers.h"
#include "os/text.h"

namespace jobport {
namespace {

std::optional<double> ParseNumber(std::string_view text) {
  return common::ReadNumber(os::FromAnsi(text), u".");
}

// 2 names a station, 5 and 62 a target: see ReadName.
bool IsName(int label) { return label == 2 || label == 5 || label == 62; }

// The cast lets letters beyond ASCII pass: as negative chars they would count as control
// characters.
bool IsText(std::string_view value) {
  return std::ranges::none_of(value,
                              [](char character) { return static_cast<unsigned char>(character) < ' '; });
}

// So many digits from `at` on.
std::optional<int> Digits(std::string_view text, std::size_t at, std::size_t count) {
  int number = 0;
  // Has to come first: substr throws when `at` lies behind the end.
  if (text.size() < at + count) return {};
  for (const char digit : text.substr(at, count)) {
    if (digit < '0' || digit > '9') return {};
    number = number * 10 + (digit - '0');
  }
  return number;
}

}  // namespace

std::optional<double> ReadSexagesimal(std::string_view text) {
  const auto number = ParseNumber(text);
  const std::size_t point = text.find('.');
  if (!number || point == text.npos) return number;
  std::string decimals;
  for (const char digit : text.substr(point + 1)) {
    if (digit < '0' || digit > '9') break;
    decimals += digit;
  }
  // Missing digits are zeros on the right: 12.3 is 12 degrees 30 minutes, not 3.
  decimals.append(4 - std::min<std::size_t>(4, decimals.size()), '0');
  const double minutes = *Digits(decimals, 0, 2);
  // Digits behind the fourth are a fraction of the seconds: decimals 30155 give "15" + "." + "5" +
  // "0", 15.5 seconds. The last zero leaves a digit behind the point when there are just four.
  const double seconds = *os::ParseNumber(decimals.substr(2, 2) + "." + decimals.substr(4) + "0");
  constexpr int kMost = 60;  // instruments round up to it
  // 60 itself passes and carries over in the sum: 12.5960 becomes 12 + 59/60 + 60/3600 = 13
  // degrees.
  if (minutes > kMost || seconds > kMost) return {};
  // The sign is put back at the end, from the number: in -0.30 the whole degrees are 0 and would
  // lose it, and the result is -0.5.
  const double degrees = std::trunc(std::fabs(*number)) + minutes / 60 + seconds / 3600;
  return std::signbit(*number) ? -degrees : degrees;
}

JobReader::JobReader(FileUnits units, double foot, std::optional<os::DateTime> date, Report report)
    : usual_(units), foot_(foot), report_(std::move(report)), units_(units), dated_(date.has_value()) {
  if (!date) return;
  time_ = *date;
  job_.dates.push_back(time_);
  date_ = 0;
}

void JobReader::Tell(const Label& label, std::string_view what, bool lost) {
  // In a file of another kind a name can be as long as the file, and anything stands in it.
  std::string text = "Line No: " + std::to_string(line_) + ", label " + label.name.substr(0, kLongestValue) +
                     ": " + std::string(what);
  std::ranges::replace_if(
      text, [](char character) { return character >= 0 && character < ' '; }, '?');
  report_(text, lost);
}

bool JobReader::FindUnits(std::string_view text) {
  // "23" may also stand inside a value, as in 37=123.5, so the whole line is taken apart before it
  // counts. A line without the record is passed over as a whole.
  for (std::size_t at = text.find("23"); at != text.npos; at = text.find("23", at)) {
    const std::size_t start = text.find_last_of("\r\n", at) + 1;  // 0 in the first line
    const std::size_t end = std::min(text.find_first_of("\r\n", at), text.size());
    LabelReader labels(text.substr(start, end - start));
    for (Label label; labels.Next(&label);) {
      if (label.number != 23 || label.value.size() < 4) continue;
      const Report silent = [](std::string_view, bool) {};
      // A reader of its own, and a silent one: the record comes by again in ReadLine, which does
      // the telling.
      JobReader reader(usual_, foot_, {}, silent);
      reader.ReadUnits(label);
      units_ = reader.units_;
      return true;
    }
    at = end;
  }
  return false;
}

void JobReader::ReadLine(std::string_view line, std::size_t number) {
  line_ = number;
  LabelReader labels(line);
  for (Label label; labels.Next(&label);) {
    if (!label.isLabel) {
      Tell(label, "There is no such label. Skipped.", true);
    } else if (IsName(label.number)) {
      ReadName(label);
    } else if (label.value.empty()) {
      Tell(label, "There is no value.", false);
    } else if (label.value.size() > kLongestValue) {
      Tell(label, "The value has more than 17 characters. Skipped.", true);
    } else {
      Read(label);
    }
  }
}

void JobReader::Read(const Label& label) {
  switch (label.number) {
    case 4:
      return AddFeature(label);
    case 3:
    case 6:
    case 7:
    case 8:
    case 9:
    case 37:
    case 38:
    case 39:
      return ReadNumber(label);
    case 23:
      return ReadUnits(label);
    case 51:
    case 52:
      return ReadDate(label);
    default:
      Tell(label, "Not supported. Value: " + label.value, false);
  }
}

// ---- points

template <class T>
int JobReader::Add(std::vector<T>* all, T item, Job::Kind kind) {
  // Indexes, not pointers, link the items, since push_back may move them. `order` keeps the
  // sequence across the separate vectors.
  const int index = static_cast<int>(all->size());
  all->push_back(std::move(item));
  job_.order.emplace_back(kind, index);
  return index;
}

int JobReader::FindPoint(const std::string& name) {
  // A known name gives the point that it had before, with the date of its first appearance.
  const auto [place, isNew] = named_.try_emplace(name, 0);
  if (isNew) place->second = Add(&job_.points, {name, date_}, Job::Kind::kPoint);
  return place->second;
}

void JobReader::ReadName(const Label& label) {
  // What comes next belongs to this point, also when it has no name: never to the one before.
  point_ = coordinate_ = sight_ = -1;
  // The old setup ends even if the new station's name is unusable. Otherwise the targets behind it
  // would be tied to the wrong station.
  if (label.number == 2) setup_ = -1;
  if (label.value.empty()) return Tell(label, "There is no name. The point is skipped.", true);
  if (label.value.size() > kLongestValue) {
    return Tell(label, "The name has more than 17 characters. The point is skipped.", true);
  }
  if (!IsText(label.value)) return Tell(label, "The name isn't text. The point is skipped.", true);
  point_ = FindPoint(label.value);
  if (label.number == 2) {
    setup_ = Add(&job_.setups, {point_, date_}, Job::Kind::kSetup);
  } else if (setup_ >= 0) {
    // A known target gets a new sight each time, starting with the last rod height. Without a
    // setup the name makes just a point, which can still take coordinates and codes.
    sight_ = Add(&job_.sights, {point_, setup_, date_, rodHeight_}, Job::Kind::kSight);
  }
}

void JobReader::AddFeature(const Label& label) {
  // A 37, 38 or 39 behind a code starts another coordinate of the same point.
  coordinate_ = -1;
  if (!IsText(label.value)) return Tell(label, "The code isn't text. Skipped.", true);
  if (point_ < 0) return Tell(label, "There is no point for the code. Skipped.", true);
  Add(&job_.features, {label.value, point_}, Job::Kind::kFeature);
}

// ---- values

void JobReader::ReadNumber(const Label& label) {
  const bool isAngle = label.number == 7 || label.number == 8;
  const bool hasMinutes = isAngle && units_.sexagesimal;
  const auto value = hasMinutes ? ReadSexagesimal(label.value) : ParseNumber(label.value);
  if (!value) {
    const std::string expected = hasMinutes ? "angle in degrees, minutes and seconds" : "number";
    return Tell(label, "\"" + label.value + "\" is no " + expected + ". Skipped.", true);
  }
  // The pointer holds until the end: nothing below adds a sight. The two checks that follow guard
  // its use for 7 to 9 and that of point_ for 37 to 39.
  Job::Sight* const sight = sight_ >= 0 ? &job_.sights[sight_] : nullptr;
  if (!sight && label.number >= 7 && label.number <= 9)
    return Tell(label, "There is no station or no target for it. Skipped.", true);
  if (point_ < 0 && label.number >= 37) return Tell(label, "There is no point for it. Skipped.", true);
  switch (label.number) {
    case 3:
      if (setup_ >= 0)
        Put(label, job_.setups[setup_].station, *value * units_.metres,
            &job_.setups[setup_].instrumentHeight);
      break;
    case 6:
      return PutRodHeight(label, *value * units_.metres, sight);
    case 7:
      return Put(label, point_, *value * units_.gons, &sight->direction);
    case 8:
      return Put(label, point_, *value * units_.gons, &sight->zenith);
    case 9:
      return Put(label, point_, *value * units_.metres, &sight->slopeDistance);
    case 37:
      return PutPlace(label, 1, *value);
    case 38:
      return PutPlace(label, 0, *value);
    case 39:
      return PutPlace(label, 2, *value);
  }
}

// The last value counts. But where the next name got lost, it is that of another point.
template <class T>
void JobReader::Put(const Label& label, int point, T value, std::optional<T>* place) {
  // Compared after conversion; the same value again is no news. `point` must be a valid index, for
  // its name is told.
  if (*place && **place != value) {
    Tell(label,
         "\"" + job_.points[point].name +
             "\" had another value. Perhaps the name of the next point is missing.",
         true);
  }
  *place = value;
}

// It stands before the readings or behind them. Where it did the former, one behind them may mean the next
// point.
void JobReader::PutRodHeight(const Label& label, double metres, Job::Sight* sight) {
  // With 6=1.5, readings, then 6=1.8 for one target, the first sets rodsComeFirst_ and the second
  // is told. It is still stored, here and for the sights to come.
  const bool isBehind = sight && (sight->direction || sight->zenith || sight->slopeDistance);
  if (!isBehind) {
    rodsComeFirst_ = true;
  } else if (rodsComeFirst_ && sight->rodHeight != metres) {
    Tell(label,
         "\"" + job_.points[sight->target].name +
             "\" gets another height behind its readings. Perhaps it is that of the next point.",
         true);
  }
  rodHeight_ = metres;
  if (sight) sight->rodHeight = metres;
}

void JobReader::PutPlace(const Label& label, std::size_t part, double value) {
  // The first of 37, 38 and 39 opens the coordinate, the others fill it. Unlike other lengths, the
  // value stays as read, with its factor beside it.
  if (coordinate_ < 0) coordinate_ = Add(&job_.coordinates, {point_, {}}, Job::Kind::kCoordinate);
  Put(label, point_, {value, units_.metres}, &job_.coordinates[coordinate_].position[part]);
}

// The third digit is that of lengths, the fourth that of angles.
void JobReader::ReadUnits(const Label& label) {
  // The digits below are read by index, so a shorter value leaves the units as they are.
  if (label.value.size() < 4) return;
  units_.metres = label.value[2] == '2' ? foot_ : 1;
  units_.sexagesimal = label.value[3] == '2';
  switch (label.value[3]) {
    case '1':
      units_.gons = 1;
      break;
    case '2':
    case '3':
      // A right angle is 100 gon: 90 / 0.9 here, 1600 * 400 / 6400 for '4'. ReadSexagesimal
      // returns degrees, so '2' shares the factor of '3'.
      units_.gons = 1 / 0.9;
      break;
    case '4':
      units_.gons = 400.0 / 6400;
      break;
    case '7':
      units_.gons = 200 / std::numbers::pi;
      break;
    default:
      units_.gons = usual_.gons;
      Tell(label, "The unit of angles isn't known. They are read in the one of the settings.", true);
  }
}

// 51=YYYY.MMDD, 52=HH.MMSS. Each keeps the other's part.
void JobReader::ReadDate(const Label& label) {
  const std::string& text = label.value;
  const bool isDay = label.number == 51;
  const std::size_t point = isDay ? 4 : 2;
  const auto first = Digits(text, 0, point), second = Digits(text, point + 1, 2),
             third = Digits(text, point + 3, 2);
  // text[point] is looked at last: once all three parts are there, the text is long enough.
  // 52=14.3005 gives 14, 30 and 5.
  const bool complete = first && second && third && text[point] == '.';
  if (complete && isDay && os::IsDay(*first, *second, *third)) {
    time_.year = *first;
    time_.month = *second;
    time_.day = *third;
    dated_ = true;
  } else if (complete && !isDay && *first < 24 && *second < 60 && *third < 60) {
    time_.hour = *first;
    time_.minute = *second;
    time_.second = *third;
  } else {
    return Tell(label, "\"" + text + (isDay ? "\" is no date. Skipped." : "\" is no time. Skipped."), true);
  }
  // A time before any day is only kept in time_; the next 51 takes it along.
  if (!dated_) return;
  // Each record adds an entry instead of changing the last, which earlier points and setups may
  // refer to. So 51 and then 52 make two.
  date_ = static_cast<int>(job_.dates.size());
  job_.dates.push_back(time_);
}

}  // namespace jobport
