#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "com/variant.h"
#include "idl/kitbench.h"
#include "idl/survey_engine.h"

namespace kitbench {

// What a survey keeps of its reduction to sea level. Values that were never set are the survey engine's.
// Stored as (values as in com/persist.h)
//
//   i16 1 | value mean height | value mean radius        metres
class SeaLevelCorrection final : public com::Object<SeaLevelCorrection, ICustomCorrection, IPersistStream> {
 public:
  HRESULT get_Correction(ICorrection** Correction) override;
  HRESULT get_CanEdit(VARIANT_BOOL* CanEdit) override;
  HRESULT Edit(int32_t ParentWindow, VARIANT_BOOL* PropertiesChanged) override;
  HRESULT Update(ICorrection* Correction) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  com::Variant height_, radius_;
  bool dirty_ = false;
};

}  // namespace kitbench
