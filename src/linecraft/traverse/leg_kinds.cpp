/*
 * Works out which sizes can describe a leg together and which measurement holds each of them.
 * Changes are made on a copy, so a leg keeps its kinds until the caller applies the answer. A
 * changed reference that turns a straight leg into an arc, or back, goes on through the change of
 * the first size, which then replaces a second size that no longer fits.
 */
#include "linecraft/traverse/leg_kinds.h"

namespace linecraft {

namespace {

constexpr auto kNone = voskSurveyCOGOTraverseCurveTypeNone, kStraight = voskSurveyCOGOTraverseCurveTypeDI,
               kRadius = voskSurveyCOGOTraverseCurveTypeRA, kChord = voskSurveyCOGOTraverseCurveTypeCH;

}  // namespace

std::optional<ArcSize> LegKinds::ArcSizeOf(Size size) {
  switch (size) {
    case voskSurveyCOGOTraverseCurveTypeAL:
      return ArcSize::kArc;
    case voskSurveyCOGOTraverseCurveTypeRA:
      return ArcSize::kRadius;
    case voskSurveyCOGOTraverseCurveTypeCH:
      return ArcSize::kChord;
    case voskSurveyCOGOTraverseCurveTypeDE:
      return ArcSize::kAngle;
    case voskSurveyCOGOTraverseCurveTypeHDE:
      return ArcSize::kHalfAngle;
    default:
      return {};
  }
}

std::vector<LegKinds::Size> LegKinds::Choices(std::size_t place) const {
  if (!IsArc()) return place == 0 ? std::vector{kStraight} : std::vector<Size>();
  std::vector<Size> choices;
  // An empty other place limits nothing, and all five sizes are offered.
  const auto other = ArcSizeOf(sizes[1 - place]);
  for (const Size size : {voskSurveyCOGOTraverseCurveTypeAL, kRadius, kChord,
                          voskSurveyCOGOTraverseCurveTypeDE, voskSurveyCOGOTraverseCurveTypeHDE}) {
    if (!other || MayStandTogether(*ArcSizeOf(size), *other)) choices.push_back(size);
  }
  return choices;
}

LegKinds LegKinds::With(Reference changed) const {
  LegKinds kinds = *this;
  kinds.reference = changed;
  const bool straight = changed == voskSurveyCOGOTraverseRefDirTypeST;
  // With ST, radius and chord become DI and None. TA on a straight leg gives a radius first and,
  // as nothing stands second, a chord beside it.
  if (straight && IsArc()) return kinds.With(0, kStraight);
  return !straight && !IsArc() ? kinds.With(0, kRadius) : kinds;
}

LegKinds LegKinds::With(std::size_t place, Size changed) const {
  LegKinds kinds = *this;
  kinds.sizes[place] = changed;
  // The second place leaves the first as it is, so what is put there has to come from Choices.
  if (place == 1) return kinds;
  const auto first = ArcSizeOf(changed), second = ArcSizeOf(sizes[1]);
  if (!first) {
    kinds.sizes[1] = kNone;
  } else if (!second || !MayStandTogether(*first, *second)) {
    kinds.sizes[1] = changed == kRadius ? kChord : kRadius;
  }
  return kinds;
}

voskSurveyCOGOMeasurementType HolderOf(LegKinds::Size size) {
  const auto arc = LegKinds::ArcSizeOf(size);
  if (size == kStraight) return voskSurveyCOGOMeasurementVector;
  if (!arc) return voskSurveyCOGOMeasurementUnknown;
  return IsAngle(*arc) ? voskSurveyCOGOMeasurementAngle : voskSurveyCOGOMeasurementDistance;
}

bool IsHeldAlike(LegKinds::Size a, LegKinds::Size b) {
  const auto isLength = [](LegKinds::Size size) {
    const auto holder = HolderOf(size);
    return holder == voskSurveyCOGOMeasurementVector || holder == voskSurveyCOGOMeasurementDistance;
  };
  // Vector and distance count as one sort, so DI and RA are alike. Two sizes without a holder are
  // alike too.
  return isLength(a) ? isLength(b) : HolderOf(a) == HolderOf(b);
}

}  // namespace linecraft
