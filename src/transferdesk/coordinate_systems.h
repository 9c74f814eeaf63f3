#pragma once

#include "com/ref.h"
#include "common/values/spatial_units.h"
#include "idl/host_spatial_reference.h"
#include "idl/survey_editor.h"
#include "transferdesk/core/system_check.h"

namespace transferdesk {

// Of a survey, dataset or class; null when it has none.
using common::ReferenceOf;
bool SameReference(IUnknown* a, IUnknown* b);  // equal, not identical
std::u16string NameOf(IHostSpatialReference* reference);
voskSurveyUOMType PositionsIn(IHostSpatialReference* reference);  // angles or lengths

// `survey` and `file` only.
ExchangedSystems Compare(IHostSpatialReference* survey, IHostSpatialReference* file);
// Whether somebody still has to choose a transformation. An export takes the shift that is known.
bool LacksTransformation(IHostSpatialReference* survey, IHostSpatialReference* file, bool import);

}  // namespace transferdesk
