/*
 * Sets up a circular curve from a start point, a reference direction and two of its sizes, such as
 * chord and radius. The kinds of the two sizes decide which fields and measurements apply, so
 * Input and Measurement answer by the current choices instead of from a fixed table. Put and Get
 * translate between those choices and the roles of an ICOGOCircularCurve, releasing old roles
 * before new ones are bound. ArcOf computes the arc to one side from the entered values; Draw, Arc
 * and Choose build on it.
 */
#include <algorithm>

#include "com/result.h"
#include "linecraft/curves/curve_sizes.h"
#include "linecraft/curves/curves.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

namespace {

// A value comes right after its kind, which FindFault relies on when it adds 1. The order is also
// that of kInputs; Next departs from it after the second value.
enum {
  kFrom,
  kReference,
  kDirection,
  kFirstKind,
  kFirstValue,
  kSecondKind,
  kSecondValue,
  kResult,
  kSolution,
  kWithCentre,
  kCentre
};
// Either size is a length or an angle, whose legs lead from the centre; there is one angle at most.
enum { kReferenceLine, kFirstLength, kSecondLength, kFirstLeg, kSecondLeg, kAngle };

constexpr int kReferences[] = {IDS_REFERENCE_CHORD, IDS_REFERENCE_RADIAL, IDS_REFERENCE_TANGENT};
// Runs parallel to kReferences, so that a list position finds its kind. Put and Get cast these
// values directly to and from voskSurveyCOGOCircularCurveRefDirType, so the numbers of the two
// enums have to agree.
constexpr common::ArcReference kReferenceKinds[] = {
    common::ArcReference::kChord, common::ArcReference::kCentre, common::ArcReference::kTangent};
constexpr int kSizeTexts[] = {IDS_ARC_LENGTH, IDS_CHORD, IDS_DELTA, IDS_HALF_DELTA, IDS_RADIUS};
// Runs parallel to kSizeTexts: choice 0 is the arc, 3 the half angle, 4 the radius.
constexpr ArcSize kSizes[] = {ArcSize::kArc, ArcSize::kChord, ArcSize::kAngle, ArcSize::kHalfAngle,
                              ArcSize::kRadius};
constexpr int kSolutions[] = {IDS_LEFT, IDS_RIGHT};

// Builds the field for either value, once as a length and once as an angle. Both angle forms use
// the one measurement kAngle, which works because two angles are never chosen together; lengths
// have a measurement each.
constexpr InputSpec Value(int input, bool isAngle) {
  const bool first = input == kFirstValue;
  InputSpec spec = {.kind = isAngle ? InputKind::kAngle : InputKind::kLength,
                    .label = first ? IDC_CURVE_FIRST_VALUE_LABEL : IDC_CURVE_SECOND_VALUE_LABEL,
                    .control = first ? IDC_CURVE_FIRST_VALUE : IDC_CURVE_SECOND_VALUE,
                    .step = IDS_STORE_VALUE,
                    .origin = kFrom};
  spec.held[0] = isAngle
                     ? InputSpec::Held{kAngle, voskSurveyCOGOCompositeMeasAngle}
                     : InputSpec::Held{first ? kFirstLength : kSecondLength, voskSurveyCOGOSimpleMeasLength};
  return spec;
}
constexpr InputSpec kInputs[] = {
    {.kind = InputKind::kPoint,
     .label = IDC_CURVE_FROM_LABEL,
     .control = IDC_CURVE_FROM,
     .step = IDS_STORE_FROM_POINT,
     .passesOver = true},
    {.kind = InputKind::kList,
     .label = IDC_CURVE_REFERENCE_LABEL,
     .control = IDC_CURVE_REFERENCE,
     .step = IDS_STORE_REFERENCE,
     .choices = kReferences},
    {.kind = InputKind::kDirection,
     .label = IDC_CURVE_DIRECTION_LABEL,
     .control = IDC_CURVE_DIRECTION,
     .step = IDS_STORE_DIRECTION,
     .held = {{{kReferenceLine, voskSurveyCOGOSimpleMeasDir}}},
     .origin = kFrom,
     .negative = true,
     .arrives = true},
    {.kind = InputKind::kList,
     .label = IDC_CURVE_FIRST_LABEL,
     .control = IDC_CURVE_FIRST,
     .step = IDS_STORE_TYPE,
     .choices = kSizeTexts},
    Value(kFirstValue, false),
    {.kind = InputKind::kList,
     .label = IDC_CURVE_SECOND_LABEL,
     .control = IDC_CURVE_SECOND,
     .step = IDS_STORE_TYPE,
     .choices = kSizeTexts},
    Value(kSecondValue, false),
    {.kind = InputKind::kResult,
     .label = IDC_CURVE_RESULT_LABEL,
     .control = IDC_CURVE_RESULT,
     .step = IDS_STORE_RESULT_POINT},
    {.kind = InputKind::kList,
     .label = IDC_CURVE_SOLUTION_LABEL,
     .control = IDC_CURVE_SOLUTION,
     .step = IDS_STORE_SOLUTION,
     .choices = kSolutions},
    {.kind = InputKind::kOption,
     .label = IDC_CURVE_WITH_CENTRE,
     .control = IDC_CURVE_WITH_CENTRE,
     .step = IDS_STORE_OPTION},
    {.kind = InputKind::kResult,
     .label = IDC_CURVE_CENTRE_LABEL,
     .control = IDC_CURVE_CENTRE,
     .step = IDS_STORE_RESULT_POINT,
     .option = kWithCentre},
};
// The angle forms of the two value fields, in the order first, second; kInputs has the length
// forms.
constexpr InputSpec kAngles[] = {Value(kFirstValue, true), Value(kSecondValue, true)};

// For the angle, from and to are positions of the two legs in this list; elsewhere they are
// inputs.
constexpr MeasurementSpec kMeasurements[] = {
    {.type = voskSurveyCOGOMeasurementDirection, .from = kFrom},
    {.type = voskSurveyCOGOMeasurementDistance, .from = kFrom, .to = kResult},
    {.type = voskSurveyCOGOMeasurementDistance, .from = kFrom, .to = kResult},
    {.type = voskSurveyCOGOMeasurementDistance, .from = kCentre, .to = kFrom},
    {.type = voskSurveyCOGOMeasurementDistance, .from = kCentre, .to = kResult},
    {.type = voskSurveyCOGOMeasurementAngle, .from = kFirstLeg, .to = kSecondLeg}};
// Takes the place of a length when its size is the radius, which ends at the centre and not at the
// result.
constexpr MeasurementSpec kRadiusLine = {
    .type = voskSurveyCOGOMeasurementDistance, .from = kFrom, .to = kCentre};
// Stands for a measurement that the chosen kinds do not use.
constexpr MeasurementSpec kNone = {.type = voskSurveyCOGOMeasurementUnknown};

// On the map it is drawn as it is computed: neither scale nor rotation count.
constexpr Construction::Spec kSpec = {.dialog = IDD_CIRCULAR_CURVE,
                                      .inputs = kInputs,
                                      .measurements = kMeasurements,
                                      .texts = {.name = IDS_CIRCULAR_CURVE,
                                                .storeMeasurements = IDS_STORE_SEGMENT,
                                                .storeComputation = IDS_STORE_CIRCULAR_CURVE,
                                                .compute = IDS_COMPUTE_CIRCULAR_CURVE,
                                                .samePoint = IDS_SAME_POINT,
                                                .samePointCaption = IDS_SAME_AS_RESULT},
                                      .isCorrected = false};

ArcSize SizeIn(const std::vector<int>& choices, int kind) {
  return kSizes[choices[static_cast<std::size_t>(kind)]];
}
constexpr int Other(int kind) { return kind == kFirstKind ? kSecondKind : kFirstKind; }

// Empty until the start, the direction and both values are there, and also when no arc has the two
// sizes. These checks do not look at the side, so they turn out the same for left and right.
std::optional<common::ArcPlace> ArcOf(const Values& values, bool right) {
  const auto& from = values.places[kFrom];
  const auto &direction = values.numbers[kDirection], &first = values.numbers[kFirstValue],
             &second = values.numbers[kSecondValue];
  if (!from || !direction || !first || !second) return {};
  const auto sizes = common::FindArcSizes(SizeIn(values.choices, kFirstKind), *first,
                                          SizeIn(values.choices, kSecondKind), *second);
  if (!sizes) return {};
  return common::PlaceArc(*from, kReferenceKinds[values.choices[kReference]], *direction, *sizes, right);
}

voskSurveyCOGOCircularCurveParamsType ParameterOf(int kind) {
  return kind == kFirstKind ? voskSurveyCOGOCircularCurveParam1 : voskSurveyCOGOCircularCurveParam2;
}

// Which parameter a role belongs to does not matter here, as the caller has asked for one of them.
// An unlisted role counts as the arc.
ArcSize SizeOf(voskSurveyCOGOCircularCurveRoleType role) {
  switch (role) {
    case voskSurveyCOGOCircularCurveRoleChordParam1:
    case voskSurveyCOGOCircularCurveRoleChordParam2:
      return ArcSize::kChord;
    case voskSurveyCOGOCircularCurveRoleRadiusParam1:
    case voskSurveyCOGOCircularCurveRoleRadiusParam2:
      return ArcSize::kRadius;
    case voskSurveyCOGOCircularCurveRoleCenterAngleParam1:
    case voskSurveyCOGOCircularCurveRoleCenterAngleParam2:
      return ArcSize::kAngle;
    case voskSurveyCOGOCircularCurveRoleHalfCenterAngleParam1:
    case voskSurveyCOGOCircularCurveRoleHalfCenterAngleParam2:
      return ArcSize::kHalfAngle;
    default:
      return ArcSize::kArc;
  }
}

// Null: none.
HRESULT GetBound(ICOGOCircularCurve* curve, int kind, com::Ref<ISurveyObject>* holder,
                 std::optional<ArcSize>* size) {
  voskSurveyCOGOCircularCurveRoleType role{};
  const HRESULT result = curve->GetParameter(ParameterOf(kind), &role, holder->Out());
  // The size is set only with a holder, because SizeOf answers the arc even for a role that means
  // nothing. Otherwise it is left untouched, so callers pass in an empty one.
  if (*holder) *size = SizeOf(role);
  return result;
}

// Put also calls this with a null holder and the old size to release what is bound.
HRESULT Bind(ICOGOCircularCurve* curve, int kind, ArcSize size, ISurveyObject* holder) {
  const auto parameter = ParameterOf(kind);
  const auto segment = com::Query<ICOGOSimpleMeas>(holder);
  switch (size) {
    case ArcSize::kChord:
      return curve->SetChord(parameter, segment);
    case ArcSize::kArc:
      return curve->SetArc(parameter, segment);
    case ArcSize::kRadius:
      return curve->SetRadius(parameter, segment);
    // Angle and half angle share one call and differ in the flag. They take a composite
    // measurement, the other sizes a simple one.
    default:
      return curve->SetCenterAngle(parameter, com::Query<ICOGOCompositeMeas>(holder),
                                   size == ArcSize::kHalfAngle ? VARIANT_TRUE : VARIANT_FALSE);
  }
}

struct CircularCurve final : Construction {
  const Spec& spec() const override { return kSpec; }

