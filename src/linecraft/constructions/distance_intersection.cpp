/*
 * Sets up the point at given distances from two others, where two circles cross. Two vector
 * measurements and a right or left solution pass through Put and Get. Draw and Choose both take
 * the candidates from Crossings, whose order is the reverse of the solution list: the left
 * crossing is at the front, though left is choice 1. Changing either order means changing every
 * place that turns a choice into a crossing or back.
 */
#include "com/result.h"
#include "linecraft/constructions/constructions.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

namespace {

// The second point and its distance repeat the order of the first pair; the loop in Draw relies on
// it.
enum { kFirst, kFirstDistance, kSecond, kSecondDistance, kSolution, kResult };

// Choice 0 is right and 1 is left, as Put and Get translate them.
constexpr int kSolutions[] = {IDS_RIGHT, IDS_LEFT};
// Either distance is the length of its own measurement, 0 for the first point and 1 for the
// second.
constexpr InputSpec kInputs[] = {
    {.kind = InputKind::kPoint,
     .label = IDC_CIRCLES_FIRST_LABEL,
     .control = IDC_CIRCLES_FIRST,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kLength,
     .label = IDC_CIRCLES_FIRST_DISTANCE_LABEL,
     .control = IDC_CIRCLES_FIRST_DISTANCE,
     .step = IDS_STORE_DISTANCE,
     .held = {{{0, voskSurveyCOGOSimpleMeasLength}}},
     .origin = kFirst},
    {.kind = InputKind::kPoint,
     .label = IDC_CIRCLES_SECOND_LABEL,
     .control = IDC_CIRCLES_SECOND,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kLength,
     .label = IDC_CIRCLES_SECOND_DISTANCE_LABEL,
     .control = IDC_CIRCLES_SECOND_DISTANCE,
     .step = IDS_STORE_DISTANCE,
     .held = {{{1, voskSurveyCOGOSimpleMeasLength}}},
     .origin = kSecond},
    {.kind = InputKind::kList,
     .label = IDC_CIRCLES_SOLUTION_LABEL,
     .control = IDC_CIRCLES_SOLUTION,
     .step = IDS_STORE_SOLUTION,
     .choices = kSolutions},
    {.kind = InputKind::kResult,
     .label = IDC_CIRCLES_RESULT_LABEL,
     .control = IDC_CIRCLES_RESULT,
     .step = IDS_STORE_RESULT_POINT},
};
constexpr MeasurementSpec kMeasurements[] = {
    {.type = voskSurveyCOGOMeasurementVector, .from = kFirst, .to = kResult},
    {.type = voskSurveyCOGOMeasurementVector, .from = kSecond, .to = kResult}};
constexpr Construction::Spec kSpec = {.dialog = IDD_DISTANCE_INTERSECTION,
                                      .inputs = kInputs,
                                      .measurements = kMeasurements,
                                      .texts = {.name = IDS_DISTANCE_INTERSECTION,
                                                .storeMeasurements = IDS_STORE_DISTANCE_SEGMENT,
                                                .storeComputation = IDS_STORE_DISTANCE_INTERSECTION,
                                                .compute = IDS_COMPUTE_DISTANCE_INTERSECTION,
                                                .persistFailed = IDS_PERSIST_DISTANCE_INTERSECTION}};

// Left, then right.
std::vector<Vec> Crossings(const Values& values) {
  // Any missing point or distance gives an empty list, so callers must look at empty before taking
  // the front or back.
  if (!values.places[kFirst] || !values.numbers[kFirstDistance] || !values.places[kSecond] ||
      !values.numbers[kSecondDistance])
    return {};
  return common::IntersectCircles(*values.places[kFirst], *values.numbers[kFirstDistance],
                                  *values.places[kSecond], *values.numbers[kSecondDistance]);
}

struct DistanceIntersection final : Construction {
  const Spec& spec() const override { return kSpec; }
  HRESULT Put(const Parts& parts, IUnknown* computation) const override {
    const auto its = com::Query<ICOGODistDistInter>(computation);
    if (!its) return E_UNEXPECTED;
    RETURN_IF_FAILED(its->put_FirstDistance(parts.As(0)));
    RETURN_IF_FAILED(its->put_SecondDistance(parts.As(1)));
    // The solution is set last, after both distances; if one of them fails, it is not reached.
    return its->put_Solution(parts.choices[kSolution] ? voskSurveyCOGODistDistInterLeftSolution
                                                      : voskSurveyCOGODistDistInterRightSolution);
  }
  void Get(IUnknown* computation, Parts* parts) const override {
    const auto its = com::Query<ICOGODistDistInter>(computation);
    // Right stands for an object without the interface, and matches choice 0. Any other solution
    // read from the computation becomes left.
    auto solution = voskSurveyCOGODistDistInterRightSolution;
    if (its) its->get_Solution(&solution);
    parts->choices[kSolution] = solution != voskSurveyCOGODistDistInterRightSolution;
    parts->measurements = {parts->Read(its, &ICOGODistDistInter::get_FirstDistance),
                           parts->Read(its, &ICOGODistDistInter::get_SecondDistance)};
  }
  void Draw(const Values& values, int /*current*/, Figures* figures) const override {
    for (const int from : {kFirst, kSecond}) {
      // For kSecond, which is 2, this reads numbers[2 + 1], the second distance. It holds only
      // while kFirst is 0.
      const auto& distance = values.numbers[from + kFirstDistance];
      if (values.places[from] && distance) figures->Circle(*values.places[from], *distance);
    }
    const std::vector<Vec> crossings = Crossings(values);
    // Choice 1, left, takes the front and choice 0, right, the back. Circles that touch in one
    // point have the same front and back, so the mark does not depend on the choice.
    if (!crossings.empty()) figures->Mark(values.choices[kSolution] ? crossings.front() : crossings.back());
  }
  int Choose(int /*input*/, const Values& values, Vec pointer) const override {
    const std::vector<Vec> crossings = Crossings(values);
    // Gives 1, left, when the pointer is strictly nearer to the front: 2 from the left crossing
    // and 9 from the right gives 1. Equal distances, a single crossing or an empty list give 0,
    // right.
    return !crossings.empty() &&
           common::Distance(pointer, crossings.front()) < common::Distance(pointer, crossings.back());
  }
};

}  // namespace

std::unique_ptr<const Construction> NewDistanceIntersection() {
  return std::make_unique<DistanceIntersection>();
}

}  // namespace linecraft
