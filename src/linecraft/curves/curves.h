/*
 * Makes the circular curve and the fillet curve; the caller owns each.
 */
#pragma once

#include <memory>

#include "linecraft/tools/construction.h"

namespace linecraft {

std::unique_ptr<const Construction> NewCircularCurve();
std::unique_ptr<const Construction> NewFilletCurve();

}  // namespace linecraft