  // Returns a reference, so both forms of a field have to be lasting constants and cannot be built
  // on the call.
  const InputSpec& Input(int input, const std::vector<int>& choices) const override {
    if (input == kFirstValue && IsAngle(SizeIn(choices, kFirstKind))) return kAngles[0];
    if (input == kSecondValue && IsAngle(SizeIn(choices, kSecondKind))) return kAngles[1];
    return kInputs[input];
  }
  const MeasurementSpec& Measurement(std::size_t measurement,
                                     const std::vector<int>& choices) const override {
    // With arc and half angle, measurement 1 leads from start to result, 2 is unused, and the legs
    // and the angle apply. With chord and radius, 2 becomes the line to the centre and 3 to 5 are
    // unused.
    const bool hasAngle = IsAngle(SizeIn(choices, kFirstKind)) || IsAngle(SizeIn(choices, kSecondKind));
    if (measurement == kReferenceLine) return kMeasurements[measurement];
    if (measurement >= kFirstLeg) return hasAngle ? kMeasurements[measurement] : kNone;
    const ArcSize size = SizeIn(choices, measurement == kFirstLength ? kFirstKind : kSecondKind);
    return IsAngle(size) ? kNone : size == ArcSize::kRadius ? kRadiusLine : kMeasurements[measurement];
  }
  bool Offers(int input, int choice, const std::vector<int>& choices) const override {
    // Either list of kinds offers just what can stand beside the kind chosen in the other. All
    // other inputs offer every choice.
    return (input != kFirstKind && input != kSecondKind) ||
           MayStandTogether(kSizes[choice], SizeIn(choices, Other(input)));
  }
  // A changed kind is looked at as its value is.
  Fault FindFault(int input, const std::vector<std::optional<double>>& numbers,
                  const std::vector<int>& choices) const override {
    // A kind and its value are checked alike, and the fault is laid on the value. For a change of
    // the second kind, 5, it compares numbers[6] with numbers[4] and names field 6. Other inputs,
    // or a missing number, give an empty fault.
    const int kind = input == kFirstKind || input == kFirstValue     ? kFirstKind
                     : input == kSecondKind || input == kSecondValue ? kSecondKind
                                                                     : -1;
    if (kind < 0 || !numbers[kind + 1] || !numbers[Other(kind) + 1]) return {};
    return {FaultOf(SizeIn(choices, kind), *numbers[kind + 1], SizeIn(choices, Other(kind)),
                    *numbers[Other(kind) + 1]),
            kind + 1};
  }

