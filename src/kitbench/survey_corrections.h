#pragma once

#include <vector>

#include "com/object.h"
#include "com/stream.h"
#include "idl/fieldstore.h"
#include "idl/kitbench.h"
#include "idl/survey_engine.h"

namespace kitbench {

// The measurement corrections of a survey, kept with it. Stored as (objects as in com/persist.h)
//
//   i16 1 | i32 count | object correction...
class SurveyCorrections final
    : public com::Object<SurveyCorrections, ISurveyExtension, ISurveyExtensionMeasCorr, IPersistStream> {
 public:
  HRESULT get_Name(BSTR* Name) override;
  HRESULT Init(ISurveyHelper*) override { return S_OK; }
  HRESULT Shutdown() override { return S_OK; }

  HRESULT get_CorrectionContainer(ICorrectionContainer** CorrectionContainer) override;
  HRESULT get_CustomCorrectionCount(int32_t* CustomCorrectionCount) override;
  HRESULT putref_CustomCorrection(int32_t Index, ICustomCorrection* CustomCorrection) override;
  HRESULT get_CustomCorrection(int32_t Index, ICustomCorrection** CustomCorrection) override;
  HRESULT AddCustomCorrection(ICustomCorrection* CustomCorrection) override;
  HRESULT RemoveCustomCorrection(int32_t Index) override;
  HRESULT RemoveAllCustomCorrections() override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  // A correction that can't be read is a failure, and nothing changes: the survey then keeps its bytes.
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  bool Has(int32_t index) const { return index >= 0 && index < std::ssize(corrections_); }
  HRESULT Changed();

  std::vector<com::Ref<ICustomCorrection>> corrections_;  // null: stored as none
  com::Ref<ICorrectionContainer> container_;              // made of them; null: to be made anew
  bool dirty_ = false;
};

}  // namespace kitbench
