/*
 * Turns a GPS triplet's test into its station's horizon, then adds such tests up per station to
 * find faulty approximate coordinates. TestComponents handles one triplet at a time;
 * WarnOfApproximations reads the outcomes collected in the run, so that list must be complete by
 * then. Its sums take their sign from the station's end of the baseline, so that contradictions
 * pointing the same way at one station reinforce each other.
 */
#include "netfit/adjustment/gps_tests.h"

#include <algorithm>
#include <cmath>

#include "netfit/model/geometry.h"

namespace netfit {

TripletTest TestComponents(const Run& run, uint32_t row, const Matrix3& np, const Vector3& weighted) {
  const Matrix3 horizon = HorizonOf(run.geometry[run.observations[run.rows[row].record].from]);
  const Matrix3 local = RotateCovariance(horizon, np);
  const Vector3 projected = Rotate(horizon, weighted);
  TripletTest test;
  test.row = row;
  for (int i = 0; i < 3; ++i) {
    // The floor keeps a direction without any control from dividing by zero.
    const double square = std::max(std::fabs(local[i][i]), 1e-32);
    test.w[i] = projected[i] / std::sqrt(square);
    test.mdb[i] = std::sqrt(run.critical.lambda0 / square);
    test.error[i] = projected[i] / square;
  }
  return test;
}

void WarnOfApproximations(const Run& run) {
  const uint32_t dimension = run.settings.dimension;
  if (dimension == 3 || run.configuration < 4) return;
  const int first = dimension == 1 ? 0 : 2, last = dimension == 1 ? 1 : 2;  // north and east, or up

  struct Sum {
    double projected[3] = {}, square[3] = {};
    bool marked = false;
  };
  std::vector<Sum> sums(run.stations.size());
  double largest = 0;
  for (const TripletTest& test : run.tripletComponents) {
    const Row& row = run.rows[test.row];
    if (row.kind != Kind::Baseline) continue;
    const Observation& o = run.observations[row.record];
    for (int c = first; c <= last; ++c) {
      largest = std::max(largest, std::fabs(test.w[c]));
      const double error = std::max(std::fabs(test.error[c]), 1e-16);
      // Undoes the divisions of TestComponents: with a projection of 6 and a square of 4, w is 3
      // and error 1.5, so 9 / 1.5 gives 6 again and 9 / 2.25 gives 4.
      const double projected = std::copysign(test.w[c] * test.w[c] / error, test.error[c]);
      const double square = test.w[c] * test.w[c] / (error * error);
      for (uint32_t station : {o.from, o.to}) {
        sums[station].marked = true;
        sums[station].projected[c] += station == o.from ? -projected : projected;
        sums[station].square[c] += square;
      }
    }
  }
  std::vector<std::pair<double, uint32_t>> rejected;
  for (uint32_t s : run.active) {
    if (!sums[s].marked) continue;
    double value = 0;
    for (int c = first; c <= last; ++c)
      value =
          std::max(value, std::fabs(sums[s].projected[c]) / std::max(std::sqrt(sums[s].square[c]), 1e-32));
    // The sum must also exceed the largest single component, so one bad baseline, whose own w is
    // as large, isn't blamed on its station.
    if (value > run.critical.w && value > largest) rejected.emplace_back(value, s);
  }
  std::stable_sort(rejected.begin(), rejected.end(),
                   [](const auto& a, const auto& b) { return a.first > b.first; });
  if (rejected.size() > 10) rejected.resize(10);
  for (const auto& [value, station] : rejected)
    Warning(run, "dtestcomp",
            dimension == 2 ? Text::ApproximateHeightTolerance : Text::ApproximateCoordinatesTolerance,
            run.Name(station), Text::ExceededByFactor, Format("%3.1f", value / run.critical.w));
}

}  // namespace netfit