  // What is bound to another kind lets go first: the computation reads the first it finds.
  HRESULT Put(const Parts& parts, IUnknown* computation) const override {
    const auto its = com::Query<ICOGOCircularCurve>(computation);
    voskSurveyCOGOCircularCurveRefDirType bound{};
    com::Ref<ICOGOSimpleMeas> line;
    com::Ref<ISurveyPoint> centre;
    const auto reference =
        static_cast<voskSurveyCOGOCircularCurveRefDirType>(kReferenceKinds[parts.choices[kReference]]);
    if (!its) return E_UNEXPECTED;
    RETURN_IF_FAILED(its->GetReferenceDirection(&bound, line.Out()));
    // A reference of the same kind needs no release, since the call further down sets it anew.
    if (bound && bound != reference) RETURN_IF_FAILED(its->SetReferenceDirection(bound, nullptr));
    // Both parameters are released before either is bound again. If the first changes from chord
    // to arc, its chord is set to null here and the arc follows in the second loop. No size means
    // nothing was bound.
    for (const int kind : {kFirstKind, kSecondKind}) {
      com::Ref<ISurveyObject> holder;
      std::optional<ArcSize> size;
      RETURN_IF_FAILED(GetBound(its, kind, &holder, &size));
      if (size && size != SizeIn(parts.choices, kind)) RETURN_IF_FAILED(Bind(its, kind, *size, nullptr));
    }
    RETURN_IF_FAILED(its->SetReferenceDirection(reference, parts.As(kReferenceLine)));
    for (const int kind : {kFirstKind, kSecondKind}) {
      const ArcSize size = SizeIn(parts.choices, kind);
      // An angle is found at kAngle whichever parameter it belongs to; a length is found at the
      // place of its own kind.
      const int holder = IsAngle(size) ? kAngle : kind == kFirstKind ? kFirstLength : kSecondLength;
      RETURN_IF_FAILED(Bind(its, kind, size, parts.measurements[holder]));
    }
    RETURN_IF_FAILED(its->put_Solution(parts.choices[kSolution] ? voskSurveyCOGOCircularCurveRightSolution
                                                                : voskSurveyCOGOCircularCurveLeftSolution));
    RETURN_IF_FAILED(its->put_CreateCenterPoint(parts.choices[kWithCentre] ? VARIANT_TRUE : VARIANT_FALSE));
    // Fetched just to learn whether there is a centre already. If there is neither an old nor a
    // new one, the call below is skipped; an old one is overwritten even if the new one is empty,
    // so that it does not linger.
    its->get_CenterPoint(centre.Out());
    if (!centre && !parts.points[kCentre]) return S_OK;
    return its->SetCenterPoint(parts.points[kCentre].As<ISurveyPoint>());
  }

