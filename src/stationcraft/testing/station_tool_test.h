// Total-station computations typed, clicked and looked at in the running survey editor.
#pragma once

#include "common/tool_forms/testing/tool_test.h"
#include "idl/stationcraft.h"
#include "stationcraft/resource_ids.h"
#include "stationwork/testing/computed_stations.h"

namespace stationcraft {

using namespace station_testing;

template <class Case>
using StationToolTest = editor_testing::ToolTest<Case>;

}  // namespace stationcraft
