// The survey extensions registered in a dataset: each of its surveys gets an object of each.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"

class SurveyDataset;

class SurveyExtensions final : public com::Face<ISurveyExtensionManager> {
 public:
  explicit SurveyExtensions(SurveyDataset& dataset);

  HRESULT Load();
  HRESULT Register(const CLSID& extension);
  HRESULT Unregister(const CLSID& extension);

  // ISurveyExtensionManager
  HRESULT get_ExtensionCount(int32_t* ExtensionCount) override;
  HRESULT get_Extension(int32_t Index, ISurveyExtension** Extension) override;
  HRESULT FindExtension(IHostIdentifier* ExtClsid, ISurveyExtension** Extension) override;

 private:
  SurveyDataset& dataset_;
};
