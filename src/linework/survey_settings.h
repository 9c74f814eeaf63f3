#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "com/variant.h"
#include "idl/fieldstore.h"
#include "idl/linework.h"

namespace linework {

// From the ground to a survey's grid: a scale for lengths and an angle for directions, kept with the survey.
// Stored as (values as in com/persist.h)
//
//   i16 1 | value scale | value angle        radians
class SurveySettings final
    : public com::Object<SurveySettings, ISurveyExtension, ISurveyExtensionCOGOPkg, IPersistStream> {
 public:
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"COGOPackage", Name); }
  HRESULT Init(ISurveyHelper*) override { return S_OK; }
  HRESULT Shutdown() override { return S_OK; }

  HRESULT put_ScaleCorrection(VARIANT ScaleCorrection) override;
  HRESULT get_ScaleCorrection(VARIANT* ScaleCorrection) override { return scale_.CopyTo(ScaleCorrection); }
  HRESULT SetAngleCorrection(VARIANT AngleCorrection) override;
  HRESULT GetAngleCorrection(VARIANT* AngleCorrection, IUnitbase** Unit) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  com::Variant scale_{1.0}, angle_{0.0};
  bool dirty_ = false;
};

}  // namespace linework
