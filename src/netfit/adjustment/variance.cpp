/*
 * Groups the rows of an adjustment, estimates for each group how well its given precision fits the
 * residuals, and turns the result into factors on the weights. SetUpVarianceGroups has to run
 * first, since the others find groups through the number map it fills. EstimateVariances then
 * computes redundancy, sums and factors, and RescaleWeights applies the factors. SumVariances
 * relies on the redundancy already stored in the rows. A group is identified by a key, 0 when it
 * spans all observation groups, and a kind.
 */
#include "netfit/adjustment/variance.h"

#include <algorithm>
#include <cmath>

namespace netfit {
namespace {

// They share the kind half of a group's number with the values of Kind, so a kind that forms
// groups must not have one of these values.
constexpr uint32_t kTerrestrial = 50, kGps = 60, kHeld = 35;

bool IsGps(Kind kind) { return kind == Kind::Baseline || kind == Kind::GpsCoordinate; }

// Local coordinates aren't weighted with the terrestrial observations, so they don't count among them.
bool IsTerrestrial(Kind kind) { return IsMeasured(kind) && !IsGps(kind) && kind != Kind::LocalCoordinate; }

uint32_t ClassOf(Kind kind) {
  return IsMeasured(kind) || kind == Kind::GpsParameter ? static_cast<uint32_t>(kind) : kHeld;
}

uint32_t KeyOf(const Run& run, const Row& row) {
  return IsMeasured(row.kind) ? run.observations[row.record].group : 0;
}

VarianceGroup* FindGroup(Run& run, uint32_t key, uint32_t kind) {
  // The key fills the upper 32 bits and the kind the lower: key 3 with kind 50 gives 3 * 2^32 +
  // 50. The pointer returned goes stale when varianceGroups grows.
  const auto found = run.varianceGroupNumbers.find(uint64_t{key} << 32 | kind);
  return found != run.varianceGroupNumbers.end() ? &run.varianceGroups[found->second] : nullptr;
}

// The group whose factor the weight of a row follows in the chosen mode.
VarianceGroup* GroupOf(Run& run, const Row& row) {
  const uint32_t key = KeyOf(run, row);
  if (!IsMeasured(row.kind) || row.kind == Kind::LocalCoordinate) return nullptr;
  switch (run.settings.varCompMode) {
    case 1:
      return FindGroup(run, 0, IsGps(row.kind) ? kGps : kTerrestrial);
    case 2:
      return FindGroup(run, 0, static_cast<uint32_t>(row.kind));
    case 3:
      return key && row.kind != Kind::Relation ? FindGroup(run, key, static_cast<uint32_t>(row.kind))
                                               : nullptr;
    default:
      return nullptr;
  }
}

// Percent of each row that the others control.
void FindRedundancy(Run& run) {
  run.normal.Invert();
  for (uint32_t r = 1; r <= run.Rows(); ++r) {
    const auto columns = run.design.Columns(r), coupled = run.weights.Columns(r);
    const auto values = run.design.Values(r), weights = run.weights.Values(r);
    double share = 0;
    // The share is the diagonal element r of weights * design * cofactors * transposed design.
    // Rows coupled through the weights contribute too. A share of 0.3 leaves a redundancy of 70.
    for (size_t k = 0; k < coupled.size(); ++k) {
      const auto others = run.design.Columns(coupled[k]);
      const auto factors = run.design.Values(coupled[k]);
      for (size_t i = 0; i < columns.size(); ++i)
        for (size_t j = 0; j < others.size(); ++j)
          share += weights[k] * values[i] * factors[j] * run.normal.Cofactor(columns[i], others[j]);
    }
    const bool tied = run.rows[r].kind == Kind::InnerConstraint && run.rows[r].element == 0;
    run.rows[r].redundancy = tied ? 0 : (1 - share) * 100;
  }
}

}  // namespace

void SetUpVarianceGroups(Run& run) {
  run.varianceGroups.clear();
  run.varianceGroupNumbers.clear();
  if (run.settings.design) return;
  auto add = [&](uint32_t key, uint32_t kind) {
    // The number is the vector's size before the push, and a pair that is already there adds
    // nothing, so map and vector stay in step.
    if (run.varianceGroupNumbers.emplace(uint64_t{key} << 32 | kind, run.varianceGroups.size()).second)
      run.varianceGroups.push_back({key, kind});
  };
  const auto begin = run.rows.begin() + 1;
  if (std::any_of(begin, run.rows.end(), [](const Row& row) { return IsTerrestrial(row.kind); }))
    add(0, kTerrestrial);
  if (std::any_of(begin, run.rows.end(), [](const Row& row) { return IsGps(row.kind); })) add(0, kGps);
  for (auto row = begin; row != run.rows.end(); ++row) add(0, ClassOf(row->kind));
  for (auto row = begin; row != run.rows.end(); ++row)
    if (KeyOf(run, *row)) add(KeyOf(run, *row), ClassOf(row->kind));
}

void SumVariances(Run& run) {
  for (VarianceGroup& group : run.varianceGroups) group.estimate = group.redundancy = 0;
  if (run.Redundancy() == 0) return;
  const std::vector<double> residuals = run.Residuals(), weighted = Multiply(run.weights, residuals);
  for (uint32_t r = 1; r <= run.Rows(); ++r) {
    const Row& row = run.rows[r];
    auto count = [&](VarianceGroup* group) {
      if (!group) return;
      group->estimate += residuals[r] * weighted[r];
      group->redundancy += row.redundancy / 100;
    };
    // A row can count in three groups: its class, the terrestrial or GPS total, and its own
    // observation group. The sums of different groups therefore overlap.
    count(FindGroup(run, 0, ClassOf(row.kind)));
    if (IsTerrestrial(row.kind)) count(FindGroup(run, 0, kTerrestrial));
    if (IsGps(row.kind)) count(FindGroup(run, 0, kGps));
    if (KeyOf(run, row)) count(FindGroup(run, KeyOf(run, row), ClassOf(row.kind)));
  }
  for (VarianceGroup& group : run.varianceGroups) group.estimate /= std::max(group.redundancy, 1e-32);
}

bool EstimateVariances(Run& run) {
  FindRedundancy(run);
  SumVariances(run);
  bool repeat = false;
  for (VarianceGroup& group : run.varianceGroups) {
    // A group that nothing controls tells nothing about its precision.
    if (group.redundancy < 1e-6) continue;
    // Factors build up over the rounds: 1.5 with a new estimate of 1.2 becomes 1.8.
    group.factor = std::max(group.factor * group.estimate, 1e-6);  // of a perfect fit
    // Every controlled group is updated, but only those the mode rescales can ask for another
    // round. In mode 2 the limit of 20 leaves out the held rows at 35 and the two totals.
    const bool chosen = run.settings.varCompMode == 1   ? group.kind == kTerrestrial || group.kind == kGps
                        : run.settings.varCompMode == 2 ? group.key == 0 && group.kind <= 20
                        : run.settings.varCompMode == 3 ? group.key != 0
                                                        : false;
    repeat |= chosen && std::fabs(group.estimate - 1) > run.settings.varCompTolerance;
  }
  return repeat;
}

void RescaleWeights(Run& run) {
  if (run.settings.varCompMode == 0) return;
  for (uint32_t r = 1; r <= run.Rows(); ++r) {
    const VarianceGroup* group = GroupOf(run, run.rows[r]);
    if (!group) continue;
    // The factor is the total over the rounds, so it belongs on weights that haven't been rescaled
    // yet.
    const double factor = 1 / std::max(group->factor, 1e-32);
    for (size_t i = run.weights.end[r - 1]; i < run.weights.end[r]; ++i) run.weights.val[i] *= factor;
  }
}

}  // namespace netfit
