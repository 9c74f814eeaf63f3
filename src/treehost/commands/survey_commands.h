// Commands for survey datasets, folders and surveys in the catalog.
#pragma once

#include "com/answer.h"
#include "treehost/commands/catalog_command.h"

namespace treehost {

class NewSurveyCommand final : public CatalogCommand<NewSurveyCommand> {
 public:
  NewSurveyCommand();

 private:
  bool WorksOn(const com::Ref<IHostCatalogObject>& object) override;
  HRESULT Run(const com::Ref<IHostCatalogObject>& object) override;
};

// The new folder has a name that the user can change at once.
class NewFolderCommand final : public CatalogCommand<NewFolderCommand> {
 public:
  NewFolderCommand();

 private:
  bool WorksOn(const com::Ref<IHostCatalogObject>& object) override;
  HRESULT Run(const com::Ref<IHostCatalogObject>& object) override;
  void EditName(IHostCatalogObject* folder);
};

// Always enabled; takes or releases the lock of the selected survey.
class LockCommand final : public CatalogCommand<LockCommand> {
 public:
  LockCommand();
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override { return com::Answer(VARIANT_TRUE, Enabled); }
  HRESULT OnClick() override;

 private:
  bool WorksOn(const com::Ref<IHostCatalogObject>& object) override;
  HRESULT Run(const com::Ref<IHostCatalogObject>& object) override;
};

class UndeleteCommand final : public CatalogCommand<UndeleteCommand> {
 public:
  UndeleteCommand();

 private:
  bool WorksOn(const com::Ref<IHostCatalogObject>& object) override;
  HRESULT Run(const com::Ref<IHostCatalogObject>& object) override;
};

// Works on all selected survey datasets.
class RegisterCommand final : public CatalogCommand<RegisterCommand> {
 public:
  RegisterCommand();
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnClick() override;

 private:
  bool WorksOn(const com::Ref<IHostCatalogObject>& object) override;
  HRESULT Run(const com::Ref<IHostCatalogObject>& object) override;
  std::vector<com::Ref<IHostCatalogObject>> Targets();
};

// Links a feature class to a survey dataset.
class LinkCommand final : public CatalogCommand<LinkCommand> {
 public:
  LinkCommand();

 private:
  bool WorksOn(const com::Ref<IHostCatalogObject>& object) override;
  HRESULT Run(const com::Ref<IHostCatalogObject>& object) override;
};

}  // namespace treehost
