// The algebraic problem of a run: unknowns with approximate values, observed values, the datum.
#pragma once

#include "netfit/state.h"

namespace netfit {

// Rows that hold a free network. Numbers 1 to 7, 10 and 11 tie the whole network to its approximate
// coordinates in the earth-centred system (1 to 3 shifts, 4 to 6 rotations, 7 scale) and in the horizon of
// its centre (10 rotation, 11 scale); so do 12 to 14, which keep the mean position.
enum class Constraint : uint32_t {
  ShiftX = 1,
  ShiftY = 2,
  ShiftZ = 3,
  RotationX = 4,
  RotationY = 5,
  RotationZ = 6,
  Scale = 7,
  HorizontalRotation = 10,
  HorizontalScale = 11,
  MeanNorth = 12,
  MeanEast = 13,
  MeanHeight = 14,
};

// Also counts the unknowns and rows by kind and reports what can't be adjusted; all of it, before it fails.
bool PrepareData(Run& run);

}  // namespace netfit
