/*
 * Compares observations that should agree and lists the groups in which some pair differs by more
 * than the critical value. Rows are first grouped by a key; each group is then handled once, at
 * its first row. Most kinds go through CheckGroup, which compares values freed of the approximate
 * geometry. Directions are grouped by station, compared within a set first and then between sets.
 * Both ways rely on Compare to choose a reference and to say whether blame is possible.
 */
#include "netfit/checks/repeated.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "netfit/model/geometry.h"

namespace netfit {
namespace {

// Outcome of testing all pairs of a group.
struct Comparison {
  bool disagree = false;  // any two of them
  // Index within the group of the member with the fewest disagreements, the first one on a tie.
  size_t reference = 0;
  // False when all members have the same number of disagreements, as with just two observations.
  bool canBlame = false;
};

// `deviation(i, j)`: difference of j from i over its standard deviation.
Comparison Compare(size_t count, double critical, const auto& deviation) {
  // Number of disagreements of each member. If only the third of three differs from the others,
  // this becomes 1, 1, 2: the first is the reference and blame is possible. Two that disagree give
  // 1, 1, and neither can be blamed.
  std::vector<uint32_t> against(count);
  for (size_t i = 0; i < count; ++i)
    for (size_t j = i + 1; j < count; ++j)
      if (std::fabs(deviation(i, j)) > critical) {
        ++against[i];
        ++against[j];
      }
  // An empty group yields end iterators, so the count is tested before either is dereferenced.
  const auto [least, most] = std::minmax_element(against.begin(), against.end());
  return {count > 0 && *most > 0, static_cast<size_t>(least - against.begin()), count > 0 && *least != *most};
}

// Standard deviation of a difference of two independent values: 3 mm and 4 mm give 5 mm. The lower
// bound keeps the quotients finite when both are zero.
double Sd(double a, double b) { return std::max(std::hypot(a, b), 1e-32); }

// Holds the grouping of one run and walks through it; findings go straight to the table.
class RepeatedObservations {
 public:
  // Rows are added by rising number, so the front of a group is its lowest row. Check depends on
  // that.
  RepeatedObservations(const Run& run, ObservationTable& table) : run_(run), table_(table) {
    for (uint32_t r = 1; r <= run.measuredRows; ++r) groups_[KeyOf(r)].push_back(r);
  }

  // Groups come in the order of their first observations.
  void Check() {
    for (uint32_t r = 1; r <= run_.measuredRows; ++r) {
      const std::vector<uint32_t>& rows = groups_[KeyOf(r)];
      // The group was handled at its first row already.
      if (rows.front() != r) continue;
      if (run_.rows[r].kind == Kind::Direction)
        CheckDirections(rows);
      else
        CheckGroup(rows);
    }
  }

 private:
  using Key = std::array<uint32_t, 4>;

  const Observation& RecordOf(uint32_t r) const { return run_.observations[run_.rows[r].record]; }

  // Of what shall agree; for directions, of what is checked together: a station.
  Key KeyOf(uint32_t r) const {
    const Row& row = run_.rows[r];
    const Observation& o = RecordOf(r);
    const uint32_t kind = static_cast<uint32_t>(row.kind);
    // Ordering the ends puts observations from A to B and from B to A into one group.
    const uint32_t low = std::min(o.from, o.to), high = std::max(o.from, o.to);
    switch (row.kind) {
      // The set and the target are left out on purpose, because sets of one station must meet in
      // CheckDirections.
      case Kind::Direction:
        return {kind, o.from, 0, 0};
      case Kind::Distance:
      case Kind::HeightDifference:
        return {kind, low, high, 0};
      // The component is part of the key, so that X is compared with X only.
      case Kind::Baseline:
        return {kind, low, high, row.group + 1u};
      case Kind::GpsCoordinate:
        return {kind, o.from, 0, row.group + 1u};
      case Kind::Relation:
        // In a plane network this relation joins the distances between the same two stations.
        if (row.group == 11 && run_.settings.dimension == 2)
          return {static_cast<uint32_t>(Kind::Distance), low, high, 0};
        [[fallthrough]];
      case Kind::LocalCoordinate:
        // The row's own number makes a group of one, which CheckGroup passes over.
        return {kind, r, 0, 0};
      default:
        // Kinds whose value depends on the end they were observed from keep the order of their
        // stations.
        return {kind, o.from, o.to, 0};
    }
  }

