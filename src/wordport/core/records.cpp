/*
 * Turns the words of one line into a record, of a point or of a code, by asking the WordReader
 * until it has no more. For points the loop only sorts readings; once the line is complete it is
 * decided whose the coordinates and the instrument height are, and Complete derives slope distance
 * and zenith angle. Codes keep texts, not numbers. A word that can't be read ends either with the
 * reader's result, and the record then holds just what came before it.
 */
#include "wordport/core/records.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace wordport {
namespace {

constexpr double kRadiansPerGon = std::numbers::pi / 200;

// Slope distance and zenith angle of instruments that reduce their distances.
void Complete(std::optional<double> horizontal, std::optional<double> rise, PointRecord* record) {
  if (horizontal) {
    std::optional<double> slope;
    if (rise) {
      slope = std::hypot(*horizontal, *rise);
    } else if (record->zenith) {
      // The sine is negative in the second face, hence fabs. 10 m at 50 gon give 10 / 0.7071 =
      // 14.142 m; close to 0 or 200 gon no slope distance follows.
      const double sine = std::fabs(std::sin(*record->zenith * kRadiansPerGon));
      if (sine > 1e-9) slope = *horizontal / sine;
    }
    if (slope) record->slopeDistance = slope;
    // A slope distance that the line has itself stays when none can be computed, and then nothing
    // is lost.
    record->lostDistance = !record->slopeDistance;
  }
  if (rise && record->slopeDistance) {
    // 30 m across and 40 m up make a slope of 50 m and acos(0.8), 40.97 gon, or 359.03 in the
    // second face. A rise longer than the slope, or both zero, gives NaN, and the zenith angle
    // stays as read.
    const double zenith = std::acos(*rise / *record->slopeDistance) / kRadiansPerGon;
    // The direction is one of the second face, too, and only the zenith angle tells so.
    const bool isSecondFace = record->zenith.value_or(0) > 200;
    if (std::isfinite(zenith)) record->zenith = isSecondFace ? 400 - zenith : zenith;
  }
}

}  // namespace

WordResult ReadPoint(const Word& first, WordReader* words, PointRecord* record) {
  *record = {.name = first.text};
  common::FilePosition target, station;
  std::optional<double> horizontal, rise;
  Word word;
  WordResult result;
  while ((result = words->Next(&word)) == WordResult::kWord) {
    switch (word.index) {
      case kDirection:
        record->direction = Gons(word);
        break;
      case kZenith:
        record->zenith = Gons(word);
        break;
      case kSlopeDistance:
        record->slopeDistance = Metres(word);
        break;
      case kHorizontalDistance:
        horizontal = Metres(word);
        break;
      case kHeightDifference:
        rise = Metres(word);
        break;
      case kRodHeight:
        record->rodHeight = Metres(word);
        break;
      case kInstrumentHeight:
        record->instrumentHeight = Metres(word);
        break;
      default:
        break;
    }
    if (word.index >= kEasting && word.index < kRodHeight) {
      // Words 81 to 86: 85 makes part 4, the second coordinate of the station.
      const auto part = static_cast<std::size_t>(word.index - kEasting);
      common::FileLength place;
      place.value = Divided(word, &place.metres);
      (part < 3 ? target : station)[part % 3] = place;
    }
    if (word.index >= kFirstRemark && word.index <= kLastRemark) {
      if (word.index > kFirstRemark) record->remarks += '"';
      record->remarks += "WI" + std::to_string(word.index) + ":\"" + word.text;
    }
  }
  if (result != WordResult::kEnd) return result;
  // Words that nobody reads, such as 25, make none: stations have them, too.
  const bool sighted = record->direction || record->zenith || record->slopeDistance || horizontal || rise;
  // Beside a sight, station words tell where it was made from.
  const bool ofTarget = sighted || std::ranges::any_of(target, [](const auto& part) { return !!part; });
  record->position = ofTarget ? target : station;
  record->ofStation = !ofTarget && std::ranges::any_of(station, [](const auto& part) { return !!part; });
  // In a line with a sight, word 88 belongs to the place sighted from. Left in instrumentHeight,
  // it would make the target a station.
  if (sighted) record->heightOfOrigin = std::exchange(record->instrumentHeight, std::nullopt);
  record->ofInstrument = !ofTarget || record->instrumentHeight || sighted;
  record->measured = sighted || record->rodHeight || !record->remarks.empty();
  Complete(horizontal, rise, record);
  return result;
}

// Of features that codes 5 and 27 make, a trunk of 0.35 would be one of 35. Other codes have millimetres,
// also where people type "0.350".
static std::string AttributeOf(const Word& word) {
  const bool isExported = word.text.starts_with("+0.") || word.text.starts_with("+0,");
  if (isExported) return word.text.substr(1);
  const std::size_t start = word.data.find_first_not_of('0');
  // 00000.35 has its point right behind the zeros and a digit after it, so it comes back as 0.35
  // although its text is 35. A field of zeros has no start, which the test for "0" keeps out.
  const bool isFraction = word.text != "0" && word.data.find_first_of(".,", start) == start &&
                          word.data.find_first_of("0123456789", start + 1) == start + 1;
  return isFraction ? (word.negative ? "-0" : "0") + std::string(word.data.substr(start)) : word.text;
}

WordResult ReadCode(const Word& first, WordReader* words, CodeRecord* record) {
  *record = {.name = first.text};
  const bool makesFeatures = first.text == "5" || first.text == "27";
  Word word;
  WordResult result;
  while ((result = words->Next(&word)) == WordResult::kWord) {
    if (word.index < kFirstInfo || word.index > kLastInfo) continue;
    const bool isAttribute = makesFeatures && word.index != kFirstInfo;  // that one is their name
    record->infos[word.index - kFirstInfo] = isAttribute ? AttributeOf(word) : word.text;
  }
  return result;
}

}  // namespace wordport
