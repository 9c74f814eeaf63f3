// How long measurements are drawn. The end at the target stays.
#pragma once

#include "com/ref.h"
#include "com/variant.h"
#include "idl/host_display.h"
#include "idl/stationcraft.h"

namespace stationcraft {

struct LineLengths {
  voskSurveyTacmoRenderingUnit type = voskSurveyTacmoRenderingUnitDefault;
  int32_t pixels = 100;
  double mapUnits = 10;

  bool IsFull() const {
    return type != voskSurveyTacmoRenderingUnitMapUnits && type != voskSurveyTacmoRenderingUnitUIUnits;
  }
  // `type` names the value. True: it was taken.
  bool Put(voskSurveyTacmoRenderingUnit which, const VARIANT& value);
  HRESULT Get(voskSurveyTacmoRenderingUnit which, VARIANT* value) const;

  // In map units on this view; 0: it can't be told.
  double On(IHostDisplayTransformation* view) const;
};

// The last part of a line. Null: it isn't one.
com::Ref<IHostGeometry> EndOfLine(IHostGeometry* line, double length);

}  // namespace stationcraft
