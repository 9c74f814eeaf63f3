// What describes a leg of a traverse, and how the change of one part changes the others.
//
//   straight   its direction (ST)                                        its length (DI)
//   arc        the direction of its tangent (TA), the way to its         two of AL, RA, DE, HDE, CH
//              centre (RL) or its chord (CH)
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "idl/linework.h"
#include "linecraft/curves/curve_sizes.h"

namespace linecraft {

struct LegKinds {
  using Reference = voskSurveyCOGOTraverseRefDirType;
  using Size = voskSurveyCOGOTraverseCurveParamType;

  Reference reference = voskSurveyCOGOTraverseRefDirTypeST;
  std::array<Size, 2> sizes = {voskSurveyCOGOTraverseCurveTypeDI, voskSurveyCOGOTraverseCurveTypeNone};

  bool IsArc() const { return ArcSizeOf(sizes[0]).has_value(); }
  friend bool operator==(const LegKinds&, const LegKinds&) = default;

  // The sizes that may be chosen in this place, beside the one in the other.
  std::vector<Size> Choices(std::size_t place) const;
  LegKinds With(Reference changed) const;
  LegKinds With(std::size_t place, Size changed) const;

  static std::optional<ArcSize> ArcSizeOf(Size size);  // nothing: no size of an arc
};

// The measurement that holds a size. It stays when another size of the same sort takes its place, with its
// number.
voskSurveyCOGOMeasurementType HolderOf(LegKinds::Size size);  // Unknown: none
bool IsHeldAlike(LegKinds::Size a, LegKinds::Size b);

}  // namespace linecraft
