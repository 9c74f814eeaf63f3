#pragma once

#include "treehost/commands/catalog_command.h"

namespace treehost {

// Creates a survey dataset in the selected geodatabase, with a wizard.
class NewDatasetCommand final : public CatalogCommand<NewDatasetCommand> {
 public:
  NewDatasetCommand();

 private:
  bool WorksOn(const com::Ref<IHostCatalogObject>& object) override;
  HRESULT Run(const com::Ref<IHostCatalogObject>& object) override;
};

}  // namespace treehost
