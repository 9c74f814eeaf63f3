/*
 * Passes the prefix between callers and the survey that the helper from Init names, and persists
 * nothing but a version number.
 */
#include "markwork/survey_extension.h"

#include "com/answer.h"
#include "common/packages/point_prefix.h"

namespace markwork {

namespace {
constexpr int16_t kVersion = 1;
}

com::Ref<ISurvey> SurveyExtension::Survey() {
  com::Ref<ISurvey> survey;
  // Empty before Init and after Shutdown, which both prefix methods turn into E_FAIL.
  if (helper_) helper_->get_Survey(survey.Out());
  return survey;
}

HRESULT SurveyExtension::get_Prefix(BSTR* Prefix) {
  if (!Prefix) return E_POINTER;
  *Prefix = nullptr;
  com::String prefix;
  const com::Ref<ISurvey> survey = Survey();
  if (!survey) return E_FAIL;
  RETURN_IF_FAILED(common::GetPointPrefix(survey, &prefix));
  return prefix.CopyTo(Prefix);
}

HRESULT SurveyExtension::put_Prefix(BSTR Prefix) {
  const com::Ref<ISurvey> survey = Survey();
  return survey ? common::PutPointPrefix(survey, com::View(Prefix)) : E_FAIL;
}

HRESULT SurveyExtension::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_SurveyExtensionPointPkg, clsid);
}

HRESULT SurveyExtension::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  int16_t version = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  // Older versions and the present one load; a later one is refused, since its data can't be known
  // here.
  return version > kVersion ? E_FAIL : S_OK;
}

HRESULT SurveyExtension::Save(IStream* stream, bool) {
  return stream ? com::WriteValue(stream, kVersion) : E_POINTER;
}

// Must match what Save writes: the two bytes of kVersion.
HRESULT SurveyExtension::GetSizeMax(uint64_t* size) { return com::Answer(sizeof kVersion, size); }

}  // namespace markwork
