// Brings packages into a survey dataset: their extensions of surveys, survey fields and classes.
//
// The classes come all or none. What is there already stays as it is, so that the next attempt completes one
// that failed.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_identifier.h"
#include "idl/unitbase.h"

namespace common {

struct SurveyFieldUnit {
  com::Ref<IHostField> field;
  com::Ref<IUnitbase> unit;  // may be null
  com::Ref<IHostIdentifier> category;
};

struct PackageContent {
  std::vector<com::Ref<IHostIdentifier>> extensions;
  std::vector<SurveyFieldUnit> surveyFields;
  std::vector<com::Ref<ISurveyClassDef>> classes;
  // Definitions of classes that the dataset may have: they are connected with the new ones.
  std::vector<com::Ref<ISurveyClassDef>> others;

  void TakeExtensions(ISurveyModel* model);
  void TakeSurveyFields(ISurveyModel* model);
};

// Numbers of the calling deliverable's texts. The name of the class follows, or what the database says.
struct InstallTexts {
  int classFailed;
  int unitFailed;
  int domainFailed;
  int indexFailed;
  int relationFailed;
};

// Only an extension, a survey field or a class that can't be made ends it. `report` tells the user of that
// class and of everything else that went wrong.
HRESULT InstallPackages(ISurveyDataset* dataset, const PackageContent& content, const InstallTexts& texts,
                        const std::function<void(const std::u16string&)>& report);

// The dataset's class that was made from the definition; null: there is none.
com::Ref<ISurveyClass> FindInstalledClass(ISurveyDataset* dataset, ISurveyClassDef* definition);

}  // namespace common
