/*
 * Sets up the point where a direction from one point meets a distance around another, that is, a
 * line and a circle. There can be two such points, so a solution choice goes along with the two
 * measurements through Put and Get. Crossings works out the candidates from the entered values;
 * Draw marks the chosen one and Choose picks one by the pointer, so both depend on the same order
 * of candidates.
 */
#include "com/result.h"
#include "linecraft/constructions/constructions.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

namespace {

// Shared index for kInputs and for the places, numbers and choices of Values; Parts uses it for
// its choices too, while its measurements follow kMeasurements.
enum { kFirst, kDirection, kSecond, kDistance, kSolution, kResult };

// The position in this list is the choice itself: 0 is the first solution, 1 the second. Put, Get,
// Draw and Choose all count on that.
constexpr int kSolutions[] = {IDS_FIRST, IDS_SECOND};
constexpr InputSpec kInputs[] = {
    {.kind = InputKind::kPoint,
     .label = IDC_LINECIRCLE_FIRST_LABEL,
     .control = IDC_LINECIRCLE_FIRST,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kDirection,
     .label = IDC_LINECIRCLE_DIRECTION_LABEL,
     .control = IDC_LINECIRCLE_DIRECTION,
     .step = IDS_STORE_DIRECTION,
     .held = {{{0, voskSurveyCOGOSimpleMeasDir}}},
     .origin = kFirst},
    {.kind = InputKind::kPoint,
     .label = IDC_LINECIRCLE_SECOND_LABEL,
     .control = IDC_LINECIRCLE_SECOND,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kLength,
     .label = IDC_LINECIRCLE_DISTANCE_LABEL,
     .control = IDC_LINECIRCLE_DISTANCE,
     .step = IDS_STORE_DISTANCE,
     .held = {{{1, voskSurveyCOGOSimpleMeasLength}}},
     .origin = kSecond},
    {.kind = InputKind::kList,
     .label = IDC_LINECIRCLE_SOLUTION_LABEL,
     .control = IDC_LINECIRCLE_SOLUTION,
     .step = IDS_STORE_SOLUTION,
     .choices = kSolutions},
    {.kind = InputKind::kResult,
     .label = IDC_LINECIRCLE_RESULT_LABEL,
     .control = IDC_LINECIRCLE_RESULT,
     .step = IDS_STORE_RESULT_POINT},
};
// The order is fixed by the held entries above, 0 for the direction and 1 for the distance, and by
// Put and Get.
constexpr MeasurementSpec kMeasurements[] = {
    {.type = voskSurveyCOGOMeasurementDirection, .from = kFirst, .to = kResult},
    {.type = voskSurveyCOGOMeasurementDistance, .from = kSecond, .to = kResult}};
constexpr Construction::Spec kSpec = {.dialog = IDD_DIRECTION_DISTANCE_INTERSECTION,
                                      .inputs = kInputs,
                                      .measurements = kMeasurements,
                                      .texts = {.name = IDS_DIRECTION_DISTANCE_INTERSECTION_NAME,
                                                .storeMeasurements = IDS_STORE_DISTANCE_SEGMENT,
                                                .storeComputation = IDS_STORE_DIRECTION_DISTANCE_INTERSECTION,
                                                .compute = IDS_COMPUTE_DIRECTION_DISTANCE_INTERSECTION,
                                                .persistFailed = IDS_PERSIST_DIRECTION_DISTANCE_INTERSECTION,
                                                .samePoint = IDS_SAME_POINT,
                                                .samePointCaption = IDS_SAME_POINTS}};

// The first and the second solution.
std::vector<Vec> Crossings(const Values& values) {
  // Until all four values are there the list is empty, which the callers take as nothing to mark
  // or choose.
  if (!values.places[kFirst] || !values.numbers[kDirection] || !values.places[kSecond] ||
      !values.numbers[kDistance])
    return {};
  return common::IntersectCircle({*values.places[kFirst], *values.numbers[kDirection]},
                                 *values.places[kSecond], *values.numbers[kDistance]);
}

struct DirectionDistanceIntersection final : Construction {
  const Spec& spec() const override { return kSpec; }
  HRESULT Put(const Parts& parts, IUnknown* computation) const override {
    const auto its = com::Query<ICOGODirDistInter>(computation);
    if (!its) return E_UNEXPECTED;
    // A failing call ends Put at once, so what was set before it stays set and the solution may
    // still be the old one.
    RETURN_IF_FAILED(its->put_Direction(parts.As(0)));
    RETURN_IF_FAILED(its->put_Distance(parts.As(1)));
    return its->put_Solution(parts.choices[kSolution] ? voskSurveyCOGODirDistInterSecondSolution
                                                      : voskSurveyCOGODirDistInterFirstSolution);
  }
  void Get(IUnknown* computation, Parts* parts) const override {
    const auto its = com::Query<ICOGODirDistInter>(computation);
    // Starting from the first solution gives choice 0 when the computation lacks the interface.
    // Whatever is not the first solution counts as the second.
    auto solution = voskSurveyCOGODirDistInterFirstSolution;
    if (its) its->get_Solution(&solution);
    parts->choices[kSolution] = solution != voskSurveyCOGODirDistInterFirstSolution;
    parts->measurements = {parts->Read(its, &ICOGODirDistInter::get_Direction),
                           parts->Read(its, &ICOGODirDistInter::get_Distance)};
  }
  void Draw(const Values& values, int /*current*/, Figures* figures) const override {
    const auto &first = values.places[kFirst], &second = values.places[kSecond];
    // The ray and the circle need only their own point and number, so each shows while the other
    // is incomplete.
    if (first && values.numbers[kDirection]) figures->Ray(*first, *values.numbers[kDirection]);
    if (second && values.numbers[kDistance]) figures->Circle(*second, *values.numbers[kDistance]);
    const std::vector<Vec> crossings = Crossings(values);
    // With a single crossing, front and back are the same point, and either choice marks it.
    if (!crossings.empty()) figures->Mark(values.choices[kSolution] ? crossings.back() : crossings.front());
  }
  int Choose(int /*input*/, const Values& values, Vec pointer) const override {
    const std::vector<Vec> crossings = Crossings(values);
    // The bool becomes the choice: 1 if the pointer is nearer to the second crossing, else 0. At 7
    // from the first and 4 from the second it gives 1. A tie, a single crossing or none gives 0.
    return !crossings.empty() &&
           common::Distance(pointer, crossings.back()) < common::Distance(pointer, crossings.front());
  }
};

}  // namespace

std::unique_ptr<const Construction> NewDirectionDistanceIntersection() {
  return std::make_unique<DirectionDistanceIntersection>();
}

}  // namespace linecraft
