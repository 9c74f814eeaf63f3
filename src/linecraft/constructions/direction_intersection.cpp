/*
 * Sets up the point where two directions meet, each optionally moved sideways by an offset. Every
 * line is stored as three measurements: the base as measured, the moved one, and a parallel that
 * joins them. Put hands over the option and the two parallels, and Get fetches all six
 * measurements. For the sketch, RayOf turns the entered values of one line into a ray, which Draw
 * shows and intersects. Next leads the user past offset fields that are not in use.
 */
#include <numbers>

#include "com/result.h"
#include "linecraft/constructions/constructions.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

namespace {

// The first three entries and the next three must keep the same inner order, because RayOf finds a
// line's direction and offset by their distance from its point.
enum { kFirst, kFirstDirection, kFirstOffset, kSecond, kSecondDirection, kSecondOffset, kUseOffset, kResult };
// Of each line: as measured, moved sideways, and both together.
enum { kFirstBase, kFirstMoved, kFirstLine, kSecondBase, kSecondMoved, kSecondLine };

// A direction is held twice, in the base and in the moved segment, since the two are parallel. The
// offset is the distance of the measurement that combines them.
constexpr InputSpec kInputs[] = {
    {.kind = InputKind::kPoint,
     .label = IDC_LINES_FIRST_LABEL,
     .control = IDC_LINES_FIRST,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kDirection,
     .label = IDC_LINES_FIRST_DIRECTION_LABEL,
     .control = IDC_LINES_FIRST_DIRECTION,
     .step = IDS_STORE_DIRECTION,
     .held = {{{kFirstBase, voskSurveyCOGOSimpleMeasDir}, {kFirstMoved, voskSurveyCOGOSimpleMeasDir}}},
     .origin = kFirst},
    {.kind = InputKind::kOffset,
     .label = IDC_LINES_FIRST_OFFSET_LABEL,
     .control = IDC_LINES_FIRST_OFFSET,
     .step = IDS_STORE_OFFSET,
     .held = {{{kFirstLine, voskSurveyCOGOCompositeMeasDist}}},
     .origin = kFirst,
     .along = kFirstDirection,
     .option = kUseOffset,
     .negative = true},
    {.kind = InputKind::kPoint,
     .label = IDC_LINES_SECOND_LABEL,
     .control = IDC_LINES_SECOND,
     .step = IDS_STORE_FROM_POINT},
    {.kind = InputKind::kDirection,
     .label = IDC_LINES_SECOND_DIRECTION_LABEL,
     .control = IDC_LINES_SECOND_DIRECTION,
     .step = IDS_STORE_DIRECTION,
     .held = {{{kSecondBase, voskSurveyCOGOSimpleMeasDir}, {kSecondMoved, voskSurveyCOGOSimpleMeasDir}}},
     .origin = kSecond},
    {.kind = InputKind::kOffset,
     .label = IDC_LINES_SECOND_OFFSET_LABEL,
     .control = IDC_LINES_SECOND_OFFSET,
     .step = IDS_STORE_OFFSET,
     .held = {{{kSecondLine, voskSurveyCOGOCompositeMeasDist}}},
     .origin = kSecond,
     .along = kSecondDirection,
     .option = kUseOffset,
     .negative = true},
    {.kind = InputKind::kOption,
     .label = IDC_LINES_USE_OFFSET,
     .control = IDC_LINES_USE_OFFSET,
     .step = IDS_STORE_CONTEXT,
     .isKept = true},
    {.kind = InputKind::kResult,
     .label = IDC_LINES_RESULT_LABEL,
     .control = IDC_LINES_RESULT,
     .step = IDS_STORE_RESULT_POINT},
};
// The base segment leads to the result only while offsets are off; kMoved has the opposite
// condition, so one of the two ends there in either case.
constexpr MeasurementSpec Base(int from) {
  return {.type = voskSurveyCOGOMeasurementDirection,
          .from = from,
          .to = kResult,
          .option = kUseOffset,
          .chosen = false};
}
// No start is named: unlike the base, the moved segment does not begin at one of the input points.
constexpr MeasurementSpec kMoved = {
    .type = voskSurveyCOGOMeasurementDirection, .to = kResult, .option = kUseOffset, .chosen = true};
// In a parallel, from and to are positions of measurements in this list, not of inputs. The order
// has to match the enum of lines above and the list in Get.
constexpr MeasurementSpec kMeasurements[] = {
    Base(kFirst),
    kMoved,
    {.type = voskSurveyCOGOMeasurementParallel, .from = kFirstBase, .to = kFirstMoved},
    Base(kSecond),
    kMoved,
    {.type = voskSurveyCOGOMeasurementParallel, .from = kSecondBase, .to = kSecondMoved}};
constexpr Construction::Spec kSpec = {.dialog = IDD_DIRECTION_INTERSECTION,
                                      .inputs = kInputs,
                                      .measurements = kMeasurements,
                                      .texts = {.name = IDS_DIRECTION_INTERSECTION_NAME,
                                                .storeMeasurements = IDS_STORE_DIRECTION_SEGMENTS,
                                                .storeComputation = IDS_STORE_DIRECTION_INTERSECTION,
                                                .compute = IDS_COMPUTE_DIRECTION_INTERSECTION,
                                                .persistFailed = IDS_PERSIST_DIRECTION_INTERSECTION}};

std::optional<common::Ray> RayOf(const Values& values, int from) {
  // For the second line from is 3, so its direction is found at 3 + 1 = 4 and its offset at 3 + 2
  // = 5. This works because kFirst is 0.
  const auto& direction = values.numbers[from + kFirstDirection];
  if (!values.places[from] || !direction) return {};
  // With the option off an entered offset is ignored, and with it on a missing one counts as 0.
  const double offset = values.choices[kUseOffset] ? values.numbers[from + kFirstOffset].value_or(0) : 0;
  return common::Ray{*values.places[from], *direction, offset};
}

struct DirectionIntersection final : Construction {
  const Spec& spec() const override { return kSpec; }
  // The option decides which segments lead to the result.
  HRESULT Put(const Parts& parts, IUnknown* computation) const override {
    const auto its = com::Query<ICOGODirDirInter>(computation);
    if (!its) return E_UNEXPECTED;
    RETURN_IF_FAILED(its->put_UseOffset(parts.choices[kUseOffset] ? VARIANT_TRUE : VARIANT_FALSE));
    // The base and moved segments are not put themselves; the computation gets the measurement
    // that combines them.
    RETURN_IF_FAILED(its->put_FirstDirection(parts.As<ICOGOCompositeMeas>(kFirstLine)));
    return its->put_SecondDirection(parts.As<ICOGOCompositeMeas>(kSecondLine));
  }
  void Get(IUnknown* computation, Parts* parts) const override {
    const auto its = com::Query<ICOGODirDirInter>(computation);
    VARIANT_BOOL useOffset = VARIANT_FALSE;
    if (its) its->get_UseOffset(&useOffset);
    parts->choices[kUseOffset] = useOffset != VARIANT_FALSE;
    // Listed in the order of kFirstBase to kSecondLine, as the fields look measurements up by
    // position.
    parts->measurements = {parts->Read(its, &ICOGODirDirInter::get_FirstBaseSegment),
                           parts->Read(its, &ICOGODirDirInter::get_FirstOffsetSegment),
                           parts->Read(its, &ICOGODirDirInter::get_FirstDirection),
                           parts->Read(its, &ICOGODirDirInter::get_SecondBaseSegment),
                           parts->Read(its, &ICOGODirDirInter::get_SecondOffsetSegment),
                           parts->Read(its, &ICOGODirDirInter::get_SecondDirection)};
  }
  void Draw(const Values& values, int /*current*/, Figures* figures) const override {
    const auto first = RayOf(values, kFirst), second = RayOf(values, kSecond);
    for (const auto& ray : {first, second}) {
      if (!ray) continue;
      // The offset is laid off a quarter turn from the direction; a negative one goes to the other
      // side, and 0 leaves the start where it is.
      const Vec start = common::Polar(ray->from, ray->azimuth + std::numbers::pi / 2, ray->offset);
      figures->Ray(start, ray->azimuth);
      // Without an offset the base ray would lie on the one just drawn, so it is left out along
      // with the dotted link.
      if (!ray->offset) continue;
      figures->Line(ray->from, start, Stroke::kDotted);
      figures->Ray(ray->from, ray->azimuth, Stroke::kDashed);
    }
    if (!first || !second) return;
    // The rays go in with their original start and their offset, not with the moved start. Lines
    // without a crossing get no mark.
    if (const auto crossing = common::Intersect(*first, *second)) figures->Mark(*crossing);
  }
  int Next(int input, const std::vector<int>& choices) const override {
    if (input == kResult) return kUseOffset;
    if (input == kUseOffset) return kFirst;
    // Without offsets a direction skips one field more: 1 leads to 3 instead of 2, and 4 leads to
    // 6. As 6 is the option, which comes after the result, the next line turns it into the result.
    const int next =
        input + 1 + ((input == kFirstDirection || input == kSecondDirection) && !choices[kUseOffset]);
    return next == kUseOffset ? kResult : next;
  }
};

}  // namespace

std::unique_ptr<const Construction> NewDirectionIntersection() {
  return std::make_unique<DirectionIntersection>();
}

}  // namespace linecraft
