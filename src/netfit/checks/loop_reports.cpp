/*
 * Turns closed loops of stations into misclosures with test values and prints them as sections of
 * the report. The constructor indexes the used observations by directed station pair, and the
 * section methods fetch them through Between. Each section walks a loop leg by leg, the last leg
 * leading back to the first station, and adds up differences and variances before it writes the
 * totals. Legs of baselines and levelling are printed while they are computed, so the order of
 * calls is the order of the text in the shared sink.
 */
#include "netfit/checks/loop_reports.h"

#include <algorithm>
#include <cmath>

#include "netfit/approximation/reduce.h"
#include "netfit/format.h"

namespace netfit {
namespace {

using geodesy::kEarthRadius;
using geodesy::kPi;

double Square(double value) { return value * value; }
// The standard deviation is kept at 1e-32 or more, so that a variance of zero doesn't divide by
// zero; the result is then huge unless the misclosure is zero too. A misclosure of 0.012 with
// variance 0.000016 has a deviation of 0.004 and gives 3.
double Test(double misclosure, double variance) { return misclosure / std::max(std::sqrt(variance), 1e-32); }

// Widened before the shift, since shifting a 32-bit value by 32 is undefined. 1 to 2 gives
// 0x100000002 and 2 to 1 gives 0x200000001, so the two directions stay apart.
uint64_t Directed(uint32_t from, uint32_t to) { return uint64_t{from} << 32 | to; }

// Of a line of results. Only the first one says "Closing error", the others leave its column free.
std::string Label(std::string_view closingError, Text what) {
  // An empty first part is padded to the width of the translated text, so the second column stays
  // in place in any language.
  return Format("%*s %-6s", LoadText(Text::ClosingError).size(), closingError, what);
}

}  // namespace

// Keeps references to the run and its report, so both must outlive this object.
LoopReports::LoopReports(const Run& run) : run_(run), sink_(*run.report), nameWidth_(NameWidth(run)) {
  // Record 0 is left out, which lets SideBetween use 0 for "none". Going upwards keeps each list
  // ascending, and the choice of the lowest record there depends on it.
  for (uint32_t i = 1; i < run.observations.size(); ++i)
    if (const Observation& o = run.observations[i]; o.IsUsed()) records_[Directed(o.from, o.to)].push_back(i);
}

const LoopReports::Numbers& LoopReports::Between(uint32_t from, uint32_t to) const {
  // Returned by reference for pairs without records, so it has to outlive the call. Looking up
  // with find also keeps the map free of empty entries.
  static const Numbers none;
  const auto found = records_.find(Directed(from, to));
  return found != records_.end() ? found->second : none;
}

LoopReports::Numbers LoopReports::Between(uint32_t from, uint32_t to, Kind first) const {
  Numbers found;
  // Filtering keeps the ascending order of the list.
  for (uint32_t i : Between(from, to))
    if (run_.observations[i].IsUsed(0, first)) found.push_back(i);
  return found;
}

void LoopReports::WriteNames(size_t loop, const std::vector<uint32_t>& stations, size_t start) {
  // The 6 are the blank, the four digits and the colon after the word, so further lines begin
  // below the first name.
  const int indent = static_cast<int>(LoadText(Text::Loop).size()) + 6;
  Print(sink_, "\n%s %4u:", Text::Loop, loop + 1);
  for (size_t i = 0; i < stations.size(); ++i) {
    if (i > 0 && i % 4 == 0) Print(sink_, "\n%*s", indent, "");
    // Starts at `start` and wraps around: with four stations and start 3 the order is 3, 0, 1, 2.
    // A start equal to the count means 0.
    Print(sink_, " %16s", run_.Name(stations[(start + i) % stations.size()]));
  }
  Print(sink_, "\n");
}

void LoopReports::WriteValue(const std::string& label, const std::string& value, std::string_view unit) {
  // The line break comes first and none follows, so that WriteTest or a remark can continue the
  // line. The caller ends the last one.
  Print(sink_, "\n  %s  %13s %-3s", label, value, unit);
}

void LoopReports::WriteTest(std::string_view label, double test) {
  // The sign is printed, but the stars depend on the magnitude alone. An empty label is padded to
  // keep the values in one column.
  Print(sink_, "  %*s  %7.2f%s", LoadText(Text::WTest).size(), label, FitWidth(test, 7, 2),
        std::fabs(test) > run_.critical.w ? LoadText(Text::Stars) : "");
}

// ---- GPS baselines

// Writes what was measured between two stations, and its mean when there are several.
LoopReports::BaselineLeg LoopReports::WriteBaselines(uint32_t from, uint32_t to) {
  auto write = [&](std::string_view first, std::string_view second, const std::string& record,
                   const Vector3& v) {
    Print(sink_, "%*s %*s %8s %s %s %s %s\n", nameWidth_, first, nameWidth_, second, record,
          LengthText(run_, v[0], 13), LengthText(run_, v[1], 13), LengthText(run_, v[2], 13),
          run_.settings.linearUnit);
  };
  // Forward records come first and backward ones behind them; `forward` marks the place from which
  // the sign has to be turned.
  Numbers records = Between(from, to, Kind::Baseline);
  const size_t forward = records.size();
  for (uint32_t r : Between(to, from, Kind::Baseline)) records.push_back(r);
  // Each record has the same weight in the mean, whatever its precision.
  const double part = 1 / static_cast<double>(records.size());
  BaselineLeg leg;
  for (size_t k = 0; k < records.size(); ++k) {
    const Observation& o = run_.observations[records[k]];
    const double distance = std::hypot(o.value[0], o.value[1], o.value[2]);
    // With any of these set, the values are taken as a triangle packed by rows, whose diagonal
    // stands at 0, 2 and 5. Otherwise all three axes share a constant part plus one growing with
    // distance: 0.005 + 0.000001 * 2000 m = 0.007.
    const bool full = o.sd[2] != 0 || o.sd[3] != 0 || o.sd[4] != 0 || o.sd[5] != 0;
    const double common = o.sd[0] + o.sd[1] * distance;
    const Vector3 sd = full ? Vector3{o.sd[0], o.sd[2], o.sd[5]} : Vector3{common, common, common};
    Vector3 difference;
    for (int c = 0; c < 3; ++c) {
      // A baseline measured from `to` to `from` is turned round, so that all records add up in the
      // direction of the loop. The turned values are also the ones printed.
      difference[c] = k < forward ? o.value[c] : -o.value[c];
      leg.difference[c] += part * difference[c];
      // Variance of a mean of independent records: two with a deviation of 4 mm give 2 * (0.5 *
      // 4)² = 8 mm², thus 2.8 mm.
      leg.variance[c] += Square(part * sd[c]);
    }
    leg.length += part * distance;
    write(k == 0 ? run_.Name(from) : "", k == 0 ? run_.Name(to) : "", std::to_string(records[k]), difference);
  }
  if (records.size() > 1) write("", LoadText(Text::Average), "", leg.difference);
  return leg;
}

void LoopReports::Baselines(const StationLoops& loops, CLoopResultsPtrArray& results) {
  Print(sink_, "\n%s\n", Text::BaselineLoops);
  for (size_t i = 0; i < loops.size(); ++i) {
    const std::vector<uint32_t>& stations = loops[i];
    const double count = static_cast<double>(stations.size());
    Print(sink_, "\n%s %4u\n\n%*s %*s %8s %13s %13s %13s\n", Text::Loop, i + 1, nameWidth_, Text::From,
          nameWidth_, Text::To, Text::Record, "DX", "DY", "DZ");
    // Sums over the legs. The variances simply add up, which treats the legs as independent.
    BaselineLeg loop;
    double lat = 0, lon = 0;
    for (size_t j = 0; j < stations.size(); ++j) {
      const BaselineLeg leg = WriteBaselines(stations[j], stations[(j + 1) % stations.size()]);
      for (int c = 0; c < 3; ++c) {
        loop.difference[c] += leg.difference[c];
        loop.variance[c] += leg.variance[c];
      }
      loop.length += leg.length;
      // The mean position of the stations is where the horizon for the local components is set up
      // below.
      lat += run_.stations[stations[j]].lat / count;
      lon += run_.stations[stations[j]].lon / count;
    }
    const auto& [misclosure, variance, length] = loop;

    auto result = std::make_unique<CLoopResults>();
    result->stations = stations;
    result->nKind = static_cast<uint32_t>(Kind::Baseline);
    result->dX = misclosure[0];
    result->dY = misclosure[1];
    result->dZ = misclosure[2];
    // The caller gets magnitudes, while the report shows the same tests with their sign.
    result->dWx = std::fabs(Test(misclosure[0], variance[0]));
    result->dWy = std::fabs(Test(misclosure[1], variance[1]));
    result->dWz = std::fabs(Test(misclosure[2], variance[2]));
    result->dWCritical = run_.critical.w;
    // The result is given away here; what follows uses the sums of the loop instead.
    results.Add(std::move(result));

    const std::string& unit = run_.settings.linearUnit;
    const double total = std::hypot(misclosure[0], misclosure[1], misclosure[2]);
    // Both divisors are kept above zero. A closure of 0.02 m over 10000 m gives 1:500000 and 2
    // ppm; a perfect closure gives a gigantic ratio, which is printed as a bound instead.
    const double ratio = length / std::max(total, 1e-32), ppm = total / std::max(length, 1e-32) * 1e6;
    const size_t width = std::max(LoadText(Text::ClosingError).size(), LoadText(Text::Length).size());
    auto label = [&](Text text) { return Format("%-*s", width, text); };
    WriteValue(label(Text::ClosingError), LengthText(run_, total, 13), unit);
    Print(sink_, "  %13.4f %-3s   %s", FitWidth(ppm, 13, 4), Text::Ppm,
          ratio > 1e7 ? "(1:>10000000)" : Format("(1:%.0f)", ratio));
    WriteValue(label(Text::Length), LengthText(run_, length, 13), unit);
    Print(sink_, "\n");
    const Text axes[] = {Text::X, Text::Y, Text::Z};
    for (int c = 0; c < 3; ++c) {
      WriteValue(label(axes[c]), LengthText(run_, misclosure[c], 13), unit);
      WriteTest(LoadText(Text::WTest), Test(misclosure[c], variance[c]));
    }
    Print(sink_, "\n");
    const Matrix3 horizon = Horizon(std::sin(lat), std::cos(lat), std::sin(lon), std::cos(lon));
    const Vector3 local = Rotate(horizon, misclosure);
    // The variances of the three axes go in without covariances. The rotation mixes them, so the
    // local tests need the diagonal of the rotated matrix and can't reuse the tests above.
    const Matrix3 localVariance =
        RotateCovariance(horizon, {{{variance[0], 0, 0}, {0, variance[1], 0}, {0, 0, variance[2]}}});
    // The rotated vector holds north, east and height in this order, but east is printed first.
    for (const auto& [c, text] : {std::pair(1, Text::E), {0, Text::N}, {2, Text::HeightShort}}) {
      WriteValue(label(text), LengthText(run_, local[c], 13), unit);
      WriteTest(LoadText(Text::WTest), Test(local[c], localVariance[c][c]));
    }
    Print(sink_, "\n");
  }
}

// ---- levelled height differences

// Given, else that of the stations.
double LoopReports::LevelledDistance(const Observation& o) const {
  // Zero stands for a distance that wasn't given. The substitute is the straight line in space
  // between the station coordinates, heights included.
  if (o.sd[0] != 0) return o.sd[0];
  const Station &a = run_.stations[o.from], &b = run_.stations[o.to];
  const geodesy::Xyz p = run_.ellipsoid.ToXyz({a.lat, a.lon, a.h}),
                     q = run_.ellipsoid.ToXyz({b.lat, b.lon, b.h});
  return std::hypot(p.x - q.x, p.y - q.y, p.z - q.z);
}

// Writes what was levelled between two stations, forward and backward side by side. The height difference is
// the mean of both directions, however often each was run.
LoopReports::LevelledLeg LoopReports::WriteLevelling(uint32_t from, uint32_t to) {
  struct Runs {  // in one direction
    Numbers records;
    double mean = 0, variance = 0;
  } runs[] = {{Between(from, to, Kind::HeightDifference)}, {Between(to, from, Kind::HeightDifference)}};
  // The direction with fewer runs is filled up with blank columns, so the table has as many rows
  // as the longer one.
  const size_t rows = std::max(runs[0].records.size(), runs[1].records.size());
  const double all = static_cast<double>(runs[0].records.size() + runs[1].records.size());
  LevelledLeg leg;
  for (size_t k = 0; k < rows; ++k) {
    Print(sink_, "%*s %*s", nameWidth_, k == 0 ? run_.Name(from) : "", nameWidth_,
          k == 0 ? run_.Name(to) : "");
    for (Runs& run : runs) {
      if (k >= run.records.size()) {
        Print(sink_, " %6s %11s", "", "");
        continue;
      }
      const Observation& o = run_.observations[run.records[k]];
      // The instrument and target heights bring the reading down to the marks on the ground.
      const double rise = o.value[0] + o.instrumentHeight - o.targetHeight, distance = LevelledDistance(o);
      const double part = 1 / static_cast<double>(run.records.size());
      run.mean += part * rise;
      // The parts of the deviation, by root of distance, by distance and constant, are added
      // before squaring, so they count as one error and not as independent ones.
      run.variance +=
          Square(part * (o.sd[1] * std::sqrt(std::fabs(distance)) + o.sd[3] * distance + o.sd[2]));
      // Divided by the runs of both directions, so this ends as the mean distance of all of them.
      leg.length += distance / all;
      Print(sink_, " %6u %s", run.records[k], LengthText(run_, rise, 11));
    }
    if (rows > 1) Print(sink_, "\n");
  }
  // 1 or 2. A direction without runs has mean and variance 0 and drops out of the sums below.
  const double directions = !runs[0].records.empty() + !runs[1].records.empty();
  // The backward mean has the opposite sign, hence the subtraction: 1.234 forward and -1.236
  // backward give (1.234 + 1.236) / 2 = 1.235.
  leg.rise = (runs[0].mean - runs[1].mean) / directions;
  leg.variance = (runs[0].variance + runs[1].variance) / Square(directions);
  // With a single row the result of the leg follows on the same line; otherwise the means get a
  // line of their own first.
  if (rows > 1) {
    const bool backward = runs[1].records.size() > 1;  // a single run stands above
    Print(sink_, "%*s %6s %11s %6s %11s", 2 * nameWidth_ + 1, "", "",
          runs[0].records.empty() ? "" : LengthText(run_, runs[0].mean, 11), "",
          backward ? LengthText(run_, runs[1].mean, 11) : "");
  }
  Print(sink_, " %s %7.0f %s\n", LengthText(run_, leg.rise, 11), leg.length / run_.settings.linearUnitFactor,
        run_.settings.linearUnit);
  return leg;
}

void LoopReports::HeightDifferences(const StationLoops& loops, CLoopResultsPtrArray& results) {
  Print(sink_, "\n%s\n", Text::HeightDifferenceLoops);
  const std::string& unit = run_.settings.linearUnit;
  for (size_t i = 0; i < loops.size(); ++i) {
    const std::vector<uint32_t>& stations = loops[i];
    Print(sink_, "\n%s %4u\n%*s %*s %6s %11s %6s %11s %11s %7s\n\n", Text::Loop, i + 1, nameWidth_,
          Text::From, nameWidth_, Text::To, Text::Record, Text::Forward, Text::Record, Text::Backward,
          Text::Average, Text::Distance);
    double misclosure = 0, length = 0, variance = 0;
    for (size_t j = 0; j < stations.size(); ++j) {
      const LevelledLeg leg = WriteLevelling(stations[j], stations[(j + 1) % stations.size()]);
      misclosure += leg.rise;
      length += leg.length;
      variance += leg.variance;
    }
    const double test = Test(misclosure, variance);

    auto result = std::make_unique<CLoopResults>();
    result->stations = stations;
    result->nKind = static_cast<uint32_t>(Kind::HeightDifference);
    result->dZ = misclosure;
    result->dWz = std::fabs(test);
    // Stays in metres, unlike the printed length, which is divided by the unit factor.
    result->dLength = length;
    result->dWCritical = run_.critical.w;
    results.Add(std::move(result));

    const int head = static_cast<int>(Label("", Text::Height).size());
    // The 51 are the columns of a leg before its distance: 1 between the names, 19 for each
    // direction and 12 for the average. The tolerance is the misclosure at which the stars appear:
    // a critical value of 2 and a deviation of 3 mm give 6 mm.
    Print(sink_, "%*s %7.0f %s\n  %*s  %s %s", 2 * nameWidth_ + 51, Text::TotalTrajectLength,
          length / run_.settings.linearUnitFactor, unit, head, Text::Tolerance,
          LengthText(run_, run_.critical.w * std::sqrt(variance), 13), unit);
    WriteValue(Label(LoadText(Text::ClosingError), Text::Height), LengthText(run_, misclosure, 13), unit);
    WriteTest(LoadText(Text::WTest), test);
    // The decimal points stand below each other.
    const double root = std::max(std::sqrt(length * 0.001), 1e-32);
    // Millimetres per root of kilometres: 0.004 m over 4000 m is 4 / 2 = 2.00. The floor on the
    // root covers a length of zero.
    Print(sink_, "\n  %*s %13.2f %s\n", head - 1, "", FitWidth(std::fabs(misclosure) * 1000 / root, 13, 2),
          Text::SqrtKm);
  }
}

// ---- directions and distances

std::optional<LoopReports::Angle> LoopReports::AngleAt(uint32_t station, uint32_t before,
                                                       uint32_t after) const {
  const Numbers second = Between(station, after, Kind::Direction);
  // The first pair that fits wins, so repeated sets are not averaged. The record numbers go along,
  // because Close needs their precision and SideBetween prefers their distances.
  for (uint32_t a : Between(station, before, Kind::Direction))
    for (uint32_t b : second) {
      const Observation &p = run_.observations[a], &q = run_.observations[b];
      // Directions of different sets have different zero directions, so their difference would be
      // no angle.
      if (p.set[0] != q.set[0]) continue;
      const double value = q.value[0] - p.value[0];
      // Brings the angle from `before` to `after` into the range from 0 to 2 pi: 0.5 - 6.0 = -5.5
      // becomes 0.78.
      return Angle{a, b, value < 0 ? value + 2 * kPi : value};
    }
  return std::nullopt;
}

LoopReports::Side LoopReports::SideBetween(uint32_t station, uint32_t neighbour, uint32_t preferred) const {
  auto isHorizontal = [&](uint32_t record) {
    const DistanceUse use = UseOfDistance(run_.observations[record], 2);
    return use == DistanceUse::Horizontal || use == DistanceUse::Reduced;
  };
  // The distance measured together with the direction goes first, if it can be used in the plane.
  uint32_t chosen = preferred && isHorizontal(preferred) ? preferred : 0;
  if (!chosen)
    for (const Numbers* records : {&Between(station, neighbour), &Between(neighbour, station)}) {
      const auto found = std::find_if(records->begin(), records->end(), isHorizontal);
      // Each list yields its lowest usable record, and the lower of the two is taken, whichever
      // way it was measured.
      if (found != records->end() && (!chosen || *found < chosen)) chosen = *found;
    }
  // A length of 0 tells Close that there is no distance to divide by.
  if (!chosen) return {};
  const Observation& o = run_.observations[chosen];
  const double slope = o.value[1];
  Side side{HorizontalDistance(run_, o), Square(o.sd[2] + o.sd[3] * slope)};
  if (o.IsUsed(2, Kind::ZenithAngle)) {
    // The climb is meant from `station` to `neighbour`, so a record observed at the other end
    // changes its sign.
    side.climb = o.from == station ? TrigHeight(run_, o) : -TrigHeight(run_, o);
    const double rise = slope * std::cos(o.value[2]), k = run_.settings.refraction[o.set[2]];
    // Error of the slope distance carried to the horizontal: by the sine of the zenith angle, with
    // a small part for curvature and refraction. This scaling has to come before the next line,
    // whose part must not be scaled.
    side.variance *= Square(std::sin(o.value[2])) + Square((1 - k) * rise / (2 * kEarthRadius));
    // Error of the zenith angle, which acts through the height difference: a rise of 170 m and
    // 0.00001 rad give 1.7 mm. On level sights it vanishes.
    side.variance += Square(rise * (o.sd[4] + o.sd[5] / slope));
  }
  return side;
}

// The traverse begins at `start`, with its first side along the Y axis. The angle at `start` counts for the
// sum only. The higher a side the longer it is; all are brought to the level of `start`.
LoopReports::Traverse LoopReports::Close(const std::vector<uint32_t>& stations, size_t start,
                                         bool allAngles) const {
  const size_t count = stations.size();
  Traverse t;
  double azimuth = 0, sum = 0, height = 0;
  auto levelled = [&](const Side& side) {
    // Takes the height in the middle of the side, so `height` must still be that of the station
    // where `side` begins. At 637 m above the start, 1000 m shrink by about 0.1 m.
    return side.length * (1 - (height + side.climb / 2) / kEarthRadius);
  };
  // Station `start` comes last, as u == count. By then all sides are laid, and only its angle is
  // still added.
  for (size_t u = 1; u <= count; ++u) {
    const uint32_t before = stations[(start + u - 1) % count], station = stations[(start + u) % count],
                   after = stations[(start + u + 1) % count];
    const std::optional<Angle> angle = AngleAt(station, before, after);
    const Side back = SideBetween(station, before, angle ? angle->toBefore : 0);
    const Side next = SideBetween(station, after, angle ? angle->toAfter : 0);
    if (angle) {
      sum += angle->value;
      const Observation &a = run_.observations[angle->toBefore], &b = run_.observations[angle->toAfter];
      // The second part of the deviation is divided by the length of the side, so both lengths are
      // needed.
      if (back.length != 0 && next.length != 0)
        t.angleVariance += Square(a.sd[0] + a.sd[1] / back.length) + Square(b.sd[0] + b.sd[1] / next.length);
    }
    if (u == count) break;
    if (u == 1) {
      // `back` looks from the second station to the start. If that station lies 10 m higher, the
      // climb is -10 and the height 10, and levelled finds the middle at 10 - 5 = 5. The height
      // must therefore be set first.
      height = -back.climb;
      t.y = levelled(back);
    }
    // Turns round to look back, then by the angle. In a square with inside angles of pi / 2 the
    // azimuths are 0, 3/2 pi, 3 pi and 9/2 pi, which leads back to the start.
    azimuth += kPi + (angle ? angle->value : 0);
    const double x = std::sin(azimuth), y = std::cos(azimuth);
    t.x += levelled(next) * x;
    t.y += levelled(next) * y;
    // Only after the side was levelled from its lower end of the walk.
    height += next.climb;
    // The errors of the angles so far shift the side across its direction, the error of its length
    // shifts it along.
    t.xVariance += Square(next.length * y) * t.angleVariance + Square(x) * next.variance;
    t.yVariance += Square(next.length * x) * t.angleVariance + Square(y) * next.variance;
  }
  if (!allAngles) return t;
  // The angles inside make (n - 2) pi; those outside are counted backwards.
  const double excess = sum - (static_cast<double>(count) - 2) * kPi;
  // Outside angles of four stations make 6 pi, an excess of 4 pi, which gives 0. The remainder
  // brings the result between -pi and pi.
  t.angle = std::remainder(excess > 2 * kPi ? 4 * kPi - excess : excess, 2 * kPi);
  return t;
}

void LoopReports::Directions(const StationLoops& loops) {
  Print(sink_, "\n%s\n", Text::DirectionDistanceLoops);
  for (size_t i = 0; i < loops.size(); ++i) {
    const std::vector<uint32_t>& stations = loops[i];
    const size_t count = stations.size();
    std::vector<uint32_t> without;  // an angle
    size_t start = 0;
    // Running from 1 to count keeps j - 1 valid; `start` may become count, and its users take it
    // modulo the count.
    for (size_t j = 1; j <= count; ++j)
      if (!AngleAt(stations[j % count], stations[j - 1], stations[(j + 1) % count])) {
        without.push_back(stations[j % count]);
        // A traverse can do without the angle at its start, so a single station lacking one is
        // made the start.
        start = j;
      }
    WriteNames(i, stations, start);
    // With a second gap the azimuth would be lost on the way, so the stations are named and
    // nothing is computed.
    if (without.size() > 1) {
      Print(sink_, "\n  %s", Text::NoAngleInStations);
      for (size_t k = 0; k < without.size(); ++k)
        Print(sink_, "%s  %16s", k % 4 == 0 ? "\n" : "", run_.Name(without[k]));
      Print(sink_, "\n");
      continue;
    }
    const Traverse t = Close(stations, start, without.empty());
    if (without.empty()) {
      WriteValue(Label(LoadText(Text::ClosingError), Text::Angles), AngleText(run_, t.angle, 13),
                 AngleUnit(run_));
      WriteTest(LoadText(Text::WTest), Test(t.angle, t.angleVariance));
    } else {
      Print(sink_, "\n  %s %s\n", Text::NoAngleInStation, run_.Name(without[0]));
    }
    const std::string& unit = run_.settings.linearUnit;
    WriteValue(Label("", Text::X), LengthText(run_, t.x, 13), unit);
    WriteTest("", Test(t.x, t.xVariance));
    WriteValue(Label("", Text::Y), LengthText(run_, t.y, 13), unit);
    WriteTest("", Test(t.y, t.yVariance));
    // The length of the closing vector is given without a test.
    WriteValue(Label("", Text::Length), LengthText(run_, std::hypot(t.x, t.y), 13), unit);
    Print(sink_, "\n");
  }
}

// ---- zenith angles and distances

void LoopReports::ZenithAngles(const StationLoops& loops) {
  Print(sink_, "\n%s\n", Text::ZenithDistanceLoops);
  auto find = [&](uint32_t from, uint32_t to) -> const Observation* {
    for (uint32_t r : Between(from, to)) {
      const Observation& o = run_.observations[r];
      // The first record that fits is taken; repeated ones are not averaged.
      if (o.IsUsed(1, Kind::Distance) && o.IsUsed(2, Kind::ZenithAngle) && o.dimension != 2) return &o;
    }
    return nullptr;
  };
  for (size_t i = 0; i < loops.size(); ++i) {
    const std::vector<uint32_t>& stations = loops[i];
    double misclosure = 0, variance = 0;
    for (size_t j = 0; j < stations.size(); ++j) {
      const uint32_t from = stations[j], to = stations[(j + 1) % stations.size()];
      const Observation* forward = find(from, to);
      // Relies on the loops being built from connections that meet the condition in `find`, so
      // that at least one direction has a record.
      const Observation& o = forward ? *forward : *find(to, from);
      misclosure += forward ? TrigHeight(run_, o) : -TrigHeight(run_, o);
      const double slope = o.value[1], k = run_.settings.refraction[o.set[2]];
      const double sd = o.sd[2] + o.sd[3] * slope, zenithSd = o.sd[4] + o.sd[5] / slope;
      // Errors of the distance through the slope, of the zenith angle across the sight, and of the
      // distance through curvature and refraction. On a level sight of 1000 m, 0.00001 rad make 10
      // mm.
      variance += Square(std::cos(o.value[2]) * sd) + Square(slope * std::sin(o.value[2]) * zenithSd) +
                  Square((1 - k) * slope / kEarthRadius * sd);
    }
    WriteNames(i, stations, 0);
    WriteValue(Label(LoadText(Text::ClosingError), Text::Height), LengthText(run_, misclosure, 13),
               run_.settings.linearUnit);
    WriteTest(LoadText(Text::WTest), Test(misclosure, variance));
    Print(sink_, "\n");
  }
}

}  // namespace netfit
