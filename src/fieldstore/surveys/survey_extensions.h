// The survey extensions registered in a dataset: each of its surveys gets an object of each. Those of the
// dataset itself only tell what they are; they are never initialised.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"
#include "fieldstore/surveys/extension_list.h"

namespace fieldstore {

class SurveyDataset;

class SurveyExtensions final : public com::Face<ISurveyExtensionManager> {
 public:
  explicit SurveyExtensions(SurveyDataset& dataset);

  HRESULT Load();
  HRESULT Register(const CLSID& extension);
  // Adds the registered ones that are missing in a list.
  HRESULT AddRegistered(ExtensionList* list, ISurveyHelper* helper);
  HRESULT IsRegistered(const CLSID& extension, bool* registered);

  // ISurveyExtensionManager
  HRESULT get_ExtensionCount(int32_t* ExtensionCount) override;
  HRESULT get_Extension(int32_t Index, ISurveyExtension** Extension) override;
  HRESULT FindExtension(IHostIdentifier* ExtClsid, ISurveyExtension** Extension) override;

 private:
  SurveyDataset& dataset_;
  ExtensionList extensions_;
};

// The extension in a list, or, when it was registered since, a new one in it. Else E_FAIL.
HRESULT FindOrAddExtension(SurveyExtensions& registered, ExtensionList* list, ISurveyHelper* helper,
                           IHostIdentifier* identifier, ISurveyExtension** extension);

}  // namespace fieldstore
