#include "fieldstore/dataset_enumerators.h"

HRESULT EnumerateClasses(SurveyDataset* dataset, std::u16string_view where, IEnumSurveyClass** classes) {
  return E_NOTIMPL;
}

HRESULT EnumerateFolders(SurveyDataset* dataset, std::u16string_view where, IEnumSurveyFolder** folders) {
  return E_NOTIMPL;
}

HRESULT EnumerateSurveys(SurveyDataset* dataset, std::u16string_view where, IEnumSurvey** surveys) {
  return E_NOTIMPL;
}