  void Get(IUnknown* computation, Parts* parts) const override {
    const auto its = com::Query<ICOGOCircularCurve>(computation);
    voskSurveyCOGOCircularCurveRefDirType reference{};
    auto solution = voskSurveyCOGOCircularCurveLeftSolution;
    VARIANT_BOOL withCentre = VARIANT_FALSE;
    com::Ref<ICOGOSimpleMeas> line;
    // Without the interface the parts stay as they came in.
    if (!its) return;
    const auto indexOf = [](const auto& list, auto value, int otherwise) {
      const auto found = std::ranges::find(list, value);
      return found == std::end(list) ? otherwise : static_cast<int>(found - std::begin(list));
    };
    parts->Read(its->GetReferenceDirection(&reference, line.Out()));
    // A reference that is not in the list is shown as position 2, the tangent.
    parts->choices[kReference] = indexOf(kReferenceKinds, static_cast<common::ArcReference>(reference), 2);
    parts->measurements[kReferenceLine] = line.As<ISurveyObject>();
    for (const int kind : {kFirstKind, kSecondKind}) {
      com::Ref<ISurveyObject> holder;
      std::optional<ArcSize> size;
      parts->Read(GetBound(its, kind, &holder, &size));
      // An unbound parameter is shown as the arc if it is the first and as the radius if it is the
      // second, so the two defaults differ.
      parts->choices[static_cast<std::size_t>(kind)] =
          indexOf(kSizes, size.value_or(kind == kFirstKind ? ArcSize::kArc : ArcSize::kRadius), 0);
      // An angle is recognised by the interface of its holder. Its legs are measurements of their
      // own and are read from it, so that all three places are filled.
      if (const auto angle = holder.As<ICOGOCompositeMeas>()) {
        parts->measurements[kFirstLeg] = parts->Read(angle, &ICOGOCompositeMeas::get_FirstSegment);
        parts->measurements[kSecondLeg] = parts->Read(angle, &ICOGOCompositeMeas::get_SecondSegment);
        parts->measurements[kAngle] = holder;
      } else {
        parts->measurements[kind == kFirstKind ? kFirstLength : kSecondLength] = holder;
      }
    }
    its->get_Solution(&solution);
    its->get_CreateCenterPoint(&withCentre);
    parts->choices[kSolution] = solution == voskSurveyCOGOCircularCurveRightSolution;
    parts->choices[kWithCentre] = withCentre != VARIANT_FALSE;
    parts->points[kCentre] = parts->Read(its, &ICOGOCircularCurve::get_CenterPoint);
  }

