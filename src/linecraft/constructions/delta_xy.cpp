/*
 * Sets up the construction of a point from another point and its differences in x and y. kSpec
 * ties the dialog's fields to a single stored vector measurement; DeltaXY hands that measurement
 * to an ICOGODeltaXY computation in Put, takes it back in Get, and sketches the values entered so
 * far in Draw. The struct keeps no state, so everything it works on comes in through its
 * arguments.
 */
#include <numbers>

#include "linecraft/constructions/constructions.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

namespace {

// Positions in kInputs, and also in the places and numbers of Values, so both lists must keep this
// order.
enum { kFrom, kDeltaX, kDeltaY, kResult };

// Both differences live in measurement 0, x as its length and y as its orthogonal offset.
constexpr InputSpec kInputs[] = {
    {.kind = InputKind::kPoint,
     .label = IDC_DELTA_FROM_LABEL,
     .control = IDC_DELTA_FROM,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kDifferenceX,
     .label = IDC_DELTA_X_LABEL,
     .control = IDC_DELTA_X,
     .step = IDS_STORE_DELTA_X,
     .held = {{{0, voskSurveyCOGOSimpleMeasLength}}},
     .origin = kFrom,
     .negative = true},
    {.kind = InputKind::kDifferenceY,
     .label = IDC_DELTA_Y_LABEL,
     .control = IDC_DELTA_Y,
     .step = IDS_STORE_DELTA_Y,
     .held = {{{0, voskSurveyCOGOSimpleMeasOrthoOffset}}},
     .origin = kFrom,
     .negative = true},
    {.kind = InputKind::kResult,
     .label = IDC_DELTA_RESULT_LABEL,
     .control = IDC_DELTA_RESULT,
     .step = IDS_STORE_RESULT_POINT},
};
constexpr MeasurementSpec kMeasurements[] = {
    {.type = voskSurveyCOGOMeasurementVector, .from = kFrom, .to = kResult}};
constexpr Construction::Spec kSpec = {.dialog = IDD_DELTA_XY,
                                      .inputs = kInputs,
                                      .measurements = kMeasurements,
                                      .texts = {.name = IDS_DELTA_XY,
                                                .storeMeasurements = IDS_STORE_DELTA_SEGMENT,
                                                .storeComputation = IDS_STORE_DELTA_XY,
                                                .compute = IDS_COMPUTE_DELTA_XY}};

struct DeltaXY final : Construction {
  const Spec& spec() const override { return kSpec; }
  HRESULT Put(const Parts& parts, IUnknown* computation) const override {
    const auto its = com::Query<ICOGODeltaXY>(computation);
    return its ? its->put_DeltaXY(parts.As(0)) : E_UNEXPECTED;
  }
  void Get(IUnknown* computation, Parts* parts) const override {
    const auto its = com::Query<ICOGODeltaXY>(computation);
    parts->measurements[0] = parts->Read(its, &ICOGODeltaXY::get_DeltaXY);
  }
  // All places with the result's x, and all with its y. The field in use shows them before it has a number.
  void Draw(const Values& values, int current, Figures* figures) const override {
    const auto& from = values.places[kFrom];
    const auto &dx = values.numbers[kDeltaX], &dy = values.numbers[kDeltaY];
    if (!from) return;
    // A missing difference counts as 0: from (10, 20) with dx 5 and no dy gives (15, 20). The
    // tests below ask whether a number is there, so an entered 0 is drawn too.
    const Vec end = *from + Vec{dx.value_or(0), dy.value_or(0)};
    // With dx the dashed leg stays at the start's y, so dx 5 and dy 3 give a leg from (10, 20) to
    // (15, 20), not to (15, 23). With dy alone it leads straight to the end.
    if (dx || dy) figures->Line(*from, dx ? Vec{end.x, from->y} : end, Stroke::kDashed);
    if (dx || current == kDeltaX) figures->Endless(end, 0);
    if (dy || current == kDeltaY) figures->Endless(end, std::numbers::pi / 2);
    if (dx && dy) figures->Mark(end);
  }
};

}  // namespace

std::unique_ptr<const Construction> NewDeltaXY() { return std::make_unique<DeltaXY>(); }

}  // namespace linecraft
