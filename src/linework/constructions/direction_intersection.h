/*
 * Computes where two directions cross, with each line shifted sideways by its offset if that
 * option is on. Both setters go through PutDirection, which also files the base segment, the
 * offset segment and the points, so these have getters but no setters of their own. Gather reads
 * everything into two rays, Solve crosses them, and Tell picks the message by whether an offset
 * took part.
 */
#pragma once

#include "linework/construction.h"
#include "linework/resource_ids.h"

namespace linework {

// The point where two measured directions cross, each moved aside by an offset if wanted. The composite
// measurements and offset segments belong to the computation and go with it.
class DirectionIntersection final : public Construction<DirectionIntersection, ICOGODirDirInter> {
 public:
  static constexpr int kName = IDS_NAME_DIR_DIR;
  static constexpr int kNoSolution = IDS_NO_CROSSING;
  // The two known points the directions start from. PutDirection fills these roles from the base
  // segments.
  static constexpr int32_t kSources[] = {voskSurveyCOGODirDirInterRoleFirstPoint,
                                         voskSurveyCOGODirDirInterRoleSecondPoint};
  static constexpr int32_t kResults[] = {voskSurveyCOGODirDirInterRoleResultPoint};

  HRESULT Delete() override;
  // Stores the value as it is given, while get_UseOffset accepts nothing but VARIANT_TRUE as set.
  // Changing the option doesn't move the result point between the segments; the caller does that.
  HRESULT put_UseOffset(VARIANT_BOOL UseOffset) override {
    return tools_.PutOption(voskSurveyCOGODirDirInterUseOffset, UseOffset);
  }
  HRESULT get_UseOffset(VARIANT_BOOL* UseOffset) override;
  // The number picks the whole group of roles, so it must be 1 here and 2 for the second
  // direction.
  HRESULT put_FirstDirection(ICOGOCompositeMeas* FirstDirection) override {
    return PutDirection(1, FirstDirection);
  }
  HRESULT get_FirstDirection(ICOGOCompositeMeas** FirstDirection) override {
    return tools_.GetComposite(voskSurveyCOGODirDirInterRoleFirstDirection, FirstDirection);
  }
  HRESULT put_SecondDirection(ICOGOCompositeMeas* SecondDirection) override {
    return PutDirection(2, SecondDirection);
  }
  HRESULT get_SecondDirection(ICOGOCompositeMeas** SecondDirection) override {
    return tools_.GetComposite(voskSurveyCOGODirDirInterRoleSecondDirection, SecondDirection);
  }
  HRESULT get_FirstBaseSegment(ICOGOSimpleMeas** FirstBaseSegment) override {
    return tools_.GetSegment(voskSurveyCOGODirDirInterRoleFirstBaseSegment, FirstBaseSegment);
  }
  HRESULT get_SecondBaseSegment(ICOGOSimpleMeas** SecondBaseSegment) override {
    return tools_.GetSegment(voskSurveyCOGODirDirInterRoleSecondBaseSegment, SecondBaseSegment);
  }
  HRESULT get_FirstOffsetSegment(ICOGOSimpleMeas** FirstOffsetSegment) override {
    return tools_.GetSegment(voskSurveyCOGODirDirInterRoleFirstOffsetSegment, FirstOffsetSegment);
  }
  HRESULT get_SecondOffsetSegment(ICOGOSimpleMeas** SecondOffsetSegment) override {
    return tools_.GetSegment(voskSurveyCOGODirDirInterRoleSecondOffsetSegment, SecondOffsetSegment);
  }
  HRESULT get_FirstPoint(ISurveyPoint** FirstPoint) override {
    return tools_.GetPoint(voskSurveyCOGODirDirInterRoleFirstPoint, FirstPoint);
  }
  HRESULT get_SecondPoint(ISurveyPoint** SecondPoint) override {
    return tools_.GetPoint(voskSurveyCOGODirDirInterRoleSecondPoint, SecondPoint);
  }
  HRESULT get_ResultPoint(ISurveyPoint** ResultPoint) override {
    return tools_.GetPoint(voskSurveyCOGODirDirInterRoleResultPoint, ResultPoint);
  }

  // Corrected values: the directions are already rotated and the offsets already scaled, so Solve
  // must not correct them again.
  struct Inputs {
    common::Ray first, second;
  };
  // Neither this nor Solve is marked override, so the compiler won't report a changed signature as
  // a broken override.
  std::optional<Inputs> Gather();
  static Places Solve(const Inputs& inputs);
  // Without offsets no length counts.
  HRESULT Tell(const Inputs& inputs, const Targets& targets) {
    // Compares with exactly 0, so offsets that are switched on but both measure 0 are told like
    // none, while a single offset of 0.001 leads to the other message. The base must be named in
    // the call, as a plain Tell would call this method again.
    return inputs.first.offset == 0 && inputs.second.offset == 0 ? tools_.TellAveraged(targets)
                                                                 : Construction::Tell(inputs, targets);
  }

 private:
  // `direction` 1 or 2: its roles are this, and 10, 20 and 1000 more.
  HRESULT PutDirection(int32_t direction, ICOGOCompositeMeas* composite);
  // Gives nothing if the point, the direction or the offset segment is missing. Both calls must
  // get the same corrections, or the rays would lie in different systems.
  std::optional<common::Ray> GatherRay(int32_t direction, bool withOffset,
                                       const common::GroundToGrid& corrections);
};

}  // namespace linework