  Text TitleOf(Kind kind) const {
    switch (kind) {
      case Kind::ZenithAngle:
        return Text::ZenithAnglesCheck;
      case Kind::Azimuth:
        return Text::AzimuthsCheck;
      case Kind::HeightDifference:
        return Text::HeightDifferencesCheck;
      case Kind::Baseline:
        return Text::BaselinesCheck;
      case Kind::GpsCoordinate:
        return Text::GpsCoordinatesCheck;
      case Kind::TrigHeight:
        return Text::TrigHeightsCheck;
      default:
        return Text::DistancesCheck;
    }
  }

  // The observed value less the one between the approximate places: free of what differs from pointing to
  // pointing, such as heights of instrument and target, the direction, the face.
  double Reduced(uint32_t r) const {
    const Row& row = run_.rows[r];
    const bool length =
        row.kind == Kind::Distance || row.kind == Kind::Relation;  // their residuals are relative
    // Lengths take the plain difference, so that all values of a group are in the unit of their
    // readings.
    return length ? row.observed - row.computed : row.residual;
  }

  void CheckGroup(const std::vector<uint32_t>& rows) {
    if (rows.size() < 2) return;
    const Kind kind = run_.rows[rows[0]].kind;
    // These change sign when observed from the other end.
    const bool hasSense = kind == Kind::HeightDifference || kind == Kind::Baseline;
    std::vector<double> value;
    for (uint32_t r : rows) value.push_back(Reduced(r));
    List(rows, TitleOf(kind), [&](size_t i, size_t j) {  // j as it was read, against i
      // Opposite senses are added instead of subtracted: reduced values of +0.010 from A to B and
      // -0.007 from B to A disagree by 0.003.
      const bool turned = hasSense && RecordOf(rows[i]).from != RecordOf(rows[j]).from;
      const double difference = turned ? value[j] + value[i] : value[j] - value[i];
      // Keeps two azimuths on either side of north from differing by almost a full circle.
      return kind == Kind::Azimuth ? Wrapped(difference) : difference;
    });
  }

  // Tests a group and, only if some pair disagrees, writes it under its title. `difference(i, j)`
  // is the value of j less that of i. The caller gets the outcome, which CheckDirections uses to
  // pick a row.
  Comparison List(const std::vector<uint32_t>& rows, Text title, const auto& difference) {
    auto deviation = [&](size_t i, size_t j) {
      return difference(i, j) / Sd(run_.rows[rows[i]].sd, run_.rows[rows[j]].sd);
    };
    const Comparison found = Compare(rows.size(), run_.critical.w, deviation);
    if (!found.disagree) return found;
    Head(title);
    // The reference is listed with error 0 and the others with their difference from it. Stars
    // need both a significant difference and a group in which blame is possible.
    for (size_t i = 0; i < rows.size(); ++i)
      table_.Add(rows[i], i == found.reference ? 0 : difference(found.reference, i),
                 found.canBlame && i != found.reference &&
                     std::fabs(deviation(found.reference, i)) > run_.critical.w);
    return found;
  }

  void Head(Text title) {
    // The column heads must precede the first title, whichever check finds something first.
    table_.Begin();
    Print(*run_.report, "\n%s\n", title);
  }

  // ---- directions of one station

  void CheckDirections(const std::vector<uint32_t>& rows) {
    std::map<std::pair<uint16_t, uint32_t>, std::vector<uint32_t>> pointings;  // by set and target
    for (uint32_t r : rows) pointings[{run_.rows[r].group, RecordOf(r).to}].push_back(r);

    // Repeated directions that agree say nothing new in the comparison of sets.
    std::map<uint16_t, Series> sets;
    for (uint32_t r : rows) {
      const uint16_t set = run_.rows[r].group;
      const uint32_t target = RecordOf(r).to;
      const std::vector<uint32_t>& same = pointings[{set, target}];
      Series& series = sets[set];
      // A target observed several times in a set is dealt with once, at its first row.
      if (same.front() != r) continue;
      size_t single = 0;
      if (same.size() > 1) {
        // Directions of one set share their orientation, so the readings are compared as they are.
        const Comparison found = List(same, Text::DirectionsCheck, [&](size_t i, size_t j) {
          return Wrapped(run_.rows[same[j]].observed - run_.rows[same[i]].observed);
        });
        if (!found.disagree) continue;
        single = found.reference;
      }
      // After a disagreement the reference of the repeated directions stands for the target.
      series.inOrder.emplace_back(target, same[single]);
      series.byTarget[target] = same[single];
    }
    CheckSeries(sets);
  }

