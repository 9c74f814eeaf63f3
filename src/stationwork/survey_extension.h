#pragma once

#include "com/stream.h"
#include "common/values/deviations.h"
#include "idl/stationwork.h"

namespace stationwork {

// The survey's accuracies for measurements and setups without their own, in metres and radians (the
// distance's relative part in ppm). Stored as
//
//   i16 1 | ten values: setups' two, then measurements' eight, in the order of their interfaces
class SurveyExtension final : public com::Object<SurveyExtension, ISurveyExtensionTacmoPkg, IPersistStream,
                                                 common::SetupDeviations, common::MeasurementDeviations> {
 public:
  HRESULT FinalConstruct();  // what a good instrument does

  HRESULT get_Name(BSTR* name) override { return com::CopyText(u"TacmoPackage", name); }
  HRESULT Init(ISurveyHelper*) override { return S_OK; }
  HRESULT Shutdown() override { return S_OK; }

  // Surveys write their extensions whenever they are stored, so nothing has to be dirty.
  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;
};

}  // namespace stationwork
