// The classes of survey points and of their coordinates. One of the same name that another package has made
// is none.
#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace common {

inline constexpr std::u16string_view kPointClass = u"Point", kCoordinateClass = u"Coordinate";

bool IsPointPackageClass(ISurveyClass* surveyClass, std::u16string_view name);

// In a dataset or another container of classes. Null: there is none.
com::Ref<ISurveyClass> FindPointClass(IUnknown* container);
com::Ref<ISurveyClass> FindCoordinateClass(IUnknown* container);
com::Ref<ISurveyDataset> DatasetOf(ISurveyObject* object);

// A coordinate of the package in the survey, neither stored nor attached to a point.
HRESULT NewCoordinateIn(ISurvey* survey, com::Ref<ICoordinate>* coordinate);

}  // namespace common
