/*
 * Keeps a survey's two corrections and carries them through a stream. Load, Save and GetSizeMax
 * share one layout, the version, the scale, then the angle, so a change to one of them has to be
 * made in all three. The setters take the values as they come and mark the object as changed.
 */
#include "linework/survey_settings.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/stream_items.h"
#include "idl/unitbase.h"

namespace linework {

namespace {
constexpr int16_t kVersion = 1;
}

HRESULT SurveySettings::put_ScaleCorrection(VARIANT ScaleCorrection) {
  scale_ = com::Variant(ScaleCorrection);
  dirty_ = true;
  return S_OK;
}

HRESULT SurveySettings::SetAngleCorrection(VARIANT AngleCorrection) {
  angle_ = com::Variant(AngleCorrection);
  dirty_ = true;
  return S_OK;
}

// The angle is handed out as it is stored, without conversion, and the unit object says that it is
// in radians. A caller that passes no Unit gets the angle alone; if the unit can't be created, the
// angle has already been written.
HRESULT SurveySettings::GetAngleCorrection(VARIANT* AngleCorrection, IUnitbase** Unit) {
  RETURN_IF_FAILED(angle_.CopyTo(AngleCorrection));
  if (!Unit) return S_OK;
  *Unit = nullptr;
  com::Ref<IUnitbaseEnvironment> environment;
  if (FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &environment))) return E_FAIL;
  return environment->CreatePredefinedUnitbase(voskSurveySRSurveyAngleRadians, Unit);
}

HRESULT SurveySettings::GetClassID(CLSID* clsid) { return com::Answer(CLSID_SurveyExtensionCOGOPkg, clsid); }

HRESULT SurveySettings::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  int16_t version = 0;
  com::Variant scale, angle;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  // Refuses streams of a later version before reading values whose layout it can't know.
  if (version > kVersion) return E_FAIL;
  RETURN_IF_FAILED(common::ReadVariantFromStream(stream, &scale));
  RETURN_IF_FAILED(common::ReadVariantFromStream(stream, &angle));
  // Taken over only once both have been read, so a stream that breaks off leaves the former
  // corrections in place.
  scale_ = std::move(scale);
  angle_ = std::move(angle);
  return S_OK;
}

HRESULT SurveySettings::Save(IStream* stream, bool) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(common::WriteVariantToStream(stream, scale_));
  return common::WriteVariantToStream(stream, angle_);
}

HRESULT SurveySettings::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  uint64_t scale = 0, angle = 0;
  RETURN_IF_FAILED(common::GetVariantStreamSize(scale_, &scale));
  RETURN_IF_FAILED(common::GetVariantStreamSize(angle_, &angle));
  *size = sizeof kVersion + scale + angle;
  return S_OK;
}

}  // namespace linework
