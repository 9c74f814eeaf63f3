#pragma once

#include "linecraft/tools/construction.h"

namespace linecraft {

// A point at a direction and a distance from another one.
class DirectionDistance final : public Construction {
 public:
  const Spec& spec() const override;
  HRESULT Put(const Parts& parts, IUnknown* computation) const override;
  void Get(IUnknown* computation, Parts* parts) const override;
  void Draw(const Values& values, int current, Figures* figures) const override;
};

}  // namespace linecraft
