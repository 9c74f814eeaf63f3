#pragma once

#include "com/errors.h"
#include "com/stream.h"
#include "idl/markwork.h"

namespace markwork {

// Tells and changes the prefix of a survey's points, which is a field of the survey. Stored is only
//
//   i16 1
class SurveyExtension final : public com::Object<SurveyExtension, ISurveyExtensionPointPkg, IPersistStream,
                                                 com::ReportsErrors<ISurveyExtensionPointPkg>> {
 public:
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"PointPackage", Name); }
  HRESULT Init(ISurveyHelper* Helper) override {
    helper_ = com::Ref(Helper);
    return S_OK;
  }
  HRESULT Shutdown() override {
    helper_.Reset();
    return S_OK;
  }
  HRESULT put_Prefix(BSTR Prefix) override;
  HRESULT get_Prefix(BSTR* Prefix) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  com::Ref<ISurvey> Survey();

  com::Ref<ISurveyHelper> helper_;  // between Init and Shutdown
};

}  // namespace markwork
