/*
 * Sets up the construction of a point at a direction and a distance from another one. Both numbers
 * are parts of one stored vector measurement, which Put gives to an ICOGODirDist computation and
 * Get reads back. Draw works from the typed values instead, so it can show something before a
 * measurement exists.
 */
#include "linecraft/constructions/constructions.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

namespace {

// Index of the field in kInputs and of its value in Values; a new field has to go into the enum
// and the list at the same place.
enum { kFrom, kDirection, kDistance, kResult };

// Direction and distance name the same measurement, 0, and differ in which part of it they hold.
constexpr InputSpec kInputs[] = {
    {.kind = InputKind::kPoint,
     .label = IDC_DIRDIST_FROM_LABEL,
     .control = IDC_DIRDIST_FROM,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kDirection,
     .label = IDC_DIRDIST_DIRECTION_LABEL,
     .control = IDC_DIRDIST_DIRECTION,
     .step = IDS_STORE_DIRECTION,
     .held = {{{0, voskSurveyCOGOSimpleMeasDir}}},
     .origin = kFrom},
    {.kind = InputKind::kLength,
     .label = IDC_DIRDIST_DISTANCE_LABEL,
     .control = IDC_DIRDIST_DISTANCE,
     .step = IDS_STORE_DISTANCE,
     .held = {{{0, voskSurveyCOGOSimpleMeasLength}}},
     .origin = kFrom},
    {.kind = InputKind::kResult,
     .label = IDC_DIRDIST_RESULT_LABEL,
     .control = IDC_DIRDIST_RESULT,
     .step = IDS_STORE_RESULT_POINT},
};
// From and to are input positions here: the vector leads from the start to the result.
constexpr MeasurementSpec kMeasurements[] = {
    {.type = voskSurveyCOGOMeasurementVector, .from = kFrom, .to = kResult}};
constexpr Construction::Spec kSpec = {.dialog = IDD_DIRECTION_DISTANCE,
                                      .inputs = kInputs,
                                      .measurements = kMeasurements,
                                      .texts = {.name = IDS_DIRECTION_DISTANCE_NAME,
                                                .storeMeasurements = IDS_STORE_SEGMENT,
                                                .storeComputation = IDS_STORE_DIRECTION_DISTANCE,
                                                .compute = IDS_COMPUTE_DIRECTION_DISTANCE}};

struct DirectionDistance final : Construction {
  const Spec& spec() const override { return kSpec; }
  HRESULT Put(const Parts& parts, IUnknown* computation) const override {
    const auto its = com::Query<ICOGODirDist>(computation);
    // A computation that does not offer ICOGODirDist gives E_UNEXPECTED and nothing is set.
    return its ? its->put_DirectionDistance(parts.As(0)) : E_UNEXPECTED;
  }
  void Get(IUnknown* computation, Parts* parts) const override {
    const auto its = com::Query<ICOGODirDist>(computation);
    parts->measurements[0] = parts->Read(its, &ICOGODirDist::get_DirectionDistance);
  }
  void Draw(const Values& values, int /*current*/, Figures* figures) const override {
    const auto& from = values.places[kFrom];
    const auto &direction = values.numbers[kDirection], &distance = values.numbers[kDistance];
    if (!from) return;
    // Each known value narrows the result by itself: the direction to a ray, the distance to a
    // circle. The mark where they meet needs both. A direction of 0 counts as known, as the
    // optional is tested and not its number.
    if (direction) figures->Ray(*from, *direction);
    if (distance) figures->Circle(*from, *distance);
    if (direction && distance) figures->Mark(common::Polar(*from, *direction, *distance));
  }
};

}  // namespace

std::unique_ptr<const Construction> NewDirectionDistance() { return std::make_unique<DirectionDistance>(); }

}  // namespace linecraft
