/*
 * Defines the construction of an arc of given radius that touches two lines, each given by a point
 * and a direction. Constant tables describe the dialog's inputs and the measurements that tie them
 * to the tangent points and the centre. Put and Get carry the measurements and the centre option
 * to and from the COGO computation. Draw and Arc work from the current values instead and fit the
 * fillet anew on each call, so nothing is cached between them.
 */
#include "com/result.h"
#include "linecraft/curves/curves.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

namespace {

// Indices into kInputs and also into the places, numbers and choices of the values and parts. Each
// direction has to come right after its point, because FilletOf and Draw find it at the point's
// index plus one.
enum {
  kFirst,
  kFirstDirection,
  kSecond,
  kSecondDirection,
  kRadius,
  kFirstTangent,
  kSecondTangent,
  kWithCentre,
  kCentre
};
// Indices into kMeasurements. Put fetches the parts by them, and the inputs name them in .held, so
// the order has to be the same in all these places.
enum { kFirstLine, kSecondLine, kFirstSpoke, kSecondSpoke };

// The entries stand in the order of the enum above, since .origin, .option and the measurements'
// .from and .to refer to them by index. The radius is held by both spokes, as each runs from the
// centre to a tangent point and has the radius for its length.
constexpr InputSpec kInputs[] = {
    {.kind = InputKind::kPoint,
     .label = IDC_FILLET_FIRST_LABEL,
     .control = IDC_FILLET_FIRST,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kDirection,
     .label = IDC_FILLET_FIRST_DIRECTION_LABEL,
     .control = IDC_FILLET_FIRST_DIRECTION,
     .step = IDS_STORE_DIRECTION,
     .held = {{{kFirstLine, voskSurveyCOGOSimpleMeasDir}}},
     .origin = kFirst},
    {.kind = InputKind::kPoint,
     .label = IDC_FILLET_SECOND_LABEL,
     .control = IDC_FILLET_SECOND,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kDirection,
     .label = IDC_FILLET_SECOND_DIRECTION_LABEL,
     .control = IDC_FILLET_SECOND_DIRECTION,
     .step = IDS_STORE_DIRECTION,
     .held = {{{kSecondLine, voskSurveyCOGOSimpleMeasDir}}},
     .origin = kSecond},
    {.kind = InputKind::kLength,
     .label = IDC_FILLET_RADIUS_LABEL,
     .control = IDC_FILLET_RADIUS,
     .step = IDS_STORE_RADIUS,
     .held = {{{kFirstSpoke, voskSurveyCOGOSimpleMeasLength},
               {kSecondSpoke, voskSurveyCOGOSimpleMeasLength}}},
     .origin = kCentre},
    {.kind = InputKind::kResult,
     .label = IDC_FILLET_FIRST_TANGENT_LABEL,
     .control = IDC_FILLET_FIRST_TANGENT,
     .step = IDS_STORE_TANGENT,
     .stored = IDS_TANGENT_CHANGED},
    {.kind = InputKind::kResult,
     .label = IDC_FILLET_SECOND_TANGENT_LABEL,
     .control = IDC_FILLET_SECOND_TANGENT,
     .step = IDS_STORE_TANGENT,
     .stored = IDS_TANGENT_CHANGED},
    {.kind = InputKind::kOption,
     .label = IDC_FILLET_WITH_CENTRE,
     .control = IDC_FILLET_WITH_CENTRE,
     .step = IDS_STORE_OPTION,
     .isKept = true},
    {.kind = InputKind::kResult,
     .label = IDC_FILLET_CENTRE_LABEL,
     .control = IDC_FILLET_CENTRE,
     .step = IDS_STORE_RESULT_POINT,
     .stored = IDS_CENTRE_CHANGED,
     .persistFailed = IDS_PERSIST_CENTRE,
     .option = kWithCentre},
};
// Two directions along the lines, then two distances from the centre. Get fills its list in this
// same order.
constexpr MeasurementSpec kMeasurements[] = {
    {.type = voskSurveyCOGOMeasurementDirection, .from = kFirst, .to = kFirstTangent},
    {.type = voskSurveyCOGOMeasurementDirection, .from = kSecond, .to = kSecondTangent},
    {.type = voskSurveyCOGOMeasurementDistance, .from = kCentre, .to = kFirstTangent},
    {.type = voskSurveyCOGOMeasurementDistance, .from = kCentre, .to = kSecondTangent}};
constexpr Construction::Spec kSpec = {.dialog = IDD_FILLET_CURVE,
                                      .inputs = kInputs,
                                      .measurements = kMeasurements,
                                      .texts = {.name = IDS_FILLET_CURVE,
                                                .storeMeasurements = IDS_STORE_SEGMENT,
                                                .storeComputation = IDS_STORE_FILLET_CURVE,
                                                .compute = IDS_COMPUTE_FILLET_CURVE,
                                                .persistFailed = IDS_PERSIST_TANGENT}};

// Gives nothing until both points, both directions and the radius are there, so callers need no
// checks of their own before they use the result.
std::optional<common::FilletPlace> FilletOf(const Values& values) {
  for (const int input : {kFirst, kSecond}) {
    // kFirst is 0 with its direction at 1, kSecond is 2 with its direction at 3.
    if (!values.places[input] || !values.numbers[input + 1]) return {};
  }
  if (!values.numbers[kRadius]) return {};
  return common::FitFillet({*values.places[kFirst], *values.numbers[kFirstDirection]},
                           {*values.places[kSecond], *values.numbers[kSecondDirection]},
                           *values.numbers[kRadius]);
}

// From the first tangent point to the second, the short way.
bool RunsClockwise(const common::FilletPlace& fillet) {
  const Vec start = fillet.first - fillet.centre, end = fillet.second - fillet.centre;
  // The sign of the cross product tells the turn. With y upwards, a start of (0, 1) and an end of
  // (1, 0) give 0 < 1, so clockwise. If both lie on one line through the centre, the sides are
  // equal and the answer is false.
  return start.x * end.y < start.y * end.x;
}

struct FilletCurve final : Construction {
  const Spec& spec() const override { return kSpec; }
  // Stops at the first failure, so settings made before it stay in the computation.
  HRESULT Put(const Parts& parts, IUnknown* computation) const override {
    const auto its = com::Query<ICOGOFilletCurve>(computation);
    if (!its) return E_UNEXPECTED;
    RETURN_IF_FAILED(its->put_CreateCenterPoint(parts.choices[kWithCentre] ? VARIANT_TRUE : VARIANT_FALSE));
    RETURN_IF_FAILED(its->SetFirstSegments(parts.As(kFirstLine), parts.As(kFirstSpoke)));
    return its->SetSecondSegments(parts.As(kSecondLine), parts.As(kSecondSpoke));
  }
  void Get(IUnknown* computation, Parts* parts) const override {
    const auto its = com::Query<ICOGOFilletCurve>(computation);
    VARIANT_BOOL withCentre = VARIANT_FALSE;
    if (its) its->get_CreateCenterPoint(&withCentre);
    // Stays off if the computation is not a fillet curve or does not give the option.
    parts->choices[kWithCentre] = withCentre != VARIANT_FALSE;
    parts->measurements = {parts->Read(its, &ICOGOFilletCurve::get_FirstDirection),
                           parts->Read(its, &ICOGOFilletCurve::get_SecondDirection),
                           parts->Read(its, &ICOGOFilletCurve::get_FirstDistance),
                           parts->Read(its, &ICOGOFilletCurve::get_SecondDistance)};
  }
  void Draw(const Values& values, int /*current*/, Figures* figures) const override {
    // Each line shows as soon as its own point and direction are known, before there is a radius
    // or a second line.
    for (const int from : {kFirst, kSecond}) {
      if (values.places[from] && values.numbers[from + 1])
        figures->Endless(*values.places[from], *values.numbers[from + 1]);
    }
    const auto fillet = FilletOf(values);
    if (!fillet) return;
    const bool clockwise = RunsClockwise(*fillet);
    // The ends are swapped where needed, so the arc is handed over clockwise from its first end to
    // its second in either case. Arc below keeps the order of the tangents and reports the turn as
    // a flag instead.
    figures->Arc(fillet->centre, clockwise ? fillet->first : fillet->second,
                 clockwise ? fillet->second : fillet->first);
    for (const Vec tangent : {fillet->first, fillet->second}) {
      figures->Line(fillet->centre, tangent, Stroke::kDotted);
      figures->Mark(tangent);
    }
  }
  std::optional<DrawnArc> Arc(const Values& values) const override {
    const auto fillet = FilletOf(values);
    if (!fillet) return {};
    return DrawnArc{kFirstTangent, kSecondTangent, fillet->centre, RunsClockwise(*fillet)};
  }
  // When all is there, clicks change nothing any more.
  int Next(int input, const std::vector<int>& choices) const override {
    // Without the centre option the turn stays at the option, so the centre is never reached. With
    // it, 7 leads to 8, the centre, and from there back to 0.
    if (input == kWithCentre && !choices[kWithCentre]) return input;
    return input == kCentre ? kFirst : input + 1;
  }
};

}  // namespace

std::unique_ptr<const Construction> NewFilletCurve() { return std::make_unique<FilletCurve>(); }

}  // namespace linecraft
