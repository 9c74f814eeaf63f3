// What packages have added to datasets: classes of survey objects, whatever people have renamed them to, and
// extensions of surveys.
#pragma once

#include "com/ref.h"
#include "com/result.h"
#include "idl/fieldstore.h"

namespace common {

// The first of this type that has this extension. E_FAIL: there is none.
HRESULT FindPackageClass(ISurveyDataset* dataset, voskSurveyObjectType type, const CLSID& extension,
                         com::Ref<ISurveyClass>* found);
// In the dataset of a survey object.
HRESULT FindPackageClass(ISurveyObject* neighbour, voskSurveyObjectType type, const CLSID& extension,
                         com::Ref<ISurveyClass>* found);
template <class I>
HRESULT FindPackageClass(ISurveyObject* neighbour, voskSurveyObjectType type, const CLSID& extension,
                         com::Ref<I>* found) {
  com::Ref<ISurveyClass> any;
  RETURN_IF_FAILED(FindPackageClass(neighbour, type, extension, &any));
  *found = any.As<I>();
  return *found ? S_OK : E_FAIL;
}

// For tables of classes. Null: the dataset hasn't got it.
template <voskSurveyObjectType type, const CLSID& extension>
com::Ref<ISurveyClass> FindPackageClass(IUnknown* dataset) {
  com::Ref<ISurveyClass> found;
  if (const auto its = com::Query<ISurveyDataset>(dataset))
    FindPackageClass(its.get(), type, extension, &found);
  return found;
}

// Null: the survey hasn't got it.
com::Ref<ISurveyExtension> FindSurveyExtension(ISurvey* survey, const CLSID& clsid);

}  // namespace common
