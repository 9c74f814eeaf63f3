// A coordinate may place its point outside of the dataset's bounds. Such a point can't be drawn there.
#pragma once

#include <span>
#include <vector>

#include "com/ref.h"
#include "com/result.h"
#include "idl/fieldstore.h"

namespace common {

// What a sketch has collected gets new shapes. Of `points` those outside cost themselves, not the others:
// they get their coordinates, but stay where they are. S_FALSE: there were some; `outside` gets them.
HRESULT UpdateInBounds(ISurveyObjectSketch* sketch, std::span<const com::Ref<ISurveyObject>> points,
                       std::vector<com::Ref<ISurveyObject>>* outside = nullptr);

}  // namespace common