  // The arc to either side; the chosen one ends at the mark.
  void Draw(const Values& values, int /*current*/, Figures* figures) const override {
    if (values.places[kFrom] && values.numbers[kDirection])
      figures->Ray(*values.places[kFrom], *values.numbers[kDirection], Stroke::kDashed);
    const bool isTurned =
        IsAngle(SizeIn(values.choices, kFirstKind)) || IsAngle(SizeIn(values.choices, kSecondKind));
    for (const bool right : {false, true}) {
      const auto arc = ArcOf(values, right);
      // Leaves the loop instead of going on to the other side, as the missing values would be
      // missing there too.
      if (!arc) return;
      const bool isChosen = right == (values.choices[kSolution] != 0);
      // The ends change places for the left arc, so that both arcs are handed over in the same
      // sense of turning.
      figures->Arc(arc->centre, right ? arc->from : arc->end, right ? arc->end : arc->from,
                   isChosen ? Stroke::kPlain : Stroke::kDashed);
      for (const Vec end : {arc->from, arc->end}) figures->Line(arc->centre, end, Stroke::kDotted);
      if (isTurned) {
        const double start = common::Azimuth(arc->centre, arc->from),
                     turn = common::Azimuth(arc->centre, arc->end) - start;
        // The plain difference can go the wrong way round north. To the right from 350 to 20
        // degrees it is -330, which becomes 30; to the left from 10 to 340 it is 330, which
        // becomes -30.
        figures->Angle(arc->centre, start,
                       right ? common::NormalAzimuth(turn) : -common::NormalAzimuth(-turn), Stroke::kDotted);
      }
      if (isChosen) figures->Mark(arc->end);
    }
  }
  // Gives the chosen arc with its ends as input positions, or nothing while ArcOf has no result.
  std::optional<DrawnArc> Arc(const Values& values) const override {
    const bool right = values.choices[kSolution] != 0;
    const auto arc = ArcOf(values, right);
    return arc ? std::optional(DrawnArc{kFrom, kResult, arc->centre, right}) : std::nullopt;
  }
  // Over a chord both arcs have one end.
  int Choose(int input, const Values& values, Vec pointer) const override {
    const auto left = ArcOf(values, false), right = ArcOf(values, true);
    // For other inputs, or while an arc is missing, the present choice is kept.
    if (input != kSolution || !left || !right) return values.choices[input];
    const bool chord = kReferenceKinds[values.choices[kReference]] == common::ArcReference::kChord;
    const auto away = [&](const common::ArcPlace& arc) {
      // Comparing the ends over a chord would always tie, so the centres are compared there. A
      // pointer 3 from the right centre and 8 from the left one gives 1, right; a tie gives 0,
      // left.
      return common::Distance(pointer, chord ? arc.centre : arc.end);
    };
    return away(*right) < away(*left);
  }
  int Next(int input, const std::vector<int>& choices) const override {
    // After the second value the solution comes before the result. The field for the centre is
    // visited only with its option on; either way the round ends at the start point.
    switch (input) {
      case kSecondValue:
        return kSolution;
      case kSolution:
        return kResult;
      case kResult:
        return kWithCentre;
      case kWithCentre:
        return choices[kWithCentre] ? kCentre : kFrom;
      case kCentre:
        return kFrom;
      default:
        return input + 1;
    }
  }
};

}  // namespace

std::unique_ptr<const Construction> NewCircularCurve() { return std::make_unique<CircularCurve>(); }

}  // namespace linecraft