  // The directions of a set that stand for their targets.
  struct Series {
    // Keeps the order of the rows, so that pairs, and with them the reference on a tie, don't
    // depend on station numbers.
    std::vector<std::pair<uint32_t, uint32_t>> inOrder;  // target and row
    std::map<uint32_t, uint32_t> byTarget;
  };
  // Directions to the same target in two sets.
  struct Pair {
    uint32_t first, second;
    double difference, sd;
  };
  // A pair of directions whose difference between two sets doesn't fit that of the reference pair.
  struct Suspect {
    uint32_t first, second;
    double error;  // of the first; the second would be wrong by its opposite
    bool handled = false;
  };

  void CheckSeries(const std::map<uint16_t, Series>& sets) {
    std::vector<Suspect> suspects;
    std::vector<Pair> pairs;
    // Starting at the next set takes each pair of sets once.
    for (auto a = sets.begin(); a != sets.end(); ++a)
      for (auto b = std::next(a); b != sets.end(); ++b) {
        pairs.clear();
        for (const auto& [target, first] : a->second.inOrder)
          if (const auto second = b->second.byTarget.find(target); second != b->second.byTarget.end()) {
            const Row &p = run_.rows[first], &q = run_.rows[second->second];
            pairs.push_back({first, second->second, q.observed - p.observed, Sd(p.sd, q.sd)});
          }
        // Each difference contains the unknown turn between the two sets; subtracting two of them
        // removes it. Differences of 20.00, 20.00 and 20.01 single out the third pair, with an
        // error of -0.01 for its first direction.
        auto deviation = [&](size_t i, size_t j) {
          return Wrapped(pairs[i].difference - pairs[j].difference) / Sd(pairs[i].sd, pairs[j].sd);
        };
        const Comparison found = Compare(pairs.size(), run_.critical.w, deviation);
        if (!found.disagree) continue;
        const Pair& reference = pairs[found.reference];
        for (size_t i = 0; i < pairs.size(); ++i)
          if (i != found.reference && std::fabs(deviation(found.reference, i)) > run_.critical.w)
            suspects.push_back(
                {pairs[i].first, pairs[i].second, Wrapped(reference.difference - pairs[i].difference)});
      }
    if (!suspects.empty()) ListSuspects(suspects);
  }

  // A direction that is suspect against several sets is the wrong one.
  void ListSuspects(std::vector<Suspect>& suspects) {
    // Indices of the suspects in which a direction occurs, on either side.
    std::map<uint32_t, std::vector<size_t>> involving;
    for (size_t i = 0; i < suspects.size(); ++i) {
      involving[suspects[i].first].push_back(i);
      involving[suspects[i].second].push_back(i);
    }
    // Marks the open suspects of a direction as handled and returns how many there were. They are
    // explained by this direction if it is the wrong one.
    auto settle = [&](uint32_t direction) {
      size_t others = 0;
      for (size_t i : involving[direction])
        if (!suspects[i].handled) {
          suspects[i].handled = true;
          ++others;
        }
      involving[direction].clear();
      return others;
    };
    Head(Text::SeriesCheck);
    for (Suspect& suspect : suspects) {
      if (suspect.handled) continue;
      // Marked before the calls of settle, so that neither direction counts this suspect itself.
      suspect.handled = true;
      const size_t first = settle(suspect.first), second = settle(suspect.second);
      // The direction with more other suspects is listed alone, with stars. If row 7 is suspect
      // with 12 and with 20, it counts one other against none for 12, so only 7 appears. On a tie
      // both are listed without stars, with opposite errors.
      if (second <= first) table_.Add(suspect.first, suspect.error, second < first);
      if (first <= second) table_.Add(suspect.second, -suspect.error, first < second);
    }
  }

  const Run& run_;
  ObservationTable& table_;
  // Row numbers in rising order under the key of KeyOf.
  std::map<Key, std::vector<uint32_t>> groups_;
};

}  // namespace

void CheckRepeatedObservations(const Run& run, ObservationTable& table) {
  RepeatedObservations(run, table).Check();
}

}  // namespace netfit
