/*
 * Stores, deletes and computes the crossing of two measured directions. PutDirection takes a
 * composite measurement apart and files its pieces under roles derived from the number 1 or 2, and
 * GatherRay later reads them back by the same sums. Gather builds both rays with one set of
 * corrections and one offset setting, and Solve crosses them without touching stored data.
 */
#include "linework/constructions/direction_intersection.h"

namespace linework {

namespace {
// Added to the direction's number: direction 2 has its composite at 2, its base at 12, its offset
// segment at 22 and its point at 1002. The getters read by named roles, so these sums must stay
// equal to those names.
constexpr int32_t kBase = 10, kOffset = 20, kPoint = 1000;
}

HRESULT DirectionIntersection::get_UseOffset(VARIANT_BOOL* UseOffset) {
  if (!UseOffset) return E_POINTER;
  // Only VARIANT_TRUE, which is -1, counts as set. A stored 1 is read back as VARIANT_FALSE.
  const bool used = tools_.Option(voskSurveyCOGODirDirInterUseOffset, VARIANT_FALSE) == VARIANT_TRUE;
  *UseOffset = used ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

// A null composite leaves all the references below null, and these nulls are then passed on for
// each role. Everything is read and checked before the first write, so a composite that lacks a
// segment changes nothing.
HRESULT DirectionIntersection::PutDirection(int32_t direction, ICOGOCompositeMeas* composite) {
  com::Ref<ICOGOSimpleMeas> base, offset;
  com::Ref<ISurveyPoint> start, result;
  if (composite) {
    VARIANT_BOOL useOffset = VARIANT_FALSE;
    composite->get_FirstSegment(base.Out());
    composite->get_SecondSegment(offset.Out());
    if (!base || !offset) return E_INVALIDARG;
    // With offsets in use the way to the result ends with the offset segment, otherwise with the
    // base, so the setting decides which one is asked first for the result point.
    get_UseOffset(&useOffset);
    base->get_FirstPoint(start.Out());
    // Who changes the way first moves the result from one segment to the other, then tells.
    if (FAILED((useOffset ? offset : base)->get_SecondPoint(result.Out()))) {
      (useOffset ? base : offset)->get_SecondPoint(result.Out());
    }
  }
  RETURN_IF_FAILED(tools_.PutComposite(direction, composite));
  RETURN_IF_FAILED(tools_.PutSegment(kBase + direction, base));
  RETURN_IF_FAILED(tools_.PutSegment(kOffset + direction, offset));
  tools_.PutPoint(kPoint + direction, start);
  tools_.PutPoint(voskSurveyCOGODirDirInterRoleResultPoint, result);
  return S_OK;
}

// An unfinished computation has only some of them.
HRESULT DirectionIntersection::Delete() {
  com::Ref<ICOGOCompositeMeas> first, second;
  com::Ref<ICOGOSimpleMeas> firstOffset, secondOffset;
  // The parts are fetched before the row is deleted, because they are found through the
  // computation's roles. If deleting the row fails, the measurements stay.
  get_FirstDirection(first.Out());
  get_SecondDirection(second.Out());
  get_FirstOffsetSegment(firstOffset.Out());
  get_SecondOffsetSegment(secondOffset.Out());
  RETURN_IF_FAILED(row_->Delete());
  for (IUnknown* part : std::initializer_list<IUnknown*>{first, second, firstOffset, secondOffset}) {
    if (const auto measurement = com::Query<ISurveyObject>(part)) measurement->Delete();
  }
  return S_OK;
}

std::optional<common::Ray> DirectionIntersection::GatherRay(int32_t direction, bool withOffset,
                                                            const common::GroundToGrid& corrections) {
  com::Ref<ICOGOSimpleMeas> base, offsetSegment;
  com::Ref<ICOGOCompositeMeas> composite;
  tools_.GetSegment(kBase + direction, base.Out());
  tools_.GetSegment(kOffset + direction, offsetSegment.Out());
  const auto from = tools_.PositionOf(kPoint + direction);
  const auto azimuth = tools_.Measured(base, voskSurveyCOGOSimpleMeasDir, voskSurveyUOMDirection);
  // The offset segment has to exist even when offsets are off, though its value isn't used then.
  if (!from || !azimuth || !offsetSegment) return {};
  common::Ray ray{*from, *azimuth + corrections.rotation};
  if (withOffset) {
    if (FAILED(tools_.GetComposite(direction, composite.Out()))) return {};
    // Only the length is scaled, and only the direction is rotated. An offset of 5 at a scale of
    // 0.9996 becomes 4.998; an offset that can't be measured counts as 0.
    ray.offset = corrections.scale *
                 tools_.Measured(composite, voskSurveyCOGOCompositeMeasDist, voskSurveyUOMLength).value_or(0);
  }
  return ray;
}

std::optional<DirectionIntersection::Inputs> DirectionIntersection::Gather() {
  VARIANT_BOOL useOffset = VARIANT_FALSE;
  get_UseOffset(&useOffset);
  const common::GroundToGrid corrections = tools_.Corrections();
  const auto first = GatherRay(1, useOffset != VARIANT_FALSE, corrections);
  const auto second = GatherRay(2, useOffset != VARIANT_FALSE, corrections);
  // One ray alone gives no inputs.
  return first && second ? std::optional(Inputs{*first, *second}) : std::nullopt;
}

Places DirectionIntersection::Solve(const Inputs& inputs) {
  const auto crossing = common::Intersect(inputs.first, inputs.second);
  return crossing ? Places{crossing} : Places{};
}

}  // namespace linework
