// What the reports of COGO computations have in common.
#pragma once

#include <initializer_list>

#include "idl/linework.h"
#include "reports/writing.h"

namespace linesheets {

using reports::Group;
using reports::Write;
using reports::Writing;

// The text at place `number` of the list, counted from `first`; empty beyond it.
com::Variant Choice(int32_t number, std::initializer_list<int> texts, int32_t first = 1);
// The name that a coded field of the computation has for the value; without one the number itself.
com::Variant CodeName(const Writing& report, int32_t field, int32_t value);
// That the point has in the computation's survey; null when it has none.
com::Ref<ISurveyCoordinate> CurrentCoordinate(const Writing& report, ISurveyPoint* point);

HRESULT WriteStationAndOffset(Writing& report);
HRESULT WriteTraverse(Writing& report);

}  // namespace linesheets
