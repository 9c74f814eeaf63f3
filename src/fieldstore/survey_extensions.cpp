#include "fieldstore/survey_extensions.h"
#include "fieldstore/survey_dataset.h"

SurveyExtensions::SurveyExtensions(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

HRESULT SurveyExtensions::Load() { return E_NOTIMPL; }

HRESULT SurveyExtensions::Register(const CLSID& extension) { return E_NOTIMPL; }

HRESULT SurveyExtensions::Unregister(const CLSID& extension) { return E_NOTIMPL; }

HRESULT SurveyExtensions::get_ExtensionCount(int32_t* ExtensionCount) { return E_NOTIMPL; }

HRESULT SurveyExtensions::get_Extension(int32_t Index, ISurveyExtension** Extension) { return E_NOTIMPL; }

HRESULT SurveyExtensions::FindExtension(IHostIdentifier* ExtClsid, ISurveyExtension** Extension) {
  return E_NOTIMPL;
}
