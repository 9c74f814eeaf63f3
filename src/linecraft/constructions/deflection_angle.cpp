/*
 * Finds a point from a start point, a reference direction, an angle turned from it and a distance.
 * Constant tables describe the dialog's inputs and the measurements they are stored in, and the
 * class adds what tables can't tell: how the measurements go into a computation and come back, and
 * what is drawn meanwhile. It holds no state; two sets of indexes tie the tables and the methods
 * together.
 */
#include "linecraft/constructions/constructions.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

namespace {

// These are the positions in kInputs, so both must keep the same order. The tables refer to inputs
// by them, and Draw finds the values by them.
enum { kFrom, kReference, kAngle, kDistance, kResult };
// These are the positions in kMeasurements. An input's held entry names one of them and the part
// of it that takes the value: the reference goes into kBase, the distance into kTurned and the
// angle into kBetween.
enum { kBase, kTurned, kBetween };

constexpr InputSpec kInputs[] = {
    {.kind = InputKind::kPoint,
     .label = IDC_DEFLECTION_FROM_LABEL,
     .control = IDC_DEFLECTION_FROM,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kDirection,
     .label = IDC_DEFLECTION_REFERENCE_LABEL,
     .control = IDC_DEFLECTION_REFERENCE,
     .step = IDS_STORE_DIRECTION,
     .held = {{{kBase, voskSurveyCOGOSimpleMeasDir}}},
     .origin = kFrom,
     .negative = true,
     .turns = true},
    {.kind = InputKind::kAngle,
     .label = IDC_DEFLECTION_ANGLE_LABEL,
     .control = IDC_DEFLECTION_ANGLE,
     .step = IDS_STORE_ANGLE,
     .held = {{{kBetween, voskSurveyCOGOCompositeMeasAngle}}},
     .origin = kFrom,
     .along = kReference,
     .negative = true,
     .turns = true},
    {.kind = InputKind::kLength,
     .label = IDC_DEFLECTION_DISTANCE_LABEL,
     .control = IDC_DEFLECTION_DISTANCE,
     .step = IDS_STORE_DISTANCE,
     .held = {{{kTurned, voskSurveyCOGOSimpleMeasLength}}},
     .origin = kFrom,
     .negative = true},
    {.kind = InputKind::kResult,
     .label = IDC_DEFLECTION_RESULT_LABEL,
     .control = IDC_DEFLECTION_RESULT,
     .step = IDS_STORE_RESULT_POINT},
};
// The ends of the direction and the distance are inputs, but those of the angle are the two
// measurements before it.
constexpr MeasurementSpec kMeasurements[] = {
    {.type = voskSurveyCOGOMeasurementDirection, .from = kFrom},
    {.type = voskSurveyCOGOMeasurementDistance, .from = kFrom, .to = kResult},
    {.type = voskSurveyCOGOMeasurementAngle, .from = kBase, .to = kTurned}};
constexpr Construction::Spec kSpec = {.dialog = IDD_DEFLECTION_ANGLE,
                                      .inputs = kInputs,
                                      .measurements = kMeasurements,
                                      .texts = {.name = IDS_DEFLECTION_ANGLE_NAME,
                                                .storeMeasurements = IDS_STORE_SEGMENT,
                                                .storeComputation = IDS_STORE_DEFLECTION_ANGLE,
                                                .compute = IDS_COMPUTE_DEFLECTION_ANGLE,
                                                .samePoint = IDS_SAME_POINT,
                                                .samePointCaption = IDS_SAME_AS_RESULT}};

struct DeflectionAngle final : Construction {
  const Spec& spec() const override { return kSpec; }
  // Hands over just the angle, which is the measurement between the other two. An object that
  // isn't such a computation gives E_UNEXPECTED.
  HRESULT Put(const Parts& parts, IUnknown* computation) const override {
    const auto its = com::Query<ICOGODeflAngleDist>(computation);
    return its ? its->put_DeflectionAngle(parts.As<ICOGOCompositeMeas>(kBetween)) : E_UNEXPECTED;
  }
  // Reads the two directions as well as the angle, so that the three places are filled again
  // although Put sets one.
  void Get(IUnknown* computation, Parts* parts) const override {
    const auto its = com::Query<ICOGODeflAngleDist>(computation);
    parts->measurements[kBase] = parts->Read(its, &ICOGODeflAngleDist::get_RefDirection);
    parts->measurements[kTurned] = parts->Read(its, &ICOGODeflAngleDist::get_RelDirection);
    parts->measurements[kBetween] = parts->Read(its, &ICOGODeflAngleDist::get_DeflectionAngle);
  }
  void Draw(const Values& values, int /*current*/, Figures* figures) const override {
    const auto& from = values.places[kFrom];
    const auto &reference = values.numbers[kReference], &angle = values.numbers[kAngle],
               &distance = values.numbers[kDistance];
    // Everything starts at this point. The rest appears as values arrive: a distance alone gives a
    // circle, a reference alone a dashed ray.
    if (!from) return;
    if (reference) figures->Ray(*from, *reference, Stroke::kDashed);
    if (distance) figures->Circle(*from, *distance);
    if (!reference || !angle) return;
    // The angle is added to the reference: 0.5 and 0.25 give a ray at 0.75, and -0.25 turns the
    // other way to 0.25. A distance of 20 puts the mark 20 along that ray, where it meets the
    // circle.
    figures->Ray(*from, *reference + *angle);
    figures->Angle(*from, *reference, *angle, Stroke::kDotted);
    if (distance) figures->Mark(common::Polar(*from, *reference + *angle, *distance));
  }
};

}  // namespace

std::unique_ptr<const Construction> NewDeflectionAngle() { return std::make_unique<DeflectionAngle>(); }

}  // namespace linecraft
