#pragma once

#include "common/value_property.h"

namespace survey_engine {

// The whole outside of measurements, setups and results is made of these.
using Value = common::ValueProperty;

}  // namespace survey_engine
