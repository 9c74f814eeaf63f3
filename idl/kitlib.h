// The survey-packages object library: points, COGO and total-station data, their tools and drawing.
#pragma once

#include "idl/fieldlib.h"
#include "idl/linecraft.h"
#include "idl/linework.h"
#include "idl/markcraft.h"
#include "idl/markwork.h"
#include "idl/stationcraft.h"
#include "idl/stationwork.h"

inline constexpr GUID LIBID_voskSurveyPkgsLib = "{92CF3DE4-AB89-4C71-A726-1624601B56A1}"_guid;
