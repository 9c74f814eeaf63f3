#pragma once

#include "idl/fieldstore.h"
#include "idl/host_symbols.h"

namespace markcraft {

// Draws the error ellipses of points, enlarged. Points without usable accuracies have none.
HRESULT DrawErrorEllipses(IEnumSurveyObject* points, double enlarged, IHostSymbol* symbol,
                          IHostDisplay* display, IHostCancelTracker* tracker);

}  // namespace markcraft
