// Total-station computations typed, clicked and looked at in the running survey editor.
#pragma once

#include "idl/stationcraft.h"
#include "stationcraft/resource_ids.h"
#include "stationwork/tests/computed_stations.h"
#include "survey_editor/tests/tool_test.h"

namespace stationcraft {

using namespace station_testing;

template <class Case>
using StationToolTest = survey_editor::ToolTest<Case>;

}  // namespace stationcraft
